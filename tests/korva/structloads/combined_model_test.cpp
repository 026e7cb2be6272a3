/*
 * Checks that one CombinedModel keeps the list {1, 3} first put under "A": looking for 3 gives
 * position 2, looking for 2 fails with position 3, and "B" is refused.
 */
#include "korva/structloads/combined_model.h"

#include <gtest/gtest.h>

namespace korva {
namespace {

TEST(CombinedModel, KeepsOneList) {
    CombinedModel model;
    EXPECT_FALSE(CMBMOD(model, ModelList::get, "A", {3}));
    EXPECT_TRUE(CMBMOD(model, ModelList::put, "A", {1, 3}));
    EXPECT_FALSE(CMBMOD(model, ModelList::put, "B", {2}));
    EXPECT_TRUE(CMBMOD(model, ModelList::get, "A", {3}));
    EXPECT_EQ(model.position, 2);
    EXPECT_FALSE(CMBMOD(model, ModelList::get, "A", {2}));
    EXPECT_EQ(model.position, 3);
    EXPECT_FALSE(CMBMOD(model, ModelList::get, "B", {3}));
}

}  // namespace
}  // namespace korva
