// Running another program and waiting for its end.
#pragma once

#include <span>
#include <string>

#include "base/status.h"

namespace platform {

/// Runs the program of that path and waits for it, in the working directory or in another one. It gets an empty
/// standard input, its standard output is dropped, its standard error is ours. Status -1: it could not be started, was
/// killed, or ended with another exit code than 0.
Status run_and_wait(const std::string& path, std::span<const std::string> arguments,
                    const std::string& directory = ".");

/// Path of the running program's directory, with its "/".
std::string own_directory();

}  // namespace platform
