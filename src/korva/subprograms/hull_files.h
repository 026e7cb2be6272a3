// The hull as gadro reads it: panels of the bodies, of their tanks, and of the still water around them.
#pragma once

#include <span>
#include <string_view>
#include <vector>

#include "base/status.h"
#include "core/hull/panels.h"
#include "records/file.h"

namespace korva {

// Each fills a file that the caller opens and closes.

/// The panels of a body, from 1. Body 0 is the whole model: of several bodies the list of their files.
Status WW2GDF(records::File& file, int body);
/// The panels of a tank, from 0.
Status WW2GDF_TNK(records::File& file, int tank);
/// The still water around the hull. Without a model of it the file says that there is none.
Status WW2FDF(records::File& file);

/// Writes panels, in metres, as an interface file too: `name`T`number`.FEM, for a look at them with other tools.
void WW2FEM(std::string_view name, int number, std::span<const core::PanelVertices> panels);

/// Panels of the input that are no part of the hull, as far as gadro takes them, over L.
std::vector<core::PanelVertices> panels_beside_hull();
/// Whether panels of the input close the waterplane against irregular frequencies.
bool has_lid();
/// Whether gadro does it. Its panels are others when sources are solved too.
bool gadro_makes_a_lid();
/// Whether the run has a model of the still water.
bool has_free_surface_panels();

}  // namespace korva
