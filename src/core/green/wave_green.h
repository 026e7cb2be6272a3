// The wave Green function of linear potential theory, for many pairs of points at one wave frequency.
//
// Every length is multiplied by K = w^2 / g. A pair enters as its horizontal distance X = K R and the depths Y1 and Y2
// of its points below the free surface (-K z, never below 0). All values are those of G / K and its derivatives with
// respect to X, Y1 and Y2:
//     G = K * value,  dG/dR = K^2 * dX,  dG/dz1 = -K^2 * dY1,  dG/dz2 = -K^2 * dY2.
// Time factor exp(+i w t): the imaginary part near the source is negative.
#pragma once

#include <cstdint>
#include <span>

#include "base/fixed.h"
#include "base/matrix.h"
#include "base/status.h"
#include "core/green/green_depth.h"
#include "core/green/pair_codes.h"

namespace core {

/// Prepares `depth` for V = K * depth. Only a V outside 1e-5 ... 1e5 fails, and leaves `depth` as it was.
Status HGRN98(real V, GreenDepth& depth);

/// Complex values of many pairs, real and imaginary parts apart so that loops over them vectorise.
struct ComplexColumn {
    Array<real> re, im;

    cplx operator[](std::int64_t i) const { return {re[i], im[i]}; }
};

/// Room for the Green function at up to `capacity` pairs; the second derivatives only when wanted.
struct GreenValues {
    ComplexColumn G, dX, dY1, dY2;
    ComplexColumn dXdY1, dXdY2, dY1dY1, dY1dY2;  ///< empty unless wanted

    explicit GreenValues(std::int64_t capacity, bool second_derivatives = false);
};

/// The pairs to evaluate: arrays of one length, `code` with the digit of each pair (pair_codes.h).
struct GreenPairs {
    std::span<const real> X, Y1, Y2;
    std::span<const std::uint8_t> code;
};

/// Evaluates the Green function at all `pairs`; the results stand in the order of the pairs.
void GRNVEC(const GreenDepth& depth, const GreenPairs& pairs, GreenValues& values);

/// The Green function of a single pair, with all its derivatives.
struct GreenPoint {
    cplx G, dX, dY1, dY2, dXdY1, dXdY2, dY1dY1, dY1dY2;
};
GreenPoint GRNVEC(const GreenDepth& depth, real X, real Y1, real Y2, std::uint8_t code);

/// The limit of the Green function at one end of the frequency range, in lengths as they are (nothing times K).
struct LimitGreen {
    real G = 0, dR = 0, dY1 = 0, dY2 = 0;
};
enum class FreeSurface { wall, open };  ///< zero frequency: no flow through it; infinite frequency: no potential on it

/// Takes the place of GRNVEC where the frequency is zero or infinite. Depth `H` is infinite when not above 0. The wall
/// in finite depth has no potential that vanishes far away: there the value holds up to a constant.
LimitGreen RNKSLT(real R, real Y1, real Y2, real H, std::uint8_t code, FreeSurface surface);

}  // namespace core
