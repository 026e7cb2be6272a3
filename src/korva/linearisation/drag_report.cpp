/*
 * Turns the state of a drag linearisation into text: a memory estimate, the sea, matrices and
 * loads of a pass, the test on convergence and the final loads. The functions read the
 * DragIteration they are given and the shared tables `linearised_drag`, and change neither. The
 * kind of sea picks the path and the damping table: one matrix for a wave and heading in regular
 * waves, one for a heading in long-crested seas, a single one in short-crested seas. Those tables
 * must therefore be filled for the same kind of sea before damping is reported. Waves are listed
 * in the sequence of `i.order`, while `i.at(wave, heading)` finds their place in storage.
 */
#include "korva/linearisation/drag_report.h"

#include <algorithm>
#include <string>

#include "frame/messages.h"
#include "korva/store/angles.h"
#include "korva/store/complex_vectors.h"
#include "korva/store/report.h"
#include "numerics/constants.h"

namespace korva {

namespace {

using frame::issue;

/// What stands before the numbers of a row, and between the first three and the others, to have them below their
/// columns.
struct Rows {
    // Within one set `matrix`, `re` and `im` have equal width, so matrices and loads fit the same
    // column headings. The $ in `matrix` is a field for the row number.
    std::string_view matrix, re, im, gap;

