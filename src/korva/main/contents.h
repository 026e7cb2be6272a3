// Chapter 1 of the print file: what it can hold, and the limits of the program. Both texts never change.
#pragma once

namespace korva {

void PRCONT();  ///< section 1.1, which section is printed at which level
void PRLIMT();  ///< section 1.2

}  // namespace korva
