// The arguments of a run, /NAME=VALUE, from the command line and then from the file that /ARGFILE names. The command
// line wins over the file; in the file the first value of a name wins. Names may be abbreviated, also word by word
// between their hyphens (PL-F is PLOT-FORMAT). Problems are told on standard error, and the run goes on.
#pragma once

#include <span>
#include <string>
#include <string_view>

#include "base/status.h"

namespace frame {

/// The text of an argument. Status 1: not given, or given without a value; 2: more than one fits the name.
Status GetArgString(std::string_view name, std::string& value);

/// The value of an argument as an integer; `value` is set when the status is 0. Status 1 and 2 as above; -1: its text
/// is no whole number.
Status GetArgInt(std::string_view name, int& value);

/// Whether exactly one given argument fits the name, with a value or without.
bool IsArgGiven(std::string_view name);

/// The whole line of arguments, with the program's name in front.
const std::string& GetArgLine();

/// Joins the command line into one text. Values that hold a blank or begin with "/" are quoted again, since the shell
/// has removed the user's quotes.
std::string join_arguments(std::span<const char* const> words);

/// Reads the line, then the argument file. The number of errors.
int ReadArguments(std::string_view program, std::string_view line);

}  // namespace frame
