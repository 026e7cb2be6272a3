// Panels tied to parts of Morison elements.
#include "korva/input/members/coupling_input.h"

#include "korva/input/echo/echo.h"
#include "member_model.h"

namespace korva {
namespace {

/// A vertical pipe on each side of y = 0 and one in it, beside panels 1 to 6: elements 11 to 15 of superelement 3, the
/// last of which was cut in two.
struct DualModel : MemberModel {
    DualModel() {
        for (const real y : {3, -3, 0}) beam({{5, y, -20}}, {{5, y, 0}}, 1);
        add_property(MemberType::tube, 1, {{property::equal_parts, 1}, {property::parts, 2}, {property::diameter, 1}});
    }

    void couple(std::vector<std::vector<real>> cards) {
        read();
        int key = 0;
        for (const real element : {11, 12, 13, 14, 15, 15})
            put_record(Record::panel_elements, {++key}, {0, 3, 1, element, 4});
        ASSERT_TRUE(ININTC(Integer::panels, key).done());
        ASSERT_TRUE(ININTC(Integer::couplings, int(cards.size())).done());
        key = 0;
        for (std::vector<real> card : cards) {
            card.insert(card.begin() + 2, {3, 1, 0, 0, 0, 0, 0, 0, 0});
            card.resize(22);
            put_record(Record::coupling_cards, {++key}, card);
        }
        set(Option::panels_by_superelement);
        set(Option::symmetric_y);
        ASSERT_TRUE(DUADAT(found).done()) << run.printed();
    }

    /// Coupling and image flags of a part.
    std::vector<real> tie(int element, int number) {
        const std::vector<real> words = stored(Record::member_parts, {element, number});
        return {words.begin() + part::coupling, words.begin() + part::images + 4};
    }
};

TEST(Coupling, TiesMirrorImages) {
    DualModel m;
    m.couple({{501, 1, 11, 12}, {503, 2, 13}, {501, 1, 14}, {503, 1, 15}});
    EXPECT_EQ(m.found.errors(), 0) << m.run.printed();
    EXPECT_EQ(INTCOM(Integer::couplings), 3);
    std::vector<real> expected{3, 0, 0, 1, 2, 4};
    expected.resize(coupling::words);
    EXPECT_EQ(stored(Record::coupling, {1}), expected);
    const std::vector<real> cut = stored(Record::coupling, {3});
    EXPECT_EQ(std::vector<real>(cut.begin(), cut.begin() + 5), (std::vector<real>{2, 0, 0, 5, 6}));

    EXPECT_EQ(m.tie(1, 1), (std::vector<real>{1, 1, 0, 0, 0}));
    EXPECT_EQ(m.tie(2, 1), (std::vector<real>{1, 0, 0, 0, 1}));
    EXPECT_EQ(m.tie(3, 2), (std::vector<real>{2, 1, 0, 0, 1}));  // its own image
    EXPECT_EQ(m.tie(1, 2), (std::vector<real>{0, 0, 0, 0, 0}));

    set(Option::dual_model);
    set(Option::print_models);
    ASSERT_TRUE(print_coupling(m.found).done());
    const std::string printed = m.run.printed();
    for (const char* line :
         {"    501   1      3   1  1          11    12    14\n", "    502   1      3   1  2          11",
          "    503   1      3   1  1 2        15    15\n          2      3   1  1 2        13\n"})
        EXPECT_NE(printed.find(line), printed.npos) << line << printed.substr(printed.size() - 800);
}

// Ends of a brace that begins at the foot of a pipe stay.
TEST(Coupling, LeavesEndsOfItsPipesToPanels) {
    DualModel m;
    const int foot = 1, foot_of_image = 3, top = 6, far = m.node({{25, 3, -10}});
    m.element(15, {foot, far}, 2);
    m.add_property(MemberType::tube, 2, {{property::equal_parts, 1}, {property::parts, 1}, {property::diameter, 1}});
    const struct {
        int node;
        Vec3 towards;
        bool left_out;
    } ends[] = {{foot, {{5, 3, 0}}, true},
                {foot_of_image, {{5, -3, 0}}, true},
                {foot, {{25, 3, -10}}, false},
                {far, {{5, 3, -20}}, false},
                {top, {{5, 0, 5}}, true}};  // panel 15 is tied to it
    int number = 0;
    for (const auto& end : ends) {
        const int property = 10 + ++number;
        m.add_property(MemberType::pressure_area, property, {{property::guide, end.towards}, {property::diameter, 1}});
        m.generate(MemberType::pressure_area, number, end.node, 0, property);
    }
    m.couple({{501, 1, 11, 12}, {503, 1, 13}, {503, 2, 14}, {5, 1, 15}});
    EXPECT_EQ(m.found.errors(), 0) << m.run.printed();
    EXPECT_EQ(m.run.printed().find("*** ERROR"), std::string::npos) << m.run.printed();
    for (int i = 0; i < 5; ++i)
        EXPECT_EQ(stored(Record::member_parts, {5 + i, 1})[part::left_out], ends[i].left_out ? -1 : 0) << i;
}

TEST(Coupling, ReportsErrors) {
    const std::vector<real> sound{503, 1, 11, 12, 13, 14, 15};
    const struct {
        std::vector<std::vector<real>> cards;
        int errors;
        const char* text;
    } cases[] = {
        {{}, 6, "    0 OF    6 DEFINED BASIC PANELS"},
        {{sound, {503, 2, 11}}, 1, "IS COUPLED    2 TIMES"},
        {{sound, {0, 2, 11}}, 1, "MORISON ELEMENT NUMBER IS MISSING"},
        {{sound, {599, 2, 11}}, 1, "MORISON ELEMENT NO.  599 ON korvaC2 CARD PAIR NO.    2 NOT FOUND."},
        {{sound, {503, 3, 11}}, 1, "SUBELEMENT NUMBER    3 OF MORISON ELEMENT NUMBER  503 DO NOT EXIST."},
        {{sound, {503, 2, 21}}, 1, "PANEL NO.   21 FROM SUPERELEMENT NO    3, OCCURENCE NO.    1"},
        {{sound, {503, 2, 0}}, 1, "NO PANELS ARE DEFINED ON korvaC2 CARD NO.    2"},
    };
    for (const auto& c : cases) {
        DualModel m;
        m.couple(c.cards);
        EXPECT_EQ(m.found.errors(), c.errors) << c.text;
        const std::string printed = m.run.printed();
        EXPECT_NE(printed.find(c.text), printed.npos) << c.text << printed.substr(printed.size() - 1000);
    }
}

TEST(Coupling, MissesAnImage) {
    DualModel m;
    m.beam({{9, 3, -20}}, {{9, 3, 0}}, 1);
    m.couple({{504, 1, 11, 12, 13, 14, 15}});
    EXPECT_EQ(m.found.errors(), 1);
    EXPECT_NE(m.run.printed().find(
                  "XZ-PLANE REFLECTION OF CG OF SUBELEMENT NO.  1 OF MORISON ELEMENT NUMBER   504 IS NOT FOUND."),
              std::string::npos);
}

}  // namespace
}  // namespace korva
