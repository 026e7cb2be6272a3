// What lies around the hull of the box, from the control records to the stores.
#include <array>

#include "control_cards.h"
#include "interfacefile/model_cards.h"
#include "korva/input/control/transfer.h"
#include "korva/input/echo/echo.h"
#include "korva/input/panels/panel_model.h"
#include "korva/input/sea_periods.h"
#include "numerics/rigid_body.h"
#include "support/floating_barge.h"

namespace korva {
namespace {

// Cards one and four are the same, so four cards leave three pairs: the list of wave 2 has a
// length of 2, then (1, 1) and (1, 2). TRF2ND fails at first because the third card asks for
// heading 2. Run again on the same cards, it must still list no pair twice.
TEST(Surroundings, StoreEachPairOfWavesOnce) {
    RunStore run;
    box_cards();
    card(Card::HYDWAVE, {0, 1, 20, 1});
    card(Card::HYD2POTT, {1, 0, 1, 0, 0, 0, 0, 0, 0, 0, 1, 0, 1, 0, 0, 0, 0, 0, 0});
    card(Card::HYD2WSUM, {1, 1, 2, 1, 1});
    card(Card::HYD2WSUM, {2, 1, 3, 1, 1});
    card(Card::HYD2WSUM, {3, 1, 2, 1, 2});
    card(Card::HYD2WSUM, {4, 1, 2, 1, 1});
    card(Card::HYDENVID, {1, 0, 0, 0, 0, 0, 0});
    ASSERT_TRUE(INIARC(IntegerRow::given_waves, std::array{1, 2, 3}).done());
    ASSERT_TRUE(ININTC(Integer::headings, 1).done());
    EXPECT_TRUE(TRF2ND().failed()) << "there is no second heading";
    ASSERT_TRUE(ININTC(Integer::headings, 2).done());
    ASSERT_TRUE(TRF2ND().done()) << run.printed();
    EXPECT_EQ(stored(Record::sum_pairs, {1, 2}), (std::vector<real>{2, 1, 1, 1, 2}));
    EXPECT_EQ(stored(Record::sum_pairs, {1, 3}), (std::vector<real>{1, 1, 1}));
    EXPECT_EQ(stored_length(Record::free_surface, {1, 1}), 25);
    EXPECT_EQ(INTCOM(Integer::second_order_radiation), 1);
    ASSERT_TRUE(TRFWDD().done()) << "wave-drift damping takes the same surface";
}

// The seventh value of a card tells how elements are given: 2 makes 5 and 7 the ends of a range, 3
// takes 11 and 13 one by one. The stored record has the number of elements, 5, in second place,
// then four values for each, the form in which TRFHRU takes them.
TEST(Surroundings, ListTheElementsWhosePanelsAreWanted) {
    RunStore run;
    ASSERT_TRUE(ININTC(Integer::bodies, 1).done());
    box_cards();
    card(Card::HYDRESLT, {1, 1, 41});  // there is no such result
    card(Card::HYDRESLT, {1, 1, 40, 0, 0, 0, 2, 7, 1, 5, 7});
    card(Card::HYDRESLT, {1, 2, 40, 0, 0, 0, 3, 7, 1, 11, 13});
    Findings found;
    ASSERT_TRUE(TRFHRS(found).done());
    EXPECT_EQ(found.warnings, 1);
    EXPECT_EQ(stored(Record::panel_selections, {1}),
              (std::vector<real>{2, 5, 7, 1, 5, -1, 7, 1, 6, -1, 7, 1, 7, -1, 7, 1, 11, -1, 7, 1, 13, -1}));
    // The first card names body 2 where there is one body, the second a range from 9 back to 8.
    // Both stop the step, while the unknown result above costs a warning.
    for (const std::vector<real>& wrong :
         {std::vector<real>{2, 1, 40, 0, 0, 0, 1}, {1, 2, 40, 0, 0, 0, 2, 7, 1, 9, 8}}) {
        ACDTAB();
        card(Card::HYDRESLT, wrong);
        EXPECT_TRUE(TRFHRS(found).failed()) << "no such body, no such range";
    }
}

// Body 1 has one panel, so body 2 owns panels 2 to 5. Each time an element comes up in the
// selection, the next panel cut from it is taken: element 5 of model 7 gives panel 3 and later 4.
// Panel 1 comes from an element of the same number and model but belongs to body 1, so it must
// stay out.
TEST(Surroundings, FindEachPanelOfAnElementThatWasCut) {
    RunStore run;
    set(Option::selected_panels);
    ASSERT_TRUE(INIARC(IntegerRow::body_panels, std::array{1, 4}).done());
    int panel = 0;
    for (const auto& [model, element] : {std::pair(7, 5), {8, 5}, {7, 5}, {7, 5}, {7, 6}})
        put_record(Record::panel_elements, {++panel}, {0, real(model), 1, real(element), 4});
    put_record(Record::panel_selections, {2}, {3, 4, 7, 1, 5, -1, 7, 1, 6, -1, 7, 1, 5, -1, 8, 1, 5, -1});
    ASSERT_TRUE(TRFHRU().done()) << run.printed();
    EXPECT_EQ(stored(Record::panel_selections, {2}), (std::vector<real>{3, 4, 3, 5, 4, 2}));
}

/// The model stands 5 m higher in the water than it is given.
void lift_model() {
    put_record(Record::model_placements, {1, int(Model::panels)}, placed_by(numerics::TRFANG({{0, 0, 5}}, 0, 0, 0)));
}

// The node keeps its z of -5 although the model is lifted by 5 m, because the points of the input
// are still in unlifted heights, too. OFFDAT adds the lift later; adding it here as well would
// count it twice.
TEST(Surroundings, TakePointsFromASurfaceInTheWaterOfTheModel) {
    RunStore run;
    lift_model();
    write_file("T5.FEM", cards("IDENT", {1, 5, 3, 0}) + node_cards(1, 20, 3, -5) + "IEND\n");
    ASSERT_TRUE(ININTC(Integer::offbody_surfaces, 5).done());
    for (const Record type : {Record::pressure_points, Record::velocity_points}) put_record(type, {1}, {12, 0, -7});
    ASSERT_TRUE(OBSURF().done()) << run.printed();
    EXPECT_EQ(stored(Record::velocity_points, {1}), (std::vector<real>{12, 0, -7, 20, 3, -5}));
    EXPECT_EQ(INTCOM(Integer::pressure_points), 2);
    EXPECT_EQ(AR3COM(Vector::field_points), (Vec3{{1, 1, 0}}));  // of the input, of the surface
}

// Node 1 belongs to no element, so corners taken in the order of the file instead of by node
// number would start at (0, 0). The stored panel has its four x first, then its four y.
TEST(Surroundings, TakeFreeSurfacePanelsFromFiniteElements) {
    RunStore run;
    std::string model = cards("IDENT", {1, 7, 3, 0});
    const double at[][2] = {{0, 0}, {10, -5}, {20, -5}, {20, 5}, {10, 5}};
    for (int node = 1; node <= 5; ++node) model += node_cards(node, at[node - 1][0], at[node - 1][1], 0);
    write_file("T7.FEM", model + cards("GELMNT1", {601, 1, 24, 0, 2, 3, 4, 5}) +
                             cards("GELREF1", {1, 1, 0, 0, 0, 0, 0, 0, 1, 0, 0, 0}) +
                             cards("BEUSLO", {1, 3, 0, 0, 1, 1, 0, 1, -1, 0, 0, 0}) + "IEND\n");
    ASSERT_TRUE(ININTC(Integer::free_surface_model, 7).done());
    std::vector<real> record(free_surface::words);
    record[free_surface::source] = 1, record[free_surface::radius] = 20, record[4] = 12;  // segments, as given
    put_record(Record::free_surface, {1, 1}, record);
    Findings found;
    ASSERT_TRUE(ENVINF(found).done()) << run.printed();
    EXPECT_EQ(stored(Record::free_surface, {1, 2}), (std::vector<real>{10, 20, 20, 10, -5, -5, 5, 5}));
    EXPECT_EQ(stored(Record::free_surface, {1, 1})[free_surface::segments], 12);

    // No WATER.FDF is written in this test, so the step must fail and name the file with its
    // extension.
    record[free_surface::source] = real(SurfaceSource::panel_file);
    put_record(Record::free_surface, {1, 1}, record);
    RUNCOM.free_surface_file = "WATER";
    EXPECT_TRUE(ENVINF(found).failed());
    EXPECT_NE(run.printed().find("WATER.FDF, see the line above"), std::string::npos);
}

// Heights are given in the water of the model, so 5 m are added before they are compared with the
// surface and the bed at -40 m. The points come to -3, 1, -40 and -41: the second is put on the
// surface, the third may lie on the bed, and the fourth keeps its height and is reported by its
// number.
TEST(Surroundings, PutPointsOnTheWaterAndLevelsInOrder) {
    RunStore run;
    Findings found;
    ASSERT_TRUE(INREAC(Real::tolerance, 1e-3f).done());
    lift_model();
    set(Option::sea_bed);
    ASSERT_TRUE(INREAC(Real::depth, 40).done());
    const std::vector<real> points{1, 2, -8, 3, 4, -4, 5, 6, -45, 7, 8, -46};  // the third lies on the bed
    ASSERT_TRUE(ININTC(Integer::pressure_points, 4).done());
    put_record(Record::pressure_points, {1}, points);
    ASSERT_TRUE(OFFDAT(found).done());
    EXPECT_EQ(found.model_errors, 2);
    EXPECT_EQ(stored(Record::pressure_points, {1}), (std::vector<real>{1, 2, -3, 3, 4, 0, 5, 6, -40, 7, 8, -41}));
    EXPECT_NE(run.printed().find("4 FOR CALCULATION OF FLUID PRESSURE IS BELOW THE SEA BED."), std::string::npos);

    // Levels are stored from the lowest up, so -25 + 5 = -20 comes before -5 + 5 = 0. The third
    // has the height of the first, which brings the errors counted so far from 2 to 3.
    ASSERT_TRUE(ININTC(Integer::current_profiles, 1).done());
    ASSERT_TRUE(ININTC(Integer::current_levels, 3).done());
    const real levels[][4] = {{-5, 2, 0.5f, 1}, {-25, 1, 0.25f, 0}, {-5, 3, 0, 0}};
    for (int j = 0; j < 3; ++j) put_record(Record::current, {1, j + 1}, levels[j]);
    ASSERT_TRUE(CURDAT(found).done());
    EXPECT_EQ(found.model_errors, 3) << "a level comes twice";
    EXPECT_NE(run.printed().find("VERTICAL POSITION REPEATED."), std::string::npos);
    EXPECT_EQ(stored(Record::current, {1, 1}), (std::vector<real>{1, -20, 1, 0.25f}));
    EXPECT_EQ(stored(Record::current, {1, 2}), (std::vector<real>{1, 0, 2, 0.5f}));
}

// Halves are right in a bulkhead between two tanks, and where a cut goes through panels. The quarter is in millimetres.
TEST(Surroundings, PutACutAlongAWallOutsideOfWhatThatEncloses) {
    constexpr real beside = 6e-4f;
    const struct {
        int axis;
        real from, to;
    } cuts[] = {{2, -5, -5 - beside},
                {0, 10, 10 + beside},
                {1, -5, -5 - beside},
                {2, -4, -4 - beside},
                {1, 2, 2 + beside},
                {0, 2, 2},
                {0, 0, 0},
                {1, 0.5f, 0.5f}};
    for (const bool quarter : {false, true}) {
        RunStore run;
        const Barge barge(quarter, quarter);
        const real unit = quarter ? 1000 : 1;
        std::vector<real> model = stored(Record::model_placements, {1, 1});
        // Steps of 5 run down the diagonal of the 4 x 4 matrix, where 1 / 1000 turns millimetres
        // into metres.
        for (int i = 0; i < 3; ++i) model[placement::transformation + 5 * i] = 1 / unit;
        put_record(Record::model_placements, {1, 1}, model);
        // The first two tanks share the wall at x = 2, which has liquid on both sides, so a cut
        // there has to stay. Their floor at z = -4 and their side at y = 2 push a cut out of the
        // tank, though it is still within the hull.
        tanks = {box_tank({{2, -2, -4}}, {{6, 2, -1}}, 500), box_tank({{-2, -2, -4}}, {{2, 2, -1}}, 500),
                 box_tank({{-8, -2, -5}}, {{-4, 1, -1}}, 500)};
        set(Option::panels_given);
        ASSERT_TRUE(ININTC(Integer::sections, 1).done());
        // A cut moves away from the enclosed space whichever way its normal points, so both signs
        // expect the same place.
        for (const auto& cut : cuts)
            for (const real side : {1, -1}) {
                // SECDAT puts the placed cut over the given one, so each pass needs a new record.
                std::array<real, section::words> record{};
                record[section::normal + cut.axis] = side;
                record[section::point + cut.axis] = unit * cut.from;
                put_record(Record::sections, {1}, record);
                Findings found;
                ASSERT_TRUE(SECDAT(found).done()) << run.printed();
                const std::vector<real> placed = stored(Record::sections, {1});
                EXPECT_NEAR(placed[section::point + cut.axis], cut.to, 1e-5f)
                    << cut.axis << ' ' << cut.from << ' ' << side;
                EXPECT_NEAR(placed[section::normal + cut.axis], side, 1e-6f);
            }
    }
}

// TPFTZ goes from the zero upcrossing period to that of the peak, TZFTP the other way. A sharper
// peak brings them together: the ratio is 10.24 / 8 = 1.28 for a gamma of 3.3 and 12 / 10.234 =
// 1.17 for 10.
TEST(Surroundings, FindBothPeriodsOfASpectrum) {
    numerics::WaveSpectrum jonswap{.gamma = 3.3f};
    real period = 0;
    EXPECT_TRUE(TPFTZ(8, jonswap, period).done());
    EXPECT_NEAR(period, 10.24, 0.005);
    jonswap.gamma = 10;
    EXPECT_TRUE(TZFTP(12, jonswap, period).done());
    EXPECT_NEAR(period, 10.234, 0.005);
    // A gamma below 1 is a failure, yet the caller gets it back as 1, with a period to match.
    jonswap.gamma = 0.5f;
    EXPECT_TRUE(TZFTP(1.40141f, jonswap, period).failed());
    EXPECT_NEAR(period, 1, 1e-5);
    EXPECT_EQ(jonswap.gamma, 1);

    RunStore run;
    set(Option::linearise_drag);
    ASSERT_TRUE(ININTC(Integer::headings, 2).done());
    // A negative period is that of the peak. For the sea with one peak it is turned into the zero
    // upcrossing period, 10 / 1.408 = 7.10; for two peaks the 10 just loses its sign.
    for (const auto& [heading, kind] : {std::pair(1, Sea::pierson_moskowitz), {2, Sea::two_peaks}})
        put_record(Record::seas, {heading}, std::array<real, sea::words>{0, 1, real(kind), 5, -10});
    ASSERT_TRUE(complete_seas().done());
    Findings found;
    ASSERT_TRUE(PRIEST(found).done());
    EXPECT_NE(run.printed().find("Zero upcrossing period (calc):   7.10"), std::string::npos);
    EXPECT_NEAR(stored(Record::seas, {1})[sea::period], 7.1037, 1e-3);
    EXPECT_EQ(stored(Record::seas, {2})[sea::period], 10) << "of two peaks";
}

// Measured against the complete seas of the next test, these have a zero, a missing value or, in a
// regular sea, a negative one. The empty sea is not stored at all, for a heading without a record.
// PRIEST still ends well and counts one echo error each time.
TEST(Surroundings, NeedACompleteSeaToLineariseDrag) {
    using Sea = std::array<real, sea::words>;
    for (const Sea& sea : {Sea{0, 1, 2, 5, 0}, Sea{0, 1, 2, 0, 9}, Sea{0, 1, 3, 5, 9, 3.3f}, Sea{0, 1, 4, 5, 9},
                           Sea{0, 1, 0, 0, 9, 5}, Sea{0, 1, 0, 1, 9, -4}, Sea{}}) {
        RunStore run;
        set(Option::linearise_drag);
        set(Option::morison_model);
        ASSERT_TRUE(ININTC(Integer::drag_linearisation, int(DragMode::sea)).done());
        ASSERT_TRUE(ININTC(Integer::headings, 1).done());
        if (sea != Sea{}) {
            put_record(Record::seas, {1}, sea);
        }
        Findings found;
        ASSERT_TRUE(PRIEST(found).done());
        EXPECT_EQ(found.echo_errors, 1) << run.printed();
    }
}

// A storm spreads its energy over many frequencies, so one alone is an error, for Morison drag
// even without motions. Roll damping matters here once motions are solved; then a regular wave
// does not go with two frequencies either.
TEST(Surroundings, FindADragThatTheSeaDoesNotSuit) {
    using Sea = std::array<real, sea::words>;
    constexpr Sea storm{0, 1, 2, 5, 9}, regular{0, 1, 0, 1, 9, 5};
    constexpr real frequencies[] = {0.6f, 0.5f};
    const struct {
        Option drag;
        bool moves;
        Sea sea;
        std::size_t waves;
        int errors;
    } cases[] = {
        {Option::morison_model, false, storm, 1, 1},  {Option::morison_model, false, storm, 2, 0},
        {Option::morison_model, true, regular, 1, 0}, {Option::roll_damping, true, storm, 1, 1},
        {Option::roll_damping, true, regular, 2, 1},  {Option::roll_damping, false, regular, 1, 0},
        {Option::roll_damping, false, storm, 1, 0},
    };
    for (const auto& c : cases) {
        RunStore run;
        set(Option::linearise_drag);
        set(c.drag);
        set(Option::solve_motions, c.moves);
        ASSERT_TRUE(ININTC(Integer::drag_linearisation, int(DragMode::sea)).done());
        ASSERT_TRUE(ININTC(Integer::headings, 1).done());
        ASSERT_TRUE(INARRC(RealRow::frequencies, std::span(frequencies).first(c.waves)).done());
        put_record(Record::seas, {1}, c.sea);
        Findings found;
        ASSERT_TRUE(PRIEST(found).done());
        EXPECT_EQ(found.echo_errors, c.errors) << run.printed();
    }
}

}  // namespace
}  // namespace korva
