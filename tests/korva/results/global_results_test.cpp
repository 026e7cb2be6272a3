// Sections 4.2 and 4.3 from hand-made records.
#include <sstream>

#include "korva/results/chapter.h"
#include "korva/results/matrix_tables.h"
#include "korva/results/vector_tables.h"
#include "korva/store/linearisation.h"
#include "korva/subprograms/tank_results.h"
#include "result_run.h"

namespace korva {
namespace {

/// A floating body whose results come from panels alone.
struct FloatingBody : ResultRun {
    using ResultRun::ResultRun;

    // Sets the options and stores the records from which OUTPUT prints the chapter for one body in
    // two waves and one heading. The tests that call it then add records or switch options, so a
    // change here reaches their expected titles and numbers.
    void fill() {
        for (Option option : {Option::panel_model, Option::solve_motions, Option::motions_wanted, Option::added_mass,
                              Option::haskind_suffices, Option::natural_periods, Option::natural_periods_by_wave,
                              Option::print_global_results})
            set(option);
        put_record(Record::mass_matrices, {1, 1}, diagonal(1));
        std::vector<real> modes(6 * 90);
        // A mode takes 90 reals, of which one body uses the first six. The index 91 * k is 90 * k
        // + k, so mode k moves in motion k alone: k = 3 sets word 273, the fourth motion of the
        // fourth mode.
        for (int k = 0; k < 6; ++k) modes[91 * k] = 1;
        // Eigenvalues are squares of frequencies: 0.25 gives a frequency of 0.5 and a period of 2
        // pi / 0.5 = 12.566. Zero and negative values give no finite period, and the first three
        // modes cover both cases.
        const std::array<real, 6> eigenvalues{0, -1, 0, 0.25f, 4, 4};
        // Surge has two different parts, sway is purely imaginary and heave is real and negative,
        // so that a mix-up of part or sign shows in the printed time steps. The three rotations
        // stay zero.
        const Vec6c vector{{cplx(0.3f, 0.4f), cplx(0, -1), cplx(-1, 0)}};
        for (int wave : {1, 2}) {
            put_record(Record::added_mass, {wave, 1, 1}, diagonal(0.5f));
            put_record(Record::damping, {wave, 1, 1}, diagonal(0.1f));
            put_record(Record::eigenvalues, {wave, 1}, eigenvalues);
            put_record(Record::eigenmodes, {wave, 1}, modes);
            put_record(Record::total_force, {wave, 1, 1}, vector);
            put_record(Record::motions, {wave, 1, 1}, vector);
        }
    }

