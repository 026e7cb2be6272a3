// Section 2.13: the cuts in which loads are wanted, and the mass beside them.
#include <algorithm>
#include <array>
#include <cmath>

#include "base/modes.h"
#include "core/hull/panels.h"
#include "datamanager/results/results.h"
#include "korva/input/check_report.h"
#include "korva/input/echo/echo.h"
#include "korva/sections/section_cuts.h"
#include "korva/store/body_axes.h"
#include "korva/store/options.h"
#include "korva/store/report.h"
#include "korva/store/run_data.h"

namespace korva {

namespace {

void print_mass(const Mat6& m, real mass, const Vec3& centre) {
    using namespace modes;
    records::File& print = print_file();
    const real length = REACOM(Real::length), area = length * length;
    const auto radius = [&](int i) { return length * std::sqrt(m(i, i) / m(0, 0)); };
    print.write("(A,3F12.4)", "     CENTRE OF GRAVITY:                 ", centre);
    print.write("(A,1P,E12.4)", "     MASS OF SECTION:                   ", mass);
    print.write("(A,3F12.4)", "     RADII ABOUT ORIGIN IN STILL WATER: ", radius(roll), radius(pitch), radius(yaw));
    print.write("(A,1P,E12.4)", "     ROLL-PITCH CENTRIFUGAL MOMENT:     ", -area * m(roll, pitch) / m(0, 0));
    print.write("(A,1P,E12.4)", "     ROLL-YAW   CENTRIFUGAL MOMENT:     ", -area * m(roll, yaw) / m(0, 0));
    print.write("(A,1P,E12.4)", "     PITCH-YAW  CENTRIFUGAL MOMENT:     ", -area * m(pitch, yaw) / m(0, 0));
}

/// Share of a triangle on the kept side of a cut, from how far its corners lie behind it (below 0) or beyond.
real kept_share(std::array<real, 3> distance) {
    std::ranges::sort(distance);
    const auto [low, middle, high] = distance;
    if (low >= 0) return 1;
    if (high <= 0) return 0;
    return middle <= 0 ? high * high / ((high - low) * (high - middle))
                       : 1 - low * low / ((low - middle) * (low - high));
}

/// Whether a cut runs through panels of a surface, so that the loads beside it are those of another one. A panel counts
/// for the side of its middle.
bool cuts_through_panels(const Section& section, const WettedSurface& surface) {
    constexpr real most = 0.002f;  // of the surface may be on the wrong side
    const numerics::SymmetryPlane& cut = section.planes[0];
    real wrong = 0, all = 0;
    Vec3 pushed;  // by an even pressure on what is wrong: areas on opposite sides of the hull may add up to nothing
    for (const core::Mirror& image : surface.images)
        for (const core::Panel& panel : surface.panels) {
            if (!surface.carries_load(panel)) continue;
            const auto corner = [&](int k) { return image(core::side_ends(panel, k)[0]); };
            const auto distance = [&](const Vec3& point) { return dot(point - cut.point, cut.normal); };
            const real counted = section.share(image(panel.centre));
            for (int k : {1, 2}) {
                const Vec3 a = corner(0), b = corner(k), c = corner(k + 1);
                const real area = norm(cross(b - a, c - a)) / 2;
                all += area;
                if (counted == 0.5f) continue;  // a wall that stands in the cut belongs to both sides
                const real excess = area * (counted - kept_share({distance(a), distance(b), distance(c)}));
                wrong += excess;
                pushed += excess * image(panel.normal());
            }
        }
    return std::max(std::abs(wrong), norm(pushed)) > most * all;
}

Status print_section(int number, Findings& found) {
    std::array<real, section::words> data;
    if (Status s = PGHYD(Get::record, Record::sections, {number}, data); !s.done()) return s;
    const Vec3 point = TRFIN1(vector_at(data, section::point));
    const Vec3 normal = turn_to_input(Model::panels, vector_at(data, section::normal));
    records::File& print = print_file();
    print.write("(/,A,I6)", "      SECTION NUMBER:", datamanager::whole(data[section::number]));
    print.write("(A)", "               DEFINED BY:");
    for (int axis = 0; axis < 3; ++axis) {
        const int direction = int(std::lround(normal[axis]));
        if (std::abs(direction) != 1) continue;
        const char* names[] = {"X", "Y", "Z"};
        print.write("(36X,2A,F12.4)", names[axis], direction == 1 ? " > " : " < ", point[axis]);
    }
    print.write("(A,3F12.4)", "     MOMENTS REFERENCE POINT:           ", point);

    Mat6 matrix;
    std::copy_n(&data[section::mass], 36, matrix.a.begin());
    const real mass = matrix(0, 0) * REACOM(Real::density) * REACOM(Real::displacement);
    if (mass > 0)
        print_mass(matrix, mass, TRFIN1(vector_at(data, section::gravity)));
    else if (LOGCOM(Option::solve_motions) && !LOGCOM(Option::mass_from_morison))
        print_warning(found, "GLOBAL MASS OF THIS SECTION IS ZERO.");
    if (!LOGCOM(Option::panel_sections)) return {};
    Section section;
    std::vector<WettedSurface> surfaces;
    if (Status s = read_section(number, section); !s.done()) return s;
    if (Status s = read_surfaces(surfaces); !s.done()) return s;
    if (std::ranges::any_of(surfaces, [&](const WettedSurface& s) { return cuts_through_panels(section, s); }))
        print_warning(found, "PANELS REACH OVER THIS CUT, AND COUNT WHOLE ON ONE SIDE. PUT IT BETWEEN PANELS.");
    return {};
}

}  // namespace

Status print_sections(Findings& found) {
    const int sections = INTCOM(Integer::sections);
    if (sections == 0) return {};
    new_page();
    title("2.13 DEFINITION OF SECTIONS FOR SECTIONAL LOADS.", '-');
    for (int number = 1; number <= sections; ++number)
        if (Status s = print_section(number, found); !s.done()) return s;
    return {};
}

}  // namespace korva
