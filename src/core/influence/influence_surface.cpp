/*
 * Computes how sources on the panels of a hull act on points of the free surface, and how a
 * forcing of the surface acts back on the hull. FSRNKI comes first: it cuts the point-panel pairs
 * into tiles and, for close pairs, stores integrals of 1/r and of a logarithm that do not depend
 * on the wave. After that, evaluate can run for any number of waves: a Work object computes the
 * Green function tile by tile, adds the stored integrals, combines the mirror images by symmetry
 * type and multiplies by strengths or forcing. Both directions share one set of matrices, with
 * panels as rows and points as columns. Results are added to the caller's arrays.
 */
#include "core/influence/influence_surface.h"

#include <cblas.h>

#include <algorithm>
#include <cmath>
#include <limits>

#include "core/hull/panel_integrals.h"
#include "core/hull/symmetry.h"
#include "core/influence/influence.h"
#include "core/influence/influence_loops.h"
#include "core/run_log.h"
#include "numerics/block_product.h"

namespace core {
namespace {

// A pair is numbered s * tile_panels + j, so pair 300 is point 2 and panel 44 of its tile. The
// largest number, 4095, must fit the 16 bits of NearPair::at, and sum_images needs 9 * tile_pairs
// to be even.
constexpr int tile_points = 32, tile_panels = 128, tile_pairs = tile_points * tile_panels;

/// Three matrices with a row for each panel of a tile and a column for each of its points, one behind the other: a
/// value, its x slope and its y slope.
using TileValues = MatrixView<const real>;

/// The influence between the pairs of a tile. Real parts hold what is integrated over one side and so come twice, for
/// sources on the hull and for a forcing of the surface.
struct TileInfluence {
    // Nine planes of tile_pairs values: three real ones for the hull, three real ones for the
    // surface, three imaginary ones. The near integrals change real parts only, so one imaginary
    // set serves both directions.
    Array<real> memory{9 * tile_pairs};

    real* hull() { return memory.data(); }
    real* surface() { return memory.data() + 3 * tile_pairs; }
    real* imaginary() { return memory.data() + 6 * tile_pairs; }
};

/// Complex values (rows x columns) for products with real matrices: i times them stands beside them.
struct SplitColumns {
    // Each complex column takes two real ones. With G = a + ib and a value u + iv, plain holds (u,
    // v) and turned holds (-v, u), so a * plain + b * turned gives (au - bv, av + bu), the real
    // and imaginary parts of the product.
    Matrix<real> plain, turned;

