// Layout texts such as "(1X,I5,2F10.3,1P,3E14.5)", taken apart once, and the walk through them that writing and
// reading share: repeats, nested groups, and the new round that begins when items are left. All of it also runs while
// the program is compiled, where layout_check.h holds literal layouts against the values that follow them.
#pragma once

#include <array>
#include <cstdint>
#include <string_view>
#include <vector>

#include "records/statuses.h"

namespace records {

struct Field {
    enum class Is : std::uint8_t {
        integer,   // Iw
        fixed,     // Fw.d
        exponent,  // Ew.d
        general,   // Gw.d
        text,      // A, Aw; width -1 without w
        blanks,    // nX; width n
        literal,   // 'text'; width characters of the layout text from `start` on
        new_line,  // /
        // The walk deals with these itself.
        stop,   // :
        scale,  // kP; digits k
        open,   // ( of a group
        close,  // ); `start` is the first field of the group
        end,
    } is;
    int repeat = 1;
    int width = 0;
    int digits = 0;
    int start = 0;

    constexpr bool takes_item() const { return is <= Is::text; }
};

struct Layout {
    static constexpr int max_depth = 16;

    std::vector<Field> fields;  // closed by Is::end
    int again = 0;              // where a new round begins: the last outer group, else the start
    bool again_takes = false;   // whether a new round has a place for an item
    int status = 0;             // io::bad_layout when the text is none
};

class LayoutParser {
public:
    constexpr explicit LayoutParser(std::string_view text) : text_(text) {}

    constexpr Layout parse() {
        layout_.fields.reserve(text_.size() + 1);
        if (take() != '(' || !group(0) || take() != '\0') {
            layout_ = {};
            layout_.status = io::bad_layout;
        }
        add({Field::Is::end});
        for (std::size_t i = std::size_t(layout_.again); i < layout_.fields.size(); ++i)
            layout_.again_takes |= layout_.fields[i].takes_item();
        return std::move(layout_);
    }

private:
    static constexpr int max_number_width = 255;  // of a field that holds a number
    static constexpr int max_count = 1'000'000;

    static constexpr bool is_digit(char c) { return c >= '0' && c <= '9'; }

    constexpr char peek() {
        while (at_ < text_.size() && text_[at_] == ' ') ++at_;
        if (at_ == text_.size()) return '\0';
        const char c = text_[at_];
        return c >= 'a' && c <= 'z' ? char(c - 'a' + 'A') : c;
    }
    constexpr char take() {
        const char c = peek();
        if (c != '\0') ++at_;
        return c;
    }

    /// A count or width; -1 when there is none, -2 when it is beyond all use.
    constexpr int number() {
        if (!is_digit(peek())) return -1;
        int n = 0;
        while (is_digit(peek())) {
            n = 10 * n + (take() - '0');
            if (n > max_count) return -2;
        }
        return n;
    }

    constexpr void add(const Field& field) { layout_.fields.push_back(field); }

    /// What stands behind an opening parenthesis, with the closing one.
    constexpr bool group(int depth) {
        if (depth >= Layout::max_depth) return false;
        for (;;) {
            const char c = peek();
            if (c == ')') return take(), true;
            if (c == ',') {
                take();
            } else if (!item(depth)) {
                return false;
            }
        }
    }

    constexpr bool item(int depth) {
        const int count = number();
        if (count == 0 && peek() != 'P') return false;
        if (count == -2) return false;
        const int repeat = count < 0 ? 1 : count;
        const char c = take();
        switch (c) {
            case 'I':
                return number_field({Field::Is::integer, repeat}, false);
            case 'F':
                return number_field({Field::Is::fixed, repeat}, true);
            case 'E':
                return number_field({Field::Is::exponent, repeat}, true);
            case 'G':
                return number_field({Field::Is::general, repeat}, true);
            case 'A': {
                const int width = number();
                add({Field::Is::text, repeat, width});
                return width == -1 || width > 0;
            }
            case 'X':
                return add({Field::Is::blanks, 1, repeat}), true;
            case '/':
                return add({Field::Is::new_line, repeat}), true;
            case 'P':
                return add({Field::Is::scale, 1, 0, count}), count == 0 || count == 1;
            case ':':
                return add({Field::Is::stop}), count == -1;
            case '\'':
            case '"':
                return literal(c) && count == -1;
            case '(': {
                const int start = int(layout_.fields.size());
                if (depth == 0) layout_.again = start;
                add({Field::Is::open, repeat});
                if (!group(depth + 1)) return false;
                return add({Field::Is::close, 1, 0, 0, start + 1}), true;
            }
            default:
                return false;
        }
    }

    constexpr bool number_field(Field field, bool has_digits) {
        field.width = number();
        if (field.width < 1 || field.width > max_number_width) return false;
        if (has_digits) {
            if (take() != '.') return false;
            field.digits = number();
            if (field.digits < 0 || field.digits > max_number_width) return false;
        }
        add(field);
        return true;
    }

    /// A text in quotes. A quote inside it stands twice: the first one ends a field, the second begins the next.
    constexpr bool literal(char quote) {
        for (std::size_t search = at_;; search = at_ + 1) {
            // Not string_view::find: a build with sanitizers can't call it while it compiles.
            std::size_t end = search;
            while (end < text_.size() && text_[end] != quote) ++end;
            if (end >= text_.size()) return false;
            add({Field::Is::literal, 1, int(end - at_), 0, int(at_)});
            at_ = end + 1;
            if (at_ == text_.size() || text_[at_] != quote) return true;
        }
    }

    std::string_view text_;
    std::size_t at_ = 0;
    Layout layout_;
};

/// The parsed form of a layout text. Kept for the texts used last; good until the next call.
const Layout& layout_of(std::string_view text);

class Walk {
public:
    constexpr explicit Walk(const Layout& layout) : layout_(layout) {}

    /// The next field to fill or to pass, or none at the end. `status` says why when that is an error.
    constexpr const Field* next(bool items_left) {
        if (left_ > 0) {
            if (field_->takes_item() && !items_left) return nullptr;
            --left_;
            return field_;
        }
        return step(items_left);
    }

    constexpr int digits_before_point() const { return scale_; }  ///< of E fields: 1 after 1P
    constexpr int status() const { return status_; }

private:
    constexpr const Field* step(bool items_left) {
        for (;;) {
            const Field& field = layout_.fields[at_++];
            switch (field.is) {
                case Field::Is::stop:
                    if (!items_left) return nullptr;
                    break;
                case Field::Is::scale:
                    scale_ = field.digits;
                    break;
                case Field::Is::open:
                    rounds_[depth_++] = field.repeat;
                    break;
                case Field::Is::close:
                    if (--rounds_[depth_ - 1] > 0) {
                        at_ = field.start;
                    } else {
                        --depth_;
                    }
                    break;
                case Field::Is::end:
                    if (!items_left) return nullptr;
                    if (!layout_.again_takes) {
                        status_ = io::layout_without_items;
                        return nullptr;
                    }
                    at_ = layout_.again;
                    return &new_round_;
                default:
                    if (field.takes_item() && !items_left) return nullptr;
                    field_ = &field;
                    left_ = field.repeat - 1;
                    return &field;
            }
        }
    }

    const Layout& layout_;
    const Field new_round_{Field::Is::new_line};
    const Field* field_ = nullptr;  // repeated `left_` times more
    int left_ = 0;
    int at_ = 0;
    int scale_ = 0;
    int status_ = 0;
    int depth_ = 0;
    std::array<int, Layout::max_depth> rounds_{};  // rounds left of each open group
};

}  // namespace records
