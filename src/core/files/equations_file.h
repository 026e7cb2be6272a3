// The equations file: what resists the motions of the bodies besides the water around their panels, as korva has solved
// them. vizuv takes it for the motions that it solves itself. Numbers are in free form:
//
//     modes of all bodies, 1 when the matrices depend on the heading (else 0), share of the panels' damping that counts
//     for each wave, and for each heading when they depend on it:
//         period in seconds, heading in degrees
//         mass, damping and stiffness, row by row
#pragma once

#include <vector>

#include "base/matrix.h"
#include "base/status.h"
#include "records/file.h"

namespace core {

inline constexpr const char* equations_file_name = "HOLTA_5S.EQM";

/// Over the modes of all bodies. In double precision: a stiff spring between bodies would leave nothing of the water's.
struct EquationMatrices {
    Matrix<double> mass, damping, stiffness;
};

/// In the units of vizuv, but for the damping, which is over rho L^3 and so in 1/s.
struct EquationsOfMotion {
    struct Case {
        real period = 0, heading = 0;  ///< seconds, degrees
        EquationMatrices matrices{};
    };
    int modes = 0;
    bool by_heading = false;  ///< if not, a wave has one case for all of them
    real panel_damping = 1;   ///< how much of the panels' damping counts; the rest is given in its place
    std::vector<Case> cases{};
};

/// Fills a file that the caller opens and closes.
void write_equations(records::File& file, const EquationsOfMotion& equations);
/// -1: the file is not whole, or is for another number of modes than `modes`.
Status read_equations(records::File& file, int modes, EquationsOfMotion& equations);

}  // namespace core
