// Where the tests find the programs, the examples and the files of every room; how a command ends.
#pragma once

#include <string>

extern const std::string program_folder;  ///< of the built programs
extern const std::string programs;        ///< the same in a command, where blanks are in quotes
extern const std::string examples;        ///< examples/
extern const std::string rooms;           ///< tests/: each room may have a folder "files" in its own

/// Runs a command in a shell. Its exit code; -1 when it was killed.
int exit_code(const std::string& command);
