// The frequency-independent part of the influence matrices: 1/r and those of its images in the free surface and the sea
// bed that lie near the field point. Far terms are left to WAVEGR, which evaluates the whole Green function there.
//
// A batch of borders is filled source panel by source panel, for a group of field points at a time: the expansion in
// moments runs over the group, and only points beside the panel take the exact integral.
#include <cblas.h>

#include <numbers>

#include "core/hull/multipole.h"
#include "core/hull/panel_integrals.h"
#include "core/hull/symmetry.h"
#include "core/influence/influence_batch.h"
#include "core/influence/influence_loops.h"
#include "core/run_log.h"
#include "core/side_by_side.h"

namespace core {
namespace {

constexpr int group = batch_size;

/// Field points, by component.
struct Points {
    int n = 0;
    double x[group], y[group], z[group];
    real size2[group];  ///< of the panels that they belong to
};

/// Integrals over one source panel at the points of a group.
struct Integrals {
    double source[group], dipole[group], gradient[3][group];
    double rise[group];  ///< the vertical gradient, before any mirror turned it: minus that at the source panel

    /// Adds those of a mirrored point; `up` is -1 where the mirror is horizontal.
    void add(const Integrals& o, int n, bool with_gradient, double up) {
        for (int k = 0; k < n; ++k) source[k] += o.source[k], dipole[k] += o.dipole[k];
        if (!with_gradient) return;
        for (int k = 0; k < n; ++k) {
            gradient[0][k] += o.gradient[0][k];
            gradient[1][k] += o.gradient[1][k];
            gradient[2][k] += up * o.gradient[2][k];
            rise[k] += o.rise[k];
        }
    }
    void set(int k, double s, double d, const Vec3d& g, double up) {
        source[k] = s, dipole[k] = d;
        gradient[0][k] = g[0], gradient[1][k] = g[1], gradient[2][k] = up * g[2], rise[k] = g[2];
    }
};

/// How the integral at a point is found; a far one is 0.
enum Range : std::uint8_t { far, expanded, exact };

/// Sorts the points by range, `near` times the larger panel's size2 being the limit. False when all are far.
FOR_EACH_MACHINE bool sort_by_range(const Panel& panel, const Points& points, double near, std::uint8_t* range) {
    const double cx = panel.centre[0], cy = panel.centre[1], cz = panel.centre[2], size2 = panel.size2;
    const double expansion = far_field(panel);
    int any = 0;
    for (int k = 0; k < points.n; ++k) {
        // The same to the last bit when field and source change places, so that both entries of a pair agree.
        const double x = points.x[k] - cx, y = points.y[k] - cy, z = points.z[k] - cz;
        const double r2 = x * x + y * y + z * z, larger = points.size2[k] > size2 ? points.size2[k] : size2;
        const int is_near = r2 < near * larger, is_close = r2 <= expansion;
        range[k] = std::uint8_t(is_near + (is_near & is_close));
        any |= is_near;
    }
    return any != 0;
}

/// The expansion at the points where it holds, zero elsewhere.
FOR_EACH_MACHINE void expand(const Panel& panel, const Points& points, const std::uint8_t* range, bool with_gradient,
                             Integrals& out) {
    const double cx = panel.centre[0], cy = panel.centre[1], cz = panel.centre[2];
    double a[9], moment[13];
    for (int i = 0; i < 9; ++i) a[i] = panel.axes[i];
    for (std::size_t i = 0; i < 13; ++i) moment[i] = panel.moment[i];
    const auto at = [&](int k) {
        const double x = points.x[k] - cx, y = points.y[k] - cy, z = points.z[k] - cz;
        return multipole(moment, a[0] * x + a[3] * y + a[6] * z, a[1] * x + a[4] * y + a[7] * z,
                         a[2] * x + a[5] * y + a[8] * z);
    };
    for (int k = 0; k < points.n; ++k) {
        const Multipole m = at(k);
        out.source[k] = range[k] == expanded ? m.source : 0;
        out.dipole[k] = range[k] == expanded ? -m.gz : 0;
    }
    if (!with_gradient) return;
    for (int k = 0; k < points.n; ++k) {
        const Multipole m = at(k);
        out.gradient[0][k] = range[k] == expanded ? a[0] * m.gx + a[1] * m.gy + a[2] * m.gz : 0;
        out.gradient[1][k] = range[k] == expanded ? a[3] * m.gx + a[4] * m.gy + a[5] * m.gz : 0;
        out.gradient[2][k] = out.rise[k] = range[k] == expanded ? a[6] * m.gx + a[7] * m.gy + a[8] * m.gz : 0;
    }
}

/// All integrals of 1/r at the points; false when none is near.
bool integrate(const Panel& panel, const Points& points, double near, bool with_gradient, std::uint8_t* range,
               Integrals& out) {
    if (!sort_by_range(panel, points, near, range)) return false;
    expand(panel, points, range, with_gradient, out);
    for (int k = 0; k < points.n; ++k) {
        if (range[k] != exact) continue;
        const PanelIntegrals g = GRNSCL(panel, {{points.x[k], points.y[k], points.z[k]}});
        out.set(k, g.source, g.dipole, g.source_gradient, 1);
    }
    return true;
}

/// -2 times the integrals of the logarithm, at the points that are near. False where the panel reaches over a point.
bool integrate_log(const Panel& panel, const Points& points, const std::uint8_t* range, Integrals& out) {
    bool valid = true;
    for (int k = 0; k < points.n; ++k) {
        out.set(k, 0, 0, {}, 1);
        if (range[k] == far) continue;
        const PanelIntegrals g = GRNSCL(panel, {{points.x[k], points.y[k], points.z[k]}}, {.log = true});
        out.set(k, -2 * g.log, -2 * g.log_dipole, -2 * g.log_gradient, -1);
        valid = valid && g.valid;
    }
    return valid;
}

/// Field points first_point, first_point + 1, ... for one source panel. They are borders of the batch and their entries
/// lie in its rows, or the source panel is one and they lie in its column.
struct Group {
    std::int64_t source = 0, first_point = 0;
    int n = 0;
    bool in_rows = true;
};

class RankineStage {
public:
    RankineStage(const InfluenceModel& model, RankineStore& store);
    [[nodiscard]] bool allocate();
    Status run();

private:
    /// Borders of one kind of entry in every part, with and without what K times is added.
    struct Entries {
        Entry kind;
        bool stored;
        std::vector<std::array<BorderBuffer<real>, 2>> part;
    };

