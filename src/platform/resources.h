// How much of the machine this process may use.
#pragma once

#include <cstdint>

namespace platform {

/// The cores that the process may run on: those of the machine, or what a container or `taskset` leaves of them.
int usable_cores();

/// Bytes of memory that nobody uses, within the limits of the control groups that containers and batch systems set.
std::int64_t free_memory();

/// Bytes that files in the working directory may still take.
std::int64_t free_disk();

/// Lets the process have as many files open as the system allows, and tells how many these are.
std::int64_t raise_file_limit();

}  // namespace platform
