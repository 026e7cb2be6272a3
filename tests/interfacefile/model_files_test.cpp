/*
 * Writes small interface files, has them read into model_database and checks the hierarchy, the
 * loads and the selections that result. A hierarchy is told either by GELMNT2 cards in the file of
 * each parent or by HIERARCH cards in the file at the top. SetUp calls GEOKIZ and SRES73 before
 * each test, and the tests build on that state.
 */
#include "interfacefile/model_files.h"

#include "datamanager/layer_fixture.h"
#include "datamanager/results/results.h"
#include "interfacefile/model.h"
#include "interfacefile/start.h"
#include "model_cards.h"

namespace interfacefile {
namespace {

using List = std::vector<int>;

const std::string end = cards("IEND", {0});

/// A part that stands `x` further along than its parent.
std::string part(double number, double type, double x) {
    // The nine numbers before the shift are a unit matrix, so the part isn't turned. The shift is
    // stored with its sign reversed, which is why the placements below come out negative.
    return cards("GELMNT2", {number, 0, type, 0, 1, 0, 0, 0, 1, 0, 0, 0, 1, -x, 0, 0});
}

class ModelFiles : public datamanager::LayerTest {
protected:
    void SetUp() override {
        LayerTest::SetUp();
        ASSERT_EQ(GEOKIZ("", -1, 7).code, 0);
        ASSERT_FALSE(datamanager::SRES73(7, 7).failed());
    }
    // Expects success, so a test of a failing list must call KIFGLS itself.
    static List list(int top, Levels levels) {
        List all;
        EXPECT_EQ(KIFGLS(model_database.hierarchy, top, levels, all).code, 0);
        return all;
    }
};

TEST_F(ModelFiles, TellTheHierarchy) {
    write_file("T1.FEM", cards("IDENT", {3, 1, 3}) + part(1, 5, 1) + part(2, 6, 2) + part(3, 0, 0) + end);
    write_file("T5.FEM", cards("IDENT", {2, 5, 3}) + part(1, 7, 10) + part(2, 7, 20) + end);
    write_file("T6.FEM", cards("IDENT", {1, 6, 3}) + end);
    write_file("T7.FEM", cards("IDENT", {1, 7, 3}) + end);
    ASSERT_EQ(KIFHIR({}, 1).code, 0) << printed();

    Hierarchy& hierarchy = model_database.hierarchy;
    // The third part has type 0 and stays 0 in the list. The parts of 2 get the numbers 5 and 6,
    // so 4 doesn't occur.
    EXPECT_EQ(hierarchy.all.at(1).parts, (List{2, 3, 0}));
    EXPECT_EQ(hierarchy.all.at(2).parts, (List{5, 6}));
    // A parent comes before its parts, and these before its next neighbour. `first` keeps those
    // without parts, `higher` those that have some.
    EXPECT_EQ(list(1, Levels::all), (List{1, 2, 5, 6, 3}));
    EXPECT_EQ(list(1, Levels::first), (List{5, 6, 3}));
    EXPECT_EQ(list(1, Levels::higher), (List{1, 2}));
    EXPECT_EQ(list(3, Levels::first), List{3});
    EXPECT_EQ(KIFIND(hierarchy, 6), 2);

    Placement placement;
    EXPECT_EQ(KIFTRA(hierarchy, 6, 1, placement).code, 0);
    // Shifts add up along the way to the top: 20 for the second part of T5 and 1 for T5 itself.
    // Seen from 2, only the 20 remains.
    EXPECT_EQ(placement.shift[0], -21);
    EXPECT_EQ(KIFTRA(hierarchy, 6, 2, placement).code, 0);
    EXPECT_EQ(placement.shift[0], -20);
    // 3 exists but doesn't stand above 6, which gives -2; the unknown 9 gives -1.
    EXPECT_EQ(KIFTRA(hierarchy, 6, 3, placement).code, -2);
    EXPECT_EQ(KIFTRA(hierarchy, 9, 1, placement).code, -1);

    // Now 2 holds 5 and 5 holds 2. The walk has to stop with an error that names 2 rather than go
    // round for ever.
    hierarchy.all.at(5).parts = {2};  // a chain that closes
    List all;
    EXPECT_EQ(KIFGLS(hierarchy, 1, Levels::all, all).code, -1);
    EXPECT_EQ(GESLST(hierarchy, 1, all).code, -1);
    EXPECT_NE(printed().find("ERROR RETURN FROM KIFGLS, IHA =       2"), std::string::npos);
}

TEST_F(ModelFiles, BringLoads) {
    write_file("T1.FEM", cards("IDENT", {1, 1, 3}) + node_cards(1, 0, 0, 0) + end);
    // Load case 4 on node 1. The case number appears below as the last load case, though there is
    // just one load.
    write_file("L1.FEM", cards("BNLOAD", {4, 1, 0, 0, 1, 6, 100, 0, 0, 0, 0, 0}) + end);
    ASSERT_EQ(KIFHIR({.directory = "", .with_loads = true}, 1).code, 0);
    ASSERT_EQ(GEOSET("", 7, 7).code, 0);
    EXPECT_EQ(GEOSEL(1).nodes, 1);
    EXPECT_EQ(GEOSEL(1).last_load_case, 4);
    // L2.FEM was not written: a status and a message, but the run goes on.
    EXPECT_EQ(KIFLFL("", 2, 1).code, 1);
    EXPECT_NE(printed().find("Cannot read L2.FEM"), std::string::npos);
}

TEST_F(ModelFiles, OfResultsAreOneForEachOccurrence) {
    const struct {
        int ref, type, status;
        const char* name;
    } cases[] = {{3, 12, 0, "R12H3"}, {1, 12, 0, "R12"}, {0, 12, -2, ""}, {3, 0, -3, ""}};
    for (const auto& c : cases) {
        std::string name;
        EXPECT_EQ(KIFRNM(c.ref, c.type, name).code, c.status);
        EXPECT_EQ(name, c.name);
    }
    // The first number of each of these cards counts its numbers, itself included, and must change
    // with them. 2 and 3 are two occurrences of type 2 below 1.
    write_file("R10.KFX", cards("IDENT", {2, 10, 3}) + cards("HIERARCH", {10, 1, 10, 1, 2, 1, 1, 2, 2, 3}) +
                              cards("HIERARCH", {8, 2, 2, 1, 1, 2, 1, 0}) +
                              cards("HIERARCH", {8, 3, 2, 2, 1, 2, 1, 0}) +
                              cards("HSUPTRAN", {18, 2, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1}) + end);
    write_file("R2H2.KFX", node_cards(1, 0, 0, 0) + end);
    write_file("R2H3.KFX", node_cards(1, 0, 0, 0) + node_cards(2, 0, 0, 0) + end);
    // The extension stays set after the call, so the earlier one is kept and put back once the
    // files are read.
    const std::string before = KIFEXT("KIF");
    KIFEXT("SET-KIF", ".KFX");
    const ModelSource source{.directory = "", .form = ModelForm::KIF};
    EXPECT_EQ(KIFREH(source, 10).code, 0);
    EXPECT_EQ(KIFKIZ(source, {2, 3}).code, 0);
    KIFEXT("SET-KIF", before);
    for (const int ref : {2, 3}) {
        int nodes = 0;
        datamanager::References highest;
        ASSERT_EQ(datamanager::CSEL73(model_database.hierarchy.all.at(ref).selection).code, 0);
        EXPECT_EQ(datamanager::GNRC73("GNODE", nodes, highest).code, 0);
        // R2H2 has one node and R2H3 two, so the count shows that each occurrence got its own
        // file.
        EXPECT_EQ(nodes, ref - 1);
    }
}

}  // namespace
}  // namespace interfacefile
