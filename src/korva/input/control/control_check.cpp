// The check of the control records: it prints what the run will do and every error in its place, and leaves the records
// with the values that later readers expect.
#include <algorithm>
#include <cmath>

#include "frame/texts.h"
#include "korva/input/check_report.h"
#include "korva/input/control/control_consistency.h"
#include "korva/input/control/control_data.h"
#include "korva/input/control/control_doubts.h"
#include "korva/input/control/control_records.h"
#include "korva/input/control/run_summary.h"
#include "korva/input/steps.h"
#include "korva/store/limits.h"
#include "korva/store/options.h"
#include "korva/store/report.h"
#include "korva/subprograms/child_runs.h"
#include "korva/subprograms/work_file_names.h"
#include "numerics/waves.h"

namespace korva {

namespace {

// Before anything is used ---------------------------------------------------------------------------------------------

/// Older codes of IRES go on as those that have taken their place.
void renew_IRES(ControlData& d) {
    // EXECHK calls this before the check, so the summary and the rewritten record both see the new
    // code. Codes not named here, such as 3, pass unchanged, and so does everything without a
    // panel model.
    if (!d.panel_model) return;
    if (d.IRES == 1 || d.IRES == 2 || d.IRES == 4) d.IRES = 200;
    if (d.IRES == -2) d.IRES = 100;
}

/// Whether a placement leaves a body its three dimensions. Scales are allowed: a model may be drawn in millimetres.
bool has_inverse(const Mat4& m) {
    // The triple product of the three columns is compared with the product of their lengths, so
    // size cancels out and only the angles count. A scale of 0.001 gives 1e-9 on the left against
    // 1e-15 on the right and passes. A column of zeros gives 0 > 0, which is false, so it is
    // refused too.
    const Vec3 x{{m(0, 0), m(1, 0), m(2, 0)}}, y{{m(0, 1), m(1, 1), m(2, 1)}}, z{{m(0, 2), m(1, 2), m(2, 2)}};
    return std::abs(dot(cross(x, y), z)) > 1e-6f * norm(x) * norm(y) * norm(z);
}

// Findings here are all parameter errors, and check ends the run after them. The tests don't stop
// at the first one, so a single run shows every error of this group.
void check_records(const ControlData& d, CheckCounts& counts) {
    for (Card card : {Card::korvaA1, Card::korvaA2, Card::korvaA8, Card::korvaA9})
        if (count(card) == 0)
            message(counts, Kind::parameter, {"RECORD " + std::string(type_of(card).name) + " IS MISSING."});
    if (d.bodies > most_bodies)
        message(counts, Kind::parameter,
                {number(d.bodies) + " BODIES ARE SPECIFIED, MAXIMUM IS" + number(most_bodies)});
    // Bodies are numbered from 1, so 0 is refused as well as a number above the count.
    const auto no_body = [&](int body) { return body < 1 || body > d.bodies; };
    for (const ControlRecord& matrix : controls(Card::W1MATRIX))
        if (const int moving = matrix.whole(matrix_field::moving_body),
            feeling = matrix.whole(matrix_field::feeling_body);
            no_body(moving) || no_body(feeling))
            message(counts, Kind::parameter,
                    {"A MATRIX IS GIVEN FOR BODIES" + number(moving) + " AND" + number(feeling) +
                     ", WHICH ARE NOT BOTH DEFINED."});
    for (const Card card : {Card::HYDSTRID, Card::HYDMODID})
        for (const ControlRecord& record : controls(card))
            if (!has_inverse(placement_in(record)))
                message(counts, Kind::parameter,
                        {"THE MATRIX OF " + std::string(type_of(card).name) + " FOR BODY" + number(record.whole(2)) +
                         " HAS NO INVERSE."});
    // The files of that name are deleted when the run begins.
    for (const ControlRecord& name : controls(Card::TDKIFNAM))
        if (!name.lines.empty() && frame::trimmed(name.lines[0]) == work_stem)
            message(counts, Kind::parameter, {std::string(work_stem) + " IS THE NAME OF A WORK FILE."});
}

// Which waves are short enough for radiation and diffraction ----------------------------------------------------------

void list_waves(Lines heading, const std::vector<real>& values) {
    // An empty list prints nothing, not even its heading.
    if (values.empty()) return;
    for (std::string_view line : heading) print_file().write("(4X,A)", line);
    for (real value : values) print_file().write("(58X,F12.4)", value);
}

/// Without a dual model each model takes all waves.
void classify_waves(ControlData& d, CheckCounts& counts) {
    // Each theory follows its own model here, and the wave list isn't looked at, so a run without
    // waves is no error on this path.
    if (!d.dual) {
        d.potential_theory = d.panel_model;
        d.morison_theory = d.morison_model;
        return;
    }
    print_file().write("(4X,A,30X,A,F14.4)", "THE CRITICAL WAVELENGTH (WLCR)", ":", d.WLCR);
    const std::vector<GivenWave> waves = given_waves();
    if (waves.empty()) return message(counts, Kind::parameter, {"NO WAVE FREQUENCIES ARE SPECIFIED."});
    // The code is cast to WaveMeasure further down, so it must lie in 0 to 3 before the loop
    // starts. Returning here leaves both theory flags as they came in; the error counted makes
    // print_totals fail the run.
    if (d.wave_measure < 0 || d.wave_measure > 3)
        return message(counts, Kind::parameter,
                       {"THE WAVES MUST BE SPECIFIED BY LENGTH, PERIOD, ANGULAR FR", "EQUENCY OR WAVE NUMBER."});

    std::vector<real> short_waves, long_waves;
    for (std::size_t i = 0; i < waves.size(); ++i) {
        // A wave in another measure is reported, but the loop goes on, so that every such wave is
        // named.
        if (waves[i].measure != d.wave_measure)
            message(counts, Kind::parameter,
                    {"     WAVE NUMBER" + number(int(i) + 1, 3) + " MUST BE SPECIFIED AS WAVE NUMBER ONE."});
        const real value = waves[i].value;
        // The length is needed only to choose the list. What is kept is the value as given, so the
        // lists show the waves in the user's own measure.
        const numerics::WaveMeasures measures =
            numerics::WAVCNV(value, numerics::WaveMeasure(d.wave_measure), d.depth, d.gravity, 1e-6f);
        (goes_to_panels(measures.length) ? short_waves : long_waves).push_back(value);
    }
    // The theories follow from the waves found, not from the models: if all waves are long,
    // potential_theory is false although there is a panel model. store_codes saves this flag, so
    // it must run after this function.
    d.potential_theory = !short_waves.empty();
    d.morison_theory = !long_waves.empty();
    list_waves({"THE FOLLOWING WAVES WILL BE TREATED BY BOTH ",
                d.moves() ? "RADIATION-DIFFRACTION AND MORISON THEORY             :"
                          : "DIFFRACTION AND MORISON THEORY                       :"},
               short_waves);
    list_waves({"THE FOLLOWING WAVES WILL BE TREATED BY MORISON THEORY:"}, long_waves);
}

// Results -------------------------------------------------------------------------------------------------------------

/// Leaves the values that TRFDAT and INILOG read. Still water has no potentials to save, and no drag to linearise.
void rewrite_records(const ControlData& d) {
    // Runs last, after the checks have settled the values in d, and also when those later checks
    // have counted errors. It isn't reached if check returns early.
    if (!d.panel_model) leave_out(Card::HYDRESLT);
    rewrite_IRES(d.waves > 0 ? d.IRES : 0);
    if (d.waves == 0) rewrite_ISLIN(0);
    rewrite(Card::korvaA2, water_field::match_angle, d.ANGTOL);
    rewrite(Card::HYDLIF, load_field::symmetry_x, real(d.ISYMX));
    rewrite(Card::HYDLIF, load_field::symmetry_y, real(d.ISYMY));
    for (int i = 0; i < int(d.load_switches.size()); ++i)
        rewrite(Card::HYDLIF, load_field::first_load_case + i, real(d.load_switches[i]));
    // With more than one of these records the solver fields are set to 0; a single record keeps
    // its own.
    if (count(Card::HYDPOTT) > 1)
        for (const int field : solver_fields) rewrite(Card::HYDPOTT, field, 0);
}

// All six calls are made while the array is filled, whatever the earlier ones return. The lowest
// code is then handed back, so a negative one wins over zeros: 0, 0, -2, 0, 0, 0 gives -2.
Status store_codes(const ControlData& d) {
    const Status statuses[] = {ININTC(Integer::print_level, d.IPRSW),
                               ININTC(Integer::mass_code, int(d.mass)),
                               ININTC(Integer::potential_theory, d.potential_theory),
                               ININTC(Integer::load_case_code, d.IDYNLO),
                               INREAC(Real::waterline_tolerance, d.TOLWL),
                               INREAC(Real::gravity_tolerance, d.TOLCG)};
    return *std::ranges::min_element(statuses, {}, &Status::code);
}

Status failure(int code) {
    print_file().write("(A,I3)", " *** ERROR DETECTED IN SUBROUTINE EXECHK. IERR =", code);
    return {code};
}

// Only parameter errors make the status -5. Two inconsistencies and three warnings are both told,
// yet the status stays that of success; EXECHK passes the inconsistencies on in its findings. Once
// there is a parameter error, the number of warnings is no longer printed.
Status print_totals(const CheckCounts& counts) {
    const auto total = [](std::string_view mark, int n, std::string_view text) {
        empty_lines(1);
        print_file().write("(1X,A,I3,A)", std::string(mark) + " A TOTAL OF", n, text);
    };
    if (counts.parameter_errors + counts.inconsistencies + counts.warnings == 0) {
        empty_lines(1);
        title("    NO INCONSISTENCIES HAVE BEEN DETECTED IN THE ANALYSIS CONTROL DATA.");
        return {};
    }
    if (counts.inconsistencies > 0)
        total("***", counts.inconsistencies, " INCONSISTENCIES ARE DETECTED IN THE ANALYSIS CONTROL DATA.");
    if (counts.parameter_errors > 0)
        total("***", counts.parameter_errors, " GIVEN PARAMETERS ARE IN ERROR.");
    else if (counts.warnings > 0)
        total("  *", counts.warnings, " WARNINGS HAVE BEEN GIVEN.");
    title("    SEE ERROR MESSAGES AND/OR WARNINGS PRINTED ABOVE!");
    return counts.parameter_errors > 0 ? failure(-5) : Status{};
}

// The order matters: the records are tested before anything is described, the waves are sorted
// before the codes are stored, and the records are rewritten at the end. An error counted after
// the first test doesn't stop the printing; it shows in the totals.
Status check(ControlData& d, CheckCounts& counts) {
    summary_heading();
    check_records(d, counts);
    if (counts.parameter_errors > 0) return print_totals(counts);  // the rest would describe a run that nobody wants
    if (d.spreading && count(Card::HYDCROLL) > 0)
        input_error(counts, {"ROLL DAMPING IS NOT ALLOWED WITH DIRECTIONAL SPREADING"});

    print_analysis_type(d, counts);
    // This way out prints no totals, and the caller learns of it from the status alone.
    if (WMCENV().failed()) return {-4};
    print_theory(d, counts);
    print_output_form(d, counts);
    print_save_and_restart(d, counts);
    print_calculated_results(d, counts);
    print_result_files(d, counts);
    print_given_matrices(d);
    print_models(d, counts);
    print_tolerances(d);
    classify_waves(d, counts);
    if (Status s = store_codes(d); s.failed()) return failure(-1);

    check_consistency(d, counts);
    check_doubts(d, counts);
    rewrite_records(d);
    return print_totals(counts);
}

}  // namespace

Status EXECHK(Findings& found) {
    ControlData d = read_control_data();
    renew_IRES(d);
    CheckCounts counts;
    // Taken before check, which may change d, so that the line on entering always has its partner
    // on leaving.
    const bool traced = d.IPRSW == 5;
    if (traced) title("*** ENTERING SUBROUTINE EXECHK");
    const Status status = check(d, counts);
    if (traced) title("*** LEAVING SUBROUTINE EXECHK");
    // Added on every way out of check, also the early ones. The sums add to what is already in
    // found, so its owner must start them at the right value.
    found.control_errors += counts.parameter_errors + counts.inconsistencies;
    found.warnings += counts.warnings;
    return status;
}

}  // namespace korva
