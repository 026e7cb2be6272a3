// Runs on a single core, for comparison with those on all.
#pragma once

#include <sched.h>

#include <cstdlib>
#include <regex>
#include <string>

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

/// The text of a file of results without what tells of its own run.
inline std::string without_times(const std::string& text) {
    static const std::regex clock("\\d\\d:\\d\\d:\\d\\d|\\d\\d-[A-Z][a-z][a-z]-\\d{4}");
    return std::regex_replace(text, clock, "now");
}
