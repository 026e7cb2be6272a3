/*
 * Adds up influences of many panels times their strengths as real matrix products, one run of
 * panels and one group of points at a time. fill has to come before sum: its first pass marks the
 * columns that have strengths, and its second stores these. sum evaluates a run at every image of
 * the points, combines the images with the signs of each class and multiplies by the strengths,
 * block by block. The results are added to what the target already holds.
 */
#include "core/influence/panel_sums.h"

#include <algorithm>

#include "core/hull/symmetry.h"
#include "numerics/block_product.h"

namespace core {

namespace {

constexpr std::int64_t group = 8;  ///< points that meet the strengths of a run while these are in the cache

/// A run of panels seen from a group of points (columns): all influences, on each image.
class ImageValues {
public:
    ImageValues(const std::vector<int>& images, int influences)
        : images_(images),
          planes_(std::size_t(influences)),
          values_(images.size(), Matrix<real>(influences * 2 * PanelSums::max_run, group)),
          sum_(values_[0].rows(), group) {}

    std::span<const Plane> planes(std::size_t image, std::int64_t point) {
        real* at = &values_[image](0, point);
        for (Plane& plane : planes_) {
            // Real parts come first and imaginary ones max_run rows further, as in strengths_. The
            // next call overwrites these planes, so they have to be filled before it.
            plane = {at, at + PanelSums::max_run};
            at += 2 * PanelSums::max_run;
        }
        return planes_;
    }

    /// The sum over all images with the signs of a class.
    const Matrix<real>& sum(int type) {
        if (images_.size() == 1) return values_[0];
        const auto half = std::int64_t(sum_.values().size() / 2);
        const auto plane = [half](Matrix<real>& m) { return Plane{m.data(), m.data() + half}; };
        // The halves of the storage serve as a plane just to hand put_sum everything at once; they
        // are not real and imaginary parts. Images go in pairs, so there must be one or an even
        // number. The first pair has to replace the sum of the class before.
        for (std::size_t i = 0; i < images_.size(); i += 2)
            put_sum(int(half), image_sign(type, images_[i]), plane(values_[i]), image_sign(type, images_[i + 1]),
                    plane(values_[i + 1]), i > 0, plane(sum_));
        return sum_;
    }

private:
    const std::vector<int>& images_;
    std::vector<Plane> planes_;
    std::vector<Matrix<real>> values_;
    Matrix<real> sum_;
};

}  // namespace

void SumColumns::take(const Matrix<cplx>& sums) const {
    for (const auto& [matrix, first] : all_)
        for (std::int64_t c = 0; c < matrix->cols(); ++c)
            for (std::int64_t i = 0; i < sums.rows(); ++i) (*matrix)(i, c) += sums(i, first + c);
}

PanelSums::PanelSums(int influences, std::int64_t panels, const std::vector<int>& images, std::int64_t columns)
    : influences_(influences),
      panels_(panels),
      runs_((panels + max_run - 1) / max_run),
      images_(images),
      type_(columns, influences),
      place_(columns, influences) {}

void PanelSums::fill(const std::function<void(std::int64_t panel)>& give) {
    // There is no room for strengths yet, so this call only leaves the classes in type_, which
    // decide the columns that get a place.
    give(0);
    for (int f = 0; f < influences_; ++f)
        for (std::int64_t c = 0; c < type_.rows(); ++c)
            if (type_(c, f) > 0) place_(c, f) = used_++;
    // add accumulates and so counts on zeros here, as do the rows without a panel: 600 panels make
    // 3 runs, and the last one has only 88.
    strengths_.resize(2 * max_run, runs_ * 2 * used_);
    for (std::int64_t panel = 0; panel < panels_; ++panel) give(panel);
}

void PanelSums::add(int influence, std::int64_t panel, std::int64_t column, int type, cplx strength) {
    type_(column, influence) = std::uint8_t(type);
    if (strengths_.values().empty()) return;
    const std::int64_t re = panel % max_run, im = re + max_run, at = place(panel / max_run, influence, column);
    // The complex product as a real one, with the influence as real part over imaginary part. For
    // influence 2 + 3i and strength 4 + 5i, the columns (4, -5) and (5, 4) give 8 - 15 = -7 and 10
    // + 12 = 22.
    strengths_(re, at) += strength.real(), strengths_(re, at + 1) += strength.imag();
    strengths_(im, at) -= strength.imag(), strengths_(im, at + 1) += strength.real();
}

/// In the order of their classes.
std::vector<PanelSums::Block> PanelSums::blocks() const {
    std::vector<Block> blocks;
    for (int f = 0; f < influences_; ++f)
        for (std::int64_t c = 0, end; c < type_.rows(); c = end) {
            const int type = type_(c, f);
            for (end = c + 1; end < type_.rows() && type_(end, f) == type;) ++end;
            // Neighbouring columns with strengths also have neighbouring places, so a block is one
            // piece of strengths_ in each run.
            if (type > 0) blocks.push_back({type, f, c, end});
        }
    std::ranges::stable_sort(blocks, {}, &Block::type);
    return blocks;
}

Status PanelSums::sum(std::span<const Vec3> points, const Evaluate& evaluate, MatrixView<cplx> to) const {
    const std::vector<Block> all_blocks = blocks();
    const auto count = std::int64_t(points.size());
    ImageValues values(images_, influences_);
    for (std::int64_t point = 0; point < count; point += group) {
        const std::int64_t n = std::min(group, count - point);
        Matrix<double> sums(2 * type_.rows(), group);
        for (std::int64_t run = 0; run < runs_; ++run) {
            const std::int64_t first = run * max_run;
            const int panels = int(std::min<std::int64_t>(max_run, panels_ - first));
            for (std::size_t i = 0; i < images_.size(); ++i)
                for (std::int64_t k = 0; k < n; ++k) {
                    const Vec3 seen = Mirror(images_[i])(points[point + k]);
                    const Status status = evaluate(seen, first, panels, values.planes(i, k));
                    if (!status.done()) return status;
                }
            const Matrix<real>* of_class = nullptr;
            for (int type = 0; const Block& block : all_blocks) {
                // The blocks are sorted by class, so the images are combined once for each class.
                // No block has type 0, so the first one sets of_class.
                if (block.type != type) of_class = &values.sum(type = block.type);
                const std::int64_t columns = 2 * (block.end - block.first);
                numerics::add_product(
                    strengths_.view().block(0, place(run, block.influence, block.first), 2 * max_run, columns),
                    of_class->view().block(2 * block.influence * max_run, 0, 2 * max_run, n),
                    sums.view().block(2 * block.first, 0, columns, n));
            }
        }
        for (std::int64_t k = 0; k < n; ++k)
            for (std::int64_t c = 0; c < to.cols; ++c)
                to(point + k, c) += cplx(real(sums(2 * c, k)), real(sums(2 * c + 1, k)));
    }
    return {};
}

}  // namespace core
