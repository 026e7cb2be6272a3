#include "core/side_by_side.h"

#include <vector>

#include "base/fixed.h"
#include "core/run_log.h"

namespace core {

namespace {

Status tell_end(const platform::TaskReport& end) {
    tell_messages(end.words);
    if (end.lost == platform::Lost::no_memory) return failure(" RAM too small for the work of one process");
    if (end.lost == platform::Lost::killed) return failure(" A process was killed in the middle of its work");
    return end.status;
}

}  // namespace

platform::Needs equation_needs(std::int64_t panels, int parts, std::int64_t columns, bool sources) {
    constexpr std::int64_t small_things = 32 << 20, value = sizeof(cplx);
    const std::int64_t matrix = value * panels * panels;
    const std::int64_t on_file = matrix * parts * (sources ? 5 : 1);  // the source's and three of velocities
    const std::int64_t solutions = value * panels * columns * (sources ? 5 : 1);
    // Scratch files count as memory, too: the system keeps them there as long as there is room, and without it
    // everybody would wait for the disk.
    return {.memory = matrix + on_file + 3 * solutions + small_things, .disk = on_file + solutions};
}

Status side_by_side(const SharedWork& shared) {
    const int workers = platform::useful_workers(shared.rounds, shared.needs);
    std::vector<records::File> results(std::size_t(workers) + 1);  // the first one serves this process
    for (records::File& result : results)
        if (!result.open("", records::Open::scratch, records::Form::records))
            return failure(" Unable to open scratch file for results");

    const auto work = [&](int round, int worker) {
        platform::TaskReport report;
        const HeldMessages held(report.words);
        records::File& result = results[worker];
        report.status = shared.work(round, result);
        if (report.status.done() && !result.flush()) report.status = failure(" Error writing scratch file of results");
        return report;
    };
    const auto take = [&](int round, int worker, const std::string& words) {
        tell_messages(words);
        records::File& result = results[worker];
        const bool own = worker == platform::this_process;  // one file for both ends: back to its start, and once more
        if (own && !result.rewind()) return failure(" Error reading scratch file of results");
        const Status status = shared.take(round, result);
        return own && status.done() && !result.rewind() ? failure(" Error reading scratch file of results") : status;
    };
    const platform::TaskReport end = platform::work_side_by_side(workers, {shared.rounds, work, take});
    results.clear();  // on a full disk the message needs their room
    return tell_end(end);
}

}  // namespace core
