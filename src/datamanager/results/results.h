// Results files: typed records that are found again by name and reference values.
//
// All records of one name are a data group. Its pointer table on the file holds the address of each record; up to three
// reference values (node, load case, ...) are the subscripts. The groups of one superelement are a selection, and a
// file holds as many selections as one likes. A record is an array of reals: word 1 is its length in words, the
// reference values follow, and integers are stored as reals.
//
// The layer reads from one input file and writes to one output file; these may be the same.
//
//     if (OPEN73(8, "", "KORVA1", ".KIZ", "NEW") == "ERROR") ...   the file becomes the output
//     PRES73("W1MATRIX", record);  ...  PSEL73(1);                 from now on the records can be found
//     SRES73(8, 0);  CSEL73(1);                                    the file becomes the input too
//     GRES73("W1MATRIX", {3, 1}, record);
//
// Lines go to the print unit of the storage layer. Statuses above 0 are conditions, most callers accept some of them.
#pragma once

#include <array>
#include <cstdint>
#include <initializer_list>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "base/fixed.h"
#include "base/status.h"

namespace datamanager {

/// The conditions that callers test.
namespace condition {
inline constexpr int end_of_group = 7303;    ///< no more records; the next call begins again
inline constexpr int record_cut = 7304;      ///< longer than the room or the words given; the rest is still to come
inline constexpr int outside_table = 7305;   ///< reading: no such references; writing: the table has grown
inline constexpr int no_record = 7306;       ///< nothing under these references
inline constexpr int already_stored = 7307;  ///< the first record stays
inline constexpr int no_table = 7309;        ///< the name is known, but has no records on this file
inline constexpr int table_exists = 7310;    ///< it was there, and is at least as large as asked for
inline constexpr int table_open = 7321;      ///< no sequence before the table is completed
inline constexpr int unknown_group = 7331;   ///< the name is not known at all
inline constexpr int behind_record = 7332;   ///< the position is not within the record
inline constexpr int size_kept = 7333;       ///< a table does not shrink
inline constexpr int empty_file = 7341;      ///< no selection yet
inline constexpr int selection_replaced = 7342;
inline constexpr int no_selection = 7345;   ///< a selection of this number is not there
inline constexpr int more_follow = 7351;    ///< further records under the same references: GREC73 gives them
inline constexpr int last_of_chain = 7352;  ///< the last one under these references
}  // namespace condition

/// Whether a record was read to its end; others may follow under the same references.
constexpr bool is_whole_record(Status status) {
    return status.done() || status.code == condition::more_follow || status.code == condition::last_of_chain;
}
/// Whether nothing stands under the references that were asked for.
constexpr bool is_missing(Status status) {
    return status.code == condition::outside_table || status.code == condition::no_record ||
           status.code == condition::no_table;
}

/// Word 1 and the references are reals: beyond this, neighbours are equal.
inline constexpr int max_whole = 16'777'215;
/// A whole number that is stored as a real; beyond max_whole in either direction the next one, 0 for no number.
int whole(real value);

/// Up to three reference values, `{load_case, node}`.
struct References {
    int count = 0;
    std::array<int, 3> at{};

    References() = default;
    References(std::initializer_list<int> values) : References(std::span(values.begin(), values.size())) {}
    References(std::span<const int> values) {
        for (int v : values)
            if (count < 3) at[count++] = v;
    }
    int& operator[](int i) { return at[i]; }
    int operator[](int i) const { return at[i]; }
    friend bool operator==(const References&, const References&) = default;
};

/// The digits of a kind code: 52 is type 5 with two references, 252 the same with width 2.
struct GroupKind {
    int nref = 0;   ///< reference values; without any, records are found by their number 1, 2, ...
    int type = 0;   ///< 0, 1 results and matrices; 2, 3 model and loads; 4 texts; 5 several records a reference
    int width = 1;  ///< 2: from a text file with 24 columns a number

