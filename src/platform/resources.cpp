#include "platform/resources.h"

#include <sched.h>
#include <sys/resource.h>

#include <algorithm>
#include <array>
#include <filesystem>
#include <fstream>
#include <limits>
#include <string>

namespace platform {

namespace {

namespace fs = std::filesystem;

/// A number that a file of the system has, alone or behind a name; `otherwise` where there is none.
std::int64_t number_in(const fs::path& file, const std::string& name, std::int64_t otherwise) {
    std::ifstream in(file);
    std::string word;
    while (!name.empty() && word != name && in >> word) continue;
    std::int64_t value = 0;
    return in >> value ? value : otherwise;
}

/// The files of a control group that tell of its memory; the two versions of the system name them differently.
struct GroupFiles {
    fs::path root;
    const char *limit, *used, *cached;
};

/// What the limits of a control group, and of those that it belongs to, leave. Cached files make way when needed.
std::int64_t left_to_group(const GroupFiles& files, fs::path group) {
    std::int64_t left = std::numeric_limits<std::int64_t>::max();
    for (;; group = group.parent_path()) {
        const fs::path folder = files.root / group;
        const std::int64_t limit = number_in(folder / files.limit, "", -1);  // "max" where there is no limit
        const std::int64_t used =
            number_in(folder / files.used, "", 0) - number_in(folder / "memory.stat", files.cached, 0);
        if (limit >= 0) left = std::min(left, std::max<std::int64_t>(0, limit - used));
        if (group.empty()) return left;
    }
}

}  // namespace

int usable_cores() {
    std::array<cpu_set_t, 8> sets{};  // one has room for 1024 cores
    if (::sched_getaffinity(0, sizeof sets, sets.data()) != 0) return 1;
    return std::max(1, CPU_COUNT_S(sizeof sets, sets.data()));
}

std::int64_t free_memory() {
    std::int64_t free = number_in("/proc/meminfo", "MemAvailable:", 0) * 1024;
    std::ifstream groups("/proc/self/cgroup");
    for (std::string line; std::getline(groups, line);) {  // number:controllers:/path
        const std::size_t first = line.find(':'), second = line.find(":/", first);
        if (second == line.npos) continue;
        const std::string controllers = line.substr(first, second - first), path = line.substr(second + 2);
        if (controllers == ":")
            free = std::min(free,
                            left_to_group({"/sys/fs/cgroup", "memory.max", "memory.current", "inactive_file"}, path));
        if (controllers == ":memory")
            free = std::min(free, left_to_group({"/sys/fs/cgroup/memory", "memory.limit_in_bytes",
                                                 "memory.usage_in_bytes", "total_inactive_file"},
                                                path));
    }
    return free;
}

std::int64_t free_disk() {
    std::error_code error;
    const fs::space_info disk = fs::space(".", error);
    return error ? 0 : std::int64_t(std::min<std::uintmax_t>(disk.available, std::numeric_limits<std::int64_t>::max()));
}

std::int64_t raise_file_limit() {
    rlimit files{};
    if (::getrlimit(RLIMIT_NOFILE, &files) != 0) return 0;
    const rlimit raised{files.rlim_max, files.rlim_max};
    const rlim_t limit = ::setrlimit(RLIMIT_NOFILE, &raised) == 0 ? raised.rlim_cur : files.rlim_cur;
    return std::int64_t(std::min<rlim_t>(limit, std::numeric_limits<int>::max()));
}

}  // namespace platform
