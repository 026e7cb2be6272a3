/*
 * Converts between text and its packed form, using memcpy so that bytes keep their storage order
 * and no alignment is assumed.
 */
#include "datamanager/storage/text_packing.h"

#include <algorithm>
#include <cstring>

namespace datamanager {

std::vector<std::int32_t> TXPK00(std::string_view text, int columns) {
    const int count =
        std::min(columns < 0 ? int(std::min<std::size_t>(text.size(), max_packed_text)) : columns, max_packed_text);
    // Five characters give 4 / 4 + 2 = 3 words. A count of 0 still gives 2, the second all blanks.
    const int words = (count - 1) / 4 + 2;
    std::vector<std::int32_t> packed(std::size_t(words), 0x20202020);
    packed[0] = count * 256 + words;
    std::memcpy(packed.data() + 1, text.data(), std::min(text.size(), std::size_t(count)));
    return packed;
}

Unpacked TXPK00(ConstWords words) {
    if (words.size < 1) return {};
    std::int32_t head;
    std::memcpy(&head, words.data, 4);
    const int n = head % 256, count = head / 256;
    // The two numbers must agree: n - 1 text words go with n - 1 to 4 * (n - 1) characters. 1283
    // gives n 3 and count 5, within 2 to 8.
    const bool sound =
        n > 1 && count > 0 && count <= max_packed_text && count >= n - 1 && 4 * (n - 1) >= count && n <= words.size;
    if (!sound) return {{}, n};
    return {std::string(static_cast<const char*>(words.data) + 4, std::size_t(count)), n};
}

}  // namespace datamanager
