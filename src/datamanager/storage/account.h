// The room on an MD-file: which words are free, and which were never handed out. Areas in use are not listed, so any
// part of one can be given back.
//
// Should the program die, the file on the disk is what counts. So room that it used when it was last written back is
// not handed out again before the next time.
#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <set>
#include <span>
#include <utility>

namespace datamanager {

/// The next multiple of `unit`.
constexpr std::int64_t round_up(std::int64_t words, std::int64_t unit) { return (words + unit - 1) / unit * unit; }

/// Word addresses count from 1. The free areas don't touch each other, nor the top.
struct Account {
    /// The states as they stand in the file.
    enum State : std::int32_t { none = 0, this_run = 1, saved = 2, read_only = 3 };
    static constexpr int words_in_file = 10;

    std::int32_t state = none;
    std::int32_t place = 0;   ///< address of the account in the file
    std::int64_t top = 0;     ///< first word that was never handed out
    std::int64_t limit = 0;   ///< first word that can't be
    std::int64_t lowest = 0;  ///< first word that may be: the header of the file stands below
    using Areas = std::map<std::int64_t, std::int64_t>;  ///< begin and end (exclusive) of each
    Areas free;

    bool can_give() const { return state == this_run || state == saved; }

    /// Takes `words` from an address that is one more than a multiple of `unit`: from the highest free area, else the
    /// shortest of the others that fits, else the top, below `end`. Returns 0 when there is no room.
    std::int64_t take(std::int64_t words, std::int64_t unit, std::int64_t end);
    /// False when a part of the area is not in use; nothing changes then.
    bool give_back(std::int64_t begin, std::int64_t words);

    /// Whether this room was free when the file was last written back: nothing on the disk leads to it.
    bool is_new(std::int64_t begin, std::int64_t words) const;
    /// The file was written back.
    void saved_now();

    /// As it stands in the file, which keeps one free area, the highest.
    std::array<std::int32_t, words_in_file> packed() const;
    /// The account of an existing file, trusted as far as it agrees with itself.
    static Account unpacked(std::span<const std::int32_t, words_in_file> words, std::int32_t place);

private:
    std::set<std::pair<std::int64_t, std::int64_t>> by_length_;  ///< length and begin of each free area
    Areas leaving_;                                              ///< given back, but still used by the file on the disk
    Areas saved_free_;                                           ///< free, and top, when it was last written back
    std::int64_t saved_top_ = 0;

    using Area = Areas::iterator;
    void release(std::int64_t begin, std::int64_t end);
    void add(std::int64_t begin, std::int64_t end);
    void remove(Area area);
    std::int64_t take_from(Area area, std::int64_t words, std::int64_t unit);
};

}  // namespace datamanager
