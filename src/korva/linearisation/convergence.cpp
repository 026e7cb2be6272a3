// Whether drag and motions agree. A wave or heading that has once converged is not tested again.
#include <algorithm>
#include <cmath>

#include "korva/linearisation/drag_iteration.h"
#include "korva/linearisation/drag_report.h"
#include "korva/linearisation/roll_iteration.h"
#include "korva/store/negligible.h"
#include "korva/store/report.h"

namespace korva {

namespace {

constexpr int default_limit = 10;

/// `change` in percent of `size`; 100 when there was nothing to compare with.
real percent(real change, real size) {
    // Without this guard a motion near zero would give a huge or undefined percentage. One that
    // stays near zero counts as settled with 0.
    if (std::abs(size) > negligible) return 100 * change / size;
    return std::abs(change) > negligible ? 100 : 0;
}

// Compares the three translations as one vector, and the three rotations as another, so a small
// component can't hold up the iteration alone. From (3, 0, 3.9) to (3, 0, 4) the change is 0.1 on
// a length of 5, or 2 percent. Once a flag is set it stays, and its percentage remains the one
// that passed, while `motion` still follows each pass.
void compare(const Vec6& now, const Vec6& before, const Vec3& tolerances, Agreement& a) {
    const auto length = [](const Vec6& v, int first) { return std::hypot(v[first], v[first + 1], v[first + 2]); };
    const Vec6 change = now - before;
    a.motion = now;
    if (!a.translation_done) {
        a.translation = percent(length(change, 0), length(now, 0));
        a.translation_done = a.translation <= tolerances[drag_limit::translations];
    }
    if (!a.rotation_done) {
        a.rotation = percent(length(change, 3), length(now, 3));
        a.rotation_done = a.rotation <= tolerances[drag_limit::tolerance];
    }
}

Vec6 moduli(const Vec6c& motion, real length) {
    Vec6 m;
    // Rotations come multiplied by the length and leave in radians.
    for (int d = 0; d < 6; ++d) m[d] = std::abs(motion[d]) / (d < 3 ? 1 : length);
    return m;
}

/// Adds the variances of all motions in the sea of a heading.
void add_variances(const DragIteration& i, const std::vector<Vec6c>& motions, int heading, Vec6& sum) {
    // Filled in the order of `i.order`, because read_seas made the spectral weights for the
    // frequencies sorted that way. Any other order would pair a motion with the weight of another
    // wave.
    std::vector<real> re(i.waves()), im(i.waves());
    for (int d = 0; d < 6; ++d) {
        for (int k = 0; k < i.waves(); ++k) {
            const cplx x = motions[i.at(i.order[k], heading)][d] / (d < 3 ? 1 : i.scale.length);
            re[k] = x.real();
            im[k] = x.imag();
        }
        // Added to what `sum` holds, so the caller must clear it between seas that are judged
        // apart.
        sum[d] += real(i.sea.spectra[heading].variance(re, im));
    }
}

Vec6 roots(Vec6 v) {
    // A variance that rounding brings below zero would give NaN, and the test would then not be
    // met.
    for (real& x : v.a) x = std::sqrt(std::max(x, 0.0f));
    return v;
}

void test(DragIteration& i, const std::vector<Vec6c>& motions, const Vec3& tolerances) {
    if (i.sea.regular) {
        // From the second pass on the size is the same, so this keeps the flags already set.
        i.agreements.resize(motions.size());
        for (std::size_t k = 0; k < motions.size(); ++k)
            compare(moduli(motions[k], i.scale.length), moduli(i.motions[k], i.scale.length), tolerances,
                    i.agreements[k]);
        return;
    }
    // In a short-crested sea the headings are parts of one sea: their variances are summed before
    // the root is taken, and one agreement stands for all. Deviations of 3 and 4 from two headings
    // make 5. Otherwise each heading is compared alone and the sums are cleared for the next.
    i.agreements.resize(i.sea.short_crested ? 1 : i.headings());
    Vec6 now, before;
    for (int heading = 0; heading < i.headings(); ++heading) {
        add_variances(i, motions, heading, now);
        add_variances(i, i.motions, heading, before);
        if (i.sea.short_crested) continue;
        compare(roots(now), roots(before), tolerances, i.agreements[heading]);
        now = before = {};
    }
    if (i.sea.short_crested) compare(roots(now), roots(before), tolerances, i.agreements[0]);
}

// The solved motions go to a table of their own, since `i.motions` must still hold those the drag
// was linearised about.
Status read_solved(const DragIteration& i, std::vector<Vec6c>& motions) {
    motions.resize(i.motions.size());
    for (int heading = 0; heading < i.headings(); ++heading)
        for (int wave = 0; wave < i.waves(); ++wave)
            if (Status s = PGHYD(Get::record, Record::motions, {wave + 1, heading + 1, 1},
                                 reals(motions[i.at(wave, heading)]));
                !s.done())
                return error_from("AMPCHK: Error ", "retreiving motions", s);
    return {};
}

/// In regular waves the next pass starts half-way, or the iteration might swing.
Status relax(const DragIteration& i, const std::vector<Vec6c>& motions) {
    for (int heading = 0; heading < i.headings(); ++heading)
        for (int wave = 0; wave < i.waves(); ++wave) {
            const std::size_t at = i.at(wave, heading);
            const Vec6c mean = cplx(0.5f) * (motions[at] + i.motions[at]);
            // Only the record changes; `i.motions` takes the mean when the next drag pass reads
            // it.
            if (Status s = PGHYD(Put::rewrite, Record::motions, {wave + 1, heading + 1, 1}, reals(mean)); !s.done())
                return s;
        }
    return {};
}

}  // namespace

Status AMPCHK(bool& finished) {
    const Trace trace("AMPCHK");
    // Set first, so that each early return below ends the iteration, a failure as well.
    finished = true;
    if (!LOGCOM(Option::linearise_drag)) return {};
    if (!LOGCOM(Option::morison_model)) return THMCHK(finished);
    if (!drag_iteration) return {};
    DragIteration& i = *drag_iteration;
    // Counted before the test: with a limit of 10, the tenth call ends the iteration even without
    // agreement.
    ++i.passes;
    const Vec3 tolerances = AR3COM(Vector::drag_limits);
    std::vector<Vec6c> motions;
    if (Status s = read_solved(i, motions); !s.done()) return s;
    test(i, motions, tolerances);
    const bool converged = std::ranges::all_of(i.agreements, &Agreement::done);
    if (LOGCOM(Option::dump)) report_agreement(i, Outcome::testing, tolerances);
    finished = converged || i.passes >= iteration_limit(default_limit);
    // In a sea the solved motions stay in the records as they are and the next pass starts from
    // them.
    if (!finished) return i.sea.regular ? relax(i, motions) : Status{};

    report_agreement(i, converged ? Outcome::converged : Outcome::not_converged, tolerances);
    report_converged_loads(i);
    // Must come last, for both reports read the object that `i` refers to.
    drag_iteration.reset();
    return {};
}

}  // namespace korva
