// The first error of a run, for those who wait at the terminal: in the report thousands of lines may follow it.
#pragma once

#include <string>

namespace korva {

/// The first error in the print file and its line, up to a full stop: "LINE 424: TOLWL IS EXCEEDED." Empty when none
/// can be found.
std::string first_error();

}  // namespace korva
