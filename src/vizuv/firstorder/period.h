// What stands at the beginning of each period of the first order.
#pragma once

#include "vizuv/run.h"

namespace vizuv {

/// Motions with which a period begins: none where waves excite a body whose motions are not asked for, unit motions in
/// every mode where there is radiation alone. Rows are radiation solutions, columns headings.
Matrix<cplx> PERSET(const core::PotentialRun& model, const Options& options, int headings);

/// Writes the heading of a period to the listing and to the screen.
void PERHDR(const core::Wave& wave, records::File& listing);

}  // namespace vizuv
