// Tanks with panels. The model of body 1 marks the faces of each tank by a load case of its own, from 2 on; HYDTDENS
// tells how far they are filled, and with what.
#include <algorithm>
#include <array>
#include <cmath>
#include <limits>

#include "base/modes.h"
#include "core/hull/hydrostatics.h"
#include "core/hull/symmetry.h"
#include "korva/input/check_report.h"
#include "korva/input/control/control_records.h"
#include "korva/input/panels/panel_generator.h"
#include "korva/input/steps.h"
#include "korva/store/body_axes.h"
#include "korva/store/model_databases.h"
#include "korva/store/tanks.h"

namespace korva {

using namespace modes;

namespace {

constexpr int head = 4, values = 8;  // fields of the record, and of each tank in it
enum Filling { to_level = 0, filled = 1, emptied = 2 };

/// The tanks without their panels.
std::vector<Tank> given_tanks(const ControlRecord& record) {
    std::vector<Tank> given;
    const int tanks = std::min(record.whole(3), (record.length() - head) / values);
    for (int first = head + 1; int(given.size()) < tanks; first += values) {
        Tank& tank = given.emplace_back();
        tank.load_case = record.whole(first);
        tank.density = record(first + 1);
        tank.full = record.whole(first + 2) == filled;
        tank.empty = record.whole(first + 2) == emptied;
        tank.level = TRFBD1(record.vector(first + 3))[2] + (tank.full ? 0.01f * REACOM(Real::length) : 0);
        tank.symmetric_x = record.whole(first + 6) == 1;
        tank.symmetric_y = record.whole(first + 7) == 1;
    }
    return given;
}

/// Reads the panels, and which planes cut them. False: there are none that can be used, and an error has been counted.
bool take_panels(Tank& tank, int number_of_tank, PanelBody& counted, Findings& found) {
    const real L = REACOM(Real::length);
    Liquid liquid{.load_case = tank.load_case,
                  .level = tank.level / L,
                  .bed = {},
                  .isx = tank.symmetric_x,
                  .isy = tank.symmetric_y};
    if (tank.full) liquid.level.reset();
    std::vector<BasicPanel> panels;
    panels_on_marked_faces(1, liquid, panels, counted.elements, found);
    counted.count = int(panels.size());
    if (panels.empty()) {
        model_error(found,
                    {"*** ERROR IN PANEL MODEL: NO PANEL ELEMENT IS FOUND FOR TANK NO." + number(number_of_tank, 6),
                     "    WITH LOADCASE NO." + number(tank.load_case, 6)});
        return false;
    }
    if (counted.elements.in_level > 0)
        print_warning(found,
                      "SHELLS OF TANK NO." + number(number_of_tank) +
                          " LIE IN THE LEVEL OF ITS LIQUID. IF THEY ARE ITS ROOF, SAY IN HYDTDENS THAT IT IS FULL.");
    if (!measure(panels, 1, tank.panels, found)) return false;
    if (tank.full)  // the point may lie below the roof
        for (const BasicPanel& panel : panels)
            for (const Vec3& corner : panel.vertices) tank.level = std::max(tank.level, L * (corner[2] + 0.01f));
    for (const BasicPanel& panel : panels) {
        tank.sources.push_back(panel.source);
        tank.corners.push_back(panel.vertices);
        for (Vec3& corner : tank.corners.back()) corner[2] -= tank.level / L;
    }
    tank.cut_x = core::is_open(tank.panels, 0);
    tank.cut_y = core::is_open(tank.panels, 1);
    return true;
}

/// The panels of a full tank from which its pressure is counted: those nearest to the middle of its roof,
/// which is level in the axes of its model.
std::vector<int> reference_panels(const Tank& tank) {
    constexpr real far = std::numeric_limits<real>::max();
    const real L = REACOM(Real::length);
    Vec3 low{{far, far, far}}, high{{-far, -far, -far}};
    for (const core::Panel& panel : tank.panels) {
        const Vec3 at = TRFIN1(L * panel.centre);
        for (int i = 0; i < 3; ++i) {
            low[i] = std::min(low[i], at[i]);
            high[i] = std::max(high[i], at[i]);
        }
    }
    Vec3 middle = 1 / L * TRFBD1({{(low[0] + high[0]) / 2, (low[1] + high[1]) / 2, high[2]}});
    if (tank.cut_x) middle[0] = 0;
    if (tank.cut_y) middle[1] = 0;
    const auto distance = [&middle](const core::Panel& panel) { return norm(panel.centre - middle); };
    const real least = distance(*std::ranges::min_element(tank.panels, {}, distance));
    std::vector<int> nearest;
    for (std::size_t i = 0; i < tank.panels.size(); ++i)
        if (distance(tank.panels[i]) < least + 1e-3f) nearest.push_back(int(i) + 1);
    return nearest;
}

/// Volume, centres and mass of the liquid, and what it takes from the stability of its body. Returns what the given
/// tank has alone, without those behind planes that don't cut it.
core::Hydrostatics weigh(Tank& tank) {
    const real L = REACOM(Real::length);
    const core::Hydrostatics one = core::integrate_hydrostatics(
        tank.panels, {.isx = tank.cut_x, .isy = tank.cut_y, .position = {{0, 0, -tank.level / L}}, .rotation = 0},
        {.sides_only = true});
    const Mat6& C = one.restoring;
    const bool has_surface = core::is_open(tank.panels, 2);
    for (int code = 1; code <= 4; ++code) {
        const core::Mirror image(code);
        const bool another_x = tank.symmetric_x && !tank.cut_x, another_y = tank.symmetric_y && !tank.cut_y;
        if ((image.x < 0 && !another_x) || (image.y < 0 && !another_y)) continue;
        tank.centres.push_back(L * image(one.buoyancy));
        const std::array<real, 6> sign = image.modes();
        for (int j = 0; j < 6; ++j)
            for (int i = 0; i < 6; ++i) {
                tank.restoring(i, j) += sign[i] * sign[j] * C(i, j);
                if (has_surface) tank.surfaces(i, j) += sign[i] * sign[j] * C(i, heave) * C(heave, j) / C(heave, heave);
            }
    }
    const real tanks_in_all = real(tank.centres.size());
    for (const Vec3& centre : tank.centres) tank.centre += 1 / tanks_in_all * centre;
    tank.volume = tanks_in_all * std::abs(one.volume) * L * L * L;
    tank.mass = tank.density * tank.volume;
    // From lengths over L to the units of the input, for water.
    const real unit = REACOM(Real::density) * REACOM(Real::gravity) * L * L;
    for (Mat6* matrix : {&tank.restoring, &tank.surfaces}) *matrix = ADIM66(*matrix, 1 / unit, 1 / L);
    return one;
}

/// How far the volume from the heights is off that from the sides, as a part of it. Heights count from the surface of
/// the liquid, which has no part in the volume from them.
real volume_gap(const core::Hydrostatics& one) {
    return std::abs(one.estimates[2] - one.volume) / std::abs(one.volume);
}

/// Whether the panels and the surface of the liquid enclose it. `one`: see weigh().
bool encloses(const Tank& tank, const core::Hydrostatics& one) {
    if ((tank.cut_x && !tank.symmetric_x) || (tank.cut_y && !tank.symmetric_y)) return false;
    if (tank.full && core::is_open(tank.panels, 2)) return false;
    return volume_gap(one) < 0.05f;
}

/// Whether a wall lies in a plane that cuts the tank. The panels of its mirror image lie there, too, and each takes the
/// other away.
bool has_wall_in_plane(const Tank& tank) {
    const std::array<bool, 2> cut{tank.cut_x, tank.cut_y};
    return std::ranges::any_of(tank.panels, [&](const core::Panel& panel) {
        const auto lies_in = [&](int axis) {
            return cut[axis] && std::abs(panel.centre[axis]) < 1e-5f && std::abs(panel.normal()[axis]) > 0.999f;
        };
        return lies_in(0) || lies_in(1);
    });
}

/// Says what is wrong with the panels. `one`: see weigh().
bool holds_liquid(const Tank& tank, int number_of_tank, const core::Hydrostatics& one, Findings& found) {
    const int before = found.model_errors;
    const std::string name = "TANK NO." + number(number_of_tank, 6);
    if (one.volume >= 0)
        model_error(found, {"*** ERROR IN PANEL MODEL: THE PANELS OF " + name + " FACE AWAY FROM ITS LIQUID.",
                            "    FIELD 9 OF BEUSLO IS -1 WHERE THE NODES OF A SHELL RUN COUNTER-CLOCKWISE SEEN FROM "
                            "THE LIQUID, 1 WHERE CLOCKWISE."});
    else if (!encloses(tank, one))
        model_error(found,
                    {"*** ERROR IN PANEL MODEL: " + name + " HAS A HOLE, OR PANELS THAT ARE TURNED OR GIVEN TWICE.",
                     "    WALLS REACH UP TO THE LEVEL. A FULL TANK NEEDS SHELLS ON TOP, ONE TOLD AS A HALF ITS "
                     "FLAG IN HYDTDENS."});
    else if (has_wall_in_plane(tank))
        model_error(found,
                    {"*** ERROR IN PANEL MODEL: A WALL OF " + name + " LIES IN THE PLANE OF SYMMETRY THAT CUTS IT.",
                     "    MARK A WALL BETWEEN TWO TANKS ON ONE SIDE ONLY."});
    else if (!tank.full && !core::is_open(tank.panels, 2))
        model_error(found, {"*** ERROR IN TANK DATA: THE LEVEL OF TANK NO." + number(number_of_tank) +
                            " IS ABOVE ITS ROOF. SAY IN HYDTDENS THAT THE TANK IS FULL."});
    else if (volume_gap(one) > 0.01f)
        print_warning(found, "A PANEL OF TANK NO." + number(number_of_tank) +
                                 " SEEMS TO BE MISSING, TURNED, GIVEN TWICE OR BENT.");
    return found.model_errors == before;
}

/// Whether load files split its pressure about a plane behind which it isn't known.
bool lacks_plane_of_loads(const Tank& tank) {
    return !tank.empty && LOGCOM(Option::motions_wanted) && LOGCOM(Option::shell_load_files) &&
           INTCOM(Integer::tank_loads) > 0 &&
           ((INTCOM(Integer::load_symmetry_x) > 0 && !tank.symmetric_x) ||
            (INTCOM(Integer::load_symmetry_y) > 0 && !tank.symmetric_y));
}

void fill(Tank& tank, int number_of_tank, Findings& found) {
    if (tank.empty) return;
    if (!(tank.density > 0))
        return model_error(
            found, {"*** ERROR IN TANK DATA: THE LIQUID OF TANK NO." + number(number_of_tank) + " HAS NO DENSITY."});

    print_comment_heading("COMMENTS ON DATA READ FROM THE TANK PANEL MODEL OF TANK NUMBER :" + number(number_of_tank) +
                          "  IN BODY NUMBER :" + number(1));
    PanelBody counted;
    if (!take_panels(tank, number_of_tank, counted, found)) return;
    if (!holds_liquid(tank, number_of_tank, weigh(tank), found)) return;
    if (tank.full) tank.reference_panels = reference_panels(tank);
    print_counts(", FROM THE TANK PANEL MODEL GENERATOR FOR TANK NUMBER :" + number(number_of_tank) +
                     ", BODY NUMBER :" + number(1),
                 counted, true);
}

}  // namespace

Status read_tanks(Findings& found) {
    tanks.clear();
    if (!tanks_have_panels()) return {};
    const ControlRecord& record = controls(Card::HYDTDENS)[0];
    std::vector<Tank> given = given_tanks(record);
    if (int(given.size()) != record.whole(3)) {
        model_error(found, {"*** ERROR IN TANK DATA: HYDTDENS IS SHORTER THAN ITS NUMBER OF TANKS TELLS."});
        return {};
    }
    if (PanelInput{INTCOM(Integer::panel_input)} != PanelInput::elements) {
        model_error(found, {"*** ERROR IN TANK DATA: TANKS NEED A PANEL MODEL OF FINITE ELEMENTS."});
        return {};
    }
    // The model in hand is that of the last body.
    if (INTCOM(Integer::bodies) > 1)
        if (Status s = GMX9K4(1, Model::panels); !s.done()) return s;
    int number_of_tank = 0;
    for (Tank& tank : given) {
        ++number_of_tank;
        if (tank.load_case != number_of_tank + 1)
            model_error(found, {"*** ERROR IN TANK DATA: TANK NO." + number(number_of_tank) +
                                " MUST HAVE LOADCASE NO." + number(number_of_tank + 1)});
        if (lacks_plane_of_loads(tank))
            model_error(found, {"*** ERROR IN TANK DATA: HYDLIF SPLITS THE LOADS BY SYMMETRY. TANK NO." +
                                number(number_of_tank) + " NEEDS THE SAME PLANES."});
        fill(tank, number_of_tank, found);
    }
    tanks = std::move(given);
    return {};
}

}  // namespace korva
