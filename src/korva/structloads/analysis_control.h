// The administrative input file of the structural analysis, S12.FEM: which load cases make up each load combination.
#pragma once

#include <span>
#include <string_view>

#include "base/status.h"
#include "korva/structloads/load_cases.h"
#include "records/file.h"

namespace korva {

/// Writes it for the structural model, whose load file has these load cases. The static case makes the first
/// combination; then each heading has one, or one for each of its symmetry conditions. -1: there is no name for the
/// file, -2: it can't be opened, -3: or written.
Status VUBINP(const LoadCases& cases);

/// Writes a card and what goes on behind it.
void CARDLN(records::File& file, std::string_view card, std::span<const real> values);

}  // namespace korva
