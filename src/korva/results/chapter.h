// Chapter 4 of the print file. OUTPUT goes through its sections; each has a function here, which is called when the
// user wants the section. All of them print on one page state.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "base/fixed.h"
#include "base/status.h"
#include "korva/results/pages.h"

namespace korva {

/// A panel as its tables name it.
struct PanelLabel {
    int element = 0, superelement = 0, occurrence = 0;
    Vec3 centre;  ///< metres, in the axes of the input
    Vec3 lever;   ///< metres, from the origin of the body in its own axes
};

/// The panels of a body on one side of its planes of symmetry: a table in each wave and heading.
struct PanelSide {
    std::string title;
    int position = 1, body = 1;  ///< keys of the run data store
    int image = 1;               ///< the same side in the results database
    int first = 0;               ///< panels of the bodies before
    std::vector<PanelLabel> panels;
};

struct Chapter {
    Page page;
    std::vector<PanelSide> panels;  ///< empty without a panel model
};

/// Prints chapter 4.
Status OUTPUT();

void print_explanation();                      // 4.1
Status print_static_results(Page& page);       // 4.2
Status print_global_results(Page& page);       // 4.3
Status print_part_loads(Page& page);           // 4.4
Status print_accelerations(Chapter& chapter);  // 4.5C
Status print_pressures(Chapter& chapter);      // 4.5
Status print_velocities(Chapter& chapter);     // 4.5B
Status print_field_points(Page& page);         // 4.6

enum class SectionModel { panels = 1, morison = 2, composite = 3 };
Status print_section_loads(Page& page, SectionModel model);  // 4.7, 4.8, 4.8b
/// The tables of these sections.
Status PRSECT(Page& page, SectionModel model);

/// Forces, moments and pressures of the second order, when the run has them.
Status OUT2ND(const Chapter& chapter);  // 4.9, 4.10

/// Puts a wave of the run on the page; they count from 1.
void show_wave(Page& page, int wave);

enum class Waves { all, solved };
/// Puts each wave and heading on the page and prints; `solved` leaves out waves without panel results. There is at
/// least one heading.
Status each_heading(Page& page, Waves waves, const std::function<Status()>& print);
/// The same for the headings of the wave on the page.
Status each_heading(Page& page, const std::function<Status()>& print);

}  // namespace korva
