// Which panel a face of the structural model takes its pressure from: the nearest one that it lies in and that looks
// the same way.
#pragma once

#include <array>
#include <span>
#include <vector>

#include "base/fixed.h"

namespace korva {

/// Input axes, metres.
struct LoadPanel {
    Vec3 centre, normal;  ///< into the liquid
    std::array<Vec3, 4> corner;
    real area = 0;
};

/// Gives panels by rising distance from a point: a tree of boxes, whose nearest one is opened first.
class PanelSearch {
public:
    PanelSearch() = default;
    explicit PanelSearch(std::span<const LoadPanel> panels);
    /// Gives some of them alone.
    PanelSearch(std::span<const LoadPanel> panels, std::vector<int> some);

    void start(const Vec3& point);
    /// The next panel, -1 behind the last. Of panels at equal distance the later one comes first.
    int next();

private:
    struct Box {
        Vec3 low, high;
        int first = 0, count = 0;  ///< in order_
        int children = 0;          ///< place of the first of two, 0: none
    };
    struct Candidate {
        real distance;                                                              ///< squared
        int box, panel;                                                             ///< one of them, the other is -1
        bool operator<(const Candidate& o) const { return distance > o.distance; }  // the nearest on top
    };
    std::vector<Vec3> centres_;
    std::vector<int> order_;
    std::vector<Box> boxes_;
    Vec3 point_;
    std::vector<Candidate> heap_;
    std::vector<int> equal_;  ///< panels at one distance that are still to be given

    void split(int box);
    void push(const Candidate& candidate);
    Candidate pop();
    void open(const Candidate& candidate);
    void gather();
};

struct MatchTolerance {
    real distance = 0;  ///< percent of the panel's area by which a point may lie outside
    real angle = 0;     ///< degrees
};

/// What a face asks for.
struct MatchPoint {
    Vec3 at, normal;
    real wetted = 1;  ///< share of the face, where it makes the panel larger
};

struct PanelMatch {
    int panel = -1;                             ///< none
    int outside = 0, turned = 0, opposite = 0;  ///< panels that were nearer, and why they were passed over
};
PanelMatch PANMAT(std::span<const LoadPanel> panels, PanelSearch& search, const MatchPoint& point,
                  const MatchTolerance& tolerance);

/// By how much the triangles between a point and the sides of a panel exceed its area; 0 for a point in it.
double PANINS(const LoadPanel& panel, const Vec3& point);

}  // namespace korva
