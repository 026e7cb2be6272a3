// Scratch files of a run, and the form in which influence matrices pass through them.
//
// The influence stages visit each pair of panels once and so complete a matrix by borders: border j is row j up to the
// diagonal and column j above it, and the first n borders hold the leading n x n matrix. Borders travel in batches of
// neighbours, some 16 to 64 of them: one read or write then moves megabytes, and a batch is a pair of ordinary
// matrices for the BLAS.
#pragma once

#include <cstdint>
#include <span>
#include <type_traits>

#include "base/fixed.h"
#include "base/matrix.h"
#include "base/status.h"

namespace core {

/// Neighbouring borders of a square matrix A, beginning with number `first` (from 0). Entries beyond the diagonal are
/// never looked at in a batch that is handed over.
template <class T>
struct Borders {
    std::int64_t first = 0;
    MatrixView<T> row;     ///< row(j, r) = A(first + r, j), j <= first + r
    MatrixView<T> column;  ///< column(j, r) = A(j, first + r), j < first + r

    std::int64_t count() const { return row.cols; }
    std::int64_t end() const { return first + row.cols; }
    operator Borders<const T>() const requires(!std::is_const_v<T>) { return {first, row, column}; }
};

/// An unnamed file in the working directory, gone when it is closed or the program ends. It is written from its start
/// and read back in the same pieces, in order after rewind() or from any place that position() has told. The unit
/// number serves the messages.
class ScratchFile {
public:
    explicit ScratchFile(int unit = 0) : unit_(unit) {}
    ~ScratchFile() { SCRCLS(); }
    ScratchFile(ScratchFile&& other) noexcept;
    ScratchFile& operator=(ScratchFile&& other) noexcept;

    /// Opens the file, or goes back to the start of the one that is open, to write it anew.
    [[nodiscard]] bool open();
    /// The same, for callers without a message of their own.
    Status SCROPN();
    void SCRCLS();
    int unit() const { return unit_; }

    void rewind() { position_ = 0; }
    std::int64_t position() const { return position_; }
    void seek(std::int64_t position) { position_ = position; }

    // False when they failed; the caller has the message. Values are real, complex or 32-bit integers. A matrix whose
    // columns follow each other without a gap (ld = rows) goes as it stands.
    template <class T>
    [[nodiscard]] bool write(MatrixView<T> values) {
        return transfer(true, const_cast<std::remove_const_t<T>*>(values.data), values.rows, values.cols, values.ld);
    }
    template <class T>
    [[nodiscard]] bool read(MatrixView<T> values) {
        return transfer(false, values.data, values.rows, values.cols, values.ld);
    }

private:
    static_assert(sizeof(std::int32_t) == sizeof(real));
    template <class T>
    bool transfer(bool write, T* data, std::int64_t rows, std::int64_t cols, std::int64_t ld) {
        constexpr std::int64_t words = sizeof(T) / sizeof(std::int32_t);
        return transfer_words(write, reinterpret_cast<std::int32_t*>(data), rows * words, cols, ld * words);
    }
    bool transfer_words(bool write, std::int32_t* data, std::int64_t rows, std::int64_t cols, std::int64_t ld);
    bool transfer_piece(bool write, std::span<std::int32_t> values);

    int unit_ = 0;
    int handle_ = -1;
    std::int64_t position_ = 0;  ///< in words of 4 bytes
};

}  // namespace core
