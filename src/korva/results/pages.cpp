#include "korva/results/pages.h"

#include <algorithm>

#include "frame/texts.h"
#include "korva/store/report.h"

namespace korva {

namespace {

constexpr std::string_view double_top = "    +------------------------------------------------+",
                           double_frame = "    :+----------------------------------------------+:",
                           double_side = "    ::                                              ::",
                           single_top = "     +----------------------------------------------+ ",
                           single_side = "     :                                              : ";

// The same wave as before ---------------------------------------------------------------------------------------------

void repeat_wave(const Page& page) {
    records::File& print = print_file();
    print.write("(A,1PE12.4)", "    WAVE LENGTH  = ", page.wave_length);
    print.write("(A,1PE12.4)", "    WAVE PERIOD  = ", page.period);
    print.write("(A)", "    ---------------------------");
}

void repeat_wave_and_heading(const Page& page) {
    records::File& print = print_file();
    print.write("(A,1PE12.4,80X,A,I3)", "    WAVE LENGTH   = ", page.wave_length, "    HEADING NO.:", page.heading);
    print.write("(A,1PE12.4,80X,A,I3)", "    WAVE PERIOD   = ", page.period, "       PAGE NO.:", page.heading_pages);
    print.write("(A,F7.2)", "    HEADING ANGLE =", page.angle);
    print.write("(A)", "    ----------------------------");
}

void frame_heading(const Page& page) {
    records::File& print = print_file();
    print.write("(112X,A,I3)", "    HEADING NO.:", page.heading);
    print.write("(A,58X,A,I3)", single_top, "       PAGE NO.:", page.heading_pages);
    print.write("(A)", single_side);
    print.write("(A,1PE12.4,A)", "     :  W A V E  L E N G T H        = ", page.wave_length, "  : ");
    print.write("(A,1PE12.4,A)", "     :  W A V E  P E R I O D        = ", page.period, "  : ");
    print.write("(A,F7.2,6X,A)", "     :  H E A D I N G   A N G L E   =", page.angle, "  : ");
    print.write("(A)", "     :  (IN DEGREES)                                : ");
    print.write("(A)", single_side);
    print.write("(A)", single_top);
    empty_lines(1);
}

// A new wave ----------------------------------------------------------------------------------------------------------

void frame_wave(const Page& page) {
    records::File& print = print_file();
    print.write("(A)", double_top);
    print.write("(A)", double_frame);
    print.write("(A)", double_side);
    print.write("(A,1PE12.4,A)", "    ::  W A V E  L E N G T H        = ", page.wave_length, "  ::");
    print.write("(A)", double_side);
    print.write("(A,1PE12.4,A)", "    ::  W A V E  P E R I O D        = ", page.period, "  ::");
    print.write("(A)", double_side);
    print.write("(A)", double_side);
    print.write("(A)", double_frame);
    print.write("(A)", double_top);
}

void frame_wave_and_heading(const Page& page) {
    records::File& print = print_file();
    print.write("(A,58X,A,I3)", double_top, "    HEADING NO.:", page.heading);
    print.write("(A,58X,A,I3)", double_frame, "       PAGE NO.:", page.heading_pages);
    print.write("(A)", double_side);
    print.write("(A,1PE12.4,A)", "    ::  W A V E  L E N G T H        = ", page.wave_length, "  ::");
    print.write("(A,1PE12.4,A)", "    ::  W A V E  P E R I O D        = ", page.period, "  ::");
    print.write("(A,F7.2,6X,A)", "    ::  H E A D I N G   A N G L E   =", page.angle, "  ::");
    print.write("(A)", "    ::  (IN DEGREES)                                ::");
    print.write("(A)", double_side);
    print.write("(A)", double_frame);
    print.write("(A)", double_top);
}

/// Counts the pages of wave and heading. Returns the lines of the header.
int print_wave(Page& page) {
    const bool same_wave = page.wave == page.last_wave, same_heading = same_wave && page.heading == page.last_heading;
    page.wave_pages = same_wave ? page.wave_pages + 1 : 1;
    if (page.heading > 0)
        page.heading_pages = same_heading ? page.heading_pages + 1 : 1;
    else if (!same_wave)
        page.heading_pages = 0;
    page.last_wave = page.wave;
    if (page.heading > 0 || !same_wave) page.last_heading = page.heading;

    records::File& print = print_file();
    empty_lines(1);
    print.write("(105X,A,I1,A,I1,A,A,I3)", "-", 4, ".", page.section, "-  ", "WAVE LENGTH NO.:", page.wave);
    print.write("(112X,A,I3)", "       PAGE NO.:", page.wave_pages);
    if (!same_wave) return (page.heading > 0 ? frame_wave_and_heading : frame_wave)(page), 13;
    if (page.heading == 0) return repeat_wave(page), 6;
    if (same_heading) return repeat_wave_and_heading(page), 7;
    return frame_heading(page), 13;
}

int print_theory(DualTheory theory) {
    empty_lines(2);
    if (theory == DualTheory::none) return 2;
    const bool potential = theory == DualTheory::potential;
    print_file().write("(A)", potential ? "    THE WAVELENGTH IS SHORTER THAN THE CRITICAL WAVELENGTH -"
                                        : "    THE WAVELENGTH IS LONGER THAN THE CRITICAL WAVELENGTH -");
    print_file().write("(A)", potential ? "    RADIATION/DIFFRACTION THEORY IS USED FOR THE DUAL MODEL"
                                        : "    MORISONS EQUATION IS USED FOR THE DUAL MODEL");
    empty_lines(1);
    return 5;
}

/// The first `n` of `values`, or those that are left; they are taken out of it.
template <class T>
std::span<const T> take(std::span<const T>& values, int n) {
    const std::span<const T> first = values.first(std::min(values.size(), std::size_t(n)));
    values = values.subspan(first.size());
    return first;
}

}  // namespace

void begin_section(Page& page, int section, std::string_view heading) {
    new_page();
    title(heading, '-');
    empty_lines(1);
    page = {};
    page.section = section;
    page.lines = 3;
}

void print_title(Page& page, std::string_view title) {
    const std::string_view text = frame::trimmed(title);
    empty_lines(2);
    print_file().write("(4X,A)", text);
    print_file().write("(4X,A)", std::string(text.size(), '-'));
    page.lines += 4;
}

void PRHEAD(Page& page, DualTheory theory) {
    if (page.next != Next::header_here) {
        new_page();
        page.lines = 1;
    }
    if (page.wave > 0) {
        page.lines += print_wave(page);
        page.lines += print_theory(theory);
    }
    page.next = Next::as_needed;
}

int print_table_head(const Table& table, bool continued) {
    int lines = int(table.columns.size()) + 3;
    if (!table.title.empty()) {
        empty_lines(2);
        print_file().write("(4X,A,A)", table.title, continued ? "  CONT." : "");
        print_file().write("(4X,A)", std::string(table.title.size(), '-'));
        lines += 4;
    }
    empty_lines(2);
    for (std::string_view column : table.columns) print_file().write("(4X,A)", column);
    empty_lines(1);
    return lines;
}

int print_values(const Table& table, std::span<const int> integers, std::span<const real> reals) {
    records::File& print = print_file();
    const int lines = int(table.lines.size());
    int printed = 0;
    for (; printed < lines || !reals.empty(); ++printed) {
        const TableLine& line = table.lines[std::min(printed, lines - 1)];
        print.write_layout(line.layout, take(integers, line.integers), take(reals, line.reals));
    }
    return printed;
}

void PRROW(Page& page, const Table& table, std::span<const int> integers, std::span<const real> reals) {
    const bool header = page.needs_header(int(table.lines.size())) || page.next == Next::new_page;
    const bool new_title = header || page.next == Next::title;
    const bool continued =
        page.next == Next::as_needed && page.wave == page.last_wave && page.heading == page.last_heading;
    if (header) PRHEAD(page, DualTheory::none);
    if (new_title) {
        page.lines += print_table_head(table, continued);
        page.next = Next::as_needed;
    }
    page.lines += print_values(table, integers, reals);
}

}  // namespace korva
