// Lines that are kept under a name until somebody wants to see them. The start-up keeps here, under CFGFIL, which
// configuration files it found.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/status.h"

namespace frame {

/// All buffers share 120 lines of 132 characters; names have 8 characters, and a blank one means all buffers.
///   APPEND  adds the lines; status -1 when not all of them found room
///   GET     returns the lines
///   CLEAR   removes them
///   PRINT   writes them on the print unit
Status TXTBUF(std::string_view operation, std::string_view name, std::vector<std::string>& lines);
Status TXTBUF(std::string_view operation, std::string_view name);

}  // namespace frame
