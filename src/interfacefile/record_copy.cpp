/*
 * Copies result records between interface files and the MD-files of the data manager, in any
 * pairing; a null file pointer stands for the data manager. MRES73 calls copy, which checks the
 * two sides and then runs copy_file or copy_groups as the reading loop. Both pass their records
 * through a Target, which writes them out or stores them. to_stored and from_stored change between
 * the two layouts, which differ in the leading length word and in how lines of text are held. A
 * record type may need its table announced before its first record.
 */
#include "interfacefile/record_copy.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <set>

#include "datamanager/results/groups.h"
#include "datamanager/storage/reports.h"
#include "datamanager/storage/text_packing.h"
#include "frame/files.h"
#include "frame/messages.h"
#include "frame/texts.h"
#include "interfacefile/catalogue.h"

namespace interfacefile {

using datamanager::GroupKind;
using datamanager::is_hierarchy;
using datamanager::print;
using datamanager::whole;
namespace condition = datamanager::condition;
namespace io = records::io;

namespace {

constexpr int block_words = 1024;  // of unformatted records that go on

// copy_file returns these as they are for an IEND record, and of_file negated when an ENDFILE
// record comes or the file just runs out.
enum End { of_file = 7301, of_superelement = 7302 };

// The last digit of the option chooses: 1 leaves out the hierarchy, 2 takes nothing else, 3 is
// like 1 but also drops IDENT, DATE and TEXT, and other digits take all. So 12 chooses as 2 does;
// copy looks at the tens.
bool is_wanted(std::string_view name, int option) {
    const int mode = option % 10;
    if (mode == 3) return !is_hierarchy(name) && name != "IDENT" && name != "DATE" && name != "TEXT";
    return mode == 1 ? !is_hierarchy(name) : mode == 2 ? is_hierarchy(name) : true;
}

Status read_failure(const RecordFile& in, std::string_view name, IoStatus status) {
    print("(5X,'Error reading ',A,' results file.')", in.is_text() ? "formatted" : "unformatted");
    print("(5X,'Fortran I/O Status value:',I5,'  Record: ',A8,'  Line:',I10)", status.code, name, in.lines());
    print("(5X,A)", frame::IOSTXT(status));
    return Status{in.is_text() ? -7326 : -7327};
}

Status write_failure(const RecordFile& out, IoStatus status) {
    print("(5X,'Error writing to ',A,' results file.')", out.is_text() ? "formatted" : "unformatted");
    print("(5X,'Fortran I/O Status value:',I5)", status.code);
    return Status{out.is_text() ? -7316 : -7317};
}

/// Whether others need a pointer-table card to read the records of this group.
bool needs_card(std::string_view name, GroupKind kind) {
    // A group that isn't predefined can do without a card if its records begin with their length
    // and have exactly one reference.
    return !datamanager::predefined_group(name) && (!kind.counts_itself() || kind.nref != 1);
}

/// A type that neither this system nor its models have.
bool is_foreign(std::string_view name) { return !datamanager::predefined_group(name) && !KIFCAT(name); }

/// Whether the data manager can find a record again.
bool has_references(GroupKind kind, std::span<const real> words) {
    // Each reference must lie from 1 to max_whole; one that is 0 or negative rules the record out.
    const datamanager::Subscripts all = datamanager::references_of(kind, words);
    return std::ranges::all_of(std::span(all).first(std::size_t(kind.nref)),
                               [](int r) { return r >= 1 && r <= datamanager::max_whole; });
}

/// Where the records go: an interface file, or the output of the data manager.
class Target {
public:
    explicit Target(RecordFile* file) : file_(file) {}

    /// A group of the data manager follows.
    Status begin(const datamanager::DataGroup& group) {
        // Comes before the group's first record, so that a reader knows the layout by then.
        if (!needs_card(group.name, group.kind)) return {};
        return announce(group.name, {group.kind, group.sizes});
    }
    Status announce(std::string_view name, const TableCard& table) {
        if (file_) return write(record_of(name, table));
        // The table takes its size from the records: what a file announces may be out of all proportion.
        const Status status = datamanager::PTAB73(name, {-1}, table.kind.code() % 100);
        return status.failed() ? status : Status{};
    }

