// Texts are std::string here; blanks and NULs at their end are the padding of fixed fields and never count.
#include "frame/texts.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "records/file.h"
#include "records/numbers.h"

namespace frame {

namespace {

// The length is given because the NUL would otherwise end the literal and leave the blank as the
// only padding.
constexpr std::string_view padding{" \0", 2};

constexpr bool is_lower(char c) { return c >= 'a' && c <= 'z'; }
constexpr bool is_upper(char c) { return c >= 'A' && c <= 'Z'; }
constexpr char lowered(char c) { return is_upper(c) ? char(c - 'A' + 'a') : c; }

/// A number text in its field, by the first letter of the justification word. Negative numbers keep their sign in
/// front of filling zeros.
std::string justified(std::string_view number, char how, int width) {
    // For other letters the width plays no part, not even as a limit, so JUSINT can do with a
    // default width of 0.
    if (how != 'C' && how != 'R' && how != 'Z') return std::string(number);
    const int spare = width - int(number.size());
    if (spare < 0) return std::string(std::size_t(std::max(width, 0)), '*');
    std::string field(std::size_t(width), how == 'Z' ? '0' : ' ');
    // The sign takes the first column and the bare digits go to the right: -42 in six columns
    // becomes -00042.
    if (how == 'Z' && number.front() == '-') {
        field.front() = '-';
        number.remove_prefix(1);
    }
    // Centring rounds down, so an odd blank goes behind: 42 in five columns has one blank before
    // it and two after.
    const std::size_t at = how == 'C' ? std::size_t(spare / 2) : field.size() - number.size();
    return field.replace(at, number.size(), number);
}

/// The shortest text of a real with at most `digits` significant ones, as the general layout gives it for a field of
/// `width` characters: without the zeros at the end of its fraction, but always with one digit there.
std::string pretty(real value, int digits, int width) {
    constexpr int widest = 24;
    const int sign = value < 0 ? 1 : 0;
    const real size = std::abs(value);
    int field = std::min(width + 4, widest);                // four blanks stand for the exponent
    int decimals = std::min(digits, field - 4 - sign - 1);  // here all digits beside the point
    // Such sizes are written with an exponent, so the four spare blanks are given up. Sign, one
    // digit, point and four characters of exponent leave field - sign - 6 for the fraction: with
    // six digits and width 10, 2.5E7 gets four decimals, "2.5000E+07".
    if (size != 0 && (size < 0.1f || size > std::pow(10.0, decimals))) {
        field = std::min(width, widest);
        decimals = std::min(decimals, field - sign - 6);
    }
    decimals = std::max(decimals, 0);

    std::string text;
    if (!records::format_to(text, "(1P,G" + JUSINT(field) + "." + JUSINT(decimals) + ")", value)) return "*";
    text = text.substr(text.find_first_not_of(' '));
    text.resize(std::size_t(LENTRM(text)));
    const std::size_t point = text.find('.');
    if (point == std::string::npos) return text;
    const std::size_t exponent = std::min(text.find('E', point), text.size());
    // Zeros are cut back as far as the first digit after the point: "2.5000" becomes "2.5", but
    // "3.00000" stops at "3.0".
    const std::size_t last = std::max(text.find_last_not_of('0', exponent - 1), point + 1);
    const std::string tail = text.substr(exponent);
    // When no digit follows the point, `last` already stands on the E; the min keeps that E from
    // being written twice.
    return text.substr(0, std::min(last + 1, exponent)) + (tail == "E+00" ? "" : tail);
}

/// Whether a name abbreviates an entry, whose words may each be cut short. A name that begins with the entry fits, too.
bool abbreviates(std::string_view name, std::string_view entry) {
    // P-F against PLOT-FORMAT: P agrees, then the hyphen meets L and j jumps to the entry's own
    // hyphen, after which F agrees and the name is used up. A blank or the end of the entry before
    // the next hyphen means that there is no further word to abbreviate. An empty name fits every
    // entry.
    std::size_t j = 0;
    for (std::size_t i = 0; i < name.size() && j < entry.size(); ++i, ++j) {
        if (name[i] == entry[j]) continue;
        if (name[i] != '-') return false;
        j = entry.find_first_of("- ", j);
        if (j == std::string_view::npos || entry[j] == ' ') return false;
    }
    return true;
}

}  // namespace

// For a text of padding alone the search gives npos, and npos + 1 wraps to 0, the length wanted.
int LENTRM(std::string_view text) { return int(text.find_last_not_of(padding) + 1); }

char UPCHAR(char letter) { return letter >= 'a' && letter <= 'z' ? char(letter - 'a' + 'A') : letter; }

std::string UPCASE(std::string_view text) {
    std::string upper(text);
    std::ranges::transform(upper, upper.begin(), UPCHAR);
    return upper;
}

std::vector<std::string> words_of(std::string_view text) {
    std::vector<std::string> words;
    for (std::size_t end = 0;;) {
        const std::size_t begin = text.find_first_not_of(' ', end);
        if (begin == std::string_view::npos) return words;
        // The last word may have no blank behind it; then npos becomes the end of the text. Tabs
        // and NULs do not separate words.
        end = std::min(text.find(' ', begin), text.size());
        words.emplace_back(text.substr(begin, end - begin));
    }
}

int NBLPOS(std::string_view text) {
    const std::size_t at = text.find_first_not_of(padding);
    return at == std::string_view::npos ? -1 : int(at) + 1;
}

int FIRSTC(std::string_view text) {
    const int at = NBLPOS(text);
    return at > 0 ? at : int(text.size()) + 1;
}

// The resize drops the old padding before it sets the new blanks: "AB   " with one blank and "C"
// gives "AB C". `add` must not be a view of `text` itself, whose characters may move here.
void ADDTXT(std::string& text, int nblank, std::string_view add) {
    text.resize(std::size_t(LENTRM(text) + std::max(nblank, 0)), ' ');
    text += add;
}

void ADDINT(std::string& text, int nblank, std::int64_t value) { ADDTXT(text, nblank, JUSINT(value)); }

std::string JUSINT(std::int64_t value, std::string_view just, int width) {
    return justified(std::to_string(value), just.empty() ? 'L' : just.front(), width);
}

std::string REATXT(real value, std::string_view just, std::string_view form, int ndig, int width) {
    constexpr int longest = 24;
    std::string text;
    // A form that begins with neither P nor a parenthesis leaves the text empty.
    if (form.starts_with('P')) {
        text = pretty(value, ndig == 0 ? 6 : std::min(ndig, 35), width);
    } else if (form.starts_with('(')) {
        // A lone asterisk marks failure. The test below treats it like the asterisks that a layout
        // writes for an overflow, and fills the whole field.
        if (!records::format_to(text, form, value) || text.size() > longest) text = "*";
        text.erase(0, text.find_first_not_of(' '));
        text.resize(std::size_t(LENTRM(text)));
    }
    if (text.find('*') != std::string::npos || int(text.size()) > width)
        return std::string(std::size_t(std::max(width, 0)), '*');
    // Zeros are not filled in for reals: Z is handled as Left.
    const char how = just.empty() || just.front() == 'Z' ? 'L' : just.front();
    return justified(text, how, width);
}

double TXTDBL(std::string_view text, Status& status) {
    text = trimmed(text);
    status = {};
    if (text.empty()) return 0;
    // Tested before the conversion, so words without a digit get -3 and not a status of the
    // conversion.
    if (text.find_first_of("0123456789") == std::string_view::npos) {
        status = {-3};
        return 0;
    }
    std::string digits(text);
    // Blanks between digits don't end the number: "1 000" is read as 1000.
    std::erase(digits, ' ');
    double value = 0;
    const int taken = records::take_number(digits.data(), digits.data() + digits.size(), value);
    if (taken == 0) return value;
    status = {taken < 0 ? records::io::bad_column : taken};
    return 0;
}

int TXTINT(std::string_view text, Status& status) {
    constexpr int largest = std::numeric_limits<int>::max();
    const double value = TXTDBL(text, status);
    if (!status.done()) return 0;
    // This must come before the cast, which is undefined for values that int cannot hold. The
    // range is symmetric, so the lowest int, too, gives -largest and status -1.
    if (std::abs(value) > largest) {
        status = {-1};
        return value > 0 ? largest : -largest;
    }
    // The cut goes towards zero: -2.7 returns -2 with status -2.
    if (value != std::trunc(value)) status = {-2};
    return int(value);
}

void TXTMOD(std::string& text, std::string_view mode) {
    const std::string how = UPCASE(mode.substr(0, 2));
    const std::size_t first = std::min(text.find_first_not_of(padding), text.size());
    // In a text of padding alone both ends meet at its size, which makes `inner` empty and the
    // subspan valid.
    const std::size_t last = std::max(std::size_t(LENTRM(text)), first);
    const std::string inner = text.substr(first, last - first);
    const auto inside = std::span(text).subspan(first, inner.size());
    // `inner` is a copy, because the text is blanked before it is put back. NULs of the padding
    // become blanks here.
    const auto place = [&](std::size_t column) {
        text.assign(text.size(), ' ');
        text.replace(column, inner.size(), inner);
    };
    const std::size_t spare = text.size() - inner.size();

    if (how.starts_with('U')) {
        std::ranges::transform(text, text.begin(), UPCHAR);
    } else if (how == "LO") {
        std::ranges::transform(text, text.begin(), lowered);
    } else if (how == "LE") {
        place(0);
    } else if (how.starts_with('R')) {
        place(spare);
    } else if (how.starts_with('C')) {
        const bool to_the_right = mode.size() >= 7 && UPCHAR(mode[6]) == 'L';
        // With three spare columns Centre starts after one blank and CentreL after two; with an
        // even number both agree.
        place((spare + (to_the_right ? 1 : 0)) / 2);
    } else if (how.starts_with('I')) {
        // A text that already has a small letter is taken as written on purpose and stays as it
        // is.
        if (std::ranges::any_of(text, is_lower)) return;
        // A letter stays a capital only at the start or behind a blank, so "NEW-YORK CITY" becomes
        // "New-york City".
        for (std::size_t i = 1; i < text.size(); ++i)
            if (text[i - 1] != ' ') text[i] = lowered(text[i]);
    } else if (how == "H+") {
        // Working on `inside` keeps the padding at both ends from turning into hyphens.
        std::ranges::replace(inside, ' ', '-');
    } else if (how == "H-") {
        std::ranges::replace(inside, '-', ' ');
    } else if (how == "T-") {
        std::ranges::replace(inside, '\t', ' ');
    } else if (how == ":X") {
        const std::size_t length = text.size();
        // The search starts behind ":X" and uses `mode` as given, so the case of the characters
        // counts. The resize then restores the fixed length with blanks.
        std::erase_if(text, [&](char c) { return mode.find(c, 2) != std::string_view::npos; });
        text.resize(length, ' ');
    }
}

int LOOKNM(std::string_view name, std::span<const std::string> list) {
    const std::string wanted = UPCASE(trimmed(name));
    int fits = 0, place = 0;
    for (std::size_t i = 0; i < list.size(); ++i) {
        const std::string entry = UPCASE(trimmed(list[i]));
        if (!abbreviates(wanted, entry)) continue;
        // Equal length wins at once, even when longer entries have fitted before: PLOT finds PLOT
        // behind PLOT-FORMAT.
        if (wanted.size() == entry.size()) return int(i) + 1;
        ++fits;
        place = int(i) + 1;
    }
    return fits > 1 ? -fits : place;
}

bool WILDCM(std::string_view text, std::string_view pattern) {
    text = trimmed(text);
    pattern = trimmed(pattern);
    // On a mismatch only the last "*" needs to take one character more: what stood before it has matched already.
    std::size_t t = 0, p = 0, star = std::string_view::npos, taken = 0;
    while (t < text.size()) {
        // Tested first, so that a "*" in the pattern stays a wildcard even where the text holds
        // the same character.
        if (p < pattern.size() && pattern[p] == '*') {
            star = p++;
            taken = t;
        } else if (p < pattern.size() && (pattern[p] == '&' || pattern[p] == text[t])) {
            ++p;
            ++t;
        } else if (star != std::string_view::npos) {
            // ABCBD against A*BD: B agrees, but C is not D, so the star takes B and then C, until
            // BD fits the end.
            p = star + 1;
            t = ++taken;
        } else {
            return false;
        }
    }
    // Once the text is used up, stars may be left in the pattern, since they also stand for no
    // characters.
    return pattern.find_first_not_of('*', p) == std::string_view::npos;
}

}  // namespace frame
