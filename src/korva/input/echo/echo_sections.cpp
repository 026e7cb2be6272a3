// Section 2.13: the cuts in which loads are wanted, and the mass beside them.
#include <algorithm>
#include <array>
#include <cmath>

#include "base/modes.h"
#include "datamanager/results/results.h"
#include "korva/input/check_report.h"
#include "korva/input/echo/echo.h"
#include "korva/store/body_axes.h"
#include "korva/store/options.h"
#include "korva/store/report.h"
#include "korva/store/run_data.h"
#include "numerics/rigid_body.h"

namespace korva {

namespace {

void print_mass(const Mat6& m, real mass, const Vec3& centre) {
    using namespace modes;
    records::File& print = print_file();
    const real length = REACOM(Real::length), area = length * length;
    const auto radius = [&](int i) { return length * std::sqrt(m(i, i) / m(0, 0)); };
    print.write("(A,3F12.4)", "     CENTRE OF GRAVITY:                 ", centre);
    print.write("(A,1P,E12.4)", "     MASS OF SECTION:                   ", mass);
    print.write("(A,3F12.4)", "     ROLL,PITCH,YAW RADIUS OF GYRATION: ", radius(roll), radius(pitch), radius(yaw));
    print.write("(A,F12.4)", "     ROLL-PITCH CENTRIFUGAL MOMENT:     ", -area * m(roll, pitch) / m(0, 0));
    print.write("(A,F12.4)", "     ROLL-YAW   CENTRIFUGAL MOMENT:     ", -area * m(roll, yaw) / m(0, 0));
    print.write("(A,F12.4)", "     PITCH-YAW  CENTRIFUGAL MOMENT:     ", -area * m(pitch, yaw) / m(0, 0));
}

Status print_section(int number, Findings& found) {
    std::array<real, section::words> data;
    if (Status s = PGHYD(Get::record, Record::sections, {number}, data); !s.done()) return s;
    const Vec3 point = TRFIN1(vector_at(data, section::point));
    const Vec3 normal = numerics::turn_back(input_to_body(1, Model::panels), vector_at(data, section::normal));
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
