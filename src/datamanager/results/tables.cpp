// Making, completing and deleting the pointer tables of the output file, and the look-up of groups by name.
#include <algorithm>
#include <array>

#include "datamanager/results/groups.h"
#include "datamanager/storage/layer.h"
#include "datamanager/storage/md_files.h"
#include "datamanager/storage/settings.h"

namespace datamanager {

namespace {

// An empty name counts as blank too.
bool is_blank(std::string_view name) { return name.find_first_not_of(' ') == std::string_view::npos; }

Status kind_of(const Group* group, std::string_view name, GroupKind& kind) {
    // The kind is reset first, so an unknown name leaves type 0 without references. A predefined
    // name without a group gives its kind along with 7309, which callers can tell from 7331.
    kind = {};
    if (group) {
        kind = group->kind;
        return {};
    }
    const auto known = predefined_group(name);
    if (!known) return Status{condition::unknown_group};
    kind = *known;
    return Status{condition::no_table};
}

/// Sizes that are wanted; one below 1 leaves the table open.
Subscripts wanted_size(const References& sizes, int dimensions) {
    Subscripts size{1, 1, 1};
    // A size that is missing or below 1 becomes 0, and dimensions the group doesn't have become 1.
    // For two dimensions {40} gives {40, 0, 1} and {-1} gives {0, 0, 1}.
    for (int i = 0; i < dimensions; ++i) size[i] = i < sizes.count ? std::max(sizes[i], 0) : 0;
    return size;
}

// One open dimension is enough to leave the whole table open.
bool is_open_size(const Subscripts& size) { return std::find(size.begin(), size.end(), 0) != size.end(); }

Status check_size(std::string_view name, const Subscripts& size) {
    if (is_table_size(size)) return {};
    return failure("PTAB73", -7335, "Maximum reference value exceeded. IDGR:", name, size);
}

Status create(std::string_view name, const References& sizes, int code) {
    if (is_blank(name))  // its header could not be read again, nor the selection that holds it
        return failure("PTAB73", -7337, "Pointer table is empty or corrupted, IDGR:", name);
    if (results.groups.size() >= max_groups) return failure("PTAB73", -7334, "Too many pointer tables. IDGR:", name);
    GroupKind kind(code);
    if (const auto known = predefined_group(name)) {
        // For a predefined group only the width is taken from `code`. If the group has type 0 and
        // one reference, 252 becomes 201. This comes before the test below, so the last digit of
        // `code` doesn't matter for such names.
        kind.nref = known->nref;
        kind.type = known->type;
    }
    if (code < 0 || kind.nref > 3) return failure("PTAB73", -7312, "Failure to create pointer table. IDGR:", name);
    // A group without references still has one dimension, which counts its records.
    const Subscripts size = wanted_size(sizes, std::max(kind.nref, 1));
    const bool open = is_open_size(size);
    // The size is tested before add_group, so a refused table leaves no half-made group behind.
    if (!open)
        if (Status s = check_size(name, size); s.failed()) return s;
    Group& group = add_group(results.output, name, kind);
    group.open = open;
    // Nothing is written to the file here. The mark tells that the table differs from what the
    // file holds; an open table gets its size later from complete_table.
    group.changed = true;
    if (!open) group.table.grow(size);
    note(3, "Pointer table created. IDGR:", name, size);
    return {};
}

/// Gives back the room of a record, and of those that hang on it.
Status release_records(const Group& group, std::int32_t address) {
    // With chains, the word in front of a record is the link to the next one and is released with
    // it. A record of 12 words at 700 gives back 13 words from 699.
    const int link = group.kind.has_chains() ? 1 : 0;
    // The count is bounded by the file's highest word, so links that run in a circle can't keep
    // the loop going forever. Without chains `next` stays 0 and one pass is all.
    for (std::int64_t n = layer.md[group.file].highest; n > 0 && address > 0; --n) {
        real length = 0;
        std::int32_t next = 0;
        if (!read_file(group.file, address, length).done()) return Status{-7324};
        if (link != 0 && !read_file(group.file, address - 1, next).done()) return Status{-7324};
        // Word 1 gives the room to be released, so a length below 1 can't belong to a record and
        // nothing is given back for it.
        if (whole(length) < 1) return Status{condition::no_record};
        if (REMS03(group.file, address - link, whole(length) + link).failed()) {
            QDMPAR.IERR = 0;
            return failure("DTAB73", -7328, "Failure to release record.", group.name);
        }
        address = next;
    }
    return {};
}

}  // namespace

Status LDGR73(std::string_view name, GroupKind& kind) { return kind_of(find_input(name), name, kind); }

Status NDGR73(std::string_view name, GroupKind& kind) {
    if (is_blank(name)) {
        kind = {};
        note(always, "Data group name is blank, IDGR:", name);
        return Status{condition::unknown_group};
    }
    const Status status = kind_of(find_output(name), name, kind);
    // Groups of other files are asked only when the name is neither in the output file nor
    // predefined. A match gives the kind with 7309, since the output file itself has no table.
    if (status.code != condition::unknown_group) return status;
    // Another file may tell what kind it is.
    for (const auto& group : results.groups)
        if (group->key == name_key(name)) {
            kind = group->kind;
            return Status{condition::no_table};
        }
    return status;
}

std::vector<DataGroup> groups_of_input() {
    std::vector<DataGroup> all;
    for (const auto& group : results.groups) {
        if (group->file != results.input) continue;
        const auto n = std::size_t(group->dimensions());
        // An open table has no settled size yet, so the highest references in use stand in for it.
        const Subscripts& size = group->open ? group->highest : group->table.size;
        all.push_back({group->name, group->kind, References(std::span(size).first(n)),
                       References(std::span(group->highest).first(n))});
    }
    return all;
}

Status PTAB73(std::string_view name, References sizes, int code) {
    if (results.output == 0) return failure("PTAB73", -7308, "Impossible file type.", name);
    if (layer.md[results.output].disk.read_only)
        return failure("PTAB73", -7319, "Writing is not allowed on this file.", name);
    Group* const group = find_output(name);
    if (!group) return create(name, sizes, code);

    Subscripts size = wanted_size(sizes, group->dimensions());
    // An open table that is asked to be open again stays so. Any other request settles it first,
    // since sizes can only be compared with a completed table.
    if (is_open_size(size) && group->open) return Status{condition::table_exists};
    if (Status s = complete_table(*group); s.failed()) return s;
    note(1, "Pointer table already exists. IDGR:", name);
    const Subscripts& old = group->table.size;
    for (std::size_t i = 0; i < 3; ++i) {
        // An open dimension keeps its present extent. With a table of {40, 5, 1}, {60, -1} asks
        // for {60, 5, 1}, while {30, 9} returns 7333 and doesn't enlarge the second dimension
        // either.
        if (size[i] == 0) size[i] = old[i];
        if (size[i] >= old[i]) continue;
        note(0, "WARNING PTAB73, Attempt to reduce pointer table size is ignored. IDGR:", name, size);
        return Status{condition::size_kept};
    }
    if (size == old) {
        note(1, "Pointer table already has requested size. IDGR:", name);
        return Status{condition::table_exists};
    }
    if (Status s = check_size(name, size); s.failed()) return s;
    // A group restored by CSEL73 has no entries in memory yet. They must be loaded before the
    // table grows, or the addresses on the file would be missing from it.
    if (Status s = load_table(*group); s.failed())
        return failure("PTAB73", s.code, "Error reading from pointer table.", name);
    group->table.grow(size);
    group->changed = true;
    return Status{condition::table_exists};
}

Status PTCL73(std::string_view name) {
    if (Group* const group = find_output(name)) return complete_table(*group);
    GroupKind kind;
    // Without an output file there is nothing to settle. Otherwise NDGR73 only serves to tell 7309
    // from 7331, and the kind is dropped.
    return results.output == 0 ? Status{} : NDGR73(name, kind);
}

Status DTAB73(std::string_view name) {
    if (results.output == 0) return failure("DTAB73", -7308, "Impossible file type for operation.", name);
    Group* const group = find_output(name);
    Status status;
    // A table without records returns 7309, but is still deleted below if the group exists.
    if (!group || group->highest[0] == 0) {
        note(1, "Pointer table does not exist, IDGR:", name);
        status = Status{condition::no_table};
    }
    // Groups of the hierarchy are left as they are, with their records.
    if (!group || is_hierarchy(group->name)) return status;
    if (layer.md[group->file].disk.read_only)
        return failure("DTAB73", -7319, "Writing is not allowed on this file.", name);
    note(3, "DTAB73, Release of data group, IDGR:", name);

    if (Status s = complete_table(*group); s.failed()) return s;
    if (Status s = load_table(*group); s.failed())
        return failure("DTAB73", s.code, "Error reading pointer table.", name);
    std::vector<std::int32_t> entries = group->table.packed();
    // With fewer than two references, entries beyond the highest number are unused and are cut
    // off: of 100 entries with 12 in use, 12 are visited. With more references the used ones may
    // lie anywhere in the table, so all are visited unless there are no records.
    if (group->kind.nref < 2 || group->highest[0] == 0) entries.resize(std::size_t(group->highest[0]));
    // The selection's entry is cleared before anything is released, so CSEL73 doesn't follow an
    // address to room that has been given back.
    if (group->in_selection != 0 && write_link(group->file, group->in_selection, std::array{0}).failed())
        return failure("DTAB73", -7314, "Error writing to pointer table.", name);
    for (const std::int32_t address : entries) {
        const Status s = address > 0 ? release_records(*group, address) : Status{condition::no_record};
        // The loop goes on after an error, to release as many records as it can. The first failure
        // is kept, while a condition such as an empty entry can be replaced by a later one.
        if (!status.failed() && !s.done()) status = s;
    }
    // A header address of 0 means the table was never placed on the file, so only the group in
    // memory has to go.
    if (group->header != 0 && REMS03(group->file, int(group->header), group->placed_words).failed())
        return failure("DTAB73", -7322, "Failure to release pointer table.", name);
    remove_groups([group](const Group& g) { return &g == group; });
    return status;
}

}  // namespace datamanager
