// Bessel and Hankel functions of integer order, in double precision. Each function fills all orders from 0 to the last
// that its result has room for. For a complex argument, in the first quadrant, they come times the exponential that
// keeps them of order one however far it lies from the real axis.
//
// H1 = J + i Y and H2 = J - i Y are the Hankel functions of the first and second kind.
#pragma once

#include <span>
#include "base/fixed.h"

namespace numerics {

/// J_n(x) for x >= 0.
void BESJN(double x, std::span<double> J);

/// H2_n(x) for x > 0. Its real part is J_n(x) to full precision, however much larger the other is.
void HANKRN(double x, std::span<cplxd> H);

/// exp(-i z) H1_n(z); z is not 0.
void HANKZN(cplxd z, std::span<cplxd> H);

/// exp(i z) H2_n(z); z is not 0.
void HANKZ2(cplxd z, std::span<cplxd> H);

/// exp(i z) J_n(z); z is not 0.
void BESJZN(cplxd z, std::span<cplxd> J);

}  // namespace numerics
