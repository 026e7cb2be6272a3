#pragma once

#include <cstddef>

/// Memory of so many zeros, as std::calloc gives it. From 8 MB on the system is asked to lay it in pages of 2 MB: it
/// finds each page when it is first touched, and a matrix for 10,000 panels has 200,000 of the usual ones. Where it
/// refuses, these serve as well.
[[gnu::malloc, gnu::alloc_size(1, 2)]] void* zeroed_memory(std::size_t count, std::size_t size);