    SplitColumns() = default;
    SplitColumns(std::int64_t rows, std::int64_t columns) : plain(rows, 2 * columns), turned(rows, 2 * columns) {}
    void put(std::int64_t row, std::int64_t column, cplx value) {
        plain(row, 2 * column) = turned(row, 2 * column + 1) = value.real();
        plain(row, 2 * column + 1) = value.imag(), turned(row, 2 * column) = -value.imag();
    }
};

/// c += a b. A few columns are not worth the copies that a matrix product begins with.
void add_real_product(MatrixView<const real> a, MatrixView<const real> b, MatrixView<real> c) {
    const int rows = int(a.rows), inner = int(a.cols), lda = int(a.ld);
    // The columns counted here are real ones, so up to four complex columns go through the
    // matrix-vector loop.
    if (c.cols > 8) {
        cblas_sgemm(CblasColMajor, CblasNoTrans, CblasNoTrans, rows, int(c.cols), inner, 1, a.data, lda, b.data,
                    int(b.ld), 1, c.data, int(c.ld));
        return;
    }
    for (std::int64_t j = 0; j < c.cols; ++j)
        cblas_sgemv(CblasColMajor, CblasNoTrans, rows, inner, 1, a.data, lda, &b(0, j), 1, 1, &c(0, j), 1);
}

// Null stands both for a type that is not in the list and for one without columns, so callers need
// a single test before they skip the work.
const PartColumns* part_of(std::span<const PartColumns> parts, int type) {
    const auto found = std::ranges::find(parts, type, &PartColumns::type);
    return found != parts.end() && found->count > 0 ? &*found : nullptr;
}

}  // namespace

std::vector<Panel> as_panels(std::span<const Vec3> points) {
    std::vector<Panel> panels(points.size());
    for (std::size_t i = 0; i < points.size(); ++i) panels[i].centre = points[i];
    return panels;
}

// Gives each symmetry part a run of columns as long as its number of modes, one run behind the
// other. Parts with 3, 0 and 2 modes start at columns 0, 3 and 3; the empty one keeps its entry
// with a count of 0.
std::vector<PartColumns> solution_columns(const SymmetryPlan& plan) {
    std::vector<PartColumns> columns;
    std::int64_t first = 0;
    for (const SymmetryPart& part : plan.parts) {
        const auto count = std::int64_t(part.modes.size());
        columns.push_back({part.type, first, count});
        first += count;
    }
    return columns;
}

// Here each part has the same number of columns, one for each heading: with 5 headings the parts
// start at 0, 5, 10 and so on. The number of entries already in the list supplies the factor.
std::vector<PartColumns> heading_columns(const SymmetryPlan& plan, std::int64_t headings) {
    std::vector<PartColumns> columns;
    for (const SymmetryPart& part : plan.parts)
        columns.push_back({part.type, std::int64_t(columns.size()) * headings, headings});
    return columns;
}

SurfaceInfluence::SurfaceInfluence(const std::vector<Panel>& hull, const std::vector<int>& images,
                                   const SurfaceGrid& surface, real depth)
    : hull_(hull), images_(images), surface_(surface), depth_(depth) {}

// What is near ------------------------------------------------------------------------------------------------------

/// Sources on a panel of the hull, seen from a point of the surface: there 1/r and its image in the surface are one.
bool SurfaceInfluence::integrate_hull(std::int64_t panel, const Vec3d& at, bool bottom, NearIntegrals& sum) const {
    // The field point lies in the surface, where the source and its image above are equally far
    // away; hence the factor 2 on the plain part. The logarithm is stored once, and add_near
    // applies its factor.
    const PanelIntegrals g = GRNSCL(hull_[panel], at, {.log = true});
    sum.log = {real(g.log), real(g.log_gradient[0]), real(g.log_gradient[1])};
    Vec3d plain = 2 * Vec3d{{g.source, g.source_gradient[0], g.source_gradient[1]}};
    if (bottom) {
        // The image in the bottom is found by reflecting the field point instead of the panel: a
        // point at height 0 goes to -2 * depth.
        const PanelIntegrals image = GRNSCL(hull_[panel], {{at[0], at[1], -2 * double(depth_)}});
        plain += Vec3d{{image.source, image.source_gradient[0], image.source_gradient[1]}};
    }
    for (std::size_t c = 0; c < 3; ++c) sum.plain[c] = real(plain[int(c)]);
    return g.valid;
}

/// A panel, a line or a point of the surface, seen from a panel of the hull.
bool SurfaceInfluence::integrate_surface(std::int64_t point, const Vec3d& at, bool bottom, NearIntegrals& sum) const {
    // Reflection in the bottom takes height z to -2 * depth - z; with depth 10, a point at -3 goes
    // to -17.
    const Vec3d image{{at[0], at[1], -2 * double(depth_) - at[2]}};
    if (point < std::int64_t(surface_.panels.size())) {
        const Panel& element = surface_.panels[point];
        const PanelIntegrals g = GRNSCL(element, {{at[0], at[1], std::abs(at[2])}}, {.log = true});
        // The slopes wanted are those at the surface point, but the integrals give them at the
        // field point on the hull. Both depend on the difference of the two positions only, so the
        // sign turns.
        Vec3d plain = 2 * Vec3d{{g.source, -g.source_gradient[0], -g.source_gradient[1]}};
        if (bottom) {
            const PanelIntegrals deep = GRNSCL(element, image);
            plain += Vec3d{{deep.source, -deep.source_gradient[0], -deep.source_gradient[1]}};
        }
        for (std::size_t c = 0; c < 3; ++c) sum.plain[c] = real(plain[int(c)]);
        sum.log = {real(g.log), real(-g.log_gradient[0]), real(-g.log_gradient[1])};
        return g.valid;
    }
    const SurfacePoint& p = surface_.points[point];
    // Indices run through the panels first, then the quadrature points up to `areas`, then the
    // points that own a line, which is why lines are indexed from `areas`. A line without length
    // falls through to the point formula below.
    if (point >= surface_.areas)
        if (const SurfaceLine& line = surface_.lines[point - surface_.areas]; line.length() > 0) {
            const LineIntegrals g = LINSRC(line, at);
            // Only the value is set for a line. The slopes are not needed, since add_potential
            // takes forcing slopes only from points below `areas`.
            sum.plain[0] = real(2 * g.source + (bottom ? LINSRC(line, image).source : 0));
            sum.log[0] = real(g.log);
            return g.valid;
        }
    const double x = p.x - at[0], y = p.y - at[1], w = p.weight;
    const auto inverse = [&](double z) { return 1 / std::sqrt(x * x + y * y + z * z); };
    const double near = inverse(at[2]), far = bottom ? inverse(image[2]) : 0, Z = std::abs(at[2]);
    // With r = 1 / near, these are the factors of x and y in the slopes of 2/r and of log(r + Z):
    // the first gives -2x / r^3, the second x / (r (r + Z)). The weight stands in for the
    // integration over the element.
    const double slope = -w * (2 * near * near * near + far * far * far), log_slope = w * near / (1 / near + Z);
    sum.plain = {real(w * (2 * near + far)), real(x * slope), real(y * slope)};
    sum.log = {real(w * std::log(1 / near + Z)), real(x * log_slope), real(y * log_slope)};
    // Coinciding points give 1/0, which is infinite and is reported as failure; the sums written
    // above must then not be used.
    return std::isfinite(near);
}

/// The same for a field point at the surface, which finds no limit there: the forcing jumps between panels, and in the
/// annuli and on their rim it stands at points. It gets the value that what lies below it leads to. On the waterline
/// there is none.
bool SurfaceInfluence::integrate_surface_from_below(std::int64_t point, Vec3d at, bool bottom, real step,
                                                    NearIntegrals& sum) const {
    // For the waterline the integral is first tried at the true position, only to learn whether
    // the field point lies on the line. Its values are thrown away by the reset that follows.
    if (point >= surface_.first_waterline() && !integrate_surface(point, at, bottom, sum)) return false;
    sum = {};
    // Values at one, two and three steps below, weighted 3, -3 and 1, extend a parabola back to
    // the starting height. The weights add up to 1, and the linear and quadratic terms cancel: 3 -
    // 6 + 3 = 0 and 3 - 12 + 9 = 0.
    for (const real share : {3, -3, 1}) {
        at[2] -= step;
        NearIntegrals below;
        if (!integrate_surface(point, at, bottom, below)) return false;
        for (std::size_t c = 0; c < 3; ++c) {
            sum.plain[c] += share * below.plain[c];
            sum.log[c] += share * below.log[c];
        }
    }
    return true;
}

/// Half the width of the piece of the surface above a field point, less the depth of the point; 0 for deeper points and
/// for panels of the hull. The extrapolated 1/r over the point of such a piece is then the mean over the piece.
real SurfaceInfluence::step_below(const Panel& panel) const {
    if (panel.area() > 0) return 0;
    real least = std::numeric_limits<real>::max(), area = 0;
    // The search covers the mirrored positions of the field point too, because the surface grid
    // holds only the part that the images complete.
    for (const int image : images_) {
        const Vec3 at = Mirror(image)(panel.centre);
        for (std::int64_t i = 0; i < surface_.areas; ++i) {
            const SurfacePoint& p = surface_.points[i];
            const real x = p.x - at[0], y = p.y - at[1], R2 = x * x + y * y;
            if (R2 < least) least = R2, area = p.weight * real(copies_in_place(p));
        }
    }
    // An area of 4 above a point at height 0 gives a step of 1; at height -0.25 the step is 0.75,
    // and from -1 downwards it is 0, which selects the direct integral. Without any area points
    // the step is 0 as well for points at or below the surface.
    return std::max(0.5f * std::sqrt(area) + panel.centre[2], real(0));
}

/// How many of its images a point has where it stands itself: in a plane of symmetry it shares its piece with them.
std::int64_t SurfaceInfluence::copies_in_place(const SurfacePoint& p) const {
    return std::ranges::count_if(images_, [&](int image) {
        const Mirror mirror(image);
        // The tolerance is relative to the distance from the origin. With `<=`, a point exactly at
        // the origin, where both sides are 0, counts for all images.
        return std::hypot(mirror.x * p.x - p.x, mirror.y * p.y - p.y) <= 1e-5f * std::hypot(p.x, p.y);
    });
}

Status SurfaceInfluence::integrate(Tile& tile, Ways ways) const {
    for (std::size_t i = 0; i < images_.size(); ++i) {
        const Mirror mirror(images_[i]);
        for (int s = 0; s < tile.points; ++s) {
            const std::int64_t point = tile.point + s;
            const SurfacePoint& p = surface_.points[point];
            real size2 = 0;
            if (point < std::int64_t(surface_.panels.size())) size2 = surface_.panels[point].size2;
            // Squared size of a line element, to match the size2 of panels; it is 0 for a line
            // without length.
            if (point >= surface_.areas) size2 = surface_.lines[point - surface_.areas].length() * p.weight;
            for (int j = 0; j < tile.panels; ++j) {
                const std::int64_t panel = tile.panel + j;
                const Vec3& centre = hull_[panel].centre;
                const real x = mirror.x * p.x - centre[0], y = mirror.y * p.y - centre[1], z = centre[2];
                // A quadrature point of the annuli has a size only as seen from the surface itself.
                const bool sized = size2 > 0 || steps_[panel] == 0;
                // For area points the weight is already an area, and for line points it is a
                // length and has to be squared. This size is used only for field points that get
                // the extrapolation from below.
                const real piece2 = point < surface_.areas ? p.weight : p.weight * p.weight;
                const real limit = near_field * std::max(sized ? size2 : piece2, hull_[panel].size2);
                const real R2 = x * x + y * y;
                if (R2 + z * z >= limit) continue;
                const real down = 2 * depth_ + z;
                // The bottom image is judged by its own distance, so a close pair in deep water
                // keeps that image in the Green function. A depth that is not positive has no
                // bottom image here.
                const bool bottom = depth_ > 0 && R2 + down * down < limit;
                NearPair& near = tile.near.emplace_back();
                near.at = std::uint16_t(s * tile_panels + j);
                near.image = std::uint8_t(i);
                // Tells the Green function which terms to leave out for this pair, as add_near
                // puts their integrals in their place. The bottom flag must agree with the
                // `bottom` passed to the integrals, or the image would be counted twice or not at
                // all.
                near.code = green::no_logarithm + (bottom ? green::no_bottom_image : 0);
                // The panel's centre is mirrored here and the surface element stays in place. A
                // mirror is its own inverse, so the distances equal those to the mirrored point.
                const Vec3d at{{mirror.x * centre[0], mirror.y * centre[1], z}};
                if (!(steps_[panel] > 0 ? integrate_surface_from_below(point, at, bottom, steps_[panel], near.surface)
                                        : integrate_surface(point, at, bottom, near.surface))) {
                    if (point < surface_.areas)
                        return failure(" Error in evaluate Rankine integral for J=", int(point) + 1);
                    ERRMSG(" Distance between field point and line source is too close");
                    return failure(" Error in evaluate Rankine line integral for J=", int(point) + 1);
                }
                if (ways == Ways::from_surface) continue;
                // An entry is made even if the next line skips the integral, because tile.hull[n]
                // has to belong to tile.near[n]. The skipped ones do no harm: add_flow does not
                // read waterline rows, and add_near ignores panels without area.
                NearIntegrals& hull = tile.hull.emplace_back();
                if (point >= surface_.first_waterline() || hull_[panel].area() <= 0) continue;
                if (!integrate_hull(panel, {{mirror.x * p.x, mirror.y * p.y, 0}}, bottom, hull))
                    return failure(" Error in evaluate Rankine integral for J=", int(panel) + 1);
                // The integral was taken at the mirrored point; the signs turn its slopes back to
                // the axes of the point itself.
                for (std::array<real, 3>* values : {&hull.plain, &hull.log})
                    (*values)[1] *= mirror.x, (*values)[2] *= mirror.y;
            }
        }
    }
    return {};
}

// Must run before evaluate, and again if hull, surface or depth change. With Ways::from_surface no
// hull integrals are kept, so evaluate must then not be given a FromHull. For 70 points and 300
// panels it makes 9 tiles, the last with 6 points and 44 panels. At the first failure it returns
// and leaves the tiles incomplete.
Status SurfaceInfluence::FSRNKI(Ways ways) {
    tiles_.clear();
    steps_.clear();
    // integrate reads the steps by panel index, so they have to be complete before the first tile.
    for (const Panel& panel : hull_) steps_.push_back(step_below(panel));
    const auto panels = std::int64_t(hull_.size());
    for (std::int64_t point = 0; point < surface_.size(); point += tile_points)
        for (std::int64_t panel = 0; panel < panels; panel += tile_panels) {
            Tile& tile = tiles_.emplace_back();
            tile.point = point, tile.points = int(std::min<std::int64_t>(tile_points, surface_.size() - point));
            tile.panel = panel, tile.panels = int(std::min<std::int64_t>(tile_panels, panels - panel));
            if (const Status status = integrate(tile, ways); !status.done()) return status;
            tile.near.shrink_to_fit(), tile.hull.shrink_to_fit();
        }
    return {};
}

// One wave ----------------------------------------------------------------------------------------------------------

class SurfaceInfluence::Work {
public:
    Work(const SurfaceInfluence& model, const Wave& wave, const GreenDepth& depth, const FromHull* hull,
         const FromSurface* surface)
        : model_(model),
          wave_(wave),
          depth_(depth),
          hull_(hull),
          surface_(surface),
          x_(std::int64_t(model.hull_.size())),
          y_(x_.size()),
          down_(x_.size()),
          X_(tile_pairs),
          Y1_(tile_pairs),
          Y2_(tile_pairs),
          cx_(tile_pairs),
          cy_(tile_pairs),
          code_(tile_pairs),
          green_(tile_pairs),
          images_(model.images_.size()),
          logarithm_(std::log(wave.K)) {
        for (std::int64_t j = 0; j < x_.size(); ++j) {
            const Panel& panel = model.hull_[j];
            x_[j] = wave.K * panel.centre[0], y_[j] = wave.K * panel.centre[1];
            // Depth counts as positive downwards; a centre slightly above the surface is treated
            // as lying in it.
            down_[j] = std::max(-wave.K * panel.centre[2], real(0));
        }
        if (surface) potential_.resize(x_.size(), 2 * surface->potential.cols);
        if (!hull) return;
        strengths_ = SplitColumns(x_.size(), hull->strengths.cols);
        for (std::int64_t c = 0; c < hull->strengths.cols; ++c)
            for (std::int64_t j = 0; j < x_.size(); ++j)
                strengths_.put(j, c, model.hull_[j].area() * hull->strengths(j, c));
    }

