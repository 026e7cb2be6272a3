// Tables of forces and motions in chapter 4: the six components as complex amplitudes, or as real values at phase
// angles of the wave.
#pragma once

#include <span>
#include <string_view>

#include "base/fixed.h"
#include "base/status.h"
#include "korva/results/pages.h"
#include "korva/store/run_data.h"

namespace korva {

/// The letter before the number of a component.
enum class Vector6 : char { force = 'F', motion = 'X' };

/// Whether a datatype holds complex amplitudes for waves of unit amplitude, or values at the phase angles.
enum class Stored { amplitudes, steps };

/// Prints the vectors of a datatype for each body in the wave and heading of the page, about the result reference
/// point. Amplitudes are printed as they are or, for output in time steps, for the amplitude of the wave.
Status PCVECT(Page& page, Record type, Stored form, std::string_view title, Vector6 kind);
/// The same for a single record.
Status print_vector(Page& page, Record type, Keys keys, Stored form, std::string_view title, Vector6 kind);

/// Prints a complex vector. With phase angles (radians) it gives the values there.
Status PRCVEC(Page& page, std::string_view title, Vector6 kind, const Vec6c& vector, std::span<const real> phases);

/// Prints six values for each phase angle, which are in degrees.
Status PRDVEC(Page& page, std::string_view title, Vector6 kind, std::span<const Vec6> values,
              std::span<const real> degrees);

/// The lines of a complex vector: real and imaginary part, modulus and phase. Components with a 0 in `shown` are left
/// out.
void print_components(const Vec6c& vector, char letter, std::span<const int> shown = {});

}  // namespace korva
