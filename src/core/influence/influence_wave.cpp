// WAVEGR: completes the influence matrices of a period. Batch by batch it reads what RANKIN has left, adds the wave
// part of every image with the sign that it has in each symmetry part, multiplies the source integrals with the normal
// velocities of the right-hand sides, and hands the borders on.

#include "core/hull/symmetry.h"
#include "core/influence/influence_batch.h"
#include "core/influence/influence_tile.h"
#include "core/run_log.h"
#include "numerics/lapack.h"

namespace core {
namespace {

// Works through the lower triangle of panel pairs in batches of borders, and through each batch in
// tiles. begin() opens the outputs and starts the right-hand sides. For each batch read_rankine()
// loads codes and real entries, fill() evaluates the images of a tile and has finish() complete
// every symmetry part, and then add_diffraction() and store() use the finished entries. All of
// these take the present borders from first_ and end_, which may therefore change only between
// batches. The right-hand sides of radiation gather in two real matrices until the last batch is
// done.
constexpr auto potential = std::size_t(Entry::potential), source = std::size_t(Entry::source),
               velocity = std::size_t(Entry::velocity_x), slope = std::size_t(Entry::slope_x);

// Serves one wave. allocate() has to succeed before run(), since it creates the parts that the
// loops over a batch go through.
class WaveStage {
public:
    WaveStage(const InfluenceModel& model, RankineStore& rankine, const Wave& wave, const GreenDepth& depth,
              const PeriodEquations& out);
    [[nodiscard]] bool allocate();
    Status run();

private:
    /// The entries of a part in the present batch. Only the kinds that are stored have room.
    struct Part {
        std::array<BorderBuffer<real>, most_entry_kinds> rankine;
        std::array<BorderBuffer<cplx>, most_entry_kinds> entries;
    };

    Status begin();
    bool read_rankine();
    void fill(const Tile& tile);
    void sum_images(const Tile& tile, int type);
    void finish(const Tile& tile, std::size_t p, TileEntries& wave);
    void add_radiation(const Tile& tile, const SymmetryPart& part, const TileEntries& wave);
    void set_lid_entries(const Tile& tile, Part& part, const TileEntries& wave, int r);
    void add_diffraction(std::size_t p);
    void form_source_equations(Part& part);
    Status store(std::size_t p);

    const Panel& panel(std::int64_t i) const { return model_.panels[i]; }
    // The factor of a panel as source in the lid entries; without flags it is 0 for every panel,
    // and the wave part drops out of them.
    real surface(std::int64_t i) const { return model_.surface_flags.empty() ? 0 : real(model_.surface_flags[i]); }
    bool lid_pair(std::int64_t i, std::int64_t j) const {
        return both_in_surface(panel(i).centre[2], panel(j).centre[2], std::max(panel(i).size2, panel(j).size2));
    }
    /// Whether panel i can have a partner in the free surface, which a filled tank doesn't have.
    bool may_be_lid(std::int64_t i) const {
        // A first test for the whole row: it puts the partner at height 0 and takes the size of
        // the largest panel. lid_pair() then decides with the sizes of the two panels themselves.
        return !formulation_.tank && both_in_surface(panel(i).centre[2], 0, largest_size2_);
    }

