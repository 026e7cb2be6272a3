#include "gadro/waterplane_front.h"

#include <algorithm>
#include <optional>

#include "core/run_log.h"

namespace gadro {

namespace {

constexpr double sliver = 0.99;  // largest cosine of a sound triangle: its angles are above 8 degrees

/// Whether a point lies in a triangle or on its sides. The corners themselves don't count.
bool in_triangle(const PlanPoint& p, const PlanPoint& a, const PlanPoint& b, const PlanPoint& c) {
    if (p == a || p == b || p == c) return false;
    for (int k = 0; k < 2; ++k)
        if (p[k] < std::min({a[k], b[k], c[k]}) || p[k] > std::max({a[k], b[k], c[k]})) return false;
    const double ab = turn(a, b, p), bc = turn(b, c, p), ca = turn(c, a, p);
    return (ab >= 0 && bc >= 0 && ca >= 0) || (ab <= 0 && bc <= 0 && ca <= 0);
}

/// Whether the ways from a to b and from c to d cross. A common point alone is no crossing.
bool crossing(const PlanPoint& a, const PlanPoint& b, const PlanPoint& c, const PlanPoint& d) {
    const auto apart = [](double x, double y) { return (x < 0 && y > 0) || (x > 0 && y < 0); };
    return apart(turn(a, b, c), turn(a, b, d)) && apart(turn(c, d, a), turn(c, d, b));
}

double distance(const PlanPoint& p, const PlanPoint& a, const PlanPoint& b) {
    const PlanPoint way = b - a;
    return norm(a + way * std::clamp(dot(p - a, way) / dot(way, way), 0.0, 1.0) - p);
}

/// A node of the boundary, and the points of the waterline that were left out between it and the next node.
struct BoundaryNode {
    PlanPoint at;
    std::vector<PlanPoint> left_out{};
};

/// A point takes a triangle with it when it leaves the boundary. With another point in there the boundary would come to
/// cross itself.
bool can_leave(const PlanPoint& before, const PlanPoint& p, const PlanPoint& after,
               const std::vector<BoundaryNode>& nodes, std::span<const PlanPoint> rest = {}) {
    const auto in_the_way = [&](const PlanPoint& x) { return in_triangle(x, before, p, after); };
    return std::ranges::none_of(nodes, in_the_way, &BoundaryNode::at) && std::ranges::none_of(rest, in_the_way);
}

/// Goes around a polygon with steps of 0.5 to 1.5 times `size`: points that follow too closely are left out, long sides
/// are divided.
std::vector<BoundaryNode> space_evenly(std::span<const PlanPoint> polygon, double size) {
    std::vector<BoundaryNode> nodes{{polygon[0]}};
    const auto gap = [&](const PlanPoint& to) { return norm(to - nodes.back().at); };
    const auto go = [&](const PlanPoint& from, const PlanPoint& to) {
        const int steps = std::max(1, int(std::ceil(gap(to) / (1.5 * size))));
        for (int j = 1; j <= steps; ++j) nodes.push_back({from + (to - from) * (double(j) / steps)});
    };

    for (std::size_t m = 1; m < polygon.size(); ++m) {
        const PlanPoint &to = polygon[m], &next = polygon[(m + 1) % polygon.size()];
        const bool same = gap(to) < 1e-4 * size;
        if (same || (gap(to) < size / 2 && can_leave(nodes.back().at, to, next, nodes, polygon.subspan(m + 1))))
            nodes.back().left_out.push_back(to);
        else
            go(polygon[m - 1], to);
    }
    if (gap(polygon[0]) >= size / 2) {
        go(polygon.back(), polygon[0]);
        nodes.pop_back();
    } else if (nodes.size() > 1 && can_leave(nodes.end()[-2].at, nodes.back().at, polygon[0], nodes)) {
        nodes.pop_back();
    }
    return nodes;
}

/// Cuts off the tips of needles.
void remove_spikes(std::vector<BoundaryNode>& nodes) {
    for (std::size_t i = 0; i < nodes.size() && nodes.size() > 2; ++i) {
        const std::size_t tip = (i + 1) % nodes.size();
        const PlanPoint before = nodes[i].at, p = nodes[tip].at, after = nodes[(i + 2) % nodes.size()].at;
        if (!(TRICOS(before, after, p).third < -sliver) || !can_leave(before, p, after, nodes)) continue;
        nodes[i].left_out.clear();
        nodes.erase(nodes.begin() + std::ptrdiff_t(tip));
    }
}

/// A closed part of the front, by numbers of nodes; what is not yet covered lies to its right.
using Loop = std::vector<std::size_t>;

class Front {
public:
    Front(std::vector<BoundaryNode> boundary, double size) : boundary_(std::move(boundary)), size_(size) {
        for (const BoundaryNode& node : boundary_) nodes_.push_back(node.at);
    }

