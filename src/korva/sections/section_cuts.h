// Loads in a cut through body 1: what presses on the side that is kept, and what the mass on that side asks for.
//
// All is in the axes of the body and in the form of the run data store. Moments are about the point of the section.
//
// A wave pressure acts at the middle of its panel, as in the forces that move the body. The hydrostatic pressure is
// taken at the four Gauss points, as in the restoring matrix: the second moments of the panels count near roll
// resonance. A panel belongs to the side of its middle, one in the cut half to each, as a bulkhead between two tanks:
// the input step puts cuts along other walls beside them.
//
//     const std::vector<SectionCut> cuts = ...;                 // once for all waves
//     const SectionLoads loads = SECPAN(cuts[i], {.motion = x, .acceleration = -nu * x, .pressures = p});
#pragma once

#include <array>
#include <vector>

#include "base/fixed.h"
#include "korva/femass/mass_matrix.h"
#include "korva/sections/wetted_surfaces.h"
#include "numerics/planes.h"

namespace korva {

struct Section {
    int number = 0;  ///< in reports
    /// Normals point to the side that is kept; without a normal a plane cuts nothing. The first point is the one that
    /// moments are about.
    std::array<numerics::SymmetryPlane, 2> planes;
    Vec3 gravity;  ///< centre of gravity of the side that is kept
    Mat6 mass;     ///< its matrix about the origin of the body

    const Vec3& point() const { return planes[0].point; }
    /// Share of a point: 1 on the side that is kept, 0.5 in the cut, 0 behind it.
    real share(const Vec3& at) const { return numerics::SYMWGT(at, planes, tolerance).weight; }

    static constexpr real tolerance = 1e-5f;  ///< over L: what is nearer stands in the cut
};

/// The section at a place of the store, from 1.
Status read_section(int place, Section& section);

/// All that the loads in a section need and that doesn't change from wave to wave. Here loads of pressures are areas
/// over L^2 times metres of water: L^3 / V brings them to the form of the store.
class SectionCut {
public:
    SectionCut(const Section& section, const std::vector<WettedSurface>& surfaces);

    /// Load of the pressures on one of the surfaces.
    Vec6c pressure_load(std::size_t surface, const SurfacePressures& pressures) const;

    Section section;
    std::vector<std::vector<Vec6>> unit_loads;  ///< for each surface, image and panel: of a unit pressure there
    Vec6 still_load;                            ///< of the liquids at rest, with their depths over L
    Fixed<real, 6, 3> moved_load;               ///< change of it for a unit of heave, roll and pitch
    Mat6 unplaced_share;                        ///< what the side takes of a load on the whole body, about its origin
};

/// What one side of a body takes of a load that is given for the whole of it, as if equal springs stood all over the
/// wet surface: K(side) K(all)^-1, with the area for the mass.
Mat6 share_of_springs(const MassMoments& side, const MassMoments& all);

/// What a body does in a wave.
struct BodyWave {
    Vec6c motion, acceleration;               ///< rotations times L; the acceleration over g / L
    Vec6c unplaced;                           ///< load of the damping and stiffness that the input gives for all of it
    std::vector<SurfacePressures> pressures;  ///< for each surface
};

/// Reads how the body moves, if it does. Wave and heading count from 1.
Status read_motion(int wave, int heading, BodyWave& at);
/// Reads the pressures, too, if the panel model has solved the wave. A hull without density has none.
Status read_wave(int wave, int heading, const std::vector<WettedSurface>& surfaces, BodyWave& at);

struct SectionLoads {
    /// Of the mass that is kept, with the change of its weight along the axes, and what the side takes of the damping
    /// and stiffness that are given for the whole body.
    Vec6c inertia;
    Vec6c pressure;  ///< on hull and tanks
};

SectionLoads SECPAN(const SectionCut& cut, const BodyWave& wave);
/// The loads at rest.
SectionLoads still_loads(const SectionCut& cut);
/// Load of a part of the wave pressure on the hull alone.
Vec6c SECPOT(const SectionCut& cut, const SurfacePressures& hull);

}  // namespace korva
