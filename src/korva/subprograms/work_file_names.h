// Names of the files that korva, gadro and vizuv leave each other in the working directory.
#pragma once

#include <string>
#include <string_view>

namespace korva {

/// What the names of all work files begin with.
inline constexpr std::string_view work_stem = "HOLTA_5S";

/// "HOLTA_5S.5p" for the extension ".5p".
inline std::string work_file(std::string_view extension) { return std::string(work_stem).append(extension); }

/// The file of a tank (from 0) in place of that of the hull: "HOLTA_5S.5p1_2" for the second tank. All tanks belong to
/// body 1.
inline std::string tank_file(std::string_view extension, int tank) {
    return work_file(extension) + "1_" + std::to_string(tank + 1);
}

// Names that gadro and vizuv know without being told.
inline constexpr const char* names_file = "fnames.zeb";               ///< the list of their other files
inline constexpr const char* settings_file = "config.zeb";            ///< how they solve and print
inline constexpr const char* tank_settings_file = "config.zeb_tank";  ///< becomes config.zeb where a tank is run

}  // namespace korva
