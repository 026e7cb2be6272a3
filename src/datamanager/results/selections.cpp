// Results files and their selections. The header of a file has an item for each selection, which leads to a table of
// the addresses of its groups' headers.
#include <algorithm>
#include <array>

#include "datamanager/results/chunks.h"
#include "datamanager/results/groups.h"
#include "datamanager/storage/file_header.h"
#include "datamanager/storage/layer.h"
#include "datamanager/storage/md_files.h"
#include "datamanager/storage/reports.h"
#include "frame/files.h"
#include "frame/texts.h"

namespace datamanager {

namespace {

// Both searches of the header chain count only items that aren't RESULTS. The 1000th of them ends
// the walk with a failure, -7346 when reading and -7344 when writing, while the number of
// selections is not limited here.
constexpr int max_other_items = 999;

/// Called while a file can still be written, before it is closed.
Status let_go(int file) {
    Status status;
    // A scratch file gets no tables written, and how the release of its chunks ends is ignored.
    // For other files the first failure is the one reported: a failed save is not hidden by the
    // release that follows.
    if (!layer.md[file].scratch) {
        status = save_placed_tables(file);
        const Status released = release_chunks(file);
        if (!status.failed()) status = released;
    } else {
        (void)release_chunks(file);
    }
    // The groups go and the file stops being input or output even when saving failed. Otherwise
    // later calls would still work with the number of a file that is being closed.
    remove_groups([file](const Group& g) { return g.file == file; });
    if (results.input == file) results.input = 0;
    if (results.output == file) results.output = 0;
    return status;
}

/// Looks whether there is a selection in the file.
Status find_results(int file) {
    // One RESULTS item is enough, whatever selection it belongs to. The condition is no failure,
    // so SRES73 still accepts such a file as input.
    HeaderChain chain(file);
    HeaderItem item;
    while (chain.next(item)) {
        if (item.name != "RESULTS") continue;
        if (results.print > 0) print("(5X,'MD-file:',I5,' is direct access Results file.')", file);
        return {};
    }
    if (results.print > 0) print("(5X,'MD-file:',I5,' is empty.')", file);
    return Status{condition::empty_file};
}

/// The item of a selection; 0 stands for the first one.
Status find_selection(int file, int& selection, std::int64_t& header) {
    HeaderChain chain(file);
    HeaderItem item;
    int others = 0;
    while (chain.next(item)) {
        const bool sound = item.name == "RESULTS" && item.words.size() >= 3;
        // Word 1 of an item is the selection number and word 2 the address of its header, as
        // enter_selection stores them. With items for 5 and then 2 in the chain, 0 takes 5 and
        // writes that number back into `selection`, while 2 passes over the first item.
        if (sound && (selection == 0 || selection == item.words[1])) {
            selection = item.words[1];
            header = item.words[2];
            return {};
        }
        if (item.name != "RESULTS" && ++others > max_other_items)
            return failure("CSEL73", -7346, "Superelement result data not found. IREF:", item.name,
                           std::array{selection});
    }
    // Damage is asked about only when nothing matched, so a selection that stands in front of the
    // damaged place is still found.
    if (chain.damaged())
        return failure("CSEL73", -7325, "Error reading addressable result file.", {}, std::array{selection});
    note(1, "Specified Reference not found. IREF:", {}, std::array{selection});
    return Status{condition::no_selection};
}

/// Makes a group known by its header in the file.
Status restore_group(int file, int selection, std::int64_t address, std::int64_t in_selection) {
    GroupHeader header;
    if (Status s = read_header(file, address, header); !s.done())
        return failure("CSEL73", s.code, "*** Pointer table header is empty or destroyed.", header.name,
                       std::array{file, int(address)});
    // A group that is already known is filled anew in its place, so the limit counts only for a
    // name that needs another entry.
    Group* group = find_group(file, header.name);
    if (!group && results.groups.size() >= max_groups)
        return failure("CSEL73", -7334, "Maximum number of Pointer tables exceeded.", header.name);
    if (!group) group = &add_group(file, header.name, header.kind);
    // The group may be one of the hierarchy that another selection has left.
    Group fresh;
    // The whole object is overwritten below, which sets every field not named here back to its
    // default. Name and key must therefore be carried over from the old one first.
    fresh.name = std::move(group->name);
    fresh.key = group->key;
    fresh.kind = header.kind;
    fresh.file = file;
    fresh.selection = selection;
    fresh.highest = header.highest;
    fresh.table.size = header.size;
    fresh.header = address;
    // This is the address of the word in the selection's table that leads to this group. DTAB73
    // writes 0 there when it deletes the group.
    fresh.in_selection = in_selection;
    fresh.placed_table = header.table;
    // Only a table that directly follows its header is counted with it, and DTAB73 gives back
    // placed_words in one go. A header of 20 words at 500 with its table at 520 and 12 entries
    // makes 20 + 1 + 12 = 33 words; with the table elsewhere it is 20.
    const bool in_one_piece = header.table == address + header.words;
    fresh.placed_words = header.words + (in_one_piece ? 1 + header.entries() : 0);
    // Only the header has been read so far. Whoever needs the entries has to call load_table
    // first, as PTAB73 and DTAB73 do.
    fresh.loaded = false;
    fresh.order = results.order;
    *group = std::move(fresh);
    note(3, "CSEL73, Data group restored, IDGR:", group->name);
    return {};
}

/// Writes the headers' addresses of a selection to a new table. `address` is that of its header.
Status write_selection(int file, int selection, const std::vector<Group*>& groups, std::int64_t& address) {
    const int n = int(groups.size());
    // The header is packed twice: first to learn its length, which decides the room needed and
    // where the table begins, then again with the table's address in it.
    GroupHeader header{std::string(selection_group), GroupKind(1), 0, {n, 1, 1}, {n, 1, 1}, 0};
    header.words = std::int64_t(header.packed().size());
    int at = 0;
    // Behind the header come one word for the selection number and one for each group, so three
    // groups take header.words + 4. A selection without groups is written too, with the number
    // alone.
    if (IAMS03(file, header.words + 1 + n, at).failed())
        return failure("PSEL73", -7318, "Error in allocation of result file record.");
    address = at;
    header.table = address + header.words;
    std::vector<std::int32_t> words = header.packed();
    words.push_back(selection);
    for (const Group* group : groups) words.push_back(std::int32_t(group->header));
    if (write_file(file, address, words).failed()) return failure("PSEL73", -7314, "Error writing to pointer table.");
    // The groups learn their place in the table only after it has been written. The first address
    // stands one word behind header.table, the same count that CSEL73 uses when it restores them.
    for (int k = 0; k < n; ++k) groups[k]->in_selection = header.table + 1 + k;
    return {};
}

/// Puts items in the place of the last one, IEND. Their first name is what leads to them, since readers stop at that of
/// IEND and don't look behind it.
Status replace_end(int file, const HeaderItem& end, std::span<const std::int32_t> items) {
    // This is the number of words the name takes. What follows the name is written first and the
    // name last, so if the first write fails, the old IEND is still in place and the chain ends
    // where it did.
    const std::size_t name = std::size_t(end.body() - end.at);
    if (!write_file(file, end.body(), items.subspan(name)).failed() &&
        !write_link(file, end.at, items.first(name)).failed())
        return {};
    return failure("PSEL73", -7315, "Error writing to addressable results file.");
}

/// Enters a selection in the file's header. `replaced` is the address that it had there before.
Status enter_selection(int file, int selection, std::int64_t address, std::int64_t& replaced) {
    constexpr int item_words = 8;
    HeaderChain chain(file);
    HeaderItem item;
    int others = 0;
    while (chain.next(item) && item.name != "IEND") {
        // For a known selection only the address word changes. The new table is already on the
        // file by then, and the old address goes back to PSEL73, which releases that room
        // afterwards.
        if (item.name == "RESULTS" && item.words.size() >= 3 && item.words[1] == selection) {
            replaced = item.words[2];
            return write_link(file, item.body() + 2, std::array{std::int32_t(address)});
        }
        if (item.name != "RESULTS" && ++others > max_other_items)
            return failure("PSEL73", -7344, "Impossible to update file key table.");
    }
    // Without this test a chain that broke off would leave `item` at something other than IEND,
    // and the new items would be written over it.
    if (chain.damaged()) return failure("PSEL73", -7324, "Error reading pointer table.");

    std::vector<std::int32_t> items = packed_item("RESULTS", std::array{selection, int(address), 0, 0});
    const std::vector<std::int32_t> end = packed_item("IEND", std::array{0, 0, 0, 0});
    items.insert(items.end(), end.begin(), end.end());
    // The new item and the IEND behind it start where the old IEND stands and take 16 words. With
    // item.at at 100, last_word must be at least 117 for them to stay in this block.
    if (item.at + 2 * item_words < chain.last_word) return replace_end(file, item, items);

    // The block is full: the chain goes on in a new one.
    const int block = QDMPAR.NWR;
    int next = 0;
    if (IAMS03(file, block, next).failed())
        return failure("PSEL73", -7318, "Error in allocation of result file record.");
    // The new block is filled before IEXT takes the place of IEND in the old one. In the other
    // order a failed write would leave the chain leading into a block without valid items.
    if (write_file(file, next, items).failed())
        return failure("PSEL73", -7315, "Error writing to addressable results file.");
    return replace_end(file, item, packed_item("IEXT", std::array{0, next, block, 0}));
}

}  // namespace

int input_file() { return results.input; }
int output_file() { return results.output; }

std::string OPEN73(int file, std::string_view dir, std::string_view name, std::string_view ext,
                   std::string_view status) {
    const std::string path = frame::FILNAM(dir, name, ext);
    // At most seven characters of the status count, and blanks around them are dropped. OLD and
    // READ make the file the input; any other word makes it the output.
    const std::string asked(frame::trimmed(status.substr(0, 7)));
    const bool existing = asked == "OLD" || asked == "READ";
    auto refused = [&path]() -> std::string {
        print("(' Error from OPEN73: Could not open file.',/,' File name: ',A)", path);
        QDMPAR.IERR = 0;
        return "ERROR";
    };
    if (!layer.is_file(file)) {
        std::string error = refused();
        print("(' Illegal MD-file number=',I5)", file);
        return error;
    }
    (void)MACL02(file);
    // A positive code left in IERR is cleared before opening, a negative one stays.
    QDMPAR.IERR = std::min(QDMPAR.IERR, 0);
    // MAOP02 gets its own copy, which it may change: EMPTY is looked for in it below, and for an
    // output file it is the value returned.
    std::string opened = asked;
    if (MAOP02(file, opened, path).failed()) return refused();
    if (existing && opened == "EMPTY") print("(' Warning from OPEN73: Old file is empty.',/,' File name: ',A)", path);
    // The 0 leaves the other side as it was. The print switch is not passed on, so opening a file
    // sets it to 0 until SRES73 is called with another value.
    const Status selected = existing ? SRES73(file, 0) : SRES73(0, file);
    if (selected.failed()) return refused();
    return existing ? "RESULTS" : opened;
}

Status SRES73(int input, int output, int print_switch) {
    // The hook is set on each call, before a file is chosen, so that files of this layer are let
    // go of by let_go when they are closed.
    layer.before_close = let_go;
    results.print = print_switch;
    // Both numbers are tested before either side changes, so a refused call leaves input and
    // output as they were. Zero and negative numbers need no open file.
    for (const int file : {input, output})
        if (file > 0 && !is_open(file)) return failure("SRES73", -7308, "Impossible file type.", {}, std::array{file});

    Status status;
    // A negative number acts only on the file that is chosen now: -8 takes file 8 away, but does
    // nothing when the input is 9.
    if (input < 0 && results.input == -input) results.input = 0;
    if (input > 0) {
        if (results.print > 0) print("(5X,'Input  result file is DORIAX      MD-file',I4)", input);
        // The search runs only when the input changes. Choosing an empty file a second time
        // therefore returns no 7341.
        if (results.input != input) status = find_results(input);
        results.input = input;
        // What was written can only be read in sequence when its tables are complete.
        for (const auto& group : results.groups)
            if (group->file == input)
                if (Status s = complete_table(*group); s.failed()) return s;
    }
    if (output < 0 && results.output == -output) results.output = 0;
    if (output > 0) {
        if (results.print > 0) print("(5X,'Output result file is DORIAX      MD-file',I4)", output);
        results.output = output;
    }
    return status;
}

Status CSEL73(int selection, int* found) {
    const int file = results.input;
    if (file == 0) return {};
    // Tables are saved before the groups are dropped, because changes that exist only in memory
    // would be lost with them.
    if (Status s = save_placed_tables(file); s.failed())
        return failure("CSEL73", s.code, "Error writing to pointer table.");
    // Groups of other files stay, and so do the hierarchy and HSUPSTAT when they have records. If
    // the new selection has a group of the same name, restore_group fills it from there.
    remove_groups([file](const Group& g) {
        const bool kept = (is_hierarchy(g.name) || g.name == "HSUPSTAT") && g.highest[0] > 0;
        return g.file == file && !kept;
    });

    std::int64_t address = 0;
    // The old groups are gone by now. After 7345 only the kept ones are still known for this file.
    if (Status s = find_selection(file, selection, address); !s.done()) return s;
    if (found) *found = selection;
    GroupHeader header;
    const Status read = read_header(file, address, header);
    // An address that leads to a readable header of another name is refused with -7337, so that
    // its entries aren't taken for the headers of groups.
    if (!read.done() || header.name != selection_group)
        return failure("CSEL73", read.done() ? -7337 : read.code, "*** Pointer table header is empty or destroyed.",
                       header.name, std::array{file, int(address)});
    std::vector<std::int32_t> headers(std::size_t(header.highest[0]));
    if (!headers.empty() && !read_file(file, header.table + 1, headers).done())
        return failure("CSEL73", -7324, "Error reading pointer table.", {}, std::array{file, int(header.table)});
    for (std::size_t k = 0; k < headers.size(); ++k) {
        // DTAB73 leaves 0 in the place of a deleted group, and such places are passed over.
        if (headers[k] < 1) continue;
        if (Status s = restore_group(file, selection, headers[k], header.table + 1 + std::int64_t(k)); !s.done())
            return s;
    }
    return {};
}

Status PSEL73(int selection) {
    const int file = results.output;
    if (file == 0) return {};
    // The number 0 only brings a warning and is saved. CSEL73 takes 0 as the first selection of
    // the file, so it can't ask for this one by number.
    if (selection == 0)
        print("(5X,'** Superelement reference',I5,' should not be used.',/,5X,'it may not be uniquely restored.')",
              selection);
    std::vector<Group*> groups;
    for (const auto& group : results.groups) {
        if (group->file != file) continue;
        // Tables of all groups of the file are completed and saved, also of those that belong to
        // another selection and don't enter the list below.
        if (Status s = complete_table(*group); s.failed()) return s;
        if (Status s = save_table(*group); s.failed())
            return failure("PSEL73", s.code, "Error writing to pointer table.", group->name);
        // A group without a selection joins this one. Of groups with selections 0, 2 and 3,
        // PSEL73(2) enters the first two and leaves the third alone.
        if (group->selection != 0 && group->selection != selection) continue;
        group->selection = selection;
        groups.push_back(group.get());
        note(3, "PSEL73, Data group header saved, IDGR:", group->name);
    }

    std::int64_t address = 0, replaced = 0;
    // The order matters: the new table is written, then the file's header is turned to it, and
    // only then is the old table released. A failure on the way leaves the old selection's room
    // untouched.
    if (Status s = write_selection(file, selection, groups, address); s.failed()) return s;
    if (Status s = enter_selection(file, selection, address, replaced); s.failed()) return s;
    GroupHeader old;
    if (replaced != 0 && read_header(file, replaced, old).done() && old.name == selection_group)
        (void)REMS03(file, int(replaced), old.words + 1 + old.entries());
    (void)release_chunks(file);
    if (FLSH02(file).failed()) return failure("PSEL73", -7315, "Error writing to addressable results file.");
    if (replaced == 0) return {};
    note(2, "Superelement reference already exists,", {}, std::array{selection});
    return Status{condition::selection_replaced};
}

Status RSEL73(int only) {
    Status status;
    // Choices of input and output stay; only groups are dropped. Unlike in CSEL73, hierarchy
    // groups remain even without records, and HSUPSTAT gets no exception of its own.
    for (const int file : {results.input, results.output}) {
        if (file == 0 || (only != 0 && file != only)) continue;
        if (Status s = save_placed_tables(file); s.failed())
            status = s;  // the groups stay: the call can be repeated
        else
            remove_groups([file](const Group& g) { return g.file == file && !is_hierarchy(g.name); });
    }
    return status;
}

Status CLOS73() {
    Status status;
    // When one file is both input and output, is_open keeps it from being closed a second time. A
    // failure with one file doesn't stop the other from being closed.
    for (const int file : {results.output, results.input})
        if (file != 0 && is_open(file) && MACL02(file).failed()) status = Status{-7349};
    if (status.failed()) print("(' *** ERROR CLOS73, FLAG=',I6,' Error closing result file.')", status.code);
    results.input = results.output = 0;
    return status;
}

}  // namespace datamanager
