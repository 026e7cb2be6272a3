// Each worker tells of its tasks through a pipe of its own, whose end tells that the worker has ended.
#include "platform/workers.h"

#include <fcntl.h>
#include <poll.h>
#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <csignal>
#include <map>
#include <new>
#include <vector>

#include "platform/child_process.h"
#include "platform/resources.h"

namespace platform {

namespace {

constexpr int memory_exit = 2;  // exit code of a worker that found no memory

/// Moves all bytes through a pipe; false when its other end is closed.
template <class Move, class Byte>
bool move_all(Move move, int pipe, Byte* data, std::size_t size) {
    while (size > 0) {
        const ssize_t n = move(pipe, data, size);
        if (n < 0 && errno == EINTR) continue;
        if (n <= 0) return false;
        data += n;
        size -= std::size_t(n);
    }
    return true;
}

/// What stands before the words of a report.
struct ReportHead {
    int task = 0;
    Status status;
    std::size_t size = 0;
};

bool send(int pipe, int task, const TaskReport& report) {
    const ReportHead head{task, report.status, report.words.size()};
    return move_all(::write, pipe, reinterpret_cast<const char*>(&head), sizeof head) &&
           move_all(::write, pipe, report.words.data(), report.words.size());
}

bool receive(int pipe, int& task, TaskReport& report) {
    ReportHead head;
    if (!move_all(::read, pipe, reinterpret_cast<char*>(&head), sizeof head)) return false;
    task = head.task;
    report = {head.status, std::string(head.size, ' ')};
    return move_all(::read, pipe, report.words.data(), head.size);
}

/// The number of the next task that no worker has taken, where all of them see it.
class NextTask {
public:
    NextTask() : page_(::mmap(nullptr, sizeof(Number), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0)) {
        if (shared()) new (page_) Number(0);
    }
    ~NextTask() {
        if (shared()) ::munmap(page_, sizeof(Number));
    }
    NextTask(const NextTask&) = delete;
    NextTask& operator=(const NextTask&) = delete;

    bool shared() const { return page_ != MAP_FAILED; }
    int take() { return number()++; }
    void stop_at(int count) { number() = count; }

private:
    using Number = std::atomic<int>;
    Number& number() { return *static_cast<Number*>(page_); }
    void* page_;
};

[[noreturn]] void work(const Tasks& tasks, NextTask& next, int worker, int pipe) {
    std::set_new_handler([] { ::_exit(memory_exit); });
    for (int task = next.take(); task < tasks.count; task = next.take()) {
        const TaskReport report = tasks.work(task, worker);
        if (!report.status.done()) next.stop_at(tasks.count);  // those before it are under way, the rest is of no use
        if (!send(pipe, task, report)) break;
    }
    ::_exit(0);  // what this process inherited is for the first one to close
}

TaskReport lost(Lost how) { return {Status{-1}, "", how}; }

/// The workers, which end with this object.
class Crew {
public:
    Crew(int workers, const Tasks& tasks) : tasks_(tasks) {
        std::signal(SIGCHLD, SIG_DFL);  // where it is ignored, the end of a worker can't be learnt
        while (next_.shared() && int(pipes_.size()) < workers && start()) continue;
    }
    ~Crew() {
        for (const pid_t process : processes_)
            if (process != 0) ::kill(process, SIGKILL);
        for (std::size_t worker = 0; worker < pipes_.size(); ++worker) end(worker);
    }
    Crew(const Crew&) = delete;
    Crew& operator=(const Crew&) = delete;

    bool empty() const { return pipes_.empty(); }

    /// Takes over task after task, as soon as it and those before it are done.
    TaskReport gather() {
        struct Done {
            int worker;
            TaskReport report;
        };
        std::map<int, Done> done;
        for (int next = 0; next < tasks_.count;) {
            while (::poll(pipes_.data(), pipes_.size(), -1) < 0)
                if (errno != EINTR) return lost(Lost::killed);
            for (std::size_t worker = 0; worker < pipes_.size(); ++worker) {
                if (pipes_[worker].revents == 0) continue;
                int task = 0;
                TaskReport report;
                if (receive(pipes_[worker].fd, task, report))
                    done[task] = {int(worker) + 1, report};
                else if (const Lost how = end(worker); how != Lost::no)
                    return lost(how);
            }
            for (auto at = done.find(next); at != done.end(); at = done.find(++next)) {
                auto& [worker, report] = at->second;
                if (!report.status.done()) return report;
                if (const Status status = tasks_.take(next, worker, report.words); !status.done()) return {status, ""};
                done.erase(at);
            }
        }
        return {};
    }

private:
    /// False when the system has no room for one more process.
    bool start() {
        int pipe[2];
        if (::pipe2(pipe, O_CLOEXEC) != 0) return false;
        const pid_t parent = ::getpid(), process = ::fork();
        if (process == 0) {
            end_with(parent, SIGKILL);
            work(tasks_, next_, int(pipes_.size()) + 1, pipe[1]);
        }
        ::close(pipe[1]);
        if (process < 0) {
            ::close(pipe[0]);
            return false;
        }
        processes_.push_back(process);
        pipes_.push_back({pipe[0], POLLIN, 0});
        return true;
    }

    /// Waits for the end of a worker and tells how it came.
    Lost end(std::size_t worker) {
        pid_t& process = processes_[worker];
        if (process == 0) return Lost::no;
        ::close(pipes_[worker].fd);
        pipes_[worker] = {-1, 0, 0};
        int how = 0;
        while (::waitpid(process, &how, 0) < 0)
            if (errno != EINTR) break;
        process = 0;
        if (!WIFEXITED(how)) return Lost::killed;
        return WEXITSTATUS(how) == 0 ? Lost::no : WEXITSTATUS(how) == memory_exit ? Lost::no_memory : Lost::killed;
    }

    const Tasks& tasks_;
    NextTask next_;
    std::vector<pid_t> processes_;  ///< by worker; 0 once it has ended
    std::vector<pollfd> pipes_;     ///< by worker
};

TaskReport work_alone(const Tasks& tasks) {
    for (int task = 0; task < tasks.count; ++task) {
        const TaskReport report = tasks.work(task, this_process);
        if (!report.status.done()) return report;
        if (const Status status = tasks.take(task, this_process, report.words); !status.done()) return {status, ""};
    }
    return {};
}

}  // namespace

int useful_workers(int tasks, const Needs& needs) {
    const auto fit = [](std::int64_t free, std::int64_t need) { return need > 0 ? free / need : free; };
    constexpr std::int64_t own_files = 100, files_for_worker = 3;  // its pipe, and what it leaves results in
    const std::int64_t files = (raise_file_limit() - own_files) / files_for_worker;
    const std::int64_t most = std::min({std::int64_t(usable_cores()), std::int64_t(tasks), files,
                                        fit(free_memory(), needs.memory), fit(free_disk(), needs.disk)});
    return int(std::max<std::int64_t>(1, most));
}

TaskReport work_side_by_side(int workers, const Tasks& tasks) {
    if (workers > 1)
        if (Crew crew(workers, tasks); !crew.empty()) return crew.gather();
    return work_alone(tasks);
}

}  // namespace platform
