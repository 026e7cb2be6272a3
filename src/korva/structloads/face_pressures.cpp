#include "korva/structloads/face_pressures.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "korva/store/options.h"
#include "korva/store/run_block.h"
#include "korva/store/tanks.h"

namespace korva {

namespace {

constexpr real dry = 1e-5f;         ///< a face with a smaller wetted share
constexpr real hardly_cut = 0.02f;  ///< a surface that cuts off a smaller share runs along the edge

real water_weight() { return REACOM(Real::density) * REACOM(Real::gravity); }

}  // namespace

FacePressures::FacePressures(PressureTransfer& transfer, const LoadCases& cases)
    : transfer_(transfer),
      cases_(cases),
      tolerance_{std::max(REACOM(Real::match_distance), 0.01f), std::max(REACOM(Real::match_angle), 0.1f)},
      by_elevation_(INTCOM(Integer::by_elevation) > 0 && cases.steps > 0),
      sums_(cases.waves, cases.headings, conditions()) {}

void FacePressures::rewind() {
    next_ = 0;
    sums_ = LoadSums(cases_.waves, cases_.headings, conditions());
}

// Records -------------------------------------------------------------------------------------------------------------

void FacePressures::write(const ShellFace& face, int load_case, std::span<const real> at_nodes) {
    const bool complex = int(at_nodes.size()) > face.nodes;
    file_->add("BEUSLO",
               {real(load_case), 1, complex ? 1.0f : 0.0f, 0, real(face.element), real(face.nodes), 0, real(face.code)},
               {at_nodes});
}

void FacePressures::BEUSTA(const ShellFace& face, real level, real density) {
    if (transfer_.height(face.centre) - level > 0) return;
    const real weight = density * REACOM(Real::gravity);
    std::array<real, 8> values{};
    for (int i = 0; i < face.nodes; ++i)
        values[i] = face.side * std::max(0.0f, weight * (level - transfer_.height(face.node[i])));
    write(face, cases_.number(cases_.still, occurrence_), std::span(values).first(face.nodes));
}

// Matching ------------------------------------------------------------------------------------------------------------

/// How much of the pressure a face gets. False: it has no area.
bool FacePressures::set_wetted(const ShellFace& face, const PressureField& field, FaceMatch& match) const {
    const bool of_tank = !transfer_.is_sea(field);
    // The roof of a full tank is wet, whatever its level is rounded to.
    const real level = field.level + (field.full ? 1e-4f * REACOM(Real::length) : 0);
    match.wetted = WETFRC(face, transfer_, level);
    if (match.wetted < 0) return false;
    const real over = transfer_.height(face.centre) - level;
    if (!LOGCOM(Option::wetted_fraction) && over != 0) {
        const real whole = over < 0 ? 1 : 0;
        const bool surface_moves = !of_tank && (LOGCOM(Option::splash_zone) || by_elevation_);
        match.rounded = !surface_moves && std::abs(match.wetted - whole) > hardly_cut;
        match.wetted = whole;
    }
    if (!LOGCOM(Option::splash_zone) || of_tank || cases_.waves == 0) return true;
    const real h = ARRCOM(RealRow::amplitudes)[std::max(place_of_wave(1), 1) - 1];  // that wave may be left out
    const real x = face.centre[0];
    if (std::abs(over) > h || x < RUNCOM.result_low || x > RUNCOM.result_high) {
        match.wetted = over < 0 ? 1 : 0;
        return true;
    }
    match.wetted = (h - over) / (2 * h);
    return true;
}

/// The panel that tells the elevation at a face: the nearest at the surface that looks the same way. As hulls lean, it
/// may stand as far aside as the face is high.
PanelMatch FacePressures::panel_at_surface(const ShellFace& face, PressureField& field) const {
    const Vec3 point = transfer_.at_height(face.centre, field.level);
    PanelMatch match = PANMAT(field.panels, field.at_surface, {point, face.normal},
                              {.distance = std::numeric_limits<real>::max(), .angle = tolerance_.angle});
    if (match.panel < 0) return match;
    const LoadPanel& panel = field.panels[match.panel];
    const real size = norm(panel.corner[2] - panel.corner[0]);
    if (norm(panel.centre - point) > norm(face.centre - point) + size) match.panel = -1;
    return match;
}

FaceMatch FacePressures::match(const ShellFace& face, PressureField& field) const {
    FaceMatch match;
    if (!set_wetted(face, field, match)) {
        match.degenerate = true;
        match.wetted = 0;
        return match;
    }
    // Panels end at the surface: the centre of a face that reaches over it may lie outside of them.
    const bool by_share = LOGCOM(Option::wetted_fraction) || !tanks.empty();
    const bool of_tank = !transfer_.is_sea(field);
    if (match.wetted <= dry)
        match.wetted = 0;
    else if (LOGCOM(Option::splash_zone) && !of_tank && transfer_.height(face.centre) > field.level)
        match.found = panel_at_surface(face, field);
    else
        match.found =
            PANMAT(field.panels, field.search, {face.centre, face.normal, by_share ? match.wetted : 1}, tolerance_);
    if (by_elevation_ && !of_tank) match.at_waterline = panel_at_surface(face, field).panel;
    return match;
}

// Waves ---------------------------------------------------------------------------------------------------------------

/// The part of the pressure on a panel that behaves as `c` tells about the planes of symmetry.
cplx FacePressures::SYMVAR(const PressureField& field, int panel, const WaveCase& w, const SymmetryCondition& c) const {
    const auto at = [&](bool x, bool y) { return field.at(field.in_image(panel, x, y), w); };
    const auto about_xz = [&](bool x) {
        return c.xz == 0 ? at(x, false) : 0.5f * (at(x, false) + real(c.xz) * at(x, true));
    };
    return c.yz == 0 ? about_xz(false) : 0.5f * (about_xz(false) + real(c.yz) * about_xz(true));
}

void FacePressures::add_to_sums(const ShellFace& face, const WaveCase& at, cplx pressure) {
    sums_.at(at, at.condition) += pressure * transfer_.axes.pressure_load(face.centre, face.normal, face.area);
}

/// Pressure at a time step near the surface: that of the elevation above still water, and none where the wave has left
/// the face dry.
void FacePressures::write_elevated(const ShellFace& face, const PressureField& field, const FaceMatch& match,
                                   const WaveCase& at) {
    const SymmetryCondition& c = symmetry_conditions(cases_.symmetry_code)[at.condition];
    const auto value = [&](int panel, int step) {
        return panel < 0 ? 0 : (time_step_factor(at.wave, step) * SYMVAR(field, panel, at, c)).real();
    };
    const real over = transfer_.height(face.centre) - field.level;
    // The pressure at the waterline holds the body's own motion, unless hydrostatic changes are left out.
    const cplx rise = LOGCOM(Option::hydrostatic_pressure_change) || transfer_.motions.values.empty()
                          ? cplx()
                          : VERMOT(transfer_.motions.at(at), face.centre, transfer_.axes.gravity);
    for (int step = 0; step < cases_.steps; ++step) {
        const real elevation = value(match.at_waterline, step);
        real head = over >= 0 ? elevation : value(match.found.panel, step);
        if (elevation <= over + (time_step_factor(at.wave, step) * rise).real()) head = 0;
        std::array<real, 8> values;
        values.fill(face.side * head * water_weight());
        WaveCase place = at;
        place.step = step;
        write(face, cases_.number(cases_.dynamic, occurrence_, place), std::span(values).first(face.nodes));
    }
}

const FaceMatch& FacePressures::BEUDYN(const ShellFace& face, PressureField& field) {
    if (next_ == matches_.size()) matches_.push_back(match(face, field));
    const FaceMatch& m = matches_[next_++];
    const bool elevated = by_elevation_ && transfer_.is_sea(field);
    const bool is_dry = m.wetted <= 0;
    if (m.degenerate || (m.found.panel < 0 && !(is_dry && elevated))) return m;
    if (elevated && m.at_waterline < 0 && transfer_.height(face.centre) >= field.level) return m;

    const std::vector<SymmetryCondition>& conditions = symmetry_conditions(cases_.symmetry_code);
    for (WaveCase at; at.heading < cases_.headings; ++at.heading)
        for (at.wave = 0; at.wave < cases_.waves; ++at.wave)
            for (at.condition = 0; at.condition < int(conditions.size()); ++at.condition) {
                cplx pressure = 0;
                if (m.found.panel >= 0)
                    pressure = m.wetted * water_weight() * SYMVAR(field, m.found.panel, at, conditions[at.condition]);
                add_to_sums(face, at, cases_.steps > 0 ? ARRCOM(RealRow::amplitudes)[at.wave] * pressure : pressure);
                if (elevated)
                    write_elevated(face, field, m, at);
                else
                    write_amplitude(face, at, pressure);
            }
    return m;
}

void FacePressures::write_amplitude(const ShellFace& face, WaveCase at, cplx pressure) {
    std::array<real, 16> values;
    const auto first = values.begin(), second = first + face.nodes;
    if (cases_.steps == 0) {
        std::fill(first, second, face.side * pressure.real());
        std::fill(second, second + face.nodes, face.side * pressure.imag());
        write(face, cases_.number(cases_.dynamic, occurrence_, at), std::span(values).first(2 * face.nodes));
        return;
    }
    for (at.step = 0; at.step < cases_.steps; ++at.step) {
        std::fill(first, second, face.side * (time_step_factor(at.wave, at.step) * pressure).real());
        write(face, cases_.number(cases_.dynamic, occurrence_, at), std::span(values).first(face.nodes));
    }
}

}  // namespace korva
