// Tasks on several processes: which one does them, in which order they are taken over, and what is left when something
// fails.
#include "platform/workers.h"

#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <array>
#include <csignal>
#include <new>
#include <set>

#include "platform/resources.h"
#include "support/one_core.h"

using namespace platform;

namespace {

/// No process may be left, not even one that nobody has waited for.
void expect_no_child() { EXPECT_EQ(::waitpid(-1, nullptr, WNOHANG), -1); }

/// A pipe that workers write to as they like.
struct Pipe {
    std::array<int, 2> ends{};
    Pipe() { EXPECT_EQ(::pipe(ends.data()), 0); }
    ~Pipe() { close_writer(), ::close(ends[0]); }
    void close_writer() {
        if (ends[1] >= 0) ::close(ends[1]);
        ends[1] = -1;
    }
    void send() const { EXPECT_EQ(::write(ends[1], "x", 1), 1); }
    bool receive() const {  ///< false when nobody can write any more
        char x;
        return ::read(ends[0], &x, 1) == 1;
    }
};

}  // namespace

TEST(Workers, HandTheirResultsBackInOrder) {
    const std::string large(200'000, 'x');  // more than a pipe holds
    for (const int workers : {1, 3}) {
        std::set<int> who;
        int next = 0;
        const Pipe second_done;
        const auto work = [&](int task, int) {
            if (task == 0 && workers > 1) second_done.receive();
            if (task == 1) second_done.send();
            return TaskReport{{}, std::to_string(task) + large};
        };
        const auto take = [&](int task, int worker, const std::string& words) {
            EXPECT_EQ(task, next++);
            EXPECT_TRUE(words == std::to_string(task) + large);
            who.insert(worker);
            return Status{};
        };
        EXPECT_TRUE(work_side_by_side(workers, {20, work, take}).status.done());
        EXPECT_EQ(next, 20);
        EXPECT_EQ(who.contains(this_process), workers == 1);
        EXPECT_GE(int(who.size()), std::min(workers, 2));
        expect_no_child();
    }
}

TEST(Workers, EndWithTheFirstFailure) {
    const pid_t here = ::getpid();
    const struct {
        const char* name;
        std::function<TaskReport()> fail;
        Status status;
        std::string words;
        Lost lost;
        bool after_others;  ///< those before it have been taken over
    } cases[] = {
        {"reported",
         [] {
             return TaskReport{Status{7}, "why"};
         },
         Status{7}, "why", Lost::no, true},
        {"killed", [] { return ::kill(::getpid(), SIGKILL), TaskReport{}; }, Status{-1}, "", Lost::killed, false},
        {"memory", [] { return std::get_new_handler()(), TaskReport{}; }, Status{-1}, "", Lost::no_memory, false},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        int taken = 0;
        const auto work = [&](int task, int) {
            if (::getpid() == here) return TaskReport{Status{-9}, "not in a worker"};
            if (task == 5) return c.fail();
            if (task > 5) ::pause();  // ended from outside
            return TaskReport{};
        };
        const auto take = [&](int, int, const std::string&) { return ++taken, Status{}; };
        const TaskReport end = work_side_by_side(4, {100, work, take});
        EXPECT_EQ(end.status, c.status);
        EXPECT_EQ(end.words, c.words);
        EXPECT_EQ(end.lost, c.lost);
        EXPECT_TRUE(taken == 5 || (taken < 5 && !c.after_others)) << taken;
        expect_no_child();
    }
}

/// No worker stays behind, however the program is killed.
TEST(Workers, EndWithTheProcessThatStartedThem) {
    Pipe running;
    const pid_t program = ::fork();
    if (program == 0) {
        const auto work = [&](int, int) { return running.send(), ::pause(), TaskReport{}; };
        work_side_by_side(2, {2, work, nullptr});
        ::_exit(0);
    }
    running.close_writer();
    EXPECT_TRUE(running.receive() && running.receive());
    ::kill(program, SIGKILL);
    EXPECT_FALSE(running.receive()) << "a worker still holds the pipe";
    EXPECT_EQ(::waitpid(program, nullptr, 0), program);
}

TEST(Workers, AreAsManyAsTheMachineBears) {
    const std::int64_t memory = free_memory(), disk = free_disk();
    EXPECT_GT(std::min(memory, disk), 1 << 20);
    EXPECT_EQ(useful_workers(1000, {}), std::min(1000, usable_cores()));
    EXPECT_EQ(useful_workers(1, {}), 1);
    EXPECT_EQ(useful_workers(0, {}), 1);
    EXPECT_EQ(useful_workers(1000, {.memory = 2 * memory}), 1);
    EXPECT_EQ(useful_workers(1000, {.disk = 2 * disk}), 1);
    const OneCore only;
    EXPECT_EQ(useful_workers(1000, {}), 1);
}