    // Between two MD-files the words go over unchanged; for an interface file they are first taken
    // apart into values and lines.
    Status put(std::string_view name, GroupKind kind, const std::vector<real>& words) {
        if (!file_) return store(name, words);
        if (Status s = from_stored(name, kind, words, record_); !s.done()) return report(name, s);
        return write(record_);
    }
    // From file to file a record is written as it was read. For the data manager, the kind that it
    // already has for the group wins over the one the file suggests; for a new group the table
    // must be set up before the first record is stored.
    Status put(const InterfaceRecord& record, GroupKind kind) {
        if (file_) return write(record);
        GroupKind known;
        if (datamanager::NDGR73(record.name, known).code != condition::unknown_group)
            kind = known;
        else if (needs_card(record.name, kind))
            if (Status s = announce(record.name, {kind, {}}); s.failed()) return s;
        const Status status = to_stored(record, kind, words_);
        // Records of other programs needn't begin with their length and their references.
        if ((!status.done() || !has_references(kind, words_)) && is_foreign(record.name)) return {};
        return status.done() ? store(record.name, words_) : report(record.name, status);
    }

private:
    static Status report(std::string_view name, Status status) {
        print("(5X,A,1X,A)",
              status.code == -7335 ? "Error decoding Text record, IDGR:" : "Record is empty or destroyed.", name);
        return status;
    }
    // Turns codes that are no failure into plain success, so that callers looking for done() or
    // failed() go on.
    static Status store(std::string_view name, const std::vector<real>& words) {
        const Status status = datamanager::PRES73(name, words);
        return status.failed() ? status : Status{};
    }
    // Needs a file: announce and both forms of put test file_ before they call this.
    Status write(const InterfaceRecord& record) {
        const IoStatus status = WRTREC(*file_, record);
        return status ? Status{} : write_failure(*file_, status);
    }

