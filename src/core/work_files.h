// Names of the work files of the computing programs.
#pragma once

#include <string>
#include <string_view>

#include "base/status.h"

namespace core {

/// A name as it stands in a file-name list: without leading blanks, cut at the first blank.
std::string LJNAME(std::string_view name);

/// The name with another extension: ".p2f" takes the place of all from the first point of the last path component.
std::string LJTABL(std::string_view name, std::string_view extension);

/// The name of the free-surface panel file: line 5 of the file-name list, else what the user answers on the keyboard.
Status GETFDF(const std::string& list, std::string& name);

}  // namespace core
