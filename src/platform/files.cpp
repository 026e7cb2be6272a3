#include "platform/files.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <cerrno>
#include <csignal>
#include <cstdio>
#include <utility>

namespace platform {

namespace {

constexpr int interrupts[] = {SIGHUP, SIGINT, SIGTERM};
/// Changes only while these signals are held back, and outlives the static objects that have files to tell.
std::vector<std::string>& unfinished = *new std::vector<std::string>;

int kept_directory = -1;  ///< open for its lock

void remove_and_end(int signal) {
    for (const std::string& name : unfinished) ::unlink(name.c_str());
    std::signal(signal, SIG_DFL);
    std::raise(signal);
}

}  // namespace

FileOutcome RenameFile(const std::string& from, const std::string& to, WriteProtected file) {
    if (file == WriteProtected::stays && ::access(from.c_str(), W_OK) != 0 && errno != ENOENT)
        return {Status{-18}, errno};
    if (std::rename(from.c_str(), to.c_str()) == 0) return {};
    const int error = errno;
    // A missing directory of the new name gives the same error number as a missing file.
    const bool missing = error == ENOENT && ::access(from.c_str(), F_OK) != 0;
    return {Status{missing ? 1 : -1}, error};
}

FileOutcome remove_file(const std::string& name) {
    if (::unlink(name.c_str()) == 0) return {};
    return {Status{errno == ENOENT ? 1 : -1}, errno};
}

void remove_when_interrupted(std::vector<std::string> names) {
    sigset_t held, before;
    ::sigemptyset(&held);
    for (const int signal : interrupts) ::sigaddset(&held, signal);
    ::sigprocmask(SIG_BLOCK, &held, &before);
    std::swap(unfinished, names);
    for (const int signal : interrupts)  // one that is ignored, as by nohup, stays so
        if (std::signal(signal, remove_and_end) == SIG_IGN) std::signal(signal, SIG_IGN);
    ::sigprocmask(SIG_SETMASK, &before, nullptr);
}

bool keep_directory(Wait wait) {
    const int directory = ::open(".", O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (directory < 0) return true;
    int status;
    do status = ::flock(directory, wait == Wait::yes ? LOCK_EX : LOCK_EX | LOCK_NB);
    while (status != 0 && errno == EINTR);
    if (status == 0) {  // the lock lasts as long as the directory is open: to the end of the process
        kept_directory = directory;
        return true;
    }
    const bool taken = errno == EWOULDBLOCK;
    ::close(directory);
    return !taken;
}

void hand_on_directory() {
    if (kept_directory >= 0) ::fcntl(kept_directory, F_SETFD, 0);
}

}  // namespace platform
