/*
 * Prints what LFVOLU has to tell: where a superelement stands, which panel each face found, the
 * sums of the loads, and its failures. The writer of the load files decides when to call these
 * functions, while some of them also check the print options themselves. The failure functions go
 * through shells_failed, which prints the headline and gives back the status for the caller to
 * return.
 */
#include "korva/structloads/shell_report.h"

#include "interfacefile/model.h"
#include "korva/store/complex_vectors.h"
#include "korva/store/options.h"
#include "korva/store/report.h"
#include "korva/store/run_block.h"

namespace korva {

// The column headings at the end belong to the lines of print_match and appear only with the
// option that lets it list faces that found a panel.
void print_place(const numerics::RotationAngles& turned) {
    records::File& file = print_file();
    empty_lines(1);
    file.write("(A)", "       TRANSFORMATION OF SUPERELEMENT FROM TOP LEVEL, TO LOCAL COORDINATE SYSTEM:");
    file.write("(A,A)", "          REFLECTION ABOUT THE XY-PLANE:     ", turned.reflection ? "YES" : "NO");
    file.write("(A,F8.2)", "          ROTATION   ABOUT THE X-AXIS  : ", turned.x);
    file.write("(A,F8.2)", "          ROTATION   ABOUT THE Y-AXIS  : ", turned.y);
    file.write("(A,F8.2)", "          ROTATION   ABOUT THE Z-AXIS  : ", turned.z);
    if (!LOGCOM(Option::print_distributions)) return;
    print_lines({"", "       MATCHING INFORMATION:", "          VIRNA     HYDRO         WARNINGS",
                 "          ELEMENT   ELEMENT", "          NUMBER    NUMBER", ""});
}

// Faces without a panel are listed under the wider option, print_models, and matched ones only if
// print_distributions is set too. The field must be the one that was searched, because its number
// of panels per image is needed to take the index apart.
void print_match(const PressureField& field, int external, const PanelMatch& match) {
    if (!LOGCOM(Option::print_models)) return;
    records::File& file = print_file();
    const int passed[] = {match.outside, match.turned, match.opposite};
    // Comes before the division below, which has no meaning for a negative index. The star takes
    // one of the seven leading columns, so element numbers stay in line with those of matched
    // faces, and so do the brackets with the three counts.
    if (match.panel < 0) {
        file.write("(6X,A,I8,16X,A,I2,A,I2,A,I2,A)", "*", external, "NO MATCH   (", passed[0], ",", passed[1], ",",
                   passed[2], ")");
        return;
    }
    if (!LOGCOM(Option::print_distributions)) return;
    // Panels are stored image by image. With 500 in each image, index 1203 is the panel with
    // number 204 in image 2, printed as 204-2R; images count from 0 and panels from 1.
    const int panel = match.panel % field.basic() + 1, image = match.panel / field.basic();
    if (passed[0] + passed[1] + passed[2] == 0)
        file.write("(7X,I8,I6,A,I1,A)", external, panel, "-", image, "R");
    else
        file.write("(7X,I8,I6,A,I1,A,18X,A,I2,A,I2,A,I2,A)", external, panel, "-", image, "R", "(", passed[0], ",",
                   passed[1], ",", passed[2], ")");
}

// Reached when the density for the load case is zero or less. The caller then leaves the tank
// without pressure, as the text says.
void warn_of_density(int load_case) {
    const std::string blank(47, ' ');
    print_file().write("(A)", blank);
    print_lines({"        *** WARNING:***                            ",
                 "        No tank-identification number in the KORVA ",
                 "        direct input file matches the property load"});
    print_file().write("(8X,I3,A)", load_case, " hydro-pressure given in MOXDEL to  ");
    print_lines({"        identify tanks in the structural model.    ",
                 "        No tank-pressure is transferred to that    ",
                 "        tank.                                      "});
    print_file().write("(A)", blank);
}

// Two lines for each heading, wave and symmetry condition, the real parts above the imaginary
// ones. The sums are read with the same indices that the loops run over, so `cases` must have the
// numbers of headings and waves for which they were gathered.
void print_shell_sums(const LoadCases& cases, const LoadSums& sums) {
    records::File& file = print_file();
    print_lines({"1", "", "", "", "    SUM OF LOADS WRITTEN TO THE LOADS INTERFACE FILES",
                 "    -------------------------------------------------", "", "    (SHELL/SOLID STRUCTURAL MODEL)", "",
                 "", "", "    EXPLANATION:", "    ------------", ""});
    WaveLine::explain(file);
    print_lines({"", "", "", "    DYNAMIC:", "    --------", ""});
    file.write("(A,17X,A)", "    HDG        WL      OMG      FRQ      PER",
               "FX          FY          FZ          MX          MY          MZ");
    // Has to follow the same symmetry code as the sums, as it sets how many conditions are read
    // for each wave.
    const int conditions = int(symmetry_conditions(cases.symmetry_code).size());
    for (WaveCase at; at.heading < cases.headings; ++at.heading)
        for (at.wave = 0; at.wave < cases.waves; ++at.wave)
            for (at.condition = 0; at.condition < conditions; ++at.condition) {
                const WaveLine w(at);
                const Vec6c& sum = sums.at(at, at.condition);
                // Seven columns either way. With the 47 of the wave data before them they make the
                // 54 that the line of imaginary parts skips, so a change of width here must be
                // made there as well.
                const std::string condition =
                    cases.symmetry_code == 0 ? std::string(7, ' ') : records::format("(I4,A)", at.condition + 1, "   ");
                file.write("(2F10.2,3F9.3,A,A,1P,6E12.4)", w.heading, w.length, w.omega, w.frequency, w.period,
                           condition, " RE  ", real_part(sum));
                file.write("(54X,A,1P,6E12.4)", " IM  ", imaginary_part(sum));
                empty_lines(1);
            }
}

// Failures ------------------------------------------------------------------------------------------------------------

Status shells_failed(int code, std::initializer_list<std::string_view> lines) {
    empty_lines(2);
    print_file().write("(A,I3)", "*** ERROR IN ROUTINE LFVOLU. IERR =", code);
    print_lines(lines);
    return {code};
}

// Serves both opening and closing, told apart by `what` and the code. The file must still hold the
// status of the failed step, since IOS is taken from it.
Status file_failed(int code, const char* what, int superelement, const LoadFile& file) {
    const Status status = shells_failed(code, {});
    print_file().write("(8X,A,A,A,I4)", "ERROR ", what, " LOAD FILE FOR SUPERELEMENT NUMBER:", superelement);
    print_file().write("(14X,A,I4,A,I3)", "ON UNIT", RUNCOM.interface, ", IOS =", file.status().code);
    return status;
}

Status head_failed(const LoadFile& file) {
    // The number of lines written tells which record failed: with none it was the first, IDENT,
    // otherwise DATE.
    const Status status = shells_failed(-5, {});
    print_file().write("(8X,A,A,A,I4)", "ERROR WRITING ", file.lines() == 0 ? "IDENT   " : "DATE    ", "-CARD ON UNIT",
                       RUNCOM.interface);
    print_file().write("(14X,A,I4,A,I3)", "LINO =", int(file.lines()), " IER =", file.status().code);
    return status;
}

// The matrix is read again from the interface file, so the occurrence that failed must still be
// the selected one. Occurrences are counted from 0 in the code and from 1 in print.
Status place_failed(int superelement, int occurrence, const numerics::RotationAngles& turned) {
    const Status status = shells_failed(-6, {});
    records::File& file = print_file();
    file.write("(8X,A,I3)", "ERROR RETURN FROM RUTINE DECODT, IER =", turned.status.code);
    file.write("(8X,A,I4,A,I4)", "SUPERELEMENT TYPE NUMBER :", superelement, " OCCURENCE NUMBER :", occurrence + 1);
    file.write("(14X,A,E12.4,A)", "DETT =", turned.determinant, " AND TRANS =");
    // Transposed so that the values come out row by row; nine of them under a format for three
    // fill three lines.
    const Mat3 rows = transpose(interfacefile::GEOTRA());
    file.write("(19X,3E12.4)", rows.values());
    return status;
}

}  // namespace korva
