// Text to values.
#include <algorithm>
#include <charconv>
#include <cmath>
#include <utility>

#include "records/file.h"
#include "records/layout.h"
#include "records/numbers.h"
#include "records/text.h"

namespace records {
namespace {

/// The places of all items, one after the other.
class Places {
public:
    // Empty items are skipped here and in advance(). So while left() is true there is a place to
    // fill, and kind() and at() may be called.
    explicit Places(std::span<const InItems> items) : items_(items) { pass_empty(); }

    bool left() const { return item_ < items_.size(); }
    Kind kind() const { return items_[item_].kind; }
    template <class T>
    T& at() const {
        // The cast is not checked: T has to be the type that kind() stands for.
        return static_cast<T*>(items_[item_].data)[value_];
    }
    void advance() {
        if (++value_ < items_[item_].count) return;
        value_ = 0;
        ++item_;
        pass_empty();
    }

    /// Hands the place to `f`, as what it is.
    template <class F>
    auto visit(F f) const {
        // `f` is called with a different type in each case, so it must return the same type for
        // all of them.
        switch (kind()) {
            case Kind::i32:
                return f(at<std::int32_t>());
            case Kind::i64:
                return f(at<std::int64_t>());
            case Kind::f32:
                return f(at<float>());
            case Kind::f64:
                return f(at<double>());
            case Kind::text:
                break;
        }
        return f(at<std::string>());
    }

    /// Take a number as take_number and take_column do; -1 at the place of a text.
    int take(const char* first, const char* last) const {
        return take_with([=](auto& place) { return take_number(first, last, place); });
    }
    int take(std::string_view columns) const {
        return take_with([=](auto& place) { return take_column(columns, place); });
    }

private:
    template <class F>
    int take_with(F take_one) const {
        // The choice is made at compile time because take_number and take_column have no instance
        // for std::string.
        return visit([&](auto& place) {
            if constexpr (std::is_arithmetic_v<std::remove_reference_t<decltype(place)>>)
                return take_one(place);
            else
                return -1;
        });
    }

    void pass_empty() {
        while (left() && items_[item_].count == 0) ++item_;
    }

    std::span<const InItems> items_;
    std::size_t item_ = 0;
    std::int64_t value_ = 0;
};

/// The values of a list in free form.
class List {
public:
    // Starts without a line: at_ and end_ are both null, so take_plain() fails and the first
    // next() fetches one.
    explicit List(Lines& lines) : lines_(lines) {}

    /// The common case at once: a plain number in the line in hand. False when next() has to look closer.
    bool take_plain(std::string&) { return false; }
    template <class T>
    bool take_plain(T& value) {
        // While a repeat is running, its value is in first_ and last_, and next() has to count it
        // down.
        if (repeats_ > 0) return false;
        while (at_ != end_ && is_blank(*at_)) ++at_;
        T number;
        const auto [stop, error] = std::from_chars(at_, end_, number);
        // 1.5D3, 3*7 and 5/ stop at a character that ends no plain number and are left to next().
        // Only blanks have been passed by then, so it starts at the same value.
        if (error != std::errc() || (stop != end_ && !is_blank(*stop) && *stop != ',')) return false;
        if constexpr (std::is_floating_point_v<T>)
            if (!std::isfinite(number)) return false;
        value = number;
        at_ = stop;
        // Set as in next(), or the comma behind this value would be taken for a null one.
        comma_due_ = true;
        return true;
    }

    enum class Next { value, null, end };

    /// Finds the next value. A status when there is none left to find.
    int next(bool is_text, Next& what) {
        // Repeats are served before a new line is fetched, so first_ and last_ still point into
        // the line that held the value.
        if (repeats_ > 0) {
            --repeats_;
            what = repeats_null_ ? Next::null : Next::value;
            return 0;
        }
        for (;;) {
            while (at_ != end_ && is_blank(*at_)) ++at_;
            if (at_ == end_) {
                std::string_view line;
                // Blank lines are passed over on the way to a value. comma_due_ outlives the
                // change of line, so a comma that opens the new line still ends the value before
                // it.
                if (const int status = lines_.next(line)) return status;
                at_ = line.data();
                end_ = at_ + line.size();
            } else if (*at_ == ',') {
                ++at_;
                // In 1,,2 the first comma ends the 1 and clears the flag; the second one then
                // stands for a null value.
                if (!std::exchange(comma_due_, false)) {
                    what = Next::null;
                    return 0;
                }
            } else if (*at_ == '/') {
                // The slash is not used up: rest() begins with it, and another call would find it
                // again.
                what = Next::end;
                return 0;
            } else {
                comma_due_ = true;
                what = Next::value;
                return value(is_text, what);
            }
        }
    }

    // What next() has found: the characters of a value.
    const char* first() const { return first_; }
    const char* last() const { return last_; }
    bool quoted() const { return quoted_; }

