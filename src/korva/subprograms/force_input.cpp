// The force control file (FRC), and which files a run of vizuv needs.
#include "korva/subprograms/force_input.h"

#include <algorithm>
#include <cmath>

#include "base/modes.h"
#include "core/files/force_control.h"
#include "core/files/motion_file.h"
#include "core/files/work_files.h"
#include "frame/messages.h"
#include "korva/store/linearisation.h"
#include "korva/store/options.h"
#include "korva/store/report.h"
#include "korva/store/run_data.h"
#include "korva/store/tanks.h"
#include "korva/subprograms/body_matrices.h"
#include "korva/subprograms/hull_files.h"
#include "korva/subprograms/potential_head.h"
#include "korva/subprograms/work_file_names.h"
#include "korva/subprograms/work_files.h"

namespace korva {

using core::ForceOption;
using core::ForceOptions;

namespace {

constexpr Status no_contents{-11};

bool motions_known() { return LOGCOM(Option::solve_motions) || LOGCOM(Option::prescribed_motions); }
bool pressures_wanted() { return LOGCOM(Option::panel_pressures) || LOGCOM(Option::selected_panels); }

// Options -------------------------------------------------------------------------------------------------------------

constexpr int with_haskind = 1, with_diffraction = 2;                  // ForceOption::motion
constexpr int pressures = 1, velocities = 2, pressures_by_parts = 10;  // ForceOption::body_flow: their sum
constexpr int all_pairs_of_headings = 2;  // ForceOption::momentum_drift, ForceOption::pressure_drift

// Sets the options of a second-order run from the row that the input gives. At most seven numbers
// are copied, to the options from quadratic_force on, so the order of those options and that of
// the row have to stay the same. A shorter row leaves the rest untouched.
void choose_second_order(ForceOptions& options) {
    const std::span<const int> given = IARCOM(IntegerRow::second_order_results);
    std::ranges::copy(given.first(std::min<std::size_t>(given.size(), 7)), &options[ForceOption::quadratic_force]);
    if (LOGCOM(Option::solve_motions)) {
        const int by_indirect = 1, by_direct = 2;
        // Comes after the copy, which may set the two forces it looks at. Where both are asked
        // for, the indirect one decides.
        options[ForceOption::second_motion] = options[ForceOption::indirect_force] > 0 ? by_indirect
                                              : options[ForceOption::direct_force] > 0 ? by_direct
                                                                                       : 0;
    }
    // Pressures on the panels take the whole potential, and only the report and members read them.
    options[ForceOption::second_body_pressure] =
        !LOGCOM(Option::minimum_print) || LOGCOM(Option::second_order_member_loads);
}

/// How vizuv finds velocities in the water. Beside the hull only sources give the right ones; from potentials alone
/// they are up to half too low.
int velocity_method() {
    constexpr int by_potentials = 1, by_sources = 2;
    core::PotentialRun model;
    // The head is looked at only if it could be read. A file that can't be read leads to the
    // method by potentials.
    return read_potential_head(potential_file(), model).done() && model.isor == 1 ? by_sources : by_potentials;
}

// Translates korva's switches into the options of the run with motions. Most are yes or no and
// become 1 or 0; the others carry a method or a sum.
ForceOptions options_in_motion() {
    ForceOptions options;
    if (LOGCOM(Option::solve_motions))
        options[ForceOption::motion] = LOGCOM(Option::haskind_suffices) ? with_haskind : with_diffraction;
    else
        options[ForceOption::motion] = LOGCOM(Option::prescribed_motions);
    // Pressures with velocities give 1 + 2 = 3, and the parts add 10 to make 13, so each sum
    // stands for one combination.
    options[ForceOption::body_flow] = pressures * pressures_wanted() + velocities * LOGCOM(Option::hull_velocities) +
                                      pressures_by_parts * LOGCOM(Option::section_matrices);
    options[ForceOption::field_pressure] = LOGCOM(Option::field_pressures);
    if (LOGCOM(Option::field_velocities)) options[ForceOption::field_velocity] = velocity_method();
    // Drift damping switches this on too, because RW2WDD reads nothing while momentum_drift is 0.
    options[ForceOption::momentum_drift] = LOGCOM(Option::momentum_drift) || LOGCOM(Option::drift_damping);
    // With second order the file also has pairs of unequal headings, which read_drift skips when
    // it takes the mean forces.
    options[ForceOption::pressure_drift] = LOGCOM(Option::second_order) ? all_pairs_of_headings : LOGCOM(Option::drift);
    if (LOGCOM(Option::second_order)) choose_second_order(options);
    return options;
}

// The points that korva asks a run for, 0 if none. choose_options and field_points both go by it,
// so the options can't ask for a flow while the list of points is empty.
int number_of_points(ForceRun run) {
    switch (run) {
        case ForceRun::second:
            return LOGCOM(Option::field_pressures) || LOGCOM(Option::field_velocities)
                       ? INTCOM(Integer::velocity_points)
                       : 0;
        case ForceRun::morison:
            return LOGCOM(Option::diffracted_wave_on_members) ? INTCOM(Integer::member_points) : 0;
        default:
            return 0;
    }
}

// Contents of the control file ----------------------------------------------------------------------------------------

/// The points at which the run computes the flow, none above the surface.
Status field_points(ForceRun run, std::vector<Vec3>& points) {
    // Reads the points from the store, moves those above the limit onto the surface and, for loads
    // up to the wave surface, adds a second set behind the first. count_points in
    // field_point_results.cpp expects this order and number when the results come back.
    const int count = number_of_points(run);
    if (count == 0) return {};
    const bool members = run == ForceRun::morison;
    points.resize(std::size_t(count));
    // Lays one row of reals over the points, so that the record is read straight into them. This
    // needs a Vec3 of exactly three reals, and the span holds only until the vector grows below.
    const std::span<real> values(points.data()->a.data(), 3 * points.size());
    if (Status s = PGHYD(Get::record, members ? Record::member_points : Record::pressure_points, {1}, values);
        !s.done())
        return s;
    // Points of the input that lie within the tolerance under the surface are moved onto it as
    // well: with a tolerance of 0.01, a height of -0.005 becomes 0 and -0.02 stays. Points on
    // members move only if they are above 0.
    const real highest = members ? 0 : -REACOM(Real::tolerance);
    for (Vec3& point : points)
        if (point[2] > highest) point[2] = 0;
    if (members && LOGCOM(Option::loads_to_wave_surface))
        for (int i = 0; i < count; ++i) points.push_back({{points[i][0], points[i][1], 0}});
    return {};
}

/// The heights of the centres of gravity, in a run without motions.
Status centres_of_gravity(std::vector<core::ForceControl::Body>& bodies) {
    // Without a known mass the bodies keep the centres they were created with, and that is no
    // failure.
    if (!LOGCOM(Option::mass_known)) return {};
    for (std::size_t b = 0; b < bodies.size(); ++b) {
        std::array<real, 4> mass;
        if (Status s = PGHYD(Get::record, Record::body_mass, {int(b) + 1}, mass); !s.done()) return s;
        // Items 1 to 3 of the record are the centre; item 0 isn't needed here.
        bodies[b].gravity_centre = {{mass[1], mass[2], mass[3]}};
    }
    return {};
}

/// Whether a pair of waves moves the hull faster than the shortest wave or more slowly than the longest, where that
/// counts.
bool pairs_leave_the_waves(bool sums_count, bool differences_count) {
    // Goes through the pairs of waves until one is found whose sum or difference lies outside the
    // range of frequencies and is wanted. With frequencies 0.5 and 1.0 the sum 1.5 is above 1.01
    // and counts, while the difference 0.5 isn't below 0.495 and doesn't. At least one frequency
    // has to be there, or minmax has nothing to work on.
    constexpr real close = 0.01f;  // relative: a wave of the pair's period
    const std::span<const real> omega = ARRCOM(RealRow::frequencies);
    const auto [lowest, highest] = std::ranges::minmax(omega);
    // The store is asked about a pair only where pairs are listed one by one; otherwise the choice
    // holds for all of them.
    const auto wanted = [](Integer which, Record pairs, int i, int j) {
        const WantedPairs asked{INTCOM(which)};
        return asked == WantedPairs::all || (asked == WantedPairs::listed && stored_length(pairs, {i, j}) > 0);
    };
    for (int i = 1; i <= int(omega.size()); ++i)
        for (int j = 1; j <= int(omega.size()); ++j) {
            const real sum = omega[i - 1] + omega[j - 1], difference = std::abs(omega[i - 1] - omega[j - 1]);
            if (sums_count && sum > (1 + close) * highest && wanted(Integer::sum_waves, Record::sum_pairs, i, j))
                return true;
            // A difference of 0 is left out: a wave paired with itself gives a steady force and no
            // slow motion.
            if (differences_count && difference > 0 && difference < (1 - close) * lowest &&
                wanted(Integer::difference_waves, Record::difference_pairs, i, j))
                return true;
        }
    return false;
}

/// Whether damping holds back a slow motion. Heave, roll and pitch then follow the water's stiffness alone.
bool damps_drift(const Mat6& damping) {
    using namespace modes;
    return damping(surge, surge) != 0 || damping(sway, sway) != 0 || damping(yaw, yaw) != 0;
}

/// The same of damping that is given for a single wave.
bool some_wave_damps_drift() {
    // Waves without a record are passed over by their length before anything is read, and a record
    // that can't be read counts as no damping.
    for (int wave = 1; wave <= INTCOM(Integer::waves); ++wave) {
        Mat6 damping;
        if (stored_length(Record::damping_given, {1, wave}) > 0 &&
            PGHYD(Get::record, Record::damping_given, {1, wave}, damping.values()).done() && damps_drift(damping))
            return true;
    }
    return false;
}

/// Tells what second-order motions can't know of their own frequencies.
void warn_of_second_motions() {
    // Sorts out first which quantities differ from wave to wave, since only these make a frequency
    // outside the range matter. Sums and differences are judged apart: roll damping, for one,
    // counts for sums but not for differences. The second warning, about drag, doesn't depend on
    // the pairs.
    const bool other_in_each_wave = LOGCOM(Option::restoring_given_by_wave) || !tanks.empty();
    const bool sums_count = other_in_each_wave || LOGCOM(Option::roll_damping) || LOGCOM(Option::damping_given_by_wave);
    // Critical damping changes with the added mass alone, which matters only to slow motions.
    const bool differences_count =
        other_in_each_wave || some_wave_damps_drift() || damps_drift(MATCOM(Matrix66::critical_damping));
    if (pairs_leave_the_waves(sums_count, differences_count))
        frame::warn({"SECOND-ORDER MOTIONS BEYOND THE FREQUENCIES OF THE WAVES TAKE",
                     "DAMPING, STIFFNESS AND TANKS AS IN THE NEAREST WAVE.", "A WAVE OF THEIR PERIOD MENDS THAT."});
    if (LOGCOM(Option::morison_model) && drag_mode() == DragMode::regular_waves)
        frame::warn(
            {"DRAG IN REGULAR WAVES TELLS LITTLE OF THE DAMPING OF", "SECOND-ORDER MOTIONS. LINEARISE IT IN A SEA."});
}

}  // namespace

// Decides what a run computes. The readers of results look at the same options, so a switch that
// is off here also keeps them from looking for a file.
ForceOptions choose_options(ForceRun run) {
    ForceOptions options;
    switch (run) {
        case ForceRun::first:
            options[ForceOption::added_mass] = LOGCOM(Option::added_mass);
            options[ForceOption::haskind_force] = LOGCOM(Option::haskind_force);
            options[ForceOption::diffraction_force] = LOGCOM(Option::diffraction_force);
            break;
        case ForceRun::second:
            options = options_in_motion();
            break;
        case ForceRun::morison: {
            const bool members = LOGCOM(Option::diffracted_wave_on_members);
            options[ForceOption::field_pressure] = members || LOGCOM(Option::loads_to_wave_surface);
            // Needs waves on members, while pressures are also asked for by loads up to the wave
            // surface.
            options[ForceOption::field_velocity] = members ? velocity_method() : 0;
            break;
        }
    }
    // Stands behind the switch because it overrides it: in a Morison run with loads to the surface
    // but no diffracted wave on members, the pressure just set goes back to 0.
    if (number_of_points(run) == 0) options[ForceOption::field_pressure] = options[ForceOption::field_velocity] = 0;
    // Has to stay last, as it throws away whatever was chosen above.
    if (ARRCOM(RealRow::solved_periods).empty()) options = {};  // no wave goes to panels
    return options;
}

// Works on fresh options with nothing but the second-order part filled in, so the answer doesn't
// depend on which run is at hand.
bool solves_second_potential() {
    ForceOptions options;
    choose_second_order(options);
    return options.second_potential();
}

// Tanks take part in the first run for their added mass, and in the second only where their
// pressures can be found from known motions. In a Morison run nothing is set, and WWPFOR then
// writes no control files for them.
ForceOptions tank_options(ForceRun run) {
    ForceOptions options;
    if (run == ForceRun::first) options[ForceOption::added_mass] = LOGCOM(Option::added_mass);
    if (run == ForceRun::second && motions_known() && pressures_wanted()) {
        options[ForceOption::motion] = with_diffraction;
        options[ForceOption::body_flow] = pressures;
    }
    return options;
}

// Gathers the whole content in control and writes it at the end, so a record that can't be read
// returns its status before a line is in the file.
Status WW2FRC(records::File& file, ForceRun run, const ForceOptions& options) {
    const Trace trace("WW2FRC");
    core::ForceControl control{.title = "FRC file generated by KORVA subroutine WW2FRC", .options = options};
    control.bodies.resize(std::size_t(INTCOM(Integer::bodies)));
    BodyMatrices matrices;
    Status status;
    // The run with motions takes the second form, with density and matrices of the bodies. The
    // others need no more than the centres of gravity.
    if (run == ForceRun::second) {
        control.form = 2;
        control.density = REACOM(Real::density);
        status = collect_matrices(control, matrices);
    } else {
        status = centres_of_gravity(control.bodies);
    }
    if (status.failed()) return status;
    if (LOGCOM(Option::haskind_force)) control.headings = values_of(RealRow::headings_in_degrees);
    if (Status s = field_points(run, control.field_points); !s.done()) return s;
    core::write_force_control(file, control);
    return {};
}

// The tank counterpart of WW2FRC: one body, no points and no matrices from the store, so there is
// nothing here that can fail before the writing.
Status WW2FRC_TNK(records::File& file, ForceRun run, const ForceOptions& options) {
    const Trace trace("WW2FRC_TNK");
    core::ForceControl control{.title = "FRC file generated by KORVA subroutine WW2FRC_TNK", .options = options};
    control.bodies.resize(1);
    if (run == ForceRun::second) {
        control.form = 2;
        control.density = REACOM(Real::density);
    }
    core::write_force_control(file, control);
    return {};
}

// Writes the list of file names and then the input files that the run needs. The first run and the
// Morison run stop after the control files; the second goes on with motions, equations and the
// second-order files.
Status WWPFOR(ForceRun run, const ForceOptions& hull, const ForceOptions& tank) {
    const Trace trace("WWPFOR");
    const bool second = run == ForceRun::second;
    std::vector<std::string> names{work_file(".GDF"), core::LJTABL(potential_file(), ".POT"), work_file(".FRC")};
    // The names depend on the kind of run and on drift damping, whereas the files themselves are
    // written under narrower conditions at the end.
    if (second || LOGCOM(Option::drift_damping))
        for (const char* extension : {".PT2", ".FDF"}) names.push_back(work_file(extension));
    Status status = write_file_names(names_file, names);
    // Chains the steps: after the first failure the later ones do nothing, and that first status
    // is the one returned. The lambda holds status by reference, so it can't outlive this
    // function.
    const auto then = [&status](const std::string& name, const auto& write) {
        if (status.done()) status = write_work_file(name, no_contents, write);
    };
    then(work_file(".FRC"), [&](records::File& file) { return WW2FRC(file, run, hull); });
    for (int t = 0; t < int(tanks.size()); ++t) {
        // Tank numbers aren't closed up when an empty tank is skipped, so t stays the number under
        // which RW1MTK looks for the file.
        if (tanks[t].empty || tank.none()) continue;
        then(tank_file(".FRC", t), [&](records::File& file) { return WW2FRC_TNK(file, run, tank); });
        if (second) then(tank_file(".RAO", t), [t](records::File& file) { return WW2RAO(file, t); });
    }
    if (!second) return status;
    then(core::motion_file_name, [](records::File& file) { return WW2RAO(file); });
    // Also without motions of korva: an older file must not count.
    if (LOGCOM(Option::second_order) || LOGCOM(Option::drift_damping))
        then(core::equations_file_name, [](records::File& file) {
            core::write_equations(file, equations_for_vizuv());
            return Status{};
        });
    // Not part of the chain, so the warnings come even if an earlier file has failed.
    if (hull[ForceOption::second_motion] > 0) warn_of_second_motions();
    // Panels on the free surface need this file without second order too; the one after it belongs
    // to second order alone.
    if (LOGCOM(Option::second_order) || has_free_surface_panels()) then(work_file(".FDF"), WW2FDF);
    if (LOGCOM(Option::second_order)) then(work_file(".PT2"), WW2PT2);
    return status;
}

}  // namespace korva
