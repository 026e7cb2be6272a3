// Sections 4.4 to 4.10 on a quarter model of three panels, from hand-made records.
#include <numbers>

#include "datamanager/results/results.h"
#include "korva/results/chapter.h"
#include "korva/store/pair_numbers.h"
#include "korva/store/result_cases.h"
#include "numerics/rigid_body.h"
#include "result_run.h"
#include "support/places.h"

namespace korva {
namespace {

// Counts overlapping matches too, since the search goes on one character after the last find.
std::size_t count(const std::string& text, std::string_view what) {
    std::size_t n = 0;
    for (std::size_t at = text.find(what); at != text.npos; at = text.find(what, at + 1)) ++n;
    return n;
}

/// Panel k (from 1) stands at (k, 10, -5) m in body axes; the input axes lie `lifted` above them.
struct HullRun : ResultRun {
    // Holds a ready run with one wave and a quarter model of three panels. Tests replace single
    // records afterwards, which works because print is what starts the output.
    static constexpr int panels = 3;

    explicit HullRun(bool steps, real lifted = 0) {
        set(Option::panel_model);
        set(Option::motions_wanted);
        if (steps) {
            set(Option::complex_results, false);
            // The seven steps are 0, 25, ... 150 degrees. They are stored in radians and in
            // degrees, and the two rows must describe the same angles.
            std::vector<real> phases, degrees;
            for (int k = 0; k < 7; ++k) {
                degrees.push_back(real(25 * k));
                phases.push_back(real(25 * k * std::numbers::pi / 180));
            }
            EXPECT_TRUE(INARRC(RealRow::phase_angles, phases).done());
            EXPECT_TRUE(INARRC(RealRow::phase_angles_in_degrees, degrees).done());
        }
        EXPECT_TRUE(ININTC(Integer::waves, 1).done());
        EXPECT_TRUE(ININTC(Integer::panels, panels).done());
        EXPECT_TRUE(INIARC(IntegerRow::body_panels, std::vector{panels}).done());
        put_record(Record::body_placements, {1}, placed_by(Mat4::identity()));
        // The model is shifted down by `lifted`, so a panel 5 m below the body's origin stands at
        // z = -5 - lifted in input axes.
        std::vector<real> model = placed_by(numerics::TRFANG({{0, 0, -lifted}}, 0, 0, 0));
        model[placement::symmetry_x] = model[placement::symmetry_y] = 1;
        put_record(Record::model_placements, {1, int(Model::panels)}, model);
        std::vector<real> centres;
        for (int k = 1; k <= panels; ++k) {
            // Centres are stored as fractions of the length of 10 m: (0.1 k, 1, -0.5) becomes (k,
            // 10, -5) m.
            centres.insert(centres.end(), {0.1f * k, 1, -0.5f});
            // The tables print the number 100 + k after the panel's own index, followed by the 1
            // and the 2: panel 1 reads "1 101 1 2".
            put_record(Record::panel_elements, {k}, {0, 1, 2, real(100 + k), 4});
        }
        put_record(Record::panel_centres, {1}, centres);
    }

    /// Adds an element with one part.
    static void put_member(int element, int number, MemberType type, const Vec3& centre = {}) {
        // `element` is the key in the store and `number` the one the user sees. The part has a
        // record of its own under {element, 1}, and its running number equals the element because
        // there is one part for each.
        std::vector<real> record(member::words), piece(part::words);
        record[member::number] = real(number);
        record[member::type] = real(int(type));
        record[member::parts] = 1;
        piece[part::running_number] = real(element);
        std::ranges::copy(centre.a, piece.begin() + part::centre);
        put_record(Record::members, {element}, record);
        put_record(Record::member_parts, {element, 1}, piece);
    }

