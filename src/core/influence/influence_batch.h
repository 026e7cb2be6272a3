// How RANKIN and WAVEGR pass the influence matrices on: in batches of borders, all kinds of entries of all parts side
// by side, and for every pair and image the code that tells which terms have been integrated exactly.
#pragma once

#include <algorithm>
#include <cstdint>
#include <vector>

#include "core/equations/scratch.h"
#include "core/influence/influence.h"

namespace core {

/// Borders of a batch.
inline constexpr int batch_size = 32;

/// What a matrix entry can be. The source formulation needs no entries of its own: they are the velocities along the
/// normal of the field panel.
enum class Entry {
    potential,
    source,
    velocity_x,
    velocity_y,
    velocity_z,
    slope_x,  ///< the gradient of the source integral at the source panel
    slope_y,
    slope_z,
};

inline std::vector<Entry> stored_entries(const Formulation& formulation) {
    std::vector<Entry> list{Entry::potential};
    if (formulation.scattering) list.push_back(Entry::source);
    if (formulation.source) list.insert(list.end(), {Entry::velocity_x, Entry::velocity_y, Entry::velocity_z});
    if (formulation.vector_forcing) list.insert(list.end(), {Entry::slope_x, Entry::slope_y, Entry::slope_z});
    return list;
}

/// How many kinds, from the first on, a stage has to hold for what is stored.
inline std::size_t entry_kinds(const Formulation& formulation) {
    return formulation.vector_forcing ? 8 : formulation.source ? 5 : 2;
}
inline constexpr std::size_t most_entry_kinds = 8;

/// Room for the borders of a batch, in memory that a BatchMemory holds.
template <class T>
class BorderBuffer {
public:
    BorderBuffer() = default;
    explicit BorderBuffer(T* values) : values_(values) {}

    /// Borders `first` to `end` - 1, their matrices one behind the other without a gap.
    Borders<T> borders(std::int64_t first, std::int64_t end) const {
        const std::int64_t count = end - first;
        return {first, {values_, end, count}, {values_ + end * count, end, count}};
    }
    void clear(std::int64_t first, std::int64_t end) { std::fill_n(values_, 2 * end * (end - first), T{}); }

private:
    T* values_ = nullptr;
};

/// The memory of all border buffers of a stage. In one piece, which the C library keeps for the next period instead of
/// giving it back to the system page by page.
class BatchMemory {
public:
    [[nodiscard]] bool allocate(std::int64_t panels, std::size_t real_buffers, std::size_t complex_buffers) {
        size_ = 2 * panels * batch_size;
        next_ = 0;
        return memory_.try_resize(size_ * std::int64_t(real_buffers + 2 * complex_buffers));
    }
    std::int64_t bytes() const { return memory_.size() * std::int64_t(sizeof(real)); }
    template <class T>
    BorderBuffer<T> take() {
        T* values = reinterpret_cast<T*>(memory_.data() + next_);
        next_ += size_ * std::int64_t(sizeof(T) / sizeof(real));
        return BorderBuffer<T>(values);
    }

private:
    Array<real> memory_;
    std::int64_t size_ = 0, next_ = 0;
};

/// Both matrices of a batch as one, for the file.
template <class T>
MatrixView<T> together(const Borders<T>& borders) {
    return {borders.row.data, borders.row.rows, 2 * borders.row.cols};
}

/// The digits of green:: for the pairs of a batch: one for each source panel 0 ... end - 1, border and image.
class PairCodes {
public:
    PairCodes(std::int64_t panels, std::size_t images)
        : words_((panels + 3) / 4 * batch_size * std::int64_t(images)), images_(std::int64_t(images)) {}

    /// For the `count` borders up to `end`; all codes are 0 then.
    void set(std::int64_t end, std::int64_t count) {
        columns_ = count, stride_ = (end + 3) / 4 * 4;
        std::fill(words_.begin(), words_.end(), 0);
    }
    std::uint8_t* of(std::size_t image, std::int64_t border) {
        return reinterpret_cast<std::uint8_t*>(words_.data()) + (std::int64_t(image) * columns_ + border) * stride_;
    }
    MatrixView<std::int32_t> words() { return {words_.data(), stride_ / 4, columns_ * images_}; }

private:
    Array<std::int32_t> words_;
    std::int64_t images_, columns_ = 0, stride_ = 0;
};

/// Whether two panels both lie in the free surface. `size2` is that of the larger one.
inline bool both_in_surface(real z1, real z2, real size2) { return (z1 + z2) * (z1 + z2) <= 1e-8f * size2; }

}  // namespace core
