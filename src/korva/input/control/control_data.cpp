#include "korva/input/control/control_data.h"

#include <algorithm>
#include <cmath>

#include "korva/store/angles.h"
#include "numerics/waves.h"

namespace korva {

int motion_code(int IMOT) {
    switch (IMOT) {
        case 0:
            return 1;
        case 1:
            return 10;
        case 2:
            return 0;
        default:
            return -1;
    }
}

namespace {

real tolerance(real given) {
    const real rounded = std::round(given);
    return rounded < 1e-6f ? 0.1f : rounded;
}

constexpr int word_of_IRES = 4;

}  // namespace

Directives read_directives() {
    const ControlRecord& a1 = control(Card::korvaA1);
    return {.ISTOP = a1.whole(3),
            .IRES = a1.whole(word_of_IRES),
            .IMOT = a1.whole(5),
            .IDRIFT = a1.whole(6),
            .IS = a1.whole(7),
            .ISES = a1.whole(8),
            .IGRIF = a1.whole(9),
            .IPRSW = a1.whole(10),
            .TOLWL = tolerance(a1(11)),
            .TOLCG = tolerance(a1(12)),
            .WLCR = std::round(a1(13)),
            .damping_mode = a1(14),
            .ISLIN = a1.whole(15),
            .drag_limits = a1.vector(16),
            .IFLUCT = a1.whole(19),
            .IWADD = a1.whole(20),
            .ISADEX = a1.whole(21),
            .member_forces_on_file = a1.whole(22) == 1};
}

void rewrite_IRES(int IRES) { rewrite(Card::korvaA1, word_of_IRES, real(IRES)); }

namespace {

void read_water(ControlData& d) {
    const ControlRecord& a2 = control(Card::korvaA2);
    d.depth = a2(8);
    d.DISTOL = a2(10);
    d.AMP = a2(11);
    d.gravity = a2(12);
    d.ANGTOL = a2(13) * degrees_in_radian;
}

void read_solver(ControlData& d) {
    if (count(Card::korvaD1) == 1) {
        d.IDOPT = control(Card::korvaD1).whole(3);
        d.IDRAG = control(Card::korvaD1).whole(4);
    }
    if (count(Card::HYDPOTT) == 1) {
        const ControlRecord& solver = control(Card::HYDPOTT);
        d.ISOLV = solver.whole(3);
        d.IQUAD = solver.whole(6);
        d.ILOG = solver.whole(7);
        d.IDIAG = solver.whole(8);
        d.IRR = solver.whole(17);
    }
    if (d.second_order = count(Card::HYD2POTT) > 0; d.second_order) {
        const ControlRecord& second = controls(Card::HYD2POTT).front();
        d.second_order_switches[0] = second.whole(4);
        d.second_order_switches[1] = second.whole(5);
        d.sum_frequencies = second.whole(12);
        d.difference_frequencies = second.whole(13);
    }
}

/// Which cases go on the load files: HYDLIF tells it in detail, korvaA9 with one code.
void read_load_transfer(ControlData& d) {
    const ControlRecord& a9 = control(Card::korvaA9);
    d.IANCOF = a9.whole(3);
    d.IADDMA = a9.whole(4);
    d.IDYNLO = a9.whole(5);
    d.IEIGEN = a9.whole(6);
    int& static_loads = d.load_switches[load_switch::still_water];
    int& dynamic_loads = d.load_switches[load_switch::waves];
    int& accelerations = d.load_switches[load_switch::accelerations];
    if (const ControlRecord& details = control(Card::HYDLIF); details.given()) {
        d.ISYMX = details.whole(4);
        d.ISYMY = details.whole(5);
        d.acceleration_code = details.whole(6);
        for (int i = 0; i < int(d.load_switches.size()); ++i) d.load_switches[i] = details.whole(7 + i);
        d.IDYNLO = dynamic_loads == -1 ? 3 : static_loads == -1 ? 1 : 2;
        return;
    }
    d.load_switches[0] = 1;
    if (d.IDYNLO == 1) static_loads = -1;
    if (d.IDYNLO == 3) dynamic_loads = accelerations = -1;
}

void read_bodies(ControlData& d) {
    const ControlRecord& tops = control(Card::korvaA8);
    d.morison_top = tops.whole(3);
    d.panel_top = tops.whole(4);
    d.structure_top = tops.whole(5);
    d.mass_top = tops.whole(6);

    d.panel_source = panel_input();
    d.body_given = count(Card::HYDSTRID) > 0;
    d.bodies = std::max(1, count(Card::HYDSTRID));
    d.body.assign(d.bodies, {.motion = motion_code(d.IMOT)});
    d.body[0].panel_top = d.panel_top;
    for (int b = 0; b < d.bodies; ++b) {
        const ControlRecord& model = control(Card::HYDMODID, b + 1, int(d.panel_source));
        if (!model.given()) continue;
        if (d.panel_source == PanelInput::elements || d.body_given) d.body[b].panel_top = model.whole(4);
        d.body[b].mirrored = model.whole(5) > 0 || model.whole(6) > 0;
    }
    d.panel_top = d.body[0].panel_top;
    d.morison_model = d.morison_top >= 1;
    d.panel_model = d.panel_top >= 1 || d.panel_source != PanelInput::elements;
}

/// The mass model counts where the input gives no other mass. A fixed structure needs none.
void read_mass(ControlData& d) {
    const auto of_body_1 = [](const ControlRecord& m) {
        return GivenMatrix{m.whole(6)} == GivenMatrix::mass && m.whole(3) == 1 && m.whole(4) == 1;
    };
    if (std::ranges::any_of(controls(Card::W1MATRIX), of_body_1))
        d.mass = MassCode::matrix;
    else if (control(Card::korvaA3)(12) > 1e-6f)
        d.mass = MassCode::values;
    else if (count(Card::korvaA3) == 0 && d.morison_model)
        d.mass = MassCode::morison_model;
    else if (d.mass_top >= 1 && (d.moves() || count(Card::korvaA3) > 0))
        d.mass = MassCode::mass_model;
}

}  // namespace

ControlData read_control_data() {
    ControlData d{read_directives()};
    read_water(d);
    read_solver(d);
    read_load_transfer(d);
    read_bodies(d);
    read_mass(d);
    d.headings = int(given_headings().size());
    d.spreading = d.headings > 0 && given_headings()[0](4) != 1;
    const std::vector<GivenWave> waves = given_waves();
    d.waves = int(waves.size());
    d.wave_measure = waves.empty() ? 0 : waves[0].measure;
    d.sections = count(Card::korvaA6);
    d.kinematics_points = count(Card::korvaD2);
    d.dual = count(Card::korvaC2) > 0;
    d.time_steps = count(Card::korvaD1) > 0;
    return d;
}

bool feels_bottom(const ControlData& d) {
    if (d.depth < 1e-6f) return false;
    constexpr real deepest = 1e4f;  // K times the depth: more stands for deep water, and gadro refuses 1E5
    real shortest = 0;              // its K
    bool any_finite = false, any_long = false;
    for (const GivenWave& wave : given_waves()) {
        const numerics::WaveMeasures measures =
            numerics::WAVCNV(wave.value, numerics::WaveMeasure(wave.measure), d.depth, d.gravity, 1e-6f);
        if (d.dual && measures.length > d.WLCR) continue;  // it is left to Morison's equation
        shortest = std::max(shortest, measures.omega * measures.omega / d.gravity);
        any_finite = any_finite || wave.depth != 2;
        any_long = any_long || (wave.depth == 0 ? measures.length / 2 > d.depth : wave.depth != 2);
    }
    return any_long || (any_finite && shortest * d.depth <= deepest);
}

}  // namespace korva
