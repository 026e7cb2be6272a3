// The header of an MD-file: a chain of items from word 1 on, each a name packed as a text (3 words), its length L in
// words, itself included, and L - 1 words more.
//
//   DORIAX    highest word written, precision, words an integer, 0        first item of every file
//   FILENAME  the name, packed
//   ALLOCATE  the allocation account
//   RESULTS   number of a selection, address of its header, 0, 0          one for each selection of a results file
//   IEXT      0, address and length of the block in which the chain goes on, 0
//   IEND      0, 0, 0, 0
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "base/status.h"

namespace datamanager {

struct HeaderItem {
    static constexpr int max_length = 100;

    std::string name;                 ///< without trailing blanks
    std::int64_t at = 0;              ///< address of the item
    std::vector<std::int32_t> words;  ///< from L on

    std::int64_t body() const { return at + 3; }  ///< address of L
};

/// Goes along the items of a file.
class HeaderChain {
public:
    explicit HeaderChain(int file);

    /// The next item, IEND as the last one; blocks of the chain are joined silently. False behind IEND, and when there
    /// is no sound item: then `damaged`.
    bool next(HeaderItem& item);
    bool damaged() const { return damaged_; }

    std::int64_t last_word;  ///< of the block that holds the present item

private:
    int file_;
    std::int64_t at_ = 1;
    std::int64_t items_ = 0;
    bool damaged_ = false;
};

/// An item as it stands in the file.
std::vector<std::int32_t> packed_item(std::string_view name, std::span<const std::int32_t> body);

}  // namespace datamanager
