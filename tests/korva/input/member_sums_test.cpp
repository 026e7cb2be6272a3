// Mass and restoring of Morison elements, and the stiffness of tension legs from a matrix file.
#include "korva/input/mass_input.h"
#include "korva/input/restoring_input.h"
#include "korva/morison/members.h"
#include "member_model.h"

namespace korva {
namespace {

constexpr real pi = 3.1415927f;

// Each part counts as a point of 20 kg at its middle, at z = -2.5 and -7.5 m. About x they give 20
// * (6.25 + 56.25) = 1250, without the moment that a part has about its own middle; an even rod of
// 40 kg would give 40 * 100 / 3 = 1333.
TEST(MemberSums, WeighEachPartInItsMiddle) {
    MemberModel m;
    const int at = m.node({{1, 2, 3}});
    m.beam({{0, 0, -10}}, {{0, 0, 0}}, 1);
    m.add_property(MemberType::volume, 8, {{property::diameter, 1}, {property::mass, 10}});
    // The -1 does not enter the sums as a mass: the 40 kg expected below come from the beam
    // itself.
    m.add_property(MemberType::dry, 1,
                   {{property::equal_parts, 1}, {property::parts, 2}, {property::diameter, 1}, {property::mass, -1}});
    m.generate(MemberType::volume, 1, at, 0, 8);
    m.read_cards();
    set(Option::mass_on_members);
    ASSERT_TRUE(MORDAT(m.found).done());
    MassProperties mass;
    ASSERT_TRUE(MASMOR(mass).done());
    const Mat6& M = mass.matrix;
    EXPECT_FLOAT_EQ(M(0, 0), 50);
    EXPECT_FLOAT_EQ(M(0, 4), 30 - 200);  // the beam weighs 40 kg, 5 m down
    // The coupling of sway and roll is minus the sum of mass times z, so it mirrors the term above
    // with the other sign.
    EXPECT_FLOAT_EQ(M(1, 3), -30 + 200);
    EXPECT_FLOAT_EQ(M(2, 3), 20);
    EXPECT_FLOAT_EQ(M(3, 3), 130 + 20 * (2.5f * 2.5f + 7.5f * 7.5f));
    EXPECT_FLOAT_EQ(M(4, 3), -20);
    // The sums of mass times place over 50 kg: 10 / 50, 20 / 50 and (30 - 200) / 50.
    EXPECT_NEAR(norm(mass.centre - Vec3{{0.2f, 0.4f, -3.4f}}), 0, 1e-6);
}

TEST(MemberSums, RestoreByWaterAndLines) {
    MemberModel m;
    m.beam({{3, 0, -10}}, {{3, 0, 0}}, 2);
    const int foot = m.node({{0, 4, -10}});
    m.add_property(MemberType::tube, 2, {{property::diameter, 2}});
    m.add_property(MemberType::tension_leg, 9,
                   {{property::length, 90}, {property::leg_pretension, 900}, {property::leg_stiffness, 5000}});
    m.generate(MemberType::tension_leg, 1, foot, 0, 9);
    m.add_property(MemberType::volume, 3, {{property::buoyancy_diameter, 3}});
    m.generate(MemberType::volume, 2, foot, 0, 3);
    m.read();
    HydrostaticData data;
    ASSERT_TRUE(RESMOR(true, data).done()) << m.run.printed();
    // The tube has a section of pi over 10 m, and the ball of 3 m holds pi / 6 * 27 = 4.5 pi.
    // Their middles at -5 and -10 m give the moment below.
    EXPECT_NEAR(data.volume, 10 * pi + 4.5 * pi, 1e-4);
    EXPECT_NEAR(data.volume_moment[2], -50 * pi - 45 * pi, 1e-3);
    // Area, first moments and second moments of the tube's section at x = 3: pi, 3 pi and 9 pi.
    // The section's moment about its own middle, pi / 4, is not in the last one.
    const real waterplane[] = {pi, 3 * pi, 0, 9 * pi, 0, 0};
    for (int i = 0; i < 6; ++i) EXPECT_NEAR(data.waterplane[i], waterplane[i], 1e-4) << i;
    EXPECT_NEAR(data.pretension[2], -900, 1e-3);
    // The leg pulls down with 900 at y = 4, which makes a roll moment of 4 * -900.
    EXPECT_NEAR(data.pretension[3], -3600, 1e-2);
    // Sideways a leg resists by its pull over its length, 900 / 90; only upwards does its own
    // stiffness of 5000 count.
    EXPECT_NEAR(data.line_restoring(0, 0), 10, 1e-4);
    EXPECT_NEAR(data.line_restoring(2, 2), 5000, 1e-2);
}

/// A ball and two tension legs at (0, 0, -10). The stiffness of each leg along x is 100 and 300 at 0.5 and 1 rad/s.
struct LegModel : MemberModel {
    std::string matrices;

