// Section 4.2: mass and restoring.
#include <string>

#include "korva/motions/line_restoring.h"
#include "korva/motions/tank_matrices.h"
#include "korva/results/chapter.h"
#include "korva/results/matrix_tables.h"
#include "korva/results/reference_point.h"
#include "korva/results/roll_damping_tables.h"
#include "korva/store/options.h"
#include "korva/store/run_data.h"
#include "korva/store/tanks.h"
#include "records/file.h"

namespace korva {

namespace {

// Both keys of the record are the same body, so this reads the body's matrix with itself. A failed
// read is passed back before anything of the table is printed.
Status print_body_matrix(Page& page, Record type, int body, std::string_view title) {
    Mat6 matrix;
    if (Status s = PGHYD(Get::record, type, {body, body}, matrix.values()); s.failed()) return s;
    PRMAT6(page, title, TRMXPR(Form::stored, matrix));
    return {};
}

/// The title, with the body's number when there are several.
std::string titled(std::string_view title, int body) {
    if (INTCOM(Integer::bodies) == 1) return std::string(title);
    // The I3 field puts the number right-aligned in three columns: body 2 gives "FOR BODY NO:"
    // followed by two blanks and 2.
    return records::format("(A,A,I3)", title, " FOR BODY NO:", body);
}

}  // namespace

Status print_static_results(Page& page) {
    const int bodies = INTCOM(Integer::bodies);
    begin_section(page, 2, "4.2 STATIC  RESULTS");
    for (int body = 1; body <= bodies; ++body)
        if (Status s =
                print_body_matrix(page, Record::mass_matrices, body, titled("MASS INERTIA COEFFICIENT MATRIX", body));
            s.failed())
            return s;

    // This title and the total below belong to body 1, whose matrices come from the store in
    // memory. The other bodies are read from records at the end.
    const std::string hydrostatic = titled("HYDROSTATIC RESTORING COEFFICIENT MATRIX", 1);
    // Without lines and tanks no separate parts are printed, and the one table of body 1 keeps the
    // hydrostatic title.
    std::string total = hydrostatic;
    const Mat6 liquid = tank_matrices(0).restoring;
    if (has_lines() || !tanks.empty()) {
        PRMAT6(page, hydrostatic, TRMXPR(Form::stored, MATCOM(Matrix66::hydrostatic_restoring)));
        if (has_lines())
            PRMAT6(page, "STATIC RESTORING COEFFICIENT MATRIX FOR TLP AND MOORING ELEMENTS",
                   TRMXPR(Form::stored, MATCOM(Matrix66::line_restoring)));
        if (!tanks.empty())
            PRMAT6(page, "RESTORING COEFFICIENT MATRIX OF THE LIQUID IN TANKS", TRMXPR(Form::stored, liquid));
        // Several bodies take precedence over the option for restoring given by wave, which
        // changes the title for a single body only.
        if (bodies > 1)
            total = titled("TOTAL  RESTORING COEFFICIENT MATRIX", 1);
        else if (LOGCOM(Option::restoring_given_by_wave))
            total = "TOTAL FREQUENCY INDEPENDENT RESTORING COEFFICIENT MATRIX";
        else
            total = "TOTAL RESTORING COEFFICIENT MATRIX";
    }
    if (Status s = PROLVS(RollTable::restoring); !s.done()) return s;
    // The liquid is added to the stored matrix for printing only. It was fetched outside the
    // branch above because this sum is formed in every case.
    PRMAT6(page, total, TRMXPR(Form::stored, MATCOM(Matrix66::restoring) + liquid));

    // Starts at 2 because body 1 is already printed.
    for (int body = 2; body <= bodies; ++body)
        if (Status s = print_body_matrix(page, Record::restoring, body,
                                         titled("HYDROSTATIC RESTORING COEFFICIENT MATRIX", body));
            s.failed())
            return s;
    return {};
}

}  // namespace korva
