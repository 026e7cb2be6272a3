// Ends of wet tubes on which no water presses. A tube has forces across its axis alone, those along it come from
// pressure areas at its ends.
//
// Where each end under water has its pressure area, the vectors of both areas cancel. What is left over, times its arm,
// is the part of the displaced volume that waves don't push as they should: thin tubes hardly count, be they many.
#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <vector>

#include "datamanager/results/results.h"
#include "korva/input/check_report.h"
#include "korva/input/steps.h"
#include "korva/morison/members.h"
#include "korva/store/options.h"
#include "korva/store/report.h"

namespace korva {

namespace {

/// That of a part of a tube, or a pressure area.
struct TubeEnd {
    Vec3 at;
    Vec3 area;     ///< into the tube; a pressure area takes it off
    int node = 0;  ///< key of its record

    /// The same for all at one place; the factors keep places apart that stand in rows.
    real order() const { return at[0] + 0.618f * at[1] + 0.414f * at[2]; }
};

bool in_water(const Vec3& p) {
    constexpr real on_bed = 0.95f;  // of the depth: on a foundation, too
    return p[2] < -REACOM(Real::tolerance) && !(LOGCOM(Option::sea_bed) && p[2] < -on_bed * REACOM(Real::depth));
}

Status read_ends(std::vector<TubeEnd>& ends) {
    std::vector<MemberPart> parts;
    if (Status s = all_parts("Ends of tubes: Error from ", parts); !s.done()) return s;
    for (const MemberPart& p : parts) {
        if (p.type != MemberType::tube && p.type != MemberType::pressure_area) continue;
        Member member;
        if (Status s = MDELEM(p.member, member); !s.done()) return s;
        const Vec3 area = std::numbers::pi_v<real> / 4 * p.diameter * p.diameter * p.axis();
        if (p.type == MemberType::pressure_area) {
            ends.push_back({p.centre, -area, member.nodes[0]});
            continue;
        }
        const Vec3 half = 0.5f * p.length * p.axis();
        ends.push_back({p.centre - half, area, member.nodes[0]});
        ends.push_back({p.centre + half, -area, member.nodes[1]});
    }
    return {};
}

/// Leaves the sum at one of those that stand at the same place, be it at different nodes, as where superelements meet.
void add_up(std::vector<TubeEnd>& ends) {
    const real close = 10 * REACOM(Real::tolerance);
    std::ranges::stable_sort(ends, {}, &TubeEnd::order);
    for (auto end = ends.begin(); end != ends.end(); ++end)
        for (auto next = end + 1; next != ends.end() && next->order() - end->order() < 2 * close; ++next) {
            if (norm(next->at - end->at) > close) continue;
            end->area += next->area;
            next->area = {};
        }
}

/// The volume that lacks its force along the tubes. Waves hardly press on what lies deep, as the ends of long risers.
real open_volume(const std::vector<TubeEnd>& ends) {
    const real size = std::cbrt(REACOM(Real::displacement)), deep = 2 * size;
    // The arm begins above the water, so that ends just below the surface count as well.
    Vec3 from = AR3COM(Vector::buoyancy);
    from[2] = size;
    Mat3 sum;
    for (const TubeEnd& end : ends) {
        Vec3 arm = end.at - from;
        arm[2] = std::max(arm[2], -deep - size);
        sum += end.area * transpose(arm);
    }
    real squares = 0;
    for (const real x : sum.a) squares += x * x;
    return std::sqrt(squares);
}

}  // namespace

Status warn_of_open_tubes(Findings& found) {
    constexpr real least = 0.07f;  // of the displacement: motions are wrong by about as much
    std::vector<TubeEnd> ends;
    if (Status s = read_ends(ends); !s.done()) return s;
    add_up(ends);
    std::erase_if(ends, [](const TubeEnd& end) { return !in_water(end.at); });
    if (open_volume(ends) <= least * REACOM(Real::displacement)) return {};

    const auto worst = std::ranges::max_element(ends, {}, [](const TubeEnd& end) { return norm(end.area); });
    std::array<real, node::words> record{};
    if (Status s = PGHYD(Get::record, Record::member_nodes, {worst->node}, record); !s.done()) return s;
    print_warning(found, "FORCES ALONG WET TUBES ARE WRONG, MOST AT NODE" +
                             number(datamanager::whole(record[node::number]), 6) + ". EACH END UNDER WATER NEEDS ONE");
    title("    ELEMENT OF TYPE 6, AS THICK AND TOWARDS THE TUBE. OR MAKE THE TUBE WET UP TO THE SURFACE.");
    return {};
}

}  // namespace korva
