#pragma once

#include <sys/resource.h>

#include <csignal>

/// While it lives no file of this process grows beyond `bytes`, as on a full disk.
class FullDisk {
public:
    explicit FullDisk(rlim_t bytes) {
        ::getrlimit(RLIMIT_FSIZE, &usual_);
        std::signal(SIGXFSZ, SIG_IGN);
        const rlimit full{bytes, usual_.rlim_max};
        ::setrlimit(RLIMIT_FSIZE, &full);
    }
    ~FullDisk() { ::setrlimit(RLIMIT_FSIZE, &usual_); }
    FullDisk(const FullDisk&) = delete;
    FullDisk& operator=(const FullDisk&) = delete;

private:
    rlimit usual_{};
};

/// Does `work` until a file would grow beyond `bytes`: then the process is told to end, as by a batch system.
template <class Work>
void interrupted_at(rlim_t bytes, Work work) {
    const FullDisk disk(bytes);
    std::signal(SIGXFSZ, [](int) { std::raise(SIGTERM); });
    (void)work();
}
