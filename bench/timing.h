// The clock of the benchmarks, and how they end when something fails.
#pragma once

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <source_location>
#include <vector>

/// Ends the program where something has failed, and tells the line.
inline void check(bool good, std::source_location line = std::source_location::current()) {
    if (good) return;
    std::fprintf(stderr, "%s:%u: failed\n", line.file_name(), unsigned(line.line()));
    std::exit(1);
}

template <class Work>
std::vector<double> seconds(int runs, const Work& work) {
    std::vector<double> times;
    for (int run = 0; run < runs; ++run) {
        const auto start = std::chrono::steady_clock::now();
        work();
        times.push_back(std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
    }
    return times;
}

/// The median time of some runs, in seconds.
template <class Work>
double median(int runs, const Work& work) {
    std::vector<double> times = seconds(runs, work);
    std::ranges::nth_element(times, times.begin() + runs / 2);
    return times[runs / 2];
}

/// The fastest of some runs, in seconds: what else goes on on the machine does not count.
template <class Work>
double fastest(int runs, const Work& work) {
    return std::ranges::min(seconds(runs, work));
}