    void add(const Tile& tile) {
        // The images do not depend on the symmetry type, so they are evaluated once and only
        // summed anew, with other signs, for each type.
        for (std::size_t i = 0; i < images_.size(); ++i) evaluate(tile, i);
        for (int type = 1; type <= 4; ++type) {
            const PartColumns* on_hull = hull_ ? part_of(hull_->parts, type) : nullptr;
            const PartColumns* on_surface = surface_ ? part_of(surface_->parts, type) : nullptr;
            if (!on_hull && !on_surface) continue;
            // The result is storage that the next type overwrites, so the views made from it are
            // good for this pass of the loop only.
            TileInfluence& influence = sum_images(type);
            const auto values = [&tile](const real* from) {
                return TileValues(from, tile.panels, 3 * tile_points, tile_panels);
            };
            const TileValues imaginary = values(influence.imaginary());
            if (on_hull && tile.point < model_.surface_.first_waterline())
                add_flow(tile, values(influence.hull()), imaginary, *on_hull);
            if (on_surface) add_potential(tile, values(influence.surface()), imaginary, *on_surface);
        }
    }

    // Call once, after the last tile: the sums are added to the caller's potential and not
    // cleared. They are kept as real pairs until then so that BLAS can add to them directly.
    void finish() {
        for (std::int64_t c = 0; surface_ && c < surface_->potential.cols; ++c)
            for (std::int64_t j = 0; j < x_.size(); ++j)
                surface_->potential(j, c) += cplx(potential_(j, 2 * c), potential_(j, 2 * c + 1));
    }

private:
    /// The Green function between the image of each point and the panels, with its slopes at the point; without the
    /// factors K and K squared, and over neither panel.
    void evaluate(const Tile& tile, std::size_t image) {
        const Mirror mirror(model_.images_[image]);
        // Whole rows of tile_panels are evaluated, also in a tile with fewer panels. The surplus
        // values are not read, since the views in add have tile.panels rows.
        const std::int64_t pairs = std::int64_t(tile.points) * tile_panels;
        std::fill_n(code_.data(), pairs, green::complete);
        for (const NearPair& near : tile.near)
            if (near.image == image) code_[near.at] = near.code;
        for (int s = 0; s < tile.points; ++s) {
            const SurfacePoint& p = model_.surface_.points[tile.point + s];
            const std::int64_t at = s * tile_panels;
            // Coordinates here carry the factor K, and so does the limit, which keeps it at 1e-6
            // in the units of the hull.
            find_directions(tile.panels, &x_[tile.panel], &y_[tile.panel], mirror.x * wave_.K * p.x,
                            mirror.y * wave_.K * p.y, 1e-6f * wave_.K, &X_[at], &cx_[at], &cy_[at]);
            std::copy_n(&down_[tile.panel], tile.panels, &Y2_[at]);
        }
        const auto run = [pairs](const auto& values) { return std::span(values.data(), std::size_t(pairs)); };
        GRNVEC(depth_, {run(X_), run(Y1_), run(Y2_), run(code_)}, green_);
        const Plane G{green_.G.re.data(), green_.G.im.data()}, dX{green_.dX.re.data(), green_.dX.im.data()};
        TileInfluence& to = images_[image];
        const auto plane = [&to](int c) { return Plane{to.hull() + c * tile_pairs, to.imaginary() + c * tile_pairs}; };
        put_scaled(int(pairs), nullptr, 1, G, false, plane(0));
        // The distance |a - m p| between panel a and mirrored point m p changes with p by -m times
        // its unit direction; this is where the minus and the mirror sign come from.
        put_scaled(int(pairs), cx_.data(), -mirror.x, dX, false, plane(1));
        put_scaled(int(pairs), cy_.data(), -mirror.y, dX, false, plane(2));
        // The copy has to come before the near integrals, which differ for the two directions.
        std::copy_n(to.hull(), 3 * tile_pairs, to.surface());
        for (std::size_t n = 0; n < tile.near.size(); ++n) {
            const NearPair& near = tile.near[n];
            if (near.image != image) continue;
            if (!tile.hull.empty())
                add_near(tile.hull[n], model_.hull_[tile.panel + near.at % tile_panels].area(), to.hull() + near.at);
            add_near(near.surface, model_.surface_.points[tile.point + near.at / tile_panels].weight,
                     to.surface() + near.at);
        }
    }