    bool fill();
    bool add(const Group& group);
    void add_image(const Group& group, const Points& points, int image, std::size_t level, const Integrals& sum);
    void add_diagonal();
    void add_radiation(Entries& source);
    bool write();
    int rounds() const;
    std::int64_t first_batch(int round) const;
    std::int64_t place(std::int64_t batch) const;
    Status work(int round, records::File& result);
    Status take(records::File& result);

    const Panel& panel(std::int64_t i) const { return model_.panels[i]; }
    real surface(std::int64_t i) const { return model_.surface_flags.empty() ? 0 : real(model_.surface_flags[i]); }

    const InfluenceModel& model_;
    RankineStore& store_;
    const std::int64_t panels_;
    const PanelColumns columns_;
    Array<real> size2_;
    const std::size_t levels_;
    BatchMemory memory_;
    std::vector<Entries> entries_;
    std::array<Matrix<real>, 2> radiation_;  ///< what a round adds to the right-hand sides, and what K times is added
    PairCodes codes_;
    std::int64_t first_ = 0, end_ = 0;  ///< borders of the batch
};

RankineStage::RankineStage(const InfluenceModel& model, RankineStore& store)
    : model_(model),
      store_(store),
      panels_(std::int64_t(model.panels.size())),
      columns_(model.panels),
      size2_(panels_),
      levels_(model.formulation.logarithm ? 2 : 1),
      codes_(panels_, model.plan.images.size()) {
    for (std::int64_t i = 0; i < panels_; ++i) size2_[i] = panel(i).size2;
    const std::vector<Entry> stored = stored_entries(model.formulation);
    for (Entry kind : stored) entries_.push_back({kind, true, {}});
    if (model.formulation.radiation && !model.formulation.scattering) entries_.push_back({Entry::source, false, {}});
}

bool RankineStage::allocate() {
    const std::size_t parts = model_.plan.parts.size();
    if (!memory_.allocate(panels_, entries_.size() * parts * levels_, 0)) return false;
    for (Entries& e : entries_) {
        e.part.resize(parts);
        for (auto& level : e.part)
            for (std::size_t l = 0; l < levels_; ++l) level[l] = memory_.take<real>();
    }
    return true;
}

/// Adds what one image of the group's points gives to every part.
void RankineStage::add_image(const Group& g, const Points& points, int image, std::size_t level, const Integrals& sum) {
    const Panel& source = panel(g.source);
    const real factor = surface(g.source);
    const Mirror mirror(image);
    bool lid[group];
    for (int k = 0; k < g.n; ++k)
        lid[k] = !model_.formulation.tank && both_in_surface(columns_.z[g.first_point + k], source.centre[2],
                                                             std::max(points.size2[k], source.size2));

    for (Entries& e : entries_) {
        real value[group];
        for (int k = 0; k < g.n; ++k) {
            double v = sum.source[k];
            if (e.kind == Entry::potential) v = lid[k] ? factor * v : sum.dipole[k];
            if (e.kind >= Entry::slope_x) {
                const auto c = std::size_t(e.kind) - std::size_t(Entry::slope_x);
                v = c == 2 ? -sum.rise[k] : -sum.gradient[c][k];
            } else if (e.kind >= Entry::velocity_x) {
                const auto c = std::size_t(e.kind) - std::size_t(Entry::velocity_x);
                v = lid[k] && c == 2 ? 0 : mirror[c] * sum.gradient[c][k];
            }
            value[k] = real(v);
        }
        for (std::size_t p = 0; p < e.part.size(); ++p) {
            const real sign = image_sign(model_.plan.parts[p].type, image);
            const Borders<real> b = e.part[p][level].borders(first_, end_);
            real* to =
                g.in_rows ? &b.row(g.source, g.first_point - first_) : &b.column(g.first_point, g.source - first_);
            const std::int64_t stride = g.in_rows ? b.row.ld : 1;
            for (int k = 0; k < g.n; ++k) to[k * stride] += sign * value[k];
        }
    }
}

/// Integrates over the group's source panel at all images of its points.
bool RankineStage::add(const Group& g) {
    const bool log = model_.formulation.logarithm, tank = model_.formulation.tank;
    const bool gradient = model_.formulation.source || model_.formulation.vector_forcing;
    const double near = tank ? std::numeric_limits<double>::infinity() : near_field;
    const Panel& source = panel(g.source);
    const std::int64_t at = g.first_point;
    for (std::size_t i = 0; i < model_.plan.images.size(); ++i) {
        const int image = model_.plan.images[i];
        Points points;
        points.n = g.n;
        const auto place = [&](double up, double shift) {
            for (int k = 0; k < g.n; ++k) points.z[k] = up * double(columns_.z[at + k]) + shift;
        };
        const auto [sx, sy] = Mirror(image);
        for (int k = 0; k < g.n; ++k) {
            points.x[k] = sx * columns_.x[at + k];
            points.y[k] = sy * columns_.y[at + k];
            points.size2[k] = size2_[at + k];
        }
        place(1, 0);

        Integrals sum, mirrored;
        std::uint8_t range[group], code[group] = {};
        if (!integrate(source, points, near, gradient, range, sum)) continue;
        if (!tank) {
            for (int k = 0; k < g.n; ++k) code[k] = range[k] != far ? green::no_direct : green::complete;
            place(-1, 0);
            if (integrate(source, points, near, gradient, range, mirrored)) {
                sum.add(mirrored, g.n, gradient, -1);
                for (int k = 0; k < g.n; ++k)
                    if (range[k] != far) code[k] = log ? green::no_logarithm : green::wave_part;
                if (log) {
                    if (!integrate_log(source, points, range, mirrored)) return false;
                    add_image(g, points, image, 1, mirrored);
                }
            }
            if (model_.depth > 0) {
                place(-1, -2 * double(model_.depth));
                if (integrate(source, points, near, gradient, range, mirrored)) {
                    sum.add(mirrored, g.n, gradient, -1);
                    for (int k = 0; k < g.n; ++k)
                        if (range[k] != far) code[k] |= green::no_bottom_image;
                }
            }
        }
        add_image(g, points, image, 0, sum);
        if (g.in_rows)
            for (int k = 0; k < g.n; ++k) codes_.of(i, g.first_point + k - first_)[g.source] = code[k];
    }
    return true;
}

/// The flow through a panel's own side: half the density, 2 pi in these units.
void RankineStage::add_diagonal() {
    constexpr real half = real(2 * std::numbers::pi);
    for (std::int64_t i = first_; i < end_; ++i) {
        const Panel& p = panel(i);
        if (!model_.formulation.tank && both_in_surface(p.centre[2], p.centre[2], p.size2)) continue;
        for (Entries& e : entries_) {
            real value = 0;
            if (e.kind == Entry::potential) value = half;
            if (e.kind >= Entry::velocity_x && e.kind <= Entry::velocity_z)
                value = half * p.normal()[int(e.kind) - int(Entry::velocity_x)];
            for (auto& level : e.part) level[0].borders(first_, end_).row(i, i - first_) += value;
        }
    }
}

/// Right-hand sides of radiation: the source entries times the generalised normals.
void RankineStage::add_radiation(Entries& source) {
    const std::int64_t count = end_ - first_;
    for (std::size_t p = 0; p < source.part.size(); ++p) {
        for (std::size_t l = 0; l < levels_; ++l) {
            const Borders<real> b = source.part[p][l].borders(first_, end_);
            for (int mode : model_.plan.parts[p].modes) {
                real* solution = radiation_[l].col(model_.plan.solution[mode]).data();
                const real* normal = model_.normals.data() + mode;
                const int step = int(model_.normals.rows());
                cblas_sgemv(CblasColMajor, CblasTrans, int(end_), int(count), 1, b.row.data, int(b.row.ld), normal,
                            step, 1, solution + first_, 1);
                cblas_sgemv(CblasColMajor, CblasNoTrans, int(end_), int(count), 1, b.column.data, int(b.column.ld),
                            normal + first_ * step, step, 1, solution, 1);
            }
        }
    }
}

bool RankineStage::write() {
    if (!store_.rows.write(codes_.words())) return false;
    for (std::size_t p = 0; p < model_.plan.parts.size(); ++p)
        for (std::size_t l = 0; l < levels_; ++l)
            for (Entries& e : entries_)
                if (e.stored && !store_.rows.write(together(e.part[p][l].borders(first_, end_)))) return false;
    return true;
}

/// Integrates all pairs of the batch.
bool RankineStage::fill() {
    for (Entries& e : entries_)
        for (auto& part : e.part)
            for (std::size_t l = 0; l < levels_; ++l) part[l].clear(first_, end_);
    codes_.set(end_, end_ - first_);
    for (std::int64_t source = 0; source < end_; ++source) {
        const std::int64_t from = std::max(source, first_);
        if (!add({source, from, int(end_ - from), true})) return false;
    }
    for (std::int64_t source = first_; source < end_; ++source)
        for (std::int64_t from = 0; from < source; from += group)
            if (!add({source, from, int(std::min<std::int64_t>(group, source - from)), false})) return false;
    add_diagonal();
    return true;
}

/// A round takes some 20 to 200 ms, beside which it costs little to start a process. Pairs take longer with integrals
/// of the logarithm.
int RankineStage::rounds() const {
    const double pairs = 0.5 * double(panels_) * double(panels_) * double(model_.plan.images.size());
    const double share = model_.formulation.logarithm ? 5e5 : 2e6;
    return int(std::clamp(pairs / share, 1.0, 64.0));
}

/// Shares the batches out evenly: the pairs up to a batch grow with the square of its number.
std::int64_t RankineStage::first_batch(int round) const {
    const std::int64_t batches = (panels_ + batch_size - 1) / batch_size;
    return std::int64_t(std::sqrt(double(round) / rounds()) * double(batches));
}

/// Where a batch begins in the file. The borders of the first one have 32 entries, of the second 64, and so on.
std::int64_t RankineStage::place(std::int64_t batch) const {
    const auto stored = std::ranges::count(entries_, true, &Entries::stored);
    const auto matrices = 2 * stored * std::int64_t(model_.plan.parts.size() * levels_);
    const auto codes = std::int64_t(model_.plan.images.size());  // four to a word
    return batch * (batch + 1) / 2 * batch_size * (batch_size * matrices + batch_size / 4 * codes);
}

constexpr Status unwritten{-2};

Status RankineStage::work(int round, records::File& result) {
    for (std::size_t l = 0; l < levels_; ++l) radiation_[l].resize(panels_, model_.plan.solutions());
    store_.rows.seek(place(first_batch(round)));
    for (std::int64_t batch = first_batch(round); batch < first_batch(round + 1); ++batch) {
        first_ = batch * batch_size;
        end_ = std::min(panels_, first_ + batch_size);
        if (!fill()) return failure(" Error in evaluating Rankine matrix");
        if (model_.formulation.radiation)
            for (Entries& e : entries_)
                if (e.kind == Entry::source) add_radiation(e);
        if (!write()) return unwritten;
    }
    for (std::size_t l = 0; l < levels_; ++l) result.write(radiation_[l].values());
    return {};
}

Status RankineStage::take(records::File& result) {
    for (std::size_t l = 0; l < levels_; ++l) {
        Matrix<real>& sum = l == 0 ? store_.radiation : store_.radiation_log;
        Matrix<real> more(sum.rows(), sum.cols());
        if (!result.read(more.values())) return failure(" Error reading scratch file of results");
        std::ranges::transform(sum.values(), more.values(), sum.values().begin(), std::plus());
    }
    return {};
}

Status RankineStage::run() {
    if (!store_.rows.open()) return failure(" Error opening scratch file in RANKIN ");
    const Status status = side_by_side({.rounds = rounds(),
                                        .needs = {.memory = memory_.bytes()},
                                        .work = [&](int round, records::File& result) { return work(round, result); },
                                        .take = [&](int, records::File& result) { return take(result); }});
    if (status != unwritten) return status;
    store_.rows.SCRCLS();  // on a full disk the message needs its room
    return failure(" Error writing scratch file in RANKIN ");
}

}  // namespace

Status RANKIN(const InfluenceModel& model, RankineStore& store) {
    const auto panels = std::int64_t(model.panels.size());
    if (!model.formulation.logarithm && !model.formulation.tank) {
        const auto in_surface = [&model](const Panel& p) { return both_in_surface(p.centre[2], p.centre[2], p.size2); };
        const auto found = std::ranges::find_if(model.panels, in_surface);
        if (found != model.panels.end()) {
            ERRMSG(" ILOG=0 and panel NP in free surface, NP=", int(found - model.panels.begin()) + 1);
            return failure(" Error in evaluating Rankine matrix");
        }
    }
    const int solutions = model.plan.solutions();
    store.radiation.resize(panels, solutions);
    store.radiation_log.resize(panels, model.formulation.logarithm ? solutions : 0);
    RankineStage stage(model, store);
    return stage.allocate() ? stage.run() : failure(" RAM too small.  Allocation error in RANKIN ");
}

}  // namespace core
