// The influence between the panels of a hull and the free surface around it, both ways: potentials that sources on the
// hull have at the points of the surface, and what a forcing of the surface gives at the panels. The wave part between
// a point and a centroid is the same for both and is evaluated once.
//
// What is near is integrated exactly, over the panel that it comes from. That doesn't depend on the wave: FSRNKI does
// it once a run.
#pragma once

#include <array>
#include <span>
#include <vector>

#include "core/files/free_surface_file.h"
#include "core/green/wave_green.h"

namespace core {

/// Points in the water as panels without size, for what a forcing of the surface gives there.
std::vector<Panel> as_panels(std::span<const Vec3> points);

/// Neighbouring columns that belong to a symmetry part of class `type`.
struct PartColumns {
    int type = 1;
    std::int64_t first = 0, count = 0;
};

/// The columns of the radiation solutions, and those that have `headings` columns for each part.
std::vector<PartColumns> solution_columns(const SymmetryPlan& plan);
std::vector<PartColumns> heading_columns(const SymmetryPlan& plan, std::int64_t headings);

/// What has a value and horizontal slopes at the points of the free surface (rows).
struct SurfaceFlow {
    Matrix<cplx> value, x, y;

    SurfaceFlow() = default;
    SurfaceFlow(std::int64_t points, std::int64_t columns)
        : value(points, columns), x(points, columns), y(points, columns) {}
};

/// Sources on the hull, and the flow that they make on the surface. There is none at the waterline, where the hull's
/// own panels have the potential.
struct FromHull {
    MatrixView<const cplx> strengths;  ///< panels x columns
    std::span<const PartColumns> parts;
    SurfaceFlow& flow;  ///< is added to
};

/// A forcing of the surface, and what it gives at the panels of the hull: the integral of
///     value * G + x dG/dx + y dG/dy,  slopes of the Green function at the point of the surface.
struct FromSurface {
    const SurfaceFlow& forcing;  ///< slopes on lines have no effect
    std::span<const PartColumns> parts;
    MatrixView<cplx> potential;  ///< panels x columns; is added to
};

class SurfaceInfluence {
public:
    /// Refers to what the run holds.
    SurfaceInfluence(const std::vector<Panel>& hull, const std::vector<int>& images, const SurfaceGrid& surface,
                     real depth);

    enum class Ways { both, from_surface };
    /// Integrates what is near, for one way or both.
    Status FSRNKI(Ways ways = Ways::both);

    /// Evaluates one wave, for either way or both.
    void evaluate(const Wave& wave, const GreenDepth& depth, const FromHull* hull, const FromSurface* surface) const;

private:
    /// Integrals over one side of a pair at the other: value, x and y slope at the point of the surface.
    struct NearIntegrals {
        std::array<real, 3> plain{}, log{};  ///< of 1/r with its images, and what -2 K times is added to it
    };
    struct NearPair {
        std::uint16_t at = 0;  ///< its place in the tile
        std::uint8_t image = 0, code = 0;
        NearIntegrals surface;
    };
    /// Points against panels, and its near pairs.
    struct Tile {
        std::int64_t point = 0, panel = 0;
        int points = 0, panels = 0;
        std::vector<NearPair> near;
        std::vector<NearIntegrals> hull;  ///< of each near pair; none with Ways::from_surface
    };
    class Work;

    Status integrate(Tile& tile, Ways ways) const;
    bool integrate_hull(std::int64_t panel, const Vec3d& at, bool bottom, NearIntegrals& sum) const;
    bool integrate_surface(std::int64_t point, const Vec3d& at, bool bottom, NearIntegrals& sum) const;
    bool integrate_surface_from_below(std::int64_t point, Vec3d at, bool bottom, real step, NearIntegrals& sum) const;
    real step_below(const Panel& panel) const;
    std::int64_t copies_in_place(const SurfacePoint& p) const;

    const std::vector<Panel>& hull_;
    const std::vector<int>& images_;
    const SurfaceGrid& surface_;
    const real depth_;
    std::vector<real> steps_;  ///< of each panel: see integrate_surface_from_below
    std::vector<Tile> tiles_;
};

}  // namespace core
