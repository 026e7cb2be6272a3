#include "korva/results/chapter.h"

#include <algorithm>
#include <cmath>

#include "frame/runtime/messages.h"
#include "korva/store/options.h"
#include "korva/store/report.h"
#include "korva/store/run_data.h"

namespace korva {

void show_wave(Page& page, int wave) {
    page.wave = wave;
    page.wave_length = ARRCOM(RealRow::wave_lengths)[wave - 1];
    page.period = ARRCOM(RealRow::periods)[wave - 1];
    page.theory = DualTheory::none;
    page.heading = 0;
    page.angle = 0;
}

void show_heading(Page& page, int heading) {
    const std::span<const real> angles = ARRCOM(RealRow::headings_in_degrees);
    page.heading = heading;
    page.angle = heading <= int(angles.size()) ? angles[heading - 1] : 0;
}

int result_headings() { return std::max(1, int(ARRCOM(RealRow::headings_in_degrees).size())); }

namespace {

void print_nothing(std::string_view what) {
    empty_lines(3);
    title(what);
    empty_lines(1);
    title("SEE VIRNA GRUNDLAK FOR DISPLAYING AND PRINTING OF CALCULATED RESULTS.");
    empty_lines(3);
}

Status print_sections(Chapter& chapter) {
    Page& page = chapter.page;
    print_explanation();
    if (!LOGCOM(Option::print_global_results)) {
        print_nothing("NO GLOBAL RESULTS ARE PRINTED WHEN MINIMUM PRINT IS SPECIFIED");
    } else {
        if (LOGCOM(Option::solve_motions))
            if (Status s = print_static_results(page); !s.done()) return s;
        if (Status s = print_global_results(page); !s.done()) return s;
    }
    return {};
}

}  // namespace

Status OUTPUT() {
    const Trace trace("OUTPUT");
    if (LOGCOM(Option::minimum_print)) {
        print_nothing("NO RESULTS ARE PRINTED WHEN MINIMUM PRINT IS SPECIFIED");
        return {};
    }
    Chapter chapter;
    const Status status = print_sections(chapter);
    return status.done() ? status : frame::called_from("OUTPUT", status);
}

}  // namespace korva