    /// The place in the loop of the node that closes its first edge. 0 stands for a new node, the last one.
    std::optional<std::size_t> close(const Loop& loop);

    /// The panel of a triangle whose corners run counter-clockwise. A sliver at the boundary takes in a point of the
    /// waterline that was left out there.
    core::PanelVertices panel(const std::array<std::size_t, 3>& corners, real level) const;

    std::size_t last() const { return nodes_.size() - 1; }

private:
    bool is_free(const Loop& loop, const PlanPoint& apex) const;
    bool has_room(const Loop& loop, const PlanPoint& apex) const;
    std::optional<PlanPoint> left_out(std::size_t node, std::size_t next) const;

    std::vector<BoundaryNode> boundary_;
    std::vector<PlanPoint> nodes_;  // first those of the boundary
    double size_;
};

std::optional<std::size_t> Front::close(const Loop& loop) {
    const PlanPoint a = nodes_[loop[0]], b = nodes_[loop[1]], way = b - a;
    const double length = norm(way), height = std::min(size_ * size_ / length, 2 * size_);
    PlanPoint ideal = (a + b) * 0.5 + PlanPoint{{way[1], -way[0]}} * (height / length);
    for (double& x : ideal.a) x = real(x);

    struct Candidate {
        std::size_t place;
        double reach;  // length of the longer new edge
        bool sound;
    };
    std::vector<Candidate> candidates{{0, 1.5 * size_, true}};
    for (std::size_t k = 2; k < loop.size(); ++k) {
        if (turn(a, b, nodes_[loop[k]]) >= 0) continue;
        const TriangleShape shape = TRICOS(a, b, nodes_[loop[k]]);
        candidates.push_back({k, std::max(shape.side1, shape.side2), shape.largest < sliver});
    }
    std::ranges::stable_sort(candidates, {}, &Candidate::reach);

    // Some node always closes the edge, if only with a sliver.
    std::optional<std::size_t> fallback;
    for (const Candidate& c : candidates) {
        if (!c.sound && fallback) continue;
        if (c.place == 0) {
            if (!has_room(loop, ideal) || !is_free(loop, ideal)) continue;
            nodes_.push_back(ideal);
            return 0;
        }
        if (!is_free(loop, nodes_[loop[c.place]])) continue;
        if (c.sound) return c.place;
        fallback = c.place;
    }
    return fallback;
}

/// Whether nothing of the loop lies in the triangle on its first edge.
bool Front::is_free(const Loop& loop, const PlanPoint& apex) const {
    const PlanPoint &a = nodes_[loop[0]], &b = nodes_[loop[1]];
    for (std::size_t k = 0; k < loop.size(); ++k) {
        const PlanPoint &p = nodes_[loop[k]], &q = nodes_[loop[(k + 1) % loop.size()]];
        if (in_triangle(p, a, b, apex) || crossing(p, q, a, apex) || crossing(p, q, b, apex)) return false;
    }
    return true;
}

/// Whether a new node keeps off the other edges, so that no slivers are left between.
bool Front::has_room(const Loop& loop, const PlanPoint& apex) const {
    for (std::size_t k = 1; k < loop.size(); ++k)
        if (distance(apex, nodes_[loop[k]], nodes_[loop[(k + 1) % loop.size()]]) < 0.4 * size_) return false;
    return true;
}

/// The most prominent point of the waterline between two nodes that follow each other on the boundary.
std::optional<PlanPoint> Front::left_out(std::size_t node, std::size_t next) const {
    if (node >= boundary_.size() || next != (node + 1) % boundary_.size()) return {};
    std::optional<PlanPoint> found;
    double largest = 0;
    for (const PlanPoint& p : boundary_[node].left_out) {
        const double left = LFTDST(nodes_[node], nodes_[next], p, 0.001 * size_);
        if (left > largest) largest = left, found = p;
    }
    return found;
}

core::PanelVertices Front::panel(const std::array<std::size_t, 3>& corners, real level) const {
    std::vector<PlanPoint> p;
    for (const std::size_t node : corners) p.push_back(nodes_[node]);
    for (const std::size_t i : {2, 1, 0}) {
        const std::size_t start = (i + 1) % 3, other = (i + 2) % 3;
        const std::optional<PlanPoint> point = left_out(corners[start], corners[i]);
        if (!point) continue;
        const bool convex = turn(p[other], p[i], *point) > 0 && turn(*point, p[start], p[other]) > 0;
        if (convex && std::abs(TRICOS(p[i], p[other], p[start]).third) > sliver)
            p.insert(p.begin() + std::ptrdiff_t(i) + 1, *point);
        break;
    }
    if (p.size() == 3) p.push_back(p.back());
    core::PanelVertices vertices;
    for (std::size_t k = 0; k < 4; ++k) vertices[k] = {{real(p[k][0]), real(p[k][1]), level}};
    return vertices;
}

}  // namespace

Status FSFRNT(std::span<const PlanPoint> polygon, const Lid& lid, std::vector<core::PanelVertices>& panels) {
    std::vector<BoundaryNode> boundary = space_evenly(polygon, lid.size);
    remove_spikes(boundary);
    Loop whole(boundary.size());
    std::ranges::generate(whole, [node = std::size_t(0)]() mutable { return node++; });
    Front front(std::move(boundary), lid.size);

    std::vector<Loop> open{whole};
    for (int made = 0; !open.empty();) {
        Loop loop = std::move(open.back());
        open.pop_back();
        if (loop.size() < 3) continue;
        if (made++ >= lid.limit) return core::failure("Number of free-surface panels exceeds limit ", lid.limit);
        const std::optional<std::size_t> place = front.close(loop);
        if (!place) {
            core::ERRMSG(core::doubt::lid.text);
            return {};
        }
        const std::size_t apex = *place == 0 ? front.last() : loop[*place];
        panels.push_back(front.panel({apex, loop[1], loop[0]}, lid.level));
        // The edge that was closed goes to the end of the loop, so that the front advances evenly.
        std::ranges::rotate(loop, loop.begin() + 1);
        if (*place > 0) {
            open.emplace_back(loop.begin() + std::ptrdiff_t(*place) - 1, loop.end());
            loop.resize(*place);
        } else {
            loop.push_back(apex);
        }
        open.push_back(std::move(loop));
    }
    return {};
}

double LFTDST(const PlanPoint& a, const PlanPoint& b, const PlanPoint& point, double least) {
    const double left = turn(a, b, point) / norm(b - a);
    return left < least ? -1 : left;
}

TriangleShape TRICOS(const PlanPoint& p1, const PlanPoint& p2, const PlanPoint& p3) {
    const double l = norm(p1 - p2), a = norm(p1 - p3), b = norm(p2 - p3);
    const double first = (a * a + l * l - b * b) / (2 * l * a), second = (l * l + b * b - a * a) / (2 * l * b);
    const double third = (l * l - a * a - b * b) / (2 * a * b);
    return {std::max({std::abs(first), std::abs(second), std::abs(third)}), third, a, b};
}

}  // namespace gadro
