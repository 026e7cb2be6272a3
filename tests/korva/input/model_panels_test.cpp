// Hulls and tanks from the steel boxes of tests/interfacefile/files: 20 x 10 m, 5 m deep, the top at z = 0.
#include <filesystem>

#include "control_cards.h"
#include "interfacefile/model_cards.h"
#include "korva/input/steps.h"
#include "support/places.h"
#include "support/run_store.h"
#include "tank_cards.h"

namespace korva {
namespace {

/// A run with one of the boxes. Its cards and files may be changed before they are read.
struct BoxModel {
    // The store comes first because the cards written by the constructor go into it, and it must
    // outlive the reading.
    RunStore run;
    Findings found;

    explicit BoxModel(int number) {
        for (const char* name : {"T1.FEM", "T2.FEM", "T10.FEM", "T11.FEM", "T20.FEM"})
            std::filesystem::copy(rooms + "/interfacefile/files/" + name, name);
        ACDTAB();
        card(Card::korvaA1, {1, 0, 1, 2, 1, 0, 0, 1, 1, 1, 0, 0});
        card(Card::korvaA2, {10, 0, 0, 0, 1025, 1000, 0, 0, 0, 9.80665f, 0, 0});
        card(Card::korvaA3, {0, 0, -3, 3, 3, 3, 0, 0, 0, 1.025e6f, 0, 0});
        card(Card::korvaA4, {0, 1});
        // The second word is the number of the model. With 0 the model has to be named by a
        // HYDMODID card instead.
        card(Card::korvaA8, {0, real(number), 0, 0});
        card(Card::korvaA9, {0, 0, 0, 0});
        card(Card::HYDWAVE, {0, 1, 6, 1});
    }

    // The steps build on each other and must keep this order. Mistakes in the input are counted in
    // found while a step still ends well, so tests of wrong tanks pass through here too. A failed
    // assertion leaves only this function, and the test goes on after it.
    void read() {
        ASSERT_FALSE(EXECHK(found).failed()) << run.printed();
        ASSERT_TRUE(TRFDAT(found).done()) << run.printed();
        ASSERT_TRUE(INILOG().done());
        ASSERT_FALSE(PANINF(found).failed()) << run.printed();
        ASSERT_TRUE(read_tanks(found).done()) << run.printed();
    }

