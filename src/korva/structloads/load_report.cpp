/*
 * Prints for each load balance the dynamic loads by source, as pairs of lines with real and
 * imaginary parts, and then their sum. With inertia relief, print_relief adds the corrections and
 * their size in percent of the rigid body acceleration. The sums and corrections arrive ready in
 * LoadBalance; apart from the percentages, the code only arranges them, and the options choose
 * which sources appear. Everything goes straight to print_file(), so the order of the calls is the
 * order on the page.
 */
#include "korva/structloads/load_report.h"

#include <algorithm>

#include "korva/store/complex_vectors.h"
#include "korva/store/options.h"
#include "korva/store/report.h"
#include "korva/store/run_data.h"
#include "korva/structloads/load_sums.h"

namespace korva {

namespace {

const std::string rule = std::string(6, ' ') + std::string(113, '-');

void print_head() {
    records::File& file = print_file();
    empty_lines(3);
    // A 1 in the first column is the Fortran carriage control for a new page.
    file.write("(A)", "1");
    title("5.1.1  DETAILED REPORT OF DYNAMIC LOADS FOR A WAVE AMPLITUDE OF 1", '-');
    empty_lines(2);
    file.write("(A)", " EXPLANATION:");
    empty_lines(1);
    const std::string margin(37, ' ');
    const std::string lines[] = {
        " - Pressure loads on panels          Reports the sum of pressure loads on  the panel model.",
        "",
        " - Pressure loads on shell/solid     Reports the sum of finite element loads transferred to the shell/solid "
        "part",
        "   elements                          of the structural model.",
        "",
        " - Line and nodal loads              Reports the sum of loads on the structural model from 2D Morison "
        "elements,",
        margin + "3D Morison elements and Pressure area elements.",
        "",
        " - Restoring loads                   Reports the sum of loads from anchor elements and TLP mooring elements.",
        "",
        " - Inertia loads                     Reports the product of global mass times the rigid body acceleration "
        "vector.",
        "",
        " - Rigid body acc.                   Reports the rigid body acceleration found from the motion analysis in "
        "korva.",
        "",
        " - Corrections to inertia loads      Reports the product of global mass times the correction acceleration "
        "vector.",
        margin + "This corrected acceleration vectror is found from the inertia relief calculation.",
        "",
        ""};
    for (const std::string& line : lines) file.write("(5X,A)", line);
}

/// A pair of lines: real and imaginary parts.
void print_load(std::string first, std::string second, const Vec6c& load) {
    // Both texts are brought to 35 characters so that the numbers of the two lines stand in the
    // same columns; a longer text would be cut off.
    first.resize(35, ' ');
    second.resize(35, ' ');
    print_file().write("(6X,A,A,1P,6E12.4)", first, ":  RE ", real_part(load));
    print_file().write("(6X,A,A,1P,6E12.4)", second, ":  IM ", imaginary_part(load));
}

void print_rule() { print_file().write("(A)", rule); }

void print_loads(const LoadBalance& balance) {
    const WaveLine wave(balance.at);
    empty_lines(3);
    records::File& file = print_file();
    file.write("(A,F12.3)", "   WAVE LENGHT      =", wave.length);
    file.write("(A,F12.3)", "   WAVE PERIOD      =", wave.period);
    file.write("(A,F12.3)", "   HEADING ANGLE    =", wave.heading);
    file.write("(52X,A)", "F1          F2          F3          F4          F5          F6");
    // Goes by the same options as the writing of the files, so a source whose files weren't asked
    // for has no line here.
    if (LOGCOM(Option::shell_load_files)) {
        print_load("Pressure loads on panels", "", balance.panels);
        print_rule();
        print_load("Pressure loads on shell/solid", "elements", balance.shells);
    }
    if (LOGCOM(Option::beam_load_files) && LOGCOM(Option::members_from_model)) {
        print_load("Line and nodal loads", "", balance.members);
        print_load("Restoring loads", "", balance.moorings);
    }
    // The sign is turned, as for the added inertia in print_relief, so that inertia reads as one
    // more load in the column.
    print_load("Inertia loads", "", -balance.inertia);
}

void print_sum(const Vec6c& sum) {
    print_rule();
    print_load("Sum of loads on the structural", "model", sum);
    print_rule();
}

// Rotations are multiplied by the length to compare with translations. All six components are
// divided by one value, the largest real or imaginary part of the acceleration. With length 100,
// heave 0.5 and pitch 0.01, that is 100 * 0.01 = 1; corrections of 0.004 in heave and 0.0002 in
// pitch then give 0.4 and 2 percent, and the 2 sets the mark.
void print_percentages(const LoadBalance& balance) {
    const auto arm = [](int i) { return i < 3 ? 1 : REACOM(Real::length); };
    real largest = 0, worst = 0;
    for (int i = 0; i < 6; ++i)
        largest = std::max({largest, arm(i) * std::abs(balance.acceleration[i].real()),
                            arm(i) * std::abs(balance.acceleration[i].imag())});
    std::array<real, 6> re{}, im{};
    // Without any acceleration there is nothing to divide by: the percentages stay 0 and no mark
    // appears.
    for (int i = 0; i < 6 && largest > 0; ++i) {
        re[i] = 100 * arm(i) * balance.correction[i].real() / largest;
        im[i] = 100 * arm(i) * balance.correction[i].imag() / largest;
        worst = std::max({worst, std::abs(re[i]), std::abs(im[i])});
    }
    // One mark for both lines: its text starts behind the real parts and ends behind the imaginary
    // ones, whichever of them is too large. Exactly 1 percent counts as well.
    const bool exceeds = worst >= 1;
    print_file().write("(A,6F12.5,A)", "      Corrections to rigid body acc.     :  RE", re,
                       exceeds ? " ***Exceeds" : "");
    print_file().write("(A,6F12.5,A)", "      in percent (a_cor/a_rigid_max)*100 :  IM", im, exceeds ? " *** 1%" : "");
}

void print_relief(const LoadBalance& balance) {
    print_load("Corrections to inertia loads", "", -balance.added_inertia);
    // What is left once the correction is taken in, where a report without relief shows
    // balance.rest as it is.
    print_sum(balance.rest - balance.added_inertia);
    print_load("Rigid body acc.", "", balance.acceleration);
    print_load("Corrections to rigid body acc.", "", balance.correction);
    print_percentages(balance);
    print_rule();
}

}  // namespace

void SUMMAC(std::span<const LoadBalance> balances) {
    const Trace trace("SUMMAC");
    if (!balances.empty()) print_head();
    for (const LoadBalance& balance : balances) {
        print_loads(balance);
        if (LOGCOM(Option::inertia_relief))
            print_relief(balance);
        else
            print_sum(balance.rest);
    }
    // Also done without balances, so whatever is printed next starts on a new page.
    empty_lines(1);
    print_file().write("(A)", "1");
}

}  // namespace korva
