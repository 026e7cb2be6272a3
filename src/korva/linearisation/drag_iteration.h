// The iteration of drag and motions. Each pass linearises the drag about the motions found so far (MSLADM); the
// equations of motion are solved with it; AMPCHK tells whether the motions still change.
#pragma once

#include <memory>
#include <vector>

#include "base/status.h"
#include "korva/linearisation/member_drag.h"

namespace korva {

/// Drag for the next pass. The first one sees waves alone.
Status MSLADM();

/// `finished`: motions and linearisation agree, or the passes have run out; the print file tells which.
Status AMPCHK(bool& finished);

/// What a report of either iteration tells: a pass that is tested, or how the last one ended.
enum class Outcome { testing, converged, not_converged };

/// How far the motions of one regular wave, one heading's sea or the whole sea have settled.
struct Agreement {
    Vec6 motion;                         ///< moduli or standard deviations; lengths of the run, radians
    real translation = 0, rotation = 0;  ///< change since the last pass, percent
    bool translation_done = false, rotation_done = false;

    bool done() const { return translation_done && rotation_done; }
};

/// What lives from the first pass to the last. Waves and headings count from 0, tables go by wave, then heading.
struct DragIteration {
    Environment environment;
    LoadScale scale;
    std::vector<int> order;  ///< of the frequencies; ascending in a sea
    DragSea sea;
    MemberDrag members;
    std::vector<Vec6c> wave_loads;  ///< exciting forces without drag
    std::vector<Vec6c> drag_loads;  ///< what drag adds to them
    std::vector<Vec6c> motions;     ///< about which the drag is linearised
    int passes = 0;                 ///< that AMPCHK has seen
    std::vector<Agreement> agreements;

    int waves() const { return int(environment.frequencies.size()); }
    int headings() const { return int(environment.headings.size()); }
    std::size_t at(int wave, int heading) const { return std::size_t(wave) + std::size_t(heading) * waves(); }
};
/// None before the first pass and after the last.
inline std::unique_ptr<DragIteration> drag_iteration;

/// The most passes: drag_limit::passes, or `most` where the input leaves that open.
int iteration_limit(int most);

}  // namespace korva
