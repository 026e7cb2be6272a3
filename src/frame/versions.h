// Names, versions and dates of the libraries in a program: each library registers a routine that gives its own.
// Beside them, two words that the interface-file toolkit shares with the data manager.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "frame/callbacks.h"
#include "frame/process.h"

namespace frame {

/// Registers a version routine under the next free name, VERSION_0, VERSION_1 ...
void VERPRT(Identity (*routine)());

/// The identity that a version routine gives. All its texts are empty, and CBSTAT is 1, when the name is unknown.
Identity VERCAL(std::string_view name);
/// One text of it, by the first letter of `item`: Program, Subject (the title), Version, Implementation update, Remarks
/// (the notes) or Date.
std::string GETVRS(std::string_view name, std::string_view item);

/// Status of the last VERCAL: 0 called, 1 no such routine.
int CBSTAT();
void CBSTAT(int status);

/// How often the interface-file toolkit has started.
void CNTINC();
std::int64_t CNTGET();

/// Options of the data manager; bit 0: scratch files go to the directory of SCRDIR.
void OPTSET(std::uint64_t options);
std::uint64_t OPTGET();

}  // namespace frame
