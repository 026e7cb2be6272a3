// Where the tests find the programs, the examples and the files of every room.
#pragma once

#include <string>

extern const std::string programs;  ///< folder of the built programs
extern const std::string examples;  ///< examples/
extern const std::string rooms;     ///< tests/: each room may have a folder "files" in its own
