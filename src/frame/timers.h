// Step timers: how long the named steps of a run take. A step runs between TIMBGN and TIMEND under a slot number and a
// name of six characters; a slot adds up the CPU and clock time of all its runs. Misuse is told on the report unit and
// never stops the run.
//
//     TIMBGN(12, "DATGEN");  DATGEN();  TIMEND(12, "DATGEN");
#pragma once

#include <string_view>

namespace frame {

inline constexpr int timer_slots = 200;  ///< numbered from 1

/// Clears all slots. `unit` takes the reports, of which the first `reports` are printed. Option -K makes the slots
/// below K count their runs only; 0 and 1 time every slot. Before this call the timers are off.
void TIMINI(int unit, int reports, int option);
void TIMBGN(int slot, std::string_view name);
void TIMEND(int slot, std::string_view name);
/// Prints the table of the slots `first` to `last`.
void TIMPRT(int first, int last);

}  // namespace frame
