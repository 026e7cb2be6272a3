// Elements whose mass can't be told: each is reported and counted, adds nothing, and leaves the rest right.
#include "weighed_model.h"

namespace korva {
namespace {

class RefusedElements : public WeighedModel {};

// Half a unit cube: 0.5 m3 of steel weigh 3925 kg.
const std::vector<Vec3> wedge = {{{1, 0, 0}}, {{0, 1, 0}}, {{0, 0, 0}}, {{1, 0, 1}}, {{0, 1, 1}}, {{0, 0, 1}}};

// The corners go round from the origin, so neighbours in the list share a side.
std::vector<Vec3> rectangle(real x, real y) { return {{}, {{x, 0, 0}}, {{x, y, 0}}, {{0, y, 0}}}; }

TEST_F(RefusedElements, AreCountedAndTold) {
    // Cards that the cases pick from. A guiding vector of along is parallel to the bars and can't
    // fix their axes, while up can. The layer in one_layer refers to material 9, which steel
    // doesn't define. Its thickness, 7, has to be added by the case.
    const std::string steel = cards("MISOSEL", {1, 2.1e11, .3, 7850}), type2 = cards("GELINT", {6, 2, 3, 3, 3}),
                      section = cards("GBEAMG", {7, 0, .2, 0, 1, 1}) + cards("GBEAMG", {8, 0, .2, 0, 1, 1}),
                      along = cards("GUNIVEC", {3, 1, 0, 0}), up = cards("GUNIVEC", {3, 0, 0, 1}),
                      thickness = cards("GELTH", {7, .1}),
                      one_layer = cards("GSLAYER", {20, 1, 31}) + cards("GSLPLATE", {31, 9, 0, 0, 7});
    // The eight nodes all lie at the origin, which leaves an element without volume.
    const std::vector<Vec3> eight(8), bar = {{{0, 0, 0}}, {{1, 0, 0}}}, bar3 = {{{0, 0, 0}}, {{1, 0, 0}}, {{2, 0, 0}}};
    std::vector<Vec3> turned = wedge;
    // Swapping two corners of one end reverses its sense of rotation against the other end.
    std::swap(turned[0], turned[1]);
    // In in_line the first three corners are on one line, though the fourth is not. The third
    // corner of dart lies inside the line between its neighbours, at 0.5 + 0.5 < 2, so the shape
    // is concave.
    const std::vector<Vec3> in_line = {{{0, 0, 0}}, {{1, 0, 0}}, {{2, 0, 0}}, {{0, 1, 0}}}, strip = rectangle(30, 1),
                            dart = {{{0, 0, 0}}, {{2, 0, 0}}, {{.5f, .5f, 0}}, {{0, 2, 0}}};
    std::vector<Vec3> off_middle = with_mid_nodes(rectangle(2, 2));
    // The node belongs at x = 1 on a side from 0 to 2. At 0.2 the slope of the quadratic side at
    // its start is (4 x 0.2 - 2) / 2 = -0.6, so the element folds back on itself.
    off_middle[1][0] = 0.2f;
    // Each case is an element, the cards it needs beside steel, and the lines that must be
    // printed. They run from bars through solids to flat and curved shells. Some fail for missing
    // data, others for their shape: the four-node shell with a corner at (40, 1) has diagonals of
    // 40.01 and 1.41, a ratio of 28 where 25 is allowed. Where two lines are given, the reason and
    // the routine that passed it on are both expected.
    const struct {
        TestElement element;
        std::string records;
        std::vector<const char*> lines;
    } cases[] = {
        {{10, bar}, "", {"TRUSS-2NODES elements is not implemented."}},
        {{.type = 10, .nodes = bar, .material = 0},
         "",
         {"Cannot find material density.", "Ignoring globas mass contribution for TRUSS-2NODES"}},

        {{.type = 15, .nodes = bar, .axes = 3}, up, {"No geometry data are available."}},
        {{.type = 15, .nodes = bar, .section = 7}, section, {"GUNIVEC card is missing on interface file."}},
        {{.type = 15, .nodes = bar, .section = 9, .axes = 3},
         section + up,
         {"Cannot find the GBEAMG card with section number 9 for element"}},
        {{.type = 23, .nodes = bar3, .axes = 3}, up, {"No geometry data are available."}},
        {{.type = 23, .nodes = bar3, .section = 7}, section, {"No reference to GUNIVEC exists."}},
        {{.type = 23, .nodes = bar3, .section = 7, .axes = 3},
         section + along,
         {"CHECK GUIDING POINT FOR LOCAL COORDINATE SYSTEM OF ELEMENT"}},
        {{.type = 23, .nodes = {{}, {{1, 0, 0}}, {}}, .section = 7, .axes = 3},
         section + up,
         {"NON-POSITIVE DETERMINANT IN ELEMENT NUMBER 2", "*** ERROR RETURN FROM BTSS35 ERROR FLAG = -2"}},

        {{.type = 21, .nodes = eight, .integration = 6},
         cards("GELINT", {6, 1, 4, 0, 0}),
         {"*** ERROR RETURN FROM LHEX35 ERROR FLAG = -1"}},
        {{32, turned}, "", {"*** ERROR RETURN FROM TPJA30", "*** ERROR RETURN FROM TPRI35 ERROR FLAG = -2"}},
        {{.type = 32, .nodes = wedge, .integration = 6},
         cards("GELINT", {6, 1, 6, 2, 0}),
         {"*** ERROR RETURN FROM TPRI35 ERROR FLAG = -3"}},
        {{.type = 30, .nodes = std::vector<Vec3>(15), .integration = 6},
         type2,
         {"Illegal integration type specified on GELINT", "and must be 1."}},
        {{20, std::vector<Vec3>(20)},
         "",
         {"*** ERROR RETURN FROM JACI31 *** - THE DETERMINANT IS NUMERICALLY ZERO",
          "*** ERROR RETURN FROM IHEX35 ***"}},
        {{33, std::vector<Vec3>(4)}, "", {"*** ERROR RETURN FROM TETR35 ERROR FLAG = -1"}},

        {{.type = 24, .nodes = in_line, .section = 7},
         thickness,
         {"Coinciding nodes or three nodes on a straight line", "ERROR RETURN FROM COPL80 *** ERROR FLAG = -2",
          "Cannot perform transformation to local coordinate system."}},
        {{.type = 25, .nodes = {{}, {}, {{1, 0, 0}}}, .section = 7},
         thickness,
         {"Local X-axis cannot be defined Coinciding nodes"}},
        {{59, {{}, {{1, 0, 0}}, {{0, 1, 0}}}}, "", {"Cannot find the element thickness."}},
        {{.type = 24, .nodes = {{}, {{1, 0, 0}}, {{40, 1, 0}}, {{0, 1, 0}}}, .section = 7},
         thickness,
         {"THE LONGEST DIAGONAL > 25 TIMES THE SHORTEST ONE",
          "Cannot compute transformation matrix for membrane part"}},
        {{.type = 24, .nodes = dart, .section = 7},
         thickness,
         {"DETJ =< 0 AT A NODE", "*** ERROR RETURN FROM LQUA31 *** ERROR FLAG = -2"}},
        {{.type = 60, .nodes = strip, .section = 7},
         thickness,
         {"THE SHAPE OF THE ELEMENT IS UNACCEPTABLE", "ERROR RETURN FROM DFQA31"}},

        {{.type = 60, .nodes = {{}, {{1, 0, 0}}, {{-3, 1.28f, 0}}, {{-1.25f, .57f, 0}}}, .section = 7},
         thickness,
         {"*** WARNING FROM DFTA31 ***", "QJAC30, THE DETERMINANT IS:", "*** ERROR RETURN FROM FQUS35 ***"}},

        {{.type = 28, .nodes = off_middle, .section = 7},
         thickness,
         {"BAD ELEMENT SHAPE", "ERROR RETURN FROM SCQS35 *** ERROR FLAG = -1"}},
        {{.type = 28, .nodes = with_mid_nodes({{}, {{2, 0, 0}}, {{4, 0, 0}}, {{2, 0, 0}}}), .section = 7},
         thickness,
         {"*** ERROR RETURN FROM RCOS30 *** ERROR FLAG = -1"}},
        {{.type = 28, .nodes = with_mid_nodes(rectangle(2, 2)), .section = 8},
         cards("GELTH", {8, 0}),
         {"ERROR RETURN FROM JACO30 *** ERROR FLAG = -3"}},
        {{.type = 26, .nodes = with_mid_nodes({{}, {{1, 0, 0}}, {{0, 1, 0}}}), .integration = 6, .section = 7},
         thickness + cards("GELINT", {6, 1, 11, 0, 0}),
         {"*** ERROR RETURN FROM SCTS35 *** ERROR FLAG = 2"}},
        {{.type = 35, .nodes = with_mid_nodes(rectangle(2, 2)), .section = 20},
         cards("GSLAYER", {20, 0}),
         {"Cannot find the element thickness."}},
        {{.type = 35, .nodes = with_mid_nodes(rectangle(2, 2)), .section = 20},
         thickness + one_layer,
         {"Cannot find material density."}},
    };
    for (const auto& c : cases) {
        // Without a fresh print, a line from an earlier case could satisfy this one.
        restart_print();
        const TestElement sound{32, wedge};
        // The bad element stands between two sound ones, so the total of 2 x 3925 = 7850 kg shows
        // that neither what came before it nor what comes after is lost.
        EXPECT_NEAR(mass_of({sound, c.element, sound}, steel + c.records, 1)(0, 0), 7850, 0.01);
        for (const char* line : c.lines) expect_printed(line);
        // The bad element is second in the list, and its external number is 500 more.
        expect_printed("element with internal / external number 2 / 502 from");
    }
}

TEST_F(RefusedElements, IncludePointMassesThatAreCutShort) {
    // The card announces six freedoms but brings two values. The point mass is dropped whole, and
    // the wedge keeps its 3925 kg.
    const std::string records = cards("MISOSEL", {1, 2.1e11, .3, 7850}) + cards("BNMASS", {1, 6, 500, 500});
    EXPECT_NEAR(mass_of({{32, wedge}}, records, 1)(0, 0), 3925, 0.01);
    expect_printed("Cannot read point mass data for node with internal number 1");
}

TEST_F(RefusedElements, MayStandTooFarAwayForANumber) {
    // The coordinate 1E30 fits a single precision number, but its square, which the inertia needs,
    // does not. The spring merely supplies the node for the point mass.
    const std::string far_spring = records_of({{18, {{{1e30f, 0, 0}}}}});
    ModelMass whole;
    EXPECT_EQ(GEOMS0(weigh(far_spring + cards("BNMASS", {1, 6, 10, 10, 10, 0, 0, 0})), whole).code, -1);
    // Nothing was refused here: the sum itself is what can't be used.
    EXPECT_EQ(whole.ignored, 0);
    expect_printed("ERROR in global mass matrix. Cannot calculate center of gravity.");
}

TEST_F(RefusedElements, OfAModelOfSpringsLeaveNoCentre) {
    ModelMass whole;
    const std::vector<Vec3> ends = {{{0, 0, 0}}, {{1, 0, 0}}};
    const ModelMasses springs = weigh(records_of({{16, ends}}));
    // Springs are known elements without mass, so none is counted as ignored, yet a zero mass has
    // no centre.
    EXPECT_EQ(GEOMS0(springs, whole).code, -1);
    EXPECT_EQ(whole.ignored, 0);
    expect_printed("ERROR in global mass matrix. Cannot calculate center of gravity.");
    expect_printed("*** ERROR FROM GEOMSC, ERROR FLAG = -1");
    // The same empty matrix is accepted from a cut, since one side may well hold nothing.
    EXPECT_EQ(GEOMSC(springs, {{}, {{1, 0, 0}}}, 1, whole).code, 0);

    restart_print();
    // A model without any elements is not an error either, and must stay silent.
    EXPECT_EQ(GEOMS0(weigh(std::string()), whole).code, 0);
    EXPECT_EQ(printed(), "");
}

}  // namespace
}  // namespace korva
