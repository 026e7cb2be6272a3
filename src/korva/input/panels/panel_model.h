// The panel model as the input step builds it: basic panels of all bodies, one after the other, and what is counted and
// reported on the way. Lengths are over L.
#pragma once

#include <span>
#include <string_view>
#include <vector>

#include "core/hull/panels.h"
#include "korva/input/steps.h"
#include "korva/store/tanks.h"

namespace korva {

struct BasicPanel {
    core::PanelVertices vertices;  ///< in the axes of its body, counter-clockwise seen from the water
    PanelSource source;            ///< zeros for a panel from a panel file
    int corners = 4;
};

/// What happened to the elements of a body's model.
struct ElementCounts {
    int elements = 0;      ///< in the model
    int dry = 0;           ///< above the water, though they carry its pressure
    int in_level = 0;      ///< of the dry ones: horizontal, in the surface of the liquid in a tank
    int modified = 0;      ///< cut at the still-water plane or the sea bed
    int split = 0;         ///< panels that such a cut made two of
    int erroneous = 0;     ///< horizontal in one of these planes
    int unrecognised = 0;  ///< of no known type
};

struct PanelBody {
    int first = 0, count = 0;  ///< its panels in the list
    int isx = 0, isy = 0;      ///< what x = 0 and y = 0 are: a core::MirrorPlane
    int superelements = 0;     ///< types in its model
    ElementCounts elements;
};

struct PanelModel {
    std::vector<BasicPanel> panels;
    std::vector<PanelBody> bodies;

    std::vector<core::PanelVertices> vertices_of(const PanelBody& body) const;
};

/// The limit of panels is passed: says so. There is no panel model then.
void report_too_many_panels(Findings& found);

/// Reads the panels of a single body from its panel file. -1: it can't be opened or doesn't fit the input; -2: it can't
/// be read.
Status GDFINF(PanelModel& model, PanelBody& body, Findings& found);

/// Works out the geometry of panels, the first of which bears the number `first`. False when one of them can't be used;
/// an error has been counted then.
bool measure(std::span<const BasicPanel> basic, int first, std::vector<core::Panel>& panels, Findings& found);

/// Prints how many panels were made, and of what. `where` tells the body, or the tank.
void print_counts(std::string_view where, const PanelBody& body, bool of_tank = false);

/// Finds the panels of the elements whose results the input wants. -1: an element has none.
Status TRFHRU();

/// Works out the geometry of all panels and the hydrostatics of each body, and stores the panel model. 1: a panel has
/// no geometry; the error is counted and nothing stored.
Status HYDGEO(const PanelModel& model, Findings& found);

}  // namespace korva
