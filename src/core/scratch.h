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

#include "base/matrix.h"
#include "base/status.h"

namespace core {

/// Neighbouring borders of a square matrix A, beginning with number `first` (from 0). What lies beyond the diagonal in
/// either matrix is never looked at by who takes a batch, and zero in one that was read.
template <class T>
struct Borders {
    std::int64_t first = 0;
    MatrixView<T> row;     ///< row(j, r) = A(first + r, j), j <= first + r
    MatrixView<T> column;  ///< column(j, r) = A(j, first + r), j < first + r

    std::int64_t count() const { return row.cols; }
    std::int64_t end() const { return first + row.cols; }
    operator Borders<const T>() const requires(!std::is_const_v<T>) { return {first, row, column}; }
};

/// An unnamed file in the working directory, gone when it is closed or the program ends. It is written from its start,
/// rewound, and read in the same order and the same pieces. The unit number serves the messages.
class ScratchFile {
public:
    explicit ScratchFile(int unit) : unit_(unit) {}
    ~ScratchFile() { close(); }
    ScratchFile(ScratchFile&& other) noexcept;
    ScratchFile& operator=(ScratchFile&& other) noexcept;

    /// Opens the file, or goes back to the start of the one that is open, to write it anew. Reports a failure.
    Status SCROPN();
    void close();
    void rewind() { position_ = 0; }
    int unit() const { return unit_; }

    // Each of these is false when it failed; the caller has the message.
    template <class T>
    [[nodiscard]] bool write(std::span<const T> values) {
        return write_bytes(values.data(), values.size_bytes());
    }
    template <class T>
    [[nodiscard]] bool read(std::span<T> values) {
        return read_bytes(values.data(), values.size_bytes());
    }
    /// Rows 0 to borders.end() - 1 of both matrices. They are read into matrices of the same size as written.
    template <class T>
    [[nodiscard]] bool write(const Borders<T>& borders);
    template <class T>
    [[nodiscard]] bool read(const Borders<T>& borders);

    std::int64_t position() const { return position_; }
    void seek(std::int64_t position) { position_ = position; }

private:
    bool write_bytes(const void* data, std::size_t size);
    bool read_bytes(void* data, std::size_t size);

    int unit_ = 0;
    int file_ = -1;
    std::int64_t position_ = 0;
};

}  // namespace core