    // The text holds everything printed in this run so far. After a second call the earlier output
    // has to be cut off, as the test of the section tables does.
    std::string print() {
        EXPECT_TRUE(OUTPUT().done());
        const std::string text = printed();
        EXPECT_EQ(text.find("**"), text.npos) << "a value doesn't fit its field: " << text;
        return text;
    }
};

// The values 0.01, 0.02, 0.03 and so on tell their own place: a printed 3.0000E-02 can only be the
// third. That is how the tests see which number a table took.
std::vector<real> counted(std::size_t n) {
    std::vector<real> values(n);
    for (std::size_t i = 0; i < n; ++i) values[i] = 0.01f * real(i + 1);
    return values;
}

// One member, one panel and one point in the water.
TEST(Distributions, StandAsTheUserKnowsThem) {
    // Both forms of the output, amplitudes and time steps, are compared character by character
    // with a stored file, so a change of layout needs both files renewed.
    for (bool steps : {false, true}) {
        HullRun run(steps);
        for (Option option :
             {Option::morison_model, Option::solve_motions, Option::print_part_loads, Option::print_accelerations,
              Option::print_pressures, Option::print_velocities, Option::print_field_points})
            set(option);
        EXPECT_TRUE(ININTC(Integer::members, 1).done());
        put_record(Record::model_placements, {1, int(Model::morison)},
                   placed_by(numerics::TRFANG({{0, 0, -5}}, 0, 0, 0)));
        run.put_member(1, 73, MemberType::tube, {{1, 2, -8}});
        put_record(Record::member_loads, {1, 1}, counted(12));
        // Overrides the three panels of HullRun. The new placement below replaces the one with the
        // symmetry flags, so a single panel is printed without reflections.
        EXPECT_TRUE(INIARC(IntegerRow::body_panels, std::vector{1}).done());
        put_record(Record::model_placements, {1, int(Model::panels)}, placed_by(Mat4::identity()));
        // Six pairs of real and imaginary part: no translations, roll 1, pitch i and yaw 2, with
        // the rotations multiplied by the length.
        put_record(Record::motions, {1, 1, 1}, {0, 0, 0, 0, 0, 0, 1, 0, 0, 1, 2, 0});
        put_record(Record::panel_pressures, {1, 1, 1, 1}, counted(2));
        put_record(Record::panel_velocities, {1, 1, 1, 1}, counted(6));
        EXPECT_TRUE(INAR3C(Vector::field_points, {{1, 0, 0}}).done());
        put_record(Record::pressure_points, {1}, {4, 5, -6});
        put_record(Record::point_pressures, {1, 1}, counted(2));
        put_record(Record::point_velocities, {1, 1}, counted(6));
        EXPECT_EQ(from(run.print(), "1\n 4.4"),
                  file_text(rooms + "/korva/results/files/distributions" + (steps ? "_in_steps.txt" : ".txt")));
    }
}

TEST(Distributions, PanelsHaveATableOnEachSideOfThePlanesOfSymmetry) {
    for (bool steps : {false, true}) {
        HullRun run(steps);
        set(Option::print_pressures);
        set(Option::print_velocities);
        for (int position = 1; position <= 4; ++position) {
            // Two numbers for each of three panels. The first one is replaced by the position, so
            // the pressure of panel 1 names the quarter it came from.
            std::vector<real> pressures = counted(6);
            pressures[0] = real(position);
            put_record(Record::panel_pressures, {1, 1, position, 1}, pressures);
            put_record(Record::panel_velocities, {1, 1, position, 1}, counted(18));
        }
        const std::string text = run.print(), pressures = from(text, "4.5 PRESSURE"),
                          last = from(text, "3. REFLECTION");
        // One basic part belongs to the pressures and one to the velocities.
        EXPECT_EQ(count(text, "BASIC PART"), 2u);
        // Position 4 is the quarter at -x and +y, printed as the third reflection. Position 2,
        // checked below, is the one at +x and -y.
        EXPECT_EQ(last.substr(last.find("        1    101   1   2"), 71),
                  "        1    101   1   2  -1.000E+00  1.000E+01 -5.000E+00   4.0000E+00");
        EXPECT_NE(pressures.find("  1.000E+00 -1.000E+01 -5.000E+00   2.0000E+00"), pressures.npos);
        EXPECT_EQ(count(text, " V3"), 12u);
    }
}

TEST(Distributions, AccelerationsGoByTheLeverFromTheBodysOwnOrigin) {
    // Lifting the input axes must change the printed coordinates but not the accelerations.
    for (real lifted : {0.0f, 5.0f}) {
        HullRun run(false, lifted);
        set(Option::print_accelerations);
        // 0.1 rad for each metre; store form has rotations times L = 10.
        put_record(Record::motions, {1, 1, 1}, {0, 0, 0, 0, 0, 0, 1, 0, 0, 0, 0, 0});
        // The lever is the 5 m below the body's origin in both runs. Taken from the lifted input
        // axes it would be 10 m, and the value would double to 9.8695E-02.
        const std::string text = from(run.print(), "BASIC PART");
        // w = 2 pi / 6.3246 s, so w^2 = 0.98695; to the side it is 0.05 w^2, and -0.05 w^2 in the mean.
        EXPECT_NE(text.find(" 0.0000E+00  0.0000E+00  4.9347E-02"), text.npos) << text;
        EXPECT_NE(text.find(" 0.0000E+00  0.0000E+00 -4.9347E-02"), text.npos) << text;
        // With the axes lifted by 5 m the same panels are listed at z = -10, so this text may
        // appear only in the first run.
        EXPECT_EQ(count(text, "1.000E+01 -5.000E+00") > 0, lifted == 0) << "the table has input axes";
    }
}

TEST(Distributions, FieldPointsAreThoseOfTheInput) {
    for (bool steps : {false, true}) {
        HullRun run(steps);
        set(Option::print_field_points);
        // Two points of the user stand first among the three stored. They are in metres already,
        // unlike the panel centres.
        EXPECT_TRUE(INAR3C(Vector::field_points, {{2, 1, 0}}).done());
        put_record(Record::pressure_points, {1}, {1, 2, -3, 4, 5, -6, 7, 8, 0});
        put_record(Record::point_pressures, {1, 1}, counted(4));
        put_record(Record::point_velocities, {1, 1}, counted(12));
        const std::string text = run.print();
        // Point 2 has the third and fourth of the counted numbers, so its real part is 0.03.
        EXPECT_NE(text.find("       2   4.000E+00  5.000E+00 -6.000E+00   3.0000E-02"), text.npos) << text;
        EXPECT_EQ(text.find("7.000E+00"), text.npos) << "a point of a surface";
        EXPECT_EQ(count(text, "150.00"), steps ? 2u : 0u) << "the last of seven steps at two points";
    }
}

TEST(Distributions, MembersAreListedByKind) {
    for (bool steps : {false, true}) {
        HullRun run(steps);
        set(Option::morison_model);
        set(Option::print_part_loads);
        set(Option::solve_motions, steps);
        set(Option::time_steps, steps);
        EXPECT_TRUE(ININTC(Integer::members, 3).done());
        // The kinds are stored in another order than they are printed. The tube, third in the
        // store, comes out as row 1 and the volume, first in the store, as row 2.
        const MemberType types[] = {MemberType::volume, MemberType::dry, MemberType::tube};
        for (int k = 1; k <= 3; ++k) run.put_member(k, 70 + k, types[k - 1]);
        // A member has 7 steps x 6 loads = 42 numbers, or 6 pairs = 12. The tube is third, so its
        // last step begins at number 2 x 42 + 6 x 6 + 1 = 121, printed as 1.21. Without steps it
        // begins at number 25, and the real parts of its first two loads are 0.25 and 0.27.
        put_record(Record::member_loads, {1, 1}, counted(3 * (steps ? 42 : 12)));
        const std::string text = from(run.print(), "4.4 LOAD");
        const std::size_t tubes = text.find("2-D MORISON ELEMENTS:"), volumes = text.find("3-D MORISON ELEMENTS:");
        // If the tubes were missing, npos would be the larger and this would fail. The next line
        // is needed for the case without volumes.
        EXPECT_LT(tubes, volumes);
        EXPECT_NE(volumes, text.npos);
        EXPECT_NE(text.find("       1     73    1"), text.npos) << text;
        EXPECT_NE(text.find("       2     71    1"), text.npos) << text;
        EXPECT_EQ(text.find("DRY"), text.npos) << "members have no mass";
        EXPECT_NE(text.find(steps ? "  7       150.00       1.2100E+00" : " 2.5000E-01  2.7000E-01"), text.npos)
            << text;
    }
}

TEST(SectionTables, AddWhatEachModelCarries) {
    HullRun run(false);
    for (Option option :
         {Option::panel_sections, Option::morison_sections, Option::print_section_loads, Option::solve_motions})
        set(option);
    EXPECT_TRUE(ININTC(Integer::solved_periods, 2).done());
    std::vector<real> cut(section::words);
    // The section is stored under 3 but carries the number 12, so the tables must take the number
    // from the record and not the key.
    cut[section::number] = 12;
    put_record(Record::sections, {3}, cut);
    for (IntegerRow row : {IntegerRow::panel_sections, IntegerRow::morison_sections})
        EXPECT_TRUE(INIARC(row, std::vector{3}).done());
    // The two static parts are 3 and -1, which add up to 2 in each model and to 4 in the table of
    // both.
    for (Record type : {Record::static_panel_sections, Record::static_morison_sections})
        for (int which : {1, 2}) put_record(type, {1, which}, std::vector<real>(6, which == 1 ? 3 : -1));
    for (int which : {1, 2}) {
        // The wave loads are 1 + 2i and 2 + i. Their sum 3 + 3i has the amplitude 4.2426 and the
        // phase 45 degrees.
        Vec6c load;
        load.a.fill({real(which), real(3 - which)});
        put_record(Record::panel_section_loads, {1, 1, 1, which}, load);
    }
    // The Morison load is 10 + 10i, with the amplitude 14.142. Together with the panels it makes
    // 13 + 13i, or 18.385.
    put_record(Record::morison_section_loads, {1, 1, 1, 1}, std::vector<real>(12, 10));
    const std::string text = run.print();
    // Three tables, each with a part for still water and one for waves.
    EXPECT_EQ(count(text, "SECTION NUMBER     12"), 6u);
    struct Table {
        const char *section, *still, *waves;
    };
    const Table expected[] = {
        {"4.7 ", "3.0000E+00     -1.0000E+00          2.0000E+00",
         "1.0000E+00      2.0000E+00          3.0000E+00      3.0000E+00          4.2426E+00       45.00"},
        {"4.8 ", "3.0000E+00     -1.0000E+00          2.0000E+00", "1.0000E+01      1.0000E+01          1.4142E+01"},
        {"4.8b ", "2.0000E+00      2.0000E+00          4.0000E+00", "1.3000E+01      1.3000E+01          1.8385E+01"}};
    // A missing text gives npos, which is never less than the other position, so these comparisons
    // also check that the numbers are there. The second limits the search to the table's own
    // section.
    const auto expect = [](const std::string& printed, const Table& e) {
        const std::string part = from(printed, std::string(" ") + e.section + "SECTIONAL");
        EXPECT_LT(part.find(e.still), part.find("DYNAMIC SEC")) << part;
        EXPECT_LT(part.find(e.waves), part.find("\n 4.")) << part;
    };
    for (const Table& e : expected) expect(text, e);

    // Members of a dual model carry the hull's loads, and the panels have the liquid of tanks.
    set(Option::dual_model);
    set(Option::panel_sections, false);
    // The output of the first print is skipped. The static loads of the panels and the Morison
    // model now stand added in one table: 3 + 3, -1 - 1 and 2 + 2.
    expect(run.print().substr(text.size()), {"4.8 ", "6.0000E+00     -2.0000E+00          4.0000E+00",
                                             "1.3000E+01      1.3000E+01          1.8385E+01"});
}

/// The results database with all references of pairs of waves from one heading.
struct SecondOrderRun : HullRun {
    // The database has to be opened before anything is written to it, and the references of the
    // pairs come before the results that name them.
    explicit SecondOrderRun(bool steps) : HullRun(steps) {
        set(Option::second_order);
        EXPECT_TRUE(INARRC(RealRow::frequencies, std::vector<real>{frequency(1), frequency(2)}).done());
        EXPECT_TRUE(INARRC(RealRow::headings, std::vector<real>{real(std::numbers::pi / 6)}).done());
        EXPECT_NE(datamanager::OPEN73(8, "", "", "", "SCRATCH"), "ERROR");
        EXPECT_FALSE(datamanager::SRES73(8, 8).failed());
        EXPECT_FALSE(WBODRF(1, 0).failed());
        // The references become 3, 4, 5 and 6 for the pairs (1,1), (1,2), (2,1) and (2,2). The
        // tests refer to pairs by these numbers.
        int number = 2;
        for (int first : {1, 2})
            for (int second : {1, 2}) {
                const real heading = real(std::numbers::pi / 6);
                // The first word is the length of the record, 14 here, and has to follow any
                // change in the number of words.
                write("WDRESREF", {14, real(++number), 2, 2, 1, 1, heading, 1, heading, 2, real(first),
                                   frequency(first), real(second), frequency(second)});
            }
    }
    static real frequency(int wave) { return real(2 * std::numbers::pi / (wave == 1 ? 6.3246 : 12.6491)); }
    static void write(std::string_view group, const std::vector<real>& record) {
        EXPECT_FALSE(datamanager::PRES73(group, record).failed()) << group;
    }
    // Selects the results before printing them. It hides the print of HullRun instead of
    // overriding it, so the call must be made on a SecondOrderRun.
    std::string print() {
        EXPECT_FALSE(datamanager::PSEL73(1).failed());
        EXPECT_FALSE(datamanager::RSEL73().failed());
        return HullRun::print();
    }
};

TEST(SecondOrderTables, ForcesStandUnderThePeriodOfTheirPair) {
    SecondOrderRun run(false);
    for (const char* group : {"W2EXFSUM", "W2EXFDIF", "W2EXIDIF", "W2EXDDIF"}) {
        EXPECT_FALSE(datamanager::PTAB73(group, {1, 10}, results_kind + 2).failed());
        // References 3 and 4 are the pairs (1,1) and (1,2). With periods of 6.3246 and 12.6491 s
        // their sum-periods are 3.1623 and 4.2164 s. The difference-period is infinite for equal
        // waves and 12.649 s for the other pair.
        for (real reference : {3.0f, 4.0f}) {
            std::vector<real> record{16, 1, reference, 1, 100000};
            record.resize(16);
            run.write(group, record);
        }
    }
    const std::string text = from(run.print(), "4.9 GLOBAL");
    // Four groups with two pairs each make eight tables with the same first force.
    EXPECT_EQ(count(text, "    -F1-        1.0000E+00      0.0000E+00          1.0000E+00        0.00"), 8u) << text;
    std::size_t at = 0;
    for (const char* line :
         {"S U M - P E R I O D  =  3.1623E+00", "indices:  1  1             Heading angles:  3.0000E+01  3.0000E+01",
          "S U M - P E R I O D  =  4.2164E+00", "D I F F E R E N C E - P E R I O D  = infinite", "QUADRATIC",
          "2ND ORDER DIFFERENCE-PERIOD  = Infinite  ", "BY INDIRECT", "BY DIRECT",
          "D I F F E R E N C E - P E R I O D  =  1.2649E+01", "BY INDIRECT",
          "2ND ORDER DIFFERENCE-PERIOD  =  1.2649E+01", "BY INDIRECT", "BY DIRECT"}) {
        // Each search starts behind the last find, so the list also fixes the order of the tables,
        // and a text such as BY INDIRECT can occur in it several times.
        at = text.find(line, at + 1);
        ASSERT_NE(at, text.npos) << line;
    }
    EXPECT_EQ(count(text, "\n1\n"), 5u) << "the third table of a pair stands below the second";
}

TEST(SecondOrderTables, ForcesStandUnderTheirBody) {
    SecondOrderRun run(false);
    EXPECT_TRUE(ININTC(Integer::bodies, 2).done());
    EXPECT_TRUE(INIARC(IntegerRow::body_panels, std::vector{HullRun::panels, 0}).done());
    put_record(Record::model_placements, {2, int(Model::panels)}, placed_by(Mat4::identity()));
    EXPECT_FALSE(datamanager::PTAB73("W2EXFDIF", {2, 10}, results_kind + 2).failed());
    for (real body : {1.0f, 2.0f}) {
        // The force grows with the body number and prints as 1 and 2, so a force listed under the
        // wrong body would show.
        std::vector<real> record{16, body, 4, 1, 100000 * body};
        record.resize(16);
        run.write("W2EXFDIF", record);
    }
    set(Option::reference_point);  // 3 m above the origin
    RUNCOM.reference.forces = Mat6::identity();
    // Moves the pitch moment to the reference point: -3 m x 2 = -6, which is printed as -0.6 with
    // the length of 10 m.
    RUNCOM.reference.forces(4, 0) = -3;
    const std::string second = from(run.print(), " BY INDIRECT METHOD FOR BODY  2");
    EXPECT_NE(second.find("-F1-        2.0000E+00"), second.npos) << second;
    EXPECT_NE(second.find("-F5-       -6.0000E-01"), second.npos) << second;
}

TEST(SecondOrderTables, PressuresStandOnTheirOwnPanel) {
    for (bool steps : {false, true}) {
        SecondOrderRun run(steps);
        const char* group = steps ? "W2PANSUM" : "W2PANDIF";
        EXPECT_FALSE(datamanager::PTAB73(group, {10, 12}, results_kind + 2).failed());
        for (int image = 1; image <= 4; ++image)
            for (int panel = 1; panel <= HullRun::panels; ++panel) {
                if (image == 4 && panel == 2) continue;
                // Panels are numbered through the four images, from 1 to 12, and each pressure of
                // 1000 x number prints as that number.
                const int number = (image - 1) * HullRun::panels + panel;
                run.write(group, {10, real(GETA4D(1, 1, 1, 2)), real(number), 1, 1, real(1000 * number), 0, real(image),
                                  real(panel), 0});
            }
        const std::string text = from(run.print(), "4.10 SECOND");
        EXPECT_NE(text.find(steps ? "S U M - P E R I O D" : "D I F F E R E N C E - P E R I O D"), text.npos);
        std::size_t at = 0;
        // The database goes round the quarters the other way from the panel pressures in the
        // store. Number 10, of image 4, belongs at +x and -y, and number 6, of image 2, at -x and
        // +y. The tables keep their usual order, so the numbers appear as 1, 10, 7 and 6.
        for (const char* row : {"    BASIC PART\n", "1    101   1   2   1.000E+00  1.000E+01 -5.000E+00   1.0000E+00",
                                "2    102   1   2   2.000E+00  1.000E+01 -5.000E+00   2.0000E+00",
                                "1    101   1   2   1.000E+00 -1.000E+01 -5.000E+00   1.0000E+01",
                                "3    103   1   2   3.000E+00 -1.000E+01 -5.000E+00   1.2000E+01",
                                "1    101   1   2  -1.000E+00 -1.000E+01 -5.000E+00   7.0000E+00",
                                "3    103   1   2  -3.000E+00  1.000E+01 -5.000E+00   6.0000E+00"}) {
            at = text.find(row, at);
            ASSERT_NE(at, text.npos) << row << text;
        }
        EXPECT_EQ(count(text, "102   1   2"), 3u) << "one panel has no record";
    }
}

}  // namespace
}  // namespace korva
