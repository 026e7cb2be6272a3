// Layout texts such as "(1X,I5,2F10.3,1P,3E14.5)", taken apart once, and the walk through them that writing and
// reading share: repeats, nested groups, and the new round that begins when items are left.
#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace records {

struct Field {
    enum class Is : std::uint8_t {
        integer,   // Iw
        fixed,     // Fw.d
        exponent,  // Ew.d
        general,   // Gw.d
        text,      // A, Aw; width -1 without w
        blanks,    // nX; width n
        literal,   // 'text'; width characters from `start` in Layout::literals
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

    bool takes_item() const { return is <= Is::text; }
};

struct Layout {
    static constexpr int max_depth = 16;

    std::vector<Field> fields;  // closed by Is::end
    std::string literals;
    int again = 0;             // where a new round begins: the last outer group, else the start
    bool again_takes = false;  // whether a new round has a place for an item
    int status = 0;            // io::bad_layout when the text is none
};

/// The parsed form of a layout text. Kept for the texts used last; good until the next call.
const Layout& layout_of(std::string_view text);

class Walk {
public:
    explicit Walk(const Layout& layout) : layout_(layout) {}

    /// The next field to fill or to pass, or none at the end. `status` says why when that is an error.
    const Field* next(bool items_left) {
        if (left_ > 0) {
            if (field_->takes_item() && !items_left) return nullptr;
            --left_;
            return field_;
        }
        return step(items_left);
    }

    int digits_before_point() const { return scale_; }  ///< of E fields: 1 after 1P
    int status() const { return status_; }

private:
    const Field* step(bool items_left);

    const Layout& layout_;
    const Field* field_ = nullptr;  // repeated `left_` times more
    int left_ = 0;
    int at_ = 0;
    int scale_ = 0;
    int status_ = 0;
    int depth_ = 0;
    std::array<int, Layout::max_depth> rounds_{};  // rounds left of each open group
};

}  // namespace records
