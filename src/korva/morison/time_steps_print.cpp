/*
 * Writes the check print for the loads that FORDET works out, and its error lines when that fails.
 * Nothing is kept between calls, so the page follows the order of the calls: heading, then for
 * each wave its box, the parts with their water, forces and step table, the table of totals, and
 * the closing line. Forces arrive ready scaled, while the water arrives for a unit amplitude and
 * is scaled here. Both step tables go through one helper, which relies on the two extra phases at
 * the end of its spans.
 */
#include "korva/morison/time_steps_print.h"

#include <complex>

#include "frame/messages.h"
#include "korva/store/angles.h"
#include "korva/store/report.h"

namespace korva {

namespace {

bool traced() { return LOGCOM(Option::trace); }

// The first component shares the line with the text, the other two start after 53 blanks. A text
// must therefore be 53 characters long, or the columns no longer stand under each other.
void complex_lines(std::string_view text, const Vec3c& force) {
    print_file().write("(A,2(1PE12.4))", text, force[0]);
    for (int i = 1; i < 3; ++i) print_file().write("(53X,2(1PE12.4))", force[i]);
}

/// The two phases 0 and -pi/2 first, then those of the run. `indent` is that of the table.
void step_lines(std::string_view indent, bool spaced, std::span<const real> phases, std::span<const Vec6> loads) {
    // The subtraction is unsigned, so fewer than two phases would wrap round to a huge count. With
    // 12 phases in the run the spans hold 14, and the extra two are at 12 and 13.
    const std::size_t steps = phases.size() - 2;
    // Each label is 11 characters wide, as the step number and phase (I4, F7.1) are together. The
    // phase -pi/2 appears as 270 degrees, the same angle one turn on.
    const std::string_view quarters[] = {"        0.0", "      270.0"};
    for (int i = 0; i < 2; ++i) print_file().write("(A,A,6(1PE12.4))", indent, quarters[i], loads[steps + i]);
    for (std::size_t k = 0; k < steps; ++k) {
        if (spaced) empty_lines(1);
        print_file().write("(A,I4,F7.1,6(1PE12.4))", indent, int(k) + 1, phases[k] * printed_degrees, loads[k]);
    }
}

}  // namespace

void print_steps_heading() {
    if (!traced()) return;
    frame::issue({"ENTERING SUBROUTINE FORDET"});
    print_lines({"1", "", "", " LOADS FROM MORISON'S THEORY.", " -----------------------------", "", ""});
}

void print_wave(const MemberWave& wave, real angle) {
    if (!traced()) return;
    const auto value = [](std::string_view name, double x) {
        print_file().write("(A,1PE12.4,A)", std::string("    :  ") + std::string(name) + " = ", real(x), "  :");
    };
    print_lines({"", "", "    +----------------------------------------------+",
                 "    :                                              :"});
    // Length and period both come from 2 pi over a rate: omega = 0.5 gives a period of 12.57.
    value("W A V E  L E N G T H       ", two_pi / wave.plane.k);
    value("W A V E  P E R I O D       ", two_pi / wave.omega);
    value("H E A D I N G  A N G L E   ", angle * printed_degrees);
    print_lines(
        {"    :  ( IN DEGREES)                               :", "    :                                              :",
         "    +----------------------------------------------+", "", ""});
}

void print_part(const StepPlace& place, const Vec3& centre) {
    if (!traced()) return;
    empty_lines(1);
    print_file().write("(A,I5,A,I3)", "    2-D MORISON ELEMENT NO.", place.member, "  SUBELEMENT NO.", place.part);
    empty_lines(1);
    print_file().write("(A,3(1PE12.4))", "        DISTANCE FROM MOTION REFF. POINT:", centre);
}

// Displacement and acceleration are derived from the velocity, for motion with exp(i omega t):
// divide or multiply by i omega. At omega = 0.5 a velocity of 1 has the displacement -2i and the
// acceleration 0.5i. Omega must not be zero.
void print_water(const WaterAtPart& water, real amplitude, double omega) {
    if (!LOGCOM(Option::trace_all)) return;
    print_lines({"        COMPLEX AMPLITUDE OF FLUID  DISPLACEMENT,      VELOCITY          AND      ACCELERATION:"});
    const cplx i_omega(0, real(omega));
    for (int i = 0; i < 3; ++i) {
        const cplx velocity = amplitude * water.velocity[i];
        print_file().write("(18X,A,I1,3(1PE14.4,1PE12.4))", "D-O-F ", i + 1, velocity / i_omega, velocity,
                           velocity * i_omega);
    }
    // Elevation and current are filled in by the caller under these same options. The elevation is
    // per unit amplitude and gets scaled, the current is a real velocity independent of the wave
    // and does not.
    if (LOGCOM(Option::loads_to_wave_surface))
        print_file().write("(A,2(1PE12.4))",
                           "        COMPLEX AMPLITUDE OF SURFACE ELEVATION:     ", amplitude * water.elevation);
    if (LOGCOM(Option::current))
        print_file().write("(A,3(1PE12.4))", "        COMPONENTS OF CURRENT VELOCITY:             ", water.current);
}

void print_force(std::string_view due_to, const Vec3c& force) {
    if (traced()) complex_lines("         COMPLEX AMPLITUDE OF RIZEV DUE TO FLUID " + std::string(due_to), force);
}

void print_exciting_force(const Vec3c& force) {
    if (traced()) complex_lines("         COMPLEX AMPLITUDE OF EXITING RIZEV.:        ", force);
}

// Quadratic drag has no complex amplitude, so it is shown at the two extra phases instead. The
// caller skips a phase at which the tube is out of the water, and then its line is absent.
void print_drag_at(int quarter, const Vec3& drag) {
    if (!traced()) return;
    print_file().write("(A,3(1PE12.4))",
                       quarter == 0 ? "         RIZEV DUE TO FLUID  VEL. (PHAS=0.0)  :      "
                                    : "         RIZEV DUE TO FLUID  VEL. (PHAS=-PI/2):      ",
                       drag);
}

void print_part_steps(std::span<const real> phases, std::span<const Vec6> loads) {
    if (!traced()) return;
    print_lines({"",
                 "        TOTAL CONTRIBUTION TO RIZEV AND MOMENTS:", "        ----------------------------------------",
                 "", "        STEP  PHASE  F1          F2          F3          M1          M2          M3", ""});
    step_lines("        ", false, phases, loads);
}

void print_total_steps(std::span<const real> phases, std::span<const Vec6> loads) {
    if (!traced()) return;
    print_lines({"", "", "    TOTAL EXCITING FORCES", "    ---------------------", "",
                 "    PHASES (IN DEGREES) AND ABSOLUTE VALUE OF NON DIMENSIONAL RIZEV AND MOMENT COMPONENTS:", "", "",
                 "    STEP  PHASE  F1          F2          F3          M1          M2          M3"});
    step_lines("    ", true, phases, loads);
}

void print_steps_end() {
    if (traced()) print_lines({"", " *** LEAVING SUBROUTINE FORDET."});
}

// For -2 the code of the routine that failed and the place follow. Zeros in the place mean that
// the run had not got that far: a failure before the first wave shows four of them. When storing
// the sums of a wave fails, member and part are those of the last part worked out.
void report_failed_steps(Status status, const StepPlace& place) {
    empty_lines(1);
    print_file().write("(A,I4)", " *** ERROR IN SUBROUTINE FORDET. IERR =", status.code);
    if (status.code != -2) return;
    empty_lines(1);
    print_file().write("(A,I4)", "           ERROR RETURN FORM GET/PUT ROUTINE WITH ERROR FLAG =", place.status.code);
    print_lines({"           IPER,IBETA,INTEL,ISL ="});
    print_file().write("(A,4I5)", "          ", place.wave, place.heading, place.member, place.part);
}

}  // namespace korva
