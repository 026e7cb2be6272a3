#include "records/layout.h"

#include <cctype>

#include "records/file.h"

namespace records {
namespace {

constexpr int max_number_width = 255;  // of a field that holds a number
constexpr int max_count = 1'000'000;

class Parser {
public:
    explicit Parser(std::string_view text) : text_(text) {}

    Layout parse() {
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
    char peek() {
        while (at_ < text_.size() && text_[at_] == ' ') ++at_;
        return at_ < text_.size() ? char(std::toupper(static_cast<unsigned char>(text_[at_]))) : '\0';
    }
    char take() {
        const char c = peek();
        if (c != '\0') ++at_;
        return c;
    }

    /// A count or width; -1 when there is none, -2 when it is beyond all use.
    int number() {
        if (!std::isdigit(static_cast<unsigned char>(peek()))) return -1;
        int n = 0;
        while (std::isdigit(static_cast<unsigned char>(peek()))) {
            n = 10 * n + (take() - '0');
            if (n > max_count) return -2;
        }
        return n;
    }

    void add(const Field& field) { layout_.fields.push_back(field); }

    /// What stands behind an opening parenthesis, with the closing one.
    bool group(int depth) {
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

    bool item(int depth) {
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

    bool number_field(Field field, bool has_digits) {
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

    /// A text in quotes; a quote inside it stands twice.
    bool literal(char quote) {
        const int start = int(layout_.literals.size());
        for (; at_ < text_.size(); ++at_) {
            if (text_[at_] == quote) {
                if (at_ + 1 == text_.size() || text_[at_ + 1] != quote) {
                    ++at_;
                    add({Field::Is::literal, 1, int(layout_.literals.size()) - start, 0, start});
                    return true;
                }
                ++at_;
            }
            layout_.literals += text_[at_];
        }
        return false;
    }

    std::string_view text_;
    std::size_t at_ = 0;
    Layout layout_;
};

}  // namespace

const Layout& layout_of(std::string_view text) {
    // Most layouts are literals, so the place of the text in memory finds it again; its content decides.
    struct Known {
        std::string text;
        Layout layout;
    };
    static thread_local std::array<Known, 256> known;
    const auto address = reinterpret_cast<std::uintptr_t>(text.data());
    Known& slot = known[(address ^ (address >> 8)) % known.size()];
    if (slot.text != text || slot.layout.fields.empty()) {
        slot.layout = Parser(text).parse();
        slot.text = text;
    }
    return slot.layout;
}

const Field* Walk::step(bool items_left) {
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
            case Field::Is::end: {
                static constexpr Field new_round{Field::Is::new_line};
                if (!items_left) return nullptr;
                if (!layout_.again_takes) {
                    status_ = io::layout_without_items;
                    return nullptr;
                }
                at_ = layout_.again;
                return &new_round;
            }
            default:
                if (field.takes_item() && !items_left) return nullptr;
                field_ = &field;
                left_ = field.repeat - 1;
                return &field;
        }
    }
}

}  // namespace records
