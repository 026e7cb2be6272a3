// Running another program and waiting for its end.
#pragma once

#include <sys/types.h>

#include <span>
#include <string>

#include "base/status.h"

namespace platform {

/// Runs the program of that path and waits for it, in the working directory or in another one. It gets an empty
/// standard input, its standard output is dropped, its standard error is ours. It is told to end when this process
/// ends, however that happens, and keeps the directory that this process keeps until it has. Status -1: it could not be
/// started, was killed, or ended with another exit code than 0.
Status run_and_wait(const std::string& path, std::span<const std::string> arguments,
                    const std::string& directory = ".");

/// For a process that was just forked: it gets the signal when the one that started it ends.
void end_with(pid_t parent, int signal);

/// Path of the running program's directory, with its "/".
std::string own_directory();

}  // namespace platform
