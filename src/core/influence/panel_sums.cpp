#include "core/influence/panel_sums.h"

#include <algorithm>

#include "core/hull/symmetry.h"
#include "numerics/block_product.h"

namespace core {

void SumColumns::take(const Matrix<cplx>& sums) const {
    for (const auto& [matrix, first] : all_)
        for (std::int64_t c = 0; c < matrix->cols(); ++c)
            for (std::int64_t i = 0; i < sums.rows(); ++i) (*matrix)(i, c) += sums(i, first + c);
}

PanelSums::PanelSums(int influences, std::int64_t panels, const std::vector<int>& images, std::int64_t columns)
    : panels_(panels),
      runs_((panels + max_run - 1) / max_run),
      images_(images),
      used_(std::size_t(influences), Columns{columns, 0}),
      type_(std::size_t(columns), 1),
      strengths_(runs_ * influences * 2 * max_run, 2 * columns) {}

void PanelSums::add(int influence, std::int64_t panel, std::int64_t column, int type, cplx strength) {
    Columns& used = used_[std::size_t(influence)];
    used = {std::min(used.first, column), std::max(used.end, column + 1)};
    type_[std::size_t(column)] = type;
    const std::int64_t re = row(panel / max_run, influence) + panel % max_run, im = re + max_run;
    strengths_(re, 2 * column) += strength.real(), strengths_(re, 2 * column + 1) += strength.imag();
    strengths_(im, 2 * column) -= strength.imag(), strengths_(im, 2 * column + 1) += strength.real();
}

Status PanelSums::sum(std::span<const Vec3> points, const Evaluate& evaluate, MatrixView<cplx> to) const {
    constexpr std::int64_t block = 8;  // points that meet the strengths of a run while these are in the cache
    const auto influences = std::int64_t(used_.size()), count = std::int64_t(points.size());
    Matrix<real> values(influences * 2 * max_run, block);
    std::vector<Plane> planes(used_.size());
    for (std::int64_t point = 0; point < count; point += block) {
        const std::int64_t n = std::min(block, count - point);
        Matrix<double> sums(strengths_.cols(), block);
        for (const int image : images_) {
            Matrix<double> own(strengths_.cols(), block);
            for (std::int64_t run = 0; run < runs_; ++run) {
                const std::int64_t first = run * max_run;
                for (std::int64_t k = 0; k < n; ++k) {
                    for (std::int64_t f = 0; f < influences; ++f)
                        planes[std::size_t(f)] = {&values(2 * f * max_run, k), &values((2 * f + 1) * max_run, k)};
                    const Vec3 seen = Mirror(image)(points[std::size_t(point + k)]);
                    const Status status =
                        evaluate(seen, first, int(std::min<std::int64_t>(max_run, panels_ - first)), planes);
                    if (!status.done()) return status;
                }
                for (std::int64_t f = 0; f < influences; ++f) {
                    const auto [from, end] = used_[std::size_t(f)];
                    if (from >= end) continue;
                    numerics::add_product(
                        strengths_.view().block(row(run, int(f)), 2 * from, 2 * max_run, 2 * (end - from)),
                        values.view().block(2 * f * max_run, 0, 2 * max_run, n),
                        own.view().block(2 * from, 0, 2 * (end - from), n));
                }
            }
            for (std::int64_t k = 0; k < n; ++k)
                for (std::int64_t c = 0; c < sums.rows(); ++c)
                    sums(c, k) += image_sign(type_[std::size_t(c / 2)], image) * own(c, k);
        }
        for (std::int64_t k = 0; k < n; ++k)
            for (std::int64_t c = 0; c < to.cols; ++c)
                to(point + k, c) += cplx(real(sums(2 * c, k)), real(sums(2 * c + 1, k)));
    }
    return {};
}

}  // namespace core
