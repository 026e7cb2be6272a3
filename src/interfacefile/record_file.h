// Interface files: named records of reals, some with lines of text, that travel between programs as cards of text or as
// unformatted records.
//
//     GNODE     1.01000000E+02  1.00000000E+00  6.00000000E+00  1.23456000E+05      name and four values
//     GELMNT1   5.01000000E+02  1.00000000E+00  2.40000000E+01  0.00000000E+00
//               1.00000000E+00  4.00000000E+00  3.00000000E+00  2.00000000E+00      a blank name goes on
//
// An unformatted file holds the same cards as records of 8 characters and four reals. Most records are as long as their
// cards, so they come back with zeros up to the next multiple of four.
//
//     RecordFile in(records::unit(4));
//     InterfaceRecord record;
//     IoStatus status;
//     while ((status = REDREC(in, record))) ...
//     if (status.code != records::io::end_of_file) ...      in.lines() tells where
#pragma once

#include <cstdint>
#include <initializer_list>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "base/fixed.h"
#include "base/status.h"
#include "datamanager/results/results.h"
#include "frame/process.h"
#include "records/file.h"

namespace interfacefile {

/// A record as it stands on the file: `values` from the first card on. Integers are stored as reals;
/// datamanager::whole rounds them.
struct InterfaceRecord {
    std::string name;  ///< at most 8 characters; blank: the values go on with the record before
    std::vector<real> values;
    /// TEXT and DATE have values[2] lines of 72 columns. TSLAYER and the records whose name begins with TD have names,
    /// then lines, of at most 64: values[2] and values[3] are their numbers * 100 + columns.
    std::vector<std::string> lines;
};

/// The lines of a record of texts, as its first four values tell them.
struct LineLayout {
    LineLayout(datamanager::GroupKind kind, std::span<const real> values);

    int names = 0, lines = 0;  ///< the names come first
    int name_columns = 72, columns = 72;
    int all() const { return names + lines; }
    int columns_of(int line) const { return line < names ? name_columns : columns; }
};

/// Reads or writes the records of a file that is open, and stays so. Several can be in use side by side.
class RecordFile {
public:
    explicit RecordFile(records::File& file);
    ~RecordFile();
    RecordFile(RecordFile&&) noexcept;
    RecordFile& operator=(RecordFile&&) noexcept;

    records::File& file() const;
    bool is_text() const { return file().form() == records::Form::text; }
    int columns() const;  ///< of a number on a card: 16, or 24 after a FORMAT24 card
    /// Lines, or unformatted records, that were read or written so far; one that failed counts.
    std::int64_t lines() const;

    /// Type and number of references of the records of this name: those of a predefined group, or what a pointer-table
    /// card of this file has told. Any other name has type 0 and one reference.
    datamanager::GroupKind kind(std::string_view name) const;

private:
    struct State;
    std::unique_ptr<State> state_;

    friend IoStatus REDREC(RecordFile& in, InterfaceRecord& record);
    friend IoStatus WRTREC(RecordFile& out, const InterfaceRecord& record);
    friend IoStatus write_control_card(RecordFile& out, std::string_view name, std::initializer_list<real> values);
};

/// Reads the next record, whatever its length, IEND and pointer-table cards too; only IRECSIZE and FORMAT cards are
/// obeyed in silence. Status io::end_of_file: there was none left. io::beyond_single: the record is complete, but a
/// number in it had no place in single precision.
IoStatus REDREC(RecordFile& in, InterfaceRecord& record);

/// Writes a record, at least one card. Values that miss to a full card are zeros. Status io::ended_early: the record
/// has not the lines, or not the values, that it announces; io::not_a_number: a value is infinite or none at all, which
/// no reader of cards takes. Then nothing was written.
IoStatus WRTREC(RecordFile& out, const InterfaceRecord& record);

/// Writes the one card of a FORMAT16, FORMAT24 or IEND record as result files have it, with two decimals. The widths
/// hold from the next card on.
IoStatus write_control_card(RecordFile& out, std::string_view name, std::initializer_list<real> values);

/// Writes the DATE record, which tells where the file comes from.
IoStatus DATREC(RecordFile& out, const frame::Identity& program);
/// Its four lines of 72 columns: date and time, program, computer, user.
std::vector<std::string> IDTEXT(const frame::Identity& program);

/// What a pointer-table card announces of the group whose records follow: W1EXFORC -4, 2, 2, 3 is a table of 2 x 3
/// records with two references.
struct TableCard {
    datamanager::GroupKind kind;
    datamanager::References sizes;  ///< one for each reference
};
/// None when the record is an ordinary one, or has a blank name; those may begin with a negative number too.
std::optional<TableCard> table_of(const InterfaceRecord& record);
InterfaceRecord record_of(std::string_view name, const TableCard& table);

/// Whether a file is unformatted: these begin with the length of a card. A file that can't be read counts as text.
records::Form form_of(const std::string& path);

}  // namespace interfacefile
