/*
 * Writes what the run tells about loads on members: a summary of what is computed, then details
 * for single parts. The summary goes out as a message whose wording follows the drag mode, while
 * the details go straight to the print file. MORWET asks for the summary before it prepares the
 * parts; leg stiffness is printed during that preparation and part loads once for each wave and
 * heading.
 */
#include "korva/memberloads/member_report.h"

#include <string>

#include "frame/messages.h"
#include "korva/store/complex_vectors.h"
#include "korva/store/linearisation.h"
#include "korva/store/options.h"
#include "korva/store/report.h"
#include "korva/store/run_data.h"

namespace korva {

void report_what_is_computed() {
    const auto put = [](std::initializer_list<std::string_view> lines) {
        for (std::string_view line : lines) frame::MSGPUT(line);
    };
    const std::string rule(40, '-');
    put({" ", rule, "GENERATE DETAILED MORISON MODEL RESULTS:", "Compute:", "- Element loads from motion analysis."});
    if (LOGCOM(Option::morison_sections)) put({"- Sectional loads"});
    put({rule, " "});
    constexpr std::string_view included = "- INCLUDED IN LOAD SUMS AND LOAD TRANSFER.";
    switch (drag_mode()) {
        case DragMode::regular_waves:
            put({"DRAG FORCES ARE LINEARISED USING REGULAR", "WAVE ITERATION ON RELATIVE VELOCITY.", included, " "});
            break;
        case DragMode::sea:
            put({"DRAG FORCES ARE LINEARISED USING RANDOM", "WAVE ITERATION ON RELATIVE VELOCITY.",
                 linearised_drag.short_crested ? "SHORT-CRESTED WAVES USED" : "LONG-CRESTED WAVES USED", included});
            break;
        // Modes without wave iteration on the relative velocity come here, that of quadratic roll
        // damping included.
        default:
            put({"DRAG FORCES ARE LINEARISED USING THE GLOBAL", "INPUT AMPLITUDE (AMP) OF RELATIVE VELOCITY.", included,
                 " "});
    }
    // Comes once, after the last line has been put.
    frame::MSGUSE(-1);
}

void report_part(const MemberPart& part, const Vec6c& load) {
    if (!LOGCOM(Option::dump)) return;
    // Indexed by the number of the member type, so the order must stay that of MemberType. Types 1
    // to 7 have names; a new type needs an entry here, or the lookup would read past the end.
    constexpr std::string_view types[] = {"",
                                          "3D-MORISON-ELEMENT",
                                          "2D-MORISON-ELEMENT",
                                          "DRY-ELEMENT",
                                          "POINT-MASS-ELEMENT",
                                          "ANCHOR-ELEMENT",
                                          "PRESSURE-AREA-ELEMENT",
                                          "TLP-MOORING-ELEMENT"};
    records::File& out = print_file();
    empty_lines(1);
    out.write("(A,A)", "  Morison    element Type:", types[int(part.type)]);
    out.write("(A,I6)", "  Morison    element No. :", part.member);
    out.write("(A,I6)", "  Morison subelement No. :", part.part);
    print_lines({"  Center of gravity of Morison subelement:"});
    const Vec3& centre = part.centre;
    out.write("(A,1PE12.4)", "     CGX :", centre[0]);
    out.write("(A,1PE12.4)", "     CGY :", centre[1]);
    out.write("(A,1PE12.4)", "     CGZ :", centre[2]);
    print_lines({"", "", "     Total force and moments on the Morison subelement:", ""});
    out.write("(A,1P,6E12.4)", "     RE:  ", real_part(load));
    out.write("(A,1P,6E12.4)", "     IM:  ", imaginary_part(load));
    empty_lines(1);
}

// Reads the matrix back from the store, so line_stiffness must have run for this leg before. If
// the record can't be read, nothing is printed. Unlike report_part, it leaves the test for the
// dump to its caller.
void report_leg_stiffness(const MemberPart& leg) {
    Mat6 stiffness;
    if (PGHYD(Get::record, Record::line_stiffness, {1, leg.line}, stiffness.values()).done())
        print_file().write("RSTIF: ", stiffness.values());
}

}  // namespace korva
