// INILOG derives all logical options from the control records and from the parameters that were set before. An option
// that isn't named here stays off.
#include <algorithm>

#include "korva/input/control/transfer.h"
#include "korva/input/members/morison_input.h"
#include "korva/input/steps.h"
#include "korva/store/options.h"
#include "korva/store/report.h"

namespace korva {

namespace {

// Writes true as well as false, so a second call for the same option replaces the first. The
// option's enum value is its index in the store.
void set(Option option, bool on) { option_store.logicals[int(option)] = on; }
// Reads an option back while the table is still being filled. A `set` must therefore stand before
// every `is` that depends on it, within a group as well as between groups.
bool is(Option option) { return LOGCOM(option); }

/// What the HYDRESLT records ask for.
struct WantedResults {
    // Turned on by any record whose field 4 is 40 or more; no later record turns it off.
    bool panels = false;      ///< on selected panels
    // Unlike `panels`, this follows the last record that has 21 in field 4.
    bool velocities = false;  ///< on the hull
};

// One pass over the records in input order. Without any record both wishes stay off.
WantedResults wanted_results() {
    WantedResults wanted;
    for (const ControlRecord& record : controls(Card::HYDRESLT)) {
        // Compares by number, so kinds above 40 that the enum doesn't name count too. A field 4
        // that was left out reads as 0 and matches neither test.
        if (result_of(record) >= PanelResult::on_selected) wanted.panels = true;
        // An assignment, not an "or": after two such records with 0 and then -1 in field 5,
        // velocities are off. A field 5 that was left out reads as 0 and so asks for them.
        if (result_of(record) == PanelResult::velocities) wanted.velocities = record.whole(5) >= 0;
    }
    return wanted;
}

// Type 0 marks a strip whose section type has to be computed. The result only matters together
// with HYDCROLL, which the caller tests first.
bool any_strip_without_type() {
    const ControlRecord& strips = control(Card::HYDSROLL);
    // The stated number of strips is cut to the type fields that are really there. With 4 strips
    // in a record of 7 fields, types stand in fields 5 to 7, so n = min(4, 7 - 5 + 1) = 3. Without
    // the cut, field 8 would read as 0 and pass for a strip without a type. A missing record gives
    // min(0, -4), and the loop doesn't run.
    const int n = std::min(strips.whole(roll_field::strips), strips.length() - roll_field::strip_types + 1);
    for (int i = 0; i < n; ++i)
        if (strips.whole(roll_field::strip_types + i) == 0) return true;
    return false;
}

// Each group uses options of those before it --------------------------------------------------------------------------

void set_models(const Directives& s) {
    // Reads as 0 when korvaA8 is missing, which leaves all options that rest on members off.
    const int members = control(Card::korvaA8).whole(model_field::members);
    const MassCode mass{INTCOM(Integer::mass_code)};
    // One entry for each panel model. Below, the first entry and the number of entries are used
    // for different questions.
    const std::span<const int> panel_models = IARCOM(IntegerRow::panel_models);
    // The row may be empty, so its first entry is read only after a test; 0 then stands for no
    // superelement.
    const int top = panel_models.empty() ? 0 : panel_models[0];
    // Either source is enough: with no superelement (top = 0) but a panel input of 11, panels
    // still count as given.
    const bool panels = top > 0 || PanelInput{INTCOM(Integer::panel_input)} != PanelInput::elements;
    // False for an empty row too. Both symmetry options need it, so with several models they stay
    // off whatever IS says.
    const bool one_body = panel_models.size() == 1;

    set(Option::panel_model, INTCOM(Integer::potential_theory) == 1);
    set(Option::morison_model, members >= 1);
    set(Option::members_given, members >= 1);
    set(Option::members_from_model, members >= 1);
    set(Option::panels_given, panels);
    set(Option::panels_by_superelement, panels);
    set(Option::dual_model, INTCOM(Integer::couplings) >= 1);
    // A single record with leg mode 1 is enough for `matrix_file`. Through it set_surroundings
    // turns on both damping and restoring by wave, even where their own counts are 0.
    const std::span<const ControlRecord> properties = controls(Card::korvaB3);
    set(Option::matrix_file, std::ranges::any_of(properties, [](const ControlRecord& record) {
            return record.whole(property::leg_mode) == 1;
        }));
    set(Option::offbody_surface, INTCOM(Integer::offbody_surfaces) >= 1);
    set(Option::symmetric_y, one_body && (s.IS == 2 || s.IS == 3));
    set(Option::symmetric_x, one_body && (s.IS == 3 || s.IS == 4));

    set(Option::mass_from_morison, s.IMOT == 1 && mass == MassCode::morison_model);
    set(Option::mass_from_elements, mass == MassCode::mass_model);
    set(Option::mass_given, mass == MassCode::values || mass == MassCode::matrix);
    set(Option::mass_from_model, is(Option::mass_from_elements) || is(Option::mass_from_morison));
    set(Option::mass_known, is(Option::mass_given) || is(Option::mass_from_model));
    set(Option::mass_on_members, is(Option::mass_from_morison));
    set(Option::restoring_members, members >= 1);
    set(Option::restoring_panels, panels);
    set(Option::ties_from_input_file, true);
    set(Option::hydrostatics, true);
    set(Option::unread_174, true);
}

// Needs `panel_model` and `matrix_file` from set_models, and leaves the two by-wave options for
// set_run, where they help decide `natural_periods_by_wave`. `roll_damping` is set before the two
// options that build on it.
void set_surroundings() {
    set(Option::current, INTCOM(Integer::current_profiles) >= 1);
    set(Option::finite_depth, is(Option::panel_model) && feels_bottom(read_control_data()));
    set(Option::sea_bed, REACOM(Real::tolerance) < REACOM(Real::depth));
    set(Option::headings, INTCOM(Integer::headings) >= 1);
    set(Option::points_in_body_axes, axes_are_turned());
    set(Option::reference_point, control(Card::korvaA2).is_on(20));

    set(Option::damping_given, INTCOM(Integer::damping_given) >= 1);
    set(Option::damping_given_by_wave, INTCOM(Integer::damping_given_by_wave) > 0 || is(Option::matrix_file));
    set(Option::restoring_given, INTCOM(Integer::restoring_given) >= 1);
    set(Option::restoring_given_by_wave, INTCOM(Integer::restoring_given_by_wave) > 0 || is(Option::matrix_file));
    set(Option::critical_damping, INTCOM(Integer::critical_damping) >= 1);
    set(Option::roll_damping, count(Card::HYDCROLL) > 0);
    set(Option::section_types_computed, is(Option::roll_damping) && any_strip_without_type());
    set(Option::bilge_keel, is(Option::roll_damping) && control(Card::HYDCROLL).whole(roll_field::has_keel) == 1);
}

void set_run(const Directives& s) {
    // Phase angles turn complex results off in any case, but time steps on only where there are
    // members. With phase angles and no Morison model both options are off.
    const bool in_steps = INTCOM(Integer::phase_angles) != 0;
    const WaveOnMembers on_members{INTCOM(Integer::wave_on_members)};
    // Both 0 and -1 choose the iterative solver; any other number leaves it off.
    const int solver = INTCOM(Integer::solver);
    set(Option::data_check, s.ISTOP == 1);
    set(Option::analysis, s.ISTOP > 1);
    set(Option::save_potentials, s.IRES >= 1);
    set(Option::begins_save_file, s.IRES > 199);
    set(Option::iterative_solver, solver == 0 || solver == -1);

    set(Option::motions_wanted, s.moves());
    set(Option::prescribed_motions, s.IMOT == 0);
    set(Option::solve_motions, s.IMOT == 1);
    set(Option::fixed, s.IMOT == 2);
    set(Option::natural_periods, s.IMOT == 1 && control(Card::korvaA9).whole(transfer_field::natural_periods) == 1);
    set(Option::natural_periods_by_wave,
        is(Option::natural_periods) &&
            (is(Option::damping_given_by_wave) || is(Option::restoring_given_by_wave) || is(Option::panel_model)));
    set(Option::linearise_drag, s.ISLIN >= 1);

    set(Option::time_steps, is(Option::morison_model) && in_steps);
    set(Option::complex_results, !in_steps);
    set(Option::linear_drag_in_steps, INTCOM(Integer::drag_in_steps) == 0);
    set(Option::loads_to_wave_surface, reaches_surface(on_members));
    set(Option::diffracted_wave_on_members, is_diffracted(on_members));
}

void set_print() {
    // The levels add up: 3 also turns on what 1 and 2 do. Only `trace_all` asks for exactly 5.
    // Part loads and pressures need their model as well as the level.
    const int level = INTCOM(Integer::print_level);
    set(Option::print_models, level >= 1);
    set(Option::print_distributions, level >= 2);
    set(Option::dump, level >= 3);
    set(Option::trace, level >= 4);
    set(Option::trace_all, level == 5);
    set(Option::print_part_loads, level >= 2 && is(Option::morison_model));
    set(Option::print_pressures, level >= 2 && is(Option::panel_model));
    set(Option::print_global_results, level >= 1);
    set(Option::print_section_loads, level >= 1);
    set(Option::print_individual, level >= 2);

    // May be shorter than six entries. The size is tested before entries 4 and 5 are read, and a
    // short row counts as asking for nothing.
    const std::span<const int> second_order = IARCOM(IntegerRow::second_order_results);
    // A missing record reads as 0, which would pass the test for field 2 >= 0 of HYDGLPR; hence
    // `given()` comes first. HYDDUMP needs no such test, since its field must be above 0.
    const ControlRecord &global = control(Card::HYDGLPR), &dump = control(Card::HYDDUMP);
    set(Option::global_print, (global.given() && global.whole(2) >= 0) ||
                                  (second_order.size() >= 6 && (second_order[4] == 1 || second_order[5] == 1)));
    set(Option::member_velocities_on_file, is(Option::global_print) && dump.whole(2) > 0);
}

/// What `gadro` and `vizuv` compute.
void set_panel_results(const Directives& s) {
    // Wanted velocities reach far: they turn on source strengths and their solution, and rule out
    // both minimum print and Haskind's relation.
    const WantedResults wanted = wanted_results();
    // Haskind's relation is used for a single body only. With a panel model, solved motions,
    // headings and no result that needs diffraction potentials, `haskind_force` is on,
    // `diffraction_force` and `diffraction` are off, and `radiation` is on. Asking for drift
    // reverses the choice: `diffraction_force` and `diffraction` come on.
    const bool one_body = IARCOM(IntegerRow::panel_models).size() == 1;
    // Off-body surfaces alone turn on both pressures and velocities in the field. For second-order
    // members, 1 gives loads by pair, and 2 gives these and `second_order_member_loads`.
    const int surfaces = INTCOM(Integer::offbody_surfaces), second_order = INTCOM(Integer::second_order_members);

    set(Option::second_order, INTCOM(Integer::second_order) == 1);
    set(Option::second_order_member_loads, second_order == 2);
    set(Option::member_loads_by_pair, second_order == 1 || second_order == 2);
    set(Option::drift_damping, s.IWADD == 1);
    set(Option::selected_panels, wanted.panels);
    set(Option::print_velocities, wanted.velocities);
    set(Option::field_pressures, surfaces > 0 || INTCOM(Integer::pressure_points) > 0);
    set(Option::field_velocities, surfaces > 0 || INTCOM(Integer::velocity_points) > 0);
    set(Option::print_field_points, is(Option::field_pressures) || is(Option::field_velocities));
    set(Option::minimum_print,
        INTCOM(Integer::print_level) == 0 && !wanted.velocities && !is(Option::print_field_points));
    set(Option::velocities_in_field, is(Option::print_field_points) || is(Option::diffracted_wave_on_members));

    set(Option::drift, s.IDRIFT == 1 || s.IDRIFT == 3 || is(Option::second_order));
    set(Option::momentum_drift, s.IWADD == 1 || s.IDRIFT == 3 || s.IDRIFT == 4);
    set(Option::source_strengths, wanted.velocities || is(Option::drift) || s.IWADD == 1);
    set(Option::solve_sources, wanted.velocities || is(Option::drift));
    set(Option::hull_velocities, wanted.velocities);

    set(Option::panel_sections, !IARCOM(IntegerRow::panel_sections).empty());
    set(Option::morison_sections, !IARCOM(IntegerRow::morison_sections).empty() && !is(Option::time_steps));
    set(Option::section_matrices, s.ISADEX == 1 && is(Option::panel_sections));
    set(Option::panel_pressures,
        is(Option::panel_sections) || s.loads_on_shells() || is(Option::dual_model) || is(Option::print_pressures));
    set(Option::sum_panel_loads, !is(Option::morison_model) && is(Option::panel_pressures));

    // Forces by Haskind's relation need no diffraction problem, unless something else asks for its potentials.
    set(Option::haskind_suffices, is(Option::panel_model) && one_body && !is(Option::second_order) && s.IDRIFT != 3 &&
                                      s.IDRIFT != 4 && s.IWADD != 1 && !is(Option::panel_pressures) &&
                                      !is(Option::selected_panels) && !is(Option::drift) &&
                                      !is(Option::velocities_in_field) && !is(Option::print_velocities));
    set(Option::haskind_force, s.IMOT == 1 && is(Option::headings) && one_body && is(Option::haskind_suffices));
    set(Option::diffraction_force, is(Option::headings) && s.IMOT != 0 && !is(Option::haskind_force));
    set(Option::added_mass, is(Option::panel_model) && s.moves());
    set(Option::radiation, is(Option::added_mass) || is(Option::haskind_force));
    set(Option::diffraction, is(Option::headings) && s.IMOT != 0 &&
                                 (is(Option::panel_pressures) || is(Option::diffraction_force) ||
                                  is(Option::velocities_in_field) || is(Option::drift)));
}

/// Files for the structural analysis.
void set_load_files(const Directives& s) {
    // Missing records read as 0, which is not "off" everywhere: mooring loads go on file when
    // their field is 0, while added mass needs a 1.
    const ControlRecord &details = control(Card::HYDLIF), &a9 = control(Card::korvaA9);
    // Two options read this number. 25 prints accelerations; 20 to 29 turn the rigid ones off,
    // unless inertia relief keeps them on.
    const int accelerations = details.whole(load_field::accelerations);
    // Mass from the Morison model rules out dynamic accelerations altogether. Static ones it only
    // stops from coming on by default; a positive request still gets them.
    const bool complex = is(Option::complex_results), distributed_mass = is(Option::mass_from_morison);
    set(Option::result_file, !is(Option::morison_model) || complex);
    set(Option::load_files_without_morison, !is(Option::morison_model) && s.loads_on_beams());
    set(Option::formatted_results, s.IGRIF == 1 || s.IGRIF == 3);
    set(Option::unformatted_results, s.IGRIF == 2 || s.IGRIF == 3);
    set(Option::member_loads_wanted, (is(Option::morison_model) && INTCOM(Integer::print_level) >= 2) ||
                                         is(Option::morison_sections) || s.loads_on_beams());
    set(Option::beam_load_files, s.loads_on_beams());
    set(Option::shell_load_files, s.loads_on_shells());
    set(Option::wetted_fraction, details.whole(13) == 1);
    set(Option::splash_zone, details.whole(13) == 2);
    set(Option::formatted_load_files, details.whole(12) == 1);
    set(Option::print_accelerations, accelerations == 25);
    set(Option::member_forces_on_file, s.member_forces_on_file);
    set(Option::mooring_loads_on_file, a9.whole(transfer_field::moorings) == 0);
    set(Option::added_mass_on_file, a9.whole(transfer_field::added_mass) == 1);

    // Three cases each: above 0 asks for accelerations, 0 lets them follow the loads of the same
    // kind, below 0 turns them off. With ISES > 0, a moving body, static loads on and mass not
    // from the Morison model, 0 gives static accelerations and -1 none. A positive number gives
    // static ones even to a body that doesn't move, but not dynamic ones.
    const int with_static = INTCOM(Integer::static_accelerations),
              with_dynamic = INTCOM(Integer::dynamic_accelerations);
    set(Option::static_loads, s.ISES > 0 && INTCOM(Integer::static_loads) >= 0);
    set(Option::dynamic_loads, s.ISES > 0 && INTCOM(Integer::dynamic_loads) >= 0);
    set(Option::combine_load_cases, complex && is(Option::dynamic_loads) && INTCOM(Integer::first_load_case) == 1);
    set(Option::static_accelerations, s.ISES > 0 && (with_static > 0 || (s.moves() && is(Option::static_loads) &&
                                                                         with_static == 0 && !distributed_mass)));
    set(Option::dynamic_accelerations, s.moves() && s.ISES > 0 && !distributed_mass &&
                                           (with_dynamic > 0 || (is(Option::dynamic_loads) && with_dynamic == 0)));

    // Relief overrides other input: it drops gravity from the accelerations even if the directives
    // keep it, and keeps rigid accelerations on.
    const bool relief = read_control_data().relieves_inertia();
    set(Option::inertia_relief, relief);
    set(Option::gravity_in_accelerations, !s.leaves_out_gravity() && !relief);
    set(Option::rigid_accelerations, accelerations < 20 || accelerations >= 30 || relief);
    set(Option::hydrostatic_pressure_change, !s.leaves_out_pressure_change());
}

}  // namespace

Status INILOG() {
    const Trace trace("INILOG");
    // Read once and handed to the groups, so that all of them decide by the same directives.
    const Directives s = read_directives();
    // The order carries values forward. `morison_model` from here decides `time_steps` in set_run,
    // that decides `morison_sections` in set_panel_results, and that `member_loads_wanted` in
    // set_load_files. A group moved up would read options that haven't been derived yet.
    set_models(s);
    set_surroundings();
    set_run(s);
    // Must precede set_panel_results, where `print_pressures` turns on `panel_pressures` and so
    // can rule out Haskind's relation.
    set_print();
    set_panel_results(s);
    set_load_files(s);
    // Set last, when every group has written its options.
    option_store.filled = true;
    return {};
}

}  // namespace korva
