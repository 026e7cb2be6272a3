// The panel file of a hull, told as a quarter of it.
#include "control_cards.h"
#include "korva/input/steps.h"
#include "support/box_models.h"
#include "support/run_store.h"

namespace korva {
namespace {

TEST(PanelFile, MayNotHaveBothSidesOfAPlaneOfSymmetry) {
    constexpr bool one_side = true, both_sides = false;
    const struct {
        BoxModel panels;
        double aside;
        int warnings;
    } cases[] = {
        {{one_side, one_side}, -0.05, 0},  // its edge misses the plane
        {{one_side, both_sides}, 0, 1},    // the fore half
        {{both_sides, one_side}, 0, 1},    // the port half
        {{both_sides, both_sides}, 0, 1},  // the whole hull
        {{one_side, both_sides}, 15, 0},   // fore half of a catamaran's port hull
    };
    for (const auto& c : cases) {
        RunStore run;
        Findings found;
        std::vector<BoxPanel> panels = box_panels(c.panels);
        for (BoxPanel& panel : panels)
            for (auto& vertex : panel) vertex[1] += c.aside;
        write_panels({one_side, one_side}, panels);
        box_cards();
        ASSERT_FALSE(EXECHK(found).failed()) << run.printed();
        ASSERT_TRUE(TRFDAT(found).done());
        ASSERT_TRUE(INILOG().done());
        ASSERT_TRUE(PANINF(found).done()) << run.printed();
        EXPECT_EQ(found.warnings, c.warnings) << run.printed();
        EXPECT_EQ(run.printed().find("PANELS ON BOTH SIDES OF A PLANE OF SYMMETRY.") != std::string::npos,
                  c.warnings > 0);

        ASSERT_TRUE(ININTC(Integer::bodies, 2).done());
        EXPECT_TRUE(PANINF(found).failed()) << "both would have the same hull";
        EXPECT_NE(run.printed().find("restricted to read GDF files for single"), std::string::npos);
    }
}

}  // namespace
}  // namespace korva
