// Values to text.
#include <algorithm>
#include <array>
#include <bit>
#include <cstring>
#include <utility>

#include "records/layout_check.h"
#include "records/numbers.h"
#include "records/text.h"

namespace records {
namespace {

constexpr std::size_t free_line_length = 80;  // a longer list in free form goes on on a new line

/// The values of all items, one after the other.
class Values {
public:
    // A text item is one value and its count is its length, so an empty text still takes a field,
    // while a number item with count 0 is skipped.
    explicit Values(std::span<const OutItems> items) : items_(items) { pass_empty(); }

    bool left() const { return item_ < items_.size(); }
    Kind kind() const { return items_[item_].kind; }
    std::string_view text() const {
        return {static_cast<const char*>(items_[item_].data), std::size_t(items_[item_].count)};
    }
    // The kind has to be checked before: whatever is not i32 is read as 64 bits here.
    std::int64_t integer() const { return kind() == Kind::i32 ? at<std::int32_t>() : at<std::int64_t>(); }
    double real() const { return kind() == Kind::f32 ? double(at<float>()) : at<double>(); }
    template <class T>
    T at() const {
        return static_cast<const T*>(items_[item_].data)[value_];
    }

    void advance() {
        if (kind() != Kind::text && ++value_ < items_[item_].count) return;
        value_ = 0;
        ++item_;
        pass_empty();
    }

private:
    void pass_empty() {
        while (left() && kind() != Kind::text && items_[item_].count == 0) ++item_;
    }

    std::span<const OutItems> items_;
    std::size_t item_ = 0;
    std::int64_t value_ = 0;
};

/// put_exponent for files that repeat most of their numbers within a few records, as load files do: it keeps the last
/// ones as they were written.
void repeat_exponent(char* out, int width, int decimals, int before_point, double value) {
    // The text has no terminator; the width in layout[0] tells how many of its characters count.
    struct Written {
        std::uint64_t bits;
        std::array<int, 3> layout;
        char text[16];
    };
    // Each thread has its own table, so no lock is needed. It starts as zeros, and the width 0 in
    // a fresh entry keeps it from matching a 0.0 that was not written yet.
    static thread_local std::array<Written, 256> written;
    if (width > int(sizeof Written::text)) return put_exponent(out, width, decimals, before_point, value);
    // Bits are compared, not values: a NaN finds itself again, and 0.0 and -0.0 have separate
    // texts.
    const auto bits = std::bit_cast<std::uint64_t>(value);
    const std::array layout{width, decimals, before_point};
    // The shift by 56 leaves 8 bits, an index from 0 to 255. It has to change together with the
    // size of the table.
    Written& last = written[bits * 0x9E3779B97F4A7C15 >> 56];  // the top bits of the product depend on all others
    // Values may share an entry, and the later one replaces the earlier. The layout is part of the
    // key because the same value has another text in another width.
    if (last.bits != bits || last.layout != layout) {
        put_exponent(last.text, width, decimals, before_point, value);
        last.bits = bits;
        last.layout = layout;
    }
    std::memcpy(out, last.text, std::size_t(width));
}

/// Fills one field; with asterisks, and false, when the value is of another kind.
bool write_field(Buffer& out, const Field& field, int before_point, const Values& values) {
    if (!fits(field.is, values.kind())) {
        // A text field without a width of its own has a negative one and gets a single asterisk.
        out.add(std::size_t(std::max(field.width, 1)), '*');
        return false;
    }
    if (field.is == Field::Is::text) {
        const std::string_view text = values.text();
        const std::size_t width = field.width < 0 ? text.size() : std::size_t(field.width);
        // Texts stand at the left, unlike numbers, and are cut at the width.
        out.add(text.substr(0, width));
        if (text.size() < width) out.add(width - text.size(), ' ');
        return true;
    }
    // The number is written straight into the buffer. Each put function fills exactly field.width
    // characters, so the size is moved on by that much afterwards.
    char* to = out.room(std::size_t(field.width));
    if (values.kind() == Kind::i32 || values.kind() == Kind::i64) {
        put_integer(to, field.width, values.integer());
    } else if (field.is == Field::Is::exponent) {
        repeat_exponent(to, field.width, field.digits, before_point, values.real());
    } else if (field.is == Field::Is::fixed) {
        put_fixed(to, field.width, field.digits, values.real());
    } else {
        put_general(to, field.width, field.digits, before_point, values.real());
    }
    out.size += std::size_t(field.width);
    return true;
}

}  // namespace

int write_fields(Buffer& out, std::string_view text, std::span<const OutItems> items) {
    const Layout& layout = layout_of(text);
    if (layout.status != 0) {
        write_free(out, items);
        return layout.status;
    }
    int status = 0;
    Values values(items);
    Walk walk(layout);
    std::size_t blanks = 0;  // not yet written: there are none at the end of a line
    while (const Field* field = walk.next(values.left())) {
        if (field->is == Field::Is::blanks) {
            blanks += std::size_t(field->width);
            continue;
        }
        if (field->is == Field::Is::new_line) {
            out.add(1, '\n');
            blanks = 0;
            continue;
        }
        if (blanks > 0) out.add(std::exchange(blanks, 0), ' ');
        if (field->is == Field::Is::literal) {
            // The characters of a literal are not copied into the field: start and width give
            // their place in the layout text.
            out.add(text.substr(std::size_t(field->start), std::size_t(field->width)));
            continue;
        }
        // The field has its asterisks by now, so the values after it still get their own fields.
        if (!write_field(out, *field, walk.digits_before_point(), values)) status = io::type_mismatch;
        values.advance();
    }
    // A fault found by the walk takes precedence over a mismatch in a single field.
    if (walk.status() == 0) return status;
    out.add(1, '*');  // for the values that no field is left for
    return walk.status();
}

void write_free(Buffer& out, std::span<const OutItems> items) {
    // Where the current line starts. The buffer may hold earlier output, so lengths are counted
    // from here.
    std::size_t line = out.size;
    bool after_text = false;
    Values values(items);
    if (values.left()) out.add(1, ' ');
    for (; values.left(); values.advance()) {
        const Kind kind = values.kind();
        char number[longest_free];
        std::string_view value;
        if (kind == Kind::text) {
            value = values.text();
        } else {
            // A float needs its own overload: 0.1f comes out as 0.1, but widened to double it
            // would be 0.10000000149011612.
            const char* end = kind == Kind::f32   ? put_free(number, values.at<float>())
                              : kind == Kind::f64 ? put_free(number, values.at<double>())
                                                  : put_free(number, values.integer());
            value = {number, end};
        }
        // Only the leading blank is on the line so far, so no other is put before the value.
        const bool first = out.size == line + 1;
        // Texts in a row are joined without a blank, and a joined value does not start a new line.
        const bool joined = first || (after_text && kind == Kind::text);
        // The 1 is for the blank in between: with 70 characters on the line a value of 9 still
        // fits, one of 10 goes to the next line. A value longer than a line is not cut.
        if (!joined && out.size + 1 + value.size() > line + free_line_length) {
            out.add("\n ");
            // Goes back to the blank that opens the new line, so that it counts towards the
            // length.
            line = out.size - 1;
        } else if (!joined) {
            out.add(1, ' ');
        }
        out.add(value);
        after_text = kind == Kind::text;
    }
}

}  // namespace records