    // Null when records go to the data manager. The file belongs to the caller.
    RecordFile* file_;
    // Scratch for the conversions, kept so that its storage serves record after record.
    InterfaceRecord record_;
    std::vector<real> words_;
};

Status copy_groups(int option, Target& target) {
    // Choosing the input again completes the tables of records that were written to it since it was chosen.
    if (Status s = datamanager::SRES73(datamanager::input_file(), 0, datamanager::results.print); s.failed()) return s;
    std::vector<real> words;
    for (const datamanager::DataGroup& group : datamanager::groups_of_input()) {
        // A group whose highest first number is below 1 is passed over before begin, so it gets no
        // card either.
        if (!is_wanted(group.name, option) || group.highest[0] < 1) continue;
        if (Status s = datamanager::RSET73(group.name); s.failed()) return s;
        if (Status s = target.begin(group); s.failed()) return s;
        for (;;) {
            const Status status = datamanager::GREC73(group.name, words);
            if (status.code == condition::end_of_group) break;
            // end_of_group is the one regular way out of the loop. Any other code without a whole
            // record is made negative, 5 as well as -5 becoming -5, so that copy sees a failure.
            if (!datamanager::is_whole_record(status)) return Status{-std::abs(status.code)};
            if (Status s = target.put(group.name, group.kind, words); s.failed()) return s;
        }
    }
    return {};
}

Status end_of_data(int code) {
    print("(5X,'End of result file data.')");
    return Status{code};
}

/// The end that a record marks, 0 for none.
int end_marked_by(const InterfaceRecord& record) {
    if (record.name == "ENDFILE") return -of_file;
    if (record.name != "IEND") return 0;
    // 1 ends a superelement; 0, 2 and 4 end the file. With another number, such as 3, the record
    // marks no end and is handled like the rest.
    const int what = whole(record.values[0]);
    return what == 1 ? of_superelement : what == 0 || what == 2 || what == 4 ? of_file : 0;
}

/// The table that a record announces. Predefined records of a model or of texts never do; a number in one may be wrong.
std::optional<TableCard> announced_by(const InterfaceRecord& record) {
    const auto table = table_of(record);
    if (!table) return {};
    const auto predefined = datamanager::predefined_group(record.name);
    return predefined && !predefined->counts_itself() ? std::nullopt : table;
}

// Runs until an end mark, the end of the file or a failure, so it never returns plain success
// itself; copy settles what the end codes mean for the caller.
Status copy_file(int option, RecordFile& in, Target& target) {
    std::set<std::string> foreign;  // the types met so far
    for (InterfaceRecord record;;) {
        const IoStatus read = REDREC(in, record);
        if (read.code == io::end_of_file) return end_of_data(-of_file);
        // A number out of range is told but doesn't stop the copy: the record goes on with the
        // value that reading gave it.
        if (read.code == io::beyond_single)
            print("(5X,'Overflow or Underflow occurred when reading formatted results file.',2X,A8,'  Line:',I10)",
                  record.name, in.lines());
        else if (!read)
            return read_failure(in, record.name, read);
        // Must come before the choice by option, or an option that leaves out the end record would
        // read on into what follows.
        if (const int end = end_marked_by(record)) {
            if (end < 0) return end_of_data(end);
            datamanager::note(1, end == of_file ? "End of result file data." : "End of superelement results.", {});
            return Status{end};
        }
        if (record.name.empty()) {
            print("(5X,'Unsupported data type ignored.',2X,'Line:',I10)", in.lines());
            continue;
        }
        if (!is_wanted(record.name, option)) continue;
        const auto table = announced_by(record);
        // A type that the file announces is meant; any other may be misspelt.
        if (is_foreign(record.name) && foreign.insert(record.name).second && !table)
            frame::warn({"Records of type " + record.name + " in " + in.file().path() +
                         " are not known here, and are left out."});
        const Status put = table ? target.announce(record.name, *table) : target.put(record, in.kind(record.name));
        if (put.failed()) return put;
    }
}

/// The cards that an interface file begins with.
IoStatus write_start(RecordFile& out) {
    if (!out.is_text()) return WRTREC(out, {"IRECSIZE", {2, block_words}, {}});
    if (out.columns() > 16) return write_control_card(out, "FORMAT16", {2, 16.8f});
    return {};
}

/// How a message names a side of the copy: an interface file, or an MD-file.
std::string form_and_unit(const RecordFile* file, int md_file) {
    if (!file) return " DORIAX  Unit " + frame::JUSINT(md_file);
    return (file->is_text() ? " FORMATTED  Unit " : " UNFORMATTED  Unit ") + file->file().path();
}

Status copy(int option, RecordFile* in, RecordFile* out) {
    const int input = in ? 0 : datamanager::input_file(), output = out ? 0 : datamanager::output_file();
    const bool missing = (!in && input == 0) || (!out && output == 0);
    // Refuses a side that isn't open and a copy onto itself, whether the same interface file or
    // the same MD-file. The first gives a negative code, the second a positive one.
    if (missing || (in && out && &in->file() == &out->file()) || (!in && input == output)) {
        print("(' *** Impossible file type for operation.',/,6X,'Input  file:',A,/,6X,'Output file:',A)",
              form_and_unit(in, input), form_and_unit(out, output));
        return Status{missing ? -7308 : 7308};
    }
    if (datamanager::results.print > 2)
        print("(5X,'MRES73 opt |  from  |  to ',/,5X,I10,' |',A,' |',A)", option, form_and_unit(in, input),
              form_and_unit(out, output));
    if (out) {
        if (IoStatus s = write_start(*out); !s) return write_failure(*out, s);
    } else if (option < 10) {
        // Options from 10 up leave out this choice of the output.
        if (Status s = datamanager::RSEL73(output); s.failed()) return s;
    }
    Target target(out);
    const Status status = in ? copy_file(option, *in, target) : copy_groups(option, target);
    // After a failure the output file gets no IEND card. Going to the data manager, the end code
    // reaches the caller, who can tell 7302, end of a superelement, from 7301, end of the file;
    // going to a file, both become 0.
    if (status.failed() || !out) return status;
    // The same mark that end_marked_by reads as the end of a superelement.
    const IoStatus end = write_control_card(*out, "IEND", {1});
    return end ? Status{} : write_failure(*out, end);
}

}  // namespace

// `words` must not be the values of the record itself, as it is cleared before they are copied.
// Records that count themselves are cut to their own length: 8 values that begin with 6 give 6
// words. At least four values are needed.
Status to_stored(const InterfaceRecord& record, GroupKind kind, std::vector<real>& words) {
    const std::vector<real>& values = record.values;
    const int length = values.empty() ? 0 : whole(values[0]);
    if (values.size() < 4 || (kind.counts_itself() && (length < 1 || std::size_t(length) > values.size())))
        return Status{-7356};
    words.clear();
    if (kind.counts_itself()) {
        words.assign(values.begin(), values.begin() + length);
        return {};
    }
    // Makes room for the length where the values have no place for it. Texts with references have
    // one: their first value is overwritten at the end. Two lines of 20 packed words each make a
    // length of 44 with references, and 45 without.
    if (!kind.has_texts() || kind.nref == 0) words.push_back(0);
    words.insert(words.end(), values.begin(), values.end());
    if (kind.has_texts()) {
        const LineLayout layout(kind, values);
        for (int i = 0; std::size_t(i) < record.lines.size(); ++i) {
            const std::string& line = record.lines[i];
            // The wider of the layout's columns and the text itself, so a line longer than
            // announced is not cut.
            const auto packed = datamanager::TXPK00(line, std::max(layout.columns_of(i), frame::LENTRM(line)));
            const std::size_t at = words.size();
            words.resize(at + packed.size());
            // Packed text is bit patterns, not numbers, so the bytes are copied without
            // conversion. The address is taken after the resize, which may move the storage.
            std::memcpy(words.data() + at, packed.data(), 4 * packed.size());
        }
    }
    words[0] = real(words.size());
    return {};
}

// The reverse of to_stored. Name and lines are set anew first, because Target uses one record over
// and over.
Status from_stored(std::string_view name, GroupKind kind, std::span<const real> words, InterfaceRecord& record) {
    record.name = name;
    record.lines.clear();
    if (words.empty()) return Status{-7356};
    if (!kind.has_texts()) {
        record.values.assign(words.begin() + (kind.counts_itself() ? 0 : 1), words.end());
        return {};
    }
    const std::size_t first = kind.nref == 0 ? 1 : 0;
    if (words.size() < first + 4) return Status{-7335};
    std::span<const real> rest = words.subspan(first + 4);
    record.values.assign(words.begin() + first, words.begin() + first + 4);
    // The stored first word was the length of the whole record, text included; in an interface
    // file it counts the four values.
    if (kind.nref > 0) record.values[0] = 4;
    const LineLayout layout(kind, record.values);
    for (int i = 0; i < layout.all(); ++i) {
        const datamanager::Unpacked line = datamanager::TXPK00(rest);
        // Each packed line tells how many words it takes. Fewer than 2, or more than are left,
        // means a damaged record; going on would lose the start of the next line or run past the
        // end.
        if (line.words < 2 || std::size_t(line.words) > rest.size()) return Status{-7335};
        record.lines.push_back(line.text);
        rest = rest.subspan(std::size_t(line.words));
    }
    return {};
}

Status MRES73(int option, RecordFile* in, RecordFile* out) {
    const Status status = copy(option, in, out);
    // 7308 is named because it is positive and failed() alone would let it pass without a message.
    if (status.failed() || status.code == 7308)
        print("(' *** ERROR RETURN FROM MRES73, ERROR FLAG =',I8)", status.code);
    return status;
}

}  // namespace interfacefile
