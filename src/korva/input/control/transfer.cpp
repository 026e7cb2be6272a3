// TRFDAT itself, and the records that one place takes whole.
#include "korva/input/control/transfer.h"

#include <array>
#include <cmath>
#include <string>

#include "frame/messages.h"
#include "korva/input/check_report.h"
#include "korva/store/report.h"
#include "korva/subprograms/child_runs.h"
#include "numerics/constants.h"

namespace korva {

// Stops at the first value that is refused and returns that status; the values before it stay set.
// An empty list counts as done.
Status set_all(std::initializer_list<std::pair<Integer, int>> values) {
    for (const auto& [place, value] : values)
        if (Status s = ININTC(place, value); !s.done()) return s;
    return {};
}

// The type of the keys picks the overload, so one list cannot mix whole and real parameters.
Status set_all(std::initializer_list<std::pair<Real, real>> values) {
    for (const auto& [place, value] : values)
        if (Status s = INREAC(place, value); !s.done()) return s;
    return {};
}

// Only builds and returns the refusal. The caller decides whether it ends the transfer, as in
// transfer_sections, or is dropped and counted, as in transfer_roll_damping.
Status record_missing(Card card, int number) {
    return frame::refused({"RECORD " + std::string(type_of(card).name) + " $$$$ IS MISSING."}, {number});
}

namespace {

// Has to run before the bodies, because the matrices of the result reference are divided by the
// length that is stored here.
Status transfer_scales() {
    const ControlRecord& water = control(Card::korvaA2);
    const real length = given_length(), density = water(5), gravity = water(water_field::gravity);
    // Checked before anything is stored, as the length is a divisor below and the ratio goes under
    // a root. Writing the test as a negated "all are good" also refuses a NaN, which would slip
    // through tests for "too small".
    if (!(length > numerics::R1MACH(4) && density > 0 && gravity > 0))
        return frame::refused({"CHARACTERISTIC LENGTH, WATER DENSITY AND GRAVITY MUST BE POSITIVE."});
    // Two of the values are derived. With a length of 100 and a gravity of 9.81 the tolerance
    // becomes 0.001 and the frequency unit the root of 0.0981, about 0.313.
    return set_all({{Real::length, length},
                    {Real::gravity, gravity},
                    {Real::density, density},
                    {Real::depth, water(water_field::depth)},
                    {Real::tolerance, 1e-5f * length},
                    {Real::frequency_unit, std::sqrt(gravity / length)},
                    {Real::drag_amplitude, water(water_field::drag_amplitude)},
                    {Real::match_distance, water(water_field::match_distance)},
                    {Real::match_angle, water(water_field::match_angle)},
                    {Real::pi, 3.1415927f},
                    {Real::current_speed, water(19)}});
}

Status transfer_switches() {
    const Directives directives = read_directives();
    const ControlRecord& models = control(Card::korvaA8);
    const ControlRecord& loads = control(Card::HYDLIF);
    // The real value and the vector go to stores of their own kind, so they cannot join the list
    // of whole numbers below.
    if (Status s = set_all({{Real::critical_wave_length, directives.WLCR}}); !s.done()) return s;
    if (Status s = INAR3C(Vector::drag_limits, directives.drag_limits); !s.done()) return s;
    return set_all({{Integer::save, directives.IRES},
                    {Integer::result_form, directives.IGRIF},
                    {Integer::drag_linearisation, directives.ISLIN},
                    {Integer::drift_damping, directives.IWADD},
                    {Integer::morison_model, models.whole(model_field::members)},
                    {Integer::structural_model, models.whole(model_field::structure)},
                    {Integer::mass_model, models.whole(model_field::mass)},
                    {Integer::load_symmetry_x, loads.whole(load_field::symmetry_x)},
                    {Integer::load_symmetry_y, loads.whole(load_field::symmetry_y)},
                    {Integer::first_load_case, loads.whole(load_field::first_load_case)},
                    {Integer::static_loads, loads.whole(6)},
                    {Integer::static_accelerations, loads.whole(7)},
                    {Integer::dynamic_loads, loads.whole(8)},
                    {Integer::dynamic_accelerations, loads.whole(9)},
                    {Integer::by_elevation, loads.whole(10)},
                    {Integer::tank_loads, loads.whole(11)}});
}

/// Settings of the potential solver.
Status transfer_solver() {
    const ControlRecord& solver = control(Card::HYDPOTT);
    std::array<int, 6> modes{};
    // The six modes stand in consecutive fields, so mode i (from 0) is read from field first_mode
    // + i.
    for (int i = 0; i < 6; ++i) modes[i] = solver.whole(solver_field::first_mode + i);
    if (Status s = INIARC(IntegerRow::modes, modes); !s.done()) return s;
    return set_all({{Integer::solver, solver.whole(solver_field::method)},
                    {Integer::quadrature, solver.whole(solver_field::quadrature)},
                    {Integer::logarithm, solver.whole(solver_field::logarithm)},
                    {Integer::panel_size, solver.whole(solver_field::panel_size)},
                    {Integer::radiation_of_some_modes, solver.whole(solver_field::radiation_of_some_modes)},
                    {Integer::diffraction_of_some_modes, solver.whole(solver_field::diffraction_of_some_modes)},
                    {Integer::irregular_frequencies, solver.whole(solver_field::irregular)}});
}

Status transfer_mass() {
    const ControlRecord& mass = control(Card::korvaA3);
    // Without the card the row is left untouched and the step counts as done.
    return mass.given() ? INARRC(RealRow::direct_mass, mass.from(1, 10)) : Status{};
}

// The order matters. The scales come first for the length; switches and bodies set the model
// parameters that the sections read back later. The first status that is not done ends the chain,
// and what was stored before it remains. Steps that get `found` can also record errors there and
// still return done.
Status transfer_all(Findings& found) {
    if (Status s = transfer_scales(); !s.done()) return s;
    if (Status s = transfer_switches(); !s.done()) return s;
    if (Status s = transfer_solver(); !s.done()) return s;
    if (Status s = transfer_bodies(); !s.done()) return s;
    if (Status s = transfer_headings(); !s.done()) return s;
    if (Status s = transfer_waves(found); !s.done()) return s;
    if (Status s = transfer_roll_damping(found); !s.done()) return s;
    if (Status s = transfer_mass(); !s.done()) return s;
    if (Status s = transfer_matrices(); !s.done()) return s;
    if (Status s = TRFOBP(); !s.done()) return s;
    if (Status s = transfer_elements(); !s.done()) return s;
    if (Status s = transfer_sections(); !s.done()) return s;
    if (Status s = WMINIT(); !s.done()) return s;
    if (Status s = TRFHRS(found); !s.done()) return s;
    if (Status s = TRFTFD(); !s.done()) return s;
    if (Status s = TRF2ND(); !s.done()) return s;
    // Reads back the switch that transfer_switches stored from IWADD; for any value but 1 the free
    // surface step is passed over.
    return INTCOM(Integer::drift_damping) == 1 ? TRFWDD() : Status{};
}

}  // namespace

// A failure is handed on with the name of this routine added; a done status goes back unchanged.
// Done alone does not mean that the input was free of errors, since those counted in `found` do
// not show in it.
Status TRFDAT(Findings& found) {
    const Trace trace("TRFDAT");
    const Status status = transfer_all(found);
    return status.done() ? status : frame::called_from("TRFDAT", status);
}

// The curve card governs the rest: without it strips and keel are ignored. With it strips are
// required, and a keel only when the curve asks for one.
Status transfer_roll_damping(Findings& found) {
    const ControlRecord &curve = control(Card::HYDCROLL), &strips = control(Card::HYDSROLL),
                        &keel = control(Card::HYDBROLL);
    if (!curve.given()) return {};
    const bool keel_wanted = curve.whole(roll_field::has_keel) == 1;
    if (!strips.given() || (keel_wanted && !keel.given())) {
        title("*** ERROR ***");
        (void)record_missing(strips.given() ? Card::HYDBROLL : Card::HYDSROLL, 1);
        ++found.control_errors;
    }
    int key = 0;
    for (const ControlRecord* record : {&curve, &strips, &keel}) {
        // Counted before the test for a missing card, so the keys are fixed: 1 curve, 2 strips, 3
        // keel. A keel without strips is still stored under 3.
        ++key;
        if (!record->given()) continue;
        if (Status s = PGHYD(Put::create, Record::roll_damping_input, {key}, record->fields); !s.done()) return s;
    }
    return {};
}

Status TRFTFD() {
    const Trace trace("TRFTFD");
    const std::span<const ControlRecord> given = controls(Card::HYDTDENS);
    // Only the first card is stored, under key 1; further ones are not looked at.
    return given.empty() ? Status{} : PGHYD(Put::create, Record::tank_input, {1}, given[0].fields);
}

Status WMINIT() {
    const Trace trace("WMINIT");
    std::array<int, 10> row{};
    // Fields 3 to 10 of the first card fill the first eight places. The last two stay 0, and
    // without a card so does the whole row, which is stored all the same.
    if (count(Card::WZEBOPT) > 0)
        for (int i = 0; i < 8; ++i) row[i] = controls(Card::WZEBOPT).front().whole(3 + i);
    if (Status s = INIARC(IntegerRow::child_runs, row); !s.done()) return s;
    // Done whether or not files are kept, and ahead of WMRDEL: a failure here ends the step before
    // any file is deleted.
    if (Status s = put_foreign_input_aside(); !s.done()) return s;
    // Files are kept on request, and when a run that is passed over has left what the next one reads.
    const auto is_bypassed = [&row](int halt) { return row[halt + 1] == 1; };
    // The entry one place behind a halt code tells with a 1 that this run is passed over. One such
    // entry, or the user's own request, is enough to skip the deletion. Without a card all are 0
    // and old files are deleted.
    const bool keep = row[run_control::keep_files] == 1 || is_bypassed(run_control::halt_gadro) ||
                      is_bypassed(run_control::halt_first_vizuv) || is_bypassed(run_control::halt_second_vizuv);
    return keep ? Status{} : WMRDEL();
}

}  // namespace korva
