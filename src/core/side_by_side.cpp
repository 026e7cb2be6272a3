#include "core/side_by_side.h"

#include "base/fixed.h"
#include "core/run_log.h"

namespace core {

namespace {

constexpr std::array log_units{screen_unit, log_unit};

void tell(std::string_view log) {
    for (const int number : log_units) {
        const std::size_t size = log.find('\0');
        if (size == log.npos) return;
        records::unit(number).add(log.substr(0, size));
        (void)records::unit(number).flush();
        log.remove_prefix(size + 1);
    }
}

Status tell_end(const platform::TaskReport& end) {
    tell(end.words);
    if (end.lost == platform::Lost::no_memory) return failure(" RAM too small for the work of one process");
    if (end.lost == platform::Lost::killed) return failure(" A process was killed in the middle of its work");
    return end.status;
}

Status unreadable() { return failure(" Error reading scratch file of results"); }

/// What a process leaves for the first one, round after round.
struct Output {
    records::File result;
    records::File lines;  ///< pieces of the shared files: place in their list (-1 ends a round), outcome, text
};

/// A round in a worker. Its report has the texts for the units of the run log, with a zero behind each: they pass also
/// when the disk is full.
platform::TaskReport work_for_another(const SharedWork& shared, int round, Output& out) {
    std::array<std::string, log_units.size()> log;
    for (std::size_t i = 0; i < log.size(); ++i)
        records::unit(log_units[i]).divert([&text = log[i]](std::string_view piece) { text += piece; });
    for (int i = 0; records::File * file : shared.files)
        file->divert([&out, place = i++](std::string_view piece) { out.lines.write(place, 0, piece); });

    Status status = shared.work(round, out.result);
    for (int place = 0; records::File * file : shared.files) out.lines.write(place++, file->deliver().code);
    out.lines.write(-1, 0);
    if (status.done() && !(out.result.flush() && out.lines.flush()))
        status = failure(" Error writing scratch file of results");
    std::string words;
    for (std::size_t i = 0; i < log.size(); ++i) {
        (void)records::unit(log_units[i]).deliver();  // nobody could be told of a failure
        words += log[i] + '\0';
    }
    return {status, words};
}

Status add_lines(const SharedWork& shared, records::File& lines) {
    std::string piece;
    for (int place = 0, outcome = 0;;) {
        piece.clear();
        if (!lines.read(place, outcome, piece)) return unreadable();
        if (place < 0) return {};
        shared.files[place]->add(piece, IoStatus{outcome});
    }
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
    std::vector<Output> outputs(std::size_t(workers) + 1);  // the first one serves this process
    for (Output& out : outputs)
        for (records::File* file : {&out.result, &out.lines})
            if (!file->open("", records::Open::scratch, records::Form::records))
                return failure(" Unable to open scratch file for results");

    const auto work = [&](int round, int worker) -> platform::TaskReport {
        if (worker != platform::this_process) return work_for_another(shared, round, outputs[worker]);
        // One file for both ends: each round begins at its start.
        records::File& result = outputs[worker].result;
        if (!result.rewind()) return {unreadable()};
        const Status status = shared.work(round, result);
        return {status.done() && !result.rewind() ? failure(" Error writing scratch file of results") : status};
    };
    const auto take = [&](int round, int worker, const std::string& words) {
        tell(words);
        const Status status = shared.take ? shared.take(round, outputs[worker].result) : Status{};
        return status.done() && worker != platform::this_process ? add_lines(shared, outputs[worker].lines) : status;
    };
    const platform::TaskReport end = platform::work_side_by_side(workers, {shared.rounds, work, take});
    outputs.clear();  // on a full disk the message needs their room
    return tell_end(end);
}

}  // namespace core
