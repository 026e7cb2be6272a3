// The directives: which theories the run uses, and how their equations are solved.
#include <algorithm>

#include "korva/input/control/control_records.h"
#include "korva/input/control/run_summary.h"
#include "korva/store/linearisation.h"
#include "korva/store/report.h"

namespace korva {

namespace {

// A negative value goes to input_error with the counts, other values to the printed summary.
// Nothing is returned, so a wrong directive does not stop the summary: the caller goes on and one
// run can report several errors.
void print_quadrature(const ControlData& d, CheckCounts& counts) {
    const Switch chosen{"IQUAD", d.IQUAD};
    if (d.IQUAD < 0)
        input_error(counts, {"FIELD 4 OF HYDPOTT:", "PARAMETER CONTROLLING THE GAUSS QUADRATURE IN ERRO",
                             "R ( IQUAD IS LESS THAN 0 OR GREATER THAN 1 )"});
    else
        say({d.IQUAD == 0 ? "SINGLE-NODE GAUSS QUADRATURE IS USED" : "FOUR-NODE GAUSS QUADRATURE IS USED"}, chosen);
}

void print_panel_integrals(const ControlData& d, CheckCounts& counts) {
    if (d.ILOG < 0)
        input_error(counts, {"FIELD 5 OF HYDPOTT:", "PARAMETER CONTROLLING THE INTEGRATION OF",
                             "LOGARITHMIC SINGULARITIES IN ERROR", "( ILOG IS LESS THAN 0 OR GREATER THAN 1 )"});
    else if (d.ILOG == 0)
        say({"LOGARITHMIC SINGULARITIES ARE INTEGRATED NUMERICALLY"}, {"ILOG", d.ILOG, " ( "});
    else
        say({"LOGARITHMIC SING. ARE INTEGRATED ANALYTICALLY"}, {"ILOG", d.ILOG, "   ( "});

    // IDIAG is checked whatever came of ILOG, so errors in both fields are reported together.
    if (d.IDIAG < 0)
        input_error(counts, {"FIELD 6 OF HYDPOTT:", "PARAMETER CONROLLING THE PANEL DIMENSIONS IN ERROR",
                             "( IDIAG IS LESS THAN 0 OR GREATER THAN 1 )"});
    else if (d.IDIAG == 0)
        say({"PANEL DIMENSIONS ARE BASED ON THE PANEL AREAS"}, {"IDIAG", d.IDIAG});
    else
        say({"PANEL DIMENSIONS IS BASED ON THE MAXIMUM DIAGONAL", "OF THE PANELS"}, {"IDIAG", d.IDIAG});
}

// Both -1 and 0 are accepted and reported as iteration. Only values below -1 are counted as
// errors, and a positive value is reported as direct elimination.
void print_equations(const ControlData& d, CheckCounts& counts) {
    if (d.ISOLV < -1)
        input_error(counts, {"FIELD 1 OF HYDPOTT:", "PARAMETER CONTROLLING THE SOLUTION OF THE EQUATION",
                             "SYSTEMS IN ERROR", "( ISOLVE IS LESS THAN 0 OR GREATER THAN 1 )"});
    else if (d.ISOLV <= 0)
        say({"THE EQUATION SYSTEMS ARE SOLVED BY ITERATION"}, {"ISOLV", d.ISOLV});
    else
        say({"THE EQUATION SYSTEMS ARE SOLVED BY DIRECT GAUSS", "ELIMINATION"}, {"ISOLV", d.ISOLV});
}

// Called only when there is a panel model. The parts stand one after the other without any early
// exit, so the printed order is the order of the calls.
void print_potential_theory(const ControlData& d, CheckCounts& counts) {
    print_quadrature(d, counts);
    print_panel_integrals(d, counts);
    if (d.IRR < 0)
        input_error(counts, {"FIELD 15 OF HYDPOTT:", "PARAMETER FOR REMOVAL OF IRREGULAR FREQUENCIES", "IN ERROR",
                             "( IRR IS LESS THAN 0 OR GREATER THAN 1 )"});
    else if (d.IRR == 0)
        say({"NO REMOVAL OF IRREGULAR FREQUENCIES IS PERFORMED"}, {"IRR", d.IRR});
    else
        say({"IRREGULAR FREQUENCIES ARE REMOVED WITH", "    IRR =" + number(d.IRR, 2)});

    // This line has no switch value behind it, because the choice comes from feels_bottom and is
    // not a directive that the user numbers.
    say({feels_bottom(d) ? "FINITE DEPTH FORMULATION IS USED IN THE GREEN FUNCTIONS."
                         : "INFINITE DEPTH APPROXIMATION IS USED IN THE GREEN FUNCTIONS."});
    // Only the departure from the normal case is told; when the pressure change is kept, no line
    // appears.
    if (d.leaves_out_pressure_change()) say({"FLUCTUATING HYDROSTATIC PRESSURE IS SWITCHED OFF"}, {"IFLUCT", d.IFLUCT});
    print_equations(d, counts);
}

// ISLIN decides first. When the drag follows the motions, IDRAG plays no part in the choice and
// AMP leads at most to a remark. Otherwise IDRAG chooses the formulation, and for IDRAG = 0 the
// amplitude AMP separates no drag from linearised drag: AMP = 0 prints that there is none, AMP =
// 0.5 prints the linearised form with 5.000E-01.
void print_drag(const ControlData& d, CheckCounts& counts) {
    const Switch drag{"IDRAG", d.IDRAG};
    const DragMode mode{d.ISLIN};
    if (drag_follows_motions(mode)) {
        say({"STOCHASTIC OR REGULAR WAVE LINEARISATION OF DRAG", "FORCES IS APPLIED IN THE MORISON EQUATION."},
            {"ISLIN", d.ISLIN});
        // The same leftover AMP weighs differently in the two modes: with regular waves it is
        // filed as a parameter message, in a sea only as a warning.
        if (d.AMP > 0 && mode == DragMode::regular_waves)
            message(
                counts, Kind::parameter,
                {"DRAG LINEARISATION BY ITERATION IS SPECIFIED, BUT ", "GLOBAL VELOCITY AMPLITUDE (AMP) IS NOT ZERO."});
        if (d.AMP > 0 && mode == DragMode::sea)
            message(counts, Kind::warning, {"GLOBAL VELOCITY AMPLITUDE (AMP) IS NOT USED."});
    } else if (d.IDRAG == 0 && d.AMP <= 0) {
        say({"NO DRAG FORCES ARE CALCULATED FOR THE MORISON"});
        // Continues the sentence begun by say, with twelve blanks in front. The 6 letters of
        // MODEL. and 44 blanks bring the line to column 62, so the bracket with the values opens
        // in column 65.
        print_file().write("(12X,A,44X,A,F3.1,A,I2,A)", "MODEL.", "  ( AMP =", d.AMP, " IDRAG =", d.IDRAG, " )");
    } else if (d.IDRAG == 0) {
        say({"SIMPLIFIED LINEARISED DRAG FORMULATION IS USED INTHE MORISON'S "});
        print_file().write("(12X,A,1PE10.3,A,I2,A)", "EQUATION. GLOBAL LINEARISATION AMPLITUDE=", d.AMP,
                           "     ( IDRAG =", d.IDRAG, " )");
    } else if (d.IDRAG == 1) {
        say({"NON-LINEAR DRAG FORMULATION IS USED IN THE", "MORISON'S EQUATION."}, drag);
        // Here 1 and 2 mean loads to still water level, 11 and 12 loads to the wave elevation. Any
        // other IDOPT prints neither line.
        if (d.IDOPT == 1 || d.IDOPT == 2) say({"LOADS ARE CALCULATED UP TO STILL WATER LEVEL."}, {"IDOPT", d.IDOPT});
        if (d.IDOPT == 11 || d.IDOPT == 12)
            say({"LOADS ON THE MORISON MODEL IS CALCULATED UP TO", "FINITE WAVE ELEVATION."}, {"IDOPT", d.IDOPT});
    } else {
        // Reached only when IDRAG is neither 0 nor 1, since the two branches for 0 between them
        // take every amplitude.
        input_error(counts, {"FIELD 2 OF korvaD1:", "VISCOUS DRAG PARAMETER IN ERROR",
                             "( IDRAG IS LESS THAN 0 OR GREATER THAN 1 )"});
    }
}

void print_morison_theory(const ControlData& d, CheckCounts& counts) {
    print_drag(d, counts);
    const Switch chosen{"IDOPT", d.IDOPT};
    // Diffracted waves need a panel model as well as the setting; with members alone the incident
    // wave is reported whatever wave_on_members says.
    if (d.panel_model && is_diffracted(wave_on_members()))
        say({"DIFFRACTED WAVES ARE USED IN MORISON'S EQUATION."}, chosen);
    else
        say({"THE INCIDENT WAVES ARE USED IN THE MORISON'S", "EQUATION."}, chosen);
}

}  // namespace

// Heads the section, names the theories and then lets each model that is present print its own
// directives. Errors are gathered in counts, so the caller has to look there after the call.
void print_theory(const ControlData& d, CheckCounts& counts) {
    summary_section("THEORY USED:");
    const bool roll_damping = count(Card::HYDCROLL) > 0;
    if (d.panel_model && !d.morison_model) {
        // One of the two switches is enough: 0 and 1 give second order, 0 and 0 only the first.
        const bool second = std::max(d.second_order_switches[0], d.second_order_switches[1]) >= 1;
        say({second ? "FIRST AND SECOND ORDER POTENTIAL THEORIES" : "POTENTIAL THEORY"});
        if (roll_damping) say({"POTENTIAL THEORY WITH VISCOUS ROLL DAMPING"});
    } else {
        say({d.panel_model || !d.morison_model ? "BOTH POTENTIAL THEORY AND MORISON'S EQUATION"
                                               : "MORISON'S EQUATION"});
        if (d.morison_model && roll_damping) input_error(counts, {"ROLL DAMPING NOT ALLOWED WITH MORISON MODEL"});
    }
    // The two conditions are independent, so a run with both models prints both parts, potential
    // theory first.
    if (d.panel_model) print_potential_theory(d, counts);
    if (d.morison_model) print_morison_theory(d, counts);
}

}  // namespace korva
