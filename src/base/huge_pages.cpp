// This call of the system can't stand in platform/, which is built on this room.
#include "base/huge_pages.h"

#include <sys/mman.h>

#include <memory>

void use_huge_pages(void* memory, std::size_t bytes) {
    constexpr std::size_t page = 2 << 20, large = 8 << 20;
    // Only whole pages inside the memory, each of which begins at a multiple of its size
    if (bytes >= large && std::align(page, page, memory, bytes)) ::madvise(memory, bytes / page * page, MADV_HUGEPAGE);
}
