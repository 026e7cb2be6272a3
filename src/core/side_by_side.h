// Work that repeats and whose rounds don't need each other, such as periods or pairs of waves, done on all cores:
//
//     prepare what all rounds share; then
//     return side_by_side({.rounds = periods, .needs = {bytes_of_memory}, .files = {&listing},
//                          .work = [&](int i, records::File& result) { ... result.write(forces); return Status{}; },
//                          .take = [&](int i, records::File& result) { ... result.read(forces); keep them ... }});
//
// `work` runs in copies of this process: all that it changes is lost but for the records in `result`, the run log and
// the lines that it writes to `files`. It reads shared scratch files by place. `take` runs here, in the order 0, 1, 2
// ..., and must read all records of its round; work that only writes lines does without. So the run's files are those
// of a single process.
#pragma once

#include <functional>
#include <vector>

#include "base/status.h"
#include "platform/workers.h"
#include "records/file.h"

namespace core {

struct SharedWork {
    int rounds = 0;
    platform::Needs needs = {};              ///< of each process; no more are started than find them
    std::vector<records::File*> files = {};  ///< open text files
    std::function<Status(int round, records::File&result)> work, take = {};
};

/// What the panel equations of one frequency need: their matrices, and so many columns of solutions. With `sources`
/// there are source strengths and velocities, too.
platform::Needs equation_needs(std::int64_t panels, int parts, std::int64_t columns, bool sources);

/// Does all rounds, up to the first that fails. Every failure has its message in the run log.
Status side_by_side(const SharedWork& shared);

}  // namespace core
