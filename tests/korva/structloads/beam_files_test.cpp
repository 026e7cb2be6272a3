/*
 * Checks the load files that LFBEAM and LFX9K4 write for the members of a structure, by reading
 * the records back and adding them up. put_load_run lays down a small structure with loads and
 * motions and opens its model; a test then changes options or records, runs LFBEAM and compares
 * the forces of each load case with the stored loads, with STLOAD for still water and with the
 * MemberSums that LFBEAM fills. Other tests cover the numbering of load cases and the removal of
 * files when writing fails.
 */
#include "korva/structloads/beam_files.h"

#include <map>

#include "interfacefile/model.h"
#include "interfacefile/model_cards.h"
#include "interfacefile/records_of.h"
#include "korva/morison/second_order_loads.h"
#include "korva/store/complex_vectors.h"
#include "korva/store/model_databases.h"
#include "korva/structloads/accelerations.h"
#include "korva/structloads/load_files.h"
#include "korva/structloads/member_load_records.h"
#include "support/any_number.h"
#include "support/full_disk.h"
#include "support/morison_model.h"

namespace korva {
namespace {

TEST(LoadCases, AreNumberedAsTheTableTells) {
    // The first dynamic case has number 3. The second heading begins 2 * 3 = 6 numbers later with
    // code 0, and 4 * 6 = 24 later with code 11.
    const struct { int code, heading_2; } rows[] = {{0, 9}, {11, 27}};
    for (const auto& row : rows) {
        RunStore run;
        const LoadCases cases{.still = 1,
                              .gravity = 1,
                              .dynamic = 2,
                              .waves = 3,
                              .headings = 2,
                              .symmetry_code = row.code,
                              .occurrences = 2};
        EXPECT_EQ(cases.number(cases.dynamic, 0, {}), 3);
        EXPECT_EQ(cases.number(cases.dynamic, 0, {.heading = 1}), row.heading_2);
        LCTABL(cases);
        const std::string printed = run.printed();
        EXPECT_NE(printed.find("      2     GRA        2\n"), printed.npos) << printed;
        const std::string line = records::format("(1X,I7,A)", row.heading_2, "     DYN        1        2     1\n");
        EXPECT_NE(printed.find(line), printed.npos) << printed;
        EXPECT_EQ(printed.find(std::string(41, ' ') + "SX AY\n") != printed.npos, row.code == 11);
    }
    EXPECT_EQ(LOADCD(2, 0), 2);
    EXPECT_EQ(LOADCD(0, 2), 5);
    EXPECT_EQ(LOADCD(1, 2), 8);
    EXPECT_EQ(LOADCD(2, 2), 10);
    // Different arguments may share a code: (3, 1) and (1, 5) both give 11.
    EXPECT_EQ(LOADCD(3, 1), 11);
    EXPECT_EQ(LOADCD(1, 5), 11);
}

// The input may choose the numbers for shells. The beams of their structure follow.
TEST(LoadCases, GiveAWaveOneNumber) {
    RunStore run;
    set_waves({.frequencies = {0.6f}});
    set(Option::dynamic_loads);
    constexpr int dynamic_only = 1;
    const std::pair<Integer, int> given[] = {
        {Integer::load_case_code, dynamic_only}, {Integer::dynamic_loads, 4}, {Integer::first_load_case, 3}};
    for (const auto& [place, value] : given) ASSERT_TRUE(ININTC(place, value).done());
    // With shells the given numbers 3 and 4 count and lead to 6; without them the beams begin at
    // 1.
    for (const bool with_shells : {false, true}) {
        set(Option::shell_load_files, with_shells);
        const LoadCases cases = beam_load_cases();
        EXPECT_EQ(cases.number(cases.dynamic, 0), with_shells ? 6 : 1);
    }
}

// Who adds gravity and accelerations in the structural analysis leaves them out here.
TEST(LoadCases, HaveAccelerationsWhereTheyAreWanted) {
    RunStore run;
    set(Option::solve_motions);
    for (const bool with_shells : {false, true})
        for (const bool wanted : {false, true}) {
            set(Option::shell_load_files, with_shells);
            for (const Option option : {Option::static_accelerations, Option::dynamic_accelerations})
                set(option, wanted);
            const LoadCases cases = beam_load_cases();
            EXPECT_EQ(std::tuple(cases.gravity, cases.acceleration), wanted ? std::tuple(1, 2) : std::tuple(0, 0));
        }
}

Vec3 still_force(const std::vector<StaticLoad>& loads) {
    Vec3 sum;
    for (const StaticLoad& l : loads) sum += Vec3{{l.load[0], l.load[1], l.load[2]}};
    // Dividing by density times gravity turns the force into cubic metres of water; moments are
    // left out.
    return (1 / (1.025f * 9.81f)) * sum;
}

TEST(StaticMemberLoads, LiftATube) {
    // Raised by 30 m, the tube is wholly above the water and must feel nothing.
    for (const real up : {0.0f, 30.0f})
        for (const bool closed : {false, true}) {
            RunStore run;
            set_waves({});
            const Tube tube{.from = {{0, 0, -20 + up}}, .to = {{10, 0, -12 + up}}, .diameter = 1, .parts = 2};
            MorisonModel m;
            closed ? m.closed_tube(tube) : m.tube(tube);
            std::vector<StaticLoad> loads;
            ASSERT_TRUE(STLOAD(loads).done());
            // The tube is sqrt(164) = 12.806 m long and displaces 12.806 * pi / 4 = 10.058 m3.
            // When it is not closed, just the part of the lift across its axis (10, 0, 8) remains:
            // 10.058 * 100 / 164 = 6.133 upwards and -10.058 * 80 / 164 = -4.906 along x.
            const Vec3 lift = closed ? Vec3{{0, 0, 10.058f}} : Vec3{{-4.906f, 0, 6.133f}};
            expect_close(still_force(loads), up > 0 ? Vec3{} : lift, 1e-4f);
            // A closed tube is lifted in its middle.
            Vec6 sum;
            for (const StaticLoad& l : loads) sum += l.load;
            if (closed && up == 0) {
                EXPECT_NEAR(sum[4] / sum[2], -5, 2e-3f);
            }
        }
}

/// A structural model with a beam for each tube, and members that know their beams and nodes.
void put_structure() {
    // Members 1 and 2 are tubes on beams 1 and 2, member 3 is a volume on node 3 alone, and member
    // 4 is a line between nodes 1 and 2. They have 3, 2, 1 and 2 parts, eight in all, and the
    // stored loads follow this order.
    MorisonModel m;
    m.tube({.from = {{0, 0, -20}}, .to = {{10, 0, -12}}, .diameter = 3, .parts = 3, .mass = 0.1f});
    m.tube({.from = {{10, 0, -12}}, .to = {{10, 8, -12}}, .diameter = 2, .parts = 2, .added_mass = -1});
    m.volume({{10, 8, -12}}, 20, 3, 1, 1, 4);
    m.change(part::added_mass + 1, 0.5f);
    m.mooring({.fairlead = {{0, 0, -20}}, .winch = {{10, 0, -12}}, .pretension = 50, .inner_angle = 30});
    const int ends[][2] = {{1, 2}, {2, 3}, {3, 0}, {1, 2}};
    const Vec3 places[] = {{{0, 0, -20}}, {{10, 0, -12}}, {{10, 8, -12}}};
    for (int i = 1; i <= 4; ++i) {
        std::vector<real> w = stored(Record::members, {i});
        // Beam 0 stands for no beam, so the loads of members 3 and 4 have to go to nodes.
        w[member::beam] = i <= 2 ? real(i) : 0;
        w[member::nodes] = i == 3 ? 1 : 2;
        w[member::first_node] = real(ends[i - 1][0]);
        w[member::second_node] = real(ends[i - 1][1]);
        // The volume gets an axis that leans 45 degrees between y and z, along which it has half
        // the added mass.
        if (i == 3) std::ranges::copy(axes_along({{0, 1, 1}}).a, w.begin() + member::axes);
        put_record(Record::members, {i}, w);
    }
    std::string model = cards("IDENT", {1, 1, 3, 0});
    for (int n = 1; n <= 3; ++n) {
        std::vector<real> w(node::words);
        // The number has to be that of the structural model, or members that begin at the node are
        // left out of the load file.
        w[node::superelement] = 1;
        std::ranges::copy(places[n - 1].a, w.begin() + node::position);
        w[node::internal_number] = real(n);
        put_record(Record::member_nodes, {n}, w);
        model += node_cards(n, places[n - 1][0], places[n - 1][1], places[n - 1][2]);
    }
    for (const double e : {1, 2}) model += cards("GELMNT1", {e, e, 15, 0, e, e + 1});
    write_file("T1.FEM", model + cards("IEND", {0, 0, 0, 0}));
}

Vec3 force_at_rest() {
    std::vector<StaticLoad> loads;
    EXPECT_TRUE(STLOAD(loads).done());
    return 1.025f * 9.81f * still_force(loads);
}

/// The run's own choices that the input step makes for load files of beams.
void put_load_run(const Mat4& input_to_body = Mat4::identity()) {
    set_waves({.frequencies = {0.6f, 0.9f, 1.2f}, .headings = {0, pi / 2}});
    // The same directions as in radians above: -270 degrees is pi / 2 by the other way round, and
    // the lists print it as it is given.
    ASSERT_TRUE(INARRC(RealRow::headings_in_degrees, std::vector<real>{0, -270}).done());
    for (Option option : {Option::formatted_load_files, Option::beam_load_files, Option::gravity_in_accelerations,
                          Option::mooring_loads_on_file, Option::rigid_accelerations, Option::added_mass_on_file,
                          Option::static_accelerations, Option::dynamic_accelerations})
        set(option);
    for (Integer i : {Integer::morison_model, Integer::structural_model}) ASSERT_TRUE(ININTC(i, 1).done());
    ASSERT_TRUE(ININTC(Integer::load_case_code, 2).done());
    put_record(Record::model_placements, {1, int(Model::morison)}, placed_by(input_to_body));
    put_structure();
    std::minstd_rand random(3);
    for (int wave = 1; wave <= 3; ++wave)
        for (int heading = 1; heading <= 2; ++heading) {
            // Eight parts have six complex loads each, with real and imaginary part side by side:
            // the force in direction i of a part stands at 12 * part + 2 * i.
            std::vector<real> loads(12 * 8), motion(12);
            for (real& x : loads) x = any_number(random);
            for (real& x : motion) x = any_number(random);
            put_record(Record::member_loads, {wave, heading}, loads);
            put_record(Record::motions, {wave, heading, 1}, motion);
        }
    // This comes last, since put_structure has to write T1.FEM first.
    ASSERT_TRUE(GMX9K4(1, Model::structure).done());
}

std::vector<std::vector<real>> on_file(const char* name) { return records_of(name, "L1.FEM"); }

/// Force on the file by load case, complex.
std::map<int, Vec3c> forces_on_file() {
    std::map<int, Vec3c> sums;
    const auto add = [&sums](const std::vector<real>& v, int re, int im, real scale) {
        // The first word is the load case, and a 1 in the third tells that there is an imaginary
        // part. A case that is new to the map starts from zero.
        for (int i = 0; i < 3; ++i) sums[int(v[0])][i] += scale * cplx(v[re + i], v[2] == 1 ? v[im + i] : 0);
    };
    for (const std::vector<real>& v : on_file("BELOAD1")) {
        EXPECT_TRUE(v[4] == 1 || v[4] == 2) << v[4];
        const real beam = v[4] == 1 ? std::sqrt(164.0f) : 8;
        // A beam load is a force per metre between two distances from the ends, so it counts for
        // what they leave of the beam, which is 12.806 m or 8 m long.
        add(v, 9, 15, beam - v[5] - v[6]);
    }
    for (const std::vector<real>& v : on_file("BNLOAD")) {
        EXPECT_TRUE(v[4] >= 1 && v[4] <= 3) << v[4];
        add(v, 6, 12, 1);
    }
    return sums;
}

TEST(BeamFiles, HoldTheLoadsOfAllMembers) {
    for (const bool at_nodes : {false, true}) {
        RunStore run;
        const Mat4 turned = numerics::TRFANG({{3, 2, 0}}, pi / 6, 0, 0);
        put_load_run(turned);
        for (Option option : {Option::member_loads_by_pair, Option::second_order_member_loads}) set(option, at_nodes);
        MemberSums sums;
        ASSERT_TRUE(LFBEAM(LoadPass::only, sums).done()) << run.printed();
        EXPECT_EQ(run.printed().find("ARE NOT WRITTEN"), std::string::npos) << run.printed();
        const std::map<int, Vec3c> forces = forces_on_file();
        ASSERT_EQ(forces.size(), 7u);
        // Stored loads are in units of density * gravity * volume / length, here with a volume of
        // 166.272 and a length of 10.
        const real weight = 1.025f * 9.81f * 166.272f / 10;
        for (int heading = 0; heading < 2; ++heading)
            for (int wave = 0; wave < 3; ++wave) {
                const std::vector<real> loads = stored(Record::member_loads, {wave + 1, heading + 1});
                // From here on `stored` means this sum and hides the function of that name, so the
                // record is read before.
                Vec3c stored, summed;
                for (int i = 0; i < 3; ++i) {
                    for (int part = 0; part < 8; ++part)
                        stored[i] += weight * cplx(loads[12 * part + 2 * i], loads[12 * part + 2 * i + 1]);
                    summed[i] = sums.all.at({.wave = wave, .heading = heading})[i];
                }
                const Mat3 turn{{std::cos(pi / 6), 0.5f, 0, -0.5f, std::cos(pi / 6), 0, 0, 0, 1}};
                expect_close(summed, stored, 1e-5f);
                // The sums are in the axes of the body and the file in those of the input, so the
                // forces of the file are turned by 30 degrees first. Heading 1 and wave 2, counted
                // from 0, have case 2 + 3 + 2 = 7.
                expect_close(ROTPTS(turn, forces.at(2 + 3 * heading + wave)), stored, 1e-4f);
            }
        const std::vector<real> first = stored(Record::member_loads, {1, 1});
        EXPECT_NEAR(sums.moorings.at({})[0].real(), weight * (first[12 * 6] + first[12 * 7]), 1e-4f) << "of the line";
        EXPECT_NEAR(forces.at(1)[2].real(), force_at_rest()[2], 1e-2f);
        EXPECT_NEAR(forces.at(1)[2].real(), sums.all.still[2], 1e-3f * std::abs(sums.all.still[2]));
        EXPECT_EQ(std::filesystem::exists("Loadsum.lis"), at_nodes);
        const std::string report = at_nodes ? file_text("Loadsum.lis") : run.printed();
        EXPECT_NE(report.find(records::format("(1P,6E12.4)", sums.all.still.values())), report.npos) << report;
    }
}

TEST(BeamFiles, HoldTimeSteps) {
    RunStore run;
    put_load_run(numerics::TRFANG({{3, 2, 6}}, pi / 6, 0, 0));
    MemberSums sums;
    ASSERT_TRUE(LFBEAM(LoadPass::only, sums).done()) << run.printed();
    // Kept from the first pass, since the second one writes L1.FEM anew with the rigid
    // accelerations switched off.
    const auto rigid = on_file("BRIGAC");

    set(Option::time_steps);
    set(Option::rigid_accelerations, false);
    ASSERT_TRUE(INARRC(RealRow::phase_angles, std::vector<real>{0, -pi / 2, 0}).done());
    for (int wave = 1; wave <= 3; ++wave)
        for (int heading = 1; heading <= 2; ++heading) {
            // Loads in time are real: three steps of six loads for each of the eight parts.
            std::vector<real> loads(3 * 6 * 8);
            // The value tells the waves and headings apart: wave 3 and heading 2 give 23.
            loads[3 * 6 * 4 + 12] = real(wave + 10 * heading);  // the last step of part 5
            // The new record has 144 numbers and the old one 96, and a rewrite does not take a
            // longer record.
            ASSERT_TRUE(release(Record::member_loads, {wave, heading}).done());
            put_record(Record::member_loads, {wave, heading}, loads);
        }
    ASSERT_TRUE(LFBEAM(LoadPass::only, sums).done()) << run.printed();
    const std::map<int, Vec3c> forces = forces_on_file();
    // Of the 18 steps just six have a load, and steps without one leave no force on the file; with
    // still water that makes 7.
    ASSERT_EQ(forces.size(), 7u);
    EXPECT_NEAR(forces.at(1)[2].real(), force_at_rest()[2], 1e-2f);
    // Case 1 is still water, and three steps for each of the six waves end at 19.
    const int last = 1 + 2 * 3 * 3;
    const real force = 23 * 1.025f * 9.81f * 166.272f;
    expect_close(real_part(forces.at(last)), force * Vec3{{std::cos(pi / 6), -0.5f, 0}}, 1e-4f);

    // Each node goes with the body; the steps show the real part, the imaginary one, and the real one again.
    const auto nodes = on_file("BNACCLO");
    ASSERT_EQ(nodes.size(), 3u * 6 * 3);
    for (const std::vector<real>& r : nodes) {
        // Case 2 is the first step of the first wave. Case 7 has place 5, which is step 2 of wave
        // 1, both counted from 0.
        const int place = int(r[0]) - 2, step = place % 3, node = int(r[4]);
        // The phase of -pi / 2 in the middle step brings out the imaginary part, which stands six
        // words behind the real one.
        const real* a = &rigid.at(place / 3).at(step == 1 ? 14 : 8);
        const Vec3 at = interfacefile::GEONOD(node).at;
        const Vec3 expected = Vec3{{a[0], a[1], a[2]}} + cross(Vec3{{a[3], a[4], a[5]}}, at);
        expect_close(Vec3{{r[6], r[7], r[8]}}, expected, 1e-4f);
    }
}

TEST(BeamFiles, HoldAddedMasses) {
    RunStore run;
    put_load_run(numerics::TRFANG({}, pi / 2, 0, 0));
    MemberSums sums;
    ASSERT_TRUE(LFBEAM(LoadPass::only, sums).done()) << run.printed();
    const auto along = on_file("BEMASS1"), at_nodes = on_file("BNMASS");
    ASSERT_EQ(std::tuple(along.size(), at_nodes.size()), std::tuple(2u, 1u));
    const real m = 1.025f * pi / 4 * 3 * 3;
    // Three parts of equal length meet at 1/3 and 2/3 of the beam. Each has no added mass along
    // the axis and m = 1.025 * 7.0686 = 7.245 per metre in both directions across it.
    const std::vector<real> tube{0, 1, 0, 2, 0, 1 / 3.f, 1 / 3.f, 2 / 3.f, 2 / 3.f, 1, 0, m, m, 0,
                                 m, m, 0, m, m, 0,       m,       m,       0,       m, m, 0, m, m};
    ASSERT_EQ(along[0].size(), tube.size());
    for (std::size_t i = 0; i < tube.size(); ++i) EXPECT_NEAR(along[0][i], tube[i], 1e-5f) << i;
    EXPECT_EQ(along[1][4], 0) << "each beam begins anew";
    // The second tube was given an added mass of -1; it gets zeros here and a warning in the list.
    EXPECT_EQ(along[1].back(), 0);
    EXPECT_NE(run.printed().find("*** WARNING: TABLED ADDED MASS IS NOT WRITTEN."), std::string::npos);
    // Half the mass along an axis that leans 45 degrees from y to z, which the input calls x to z.
    const std::vector<real>& volume = at_nodes[0];
    EXPECT_EQ(volume[0], 3);
    // The 20 m3 of water have a mass of 20.5. Along (0, 1, 1) / sqrt(2) half of it is missing,
    // which takes 0.5 * 0.5 from y and from z and leaves 0.75. The quarter turn makes the y of the
    // body the x of the input.
    expect_close(Vec3{{volume[2], volume[3], volume[4]}}, 20.5f * Vec3{{0.75f, 1, 0.75f}}, 1e-5f);
}

TEST(BeamFiles, DontStayWhenTheDiskIsFull) {
    RunStore run;
    put_load_run();
    MemberSums sums;
    {
        // Written data may wait in a buffer, so a full disk can show as late as the closing. The
        // incomplete file then has to go.
        const FullDisk disk(1000);
        EXPECT_EQ(LFBEAM(LoadPass::only, sums).code, -7);
    }
    EXPECT_NE(run.printed().find("    ERROR RETURN FROM CLOSFM:"), std::string::npos);
    EXPECT_FALSE(std::filesystem::exists("L1.FEM"));
}

TEST(BeamFiles, DontStayWhenALaterOneFails) {
    RunStore run;
    put_load_run();
    for (Option option : {Option::members_from_model, Option::combine_load_cases}) set(option);
    // A folder of this name keeps a file from being opened there, and L1.FEM must not stay behind
    // alone.
    std::filesystem::create_directory("S1.FEM");
    EXPECT_EQ(LFX9K4().code, -2);
    EXPECT_NE(run.printed().find(" *** ERROR OPENING ADM.DATA FILE :"), std::string::npos);
    EXPECT_FALSE(std::filesystem::exists("L1.FEM"));
}

TEST(LoadSums, DontStayWhenTheDiskIsFull) {
    RunStore run;
    set(Option::member_loads_by_pair);
    const FullDisk disk(400);
    EXPECT_EQ(LOASUM({.still = 1}, {}).code, -1);
    EXPECT_FALSE(std::filesystem::exists("Loadsum.lis"));
}

// The structure is put together from the beams and two more parts of one type.
TEST(BeamFiles, AreThereForEachTypeOfTheStructure) {
    RunStore run;
    put_load_run();
    write_file("T2.FEM", cards("IDENT", {1, 2, 3, 0}) + node_cards(1, 0, 0, 0) + cards("IEND", {0, 0, 0, 0}));
    // The assembly has three children, at places 2 to 4: type 1 once and type 2 twice. Each gets
    // an identity matrix below, so nothing is moved.
    std::string assembly = cards("IDENT", {2, 10, 3}) + cards("HIERARCH", {11, 1, 10, 1, 2, 1, 1, 3, 2, 3, 4});
    const double types[] = {1, 2, 2}, occurrences[] = {1, 1, 2};
    for (int i = 0; i < 3; ++i) {
        const double place = i + 2;
        assembly += cards("HIERARCH", {8, place, types[i], occurrences[i], 1, place, 1, 0});
        assembly += cards("HSUPTRAN", {18, place, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1});
    }
    write_file("T10.FEM", assembly + cards("IEND", {0, 0, 0, 0}));
    ASSERT_TRUE(ININTC(Integer::structural_model, 10).done());
    ASSERT_TRUE(GMX9K4(1, Model::structure).done()) << run.printed();
    MemberSums sums;
    ASSERT_TRUE(LFBEAM(LoadPass::only, sums).done()) << run.printed();
    EXPECT_EQ(forces_on_file().size(), 7u);
    // Both occurrences of type 2 get the accelerations of six waves, though no member stands on it
    // and it has no node loads.
    EXPECT_EQ(records_of("BRIGAC", "L2.FEM").size(), 2u * 6);
    EXPECT_TRUE(records_of("BNLOAD", "L2.FEM").empty());
    // The list of sums has the load cases of the beams.
    const Vec6 last = real_part(sums.all.at({.wave = 2, .heading = 1}));
    const std::string line =
        "-270.00       42.80  1.200   0.191   5.236" + records::format("(4X,I5,A,1P,6E12.4)", 7, "  RE ", last);
    EXPECT_NE(run.printed().find(line), std::string::npos) << run.printed();
}

// Other superelements count their nodes and beams anew, so their loads would go astray in this file.
TEST(BeamFiles, LeaveOutMembersOfOtherSuperelements) {
    RunStore run;
    put_load_run();
    std::vector<real> node = stored(Record::member_nodes, {2});
    // Node 2 ends member 1 and begins member 2. The member that begins there is left out, while
    // beam 1 keeps its load.
    node[node::superelement] = 2;
    put_record(Record::member_nodes, {2}, node);
    MemberSums sums;
    ASSERT_TRUE(LFBEAM(LoadPass::only, sums).done()) << run.printed();
    const auto beams = on_file("BELOAD1");
    EXPECT_FALSE(beams.empty());
    for (const std::vector<real>& r : beams) EXPECT_EQ(r[4], 1);
    const std::string printed = run.printed(), warning = "NOT IN THE STRUCTURAL MODEL";
    EXPECT_NE(printed.find(warning), printed.npos);
    EXPECT_NE(printed.find("BEAMS MUST STAND IN THE SUPERELEMENT ITSELF"), printed.npos);

    ASSERT_TRUE(ININTC(Integer::morison_model, 2).done());
    sums = {};
    ASSERT_TRUE(LFBEAM(LoadPass::only, sums).done());
    EXPECT_TRUE(forces_on_file().empty());
    // The search starts behind the text of the first run, so the earlier warning does not count.
    EXPECT_NE(run.printed().find(warning, printed.size()), std::string::npos);
}

TEST(BeamFiles, HoldPairsOfWaves) {
    RunStore run;
    put_load_run();
    set(Option::member_loads_by_pair);
    set(Option::second_order_member_loads);
    second_order_loads.resize(3, 2, 8);
    // Wave 3 at heading 2 meets wave 2 at heading 1, on the first part of member 2.
    second_order_loads.at(2, 1, 1, 0, 3)[0] = 1;
    MemberSums sums;
    ASSERT_TRUE(LFBEAM(LoadPass::only, sums).done()) << run.printed();
    second_order_loads = {};
    // Six single waves come first, then 8 * 3 + 1 = 25 other pairs, so this is number 32, and
    // still water makes it load case 33.
    const int pair = 6 + ((1 * 2 + 0) * 3 + 2) * 3 + 1 + 1;
    EXPECT_NEAR(forces_on_file().at(1 + pair)[0].real(), 1.025f * 9.81f * 10, 1e-3f);
    for (const std::vector<real>& v : on_file("BNLOAD"))
        if (v[0] == 1 + pair) {
            // From the node at (10, 0, -12) the arm to the origin is (-10, 0, 12); crossed with a
            // force (F, 0, 0) it gives (0, 12 F, 0).
            EXPECT_NEAR(v[10], 12 * v[6], 1e-2f) << "the force acts in the origin, 12 m above the tube";
            EXPECT_NEAR(v[11], 0, 1e-2f) << "in the plane where its first node stands";
        }
    const std::string report = file_text("Loadsum.lis");
    const std::string waves =
        "-270.00       42.80  1.200   0.191   5.236    0.00       75.89  0.900   0.143   6.981    ";
    EXPECT_NE(report.find(waves + records::format("(I5)", 1 + pair) + "\n" + std::string(56, ' ') + "RE   1.0055E+02"),
              report.npos)
        << report;
}

TEST(BeamFiles, OfStillWaterHoldItsLoadsAlone) {
    for (const auto& [static_only, at_nodes] : {std::pair{true, false}, {true, true}, {false, false}, {false, true}}) {
        RunStore run;
        put_load_run();
        set(Option::member_loads_by_pair, at_nodes);
        // Two ways lead to still water alone: load case code 3, or an empty row of frequencies.
        if (static_only)
            ASSERT_TRUE(ININTC(Integer::load_case_code, 3).done());
        else
            ASSERT_TRUE(INARRC(RealRow::frequencies, std::vector<real>()).done());
        // With these records gone, the run can succeed just when it does not need the loads and
        // motions of waves.
        for (int wave = 1; wave <= 3; ++wave)
            for (int heading = 1; heading <= 2; ++heading) {
                ASSERT_TRUE(release(Record::member_loads, {wave, heading}).done());
                ASSERT_TRUE(release(Record::motions, {wave, heading, 1}).done());
            }
        MemberSums sums;
        ASSERT_TRUE(LFBEAM(LoadPass::only, sums).done()) << run.printed();
        const std::map<int, Vec3c> forces = forces_on_file();
        ASSERT_EQ(forces.size(), 1u);
        expect_close(real_part(forces.at(1)), force_at_rest(), 1e-4f);
    }
}

}  // namespace
}  // namespace korva
