// The moment C |v| v of the roll velocity v becomes C sqrt(8/pi) s v, with s the standard deviation of v.
#include "korva/linearisation/roll_drag.h"

#include <algorithm>
#include <cmath>

#include "base/modes.h"
#include "korva/linearisation/drag_iteration.h"

namespace korva {

namespace {

constexpr int most_passes = 50;
// Fills BPRVRD at the start, so that the first comparison gives a change near 100 percent: a
// damping of 5000 makes |5000 - 1e6| * 100 / 1e6 = 99.5.
constexpr real not_yet = 1.0e6f;
constexpr real per_significant = 0.39894226f;  // sqrt(8/pi) / 4: a significant value is 4 s
constexpr real square_degrees = 3282.806f;     // (180/pi)^2: the coefficient is for degrees/s

/// Roll about which the damping is linearised, by wave, then heading; rotations times L.
std::vector<cplx> kept_roll;

struct RollBody {
    real length = 0, volume = 0;
    Environment environment;
};

// Sizes the state by heading and sets the constant part of the damping. A BNDRD that is no longer
// empty tells AMPCH3 afterwards that this has been done.
void begin(const RollBody& b) {
    const std::size_t headings = b.environment.headings.size();
    const real inertia = MATCOM(Matrix66::mass)(modes::roll, modes::roll);
    RDQCOM.CQIN = AR3COM(Vector::drag_limits)[drag_limit::quadratic_roll];
    RDQCOM.CQACT = 2 * RDQCOM.CQIN * inertia * b.environment.density * b.length * b.length * b.volume;
    RDQCOM.BEQRD.assign(headings, 0);
    RDQCOM.BNDRD.assign(headings, 0);
    RDQCOM.BPRVRD.assign(headings, not_yet);
    RDQCOM.LCNVRD.assign(headings, false);
    kept_roll.clear();
}

/// Significant value of the roll velocity in the sea of a heading.
Status significant_velocity(const RollBody& b, int heading, std::span<const cplx> roll, real& significant) {
    HeadingSea sea;
    if (Status s = read_sea(heading, sea); !s.done()) return s;
    const std::vector<int> order = by_frequency(b.environment.frequencies);
    std::vector<real> frequencies, velocities;
    // By growing frequency, for the grid below takes its ends from the back and the front of the
    // list. The rotations come times L, hence the division.
    for (int wave : order) {
        frequencies.push_back(b.environment.frequencies[wave]);
        velocities.push_back(frequencies.back() * std::abs(roll[wave]) / b.length);
    }
    std::array<real, spectral_points> grid{}, density{}, response{};
    numerics::EQGRID(frequencies.back(), frequencies.front(), grid);
    if (const Status s = numerics::WAVESP(sea.spectrum, grid, density).status; s.failed())
        return error_from("AMPCH3: Error from ", "WAVESP", s);
    numerics::SPINTP(frequencies, velocities, grid, density, response);
    significant = real(numerics::SPMOMS(grid, grid, response).hs);
    return {};
}

/// Whether the damping of a heading has settled.
bool settled(int heading, real significant, real tolerance, real& change) {
    const real damping = RDQCOM.BEQRD[heading], before = RDQCOM.BPRVRD[heading];
    change = significant == 0 ? 0 : std::abs(damping - before) * 100 / std::abs(before);
    const bool done = tolerance > change;
    // Left alone when settled, so later passes are measured against the same value and a slow
    // drift still shows. With 200 here and a tolerance of 10, a damping of 190 changes by 5
    // percent, and 185 after it by 7.5, not 2.6.
    if (!done) RDQCOM.BPRVRD[heading] = damping;
    return done;
}

Status linearise(const RollBody& b, int heading) {
    const std::size_t waves = b.environment.frequencies.size();
    std::vector<cplx> roll(waves);
    cplx* kept = &kept_roll[heading * waves];
    for (std::size_t wave = 0; wave < waves; ++wave) {
        Vec6c motion;
        if (Status s = PGHYD(Get::record, Record::motions, {int(wave) + 1, heading + 1, 1}, reals(motion)); !s.done())
            return s;
        // At NITRD 0 nothing is kept yet, so the mean is the motion itself. Later the mean softens
        // swings between passes: 6 after a kept 4 gives 5.
        const cplx before = RDQCOM.NITRD == 0 ? motion[modes::roll] : kept[wave];
        roll[wave] = 0.5f * (motion[modes::roll] + before);
    }
    real significant = 0, change = 0;
    if (Status s = significant_velocity(b, heading, roll, significant); !s.done()) return s;

    const real g = b.environment.gravity, L = b.length;
    // A significant velocity of 2 means s = 0.5, and the factor on CQACT is 0.798 = sqrt(8/pi) *
    // 0.5.
    RDQCOM.BEQRD[heading] = RDQCOM.CQACT * per_significant * significant;
    // The divisor has the dimension of a moment per angular velocity, so the result is a pure
    // number.
    RDQCOM.BNDRD[heading] =
        square_degrees * RDQCOM.BEQRD[heading] / (b.environment.density * L * std::sqrt(g * L) * b.volume);
    RDQCOM.LCNVRD[heading] = settled(heading, significant, AR3COM(Vector::drag_limits)[drag_limit::tolerance], change);
    // A settled heading keeps the roll it was last averaged with, in step with BPRVRD. With no
    // change at all the new roll is stored anyway.
    if (!RDQCOM.LCNVRD[heading] || change == 0) std::ranges::copy(roll, kept);
    return {};
}

}  // namespace

Status AMPCH3(bool& converged) {
    converged = false;
    RollBody b{.length = REACOM(Real::length), .volume = REACOM(Real::displacement), .environment = {}};
    if (Status s = MDGLOE(b.environment); !s.done()) return s;
    RDQCOM.limit = std::min(iteration_limit(most_passes), most_passes);
    if (RDQCOM.BNDRD.empty()) {
        begin(b);
        if (Status s = need_two_frequencies("AMPCH3", b.environment.frequencies); !s.done()) return s;
        warn_of_cut_seas(b.environment);
        return {};
    }
    kept_roll.resize(b.environment.headings.size() * b.environment.frequencies.size());
    // Settled headings are worked out again, too, and can lose their mark: convergence means that
    // all of them hold in the same pass.
    for (int heading = 0; heading < int(b.environment.headings.size()); ++heading)
        if (Status s = linearise(b, heading); !s.done()) return s;
    converged = std::ranges::all_of(RDQCOM.LCNVRD, [](bool done) { return done; });
    // The first call counts, too.
    RDQCOM.NITRD = std::min(std::max(RDQCOM.NITRD, 1) + 1, RDQCOM.limit);
    return {};
}

}  // namespace korva
