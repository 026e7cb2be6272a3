// The free-surface panel file (.FDF): the still water around the hull, for the integrals of the second order and of
// wave-drift damping. Text, in free form but for its title:
//
//     title                                            up to 72 characters
//     radius of the partition circle
//     NPF NTCL                                         panels inside the circle, segments of the circle
//     NAL DELR NCIRE NGSP                              annuli outside it: see Annuli; or 0 alone
//     x1 x2 x3 x4  y1 y2 y3 y4                         of each panel
//
// Lengths are in the unit of the panel model. Coordinates are along the common axes, in which the bodies are placed,
// and the circle is around their origin. With planes of symmetry the file covers what the model covers. A hull that
// doesn't stand in its plane of symmetry needs water on both sides of it.
#pragma once

#include <array>
#include <cmath>
#include <string>
#include <vector>

#include "base/status.h"
#include "core/hull/line_integrals.h"
#include "core/hull/panels.h"
#include "core/potential_run.h"
#include "records/file.h"

namespace core {

/// Rings of equal width around the partition circle, with a grid of quadrature points.
struct Annuli {
    int count = 0;          ///< NAL
    real width = 0;         ///< DELR
    int halvings = 0;       ///< NCIRE: the sector is halved so often, which gives 2^n steps around it
    int radial_points = 0;  ///< NGSP: Gauss points across each annulus

    int steps() const { return count > 0 ? 1 << halvings : 0; }
    real radial_step() const { return count > 0 ? width / real(radial_points) : 0; }
};

/// The lines of the file before the panels.
struct SurfaceHead {
    std::string title;
    real radius = 0;
    int panels = 0, segments = 0;
    Annuli annuli;

    /// A file of zeros says that there is no free-surface data.
    bool empty() const { return panels == 0 && segments == 0 && annuli.count == 0; }
    /// How far apart the points of the outermost circle lie in a file that covers `span` radians of it.
    real step_around(double span) const;
};

/// Writes the whole file; `panels` takes the place of the count in `head`. A failure shows when `file` is closed.
void write_free_surface(records::File& file, SurfaceHead head, const std::vector<PanelVertices>& panels);

/// Reads the whole file as it stands.
Status read_free_surface(const std::string& path, SurfaceHead& head, std::vector<PanelVertices>& panels);

/// How far a panel reaches outwards: the largest less the smallest distance of its corners from the axis.
real radial_extent(const PanelVertices& panel);

/// By how many radians the product of three waves may turn from one point of the surface to the next, on the way
/// outwards: the two of a sum frequency and that of the pair. Beyond that its results are soon wrong by factors.
inline constexpr real most_turn = 2;

/// Whether points that lie up to `step` apart see such waves.
inline bool resolves(real step, const std::array<real, 3>& wave_numbers) {
    return (wave_numbers[0] + wave_numbers[1] + wave_numbers[2]) * step <= most_turn;
}

/// By how many radians one of the two waves may turn from one point of the outermost circle to the next.
inline constexpr real most_turn_around = 2.5f;

/// A point of the free surface, and the area or length that it stands for.
struct SurfacePoint {
    real x = 0, y = 0, weight = 0;
    real nx = 0, ny = 0;  ///< on the rim: the direction away from the hull
};

/// The free surface as the integrals of the second order see it, divided by the length scale of the run. Its points, in
/// this order:
///     the panels, then the grid of the annuli       areas
///     the rim, where the far field begins           lines: the partition circle or, with annuli, the outermost circle
///     the waterline sides of all bodies             lines
struct SurfaceGrid {
    SurfaceHead head;      ///< as the file has it
    real radius = 0;       ///< of the rim
    real step = 0;         ///< see resolves
    real step_around = 0;  ///< of the rim, see most_turn_around
    std::vector<Panel> panels;
    std::vector<SurfacePoint> points;
    std::vector<SurfaceLine> lines;  ///< of the points behind the areas
    std::int64_t areas = 0;          ///< points that stand for an area
    std::int64_t rim = 0;            ///< points of the rim

    std::int64_t size() const { return std::int64_t(points.size()); }
    std::int64_t first_waterline() const { return areas + rim; }
    /// Whether the second order can be found at a point over, on or under the surface: the series for what lies beyond
    /// the rim diverges there. Rounding doesn't tell on which side of the rim a point lies. Without free-surface data
    /// nothing is left out.
    bool covers(const Vec3& p) const { return head.empty() || std::hypot(p[0], p[1]) <= 0.999f * radius; }
};

/// Reads the free surface around the hull of `model`.
Status RDFDF(const std::string& path, const PotentialRun& model, SurfaceGrid& surface);

/// Reads the panels alone, times `scale`, as wave-drift damping takes them. There must be some.
Status RDFDF(const std::string& path, real scale, PanelSize size, std::string& title, std::vector<Panel>& panels);

}  // namespace core
