/*
 * Writes the file that gathers load cases into combinations, one sea to a combination. VUBINP
 * opens the file, numbers the combinations as it goes through still water, headings and symmetry
 * conditions, and closes it. For each one a Combination is filled with frequencies and load cases
 * side by side, and write_combination puts it out as four cards through CARDLN.
 */
#include "korva/structloads/analysis_control.h"

#include <algorithm>
#include <numbers>
#include <vector>

#include "frame/files.h"
#include "korva/store/options.h"
#include "korva/store/report.h"
#include "korva/store/run_block.h"
#include "korva/structloads/load_file.h"

namespace korva {

// A long card goes on in lines of seven values behind ten blanks, which is the width of the name,
// the gap and the first value. Twenty values make lines of 8, 7 and 5. LOHI has a format of its
// own and no such lines.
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

// Without `what` there is no file to tell of, so unit and IOSTAT are left out.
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

/// What a sea does: a load case for each frequency, in hertz.
struct Combination {
    // Both lists have the same length and order: the case at an index belongs to the frequency at
    // that index.
    real direction = 0;
    std::vector<real> frequencies, cases;
};

Combination still_water(const LoadCases& cases) { return {0, {1e-20f}, {real(cases.number(cases.still, 0))}}; }

// `at` is a copy that steps through the waves along with the frequencies, so it must come in at
// the first wave; the caller's own stays there. An omega of 0.6283 becomes 0.1 hertz.
Combination waves_from(const LoadCases& cases, WaveCase at) {
    Combination sea{ARRCOM(RealRow::headings_in_degrees)[at.heading], {}, {}};
    for (const real omega : ARRCOM(RealRow::frequencies)) {
        sea.frequencies.push_back(omega / (2 * std::numbers::pi_v<real>));
        sea.cases.push_back(real(cases.number(cases.dynamic, 0, at)));
        ++at.wave;
    }
    return sea;
}

// The combination number leads all four cards and ties them together.
void write_combination(records::File& file, int number, const Combination& sea) {
    const real n = real(number);
    const auto card = [&](std::string_view name, const std::vector<real>& more) {
        std::vector<real> values{n, 0, 1};
        values.insert(values.end(), more.begin(), more.end());
        CARDLN(file, name, values);
    };
    CARDLN(file, "LOHI", std::vector<real>{n, 0, 7, n, n, 0, 0, 0, n});
    card("SEAS", {6, 1, sea.direction, 0, 0, REACOM(Real::depth), 0});
    card("FRLO", sea.frequencies);
    card("LCOM", sea.cases);
}

}  // namespace

Status VUBINP(const LoadCases& cases) {
    const Trace trace("VUBINP");
    std::string name;
    if (!frame::INTNAM('S', INTCOM(Integer::structural_model), name).done()) return failed(-1, nullptr, {});
    if (IoStatus s = frame::OPNFIL(RUNCOM.interface, "", name, ".FEM", records::Open::fresh); !s)
        return failed(-2, "*** ERROR OPENING ADM.DATA FILE :", s);
    records::File& file = records::unit(RUNCOM.interface);
    add_to_load_files(file.path());
    // Numbers have no gaps: with a static case, two headings and two conditions, still water is 1,
    // the first heading has 2 and 3, the second 4 and 5. Without a static case the waves start at
    // 1.
    int number = 0;
    if (cases.still > 0) write_combination(file, ++number, still_water(cases));
    const int conditions = int(symmetry_conditions(cases.symmetry_code).size());
    for (WaveCase at; at.heading < int(ARRCOM(RealRow::headings_in_degrees).size()); ++at.heading)
        for (at.condition = 0; at.condition < conditions; ++at.condition)
            write_combination(file, ++number, waves_from(cases, at));
    // Flushing first shows a failed write while the file can still be discarded. The result of
    // discarding is dropped so that the error reported is that of the write.
    if (IoStatus s = file.flush(); !s) {
        (void)file.discard();
        return failed(-3, "*** ERROR CLOSING ADM.DATA FILE :", s);
    }
    const IoStatus closed = frame::CLOSEF(RUNCOM.interface);
    return closed ? Status{} : failed(-3, "*** ERROR CLOSING ADM.DATA FILE :", closed);
}

}  // namespace korva
