// The transfers loop: the system may move less than it was asked for, or be interrupted.
#include "platform/word_file.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <cstdlib>
#include <vector>

namespace platform {

namespace {

// A handle beyond the end counts as not swapped. The system hands out the numbers of closed files
// again, so WordOpen clears the entry for each new handle.
std::vector<bool> swapped;  // by handle

bool is_swapped(int handle) { return handle >= 0 && std::size_t(handle) < swapped.size() && swapped[handle]; }

int open_handle(WordMode mode, const std::string& name) {
    switch (mode) {
        case WordMode::fresh:
            return ::open(name.c_str(), O_RDWR | O_CREAT | O_EXCL | O_CLOEXEC, 0666);
        case WordMode::old:
            return ::open(name.c_str(), O_RDWR | O_CLOEXEC);
        case WordMode::unknown:
            return ::open(name.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0666);
        case WordMode::read:
            return ::open(name.c_str(), O_RDONLY | O_CLOEXEC);
        case WordMode::scratch:
            break;
    }
    std::string unique = name + "XXXXXX";
    const int handle = ::mkostemp(unique.data(), O_CLOEXEC);
    // The name goes at once while the handle stays open: the system frees the space when the last
    // descriptor is closed, also after a crash.
    if (handle >= 0) ::unlink(unique.c_str());
    return handle;
}

}  // namespace

WordFile WordOpen(WordMode mode, const std::string& name) {
    const int handle = open_handle(mode, name);
    if (handle < 0) return {-1, errno, 0};
    struct stat about;
    const bool known = ::fstat(handle, &about) == 0;
    if (!known || S_ISDIR(about.st_mode)) {
        // A folder opens without complaint for reading and is turned down here. The error is kept
        // before close, which may set errno itself.
        const int error = known ? EISDIR : errno;
        ::close(handle);
        return {-1, error, 0};
    }
    WordSetSwap(handle, false);
    return {handle, 0, about.st_size / 4};
}

WordCount WordTransfer(int handle, WordDirection direction, std::int64_t offset, std::span<std::int32_t> data) {
    const bool write = direction == WordDirection::write;
    // Bytes are reversed on reads alone, so writing here would mix both byte orders in one file.
    if (write && is_swapped(handle)) return {-1, EROFS};
    char* const bytes = reinterpret_cast<char*>(data.data());
    const std::size_t wanted = data.size_bytes();
    std::size_t moved = 0;
    while (moved < wanted) {
        // Counting on from what has moved lets a short transfer resume: with offset 10 and 6 bytes
        // moved, the next one starts at byte 46.
        const off_t place = off_t(offset * 4) + off_t(moved);
        const ssize_t n = write ? ::pwrite(handle, bytes + moved, wanted - moved, place)
                                : ::pread(handle, bytes + moved, wanted - moved, place);
        if (n < 0 && errno == EINTR) continue;
        if (n < 0) return {-1, errno};
        if (n == 0) break;
        moved += std::size_t(n);
    }
    // Rounding up takes in a word that the end of the file cuts short: after 10 bytes three words
    // are reversed, and the count returned is 2.
    if (is_swapped(handle))
        for (std::int32_t& word : data.first((moved + 3) / 4))
            word = std::int32_t(__builtin_bswap32(std::uint32_t(word)));
    return {std::int64_t(moved / 4), 0};
}

FileOutcome WordCommit(int handle) {
    if (::fsync(handle) == 0) return {};
    return {Status{-1}, errno};
}

FileOutcome WordClose(int handle) {
    if (::close(handle) == 0) return {};
    return {Status{-1}, errno};
}

void WordSetSwap(int handle, bool swap) {
    if (handle < 0) return;
    if (std::size_t(handle) >= swapped.size()) swapped.resize(std::size_t(handle) + 1);
    swapped[handle] = swap;
}

}  // namespace platform
