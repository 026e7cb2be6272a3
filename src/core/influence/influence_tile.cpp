// One evaluation at the centroids serves both entries of a pair: seen from the other panel the horizontal direction
// turns round, and so it does once more under the image's signs, and the depths change places.
#include "core/influence/influence_tile.h"

#include <cmath>
#include <utility>

#include "core/hull/panel_integrals.h"
#include "core/hull/panels.h"
#include "core/hull/symmetry.h"

namespace core {
namespace {

// Turns Green function values for a block of panel pairs into row and column entries, one image at
// a time. The constructor scales the lengths and lays out the points of the whole hull once. For a
// tile, image() copies the pair codes, and evaluate() leaves values and directions in shared
// arrays that add_rows() and add_columns() read, so these must run before the next evaluation
// overwrites them. At infinite frequency turn_surface_image() corrects the finished sums. The
// results stay in a buffer of the image until its next tile.
constexpr auto potential = std::size_t(Entry::potential), source = std::size_t(Entry::source),
               velocity = std::size_t(Entry::velocity_x), slope = std::size_t(Entry::slope_x);

Plane plane(ComplexColumn& column) { return {column.re.data(), column.im.data()}; }

}  // namespace

// Each kind has four planes in one block: row real, row imaginary, column real, column imaginary.
// Braced initialisers are evaluated from left to right, so the order of the take() calls is fixed.
// The column planes of the second kind, for example, start at 6 * tile_pairs.
TileEntries::TileEntries(std::size_t kinds) : memory(std::int64_t(kinds) * 4 * tile_pairs) {
    real* next = memory.data();
    const auto take = [&next] { return std::exchange(next, next + tile_pairs); };
    for (std::size_t e = 0; e < kinds; ++e) {
        row[e] = {take(), take()};
        column[e] = {take(), take()};
    }
}

// Depth counts downwards, so z changes sign. Integrals of slopes need the factor scale squared,
// which weight and n carry. With scale 0.1, a weight of 4 becomes 0.04 and z = -3 becomes a depth
// of 0.3.
SourcePoints::SourcePoints(const std::vector<Panel>& panels, real scale, bool quadrature, std::size_t point) {
    const auto size = std::int64_t(panels.size());
    for (Array<real>* column : {&x, &y, &depth, &n[0], &n[1], &n[2], &weight, &share}) column->resize(size);
    for (std::int64_t i = 0; i < size; ++i) {
        const Panel& panel = panels[i];
        const PanelPoints own = SYMIMG(panel, quadrature);
        const Vec3 p = scale * own.point[point], normal = panel.normal();
        x[i] = p[0], y[i] = p[1], depth[i] = -p[2];
        weight[i] = own.weight[point] * scale * scale;
        // Has neither scale nor area in it: WaveStage multiplies the source integrals by both when
        // it completes them.
        share[i] = own.weight[point] / panel.area();
        for (int c = 0; c < 3; ++c) n[c][i] = weight[i] * normal[c];
    }
}

// Members are initialised in the order of their declaration, which matters here: scale_ needs
// frequency_, and centres_ needs scale_.
WaveTile::WaveTile(const InfluenceModel& model, const Wave& wave, const GreenDepth& depth)
    : model_(model),
      depth_(depth),
      frequency_(wave.frequency()),
      scale_(frequency_ == Frequency::normal ? wave.K : 1),
      centres_(model.panels, scale_),
      green_(tile_pairs) {
    // Each image keeps its own entries, because the caller combines all of them anew for every
    // symmetry part.
    for (std::size_t i = 0; i < model.plan.images.size(); ++i) entries_.emplace_back(entry_kinds(model.formulation));
    for (Array<real>* column : {&X_, &Y1_, &Y2_, &cx_, &cy_}) column->resize(tile_pairs);
    code_.resize(tile_pairs);
    if (model.formulation.quadrature)
        for (std::size_t q = 0; q < 4; ++q) gauss_.emplace_back(model.panels, scale_, true, q);
}

TileEntries& WaveTile::image(const Tile& tile, std::size_t image, PairCodes& codes) {
    const int code = model_.plan.images[image];
    for (int r = 0; r < tile.borders; ++r)
        std::copy_n(codes.of(image, r) + tile.source, tile.sources, code_.data() + r * tile_width);

    TileEntries& entries = entries_[image];
    if (gauss_.empty()) {
        evaluate(tile, code, centres_, centres_);
        add_rows(tile, centres_, false, entries);
        add_columns(tile, code, centres_, false, entries);
    }
    // The points of the rule lie on the source panel and the field stays at the centroid, so rows
    // and columns need an evaluation each. The first point overwrites what the last tile left, the
    // other three add to it.
    for (std::size_t q = 0; q < gauss_.size(); ++q) {
        evaluate(tile, code, gauss_[q], centres_);
        add_rows(tile, gauss_[q], q > 0, entries);
        evaluate(tile, code, centres_, gauss_[q]);
        add_columns(tile, code, gauss_[q], q > 0, entries);
    }
    if (frequency_ == Frequency::infinite) turn_surface_image(tile, code, entries);
    return entries;
}

/// The Green function between a run of panels and the image of a single point on each border: Y1 is the run's depth.
void WaveTile::evaluate(const Tile& tile, int image, const SourcePoints& run, const SourcePoints& single) {
    // Only the single point is mirrored, and only horizontally: its depth is used as it is.
    const auto [sx, sy] = Mirror(image);
    const std::int64_t pairs = std::int64_t(tile.borders) * tile_width;
    for (int r = 0; r < tile.borders; ++r) {
        const std::int64_t i = tile.border + r, at = r * tile_width;
        find_directions(tile.sources, run.x.data() + tile.source, run.y.data() + tile.source, sx * single.x[i],
                        sy * single.y[i], 1e-6f * scale_, X_.data() + at, cx_.data() + at, cy_.data() + at);
        std::copy_n(run.depth.data() + tile.source, tile.sources, Y1_.data() + at);
        std::fill_n(Y2_.data() + at, tile.sources, single.depth[i]);
    }
    const auto list = [pairs](auto& values) { return std::span(values.data(), std::size_t(pairs)); };
    if (frequency_ != Frequency::normal) return evaluate_limit(pairs);
    GRNVEC(depth_, {list(X_), list(Y1_), list(Y2_), list(code_)}, green_);
    if (!model_.formulation.logarithm) return;
    // GRNVEC leaves out the logarithm of lengths times K, RANKIN has integrated that of plain lengths.
    const real constant = -2 * std::log(scale_);
    for (std::int64_t i = 0; i < pairs; ++i)
        if ((code_[i] & green::mode_mask) == green::no_logarithm) green_.G.re[i] += constant;
}

// Fills the same arrays as GRNVEC does, so that the rows and columns are formed in one way for all
// frequencies.
void WaveTile::evaluate_limit(std::int64_t pairs) {
    const FreeSurface surface = frequency_ == Frequency::zero ? FreeSurface::wall : FreeSurface::open;
    for (std::int64_t i = 0; i < pairs; ++i) {
        const LimitGreen g = RNKSLT(X_[i], Y1_[i], Y2_[i], model_.depth, code_[i], surface);
        green_.G.re[i] = g.G, green_.dX.re[i] = g.dR, green_.dY1.re[i] = g.dY1, green_.dY2.re[i] = g.dY2;
    }
}

/// Field points on the borders, sources along the run.
void WaveTile::add_rows(const Tile& tile, const SourcePoints& sources, bool add, TileEntries& entries) {
    const std::int64_t j = tile.source;
    for (int r = 0; r < tile.borders; ++r) {
        const std::int64_t at = r * tile_width;
        // The sources are the run, so their depth is Y1 and the direction has the sign for a slope
        // at the source. The velocities below belong to the other end of the pair: they take the
        // opposite sign and dY2.
        const Slopes g{plane(green_.dX) + at, plane(green_.dY1) + at, cx_.data() + at, cy_.data() + at};
        slope_along(tile.sources, g, sources.n[0].data() + j, sources.n[1].data() + j, sources.n[2].data() + j, add,
                    entries.row[potential] + at);
        put_scaled(tile.sources, sources.share.data() + j, 1.f, plane(green_.G) + at, add, entries.row[source] + at);
        const real* weight = sources.weight.data() + j;
        if (model_.formulation.vector_forcing) {
            put_scaled(tile.sources, g.cx, weight, 1, g.dX, add, entries.row[slope] + at);
            put_scaled(tile.sources, g.cy, weight, 1, g.dX, add, entries.row[slope + 1] + at);
            // A slope in z is minus the slope in depth.
            put_scaled(tile.sources, weight, -1, g.dY, add, entries.row[slope + 2] + at);
        }
        if (!model_.formulation.source) continue;
        put_scaled(tile.sources, g.cx, weight, -1, g.dX, add, entries.row[velocity] + at);
        put_scaled(tile.sources, g.cy, weight, -1, g.dX, add, entries.row[velocity + 1] + at);
        put_scaled(tile.sources, weight, -1, plane(green_.dY2) + at, add, entries.row[velocity + 2] + at);
    }
}

/// Sources on the borders, field points along the run.
void WaveTile::add_columns(const Tile& tile, int image, const SourcePoints& sources, bool add, TileEntries& entries) {
    const auto [sx, sy] = Mirror(image);
    for (int r = 0; r < tile.borders; ++r) {
        const std::int64_t i = tile.border + r, at = r * tile_width;
        const Slopes g{plane(green_.dX) + at, plane(green_.dY2) + at, cx_.data() + at, cy_.data() + at};
        // Now the source is the single point, so the horizontal slope turns round and sx, sy carry
        // the normal into the image. With sx = -1 and sy = 1, n[0] enters with plus and n[1] with
        // minus.
        slope_along(tile.sources, g, {{-sx * sources.n[0][i], -sy * sources.n[1][i], sources.n[2][i]}}, add,
                    entries.column[potential] + at);
        put_scaled(tile.sources, nullptr, sources.share[i], plane(green_.G) + at, add, entries.column[source] + at);
        const real weight = sources.weight[i];
        if (model_.formulation.vector_forcing) {
            put_scaled(tile.sources, g.cx, -sx * weight, g.dX, add, entries.column[slope] + at);
            put_scaled(tile.sources, g.cy, -sy * weight, g.dX, add, entries.column[slope + 1] + at);
            put_scaled(tile.sources, nullptr, -weight, g.dY, add, entries.column[slope + 2] + at);
        }
        if (!model_.formulation.source) continue;
        // This is the velocity in the axes of the mirrored field point, as it is in the rows.
        // WaveStage::sum_images() turns it back with the same signs.
        put_scaled(tile.sources, g.cx, sx * weight, g.dX, add, entries.column[velocity] + at);
        put_scaled(tile.sources, g.cy, sy * weight, g.dX, add, entries.column[velocity + 1] + at);
        put_scaled(tile.sources, nullptr, -weight, plane(green_.dY1) + at, add, entries.column[velocity + 2] + at);
    }
}

/// RANKIN has integrated the free-surface image as at a wall; at infinite frequency its sign is the other one.
void WaveTile::turn_surface_image(const Tile& tile, int image, TileEntries& entries) {
    const auto [sx, sy] = Mirror(image);
    const auto turn = [&](std::array<Plane, most_entry_kinds>& to, std::int64_t at, std::int64_t from,
                          std::int64_t field) {
        const Panel& panel = model_.panels[from];
        const Vec3 p = model_.panels[field].centre;
        // The field point is reflected in the free surface, by -p[2], as well as in the planes of
        // symmetry.
        const PanelIntegrals g = GRNSCL(panel, {{sx * p[0], sy * p[1], -p[2]}});
        // Going from plus to minus takes twice the integral: where it is 0.3, the Rankine part
        // holds +0.3, and -0.6 here leaves -0.3 in the end.
        to[potential].re[at] -= real(2 * g.dipole);
        // Divided by the area because WaveStage multiplies by it later; the scale is 1 at this
        // limit.
        to[source].re[at] -= real(2 * g.source / panel.area());
        if (model_.formulation.vector_forcing)
            for (int c = 0; c < 3; ++c) to[slope + std::size_t(c)].re[at] += real(2 * g.source_gradient[c]);
        if (!model_.formulation.source) return;
        to[velocity].re[at] -= real(2 * g.source_gradient[0]);
        to[velocity + 1].re[at] -= real(2 * g.source_gradient[1]);
        // The point stands at -p[2], so a derivative by its true height has the opposite sign to
        // the horizontal ones.
        to[velocity + 2].re[at] += real(2 * g.source_gradient[2]);
    };
    for (int r = 0; r < tile.borders; ++r) {
        for (int j = 0; j < tile.sources; ++j) {
            const std::int64_t at = r * tile_width + j, i = tile.border + r;
            // Relies on the numeric order of the modes: only those from wave_part upwards are
            // turned.
            if ((code_[at] & green::mode_mask) < green::wave_part) continue;
            // Each pair takes two integrals, over the source's panel seen from the border and over
            // the border's panel seen from the source.
            turn(entries.row, at, tile.source + j, i);
            turn(entries.column, at, i, tile.source + j);
        }
    }
}

}  // namespace core