    /// Adds integrals over an element of size `weight`, in the scale of the wave part at a point.
    void add_near(const NearIntegrals& g, real weight, real* to) const {
        if (weight <= 0) return;
        // Dividing by the weight gives a mean over the element, and by K the scale of G, which
        // lacks its factor K; slopes lack K squared. For K = 2 and a weight of 0.5, value is 1,
        // slope is 0.5 and twice is 4.
        const real value = 1 / (wave_.K * weight), slope = value / wave_.K, twice = 2 * wave_.K;
        // The stored logarithm is of unscaled lengths. As log(K r) = log K + log r, the wave adds
        // log K times the weight; being constant, it does not appear in the slopes.
        to[0] += value * (g.plain[0] - twice * (g.log[0] + weight * logarithm_));
        to[tile_pairs] += slope * (g.plain[1] - twice * g.log[1]);
        to[2 * tile_pairs] += slope * (g.plain[2] - twice * g.log[2]);
    }

    TileInfluence& sum_images(int type) {
        if (images_.size() == 1) return images_[0];
        const auto sign = [&](std::size_t i) { return image_sign(type, model_.images_[i]); };
        // The signs are real, so it does not matter which planes are real or imaginary: the memory
        // is simply cut into two halves of 18432 values and handed over as one complex plane.
        constexpr std::int64_t half = 9 * tile_pairs / 2;
        const auto plane = [](TileInfluence& t) { return Plane{t.memory.data(), t.memory.data() + half}; };
        // Images are taken in pairs, so apart from a single image their number must be even. The
        // first pair overwrites sum_, later ones add to it.
        for (std::size_t i = 0; i < images_.size(); i += 2)
            put_sum(int(half), sign(i), plane(images_[i]), sign(i + 1), plane(images_[i + 1]), i > 0, plane(sum_));
        return sum_;
    }

