// The data groups that the layer knows, each with its pointer table in memory, and the way such a table stands in a
// file.
//
// In the file a table begins with a header: the group's name (packed, 3 words), the number of words that follow (the
// "form": 5, or 7 and 9 when sizes are too large to share a word), the kind code, the address of entry 0, and the
// highest references and sizes. Entry 0 follows, then one address for each combination of references, the last one
// running fastest; 0 where there is no record.
#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "base/status.h"
#include "datamanager/results/results.h"
#include "datamanager/storage/words.h"

namespace datamanager {

/// References, or sizes, of all three dimensions; those that a group does not have are 1.
using Subscripts = std::array<int, 3>;

/// Addresses of records by references. Memory has room beyond the size, so that a table can grow by one reference at a
/// time.
class PointerTable {
public:
    Subscripts size{0, 1, 1};

    bool has(const Subscripts& ref) const;
    std::int32_t& operator[](const Subscripts& ref) { return entries_[index(ref)]; }
    /// Enlarges the table; the sizes are none below the present ones.
    void grow(const Subscripts& to);

    /// All entries as they stand in a file.
    std::vector<std::int32_t> packed() const;
    void unpack(const Subscripts& sizes, std::vector<std::int32_t> entries);

private:
    std::size_t index(const Subscripts& ref) const {
        return (std::size_t(ref[0] - 1) * std::size_t(room_[1]) + std::size_t(ref[1] - 1)) * std::size_t(room_[2]) +
               std::size_t(ref[2] - 1);
    }
    Subscripts room_{0, 1, 1};
    std::vector<std::int32_t> entries_;
};

struct Group {
    std::string name;
    std::uint64_t key = 0;  ///< the name as a number, for the search
    GroupKind kind;
    int file = 0;
    int selection = 0;     ///< 0: not saved yet
    Subscripts highest{};  ///< highest references in use

    /// With two or three references the sizes of an open table are not known before its last record: it only lists the
    /// records.
    bool open = false;
    struct Arrival {
        Subscripts ref;
        std::int32_t address;
    };
    std::vector<Arrival> arrivals;
    PointerTable table;

    // Its place in the file
    std::int64_t header = 0;        ///< address of the header; 0: none yet
    std::int64_t in_selection = 0;  ///< address of the entry for this group in the selection's table
    std::int64_t placed_words = 0;  ///< header and table as they stand there
    std::int64_t placed_table = 0;  ///< address of entry 0
    bool loaded = true;             ///< false: the entries are still in the file only
    bool changed = false;           ///< memory is newer than the file

    // Sequential reading, and the record written last
    static constexpr Subscripts before_first{0, 1, 1};
    Subscripts at = before_first;
    int order = 1;
    std::int32_t next_in_chain = 0;
    std::int64_t chain_length = 0;  ///< records read from the present chain
    Subscripts last_ref{};
    std::int32_t last_written = 0;

    /// Last record of each chain that was written to, by the address of its first one.
    std::unordered_map<std::int32_t, std::int32_t> tails;

    bool lists() const { return open && kind.nref > 1; }
    int dimensions() const { return kind.nref > 1 ? kind.nref : 1; }
};

/// State of the results layer.
struct Results {
    int input = 0, output = 0;
    int print = 0;
    int order = 1;                               ///< for groups to come
    std::vector<std::unique_ptr<Group>> groups;  ///< in the order of their selections
    Group *last_read = nullptr, *last_written = nullptr;
};
extern Results results;

inline constexpr std::size_t max_groups = 200;
/// Whether a file can hold a pointer table of these sizes.
bool is_table_size(const Subscripts& size);

/// These groups describe the hierarchy of superelements, and are wanted whichever selection is current.
inline bool is_hierarchy(std::string_view name) { return name == "HIERARCH" || name == "HSUPTRAN"; }

std::uint64_t name_key(std::string_view name);
Group* find_group(int file, std::string_view name);
/// The group for reading: of the input file, else of the output file.
Group* find_input(std::string_view name);
Group* find_output(std::string_view name);
Group& add_group(int file, std::string_view name, GroupKind kind);
/// Removes the groups for which `condition` holds.
template <class Condition>
void remove_groups(Condition condition) {
    std::erase_if(results.groups, [&](const std::unique_ptr<Group>& g) { return condition(*g); });
    results.last_read = results.last_written = nullptr;
}

/// The group that holds the headers of a selection: entry 0 of its table is the selection's number.
inline constexpr std::string_view selection_group = "PTAB";

/// A group's header in a file.
struct GroupHeader {
    std::string name;
    GroupKind kind;
    std::int64_t table = 0;  ///< address of entry 0
    Subscripts highest{}, size{};
    std::int64_t words = 0;  ///< of the header itself

    std::int64_t entries() const;  ///< without entry 0
    std::vector<std::int32_t> packed() const;
};
/// Status -7337: there is no sound header; -7325: it can't be read.
Status read_header(int file, std::int64_t address, GroupHeader& header);

/// Brings the entries of a table into memory.
Status load_table(Group& group);
/// Settles the size of an open table. Status 7307: a record was left out, its references were taken.
Status complete_table(Group& group);
/// Writes a table that has changed to the file. It finds a new place when it has outgrown its old one, or when that
/// holds the table that was saved.
Status save_table(Group& group);
/// The same for all groups of a file that have a place, before they are let go.
Status save_placed_tables(int file);

/// Hangs a record behind the others under its references.
Status append_to_chain(Group& group, std::int32_t first, std::int32_t record);

// Transfers that check the address against the file, without a report: addresses come from files.
Status read_file(int file, std::int64_t address, Words words);
Status write_file(int file, std::int64_t address, ConstWords words);
/// Whether the file was saved with these words. A program that dies leaves it so, and they must still be right then.
bool is_saved(int file, std::int64_t address, std::int64_t words);
/// Writes words that lead to a record or a table. Saved ones change on the disk after all else.
Status write_link(int file, std::int64_t address, std::span<const std::int32_t> words);

/// The references that a record holds itself; -1 where it ends before.
Subscripts references_of(GroupKind kind, std::span<const real> record);
Subscripts subscripts(const References& ref, int dimensions);

/// Prints a note when the print switch is at this level or above it.
void note(int level, std::string_view text, std::string_view name, std::span<const int> ref = {});
inline constexpr int always = INT32_MIN;
/// Reports an error and returns it. When the storage layer has refused to write on a file that is only read, that is
/// what it says: -7319.
Status failure(std::string_view routine, int code, std::string_view text, std::string_view name = {},
               std::span<const int> ref = {});

}  // namespace datamanager
