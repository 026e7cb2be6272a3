#include "platform/child_process.h"

#include <fcntl.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cerrno>
#include <csignal>
#include <filesystem>
#include <vector>

namespace platform {

Status run_and_wait(const std::string& path, std::span<const std::string> arguments, const std::string& directory) {
    std::vector<char*> words{const_cast<char*>(path.c_str())};
    for (const std::string& argument : arguments) words.push_back(const_cast<char*>(argument.c_str()));
    words.push_back(nullptr);

    posix_spawn_file_actions_t files;
    if (::posix_spawn_file_actions_init(&files) != 0) return {-1};
    const bool ready = ::posix_spawn_file_actions_addopen(&files, STDIN_FILENO, "/dev/null", O_RDONLY, 0) == 0 &&
                       ::posix_spawn_file_actions_addopen(&files, STDOUT_FILENO, "/dev/null", O_WRONLY, 0) == 0 &&
                       ::posix_spawn_file_actions_addclosefrom_np(&files, STDERR_FILENO + 1) == 0 &&
                       ::posix_spawn_file_actions_addchdir_np(&files, directory.c_str()) == 0;

    std::signal(SIGCHLD, SIG_DFL);  // where it is ignored, the child's end can't be learnt
    pid_t child = 0;
    const bool started = ready && ::posix_spawn(&child, path.c_str(), &files, nullptr, words.data(), environ) == 0;
    ::posix_spawn_file_actions_destroy(&files);
    if (!started) return {-1};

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
