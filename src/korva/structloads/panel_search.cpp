/*
 * Finds the panel for a point by trying panels in order of distance, so that only a few of a large
 * model are looked at. The constructor halves the panels into a tree of boxes around their
 * centres. start() sets the point, and next() opens boxes from a heap until the nearest panels are
 * known. PANMAT takes the first of these that holds the point and faces the right way. One search
 * serves one point at a time, as its heap belongs to the object.
 */
#include "korva/structloads/panel_search.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numbers>
#include <numeric>

namespace korva {

namespace {

constexpr int leaf = 8;  ///< panels in a box that isn't split
constexpr int most_tried = 25;

real square(const Vec3& v) { return dot(v, v); }

std::vector<int> first_numbers(std::size_t count) {
    std::vector<int> numbers(count);
    std::iota(numbers.begin(), numbers.end(), 0);
    return numbers;
}

}  // namespace

PanelSearch::PanelSearch(std::span<const LoadPanel> panels) : PanelSearch(panels, first_numbers(panels.size())) {}

// Centres are kept for all panels even if only some are searched, so that a number in order_
// serves for both lists. An empty choice makes no boxes, and next() then gives -1 at once.
PanelSearch::PanelSearch(std::span<const LoadPanel> panels, std::vector<int> some) : order_(std::move(some)) {
    if (order_.empty()) return;
    for (const LoadPanel& p : panels) centres_.push_back(p.centre);
    boxes_.push_back({.low = {}, .high = {}, .first = 0, .count = int(order_.size())});
    // split() appends boxes while this loop runs, so the size has to be read anew on each turn.
    for (int box = 0; box < int(boxes_.size()); ++box) split(box);
}

void PanelSearch::split(int index) {
    // Works on a copy, because the push_back below may move the boxes in memory. The result is put
    // back at the end.
    Box box = boxes_[index];
    box.low = box.high = centres_[order_[box.first]];
    const auto begin = order_.begin() + box.first, end = begin + box.count;
    for (auto i = begin; i != end; ++i)
        for (int c = 0; c < 3; ++c) {
            box.low[c] = std::min(box.low[c], centres_[*i][c]);
            box.high[c] = std::max(box.high[c], centres_[*i][c]);
        }
    if (box.count > leaf) {
        const Vec3 size = box.high - box.low;
        const int longest = int(std::max_element(size.a.begin(), size.a.end()) - size.a.begin());
        const int half = box.count / 2;
        // Reorders only the box's own stretch of order_, so the ranges of the boxes above stay
        // valid. 9 panels become 4 and 5, hence no box is empty.
        std::nth_element(begin, begin + half, end,
                         [&](int a, int b) { return centres_[a][longest] < centres_[b][longest]; });
        box.children = int(boxes_.size());
        boxes_.push_back({.low = {}, .high = {}, .first = box.first, .count = half});
        boxes_.push_back({.low = {}, .high = {}, .first = box.first + half, .count = box.count - half});
    }
    boxes_[index] = box;
}

void PanelSearch::push(const Candidate& candidate) {
    heap_.push_back(candidate);
    std::push_heap(heap_.begin(), heap_.end());
}

PanelSearch::Candidate PanelSearch::pop() {
    std::pop_heap(heap_.begin(), heap_.end());
    const Candidate top = heap_.back();
    heap_.pop_back();
    return top;
}

void PanelSearch::start(const Vec3& point) {
    point_ = point;
    heap_.clear();
    equal_.clear();
    if (!boxes_.empty()) push({.distance = 0, .box = 0, .panel = -1});
}

// A box is pushed with the distance of its nearest point, which no centre inside can undercut. A
// panel on top of the heap is therefore truly the nearest one left.
void PanelSearch::open(const Candidate& candidate) {
    const Box& box = boxes_[candidate.box];
    if (box.children == 0) {
        for (int i = box.first; i < box.first + box.count; ++i)
            push({.distance = square(centres_[order_[i]] - point_), .box = -1, .panel = order_[i]});
        return;
    }
    for (int child = box.children; child < box.children + 2; ++child) {
        Vec3 nearest;
        // For a box from 0 to 2 and a point at 5 this gives 2, so 9 as the square. A point inside
        // the box has distance 0.
        for (int c = 0; c < 3; ++c) nearest[c] = std::clamp(point_[c], boxes_[child].low[c], boxes_[child].high[c]);
        push({.distance = square(nearest - point_), .box = child, .panel = -1});
    }
}

/// Takes the nearest panels that are left. Distances that differ by rounding count as equal, so that a model matches in
/// the same way whatever axes it is turned into.
void PanelSearch::gather() {
    real limit = std::numeric_limits<real>::max();
    while (!heap_.empty() && heap_.front().distance <= limit) {
        const Candidate nearest = pop();
        if (nearest.panel < 0) {
            open(nearest);
            continue;
        }
        // The first panel sets the limit for the whole group: a squared distance of 4 admits up to
        // 4.0004. The constant helps where the distance is 0. Boxes within the limit are still
        // opened, as they may hold equals.
        if (equal_.empty()) limit = nearest.distance * 1.0001f + 1e-10f;
        equal_.push_back(nearest.panel);
    }
    std::sort(equal_.begin(), equal_.end());
}

int PanelSearch::next() {
    if (equal_.empty()) gather();
    if (equal_.empty()) return -1;
    const int last = equal_.back();
    equal_.pop_back();
    return last;
}

double PANINS(const LoadPanel& panel, const Vec3& point) {
    double area = 0;
    for (int k = 0; k < 4; ++k) {
        const Vec3d a = as<double>(panel.corner[k] - point), b = as<double>(panel.corner[(k + 1) % 4] - point);
        // For a unit square the four triangles from its centre add up to 1, so the result is 0.
        // From a point 1 beyond the middle of a side they add up to 2, and the result is 1. A
        // point off the plane raises the sum as well.
        area += 0.5 * norm(cross(a, b));
    }
    return area / panel.area - 1;
}

PanelMatch PANMAT(std::span<const LoadPanel> panels, PanelSearch& search, const MatchPoint& point,
                  const MatchTolerance& tolerance) {
    PanelMatch match;
    search.start(point.at);
    for (int tried = 0; tried < most_tried; ++tried) {
        const int candidate = search.next();
        if (candidate < 0) break;
        const LoadPanel& panel = panels[candidate];
        // Only the wetted share of the summed triangles is compared with the area: a share of 0.5
        // with an excess of 1 gives 2 * 0.5 - 1 = 0 and passes.
        if ((PANINS(panel, point.at) + 1) * point.wetted - 1 > tolerance.distance / 100) {
            ++match.outside;
            continue;
        }
        // Rounding can push the product of two unit vectors just past 1, where acos gives no
        // number.
        const double cosine = std::clamp(dot(as<double>(point.normal), as<double>(panel.normal)), -1.0, 1.0);
        const double angle = std::acos(cosine) * 180 / std::numbers::pi;
        if (angle <= tolerance.angle) {
            match.panel = candidate;
            break;
        }
        // With a tolerance of 30 degrees, 170 counts as opposite and 90 as turned.
        ++(angle > 180 - tolerance.angle ? match.opposite : match.turned);
    }
    return match;
}

}  // namespace korva