    /// What is left of the line in hand.
    std::string_view rest() const { return {at_, std::size_t(end_ - at_)}; }

private:
    // Takes the value at at_, with a repeat count if it has one. `what` comes in as Next::value
    // and is changed only for a null.
    int value(bool is_text, Next& what) {
        quoted_ = false;
        const char* star = at_;
        while (star != end_ && *star >= '0' && *star <= '9') ++star;
        if (star != at_ && star != end_ && *star == '*') {
            std::int32_t count = 0;
            // A count of 0, or one that does not fit 32 bits, is an error.
            if (take_number(at_, star, count) != 0 || count < 1) return io::bad_free_form;
            // 3*7 gives a 7 now and leaves two more to next(); 3* with nothing behind it gives
            // three nulls in the same way.
            repeats_ = count - 1;
            at_ = star + 1;
            repeats_null_ = at_ == end_ || is_blank(*at_) || *at_ == ',' || *at_ == '/';
            if (repeats_null_) {
                what = Next::null;
                return 0;
            }
        }
        // There is a character to look at: next() stopped on one, and a count with nothing behind
        // it has returned above.
        if (is_text && (*at_ == '\'' || *at_ == '"')) return quoted_text();
        // next() takes a slash in front for the end of the list, so a text that starts with one
        // needs quotes.
        first_ = at_;
        // In a text a slash is one more character: it may be a path.
        while (at_ != end_ && !is_blank(*at_) && *at_ != ',' && (is_text || *at_ != '/')) ++at_;
        last_ = at_;
        return 0;
    }

    /// A text in quotes; a quote inside it stands twice.
    int quoted_text() {
        const char quote = *at_++;
        first_ = at_;
        quoted_ = true;
        for (;; ++at_) {
            // The closing quote has to be on the same line as the opening one.
            if (at_ == end_) return io::bad_free_form;
            if (*at_ != quote) continue;
            if (at_ + 1 == end_ || at_[1] != quote) break;
            ++at_;
        }
        // last_ stays on the closing quote, where list_text() reads which of the two kinds it was;
        // at_ goes behind it.
        last_ = at_++;
        return 0;
    }

    Lines& lines_;
    const char* at_ = nullptr;  // the rest of the line in hand
    const char* end_ = nullptr;
    const char* first_ = nullptr;
    const char* last_ = nullptr;
    std::int32_t repeats_ = 0;
    bool repeats_null_ = false;
    bool quoted_ = false;
    bool comma_due_ = false;  // the next comma ends a value, it does not stand for one
};

std::string list_text(const List& list) {
    std::string text(list.first(), list.last());
    if (list.quoted()) {
        const char quote = *list.last();
        // Erases one quote of each pair and searches on behind the one that is kept: 'it''s' gives
        // it's.
        for (std::size_t i = text.find(quote); i != std::string::npos; i = text.find(quote, i + 1)) text.erase(i, 1);
    }
    return text;
}

}  // namespace

int read_fields(Lines& lines, std::string_view text, std::span<const InItems> items) {
    const Layout& layout = layout_of(text);
    // A bad layout is reported before any line is used up.
    if (layout.status != 0) return layout.status;
    std::string_view line;
    if (const int status = lines.next(line)) return status;
    Places places(items);
    Walk walk(layout);
    std::size_t column = 0;
    int status = 0;
    while (const Field* field = walk.next(places.left())) {
        if (field->is == Field::Is::new_line) {
            // The first line was there, so an end of file now means that values are missing, and
            // it gets a status of its own.
            if (const int end = lines.next(line)) return end == io::end_of_file ? io::ended_early : end;
            column = 0;
            continue;
        }
        // A line may be shorter than its layout. The limit keeps substr() in range, and the field
        // comes out short or empty: an empty number is 0, a text is filled up with blanks.
        const std::size_t start = std::min(column, line.size());
        const std::size_t width = field->width < 0 ? line.size() - start : std::size_t(field->width);
        // Counts the full width even past the end of the line, and before fields without an item
        // are skipped, so that later fields keep their columns.
        column += width;
        if (!field->takes_item()) continue;
        const std::string_view characters = line.substr(start, width);
        if ((field->is == Field::Is::text) != (places.kind() == Kind::text)) return io::type_mismatch;
        if (field->is == Field::Is::text) {
            std::string& to = places.at<std::string>();
            to = characters;
            to.resize(width, ' ');
        } else {
            const bool integer = places.kind() == Kind::i32 || places.kind() == Kind::i64;
            // A general field takes integers and reals; the other number fields take only their
            // own kind.
            if (field->is != Field::Is::general && integer != (field->is == Field::Is::integer))
                return io::type_mismatch;
            const int taken = places.take(characters);
            if (taken < 0) return io::bad_column;
            // The place has got its 0 or largest value, so reading goes on and the status is kept
            // for the end.
            if (taken > 0) status = taken;
        }
        places.advance();
    }
    return walk.status() != 0 ? walk.status() : status;
}

int read_free(Lines& lines, std::span<const InItems> items) {
    Places places(items);
    // A line is used up even when there is nothing to fill.
    if (!places.left()) {
        std::string_view line;
        return lines.next(line);
    }
    List list(lines);
    int status = 0;
    // `some` turns true after the first place, null or not; from then on an end of file is
    // io::ended_early.
    for (bool some = false; places.left(); some = true, places.advance()) {
        const bool is_text = places.kind() == Kind::text;
        if (places.visit([&](auto& place) { return list.take_plain(place); })) continue;
        List::Next what{};
        if (const int found = list.next(is_text, what))
            return found == io::end_of_file && some ? io::ended_early : found;
        if (what == List::Next::end) break;
        // A null leaves its place with the value it had, and the loop moves on to the next.
        if (what == List::Next::null) continue;
        if (is_text) {
            places.at<std::string>() = list_text(list);
            continue;
        }
        const int taken = places.take(list.first(), list.last());
        if (taken < 0) return io::bad_free_form;
        if (taken > 0) status = taken;
    }
    // Reached after the last place or a slash, but not after an error. What is left of a repeat
    // count is dropped with the list.
    lines.remainder = list.rest();
    return status;
}

}  // namespace records
