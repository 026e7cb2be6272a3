/*
 * Looks up record types by name and compares their group, flags, keys and references with
 * written-out values. text() turns a list of fields into one string, so that a single comparison
 * covers their tags, positions, kinds and order.
 */
#include "interfacefile/catalogue.h"

#include <gtest/gtest.h>

#include <string>

namespace interfacefile {
namespace {

// A space follows each field, so the expected strings end in one. A field without a tag begins
// with a space, as in " 0/0 ", and an empty list gives an empty string.
std::string text(const KeyFields& fields) {
    std::string all;
    for (const KeyField& field : fields)
        all += std::string(field.tag) + " " + std::to_string(field.position) + "/" + std::to_string(field.kind) + " ";
    return all;
}

TEST(Catalogue, KnowsEveryType) {
    const auto types = record_types();
    EXPECT_EQ(types.size(), 177u);
    EXPECT_EQ(types.back().name, "IEND");
    const struct {
        std::string_view name, group, flags;
        std::string keys, references;
    } cases[] = {
        {"GNODE", "MODL", "", "NODE 3/1 NODE 2/2 ", ""},
        {"GELREF1", "MODL", "", "ELEM 2/1 ", "MATE 3/2 SECT -1/3 TRAN -1/3 ECCE -1/1 FIXA -1/1 "},
        {"BNLOAD", "LOAD", "C", "LOAD 2/1 NODE 6/1 ", ""},
        {"RVSTRAIN", "RESU", "", "IRES 2/1 ELEM 3/1 ", "IRPA 4/1 CSTN 5/1 "},
        {"TDSCATTE", "WHYD", "AB", "SCAT 2/1  0/0 ", ""},
        {"W1PANEL", "WHYD", "A", "BCON 2/1 WSEC 3/1 ", " 0/0 "},
    };
    for (const auto& c : cases) {
        const RecordType* type = KIFCAT(c.name);
        // Stops the test on a null pointer, which the next lines would follow.
        ASSERT_TRUE(type) << c.name;
        EXPECT_EQ(type->group, c.group);
        EXPECT_EQ(type->flags, c.flags);
        EXPECT_EQ(text(type->keys), c.keys);
        EXPECT_EQ(text(type->references), c.references);
    }
    EXPECT_FALSE(KIFCAT("GELT"));
}

}  // namespace
}  // namespace interfacefile
