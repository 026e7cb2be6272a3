// Sections, off-body points and current, from the axes of the user's model to those with z = 0 in still water.
#include <algorithm>
#include <array>
#include <cmath>
#include <string>

#include "datamanager/results/results.h"
#include "frame/messages.h"
#include "korva/input/check_report.h"
#include "korva/input/steps.h"
#include "korva/morison/current.h"
#include "korva/sections/section_cuts.h"
#include "korva/store/body_axes.h"
#include "korva/store/options.h"
#include "korva/store/report.h"
#include "korva/store/run_data.h"

namespace korva {

namespace {

/// Which way a cut along a wall leaves what that encloses, the dry inside of a hull or the liquid of a tank: 1 along
/// its normal, -1 against it. 0 when no wall lies in it, or as much on both sides, as between two tanks.
int way_out(const Section& section, std::span<const WettedSurface> surfaces) {
    real area = 0, out = 0;
    for (const WettedSurface& surface : surfaces)
        for (const core::Mirror& image : surface.images)
            for (const core::Panel& panel : surface.panels) {
                if (!surface.carries_load(panel) || section.share(image(panel.centre)) != 0.5f) continue;
                area += panel.area();
                const real along = dot(image(panel.normal()), section.planes[0].normal);
                if (std::abs(along) < 0.999f) continue;  // it reaches over the cut
                out += (surface.tank < 0 ? -along : along) * panel.area();
            }
    return std::abs(out) > 0.3f * area ? (out > 0 ? 1 : -1) : 0;
}

/// Turns a section, and puts a cut along a wall beside it: half the pressure there would count on each side, and half
/// of what stands on it.
Status move_section(int number, std::span<const WettedSurface> surfaces) {
    std::array<real, section::words> data;
    if (Status s = PGHYD(Get::record, Record::sections, {number}, data); !s.done()) return s;
    for (const int direction : {section::normal, section::second_direction})
        std::ranges::copy(turn_to_body(Model::panels, vector_at(data, direction)).a, &data[direction]);
    Vec3 point = TRFBD1(vector_at(data, section::point));
    if (!surfaces.empty()) {
        const real length = REACOM(Real::length);
        const Vec3 normal = vector_at(data, section::normal);
        const Section cut{.planes = {{{(1 / length) * point, normal}}}, .gravity = {}, .mass = {}};
        int way = way_out(cut, surfaces.first(1));  // the hull
        if (way == 0) way = way_out(cut, surfaces.subspan(1));
        point += way * 3 * Section::tolerance * length * normal;
    }
    std::ranges::copy(point.a, &data[section::point]);
    return PGHYD(Put::rewrite, Record::sections, {number}, data);
}

}  // namespace

Status SECDAT(Findings& found) {
    const Trace trace("SECDAT");
    const int sections = INTCOM(Integer::sections);
    if (sections == 0) {
        ++found.model_errors;
        frame::issue({"ERROR DETECTED DURING DATA CHECK:", "      NO SECTIONS ARE SPECIFIED."}, {}, 4);
    }
    std::vector<WettedSurface> surfaces;
    if (LOGCOM(Option::panels_given))
        if (Status s = read_surfaces(surfaces); !s.done()) return frame::called_from("SECDAT", s);
    for (int number = 1; number <= sections; ++number)
        if (Status s = move_section(number, surfaces); !s.done()) return frame::called_from("SECDAT", s);
    return {};
}

// Off-body points -----------------------------------------------------------------------------------------------------

namespace {

/// Points above the water are put on it. They and those below the sea bed are errors.
Status move_points(Record type, int count, std::string_view what, int& errors) {
    constexpr int most_reported = 10;
    const real tolerance = REACOM(Real::tolerance);
    std::vector<real> points(3 * std::size_t(count));
    if (Status s = PGHYD(Get::record, type, {1}, points); !s.done()) return s;
    for (int i = 0; i < count; ++i) {
        real* at = &points[3 * std::size_t(i)];
        Vec3 point{{at[0], at[1], at[2]}};
        if (!LOGCOM(Option::points_in_body_axes)) point = TRFBD1(point);
        std::string_view outside;
        if (LOGCOM(Option::sea_bed) && point[2] < -REACOM(Real::depth) - tolerance) outside = "BELOW THE SEA BED.";
        if (point[2] > tolerance) {
            point[2] = 0;
            outside = "ABOVE STILL WATER LEVEL.";
        }
        if (!outside.empty() && errors++ < most_reported) {
            empty_lines(1);
            title("** ERROR FROM DATA CHECK:  POINT NUMBER" + number(i + 1) + " FOR CALCULATION OF FLUID " +
                  std::string(what) + " IS " + std::string(outside));
        }
        std::ranges::copy(point.a, at);
    }
    return PGHYD(Put::rewrite, type, {1}, points);
}

}  // namespace

Status OFFDAT(Findings& found) {
    const Trace trace("OFFDAT");
    const int velocities = INTCOM(Integer::velocity_points), pressures = INTCOM(Integer::pressure_points);
    int errors = 0;
    Status status;
    if (velocities > 0) status = move_points(Record::velocity_points, velocities, "VELOCITY", errors);
    if (status.done() && pressures > 0) status = move_points(Record::pressure_points, pressures, "PRESSURE", errors);
    if (pressures < 1) {
        ++errors;
        empty_lines(1);
        title("** ERROR FROM DATA CHECK:  NO POINTS FOR FLUID KINEMATICS ARE GIVEN.");
    }
    found.model_errors += errors;
    return status.done() ? status : frame::called_from("OFFDAT", status);
}

// Current -------------------------------------------------------------------------------------------------------------

namespace {

/// Puts the levels of a profile in order, the lowest one first. `from_heading`, 1 where directions count from the
/// heading of the waves, stands last in a given record and first in one that is stored for later steps.
Status sort_profile(int profile, int count, int& repeated) {
    std::vector<CurrentLevel> levels(count);
    real from_heading = 0;
    for (int j = 1; j <= count; ++j) {
        std::array<real, 4> given;
        if (Status s = PGHYD(Get::record, Record::current, {profile, j}, given); !s.done()) return s;
        if (j == 1) from_heading = real(datamanager::whole(given[3]));
        levels[j - 1] = {.z = TRFBD1({{0, 0, given[0]}})[2], .speed = given[1], .direction = given[2]};
    }
    std::ranges::stable_sort(levels, {}, &CurrentLevel::z);
    for (int j = 1; j <= count; ++j) {
        const CurrentLevel& level = levels[j - 1];
        if (j > 1 && level.z - levels[j - 2].z < REACOM(Real::tolerance)) ++repeated;
        const real record[] = {from_heading, level.z, level.speed, level.direction};
        if (Status s = PGHYD(Put::rewrite, Record::current, {profile, j}, record); !s.done()) return s;
    }
    return {};
}

}  // namespace

Status CURDAT(Findings& found) {
    const int profiles = INTCOM(Integer::current_profiles), levels = INTCOM(Integer::current_levels);
    int repeated = 0;
    for (int profile = 1; profile <= profiles; ++profile)
        if (Status s = sort_profile(profile, levels, repeated); !s.done()) return frame::called_from(" CURDAT", s);
    if (repeated > 0) {
        empty_lines(2);
        title("*** ERROR IN SPECIFICATION OF CURRENT PROFILE:");
        title("    VERTICAL POSITION REPEATED.");
    }
    found.model_errors += repeated;
    return {};
}

}  // namespace korva
