// Ini files: settings of an installation, as "key = value" lines in [sections].
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace platform {

/// The value of a key, from the file of that name in $XDG_CONFIG_HOME (else ~/.config), or in /etc when the first has
/// no such key. File names are taken in lower case; sections and keys match without regard to case.
std::optional<std::string> ReadIniString(std::string_view section, std::string_view key, std::string_view file);

}  // namespace platform
