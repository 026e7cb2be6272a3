// Chapter 4 of the print file. OUTPUT goes through its sections; each has a function here, which is called when the
// user wants the section. All of them print on one page state.
#pragma once

#include <vector>

#include "base/fixed.h"
#include "base/status.h"
#include "korva/results/pages.h"

namespace korva {

/// A panel as its tables name it.
struct PanelLabel {
    int element = 0, superelement = 0, occurrence = 0;
    Vec3 centre;  ///< metres, in the body's axes
};

struct Chapter {
    Page page;
    std::vector<std::vector<PanelLabel>> panels;         ///< of each body; empty without a panel model
    std::vector<Vec3> pressure_points, velocity_points;  ///< off the body, metres, in input axes
};

/// Prints chapter 4.
Status OUTPUT();

/// Puts a wave of the run on the page, or a heading; they count from 1.
void show_wave(Page& page, int wave);
void show_heading(Page& page, int heading);
/// Headings that the tables go through: at least one.
int result_headings();

void print_explanation();                 // 4.1
Status print_static_results(Page& page);  // 4.2
Status print_global_results(Page& page);  // 4.3

}  // namespace korva
