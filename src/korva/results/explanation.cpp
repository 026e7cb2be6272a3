// Section 4.1: what the results are divided by, and what they include.
#include <span>
#include <string_view>

#include "korva/results/chapter.h"
#include "korva/store/options.h"
#include "korva/store/report.h"
#include "korva/store/run_block.h"

namespace korva {

namespace {

using Lines = std::span<const std::string_view>;

// Each rotational index brings one more factor L: damping goes from SQRT(G/L) to L*SQRT(G/L) =
// SQRT(G*L) in the mixed blocks and to L*SQRT(G*L) in the last. The mixed blocks share the middle
// column, hence its two J ranges. The closing I=1-3, I=4-6 row is the heading of the forces and
// motions, so `amplitudes` or `steps` must be printed straight after this array.
constexpr std::string_view matrices[] = {
    "",
    "    NON-DIMENSIONAL DEFINITIONS:",
    "    ----------------------------                   I=1-3              I=1-3  I=4-6       I=4-6",
    "                                                   J=1-3              J=4-6  J=1-3       J=4-6",
    "",
    "    MASS INERTIA MATRIX NON-DIMENSIONALIZED BY:    RO*VOL,            RO*VOL*L           RO*VOL*L*L ",
    "    ADDED MASS MATRIX   NON-DIMENSIONALIZED BY:    RO*VOL,            RO*VOL*L           RO*VOL*L*L ",
    "    DAMPING MATRIX      NON-DIMENSIONALIZED BY:    RO*VOL*SQRT(G/L)   RO*VOL*SQRT(G*L)   RO*VOL*L*SQRT(G*L)",
    "    RESTORING MATRICES  NON-DIMENSIONALIZED BY:    RO*VOL*G/L,        RO*VOL*G           RO*VOL*G*L ",
    "",
    "                                                   I=1-3              I=4-6  ",
    "",
};

// Rows for results as complex amplitudes, which are per wave amplitude and so carry WA.
constexpr std::string_view amplitudes[] = {
    "    EXCITING FORCES     NON-DIMENSIONALIZED BY:    RO*VOL*G*WA/L      RO*VOL*G*WA ",
    "    MOTIONS             NON-DIMENSIONALIZED BY:    WA                 WA/L               (4-6 IN RADIANS)",
};

// Rows for results in time steps. They are those of `amplitudes` with L in the place of WA:
// RO*VOL*G*WA/L becomes RO*VOL*G, and WA/L for rotations becomes 1, printed as a dash. A change to
// one array needs the same change in the other.
constexpr std::string_view steps[] = {
    "    EXCITING FORCES     NON-DIMENSIONALIZED BY:    RO*VOL*G           RO*VOL*G*L  ",
    "    MOTIONS             NON-DIMENSIONALIZED BY:    L                  -                  (4-6 IN RADIANS)",
};

// The first two rows still stand under the I=1-3, I=4-6 heading that ends `matrices`; from the
// pressures on, the array brings its own headings. WA stays in these factors whichever form the
// forces and motions take.
constexpr std::string_view in_both_forms[] = {
    "    SECTIONAL LOADS     NON-DIMENSIONALIZED BY:    RO*VOL*G*WA/L      RO*VOL*G*WA ",
    "    DRIFT FORCES        NON-DIMENSIONALIZED BY:    RO*G*L*WA*WA       RO*G*L*L*WA*WA ",
    "",
    "                                                   I=1-3                     ",
    "",
    "    PRESSURES           NON-DIMENSIONALIZED BY:    RO*G*WA ",
    "    VELOCITIES          NON-DIMENSIONALIZED BY:    WA*SQRT(G/L) ",
    "    ACCELERATIONS       NON-DIMENSIONALIZED BY:    WA*WA ",
    "",
    "    2ND-ORDER FORCES    NON-DIMENSIONALIZED BY:    RO*G*L*WA*WA       RO*G*L*L*WA*WA ",
    "    2ND-ORDER PRESSURE  NON-DIMENSIONALIZED BY:    RO*G*WA*WA/L",
    "",
    "    WAVE DRIFT DAMPING                             J=1,2              J=6",
    "    MATRIX, I=1,2       NON-DIMENSIONALIZED BY:    RO*L*WA*WA*W       RO*L*L*WA*WA*W ",
    "            I=6         NON-DIMENSIONALIZED BY:    RO*G*L*WA*WA/W     RO*G*L*L*WA*WA/W ",
    "                        ROWS I ARE VELOCITIES, COLUMNS J FORCES; W IS THE ANGULAR FREQUENCY OF THE WAVE",
};

constexpr std::string_view factors[] = {
    "",
    "    NON-DIMENSIONALIZING FACTORS:",
    "    -----------------------------",
    "",
    "    THE OUTPUT IS NON-DIMENSIONALIZED USING -",
    "",
    "    RO  = DENSITY OF THE FLUID",
    "    G   = ACCELERATION OF GRAVITY",
    "    L   = CHARACTERISTIC LENGTH, AS GIVEN IN THE INPUT",
    "    VOL = DISPLACED VOLUME OF BODY 1 (COMBINED MORISON AND PANEL MODEL)",
    "    WA  = WAVE AMPLITUDE OF THE INCOMING WAVES",
    "",
};

// The text ends in a colon because the three coordinates follow it. print_explanation also takes
// the last entry by its index 7, so a line added or removed here shifts that index.
constexpr std::string_view result_point[] = {
    "",
    "    RESULT-REFERENCE POINT:",
    "    -----------------------",
    "",
    "    THE OUTPUT OF GLOBAL RESULTS ARE GIVEN IN",
    "    THE USER-SPECIFIED POINT (X,Y,Z) IN THE",
    "    GLOBAL SYSTEM:",
    "                                            ",
};

constexpr std::string_view indices[] = {
    "",
    "    INDICES:",
    "    --------",
    "",
    "    1  INDICATES   SURGE  AND  X-COMPONENT OF RIZEV",
    "    2  INDICATES   SWAY   AND  Y-COMPONENT OF RIZEV",
    "    3  INDICATES   HEAVE  AND  Z-COMPONENT OF RIZEV",
    "    4  INDICATES   ROLL   AND  ROLL  MOMENT        ",
    "    5  INDICATES   PITCH  AND  PITCH MOMENT        ",
    "    6  INDICATES   YAW    AND  YAW   MOMENT        ",
};

// Two literals without a comma between them are one printed line, split in the source for its
// length. A comma there would make two lines of it, and a comma lost elsewhere would join two
// lines into one.
constexpr std::string_view comments[] = {
    "",
    "",
    "    COMMENTS ON SOME RESULTS:",
    "    -------------------------",
    "",
    "",
    "    ALL RESULTS IN THIS SECTION (4.) ARE NONDIMENSIONALIZED AS DESCRIBED ABOVE",
    "",
    "    TOTAL RESTORING,          ARE THE SUMS OF RESULTS FOR THE PANEL MODEL AND THE MORISON MODEL.",
    "    ADDED MASS AND            IF A DUAL MODEL IS DEFINED THE RESULTS FOR THE MORISON PART OF THE DUAL MODEL ARE",
    "    EXCITING FORCES/MOMENTS   SUBTRACTED.",
    "",
    "    TOTAL DAMPING             IS THE SUM OF POTENTIAL DAMPING AND VISCOUS DRAG FROM MORISON'S THEORY.",
    "    MEAN DRIFT FORCES         INCLUDE THE EFFECTS OF MOTION.",
    "",
    "    SUM OF DISTRIBUTED LOADS  IS A SUM OF ALL DISTRIBUTED LOADS CALCULATED INCLUDING FLUCTUATING HYDROSTATIC",
    "                              FORCES DUE TO MOTION, AND INERTIA FORCES/MOMENTS FROM BODY ACCELERATIONS.",
    "                              IF EXACTLY CALCULATED, THIS SUM SHOULD BE ZERO FOR A FLOATING STRUCTURE.",
    "",
    "    LOAD DISTRIBUTION ON THE MORISON MODEL INCLUDES ALL DISTRIBUTED LOADS CALCULATED INCLUDING FLUCTUATING",
    "                              HYDROSTATIC FORCES DUE TO MOTION. IF A DUAL MODEL IS DEFINED THE MORISON LOADS DUE "
    "TO",
    "                              ADDED MASS ARE REPLACED BY THE PRESSURES FROM PANELS COUPLED TO EACH SUBELEMENT.",
    "                              IF DISTRIBUTED MASS IS GIVEN INERTIA FORCES/MOMENTS FROM BODY ACCELERATIONS ARE "
    "INCLUDED.",
    "",
    "    PRESSURE DISTRIBUTION     INCLUDE PRESSURES FROM BOTH THE RADIATION- AND DIFFRACTION VELOCITY POTENTIALS.",
    "                              NO FLUCTUATING HYDROSTATIC PRESSURES DUE TO MOTION ARE INCLUDED.",
    "",
    "    FLUID PRESSURES AND       INCLUDE THE EFFECT OF MOTION.",
    "    FLUID VELOCITY ",
    "",
    "    SECTIONAL LOADS ON THE ",
    "       PANEL MODEL            INCLUDE FLUCTUATING HYDROSTATIC FORCES DUE TO MOTION, AND INERTIA FORCES/MOMENTS "
    "FROM BODY",
    "                              ACCELERATIONS. (MASS DISTRIBUTION FROM THE MASS MODEL).",
    "",
    "       MORISON MODEL          INCLUDE FLUCTUATING HYDROSTATIC FORCES DUE TO MOTION, AND INERTIA FORCES/MOMENTS "
    "FROM BODY",
    "                              ACCELERATIONS. (MASS FROM THE DISTRIBUTED MASS ON THE MORISON MODEL).",
};

// Writes the entries in the order of the array. The text is data for the format (A) and not a
// format itself, so brackets and commas in it print as they stand.
void print(Lines lines) {
    for (std::string_view line : lines) print_file().write("(A)", line);
}

// The name brings its own indent and equals sign. Those of the factors are padded to ten
// characters, as in "    RO   =" and "    VOL  =", so that their numbers stand in one column.
void print_value(std::string_view name, real value) { print_file().write("(A,E12.4)", name, value); }

}  // namespace

// Needs the options and constants of the run in the store, as it reads them while printing. It
// takes no page state and reads no records, so it has no status to return.
void print_explanation() {
    empty_lines(2);
    title("4.1 EXPLANATION OF THE RESULTS", '-');
    empty_lines(1);
    print(matrices);
    // Both arrays have the same two rows, so the layout around them holds for either choice.
    print(LOGCOM(Option::complex_results) ? Lines(amplitudes) : Lines(steps));
    print(in_both_forms);

    print(factors);
    print_value("    RO   =", REACOM(Real::density));
    print_value("    G    =", REACOM(Real::gravity));
    print_value("    VOL  =", REACOM(Real::displacement));
    print_value("    L    =", REACOM(Real::length));
    // WA is fixed text and not a stored value, unlike the four factors above it.
    print_file().write("(A)", "    WA   =      1.0 (IF NOT GIVEN AS INPUT)");
    if (LOGCOM(Option::reference_point)) {
        const Vec3& point = RUNCOM.reference.point;
        print(result_point);
        print_value("    X   =", point[0]);
        print_value("    Y   =", point[1]);
        print_value("    Z   =", point[2]);
        // Entry 7 is the blank last line of the text; it is printed a second time to close the
        // block below Z.
        print_file().write("(A)", result_point[7]);
    }
    print(indices);
    // The remarks start on a page of their own, so the break must come between the two prints.
    new_page();
    print(comments);
}

}  // namespace korva
