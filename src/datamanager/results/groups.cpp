/*
 * Keeps the directory of data groups in memory, each with a table of record addresses, and moves
 * these tables to and from the file. With two or three references, records are listed as arrivals
 * until complete_table settles the sizes; save_table then writes header and entries in one piece.
 * In the other direction read_header checks what stands in the file, and load_table fetches the
 * entries when they are needed. The shared `results` holds the groups, and `layer` tells how far
 * each file reaches.
 */
#include "datamanager/results/groups.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstring>

#include "datamanager/storage/layer.h"
#include "datamanager/storage/md_files.h"
#include "datamanager/storage/reports.h"
#include "datamanager/storage/text_packing.h"
#include "frame/texts.h"

namespace datamanager {

Results results;

// Names and messages

std::uint64_t name_key(std::string_view name) {
    // Blanks fill up a short name and characters behind the eighth are dropped, so "DATE" with and
    // without trailing blanks gives one key.
    char characters[8];
    std::fill(std::begin(characters), std::end(characters), ' ');
    std::copy_n(name.begin(), std::min<std::size_t>(name.size(), 8), characters);
    std::uint64_t key;
    std::memcpy(&key, characters, 8);
    return key;
}

void note(int level, std::string_view text, std::string_view name, std::span<const int> ref) {
    if (results.print < level) return;
    print("(5X,A,1X,A,:,'  IREF:',3I10)", text, name, ref);
}

Status failure(std::string_view routine, int code, std::string_view text, std::string_view name,
               std::span<const int> ref) {
    // IERR is cleared so that a later, unrelated failure isn't reported as -7319 as well.
    if (QDMPAR.IERR == -219 || QDMPAR.IERR == -319) {
        QDMPAR.IERR = 0;
        code = -7319;
        text = "Writing is not allowed on this file.";
    }
    print("(5X,A,1X,A,:,'  IREF:',3I10)", text, name, ref);
    print("(' *** ERROR RETURN FROM ',A,', ERROR FLAG =',2I8)", routine, code, QDMPAR.IERR);
    return Status{code};
}

int whole(real value) {
    // Values out of range end one step beyond max_whole instead of overflowing the conversion, so
    // a test against max_whole still turns them down.
    constexpr real beyond = max_whole + 1;
    return std::isnan(value) ? 0 : int(std::lround(std::clamp(value, -beyond, beyond)));
}

Subscripts references_of(GroupKind kind, std::span<const real> record) {
    auto word = [record](std::size_t n) { return n <= record.size() ? whole(record[n - 1]) : -1; };
    switch (kind.nref) {
        case 1:
            return {word(kind.type == 3 ? 3 : 2), 1, 1};
        case 2:
            return {word(2), word(kind.has_chains() ? 6 : 3), 1};
        case 3:
            return {word(2), word(3), word(4)};
        default:
            return {1, 1, 1};
    }
}

Subscripts subscripts(const References& ref, int dimensions) {
    Subscripts s{1, 1, 1};
    // A reference that was left out becomes 0, which PointerTable::has turns down; surplus ones
    // are ignored. Two dimensions and the single reference 7 give {7, 0, 1}.
    for (int i = 0; i < dimensions; ++i) s[i] = i < ref.count ? ref[i] : 0;
    return s;
}

// The directory

Group* find_group(int file, std::string_view name) {
    const std::uint64_t key = name_key(name);
    for (const auto& group : results.groups)
        if (group->key == key && group->file == file) return group.get();
    return nullptr;
}

namespace {

// Saves the search when the same group is asked for again. The pointer must not outlive its group,
// which is why remove_groups clears both remembered ones.
Group* find_again(Group* last, int file, std::string_view name) {
    return file != 0 && last && last->file == file && last->key == name_key(name) ? last : nullptr;
}

}  // namespace

Group* find_input(std::string_view name) {
    if (Group* g = find_again(results.last_read, results.input, name)) return g;
    // A group found in the output file alone fails find_again the next time, so the input file is
    // searched again and wins as soon as it has the group.
    Group* group = results.input != 0 ? find_group(results.input, name) : nullptr;
    if (!group && results.output != 0) group = find_group(results.output, name);
    if (group) results.last_read = group;
    return group;
}

Group* find_output(std::string_view name) {
    if (Group* g = find_again(results.last_written, results.output, name)) return g;
    Group* group = results.output != 0 ? find_group(results.output, name) : nullptr;
    if (group) results.last_written = group;
    return group;
}

// Doesn't look for a group of the same name; find_group would return the earlier one. The
// reference stays valid when `groups` grows, because each group is allocated by itself.
Group& add_group(int file, std::string_view name, GroupKind kind) {
    auto group = std::make_unique<Group>();
    group->name = frame::trimmed(name.substr(0, 8));
    group->key = name_key(name);
    group->kind = kind;
    group->file = file;
    group->order = results.order;
    for (std::size_t i = 1; i < 3; ++i) group->table.size[i] = int(i) < group->dimensions() ? 0 : 1;
    results.groups.push_back(std::move(group));
    return *results.groups.back();
}

// Pointer tables in memory

bool is_table_size(const Subscripts& size) {
    // The product is tested after each factor, so the next multiplication still fits in 64 bits.
    constexpr std::int64_t max_entries = 2'147'300'000;
    std::int64_t entries = 1;
    for (const int n : size)
        if (n > max_whole || (entries *= n) > max_entries) return false;
    return true;
}

bool PointerTable::has(const Subscripts& ref) const {
    for (std::size_t i = 0; i < 3; ++i)
        if (ref[i] < 1 || ref[i] > size[i]) return false;
    return true;
}

void PointerTable::grow(const Subscripts& to) {
    // A new second or third size changes the distance between rows and moves them all, so these
    // get half as much again: room for 10, asked for 11, becomes 15. The first size runs slowest
    // and just adds entries at the end.
    Subscripts room = room_;
    for (std::size_t i = 1; i < 3; ++i)
        if (to[i] > room[i]) room[i] = room[i] < 2 ? to[i] : std::max(to[i], room[i] + room[i] / 2);
    const std::size_t row = std::size_t(room[2]), plane = std::size_t(room[1]) * row;
    if (room[1] == room_[1] && room[2] == room_[2]) {
        entries_.resize(std::size_t(to[0]) * plane);
    } else {
        // New entries are 0, meaning no record. index() needs the old room_ while the rows are
        // copied, so room_ and size change afterwards.
        std::vector<std::int32_t> entries(std::size_t(to[0]) * plane);
        for (int i = 0; i < size[0]; ++i)
            for (int j = 0; j < size[1]; ++j)
                std::copy_n(entries_.begin() + long(index({i + 1, j + 1, 1})), size[2],
                            entries.begin() + long(std::size_t(i) * plane + std::size_t(j) * row));
        entries_ = std::move(entries);
    }
    room_ = room;
    size = to;
}

std::vector<std::int32_t> PointerTable::packed() const {
    // Goes row by row, which leaves the spare room out.
    std::vector<std::int32_t> all;
    all.reserve(std::size_t(size[0]) * std::size_t(size[1]) * std::size_t(size[2]));
    for (int i = 1; i <= size[0]; ++i)
        for (int j = 1; j <= size[1]; ++j) {
            const auto row = entries_.begin() + long(index({i, j, 1}));
            all.insert(all.end(), row, row + size[2]);
        }
    return all;
}

void PointerTable::unpack(const Subscripts& sizes, std::vector<std::int32_t> entries) {
    size = room_ = sizes;
    entries_ = std::move(entries);
}

// Headers in the file

namespace {

constexpr int name_words = 3;

/// Two or three sizes that share a word.
struct Shared {
    std::int64_t factor;
    Subscripts limit;
};
// The limits keep the joined word within 32 bits: 21'473 * 100'000 + 99'999 = 2'147'399'999 fits,
// 21'474 with 99'999 would not. For three sizes they aren't enough, hence the last test in
// fits_shared.
constexpr Shared two{100'000, {21'473, 99'999, 1}}, three{1'000, {2'147, 999, 999}};

// The last size takes the lowest digits: (12, 345) becomes 1'200'345 and (2, 15, 7) becomes
// 2'015'007. split reverses this.
std::int64_t join(const Subscripts& s, int nref) {
    if (nref < 2) return s[0];
    return nref == 2 ? s[0] * two.factor + s[1] : (s[0] * three.factor + s[1]) * three.factor + s[2];
}

Subscripts split(std::int64_t word, int nref) {
    if (nref < 2) return {int(word), 1, 1};
    if (nref == 2) return {int(word / two.factor), int(word % two.factor), 1};
    return {int(word / three.factor / three.factor), int(word / three.factor % three.factor), int(word % three.factor)};
}

bool fits_shared(const Subscripts& size, int nref) {
    if (nref < 2) return true;
    const Subscripts& limit = nref == 2 ? two.limit : three.limit;
    for (std::size_t i = 0; i < 3; ++i)
        if (size[i] > limit[i]) return false;
    // (2147, 483, 647) gives exactly INT32_MAX and fits; (2147, 483, 648) is within the limits but
    // fails here.
    return join(size, nref) <= INT32_MAX;
}

}  // namespace

std::int64_t GroupHeader::entries() const { return std::int64_t(size[0]) * size[1] * size[2]; }

std::vector<std::int32_t> GroupHeader::packed() const {
    std::vector<std::int32_t> h = TXPK00(name, 8);
    const bool shared = fits_shared(size, kind.nref);
    // The count includes its own word: form 5 makes a header of 3 + 5 = 8 words, 7 makes 10 and 9
    // makes 12.
    h.push_back(shared ? 5 : 3 + 2 * kind.nref);
    h.push_back(kind.code());
    h.push_back(std::int32_t(table));
    if (shared) {
        h.push_back(std::int32_t(join(highest, kind.nref)));
        h.push_back(std::int32_t(join(size, kind.nref)));
    } else {
        for (std::size_t i = 0; i < std::size_t(kind.nref); ++i) h.insert(h.end(), {highest[i], size[i]});
    }
    return h;
}

Status read_header(int file, std::int64_t address, GroupHeader& header) {
    // Room for the longest header. Its first 8 words are there in each form; the rest is read once
    // form and kind agree.
    std::int32_t h[name_words + 9] = {};
    constexpr Status unreadable{-7325}, destroyed{-7337};
    if (!read_file(file, address, std::span(h).first(name_words + 5)).done()) return unreadable;
    TXSW00(layer.md[file].disk, std::span(h).first(name_words));
    const Unpacked name = TXPK00(std::span(h).first(name_words));
    header.name = frame::trimmed(name.text);
    const std::int32_t form = h[name_words], code = h[name_words + 1];
    if (header.name.empty() || code < 0 || code > 999 || code % 10 > 3) return destroyed;
    header.kind = GroupKind(code);
    header.table = h[name_words + 2];

    const int nref = header.kind.nref;
    header.highest = header.size = {1, 1, 1};
    if (form == 5) {
        header.highest = split(h[name_words + 3], nref);
        header.size = split(h[name_words + 4], nref);
    } else if (nref > 1 && form == 3 + 2 * nref) {
        const auto more = std::span(h).subspan(name_words + 5, std::size_t(form - 5));
        if (!read_file(file, address + name_words + 5, more).done()) return unreadable;
        for (std::size_t i = 0; i < std::size_t(nref); ++i) {
            header.highest[i] = h[name_words + 3 + 2 * i];
            header.size[i] = h[name_words + 4 + 2 * i];
        }
    } else {
        return destroyed;
    }
    header.words = name_words + form;
    if (header.name == selection_group) header.highest[0] %= 8192;
    // The table must lie within the file; the product of its sizes may be far beyond 32 bits.
    const std::int64_t there = layer.md[file].highest - header.table;
    // Entry 0 is at `table` and n entries end at table + n, so n may be `there` at most. A table
    // address behind the end of the file makes `there` negative and fails too.
    std::int64_t words = 1;
    for (std::size_t i = 0; i < 3; ++i) {
        const bool sound = header.highest[i] >= 0 && header.highest[i] <= header.size[i];
        if (!sound || header.table < 1 || (words *= header.size[i]) > there) return destroyed;
    }
    return {};
}

// Tables between memory and file

Status read_file(int file, std::int64_t address, Words words) {
    // 5 words at address 96 just fit in a file of 100. The test has to come before the address is
    // narrowed to int.
    if (address < 1 || address - 1 + words.size > layer.md[file].highest) return Status{-3};
    int ip = int(address);
    return MARS02(file, ip, words);
}

Status write_file(int file, std::int64_t address, ConstWords words) {
    int ip = int(address);
    return MAWS02(file, ip, words);
}

bool is_saved(int file, std::int64_t address, std::int64_t words) {
    // A scratch file has no saved state to protect.
    return !layer.md[file].scratch && !layer.md[file].account.is_new(address, words);
}

Status write_link(int file, std::int64_t address, std::span<const std::int32_t> words) {
    if (!is_saved(file, address, std::int64_t(words.size()))) return write_file(file, address, words);
    return flagged([&] {
        write_lead(file, address - 1, words);
        return Status{};
    });
}

Status load_table(Group& group) {
    if (group.loaded) return {};
    const Subscripts size = group.table.size;
    std::vector<std::int32_t> entries(std::size_t(size[0]) * std::size_t(size[1]) * std::size_t(size[2]));
    // Skips entry 0. The table and `loaded` change after the read has succeeded, so a failed call
    // can be repeated.
    if (!entries.empty() && !read_file(group.file, group.placed_table + 1, entries).done()) return Status{-7324};
    group.table.unpack(size, std::move(entries));
    group.loaded = true;
    return {};
}

Status complete_table(Group& group) {
    if (!group.open) return {};
    Status status;
    // With fewer than two references there is no list to enter. Otherwise the arrivals are taken
    // in the order they came: the first under its references gets the entry, later ones are
    // chained or left out.
    if (group.kind.nref < 2) {
        group.table.grow({group.highest[0], 1, 1});
    } else {
        group.table.grow(group.highest);
        for (auto record = group.arrivals.begin(); record != group.arrivals.end(); ++record) {
            std::int32_t& entry = group.table[record->ref];
            if (entry == 0) {
                entry = record->address;
            } else if (group.kind.has_chains()) {
                if (Status s = append_to_chain(group, entry, record->address); s.failed()) {
                    // If the third of five arrivals fails, three remain, that one first, and the
                    // group stays open.
                    group.arrivals.erase(group.arrivals.begin(), record);  // the next call goes on from here
                    return s;
                }
            } else {
                // The earlier record keeps its entry and the loop goes on; the condition is
                // returned once the table is complete.
                note(1, "Record is already established. IDGR:", group.name, record->ref);
                status = Status{condition::already_stored};
            }
        }
        group.arrivals = {};
    }
    group.open = false;
    group.changed = true;
    group.at = Group::before_first;
    group.next_in_chain = 0;
    note(2, "Pointer table completed. IDGR:", group.name);
    return status;
}

Status save_table(Group& group) {
    if (group.header != 0 && !group.changed) return {};
    // The table is written as a whole, so entries that are still in the file must come into memory
    // first.
    if (Status s = load_table(group); s.failed()) return s;
    GroupHeader header{group.name, group.kind, 0, group.highest, group.table.size, 0};
    for (std::size_t i = std::size_t(group.dimensions()); i < 3; ++i) header.highest[i] = 1;
    // Packed with table address 0 just to learn the length, which doesn't depend on that address.
    std::vector<std::int32_t> words = header.packed();
    header.words = std::int64_t(words.size());
    // The 1 is for entry 0. Sizes 3 by 4 need 8 + 1 + 12 = 21 words; placed at 1001, entry 0 is at
    // 1009 and the others are at 1010 to 1021.
    const std::int64_t needed = header.words + 1 + header.entries();

    const std::int64_t old_header = group.header, old_words = group.placed_words;
    // Equal length alone won't do: a longer header with fewer entries could give the same total,
    // hence the test of where the table begins.
    const bool stays = old_header != 0 && old_words == needed && group.placed_table == old_header + header.words &&
                       !is_saved(group.file, old_header, old_words);
    int address = int(old_header);
    if (!stays && IAMS03(group.file, needed, address).failed()) return Status{-7313};
    header.table = address + header.words;
    words = header.packed();
    words.push_back(0);
    const std::vector<std::int32_t> entries = group.table.packed();
    words.insert(words.end(), entries.begin(), entries.end());
    if (write_file(group.file, address, words).failed()) return Status{-7314};
    // The order matters: the new table is in the file before the selection leads to it, and the
    // old words are given back when nothing leads to them any more. A failure up to this point
    // leaves the group with its old place and still to be saved.
    if (!stays && group.in_selection != 0 &&
        write_link(group.file, group.in_selection, std::array{std::int32_t(address)}).failed())
        return Status{-7314};
    group.header = address;
    group.placed_table = header.table;
    group.placed_words = needed;
    group.changed = false;
    if (!stays && old_header != 0 && REMS03(group.file, int(old_header), old_words).failed()) return Status{-7322};
    return {};
}

Status save_placed_tables(int file) {
    Status first;
    if (layer.md[file].disk.read_only) return first;
    // One failure doesn't keep the other tables from being saved.
    for (const auto& group : results.groups) {
        if (group->file != file || group->header == 0 || !group->changed) continue;
        const Status s = save_table(*group);
        if (first.done()) first = s;
    }
    return first;
}

Status append_to_chain(Group& group, std::int32_t first, std::int32_t record) {
    // A reference into `tails`, so the progress of the walk is kept even if a later read or write
    // fails. The word in front of a record leads to the next one.
    std::int32_t& tail = group.tails.try_emplace(first, first).first->second;
    // Other runs may have written behind the tail; a chain can't have more records than the file has words.
    for (std::int64_t n = layer.md[group.file].highest; n > 0; --n) {
        std::int32_t next = 0;
        if (read_file(group.file, tail - 1, next).failed()) return Status{-7324};
        // A write that failed before may have arrived all the same.
        if (next < 1 && write_link(group.file, tail - 1, std::array{record}).failed()) return Status{-7314};
        // With a chain 100, 200 and the new record 300, the tail moves to 200, finds no link
        // there, writes 300 to word 199 and ends. The link word of the new record should be 0 by
        // then, as the next call starts from it.
        tail = next < 1 ? record : next;
        if (tail == record) return {};
    }
    // Reached when the walk uses up its steps, as it does when links run in a circle.
    return failure("PRES73", -7399, "Error in chaining of records. IDGR:", group.name);
}

}  // namespace datamanager
