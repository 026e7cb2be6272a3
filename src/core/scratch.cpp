/*
 * Moves blocks of 32-bit words between memory and a temporary file, from a position that advances
 * with each piece. SCROPN must succeed before a transfer; called again, it only goes back to the
 * start and keeps the handle.
 */
#include "core/scratch.h"

#include <utility>

#include "core/run_log.h"
#include "platform/word_file.h"

namespace core {

ScratchFile::ScratchFile(ScratchFile&& other) noexcept
    : unit_(other.unit_), handle_(std::exchange(other.handle_, -1)), position_(other.position_) {}

// The file held until now passes to the other object, which then has to close it.
ScratchFile& ScratchFile::operator=(ScratchFile&& other) noexcept {
    std::swap(unit_, other.unit_);
    std::swap(handle_, other.handle_);
    std::swap(position_, other.position_);
    return *this;
}

Status ScratchFile::SCROPN() {
    position_ = 0;
    if (handle_ >= 0) return {};
    handle_ = platform::WordOpen(platform::WordMode::temporary, "SCRATCH").handle;
    return handle_ >= 0 ? Status{} : failure(" Unable to open scratch file, UNIT =", unit_);
}

void ScratchFile::SCRCLS() {
    // Nothing is lost by a failure: the file ends here.
    if (handle_ < 0) return;
    [[maybe_unused]] const platform::FileOutcome closed = platform::WordClose(std::exchange(handle_, -1));
}

bool ScratchFile::transfer_words(bool write, std::int32_t* data, std::int64_t rows, std::int64_t cols,
                                 std::int64_t ld) {
    const auto direction = write ? platform::WordDirection::write : platform::WordDirection::read;
    // Columns without gaps go as one piece. Otherwise the gaps stay out of the file: with 3 rows,
    // ld 5 and 2 columns, words 0-2 and 5-7 of the data land one behind the other.
    if (rows == ld) {
        rows *= cols;
        cols = 1;
    }
    for (std::int64_t c = 0; c < cols; ++c) {
        const std::span<std::int32_t> piece(data + c * ld, std::size_t(rows));
        if (platform::WordTransfer(handle_, direction, position_, piece).words != rows) return false;
        position_ += rows;
    }
    return true;
}

}  // namespace core
