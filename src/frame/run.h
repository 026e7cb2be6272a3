// The start-up and windup that every program shares.
//
//     PUTGET("INPNAME", "KORVA1.FEM");  PUTGET("OUTNAME", "KORVA1.LIS");
//     PRGINI(identity, "LONG");  ...  PRGFIN();
#pragma once

#include <string_view>

#include "frame/process.h"

namespace frame {

/// The common start-up: site configuration, print file, input file, run header. A print or input file that can't be
/// opened ends the run with exit code 1. The banner styles are those of BANNER; "NONE" writes no header.
void PRGINI(const Identity& identity, std::string_view banner);

/// The common windup: closes the print file. One that could not be written to its end ends the run with exit code 1.
void PRGFIN();

}  // namespace frame
