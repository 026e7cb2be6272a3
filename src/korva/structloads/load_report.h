// The detailed report of dynamic loads: whether the loads on file and the inertia of the body balance.
#pragma once

#include <span>

#include "korva/structloads/load_balance.h"

namespace korva {

/// Prints the report; without balances it only ends the page.
void SUMMAC(std::span<const LoadBalance> balances);

}  // namespace korva
