/*
 * Turns cards, which are lines of text or unformatted records, into InterfaceRecords and back.
 * REDREC and WRTREC settle the kind of a record from its name and first four values, and by this
 * choose how its body goes on: lines of text, a counted body, blocks, or cards without a name. A
 * run of such cards ends where the next named card begins, so that card is kept in State for the
 * read that follows. Column width, block size and announced tables change as cards pass in either
 * direction, so records have to go through in the order of the file.
 */
#include "interfacefile/record_file.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstring>
#include <fstream>
#include <span>
#include <utility>

#include "frame/dates.h"
#include "frame/installation.h"
#include "frame/texts.h"
#include "platform/system.h"
#include "records/numbers.h"

namespace interfacefile {

using datamanager::GroupKind;
using datamanager::whole;
namespace io = records::io;

namespace {

constexpr std::size_t name_columns = 8, card_values = 4;
// 8 + 4 * 4 = 24 bytes, as a value takes four bytes on an unformatted card. form_of knows an
// unformatted file by the same number.
constexpr std::size_t card_bytes = name_columns + 4 * card_values;
constexpr int line_columns = 72;        // of TEXT and DATE
constexpr int named_line_columns = 64;  // of the others, behind the columns of the name

using Four = std::array<real, card_values>;

/// The values of a card; zeros for those that are missing.
Four first_four(std::span<const real> values) {
    // The braces set all four to zero first, so 2 values give v1, v2, 0, 0, and more than four are
    // cut off.
    Four four{};
    std::copy_n(values.begin(), std::min(values.size(), card_values), four.begin());
    return four;
}

// One card taken apart. The name is trimmed, so an empty one means that the values go on with the
// record before.
struct Card {
    std::string name;
    Four values{};
    IoStatus status;  ///< of the numbers
};

bool is_format(std::string_view name) { return name.starts_with("FORMAT"); }

/// The wave loads on nodes and elements tell their length by the number of values and of their sets. An unformatted
/// file holds all values from the fifth on as one record. 0: another kind of record.
std::size_t counted_length(std::string_view name, std::span<const real> values) {
    // Needs at least four values; both callers pass a full first card. The 64-bit type keeps the
    // products from overflowing an int. With n = 3 and 2 sets, BEWALO1 has 2 * (3 * 3 + 4) + 5 =
    // 31 values and BNWALO 2 * (3 + 1) + 4 = 12.
    const std::int64_t n = std::max(whole(values[2]), 0), sets = std::max(whole(values[3]), 0);
    if (name == "BEWALO1") return std::size_t(sets * (3 * n + 4) + 5);
    if (name == "BNWALO") return std::size_t(sets * (n + 1) + 4);
    return 0;
}

/// Whether texts follow the first card: not when it announces the table of their group.
bool has_lines(GroupKind kind, const InterfaceRecord& record) {
    if (!kind.has_texts()) return false;
    const auto table = table_of(record);
    return !table || !table->kind.has_texts();
}

}  // namespace

// Takes apart the third and fourth value of the first card. 116 and 264 mean one name of 16
// columns, then 2 lines of 64. Without a reference the third value is the plain number of lines,
// and the widths stay at 72. Negative values count as 0, and widths above 64 are cut to what a
// card has room for behind its name.
LineLayout::LineLayout(GroupKind kind, std::span<const real> values) {
    const int third = std::max(whole(values[2]), 0), fourth = std::max(whole(values[3]), 0);
    if (kind.nref == 0) {
        lines = third;
        return;
    }
    names = third / 100;
    lines = fourth / 100;
    name_columns = std::min(third % 100, named_line_columns);
    columns = std::min(fourth % 100, named_line_columns);
}

// What a file has told so far, shared by reading and writing. The settings hold from the card that
// made them until another one changes them.
struct RecordFile::State {
    explicit State(records::File& f) : file(f) {}

    records::File& file;
    std::int64_t lines = 0;
    Card ahead;  ///< first card of the next record, when `has_ahead`
    bool has_ahead = false;
    std::size_t columns = 16;  ///< of a number on a card; 24 after FORMAT24
    std::size_t block = 0;     ///< IRECSIZE: words in which long unformatted records go on; 0: as cards
    std::vector<std::pair<std::string, GroupKind>> announced;  ///< by pointer-table cards, and not predefined
    std::string line;                                          ///< in hand; kept for its memory
    mutable std::pair<std::string, GroupKind> last_kind;       ///< that was asked for: records come in groups

