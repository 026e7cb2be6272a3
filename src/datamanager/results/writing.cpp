// Records written to the output file. Their addresses go into the pointer table in memory; PSEL73 brings it to the
// file.
#include <algorithm>
#include <array>
#include <vector>

#include "datamanager/results/chunks.h"
#include "datamanager/results/groups.h"
#include "datamanager/storage/layer.h"
#include "datamanager/storage/md_files.h"
#include "datamanager/storage/settings.h"

namespace datamanager {

namespace {

/// The group of a record to be written. One that is new gets an open table; an unknown name has one reference.
Status group_for(std::string_view name, Group*& group) {
    group = find_output(name);
    if (group) return {};
    GroupKind kind;
    if (NDGR73(name, kind).code == condition::unknown_group) kind = GroupKind(1);
    if (Status s = PTAB73(name, {-1, 0, 0}, kind.code()); s.failed()) return s;
    group = find_output(name);
    return {};
}

Status check_references(std::string_view routine, const Group& group, const Subscripts& all) {
    const auto ref = std::span(all).first(std::size_t(group.dimensions()));
    for (const int r : ref) {
        if (r < 1) return failure(routine, -7336, "Reference is zero or negative. IDGR:", group.name, ref);
        if (r > max_whole) return failure(routine, -7335, "Maximum reference value exceeded. IDGR:", group.name, ref);
    }
    return {};
}

/// Makes a table large enough for these references. Status 7305: it had to grow.
Status reach(Group& group, const Subscripts& ref) {
    Subscripts size = group.lists() ? group.highest : group.table.size;
    for (std::size_t i = 0; i < 3; ++i) size[i] = std::max(size[i], ref[i]);
    if (!is_table_size(size))
        return failure("PTAB73", -7335, "Maximum reference value exceeded. IDGR:", group.name, ref);
    for (std::size_t i = 0; i < 3; ++i) group.highest[i] = std::max(group.highest[i], ref[i]);
    if (group.lists() || group.table.has(ref)) return {};
    group.table.grow(size);
    if (group.open) return {};
    note(1, "Pointer table extended.", group.name, ref);
    return Status{condition::outside_table};
}

/// Room for a record and, where there are chains, for the link in front of it.
Status find_room(const Group& group, const Subscripts& ref, int words, int& address) {
    const int link = group.kind.has_chains() ? 1 : 0;
    const bool chunked = group.kind.nref == 2 && group.kind.width == 1 && link == 0;
    const Status status =
        chunked ? CHNK73(group.file, ref[0], words, address) : IAMS03(group.file, words + link, address);
    address += link;
    return status;
}

void give_back(const Group& group, int address, int words) {
    const int link = group.kind.has_chains() ? 1 : 0;
    (void)REMS03(group.file, address - link, words + link);
}

/// Writes a new record, with zeros for the words that are not given.
Status write_new(const Group& group, int address, int length, std::span<const real> words) {
    if (group.kind.has_chains())
        if (Status s = write_file(group.file, address - 1, std::int32_t(0)); s.failed()) return s;
    if (Status s = write_file(group.file, address, words); s.failed()) return s;
    const int given = int(words.size());
    return MDCI02(group.file, address + given, length - given, 0);
}

/// Makes a record known under its references. Where its entry is taken it goes into the chain that begins there.
Status enter(Group& group, const Subscripts& ref, std::int32_t address) {
    if (group.lists()) {
        group.arrivals.push_back({ref, address});
    } else if (std::int32_t& entry = group.table[ref]; entry > 0) {
        if (Status s = append_to_chain(group, entry, address); s.failed()) return s;
    } else {
        entry = address;
    }
    group.changed = true;
    group.last_ref = ref;
    group.last_written = address;
    return {};
}

Status failed(int code, std::string_view text, const Group& group, const Subscripts& ref) {
    return failure("PRES73", code, text, group.name, std::span(ref).first(std::size_t(group.kind.nref)));
}

/// The entry of a record that is to change; none when there is no such record. Status 7305: the table had to grow.
Status find_entry(Group& group, const Subscripts& ref, std::int32_t*& entry) {
    entry = nullptr;
    if (Status s = check_references("PREM73", group, ref); s.failed()) return s;
    Status status;
    if (group.lists()) {
        const auto last = std::find_if(group.arrivals.rbegin(), group.arrivals.rend(),
                                       [&ref](const Group::Arrival& a) { return a.ref == ref; });
        if (last != group.arrivals.rend()) entry = &last->address;
    } else {
        if (group.kind.nref == 2 && !group.table.has(ref)) status = reach(group, ref);
        if (status.failed()) return status;
        if (group.table.has(ref) && (group.kind.nref > 1 || ref[0] <= group.highest[0])) entry = &group.table[ref];
    }
    if (entry) return status;
    note(1, "Reference outside pointer table. IDGR:", group.name, ref);
    return Status{condition::outside_table};
}

struct StoredRecord {
    std::int32_t address = 0;  ///< 0: there is none yet
    int length = 0;
};

Status find_record(const Group& group, const Subscripts& ref, std::int32_t entry, StoredRecord& record) {
    // Of several records under one reference, the one that was written last is meant: its rest is still to come.
    const bool unfinished = group.kind.has_chains() && group.last_written > 0 && group.last_ref == ref;
    record.address = unfinished ? group.last_written : entry;
    real first = 0;
    if (record.address > 0 && !read_file(group.file, record.address, first).done())
        return failure("PREM73", -7325, "Error reading from results file.", group.name, ref);
    record.length = whole(first);
    return {};
}

/// Gives a record new room of `length` words. Those that it has come along.
Status move_record(Group& group, const Subscripts& ref, int length, std::int32_t& entry, StoredRecord& record) {
    std::vector<real> words(std::size_t(length), 0);
    const auto old = std::span(words).first(std::size_t(std::max(record.length, 0)));
    if (!old.empty() && !read_file(group.file, record.address, old).done())
        return failure("PREM73", -7325, "Error reading from results file.", group.name, ref);
    words[0] = real(length);
    int address = 0;
    if (find_room(group, ref, length, address).failed())
        return failure("PREM73", -7318, "Error in allocation of result file record.", group.name, ref);
    if (write_new(group, address, length, words).failed())
        return failure("PREM73", -7315, "Error writing to addressable results file.", group.name, ref);
    entry = address;
    group.changed = true;
    if (record.length > 0) give_back(group, record.address, record.length);
    record = {address, length};
    return {};
}

/// Overwrites words from `pos` on. Status 7304: some behind them are left as they were.
Status overwrite(const Group& group, const Subscripts& ref, const StoredRecord& record, int pos,
                 std::span<const real> words) {
    if (pos < 1 || pos > record.length) {
        note(1, "Pointer is outside record size. IDGR:", group.name, ref);
        return Status{condition::behind_record};
    }
    // A new word 1 may also make the record shorter: then its end is free.
    const int shorter = pos == 1 && !words.empty() ? whole(words[0]) : 0, kept = shorter > 0 ? shorter : record.length;
    const std::size_t room = std::size_t(kept - pos + 1);
    if (write_file(group.file, record.address + pos - 1, words.first(std::min(words.size(), room))).failed())
        return failure("PREM73", -7315, "Error writing to addressable results file.", group.name, ref);
    if (kept < record.length) (void)REMS03(group.file, record.address + kept, record.length - kept);
    return Status{words.size() < room ? condition::record_cut : 0};
}

}  // namespace

Status PRES73(std::string_view name, std::span<const real> record) {
    if (results.output == 0) return failure("PRES73", -7308, "Impossible file type.", name);
    if (record.empty()) return failure("PRES73", -7356, "Record is empty or destroyed.", name);
    const int length = whole(record[0]);
    if (length > max_whole || record.size() > std::size_t(max_whole))
        return failure("PRES73", -7318, "Error in allocation of result file record.", name);

    Group* group = nullptr;
    if (Status s = group_for(name, group); s.failed()) return s;
    const GroupKind kind = group->kind;
    if (kind.nref > 0 && length < 0) return {};  // it tells the size of a table
    if (length < 1) return failure("PRES73", -7356, "Record is empty or destroyed.", name);
    const int words = std::max(length, int(record.size()));

    Subscripts ref = references_of(kind, record);
    if (kind.nref == 0) ref[0] = group->highest[0] + 1;
    note(4, "PRES73, IDGR:", name, ref);
    if (Status s = check_references("PRES73", *group, ref); s.failed()) return s;

    if (Status s = load_table(*group); s.failed())
        return failed(-7324, "Error reading from pointer table.", *group, ref);
    const Subscripts highest = group->highest;
    const Status reached = reach(*group, ref);
    if (reached.failed()) return reached;
    auto not_stored = [&](int code, std::string_view text) {
        group->highest = highest;
        return failed(code, text, *group, ref);
    };
    group->at = ref;
    group->next_in_chain = 0;
    if (!group->lists() && !kind.has_chains() && group->table[ref] > 0) {
        note(0, "Record is already established. IDGR:", name, ref);
        return Status{condition::already_stored};
    }
    int address = 0;
    if (find_room(*group, ref, words, address).failed())
        return not_stored(-7318, "Error in allocation of result file record.");
    if (write_new(*group, address, words, record).failed())
        return not_stored(-7315, "Error writing to addressable results file.");
    if (Status s = enter(*group, ref, address); s.failed())
        return not_stored(s.code, "Error writing to pointer table.");
    return int(record.size()) < length ? Status{condition::record_cut} : reached;
}

Status PREM73(std::string_view name, int length, References given, int pos, std::span<const real> words) {
    if (results.output == 0) return failure("PREM73", -7308, "Impossible file type for operation.", name);
    Group* const group = find_output(name);
    if (!group) {
        note(always, "Pointer table does not exist, IDGR:", name);
        return Status{condition::no_table};
    }
    if (layer.md[group->file].disk.read_only)
        return failure("PREM73", -7319, "Writing is not allowed on this file.", name);
    if (pos == 1 && !words.empty()) length = std::max(length, whole(words[0]));  // word 1 is the length
    if (length > max_whole) return failure("PREM73", -7318, "Error in allocation of result file record.", name);
    if (Status s = load_table(*group); s.failed())
        return failure("PREM73", s.code, "Error reading from pointer table.", name);

    const Subscripts ref = given.count > 0 ? subscripts(given, group->dimensions()) : group->at;
    std::int32_t* entry = nullptr;
    const Status found = find_entry(*group, ref, entry);
    if (!entry) return found;
    for (std::size_t i = 0; i < 3; ++i) group->highest[i] = std::max(group->highest[i], ref[i]);
    group->at = ref;

    StoredRecord record;
    if (Status s = find_record(*group, ref, *entry, record); s.failed()) return s;
    const bool chained = group->kind.has_chains(), grows = record.length < length;
    if (chained && grows && record.address > 0)
        return failure("PREM73", -7353,
                       "Data group type 5. IDGR:", std::string(name) + "  cannot be extended by PREM73", ref);
    // A saved record stays as it is until the next one is saved. Only a chained one can't move.
    if (grows || (!chained && record.length > 0 && is_saved(group->file, record.address, record.length)))
        if (Status s = move_record(*group, ref, std::max(length, record.length), *entry, record); s.failed()) return s;
    const Status written = overwrite(*group, ref, record, pos, words);
    return written.done() ? found : written;
}

}  // namespace datamanager
