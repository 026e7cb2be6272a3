/*
 * Collects the pressures on the panels of the sea and the tanks in input axes, ready to be passed
 * to a structural model, and sums those of the sea into loads. TRFKVE first reads surfaces,
 * pressures and motions into a PressureTransfer; its write pass later replaces only the
 * accelerations and uses the axes of the earlier pass. Panels are numbered image by image
 * throughout, and the values of a panel lie together by heading and wave. SUMPAN relies on this
 * layout.
 */
#include "korva/structloads/pressure_transfer.h"

#include <numbers>
#include <utility>

#include "frame/messages.h"
#include "korva/sections/wetted_surfaces.h"
#include "korva/store/body_axes.h"
#include "korva/store/complex_vectors.h"
#include "korva/store/options.h"
#include "korva/store/report.h"
#include "korva/store/tanks.h"

namespace korva {

// Finds the same panel in the image mirrored once more. With 100 panels to an image, panel 230 is
// number 30 of image 2; if image 3 has the wanted signs, the answer is 330. If no image has them,
// the panel itself is returned.
int PressureField::in_image(int panel, bool turn_x, bool turn_y) const {
    const core::Mirror from = images[panel / basic()];
    for (int i = 0; i < int(images.size()); ++i)
        if (images[i].x == (turn_x ? -from.x : from.x) && images[i].y == (turn_y ? -from.y : from.y))
            return i * basic() + panel % basic();
    return panel;
}

namespace {

constexpr real near_surface = 1e-3f;  ///< over L: panels that end this far below the surface still reach it

/// Surfaces with their geometry in input axes.
PressureField field_of(const WettedSurface& surface, const InputAxes& axes, const real origin) {
    const real length = REACOM(Real::length);
    PressureField field;
    field.images = surface.images;
    // The origin is chosen so that the level of the first surface becomes 0. With a length of 100
    // m and that level at 0.1 the origin is -10 m, and a tank filled to 0.05 gets the level -5 m.
    field.level = length * surface.level + origin;
    field.full = surface.full();
    std::vector<int> highest;
    for (const core::Mirror& image : surface.images)
        for (const core::Panel& panel : surface.panels) {
            LoadPanel& p = field.panels.emplace_back();
            bool reaches = false;
            const auto place = [&](const Vec3& at) { return axes.point_from_body(length * image(at)); };
            p.centre = place(panel.centre);
            // The sign is turned because LoadPanel wants the normal into the liquid.
            p.normal = -axes.direction_from_body(image(panel.normal()));
            p.area = length * length * panel.area();
            // Only the total area leaves out panels that carry no load. They remain in the field,
            // where the numbering needs them.
            if (surface.carries_load(panel)) field.area += p.area;
            for (int k = 0; k < 4; ++k) {
                // The corners stand in the panel's plane, about its centre.
                Vec3 corner = panel.centre;
                for (int i = 0; i < 3; ++i)
                    corner[i] += panel.axes(0, i) * panel.xv[k] + panel.axes(1, i) * panel.yv[k];
                p.corner[k] = place(corner);
                // Compared before the image and the scaling, in units of the length: at 200 m a
                // corner less than 0.2 m below the surface reaches it. One such corner is enough.
                reaches |= corner[2] > surface.level - near_surface;
            }
            if (reaches) highest.push_back(int(field.panels.size()) - 1);
        }
    field.search = PanelSearch(field.panels);
    // Searches a part of the panels but gives numbers that count in the whole field, as the other
    // search does.
    field.at_surface = PanelSearch(field.panels, std::move(highest));
    return field;
}

/// Adds what the motion of a body changes in the hydrostatic pressure.
void add_hydrostatic_change(const WettedSurface& surface, const Vec6c& motion, SurfacePressures& pressures) {
    const auto change = [&](const Vec3& at) { return FHPRES(at, motion, surface.density); };
    // Runs through images and panels in the same order as field_of, which is what ties a pressure
    // to its panel.
    std::size_t i = 0;
    for (std::size_t side = 0; side < surface.images.size(); ++side) {
        // In a full tank the pressure is measured against a reference point, so the change at that
        // point is taken off everywhere. Other surfaces have 0 here.
        const cplx reference = surface.full() ? change(surface.reference[side]) : cplx();
        for (const core::Panel& panel : surface.panels)
            pressures[i++] += change(surface.images[side](panel.centre)) - reference;
    }
}

// The zeros set first are the result for a wave without panel results, which is not an error.
// Otherwise the hydrostatic change is added on top of the pressures read, so it has to come last.
Status read_wave(const WettedSurface& surface, int wave, int heading, SurfacePressures& pressures) {
    pressures.assign(surface.panels.size() * surface.images.size(), {});
    if (!has_panel_results(wave)) return {};
    if (surface.tank >= 0)
        pressures = tank_pressures(surface, wave, heading);
    else if (Status s = read_hull_pressures(surface, Record::panel_pressures, wave, heading, pressures); !s.done())
        return s;
    if (!LOGCOM(Option::motions_wanted)) return {};
    Vec6c motion;
    if (Status s = PGHYD(Get::record, Record::motions, {wave, heading, 1}, reals(motion)); !s.done()) return s;
    add_hydrostatic_change(surface, motion, pressures);
    return {};
}

Status read_values(const WettedSurface& surface, PressureField& field) {
    const int headings = INTCOM(Integer::headings);
    field.waves = int(ARRCOM(RealRow::frequencies).size());
    const std::size_t of_panel = std::size_t(headings) * field.waves;
    field.values.assign(field.panels.size() * of_panel, {});
    SurfacePressures pressures;
    for (int heading = 0; heading < headings; ++heading)
        for (int wave = 0; wave < field.waves; ++wave) {
            if (Status s = read_wave(surface, wave + 1, heading + 1, pressures); !s.done()) return s;
            // With 3 headings and 10 waves, panel 2 at heading 1 and wave 4 stands at 2 * 30 + 10
            // + 4 = 74, all counted from 0. Records count waves and headings from 1.
            for (std::size_t p = 0; p < pressures.size(); ++p)
                field.values[p * of_panel + std::size_t(heading) * field.waves + wave] = pressures[p];
        }
    return {};
}

Status read_all_pressures(PressureTransfer& transfer) {
    transfer = {};
    transfer.axes = InputAxes::of_run();
    std::vector<WettedSurface> surfaces;
    if (Status s = read_surfaces(surfaces); !s.done()) return s;
    // Has to be known before the loop, as the levels of all fields refer to it.
    transfer.origin = -REACOM(Real::length) * surfaces[0].level;
    transfer.tanks.resize(tanks.size());
    for (const WettedSurface& surface : surfaces) {
        PressureField& field = surface.tank < 0 ? transfer.sea : transfer.tanks[surface.tank];
        field = field_of(surface, transfer.axes, transfer.origin);
        if (LOGCOM(Option::dynamic_loads))
            if (Status s = read_values(surface, field); !s.done()) return s;
    }
    const bool wanted = LOGCOM(Option::dynamic_loads) || LOGCOM(Option::dynamic_accelerations);
    if (wanted && LOGCOM(Option::motions_wanted) && !LOGCOM(Option::data_check))
        if (Status s = read_body_motions(Record::motions, transfer.axes, transfer.motions); !s.done()) return s;
    // Until the write pass brings the relieved motions, the accelerations follow from the motions
    // as read.
    transfer.accelerated = transfer.motions;
    return {};
}

}  // namespace

// The write pass keeps the surfaces and pressures and needs the axes that the reading pass has
// set, so it can't come first. Any other pass starts again from an empty transfer.
Status TRFKVE(LoadPass pass, PressureTransfer& transfer) {
    const Trace trace("TRFKVE");
    const Status status = pass == LoadPass::write
                              ? read_body_motions(Record::relieved_motions, transfer.axes, transfer.accelerated)
                              : read_all_pressures(transfer);
    return status.done() ? status : frame::called_from("TRFKVE", status);
}

// Sums ----------------------------------------------------------------------------------------------------------------

namespace {

void print_sums(const LoadSums& sums, int waves, int headings) {
    records::File& file = print_file();
    print_lines({"1", "", "", "    SUM OF CALCULATED LOADS ON THE PANEL MODEL",
                 "    ------------------------------------------", "", "", "", "",
                 "    EXPLANATION:", "    ------------", ""});
    WaveLine::explain(file);
    empty_lines(3);
    file.write("(55X,A)", "        FX          FY          FZ          MX          MY          MZ");
    print_lines({"", "", "", "    DYNAMIC:", "    --------", "", "    HDG         WL      OMG     FRQ     PER", ""});
    // The inner loop sets the wave back to 0 for each heading, since both counters live in the
    // same WaveCase.
    for (WaveCase at; at.heading < headings; ++at.heading)
        for (at.wave = 0; at.wave < waves; ++at.wave) {
            const WaveLine w(at);
            const Vec6c& sum = sums.at(at);
            file.write("(3X,F7.2,F12.2,F7.3,1X,F7.3,1X,F7.3,9X,A,1P,6E12.4)", w.heading, w.length, w.omega, w.frequency,
                       w.period, "  RE ", real_part(sum));
            file.write("(56X,A,1P,6E12.4)", "IM ", imaginary_part(sum));
            empty_lines(1);
        }
}

}  // namespace

// Works out the load of a unit pressure on a panel once and multiplies it with the pressure of
// every heading and wave. Tanks are not part of these sums.
LoadSums SUMPAN(const PressureTransfer& transfer) {
    const PressureField& sea = transfer.sea;
    const int headings = INTCOM(Integer::headings);
    const bool steps = !ARRCOM(RealRow::phase_angles).empty();
    // Added up in double precision, because the loads of many panels largely cancel and single
    // precision would lose digits.
    std::vector<Fixed<cplxd, 6, 1>> totals(std::size_t(headings) * sea.waves);
    for (std::size_t p = 0; p < sea.panels.size(); ++p) {
        const LoadPanel& panel = sea.panels[p];
        const Vec6c unit = transfer.axes.pressure_load(panel.centre, panel.normal, panel.area);
        for (std::size_t w = 0; w < totals.size(); ++w) {
            const cplxd pressure = sea.values[p * totals.size() + w];
            for (int i = 0; i < 6; ++i) totals[w][i] += double(unit[i].real()) * pressure;
        }
    }
    LoadSums sums(sea.waves, headings, 1);
    const real weight = REACOM(Real::density) * REACOM(Real::gravity);
    for (WaveCase at; at.heading < headings; ++at.heading)
        for (at.wave = 0; at.wave < sea.waves; ++at.wave) {
            // Pressures are stored over density times gravity. In time steps the sum also takes
            // the amplitude of the wave: 1025 * 9.81 * 2 m gives a factor of about 20110, against
            // 10055 without it.
            const real scale = steps ? weight * ARRCOM(RealRow::amplitudes)[at.wave] : weight;
            const auto& total = totals[std::size_t(at.heading) * sea.waves + at.wave];
            for (int i = 0; i < 6; ++i) sums.at(at)[i] = cplx(double(scale) * total[i]);
        }
    if (LOGCOM(Option::gravity_in_accelerations)) print_sums(sums, sea.waves, headings);
    return sums;
}

}  // namespace korva
