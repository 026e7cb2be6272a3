// What the print file tells of the iteration of drag and motions.
#pragma once

#include "korva/linearisation/drag_iteration.h"

namespace korva {

/// Memory that the iteration may need, by its formulas.
void report_memory(int waves, int headings, int members, int parts);

/// In what sea the drag is linearised.
void report_sea(const DragIteration& iteration);
/// Damping and exciting forces of a pass, if the dump is on.
void report_drag(const DragIteration& iteration);

void report_agreement(const DragIteration& iteration, Outcome outcome, const Vec3& tolerances);
void report_converged_loads(const DragIteration& iteration);

}  // namespace korva