    /// Prints the chapter and returns the titles of its tables.
    std::vector<std::string> titles() {
        // Each call runs OUTPUT again, and the printed text is kept between calls. A second call
        // therefore returns the titles of the earlier chapters as well.
        EXPECT_TRUE(OUTPUT().done());
        std::istringstream lines(from(printed(), "4.2 STATIC"));
        std::vector<std::string> found;
        // A title is known by the rule below it: dashes that end in the same column as the line
        // above. Lines with an equals sign hold values and are left out, and substr(4) drops the
        // indent. Since the previous line starts out empty, the first line can't match as a rule.
        for (std::string line, last; std::getline(lines, line); last = line)
            if (line.starts_with("    --") && line.size() == last.size() && last.find('=') == last.npos)
                found.push_back(last.substr(4));
        return found;
    }
};

TEST(GlobalResults, MotionsWithoutANaturalPeriodAreInfinite) {
    FloatingBody run;
    run.fill();
    ASSERT_TRUE(OUTPUT().done());
    // The text begins with a line break, so the row of mode 1 has to start a line and the four
    // rows have to follow each other without a gap. The last row ends with the shape of mode 4,
    // which is 1 in the fourth motion.
    const std::string rows = R"(
     1     INFINITE
     2     INFINITE
     3     INFINITE
     4     1.2566E+01  5.0000E-01              0.0000      0.0000      0.0000      1.0000 )";
    EXPECT_NE(run.printed().find(rows), std::string::npos);
}

TEST(GlobalResults, ShowHowEachBodyMovesInANaturalMode) {
    ResultRun run;
    EXPECT_TRUE(ININTC(Integer::bodies, 3).done());
    // Three bodies have 18 motions and as many modes, but a mode still takes 90 reals. Words 0, 6
    // and 12 are thus the surges of the three bodies in the first mode, here 1, 2 and 3.
    std::vector<real> eigenvalues(18), modes(18 * 90);
    eigenvalues[0] = 1;
    for (int body : {0, 1, 2}) modes[6 * body] = real(1 + body);
    put_record(Record::eigenvalues, {1, 1}, eigenvalues);
    put_record(Record::eigenmodes, {1, 1}, modes);
    Page page;
    ASSERT_TRUE(PREIGN(page, "MODES").done());
    // The second and third body have rows of their own, with blanks where the first row shows the
    // number, period and frequency of the mode. The line break in front ties the 40 blanks to the
    // start of a line.
    for (const char* surge : {"      2.0000 ", "      3.0000 "})
        EXPECT_NE(run.printed().find("\n" + std::string(40, ' ') + surge), std::string::npos) << surge;
}

const std::string eigen = "EIGEN SOLUTIONS TO THE RIGID BODY MOTION";

TEST(GlobalResults, AWaveWithoutPanelResultsHasForcesOfNoMethod) {
    // The -1 marks the second wave as one that the panels have not solved. The records of its
    // added mass and damping are stored by fill all the same, but the expected list has no tables
    // of them, and its forces are named without the Haskind relations.
    FloatingBody run({1, -1});
    run.fill();
    const std::vector<std::string> expected{"MASS INERTIA COEFFICIENT MATRIX",
                                            "HYDROSTATIC RESTORING COEFFICIENT MATRIX",
                                            "ADDED MASS MATRIX",
                                            "DAMPING MATRIX",
                                            eigen,
                                            "EXCITING FORCES AND MOMENTS FROM THE HASKIN RELATIONS",
                                            "MOTION",
                                            eigen,
                                            "EXCITING FORCES AND MOMENTS",
                                            "MOTION"};
    EXPECT_EQ(run.titles(), expected);
}

TEST(GlobalResults, TellApartWhatGoesIntoASum) {
    FloatingBody run({1, -1});
    run.fill();
    // Only the first wave, which the panels have solved, is left, so each title is expected once.
    EXPECT_TRUE(ININTC(Integer::waves, 1).done());
    for (Option option : {Option::morison_model, Option::dual_model, Option::print_individual,
                          Option::restoring_given_by_wave, Option::critical_damping, Option::drift,
                          Option::momentum_drift, Option::drift_damping, Option::sum_panel_loads})
        set(option);
    // The restoring of 1 from the input and the 0.25 given for the wave add up to the 1.25 that is
    // looked for in the total. Most other records hold zeros, because only the titles of their
    // tables count.
    EXPECT_TRUE(INMATC(Matrix66::restoring, diagonal(1)).done());
    put_record(Record::restoring_given, {1, 1}, diagonal(0.25f));
    // These do not depend on the wave, so their key has one number where the matrices of the next
    // loop have three.
    for (Record type : {Record::morison_added_mass, Record::dual_added_mass, Record::morison_damping})
        put_record(type, {1}, Mat6{});
    for (Record type : {Record::total_added_mass, Record::total_damping, Record::critical_damping})
        put_record(type, {1, 1, 1}, Mat6{});
    for (Record type : {Record::morison_forces, Record::dual_forces, Record::distributed_sum})
        put_record(type, {1, 1}, std::array<real, 12>{});
    put_record(Record::haskind_forces, {1, 1, 1}, std::array<real, 12>{});
    put_record(Record::momentum_drift, {1, 1}, std::array<real, 3>{});
    put_record(Record::mean_drift, {1, 1, 1}, {0, 3, 0, 0, 0, 0});
    set(Option::reference_point);  // L / 2 aft of the origin
    // Row 5 is yaw and column 1 is sway, so half the sway force goes into the yaw moment. The mean
    // drift above, with 3 in sway and 0 in yaw, becomes 0 + 0.5 * 3 = 1.5, the value expected in
    // print.
    RUNCOM.reference.stored_forces(5, 1) = 0.5f;
    put_record(Record::drift_damping, {1, 1}, std::array<real, 9>{});
    // The order matters as well: the contributions come before their total, first for the matrices
    // and then for the forces.
    const std::vector<std::string> expected{
        "MASS INERTIA COEFFICIENT MATRIX",
        "HYDROSTATIC RESTORING COEFFICIENT MATRIX",
        "FREQUENCY INDEPENDENT ADDED MASS MATRIX FROM MORISON'S THEORY",
        "FREQUENCY INDEPENDENT ADDED MASS MATRIX FROM MORISON'S THEORY ON THE DUAL MODEL",
        "FREQUENCY INDEPENDENT VISCOUS DAMPING MATRIX FROM MORISON'S THEORY",
        "POTENTIAL ADDED MASS MATRIX",
        "POTENTIAL DAMPING MATRIX",
        "SPECIFIED FRACTION OF CRITICAL DAMPING",
        "USER SPECIFIED FREQUENCY DEPENDENT RESTORING MATRIX",
        "TOTAL ADDED MASS MATRIX",
        "TOTAL DAMPING MATRIX",
        "TOTAL RESTORING MATRIX",
        eigen,
        "EXCITING FORCES AND MOMENTS FROM MORISON'S THEORY",
        "EXCITING FORCES AND MOMENTS FROM MORISON'S THEORY ON THE DUAL MODEL",
        "EXCITING FORCES AND MOMENTS FROM THE HASKIN RELATIONS",
        "TOTAL EXCITING FORCES AND MOMENTS",
        "MOTION",
        "HORIZONTAL MEAN DRIFT FORCES AND MOMENT",
        "MEAN DRIFT FORCES AND MOMENTS",
        "WAVE DRIFT DAMPING MATRIX",
        "SUM OF DISTRIBUTED LOADS"};
    EXPECT_EQ(run.titles(), expected);
    EXPECT_NE(from(run.printed(), "TOTAL RESTORING MATRIX").substr(0, 300).find("1.2500E+00"), std::string::npos);
    EXPECT_NE(run.printed().find("    YAW-COMPONENT OF MEAN DRIFT MOMENT   =  1.5000E+00"), std::string::npos);
    // Beside the waves that the body makes, one more damping is enough for a sum.
    const struct {
        Option damping;
        DragMode mode;
        std::string name;
        int sums;  ///< of this name by then
    } left_out[] = {{Option::morison_model, DragMode::sea, "DRAG", 1},
                    {Option::damping_given, DragMode::quadratic_roll, "ROLL DAMPING", 1},
                    {Option::damping_given_by_wave, DragMode::quadratic_roll, "ROLL DAMPING", 2},
                    {Option::critical_damping, DragMode::quadratic_roll, "ROLL DAMPING", 3}};
    // Each round switches one damping on and the other three off, told apart by their addresses,
    // and prints the chapter again. Because titles() also finds the earlier chapters, the count
    // for roll damping grows from 1 to 3.
    for (const auto& row : left_out) {
        for (const auto& other : left_out) set(other.damping, &other == &row);
        EXPECT_TRUE(ININTC(Integer::drag_linearisation, int(row.mode)).done());
        EXPECT_EQ(std::ranges::count(run.titles(), "TOTAL DAMPING MATRIX WITHOUT VISCOUS " + row.name), row.sums)
            << "option " << int(row.damping);
    }
}

TEST(GlobalResults, NameTheBodiesWhenThereAreSeveral) {
    FloatingBody run;
    // The eigen solutions stored here have six motions, while two bodies have twelve. That is why
    // the natural periods by wave are switched off before printing.
    run.fill();
    set(Option::natural_periods_by_wave, false);
    EXPECT_TRUE(ININTC(Integer::waves, 1).done());
    EXPECT_TRUE(ININTC(Integer::bodies, 2).done());
    for (Record type : {Record::mass_matrices, Record::restoring}) put_record(type, {2, 2}, Mat6{});
    // A pair or body without a record gets no table. Of the four pairs, two have added mass and
    // one has damping; the second body has a motion but no force.
    put_record(Record::added_mass, {1, 2, 1}, Mat6{});  // column 2, row 1
    put_record(Record::motions, {1, 1, 2}, std::array<real, 12>{});
    const std::vector<std::string> expected{"MASS INERTIA COEFFICIENT MATRIX FOR BODY NO:  1",
                                            "MASS INERTIA COEFFICIENT MATRIX FOR BODY NO:  2",
                                            "HYDROSTATIC RESTORING COEFFICIENT MATRIX FOR BODY NO:  1",
                                            "HYDROSTATIC RESTORING COEFFICIENT MATRIX FOR BODY NO:  2",
                                            "ADDED MASS MATRIX FOR BODY  1 AND  1",
                                            "ADDED MASS MATRIX FOR BODY  2 AND  1",
                                            "DAMPING MATRIX FOR BODY  1 AND  1",
                                            "EXCITING FORCES AND MOMENTS FROM THE HASKIN RELATIONS FOR BODY  1",
                                            "MOTION FOR BODY  1",
                                            "MOTION FOR BODY  2"};
    EXPECT_EQ(run.titles(), expected);
}

TEST(GlobalResults, ShowTheLiquidOfTanksBesideTheHull) {
    FloatingBody run;
    run.fill();
    EXPECT_TRUE(ININTC(Integer::waves, 1).done());
    // Tank matrices count by density, the first tank in full and the third by half. The total
    // added mass is 0.5 for the hull plus 0.1 plus 0.5 * 0.1, which makes 0.65. In heave the
    // liquid takes 0.25 from the restoring of 1 and leaves 0.75.
    tanks.resize(3);
    tanks[0].density = 1000;
    tanks[0].restoring(2, 2) = -0.25f;
    EXPECT_TRUE(INMATC(Matrix66::restoring, diagonal(1)).done());
    tanks[1].empty = true;
    tanks[2].density = 500;
    set(Option::restoring_given_by_wave);
    // The empty tank has no place among the results, so there are two tanks in one wave. The
    // titles still use the numbers of the input, and the second place is printed as tank 3.
    tank_results.resize(2, 1);
    for (Mat6& m : tank_results.TNKAMT) m = diagonal(0.1f);
    const std::vector<std::string> titles = run.titles();
    for (const char* title :
         {"RESTORING COEFFICIENT MATRIX OF THE LIQUID IN TANKS", "TOTAL ADDED MASS MATRIX",
          "ADDED MASS MATRIX OF OUTER HULL", "ADDED MASS MATRIX OF TANK 3", "DAMPING MATRIX OF TANK 1"})
        EXPECT_EQ(std::ranges::count(titles, title), 1) << title;
    EXPECT_EQ(std::ranges::count(titles, "ADDED MASS MATRIX OF TANK 2"), 0) << "it is empty";
    for (const char* title : {"TOTAL FREQUENCY INDEPENDENT RESTORING", "TOTAL RESTORING MATRIX"})
        EXPECT_TRUE(from(run.printed(), title).substr(0, 600).find("7.5000E-01") != std::string::npos) << title;
    EXPECT_TRUE(from(run.printed(), "TOTAL ADDED").substr(0, 200).find("6.5000E-01") != std::string::npos);
    // The tanks and their results live outside the run object, so the test empties them itself.
    tanks.clear();
    tank_results = {};
}

TEST(GlobalResults, InTimeStepsAreForTheAmplitudeOfTheWave) {
    FloatingBody run;
    run.fill();
    EXPECT_TRUE(ININTC(Integer::waves, 1).done());
    set(Option::complex_results, false);
    // Only the second step gets a phase, a quarter period in both units; the other 29 stay at
    // zero.
    std::vector<real> phases(30), degrees(30);
    phases[1] = 1.5707963f, degrees[1] = 90;
    EXPECT_TRUE(INARRC(RealRow::phase_angles, phases).done());
    EXPECT_TRUE(INARRC(RealRow::phase_angles_in_degrees, degrees).done());
    // The amplitude of 5 halves the stored values here. At phase 0 the surge 0.3 + 0.4i prints as
    // 0.15. At 90 degrees it is multiplied by i, its real part becomes -0.4 and prints as -0.2,
    // while the sway of -i becomes 1 and prints as 0.5.
    EXPECT_TRUE(INARRC(RealRow::amplitudes, std::vector<real>{5, 5}).done());
    ASSERT_TRUE(OUTPUT().done());
    const std::string motion = from(run.printed(), "    MOTION\n    ------");
    // The title, its rule and their line ends take 22 characters. The search for the end starts at
    // 150, inside the row of step 1, because the blank line below the column heads would stop it
    // too early.
    EXPECT_EQ(motion.substr(22, motion.find("\n\n", 150) - 22), R"(
    STEP  PHASE(DEG)  X1          X2          X3          X4          X5          X6

       1    0.0       1.5000E-01  0.0000E+00 -5.0000E-01  0.0000E+00  0.0000E+00  0.0000E+00)");
    EXPECT_NE(motion.find("       2   90.0      -2.0000E-01  5.0000E-01"), motion.npos);
    EXPECT_NE(motion.find("\n1\n"), motion.npos) << "thirty steps need another page";
}

TEST(GlobalResults, EndWithTheErrorOfTheStore) {
    ResultRun run;
    set(Option::print_global_results);
    set(Option::solve_motions);
    // The first record that can't be read ends the chapter, and OUTPUT hands the failure to its
    // caller after adding its own name to the printed trace.
    EXPECT_TRUE(OUTPUT().failed()) << "there is no mass matrix";
    EXPECT_NE(run.printed().find("CALLED FROM SUBROUTINE OUTPUT"), std::string::npos);
}

}  // namespace
}  // namespace korva
