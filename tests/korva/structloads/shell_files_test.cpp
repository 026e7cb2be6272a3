/*
 * Runs LFX9K4 on a small barge and reads the load files back, to see whether the pressures and
 * accelerations on the finite elements agree with what the panels carry. ShellRun stores panel
 * pressures, motions, masses and options and writes the model T1.FEM; a test then changes what it
 * is about, calls LFX9K4 and reads the records through loads_on_file or records_of. The tests make
 * a RunStore before a ShellRun, whose constructor already puts records. Load case 1 is static and
 * those of the wave start at 2, unless a mirrored model gives each occurrence its own. Further
 * tests cover face geometry, the panel search, tank liquid and what becomes of old or half-written
 * files.
 */
#include "korva/structloads/shell_files.h"

#include <map>

#include "hull_model.h"
#include "interfacefile/model.h"
#include "interfacefile/records_of.h"
#include "korva/store/model_databases.h"
#include "korva/structloads/load_files.h"
#include "numerics/rigid_body.h"
#include "numerics/rotation.h"
#include "support/full_disk.h"
#include "support/morison_model.h"

namespace korva {
namespace {

// A complete input with sensible defaults. A test that wants another model, option or record has
// to replace it after construction and before LFX9K4, because the constructor writes all of them.
struct ShellRun {
    Barge barge;

