/*
 * Folds A to Z byte by byte, leaving all other bytes unchanged, and compares texts by their folded
 * copies.
 */
#include "platform/letter_case.h"

namespace platform {

std::string lower_case(std::string_view text) {
    std::string lower(text);
    for (char& c : lower)
        if (c >= 'A' && c <= 'Z') c = char(c - 'A' + 'a');
    return lower;
}

bool EqualNoCase(std::string_view a, std::string_view b) { return lower_case(a) == lower_case(b); }

}  // namespace platform
