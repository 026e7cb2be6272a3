// Hydrostatic data of a body, collected from its panels and its Morison elements, and the restoring that follows.
//
// Restoring is the force that brings a displaced body back. With the waterplane's area A, its moments S1 (x), S2 (y)
// and second moments S11 (xx), S22 (yy), S12 (xy), the volume V with its centre of buoyancy b, and the weight with its
// centre g, the heave, roll and pitch terms are
//
//     C(heave, heave) = rho g A     C(roll, roll)   = rho g (S22 + V bz) - m g gz
//     C(heave, roll)  = rho g S2    C(pitch, pitch) = rho g (S11 + V bz) - m g gz
//     C(heave, pitch) = -rho g S1   C(roll, pitch)  = -rho g S12
//     C(roll, yaw) = m g gx - rho g V bx            C(pitch, yaw) = m g gy - rho g V by
#pragma once

#include <array>

#include "base/fixed.h"
#include "base/status.h"

namespace korva {

/// In the units of the input.
struct HydrostaticData {
    real volume = 0;
    Vec3 volume_moment;                ///< volume times centre of buoyancy
    std::array<real, 6> waterplane{};  ///< A, S1, S2, S11, S22, S12
    Vec6 pretension;                   ///< force and moment of mooring lines and tension legs
    Mat6 line_restoring;               ///< of the same

    HydrostaticData& operator+=(const HydrostaticData& other);
};

/// From the panel model of a body, lengths over L.
Status RESPAN(int body, HydrostaticData& data);
/// From the Morison elements. Without a panel model they are the only ones that displace water.
Status RESMOR(bool alone, HydrostaticData& data);

}  // namespace korva
