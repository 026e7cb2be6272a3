// Texts are std::string here; blanks and NULs at their end are the padding of fixed fields and never count.
#include "frame/runtime/texts.h"

#include <algorithm>

namespace frame {

namespace {

constexpr std::string_view padding{" \0", 2};

}  // namespace

int LENTRM(std::string_view text) { return int(text.find_last_not_of(padding) + 1); }

char UPCHAR(char letter) { return letter >= 'a' && letter <= 'z' ? char(letter - 'a' + 'A') : letter; }

std::string UPCASE(std::string_view text) {
    std::string upper(text);
    std::ranges::transform(upper, upper.begin(), UPCHAR);
    return upper;
}

int NBLPOS(std::string_view text) {
    const std::size_t at = text.find_first_not_of(padding);
    return at == std::string_view::npos ? -1 : int(at) + 1;
}

int FIRSTC(std::string_view text) {
    const int at = NBLPOS(text);
    return at > 0 ? at : int(text.size()) + 1;
}

void ADDTXT(std::string& text, int nblank, std::string_view add) {
    text.resize(std::size_t(LENTRM(text) + std::max(nblank, 0)), ' ');
    text += add;
}

void ADDINT(std::string& text, int nblank, std::int64_t value) { ADDTXT(text, nblank, JUSINT(value)); }

}  // namespace frame