    bool is_text() const { return file.form() == records::Form::text; }
    /// Whether a record of this kind goes on in blocks.
    bool in_blocks(std::string_view name, GroupKind kind) const {
        return block > 0 && !is_text() && kind.counts_itself() && !name.empty();
    }

    void announce(const InterfaceRecord& record) {
        const auto table = table_of(record);
        if (!table || datamanager::predefined_group(record.name)) return;
        // A later table card for the same name replaces the former one.
        std::erase_if(announced, [&](const auto& group) { return group.first == record.name; });
        announced.emplace_back(record.name, table->kind);
        // The caller has just asked for the kind of this very name, so the older answer is in
        // hand. Without this line kind() would go on giving it for the records that follow.
        last_kind = announced.back();
    }

    // --- reading

    IoStatus next_line() {
        line.clear();
        const IoStatus status = is_text() ? file.line(line) : file.read(line);
        // A line that failed counts too, so that lines() points at it; the end of the file does
        // not.
        lines += status.code != io::end_of_file;
        return status;
    }

    // Reads one card, named or not. The returned status tells whether there was a card at all;
    // trouble with its numbers goes into card.status, so the caller can still see the name.
    IoStatus next_card(Card& card) {
        if (IoStatus s = next_line(); !s) return s;
        const std::string_view text = line;
        card.name = frame::trimmed(text.substr(0, name_columns));
        card.status = {};
        if (!is_text()) {
            if (text.size() != card_bytes) return {io::broken_record};
            std::memcpy(card.values.data(), text.data() + name_columns, 4 * card_values);
            return {};
        }
        const bool control = is_format(card.name) || card.name == "IEND";
        // Control cards as write_control makes them have 8 + 4 * 16 = 72 columns, even after
        // FORMAT24, so up to that length they are read with 16. An IEND from WRTREC in wide
        // columns has 8 + 4 * 24 = 104 and is read with the current width.
        const std::size_t width = control && text.size() <= name_columns + 16 * card_values ? 16 : columns;
        for (std::size_t i = 0; i < card_values; ++i) {
            // The limit keeps substr from throwing on a short line; a column behind its end is
            // taken as empty text.
            const std::size_t start = std::min(name_columns + i * width, text.size());
            const int taken = records::take_column(text.substr(start, width), card.values[i]);
            // A bad column outranks the other codes: once set, it stays, whatever the later
            // columns give.
            if (taken != 0 && card.status.code != io::bad_column) card.status.code = taken < 0 ? io::bad_column : taken;
        }
        return {};
    }

    /// Takes over what a control card settles.
    bool obeys(const Card& card) {
        if (card.name == "IRECSIZE") {
            // The second value is the number of words in a block; 0 or less goes back to cards.
            block = std::size_t(std::max(whole(card.values[1]), 0));
            return true;
        }
        if (!is_format(card.name)) return false;
        const std::string_view named = std::string_view(card.name).substr(6);
        // The width may stand in the name or in the whole part of either of the first two values,
        // so FORMAT with 24.16 gives 24. As 16 is tried first, it wins on a card that tells both.
        // A card that tells neither is not obeyed, and REDREC hands it out as a record.
        for (const std::size_t width : {16, 24}) {
            const auto tells = [width](real value) { return std::trunc(value) == real(width); };
            if (named != (width == 16 ? "16" : "24") && !tells(card.values[0]) && !tells(card.values[1])) continue;
            columns = width;
            return true;
        }
        return false;
    }

    /// Adds the cards that follow without a name.
    IoStatus read_cards(std::vector<real>& values, IoStatus& numbers) {
        for (;;) {
            if (IoStatus s = next_card(ahead); !s) return s.code == io::end_of_file ? IoStatus{} : s;
            if (!ahead.name.empty()) break;
            values.insert(values.end(), ahead.values.begin(), ahead.values.end());
            if (!ahead.status) numbers = ahead.status;
            if (numbers.code == io::bad_column) return numbers;
        }
        // This card belongs to the next record. The status of its own numbers stays with it and is
        // looked at when REDREC takes it up.
        has_ahead = true;
        return {};
    }

