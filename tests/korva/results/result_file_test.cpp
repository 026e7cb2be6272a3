// The result interface file of two bodies, the second at x = 30 m, in two headings and three waves; the panel model has
// not solved the second wave.
#include "korva/results/result_file.h"

#include <map>
#include <numbers>

#include "frame/files.h"
#include "interfacefile/model_cards.h"
#include "interfacefile/record_file.h"
#include "korva/store/result_cases.h"
#include "numerics/rigid_body.h"
#include "support/full_disk.h"
#include "support/run_store.h"

namespace korva {
namespace {

using Groups = std::map<std::string, std::vector<std::vector<real>>>;

// Stored results have no dimension, so the tests multiply by these to get the expected values. One
// unit of pressure is 1000 * 10 * 10 = 1e5, and one of force 1000 * 10 * 500 / 10 = 5e5.
constexpr real length = 10, density = 1000, gravity = 10, volume = 500;

// Gives each panel and position a value of its own, so that a swapped index shows: the third panel
// of body 2 in position 1 has 213.
real pressure(int body, int position, int panel) { return real(100 * body + 10 * position + panel); }

// Fills a store with the results of a whole run, from which the tests take away or to which they
// add before the file is written. Most values are 1, so that a number in the file is the bare unit
// of its quantity.
class ResultFile : public testing::Test {
protected:
    RunStore run;

    ResultFile() {
        for (const auto& [which, value] : std::map<Real, real>{{Real::length, length},
                                                               {Real::density, density},
                                                               {Real::gravity, gravity},
                                                               {Real::displacement, volume}})
            EXPECT_TRUE(INREAC(which, value).done());
        EXPECT_TRUE(ININTC(Integer::bodies, 2).done());
        EXPECT_TRUE(INARRC(RealRow::frequencies, std::vector<real>{1, 0.75f, 0.5f}).done());
        EXPECT_TRUE(INARRC(RealRow::headings, std::vector<real>{0, 1.5f}).done());
        // Gives the place of each wave among the solved ones: the third wave is the second solved,
        // and -1 stands for not solved. The records that put_body and put_case leave out for wave
        // 2 have to agree with this row.
        EXPECT_TRUE(INIARC(IntegerRow::solved_place, std::vector<int>{1, -1, 2}).done());
        EXPECT_TRUE(INIARC(IntegerRow::body_panels, std::vector<int>{2, 3}).done());
        for (Option option : {Option::panel_model, Option::solve_motions, Option::motions_wanted, Option::mass_known,
                              Option::reference_point, Option::drift, Option::momentum_drift, Option::selected_panels,
                              Option::hydrostatic_pressure_change})
            set(option);
        // Over L, from the first body's origin: all at x = 0 and y = 0.5 L of their own.
        put_record(Record::panel_centres, {1}, {0, 0.5f, 0, 0, 0.5f, 0, 3, 0.5f, 0, 3, 0.5f, 0, 3, 0.5f, 0});
        // The fourth word counts on through both bodies, so the panels of the second body are 3, 4
        // and 5.
        for (int panel = 1; panel <= 5; ++panel) put_record(Record::panel_elements, {panel}, {0, 1, 1, real(panel), 4});
        for (int body = 1; body <= 2; ++body) put_body(body);
    }

