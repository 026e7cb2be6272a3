// The real part of the deep-water wave potential from its integral, in double precision: slow, and right everywhere.
// The fast approximations are fitted to it.
#pragma once

namespace core {

/// A value and its derivative with respect to X.
struct WaveValue {
    double value = 0, dX = 0;
};

/// F(X, Y) = 2 PV int_0^inf exp(-k Y) J0(k X) / (k - 1) dk, for X > 0 and Y >= 0.
WaveValue wave_integral(double X, double Y);

/// The part of it that makes no waves, L = -F - 2 pi exp(-Y) Y0(X). It is the potential of a line of sources straight
/// above the image of the source, of strength 2 exp(-t) at the height t.
WaveValue local_integral(double X, double Y);

}  // namespace core
