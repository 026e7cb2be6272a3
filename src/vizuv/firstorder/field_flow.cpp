// The flow at field points: the incident wave, and what the panels add to it. By Green's theorem
//
//     phi(P) = f phi_I - 1/(4 pi) sum over the panels of (phi dG/dn - dphi/dn G),
//
// or, with the source strengths s, f phi_I + sum of s G. Either way the panels are sources and dipoles whose strengths
// are the sum over all solutions, so a pair of points costs one Green function and, for each heading, one product.
#include <algorithm>

#include "core/incident_wave.h"
#include "core/influence/influence_field.h"
#include "numerics/block_product.h"
#include "numerics/dense.h"
#include "vizuv/firstorder/flow.h"

namespace vizuv {

namespace {

/// Points that share the strengths of a block of panels while these are in the cache.
constexpr int point_block = 8;

/// What an option names as the way to the flow.
enum Formula { none = 0, potentials = 1, sources = 2 };

/// Strengths of all panels, image after image (rows), in real columns, and the share that each column (row) has in the
/// flow of each heading.
struct Strengths {
    Matrix<real> columns;
    Matrix<cplx> share;
};

/// Real and imaginary parts in columns of their own.
Matrix<cplx> share_of_parts(std::int64_t headings, real factor) {
    Matrix<cplx> share(2 * headings, headings);
    for (std::int64_t h = 0; h < headings; ++h) share(h, h) = factor, share(headings + h, h) = {0, factor};
    return share;
}

/// The sum of all solutions as strengths.
Strengths superposed(const Response& response, Matrix<cplx> core::Solutions::*values, real factor) {
    const std::vector<int>& images = response.model.plan.images;
    const auto panels = std::int64_t(response.model.panels.size()), headings = response.motions.cols();
    Strengths strengths{Matrix<real>(panels * std::int64_t(images.size()), 2 * headings),
                        share_of_parts(headings, factor)};
    std::int64_t row = 0;
    for (const int& code : images) {
        const Matrix<cplx> sum = superpose(response, values, {&code, 1});
        for (std::int64_t h = 0; h < headings; ++h) {
            real *re = &strengths.columns(row, h), *im = &strengths.columns(row, headings + h);
            for (const cplx x : sum.col(h)) *re++ = x.real(), *im++ = x.imag();
        }
        row += panels;
    }
    return strengths;
}

/// Normal velocities of the moving body. Each mode has a column, since they are real, or each heading two if that is
/// less.
Strengths normal_velocities(const Response& response, real factor) {
    const core::PotentialRun& model = response.model;
    const core::SymmetryPlan& plan = model.plan;
    if (!model.radiation()) return {};
    const std::int64_t panels = std::int64_t(model.panels.size()), headings = response.motions.cols();
    Strengths modes{Matrix<real>(panels * std::int64_t(plan.images.size()), plan.solutions()), response.motions};
    for (cplx& x : modes.share.values()) x *= factor * response.wave.K;
    for (const core::SymmetryPart& part : plan.parts)
        for (int mode : part.modes)
            for (std::size_t q = 0; q < plan.images.size(); ++q) {
                real* column = &modes.columns(std::int64_t(q) * panels, plan.solution[mode]);
                const real sign = core::image_sign(part.type, plan.images[q]);
                for (std::int64_t i = 0; i < panels; ++i) column[i] = sign * model.normals(mode, i);
            }
    if (plan.solutions() <= 2 * headings) return modes;

    Matrix<real> parts(plan.solutions(), 2 * headings);
    for (std::int64_t h = 0; h < headings; ++h)
        for (std::int64_t s = 0; s < parts.rows(); ++s)
            parts(s, h) = modes.share(s, h).real(), parts(s, headings + h) = modes.share(s, h).imag();
    Strengths total{Matrix<real>(modes.columns.rows(), 2 * headings), share_of_parts(headings, 1)};
    numerics::MXMULT(modes.columns, parts, total.columns);
    return total;
}

/// Sources or dipoles, and the components of the flow that they serve: 0 pressure, 1 to 3 velocity.
struct Layer {
    bool dipoles;
    int first, end;
    Strengths strengths;
};

std::vector<Layer> make_layers(const Response& response, const Options& options) {
    constexpr real share = 1 / core::four_pi;
    std::vector<Layer> layers;
    for (const Formula formula : {potentials, sources}) {
        const int first = options[Option::field_pressure] == formula ? 0 : 1,
                  end = options[Option::field_velocity] == formula ? 4 : 1;
        if (first == end) continue;
        if (formula == sources) {
            layers.push_back({false, first, end, superposed(response, &core::Solutions::source, 1)});
            continue;
        }
        layers.push_back({false, first, end, normal_velocities(response, share)});
        layers.push_back({true, first, end, superposed(response, &core::Solutions::potential, -share)});
    }
    return layers;
}

/// Sums the influence of all panels on a block of points.
class PanelSum {
public:
    PanelSum(const Response& response, const core::GreenDepth& depth, const Options& options)
        : model_(response.model),
          layers_(make_layers(response, options)),
          influence_(model_.panels, response.wave, depth,
                     {.log = model_.ilog == 1 && options[Option::field_velocity] == sources,
                      .dipole_gradient = options[Option::field_velocity] == potentials}),
          sources_(core::FieldInfluence::max_run, 8 * point_block),
          dipoles_(core::FieldInfluence::max_run, 8 * point_block) {}

