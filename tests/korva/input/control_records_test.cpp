#include "korva/input/control/control_records.h"

#include <gtest/gtest.h>

namespace korva {
namespace {

TEST(ControlRecords, AreFoundByNumberOrByKeys) {
    ACDTAB();
    ASSERT_TRUE(store(Card::korvaA6, {{7, 8, 9, 10}, {}}));
    ASSERT_TRUE(store(Card::korvaA6, {{17, 18, 19, 20}, {}}));
    ASSERT_TRUE(store(Card::HYDMODID, {{4, 1, 11, 5}, {}}));
    ASSERT_TRUE(store(Card::HYDMODID, {{4, 2, 1, 6}, {}}));
    EXPECT_FALSE(store(Card::HYDMODID, {{4, 2, 1, 7}, {}}));

    EXPECT_EQ(control(Card::korvaA6, 2)(1), 17);
    EXPECT_EQ(control(Card::korvaA6, 2)(5), 0);  // past its end
    EXPECT_FALSE(control(Card::korvaA6, 3).given());
    EXPECT_EQ(control(Card::HYDMODID, 2, 1)(4), 6);
    EXPECT_FALSE(control(Card::HYDMODID, 2, 11).given());
    EXPECT_EQ(panel_input(), PanelInput::panel_file);

    rewrite(Card::korvaA6, 6, 3);
    EXPECT_EQ(control(Card::korvaA6).from(4, 4), (std::vector<real>{10, 0, 3, 0}));
    rewrite(Card::HYDLIF, 2, 2);
    EXPECT_EQ(control(Card::HYDLIF).fields, (std::vector<real>{0, 2}));
}

TEST(ControlRecords, GivePhaseAnglesInStepsOrAsAList) {
    const struct {
        std::vector<real> from_field_3, angles;
    } cases[] = {
        {{4, 0, 45}, {0, 45, 90, 135}},
        {{0, 10, 20, 0, 30}, {10, 20}},
        {{0, 10, 0, 20}, {10}},
        {{0, 1, 2, 3, 4, 5, 6, 7, 8, 9}, {1, 2, 3, 4, 5, 6, 7, 8, 9}},
        {{-2, 0, 45}, {}},
    };
    for (const auto& c : cases) {
        ACDTAB();
        EXPECT_TRUE(ACDDIR().empty());
        ControlRecord record{{0, 0}, {}};
        record.fields.insert(record.fields.end(), c.from_field_3.begin(), c.from_field_3.end());
        ASSERT_TRUE(store(Card::korvaD1, record));
        EXPECT_EQ(ACDDIR(), c.angles);
    }
}

}  // namespace
}  // namespace korva
