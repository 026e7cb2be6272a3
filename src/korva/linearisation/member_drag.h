// Drag on the members, linearised about the motions of the body.
//
// The force 1/2 rho AREA CD |u| u on a part, with u the velocity of the water relative to it, becomes 1/2 rho AREA c CD
// u. The velocity c takes as much energy out of the motion: 8/(3 pi) times the amplitude of u in a regular wave,
// sqrt(8/pi) times its standard deviation in a sea. Per unit of c each part has fixed matrices, and the velocities of
// the water along its axes never change; a pass of the iteration only finds c.
#pragma once

#include <vector>

#include "base/matrix.h"
#include "korva/linearisation/seas.h"
#include "korva/morison/part_loads.h"
#include "korva/store/linearisation.h"

namespace korva {

using Motion36 = Fixed<real, 3, 6>;

/// How the motions of the body move a part: its ends (of anything but a tube the centre alone) and, for each, the
/// matrix from the six motions to the translation along ksi, eta and zeta.
struct PartMotion {
    Vec3 end_1, end_2;
    Mat3 axes;
    Motion36 at_end_1, at_end_2;
};
PartMotion MSLSTR(const MemberPart& part);
/// The same for the part of a member; both count from 1.
Status MSLRET(int member, int part, PartMotion& found);

/// What the drag is linearised in.
struct DragSea {
    bool regular = false, short_crested = false;
    std::vector<real> heights;             ///< of regular waves, by wave, then heading
    std::vector<SpectralWeights> spectra;  ///< of each heading; in a short-crested sea with its weight
};

/// One part with the local velocities that count for its drag. Of a 3-D element these are ksi, eta and zeta, of a tube
/// ksi and zeta at each end, of a pressure area eta.
struct DragPart {
    int running_number = 0;
    int velocities = 0;
    bool tube = false;
    Fixed<real, 4, 6> motion;  ///< from the body's velocity
    Fixed<real, 6, 4> load;    ///< on the body, for c = 1, in store form
    Mat6 damping;              ///< for c = 1, in store form
};
DragPart drag_part(const MemberPart& part, const LoadScale& scale);

class MemberDrag {
public:
    /// Finds the parts that have drag and the velocity of the water at each. `order` is that of the frequencies in all
    /// that is stored here.
    Status prepare(const Environment& environment, const LoadScale& scale, std::vector<int> order);

    /// Linearises the drag about `motions` (by wave, then heading, rotations times L). Fills the tables of the sea's
    /// kind in `drag`, and the load of the waves through the drag.
    void DRGLIN(const DragSea& sea, std::span<const Vec6c> motions, LinearisedDrag& drag,
                std::vector<Vec6c>& loads) const;

private:
    struct Pass;

    int waves_ = 0, headings_ = 0, all_parts_ = 0;
    real length_ = 1;
    std::vector<int> order_;
    std::vector<real> frequencies_;  ///< in that order
    std::vector<DragPart> parts_;
    std::vector<std::size_t> first_;  ///< of each part, in the velocities
    Array<real> re_, im_;             ///< of the water, by frequency, then heading, then local velocity

    Status find_velocities(const Environment& environment, const std::vector<MemberPart>& members);
};

}  // namespace korva
