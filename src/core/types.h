// What the panel method passes from stage to stage: panels, the symmetry plan, the wave of a period, headings, and the
// settings of the equations and their solver.
//
// Lengths are divided by the length scale of the run. Time factor exp(+i w t). Unit normals point out of the fluid.
// Image codes and part classes stand in files and keep their numbers 1 to 4; panels, modes, solutions and headings
// count from 0.
#pragma once

#include <algorithm>
#include <array>
#include <cstdint>
#include <span>
#include <vector>

#include "base/fixed.h"
#include "base/matrix.h"

namespace core {

/// One flat panel, as PANGEO finds it from four vertices that run clockwise seen from the tip of the normal.
struct Panel {
    Vec3 centre;                     ///< centroid
    Mat3 axes;                       ///< row 0 and 1 the in-plane axes, row 2 the unit normal
    std::array<real, 4> xv{}, yv{};  ///< vertices in the panel's plane, about the centroid
    std::array<real, 4> side{};      ///< length from vertex k to the next; 0 where two fall together
    std::array<real, 13> moment{};   ///< area, then twelve area moments, each with its factor of the far-field series
    real length = 0;                 ///< by which sides count as short, and heights as small; see PanelSize
    real size2 = 0;                  ///< by which squared distances count as near; see PanelSize
    std::array<Vec3, 4> gauss_point{};  ///< 2 x 2 Gauss rule
    std::array<real, 4> gauss_weight{};

    real area() const { return moment[0]; }
    Vec3 normal() const { return {{axes(2, 0), axes(2, 1), axes(2, 2)}}; }
};

/// Centroids, normals and areas by component, for the loops over all pairs. Made from the panels where such a loop
/// begins; the panels remain the one place that holds them.
struct PanelColumns {
    Array<real> x, y, z, nx, ny, nz, area;

    explicit PanelColumns(const std::vector<Panel>& panels);
    std::int64_t size() const { return x.size(); }
};

/// One independent problem of a symmetric hull.
struct SymmetryPart {
    int type = 1;                 ///< class 1 to 4
    std::vector<int> modes;       ///< the radiation modes that it holds
    std::vector<int> components;  ///< classes of the incident wave's components that it answers
};

/// How mirror planes and walls split the problem: made by SYMSET.
struct SymmetryPlan {
    std::vector<int> images;          ///< codes (hull/symmetry.h) that enter every influence coefficient
    std::vector<int> row_types;       ///< classes of all parts of this symmetry, solved or not
    std::vector<SymmetryPart> parts;  ///< the parts that are solved, in order of solution
    std::vector<int> mode;            ///< mode of each radiation solution
    std::vector<int> solution;        ///< radiation solution of each mode, -1 where it is not solved

    int solutions() const { return int(mode.size()); }
};

/// What a vertical plane through the origin, x = 0 or y = 0, can be: values of the symmetry indices ISX and ISY. Panels
/// show one side of a plane of symmetry.
struct MirrorPlane {
    enum Index { wall = -1, none = 0, symmetry = 1 };
};

/// What a panel is to the free surface: values of IFSFLG. The equations of panels that lie in it take them as factors.
struct SurfaceFlag {
    enum Value {
        wetted = -1,  ///< in it, with the water below
        none = 0,     ///< not in it
        lid = 1       ///< in it, inside the waterline
    };
};

/// Whether a panel belongs to the lid. No panel does where there are no flags.
inline bool is_lid(std::span<const int> flags, std::int64_t panel) {
    return !flags.empty() && flags[panel] == SurfaceFlag::lid;
}

enum class Frequency { normal, zero, infinite };

/// What a period in seconds stands for: 0 means infinite frequency, below 0 zero frequency.
inline Frequency frequency_of(real period) {
    if (period > 1e-6f) return Frequency::normal;
    return period < -1e-6f ? Frequency::zero : Frequency::infinite;
}

/// The wave of one period. Both wave numbers are times the length scale.
struct Wave {
    real period = 0;  ///< seconds, or one of the limits that frequency_of tells
    real K = 0;       ///< w^2 / g, the wave number of deep water; 0 at infinite, below 0 at zero frequency
    real k0 = 0;      ///< the wave number at this depth: what the incident wave takes
    real depth = -1;  ///< above 0 finite, else infinite

    /// Not by K, which is as good as 0 for a wave that is merely long.
    Frequency frequency() const { return frequency_of(period); }
    bool deep() const { return depth <= 0; }
};

/// K of a period. At the limits of frequency it is the period itself.
real deep_water_number(real period, real length, real gravity);

/// Direction in which a wave travels, from the x axis.
struct Heading {
    real degrees = 0, sine = 0, cosine = 1;

    Heading() = default;
    explicit Heading(real deg);
};

/// What is solved, and how the influence coefficients are formed.
struct Formulation {
    bool radiation = true, diffraction = true;
    bool source = false;      ///< ISOR: source strengths and velocities besides the potentials
    bool quadrature = false;  ///< IQUAD: wave part over four points of a panel instead of its centroid
    bool logarithm = false;   ///< ILOG: the logarithm of the free-surface singularity is integrated exactly
    bool scattering = false;  ///< ISCATT: the scattered potential is solved instead of the whole diffraction potential
    bool tank = false;        ///< the hull is a tank filled to its roof
    /// The scattered potential also answers a vector forcing on the panels, times the gradient of the Green function
    /// there: the second order of a moving hull. It goes with `scattering`.
    bool vector_forcing = false;
};

enum class SolverMethod { iterative, direct, in_blocks };

/// How the equations are solved.
struct SolverSettings {
    SolverMethod method = SolverMethod::direct;
    int block_count = 0;  ///< with the method in_blocks only
    int rows = 2;         ///< MAXSCR: rows of a left-hand side that are held in memory
    bool packed = false;  ///< ISOLVE was given as -1; the potential file tells it, the solver has one form of storage
    int block = 0;        ///< rows of a block, and of the last one
    int last_block = 0;
    int max_sweeps = 35;  ///< of the iterative solver

    /// Method and number of blocks as files and messages have them: 0 iterative (-1 too), 1 direct, 2 and more that
    /// many blocks.
    int isolve() const { return method == SolverMethod::in_blocks ? block_count : int(method); }
    void set_isolve(int value) {
        method = SolverMethod(std::clamp(value, 0, 2));
        block_count = value >= 2 ? value : 0;
    }
};

}  // namespace core
