/*
 * Hands out word ranges of a file and takes them back, keeping the free ones ordered both by begin
 * and by length. Both orders change together through add and remove, so no other method should
 * touch just one. Room given back goes through release, which joins it to its neighbours, but room
 * that the disk copy still uses waits in leaving_. The wait ends with saved_now, which must
 * therefore be called only once the file really is written back.
 */
#include "datamanager/storage/account.h"

#include <algorithm>
#include <iterator>
#include <tuple>
#include <utility>

namespace datamanager {

namespace {

// With a unit of 512, address 514 moves up to 1025, while 513 stays.
std::int64_t align(std::int64_t address, std::int64_t unit) { return round_up(address - 1, unit) + 1; }

/// Whether one of these areas has a word from `begin` to `end`.
bool touches(const Account::Areas& areas, std::int64_t begin, std::int64_t end) {
    // The areas don't overlap, so the last one that begins before `end` is the only one to look
    // at.
    const auto above = areas.lower_bound(end);
    return above != areas.begin() && std::prev(above)->second > begin;
}

}  // namespace

void Account::add(std::int64_t begin, std::int64_t end) {
    free.emplace(begin, end);
    by_length_.emplace(end - begin, begin);
}

void Account::remove(Area area) {
    // The length entry goes first, as erasing from `free` makes the iterator invalid.
    by_length_.erase({area->second - area->first, area->first});
    free.erase(area);
}

std::int64_t Account::take_from(Area area, std::int64_t words, std::int64_t unit) {
    const auto [begin, end] = *area;
    const std::int64_t at = align(begin, unit);
    // 0 can stand for failure because addresses count from 1. Taking 8 words with unit 8 from 10
    // to 40 gives 17, and leaves 10 to 17 and 25 to 40 free.
    if (at + words > end) return 0;
    remove(area);
    if (at > begin) add(begin, at);
    if (at + words < end) add(at + words, end);
    return at;
}

std::int64_t Account::take(std::int64_t words, std::int64_t unit, std::int64_t end) {
    if (!free.empty())
        if (const std::int64_t at = take_from(std::prev(free.end()), words, unit)) return at;
    // An area that is long enough may still fail once its begin is aligned, so the search goes on
    // to longer ones.
    for (auto area = by_length_.lower_bound({words, 0}); area != by_length_.end(); ++area)
        if (const std::int64_t at = take_from(free.find(area->second), words, unit)) return at;
    const std::int64_t at = align(top, unit);
    if (at + words > end) return 0;
    if (at > top) add(top, at);
    top = at + words;
    return at;
}

bool Account::give_back(std::int64_t begin, std::int64_t words) {
    const std::int64_t end = begin + words;
    if (begin < lowest || end > top || touches(free, begin, end) || touches(leaving_, begin, end)) return false;
    if (is_new(begin, words))
        release(begin, end);
    else
        leaving_.emplace(begin, end);
    return true;
}

bool Account::is_new(std::int64_t begin, std::int64_t words) const {
    if (begin < lowest) return false;
    // An area that begins below the saved top and runs past it is not new, as no saved free area
    // reaches the top.
    if (begin >= saved_top_) return true;
    const auto above = saved_free_.upper_bound(begin);
    return above != saved_free_.begin() && std::prev(above)->second >= begin + words;
}

void Account::saved_now() {
    // The waiting areas must be released before the copy is made, or they would not count as free
    // at the last save.
    for (const auto& [begin, end] : std::exchange(leaving_, {})) release(begin, end);
    saved_free_ = free;
    saved_top_ = top;
}

void Account::release(std::int64_t begin, std::int64_t end) {
    const Area above = free.lower_bound(begin);
    const Area below = above == free.begin() ? free.end() : std::prev(above);
    if (above != free.end() && above->first == end) {
        end = above->second;
        remove(above);
    }
    if (below != free.end() && below->second == begin) {
        begin = below->first;
        remove(below);
    }
    // Free room that reaches the top lowers the top instead, which keeps the free areas away from
    // it.
    if (end == top)
        top = begin;
    else
        add(begin, end);
}

std::array<std::int32_t, Account::words_in_file> Account::packed() const {
    std::int64_t begin = 0, end = 0;
    if (!free.empty()) std::tie(begin, end) = *std::prev(free.end());
    return {state,
            place,
            std::int32_t(begin),
            std::int32_t(end),
            std::int32_t(top),
            std::int32_t(limit),
            std::int32_t(lowest)};
}

Account Account::unpacked(std::span<const std::int32_t, words_in_file> words, std::int32_t place) {
    Account a;
    a.state = words[0];
    a.place = place;
    a.lowest = std::max(words[6], 1);
    a.top = std::max<std::int64_t>(words[4], a.lowest);
    a.limit = words[5];
    const std::int64_t begin = words[2], end = words[3];
    if (begin >= a.lowest && begin < end && end < a.top) a.add(begin, end);
    // What the file holds counts as saved, so room in use now will wait when it is given back.
    a.saved_now();
    return a;
}

}  // namespace datamanager