    // Takes cubic metres and metres, while the record is made dimensionless with the length of 10
    // m from korvaA2: 1000 m3 become 1 and the waterplane of 200 m2 becomes 2. The moment over the
    // volume is therefore multiplied by 10 to give metres. It also demands that nothing at all was
    // reported.
    void expect_hull(real volume, real centre) {
        const std::vector<real> record = stored(Record::panel_hydrostatics, {1});
        ASSERT_FALSE(record.empty()) << run.printed();
        EXPECT_NEAR(record[hydrostatics::volume], volume / 1000, 1e-5);
        EXPECT_NEAR(record[hydrostatics::waterplane], 2, 1e-5);
        EXPECT_NEAR(10 * record[hydrostatics::volume_moment + 2] / record[hydrostatics::volume], centre, 1e-4);
        EXPECT_EQ(found.errors() + found.warnings, 0) << run.printed();
    }
};

TEST(ModelPanels, MakeTheSameHullOfEachModel) {
    for (const int number : {1, 10, 11, 20}) {
        BoxModel box(number);
        box.read();
        box.expect_hull(1000, -2.5);
    }
}

// Such a model is read as far as its files go.
TEST(ModelPanels, TellOfAMissingSuperelement) {
    BoxModel half(10);
    // The cards name a superelement of type 9, and no T9.FEM is among the files that the
    // constructor copied.
    write_file(
        "T10.FEM",
        with("T10.FEM", cards("HIERARCH", {9, 1, 10, 1, 2, 1, 1, 1, 2}) + cards("HIERARCH", {8, 2, 9, 1, 1, 2, 1, 0}) +
                            cards("HSUPTRAN", {18, 2, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1})));
    ASSERT_FALSE(EXECHK(half.found).failed());
    ASSERT_TRUE(TRFDAT(half.found).done());
    ASSERT_TRUE(INILOG().done());
    // Counted here, so that warnings of the earlier steps can't stand in for the one of PANINF.
    const int before = half.found.warnings;
    (void)PANINF(half.found);
    EXPECT_GT(half.found.warnings, before);
    EXPECT_NE(half.run.printed().find("WARNING: ITS FILE CAN'T BE READ"), std::string::npos) << half.run.printed();
}

TEST(ModelPanels, EndAtTheWater) {
    BoxModel lifted(1);
    rewrite(Card::korvaA2, 7, 1);  // the model's origin is 1 m above the water
    lifted.read();
    // Only 4 m of the 5 m are wet: 20 * 10 * 4 = 800 m3, with the middle 2 m below the water.
    lifted.expect_hull(800, -2);
    const std::string printed = lifted.run.printed();
    int modified = 0;
    for (std::size_t at = 0; (at = printed.find("ELEMENT IS MODIFIED", at)) != printed.npos; ++at) ++modified;
    // The four walls cross the water and are cut there, one element each. The bottom stays whole.
    EXPECT_EQ(modified, 4);
}

TEST(ModelPanels, EndAtTheWaterAroundABodyThatStandsHigher) {
    BoxModel higher(1);
    // The last column of the matrix lifts the body by 1 m. The wet part then runs from -5 to -1 in
    // the body's own axes, so the centre is at -3 and not at -2 as in the test before.
    card(Card::HYDSTRID, {1, 10, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 1, 1, 0});
    higher.read();
    higher.expect_hull(800, -3);
}

TEST(ModelPanels, TellOfAWholeHullGivenAsAQuarter) {
    BoxModel whole(1);
    rewrite(Card::korvaA1, 5, 3);
    whole.read();
    // Three of the bottom's four corners lie behind a plane, all four of each wall on the negative
    // sides, and two of each other wall: 3 + 4 + 4 + 2 + 2 = 15. A corner shared by panels is
    // counted for each of them.
    EXPECT_EQ(whole.found.warnings, 15) << "corners behind x = 0 or y = 0";
    EXPECT_NE(whole.run.printed().find("IS ON NEGATIVE SIDE OF SYMMETRY PLANE"), std::string::npos);
}

// Model 11 uses T2.FEM twice, the second time mirrored. Mirroring reverses the order of a panel's
// corners and with it the side it faces. Unless that is undone, the halves of 500 m3 don't add up
// to 1000.
TEST(ModelPanels, FaceTheWaterInAMirroredSolid) {
    BoxModel halves(11);
    std::string solid = cards("IDENT", {1, 2, 3, 0});
    int node = 0;
    for (double z : {-5, 0})
        for (const auto& [x, y] : {std::pair{0, -5}, {10, -5}, {10, 5}, {0, 5}}) {
            // The nodes go round the bottom first and then round the top in the same sense, as the
            // element card below lists them from 1 to 8.
            ++node;
            solid += node_cards(node, x, y, z);
        }
    solid += cards("GELMNT1", {501, 1, 21, 0, 1, 2, 3, 4, 5, 6, 7, 8});
    solid += cards("GELREF1", {1, 1, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0});
    solid += cards("BEUSLO", {1, 3, 0, 0, 1, 8, 0, 11101, 1, 0, 0, 0}) + "IEND\n";
    write_file("T2.FEM", solid);
    halves.read();
    halves.expect_hull(1000, -2.5);
    // The last panel belongs to the second, mirrored use, which shows that both uses gave panels.
    EXPECT_EQ(stored(Record::panel_elements, {INTCOM(Integer::panels)})[panel_element::occurrence], 2);
}

// The tank is 4 x 4 m around (4, 1), from z = -4 to -1. Filled to -2 it holds 16 * 2 = 32 m3. In
// roll, the surface takes 16 * 1 + 4 * 64 / 12 = 37.33 and the volume gives 32 * 3 = 96, which
// leaves 58.67; in pitch, 96 - (16 * 16 + 21.33) = -181.33. A full tank has no surface, so 48 *
// 2.5 = 120 remains for both.
TEST(ModelPanels, HoldTheLiquidOfATank) {
    const struct {
        real filling, surface;
        std::size_t panels;
        real volume, centre, C33, C44, C55;  ///< the latter over the weight of a cubic metre
    } cases[] = {
        {0, -2, 5, 32, -3, -16, 58.66667f, -181.33333f},
        {1, -1, 6, 48, -2.5f, 0, 120, 120},
        {1, -3, 6, 48, -2.5f, 0, 120, 120},
        {2, -1, 0, 0, 0, 0, 0, 0},
    };
    for (const auto& c : cases) {
        BoxModel box(1);
        add_tank();
        card(Card::HYDTDENS, {2, 1, 0, 2, 800, c.filling, 4, 1, c.surface, 0, 0});
        box.read();
        box.expect_hull(1000, -2.5);
        ASSERT_EQ(tanks.size(), 1);
        const Tank& tank = tanks[0];
        // The roof is dry in a partly filled tank and drops out, which leaves five panels. An
        // empty tank keeps none, and nothing else is checked for it.
        EXPECT_EQ(tank.panels.size(), c.panels);
        if (tank.empty) continue;
        EXPECT_NEAR(tank.volume, c.volume, 1e-4);
        EXPECT_NEAR(tank.mass, 800 * c.volume, 0.1);
        EXPECT_NEAR(norm(tank.centre - Vec3{{4, 1, c.centre}}), 0, 1e-4);
        // The weight is that of sea water, although the liquid has 800 kg/m3: the expected values
        // are pure areas and volumes only over this unit.
        const real unit = 1025 * 9.80665f;
        EXPECT_NEAR(tank.restoring(2, 2) / unit, c.C33, 1e-3);
        EXPECT_NEAR(tank.restoring(3, 3) / unit, c.C44, 1e-3);
        EXPECT_NEAR(tank.restoring(4, 4) / unit, c.C55, 1e-3);
        EXPECT_EQ(tank.reference_panels, tank.full ? std::vector{6} : std::vector<int>());  // the roof
        // Heights count from the liquid's surface, over the length of 10 m: the bottom at -4 is at
        // -0.2 under a level of -2. In a full tank the level on the card has no effect, and levels
        // of -1 and -3 give the same -0.31.
        EXPECT_NEAR(tank.corners[0][0][2], tank.full ? -0.31 : (-4 - c.surface) / 10, 1e-6);
    }
}

TEST(ModelPanels, CountThePressureOfAFullTankFromTheMiddleOfItsRoofInATrimmedHull) {
    BoxModel box(0);  // its HYDMODID alone names the model
    // Five walls leave the roof open; the two halves added below close it, meeting at x = 4.
    add_tank(-1, 5);
    std::string roof = node_cards(17, 4, -1, -1) + node_cards(18, 4, 3, -1);
    for (const auto& [element, corners] : {std::pair{11., std::array{13., 16., 18., 17.}}, {12., {17, 18, 15, 14}}})
        roof += cards("GELMNT1", {500 + element, element, 24, 0, corners[0], corners[1], corners[2], corners[3]}) +
                cards("GELREF1", {element, 1, 0, 0, 0, 0, 0, 0, 1, 0, 0, 0}) +
                cards("BEUSLO", {2, 3, 0, 0, element, 4, 0, 1, -1, 0, 0, 0});
    write_file("T1.FEM", with("T1.FEM", roof));
    card(Card::HYDTDENS, {2, 1, 0, 2, 800, 1, 4, 1, -1, 0, 0});
    const real c = std::cos(0.1f), s = std::sin(0.1f);
    // The matrix is given column by column and turns the hull by 0.1 rad about y. The middles of
    // the roof's halves, at x = 3 and 5, then differ in height by 2 * sin(0.1) = 0.2 m, yet both
    // panels must serve as reference, not just the higher one.
    card(Card::HYDMODID, {1, 1, 1, 0, 0, 0, c, 0, -s, 0, 0, 1, 0, 0, s, 0, c, 0, 0, 0, 0, 1});
    box.read();
    EXPECT_TRUE(LOGCOM(Option::panel_model));
    ASSERT_EQ(tanks.size(), 1);
    EXPECT_EQ(tanks[0].reference_panels, (std::vector{6, 7})) << box.run.printed();
}

TEST(ModelPanels, FindTheTanksInTheFirstOfSeveralBodies) {
    BoxModel barges(1);
    add_tank();
    card(Card::HYDTDENS, {2, 1, 0, 2, 800, 0, 4, 1, -2, 0, 0});
    const std::vector<real> unmoved{1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0};
    for (const real body : {1, 2}) {
        std::vector<real> place{body, 10, 0, 0, 0, 0}, model{body, 1, body == 1 ? 1.0f : 10.0f, 0, 0, 0};
        for (std::vector<real>* record : {&place, &model})
            record->insert(record->end(), unmoved.begin(), unmoved.end());
        if (body == 2) {
            // Word 18 is the shift along x. A float near 3e5 has steps of 0.03, so a heading taken
            // from differences of moved points would miss the tolerance below. It is 0.3 rad, or
            // 17.18873 degrees.
            place[18] = 3e5f;  // turned by 0.3 as well
            place[6] = place[11] = std::cos(0.3f), place[7] = std::sin(0.3f), place[10] = -place[7];
        }
        card(Card::HYDSTRID, place);
        card(Card::HYDMODID, model);
    }
    barges.read();
    EXPECT_EQ(barges.found.errors(), 0) << barges.run.printed();
    ASSERT_EQ(tanks.size(), 1);
    EXPECT_NEAR(tanks[0].volume, 32, 1e-4);
    const std::vector<real> origins = stored(Record::body_origins, {1});
    EXPECT_NEAR(origins[7], 17.18873, 1e-4) << "heading of a body far from the origin";
}

// Each case spoils one thing of a sound tank. Its level must lie between the bottom at -4 and the
// roof at -1, and the shell must be closed below the liquid. With aft at 0 the wall there may be
// left out only if the tank is mirrored; a wall in that plane is then wrong in turn.
TEST(ModelPanels, TellWhatIsWrongWithATank) {
    const struct {
        std::vector<real> input;
        const char* text;
        double side = -1;
        int walls = 6;
        double aft = 2;
        real split_loads = 0;
        bool turned = false;  ///< by 90 degrees, so that x = 0 becomes y = 0
    } cases[] = {
        {{2, 2, 0, 2, 800, 0, 4, 1, -2, 0, 0}, "HYDTDENS IS SHORTER THAN ITS NUMBER OF TANKS TELLS."},
        {{2, 1, 0, 3, 800, 0, 4, 1, -2, 0, 0}, "NO PANEL ELEMENT IS FOUND FOR TANK NO.     1"},
        {{2, 1, 0, 2, 800, 0, 4, 1, -6, 0, 0}, "NO PANEL ELEMENT IS FOUND FOR TANK NO.     1"},
        {{2, 1, 0, 2, 0, 0, 4, 1, -2, 0, 0}, "THE LIQUID OF TANK NO.   1 HAS NO DENSITY."},
        {{2, 1, 0, 2, 800, 0, 4, 1, -2, 0, 0}, "THE PANELS OF TANK NO.     1 FACE AWAY FROM ITS LIQUID.", 1},
        {{2, 1, 0, 2, 800, 0, 4, 1, 0, 0, 0}, "THE LEVEL OF TANK NO.   1 IS ABOVE ITS ROOF."},
        {{2, 1, 0, 2, 800, 0, 4, 1, 0, 0, 0}, "TANK NO.     1 HAS A HOLE", -1, 5},
        {{2, 1, 0, 2, 800, 1, 4, 1, -1, 0, 0}, "TANK NO.     1 HAS A HOLE", -1, 5},
        {{2, 1, 0, 2, 800, 0, 4, 1, -2, 0, 0}, "TANK NO.     1 HAS A HOLE", -1, 4, 0},
        {{2, 1, 0, 2, 800, 0, 4, 1, -2, 0, 0}, "TANK NO.     1 HAS A HOLE", -1, 4, 0, 0, true},
        {{2, 1, 0, 2, 800, 0, 4, 1, -2, 1, 0}, "A WALL OF TANK NO.     1 LIES IN THE PLANE OF SYMMETRY", -1, 7, 0},
        {{2, 1, 0, 2, 800, 0, 4, 1, -2, 1, 0}, "TANK NO.   1 NEEDS THE SAME PLANES.", -1, 6, 2, 3},
    };
    for (const auto& c : cases) {
        BoxModel box(1);
        add_tank(c.side, c.walls, c.aft);
        card(Card::HYDTDENS, c.input);
        rewrite(Card::korvaA1, 6, c.split_loads > 0 ? 9 : 0);
        if (c.turned) card(Card::HYDMODID, {1, 1, 1, 0, 0, 0, 0, 1, 0, 0, -1, 0, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1});
        card(Card::HYDLIF, {0, 0, c.split_loads, 0, 1, 0, 0, 0, -1, 0, 1, 1});
        box.read();
        EXPECT_GT(box.found.model_errors, 0);
        EXPECT_NE(box.run.printed().find(c.text), std::string::npos) << c.text;
        // An error of the tank must be told by itself, without this further message.
        EXPECT_EQ(box.run.printed().find("LOADS MAY NOT BE GENERATED"), std::string::npos);
    }
}

// These leave the run without errors. A half tank that begins at x = 0 needs no wall there, but
// one that begins at 0.2 leaves a gap between the mirrored halves.
TEST(ModelPanels, WarnOfATankThatMayBeWrong) {
    const struct {
        real filling, level, half;
        int walls;
        double aft;
        const char* text;  ///< empty: the tank is sound
    } cases[] = {
        {0, -1, 0, 6, 2, "SHELLS OF TANK NO.   1 LIE IN THE LEVEL OF ITS LIQUID."},
        {0, -2, 1, 4, 0, ""},
        {0, -2, 1, 4, 0.2, "A PANEL OF TANK NO.   1 SEEMS TO BE MISSING, TURNED, GIVEN TWICE OR BENT."},
    };
    for (const auto& c : cases) {
        BoxModel box(1);
        add_tank(-1, c.walls, c.aft);
        card(Card::HYDTDENS, {2, 1, 0, 2, 800, c.filling, 4, 1, c.level, c.half, 0});
        box.read();
        EXPECT_EQ(box.found.errors(), 0) << box.run.printed();
        EXPECT_EQ(box.found.warnings, *c.text ? 1 : 0);
        // An empty text is found at position 0, so the sound tank passes here and is judged by its
        // count of warnings.
        EXPECT_NE(box.run.printed().find(c.text), std::string::npos) << c.text;
    }
}

}  // namespace
}  // namespace korva
