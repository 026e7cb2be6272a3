// Tasks done side by side. The workers are copies of this process as it stands: what it has prepared they all read
// without copying it, each has a single thread, and nothing needs a lock. What they write to memory stays with them, so
// results go through files: each worker has one that it appends to and that the waiting process reads by place.
//
// They are ended with the call, and when this process ends, however that happens.
#pragma once

#include <cstdint>
#include <functional>
#include <string>

#include "base/status.h"

namespace platform {

/// Why a worker ended in the middle of its work.
enum class Lost { no, no_memory, killed };

/// How a task has ended, and what it has to say. Words pass also when the disk is full.
struct TaskReport {
    Status status = {};
    std::string words = {};
    Lost lost = Lost::no;
};

/// Workers count from 1. A single one is this process itself, under the number 0.
inline constexpr int this_process = 0;

/// Tasks 0, 1, 2 ..., none of which needs another.
struct Tasks {
    int count = 0;
    std::function<TaskReport(int task, int worker)> work;  ///< does a task; called in a worker
    /// Takes over what a task has left; called here, in the order of the tasks.
    std::function<Status(int task, int worker, const std::string& words)> take;
};

/// Bytes that a worker needs for itself, in memory and for files in the working directory.
struct Needs {
    std::int64_t memory = 0, disk = 0;
};

/// As many workers as the process may use cores and as find what they need; from 1 to the number of tasks.
int useful_workers(int tasks, const Needs& needs);

/// Does all tasks; a free worker takes the next one. Returns the report of the first task that failed, after those
/// before it have been taken over, or that a worker was lost.
TaskReport work_side_by_side(int workers, const Tasks& tasks);

}  // namespace platform
