// Runs on a single core, for comparison with those on all.
#pragma once

#include <sched.h>

#include <cstdlib>

/// While it lives, this process and those that it starts may use one core only.
class OneCore {
public:
    OneCore() {
        if (::sched_getaffinity(0, sizeof before_, &before_) != 0) std::abort();
        cpu_set_t one = before_;
        for (int core = 0; CPU_COUNT(&one) > 1; ++core) CPU_CLR(core, &one);
        if (::sched_setaffinity(0, sizeof one, &one) != 0) std::abort();
    }
    ~OneCore() { ::sched_setaffinity(0, sizeof before_, &before_); }
    OneCore(const OneCore&) = delete;
    OneCore& operator=(const OneCore&) = delete;

private:
    cpu_set_t before_;
};
