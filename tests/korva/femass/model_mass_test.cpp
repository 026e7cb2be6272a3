/*
 * Weighs whole models made of superelements and cuts them in two by a plane. The path runs from
 * the interface files through weigh, which gathers the masses, to GEOMS0 for the whole or GEOMSC
 * for one side of a cut. Parts that can't be used are counted in ignored, while the rest is still
 * weighed.
 */
#include "korva/femass/model_mass.h"

#include "support/places.h"
#include "weighed_model.h"

namespace korva {
namespace {

/// T1 is an open box of 500 m2 of steel, 10 mm thick: 39250 kg. It has 750 kg more in its corner (-10, -5, -5). T10 and
/// T11 join two halves of it, T2, with 750 kg in a corner of each: the second is turned or mirrored. T20 is T10, turned
/// and moved.
class Boxes : public WeighedModel {
protected:
    // The tests work on copies under bare names, so those that rewrite T10.FEM leave the given
    // file alone.
    void SetUp() override {
        WeighedModel::SetUp();
        const auto files = std::filesystem::path(rooms + "/interfacefile/files");
        for (const char* name : {"T1.FEM", "T2.FEM", "T10.FEM", "T11.FEM", "T20.FEM"})
            std::filesystem::copy(files / name, name);
    }
};

TEST_F(Boxes, HaveTheirMassAndInertia) {
    // For T1 the corner mass alone moves the centre: 750 x -10 / 40000 = -0.1875, and gives m45 =
    // -750 x 50 = -37500. In T20 the quarter turn swaps the first two moments: m44 = 2457917 +
    // 40750 x 7^2 = 4454667.
    const struct {
        int model;
        real mass;
        Vec3 centre;
        real m44, m55, m66, m45, m46, m56;
    } cases[] = {
        {1, 40000, {{-0.1875f, -0.09375f, -3.528125f}}, 1215000, 2514167, 2514167, -37500, -37500, -18750},
        {10, 40750, {{0, 0, -3.555215f}}, 1252500, 2457917, 2457917, 0, 0, 0},
        {11, 40750, {{0, -0.184049f, -3.555215f}}, 1252500, 2457917, 2457917, 0, 0, -37500},
        {20, 40750, {{100, 7, -3.555215f}}, 4454667, 4.08752500e8f, 4.11954667e8f, -28525000, 14487500, 1014125},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.model);
        ModelMass whole;
        ASSERT_EQ(GEOMS0(weigh(c.model), whole).code, 0);
        EXPECT_EQ(whole.ignored, 0);
        for (int i = 0; i < 3; ++i) {
            EXPECT_NEAR(whole.matrix(i, i), c.mass, 1e-5f * c.mass);
            // The tolerance has a floor, as some coordinates of the centre are 0.
            EXPECT_NEAR(whole.centre[i], c.centre[i], 1e-5f * std::max(std::abs(c.centre[i]), real(1)));
        }
        const real expected[3][3] = {{c.m44, c.m45, c.m46}, {c.m45, c.m55, c.m56}, {c.m46, c.m56, c.m66}};
        for (int j = 0; j < 3; ++j)
            for (int i = 0; i < 3; ++i)
                EXPECT_NEAR(whole.matrix(3 + i, 3 + j), expected[i][j], 1e-5f * std::max(c.m55, c.m66)) << i << j;
    }
}

// A model that tells its hierarchy itself is read without the superelements whose files are not there.
TEST_F(Boxes, TellOfAMissingSuperelement) {
    // The added cards name 2 and 9 as the parts of 10, and there is no file for 9. What remains is
    // one half: 19625 + 750 = 20375 kg.
    write_file(
        "T10.FEM",
        with("T10.FEM", cards("HIERARCH", {10, 1, 10, 1, 2, 1, 1, 2, 2, 3}) +
                            cards("HIERARCH", {8, 2, 2, 1, 1, 2, 1, 0}) + cards("HIERARCH", {8, 3, 9, 1, 1, 2, 1, 0}) +
                            cards("HSUPTRAN", {18, 2, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1})));
    ModelMass whole;
    ASSERT_EQ(GEOMS0(weigh(10), whole).code, 0);
    EXPECT_EQ(whole.ignored, 1);
    EXPECT_NEAR(whole.matrix(0, 0), 20375, 0.01);
}

TEST_F(Boxes, TellOfMassesAboveLevel1) {
    // The 500 kg sit on a node of T10 itself, which is above level 1, so the total stays 40750.
    write_file("T10.FEM", with("T10.FEM", node_cards(1, 0, 0, 0) + cards("BNMASS", {1, 6, 500, 500, 500, 0, 0, 0})));
    ModelMass whole;
    ASSERT_EQ(GEOMS0(weigh(10), whole).code, 0);
    EXPECT_EQ(whole.ignored, 1);
    EXPECT_NEAR(whole.matrix(0, 0), 40750, 0.01);
    expect_printed("Ignoring global mass contribution for 1 elements and point masses of superelements above level 1");
}

/// What lies in a cut counts half on each side.
TEST_F(Boxes, CanBeCut) {
    const ModelMasses masses = weigh(1), turned = weigh(20), mirrored = weigh(11);
    // An end wall of T1 has 50 m2, or 3925 kg. A cut at x = -10 runs through it and through the
    // corner mass, so 1962.5 + 375 = 2337.5 kg count behind. T11 has no corner mass there, which
    // leaves 1962.5. Raising the length to 2E5 must not change the shares.
    const struct {
        const ModelMasses& model;
        real x, length, ahead, behind;
    } cases[] = {
        {masses, 0, 20, 19625, 20375},   {masses, -10, 20, 37662.5f, 2337.5f},
        {masses, 0, 2e5f, 19625, 20375}, {masses, -10, 2e5f, 37662.5f, 2337.5f},
        {masses, -11, 20, 40000, 0},     {turned, 100, 20, 20375, 20375},
        {mirrored, 0, 20, 20375, 20375}, {mirrored, -10, 20, 38787.5f, 1962.5f},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.x);
        ModelMass whole, ahead, behind;
        ASSERT_EQ(GEOMS0(c.model, whole).code, 0);
        ASSERT_EQ(GEOMSC(c.model, {{{c.x, 0, 0}}, {{1, 0, 0}}}, c.length, ahead).code, 0);
        ASSERT_EQ(GEOMSC(c.model, {{{c.x, 0, 0}}, {{-1, 0, 0}}}, c.length, behind).code, 0);
        EXPECT_NEAR(ahead.matrix(0, 0), c.ahead, 0.01);
        EXPECT_NEAR(behind.matrix(0, 0), c.behind, 0.01);
        expect_near(as<real>(ahead.matrix + behind.matrix), as<real>(whole.matrix), real(1e-6 * whole.matrix(5, 5)));
        // A side without mass is no error; its centre stays zero.
        EXPECT_EQ(behind.centre == Vec3{}, c.behind == 0);
    }
    ModelMass whole, uncut;
    ASSERT_EQ(GEOMS0(masses, whole).code, 0);
    // A zero direction means no cut, so the whole model comes back.
    ASSERT_EQ(GEOMSC(masses, {{{5, 0, 0}}, {}}, 20, uncut).code, 0);
    EXPECT_EQ(uncut.matrix, whole.matrix);
}

}  // namespace
}  // namespace korva