    explicit ShellRun(const Mat4& input_to_body = Mat4::identity(), bool half_x = true, bool half_y = true)
        : barge(half_x, half_y, size) {
        std::vector<real> model = placed_by(input_to_body);
        // The flags have to agree with those that the barge was built with. With both set, the
        // panels cover a quarter of the hull and have pressures for four images.
        model[placement::symmetry_x] = half_x;
        model[placement::symmetry_y] = half_y;
        put_record(Record::model_placements, {1, 1}, model);
        barge.put_pressures();
        // Six complex motions, each as its real part and then its imaginary part. The fifth number
        // is thus the real part of heave, which later tests set alone to 0.25.
        put_record(Record::motions, {1, 1, 1},
                   std::vector<real>{0.3f, -0.2f, 0.5f, 0.1f, 0.7f, 0.2f, 0.3f, 0.9f, -0.4f, 0.2f, 0.1f, 0.3f});
        // In units of the barge's mass and length, so BalanceAfterInertiaRelief has to scale it
        // before use. The coupling terms of 0.05 and -0.05 stand for a centre of gravity 0.05
        // lengths above the origin; they are set in pairs to keep the matrix symmetric.
        Mat6 mass = Mat6::identity();
        mass(3, 3) = 0.03f, mass(4, 4) = 0.09f, mass(5, 5) = 0.1f;
        mass(0, 4) = mass(4, 0) = 0.05f;
        mass(1, 3) = mass(3, 1) = -0.05f;
        put_record(Record::mass_matrices, {1, 1}, mass);
        for (Option option : {Option::formatted_load_files, Option::shell_load_files, Option::static_loads,
                              Option::static_accelerations, Option::dynamic_loads, Option::dynamic_accelerations,
                              Option::gravity_in_accelerations, Option::rigid_accelerations,
                              Option::hydrostatic_pressure_change, Option::motions_wanted, Option::solve_motions,
                              Option::combine_load_cases, Option::print_models, Option::print_distributions})
            set(option);
        const std::pair<Integer, int> numbers[] = {{Integer::structural_model, 1},     {Integer::load_case_code, 2},
                                                   {Integer::first_load_case, 1},      {Integer::static_loads, 1},
                                                   {Integer::static_accelerations, 1}, {Integer::dynamic_loads, 2},
                                                   {Integer::dynamic_accelerations, 2}};
        for (const auto& [place, value] : numbers) EXPECT_TRUE(ININTC(place, value).done());
        const std::pair<RealRow, real> rows[] = {
            {RealRow::headings_in_degrees, 0}, {RealRow::wave_lengths, 96}, {RealRow::amplitudes, 2}};
        for (const auto& [row, value] : rows) EXPECT_TRUE(INARRC(row, std::vector<real>{value}).done());
        // InputAxes::of_run() follows the placement stored above, so the model can't be written
        // before that record is there.
        put_model(1, shells_of_barge(), InputAxes::of_run());
    }
};

/// What a load file holds of a load case: pressures in the axes of the body, all else in input axes; complex.
struct FileLoads {
    // Force or linear acceleration stands in the first three components, moment or angular
    // acceleration in the last three.
    Vec6c pressure, acceleration;
    Vec3 gravity;
};

/// Where a positive pressure on an element of the current occurrence pushes.
Vec3 push(const interfacefile::Element& element, const ShellFace& face) {
    if (element.nodes.size() == 4) {  // a shell: along the normal that its own nodes give
        const auto at = [&](int i) { return interfacefile::GEONDL(element.nodes[i]).at; };
        // The normal is formed from the nodes as GEONDL gives them and only then turned into the
        // axes of the occurrence. The other way round, a mirrored occurrence would get a reversed
        // normal, as the cross product of two mirrored edges isn't the mirrored cross product.
        const Vec3 normal = cross(at(1) - at(0), at(2) - at(1));
        return transpose(interfacefile::GEOTRA()) * ((1 / norm(normal)) * normal);
    }
    // A solid is pressed towards its own middle: this vector runs from the centre of the face to
    // the mean of the nodes, and the face's normal is reversed where it points away from that.
    Vec3 inwards = -face.centre;
    for (const int node : element.nodes) inwards += (1 / real(element.nodes.size())) * interfacefile::GEONOD(node).at;
    return (dot(face.normal, inwards) > 0 ? 1.0f : -1.0f) * face.normal;
}

// Reads the load file of the first superelement back and sums it by load case. The file is named
// after the type of that superelement, so mirrored halves are read from L2.FEM, not L1.FEM.
// Pressures of many elements add up to one force and moment about the body's origin, while gravity
// and acceleration are taken over as they stand.
std::map<int, FileLoads> loads_on_file(const InputAxes& axes) {
    std::map<int, FileLoads> loads;
    EXPECT_TRUE(GMX9K4(1, Model::structure).done());
    const interfacefile::SuperelementType type = interfacefile::GEOSEL(1);
    const std::string file = "L" + std::to_string(type.number) + ".FEM";
    for (const std::vector<real>& v : records_of("BGRAV", file)) loads[int(v[0])].gravity = {{v[4], v[5], v[6]}};
    // Load cases run through the occurrences first. With two occurrences, cases 1 and 2 are the
    // static ones of each and cases 3 and 4 those of the wave: case 4 gives (4 - 1) % 2 = 1, the
    // second occurrence. GEOCUR makes it current and counts from 1, hence the + 1. GEOTRA and
    // push() depend on this call.
    const auto select = [&type](real load_case) {
        const int occurrence = (int(load_case) - 1) % type.occurrences;
        interfacefile::GEOCUR(1, occurrence + 1);
        return occurrence;
    };
    for (const std::vector<real>& v : records_of("BRIGAC", file)) {
        // select() has to come before GEOTRA is asked for below. The second occurrence is the
        // mirrored one, and a rotation vector changes its sign under a mirror in addition to being
        // transformed like a linear one.
        const real way_round = select(v[0]) > 0 ? -1 : 1;  // a mirror turns rotations round
        Vec3c linear, angular;
        for (int i = 0; i < 3; ++i) {
            // The third value tells whether the record is complex. Only then are imaginary parts
            // read, which stand six places behind the real ones.
            linear[i] = cplx(v[8 + i], v[2] == 1 ? v[14 + i] : 0);
            angular[i] = way_round * cplx(v[11 + i], v[2] == 1 ? v[17 + i] : 0);
        }
        linear = ROTPTS(transpose(interfacefile::GEOTRA()), linear);
        angular = ROTPTS(transpose(interfacefile::GEOTRA()), angular);
        loads[int(v[0])].acceleration = {{linear[0], linear[1], linear[2], angular[0], angular[1], angular[2]}};
    }
    for (const std::vector<real>& v : records_of("BEUSLO", file)) {
        // The marks hold one decimal digit for each face, and a face's code is the power of ten of
        // its digit. Of the marks 10011 of a corner cube, code 10 gives 10011 / 10 % 10 = 1 and is
        // marked, whereas code 100 gives 0. The test for v[7] > 0 comes first, as it keeps the
        // division from having a zero divisor.
        const int occurrence = select(v[0]), marks = std::abs(interfacefile::GEOBEU(int(v[4])));
        EXPECT_TRUE(v[7] > 0 && marks / int(v[7]) % 10 == 1) << v[7] << " isn't in " << marks;
        std::vector<ShellFace> faces;
        EXPECT_TRUE(marked_faces(int(v[4]), occurrence > 0, faces).done());
        const ShellFace& face = *std::ranges::find(faces, int(v[7]), &ShellFace::code);
        cplx mean = 0;
        for (int k = 0; k < 4; ++k) mean += 0.25f * cplx(v[8 + k], v[2] == 1 ? v[12 + k] : 0);
        // The mean of the four corner pressures is taken to act at the centre of the face, which
        // is exact for a uniform pressure. The moment is about the zero of the input axes;
        // load_to_body then carries both to the body.
        const Vec3 force = face.area * push(interfacefile::GEOELE(int(v[4])), face), moment = cross(face.centre, force);
        loads[int(v[0])].pressure +=
            mean * axes.load_to_body({{force[0], force[1], force[2], moment[0], moment[1], moment[2]}});
    }
    return loads;
}

// Input axes with their zero at (3, 2, 6) of the body and a turn of 0.5, so that loads given in
// the wrong axes or about the wrong point don't pass unnoticed.
const Mat4 turned = numerics::TRFANG({{3, 2, 6}}, 0.5f, 0, 0);

// A twisted shell, as bow and stern have them, and ones with three corners.
TEST(ShellFaces, TakeTheirNormalAndCentreFromAllCorners) {
    const struct {
        std::vector<Vec3> corners;
        // The area times the normal, which is half the cross product of the diagonals. For the
        // twisted shell they are (10, 0, 10) and (-10, -6, 10), which gives (60, -200, -60) / 2.
        Vec3 area;
    } faces[] = {{{{{0, -10, -10}}, {{10, -4, -10}}, {{10, -10, 0}}, {{0, -10, 0}}}, {{30, -100, -30}}},
                 {{{{0, 0, 0}}, {{4, 0, 0}}, {{4, 0, 0}}, {{0, 3, 0}}}, {{0, 0, 6}}},
                 {{{{0, 0, 0}}, {{4, 0, 0}}, {{0, 3, 0}}}, {{0, 0, 6}}}};
    // Each corner takes its turn as the first one, since neither area nor normal may depend on
    // where the list of nodes starts, not even when two corners coincide.
    for (const auto& [corners, area] : faces)
        for (std::size_t first = 0; first < corners.size(); ++first) {
            ShellFace face;
            face.corners = int(corners.size());
            std::ranges::rotate_copy(corners, corners.begin() + std::ptrdiff_t(first), face.corner.begin());
            FACGEO(face);
            EXPECT_LT(norm(face.area * face.normal - area), 1e-4f) << corners.size() << " corners from " << first;
        }
    ShellFace taper;
    taper.corners = 4;
    taper.corner = {Vec3{{0, 0, 0}}, {{6, 0, 0}}, {{3, 3, 0}}, {{0, 3, 0}}};
    FACGEO(taper);
    // This is the centroid of the area, not the mean of the corners, which would be (2.25, 1.5). A
    // square of 9 at x = 1.5 and a triangle of 4.5 at x = 4 give 31.5 / 13.5 = 7 / 3.
    EXPECT_LT(norm(taper.centre - Vec3{{7 / 3.f, 4 / 3.f, 0}}), 1e-5f);  // where a pressure pushes
}

// The centres form a grid of 10 by 10 at a spacing of 1, and the point lies 1 above it, nearest to
// panel 27. After start(), next() has to hand out a valid panel a hundred times without coming
// nearer again.
TEST(PanelSearch, GoesFromTheNearestPanelOn) {
    std::vector<LoadPanel> panels(100);
    for (int i = 0; i < 100; ++i) panels[i].centre = {{real(i / 10), real(i % 10), 0}};
    PanelSearch search(panels);
    const Vec3 point{{2.3f, 7.1f, 1}};
    search.start(point);
    real before = 0;
    for (std::size_t i = 0; i < panels.size(); ++i) {
        const int panel = search.next();
        ASSERT_GE(panel, 0);
        const real distance = norm(panels[panel].centre - point);
        // The factor leaves room for rounding between panels that are almost equally far away.
        EXPECT_GE(distance, 0.9999f * before) << panel;
        before = distance;
    }
}

// Whatever the elements look like, their loads have to add up to those of the panels. Each model
// is tried in both sets of axes and on a half or a quarter of the panels.
TEST(ShellFiles, HoldThePressuresOfThePanels) {
    for (const Mat4& axes : {Mat4::identity(), turned})
        for (const bool half : {false, true})
            for (const std::string model : {"shells", "shells from inside", "cubes", "mirrored halves"}) {
                SCOPED_TRACE(model + (half ? " on half of the panels" : ""));
                RunStore run;
                const ShellRun shells(axes, half, true);
                // ShellRun has already written plain shells to T1.FEM, so that "shells" needs
                // nothing here; the other models overwrite the file before the run reads it.
                if (model == "shells from inside") put_model(1, turned_over(shells_of_barge()), InputAxes::of_run());
                if (model == "cubes") put_model(1, cubes_of_barge(), InputAxes::of_run());
                if (model == "mirrored halves") put_mirrored_halves(InputAxes::of_run());
                ASSERT_TRUE(LFX9K4().done()) << run.printed();
                // 200501 is the outer number of the first element, 200500 + 1 in put_model(), as
                // opposed to its inner number 1.
                for (const char* text : {"  200501 ", "GRAND TOTAL OF        0 LEGAL"})
                    EXPECT_NE(run.printed().find(text), std::string::npos) << text;
                for (const char* text : {"NO MATCH", "DID NOT MATCH!"})
                    EXPECT_EQ(run.printed().find(text), std::string::npos) << text;

                PressureTransfer transfer;
                ASSERT_TRUE(TRFKVE(LoadPass::only, transfer).done());
                const int occurrences = model == "mirrored halves" ? 2 : 1;  // each has load cases of its own
                // Pressures are summed over the occurrences, as each holds only its part of the
                // hull. The acceleration is that of the whole body, so the first one found serves
                // as the measure for the others once loads_on_file() has undone the mirror.
                Vec6c still, wave, acceleration;
                for (const auto& [number, load] : loads_on_file(transfer.axes)) {
                    EXPECT_LE(number, 2 * occurrences);
                    (number <= occurrences ? still : wave) += load.pressure;
                    if (number <= occurrences)
                        EXPECT_NEAR(load.gravity[2], -9.80665f, 1e-5f);
                    else if (acceleration == Vec6c{})
                        acceleration = load.acceleration;
                    else
                        expect_close(load.acceleration, acceleration, 1e-5f);
                }
                // In still water only buoyancy is left: the horizontal pressures cancel, and the
                // barge lies evenly about the origin, which leaves no moment.
                expect_close(still, {{0, 0, 1025 * 9.80665f * barge_volume, 0, 0, 0}}, 1e-4f);
                expect_close(wave, SUMPAN(transfer).at({}), 1e-4f);
            }
}

// The 73 characters behind the label in the last such line of the report. Without any such line
// the test fails and the result is empty.
std::string inertia_loads(const std::string& report) {
    const std::string line = "Inertia loads                      :  RE ";
    const std::size_t at = report.rfind(line);
    EXPECT_NE(at, report.npos);
    return at == report.npos ? "" : report.substr(at + line.size(), 73);
}

// With inertia relief the body's own accelerations balance all that presses on it. Corrections don't bring in the
// weight, which turns without it, too.
TEST(ShellFiles, BalanceAfterInertiaRelief) {
    for (const Mat4& axes : {Mat4::identity(), turned}) {
        RunStore run;
        const ShellRun shells(axes);
        set(Option::inertia_relief);
        set(Option::gravity_in_accelerations, false);
        ASSERT_TRUE(LFX9K4().done()) << run.printed();
        const InputAxes input = InputAxes::of_run();
        const FileLoads loads = loads_on_file(input).at(2);
        // Back to the origin of the body, where its mass matrix holds.
        Mat6 mass = stored<Mat6>(Record::mass_matrices, {1, 1});
        const real m = 1025 * barge_volume;
        // The blocks of the matrix have different units: forces by accelerations take m, the
        // coupling takes m L and the moments of inertia take m L^2. An entry of 0.05 in (0, 4)
        // thus becomes 0.05 m L.
        numerics::SCLBLK(mass, m, m * barge_length, m * barge_length * barge_length);
        const Mat6 to_body =
            numerics::TRAN6A(numerics::rotation_part(input.to_body), numerics::transform_back(input.to_body, {}));
        expect_close(as<cplx>(mass) * (as<cplx>(to_body) * loads.acceleration), loads.pressure, 1e-4f);

        // Rolls of 0.059152 and 0.32505 rad/s2, of the 0.0288 that are the most at an arm of L.
        for (const char* percent : {"   205.38", "  1128.6"})
            EXPECT_NE(run.printed().find(percent), std::string::npos) << run.printed();
        const std::string inertia = inertia_loads(run.printed());
        const std::string doubt = " PERCENT OF THE HULL'S AREA, BUT ACCELERATIONS BALANCE THEM.";
        EXPECT_EQ(run.printed().find(doubt), std::string::npos);
        set(Option::inertia_relief, false);
        set(Option::gravity_in_accelerations);
        // The report grows from run to run. Without this cut, a second run that printed no inertia
        // loads would be compared with the line of the first one and pass.
        const std::size_t before = run.printed().size();
        ASSERT_TRUE(LFX9K4().done()) << run.printed();
        EXPECT_EQ(inertia, inertia_loads(run.printed().substr(before)));

        set(Option::inertia_relief);
        // Half of the shells covers half of the hull's area, which is what the 50 percent in the
        // message below refer to; with the full model the message had to be absent.
        put_model(1, shells_of_barge(true), input);
        ASSERT_TRUE(LFX9K4().done()) << run.printed();
        const std::string text = run.printed(), sums = "(SHELL/SOLID STRUCTURAL MODEL)";
        EXPECT_NE(text.find("ONLY 50" + doubt), text.npos);
        // Starting one place before the last heading makes rfind() give the one before it.
        const std::size_t second = text.rfind(sums), first = text.rfind(sums, second - 1);
        EXPECT_EQ(text.substr(second, 1000), text.substr(first, 1000)) << "both passes have the same loads";
    }
}

// With parts wanted about both planes, the wave is split into four load cases, 2 to 5, which
// together with the static case 1 make five. Their sum has to be the whole load again.
TEST(ShellFiles, HoldSymmetricParts) {
    RunStore run;
    const ShellRun shells;
    ASSERT_TRUE(ININTC(Integer::load_symmetry_x, 3).done());
    ASSERT_TRUE(ININTC(Integer::load_symmetry_y, 3).done());
    set(Option::dynamic_accelerations, false);
    ASSERT_TRUE(LFX9K4().done()) << run.printed();
    // Empty axes are those of the body here, as ShellRun was left at its identity placement.
    const std::map<int, FileLoads> loads = loads_on_file({});
    ASSERT_EQ(loads.size(), 5u);
    Vec6c sum;
    for (int condition = 2; condition <= 5; ++condition) sum += loads.at(condition).pressure;
    PressureTransfer transfer;
    ASSERT_TRUE(TRFKVE(LoadPass::only, transfer).done());
    const Vec6c all = SUMPAN(transfer).at({});
    expect_close(sum, all, 1e-4f);
    // A pressure that is even about both planes leaves nothing but a vertical force. One that is
    // odd in x and even in y leaves a force along x and a moment about y; the other components
    // cancel between the halves.
    expect_close(loads.at(2).pressure, {{0, 0, all[2], 0, 0, 0}}, 1e-4f);       // SX SY
    expect_close(loads.at(3).pressure, {{all[0], 0, 0, 0, all[4], 0}}, 1e-4f);  // SX AY
}

// Without phase angles the file holds complex loads for a unit amplitude, with them real loads for
// the amplitude of 2. A complex value of 3 + 4i therefore becomes 6 at phase 0 and 8 at -90
// degrees, as the real part of (3 + 4i) times -i is 4. Cases 2 and 3 are the two steps.
TEST(ShellFiles, HoldTimeSteps) {
    RunStore run;
    const ShellRun shells;
    ASSERT_TRUE(LFX9K4().done()) << run.printed();
    const FileLoads complex = loads_on_file({}).at(2);
    ASSERT_TRUE(INARRC(RealRow::phase_angles, std::vector<real>{0, -1.5707963f}).done());
    ASSERT_TRUE(LFX9K4().done()) << run.printed();
    const std::map<int, FileLoads> steps = loads_on_file({});
    for (int i = 0; i < 6; ++i) {
        EXPECT_NEAR(steps.at(2).acceleration[i].real(), 2 * complex.acceleration[i].real(), 1e-4f);
        EXPECT_NEAR(steps.at(3).acceleration[i].real(), 2 * complex.acceleration[i].imag(), 1e-4f);
    }
    expect_close(steps.at(2).pressure + cplx(0, 1) * steps.at(3).pressure, cplx(2) * complex.pressure, 1e-4f);
}

/// Pressure on the only shell by load case, in metres of water.
std::map<int, real> heads_on_file() {
    std::map<int, real> heads;
    // A positive pressure on file pushes along the shell's normal. Here that points into the sea,
    // so water pressing on the hull is negative and the sign is turned. The first corner stands
    // for the whole shell.
    for (const std::vector<real>& v : records_of("BEUSLO", "L1.FEM")) heads[int(v[0])] = -v[8] / (1025 * 9.80665f);
    return heads;
}

/// A shell on the port side, which may lean.
MarkedElement side_shell(real low, real high, real y_low, real y_high) {
    // This order of the corners makes the normal point to +y, out to sea at y = 5. The same shell
    // at y = -5 therefore faces the inside of the barge.
    return shell({{{{0, y_low, low}}, {{-5, y_low, low}}, {{-5, y_high, high}}, {{0, y_high, high}}}});
}

// A wave of 2 m that is as high everywhere, and a barge that rises by a quarter of it.
TEST(ShellFiles, GiveWhatIsWetItsShare) {
    struct Row {
        std::vector<Option> options;
        real low, high;
        std::vector<real> heads;  // for a unit amplitude; by elevation at the phases 0, 90 and 180 degrees
        bool by_elevation = false;
        real y_low = 5, y_high = 5;
    };
    // With wetted_fraction a shell gets the share of its height below still water: from -1.5 to
    // 0.5 that is 1.5 / 2 = 0.75. The splash_zone rows follow (2 - z) / 4 for mid-height z, kept
    // between 0 and 1, so z = 1 gives 0.25. The pressure change takes off the barge's rise of
    // 0.25, which leaves 0.25 * 0.75 = 0.1875.
    constexpr Option fraction = Option::wetted_fraction, splash = Option::splash_zone,
                     change = Option::hydrostatic_pressure_change;
    // By elevation, a shell is wet while its middle lies below the water as seen from the barge,
    // which reaches 2 - 0.5 = 1.5 m at the crest and -1.5 m in the trough. A middle at 1 is thus
    // wet at phase 0 with the full head of 2, one at 1.75 stays dry, and one at -1.75 is wet even
    // in the trough. With the pressure change the head is 1.5.
    const Row rows[] = {
        {{}, -1.5f, 0.5f, {1}},
        {{}, -0.5f, 1.5f, {}},
        {{fraction}, -1.5f, 0.5f, {0.75f}},
        {{fraction}, -0.5f, 1.5f, {0.25f}},
        {{splash}, -1.5f, -0.5f, {0.75f}},
        {{splash}, 0.5f, 1.5f, {0.25f}},
        {{splash, change}, 0.5f, 1.5f, {0.1875f}},
        {{splash}, 2, 3, {}},
        {{splash}, -4, -3, {1}},
        {{}, 0.5f, 1.5f, {2, 0, 0}, true},
        {{}, 1.25f, 2.25f, {0, 0, 0}, true},
        {{}, -1.5f, -0.5f, {2, 0, 0}, true},
        {{}, -2.25f, -1.25f, {2, 0, -2}, true},
        {{change}, 0.5f, 1.5f, {1.5f, 0, 0}, true},
        {{change}, -2.25f, -1.25f, {1.5f, 0, -1.5f}, true},
        {{}, 0.5f, 1.5f, {2, 0, 0}, true, 5.2f, 5.6f},
        {{splash}, 0.5f, 1.5f, {0.25f}, false, 5.2f, 5.6f},
        {{}, 0.5f, 1.5f, {}, true, -5, -5},  // the inner side of the bulwark to starboard
    };
    for (const Row& row : rows) {
        SCOPED_TRACE(&row - rows);
        RunStore run;
        const ShellRun shells(turned);
        // Panels stay as high, but get short: how far one reaches isn't told by its first side.
        std::vector<real> vertices = stored(Record::panel_vertices, {1});
        for (std::size_t i = 0; i < vertices.size(); ++i)
            if (i % 12 < 4) vertices[i] *= 0.25f;  // x of the four corners, which stands before y and z
        put_record(Record::panel_vertices, {1}, vertices);
        put_model(1, {side_shell(row.low, row.high, row.y_low, row.y_high)}, InputAxes::of_run());
        set(change, false);
        // ShellRun switches the pressure change on, so it is cleared first and comes back only for
        // rows that name it.
        for (Option option : row.options) set(option);
        ASSERT_TRUE(INREAC(Real::match_angle, 30).done());
        const std::vector<cplx> uniform(shells.barge.panels, 1);
        // The same pressure on the panels of all four images makes the result independent of which
        // panel a shell is matched with; only its share of wetness is left to see.
        for (int image = 1; image <= 4; ++image)
            put_record(Record::panel_pressures, {1, 1, image, 1}, reals(std::span(uniform)));
        put_record(Record::motions, {1, 1, 1}, {0, 0, 0, 0, 0.25f, 0, 0, 0, 0, 0, 0, 0});
        if (row.by_elevation) {
            ASSERT_TRUE(ININTC(Integer::by_elevation, 1).done());
            ASSERT_TRUE(INARRC(RealRow::phase_angles, std::vector<real>{0, 1.5707963f, 3.1415927f}).done());
        } else {  // the first wave of the input behind a shorter one, as drag in a sea sorts them
            // Taking the amplitude 9 instead of 2 would show: for a middle at -1 the splash zone
            // would give (9 + 1) / 18 = 0.56 rather than 0.75.
            ASSERT_TRUE(INARRC(RealRow::amplitudes, std::vector<real>{9, 2}).done());
            ASSERT_TRUE(INIARC(IntegerRow::given_waves, std::vector<int>{2, 1}).done());
        }
        ASSERT_TRUE(LFX9K4().done()) << run.printed();
        // Without an option for partly wet shells, one that crosses the still water counts as
        // wholly wet or wholly dry, and the report has to say so.
        const bool rounded = row.options.empty() && row.low < 0 && row.high > 0;
        EXPECT_EQ(run.printed().find("THE SURFACE OF A LIQUID CUTS 1 ELEMENTS") != std::string::npos, rounded);
        const auto heads = heads_on_file();
        for (int i = 0; i < 3; ++i) {
            const auto found = heads.find(2 + i);
            // A shorter list of heads means that the later load cases have no record at all, which
            // differs from a record with pressure 0.
            ASSERT_EQ(found != heads.end(), i < int(row.heads.size()));
            if (found != heads.end()) {
                EXPECT_NEAR(found->second, row.heads[i], 1e-4f);
            }
        }
    }
}

// The floor of a tank, 4 m below the point of least pressure that the input gives; the barge heaves.
TEST(ShellFiles, HoldTheLiquidOfTanksWithoutPanels) {
    const struct {
        std::vector<real> input;  // behind the length of the record
        real density;
        bool dual = false;  // members carry the loads of the sea
    } rows[] = {
        {{1, 2, 3, 700, 0, 2, 850, 3, 4, 1, 0, 4, 1, -2}, 850},
        {{1, 2, 2, 850, 1, 4, 1, 0, 3, 700, 0}, 850},
        {{1, 2, 3, 700, 0}, 0, true},
    };
    for (const auto& row : rows) {
        SCOPED_TRACE(&row - rows);
        RunStore run;
        const ShellRun shells;
        MarkedElement floor = shell({{{{2, -1, -4}}, {{6, -1, -4}}, {{6, 3, -4}}, {{2, 3, -4}}}});
        // Marked for the tank alone, the floor leaves the model without any element in the sea.
        // The report says so, except where members carry those loads.
        floor.load_case = 2;
        put_model(1, {floor}, InputAxes::of_run());
        // The record starts with its own length, which counts that first number as well.
        std::vector<real> input{real(row.input.size() + 1)};
        input.insert(input.end(), row.input.begin(), row.input.end());
        put_record(Record::tank_input, {1}, input);
        ASSERT_TRUE(ININTC(Integer::tank_loads, 1).done());
        for (const Option option : {Option::dual_model, Option::beam_load_files}) set(option, row.dual);
        put_record(Record::motions, {1, 1, 1}, {0, 0, 0, 0, 0.25f, 0, 0, 0, 0, 0, 0, 0});
        ASSERT_TRUE(LFX9K4().done()) << run.printed();
        const std::vector<std::vector<real>> pressures = records_of("BEUSLO", "L1.FEM");
        const bool warned = run.printed().find("No tank-pressure is transferred to that") != std::string::npos;
        EXPECT_EQ(warned, row.density == 0);
        const bool dry =
            run.printed().find("NO ELEMENT OF THE STRUCTURAL MODEL IS MARKED AS BEING IN THE SEA") != std::string::npos;
        EXPECT_EQ(dry, !row.dual);
        ASSERT_EQ(pressures.size(), row.density > 0 ? 2 : 0);
        for (const std::vector<real>& values : pressures) {
            // The static pressure is 850 * 9.80665 * 4 = 33343 Pa, negative on file as the normal
            // points away from the liquid. In the wave, a heave of 0.25 at 0.8 rad/s gives an
            // acceleration of -0.16 m/s2 at the crest, which makes the liquid lighter by 850 *
            // 0.16 * 4 = 544 Pa, with the opposite sign.
            const real gravity = values[0] == 1 ? 9.80665f : -0.25f * 0.8f * 0.8f;  // at the crest the barge falls
            EXPECT_NEAR(values[8], -row.density * gravity * 4, 0.1f);
        }
    }
}

// Of the upper corners of its box, which are equally high, always the same one has the least pressure.
TEST(ShellFiles, HoldTheSameLiquidInAnyAxes) {
    std::vector<real> expected;
    for (const Mat4& axes : {Mat4::identity(), numerics::TRFANG({{3, 2, 6}}, 0.1f, 0.2f, 0.3f)}) {
        RunStore run;
        const ShellRun shells(axes);
        std::vector<MarkedElement> tank = shells_of_barge();
        for (MarkedElement& wall : tank) wall.load_case = 2;
        put_model(1, tank, InputAxes::of_run());
        put_record(Record::tank_input, {1}, {4, 0, 0, 850});
        ASSERT_TRUE(ININTC(Integer::tank_loads, 1).done());
        ASSERT_TRUE(LFX9K4().done()) << run.printed();
        std::vector<real> found;
        for (const std::vector<real>& values : records_of("BEUSLO", "L1.FEM")) found.push_back(values[8]);
        // The run in the axes of the body comes first and sets the measure; the turned one has to
        // give the same pressures in the same order.
        if (expected.empty()) expected = found;
        ASSERT_FALSE(found.empty());
        ASSERT_EQ(found.size(), expected.size());
        for (std::size_t i = 0; i < found.size(); ++i) EXPECT_NEAR(found[i], expected[i], 0.1f) << i;
        // It is 0 in (-10, 5, 0) and grows evenly: shells 2 and 9 stand beside that corner, 14 below both.
        EXPECT_NEAR(found[2] + found[16], found[26], 0.1f);
    }
}

TEST(ShellFiles, LeaveNothingUnfinished) {
    RunStore run;
    const ShellRun shells(Mat4::identity(), true, false);
    ASSERT_TRUE(ININTC(Integer::load_symmetry_x, 1).done());
    ASSERT_TRUE(LFX9K4().done()) << run.printed();
    // Files of an earlier run are kept under a second name, so that they can't be taken for
    // results of the next one.
    EXPECT_TRUE(put_load_files_aside().done());
    EXPECT_TRUE(std::filesystem::exists("L1.FEM.bak") && std::filesystem::exists("S1.FEM.bak"));

    std::filesystem::rename("L1.FEM.bak", "L1.FEM");
    // A directory with something in it can't be replaced by renaming a file, which makes the move
    // fail. That is reported, but doesn't count as a failure of the call.
    std::filesystem::create_directories("L1.FEM.bak/in_the_way");
    EXPECT_TRUE(put_load_files_aside().done());
    EXPECT_NE(run.printed().find("CANNOT RENAME THE OLD RESULT FILE"), std::string::npos);
    for (const char* file : {"L1.FEM", "L1.FEM.bak"}) std::filesystem::remove_all(file);

    ASSERT_TRUE(ININTC(Integer::load_symmetry_x, 0).done());
    // The panels were built as a half in x only, so symmetric parts in y have to be refused, and
    // without leaving load files behind.
    ASSERT_TRUE(ININTC(Integer::load_symmetry_y, 1).done());
    EXPECT_TRUE(LFX9K4().failed());
    EXPECT_NE(run.printed().find("THE SYMMETRY CODE NEEDS A PANEL MODEL WITH THE SAME SYMMETRY"), std::string::npos);
    EXPECT_FALSE(std::filesystem::exists("L1.FEM") || std::filesystem::exists("S1.FEM"));
}

// Neither a structure that can't be read nor a part of it tells what the last run has written.
TEST(ShellFiles, DontStayWhenTheirModelIsDamaged) {
    for (const bool part : {false, true}) {
        SCOPED_TRACE(part);
        RunStore run;
        const ShellRun shells;
        option_store.filled = true;
        std::string assembly = cards("IDENT", {2, 1, 3}) + cards("HIERARCH", {10, 1, 1, 1, 2, 1, 1, 2, 2, 3});
        for (const double type : {2, 3})
            assembly += cards("HIERARCH", {8, type, type, 1, 1, type, 1, 0}) +
                        cards("HSUPTRAN", {18, type, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1});
        put_model(2, shells_of_barge(), InputAxes::of_run());
        // With part set, the assembly itself can be read, but it names type 3, for which this test
        // writes no T3.FEM. Otherwise T1.FEM is empty and tells nothing about its parts.
        write_file("T1.FEM", part ? assembly + cards("IEND", {0, 0, 0, 0}) : "");
        for (const char* file : {"L2.FEM", "L3.FEM"}) write_file(file, "of the last run");
        EXPECT_TRUE(put_load_files_aside().failed());
        EXPECT_FALSE(std::filesystem::exists("L2.FEM") || std::filesystem::exists("L3.FEM"));
        // Without the structure they may be those of another input.
        EXPECT_EQ(run.printed().find("BEHIND THEIR NAMES: L2.FEM L3.FEM") != std::string::npos, !part);
    }
}

TEST(ShellFiles, DontStayHalfWritten) {
    RunStore run;
    const ShellRun shells;
    {
        // The inner block ends the life of the disk limit before the report is searched and the
        // next run starts.
        const FullDisk disk(9000);  // enough for the print file
        EXPECT_EQ(LFX9K4().code, -8);
    }
    EXPECT_NE(run.printed().find("ERROR CLOSING LOAD FILE FOR SUPERELEMENT NUMBER:   1"), std::string::npos);
    EXPECT_FALSE(std::filesystem::exists("L1.FEM"));
    // The run takes place in a child process that is ended by SIGTERM. It works in the same
    // directory, so a load file that it left half-written would be found by the check that
    // follows.
    EXPECT_EXIT(interrupted_at(9000, LFX9K4), testing::KilledBySignal(SIGTERM), "");
    EXPECT_FALSE(std::filesystem::exists("L1.FEM"));
}

// Members beside the shells are a model with axes of its own.
TEST(LoadFiles, StandInTheAxesOfTheirModel) {
    RunStore run;
    ASSERT_TRUE(ININTC(Integer::structural_model, 1).done());
    const struct {
        Model placed;
        real shells, members;  // heights of the zero of their axes
    } rows[] = {{Model::panels, 1, 1}, {Model::structure, 4, 1}, {Model::morison, 4, 2}};
    // Placements pile up from row to row, each at a height equal to the number of its model.
    // Shells and members both use that of the panels until they have their own, and members don't
    // take over the one of the structure.
    for (const auto& row : rows) {
        put_record(Record::model_placements, {1, int(row.placed)},
                   placed_by(numerics::TRFANG({{0, 0, real(row.placed)}}, 0, 0, 0)));
        EXPECT_EQ(InputAxes::of_run().point_to_body({}), (Vec3{{0, 0, row.shells}}));
        EXPECT_EQ(InputAxes::of_members().point_to_body({}), (Vec3{{0, 0, row.members}}));
    }
}

TEST(LoadFiles, TellWhereLoadsOnMembersStand) {
    RunStore run;
    const ShellRun shells;
    // A model without elements is enough to give member loads a second file; the structure stays
    // T1.FEM, which doesn't contain it.
    put_model(2, {}, InputAxes::of_run());
    ASSERT_TRUE(ININTC(Integer::load_case_code, int(LoadCaseCode::static_only)).done());
    set(Option::beam_load_files);
    set(Option::members_from_model);
    for (const int model : {1, 2}) {
        ASSERT_TRUE(ININTC(Integer::morison_model, model).done());
        ASSERT_TRUE(LFX9K4().done()) << run.printed();
        const bool apart =
            run.printed().find("STAND IN L2.FEM ALONE: THE STRUCTURE DOES NOT HOLD MODEL 2.") != std::string::npos;
        EXPECT_EQ(apart, model == 2);
    }
}

}  // namespace
}  // namespace korva
