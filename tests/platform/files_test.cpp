#include "platform/files.h"

#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <filesystem>

#include "platform/child_process.h"
#include "support/scratch_directory.h"

using namespace platform;

namespace {

struct Files : testing::Test {
    ScratchDirectory here;

    static bool exists(const std::string& name) { return std::filesystem::exists(name); }
};

}  // namespace

TEST_F(Files, RenameReplacesButNeverCostsAFile) {
    write_file("new", "new");
    write_file("old", "old");
    EXPECT_EQ(RenameFile("none", "old").status.code, 1);
    EXPECT_EQ(RenameFile("new", "no/where").status.code, -1);
    EXPECT_TRUE(RenameFile("new", "new").status.done());
    EXPECT_EQ(file_text("new") + file_text("old"), "newold");
    EXPECT_TRUE(RenameFile("new", "old").status.done());
    EXPECT_EQ(file_text("old"), "new");
    EXPECT_FALSE(exists("new"));
    EXPECT_EQ(RenameFile("new", "old").status.code, 1);
}

TEST_F(Files, RemovesOne) {
    write_file("FT1", "");
    EXPECT_TRUE(remove_file("FT1").status.done());
    EXPECT_EQ(remove_file("FT1").status.code, 1);
}

TEST_F(Files, UnfinishedOnesGoWithAnInterruptedProcess) {
    for (const char* name : {"kept", "half", "listed"}) write_file(name, "");
    const pid_t process = ::fork();
    if (process == 0) {
        remove_when_interrupted({"kept"});
        remove_when_interrupted({"half", "listed"});
        std::raise(SIGTERM);
        ::_exit(0);
    }
    int how = 0;
    ASSERT_EQ(::waitpid(process, &how, 0), process);
    EXPECT_TRUE(WIFSIGNALED(how) && WTERMSIG(how) == SIGTERM);
    EXPECT_TRUE(exists("kept"));
    EXPECT_FALSE(exists("half") || exists("listed"));
}

/// The next run must neither meet the child's files nor wait for hours.
TEST_F(Files, KeepTheirDirectoryUntilTheChildOfAKilledRunHasEnded) {
    write_file("child",
               "trap 'sleep 0.2; touch ended; exit' TERM; touch begun; for i in $(seq 500); do sleep 0.01; done");
    const pid_t run = ::fork();
    if (run == 0) {
        keep_directory(Wait::yes);
        const std::string script[] = {"child"};
        (void)run_and_wait("/bin/sh", script);
        ::_exit(0);
    }
    while (!exists("begun")) ::usleep(1000);
    ::kill(run, SIGKILL);
    EXPECT_EQ(::waitpid(run, nullptr, 0), run);
    EXPECT_FALSE(keep_directory(Wait::no));
    EXPECT_TRUE(keep_directory(Wait::yes));
    EXPECT_TRUE(exists("ended"));
}
