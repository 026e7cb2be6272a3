#include "core/equations/scratch.h"

#include <algorithm>
#include <utility>

#include "core/run_log.h"
#include "platform/word_file.h"

namespace core {

ScratchFile::ScratchFile(ScratchFile&& other) noexcept
    : unit_(other.unit_), handle_(std::exchange(other.handle_, -1)), position_(other.position_) {}

ScratchFile& ScratchFile::operator=(ScratchFile&& other) noexcept {
    std::swap(unit_, other.unit_);
    std::swap(handle_, other.handle_);
    std::swap(position_, other.position_);
    return *this;
}

bool ScratchFile::open() {
    position_ = 0;
    if (handle_ < 0) handle_ = platform::WordOpen(platform::WordMode::scratch, "SCRATCH").handle;
    return handle_ >= 0;
}

Status ScratchFile::SCROPN() { return open() ? Status{} : failure(" Unable to open scratch file, UNIT =", unit_); }

void ScratchFile::SCRCLS() {
    // Nothing is lost by a failure: the file ends here.
    if (handle_ < 0) return;
    (void)platform::WordClose(std::exchange(handle_, -1));
}

bool ScratchFile::transfer_words(bool write, std::int32_t* data, std::int64_t rows, std::int64_t cols,
                                 std::int64_t ld) {
    if (rows == 0 || cols == 0) return true;
    if (rows == ld || cols == 1) return transfer_piece(write, {data, std::size_t(rows * cols)});
    // A call of the system costs as much as thousands of words: columns that lie apart are brought together.
    const std::int64_t together = std::max<std::int64_t>(1, (1 << 18) / rows);
    Array<std::int32_t> piece(rows * std::min(cols, together));
    for (std::int64_t first = 0; first < cols; first += together) {
        const std::int64_t count = std::min(cols - first, together);
        const std::span<std::int32_t> values(piece.data(), std::size_t(rows * count));
        for (std::int64_t c = 0; write && c < count; ++c) std::copy_n(data + (first + c) * ld, rows, &piece[c * rows]);
        if (!transfer_piece(write, values)) return false;
        for (std::int64_t c = 0; !write && c < count; ++c) std::copy_n(&piece[c * rows], rows, data + (first + c) * ld);
    }
    return true;
}

bool ScratchFile::transfer_piece(bool write, std::span<std::int32_t> values) {
    const auto direction = write ? platform::WordDirection::write : platform::WordDirection::read;
    const auto size = std::int64_t(values.size());
    if (platform::WordTransfer(handle_, direction, position_, values).words != size) {
        // On a full disk the message about it needs the room that this file takes.
        if (write) SCRCLS();
        return false;
    }
    position_ += size;
    return true;
}

}  // namespace core