    void add_flow(const Tile& tile, TileValues re, TileValues im, const PartColumns& part) {
        const auto rows = [&](const Matrix<real>& m) {
            return m.view().block(tile.panel, 2 * part.first, tile.panels, 2 * part.count);
        };
        Matrix<double> sum(3 * tile_points, 2 * part.count);
        numerics::add_product(re, rows(strengths_.plain), sum);
        numerics::add_product(im, rows(strengths_.turned), sum);
        // Waterline points receive no flow. The caller has checked that the tile starts before
        // them, so at least one row is left.
        const std::int64_t last = std::min<std::int64_t>(tile.points, model_.surface_.first_waterline() - tile.point);
        const std::array to{&hull_->flow.value, &hull_->flow.x, &hull_->flow.y};
        for (std::int64_t column = 0; column < part.count; ++column)
            for (std::size_t c = 0; c < 3; ++c)
                for (std::int64_t s = 0; s < last; ++s) {
                    const std::int64_t row = std::int64_t(c) * tile_points + s;
                    // Puts back the factors that evaluate left out: K for values, K squared for
                    // slopes.
                    const real scale = c == 0 ? wave_.K : wave_.K * wave_.K;
                    (*to[c])(tile.point + s, part.first + column) +=
                        scale * cplx(real(sum(row, 2 * column)), real(sum(row, 2 * column + 1)));
                }
    }

