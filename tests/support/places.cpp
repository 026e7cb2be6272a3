/*
 * Stores build-time folders as strings and runs shell commands, quoting the program folder against
 * blanks.
 */
#include "support/places.h"

#include <sys/wait.h>

#include <cstdlib>

const std::string program_folder = PROGRAMS, programs = "'" PROGRAMS "'", examples = EXAMPLES, rooms = ROOMS;

int exit_code(const std::string& command) {
    const int end = std::system(command.c_str());
    return WIFEXITED(end) ? WEXITSTATUS(end) : -1;
}