    Status add(std::span<const Vec3> points, std::int64_t first_point, FieldFlow& flow) {
        const int count = int(points.size());
        std::vector<numerics::BlockProduct> products;
        for (const Layer& layer : layers_)
            products.emplace_back(layer.strengths.columns, layer.dipoles ? dipoles_ : sources_, 2 * layer.first * count,
                                  2 * (layer.end - layer.first) * count);

        const auto panels = std::int64_t(model_.panels.size());
        for (std::size_t q = 0; q < model_.plan.images.size(); ++q)
            for (std::int64_t first = 0; first < panels; first += core::FieldInfluence::max_run) {
                const int run = int(std::min<std::int64_t>(panels - first, core::FieldInfluence::max_run));
                for (int p = 0; p < count; ++p) {
                    const Status status =
                        influence_.FPRNKI(points[p], model_.plan.images[q], first, run, entries(p, count));
                    if (!status.done()) return status;
                }
                for (numerics::BlockProduct& product : products) product.add(std::int64_t(q) * panels + first, run);
            }
        for (std::size_t k = 0; k < layers_.size(); ++k) distribute(layers_[k], products[k], count, first_point, flow);
        return {};
    }

private:
    /// Columns are ordered by component, real and imaginary part, point.
    core::FieldEntries entries(int point, int count) {
        core::FieldEntries entries;
        for (const Layer& layer : layers_)
            for (int c = layer.first; c < layer.end; ++c) {
                Matrix<real>& to = layer.dipoles ? dipoles_ : sources_;
                (layer.dipoles ? entries.dipole : entries.source)[c] = {&to(0, 2 * c * count + point),
                                                                        &to(0, (2 * c + 1) * count + point)};
            }
        return entries;
    }

    static void distribute(const Layer& layer, const numerics::BlockProduct& product, int count,
                           std::int64_t first_point, FieldFlow& flow) {
        const Matrix<cplx>& share = layer.strengths.share;
        for (int c = layer.first; c < layer.end; ++c)
            for (int p = 0; p < count; ++p) {
                const int column = 2 * (c - layer.first) * count + p;
                for (std::int64_t h = 0; h < share.cols(); ++h) {
                    cplxd sum = 0;
                    for (std::int64_t s = 0; s < share.rows(); ++s)
                        sum += cplxd(product(s, column), product(s, column + count)) * cplxd(share(s, h));
                    (c == 0 ? flow.pressure(first_point + p, h) : flow.velocity(first_point + p, 3 * h + c - 1)) +=
                        cplx(sum);
                }
            }
    }

    const core::PotentialRun& model_;
    std::vector<Layer> layers_;
    core::FieldInfluence influence_;
    Matrix<real> sources_, dipoles_;  ///< influence of a run of panels
};

/// The incident wave: of its components those that the solved parts answer.
void set_incident(const Response& response, std::span<const Vec3> points, FieldFlow& flow) {
    if (!response.model.diffraction()) return;
    const real walls = real(wall_factor(response.model));
    for (std::size_t h = 0; h < response.headings.size(); ++h)
        for (std::size_t p = 0; p < points.size(); ++p) {
            const core::IncidentWave wave = core::INCWAV(response.wave, response.headings[h], points[p]);
            const auto row = std::int64_t(p), column = std::int64_t(h);
            for (const core::SymmetryPart& part : response.model.plan.parts)
                for (int component : part.components) {
                    const auto k = std::size_t(component - 1);
                    if (flow.pressure.rows() > 0) flow.pressure(row, column) += walls * wave.phi[k];
                    for (int c = 0; c < 3 && flow.velocity.rows() > 0; ++c)
                        flow.velocity(row, 3 * column + c) += walls * wave.gradient[k][c];
                }
        }
}

}  // namespace

Status FLDPNT(const Response& response, const core::GreenDepth& depth, std::span<const Vec3> points,
              const Options& options, FieldFlow& flow) {
    const std::int64_t headings = response.motions.cols();
    std::vector<Vec3> scaled(points.begin(), points.end());
    for (Vec3& p : scaled) p *= 1 / response.model.bodies[0].length;
    flow = {};
    if (options[Option::field_pressure] > 0) flow.pressure.resize(std::int64_t(points.size()), headings);
    if (options[Option::field_velocity] > 0) flow.velocity.resize(std::int64_t(points.size()), 3 * headings);
    set_incident(response, scaled, flow);

    PanelSum panels(response, depth, options);
    for (std::size_t first = 0; first < scaled.size(); first += point_block) {
        const std::size_t count = std::min<std::size_t>(scaled.size() - first, point_block);
        const Status status = panels.add(std::span(scaled).subspan(first, count), std::int64_t(first), flow);
        if (!status.done()) return status;
    }
    return {};
}

}  // namespace vizuv
