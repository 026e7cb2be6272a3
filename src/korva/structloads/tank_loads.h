// Pressures of liquid in tanks that have no panels: it moves with the structure as if it were frozen, from a point of
// least pressure on. The structural model marks the walls of each tank by a load case of its own, from 2 on.
#pragma once

#include <vector>

#include "korva/structloads/face_pressures.h"

namespace korva {

/// Place in `tanks` of the tank whose walls a load case marks.
constexpr int tank_of(int load_case) { return load_case - 2; }

/// Where the pressure in a tank is least. Any other number counts as under_the_roof.
enum class MinPoint {
    in_a_corner = 0,
    under_the_roof = 1,
    given = 2,  ///< by the input, as is the gradient point
};

/// What the input tells of the liquids.
struct TankLiquids {
    /// Points are in input axes.
    struct Given {
        int load_case = 0;
        real density = 0;
        bool has_min_point = false, has_gradient_point = false;
        Vec3 min_point;       ///< where the pressure is least
        Vec3 gradient_point;  ///< whose acceleration the liquid has
    };
    bool by_tank = false;
    std::vector<Given> given;
    real density = 0;  ///< of all tanks, unless given by tank
    MinPoint min_points = MinPoint::under_the_roof;

    const Given* find(int load_case) const;
    real density_of(int load_case) const;  ///< 0: the input doesn't know this tank
};
Status TN2KVE(TankLiquids& liquids);

/// A tank of the structural model, in input axes.
struct StructuralTank {
    int load_case = 0;
    Vec3 lower_corner, upper_corner;  ///< of the upright box around it
    Vec3 min_point, gradient_point;
    struct InWave {
        Vec3c acceleration;  ///< of the liquid over g
        Vec3 min_point;
    };
    std::vector<InWave> waves;  ///< by heading and wave
};

/// Finds the tanks. -1: there are none.
Status TNKFND(const PressureTransfer& transfer, std::vector<StructuralTank>& found);
/// Finds them, prints their points and gives their accelerations in all waves.
Status TNKDAT(const PressureTransfer& transfer, const LoadCases& cases, const TankLiquids& liquids,
              std::vector<StructuralTank>& found);

/// Writes the pressures on a face: in each wave, and at rest.
void BEUTNK(FacePressures& pressures, const ShellFace& face, const StructuralTank& tank, real density,
            const PressureTransfer& transfer);

}  // namespace korva
