// What several element types read of the current superelement, and how they refuse an element.
#pragma once

#include <array>
#include <span>
#include <string_view>

#include "base/fixed.h"
#include "base/status.h"

namespace korva {

/// Issues a text, and `more` behind it, as a warning. Status -1.
Status refuse_element(std::string_view text, std::string_view more = {});

/// The vector in a GECCEN or GUNIVEC record. Status -1: there is none.
Status read_vector(std::string_view record, int number, Vec3d& v);
/// Eccentricity of each node of an element; zero where none is given. Status -1: one can't be read.
Status read_eccentricities(int element, std::span<Vec3d> eccentricities);
/// Takes the numbers of integration points from the model; they stay as they are when it tells none. Status -1: it
/// tells them in another way, which a message told.
Status read_integration(int element, std::array<int, 3>& counts);

}  // namespace korva
