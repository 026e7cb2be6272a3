#include "korva/structloads/analysis_control.h"

#include <algorithm>
#include <numbers>
#include <vector>

#include "frame/runtime/files.h"
#include "korva/store/options.h"
#include "korva/store/report.h"
#include "korva/store/run_block.h"

namespace korva {

void CARDLN(records::File& file, std::string_view card, std::span<const real> values) {
    const std::string name(card);
    if (card == "LOHI") {
        file.write("(A4,1X,9F5.0,3G10.4)", name, values);
        return;
    }
    constexpr std::size_t in_line = 7;  // behind the first value of the card
    const std::size_t first = std::min(values.size(), in_line + 1);
    file.write("(A4,1X,F5.0,7G10.4)", name, values.first(first));
    for (std::size_t i = first; i < values.size(); i += in_line)
        file.write("(10X,7G10.4)", values.subspan(i, std::min(in_line, values.size() - i)));
}

namespace {

Status failed(int code, const char* what, IoStatus io) {
    if (what) {
        empty_lines(1);
        title(what);
        empty_lines(1);
        print_file().write("(A,I5,A,I10)", "     UNIT =", RUNCOM.interface, "   IOSTAT = ", io.code);
    }
    empty_lines(1);
    title("*** ERROR RETURN FROM VUBINP");
    print_file().write("(A,I5)", "     IERR = ", code);
    return {code};
}

/// Cards of combination `number`. Heading -1 is still water.
void write_combination(records::File& file, int number, int heading, bool static_cases) {
    const real n = real(number);
    const real direction = heading < 0 ? 0 : ARRCOM(RealRow::headings_in_degrees)[heading];
    CARDLN(file, "LOHI", std::vector<real>{n, 0, 7, n, n, 0, 0, 0, n});
    CARDLN(file, "SEAS", std::vector<real>{n, 0, 1, 6, 1, direction, 0, 0, REACOM(Real::depth), 0});
    std::vector<real> frequencies{n, 0, 1}, cases{n, 0, 1};
    if (heading < 0) {
        frequencies.push_back(1e-20f);
        cases.push_back(1);
    } else {
        const std::span<const real> omega = ARRCOM(RealRow::frequencies);
        int next = heading * int(omega.size()) + 1 + static_cases;
        for (real w : omega) {
            frequencies.push_back(w / (2 * std::numbers::pi_v<real>));
            cases.push_back(real(next++));
        }
    }
    CARDLN(file, "FRLO", frequencies);
    CARDLN(file, "LCOM", cases);
}

}  // namespace

Status VUBINP(bool static_cases) {
    const Trace trace("VUBINP");
    std::string name;
    if (!frame::INTNAM('S', INTCOM(Integer::structural_model), name).done()) return failed(-1, nullptr, {});
    if (IoStatus s = frame::OPNFIL(RUNCOM.interface, "", name, ".FEM", frame::FileStatus::create); !s)
        return failed(-2, "*** ERROR OPENING ADM.DATA FILE :", s);
    records::File& file = records::unit(RUNCOM.interface);
    int number = 0;
    if (static_cases) write_combination(file, ++number, -1, static_cases);
    for (int heading = 0; heading < int(ARRCOM(RealRow::headings_in_degrees).size()); ++heading)
        write_combination(file, ++number, heading, static_cases);
    if (IoStatus s = file.flush(); !s) {
        (void)file.discard();
        return failed(-3, "*** ERROR CLOSING ADM.DATA FILE :", s);
    }
    const IoStatus closed = frame::CLOSEF(RUNCOM.interface);
    return closed ? Status{} : failed(-3, "*** ERROR CLOSING ADM.DATA FILE :", closed);
}

}  // namespace korva
