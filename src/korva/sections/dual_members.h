// Members of the dual model: panels stand for them, and the pressures there give their loads.
#pragma once

#include <vector>

#include "core/hull/panels.h"
#include "core/hull/symmetry.h"
#include "korva/morison/part_loads.h"
#include "korva/sections/wetted_surfaces.h"

namespace korva {

/// A panel, or a mirror image of one, that stands for a part of a member. Lengths over L.
struct TiedPanel {
    int position = 0, panel = 0;  ///< in the pressures of the store, from 0
    Vec3 centre, normal;          ///< the normal points into the body
    real area = 0;
    core::PanelPoints points;  ///< where the hydrostatic pressure counts, as in the restoring matrix
    real waterline = 0;        ///< length along the surface, more where the panel slopes; 0 below it
    Vec3 in_waterline;         ///< the middle of that side
};

class DualMembers {
public:
    /// Finds the panels of each part. Parts outside the dual model have none.
    Status prepare(const std::vector<MemberPart>& parts);
    bool any() const { return any_; }
    /// Whether panels bring all that water does to a part, at rest and in the waves that they are solved for.
    bool panels_have_water(const MemberPart& part) const { return any_ && (part.is_dual() || part.left_out); }
    int positions() const { return int(symmetry_.images.size()); }
    const std::vector<TiedPanel>& panels_of(const MemberPart& part) const { return panels_[part.running_number - 1]; }

    /// Reads the pressures of a wave and heading, both from 0.
    Status read_pressures(int wave, int heading);
    cplx pressure(const TiedPanel& p) const { return pressures_[p.position][p.panel]; }

private:
    bool any_ = false;
    PanelSymmetry symmetry_;
    std::vector<std::vector<TiedPanel>> panels_;
    std::vector<std::vector<cplx>> pressures_;  ///< by position
    std::vector<int> highest_;                  ///< panel in use at each position

    Status find_panels(const MemberPart& part, const std::vector<TiedPanel>& modelled, std::vector<TiedPanel>& found);
};

/// Load on a part in a wave, with the moment of each panel's force.
Vec6c MORDUA(const DualMembers& dual, const LoadScale& scale, const Vec6c& motion, const MemberPart& part);

/// The same at rest.
Vec6 still_water_load(const DualMembers& dual, const LoadScale& scale, const MemberPart& part);

/// Sum-frequency loads of all dual members, into second_order_loads: the pressures of the second order, and those of
/// the first along the waterline, which rises and falls on the hull. Pairs of waves without the former have none.
Status MORDU3(DualMembers& dual, const Environment& environment, const LoadScale& scale,
              const std::vector<MemberPart>& parts);

}  // namespace korva