    explicit LegModel(double node_on_file) {
        const int foot = node({{0, 0, -10}});
        add_property(MemberType::tension_leg, 9,
                     {{property::length, 90}, {property::leg_pretension, 900}, {property::leg_mode, 1}});
        generate(MemberType::tension_leg, 1, foot, 0, 9);
        generate(MemberType::tension_leg, 2, foot, 0, 9);
        add_property(MemberType::volume, 8, {{property::diameter, 1}, {property::drag, {{1, 1, 1}}}});
        generate(MemberType::volume, 3, foot, 0, 8);
        matrices = cards("DATE", {1, 0, 1, 72}) + "a date\n" + cards("TEXT", {1, 0, 1, 72}) + "a text\n" +
                   cards("GELMNT1", {1, 1, 70, 0, node_on_file, node_on_file, 0, 0}) +
                   cards("GELREF1", {1, 4, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0});
        // A frequency is linked to its matrix by number i, and the matrix to its stiffness by 10 +
        // i. Both numbers must agree between the cards, or a stiffness belongs to no frequency.
        for (int i = 1; i <= 2; ++i) {
            const double stiffness = i == 1 ? 100 : 300;
            matrices += cards("AMDFREQ", {4, double(i), 0.5 * i, 0});
            matrices += cards("AMATRIX", {11, 4, double(i), 1, 2, 2, 0, 0, 0, 10. + i, 10. + i});
            matrices +=
                cards("AMDSTIFF", {14, 10. + i, node_on_file, node_on_file, 3, stiffness, 0, 0, 0, 7, 0, 0, 0, 9});
        }
        write_file("M5.KIF", matrices + cards("IEND", {0}));
    }
};

TEST(MatrixFile, GivesLegsTheirStiffnessAtEachWave) {
    LegModel m(1);
    rewrite(Card::HYDWAVE, 3, 8.3775804f);  // 0.75 rad/s
    m.read();
    // The record holds the sum over both legs, which are alike, so half of it is one leg's.
    const Mat6 K = 0.5f * stored<Mat6>(Record::restoring_given, {1, 1});  // a leg's
    // Halfway between 0.5 and 1 rad/s the stiffness is halfway between 100 and 300. At 10 m below
    // the origin it gives -10 * 200 in pitch by surge, and 100 * 200 in pitch.
    EXPECT_NEAR(K(0, 0), 200, 1e-3);
    EXPECT_NEAR(K(4, 0), -2000, 1e-2);
    EXPECT_NEAR(K(4, 4), 20000 + 9000, 1e-1) << "a pull of 900 acts 10 m below the origin";
    EXPECT_NEAR(K(1, 1), 7, 1e-5);
    EXPECT_NEAR(K(2, 2), 9, 1e-5);
    EXPECT_EQ(stored(Record::leg_matrices, {1, 1, 1}), std::vector<real>(K.a.begin(), K.a.end()));
    EXPECT_EQ(INTCOM(Integer::restoring_given_by_wave), 1);
    std::vector<MemberPart> parts;
    ASSERT_TRUE(all_parts("", parts).done());
    EXPECT_TRUE(parts[0].matrices_on_file);
}

TEST(MatrixFile, MustNameNodesOfLegs) {
    // The legs stand at node 1, so matrices for node 2 fit no leg and MORDAT must stop.
    LegModel m(2);
    m.read_cards();
    EXPECT_EQ(MORDAT(m.found).code, -1);
    EXPECT_NE(m.run.printed().find("on file is not defined as a TLP element"), std::string::npos);
}

}  // namespace
}  // namespace korva
