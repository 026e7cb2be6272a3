// Section 4.3: first the matrices that are the same in all waves, then for each wave its matrices and natural periods,
// and for each heading forces, motions and mean drift.
#include <array>
#include <string>
#include <string_view>

#include "korva/motions/tank_matrices.h"
#include "korva/results/chapter.h"
#include "korva/results/matrix_tables.h"
#include "korva/results/reference_point.h"
#include "korva/results/roll_damping_tables.h"
#include "korva/results/vector_tables.h"
#include "korva/store/linearisation.h"
#include "korva/store/options.h"
#include "korva/store/report.h"
#include "korva/store/run_data.h"
#include "korva/store/tanks.h"

namespace korva {

namespace {

// Shared by the two calls of PREIGN, for one solution in all waves and for one in each wave.
constexpr std::string_view eigen_title = "EIGEN SOLUTIONS TO THE RIGID BODY MOTION";

/// How many theories and inputs make up a result: with one it needs no sum.
struct Contributions {
    // Above one, the title of a part names its source and a total follows where the other
    // conditions allow it; at one, the part is itself the result and takes the plain title.
    int added_mass = 0, damping = 0, force = 0;

    Contributions() {
        const bool panels = LOGCOM(Option::panel_model), members = LOGCOM(Option::morison_model),
                   dual = LOGCOM(Option::dual_model);
        // The options count as 0 or 1. Members, panels and a dual model give 3, since the dual
        // loads are a part of their own.
        force = members + panels + dual;
        if (LOGCOM(Option::motions_wanted)) {
            // With panels and a dual model the members bring two matrices, their own and the dual
            // one. If the panel option for added mass is on as well, the count ends at 3.
            if (members) added_mass = panels && dual ? 2 : 1;
            damping = members + LOGCOM(Option::damping_given);
        }
        // One option stands for both potential matrices, so it raises added mass and damping
        // together.
        const int both = LOGCOM(Option::added_mass);
        added_mass += both;
        damping += both + LOGCOM(Option::damping_given_by_wave) + LOGCOM(Option::critical_damping);
    }
};

// With tanks, print_wave_matrices leaves out the totals of added mass and damping. The parts are
// then printed even when the user did not ask for them.
bool individual_results() { return LOGCOM(Option::print_individual) || !tanks.empty(); }

// Takes the matrix in its stored form and converts it here, so callers must not convert it before.
void print_matrix(Page& page, std::string_view title, const Mat6& matrix) {
    PRMAT6(page, title, TRMXPR(Form::stored, matrix));
}

Status print_record(Page& page, Record type, Keys keys, std::string_view title) {
    Mat6 matrix;
    if (Status s = PGHYD(Get::record, type, keys, matrix.values()); s.failed()) return s;
    print_matrix(page, title, matrix);
    return {};
}

// The same in all waves -----------------------------------------------------------------------------------------------

Status print_drag(Page& page, const Contributions& sum) {
    // A matrix that does not depend on the motions is one record for the whole run, under key 1.
    // If it is the only damping it gets the short title; otherwise the title names its source.
    // Drag that follows the motions has no such single matrix, and a note takes its place.
    if (!drag_follows_motions())
        return print_record(page, Record::morison_damping, {1},
                            sum.damping == 1 ? "VISCOUS DAMPING MATRIX"
                                             : "FREQUENCY INDEPENDENT VISCOUS DAMPING MATRIX FROM MORISON'S THEORY");
    records::File& print = print_file();
    print.write(" ");
    print.write(" ");
    print.write(std::string_view(drag_mode() == DragMode::regular_waves ? "    REGULAR WAVE LINEARISATION SPECIFIED:"
                                                                        : "    STOCHASTIC LINEARISATION SPECIFIED:"));
    print.write("    Viscous damping matrices printed in 3.3.");
    print.write("    They are not on the result file.");
    return {};
}

Status print_morison(Page& page, const Contributions& sum) {
    const bool panels = LOGCOM(Option::panel_model);
    if (Status s = print_record(page, Record::morison_added_mass, {1},
                                sum.added_mass == 1 && !panels
                                    ? "ADDED MASS MATRIX"
                                    : "FREQUENCY INDEPENDENT ADDED MASS MATRIX FROM MORISON'S THEORY");
        s.failed())
        return s;
    // The dual matrix is shown beside the members' own because the totals subtract it, as section
    // 4.1 tells the reader.
    if (panels && LOGCOM(Option::dual_model))
        if (Status s = print_record(page, Record::dual_added_mass, {1},
                                    "FREQUENCY INDEPENDENT ADDED MASS MATRIX FROM MORISON'S THEORY ON THE DUAL MODEL");
            s.failed())
            return s;
    return print_drag(page, sum);
}

Status print_constant(Page& page, const Contributions& sum) {
    if (!LOGCOM(Option::motions_wanted)) return {};
    if (LOGCOM(Option::morison_model))
        if (Status s = print_morison(page, sum); s.failed()) return s;
    // This matrix comes from the run's store in memory, so it has no read that can fail.
    if (LOGCOM(Option::damping_given))
        print_matrix(page, "USER SPECIFIED FREQUENCY INDEPENDENT DAMPING MATRIX", MATCOM(Matrix66::damping_given));
    // With panels each wave has what follows, and still water has none of it.
    if (LOGCOM(Option::panel_model) || INTCOM(Integer::waves) == 0) return {};

    // Critical damping follows the stiffness.
    const bool by_wave = LOGCOM(Option::damping_given_by_wave) ||
                         (LOGCOM(Option::critical_damping) && LOGCOM(Option::restoring_given_by_wave));
    // The total is read under the keys of the first wave because nothing in it changes from wave
    // to wave: no drag linearisation, no damping by wave, and no critical damping on a stiffness
    // that varies. With one contribution it would repeat the matrix printed above.
    if (drag_mode() == DragMode::none && !by_wave && sum.damping > 1)
        if (Status s =
                print_record(page, Record::total_damping, {1, 1, 1}, "TOTAL FREQUENCY INDEPENDENT DAMPING MATRIX");
            s.failed())
            return s;
    // Natural periods that vary by wave are left to the loop in print_global_results. The two
    // conditions exclude each other, so the table is not printed twice.
    const bool once = LOGCOM(Option::natural_periods) && !LOGCOM(Option::natural_periods_by_wave);
    return once ? PREIGN(page, eigen_title) : Status{};
}

// Each wave -----------------------------------------------------------------------------------------------------------

Status print_potential_matrices(Page& page, const Contributions& sum) {
    // Expects a wave with panel results, which the caller checks. If the count is 2 and no parts
    // are wanted, nothing is printed here and the total in print_wave_matrices stands for it.
    if (sum.added_mass == 1 || individual_results())
        if (Status s = PMATRX(page, Record::added_mass,
                              sum.added_mass == 1 ? "ADDED MASS MATRIX" : "POTENTIAL ADDED MASS MATRIX");
            s.failed())
            return s;
    if (sum.damping == 1 || individual_results())
        return PMATRX(page, Record::damping, sum.damping == 1 ? "DAMPING MATRIX" : "POTENTIAL DAMPING MATRIX");
    return {};
}

/// The restoring that the user gives for this wave; zero without one.
Status read_restoring(int wave, Mat6& restoring) {
    // Without a record the argument is left as it came, so the caller must pass a zero matrix.
    if (stored_length(Record::restoring_given, {1, wave}) == 0) return {};
    return PGHYD(Get::record, Record::restoring_given, {1, wave}, restoring.values());
}

// Besides printing, this hands the wave's restoring back through `restoring`, for the total that
// print_wave_matrices forms from it. A missing damping record means that the user gave none for
// this wave and is no error.
Status print_matrices_given(Page& page, Mat6& restoring) {
    if (LOGCOM(Option::damping_given_by_wave) && stored_length(Record::damping_given, {1, page.wave}) > 0)
        if (Status s = print_record(page, Record::damping_given, {1, page.wave},
                                    "USER SPECIFIED FREQUENCY DEPENDENT DAMPING MATRIX");
            s.failed())
            return s;
    if (LOGCOM(Option::critical_damping))
        if (Status s = PMATRX(page, Record::critical_damping, "SPECIFIED FRACTION OF CRITICAL DAMPING"); s.failed())
            return s;
    // This return must stay behind the two damping matrices, which do not depend on the option.
    if (!LOGCOM(Option::restoring_given_by_wave)) return {};
    if (Status s = read_restoring(page.wave, restoring); s.failed()) return s;
    // A wave without restoring of its own leaves the matrix zero, and no table is printed for it.
    if (restoring != Mat6{}) print_matrix(page, "USER SPECIFIED FREQUENCY DEPENDENT RESTORING MATRIX", restoring);
    return {};
}

Status print_wave_matrices(Page& page, const Contributions& sum) {
    if (has_panel_results(page.wave))
        if (Status s = print_potential_matrices(page, sum); s.failed()) return s;
    Mat6 restoring;
    if (Status s = print_matrices_given(page, restoring); s.failed()) return s;
    // One contribution was printed above as the whole result, so a total needs at least two.
    if (sum.added_mass > 1 && tanks.empty())
        if (Status s = PMATRX(page, Record::total_added_mass, "TOTAL ADDED MASS MATRIX"); s.failed()) return s;
    // What follows the motions is another one for each heading.
    const bool lacks_drag = LOGCOM(Option::morison_model) && drag_follows_motions(),
               lacks_roll = LOGCOM(Option::roll_damping) || drag_mode() == DragMode::quadratic_roll;
    // If both drag and roll damping are missing from the matrix, the title names the drag, since
    // that case is tested first.
    if (sum.damping > 1 && tanks.empty())
        if (Status s = PMATRX(page, Record::total_damping,
                              lacks_drag   ? "TOTAL DAMPING MATRIX WITHOUT VISCOUS DRAG"
                              : lacks_roll ? "TOTAL DAMPING MATRIX WITHOUT VISCOUS ROLL DAMPING"
                                           : "TOTAL DAMPING MATRIX");
            s.failed())
            return s;
    // Three parts add up: the restoring common to all waves, the user's for this wave and that of
    // the tanks. Waves count from 1 on the page but from 0 in tank_matrices, so wave 1 asks for 0.
    if (LOGCOM(Option::restoring_given_by_wave))
        print_matrix(page, "TOTAL RESTORING MATRIX",
                     MATCOM(Matrix66::restoring) + restoring + tank_matrices(page.wave - 1).restoring);
    return {};
}

// Each heading --------------------------------------------------------------------------------------------------------

/// What the members contribute, when their loads are not the only ones.
Status print_morison_forces(Page& page, const Contributions& sum) {
    // Results in time steps with beam load files bring out the members' forces even when the user
    // did not ask for parts.
    const bool in_steps = !LOGCOM(Option::complex_results) && LOGCOM(Option::beam_load_files);
    const bool wanted = LOGCOM(Option::print_individual) || in_steps;
    // With fewer than two sources the members' forces are the total, which print_forces prints.
    if (!LOGCOM(Option::morison_model) || sum.force < 2 || !wanted) return {};
    const Keys keys{page.wave, page.heading};
    if (Status s = print_vector(page, Record::morison_forces, keys,
                                LOGCOM(Option::time_steps) ? Stored::steps : Stored::amplitudes,
                                "EXCITING FORCES AND MOMENTS FROM MORISON'S THEORY", Vector6::force);
        s.failed())
        return s;
    // The dual forces are read just in waves with panel results; in other waves the members' own
    // forces are the end of it.
    if (!has_panel_results(page.wave) || !LOGCOM(Option::dual_model)) return {};
    return print_vector(page, Record::dual_forces, keys, Stored::amplitudes,
                        "EXCITING FORCES AND MOMENTS FROM MORISON'S THEORY ON THE DUAL MODEL", Vector6::force);
}

// The total is printed in every call; the potential part comes before it when it is one of several
// and parts are wanted. If the panels are the only source, the total takes the title of the
// potential part, so that the reader still sees how it was found.
Status print_forces(Page& page, const Contributions& sum) {
    const bool panels = has_panel_results(page.wave);
    // Where the Haskind forces suffice for the motions, both the record and the title change; the
    // two must be chosen by the same flag.
    const bool haskind = LOGCOM(Option::solve_motions) && LOGCOM(Option::haskind_suffices);
    const std::string_view potential = haskind ? "EXCITING FORCES AND MOMENTS FROM THE HASKIN RELATIONS"
                                               : "EXCITING FORCES AND MOMENTS FROM INTEGRATION OF PRESSURE";
    std::string_view title = "TOTAL EXCITING FORCES AND MOMENTS";
    if (sum.force == 1) title = panels ? potential : "EXCITING FORCES AND MOMENTS";
    if (panels && sum.force > 1 && LOGCOM(Option::print_individual))
        if (Status s = PCVECT(page, haskind ? Record::haskind_forces : Record::pressure_forces, Stored::amplitudes,
                              potential, Vector6::force);
            s.failed())
            return s;
    return PCVECT(page, Record::total_force, LOGCOM(Option::time_steps) ? Stored::steps : Stored::amplitudes, title,
                  Vector6::force);
}

// Writes past the page state, so callers add their lines to page.lines themselves.
void print_component(std::string_view name, real value) { print_file().write("(A,1PE12.4)", name, value); }

Status print_momentum_drift(Page& page) {
    Vec6 drift;
    if (Status s = read_momentum_drift(page.wave, page.heading, drift); s.failed()) return s;
    print_title(page, "HORIZONTAL MEAN DRIFT FORCES AND MOMENT");
    empty_lines(2);
    print_component("    SURGE-COMPONENT OF MEAN DRIFT RIZEV =", drift[0]);
    print_component("    SWAY-COMPONENT OF MEAN DRIFT RIZEV  =", drift[1]);
    print_component("    YAW-COMPONENT OF MEAN DRIFT MOMENT  =", drift[5]);
    empty_lines(3);
    // Two empty lines, three components and three empty lines make 8. A component more or less
    // must change this sum, or the page count drifts from what is printed.
    page.lines += 8;
    return {};
}

Status print_mean_drift(Page& page, int body) {
    Vec6 drift;
    if (Status s = PGHYD(Get::record, Record::mean_drift, {page.wave, page.heading, body}, drift.values()); s.failed())
        return s;
    // The stored drift is moved to the reference point before any component is printed, as moments
    // depend on that point.
    drift = force_at_reference(Form::stored, drift);
    std::string title = "MEAN DRIFT FORCES AND MOMENTS";
    // The number is set in three places, so body 2 reads "FOR BODY   2"; a single body gets no
    // number.
    if (INTCOM(Integer::bodies) > 1) title += records::format("(A,I3)", " FOR BODY ", body);
    print_title(page, title);
    empty_lines(2);
    print_component("    SURGE-COMPONENT OF MEAN DRIFT RIZEV  =", drift[0]);
    print_component("    SWAY-COMPONENT OF MEAN DRIFT RIZEV   =", drift[1]);
    print_component("    HEAVE-COMPONENT OF MEAN DRIFT RIZEV  =", drift[2]);
    print_component("    ROLL-COMPONENT OF MEAN DRIFT MOMENT  =", drift[3]);
    print_component("    PITCH-COMPONENT OF MEAN DRIFT MOMENT =", drift[4]);
    print_component("    YAW-COMPONENT OF MEAN DRIFT MOMENT   =", drift[5]);
    empty_lines(3);
    // Two empty lines, six components and three empty lines: 11.
    page.lines += 11;
    return {};
}

// The nine values are stored row by row, so three at a time make a line. The third row and column
// carry the label 6, because yaw is the sixth motion.
Status print_drift_damping(Page& page) {
    std::array<real, 9> damping;  // rows and columns are surge, sway and yaw
    if (Status s = PGHYD(Get::record, Record::drift_damping, {page.wave, page.heading}, damping); s.failed()) return s;
    print_title(page, "WAVE DRIFT DAMPING MATRIX");
    records::File& print = print_file();
    print.write("(A)", "               1           2           6");
    const std::span<const real> rows = damping;
    print.write("(4X,I1,3X,3(1PE12.4))", 1, rows.first(3));
    print.write("(4X,I1,3X,3(1PE12.4))", 2, rows.subspan(3, 3));
    print.write("(4X,I1,3X,3(1PE12.4))", 6, rows.last(3));
    page.lines += 8;
    return {};
}

// Drift damping is printed behind a mean drift, found from momentum or from pressure; with neither
// option the function returns before it.
Status print_drift(Page& page) {
    const bool momentum = LOGCOM(Option::momentum_drift), pressure = LOGCOM(Option::drift);
    if (!has_panel_results(page.wave) || (!momentum && !pressure)) return {};
    PRHEAD(page, page.theory);
    if (momentum)
        if (Status s = print_momentum_drift(page); s.failed()) return s;
    if (pressure)
        for (int body = 1; body <= INTCOM(Integer::bodies); ++body)
            if (Status s = print_mean_drift(page, body); s.failed()) return s;
    return LOGCOM(Option::drift_damping) ? print_drift_damping(page) : Status{};
}

// Runs for the wave and heading that each_heading has put on the page, and its reads take their
// keys from there. The roll table comes first, before the forces and motions of the heading.
Status print_heading(Page& page, const Contributions& sum) {
    // A body that is held or led has no damping of its roll.
    if (LOGCOM(Option::headings) && LOGCOM(Option::solve_motions))
        if (Status s = PROLVS(RollTable::damping, page.wave, page.heading); !s.done()) return s;
    if (Status s = print_morison_forces(page, sum); s.failed()) return s;
    if (Status s = print_forces(page, sum); s.failed()) return s;
    if (LOGCOM(Option::motions_wanted))
        if (Status s = PCVECT(page, Record::motions, Stored::amplitudes, "MOTION", Vector6::motion); s.failed())
            return s;
    if (Status s = print_drift(page); s.failed()) return s;
    if (!LOGCOM(Option::sum_panel_loads)) return {};
    // TLOADS writes this record under the same two keys and must have run before. In a wave
    // without panel results it stores zeros, so the read needs no test for the wave.
    return print_vector(page, Record::distributed_sum, {page.wave, page.heading},
                        LOGCOM(Option::time_steps) ? Stored::steps : Stored::amplitudes, "SUM OF DISTRIBUTED LOADS",
                        Vector6::force);
}

}  // namespace

// The contributions are counted once, as they follow from options and not from the wave. With no
// waves the loop is skipped and the constant matrices are all that is printed.
Status print_global_results(Page& page) {
    const Contributions sum;
    begin_section(page, 3, "4.3 GLOBAL HYDRODYNAMIC RESULTS");
    if (Status s = print_constant(page, sum); s.failed()) return s;
    for (int wave = 1; wave <= INTCOM(Integer::waves); ++wave) {
        // Must come before the matrices, which find their records through page.wave.
        show_wave(page, wave);
        if (LOGCOM(Option::motions_wanted))
            if (Status s = print_wave_matrices(page, sum); s.failed()) return s;
        if (LOGCOM(Option::natural_periods_by_wave))
            if (Status s = PREIGN(page, eigen_title); s.failed()) return s;
        // The theory is set before the headings because print_drift passes it on to PRHEAD. In a
        // dual model it changes between waves with panel results and waves without.
        if (LOGCOM(Option::dual_model))
            page.theory = has_panel_results(wave) ? DualTheory::potential : DualTheory::morison;
        if (Status s = each_heading(page, [&] { return print_heading(page, sum); }); !s.done()) return s;
    }
    return {};
}

}  // namespace korva
