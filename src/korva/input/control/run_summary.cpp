// The directives: analysis type, output, save files and the results that are calculated.
#include "korva/input/control/run_summary.h"

#include <cmath>

#include "korva/input/control/control_records.h"
#include "korva/store/angles.h"
#include "korva/store/limits.h"
#include "korva/store/report.h"

namespace korva {

// Turns the switches in ControlData into sentences of the print file, one group of directives per
// function. Each function picks a sentence by the value of a switch and hands it to say, mostly
// with the switch's name and value. A value outside the handled range goes to input_error with the
// shared CheckCounts, and control then returns to the caller, so later sections still appear and
// further errors can be counted. ControlData is only read. Text comes out in the order of the
// calls, so the calling order is the order of the report.
void summary_heading() {
    empty_lines(3);
    title("2.1 ANALYSIS CONTROL DATA:", '-');
    empty_lines(1);
    title("    EXECUTION DIRECTIVES:");
    title("    ---------------------");
}

void print_analysis_type(const ControlData& d, CheckCounts& counts) {
    summary_section("ANALYSIS TYPE:");
    const Switch chosen{"ISTOP", d.ISTOP};
    // Values 1 to 3 each leave through their own return. Any other value, 0 included, reaches the
    // error, and the section then has no sentence on the analysis type.
    switch (d.ISTOP) {
        case 1:
            return say({"DATACHECK ONLY."}, chosen);
        case 2:
            return say({"GLOBAL RESPONSE CALCULATIONS ARE PERFORMED."}, chosen);
        case 3:
            return say({"DETAILED LOAD CALCULATIONS ARE PERFORMED."}, chosen);
        default:
            input_error(counts, {"FIELD 1 OF korvaA1:", "ANALYSIS TYPE PARAMETER IS IN ERROR.",
                                 "( ISTOP IS LESS THAN 1 OR GREATER THAN 3 )"});
    }
}

// Output --------------------------------------------------------------------------------------------------------------

namespace {

// Works by elimination: complex format needs nothing more, then the option is tested, then the
// number of angles, and only a list that passes is printed.
void print_phase_angles(const ControlData& d, CheckCounts& counts) {
    if (!d.time_steps) return say({"RESULTS ARE GIVEN IN COMPLEX FORMAT."});
    // The option matters for time steps alone, so it is tested after the return for complex
    // format. A run with complex results never gets this error, whatever IDOPT holds.
    if (d.IDOPT != 0 && d.IDOPT != 1 && d.IDOPT != 2 && d.IDOPT != 11 && d.IDOPT != 12)
        return input_error(counts, {"FIELD 1 OF korvaD1:", "DETERMINISTIC OPTION PARAMETER IN ERROR.",
                                    "( IDOPT IS NOT EQUAL TO 1, 2, 11, OR 12 )"});
    const std::vector<real> angles = ACDDIR();
    // Too many angles is a message of Kind::parameter, not an input error. The return also leaves
    // out the two headings and the list, so no partial list is printed.
    if (angles.size() > most_phase_angles)
        return message(counts, Kind::parameter,
                       {"       \"TIME STEP\" FORMAT IS SPECIFIED WITH" + number(int(angles.size()), 3) + " PHASE",
                        "       ANGLES, MAXIMUM IS" + number(most_phase_angles, 3) + "."});
    say({"RESULTS ARE GIVEN IN \"TIME STEP\" FORMAT."}, {"IDOPT", d.IDOPT});
    say({"RESULTS FOR THE FOLLOWING PHASE ANGLES OF THE INCIDENT WAVES ARE REPORTED:"});
    std::vector<int> rounded;
    // The angles are in radians and the report shows whole degrees. Rounding to nearest matters
    // here: pi/2 may come out as 89.9999 after the multiplication, which lround makes 90 and a
    // plain cast to int would make 89.
    for (real angle : angles) rounded.push_back(int(std::lround(angle * degrees_in_radian)));
    // The format takes ten angles on a line, one in I3 and nine in I5.
    print_file().write("(12X,I3,9I5)", rounded);
}

void print_level(const ControlData& d, CheckCounts& counts) {
    // This test must come before the table of levels is used, because IPRSW bounds the index into
    // it.
    if (d.IPRSW < 0 || d.IPRSW > 5) {
        empty_lines(2);
        return input_error(
            counts, {"FIELD 8 OF korvaA1:", "PRINT SWITCH IN ERROR", "( IPRSW IS LESS THAN 0 OR GREATER THAN 5 )"});
    }
    // The two ends of the scale have a single sentence of their own. Only 1 to 4 go on to the
    // table.
    if (d.IPRSW == 0) return say({"NO EXTRA PRINT IS GIVEN."}, {"IPRSW", 0});
    if (d.IPRSW == 5) return say({"MAXIMUM PRINT IS GIVEN."}, {"IPRSW", 5});
    constexpr std::string_view levels[] = {
        "NORMAL PRINT IS GIVEN (INCLUDING MODEL DATA).", "PRESSURE/LOAD DISTRIBUTION IS PRINTED.",
        "DUMP OF DETAILED LOAD TRANSFER IS PRINTED.", "SOME MAINTENANCE INFORMATION IS PRINTED."};
    // Print levels add up, so each lower level is listed too: IPRSW = 3 writes levels[0],
    // levels[1] and levels[2]. With at most 4 left here, the index stays within the four entries.
    // The sentences carry no switch, since its value is written once, after the last of them.
    for (int level = 0; level < d.IPRSW; ++level) say({levels[level]});
    print_file().write("(A,62X,A,I2,A)", "+", "  ( IPRSW =", d.IPRSW, " )");  // "+" prints over the last line
}

}  // namespace

void print_output_form(const ControlData& d, CheckCounts& counts) {
    summary_section("OUTPUT DESCRIPTION:");
    print_phase_angles(d, counts);
    print_level(d, counts);
    // The HYDRESLT records matter only with a panel model. Each record is handled by itself, so
    // two records that ask for the same result give the same lines twice.
    if (d.panel_model)
        for (const ControlRecord& wanted : controls(Card::HYDRESLT)) {
            // A request for velocities counts only if field 5 is positive. With 0 there the record
            // prints nothing here.
            if (result_of(wanted) == PanelResult::velocities && wanted.whole(5) > 0)
                say({"VELOCITY DISTRIBUTION ON THE BODY SURFACE IS PRINTED."});
            if (result_of(wanted) == PanelResult::on_selected) {
                // One sentence spread over two calls: the flag chooses EXCLUDING or INCLUDING, and
                // the line after the blank one completes it for both.
                say({d.leaves_out_pressure_change() ? "PANEL PRESSURES (EXCLUDING FLUCTUATING HYDROSTATIC"
                                                    : "PANEL PRESSURES (INCLUDING FLUCTUATING HYDROSTATIC"});
                empty_lines(1);
                say({" PRESSURE CONTRIBUTIONS) ARE GIVEN."});
            }
        }
    // Closes the page, so whatever is printed next starts at the top of a new one. Text added to
    // this section has to go above this line.
    print_file().write("(50X,A)", "CONTINUED ..");
    new_page();
}

void print_save_and_restart(const ControlData& d, CheckCounts& counts) {
    // Only the description of the switch depends on the panel model. The test against WZEBOPT
    // further down is made for runs without one as well.
    if (d.panel_model) {
        summary_section("SAVE/RESTART OF VELOCITY POTENSIALS:");
        const Switch chosen{"IRES", d.IRES, "  ( ", 4};
        switch (d.IRES) {
            case 0:
                say({"NO SAVE OR RESTART."}, chosen);
                break;
            case 100:
                say({"NEWEST SOLUTIONS ON SAVE FILE ARE RESTORED."}, chosen);
                break;
            case 101:
                say({"OLDEST SOLUTIONS ON SAVE FILE ARE RESTORED.", "ADDITIONAL SOLUTIONS ARE CALCULATED, AND SAVED"},
                    chosen);
                break;
            case 200:
                say({"ALL SOLUTIONS ARE SAVED ON A NEW SAVE FILE"}, chosen);
                break;
            // Both codes save and restart automatically. They differ only in the middle line,
            // where 300 restores the newest solutions and 301 the oldest.
            case 300:
            case 301:
                say({"AUTOMATIC SAVE AND RESTART ARE PERFORMED. THE ",
                     d.IRES == 300 ? "NEWEST SOLUTIONS ON THE SAVE FILE ARE RESTORED IF "
                                   : "OLDEST SOLUTIONS ON THE SAVE FILE ARE RESTORED IF ",
                     "THE SAVE FILE EXISTS. ALL NEW SOLUTIONS ARE SAVED "},
                    chosen);
                break;
            case 302:
                say({"IF THE SAVE FILE EXISTS ALL SOLUTIONS ARE APPENDED,",
                     "IF NOT ALL SOLUTIONS ARE SAVED ON A NEW SAVE FILE "},
                    chosen);
                break;
            // This value has its own explanation and so must not fall into the general range error
            // below. Both count as input errors.
            case -1:
                input_error(counts, {"RESTORING OF POTENTIAL PRESSURES BEFORE LOAD ",
                                     "TRANSFER TO SHELL/SOLID STRUCTURAL MODEL IS NOT ",
                                     "IMPLEMENTED. USE THE VIRNA PROGRAM KVEM"});
                break;
            default:
                input_error(counts, {"FIELD 2 OF korvaA1:", "SAVE/RESORE PARAMETER IN ERROR"});
        }
    }
    // The test on count also guards front(), which needs at least one record. Without save or
    // restart there is no conflict to look for.
    if (d.IRES == 0 || count(Card::WZEBOPT) == 0) return;
    const ControlRecord& runs = controls(Card::WZEBOPT).front();
    // Adds up field 3 and fields 5 to 10 of the first WZEBOPT record, and a sum other than 0 means
    // that options are in use. Field 4 takes no part: a record with only field 4 set gives 0 and
    // no error.
    int options = runs.whole(3);
    for (int field = 5; field <= 10; ++field) options += runs.whole(field);
    if (options != 0) input_error(counts, {"SAVE/RESTART IS NOT ALLOWED WITH HOLTA OPTIONS"});
}

// Results -------------------------------------------------------------------------------------------------------------

namespace {

void print_motions(const ControlData& d, CheckCounts& counts) {
    for (int b = 0; b < d.bodies; ++b) {
        // A single body is not numbered in the text. With several, the zero-based index is raised
        // by one, so b = 0 is reported as body 1.
        const std::string body = d.bodies == 1 ? "" : " FOR BODY" + number(b + 1, 3);
        const Switch chosen{"IMOT", d.IMOT};
        // The sentence follows the motion code of the body itself, while the switch shown beside
        // it is the IMOT of the whole run and is the same for each body.
        switch (d.body[b].motion) {
            case 0:
                say({"NO EQUATIONS OF MOTION ARE SOLVED" + body}, chosen);
                break;
            case 1:
                say({"PRESCRIBED MOTION IS USED" + body + (body.empty() ? "" : " (UNTESTED UPTION)")}, chosen);
                break;
            case 10:
                say({"THE EQUATIONS OF MOTION ARE SOLVED" + (body.empty() ? "." : body)}, chosen);
                break;
            default:
                input_error(counts, {"FIELD 3 OF korvaA1:", "MOTION PARAMETER IN ERROR",
                                     "( IMOT IS LESS THAN 0 OR GREATER THAN 2 )"});
        }
    }
}

void print_eigenvalues(const ControlData& d, CheckCounts& counts) {
    // An error here replaces the sentence but does not end the section, as the caller goes on to
    // the drift forces.
    if (d.IEIGEN != 0 && d.IEIGEN != 1)
        input_error(counts, {"FIELD 4 OF korvaA9:", "EIGENVALUE PARAMETER IN ERROR",
                             "( IEGEN IS LESS THAN 0 OR GREATER THAN 1 )"});
    else
        say({d.IEIGEN == 0 ? "NO EIGENVALUE CALCULATIONS." : "EIGENVALUES FOR RIGID BODY MOTION ARE CALCULATED."},
            {"IEIGEN", d.IEIGEN});
}

void print_drift(const ControlData& d, CheckCounts& counts) {
    const Switch chosen{"IDRIFT", d.IDRIFT, ". ( "};
    switch (d.IDRIFT) {
        case 1:
            return say({"NON-LINEAR DRIFT FORCES AND MOMENTS IN 6 DEGREES OF FREEDOM ",
                        "ARE CALCULATED BY PRESSURE INTEGRATION"},
                       chosen);
        case 2:
            // With wave drift damping on, the sentence would be untrue: horizontal drift forces
            // are then calculated by momentum conservation whatever IDRIFT says.
            // print_drift_damping reports that, so nothing is printed here.
            if (d.IWADD == 0) say({"NO DRIFT FORCES OR MOMENTS ARE CALCULATED."}, {"IDRIFT", d.IDRIFT});
            return;
        case 3:
            return say({"NON-LINEAR DRIFT FORCES AND MOMENTS ARE CALCULATEDBOTH BY ",
                        "PRESSURE INTEGRATION AND MOMENTUM CONSERVATION"},
                       chosen);
        case 4:
            return say({"HORIZONTAL DRIFT FORCES AND MOMENTS IN ARE CALCULATED ", "BY MOMENTUM CONSERVATION"}, chosen);
        default:
            input_error(counts, {"FIELD 4 OF korvaA1:", "DRIFT RIZEV PARAMETER IN ERROR",
                                 "( IDRIFT IS LESS THAN 1 OR GREATER THAN 4 )"});
    }
}

void print_drift_damping(const ControlData& d, CheckCounts& counts) {
    if (d.IWADD == 0) return say({"NO WAVE DRIFT DAMPING COEFFICIENTS ARE CALCULATED."}, {"IWADD", 0});
    // Past this point IWADD is exactly 1, which is why the lines below can write the value as a
    // constant.
    if (d.IWADD != 1)
        return input_error(counts, {"FIELD 18 OF korvaA1:", "WAVE DRIFT DAMPING PARAMETER IN ERROR",
                                    "( IWADD IS LESS THAN 0 OR GREATER THAN 1 )"});
    say({"WAVE DRIFT DAMPING COEFFICIENTS ARE CALCULATED."}, {"IWADD", 1, "     ( "});
    // Only these two values need the remark. For 3 and 4, print_drift has already said that
    // momentum conservation is used.
    if (d.IDRIFT == 1 || d.IDRIFT == 2)
        say({"HORIZONTAL DRIFT FORCES AND MOMENTS ARE CALCULATED", "BY MOMENTUM CONSERVATION INDEPENDENTLY OF THE",
             "VALUE OF IDRIFT"});
    // From here on the tests are independent and none returns, so each conflict is counted. A run
    // with IRES = 100 and two bodies gets two errors, after the sentence that the coefficients are
    // calculated.
    if (d.IRES != 0)
        input_error(counts, {"THE SAVE/RESTART OPTION DO NOT WORK IN COMBINATION WITH WAVE DRIFT DAMPING"});
    if (d.second_order)
        input_error(counts, {"THE SECOND ORDER OPTION DO NOT WORK IN COMBINATION WITH WAVE DRIFT DAMPING"});
    // 1 and 3 are the values that integrate pressure. Wave drift damping therefore goes with
    // IDRIFT 2 or 4 only.
    if (d.IDRIFT == 1 || d.IDRIFT == 3)
        input_error(counts, {"THE OPTION FOR CALCULATING DRIFT FORCES BY PRESSURE INTEGRATION DO NOT WORK IN",
                             "COMBINATION WITH WAVE DRIFT DAMPING"});
    if (d.bodies > 1) input_error(counts, {"THE MULTIBODY OPTION DO NOT WORK IN COMBINATION WITH WAVE DRIFT DAMPING"});
    if (d.IRR > 0)
        input_error(counts, {"THE OPTION FOR REMOVING IRREGULAR FREQUENCIES DO NOT WORK IN COMBINATION WITH",
                             "WAVE DRIFT DAMPING"});
}

void print_sections(const ControlData& d, CheckCounts& counts) {
    // Does not return, since the number of sections can still be described when ISADEX is wrong.
    if (d.ISADEX != 0 && d.ISADEX != 1)
        input_error(counts, {"FIELD 19 OF korvaA1:", "SECTIONAL ADDED MASS PARAMETER IN ERROR",
                             "(        ISADEX IS NOT EQUAL TO 0 OR 1 )"});
    // Beyond the limit only the error is given, and no text on sectional loads follows.
    if (d.sections > most_sections)
        return input_error(counts,
                           {number(d.sections) + " SECTIONS ARE SPECIFIED. MAXIMUM IS" + number(most_sections)});
    if (d.sections == 0) {
        say({"NO SECTIONAL LOADS ARE CALCULATED."});
        // Asking for sectional added mass without sections leaves nothing to calculate, so it is
        // reported as a parameter message besides the ordinary sentence.
        if (d.ISADEX > 0)
            message(counts, Kind::parameter,
                    {"CALCULATION OF SECTIONAL ADDED MASS, POTENTIAL ",
                     "DAMPING AND EXCITATATION FORCES HAS BEEN SPECIFIED, ", "BUT NO SECTIONS HAS BEEN GIVEN."});
        return;
    }
    const std::string sections = number(d.sections) + " SECTIONS";
    // With both models the dual flag decides: a dual model has its sectional loads on the Morison
    // model alone, a composite one on both together. The two branches after this serve runs with a
    // single model.
    if (d.panel_model && d.morison_model)
        say({d.dual ? "SECTIONAL LOADS ON THE MORISON MODEL ARE" : "SECTIONAL LOADS ON THE PANEL + MORISON MODEL ARE",
             "CALCULATED FOR" + sections + (d.dual ? " (DUAL MODEL)." : " (COMPOSITE MODEL).")});
    else if (d.panel_model)
        say({"SECTIONAL LOADS ON THE PANEL MODEL ARE CALCULATED", "FOR" + sections + "."});
    else if (d.morison_model)
        say({"SECTIONAL LOADS ON THE MORISON MODEL ARE CALCULATED", "FOR" + sections + "."});
    // These quantities are reported for the panel model only. A run with just a Morison model gets
    // no such line even with ISADEX = 1.
    if (d.ISADEX > 0 && d.panel_model)
        say({"SECTIONAL ADDED MASS, POTENTIAL DAMPING AND ", "EXCITING FORCES ON THE PANEL MODEL ARE CALCULATED",
             "FOR" + sections + "."});
}

void print_field_points(const ControlData& d) {
    if (d.kinematics_points == 0)
        say({"NO POINTS FOR FLUID KINEMATICS ARE SPECIFIED."});
    else
        say({"FLUID KINEMATICS ARE CALCULATED IN" + number(d.kinematics_points) + " POINTS."});
}

}  // namespace

void print_calculated_results(const ControlData& d, CheckCounts& counts) {
    summary_section("CALCULATED RESULTS:");
    print_motions(d, counts);
    // Written directly because the note in parentheses is not a switch with a value. The sections
    // after it are printed all the same.
    if (d.headings == 0)
        print_file().write("(5X,A,26X,A)", "NO INCIDENT WAVES ARE SPECIFIED", "  ( ZERO WAVE DIRECTIONS )");
    print_eigenvalues(d, counts);
    print_drift(d, counts);
    print_drift_damping(d, counts);
    print_sections(d, counts);
    print_field_points(d);
    // Two separate tests, as a run may have sum frequencies, difference frequencies, both or
    // neither. With neither, nothing is said.
    if (d.sum_frequencies > 0) say({"SUM-FREQUENCY COMPONENTS OF SECOND ORDER FORCES AND MOMENTS"});
    if (d.difference_frequencies > 0) say({"DIFFERENCE-FREQUENCY COMPONENTS OF SECOND ORDER FORCES AND MOMENTS"});
}

}  // namespace korva
