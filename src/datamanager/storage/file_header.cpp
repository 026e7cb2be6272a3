/*
 * Walks the linked header items of an MD-file and builds new ones in the same layout. The walk
 * keeps its place between calls and reads through read_words, so it also sees leads that are not
 * on the disk yet. Name and length of an item are checked before its body is read, and an unsound
 * item makes next() return false with `damaged` set.
 */
#include "datamanager/storage/file_header.h"

#include <algorithm>

#include "datamanager/storage/layer.h"
#include "datamanager/storage/text_packing.h"
#include "frame/texts.h"

namespace datamanager {

HeaderChain::HeaderChain(int file) : file_(file) {
    const std::int64_t lowest = layer.md[file].account.lowest;
    last_word = lowest > 0 ? std::min<std::int64_t>(512, lowest - 1) : 512;
}

bool HeaderChain::next(HeaderItem& item) {
    const MdFile& md = layer.md[file_];
    while (at_ > 0) {
        std::int32_t start[4];
        // An item has 4 words at least: a chain of more items than that goes round in a circle.
        damaged_ = ++items_ > md.highest / 4 || !read_words(file_, at_ - 1, start).done();
        if (damaged_) return false;
        TXSW00(md.disk, std::span(start).first(3));
        const Unpacked name = TXPK00(std::span(start).first(3));
        const std::int32_t length = start[3];
        damaged_ = name.words != 3 || length < 1 || length > HeaderItem::max_length;
        if (damaged_) return false;
        item.name = frame::trimmed(name.text);
        item.at = at_;
        item.words.resize(std::size_t(length));
        damaged_ = !read_words(file_, item.body() - 1, item.words).done();
        if (damaged_) return false;
        // 0 ends the walk: the call after IEND returns false, and `damaged` stays unset.
        at_ = item.name == "IEND" ? 0 : item.body() + length;
        if (item.name != "IEXT") return true;
        // words[0] is L, so address and length of the next block are words[2] and words[3].
        damaged_ = length < 4 || item.words[2] < 1 || item.words[3] < 1;
        if (damaged_) return false;
        at_ = item.words[2];
        last_word = at_ + item.words[3] - 1;
    }
    return false;
}

std::vector<std::int32_t> packed_item(std::string_view name, std::span<const std::int32_t> body) {
    std::vector<std::int32_t> words = TXPK00(name, 8);
    // L counts itself: IEND with its four zeros gets L = 5 and takes 8 words.
    words.push_back(std::int32_t(body.size()) + 1);
    words.insert(words.end(), body.begin(), body.end());
    return words;
}

}  // namespace datamanager
