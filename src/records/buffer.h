// Memory that grows, for the text between a file and its values.
#pragma once

#include <algorithm>
#include <cstring>
#include <memory>
#include <string_view>

namespace records {

struct Buffer {
    std::unique_ptr<char[]> data;
    std::size_t size = 0;
    std::size_t capacity = 0;

    /// A place for n more characters; what is used of it is added to `size`.
    char* room(std::size_t n) {
        if (size + n > capacity) grow(size + n);
        return data.get() + size;
    }
    void add(std::string_view text) {
        if (text.empty()) return;
        std::memcpy(room(text.size()), text.data(), text.size());
        size += text.size();
    }
    void add(std::size_t n, char c) {
        std::memset(room(n), c, n);
        size += n;
    }
    void grow(std::size_t needed) {
        capacity = std::max({needed, 2 * capacity, std::size_t(1024)});
        auto larger = std::make_unique_for_overwrite<char[]>(capacity);
        if (size > 0) std::memcpy(larger.get(), data.get(), size);
        data = std::move(larger);
    }
};

}  // namespace records
