#include "korva/subprograms/child_runs.h"

#include <filesystem>
#include <set>

#include "support/run_store.h"

namespace korva {
namespace {

using Names = std::set<std::string>;

Names files() {
    Names names;
    for (const auto& entry : std::filesystem::directory_iterator(".")) names.insert(entry.path().filename());
    names.erase("print");
    return names;
}

TEST(ChildRuns, DeleteTheirWorkFilesButNoOthers) {
    RunStore run;
    for (const char* name :
         {"HOLTA_5S.out", "HOLTA_5S.p2f", "HOLTA_5S.p2f1_1", "HOLTA_5S.POT.bak", "HOLTA_5S.FRC1_1", "BOX.GDF"})
        write_file(name, "");
    EXPECT_TRUE(WMRDEL(".out").done());
    EXPECT_EQ(files(), (Names{"HOLTA_5S.p2f", "HOLTA_5S.p2f1_1", "HOLTA_5S.POT.bak", "HOLTA_5S.FRC1_1", "BOX.GDF"}));

    tanks.resize(1);  // copies go with the file that they are named after
    EXPECT_TRUE(WMRDEL().done());
    EXPECT_EQ(files(), (Names{"HOLTA_5S.FRC1_1", "BOX.GDF"}));
}

}  // namespace
}  // namespace korva
