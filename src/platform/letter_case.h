// Names in which capitals and small letters are the same.
#pragma once

#include <string>
#include <string_view>

namespace platform {

/// The letters A to Z in lower case, whatever the locale.
std::string lower_case(std::string_view text);
/// Equal without regard to the case of these letters.
bool EqualNoCase(std::string_view a, std::string_view b);

}  // namespace platform
