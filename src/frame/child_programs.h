// The programs that korva starts, and the installation that they belong to. A program is looked for in this order: the
// file that the variable VIRNA_<PROGRAM> names, the directory of the running program, the installation's bin directory.
#pragma once

#include <span>
#include <string>
#include <string_view>

#include "base/status.h"

namespace frame {

/// Where a program is. Status 0 found, 1 not found. RIZEV is another name of vizuv.
Status FindProgram(std::string_view name, std::string& path);

/// Finds a program, runs it in a directory, by default the working directory, and waits for its end. Status 1: not
/// found; -1: it could not be started, was killed, or ended with another exit code than 0, so that files it left are no
/// results.
Status RunProgram(std::string_view name, std::span<const std::string> arguments = {},
                  const std::string& directory = ".");

/// Home of the installed program family: MORVANTE_HOME of morvante.ini, else VIRNA_HOME of virna.ini; else empty.
std::string HomeDir();

/// A value of an ini file; empty when the file or the key is missing.
std::string IniValue(std::string_view section, std::string_view key, std::string_view file);

}  // namespace frame
