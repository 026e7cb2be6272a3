// Holds literal layouts against the values behind them while the program is compiled: print.write("(I5)", 1.5f) is an
// error of the compiler, which names the function below that says what is wrong.
#pragma once

#include <iterator>
#include <string_view>
#include <tuple>
#include <type_traits>

#include "records/items.h"
#include "records/layout.h"

namespace records {

/// What is known of an argument of write() before the program runs.
struct Shape {
    static constexpr std::int64_t unknown = -1;  // the count of vectors, spans and their kin

    Kind kind;
    std::int64_t count;  ///< of values
};

template <class T>
consteval Shape shape_of() {
    if constexpr (std::is_convertible_v<const T&, std::string_view>) {
        return {Kind::text, 1};
    } else if constexpr (Numeric<T>) {
        return {Numbers<T>::kind, Numbers<T>::count};
    } else if constexpr (requires(const T& value) { value.values(); }) {
        return shape_of<std::remove_cvref_t<decltype(std::declval<const T&>().values())>>();
    } else {
        using Element = std::remove_cvref_t<decltype(*std::data(std::declval<const T&>()))>;
        constexpr Shape element = shape_of<Element>();
        if constexpr (std::is_array_v<T>) return {element.kind, element.count * std::int64_t(std::extent_v<T>)};
        if constexpr (requires { std::tuple_size<T>::value; })
            return {element.kind, element.count * std::int64_t(std::tuple_size_v<T>)};
        return {element.kind, Shape::unknown};
    }
}

/// Whether a field may hold a value. One rule for the compiler and for the run.
constexpr bool fits(Field::Is field, Kind kind) {
    switch (kind) {
        case Kind::text:
            return field == Field::Is::text;
        case Kind::i32:
        case Kind::i64:
            return field == Field::Is::integer || field == Field::Is::general;
        default:
            return field == Field::Is::fixed || field == Field::Is::exponent || field == Field::Is::general;
    }
}

/// The status that the values would meet. Behind a run of unknown length nothing can be told; its first value must fit.
template <std::size_t n>
constexpr int check_layout(std::string_view text, const std::array<Shape, n>& values) {
    const Layout layout = LayoutParser(text).parse();
    if (layout.status != 0) return layout.status;
    Walk walk(layout);
    for (const Shape& value : values) {
        for (std::int64_t i = 0; i < (value.count == Shape::unknown ? 1 : value.count); ++i) {
            const Field* field = walk.next(true);
            while (field && !field->takes_item()) field = walk.next(true);
            if (!field) return walk.status();
            if (!fits(field->is, value.kind)) return io::type_mismatch;
        }
        if (value.count == Shape::unknown) break;
    }
    return 0;
}

// Never defined: they are the texts of the compiler's message.
void this_is_no_layout();
void the_layout_has_no_field_for_a_value();
void a_value_does_not_fit_its_field();

/// A literal layout for values of these shapes. One that doesn't begin with "(" is a value itself, in free form.
template <Shape... values>
class CheckedLayout {
public:
    consteval CheckedLayout(const char* text) : text_(text) {
        if (!is_layout()) return;
        const int status = check_layout(text_, std::array<Shape, sizeof...(values)>{values...});
        if (status == io::bad_layout) this_is_no_layout();
        if (status == io::layout_without_items) the_layout_has_no_field_for_a_value();
        if (status == io::type_mismatch) a_value_does_not_fit_its_field();
    }
    constexpr bool is_layout() const { return text_.starts_with('('); }
    constexpr std::string_view text() const { return text_; }

private:
    std::string_view text_;
};

/// The same by the types of the values, for functions that hand their arguments on to write(), and for tables of
/// layouts: LayoutFor<int, real> row = "(I5,F10.3)".
template <class... T>
using LayoutFor = CheckedLayout<shape_of<T>()...>;

}  // namespace records
