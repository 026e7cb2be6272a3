// Records read from the input file, by reference or in sequence. Lengths, links and addresses come from the file and
// are checked against it before they are used.
#include <algorithm>
#include <array>
#include <cstring>

#include "datamanager/results/groups.h"
#include "datamanager/storage/layer.h"

namespace datamanager {

namespace {

/// The record under these references: its address, or a condition.
Status locate(std::string_view routine, Group& group, const Subscripts& ref, std::int32_t& address) {
    // Fetches the entries first if they are still in the file; the tests below need them in
    // memory.
    if (Status s = load_table(group); s.failed())
        return failure(routine, s.code, "Error reading from pointer table.", group.name, ref);
    // With one reference or none the table may have more entries than are in use, so the highest
    // reference counts too. A group that still lists its records has no entries to look at.
    const bool there = !group.lists() && group.table.has(ref) && (group.kind.nref > 1 || ref[0] <= group.highest[0]);
    if (!there) {
        note(1, "Reference outside pointer table. IDGR:", group.name, ref);
        return Status{condition::outside_table};
    }
    // The position moves even when there is no record, so GREC73 goes on from here. The chain
    // state is cleared, or GREC73 would follow the chain of the record before.
    group.at = ref;
    group.next_in_chain = 0;
    group.chain_length = 0;
    address = group.table[ref];
    if (address > 0) return {};
    note(1, "Record does not exist. IDGR:", group.name, ref);
    return Status{condition::no_record};
}

/// Length of the record at an address, and the link in front of it.
Status read_length(std::string_view routine, Group& group, std::int32_t address, int& length) {
    // The first word of a record is its length, stored as a real.
    real first = 0;
    const std::int64_t end = layer.md[group.file].highest;
    if (!read_file(group.file, address, first).done())
        return failure(routine, -7325, "Error reading from results file.", group.name, group.at);
    length = whole(first);
    // NaN arrives from whole() as 0 and a huge value as more than max_whole, so both end here.
    if (length < 1 || length > max_whole)
        return failure(routine, -7356, "Record is empty or destroyed.", group.name, std::array{int(address), length});
    // 10 words at address 91 just fit in a file of 100.
    if (address - 1 + std::int64_t(length) > end)
        return failure(routine, -7325, "Error reading from results file.", group.name,
                       std::array{int(address), length});
    if (!group.kind.has_chains()) return {};

    std::int32_t link = 0;
    // Counting the records ends a chain that runs in a circle. After a bad link next_in_chain is
    // 0, so the next GREC73 moves on to other references.
    if (!read_file(group.file, address - 1, link).done() || link < 0 || link > end || ++group.chain_length > end) {
        group.next_in_chain = 0;
        return failure(routine, -7356, "Record is empty or destroyed.", group.name, std::array{int(address), link});
    }
    group.next_in_chain = link;
    return {};
}

/// Puts the texts of a record back in order when its file is of the other byte order.
void CVRC73(const Group& group, std::span<real> record) {
    const DirectFile& disk = layer.md[group.file].disk;
    if (!disk.swapped || !group.kind.has_texts()) return;
    // Texts are handled as 32-bit words, so the bits are copied there and back and no value is
    // converted.
    std::vector<std::int32_t> words(record.size());
    std::memcpy(words.data(), record.data(), record.size_bytes());
    // The first word of a text, modulo 256, is the number of words to the next one: 7 at index 4
    // leads to index 11. A remainder of 0 has to end the loop, which would not move on otherwise.
    for (std::size_t at = group.kind.nref == 0 ? 5 : 4; at < words.size() && words[at] % 256 > 0;) {
        TXSW00(disk, std::span(words).subspan(at));
        at += std::size_t(words[at] % 256);
    }
    std::memcpy(record.data(), words.data(), record.size_bytes());
}

/// Where a record goes: as many words as there is room for, or all of them.
struct Target {
    std::span<real> room;
    std::vector<real>* whole = nullptr;

