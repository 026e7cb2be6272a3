/*
 * Prints the results chapter. OUTPUT reads the panel tables if a wanted section needs them, then
 * runs the sections in a fixed order and stops at the first that fails. The sections share one
 * Chapter, whose Page holds the current wave and heading. The each_heading functions move that
 * Page on and call a print function at each stop, so the function finds its place in the Page and
 * not in arguments.
 */
#include "korva/results/chapter.h"

#include <algorithm>
#include <array>

#include "datamanager/results/results.h"
#include "frame/messages.h"
#include "korva/sections/sectional_loads.h"
#include "korva/store/body_axes.h"
#include "korva/store/options.h"
#include "korva/store/pair_numbers.h"
#include "korva/store/report.h"
#include "korva/store/run_data.h"
#include "korva/subprograms/hull_panels.h"

namespace korva {

// Waves count from 1, the rows from 0. Theory, heading and angle are cleared so that nothing of
// the previous wave stays on the page.
void show_wave(Page& page, int wave) {
    page.wave = wave;
    page.wave_length = ARRCOM(RealRow::wave_lengths)[wave - 1];
    page.period = ARRCOM(RealRow::periods)[wave - 1];
    page.theory = DualTheory::none;
    page.heading = 0;
    page.angle = 0;
}

// Without headings, `print` still runs once, with heading 1 and angle 0. The first failure ends
// the loop.
Status each_heading(Page& page, const std::function<Status()>& print) {
    const std::span<const real> angles = ARRCOM(RealRow::headings_in_degrees);
    for (int heading = 1; heading <= std::max(1, int(angles.size())); ++heading) {
        page.heading = heading;
        page.angle = heading <= int(angles.size()) ? angles[heading - 1] : 0;
        if (Status s = print(); !s.done()) return s;
    }
    return {};
}

// show_wave must come before the loop over headings, because it sets the heading back to 0. With
// Waves::solved, waves that have no panel results are passed over.
Status each_heading(Page& page, Waves waves, const std::function<Status()>& print) {
    for (int wave = 1; wave <= INTCOM(Integer::waves); ++wave) {
        if (waves == Waves::solved && !has_panel_results(wave)) continue;
        show_wave(page, wave);
        if (Status s = each_heading(page, print); !s.done()) return s;
    }
    return {};
}

namespace {

// The panels as their tables name them --------------------------------------------------------------------------------

Status read_labels(int first, std::vector<PanelLabel>& labels) {
    // `first` is the number of panels before this body and records count from 1: with 200 panels
    // before it, the body starts at record 201.
    for (int i = 0; i < int(labels.size()); ++i) {
        std::array<real, panel_element::words> record;
        if (Status s = PGHYD(Get::record, Record::panel_elements, {first + i + 1}, record); s.failed()) return s;
        const auto whole = [&](int word) { return datamanager::whole(record[word]); };
        labels[i].element = whole(panel_element::number);
        labels[i].superelement = whole(panel_element::superelement);
        labels[i].occurrence = whole(panel_element::occurrence);
    }
    return {};
}

// With several bodies the title names the body. With one, position 1 is the basic part and
// position 3 becomes "2. REFLECTION".
std::string side_title(int position, int body) {
    if (INTCOM(Integer::bodies) > 1) return records::format("(A,I3)", "BODY NUMBER ", body);
    return position == 1 ? "BASIC PART" : std::to_string(position - 1) + ". REFLECTION";
}

/// Adds a table for each side of a body. Its centres are in global axes and over L.
Status add_body(int body, std::span<const real> centres, int first, std::vector<PanelSide>& sides) {
    HullPlanes planes;
    if (Status s = read_planes(body, planes); s.failed()) return s;
    std::vector<PanelLabel> labels(centres.size() / 3);
    if (Status s = read_labels(first, labels); s.failed()) return s;

    const int count = positions(planes);
    for (int position = 1; position <= count; ++position) {
        const Side side = side_of(position, planes);
        for (std::size_t i = 0; i < labels.size(); ++i) {
            const real* c = &centres[3 * i];
            // The centre is given its dimensions, turned into body axes and only then moved to its
            // side. The centre in input axes is made from this lever, so the lever comes first.
            labels[i].lever = side(TRFGBO(body, REACOM(Real::length) * Vec3{{c[0], c[1], c[2]}}));
            labels[i].centre = TRFINC(body, Model::panels, labels[i].lever);
        }
        sides.push_back({side_title(position, body), position, body, result_image(position, count), first, labels});
    }
    return {};
}

// These options belong to the sections that are handed the whole chapter and not just its page. A
// new section that reads chapter.panels needs its option here, or it finds none.
bool has_panel_tables() {
    return LOGCOM(Option::print_accelerations) || LOGCOM(Option::print_pressures) || LOGCOM(Option::print_velocities) ||
           LOGCOM(Option::second_order);
}

// The centres of all bodies lie in one record, one body after another, three reals to a panel. If
// body 1 has 100 panels and body 2 has 60, body 2 takes 180 reals from index 300.
Status read_panels(std::vector<PanelSide>& sides) {
    std::vector<real> centres;
    if (Status s = read_all(Record::panel_centres, {1}, centres); s.failed()) return s;
    int first = 0, body = 0;
    for (int panels : IARCOM(IntegerRow::body_panels)) {
        // A record too short for the panel counts fails here, before subspan would reach past its
        // end.
        if (centres.size() < 3 * std::size_t(first + panels)) return {-1};
        const std::span<const real> own = std::span(centres).subspan(3 * std::size_t(first), 3 * std::size_t(panels));
        if (Status s = add_body(++body, own, first, sides); s.failed()) return s;
        first += panels;
    }
    // Side by side, as they are printed.
    std::ranges::stable_sort(sides, {}, &PanelSide::position);
    return {};
}

// The chapter ---------------------------------------------------------------------------------------------------------

void print_nothing(std::string_view what) {
    empty_lines(3);
    title(what);
    empty_lines(1);
    title("SEE VIRNA GRUNDLAK FOR DISPLAYING AND PRINTING OF CALCULATED RESULTS.");
    empty_lines(3);
}

// The table of steps sets the order of printing. Each entry pairs a condition, worked out
// beforehand, with a call that runs only if that condition holds.
Status print_sections(Chapter& chapter) {
    Page& page = chapter.page;
    const bool global = LOGCOM(Option::print_global_results), sections = LOGCOM(Option::print_section_loads),
               panels = LOGCOM(Option::panel_sections), members = LOGCOM(Option::morison_sections);
    // With a dual model whose hull already loads the sections, adding panels and members would
    // count the hull twice, so the composite section loads are left out.
    const bool hull_counts_twice = LOGCOM(Option::dual_model) && hull_loads_sections();
    const struct {
        bool wanted;
        std::function<Status()> print;
    } steps[] = {
        {global && LOGCOM(Option::solve_motions), [&] { return print_static_results(page); }},
        {global, [&] { return print_global_results(page); }},
        {LOGCOM(Option::print_part_loads), [&] { return print_part_loads(page); }},
        {LOGCOM(Option::print_accelerations) && LOGCOM(Option::motions_wanted),
         [&] { return print_accelerations(chapter); }},
        {LOGCOM(Option::print_pressures), [&] { return print_pressures(chapter); }},
        {LOGCOM(Option::print_velocities), [&] { return print_velocities(chapter); }},
        {LOGCOM(Option::print_field_points), [&] { return print_field_points(page); }},
        {sections && panels, [&] { return print_section_loads(page, SectionModel::panels); }},
        {sections && members, [&] { return print_section_loads(page, SectionModel::morison); }},
        {sections && panels && members && !hull_counts_twice,
         [&] { return print_section_loads(page, SectionModel::composite); }},
        {true, [&] { return OUT2ND(chapter); }},
    };
    print_explanation();
    // This replaces only the global results; the other wanted sections still follow.
    if (!global) print_nothing("NO GLOBAL RESULTS ARE PRINTED WHEN MINIMUM PRINT IS SPECIFIED");
    for (const auto& [wanted, print] : steps)
        if (wanted)
            if (Status s = print(); !s.done()) return s;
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
    // When no wanted section needs panels nothing is read, the status counts as done and
    // chapter.panels stays empty.
    Status status = LOGCOM(Option::panel_model) && has_panel_tables() ? read_panels(chapter.panels) : Status{};
    if (status.done()) status = print_sections(chapter);
    return status.done() ? status : frame::called_from("OUTPUT", status);
}

}  // namespace korva
