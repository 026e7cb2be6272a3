/*
 * Prints what the run data store holds on viscous roll damping: correction factors for all
 * headings together, or the damping coefficients of one wave and heading. PROLVS is the entry; it
 * reads the input record, settles which roll amplitudes apply and hands them to one of two
 * printing functions. Each of these reads its own results from the store and fails with -1 if they
 * aren't there.
 */
#include "korva/results/roll_damping_tables.h"

#include <algorithm>
#include <array>
#include <span>
#include <vector>

#include "frame/messages.h"
#include "korva/motions/roll_damping.h"
#include "korva/motions/roll_history.h"
#include "korva/store/options.h"
#include "korva/store/report.h"
#include "korva/store/run_data.h"

namespace korva {

namespace {

Status print_restoring(std::span<const real> amplitudes) {
    const std::span<const real> headings = ARRCOM(RealRow::headings_in_degrees);
    // The length asked of the store is one factor per heading, in the order of the headings, so
    // that the three rows below line up column by column.
    std::vector<real> factors(headings.size());
    if (!PGHYD(Get::record, Record::roll_corrections, {1}, factors).done()) return {-1};
    records::File& print = print_file();
    empty_lines(1);
    print.write("(A,A)", "   THE HYDRODYNAMIC RESTORING IN ROLL IS MULTIPLIED BY A ",
                "CORRECTION FACTOR TO ACCOUNT FOR LARGE ROLL ANGLES");
    print.write("(A,A)", "   BETA = WAVE HEADING. THMD = ESTIMATED MAX ROLL AMPLITUDE.",
                " GZCORR = CORRECTION FACTOR FOR ROLL RESTORING.");
    print.write("('   ',A,36F10.4)", "BETA   = ", headings);
    print.write("('   ',A,36F10.4)", "THMD   = ", amplitudes);
    print.write("('   ',A,36F10.4)", "GZCORR = ", factors);
    RestoringCurve curve;
    if (Status s = read_curve(curve); !s.done()) return s;
    // A run without a curve gets no warning. With one, a single amplitude out of its reach is
    // enough, and the warning comes once for all headings.
    if (!curve.angles.empty() && !std::ranges::all_of(amplitudes, [&](real a) { return curve.reaches(a); }))
        frame::warn({"THE RIGHTING-ARM CURVE (HYDCROLL) IS NOT USED WHERE GZCORR IS 1.",
                     "IT NEEDS RISING ANGLES UP TO THE ROLL AMPLITUDE, AND ARMS ABOVE 0."});
    return {};
}

Status print_damping(int wave, int heading, real amplitude) {
    // The four words are the total, skin friction, eddies and bilge keel. The last is read in any
    // case but printed only for a ship with keels.
    std::array<real, 4> damping;
    if (!PGHYD(Get::record, Record::roll_damping, {wave, heading}, damping).done()) return {-1};
    constexpr std::string_view line = " ---------------------------------------------------------";
    records::File& print = print_file();
    empty_lines(1);
    print.write("(A)", line);
    print.write("(A,F6.2,A)", " |  WAVE PERIOD                           = ", ARRCOM(RealRow::periods)[wave - 1],
                "       |");
    print.write("(A,F6.1,A)",
                " |  WAVE HEADING                          =", ARRCOM(RealRow::headings_in_degrees)[heading - 1],
                " [deg.] |");
    print.write("(A,F5.1,A)", " |  ESTIMATED MAX ROLL AMPLITUDE          = ", amplitude, " [deg.] |");
    print.write("(A)", line);
    print.write("(A,E11.4,A)", " | TOTAL VISCOUS ROLL DAMPING COEFFICIENT = ", damping[0], "  |");
    print.write("(A,E11.4,A)", " | SKIN FRICTION ROLL DAMPING COEFFICIENT = ", damping[1], "  |");
    print.write("(A,E11.4,A)", " | EDDY-MAKING   ROLL DAMPING COEFFICIENT = ", damping[2], "  |");
    if (LOGCOM(Option::bilge_keel))
        print.write("(A,E11.4,A)", " | BILGE KEEL    ROLL DAMPING COEFFICIENT = ", damping[3], "  |");
    print.write("(A)", line);
    return {};
}

}  // namespace

Status PROLVS(RollTable table, int wave, int heading) {
    const Trace trace("PROLVS");
    // Without roll damping there is nothing to print, and that is a success, so callers needn't
    // ask first.
    if (!LOGCOM(Option::roll_damping)) return {};
    const std::size_t headings = ARRCOM(RealRow::headings_in_degrees).size();
    // Must outlive the printing, for `given`, and with it perhaps `amplitudes`, is a view into it.
    std::vector<real> input;
    // The list has one amplitude per heading behind the first roll_curve::lists words. A record
    // too short for it is refused, as subspan would otherwise reach past its end: 3 headings need
    // roll_curve::lists + 3 words.
    if (!read_all(Record::roll_damping_input, {roll_curve::key}, input).done() ||
        input.size() < roll_curve::lists + headings)
        return {-1};
    // Amplitudes that ROLHIS holds go before those of the input, which serve where it has none.
    const std::span<const real> given = std::span(input).subspan(roll_curve::lists, headings),
                                amplitudes = ROLHIS.has_amplitudes() ? ROLHIS.amplitudes() : given;
    // The default heading 0 suits the restoring table alone; the damping table takes element
    // heading - 1 and so needs a heading from 1 on.
    return table == RollTable::restoring ? print_restoring(amplitudes)
                                         : print_damping(wave, heading, amplitudes[heading - 1]);
}

}  // namespace korva
