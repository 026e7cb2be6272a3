// Faces of shells and solids that liquid presses on, as the model marks them, in input axes.
#pragma once

#include <array>
#include <vector>

#include "base/fixed.h"
#include "base/status.h"
#include "korva/structloads/pressure_transfer.h"

namespace korva {

struct ShellFace {
    int element = 0;        ///< internal number
    int code = 0;           ///< of the face on a load record
    real side = 1;          ///< -1: a positive pressure acts against the normal that the element's nodes give
    bool mirrored = false;  ///< stands in a mirrored occurrence: its corners run the other way round
    int nodes = 0, corners = 0;
    std::array<Vec3, 8> node{};
    std::array<Vec3, 4> corner{};
    Vec3 centre;  ///< where an even pressure pushes
    Vec3 normal;  ///< into the liquid
    real area = 0;
};

/// Fills centre, normal and area from the corners.
void FACGEO(ShellFace& face);

/// The marked faces of an element of the current superelement. -1: pressure on this type can't be given.
Status marked_faces(int element, bool mirrored, std::vector<ShellFace>& faces);

/// Share of a face below a level over still water; below 0 for one without area.
real WETFRC(const ShellFace& face, const PressureTransfer& transfer, real level);

}  // namespace korva
