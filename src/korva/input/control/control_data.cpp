/*
 * Turns the control records into one ControlData that the checks and the analysis can read.
 * read_control_data starts from the directives of korvaA1 and lets one reader after another fill
 * in its part; the later ones use what the earlier ones set, so their order counts. The rewrite
 * functions change single fields of korvaA1 afterwards, and two questions about waves,
 * goes_to_panels and feels_bottom, go back to the records when asked.
 */
#include "korva/input/control/control_data.h"

#include <algorithm>
#include <cmath>

#include "korva/store/angles.h"
#include "numerics/waves.h"

namespace korva {

// Read_bodies gives the code to every body as its motion. An IMOT other than 0, 1 or 2 becomes -1
// and is not refused here.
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

// Rounds to a whole number, and takes 0.1 when that leaves nothing: 2.6 becomes 3, but 0.4 rounds
// to 0 and becomes 0.1. Blank and negative fields also give 0.1.
real tolerance(real given) {
    const real rounded = std::round(given);
    return rounded < 1e-6f ? 0.1f : rounded;
}

// Shared by reading and rewriting, so both use the same field.
constexpr int field_of_IRES = 2, field_of_ISLIN = 13;

}  // namespace

// Reads the record anew at each call. The initialisers must stay in the order in which Directives
// declares its members, or the code won't compile.
Directives read_directives() {
    const ControlRecord& a1 = control(Card::korvaA1);
    return {.ISTOP = a1.whole(1),
            .IRES = a1.whole(field_of_IRES),
            .IMOT = a1.whole(3),
            .IDRIFT = a1.whole(4),
            .IS = a1.whole(5),
            .ISES = a1.whole(6),
            .IGRIF = a1.whole(7),
            .IPRSW = a1.whole(8),
            .TOLWL = tolerance(a1(9)),
            .TOLCG = tolerance(a1(10)),
            .WLCR = std::round(a1(11)),
            .damping_mode = a1(12),
            .ISLIN = a1.whole(field_of_ISLIN),
            .drag_limits = a1.vector(14),
            .IFLUCT = a1.whole(17),
            .IWADD = a1.whole(18),
            .ISADEX = a1.whole(19),
            .member_forces_on_file = a1.whole(20) == 1};
}

// A ControlData that was read before has its own copy and keeps the old value.
void rewrite_IRES(int IRES) { rewrite(Card::korvaA1, field_of_IRES, real(IRES)); }
void rewrite_ISLIN(int ISLIN) { rewrite(Card::korvaA1, field_of_ISLIN, real(ISLIN)); }

