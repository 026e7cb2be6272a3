// Section 2.8: water, waves, headings and current.
#include <array>

#include "korva/input/check_report.h"
#include "korva/input/echo/echo.h"
#include "korva/store/angles.h"
#include "korva/store/body_axes.h"
#include "korva/store/options.h"
#include "korva/store/report.h"
#include "korva/store/run_data.h"

namespace korva {

namespace {

// Prints the environment section in a fixed order: depth, counts, waves, headings, then PRIEST and
// DATOE2, and last the current profile if there is one. Waves and headings come from shared rows
// of the store, while current levels are read record by record. Doubtful input is added to the
// findings and printing goes on, but a failed status ends the section at once.
void print_waves(Findings& found) {
    const bool amplitudes = !LOGCOM(Option::complex_results);
    empty_lines(1);
    title("    WAVE DESCRIPTION:");
    empty_lines(1);
    const std::string more = amplitudes ? "         WAVE" : "";
    title("              WAVE         WAVE         WAVE    WAVE ANG." + more);
    title("            LENGTH       NUMBER       PERIOD    FREQUENCY" +
          (amplitudes ? std::string("    AMPLITUDE") : ""));
    const std::span<const real> lengths = ARRCOM(RealRow::wave_lengths), numbers = ARRCOM(RealRow::wave_numbers),
                                periods = ARRCOM(RealRow::periods), frequencies = ARRCOM(RealRow::frequencies),
                                heights = ARRCOM(RealRow::amplitudes);
    for (std::size_t i = 0; i < lengths.size(); ++i) {
        // A length within the tolerance, or a negative one, gets an error in place of its row.
        // Later waves keep their own numbers, as the index still counts it.
        if (lengths[i] <= REACOM(Real::tolerance)) {
            echo_error(found, "WAVE LENGTH NUMBER" + number(int(i) + 1, 3) + " IS ZERO.", "*** ERROR ***");
            continue;
        }
        std::vector<real> row{lengths[i], numbers[i], periods[i], frequencies[i]};
        // The fifth value must go with the AMPLITUDE heading, so both hang on the same flag.
        if (amplitudes) row.push_back(heights[i]);
        print_file().write("(I7,1X,1P,5E13.5)", int(i) + 1, row);
    }
}

void print_headings() {
    empty_lines(1);
    title("    HEADING ANGLES (ANGLE BETWEEN POS. X-AXIS AND DIRECTION ");
    title("    OF WAVE PROPAGATION):");
    title("         IN DEGREES   IN RADIANS");
    const std::span<const real> degrees = ARRCOM(RealRow::headings_in_degrees), radians = ARRCOM(RealRow::headings);
    for (std::size_t i = 0; i < degrees.size(); ++i)
        print_file().write("(I7,1X,1P,2E13.5)", int(i) + 1, degrees[i], radians[i]);
}

Status print_current() {
    const int levels = INTCOM(Integer::current_levels);
    std::array<real, 4> level;
    // Level 1 is read ahead because its first word decides the reference text for the whole
    // profile. The loop reads it again for its row.
    if (Status s = PGHYD(Get::record, Record::current, {1, 1}, level); !s.done()) return s;
    empty_lines(1);
    title("    CURRENT VELOCITY PROFILE NO." + number(1, 3) + ":");
    empty_lines(1);
    title("         LEVEL        VELOCITY     DIRECTION (IN DEGREES)");
    print_file().write("(36X,A)", level[0] != 0 ? "RELATIVE TO THE WAVE DIRECTION" : "RELATIVE TO THE X-AXIS");
    for (int k = 1; k <= levels; ++k) {
        if (Status s = PGHYD(Get::record, Record::current, {1, k}, level); !s.done()) return s;
        // The level is turned as the height of a point on the vertical axis, and only the height
        // of the result is used.
        print_file().write("(I7,1X,1P,3E13.5)", k, TRFIN1({{0, 0, level[1]}})[2], level[2], level[3] * printed_degrees);
    }
    return {};
}

}  // namespace

Status print_environment(Findings& found) {
    empty_lines(3);
    title("2.8 ENVIRONMENTAL DATA:", '-');
    empty_lines(1);
    if (LOGCOM(Option::sea_bed)) {
        value_line("WATER DEPTH", "", REACOM(Real::depth), "L");
    } else {
        std::string line("WATER DEPTH");
        // Padding to 48 characters behind the 5 blanks makes the second text start after column
        // 53.
        line.resize(48, ' ');
        print_file().write("(5X,A,A)", line, "          = INFINITE");
        // The error does not stop the section, so the waves and headings are still printed.
        echo_error(found, "THE DEPTH MUST ALWAYS BE GIVEN IN THIS VERSION.");
    }
    count_line("NUMBER OF WAVE LENGTHS", "", INTCOM(Integer::waves));
    count_line("NUMBER OF HEADING ANGLES", "", INTCOM(Integer::headings));
    if (LOGCOM(Option::dual_model)) value_line("CRITICAL WAVE LENGTH", "", REACOM(Real::critical_wave_length), "L");
    if (LOGCOM(Option::current)) count_line("NUMBER OF CURRENT PROFILES", "", 1);
    print_waves(found);
    print_headings();
    if (Status s = PRIEST(found); !s.done()) return s;
    if (Status s = DATOE2(); !s.done()) return s;
    return LOGCOM(Option::current) ? print_current() : Status{};
}

}  // namespace korva
