// The hull cut into strips across its length, for the viscous roll damping of a ship: skin friction, eddies behind the
// bilges, bilge keels.
//
// What GEOGEN finds of a section is over H = L/2, all other lengths are in units of the input; z = 0 is still water.
#pragma once

#include <vector>

#include "base/fixed.h"
#include "base/status.h"

namespace korva {

/// Section types: which shape the eddies are computed for.
namespace section_type {
inline constexpr int unknown = 0, bow = 1, midship = 2, stern = 3, other = 4;
}

/// Why a strip has no section.
enum class StripFault { none, no_panel, one_panel, too_many, illegal, apart };

struct SectionPoint {
    real y = 0, z = 0;
};

struct Strip {
    // Input
    real x = 0, length = 0;  ///< XSTRIP, BST
    real bilge_radius = 0;   ///< BILGR
    int SECT = section_type::unknown;
    SectionPoint keel;    ///< root of the bilge keel: Yi, Zi
    real keel_angle = 0;  ///< PHI, radians: from the keel to the line through its root and the middle of the waterline

    // The section, GEOGEN
    StripFault fault = StripFault::none;
    std::vector<SectionPoint> offsets;  ///< from the centreline up to the water, one side
    real beam = 0, draught = 0;         ///< largest beam, both sides
    real half_waterline = 0;
    real area = 0;  ///< both sides
    real SWET = 0;  ///< wetted surface
    real SD = 0;    ///< along the hull from the water to the keel

    // Its shape, BILITS
    bool computed_type = false;
    real BOG = 0;                        ///< from the centre of gravity to the bottom
    real SCOF = 0;                       ///< area coefficient
    real RKD = 0, PHID = 0, COSPHD = 0;  ///< of the keel, seen from the centre of gravity
    real DELTAD = 0;                     ///< length of bilge keel within the strip

    // Eddies at a roll amplitude, TANAKA
    real EDDY = 0;
    real RGB = 0;  ///< from the centre of gravity to where they arise

    bool has_section() const { return fault == StripFault::none; }
};

struct BilgeKeel {
    bool given = false;
    real front = 0;  ///< XFWD
    real length = 0, beam = 0;
};

struct RollingHull {
    real length = 0;     ///< L
    real gravity = 0;    ///< g
    real zg = 0;         ///< centre of gravity above the water
    real volume = 0;     ///< displaced, over L^3
    real viscosity = 0;  ///< kinematic
    bool laminar = false;
    bool x_aft = false;  ///< x grows towards the stern
    real bow = 0;        ///< x of the bow at the water
    BilgeKeel keel;
    std::vector<Strip> strips;
    int pass = 0;  ///< of the iteration on the roll amplitude; what it doesn't change is printed once

    real half_length() const { return length / 2; }  ///< H
};

/// One panel of the whole hull.
using HullPanel = std::array<Vec3, 4>;

/// Cuts the panels at each strip, and finds the bow. -1: some strips have no section; messages tell why.
Status GEOGEN(const std::vector<HullPanel>& panels, RollingHull& hull);

/// Finds shape coefficients, the types of sections that the input leaves open, and how the bilge keels lie.
void BILITS(RollingHull& hull);
/// Finds the eddy-making coefficients at a roll amplitude (radians).
void TANAKA(real amplitude, RollingHull& hull);

/// Roll damping over rho V L^2 sqrt(g/L), V being the displaced volume, of all strips together.
struct RollDamping {
    real friction = 0, eddies = 0, keel = 0;

    real total() const { return friction + eddies + keel; }
};
/// Friction and eddies at a frequency w sqrt(L/g).
RollDamping FRCEDD(const RollingHull& hull, real amplitude, real omega);
/// Bilge keels.
real BKDAMP(const RollingHull& hull, real amplitude, real omega);

}  // namespace korva
