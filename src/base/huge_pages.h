#pragma once

#include <cstddef>

/// Asks the system to lay new memory of 8 MB and more in pages of 2 MB. It finds each page when it is first touched,
/// and a matrix for 10,000 panels has 200,000 of the usual ones. Where it refuses, these serve as well.
void use_huge_pages(void* memory, std::size_t bytes);