    static void put_body(int body) {
        std::vector<real> model = placed_by(Mat4::identity());
        // The panel model is mirrored in y, which gives each panel a second position, its image.
        model[placement::symmetry_y] = 1;
        put_record(Record::model_placements, {body, int(Model::panels)}, model);
        std::vector<real> whole = placed_by(numerics::TRFANG({{body == 2 ? 30.0f : 0.0f, 0, 0}}, 0, 0, 0));
        whole[placement::length] = length;
        put_record(Record::body_placements, {body}, whole);
        put_record(Record::body_buoyancy, {body}, {volume, 0, 0, -5, 100});
        put_record(Record::body_mass, {body}, {1, 2, 0, -3});
        // The first body has both of its panels selected, the second only 3 and 5 of its three.
        // With two positions each this makes 2 * 2 + 2 * 2 = 8 pressures in a case.
        const std::vector<real> all{1, 0}, first_and_last{3, 0, 3, 5};
        put_record(Record::panel_selections, {body}, body == 1 ? all : first_and_last);
        put_record(Record::mass_matrices, {body, body}, std::vector<real>(36, 1));
        put_record(Record::restoring, {body, body}, std::vector<real>(36, 1));
        for (int wave = 1; wave <= 3; ++wave) {
            for (int other = 1; other <= 2; ++other) {
                put_record(Record::total_added_mass, {wave, body, other}, std::vector<real>(36, 1));
                // Damping is stored for the solved waves only, while the total added mass is there
                // for all three.
                if (wave != 2) put_record(Record::damping, {wave, body, other}, std::vector<real>(36, 1));
            }
            for (int heading = 1; heading <= 2; ++heading) put_case(wave, heading, body);
        }
    }

    static void put_case(int wave, int heading, int body) {
        put_record(Record::total_force, {wave, heading, body}, std::vector<real>(12, 1));
        put_record(Record::motions, {wave, heading, body}, std::vector<real>(12, 1));
        // Forces and motions exist in each wave, but drift and pressures need the panels and stop
        // here for the second one.
        if (wave == 2) return;
        put_record(Record::momentum_drift, {wave, heading}, {1, 2, 3});
        // The value tells the case it belongs to: heading 2 in wave 3 has 23.
        put_record(Record::mean_drift, {wave, heading, body}, std::vector<real>(6, real(10 * heading + wave)));
        for (int position = 1; position <= 2; ++position) {
            std::vector<real> values;
            // Body 1 has two panels and body 2 has three, as in the row of body panels. Each
            // pressure is a complex number with a zero imaginary part.
            for (int panel = 1; panel <= body + 1; ++panel) {
                values.push_back(pressure(body, position, panel));
                values.push_back(0);
            }
            put_record(Record::panel_pressures, {wave, heading, position, body}, values);
        }
    }

    /// Writes the file from the beginning, as a run does.
    void write(int form) {
        // The form also decides the name of the file: 4 writes cards to G1.KIF, 5 unformatted
        // records to G1.KIU, and 6 a file G1.KIZ that is read through the datamanager.
        ASSERT_TRUE(ININTC(Integer::result_form, form).done());
        ASSERT_TRUE(SWINIT().done());
        ASSERT_FALSE(datamanager::SRES73(results_file, results_file).failed());
        ASSERT_FALSE(datamanager::CSEL73(results_selection).failed());
        ASSERT_TRUE(WBODRF(2, 0).done());
        ASSERT_FALSE(datamanager::PSEL73(results_selection).failed());
        ASSERT_FALSE(datamanager::RSEL73().failed());
        ASSERT_TRUE(SWX9K4().done()) << run.printed();
    }

