// Where every program begins and ends: arguments, main routine, exit code.
//
//     int main(int argc, char** argv) { frame::run_program("GADRO", argc, argv, gadro::GADRO); }
#pragma once

#include <string_view>

#include "base/status.h"

namespace frame {

/// Reads the arguments of the program, runs its main routine and ends the process: with exit code 1 when the routine
/// has failed, else with 0. A program that runs out of memory ends with a message and exit code 1.
[[noreturn]] void run_program(std::string_view name, int argc, const char* const* argv, Status (*main_routine)());

}  // namespace frame
