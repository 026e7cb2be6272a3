// Both forms of a date are turned into CCYYMMDD, and that into a day number.
#include "frame/dates.h"

#include <algorithm>
#include <charconv>
#include <optional>

#include "frame/texts.h"
#include "platform/system.h"

namespace frame {

namespace {

constexpr std::string_view months[] = {"JAN", "FEB", "MAR", "APR", "MAY", "JUN",
                                       "JUL", "AUG", "SEP", "OCT", "NOV", "DEC"};

/// A number of digits only; -1 for anything else.
int digits(std::string_view text) {
    int value = -1;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    return error == std::errc() && end == text.data() + text.size() ? value : -1;
}

/// The date as CCYYMMDD, from either form; empty when it is neither.
std::string in_digits(std::string_view date) {
    const std::string word = UPCASE(date.substr(0, date.find(' ')));
    if (word.size() == 11) return DATCNV(word);
    return word.size() == 8 ? word : std::string();
}

/// Number of the day in the running count of astronomers, good from March 1900 to February 2100.
std::optional<int> day_number(std::string_view date) {
    const std::string word = in_digits(date);
    if (word.empty()) return {};
    const int year = digits(word.substr(0, 4)), month = digits(word.substr(4, 2)), day = digits(word.substr(6));
    if (year < 0 || month < 1 || month > 12 || day < 1 || day > 31) return {};
    return 367 * year + 275 * month / 9 + day - 7 * (year + (month + 9) / 12) / 4 + 1721014;
}

}  // namespace

std::string TODAY() { return DATCNV(platform::DATNUM()); }

std::string DATCNV(std::string_view date) {
    const std::string_view word = date.substr(0, date.find(' ', 1));  // a day below 10 may begin with a blank
    const std::size_t length = word.size();
    if (length == 6 || length == 8) {
        const int month = digits(word.substr(length - 4, 2));
        if (month < 1 || month > 12) return {};
        return std::string(word.substr(length - 2)) + "-" + std::string(months[month - 1]) + "-" +
               std::string(word.substr(0, length - 4));
    }
    if (length == 9 || length == 11) {
        const auto month = std::ranges::find(months, word.substr(3, 3));
        if (month == std::end(months)) return {};
        std::string converted(word.substr(7));
        converted += JUSINT(month - std::begin(months) + 1, "Zero", 2);
        converted += word.substr(0, 2);
        std::ranges::replace(converted, ' ', '0');
        return converted;
    }
    return {};
}

int DATOPS(std::string_view operation, std::string_view date, std::string_view other, std::string* converted) {
    const std::string what = UPCASE(trimmed(operation));
    const std::optional<int> day = day_number(date);
    if (!day) return -1;
    if (what == "JULIAN") return *day;
    if (what == "DIF") {
        const std::optional<int> from = day_number(other);
        return from ? *day - *from : -1;
    }
    if (what == "FORMAT") return date.find('-') == std::string_view::npos ? 1 : 2;
    if ((what == "LONG" || what == "SHORT") && converted) {
        *converted = what == "LONG" ? DATCNV(in_digits(date)) : in_digits(date);
        return 0;
    }
    return -1;
}

}  // namespace frame