    /// Adds unformatted records of nothing but values, `size` in each but the last, until there are `count`.
    IoStatus read_blocks(std::vector<real>& values, std::size_t count, std::size_t size) {
        while (values.size() < count) {
            if (IoStatus s = next_line(); !s) return s.code == io::end_of_file ? IoStatus{io::ended_early} : s;
            const std::size_t old = values.size(), words = std::min(size, count - old);
            // The length must fit exactly: a longer or shorter record means that the count and the
            // file disagree.
            if (line.size() != 4 * words) return {io::broken_record};
            values.resize(old + words);
            std::memcpy(values.data() + old, line.data(), line.size());
        }
        return {};
    }

    // The first card has announced the number of lines, so the end of the file among them is an
    // error, unlike in read_cards. On a text file the names and lines of groups with references
    // start behind the 8 columns of the name; in an unformatted one each record is the bare line.
    IoStatus read_lines(std::vector<std::string>& texts, GroupKind kind, const LineLayout& layout) {
        for (int i = 0; i < layout.all(); ++i) {
            if (IoStatus s = next_line(); !s) return s.code == io::end_of_file ? IoStatus{io::ended_early} : s;
            std::string_view text = line;
            if (is_text())
                text = kind.nref == 0 ? text.substr(0, line_columns)
                                      : text.substr(std::min(name_columns, text.size()), named_line_columns);
            texts.emplace_back(frame::trimmed(text));
        }
        return {};
    }

    // --- writing

    const IoStatus& write_card(std::string_view name, const Four& values) {
        ++lines;
        using Line = records::LayoutFor<std::string_view, Four>;
        if (is_text())
            return file.write(columns == 16 ? Line("(A8,1P,4E16.8)") : Line("(A8,1P,4E24.16)"), name, values);
        // Unformatted cards have a name of exactly 8 characters, filled with blanks; next_card
        // refuses a card of another length.
        char padded[] = "        ";
        std::copy_n(name.begin(), std::min(name.size(), name_columns), padded);
        return file.write(std::string_view(padded, name_columns), values);
    }

    const IoStatus& write_control(const Card& card) {
        // Comes first, so that the new width is in force for the next card. This card doesn't
        // depend on it: its columns are 8 blanks and F8.2, 16 in all.
        obeys(card);
        if (!is_text()) return write_card(card.name, card.values);
        ++lines;
        return file.write("(A8,4(8X,F8.2))", card.name, card.values);
    }

    // Writes four values to a card under a blank name. Five values take two cards, the second
    // filled up with three zeros.
    IoStatus write_cards(std::span<const real> values) {
        for (; !values.empty(); values = values.subspan(std::min(values.size(), card_values)))
            if (IoStatus s = write_card({}, first_four(values)); !s) return s;
        return {};
    }

    // `size` must be above 0 if there are values. WRTREC passes either the block size, which
    // in_blocks has checked, or the number of the values themselves.
    IoStatus write_blocks(std::span<const real> values, std::size_t size) {
        for (; !values.empty(); values = values.subspan(std::min(values.size(), size))) {
            ++lines;
            if (IoStatus s = file.write(values.first(std::min(values.size(), size))); !s) return s;
        }
        return {};
    }