    const InfluenceModel& model_;
    const Formulation& formulation_;
    RankineStore& rankine_;
    const PeriodEquations& out_;
    const std::int64_t panels_;
    const real k_;  ///< factor of what depends on the frequency in the Rankine part: 0 at the limits
    const std::vector<Entry> stored_;
    std::vector<std::size_t> summed_{source};  ///< kinds that are multiplied with right-hand sides
    WaveTile tile_;
    std::vector<TileEntries*> images_;  ///< of the present tile
    TileEntries sum_;
    PairCodes codes_;
    BatchMemory memory_;
    std::vector<Part> parts_;
    BorderBuffer<real> log_;
    BorderBuffer<cplx> source_equations_;
    Array<real> area_;
    Matrix<real> weights_;          ///< what source integrals take to the right-hand side of each radiation solution
    Matrix<real> right_, right_i_;  ///< right-hand sides of radiation, real and imaginary parts
    real largest_size2_ = 0;
    std::int64_t first_ = 0, end_ = 0;  ///< borders of the batch
};

WaveStage::WaveStage(const InfluenceModel& model, RankineStore& rankine, const Wave& wave, const GreenDepth& depth,
                     const PeriodEquations& out)
    : model_(model),
      formulation_(model.formulation),
      rankine_(rankine),
      out_(out),
      panels_(std::int64_t(model.panels.size())),
      k_(wave.frequency() == Frequency::normal ? wave.K : 0),
      stored_(stored_entries(model.formulation)),
      tile_(model, wave, depth),
      sum_(entry_kinds(model.formulation)),
      codes_(panels_, model.plan.images.size()),
      area_(panels_) {
    // The slope integrals are multiplied with the vector forcing, so finish() has to clear their
    // doubles as it does for the source integral.
    if (formulation_.vector_forcing) summed_.insert(summed_.end(), {slope, slope + 1, slope + 2});
    for (std::int64_t i = 0; i < panels_; ++i) {
        area_[i] = panel(i).area();
        largest_size2_ = std::max(largest_size2_, panel(i).size2);
    }
}

bool WaveStage::allocate() {
    const std::size_t stored = stored_.size() * model_.plan.parts.size();
    // The flags count as 0 or 1 buffer. With 2 parts and 5 stored kinds this asks for 10 real and
    // 10 complex buffers, and one more of each with the logarithm and the source equations. The
    // take() calls below must match these numbers.
    if (!memory_.allocate(panels_, stored + formulation_.logarithm, stored + formulation_.source)) return false;
    for (std::size_t p = 0; p < model_.plan.parts.size(); ++p) {
        Part& part = parts_.emplace_back();
        for (Entry kind : stored_) {
            part.rankine[std::size_t(kind)] = memory_.take<real>();
            part.entries[std::size_t(kind)] = memory_.take<cplx>();
        }
    }
    if (formulation_.logarithm) log_ = memory_.take<real>();
    if (formulation_.source) source_equations_ = memory_.take<cplx>();
    return true;
}

/// Opens the stores and begins the right-hand sides with their Rankine part.
Status WaveStage::begin() {
    if (Status status = out_.potential.begin(); !status.done()) return status;
    if (formulation_.source) {
        if (Status status = out_.source->begin(); !status.done()) return status;
        if (Status status = out_.velocity->begin(); !status.done()) return status;
    }
    if (formulation_.radiation) {
        const int solutions = model_.plan.solutions();
        // A copy, so that what this wave adds doesn't get into the Rankine part.
        right_ = rankine_.radiation;
        right_i_.resize(panels_, solutions);
        weights_.resize(panels_, solutions);
        for (int s = 0; s < solutions; ++s)
            for (std::int64_t i = 0; i < panels_; ++i) {
                // Tile entries of the source integral lack scale and area. Putting both into the
                // weights lets add_radiation() use the entries as they come from the tile.
                weights_(i, s) = tile_.scale() * area_[i] * model_.normals(model_.plan.mode[s], i);
                if (formulation_.logarithm) right_(i, s) += k_ * rankine_.radiation_log(i, s);
            }
    }
    if (formulation_.scattering)
        for (std::int64_t c = 0; c < out_.values.diffraction.cols; ++c)
            std::ranges::fill(out_.values.diffraction.col(c), cplx());
    // Every wave reads the same records from the start.
    rankine_.rows.rewind();
    return {};
}

bool WaveStage::read_rankine() {
    // The codes take the shape of this batch before they are read. The records follow in a fixed
    // order: codes, then for each part its stored kinds, then the logarithmic part of the same
    // kinds.
    codes_.set(end_, end_ - first_);
    if (!rankine_.rows.read(codes_.words())) return false;
    for (Part& part : parts_) {
        for (Entry kind : stored_)
            if (!rankine_.rows.read(together(part.rankine[std::size_t(kind)].borders(first_, end_)))) return false;
        if (!formulation_.logarithm) continue;
        for (Entry kind : stored_) {
            // One buffer serves all kinds, as each record is added before the next is read. At the
            // limits k_ is 0 and nothing is added, but the record must still be read to reach the
            // next one.
            const MatrixView<real> more = together(log_.borders(first_, end_));
            if (!rankine_.rows.read(more)) return false;
            real* to = together(part.rankine[std::size_t(kind)].borders(first_, end_)).data;
            for (std::int64_t i = 0; i < more.rows * more.cols; ++i) to[i] += k_ * more.data[i];
        }
    }
    return true;
}

/// The entries of a part of class `type`: those of its two or four images with their signs.
void WaveStage::sum_images(const Tile& tile, int type) {
    const std::vector<int>& codes = model_.plan.images;
    // Whole rows of tile_width are summed; finish() uses only the first tile.sources places of
    // each.
    const int n = tile.borders * tile_width;
    const std::size_t kinds = entry_kinds(formulation_);
    for (std::size_t e = 0; e < kinds; ++e) {
        const auto factor = [&](std::size_t i) {
            const Mirror mirror(codes[i]);
            // Velocities come in the axes of the mirrored point, so a component that the mirror
            // reverses changes sign once more. If image_sign() is -1 as well, the factor is +1.
            return (e < velocity ? 1 : mirror[std::int64_t(e - velocity)]) * image_sign(type, codes[i]);
        };
        for (std::size_t i = 0; i + 1 < codes.size(); i += 2) {
            const TileEntries &a = *images_[i], &b = *images_[i + 1];
            // The first two images overwrite the sum of the part before, the next two add to it.
            put_sum(n, factor(i), a.row[e], factor(i + 1), b.row[e], i > 0, sum_.row[e]);
            put_sum(n, factor(i), a.column[e], factor(i + 1), b.column[e], i > 0, sum_.column[e]);
        }
    }
}

void WaveStage::fill(const Tile& tile) {
    images_.clear();
    if (!formulation_.tank)  // there the free surface is gone and with it the wave part: the sum stays 0
        for (std::size_t i = 0; i < model_.plan.images.size(); ++i) images_.push_back(&tile_.image(tile, i, codes_));
    for (std::size_t p = 0; p < parts_.size(); ++p) {
        // A single image is completed in its own buffer. With more, sum_ must be formed again for
        // each part, because finish() clears some of its entries.
        if (images_.size() == 1) {
            finish(tile, p, *images_[0]);
        } else {
            if (!images_.empty()) sum_images(tile, model_.plan.parts[p].type);
            finish(tile, p, sum_);
        }
    }
}

/// A tile of a part is complete but for its Rankine part.
void WaveStage::finish(const Tile& tile, std::size_t p, TileEntries& wave) {
    if (tile.source == tile.border) {
        // No pair may count twice, nor a panel with itself as row and column.
        for (int r = 0; r < tile.borders; ++r) {
            // In the diagonal tile the row keeps places up to r and the column those before r. For
            // r = 1 these are 0 and 1 in the row and 0 in the column. It has to happen before
            // add_radiation(), which multiplies the full rectangle.
            const std::int64_t at = r * tile_width;
            for (const std::size_t e : summed_) {
                for (real* values : {wave.row[e].re, wave.row[e].im})
                    std::fill(values + at + r + 1, values + at + tile.sources, real(0));
                for (real* values : {wave.column[e].re, wave.column[e].im})
                    std::fill(values + at + r, values + at + tile.sources, real(0));
            }
        }
    }
    if (formulation_.radiation) add_radiation(tile, model_.plan.parts[p], wave);

    Part& part = parts_[p];
    for (Entry kind : stored_) {
        const auto e = std::size_t(kind);
        const Borders<real> rankine = part.rankine[e].borders(first_, end_);
        const Borders<cplx> entries = part.entries[e].borders(first_, end_);
        for (int r = 0; r < tile.borders; ++r) {
            const std::int64_t at = r * tile_width, j = tile.source;
            const bool integral = kind == Entry::source;
            // Only source integrals still need scale and area. In a row the source changes along
            // the run, so the areas go in as an array; in a column the border is the source, and
            // one factor does. Scale 0.1 and area 4 give 0.4.
            const real factor = integral ? tile_.scale() : 1;
            finish_entries(tile.sources, &rankine.row(j, r), integral ? area_.data() + j : nullptr, factor,
                           wave.row[e] + at, &entries.row(j, r));
            finish_entries(tile.sources, &rankine.column(j, r), nullptr, integral ? factor * area_[first_ + r] : factor,
                           wave.column[e] + at, &entries.column(j, r));
        }
    }
    // Comes after the loop over the kinds, because it replaces potential entries, and vertical
    // velocities, that were written there.
    for (int r = 0; r < tile.borders; ++r)
        if (may_be_lid(first_ + r)) set_lid_entries(tile, part, wave, r);
}

/// Between panels in the free surface dG/dz = K G: the source integral, times -K and the source panel's factor, takes
/// the place of the dipole.
void WaveStage::set_lid_entries(const Tile& tile, Part& part, const TileEntries& wave, int r) {
    const std::int64_t i = first_ + r;
    const Borders<real> rankine = part.rankine[potential].borders(first_, end_);
    const Borders<cplx> entries = part.entries[potential].borders(first_, end_);
    // The Rankine value goes in as it was read, without the surface factor; only the wave integral
    // is multiplied by it, and by scale and area. At the limits k_ is 0, and so is the result.
    const auto value = [&](real near, real factor, real area, Plane integral, std::int64_t at) {
        const cplx far{integral.re[at], integral.im[at]};
        return -k_ * (near + factor * tile_.scale() * area * far);
    };
    for (std::int64_t j = tile.source; j < tile.source + tile.sources; ++j) {
        // Places beyond the diagonal belong to the row of a later border.
        if (j > i || !lid_pair(i, j)) continue;
        const std::int64_t at = r * tile_width + j - tile.source;
        entries.row(j, r) = value(rankine.row(j, r), surface(j), area_[j], wave.row[source], at);
        entries.column(j, r) = value(rankine.column(j, r), surface(i), area_[i], wave.column[source], at);
        // A panel's own term goes into the row alone. It must be there before the vertical
        // velocity is derived from the entry below.
        if (i == j) entries.row(j, r) -= four_pi * surface(i);
        if (!formulation_.source) continue;
        // The vertical velocity is the same without the direction of the source panel.
        const Borders<cplx> up = part.entries[velocity + 2].borders(first_, end_);
        // The factor is that of the source panel: j in the row, i in the column. With a factor of
        // -1 the velocity equals the entry, with +1 it is the negative.
        up.row(j, r) = -surface(j) * entries.row(j, r);
        up.column(j, r) = -surface(i) * entries.column(j, r);
    }
}

void WaveStage::add_radiation(const Tile& tile, const SymmetryPart& part, const TileEntries& wave) {
    // A part without modes has no solutions, and modes[0] wouldn't exist.
    if (part.modes.empty()) return;
    // The solutions of a part follow each other.
    const std::int64_t s = model_.plan.solution[part.modes[0]];
    const int modes = int(part.modes.size()), ld = int(panels_);
    const auto add = [&](real* row, real* column, Matrix<real>& right) {
        // Column by column, the tile has its sources as rows and its borders as columns, with
        // tile_width as the leading dimension. The row entries are therefore transposed: they take
        // weights at the sources to results at the borders. With a border at 300 and a source at
        // 10, this call adds to row 300 and the next one to row 10.
        cblas_sgemm(CblasColMajor, CblasTrans, CblasNoTrans, tile.borders, modes, tile.sources, 1, row, tile_width,
                    &weights_(tile.source, s), ld, 1, &right(tile.border, s), ld);
        cblas_sgemm(CblasColMajor, CblasNoTrans, CblasNoTrans, tile.sources, modes, tile.borders, 1, column, tile_width,
                    &weights_(tile.border, s), ld, 1, &right(tile.source, s), ld);
    };
    // The weights are real, so real and imaginary parts are two separate real products.
    add(wave.row[source].re, wave.column[source].re, right_);
    add(wave.row[source].im, wave.column[source].im, right_i_);
}

/// The finished source rows times the normal velocities of the diffraction problem, and its vector forcing.
void WaveStage::add_diffraction(std::size_t p) {
    // The columns are shared out evenly and stand part by part: of 8 columns with 4 parts, each
    // has 2, and the last part has columns 6 and 7.
    const std::int64_t columns = out_.values.diffraction.cols / std::int64_t(parts_.size());
    const std::int64_t first = std::int64_t(p) * columns, count = end_ - first_;
    const MatrixView<cplx> right = out_.values.diffraction.block(0, first, panels_, columns);
    const auto add = [&](std::size_t kind, MatrixView<const cplx> flow) {
        const Borders<cplx> entries = parts_[p].entries[kind].borders(first_, end_);
        // The rows take the flow at all panels up to end_ to the borders of the batch, and the
        // columns take the flow at those borders back to all panels up to end_. Results for early
        // panels therefore grow until the last batch.
        numerics::add_product(1, CblasTrans, entries.row, flow.block(0, 0, end_, columns),
                              right.block(first_, 0, count, columns));
        numerics::add_product(1, CblasNoTrans, entries.column, flow.block(first_, 0, count, columns),
                              right.block(0, 0, end_, columns));
    };
    add(source, out_.normal_velocity->view().block(0, first, panels_, columns));
    if (!formulation_.vector_forcing) return;
    for (std::int64_t c = 0; c < 3; ++c)  // every third column of the forcing belongs to a component
        add(slope + std::size_t(c), {&(*out_.vector_forcing)(0, 3 * first + c), panels_, columns, 3 * panels_});
}

/// The velocity along the normal of the field panel.
void WaveStage::form_source_equations(Part& part) {
    const Borders<cplx> equations = source_equations_.borders(first_, end_);
    const std::array<Borders<cplx>, 3> v{part.entries[velocity].borders(first_, end_),
                                         part.entries[velocity + 1].borders(first_, end_),
                                         part.entries[velocity + 2].borders(first_, end_)};
    for (std::int64_t i = first_; i < end_; ++i) {
        // Borders are counted within the batch, panels over the whole hull.
        const std::int64_t r = i - first_;
        const Vec3 n = panel(i).normal();
        for (std::int64_t j = 0; j <= i; ++j) {
            const Vec3 m = panel(j).normal();
            // The field panel is i in a row but j in a column, so each takes the other normal.
            // Only places up to the diagonal are set.
            equations.row(j, r) = n[0] * v[0].row(j, r) + n[1] * v[1].row(j, r) + n[2] * v[2].row(j, r);
            equations.column(j, r) = m[0] * v[0].column(j, r) + m[1] * v[1].column(j, r) + m[2] * v[2].column(j, r);
        }
    }
}

Status WaveStage::store(std::size_t p) {
    Part& part = parts_[p];
    const int number = int(p);
    if (Status status = out_.potential.WRTLHS(number, part.entries[potential].borders(first_, end_)); !status.done())
        return status;
    if (!formulation_.source) return {};
    // All parts share the buffer of these equations, so they must be written before the next part
    // forms its own.
    form_source_equations(part);
    if (Status status = out_.source->WRTLHS(number, source_equations_.borders(first_, end_)); !status.done())
        return status;
    return out_.velocity->VWRITE(
        number, {part.entries[velocity].borders(first_, end_), part.entries[velocity + 1].borders(first_, end_),
                 part.entries[velocity + 2].borders(first_, end_)});
}

Status WaveStage::run() {
    if (Status status = begin(); !status.done()) return status;
    for (first_ = 0; first_ < panels_; first_ = end_) {
        // The last batch may be smaller. end_ must be set before anything is read, since the
        // borders of all buffers follow from it.
        end_ = std::min(panels_, first_ + batch_size);
        if (!read_rankine()) return failure(" Error reading scratch file for Rankine LHS, UNIT=", rankine_.rows.unit());
        const int borders = int(end_ - first_);
        // Sources before the batch, in tiles of at most tile_width: with first_ at 192 there is
        // one of 128 and one of 64.
        for (std::int64_t j = 0; j < first_; j += tile_width)
            fill({first_, j, borders, int(std::min<std::int64_t>(tile_width, first_ - j))});
        // The batch against itself, which finish() recognises by equal first border and source.
        // Its sources must fit into one row of the tile, so batch_size may not exceed tile_width.
        fill({first_, first_, borders, borders});
        // Only now are the entries complete over all sources up to end_, as the diffraction
        // products and the stores need them.
        for (std::size_t p = 0; p < parts_.size(); ++p) {
            if (formulation_.scattering && formulation_.diffraction) add_diffraction(p);
            if (Status status = store(p); !status.done()) return status;
        }
    }
    // Must wait for the last batch, whose columns still add to the rows of the first panels. After
    // an earlier error the radiation values are left as they were.
    if (formulation_.radiation)
        for (std::int64_t s = 0; s < right_.cols(); ++s)
            for (std::int64_t i = 0; i < panels_; ++i) out_.values.radiation(i, s) = {right_(i, s), right_i_(i, s)};
    return {};
}

}  // namespace

// Everything the stage allocates lasts for this one call; the Rankine store and the outputs belong
// to the caller.
Status WAVEGR(const InfluenceModel& model, RankineStore& rankine, const Wave& wave, const GreenDepth& depth,
              const PeriodEquations& out) {
    WaveStage stage(model, rankine, wave, depth, out);
    return stage.allocate() ? stage.run() : failure(" RAM too small to allocate WAVEGR arrays ");
}

}  // namespace core
