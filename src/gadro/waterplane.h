// Panels inside the waterline, for IRR = 3: they close the waterplane of every body that pierces the surface, so that
// the equations have no irregular frequencies.
//
// There are two kinds of lid: triangles of an even size, or rings of panels about the centre of a contour. With
// ISOR = 1 rings are taken where the centre sees the whole contour, as their panels fit the sides of the waterline.
#pragma once

#include "gadro/run.h"
#include "gadro/waterline.h"

namespace gadro {

/// Puts a lid on every waterline, behind the other panels of its body, and writes each body with its lid to a geometry
/// file (IDF) for the user.
Status FSPAN3(Run& run);

/// Appends rings of panels at height `level` that cover the inside of a contour. False, and nothing appended, when its
/// centre sees a side edge-on or from behind.
[[nodiscard]] bool FSRING(const Contour& contour, const Waterplane& waterplane, real level,
                          std::vector<core::PanelVertices>& panels);

}  // namespace gadro
