// The seas that the drag is linearised in, and the pairs of waves of the second order.
#include <algorithm>
#include <array>
#include <functional>

#include "datamanager/results/results.h"
#include "frame/messages.h"
#include "korva/input/check_report.h"
#include "korva/input/control/control_records.h"
#include "korva/input/echo/echo.h"
#include "korva/store/angles.h"
#include "korva/store/limits.h"
#include "korva/store/linearisation.h"
#include "korva/store/options.h"
#include "korva/store/report.h"
#include "korva/store/run_data.h"

namespace korva {

namespace {

using datamanager::whole;

using SeaRecord = std::array<real, sea::words>;

// Prints two parts of the input echo: the seas in which drag is linearised (PRIEST) and the pairs
// of waves of the second order (DATOE2). PRIEST reads the sea records of all headings before it
// prints, because the first one decides between regular waves and spectra and the spreading table
// needs them all. Then fault_of judges the record of a heading, and one of the two print functions
// shows it if no fault is found. DATOE2 does the same work twice, for sum and for difference
// frequencies, and either lists the stored pairs or says that all or none are computed.
Sea kind_of(const SeaRecord& record) { return Sea(whole(record[sea::kind])); }

void line(std::string_view text, real value) { print_file().write("(1X,A,F6.2)", text, value); }

/// Which drag is linearised in the seas.
enum class SeaUse { none, members, roll };
// Members go first: if their drag follows the motions, roll drag is not looked at. Roll drag
// counts only when the motions are solved.
SeaUse use_of_seas() {
    if (LOGCOM(Option::morison_model) && drag_follows_motions()) return SeaUse::members;
    const bool roll_drag = LOGCOM(Option::roll_damping) || drag_mode() == DragMode::quadratic_roll;
    return roll_drag && LOGCOM(Option::solve_motions) ? SeaUse::roll : SeaUse::none;
}

/// Why no drag can be linearised in a sea; empty when it can.
std::string fault_of(const SeaRecord& record, bool regular) {
    const Sea kind = kind_of(record);
    const SeaUse use = use_of_seas();
    if ((kind == Sea::regular) != regular) return "REGULAR WAVES AND SPECTRA ARE MIXED.";
    if (regular) {
        if (use == SeaUse::roll) return "ROLL DAMPING NEEDS A SPECTRUM. REGULAR WAVES ARE FOR MEMBERS.";
        const real waves = record[sea::regular_waves];
        // The count is stored as a real, so half a unit is allowed on both sides. Testing it
        // before it is made whole keeps the span below from being empty or running past the
        // regular waves.
        const bool has_waves = waves >= 0.5f && waves < most_regular_waves + 0.5f;
        if (!has_waves) return "1 TO" + number(most_regular_waves, 3) + " PAIRS OF WAVE PERIOD AND HEIGHT ARE NEEDED.";
        // A wave takes two words, its period and its height: three waves are six words.
        const auto pairs = std::span(record).subspan(sea::first_regular_wave, 2 * whole(waves));
        return std::ranges::min(pairs) < 0 ? "PERIODS AND HEIGHTS OF REGULAR WAVES CAN NOT BE NEGATIVE." : "";
    }
    // print_spectrum picks a name by the distance from two_peaks, so a kind outside this range
    // must not get there.
    if (kind < Sea::two_peaks || kind > Sea::jonswap) return "THE TYPE OF SPECTRUM IS NOT KNOWN.";
    // Written as "not greater than", the test on the height also catches a value that is not a
    // number.
    if (!(record[sea::height] > 0) || record[sea::period] == 0) return "A WAVE HEIGHT AND A PERIOD ARE NEEDED.";
    if (kind == Sea::jonswap && !(record[sea::sigma_a] > 0 && record[sea::sigma_b] > 0))
        return "THE WIDTHS OF THE JONSWAP SPECTRUM ARE NEEDED.";
    const std::span<const real> waves = ARRCOM(RealRow::frequencies);
    // Looks for two neighbours that differ. A single frequency, or 0.5 given twice, has none and
    // is refused, while 0.5 and 0.6 will do.
    if (use != SeaUse::none && std::ranges::adjacent_find(waves, std::not_equal_to()) == waves.end())
        return "A SPECTRUM NEEDS TWO WAVES OR MORE (HYDWAVE).";
    return "";
}

void print_spectrum(const SeaRecord& record, Findings& found) {
    const Sea kind = kind_of(record);
    const char* names[] = {"TORSETHAUGEN", "PIERSON-MOSKOWITZ", "JONSWAP"};
    title("WAVE SPECTRUM TYPE:  " + std::string(names[int(kind) - int(Sea::two_peaks)]));
    empty_lines(1);
    print_file().write("(1X,A,F8.2)", "  Significant wave height       : ", record[sea::height]);  // or millimetres
    // For this kind the period word is printed as the peak period, and no other words are needed.
    // For the others the same word is the zero upcrossing period.
    if (kind == Sea::two_peaks) {
        line("  Spectral peak period          : ", record[sea::period]);
        return;
    }
    // The sign of the given period is a flag: negative means that the peak period was given and
    // the other one calculated.
    const bool peak_given = record[sea::given_period] < 0;
    const real tz = record[sea::period], tp = record[sea::peak_period];
    if (kind == Sea::jonswap) {
        // The record keeps the factor as given beside the one in use. A difference means that it
        // was raised, which the user has to know.
        if (record[sea::gamma] != record[sea::given_gamma])
            issue_warning(found, {"WARNING FROM ROUTINE PRIEST:", "Gamma < 1.0, taken equal to 1.0"});
        line(peak_given ? "  Zero upcrossing period (calc.): " : "  Zero upcrossing period (given): ", tz);
        line(peak_given ? "  Spectral peak period (given)  : " : "  Spectral peak period (calc.)  : ", tp);
        line("  Enhancement factor (gamma)    : ", record[sea::gamma]);
        line("  Left width (sigmaa)           : ", record[sea::sigma_a]);
        line("  Right width (sigmab)          : ", record[sea::sigma_b]);
    } else if (peak_given) {
        line("  Spectral peak period (given): ", tp);
        line("  Zero upcrossing period (calc): ", tz);
    } else {
        line(" Zero upcrossing period (given): ", tz);
        line(" Spectral peak period (calc): ", tp);
    }
}

void print_regular_waves(const SeaRecord& record) {
    title("REGULAR WAVE DRAG LINEARISATION:");
    title("Wave period and linearising wave height:");
    title("Twave     Hlin");
    for (int i = 0; i < whole(record[sea::regular_waves]); ++i) {
        // The pairs stand one behind the other: the third wave, i = 2, has its period at offset 4
        // and its height at offset 5.
        const int at = sea::first_regular_wave + 2 * i;
        print_file().write("(1X,F6.2,2X,F8.2)", record[at], record[at + 1]);
    }
}

void print_spreading(const std::vector<SeaRecord>& seas) {
    empty_lines(3);
    title("WAVE SPREADING FUNCTION:   USER-DEFINED");
    empty_lines(1);
    title("     Weight = 1 means long-crested");
    title("       ---------         ------");
    title("       Direction         Weight");
    title("       ---------         ------");
    for (const SeaRecord& record : seas)
        print_file().write("(1X,9X,F7.2,10X,F5.3)", record[sea::heading] * printed_degrees, record[sea::weight]);
}

}  // namespace

Status PRIEST(Findings& found) {
    if (!LOGCOM(Option::linearise_drag)) return {};
    const Trace trace("PRIEST");
    std::vector<SeaRecord> seas(INTCOM(Integer::headings));
    for (int heading = 1; heading <= int(seas.size()); ++heading) {
        // One heading without a sea ends the section before anything is printed. It is an error
        // only if some drag is to be linearised in the seas.
        if (stored_length(Record::seas, {heading}) == 0) {
            if (use_of_seas() != SeaUse::none)
                echo_error(found, count(Card::HYDDIR) > 0
                                      ? "THE SEAS OF HYDDIR ARE READ ONLY WITHOUT korvaA4 RECORDS."
                                      : "THE SEAS IN WHICH DRAG IS LINEARISED ARE NOT GIVEN (HYDDIR).");
            return {};
        }
        if (Status s = PGHYD(Get::record, Record::seas, {heading}, seas[heading - 1]); !s.done())
            return frame::refused({"PRIEST: Error retrieving wave statistics " + std::to_string(s.code)});
    }
    // Without headings there is no first record to take the kind from.
    if (seas.empty()) return {};
    const bool regular = kind_of(seas[0]) == Sea::regular;
    // One regular heading has nothing to spread over. In the other cases the table of weights is
    // printed.
    if (regular && seas.size() == 1) {
        title("REGULAR WAVE DRAG LINEARISATION:");
        title("Long-crested waves - no spreading");
    } else {
        print_spreading(seas);
    }
    title(regular ? "REGULAR WAVE DATA FOR EACH DIRECTION:" : "WAVE SPECTRUM DATA FOR EACH DIRECTION:");
    for (int heading = 1; heading <= int(seas.size()); ++heading) {
        const SeaRecord& record = seas[heading - 1];
        empty_lines(2);
        print_file().write("(1X,A,F7.2)", "WAVE DIRECTION = ", record[sea::heading] * printed_degrees);
        // A fault is noted and the loop goes on, so one run reports the faults of all headings.
        if (const std::string fault = fault_of(record, regular); !fault.empty()) {
            echo_error(found, fault);
            continue;
        }
        if (regular)
            print_regular_waves(record);
        else
            print_spectrum(record, found);
    }
    return {};
}

// Second order --------------------------------------------------------------------------------------------------------

namespace {

struct Combinations {
    std::string_view heading;
    Record type;
    WantedPairs mode;
    int records;
};

// Both orders of i and j are tried, and a pair without a record is passed over.
Status print_pairs(Record type) {
    print_file().write("(10X,A)", "FREQ1   FREQ2       HEAD1   HEAD2");
    const int waves = INTCOM(Integer::waves);
    for (int i = 1; i <= waves; ++i)
        for (int j = 1; j <= waves; ++j) {
            std::vector<real> headings;
            if (stored_length(type, {i, j}) == 0) continue;
            if (Status s = read_all(type, {i, j}, headings); !s.done()) return s;
            // The headings start behind the first word and come in twos. Five words give pairs at
            // 1 and 3; a last word without a partner is not read.
            for (std::size_t k = 1; k + 1 < headings.size(); k += 2)
                print_file().write("(10X,I3,5X,I3,9X,I3,5X,I3)", i, j, whole(headings[k]), whole(headings[k + 1]));
        }
    return {};
}

Status print_combinations(const Combinations& wanted) {
    empty_lines(2);
    print_file().write("(5X,A)", wanted.heading);
    empty_lines(1);
    // If pairs were to be listed but none are stored, the text below says NO.
    if (wanted.records > 0 && wanted.mode == WantedPairs::listed) return print_pairs(wanted.type);
    print_file().write("(10X,2A)", wanted.mode == WantedPairs::all ? "ALL" : "NO",
                       " FREQUENCY-HEADING PAIRS WILL BE COMPUTED");
    return {};
}

}  // namespace

Status DATOE2() {
    if (!LOGCOM(Option::second_order)) return {};
    const Trace trace("DATOE2");
    const Combinations kinds[] = {{"SECOND-ORDER SUM-FREQUENCY COMBINATIONS:", Record::sum_pairs,
                                   WantedPairs{INTCOM(Integer::sum_waves)}, INTCOM(Integer::sum_pairs)},
                                  {"SECOND-ORDER DIFFERENCE-FREQUENCY COMBINATIONS:", Record::difference_pairs,
                                   WantedPairs{INTCOM(Integer::difference_waves)}, INTCOM(Integer::difference_pairs)}};
    // The first part that fails ends the section, and its own status gives way to the refusal that
    // names the routine.
    for (const Combinations& kind : kinds)
        if (!print_combinations(kind).done()) return frame::refused({"Called from subroutine DATOE2"});
    return {};
}

}  // namespace korva
