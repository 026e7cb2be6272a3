// How a run ends: with all its files closed, and with exit code 1 when one of them is not whole.
#pragma once

#include <string>

#include "base/status.h"

namespace frame {

/// Closes all files and ends the process. A file that could not be written to its end turns exit code 0 into 1.
[[noreturn]] void STOPEX(int code);

/// For a file that the run can't do without: tells "Error opening KORVA1.LIS" and the text of the status on standard
/// error, and ends the run with exit code 1.
[[noreturn]] void stop_for_file(const std::string& error, IoStatus status);

/// Tells on standard error that a report has lines with asterisks in them. Its results stand, so the run is no failure.
void tell_misfit(const std::string& file, IoStatus status);

/// Tells it on standard error and ends the run with exit code 1. The files are closed as well as the memory left allows:
/// a second shortage ends the process at once.
[[noreturn]] void out_of_memory();

/// Marks the end of a failed run on the print unit.
void WINDUP();

}  // namespace frame
