/*
 * Turns numbers into text of fixed width or shortest form, and reads such text back. Output for a
 * layout has two steps: a row of bare digits is made first, then place() sets sign, point and
 * blanks around it. The digits come from scaled(), one multiplication or division and an integer
 * conversion, or from the slower std::to_chars when that can't tell the rounding. Reading a field
 * goes through take_column(), which trims it, to take_number(), which tries the text as it stands
 * and rewrites it only when that fails. No state is kept between calls.
 */
#include "records/numbers.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>
#include <cstring>
#include <limits>
#include <string>
#include <string_view>
#include <type_traits>

#include "records/file.h"

namespace records {
namespace {

// Room for the digits of the largest double in fixed form with the most decimals that a layout may ask for.
using Digits = std::array<char, 600>;

// Doubles hold powers of ten exactly only up to 1e22, since 5^22 still fits in 53 bits; a longer
// table would break the error bound of scaled().
constexpr std::array<double, 23> powers_of_ten = {1e0,  1e1,  1e2,  1e3,  1e4,  1e5,  1e6,  1e7,
                                                  1e8,  1e9,  1e10, 1e11, 1e12, 1e13, 1e14, 1e15,
                                                  1e16, 1e17, 1e18, 1e19, 1e20, 1e21, 1e22};

/// The integer nearest to x·10^k, for x >= 0. False when double precision cannot tell it. The powers are exact, so the
/// product has one rounding, relative error 2^-53: below 1e12 it shifts the fraction by less than 1.3e-4.
bool scaled(double x, int k, std::uint64_t& n) {
    if (k < -22 || k > 22) return false;
    // A negative k divides by an exact power: 0.1 and its like are not exact, and multiplying by
    // them would add a second rounding.
    const double y = k >= 0 ? x * powers_of_ten[k] : x / powers_of_ten[-k];
    if (!(y < 1e12)) return false;
    n = std::uint64_t(y);
    const double fraction = y - double(n);
    // Too close to a half to call: 0.125 with k = 2 gives 12.5, so the caller has to take the
    // exact way.
    if (std::abs(fraction - 0.5) < 1e-3) return false;
    n += fraction > 0.5;
    return true;
}

/// The first `count` significant digits of x > 0, rounded, and the power of ten of the first one.
int significant(double x, int count, char* digits) {
    // When the power is one too low, n gets one digit more than asked for; 11 digits are the most
    // that still keep it within the 1e12 of scaled().
    if (count <= 11) {
        // The power from the binary exponent is the right one or one too low.
        int power = int(std::floor(std::ilogb(x) * 0.30102999566398120));
        std::uint64_t n = 0;
        bool told = scaled(x, count - 1 - power, n);
        // One step up serves both a power estimated too low and a rounding that carries. For 12
        // the estimate is 0 and becomes 1; 9.996 with 3 digits gives n = 1000, so the power goes
        // from 0 to 1 and n to 100.
        if (told && double(n) >= powers_of_ten[count]) told = scaled(x, count - 1 - ++power, n);
        if (told) {
            std::to_chars(digits, digits + 20, n);
            return power;
        }
    }
    // d.ddde+xx
    char text[300];
    const char* end = std::to_chars(text, text + sizeof text, x, std::chars_format::scientific, count - 1).ptr;
    digits[0] = text[0];
    std::memcpy(digits + 1, text + 2, std::size_t(count - 1));
    // With 3 digits, 1.23e+05 has its e at index 4; with 1 digit there is no point and it stands
    // at index 1. from_chars takes a minus but no plus, so a plus is skipped.
    const char* exponent = text + (count > 1 ? count + 1 : 1) + 1;
    int power = 0;
    std::from_chars(exponent + (*exponent == '+'), end, power);
    return power;
}

// Returns false so that place() can pass it on as its own result.
bool overflow(char* out, int width) {
    std::memset(out, '*', std::size_t(width));
    return false;
}

/// Puts "-whole.decimals" at the end of the field, from one row of digits. `whole` 0 means a zero that may go.
bool place(char* out, int width, bool negative, const char* digits, int whole, int decimals) {
    int length = negative + whole + 1 + decimals;
    // 0.50 needs 3 characters without its zero: a field of 4 gets 0.50, one of 3 gets .50. Without
    // decimals the zero has to stay, or the point would stand alone.
    const bool zero = whole == 0 && (length < width || decimals == 0);
    length += zero;
    if (length > width) return overflow(out, width);
    std::memset(out, ' ', std::size_t(width - length));
    out += width - length;
    if (negative) *out++ = '-';
    if (zero) *out++ = '0';
    out = std::copy_n(digits, whole, out);
    *out++ = '.';
    std::copy_n(digits + whole, decimals, out);
    return true;
}

// True when the value was infinite or not a number and the field is done, be it with asterisks.
// The digit code that follows in the callers needs finite values.
bool put_special(char* out, int width, double value) {
    if (std::isfinite(value)) return false;
    const std::string_view name = std::isnan(value) ? "NaN" : value > 0 ? "Inf" : "-Inf";
    if (width < int(name.size())) return overflow(out, width), true;
    std::memset(out, ' ', std::size_t(width));
    std::memcpy(out + width - name.size(), name.data(), name.size());
    return true;
}

template <class T>
char* put_shortest(char* out, T value) {
    if (value == 0) value = 0;  // without its sign
    char* end = std::to_chars(out, out + longest_free, value).ptr;
    if (!std::isfinite(value)) return end;
    char* exponent = std::find(out, end, 'e');
    // 5 becomes "5." and 1e+20 becomes "1.E+20": the tail, if there is one, moves right by one to
    // let the point in.
    if (std::find(out, exponent, '.') == exponent) {
        std::memmove(exponent + 1, exponent, std::size_t(end - exponent));
        *exponent++ = '.';
        ++end;
    }
    if (exponent != end) *exponent = 'E';
    return end;
}

/// Whether a number too large or too small for its type is too large: where its first digit stands counts.
bool is_huge(std::string_view number) {
    const std::size_t exponent = std::min(number.find_first_of("eE"), number.size());
    const std::size_t point = std::min(number.find('.'), exponent);
    const std::size_t digit = number.find_first_of("123456789");
    int power = 0;
    if (exponent < number.size()) {
        const char* first = number.data() + exponent + 1;
        const bool minus = *first == '-';
        // An exponent too long for an int decides by its sign alone.
        if (std::from_chars(first + (*first == '+'), number.data() + number.size(), power).ec != std::errc())
            return !minus;
    }
    // A minus in front shifts point and digit alike. 1e400 gives 400 + 1 - 0, too large;
    // 0.001e-400 gives -400 + 1 - 4, too small. The sum is taken in double because the positions
    // are unsigned.
    return double(power) + double(point) - double(digit) > 0;
}

// Takes the text only when from_chars uses it up to its end; on -1 `value` is left as it was.
template <class T>
int take_plain(const char* first, const char* last, T& value) {
    T number;
    const auto [end, error] = std::from_chars(first, last, number);
    if (end != last || error == std::errc::invalid_argument) return -1;
    if constexpr (std::is_floating_point_v<T>) {
        if (error == std::errc::result_out_of_range) {
            // from_chars stores nothing on a range error, so the number is chosen here.
            number = is_huge({first, last}) ? std::numeric_limits<T>::max() : T(0);
            value = *first == '-' ? -number : number;
            return io::beyond_single;
        }
        // from_chars also reads inf and nan, which count as no number here.
        if (!std::isfinite(number)) return -1;
    }
    // An integer beyond its type ends here as -1; only real types get io::beyond_single.
    if (error != std::errc()) return -1;
    value = number;
    return 0;
}

}  // namespace

void put_integer(char* out, int width, std::int64_t value) {
    char text[24];
    const int length = int(std::to_chars(text, text + sizeof text, value).ptr - text);
    if (length > width) {
        overflow(out, width);
        return;
    }
    std::memset(out, ' ', std::size_t(width - length));
    std::memcpy(out + width - length, text, std::size_t(length));
}

void put_fixed(char* out, int width, int decimals, double value) {
    if (put_special(out, width, value)) return;
    const double x = std::abs(value);
    Digits digits;
    int count;
    std::uint64_t n;
    if (scaled(x, decimals, n)) {
        char text[24];
        const int length = int(std::to_chars(text, text + sizeof text, n).ptr - text);
        // The row has at least `decimals` digits, with zeros on the left: 0.05 with 2 decimals has
        // n = 5 and the row 05. A zero gets no whole digit, so that place() may drop it.
        count = n == 0 ? decimals : std::max(length, decimals);
        std::fill_n(digits.data(), count, '0');
        if (n != 0) std::memcpy(digits.data() + count - length, text, std::size_t(length));
    } else {
        char* end =
            std::to_chars(digits.data(), digits.data() + digits.size(), x, std::chars_format::fixed, decimals).ptr;
        // Without the point, and without a zero before it.
        if (decimals > 0) end = std::copy(end - decimals, end, end - decimals - 1);
        if (digits[0] == '0') end = std::copy(digits.data() + 1, end, digits.data());
        count = int(end - digits.data());
    }
    // The sign depends on the digits after rounding: -0.004 with 2 decimals prints as 0.00.
    const bool is_zero = std::all_of(digits.data(), digits.data() + count, [](char c) { return c == '0'; });
    place(out, width, value < 0 && !is_zero, digits.data(), count - decimals, decimals);
}

void put_exponent(char* out, int width, int decimals, int before_point, double value) {
    if (put_special(out, width, value)) return;
    const int count = decimals + before_point;
    if (width <= 4 || count == 0 || count > width) {
        overflow(out, width);
        return;
    }
    Digits digits;
    int power = 0;
    if (value == 0) {
        std::fill_n(digits.data(), count, '0');
    } else {
        // 0.628319 has its first digit at power -1. The exponent is then 0 with no digit before
        // the point and -1 with one.
        power = significant(std::abs(value), count, digits.data()) + 1 - before_point;
    }
    // place() has put asterisks only into its own part of the field, so the whole is filled again.
    if (!place(out, width - 4, value < 0, digits.data(), before_point, decimals)) {
        overflow(out, width);
        return;
    }
    // E+05, and +105 for the large exponents of double precision
    const int size = std::abs(power);
    char* exponent = out + width - 4;
    // The exponent takes four characters either way: the E makes way for a third digit.
    if (size < 100) *exponent++ = 'E';
    *exponent++ = power < 0 ? '-' : '+';
    if (size >= 100) *exponent++ = char('0' + size / 100);
    *exponent++ = char('0' + size / 10 % 10);
    *exponent = char('0' + size % 10);
}

void put_general(char* out, int width, int count, int before_point, double value) {
    if (put_special(out, width, value)) return;
    if (width > 4 && count > 0 && count <= width) {
        Digits digits;
        int power = 0;
        if (value == 0) {
            std::fill_n(digits.data(), count, '0');
        } else {
            power = significant(std::abs(value), count, digits.data());
        }
        // This is the power after rounding: with 3 digits 0.09996 still takes the fixed form, as
        // 0.100, while 999.6 rounds to 1000 and does not.
        if (power >= -1 && power < count) {
            // A zero with 4 digits prints as 0.000, or as .000 when the field is too narrow for
            // the first zero.
            const int whole = value == 0 ? 0 : power + 1;
            const int decimals = value == 0 ? count - 1 : count - whole;
            if (place(out, width - 4, value < 0, digits.data(), whole, decimals)) {
                std::memset(out + width - 4, ' ', 4);
            } else {
                overflow(out, width);
            }
            return;
        }
    }
    put_exponent(out, width, count, before_point, value);
}

char* put_free(char* out, float value) { return put_shortest(out, value); }
char* put_free(char* out, double value) { return put_shortest(out, value); }
char* put_free(char* out, std::int64_t value) { return std::to_chars(out, out + longest_free, value).ptr; }

template <class T>
int take_number(const char* first, const char* last, T& value) {
    const int status = take_plain(first, last, value);
    if (status >= 0 || first == last) return status;
    if (*first == '+') {
        // No sign may follow the plus, or +-5 would pass as -5.
        if (++first == last || *first == '-') return -1;
        const int without_plus = take_plain(first, last, value);
        if (without_plus >= 0) return without_plus;
    }
    if constexpr (std::is_floating_point_v<T>) {
        // Brings the exponent into the form that from_chars knows: 1.5D3 becomes 1.5e3 and 1.5-3
        // becomes 1.5e-3. A sign in front of the number or behind the exponent letter is copied as
        // it is.
        std::string plain;
        bool has_exponent = false;
        for (const char* p = first; p != last; ++p) {
            if (std::string_view("eEdD").find(*p) != std::string_view::npos) {
                plain += 'e';
                has_exponent = true;
            } else {
                if ((*p == '+' || *p == '-') && p != first && !has_exponent) {
                    plain += 'e';
                    has_exponent = true;
                }
                plain += *p;
            }
        }
        return take_plain(plain.data(), plain.data() + plain.size(), value);
    }
    return -1;
}

template <class T>
int take_column(std::string_view field, T& value) {
    const char* first = field.data();
    const char* last = first + field.size();
    while (first != last && is_blank(*first)) ++first;
    while (first != last && is_blank(last[-1])) --last;
    if (first == last) {
        value = 0;
        return 0;
    }
    // The first character is no blank after trimming, so blank[-1] lies within the field. 1.5E 03
    // becomes 1.5E+03; 12 34 goes on unchanged and fails in take_number().
    const char* blank = std::find_if(first, last, is_blank);
    if (blank == last || std::string_view("eEdD").find(blank[-1]) == std::string_view::npos)
        return take_number(first, last, value);
    std::string with_plus(first, last);
    with_plus[std::size_t(blank - first)] = '+';
    return take_number(with_plus.data(), with_plus.data() + with_plus.size(), value);
}

// The templates are defined in this source file, so callers elsewhere can link only with the types
// listed here.
template int take_number(const char*, const char*, std::int32_t&);
template int take_number(const char*, const char*, std::int64_t&);
template int take_number(const char*, const char*, float&);
template int take_number(const char*, const char*, double&);
template int take_column(std::string_view, std::int32_t&);
template int take_column(std::string_view, std::int64_t&);
template int take_column(std::string_view, float&);
template int take_column(std::string_view, double&);

}  // namespace records
