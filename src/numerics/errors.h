// Errors of the special functions. They are reported as finished text to the handler of the program, which
// prints it and ends the run; this room itself neither prints nor ends anything.
//
// Should the handler return, the function goes on: with its value when it only lost precision or underflowed,
// else with NaN.
#pragma once

#include <string_view>

namespace numerics {

/// Receives the text to be printed, with line ends.
using ErrorHandler = void (*)(std::string_view text);

/// Installs `handler` and returns the one before; none at the start.
ErrorHandler set_error_handler(ErrorHandler handler);

/// Reports error `number` of a special function.
void SETERR(std::string_view message, int number);

/// Hands a text to the handler as it stands.
void report(std::string_view text);

}  // namespace numerics
