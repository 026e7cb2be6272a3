/*
 * With the trace option on, prints the wave loads and matrices of the Morison model as the store
 * holds them. MORPRI takes one of two paths: for the exciting forces a box with wave length and
 * heading, then two force tables for that pair; otherwise three 6 by 6 matrices. Each table reads
 * its own record, and nothing but a status passes between them. The first record that can't be
 * read ends the printing, and its status goes back to the caller with the earlier tables already
 * printed.
 */
#include "korva/morison/global_loads_print.h"

#include <string>

#include "korva/store/angles.h"
#include "korva/store/complex_vectors.h"
#include "korva/store/report.h"
#include "korva/store/run_data.h"

namespace korva {

namespace {

void wave_box(real wave_length, real heading) {
    print_lines({"", "    +--------------------------+", "    :                          :"});
    print_file().write("(A,F9.2,A)", "    :    WAVE LENGTH=", wave_length, " :");
    print_file().write("(A,F9.2,A)", "    :    HEADING    =", heading, " :");
    print_lines({"    :                          :", "    +--------------------------+", "", ""});
}

// A failed read returns before anything is written, so no heading stands without its numbers. The
// column numbers step by 13 + 1 = 14 places, as the values below them do with 2 + 12.
Status force_table(Record type, Keys keys, std::string_view heading) {
    Vec6c force;
    if (Status s = PGHYD(Get::record, type, keys, reals(force)); !s.done()) return s;
    // The heading must begin with four blanks and end with a colon, the 5 characters taken off
    // here. With fewer than 5 the unsigned difference would wrap.
    const std::string underline = "    " + std::string(heading.size() - 5, '-');  // not under the colon
    print_lines({"", heading, underline, "", "    ( USING MORISON'S THEORY )", ""});
    print_file().write("(15X,A,5(13X,A))", "1", "2", "3", "4", "5", "6");
    print_file().write("(4X,A,2X,6(2X,1PE12.4))", "RE", real_part(force));
    print_file().write("(4X,A,2X,6(2X,1PE12.4))", "IM", imaginary_part(force));
    empty_lines(2);
    return {};
}

Status matrix_table(Record type, std::string_view heading) {
    Mat6 matrix;
    if (Status s = PGHYD(Get::record, type, {1}, matrix.values()); !s.done()) return s;
    const std::string underline = "    " + std::string(heading.size() - 4, '-');
    print_lines({"", "", heading, underline, "", "",
                 "             1           2           3           4           5           6"});
    // The values lie by columns. After the transpose a run of six is a row: i = 2 prints values 12
    // to 17, the third row.
    const Mat6 rows = transpose(matrix);
    for (int i = 0; i < 6; ++i)
        print_file().write("(4X,I1,3X,6(1PE12.4))", i + 1, rows.values().subspan(std::size_t(6) * i, 6));
    return {};
}

Status exciting_forces(const Environment& environment) {
    for (int wave = 0; wave < int(environment.wave_numbers.size()); ++wave)
        for (int heading = 0; heading < int(environment.headings.size()); ++heading) {
            wave_box(two_pi / environment.wave_numbers[wave], environment.headings[heading] * degrees_in_radian);
            // Waves and headings count from 0 in the environment but from 1 in the keys of the
            // store.
            const Keys keys{wave + 1, heading + 1};
            if (Status s =
                    force_table(Record::morison_forces, keys, "    EXCITING FORCES ON THE COMPLETE MORISON MODEL:");
                !s.done())
                return s;
            if (Status s = force_table(Record::dual_forces, keys, "    EXCITING FORCES ON THE DUAL MODEL:"); !s.done())
                return s;
        }
    return {};
}

Status matrices() {
    if (Status s = matrix_table(Record::morison_added_mass, "    FREQUENCY INDEPENDENT ADDED MASS MATRIX"); !s.done())
        return s;
    if (Status s = matrix_table(Record::dual_added_mass, "    FREQUENCY INDEPENDENT DUAL CORRECTION ADDED MASS MATRIX");
        !s.done())
        return s;
    return matrix_table(Record::morison_damping, "    VISCOUS DAMPING MATRIX");
}

}  // namespace

Status MORPRI(GlobalLoads what, const Environment& environment) {
    // Without the trace the call counts as done and leaves the store unread.
    if (!LOGCOM(Option::trace)) return {};
    return what == GlobalLoads::exciting_forces ? exciting_forces(environment) : matrices();
}

void print_members_heading() {
    // In Fortran carriage control a 1 in the first column starts a new page.
    print_lines({"1",
                 "",
                 "",
                 " LOADS FROM MORISON THEORY.",
                 " -------------------------",
                 "",
                 "     LOADS FOR EACH MORISON SUBELEMENT",
                 "     ---------------------------------",
                 "",
                 "     3D MORISON ELEMENTS     (IETYP = 1)",
                 "     WET 2D MORISON ELEMENTS (IETYP = 2)",
                 "     DRY MORISON ELEMENTS    (IETYP = 3)",
                 "     POINT MASS ELEMENTS     (IETYP = 4)",
                 "     MOORING ELEMENTS        (IETYP = 5)",
                 "     PRESSURE AREA ELEMENTS  (IETYP = 6)",
                 "     TLP ELEMENTS            (IETYP = 7)",
                 "",
                 "     FORCES DUE TO TRANSVERSE AND LONGITUDINAL COMPONENTS OF",
                 " STATIC BOUYANCY ARE INCLUDED IN THE TOTAL FORCES.",
                 ""});
}

}  // namespace korva