namespace {

void read_water(ControlData& d) {
    const ControlRecord& a2 = control(Card::korvaA2);
    d.depth = a2(water_field::depth);
    d.DISTOL = a2(water_field::match_distance);
    d.AMP = a2(water_field::drag_amplitude);
    d.gravity = a2(water_field::gravity);
    // The angle is given in radians and kept in degrees: 0.01 becomes about 0.57.
    d.ANGTOL = a2(water_field::match_angle) * degrees_in_radian;
}

void read_solver(ControlData& d) {
    d.IDOPT = control(Card::korvaD1).whole(step_field::wave);
    d.IDRAG = control(Card::korvaD1).whole(step_field::drag);
    // Taken only if there is exactly one record; otherwise the solver fields keep the values that
    // ControlData starts with.
    if (count(Card::HYDPOTT) == 1) {
        const ControlRecord& solver = control(Card::HYDPOTT);
        d.ISOLV = solver.whole(solver_field::method);
        d.IQUAD = solver.whole(solver_field::quadrature);
        d.ILOG = solver.whole(solver_field::logarithm);
        d.IDIAG = solver.whole(solver_field::panel_size);
        d.IRR = solver.whole(solver_field::irregular);
    }
    // Sets the flag and tests it in one statement. Only the first record counts.
    if (d.second_order = count(Card::HYD2POTT) > 0; d.second_order) {
        const ControlRecord& second = controls(Card::HYD2POTT).front();
        d.second_order_switches[0] = second.whole(second_field::radiation);
        d.second_order_switches[1] = second.whole(second_field::diffraction);
        d.sum_frequencies = second.whole(second_field::sums);
        d.difference_frequencies = second.whole(second_field::differences);
    }
}

/// Which cases go on the load files: HYDLIF tells it in detail, korvaA9 with one code.
void read_load_transfer(ControlData& d) {
    const ControlRecord& a9 = control(Card::korvaA9);
    d.IANCOF = a9.whole(transfer_field::moorings);
    d.IADDMA = a9.whole(transfer_field::added_mass);
    d.IDYNLO = a9.whole(transfer_field::load_cases);
    d.IEIGEN = a9.whole(transfer_field::natural_periods);
    // References into the array, so that setting them below changes the switches themselves.
    int& static_loads = d.load_switches[load_switch::still_water];
    int& dynamic_loads = d.load_switches[load_switch::waves];
    int& accelerations = d.load_switches[load_switch::accelerations];
    if (const ControlRecord& details = control(Card::HYDLIF); details.given()) {
        d.ISYMX = details.whole(load_field::symmetry_x);
        d.ISYMY = details.whole(load_field::symmetry_y);
        // If neither flag is above 0 both become 0, so negative values don't reach the checks as a
        // request.
        if (d.ISYMX <= 0 && d.ISYMY <= 0) d.ISYMX = d.ISYMY = 0;
        d.acceleration_code = details.whole(load_field::accelerations);
        constexpr int left_out = -1;  // as is anything below it
        for (int i = 0; i < int(d.load_switches.size()); ++i)
            d.load_switches[i] = std::max(details.whole(load_field::first_load_case + i), left_out);
        // Gives IDYNLO the value that fits the switches, in place of that from korvaA9: 3 without
        // waves, 1 without still water, 2 with both. Waves are tested first, so leaving out both
        // gives 3.
        d.IDYNLO = dynamic_loads == left_out ? 3 : static_loads == left_out ? 1 : 2;
        return;
    }
    d.load_switches[0] = 1;
    // Without HYDLIF the code works the other way and sets the switches: 1 leaves out still water,
    // 3 leaves out waves and accelerations.
    if (d.IDYNLO == 1) static_loads = -1;
    if (d.IDYNLO == 3) dynamic_loads = accelerations = -1;
}

void read_bodies(ControlData& d) {
    const ControlRecord& tops = control(Card::korvaA8);
    d.morison_top = tops.whole(model_field::members);
    d.panel_top = tops.whole(model_field::panels);
    d.structure_top = tops.whole(model_field::structure);
    d.mass_top = tops.whole(model_field::mass);

    d.panel_input = panel_input();
    d.body_given = count(Card::HYDSTRID) > 0;
    // There is at least one body, so body[0] exists even without HYDSTRID.
    d.bodies = std::max(1, count(Card::HYDSTRID));
    d.body.assign(d.bodies, {.motion = motion_code(d.IMOT)});
    // korvaA8 names the panels of the first body only. A HYDMODID in the loop below may replace
    // them.
    d.body[0].panel_top = d.panel_top;
    for (int b = 0; b < d.bodies; ++b) {
        const ControlRecord& model = control(Card::HYDMODID, b + 1, int(d.panel_input));
        if (!model.given()) continue;
        // With other panel input and no HYDSTRID, the number from korvaA8 stays.
        if (d.panel_input == PanelInput::elements || d.body_given) d.body[b].panel_top = model.whole(placed_field::top);
        d.body[b].mirrored = model.whole(placed_field::symmetry_x) > 0 || model.whole(placed_field::symmetry_y) > 0;
    }
    // Copied back because the loop may have changed it. It must come before panel_model is worked
    // out from it.
    d.panel_top = d.body[0].panel_top;
    d.morison_model = d.morison_top >= 1;
    d.panel_model = d.panel_top >= 1 || d.panel_input != PanelInput::elements;
}

/// The mass model counts where the input gives no other mass. A fixed structure needs none.
void read_mass(ControlData& d) {
    // The first source that fits wins: a matrix, then values, then the members, then the mass
    // model. It needs morison_model and mass_top, so read_bodies must have run. If none fits, mass
    // keeps its starting value, which the checks report for a moving body.
    if (std::ranges::any_of(controls(Card::W1MATRIX), is_mass_of_body_1))
        d.mass = MassCode::matrix;
    else if (control(Card::korvaA3)(10) > 1e-6f)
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
    d.spreading = d.headings > 0 && given_headings()[0].weight != 1;
    const std::vector<GivenWave> waves = given_waves();
    d.waves = int(waves.size());
    // The first wave's measure stands for all of them, and is 0 when there are no waves.
    d.wave_measure = waves.empty() ? 0 : waves[0].measure;
    d.sections = count(Card::korvaA6);
    d.kinematics_points = count(Card::korvaD2);
    d.dual = count(Card::korvaC2) > 0;
    d.time_steps = count(Card::korvaD1) > 0;
    return d;
}

// Without korvaC2 every wave goes to the panels. With it the critical length itself still does:
// for a WLCR of 100, a length of 100 goes and 101 does not.
bool goes_to_panels(real length) { return count(Card::korvaC2) == 0 || length <= read_directives().WLCR; }

// Asks whether the panels need finite depth. One wave that has it by itself settles the matter;
// waves judged by their length also count, unless the depth is too large for the shortest wave.
bool feels_bottom(const ControlData& d) {
    if (d.depth < 1e-6f) return false;
    constexpr real deepest = 1e4f;  // K times the depth: more stands for deep water, and gadro refuses 1E5
    real shortest = 0;              // its K
    bool any_by_length = false;
    for (const GivenWave& wave : given_waves()) {
        const numerics::WaveMeasures measures =
            numerics::WAVCNV(wave.value, numerics::WaveMeasure(wave.measure), d.depth, d.gravity, 1e-6f);
        // Waves left to Morison theory have no say, neither in the answer nor in the largest K.
        if (!goes_to_panels(measures.length)) continue;
        if (wave.has_finite_depth(measures.length, d.depth)) return true;
        // K is omega squared over gravity and grows as waves get shorter, so the largest value
        // belongs to the shortest wave.
        shortest = std::max(shortest, measures.omega * measures.omega / d.gravity);
        any_by_length = any_by_length || wave.water == WaterDepth::by_wave_length;
    }
    // With a period of 1 s and gravity 9.81, K is about 4.02. A depth of 100 gives 402 and passes;
    // a depth of 3000 gives about 12070 and counts as deep water.
    return any_by_length && shortest * d.depth <= deepest;
}

}  // namespace korva
