// Points at which the flow is wanted though a hull stands there, and hulls that stand in each other. The panels give
// numbers for them, too.
#include <algorithm>
#include <array>
#include <string>

#include "core/hull/hull_points.h"
#include "core/hull/panels.h"
#include "korva/input/check_report.h"
#include "korva/input/steps.h"
#include "korva/store/body_axes.h"
#include "korva/store/options.h"
#include "korva/store/report.h"
#include "korva/store/run_data.h"
#include "korva/subprograms/hull_panels.h"

namespace korva {

namespace {

Status read_hull(int body, std::vector<core::HullShape>& hulls) {
    std::vector<core::PanelVertices> panels;
    std::vector<BodyOrigin> origins;
    HullPlanes planes;
    if (Status s = read_body_panels(body, panels); !s.done()) return s;
    if (Status s = read_origins(origins); !s.done()) return s;
    if (Status s = read_planes(body, planes); !s.done()) return s;
    std::vector<core::Panel> shape(panels.size());
    for (std::size_t i = 0; i < panels.size(); ++i) (void)core::PANGEO(panels[i], core::PanelSize::area, shape[i]);
    hulls.emplace_back(std::move(shape), planes.x, planes.y, origins[body - 1].water_level());
    return {};
}

Status read_hulls(std::vector<core::HullShape>& hulls) {
    for (int body = 1; body <= INTCOM(Integer::bodies); ++body)
        if (Status s = read_hull(body, hulls); !s.done()) return s;
    return {};
}

/// A point in global axes as the hull of a body has it.
Vec3d in_axes_of(int body, const Vec3& point) { return as<double>((1 / REACOM(Real::length)) * TRFGBO(body, point)); }

/// Numbers of points, from 1.
struct BadPoints {
    std::vector<int> in_hull;  ///< or on it
    std::vector<int> close;    ///< to the edges between panels, where the velocity from sources has no limit
};

Status find_bad_points(Record points, BadPoints& found) {
    constexpr double least_enclosed = 0.1, touching = 1e-3, close = 0.05;
    if (stored_length(points, {1}) == 0) return {};
    std::vector<core::HullShape> hulls;
    if (Status s = read_hulls(hulls); !s.done()) return s;
    std::vector<real> given;
    if (Status s = read_all(points, {1}, given); !s.done()) return s;
    for (int i = 0; i < int(given.size()) / 3; ++i) {
        double enclosed = 0, distance = close;
        for (std::size_t b = 0; b < hulls.size(); ++b) {
            const Vec3d point = in_axes_of(int(b) + 1, vector_at(given, 3 * i));
            enclosed = std::max(enclosed, hulls[b].enclosed(point));
            distance = std::min(distance, hulls[b].distance(point));
        }
        if (enclosed > least_enclosed || distance < touching)
            found.in_hull.push_back(i + 1);
        else if (distance < close)
            found.close.push_back(i + 1);
    }
    return {};
}

/// Whether a place just behind a panel of body `one` lies in the hull of the other. Where they only touch, none does.
bool reaches_into(const std::vector<core::HullShape>& hulls, int one, int other) {
    constexpr real behind = 0.1f;           // over the root of the panel's area
    constexpr double least_enclosed = 0.5;  // a flat hole, as towards the sea bed or the next pontoon, takes up to half
    return std::ranges::any_of(hulls[one - 1].panels(), [&](const core::Panel& panel) {
        const Vec3 place = panel.centre + behind * std::sqrt(panel.area()) * panel.normal();
        const Vec3 global = TRFGLB(one, REACOM(Real::length) * place);
        return hulls[other - 1].enclosed(in_axes_of(other, global)) > least_enclosed;
    });
}

void warn(Findings& found, std::string_view text, const std::vector<int>& points) {
    constexpr std::size_t most_listed = 10;
    if (points.empty()) return;
    print_warning(found, text);
    std::string line = "    POINT";
    for (std::size_t i = 0; i < std::min(points.size(), most_listed); ++i) line += number(points[i], 6);
    if (points.size() > most_listed) line += " AND" + number(int(points.size() - most_listed), 5) + " MORE";
    title(line);
}

}  // namespace

Status warn_of_points_in_hull(Findings& found) {
    if (LOGCOM(Option::field_pressures) || LOGCOM(Option::field_velocities)) {
        BadPoints points;
        if (Status s = find_bad_points(Record::pressure_points, points); !s.done()) return s;
        warn(found, "PRESSURE AND VELOCITY ARE WRONG IN POINTS THAT LIE IN THE HULL OR ON IT.", points.in_hull);
        warn(found, "THE VELOCITY MAY BE WRONG IN POINTS CLOSER TO THE HULL THAN 5 PERCENT OF A PANEL'S SIZE.",
             points.close);
    }
    // Members of a dual model that carry pressures of panels stand in the hull, and feel the incident wave.
    if (!LOGCOM(Option::diffracted_wave_on_members) || LOGCOM(Option::dual_model)) return {};
    BadPoints members;
    if (Status s = find_bad_points(Record::member_points, members); !s.done()) return s;
    if (!members.in_hull.empty())
        print_warning(found, "THE DIFFRACTED WAVE (WMORCON) IS WRONG ON" + number(int(members.in_hull.size()), 5) +
                                 " MORISON SUBELEMENTS THAT LIE IN THE HULL.");
    return {};
}

Status warn_of_hulls_in_each_other(Findings& found) {
    std::vector<core::HullShape> hulls;
    if (Status s = read_hulls(hulls); !s.done()) return s;
    for (int one = 1; one <= int(hulls.size()); ++one)
        for (int other = one + 1; other <= int(hulls.size()); ++other)
            if (reaches_into(hulls, one, other) || reaches_into(hulls, other, one))
                print_warning(found, "BODIES " + std::to_string(one) + " AND " + std::to_string(other) +
                                         " STAND IN EACH OTHER. HYDSTRID TELLS WHERE THEIR ORIGINS ARE, NOT THE GAP.");
    return {};
}

}  // namespace korva
