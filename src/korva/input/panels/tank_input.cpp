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
#include "korva/input/control/transfer.h"
#include "korva/input/panels/panel_generator.h"
#include "korva/store/body_axes.h"
#include "korva/store/model_databases.h"
#include "korva/store/report.h"
#include "korva/store/tanks.h"

namespace korva {

using namespace modes;

namespace {

constexpr int with_panels = 2;       // mode of HYDTDENS
constexpr int head = 4, values = 8;  // words of the record, and of each tank in it
enum Filling { to_level = 0, filled = 1, emptied = 2 };

/// One tank as the input gives it.
struct TankInput {
    int load_case = 0, filling = 0;
    real density = 0;
    Vec3 surface;  ///< a point of the liquid's surface, in input axes
    bool half_x = false, half_y = false;
};

std::vector<TankInput> given_tanks(const ControlRecord& record) {
    std::vector<TankInput> given;
    const int tanks = std::min(record.whole(3), (record.length() - head) / values);
    for (int first = head + 1; int(given.size()) < tanks; first += values)
        given.push_back({.load_case = record.whole(first),
                         .filling = record.whole(first + 2),
                         .density = record(first + 1),
                         .surface = record.vector(first + 3),
                         .half_x = record.whole(first + 6) == 1,
                         .half_y = record.whole(first + 7) == 1});
    return given;
}

/// The panel of a full tank from which its pressure is counted: that nearest to the middle of its roof.
int reference_panel(const Tank& tank) {
    constexpr real far = std::numeric_limits<real>::max();
    Vec3 low{{far, far, far}}, high{{-far, -far, -far}};
    for (const core::Panel& panel : tank.panels)
        for (int i = 0; i < 3; ++i) {
            low[i] = std::min(low[i], panel.centre[i]);
            high[i] = std::max(high[i], panel.centre[i]);
        }
    Vec3 middle{{(low[0] + high[0]) / 2, (low[1] + high[1]) / 2, high[2]}};
    if (tank.symmetric_x && core::is_open(tank.panels, 0)) middle[0] = 0;
    if (tank.symmetric_y && core::is_open(tank.panels, 1)) middle[1] = 0;
    const auto distance = [&middle](const core::Panel& panel) { return norm(panel.centre - middle); };
    return 1 + int(std::ranges::min_element(tank.panels, {}, distance) - tank.panels.begin());
}

/// Volume, centres and mass of the liquid, and what it takes from the stability of its body. Returns what the given
/// tank has alone, without those behind planes that don't cut it.
core::Hydrostatics weigh(Tank& tank) {
    const real L = REACOM(Real::length);
    const bool another_x = tank.symmetric_x && !core::is_open(tank.panels, 0),
               another_y = tank.symmetric_y && !core::is_open(tank.panels, 1);
    const core::Hydrostatics one = core::integrate_hydrostatics(tank.panels,
                                                                {.isx = tank.symmetric_x && !another_x,
                                                                 .isy = tank.symmetric_y && !another_y,
                                                                 .position = {{0, 0, -tank.level / L}},
                                                                 .rotation = 0},
                                                                {.sides_only = true});
    const Mat6& C = one.restoring;
    const bool has_surface = core::is_open(tank.panels, 2);
    for (int code = 1; code <= 4; ++code) {
        const core::Mirror image(code);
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

/// Whether the panels and the surface of the liquid enclose it. `one`: see weigh().
bool encloses(const Tank& tank, const core::Hydrostatics& one) {
    const bool open_x = core::is_open(tank.panels, 0), open_y = core::is_open(tank.panels, 1);
    if ((open_x && !tank.symmetric_x) || (open_y && !tank.symmetric_y)) return false;
    if (tank.full) return !core::is_open(tank.panels, 2);
    // Heights count from the surface, which has no part in the volume from them.
    return std::abs(one.estimates[2] - one.volume) < real(0.05) * std::abs(one.volume);
}

/// Whether a wall lies in a plane at which the tank is mirrored. The panels of its mirror image lie there, too, and
/// each takes the other away: both tanks would be one.
bool has_wall_in_plane(const Tank& tank) {
    const std::array<bool, 2> mirrored{tank.symmetric_x, tank.symmetric_y};
    return std::ranges::any_of(tank.panels, [&](const core::Panel& panel) {
        const auto lies_in = [&](int axis) {
            return mirrored[axis] && std::abs(panel.centre[axis]) < 1e-5f && std::abs(panel.normal()[axis]) > 0.999f;
        };
        return lies_in(0) || lies_in(1);
    });
}

void fill(Tank& tank, int number_of_tank, const TankInput& given, Findings& found) {
    const real L = REACOM(Real::length);
    tank.density = given.density;
    tank.empty = given.filling == emptied;
    tank.full = given.filling == filled;
    tank.symmetric_x = given.half_x;
    tank.symmetric_y = given.half_y;
    tank.level = TRFBD1(given.surface)[2] + (tank.full ? 0.01f * L : 0);
    if (tank.empty) return;
    if (!(tank.density > 0))
        return model_error(
            found, {"*** ERROR IN TANK DATA: THE LIQUID OF TANK NO." + number(number_of_tank) + " HAS NO DENSITY."});

    print_comment_heading("COMMENTS ON DATA READ FROM THE TANK PANEL MODEL OF TANK NUMBER :" + number(number_of_tank) +
                          "  IN BODY NUMBER :" + number(1));
    Liquid liquid{
        .load_case = given.load_case, .level = tank.level / L, .bed = {}, .isx = given.half_x, .isy = given.half_y};
    if (tank.full) liquid.level.reset();
    std::vector<BasicPanel> panels;
    PanelBody counted;
    panels_on_marked_faces(1, liquid, panels, counted.elements, found);
    counted.count = int(panels.size());
    if (panels.empty())
        return model_error(
            found, {"*** ERROR IN PANEL MODEL: NO PANEL ELEMENT IS FOUND FOR TANK NO." + number(number_of_tank, 6),
                    "    WITH LOADCASE NO." + number(given.load_case, 6)});
    if (!measure(panels, 1, tank.panels, found)) return;
    if (tank.full)  // the point may lie below the roof
        for (const BasicPanel& panel : panels)
            for (const Vec3& corner : panel.vertices) tank.level = std::max(tank.level, L * (corner[2] + 0.01f));
    for (const BasicPanel& panel : panels) {
        tank.sources.push_back(panel.source);
        tank.corners.push_back(panel.vertices);
        for (Vec3& corner : tank.corners.back()) corner[2] -= tank.level / L;
    }
    if (has_wall_in_plane(tank))
        return model_error(found, {"*** ERROR IN PANEL MODEL: A WALL OF TANK NO." + number(number_of_tank, 6) +
                                       " LIES IN A PLANE OF SYMMETRY.",
                                   "    GIVE THE TANKS ON BOTH SIDES OF IT, IN A MODEL WITHOUT THAT PLANE."});
    const core::Hydrostatics one = weigh(tank);
    if (one.volume >= 0)
        return model_error(found,
                           {"*** ERROR IN PANEL MODEL: THE PANELS OF TANK NO." + number(number_of_tank, 6) +
                                " FACE AWAY FROM ITS LIQUID.",
                            "    FIELD 9 OF BEUSLO IS -1 WHERE THE NODES OF A SHELL RUN COUNTER-CLOCKWISE SEEN FROM "
                            "THE LIQUID, 1 WHERE CLOCKWISE."});
    if (!encloses(tank, one))
        return model_error(
            found, {"*** ERROR IN PANEL MODEL: TANK NO." + number(number_of_tank, 6) +
                        " HAS A HOLE, OR PANELS THAT ARE TURNED OR GIVEN TWICE.",
                    "    WALLS REACH UP TO THE LEVEL. A FULL TANK NEEDS SHELLS ON TOP, ONE TOLD AS A HALF ITS FLAG IN "
                    "HYDTDENS."});
    if (!tank.full && !core::is_open(tank.panels, 2))
        return model_error(found, {"*** ERROR IN TANK DATA: THE LEVEL OF TANK NO." + number(number_of_tank) +
                                   " IS ABOVE ITS ROOF. SAY IN HYDTDENS THAT THE TANK IS FULL."});
    if (tank.full) tank.reference_panel = reference_panel(tank);
    print_counts(", FROM THE TANK PANEL MODEL GENERATOR FOR TANK NUMBER :" + number(number_of_tank) +
                     ", BODY NUMBER :" + number(1),
                 counted, true);
}

}  // namespace

Status TRFTFD() {
    const Trace trace("TRFTFD");
    const std::span<const ControlRecord> given = controls(Card::HYDTDENS);
    return given.empty() ? Status{} : PGHYD(Put::create, Record::tank_input, {1}, given[0].words);
}

Status read_tanks(Findings& found) {
    tanks.clear();
    const std::span<const ControlRecord> records = controls(Card::HYDTDENS);
    if (records.empty() || records[0].whole(2) != with_panels) return {};
    const std::vector<TankInput> given = given_tanks(records[0]);
    if (int(given.size()) != records[0].whole(3)) {
        model_error(found, {"*** ERROR IN TANK DATA: HYDTDENS IS SHORTER THAN ITS NUMBER OF TANKS TELLS."});
        return {};
    }
    if (PanelInput{INTCOM(Integer::model_code)} != PanelInput::elements) {
        model_error(found, {"*** ERROR IN TANK DATA: TANKS NEED A PANEL MODEL OF FINITE ELEMENTS."});
        return {};
    }
    // The model in hand is that of the last body.
    if (INTCOM(Integer::bodies) > 1)
        if (Status s = GMX9K4(1, Model::panels); !s.done()) return s;
    for (const TankInput& tank : given) {
        const int number_of_tank = int(tanks.size()) + 1;
        if (tank.load_case != number_of_tank + 1)
            model_error(found, {"*** ERROR IN TANK DATA: TANK NO." + number(number_of_tank) +
                                " MUST HAVE LOADCASE NO." + number(number_of_tank + 1)});
        fill(tanks.emplace_back(), number_of_tank, tank, found);
    }
    return {};
}

}  // namespace korva