    GroupKind() = default;
    explicit GroupKind(int code) : nref(code % 10), type(code / 10 % 10), width(code < 200 ? 1 : code / 100) {}
    int code() const { return (width > 1 ? 100 * width : 0) + 10 * type + nref; }
    /// On interface files, too, records begin with their length.
    bool counts_itself() const { return type < 2; }
    bool has_texts() const { return type == 4; }
    /// Several records may stand under the same references: each has, in front of it, a link to the next one.
    bool has_chains() const { return type == 5; }
    friend bool operator==(const GroupKind&, const GroupKind&) = default;
};
/// Kind code of texts with a reference. Those without one are DATE and TEXT.
inline constexpr int text_code = 41;

// Files

/// Opens dir + name + ext as a results file on an MD-file, and makes it the input (OLD, READ) or the output (any other
/// status of MAOP02). Returns RESULTS, EMPTY or ERROR.
[[nodiscard]] std::string OPEN73(int file, std::string_view dir, std::string_view name, std::string_view ext,
                                 std::string_view status);

/// Chooses the open MD-files that are read from and written to. 0 leaves a side as it is, a negative number takes this
/// file away from it. `print` is the layer's print switch: 1 notes, 3 traces. Status 7341: the input is empty.
Status SRES73(int input, int output, int print = 0);
int input_file();  ///< 0: none
int output_file();

/// Makes the groups of a selection of the input file known; 0 takes the first one. `found` tells its number.
Status CSEL73(int selection, int* found = nullptr);
/// Saves the groups written to the output file as a selection. Status 7342: it was there, and is replaced.
Status PSEL73(int selection);
/// Lets go of the groups of both files, or of one `only`, but for HIERARCH and HSUPTRAN. What PSEL73 has not saved is
/// lost.
Status RSEL73(int only = 0);
/// Closes both files.
Status CLOS73();

// Groups

/// A data group as the layer knows it.
struct DataGroup {
    std::string name;
    GroupKind kind;
    References sizes;    ///< extent of the pointer table; for a group without references its length
    References highest;  ///< highest reference values in use
};
/// The groups of the input file that are known now, in the order of the selection.
std::vector<DataGroup> groups_of_input();
/// The kind of a predefined group: these need no pointer table to be known.
std::optional<GroupKind> predefined_group(std::string_view name);

/// Kind of a group of the input (output) file, else of a predefined one (7309); 7331 for an unknown name.
Status LDGR73(std::string_view name, GroupKind& kind);
Status NDGR73(std::string_view name, GroupKind& kind);

/// Gives a group of the output file a pointer table of this size, or a larger one than it has; {-1} leaves the size
/// open until PTCL73. The kind of a predefined group is known, any other takes it from `code`.
Status PTAB73(std::string_view name, References sizes, int code);
/// Settles the size of a table that was left open.
Status PTCL73(std::string_view name);
/// Deletes a group of the output file with its records.
Status DTAB73(std::string_view name);

/// Number of records of a group of the input file and its highest references; `highest.count` is their number.
Status GNRC73(std::string_view name, int& records, References& highest);
/// Begins the sequence of GREC73 anew. An order other than 0 says which reference runs fastest: 1 the last one; 2 with
/// two references the first, with three the third, then the first; 3 the first.
Status RSET73(std::string_view name, int order = 0);

// Records

/// Writes a record. The words given may be fewer than word 1 says: PREM73 brings the rest.
Status PRES73(std::string_view name, std::span<const real> record);
/// Overwrites words of a record from word `pos` on. The record grows to `length` when it is shorter; a smaller word 1
/// shortens it.
Status PREM73(std::string_view name, int length, References ref, int pos, std::span<const real> words);

/// Reads the record under these references, as much as there is room for; `nwr` tells the words read.
Status GRES73(std::string_view name, References ref, std::span<real> record, int* nwr = nullptr);
/// The same for a whole record, whatever its length.
Status GRES73(std::string_view name, References ref, std::vector<real>& record);
/// Reads the next record of a group.
Status GREC73(std::string_view name, std::span<real> record, int* nwr = nullptr);
Status GREC73(std::string_view name, std::vector<real>& record);
/// Reads a record from word `pos` on.
Status GREM73(std::string_view name, References ref, int pos, std::span<real> words, int* nwr = nullptr);

/// A record of texts. DATE and TEXT have lines only, and references that are two free numbers.
struct TextRecord {
    std::string name;
    std::vector<std::string> lines;
    int columns = 72;  ///< of each line; at most 64 are kept where there is a name
};
Status PTXT73(std::string_view name, References ref, const TextRecord& text);
Status GTXT73(std::string_view name, References ref, TextRecord& text);

}  // namespace datamanager
