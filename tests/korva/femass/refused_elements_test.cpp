// Elements whose mass can't be told: each is reported and counted, adds nothing, and leaves the rest right.
#include "weighed_model.h"

namespace korva {
namespace {

class RefusedElements : public WeighedModel {};

const std::vector<Vec3> wedge = {{{1, 0, 0}}, {{0, 1, 0}}, {{0, 0, 0}}, {{1, 0, 1}}, {{0, 1, 1}}, {{0, 0, 1}}};

TEST_F(RefusedElements, AreCountedAndTold) {
    const std::string steel = cards("MISOSEL", {1, 2.1e11, .3, 7850}), type2 = cards("GELINT", {6, 2, 3, 3, 3});
    const std::vector<Vec3> eight(8), bar = {{{0, 0, 0}}, {{1, 0, 0}}};
    std::vector<Vec3> turned = wedge;
    std::swap(turned[0], turned[1]);
    const struct {
        TestElement element;
        std::string records;
        std::vector<const char*> lines;
    } cases[] = {
        {{10, bar}, "", {"TRUSS-2NODES", "elements is not implemented."}},
        {{10, bar, 0}, "", {"Cannot find material density.", "Ignoring globas mass contribution for TRUSS-2NODES"}},
        {{21, eight, 1, 6}, cards("GELINT", {6, 1, 4, 0, 0}), {"*** ERROR RETURN FROM LHEX35 ERROR FLAG = -1"}},
        {{32, turned}, "", {"*** ERROR RETURN FROM TPJA30", "*** ERROR RETURN FROM TPRI35 ERROR FLAG = -2"}},
        {{32, wedge, 1, 6}, cards("GELINT", {6, 1, 6, 2, 0}), {"*** ERROR RETURN FROM TPRI35 ERROR FLAG = -3"}},
        {{30, std::vector<Vec3>(15), 1, 6}, type2, {"Illegal integration type specified on GELINT", "and must be 1."}},
        {{20, std::vector<Vec3>(20)},
         "",
         {"*** ERROR RETURN FROM JACI31 *** - THE DETERMINANT IS NUMERICALLY ZERO",
          "*** ERROR RETURN FROM IHEX35 ***"}},
        {{33, std::vector<Vec3>(4)}, "", {"*** ERROR RETURN FROM TETR35 ERROR FLAG = -1"}},
    };
    for (const auto& c : cases) {
        restart_print();
        const TestElement sound{32, wedge};
        EXPECT_NEAR(mass_of({sound, c.element, sound}, steel + c.records, 1)(0, 0), 7850, 0.01);
        for (const char* line : c.lines) expect_printed(line);
        expect_printed("element with internal / external number 2 / 502 from");
        if (HasFailure()) break;
    }
}

TEST_F(RefusedElements, OfAModelOfSpringsLeaveNoCentre) {
    MassProperties whole;
    const std::vector<Vec3> ends = {{{0, 0, 0}}, {{1, 0, 0}}};
    const ModelMasses springs = weigh(records_of({{16, ends}}));
    EXPECT_EQ(GEOMS0(springs, whole).code, -1);
    EXPECT_EQ(whole.ignored, 0);
    expect_printed("ERROR in global mass matrix. Cannot calculate center of gravity.");
    expect_printed("*** ERROR FROM GEOMSC, ERROR FLAG = -1");
    EXPECT_EQ(GEOMSC(springs, {{}, {{1, 0, 0}}}, 1, whole).code, 0);

    restart_print();
    EXPECT_EQ(GEOMS0(weigh(std::string()), whole).code, 0);
    EXPECT_EQ(printed(), "");
}

}  // namespace
}  // namespace korva
