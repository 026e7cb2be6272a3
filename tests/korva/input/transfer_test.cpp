/*
 * The control cards of a box are turned into options, numbers, rows and records, and the tests
 * compare what these stores hold afterwards. Most build an Input, change or add cards, and call
 * transfer(), which runs EXECHK, TRFDAT and INILOG in this order on stores they share. A card
 * added after that has no effect until a step is run again. Tests that expect a failure or read
 * the input file call the steps themselves.
 */
#include <algorithm>
#include <array>
#include <set>

#include "control_cards.h"
#include "interfacefile/model_cards.h"
#include "korva/input/steps.h"
#include "korva/store/body_axes.h"
#include "support/example.h"
#include "support/run_store.h"

namespace korva {
namespace {

/// The control records of the box, which a test may change before they go to the stores.
struct Input {
    Input() { box_cards(); }

    // A failed ASSERT returns from this function alone, so the test that called it still goes on
    // to its own checks.
    void transfer() {
        Findings found;
        ASSERT_FALSE(EXECHK(found).failed()) << run.printed();
        ASSERT_TRUE(TRFDAT(found).done()) << run.printed();
        ASSERT_TRUE(INILOG().done());
    }

    // Members are set up before the body of the constructor runs, so the stores exist when
    // box_cards() fills them.
    RunStore run;
};

// All numbers up to 200 are asked for, named or not, so an option that is set unexpectedly shows
// up when whole sets are compared.
std::set<int> options_set() {
    std::set<int> options;
    for (int i = 1; i <= 200; ++i)
        if (LOGCOM(Option(i))) options.insert(i);
    return options;
}

std::set<int> numbers_of(std::initializer_list<std::initializer_list<Option>> groups) {
    std::set<int> numbers;
    for (const auto& options : groups)
        for (const Option option : options) numbers.insert(int(option));
    return numbers;
}

std::vector<real> three(const std::vector<real>& record, int at) {
    return {record.begin() + at, record.begin() + at + 3};
}

TEST(Transfer, OfTheBoxSetsItsOptionsAndTables) {
    RunStore run;
    take_box();
    put_field("KORVA1.FEM", "korvaA1", 1, 2);
    ASSERT_TRUE(records::unit(RUNCOM.input).open("KORVA1.FEM", records::Open::read));
    Findings found;
    ASSERT_TRUE(DATINP(found).done()) << run.printed();
    ASSERT_TRUE(records::unit(RUNCOM.input).close());

    using enum Option;
    EXPECT_EQ(
        options_set(),
        numbers_of({{analysis, headings, motions_wanted, solve_motions, complex_results, result_file},
                    {panels_given, panels_by_superelement, panel_model, symmetric_x, symmetric_y, restoring_panels,
                     hydrostatics},
                    {radiation, added_mass, haskind_suffices, haskind_force, iterative_solver, finite_depth, sea_bed},
                    {mass_known, mass_given, print_models, print_global_results, print_section_loads},
                    {rigid_accelerations, gravity_in_accelerations, hydrostatic_pressure_change, mooring_loads_on_file},
                    {linear_drag_in_steps, ties_from_input_file, unread_174}}));
    EXPECT_EQ(RUNCOM.model_file(Model::panels, 1), "BOX");
    EXPECT_EQ(INTCOM(Integer::panel_input), 11);
    EXPECT_EQ(INTCOM(Integer::symmetry_planes), 2);
    EXPECT_EQ(ARRCOM(RealRow::direct_mass)[9], 4.1e6f);
    EXPECT_NEAR(ARRCOM(RealRow::headings_in_degrees)[0], 30, 1e-4);
}

// INILOG is run again by itself, so the change comes from the two result cards. They call for
// diffraction and sources to be solved, and the two haskind options have to go: INILOG clears
// options as well as setting them.
TEST(Transfer, SeesWhichPanelResultsAreWanted) {
    Input box;
    rewrite(Card::korvaA1, 1, 2);
    box.transfer();
    std::set<int> expected = options_set();
    card(Card::HYDRESLT, {1, 1, 40});
    card(Card::HYDRESLT, {2, 1, 21, 1});
    ASSERT_TRUE(INILOG().done());
    using enum Option;
    expected.merge(numbers_of({{diffraction, diffraction_force, selected_panels},
                               {solve_sources, source_strengths, hull_velocities, print_velocities}}));
    for (const Option cleared : {haskind_suffices, haskind_force}) expected.erase(int(cleared));
    EXPECT_EQ(options_set(), expected);
}

// Else accelerations would lack the share of gravity that relief brings in.
TEST(Transfer, RelievesInertiaWhereLoadsAndAccelerationsAreOnFile) {
    // Zeros in both places bring relief. A negative number in either prevents it, and gravity is
    // then put into the accelerations instead; in the second place it also turns the dynamic
    // accelerations off.
    const struct {
        real waves, accelerations;
        bool relief;
    } rows[] = {{0, 0, true}, {-1, 2, false}, {0, -1, false}};
    for (const auto& [waves, accelerations, relief] : rows) {
        Input box;
        rewrite(Card::korvaA1, 6, 9);
        card(Card::HYDLIF, {0, -1, -1, 1, 1, 0, -1, waves, accelerations, 0, 0, 1});
        box.transfer();
        EXPECT_EQ(std::pair(INTCOM(Integer::load_symmetry_x), INTCOM(Integer::load_symmetry_y)), std::pair(0, 0));
        EXPECT_EQ(LOGCOM(Option::inertia_relief), relief);
        EXPECT_EQ(LOGCOM(Option::gravity_in_accelerations), !relief);
        EXPECT_FALSE(LOGCOM(Option::static_accelerations));
        EXPECT_EQ(LOGCOM(Option::dynamic_accelerations), accelerations >= 0);
    }
}

// The card has two strips, the first of type 2. A 0 for the second means that its type is missing,
// and one such strip is enough to have types computed.
TEST(Transfer, ComputesTheTypesOfStripsWhereOneIsMissing) {
    for (const real type : {0, 2}) {
        Input box;
        card(Card::HYDCROLL, {0, 2, 1.19e-6f, 0, 1, 0, 5});
        card(Card::HYDSROLL, {0, -1, 2, 0, 2, type, -5, 5, 10, 10, 0.4f, 0.4f});
        box.transfer();
        EXPECT_EQ(LOGCOM(Option::section_types_computed), type == 0);
    }
}

TEST(Transfer, TakesWavesOfAnyMeasure) {
    Input box;
    rewrite(Card::korvaA2, 6, 50);
    // In deep water a wave of period T is g T^2 / (2 pi) long, which is 39.0 m for 5 s. The box
    // has two waves already, so the four forms of this one are found at 2 to 5 and the long wave
    // at 6.
    const real two_pi = 6.2831853f, length = 9.80665f * 25 / two_pi;
    // One wave as length, period, frequency and wave number; then a long one, which alone feels the bottom.
    for (const auto& [measure, value] : {std::pair{0, length}, {1, 5}, {2, two_pi / 5}, {3, two_pi / length}, {1, 20}})
        card(Card::HYDWAVE, {0, real(measure), value, 0});
    box.transfer();
    for (const RealRow row :
         {RealRow::wave_lengths, RealRow::periods, RealRow::wave_numbers, RealRow::frequencies, RealRow::amplitudes}) {
        const std::span<const real> values = ARRCOM(row);
        ASSERT_EQ(values.size(), 7);
        for (int i = 2; i < 6; ++i) EXPECT_NEAR(values[i] / values[3], 1, 1e-5) << int(row);
    }
    // By the same formula 20 s gives 624 m, for which a depth of 50 m is shallow, while a wave of
    // 39 m does not reach the bottom.
    EXPECT_TRUE(std::ranges::equal(IARCOM(IntegerRow::finite_depth), std::array{0, 1, 0, 0, 0, 0, 1}));
    EXPECT_TRUE(LOGCOM(Option::finite_depth));
    EXPECT_EQ(REACOM(Real::frequency_tolerance), 1e-6f);
}

// At 130 m the depth is past that mark, yet the option stays set. Of the depths tried, it is off
// for 0 and for a million.
TEST(Transfer, SolvesShortWavesAboveTheSeaBedToo) {
    // The longer wave feels the bottom from 125 m on; a million stands for deep water.
    for (const auto& [depth, felt] : {std::pair{0, false}, {100, true}, {130, true}, {1000000, false}}) {
        Input box;
        rewrite(Card::korvaA2, 6, real(depth));
        box.transfer();
        EXPECT_EQ(LOGCOM(Option::finite_depth), felt) << depth;
    }
}

// The added wave of 4 s is the shortest, so waves 1, 2, 3 end up as 3, 1, 2. The 30 given for wave
// 3 must then be found under 1, and the 20 for wave 2 under 3.
TEST(Transfer, KeepsMatricesWithTheirWavesWhenTheseAreSorted) {
    Input box;
    rewrite(Card::korvaA1, 13, 1);
    card(Card::HYDWAVE, {0, 1, 4});
    for (real wave : {2, 3}) {
        std::vector<real> damping(40);
        damping[1] = wave, damping[4] = 10 * wave;
        card(Card::HYDDMP, damping);
    }
    box.transfer();
    EXPECT_EQ(ARRCOM(RealRow::periods)[0], 4) << "the drag linearisation wants the short waves first";
    EXPECT_EQ(stored(Record::damping_given, {1, 1})[0], 30);
    EXPECT_EQ(stored(Record::damping_given, {1, 3})[0], 20);
}

// Kinds 33 and 34 give 100 each to the same body. With one body the 10 of HYDREST joins them in
// one matrix, 210 in all; with two, the 200 goes to the coupling record of body 2 with itself.
TEST(Transfer, AddsUpSpringsOfEitherKind) {
    for (int bodies : {1, 2}) {
        Input box;
        for (int b = 1; b <= bodies; ++b) card(Card::HYDSTRID, {real(b), 10});
        for (real kind : {33, 34}) {
            std::vector<real> spring(41);
            spring[0] = kind, spring[1] = spring[2] = real(bodies), spring[4] = kind, spring[5] = 100;
            card(Card::W1MATRIX, spring);
        }
        if (bodies == 1) {
            std::vector<real> restoring(40);
            restoring[4] = 10;
            card(Card::HYDREST, restoring);
        }
        box.transfer();
        EXPECT_EQ(LOGCOM(Option::restoring_given), bodies == 1);
        if (bodies == 1)
            EXPECT_EQ(MATCOM(Matrix66::restoring_given)(0, 0), 210);
        else
            EXPECT_EQ(stored(Record::coupling_restoring, {2, 2})[0], 200);
    }
}

// Three sorts of damping come twice with 10 each, and their sums are kept apart. If the damping
// for all waves were also added to the record of wave 2, that would hold 40 instead of 20.
TEST(Transfer, AddsUpDampingGivenTwice) {
    Input box;
    for (real number : {1, 2}) {
        std::vector<real> of_body(41), for_all(40), of_wave(40);
        of_body[0] = number, of_body[1] = of_body[2] = 1, of_body[4] = 35, of_body[5] = 10;
        for_all[4] = of_wave[4] = 10, of_wave[1] = 2;
        card(Card::W1MATRIX, of_body);
        for (const auto& damping : {for_all, of_wave}) card(Card::HYDDMP, damping);
    }
    box.transfer();
    EXPECT_EQ(MATCOM(Matrix66::damping_given)(0, 0), 20);
    EXPECT_EQ(stored(Record::damping_given, {1, 2})[0], 20);
    EXPECT_EQ(stored(Record::coupling_damping, {1, 1})[0], 20);
}

// The last digit goes from 1 to 2 and the tens are kept, so 11 becomes 12.
TEST(Transfer, LoadsMembersToTheSurfaceOfTheDiffractedWave) {
    for (const auto& [given, expected] : {std::pair{1, 2}, {2, 2}, {11, 12}, {12, 12}}) {
        Input box;
        card(Card::korvaD1, {real(given), 1, 4, 0, 0.7854f});
        card(Card::WMORCON, {1});
        box.transfer();
        EXPECT_EQ(INTCOM(Integer::wave_on_members), expected) << given;
    }
}

TEST(Transfer, GivesPrescribedMotionsUnderEveryHeading) {
    Input box;
    rewrite(Card::korvaA1, 3, 0);
    card(Card::korvaA4, {1, 1});
    for (real wave : {1, 2}) {
        // From index 8 on, each component takes two places, the real part first, so 14 = 8 + 2 x 3
        // is the fourth, a turn. The card gives a wave but no heading, hence the check of both
        // headings below.
        std::vector<real> motion(20);
        motion[0] = 1, motion[1] = wave, motion[8] = wave, motion[14] = 0.5f;
        card(Card::HYDMOTI, motion);
    }
    box.transfer();
    for (int heading : {1, 2}) {
        const Vec6c motion = stored<Vec6c>(Record::motions, {2, heading, 1});
        EXPECT_EQ(motion[0], cplx(2));
        EXPECT_EQ(motion[3], cplx(5));  // 0.5 times L
    }
}

// A record has room for 11 panels, from index 11 on, so 23 panels make 11 + 11 + 1 and the third
// record holds the last one alone. It repeats the 7 and 2 that open the card.
TEST(Transfer, CutsListsOfTiedPanelsIntoPieces) {
    Input box;
    std::vector<real> ties{7, 2, 0, 0, 23, 0};
    for (int panel = 1; panel <= 23; ++panel) ties.push_back(real(panel));
    card(Card::korvaC2, ties);
    box.transfer();
    EXPECT_EQ(INTCOM(Integer::couplings), 3);
    EXPECT_EQ(stored(Record::coupling_cards, {3}),
              (std::vector<real>{7, 2, 0, 0, 0, 0, 0, 0, 0, 0, 0, 23, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0}));
}

TEST(Transfer, AddsTheMassOfASectionToItsCut) {
    Input box;
    std::vector<real> mass(42);  // field 2 on: number, then the section in field 5, its matrix from field 8 on
    mass[0] = 1, mass[3] = 8;
    const auto m = [&mass](int i, int j) -> real& { return mass[6 + i + 6 * j]; };
    // The centre of gravity follows from the moments over the mass of 10: x = 30 / 10 = 3, y = 20
    // / 10 = 2, z = -50 / 10 = -5. Element (5, 0) is minus mass times y, hence its sign.
    m(0, 0) = m(1, 1) = m(2, 2) = 10, m(5, 1) = 30, m(5, 0) = -20, m(4, 0) = -50;
    // Section 9 is given first but stored second, since sections are sorted by number. The value
    // after the number is the direction of the normal: 2 is along x, -3 against y.
    card(Card::korvaA6, {9, 2, 0, 0, 0});
    card(Card::korvaA6, {8, -3, 1, 2, 3});
    card(Card::W1SMATRX, mass);
    box.transfer();
    const std::vector<real> section = stored(Record::sections, {1});
    EXPECT_EQ(section[section::number], 8);
    EXPECT_EQ(three(section, section::normal), (std::vector<real>{0, -1, 0}));
    EXPECT_EQ(three(section, section::point), (std::vector<real>{1, 2, 3}));
    EXPECT_EQ(three(section, section::gravity), (std::vector<real>{3, 2, -5}));
    EXPECT_EQ(three(stored(Record::sections, {2}), section::normal), (std::vector<real>{1, 0, 0}));
}

TEST(Transfer, CutsTheModelsThatTheInputNames) {
    Input box;
    rewrite(Card::HYDMODID, 3, 1);
    rewrite(Card::HYDMODID, 4, 7);                      // panels in T7.FEM, of which korvaA8 tells nothing
    card(Card::korvaB2, {5, 1, 0, 0, 1, 0, 1, 0, 11});  // a line, without the model of its node
    for (const real number : {1, 2}) card(Card::korvaA6, {number, 2, 5 * number, 0, 0});
    box.transfer();
    EXPECT_EQ(IARCOM(IntegerRow::panel_sections).size(), 2);
    EXPECT_TRUE(IARCOM(IntegerRow::morison_sections).empty());
    EXPECT_FALSE(LOGCOM(Option::section_matrices));
}

// The one mass card has number 2, so number 1 is not found. EXECHK lets this pass and TRFDAT
// stops, so transfer(), which asserts success, cannot be used here.
TEST(Transfer, NeedsMassesOfSectionsNumberedFromOneOn) {
    Input box;
    std::vector<real> mass(42);
    mass[0] = 2, mass[3] = 8;
    for (real section : {8, 9}) card(Card::korvaA6, {section, 2, 0, 0, 0});
    card(Card::W1SMATRX, mass);
    Findings found;
    ASSERT_FALSE(EXECHK(found).failed());
    EXPECT_TRUE(TRFDAT(found).failed());
    EXPECT_NE(box.run.printed().find("RECORD W1SMATRX    1 IS MISSING."), std::string::npos) << box.run.printed();
}

TEST(Transfer, PlacesBodiesAndTheirModels) {
    Input box;
    card(Card::HYDSTRID, {1, 20});
    // The last 16 values are a matrix by columns, ending with the shift of 100 along x. The body's
    // x axis points along global y; once the heel is taken out, its y axis points along minus x,
    // so (1, 2, 3) goes to (100 - 2, 1, 3).
    card(Card::HYDSTRID, {2, 20, 0, 0, 0, 0, 0, 1, 0, 0, -0.8f, 0, 0.6f, 0, 0.6f, 0, 0.8f, 0, 100, 0, 0, 1});
    // The card ends with the x of the shift, and the rest of the last column is left to the reader
    // of the card. TRFINC takes the shift off again: 5 - 5 = 0.
    card(Card::HYDMODID, {2, 3, 7, 0, 0, 2, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 5});
    card(Card::TDKIFNAM, {2, 0, 103}, {"mass/"});
    box.transfer();
    EXPECT_EQ(REACOM(Real::length), 20);
    EXPECT_EQ(INTCOM(Integer::bodies), 2);
    EXPECT_EQ(INTCOM(Integer::symmetry_planes), 0);
    EXPECT_TRUE(std::ranges::equal(IARCOM(IntegerRow::motion_codes), std::array{10, 10}));
    EXPECT_EQ(RUNCOM.model_file(Model::mass, 2), "mass/");
    EXPECT_EQ(body_to_global(1).a, Mat4::identity().a) << "without a matrix it stands in the origin";
    EXPECT_EQ(TRFGLB(2, {{1, 2, 3}}), (Vec3{{98, 1, 3}})) << "turned, but upright though a heel is given";
    EXPECT_EQ(TRFINC(2, Model::mass, {{5, 0, 0}}), Vec3{}) << "the last element of a matrix counts as 1";
}

TEST(Transfer, MovesResultsToTheirReferencePoint) {
    Input box;
    rewrite(Card::korvaA2, 20, 1);
    for (int i = 0; i < 3; ++i) rewrite(Card::korvaA2, 21 + i, real(1 + i));
    box.transfer();
    const ResultReference& to = RUNCOM.reference;
    EXPECT_EQ(to.motions(0, 4), 3);  // a turn about y moves what lies above along x
    // Turns are stored multiplied by the length, 10, so their lever of 3 is divided by it.
    EXPECT_FLOAT_EQ(to.stored_motions(0, 4), 3 / 10.f);
    // Forces do the same work on the motions of either point, in both forms.
    EXPECT_EQ(transpose(to.forces) * to.motions, Mat6::identity());
    EXPECT_EQ(transpose(to.stored_forces) * to.stored_motions, Mat6::identity());
}

}  // namespace
}  // namespace korva