    // Both sets give lines of 69 characters: 4 + 32 + 1 + 32 for a pass and 3 + 32 + 2 + 32 once
    // converged. Change a beginning or gap and the column headings must move with it.
    std::string line(std::string_view begin) const {
        const std::string three = "$$$$$$E$$$ $$$$$$E$$$ $$$$$$E$$$";
        return std::string(begin) + three + std::string(gap) + three;
    }
};
constexpr Rows rows_of_pass{" $  ", "RE: ", "IM: ", " "}, rows_converged{" $ ", "RE ", "IM ", "  "};

/// The rows of a matrix behind `head`, as one message.
void issue_matrix(const Rows& rows, std::initializer_list<std::string_view> head, const Mat6& m) {
    for (std::string_view line : head) frame::MSGPUT(line);
    for (int i = 0; i < 6; ++i) {
        frame::MSGPUT(rows.line(rows.matrix));
        // The row number goes in before the six values because its field stands first in the line;
        // it counts from 1.
        frame::MSGIFL(i + 1);
        for (int j = 0; j < 6; ++j) frame::MSGRFL(m(i, j));
    }
    frame::MSGUSE(0);
}

// A row has six real fields, so the complex load takes two lines, real parts above imaginary
// parts.
void issue_load(const Rows& rows, const Vec6c& load) {
    issue({rows.line(rows.re)}, {real_part(load).values()});
    issue({rows.line(rows.im)}, {imaginary_part(load).values()});
}

// `wave` is an index into the environment's frequencies, such as an entry of `i.order`, not a
// position in that order. The frequency must not be zero.
real period(const DragIteration& i, int wave) { return two_pi / i.environment.frequencies[wave]; }
// Headings are stored in radians and printed in degrees: pi/2 becomes 90.
real direction(const DragIteration& i, int heading) { return i.environment.headings[heading] * degrees_in_radian; }

constexpr std::string_view columns = "     1          2          3           4          5          6";

}  // namespace

// Memory --------------------------------------------------------------------------------------------------------------

void report_memory(int waves, int headings, int members, int parts) {
    using Count = std::int64_t;
    // The counts are widened before they are multiplied, as the products soon pass the range of
    // int: 100 waves, 36 headings, 20000 elements and 10 subelements give 4.32e9 velocities.
    const Count f = waves, h = headings, e = members, s = parts;
    // One matrix for a short-crested sea, one a heading for long-crested seas and one a wave and
    // heading for regular waves. The three kinds are added up, although a run linearises in one of
    // them.
    const Count velocities = 6 * f * h * e * s, matrices = 1 + h + f * h;
    const Count other = f + 2 * e + 6 * e * s + 36 * matrices + 12 * f * h;
    // The same terms as in `other`, at 4 bytes an entry, except the last: its 12 f h entries take
    // 8 bytes each. A change to one formula needs the same change in the other.
    const Count other_bytes = 4 * f + 8 * e + 24 * e * s + 144 * matrices + 96 * f * h;
    // One factor c for each subelement and matrix: 500 subelements with 10 waves and 4 headings
    // have 45 matrices and 22500 factors.
    const Count factors = e * s * matrices;
    records::File& out = print_file();
    const auto text = [&](std::string_view line) { out.write(line); };
    const auto count = [&](std::string_view name, int n) { out.write(name, n); };
    const auto sizes = [&](std::string_view name, Count array, Count bytes) {
        out.write("(A,I9,3X,I10)", name, array, bytes);
    };
    const std::string_view rule = "      --------------------------------------";
    for (std::string_view line :
         {std::string_view(" "), rule, std::string_view("      REQUIRED MEMORY STORAGE FOR DRAG RIZEV"),
          std::string_view("           LINEARISATION BY ITERATION:      "), rule, std::string_view(" ")})
        text(line);
    count("      Number of wave frequencies   = ", waves);
    count("      Number of wave headings      = ", headings);
    count("      Number of Morison elements   = ", members);
    count("      Max. subelements per element = ", parts);
    text(rule);
    text("      Name   Array size  Memory size (bytes)");
    text(rule);
    out.write("(A)", "       Arrays in module STOCLIN_ARRAYS:");
    sizes("       CVEL          ", velocities, 8 * velocities);
    sizes("       Other         ", other, other_bytes);
    sizes("       Total:        ", velocities + other, 8 * velocities + other_bytes);
    out.write("(A)", "       Arrays in module REGLIN_ARRAYS:");
    sizes("       Total:        ", factors, 4 * factors);
    // With 10 waves, 4 headings, 100 elements and 5 subelements this is 960000 + 23160 + 90000 =
    // 1073160 bytes, printed as 1.073 Mb, since a Mb is a million bytes here.
    const Count bytes = 8 * velocities + other_bytes + 4 * factors;
    text("      -------------------------------------------");
    out.write("(A,I9,3X,I10,A,F8.3,A)", "       TOTAL:        ", velocities + other + factors, bytes, " (",
              double(bytes) / 1.0e6, " Mb)");
    text("      -------------------------------------------");
    text(" ");
}

// Each pass -----------------------------------------------------------------------------------------------------------

namespace {

// In regular waves c is proportional to the wave height, so a height of zero leaves the wave
// without drag. A period found at several headings is stored several times, which does not matter
// as just the extremes are printed.
void warn_of_waves_without_drag(const DragIteration& i) {
    std::vector<real> periods;
    for (int h = 0; h < i.headings(); ++h)
        for (int wave = 0; wave < i.waves(); ++wave)
            if (i.sea.heights[i.at(wave, h)] == 0) periods.push_back(period(i, wave));
    // The minimum and maximum of an empty range are undefined, so this return has to come first.
    if (periods.empty()) return;
    const auto [shortest, longest] = std::ranges::minmax(periods);
    frame::warn({"NO DRAG IN WAVES OF $$$.$$ TO $$$.$$ S: HYDDIR GIVES THEM NO HEIGHT."}, {shortest, longest});
}

}  // namespace

void report_sea(const DragIteration& i) {
    if (!i.sea.regular) {
        issue({"Stochastic linearisation in DRGLIN"});
        issue({i.sea.short_crested ? "Short-crested waves are specified" : "Long-crested waves are specified"});
        // The significant height is four times the root of the zeroth moment: m0 = 0.25 gives Hs =
        // 2.
        for (int h = 0; h < i.headings(); ++h)
            issue({"DRGLIN: Computed Hs for direction $$ =$$$$$.$$"},
                  {h + 1, real(4 * std::sqrt(i.sea.spectra[h].m0))});
        warn_of_cut_seas(i.environment);
        return;
    }
    issue({"Regular wave linearisation in DRGLIN"});
    issue({"INTERPOLATED LINEARISING WAVE HEIGHTS:"});
    for (int h = 0; h < i.headings(); ++h) {
        issue({"Wave direction = $$$$.$ degr.:"}, {direction(i, h)});
        issue({"     T       Hlin      Ampl."});
        // The stored value is the full height, crest to trough; the last column halves it to the
        // amplitude that DRGLIN works with.
        for (int wave : i.order) {
            const real height = i.sea.heights[i.at(wave, h)];
            issue({"  $$$.$$ $$$$$.$$ $$$$$.$$ "}, {period(i, wave), height, height / 2});
        }
    }
    warn_of_waves_without_drag(i);
}

namespace {

// Picks the table by the kind of sea, with the same tests as DRGLIN. That function empties the
// tables of the other kinds, so a wrong choice here would read outside a table.
void report_damping(const DragIteration& i) {
    issue({" ", "NORMALISED DRAG DAMPING MATRICES:"});
    if (i.sea.regular) {
        for (int wave : i.order) {
            issue({" ", "Wave period = $$$.$$$"}, {period(i, wave)});
            issue({" "});
            for (int h = 0; h < i.headings(); ++h) {
                issue({" ", "Wave direction = $$$$.$"}, {direction(i, h)});
                issue_matrix(rows_of_pass, {columns}, linearised_drag.BDRAGF[i.at(wave, h)]);
            }
        }
    } else if (i.sea.short_crested) {
        issue_matrix(rows_of_pass, {"Short-crested waves (weighted):"}, linearised_drag.BDRAGS[0]);
    } else {
        for (int h = 0; h < i.headings(); ++h) {
            issue({" ", "Wave direction = $$$$.$"}, {direction(i, h)});
            issue_matrix(rows_of_pass, {columns}, linearised_drag.BDRAGH[h]);
        }
    }
}

}  // namespace

void report_drag(const DragIteration& i) {
    if (!LOGCOM(Option::dump)) return;
    // Damping is printed only if the motions are solved as well; the excitation below needs the
    // dump option alone.
    if (LOGCOM(Option::solve_motions)) report_damping(i);
    issue({" ", "NORMALISED DRAG EXCITATION VECTOR:"});
    for (int wave : i.order) {
        issue({" ", "WAVE PERIOD = $$$.$$$", " "}, {period(i, wave)});
        for (int h = 0; h < i.headings(); ++h) {
            issue({" ", "Wave direction = $$$$.$"}, {direction(i, h)});
            issue({columns});
            issue_load(rows_of_pass, i.drag_loads[i.at(wave, h)]);
        }
    }
}

// Convergence ---------------------------------------------------------------------------------------------------------

namespace {

constexpr std::string_view changes_line = "  Translation: $$$.$$%    Rotation: $$$.$$%";
constexpr std::string_view direction_line = "WAVE DIRECTION =  $$$$$.$", period_line = "WAVE PERIOD    =  $$$.$$$";
constexpr std::string_view wide_columns = "       1          2          3           4          5          6";

struct Title {
    std::string_view text;
    // Set by hand for each title, not counted from the text, so a changed title may need another
    // number.
    int rule;  ///< length of the lines around it
};

// The titles of a finished iteration hold a field for the number of passes. Those of a test have
// none, and issue_title adds a second line that holds it.
Title title_of(const DragSea& sea, Outcome outcome) {
    if (outcome == Outcome::testing) {
        if (sea.regular) return {"REGULAR WAVE LINEARISATION", 40};
        return {sea.short_crested ? "STOCHASTIC LINEARISATION (SHORT-CRESTED)" : "STOCHASTIC LINEARISATION", 40};
    }
    if (outcome == Outcome::converged) {
        if (sea.regular) return {"REGULAR WAVE LINEARISATIONS CONVERGED AFTER $$ ITERATIONS", 56};
        return {"STOCHASTIC LINEARISATION CONVERGED AFTER $$ ITERATIONS", 53};
    }
    if (sea.regular) return {"REGULAR WAVE LINEARISATIONS HAS NOT CONVERGED AFTER $$ ITERATIONS", 64};
    return {"STOCHASTIC LINEARISATION HAS NOT CONVERGED AFTER $$ ITERATIONS", sea.short_crested ? 61 : 53};
}

void issue_title(const DragIteration& i, Outcome outcome, const Vec3& tolerances) {
    const Title title = title_of(i.sea, outcome);
    const std::string rule(std::size_t(title.rule), '=');
    issue({" ", rule});
    // Either branch has exactly one field for `i.passes`: in the second line during a test, in the
    // title itself afterwards.
    if (outcome == Outcome::testing)
        issue({title.text, "Test on convergence for iteration no. $$"}, {i.passes});
    else
        issue({title.text}, {i.passes}, outcome == Outcome::not_converged ? 2 : 0);
    // The two layouts differ by a blank line only. The entry at `translations` fills the
    // translation field and the one at `tolerance` the rotation field.
    if (i.sea.short_crested)
        issue({rule, "Tolerances (in percent):", changes_line},
              {tolerances[drag_limit::translations], tolerances[drag_limit::tolerance]});
    else
        issue({rule, " ", "Tolerances (in percent):", changes_line},
              {tolerances[drag_limit::translations], tolerances[drag_limit::tolerance]});
}

/// Metres whatever the unit of the run; in regular waves for a metre of amplitude.
void issue_motion(const DragSea& sea, Vec6 m) {
    // `m` is a copy, so the conversion below leaves the stored motions as they were for later
    // reports.
    const real metre = numerics::units_per_metre(REACOM(Real::gravity));
    for (int i = 0; i < 3; ++i) {
        // In regular waves a translation is a length per length of amplitude and needs no
        // conversion. In a sea it is a length: with 1000 units to the metre, 250 becomes 0.25.
        if (!sea.regular) m[i] /= metre;
        // A rotation in regular waves is in radians per unit of length. With 1000 units to the
        // metre, 2e-5 becomes 0.02 radians, or 1.146 degrees, per metre.
        m[i + 3] *= sea.regular ? metre * degrees_in_radian : degrees_in_radian;
    }
    const std::string metres = sea.regular ? "(in m/m)" : "(in metres)";
    const std::string angles = sea.regular ? "(in degr./m)" : "(in degrees)";
    const std::string surge = "    Surge: $$$.$$$   Sway : $$$.$$$    Heave: $$$.$$$   " + metres;
    if (sea.regular)
        issue({surge}, {m[0], m[1], m[2]});
    else
        issue({sea.short_crested ? "RMS values:" : " ", surge}, {m[0], m[1], m[2]});
    issue({"    Roll : $$$.$$$   Pitch: $$$.$$$    Yaw  : $$$.$$$   " + angles}, {m[3], m[4], m[5]});
}

void report_regular(const DragIteration& i, Outcome outcome) {
    const std::string dashes(25, '-');
    if (outcome != Outcome::not_converged) issue({" ", "ABS values:"});
    for (int h = 0; h < i.headings(); ++h) {
        issue({" ", dashes, direction_line, dashes}, {direction(i, h)});
        for (int wave : i.order) {
            const Agreement& a = i.agreements[i.at(wave, h)];
            // Without convergence only the changes are written, to show which waves kept the
            // iteration going; motions and matrices are passed over.
            if (outcome == Outcome::not_converged) {
                issue({period_line, "ABS change (in percent):", changes_line},
                      {period(i, wave), a.translation, a.rotation});
                continue;
            }
            issue({period_line}, {period(i, wave)});
            issue_motion(i.sea, a.motion);
            issue({"ABS change (in percent):", changes_line}, {a.translation, a.rotation});
            // A test ends here for this wave; the damping matrix follows only after convergence.
            if (outcome != Outcome::converged) continue;
            issue({" ", "CONVERGED VISCOUS DAMPING MATRIX:", "Dimensionless as defined in Sec. 4.1",
                   "Wave period    =  $$$.$$$"},
                  {period(i, wave)});
            issue_matrix(rows_converged, {wide_columns}, linearised_drag.BDRAGF[i.at(wave, h)]);
        }
    }
}

void report_sea_agreement(const DragIteration& i, Outcome outcome) {
    const bool one = i.sea.short_crested;
    // This heading stands once above the headings of a long-crested sea. In a short-crested sea
    // issue_motion writes it along with the motion.
    if (outcome != Outcome::not_converged && !one) issue({" ", "RMS values:"});
    // The number of agreements sets the loop, not the number of headings, as a short-crested sea
    // is judged as a whole and its damping comes from the single matrix BDRAGS[0].
    for (int h = 0; h < int(i.agreements.size()); ++h) {
        const Agreement& a = i.agreements[h];
        if (!one) issue({" ", direction_line}, {direction(i, h)});
        if (outcome != Outcome::not_converged) issue_motion(i.sea, a.motion);
        issue({" ", "RMS change (in percent):", changes_line}, {a.translation, a.rotation});
        if (outcome == Outcome::converged)
            issue_matrix(
                rows_converged,
                {" ", "CONVERGED VISCOUS DAMPING MATRIX:", "Dimensionless as defined in Sec. 4.1", wide_columns},
                one ? linearised_drag.BDRAGS[0] : linearised_drag.BDRAGH[h]);
    }
}

}  // namespace

void report_agreement(const DragIteration& i, Outcome outcome, const Vec3& tolerances) {
    issue_title(i, outcome, tolerances);
    if (i.sea.regular)
        report_regular(i, outcome);
    else
        report_sea_agreement(i, outcome);
}

// Prints the loads in the order of report_drag, wave then heading, but with the wider converged
// layout and without asking for the dump option.
void report_converged_loads(const DragIteration& i) {
    issue({" ", "CONVERGED DRAG EXCITATION VECTOR:", "Dimensionless as defined in Sec. 4.1"});
    for (int wave : i.order) {
        issue({" ", period_line, std::string(25, '=')}, {period(i, wave)});
        for (int h = 0; h < i.headings(); ++h) {
            issue({" ", "Wave direction =  $$$$$.$"}, {direction(i, h)});
            issue({wide_columns});
            issue_load(rows_converged, i.drag_loads[i.at(wave, h)]);
        }
    }
    // Fixed closing lines, written straight to the print file; this function releases no storage
    // itself.
    for (std::string_view line :
         {"AMPCHK: Scratch PGHYD array released", "AMPCHK: Additional motion PGHYD array released",
          "AMPCHK: Module STOCLIN_ARRAY deallocated"})
        print_file().write(line);
}

}  // namespace korva
