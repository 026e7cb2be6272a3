// A program that dies while it writes: what a results file held when it was saved last can still be read.
#include <sys/mman.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>

#include "datamanager/results/results.h"
#include "layer_fixture.h"

namespace {

int writes_left = -1;  ///< the program dies before the next one when it is 0; negative: never

}  // namespace

/// Stands before that of the system, since the linker takes the program's own first.
extern "C" ssize_t pwrite(int file, const void* data, std::size_t bytes, off_t at) {
    if (writes_left == 0) _exit(0);
    if (writes_left > 0) --writes_left;
    return ssize_t(syscall(SYS_pwrite64, file, data, bytes, at));
}

/// What was given to the system outlives the program, so no test waits for the disk.
extern "C" int fsync(int) { return 0; }

namespace datamanager {
namespace {

using Record = std::vector<real>;

class Killed : public LayerTest {
protected:
    static constexpr int file = 8;

    static bool open(const char* status) {
        return OPEN73(file, "", "R", ".KIZ", status) != "ERROR" && !SRES73(file, file).failed();
    }
    static Record record(int ref, int length, int value) {
        Record r(static_cast<std::size_t>(length), real(value));
        r[0] = real(length);
        r[1] = real(ref);
        return r;
    }
    static Record load(int value) { return {7, 5, 0, 0, 0, 6, real(value)}; }

    /// What changes from one round to the next. A group is written, made longer, rewritten, chained and replaced.
    static bool write_round(int selection, int round) {
        // The hierarchy of the first selection stays at hand, and grows too.
        bool done = !CSEL73(1).failed() && !CSEL73(selection).failed();
        const auto step = [&done](Status s) { done = done && !s.failed(); };
        step(PRES73("ADDED", record(round, 1500, round)));
        step(PREM73("LONGER", 100 * round, {1}, 1, record(1, 100 * round, round)));
        step(PREM73("REWRITTN", 3000, {1}, 1, record(1, 3000, round)));
        step(PRES73("BNLOAD", load(round)));
        step(PRES73("HIERARCH", record(round, 50, round)));
        step(DTAB73("REPLACED"));
        step(PRES73("REPLACED", record(1, 700, round)));
        step(PSEL73(selection));
        step(PSEL73(1000 + round));  // a new one, without groups
        return done;
    }
    static void write_first(int selections) {
        ASSERT_TRUE(open("NEW"));
        for (int s = 1; s <= selections; ++s) {
            ASSERT_FALSE(CSEL73(s).failed());
            for (const char* name : {"LONGER", "REWRITTN", "REPLACED"})
                ASSERT_FALSE(PRES73(name, record(1, name[0] == 'L' ? 100 : name[2] == 'W' ? 3000 : 700, 1)).failed());
            ASSERT_FALSE(PRES73("ADDED", record(1, 1500, 1)).failed());
            ASSERT_FALSE(PRES73("BNLOAD", load(1)).failed());
            if (s == 1) {
                ASSERT_FALSE(PRES73("HIERARCH", record(1, 50, 1)).failed());
            }
            ASSERT_FALSE(PSEL73(s).failed());
        }
        ASSERT_FALSE(CLOS73().failed());
    }
    /// The selection is as it was saved last, or as it was about to be saved.
    static void check(int selection, int saved) {
        Record r;
        ASSERT_EQ(CSEL73(1).code, 0);
        ASSERT_EQ(CSEL73(selection).code, 0);
        for (const char* name : {"LONGER", "REWRITTN", "REPLACED"}) {
            ASSERT_EQ(GRES73(name, {1}, r).code, 0) << name;
            const int round = int(r.back());
            EXPECT_TRUE(round == saved || round == saved + 1) << name << " " << round << " for " << saved;
            EXPECT_EQ(r, record(1, int(r.size()), round)) << name;
        }
        for (int round = 1; round <= saved; ++round) {
            ASSERT_EQ(GRES73("ADDED", {round}, r).code, 0) << round;
            EXPECT_EQ(r, record(round, 1500, round));
            ASSERT_EQ(GRES73("HIERARCH", {round}, r).code, 0) << round;
            EXPECT_EQ(r, record(round, 50, round));
        }
        Status next = GRES73("BNLOAD", {5, 6}, r);
        for (int round = 1; round <= saved; ++round, next = GREC73("BNLOAD", r)) {
            ASSERT_TRUE(next.code == condition::more_follow || next.code == condition::last_of_chain) << next.code;
            EXPECT_EQ(r, load(round));
        }
        for (int round = 2; round <= saved; ++round) EXPECT_EQ(CSEL73(1000 + round).code, 0) << round;
    }
};

TEST_F(Killed, LosesNothingThatWasSaved) {
    int* const saved =
        static_cast<int*>(mmap(nullptr, sizeof(int), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0));
    ASSERT_NE(saved, MAP_FAILED);
    struct Case {
        int sectors, selections, selection;
    };
    // The list of selections outgrows its block; it has a second one.
    for (const auto& [sectors, selections, selection] : {Case{3, 56, 2}, Case{1000, 60, 60}}) {
        write_first(selections);
        std::filesystem::copy_file("R.KIZ", "first", std::filesystem::copy_options::overwrite_existing);
        bool finished = false;
        for (int k = 0; !finished && !HasFailure(); ++k) {
            SCOPED_TRACE(testing::Message() << sectors << " sectors, selection " << selection << ", write " << k);
            std::filesystem::copy_file("first", "R.KIZ", std::filesystem::copy_options::overwrite_existing);
            *saved = 1;
            const pid_t child = fork();
            ASSERT_GE(child, 0);
            if (child == 0) {
                start(sectors);
                writes_left = k;
                bool done = open("OLD");
                for (int round = 2; done && round <= 4; ++round)
                    if ((done = write_round(selection, round))) *saved = round;
                _exit(done && !CLOS73().failed() ? 1 : 2);
            }
            int status = 0;
            ASSERT_EQ(waitpid(child, &status, 0), child);
            ASSERT_TRUE(WIFEXITED(status));
            ASSERT_LT(WEXITSTATUS(status), 2);
            finished = WEXITSTATUS(status) == 1;
            ASSERT_FALSE(finished && k == 0) << "the first write must kill";

            ASSERT_TRUE(open("OLD"));
            check(selection, *saved);
            check(1, 1);
            // What is written next takes no room that is in use.
            EXPECT_TRUE(write_round(3, 2));
            EXPECT_TRUE(CLOS73().done());
            ASSERT_TRUE(open("READ"));
            check(selection, *saved);
            check(3, 2);
            check(4, 1);
            EXPECT_TRUE(CLOS73().done());
        }
    }
    munmap(saved, sizeof(int));
}

}  // namespace
}  // namespace datamanager