    // Collects the records by name in the order of the file, so front() and back() are the first
    // and last of a group. DATE is dropped because it would differ between two files written at
    // different times.
    static Groups read(const std::string& name) {
        Groups groups;
        records::File file;
        EXPECT_TRUE(file.open(name, records::Open::read, interfacefile::form_of(name)));
        interfacefile::RecordFile records(file);
        for (interfacefile::InterfaceRecord record; REDREC(records, record);)
            if (record.name != "DATE") groups[record.name].push_back(record.values);
        return groups;
    }
};

TEST_F(ResultFile, NumbersCasesByAllWavesAndPanelsThroughAllBodies) {
    write(4);
    const Groups groups = read("G1.KIF");

    std::vector<int> cases;
    for (const auto& drift : groups.at("W2MDRIFT")) {
        // A negative first word marks the record that heads a table and holds no result.
        if (drift[0] < 0 || drift[1] != 1) continue;
        const int number = int(drift[2]);
        cases.push_back(number);
        const std::vector<real>& reference = groups.at("WDRESREF").at(number - 1);
        // The stored drift is 10 times the heading plus the wave, so the reference record of the
        // same case must name just that heading and wave.
        EXPECT_FLOAT_EQ(drift[3], density * gravity * length * (10 * reference[5] + reference[8]));
    }
    // Cases run through the three waves of the first heading and then through those of the second.
    // The unsolved wave keeps its numbers 2 and 5, which are missing here.
    EXPECT_EQ(cases, (std::vector<int>{1, 3, 4, 6}));

    std::map<int, int> panels;
    for (const auto& record : groups.at("W1PANPRE")) {
        if (record[0] < 0) continue;
        ++panels[int(record[2])];
        const int panel = int(record[8]), body = panel > 2 ? 2 : 1;
        // The fourth word numbers the pressures within a case from 1 without gaps, although panel
        // 4 is not selected.
        EXPECT_EQ(record[3], panels[int(record[2])]);
        // With a heave and a roll of 1, a panel at y = 0.5 L rises by 1.5, and its image by 0.5.
        const real rise = record[4] == 1 ? 1.5f : 0.5f;
        // The stored pressures of a body count its own panels, so panel 5 is the third of body 2.
        // In position 1 it has 213 - 1.5 = 211.5, times 1e5. Pitch adds nothing because the panels
        // lie at x = 0 of their body.
        EXPECT_FLOAT_EQ(record[6],
                        density * gravity * (pressure(body, int(record[4]), body == 2 ? panel - 2 : panel) - rise));
    }
    EXPECT_EQ(panels, (std::map<int, int>{{1, 8}, {3, 8}, {4, 8}, {6, 8}}));
}

TEST_F(ResultFile, HasTheUnitsOfTheInput) {
    Tank& tank = tanks.emplace_back();  // takes a quarter of the first body's restoring in heave
    tank.density = density / 2;
    tank.restoring(2, 2) = -0.5f;
    write(4);
    const Groups groups = read("G1.KIF");
    const auto part = [](const std::vector<real>& record, int first, int last) {
        return std::vector<real>(record.begin() + first, record.begin() + last);
    };
    EXPECT_EQ(part(groups.at("WBODY").at(1), 3, 10), (std::vector<real>{density * volume, 0, 100, volume, 2, 0, -3}));
    // A rotation is divided by the length and a moment multiplied by it. The stored motion of 1
    // becomes 0.1, and the stored force of 1 becomes a moment of 1000 * 10 * 500 = 5e6.
    EXPECT_FLOAT_EQ(groups.at("W1MOTION").back()[10], 1 / length);
    EXPECT_FLOAT_EQ(groups.at("W1EXFORC").back()[10], density * gravity * volume);
    constexpr real drift = density * gravity * length, stiffness = density * gravity * volume / length;
    // The drift of 1, 2 and 3 comes from the momentum record: two forces and a moment, which takes
    // the length once more.
    EXPECT_EQ(part(groups.at("W2HDRIFT").back(), 3, 6), (std::vector<real>{drift, 2 * drift, 3 * drift * length}));
    constexpr int of_water = 31;
    std::vector<std::vector<real>> restoring;  // both bodies, and the value for heave
    // The matrix begins at word 6 and heave with heave is its element 14, hence word 20. The words
    // 2 and 3 name the two bodies.
    for (const auto& matrix : groups.at("W1MATRIX"))
        if (matrix[0] > 0 && matrix[5] == of_water) restoring.push_back({matrix[2], matrix[3], matrix[20]});
    EXPECT_EQ(restoring, (std::vector<std::vector<real>>{{1, 1, 0.75f * stiffness}, {2, 2, stiffness}}));
}

TEST_F(ResultFile, HoldsPartsOfSectionLoadsForTheWavesThatThePanelsHaveSolved) {
    for (Option option : {Option::panel_sections, Option::section_matrices}) set(option);
    ASSERT_TRUE(INIARC(IntegerRow::panel_sections, std::vector<int>{1}).done());
    ASSERT_TRUE(ININTC(Integer::bodies, 1).done());
    Mat4 quarter_turn = Mat4::identity();  // x of the input is y of the body
    quarter_turn(0, 0) = quarter_turn(1, 1) = 0;
    quarter_turn(1, 0) = 1, quarter_turn(0, 1) = -1;
    std::vector<real> cut(section::words);
    // The cut is given in the axes of the body, at y = 4 with its normal along -y. In those of the
    // input this becomes x = 4 and a normal along -x, as expected from WSECTION.
    cut[section::normal + 1] = -1, cut[section::point + 1] = 4, cut[section::point + 2] = -6;
    cut[section::mass + 14] = 1;  // in heave
    put_record(Record::model_placements, {1, int(Model::panels)}, placed_by(quarter_turn));
    put_record(Record::sections, {1}, cut);
    for (int wave = 1; wave <= 3; ++wave)
        for (int heading = 1; heading <= 2; ++heading) {
            for (int part : {1, 2})
                put_record(Record::panel_section_loads, {wave, heading, 1, part}, std::vector<real>(12));
            if (wave != 2) put_record(Record::section_forces, {wave, heading, 1}, std::vector<real>(12));
        }
    for (int wave : {1, 3})
        for (Record type : {Record::section_added_mass, Record::section_damping})
            put_record(type, {wave, 1, 1, 1}, std::vector<real>(36));
    write(4);
    const Groups groups = read("G1.KIF");
    const std::vector<real>& plane = groups.at("WSECTION").back();
    EXPECT_EQ(std::vector<real>(plane.begin() + 5, plane.begin() + 14),
              (std::vector<real>{4, 0, 0, -1, 0, 0, 4, 0, -6}));
    // Three waves in two headings make six cases, and the two solved waves make four. The matrices
    // are the mass, once, and then added mass and damping in each solved wave.
    EXPECT_EQ(groups.at("W1SFORCE").size(), 1u + 6);  // the first one tells the size of the table
    EXPECT_EQ(groups.at("W1SEXFRC").size(), 1u + 4);
    EXPECT_EQ(groups.at("W1SMATRX").size(), 1u + 2 * 2);
    const std::vector<real>& mass = groups.at("W1SMATRX").front();
    EXPECT_EQ(std::vector<real>(mass.begin(), mass.begin() + 7), (std::vector<real>{43, 1, 1, 1, 1, 0, 11}));
    // Seven words come before this matrix, so word 22 is its element 15, which couples heave and
    // roll. Seen from the cut at y = 4, the mass lies at -4, which gives -4 * 1000 * 500 = -2e6.
    EXPECT_FLOAT_EQ(mass[22], -4 * density * volume) << "rolls about the cut, 4 m aside";
}

TEST_F(ResultFile, HoldsWhatAMatrixFileGivesLegsInEachWave) {
    set(Option::matrix_file);
    ASSERT_TRUE(ININTC(Integer::tension_legs, 2).done());
    // The legs have matrices in the second wave too, as these do not come from the panels. Both
    // legs add up to one matrix per wave: in wave 2 that is 1 * 2 + 2 * 2 = 6, written without a
    // scale.
    for (int wave = 1; wave <= 3; ++wave)
        for (int leg : {1, 2})
            put_record(Record::leg_matrices, {1, leg, wave}, std::vector<real>(72, real(leg * wave)));
    write(4);
    std::map<int, real> stiffness;
    constexpr int lines_and_legs = 32;
    const Groups groups = read("G1.KIF");
    for (const auto& matrix : groups.at("W1MATRIX"))
        if (matrix[0] > 0 && matrix[5] == lines_and_legs) stiffness[int(matrix[4])] = matrix[6];
    EXPECT_EQ(stiffness, (std::map<int, real>{{1, 3}, {2, 6}, {3, 9}}));
}

TEST_F(ResultFile, HoldsTheSameRecordsInEachForm) {
    // The surface comes from a file named after its number. Its node is copied to the result file,
    // but its IDENT record is not.
    write_file("T5.FEM", ::cards("IDENT", {1, 5, 3, 0}) + node_cards(1, 0, 0, 0) + "IEND\n");
    set(Option::offbody_surface);
    ASSERT_TRUE(ININTC(Integer::offbody_surfaces, 5).done());
    write(4);
    const Groups cards = read("G1.KIF");
    EXPECT_EQ(cards.at("GNODE").size(), 1u);
    EXPECT_EQ(cards.at("IDENT").size(), 1u) << "that of the surface, too";
    EXPECT_EQ(cards.count("WINPUT"), 0u);
    for (const char* group : {"IDENT", "TEXT", "WGLOBDEF", "WBODCON", "WBODY", "W1MATRIX"})
        EXPECT_EQ(cards.count(group), 1u) << group;

    write(5);
    Groups unformatted = read("G1.KIU");
    for (const auto& [name, records] : cards) {
        // A group that is missing in the second file is created empty by the index operator and so
        // fails on the number of records.
        ASSERT_EQ(unformatted[name].size(), records.size()) << name;
        for (std::size_t i = 0; i < records.size(); ++i) {
            std::vector<real>& other = unformatted[name][i];
            other.resize(records[i].size());  // zeros fill the last card
            // The tolerance is relative, so a zero on the cards has to be an exact zero here too.
            for (std::size_t k = 0; k < other.size(); ++k)
                EXPECT_NEAR(other[k], records[i][k], 1e-6f * std::abs(records[i][k])) << name;
        }
    }

    write(6);
    ASSERT_EQ(datamanager::OPEN73(7, {}, "G1", ".KIZ", "READ"), "RESULTS");
    ASSERT_FALSE(datamanager::CSEL73(results_selection).failed());
    std::vector<real> record;
    // Body 2 in case 6, the second heading in the third wave, is the last motion on the cards. In
    // the same way the eighth pressure of case 6 is the last of its group.
    ASSERT_TRUE(datamanager::GRES73("W1MOTION", {2, 6}, record).done());
    const std::vector<real>& last = cards.at("W1MOTION").back();
    for (std::size_t k = 0; k < record.size(); ++k) EXPECT_FLOAT_EQ(record[k], last[k]);
    ASSERT_TRUE(datamanager::GRES73("W1PANPRE", {1, 6, 8}, record).done());
    EXPECT_FLOAT_EQ(record[6], cards.at("W1PANPRE").back()[6]);
}

TEST_F(ResultFile, DoesNotStayWhenItCantBeCompleted) {
    // The motion of the last body in the last case is taken away, so the gap lies at the very end
    // of the results. The file must be gone all the same.
    ASSERT_TRUE(release(Record::motions, {3, 2, 2}).done());
    ASSERT_TRUE(ININTC(Integer::result_form, 4).done());
    ASSERT_TRUE(SWINIT().done());
    EXPECT_EQ(SWX9K4().code, -1);
    EXPECT_FALSE(std::filesystem::exists("G1.KIF"));

    // No file belongs to form 2, so it fails on opening, with a code and message of its own.
    ASSERT_TRUE(ININTC(Integer::result_form, 2).done());
    EXPECT_EQ(SWX9K4().code, -2);
    EXPECT_NE(run.printed().find(" *** ERROR OPENING GLOBAL RESPONSE INTERFACE FILE"), std::string::npos);
}

TEST_F(ResultFile, DoesNotStayHalfWritten) {
    for (const auto& [form, name] : {std::pair{4, "G1.KIF"}, {5, "G1.KIU"}, {6, "G1.KIZ"}}) {
        SCOPED_TRACE(name);
        ASSERT_TRUE(ININTC(Integer::result_form, form).done());
        ASSERT_TRUE(SWINIT().done());
        // The interrupted call runs in a child process, so the store of this one is still complete
        // for the next attempt. The child must remove its file and yet end by the signal.
        EXPECT_EXIT(interrupted_at(2000, SWX9K4), testing::KilledBySignal(SIGTERM), "");
        EXPECT_FALSE(std::filesystem::exists(name));
        {
            // The disk is full only within this block. A write that fails there shows up as an
            // error on closing, and the half-written file is removed.
            const FullDisk full(2000);
            EXPECT_EQ(SWX9K4().code, -4);
        }
        EXPECT_FALSE(std::filesystem::exists(name));
        EXPECT_NE(run.printed().find(" *** ERROR CLOSING GLOBAL RESPONSE INTERFACE FILE\n     " + std::string(name)),
                  std::string::npos);
    }
}

}  // namespace
}  // namespace korva
