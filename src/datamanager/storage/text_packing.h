// Texts in arrays of 4-byte words: a word that holds characters * 256 + words (itself included), then four characters a
// word in the order of storage, filled up with blanks. "ABCDE" is 1283 "ABCD" "E   ".
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "datamanager/storage/words.h"

namespace datamanager {

inline constexpr int max_packed_text = 80;

/// Packs the first 80 characters of a text, or the text filled up with blanks to `columns`.
std::vector<std::int32_t> TXPK00(std::string_view text, int columns = -1);

/// A text taken out of words, and how many of them it took.
struct Unpacked {
    std::string text;  ///< empty when the words hold none
    int words = 0;     ///< as the first word says, right or wrong: below 1 or beyond the end it leads nowhere
};
Unpacked TXPK00(ConstWords words);

}  // namespace datamanager