    // `texts` must hold layout.all() entries, which WRTREC checks beforehand. Each is filled with
    // blanks or cut to the width that the first card announces.
    IoStatus write_lines(std::span<const std::string> texts, GroupKind kind, const LineLayout& layout) {
        for (int i = 0; i < layout.all(); ++i) {
            line = texts[i];
            line.resize(std::size_t(layout.columns_of(i)), ' ');
            ++lines;
            const IoStatus& s = !is_text()       ? file.write(line)
                                : kind.nref == 0 ? file.write("(A)", line)
                                                 : file.write("(8X,A)", line);
            if (!s) return s;
        }
        return {};
    }
};

RecordFile::RecordFile(records::File& file) : state_(std::make_unique<State>(file)) {}
// Destruction and moves are defined here because unique_ptr needs the complete State to delete it,
// and the header only declares it.
RecordFile::~RecordFile() = default;
RecordFile::RecordFile(RecordFile&&) noexcept = default;
RecordFile& RecordFile::operator=(RecordFile&&) noexcept = default;

records::File& RecordFile::file() const { return state_->file; }
int RecordFile::columns() const { return int(state_->columns); }
std::int64_t RecordFile::lines() const { return state_->lines; }

GroupKind RecordFile::kind(std::string_view name) const {
    auto& [last_name, last] = state_->last_kind;
    // An empty name goes past the memory, which starts out with an empty name whose kind was not
    // yet worked out.
    if (name == last_name && !name.empty()) return last;
    last = GroupKind(name.starts_with("TD") ? datamanager::text_code : 1);
    if (const auto predefined = datamanager::predefined_group(name)) last = *predefined;
    // What the file has announced comes last and so outweighs the guess from the name. It can't
    // displace a predefined group, as announce() leaves those out.
    for (const auto& [announced, kind] : state_->announced)
        if (announced == name) last = kind;
    last_name = name;
    return last;
}

IoStatus REDREC(RecordFile& in, InterfaceRecord& record) {
    RecordFile::State& s = *in.state_;
    record.name.clear();
    record.values.clear();
    record.lines.clear();
    Card first;
    // Starts with the card that the call before has read ahead, if there is one, and passes over
    // control cards until one begins a record. A bad number ends the search before the card is
    // obeyed, with its name left in the record.
    do {
        if (std::exchange(s.has_ahead, false))
            std::swap(first, s.ahead);
        else if (IoStatus status = s.next_card(first); !status)
            return status;
        record.name = first.name;
        if (first.status.code == io::bad_column) return first.status;
    } while (s.obeys(first));
    record.values.assign(first.values.begin(), first.values.end());

    // Two results are kept apart: `status` ends the read, while `numbers` is returned with a
    // complete record.
    IoStatus numbers = first.status, status;
    const GroupKind kind = in.kind(record.name);
    const std::size_t counted = counted_length(record.name, record.values);
    if (has_lines(kind, record))
        status = s.read_lines(record.lines, kind, LineLayout(kind, record.values));
    else if (counted > 0 && !s.is_text())
        status = s.read_blocks(record.values, counted, counted - card_values);
    else if (s.in_blocks(record.name, kind))
        status = s.read_blocks(record.values, std::size_t(std::abs(whole(first.values[0]))), s.block);
    else
        status = s.read_cards(record.values, numbers);
    if (!status) return status;
    if (counted > record.values.size()) return {io::ended_early};
    // Cards come in fours, so 31 values arrive as 32; the zero that filled the last card is
    // dropped.
    if (counted > 0) record.values.resize(counted);
    s.announce(record);
    return numbers;
}

IoStatus WRTREC(RecordFile& out, const InterfaceRecord& record) {
    RecordFile::State& s = *out.state_;
    const Four head = first_four(record.values);
    if (is_format(record.name)) return s.write_control({record.name, head, {}});
    const auto is_finite = [](real value) { return std::isfinite(value); };
    // Checked before the first card goes out, as a record that broke off halfway would spoil the
    // file for its reader.
    if (!std::all_of(record.values.begin(), record.values.end(), is_finite)) return {io::not_a_number};

    const GroupKind kind = out.kind(record.name);
    if (has_lines(kind, record)) {
        const LineLayout layout(kind, head);
        if (std::size_t(layout.all()) != record.lines.size()) return {io::ended_early};
        if (IoStatus status = s.write_card(record.name, head); !status) return status;
        return s.write_lines(record.lines, kind, layout);
    }
    std::span<const real> rest = record.values;
    rest = rest.subspan(std::min(rest.size(), card_values));
    if (const std::size_t counted = counted_length(record.name, head); counted > 0) {
        if (counted > card_values + rest.size()) return {io::ended_early};
        // Values beyond the announced number are left out, so that a reader who counts finds the
        // next record in its place.
        rest = rest.first(counted - card_values);
        if (IoStatus status = s.write_card(record.name, head); !status) return status;
        return s.is_text() ? s.write_cards(rest) : s.write_blocks(rest, rest.size());
    }
    const bool blocks = s.in_blocks(record.name, kind);
    if (blocks) {
        // The first card holds four values whatever the length says, so a length of 3 leaves
        // nothing for blocks. Taking 3 - 4 as an unsigned size would give a huge number.
        const auto length = std::max(std::size_t(std::abs(whole(head[0]))), card_values);
        if (length > card_values + rest.size()) return {io::ended_early};
        rest = rest.first(length - card_values);
    }
    if (IoStatus status = s.write_card(record.name, head); !status) return status;
    if (record.name == "IRECSIZE") s.obeys({record.name, head, {}});
    // The writer learns the table as a reader will, so the records of this name that follow are
    // written by the kind under which they are read back.
    s.announce(record);
    if (blocks) return s.write_blocks(rest, s.block);
    return s.write_cards(rest);
}

IoStatus write_control_card(RecordFile& out, std::string_view name, std::initializer_list<real> values) {
    return out.state_->write_control({std::string(name), first_four({values.begin(), values.size()}), {}});
}

IoStatus DATREC(RecordFile& out, const frame::Identity& program) {
    // The third value has to match the number of lines from IDTEXT, or WRTREC refuses the record.
    return WRTREC(out, {"DATE", {1, 0, 4, real(line_columns)}, IDTEXT(program)});
}

std::vector<std::string> IDTEXT(const frame::Identity& program) {
    const frame::Installation& site = frame::INSTID();
    const auto line = [](std::string_view item, const std::string& value, std::string_view item2,
                         const std::string& value2) {
        // 8 + 10 + 20 + 14 + 20 = 72 columns, the width that DATREC announces.
        return frame::UPCASE(records::format("(8X,A10,A20,A14,A20)", item, value, item2, value2));
    };
    return {
        line("DATE:", frame::TODAY(), "TIME:", platform::NOWTIM()),
        line("PROGRAM:", "VIRNA " + program.program, "VERSION:", program.version + " " + program.released),
        line("COMPUTER:", site.processor + " " + site.system, "INSTALLATION:", site.name.substr(0, 16)),
        line("USER:", platform::USRNAM(), "ACCOUNT:", frame::USRACC().account),
    };
}

std::optional<TableCard> table_of(const InterfaceRecord& record) {
    const std::vector<real>& v = record.values;
    // Written as "not below zero", this turns away a NaN as well.
    if (frame::trimmed(record.name).empty() || v.empty() || !(v[0] < 0)) return {};
    // A value that is missing or not whole counts as 0, which the checks below refuse as a length
    // or a size. A record that begins with -2.5 is thus no table.
    const auto at = [&v](std::size_t i) { return i < v.size() && v[i] == real(whole(v[i])) ? whole(v[i]) : 0; };
    const int length = -at(0);
    TableCard table;
    std::size_t next = 1;
    if (length < 4) {  // the short form: the sizes follow at once
        // -3, 7, 5 has length 3 and so code 2: two references, with sizes 7 and 5.
        table.kind = GroupKind(length - 1);
    } else {
        const int code = at(next++);
        table.kind = GroupKind(code % 100);
        const bool wide = code >= 200;
        // The length must agree with the code, which tells tables from ordinary records with a
        // negative start. -4, 2, 2, 3 has two references, and 2 + 2 = 4 fits. A code of 200 or
        // more asks for one word more.
        if (code < 0 || length != std::max(table.kind.nref + 2 + wide, 4)) return {};
    }
    const int nref = table.kind.nref;
    if (length < 1 || nref > 3 || table.kind.type > 5) return {};
    // Texts without a reference are TEXT and DATE, which need no table: this is a point at x = -4, y = 40.
    if (table.kind.has_texts() && nref == 0) return {};
    for (int i = 0; i < nref; ++i, ++next) {
        if (at(next) == 0) return {};
        table.sizes[table.sizes.count++] = at(next);
    }
    return table;
}

// The reverse of table_of, in the long form: 2 x 3 records with two references give -4, 2, 2, 3.
// The length is at least 4, so a single reference gets -4 too, and its card is filled up with a
// zero.
InterfaceRecord record_of(std::string_view name, const TableCard& table) {
    const int nref = table.kind.nref;
    InterfaceRecord record{std::string(name), {real(-std::max(nref + 2, 4)), real(table.kind.code() % 100)}, {}};
    for (int i = 0; i < nref; ++i) record.values.push_back(real(table.sizes[i]));
    return record;
}

records::Form form_of(const std::string& path) {
    // Stays 0 if the file can't be opened, which gives text. In a text file the first four
    // characters, read as one number, are far above 24.
    std::int32_t length = 0;
    std::ifstream(path, std::ios::binary).read(reinterpret_cast<char*>(&length), sizeof length);
    return length == std::int32_t(card_bytes) ? records::Form::records : records::Form::text;
}

}  // namespace interfacefile
