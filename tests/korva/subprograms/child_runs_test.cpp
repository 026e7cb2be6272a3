#include "korva/subprograms/child_runs.h"

#include <cstdlib>
#include <filesystem>
#include <set>

#include "core/run_log.h"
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
    for (const char* name : {"HOLTA_5S.out", "HOLTA_5S.p2f", "HOLTA_5S.p2f1_1", "HOLTA_5S.POT.bak", "HOLTA_5S.FRC1_1",
                             "HOLTA_5S.5pd", "BOX.GDF"})
        write_file(name, "");
    EXPECT_TRUE(WMRDEL(".out").done());
    EXPECT_EQ(files(), (Names{"HOLTA_5S.p2f", "HOLTA_5S.p2f1_1", "HOLTA_5S.POT.bak", "HOLTA_5S.FRC1_1", "HOLTA_5S.5pd",
                              "BOX.GDF"}));

    tanks.resize(1);  // copies go with the file that they are named after
    EXPECT_TRUE(WMRDEL().done());
    EXPECT_EQ(files(), (Names{"HOLTA_5S.FRC1_1", "BOX.GDF"}));
}

// A sound run warns of its lid and of its tanks; one that is not may say the same of a thousand waves.
TEST(ChildRuns, TellOnceOfEachKindOfNumberThatMayBeWrong) {
    RunStore run;
    std::filesystem::create_directory("tank");
    write_file("gadro", "#!/bin/sh\ncp ../said gadro.log\n");
    std::filesystem::permissions("gadro", std::filesystem::perms::owner_all);
    ::setenv("VIRNA_GADRO", "./gadro", 1);
    const auto report_after = [&run](int waves) {
        std::string said = " Warning: body volume less than tolerance \n";
        for (int wave = 0; wave < waves; ++wave) {
            said += std::string(core::doubt::iteration.text) + '\n';
            for (const core::Doubt& doubt : core::doubt::momentum)
                said += std::string(doubt.text) + " for headings I=1\n";
        }
        write_file("said", said + std::string(gadro_run.completed));
        EXPECT_TRUE(run_in("tank", gadro_run, {}).status.done());
        return run.printed();
    };
    const std::string before = run.printed();
    EXPECT_EQ(report_after(0), before);
    EXPECT_EQ(report_after(1000), before +
                                      "    ** Numbers may be wrong after the execution of GADRO:\n"
                                      "          1000 x potentials: no convergence. HYDPOTT 1 at 1 solves them\n"
                                      "          1000 x mean drift: no convergence in momentum Dx\n"
                                      "          1000 x mean drift: no convergence in momentum Dy\n"
                                      "          1000 x mean drift: no convergence in momentum Mz\n  \n");
    ::unsetenv("VIRNA_GADRO");
}

}  // namespace
}  // namespace korva
