// This call of the system can't stand in platform/, which is built on this room.
#include "base/zeroed_memory.h"

#include <sys/mman.h>

#include <cstdlib>
#include <memory>

void* zeroed_memory(std::size_t count, std::size_t size) {
    constexpr std::size_t page = 2 << 20, large = 8 << 20;
    void* const memory = std::calloc(count, size);
    if (!memory || count < large / size) return memory;
    // Only whole pages inside the memory, each of which begins at a multiple of its size
    void* first = memory;
    std::size_t bytes = count * size;
    if (std::align(page, page, first, bytes)) ::madvise(first, bytes / page * page, MADV_HUGEPAGE);
    return memory;
}
