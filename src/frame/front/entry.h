// Where every program begins and ends: arguments, main routine, exit code.
//
//     int main(int argc, char** argv) { frame::run_program("GADRO", argc, argv, gadro::GADRO); }
#pragma once

#include <string>
#include <string_view>

namespace frame {

/// Reads the arguments of the program, runs its main routine and ends the process with exit code 0. A program that runs
/// out of memory ends with a message and exit code 1.
[[noreturn]] void run_program(std::string_view name, int argc, const char* const* argv, void (*main_routine)());

/// What a message to the user is about.
enum class Box { information = 100, warning = 101, error = 102, help = 110 };

/// Tells the user something at once, on standard error: the kind of message, then the text.
void ShowMessageBox(Box kind, std::string_view text);

/// The date on which the program was built, 28-APR-2014. `built` is __DATE__.
std::string release_date(std::string_view built);

}  // namespace frame
