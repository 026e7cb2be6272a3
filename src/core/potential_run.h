// What gadro solves and vizuv takes up: the bodies with their panels, the waves, the switches of the run, and the
// solutions of a period. The potential file carries all of it.
#pragma once

#include <array>
#include <vector>

#include "core/equations/panel_values.h"
#include "core/hull/panel_list.h"
#include "core/types.h"

namespace core {

struct Body {
    real length = 1;                         ///< ULEN, its length scale; that of the first body scales the run
    int panels = 0;                          ///< interior free-surface panels included
    int hull_panels = 0;                     ///< without them
    int extra_modes = 0;                     ///< NEWMDS, modes behind the six rigid ones
    Vec3 position{};                         ///< XBODY, where the body axes stand in the run's frame
    real rotation = 0;                       ///< of the body axes about the vertical, degrees
    Vec3 volume{};                           ///< from the three components of the normal
    Vec3 buoyancy{};                         ///< centre of buoyancy in body axes
    std::vector<WaterlineSide> waterline{};  ///< a file with ISOR = 0 only tells how many: all on panel 0

    int modes() const { return 6 + extra_modes; }
};

/// The modes in which a hull drifts, in the order of all lists and columns that belong to them: its velocities U, V and
/// O. Not the numbers of these modes among all.
struct DriftMode {
    enum Index { surge, sway, yaw };
};

/// Wave-drift damping: the still water around the hull, and how it flows while the hull moves slowly, with columns for
/// the drift modes.
struct DriftFlow {
    std::vector<Panel> surface;        ///< panels in the free surface
    Matrix<real> waterline_potential;  ///< PWL, at the waterline sides (rows), relative to the hull; not for yaw
    Matrix<real> source;               ///< SIGR, source strengths on the hull
    Matrix<real> hull_velocity;        ///< VSTD, on the hull, relative to it: x, y and z of each mode
    Matrix<real> potential;            ///< PFS, on the surface, relative to the hull; not for yaw
    Matrix<real> velocity;             ///< VFS, on the surface: x and y of each mode
    Matrix<real> curvature;            ///< DZZ, on the surface: second vertical derivative of the potential

    /// Makes room for all but the panels in the surface.
    [[nodiscard]] bool allocate(std::int64_t panels);
};

/// The subject of a run: its switches, waves, bodies and panels, and what holds for all periods.
struct PotentialRun {
    int isx = 0, isy = 0;     ///< what x = 0 and y = 0 are: a MirrorPlane
    int irad = 0, idiff = 0;  ///< -1 the problem is not solved, 0 for the modes that are asked for, 1 wholly
    int isor = 0, iquad = 0, ilog = 0, idiag = 0;
    int iscatt = 0, irr = 0, i2nd = 0, iwadd = 0;
    SolverSettings solver;
    real gravity = 0, depth = -1;  ///< depth over the length scale; not above 0 is infinite

    std::vector<Body> bodies;
    std::vector<Wave> waves;
    std::vector<Heading> headings;
    SymmetryPlan plan;

    std::vector<Panel> panels;              ///< of all bodies, one after the other, in the run's frame
    std::vector<std::array<Vec3, 4>> arms;  ///< r x n at the Gauss points, in body axes; with IQUAD = 1 only
    Matrix<real> normals;                   ///< generalised normal of each mode (row) on each panel (column)
    Matrix<real> restoring;                 ///< hydrostatic, mode by mode
    std::vector<int> surface_flags;         ///< IFSFLG, a SurfaceFlag for each panel, or none at all
    std::vector<int> strip;  ///< IFSLST: for each waterline side a count and so many lid panels, from 1; with IRR only
    DriftFlow drift;         ///< with IWADD = 1 only

    bool radiation() const { return irad >= 0; }  ///< the file has solutions of these problems
    bool diffraction() const { return idiff >= 0; }
    bool walls() const { return isx == MirrorPlane::wall || isy == MirrorPlane::wall; }
    int modes() const;                       ///< NDOF, over all bodies
    int first_mode(std::size_t body) const;  ///< its surge, in lists and matrices over the modes of all bodies
    int heading_columns() const { return headings.empty() ? 1 : int(headings.size()); }
    Formulation formulation() const;
};

/// Solutions of one problem, a column each; every solution has three columns of velocities (x, y, z).
struct Solutions {
    Matrix<cplx> potential;
    Matrix<cplx> source, velocity;  ///< with ISOR = 1 only
};

/// How the potentials of a problem change, with columns as these have them.
struct PotentialChanges {
    Matrix<cplx> K;                      ///< with the deep-water wave number, at a fixed depth
    std::array<Matrix<cplx>, 3> moving;  ///< 1U, 1V, 1O: with the slow velocity of the hull, by drift mode
};

/// Solutions on the panels in the free surface (rows), a column each.
struct SurfaceSolutions {
    Matrix<cplx> from_potentials;   ///< potential that those on the hull give
    Matrix<cplx> potential;         ///< that the sources on the hull give, as all below
    Matrix<cplx> turned;            ///< it differentiated with respect to the heading; of diffraction only
    Matrix<cplx> curvature;         ///< its second vertical derivative
    Matrix<cplx> turned_curvature;  ///< and that of `turned`; of diffraction only
};

/// What a period has with IWADD = 1 only.
struct DriftSolutions {
    PotentialChanges radiation, diffraction;
    Solutions turned;       ///< diffraction differentiated with respect to the heading
    Matrix<cplx> turned_K;  ///< the potentials of these also with respect to K
    SurfaceSolutions radiation_surface, diffraction_surface;
};

/// One period. Radiation has a column for each radiation solution, diffraction a column for each heading of each
/// symmetry part: heading + part * headings.
struct PeriodSolutions {
    Solutions radiation, diffraction;
    DriftSolutions drift;
};

/// Gives all lists of panels and modes their length; false when there is no memory for them.
[[nodiscard]] bool allocate(PotentialRun& model, std::int64_t panels, std::int64_t modes);

/// Makes room for the solutions of a period; false when there is no memory for them.
[[nodiscard]] bool allocate(PeriodSolutions& solutions, const PotentialRun& model);

/// The panels in the strips of the lid, each with the waterline panel at which its strip begins.
std::vector<LidPanel> lid_panels(const PotentialRun& model);

/// The same for strips that come from a file: false when the list can't be one of strips.
[[nodiscard]] bool follow_strips(const PotentialRun& model, std::vector<LidPanel>& panels);

}  // namespace core
