/*
 * Looks up machine constants by an index from 1 and converts angles and periods; TWOPIX takes its
 * limit for zero from R1MACH.
 */
#include "numerics/constants.h"

#include <bit>
#include <cmath>
#include <cstdint>

#include "numerics/errors.h"

namespace numerics {

real R1MACH(int i) {
    static constexpr real values[] = {std::bit_cast<real>(std::uint32_t(0x00800001)), 0x1p127f, 0x1p-24f, 0x1p-23f,
                                      0.30103f};
    return values[i - 1];
}

double D1MACH(int i) {
    static constexpr double values[] = {2.225073859e-308, 1.797693134e+308, 1.110223024625157e-16,
                                        2.220446049250314e-16, 0.3010299956639812};
    return values[i - 1];
}

int I1MACH(int i) {
    static constexpr int values[] = {5, 6, 7, 6, 32, 4, 2, 31, 2147483647, 2, 24, -127, 127, 56, -127, 127};
    if (i < 1 || i > 16) {
        report("1ERROR    1 IN I1MACH - I OUT OF BOUNDS\n");
        // Reached only if the error handler returns.
        return 0;
    }
    return values[i - 1];
}

real ANGCNV(std::string_view key, real x) {
    // Trailing blanks don't count. For a key of blanks alone npos + 1 wraps to 0, which leaves an
    // empty key and the result 0.
    key = key.substr(0, key.find_last_not_of(' ') + 1);
    if (key == "R2D") return x * 57.295776f;
    if (key == "D2R") return x * 0.017453292f;
    return 0;
}

// One formula serves both ways: a period of 10 gives 0.628, and 0.628 gives 10 again.
real TWOPIX(real x) { return std::abs(x) <= R1MACH(3) ? 0 : 6.2831855f / x; }

}  // namespace numerics