    void add_potential(const Tile& tile, TileValues re, TileValues im, const PartColumns& part) {
        // Made anew for each tile and part: rows beyond the tile's points, and slope rows beyond
        // the areas, are not filled below and must be zero so that old influence values in those
        // columns add nothing.
        stacked_ = SplitColumns(3 * tile_points, part.count);
        const std::array from{&surface_->forcing.value, &surface_->forcing.x, &surface_->forcing.y};
        // Negative for a tile that starts beyond the areas; the slope loops then do not run.
        const std::int64_t areas = std::min<std::int64_t>(tile.points, model_.surface_.areas - tile.point);
        for (std::int64_t column = 0; column < part.count; ++column)
            for (std::size_t c = 0; c < 3; ++c)
                for (std::int64_t s = 0; s < (c == 0 ? tile.points : areas); ++s) {
                    const real scale = model_.surface_.points[tile.point + s].weight * wave_.K * (c == 0 ? 1 : wave_.K);
                    stacked_.put(std::int64_t(c) * tile_points + s, column,
                                 scale * (*from[c])(tile.point + s, part.first + column));
                }
        const MatrixView<real> to = potential_.view().block(tile.panel, 2 * part.first, tile.panels, 2 * part.count);
        add_real_product(re, stacked_.plain, to);
        add_real_product(im, stacked_.turned, to);
    }

    const SurfaceInfluence& model_;
    const Wave& wave_;
    const GreenDepth& depth_;
    const FromHull* hull_;
    const FromSurface* surface_;
    Array<real> x_, y_, down_;           ///< of the panels, times K
    Array<real> X_, Y1_, Y2_, cx_, cy_;  ///< of the pairs; Y1 is 0 at the surface
    Array<std::uint8_t> code_;
    GreenValues green_;
    std::vector<TileInfluence> images_;
    TileInfluence sum_;
    real logarithm_;          ///< of K
    SplitColumns strengths_;  ///< times the areas of the panels
    SplitColumns stacked_;
    Matrix<real> potential_;
};

// Hull and surface may each be null, which skips that direction. All scratch memory belongs to the
// Work of this call; the tiles are only read.
void SurfaceInfluence::evaluate(const Wave& wave, const GreenDepth& depth, const FromHull* hull,
                                const FromSurface* surface) const {
    Work work(*this, wave, depth, hull, surface);
    for (const Tile& tile : tiles_) work.add(tile);
    work.finish();
}

}  // namespace core
