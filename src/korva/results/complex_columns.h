// How complex results stand in the columns of a table: real and imaginary part, modulus and phase, or their real values
// at the phase angles of the run.
#pragma once

#include <span>
#include <vector>

#include "base/fixed.h"
#include "korva/results/pages.h"

namespace korva {

/// The phase angles in radians when results are wanted in time steps, else none.
std::span<const real> result_phases();

/// Adds real and imaginary part, modulus and phase in degrees.
void add_amplitude(cplx value, std::vector<real>& columns);

/// Adds a value as the run wants it.
class ComplexColumns {
public:
    void add(cplx value, std::vector<real>& columns) const;

private:
    std::span<const real> phases_ = result_phases();
};

/// The table of a pressure at each panel; its title is still open.
Table panel_pressure_table();

}  // namespace korva