    std::span<real> take(int length) {
        // The result lies in the caller's memory, and is empty when there is no room.
        if (!whole) return room.first(std::min(room.size(), std::size_t(length)));
        whole->resize(std::size_t(length));
        return *whole;
    }
};

Status read_record(std::string_view routine, Group& group, std::int32_t address, Target target,
                   std::span<real>& record) {
    int length = 0;
    if (Status s = read_length(routine, group, address, length); s.failed()) return s;
    record = target.take(length);
    if (!record.empty() && !read_file(group.file, address, record).done())
        return failure(routine, -7325, "Error reading from results file.", group.name, group.at);
    CVRC73(group, record);
    // Comes before the state of the chain, but next_in_chain is already set, so GREC73 still finds
    // the record that follows a cut one.
    if (record.size() < std::size_t(length)) return Status{condition::record_cut};
    if (!group.kind.has_chains()) return {};
    return Status{group.next_in_chain > 0 ? condition::more_follow : condition::last_of_chain};
}

Status no_table(std::string_view name) {
    note(1, "Pointer table does not exist, IDGR:", name);
    return Status{condition::no_table};
}

Status no_input(std::string_view routine, std::string_view name) {
    return failure(routine, -7308, "Impossible file type for operation.", name);
}

/// The references that a record holds itself, as far as it was read, are those that it was found under.
bool belongs_here(const Group& group, std::span<const real> record) {
    // A reference behind the part that was read is -1 and can't speak against the record.
    const Subscripts own = references_of(group.kind, record);
    for (std::size_t i = 0; i < std::size_t(group.kind.nref); ++i)
        if (own[i] != group.at[i] && own[i] != -1) return false;
    return true;
}

Status get(std::string_view name, const References& given, Target target, std::span<real>& record) {
    if (results.input == 0) return no_input("GRES73", name);
    Group* const group = find_input(name);
    if (!group) return no_table(name);
    // The call goes on after this note: missing references become 0 and end as references outside
    // the table, surplus ones are dropped.
    if (group->kind.nref > 0 && given.count != group->kind.nref)
        note(always, "Wrong number of Reference values. IDGR:", name, std::array{given.count, group->kind.nref});
    std::int32_t address = 0;
    if (Status s = locate("GRES73", *group, subscripts(given, group->dimensions()), address); !s.done()) return s;
    const Status status = read_record("GRES73", *group, address, target, record);
    // Conditions, such as a cut record, still go through the comparison of references.
    if (status.failed() || belongs_here(*group, record)) return status;
    return failure("GRES73", -7356, "Record is empty or destroyed.", name, group->at);
}

/// Moves to the next references in the order of the group; false behind the last ones.
bool advance(Group& group) {
    if (group.kind.nref < 2) return ++group.at[0] <= group.highest[0];
    // Each row lists the subscripts from the fastest to the slowest.
    static constexpr std::array<std::array<std::size_t, 3>, 5> fastest_first = {{
        {1, 0, 2},  // two references, order 1
        {0, 1, 2},
        {2, 1, 0},  // three references, order 1
        {2, 0, 1},
        {0, 1, 2},
    }};
    const Subscripts& size = group.table.size;
    // Without entries even {1, 1, 1} would lie outside the table.
    if (std::find(size.begin(), size.end(), 0) != size.end()) return false;
    if (group.at[0] == 0) {
        group.at = {1, 1, 1};
        return true;
    }
    // An order that the group doesn't have counts as 1. Three references with order 2 take row (3
    // - 2) * 2 + 2 - 1 = 3.
    const int orders = group.kind.nref, order = group.order >= 1 && group.order <= orders ? group.order : 1;
    // Counts with a carry: for sizes {2, 3, 1} and order 1, {1, 3, 1} is followed by {2, 1, 1}.
    // Behind the last one all are back at 1, so the caller must reset the position.
    for (const std::size_t i : fastest_first[(orders - 2) * 2 + order - 1]) {
        if (++group.at[i] <= size[i]) return true;
        group.at[i] = 1;
    }
    return false;
}

Status get_next(std::string_view name, Target target, std::span<real>& record) {
    if (results.input == 0) return no_input("GREC73", name);
    Group* const group = find_input(name);
    if (!group) return no_table(name);
    // The rest of a chain comes before the next references.
    if (group->kind.has_chains() && group->next_in_chain > 0)
        return read_record("GREC73", *group, group->next_in_chain, target, record);
    if (group->lists()) {
        note(1, "Pointer table is temporary and not completed. IDGR:", name);
        return Status{condition::table_open};
    }
    if (Status s = load_table(*group); s.failed())
        return failure("GREC73", s.code, "Error reading pointer table.", name);
    group->chain_length = 0;
    while (advance(*group))
        if (const std::int32_t address = group->table[group->at]; address > 0)
            return read_record("GREC73", *group, address, target, record);
    // The next call starts again with the first record.
    group->at = Group::before_first;
    note(1, "End of data group type. IDGR:", name);
    return Status{condition::end_of_group};
}

void tell(int* nwr, std::span<const real> record) {
    if (nwr) *nwr = int(record.size());
}

/// Records that hang on an entry, itself included.
std::int64_t chain_length(const Group& group, std::int32_t address, std::int64_t at_most) {
    // An unreadable link ends the count without an error, and `at_most` ends a circle.
    std::int64_t n = 1;
    if (group.kind.has_chains())
        while (n < at_most && read_file(group.file, address - 1, address).done() && address > 0) ++n;
    return n;
}

}  // namespace

Status GRES73(std::string_view name, References ref, std::span<real> room, int* nwr) {
    std::span<real> record;
    const Status status = get(name, ref, {room, nullptr}, record);
    tell(nwr, record);
    return status;
}

Status GRES73(std::string_view name, References ref, std::vector<real>& whole) {
    std::span<real> record;
    // The vector is given the size of the record, so this form never returns a cut one.
    return get(name, ref, {{}, &whole}, record);
}

Status GREC73(std::string_view name, std::span<real> room, int* nwr) {
    std::span<real> record;
    const Status status = get_next(name, {room, nullptr}, record);
    tell(nwr, record);
    return status;
}

Status GREC73(std::string_view name, std::vector<real>& whole) {
    std::span<real> record;
    return get_next(name, {{}, &whole}, record);
}

Status GREM73(std::string_view name, References ref, int pos, std::span<real> words, int* nwr) {
    tell(nwr, {});
    if (results.input == 0) return no_input("GREM73", name);
    Group* const group = find_input(name);
    if (!group) return no_table(name);
    if (group->lists()) return Status{condition::table_open};
    // Without references the present position counts. The address comes from the table, so this is
    // the first record of a chain even if GREC73 has read further, and GREC73 then continues
    // behind that first one.
    const Subscripts wanted = ref.count > 0 ? subscripts(ref, group->dimensions()) : group->at;
    std::int32_t address = 0;
    if (Status s = locate("GREM73", *group, wanted, address); !s.done()) return s;
    int length = 0;
    if (Status s = read_length("GREM73", *group, address, length); s.failed()) return s;
    // Here nwr gets the full length and not a number of words read, so position 0 is a way to ask
    // for it.
    if (pos < 1 || pos > length) {
        if (nwr) *nwr = length;
        note(1, "Pointer is outside record size. IDGR:", name, std::array{wanted[0], pos});
        return Status{condition::behind_record};
    }
    // Positions count from 1: in a record of 10 words, position 8 leaves 3, beginning at address +
    // 7.
    const std::size_t rest = std::size_t(length - pos + 1);
    const std::span<real> part = words.first(std::min(words.size(), rest));
    if (!part.empty() && !read_file(group->file, address + pos - 1, part).done())
        return failure("GREM73", -7325, "Error reading from results file.", name, wanted);
    tell(nwr, part);
    return Status{part.size() < rest ? condition::record_cut : 0};
}

Status GNRC73(std::string_view name, int& records, References& highest) {
    records = 0;
    highest = {};
    if (results.input == 0) return no_input("GNRC73", name);
    Group* const group = find_input(name);
    if (!group) {
        // LDGR73 supplies the number of references, and its status tells a known kind without
        // records from an unknown name.
        GroupKind kind;
        const Status status = LDGR73(name, kind);
        highest.count = kind.nref;
        note(1, status.code == condition::no_table ? "No records of type" : "Unknown data group type", name);
        return status;
    }
    highest.count = group->kind.nref;
    for (std::size_t i = 0; i < std::size_t(group->dimensions()); ++i) highest.at[i] = group->highest[i];
    // Listed records have no table entries yet, so the list itself is counted.
    if (group->lists()) {
        records = int(group->arrivals.size());
        return {};
    }
    if (group->kind.nref == 0) {
        records = group->highest[0];
        return {};
    }
    if (Status s = load_table(*group); s.failed())
        return failure("GNRC73", s.code, "Error reading pointer table.", name);
    // No two records share a word, so the file bounds their number, however its chains may run.
    const std::int64_t most = layer.md[group->file].highest;
    std::int64_t n = 0;
    // Each chain gets what is left of `most`, so several entries that lead into one circle can't
    // push the count beyond it.
    for (const std::int32_t address : group->table.packed())
        if (address > 0 && n < most) n += chain_length(*group, address, most - n);
    records = int(n);
    return {};
}

Status RSET73(std::string_view name, int order) {
    if (results.input == 0) return {};
    // Stored before the group is looked for, so it holds for groups added later even if this name
    // has none. Order 0 leaves both settings as they are.
    if (order != 0) results.order = order;
    Group* const group = find_input(name);
    if (!group) return no_table(name);
    if (order != 0) group->order = order;
    if (group->highest[0] == 0) {
        note(1, "End of data group type. IDGR:", name);
        return Status{condition::end_of_group};
    }
    group->at = Group::before_first;
    group->next_in_chain = 0;
    return {};
}

}  // namespace datamanager
