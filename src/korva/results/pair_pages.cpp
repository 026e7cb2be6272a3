#include "korva/results/pair_pages.h"

#include <cmath>
#include <string>

#include "korva/store/negligible.h"
#include "korva/store/report.h"

namespace korva {

namespace {

constexpr std::string_view top =
    "     +-------------------------------------------------------------------------------------+";
constexpr std::string_view frame =
    "     :+-----------------------------------------------------------------------------------+:";
constexpr std::string_view side =
    "     ::                                                                                   ::";
constexpr std::string_view bottom =
    "     :-------------------------------------------------------------------------------------:";

/// The period of the sum or of the difference; 0 when it is infinite.
real period_of(const PairPage& page) {
    const auto [t1, t2] = page.periods;
    if (page.kind == PairKind::sum) return t1 * t2 / (t1 + t2);
    const real frequency = std::abs(t1 - t2) / (t1 * t2);
    return frequency <= negligible ? 0 : 1 / frequency;
}

void print_place(const PairPage& page, std::string_view name) {
    print_file().write("(101X,A,I1,A,A,A,2I3)", "-", 4, ".", std::to_string(page.section) + "-", name, page.waves);
}

void print_framed(const PairPage& page) {
    records::File& print = print_file();
    print_place(page, "WAVE LENGTH NO.:");
    print.write("(108X,A,I3)", "       PAGE NO.:", 1);
    print.write("(108X,A,2I3)", "    HEADING NO.:", page.headings);
    print.write("(108X,A,I3)", "       PAGE NO.:", 1);
    empty_lines(1);
    print.write("(A)", top);
    print.write("(A)", frame);
    print.write("(A)", side);
    const real period = period_of(page);
    if (page.kind == PairKind::sum)
        print.write("(A,1PE12.4,29X,A)", "     ::  2 N D  O R D E R  S U M - P E R I O D  =", period, "::");
    else if (period == 0)
        print.write("(5X,A,A,18X,A)", "::  2 N D  O R D E R  ", "D I F F E R E N C E - P E R I O D  = infinite", "::");
    else
        print.write("(5X,A,A,1PE12.4,15X,A)", "::  2 N D  O R D E R  ", "D I F F E R E N C E - P E R I O D  =", period,
                    "::");
    print.write("(A)", side);
    print.write("(A,2I3,13X,A,1P2E12.4,A)", "     ::  Period Indices       :", page.waves,
                "Periods       :", page.periods, " ::");
    print.write("(A,2I3,13X,A,1P2E12.4,A)", "     ::  Heading angle indices:", page.headings,
                "Heading angles:", page.angles, " ::");
    print.write("(A,43X,A,28X,A)", "     ::", "(In Degrees)", "::");
    print.write("(A)", side);
    print.write("(A)", bottom);
    print.write("(A)", top);
    empty_lines(3);
}

void print_continued(const PairPage& page) {
    records::File& print = print_file();
    empty_lines(1);
    print_place(page, "WAVE LENGTH NO.:");
    const real period = period_of(page);
    if (page.kind == PairKind::sum) {
        print.write("(A,1PE12.4,68X,A,I3)", "     2ND ORDER SUM-PERIOD  =", period, "       PAGE NO.:", 1);
        print.write("(A,1P2E12.4,56X,A,2I3)", "     Periods               :", page.periods,
                    "    HEADING NO.:", page.headings);
        print.write("(A,1P2E12.4,56X,A,I3)", "     Heading angles        :", page.angles, "       PAGE NO.:", 1);
        print.write("(A)", "     -----------------------------------------------");
        return;
    }
    if (period == 0)
        print.write("(A,64X,A,I3)", "     2ND ORDER DIFFERENCE-PERIOD  = Infinite", "       PAGE NO.:", 1);
    else
        print.write("(A,1PE12.4,61X,A,I3)", "     2ND ORDER DIFFERENCE-PERIOD  =", period, "       PAGE NO.:", 1);
    print.write("(A,1P2E12.4,49X,A,2I3)", "     Periods                      :", page.periods,
                "    HEADING NO.:", page.headings);
    print.write("(A,1P2E12.4,49X,A,I3)", "     Heading angles               :", page.angles, "       PAGE NO.:", 1);
    print.write("(A)", "     ------------------------------------------------------");
}

}  // namespace

void PRHED2(PairPage& page, PairHeader header) {
    const bool framed = header == PairHeader::framed;
    if (!framed || page.lines >= 0) new_page();
    (framed ? print_framed : print_continued)(page);
    page.lines = framed ? 14 : 7;
}

void PRROW2(PairPage& page, const Table& table, std::span<const int> integers, std::span<const real> reals) {
    const bool full = page.lines > lines_per_page - int(table.lines.size());
    const bool new_pair = page.waves != page.last_waves || page.headings != page.last_headings;
    const bool header = full || new_pair || page.lines <= 0 || page.next == Next::new_page;
    const bool continued = page.next == Next::as_needed && !new_pair;
    if (header) {
        PRHED2(page, page.next == Next::new_page ? PairHeader::framed : PairHeader::continued);
        page.last_waves = page.waves;
        page.last_headings = page.headings;
    }
    if (header || page.next == Next::title) page.lines += print_table_head(table, continued);
    page.next = Next::as_needed;
    page.lines += print_values(table, integers, reals);
}

}  // namespace korva
