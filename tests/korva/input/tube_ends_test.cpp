// Which tubes lack the water's force along them.
#include <functional>

#include "member_model.h"

namespace korva {
namespace {

/// Each end stands at a node of its own, as where superelements meet.
struct Tubes : MemberModel {
    // Numbers the cards of end; each case builds a new Tubes and so starts from 0 again.
    int cards = 0;

    Tubes() {
        for (int size = 1; size <= 6; ++size)
            add_property(MemberType::tube, size,
                         {{property::equal_parts, 1}, {property::parts, 5}, {property::diameter, -1}});
    }
    // Puts a pressure area on a node of its own at `at`, facing `towards`. The first call takes
    // number 11 and the next 12, so two ends at one place keep separate properties and never meet
    // the tubes' numbers 1 to 6.
    void end(const Vec3& at, const Vec3& towards, real diameter) {
        const int number = 10 + ++cards;
        add_property(MemberType::pressure_area, number, {{property::guide, towards}, {property::diameter, diameter}});
        generate(MemberType::pressure_area, number, node(at), 0, number);
    }
};

// Nodes count from 101 in the order of building: the spar takes 101 and 102, its end 103, and the
// pontoon starts at 104. A case expects either the node where the force along the tubes is most
// out of balance, or 0 for silence.
TEST(TubeEnds, NeedTheWatersPressure) {
    constexpr Vec3 top{{30, 0, 0}}, step{{30, 0, -5}}, foot{{30, 0, -20}}, wall{{30, 2.5f, -20}}, far{{30, 20, -20}};
    const auto spar = [=](Tubes& m) { m.beam(foot, top, 5); };
    const auto stepped = [=](Tubes& m) {
        m.beam(foot, step, 5);
        m.beam(step, top, 3);
        m.end(foot, top, 5);
    };
    const struct {
        const char* name;
        std::function<void(Tubes&)> build;
        int worst;  ///< number of the node; 0: all is well
    } cases[] = {
        {"no end", spar, 101},
        {"its end", [=](Tubes& m) { spar(m), m.end(foot, top, 5); }, 0},
        {"two ends", [=](Tubes& m) { spar(m), m.end(foot, top, 5), m.end(foot, top, 5); }, 101},
        {"a thin end", [=](Tubes& m) { spar(m), m.end(foot, top, 4); }, 101},
        {"an end that looks away",
         [=](Tubes& m) {
             // The point lies below the foot, so the area faces out of the tube instead of up
             // along it and doesn't count as its end.
             spar(m), m.end(foot, {{30, 0, -99}}, 5);
         },
         101},
        {"a step", [=](Tubes& m) { stepped(m); }, 102},
        {"a step with its ends", [=](Tubes& m) { stepped(m), m.end(step, foot, 5), m.end(step, top, 3); }, 0},
        {"dry from 5 m down on", [=](Tubes& m) { m.beam(foot, step, 5), m.end(foot, top, 5); }, 102},
        {"a pontoon", [=](Tubes& m) { spar(m), m.end(foot, top, 5), m.beam(wall, far, 4); }, 104},
        {"a thin brace", [=](Tubes& m) { spar(m), m.end(foot, top, 5), m.beam(wall, far, 1); }, 0},
        {"a thin tube upright",
         [=](Tubes& m) {
             spar(m), m.end(foot, top, 5), m.beam(wall, {{30, 2.5f, 0}}, 1);
         },
         0},
        {"a riser that hangs in deep water",
         [=](Tubes& m) {
             spar(m), m.end(foot, top, 5), m.beam({{30, 0, -90}}, foot, 1);
         },
         0},
        {"on the sea bed",
         [=](Tubes& m) {
             m.beam({{0, 0, -98}}, {{0, 0, 0}}, 5);
         },
         0},
    };
    for (const auto& [name, build, worst] : cases) {
        Tubes m;
        build(m);
        m.read();
        ASSERT_TRUE(MASDAT(m.found).done());
        ASSERT_TRUE(RESTDT().done());
        ASSERT_TRUE(warn_of_open_tubes(m.found).done());
        EXPECT_EQ(m.found.warnings, worst > 0) << name;
        // For 0 this text would name node 0; there the check on warnings is the one that proves
        // silence.
        const std::string told = "MOST AT NODE   " + std::to_string(worst) + ".";
        EXPECT_EQ(m.run.printed().find(told) != std::string::npos, worst > 0) << name << m.run.printed();
    }
}

}  // namespace
}  // namespace korva
