#include "platform/child_process.h"

#include <fcntl.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cerrno>
#include <csignal>
#include <filesystem>
#include <vector>

#include "platform/files.h"

namespace platform {

namespace {

/// What is left to do in the child, up to the start of the program. Nothing here allocates: a thread that the child
/// lacks may have locked the memory.
[[noreturn]] void become(const char* path, char* const* words, const char* directory, pid_t parent) {
    constexpr int failed = 127;
    end_with(parent, SIGTERM);
    const int in = ::open("/dev/null", O_RDONLY), out = ::open("/dev/null", O_WRONLY);
    if (in < 0 || out < 0 || ::dup2(in, STDIN_FILENO) < 0 || ::dup2(out, STDOUT_FILENO) < 0) ::_exit(failed);
    ::close_range(STDERR_FILENO + 1, ~0u, CLOSE_RANGE_CLOEXEC);
    hand_on_directory();
    if (::chdir(directory) == 0) ::execv(path, words);
    ::_exit(failed);
}

}  // namespace

void end_with(pid_t parent, int signal) {
    ::prctl(PR_SET_PDEATHSIG, signal);
    if (::getppid() != parent) ::_exit(0);  // it ended before it could be watched
}

Status run_and_wait(const std::string& path, std::span<const std::string> arguments, const std::string& directory) {
    std::vector<char*> words{const_cast<char*>(path.c_str())};
    for (const std::string& argument : arguments) words.push_back(const_cast<char*>(argument.c_str()));
    words.push_back(nullptr);

    std::signal(SIGCHLD, SIG_DFL);  // where it is ignored, the child's end can't be learnt
    const pid_t parent = ::getpid(), child = ::fork();
    if (child == 0) become(path.c_str(), words.data(), directory.c_str(), parent);
    if (child < 0) return {-1};

    int end = 0;
    while (::waitpid(child, &end, 0) < 0)
        if (errno != EINTR) return {-1};
    return {WIFEXITED(end) && WEXITSTATUS(end) == 0 ? 0 : -1};
}

std::string own_directory() {
    std::error_code error;
    const std::filesystem::path program = std::filesystem::read_symlink("/proc/self/exe", error);
    return program.parent_path() / "";
}

}  // namespace platform
