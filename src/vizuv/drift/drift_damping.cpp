// DRWDD1 sums over the far field, DRWDD2 over the hull and its waterline, DRWDD3 over the free surface. A pair of two
// headings gets the mean of both orders, the second one conjugated.
#include "vizuv/drift/drift_damping.h"

#include <cmath>
#include <numbers>

#include "core/hull/panels.h"
#include "vizuv/farfield/kochin.h"
#include "vizuv/firstorder/drift_forces.h"

namespace vizuv {

namespace {

constexpr cplxd I{0, 1};
constexpr double pi = std::numbers::pi;

// Adds up drift, damping, spin and energy for one wave period in double precision. The sums stay
// open while DRWDD1, DRWDD2 and DRWDD3 run, since each of them adds to the same damping matrix.
// The object keeps references to the run, the solutions and the motions, so these must outlive it.
class DriftSums {
public:
    DriftSums(const Run& run, const core::Wave& wave, const core::PeriodSolutions& solutions,
              std::span<const core::EquationMatrices> equations, const DriftValues& motions)
        : model_(run.model),
          solutions_(solutions),
          equations_(equations),
          motions_(motions),
          waves_(model_, wave, solutions),
          headings_(result_columns(model_.headings)),
          pairs_(heading_pairs(run.control.options[Option::momentum_drift], int(headings_.size()))),
          K(wave.K),
          k0(wave.k0),
          S(waves_.dispersion().first),
          S2(waves_.dispersion().second),
          period_time_(wave.period),
          drift_(3, std::int64_t(pairs_.size())),
          damping_(9, drift_.cols()),
          spin_(pairs_.size()),
          energy_(4, std::int64_t(headings_.size())) {
        // Zero cosines and sines make all differences between headings vanish, so the terms in
        // add_quadratic and add_spin that weigh such a difference drop out of a run with radiation
        // alone.
        if (!model_.diffraction())  // nothing comes from anywhere
            for (core::Heading& heading : headings_) heading.cosine = heading.sine = 0;
    }

    // Call it once per object: the sums are added to and are not cleared here, so a second call
    // would count everything twice.
    DriftDamping all() {
        DRWDD1();
        // Each term over the hull has a displacement of the hull as a factor, so without radiation
        // there is nothing to add.
        if (model_.radiation()) DRWDD2();
        DRWDD3();
        // Has to follow DRWDD1 and DRWDD2, which both add to spin_; before them it would see only
        // a part of the angular momentum.
        add_spin();
        DriftDamping result;
        result.drift.force.resize(3, drift_.cols());
        result.damping.resize(9, drift_.cols());
        result.energy.resize(4, energy_.cols());
        for (std::size_t p = 0; p < pairs_.size(); ++p) {
            const auto c = std::int64_t(p);
            // A heading paired with itself has a real mean, so its imaginary part is dropped. A
            // pair of two headings keeps its phase. Rounding to the precision of the results
            // happens here and not earlier.
            const auto put = [&](cplxd value) {
                return cplx(pairs_[p].first == pairs_[p].second ? value.real() : value);
            };
            for (int i = 0; i < 3; ++i) result.drift.force(i, c) = put(drift_(i, c));
            for (int i = 0; i < 9; ++i) result.damping(i, c) = put(damping_(i, c));
        }
        for (std::int64_t h = 0; h < energy_.cols(); ++h)
            for (int i = 0; i < 4; ++i) result.energy(i, h) = real(energy_(i, h));
        return result;
    }

private:
    struct Terms {
        std::array<cplxd, 3> drift{};
        std::array<cplxd, 9> damping{};
        cplxd spin;  ///< angular momentum of the water about the axis of the hull, times w
    };
    /// Calls `add` with the headings of each pair in both orders, and takes its terms into the pair.
    template <class Add>
    void each_pair(Add add) {
        // For the pair (1, 2) this calls add(1, 2), then add(2, 1), and stores 0.5 * first + 0.5 *
        // conj(second). The pair (1, 1) gets one call with the full share. The callback may run
        // twice for a pair, so what it adds to other sums than `terms` needs its own guard, as the
        // energies have.
        for (std::size_t p = 0; p < pairs_.size(); ++p) {
            const auto [a, c] = pairs_[p];
            for (const bool second : {false, true}) {
                if (second && a == c) continue;
                // Fresh zeros for each call, so a callback may assign its terms and may return
                // early without leaving something of the other order behind.
                Terms terms;
                second ? add(c, a, terms) : add(a, c, terms);
                const double share = a == c ? 1 : 0.5;
                const auto take = [&](cplxd value) { return share * (second ? std::conj(value) : value); };
                for (std::size_t i = 0; i < 3; ++i) drift_(std::int64_t(i), std::int64_t(p)) += take(terms.drift[i]);
                for (std::size_t i = 0; i < 9; ++i)
                    damping_(std::int64_t(i), std::int64_t(p)) += take(terms.damping[i]);
                spin_[p] += take(terms.spin);
            }
        }
    }
    double cosine(int h) const { return headings_[h].cosine; }
    double sine(int h) const { return headings_[h].sine; }

    // The far field has two parts: the waves that the hull sends out, multiplied with each other
    // over the whole circle, and their product with the incident wave, which needs them only
    // towards the headings. The circle comes first, because add_incident reads the energy that it
    // leaves.
    void DRWDD1() {
        // Around a circle nothing is better than equal steps. A multiple of 4 suits planes of symmetry.
        const int directions = 4 * int(std::ceil(std::max(120., directions_needed(model_, k0)) / 4));
        // If 130 directions are needed, 130 / 4 = 32.5 rounds up to 33 and gives 132 steps; fewer
        // than 120 are not used. Each step weighs 2 pi / directions, so the weights add up to the
        // full circle.
        for (int m = 0; m < directions; ++m) add_direction(2 * pi * m / directions, 2 * pi / directions);
        if (!model_.diffraction()) return;
        for (int x = 0; x < int(headings_.size()); ++x) {
            // Evaluated towards heading x itself, with one entry for each heading whose waves
            // travel that way.
            const std::vector<KochinChanges> A = waves_.WDKOCH(cosine(x), sine(x), motions_);
            add_incident(x, A);
        }
    }

    /// Adds the waves towards `angle`, which stand for the share `w` of the circle.
    void add_direction(double angle, double w) {
        const double ct = std::cos(angle), st = std::sin(angle);
        const std::vector<KochinChanges> T = waves_.WDKOCH(ct, st, motions_);
        each_pair([&](int a, int c, Terms& to) {
            const KochinChanges &Aa = T[a], &A = T[c];
            // The first heading enters as it is and the second conjugated. All products below keep
            // to this order, on which the conjugation in each_pair relies.
            to.drift[0] = -w * k0 * S / (4 * K) * ct * Aa.value * std::conj(A.value);
            to.drift[1] = -w * k0 * S / (4 * K) * st * Aa.value * std::conj(A.value);
            to.drift[2] = -I * (w / 4) * S / K * Aa.t * std::conj(A.value);
            // Fills three neighbouring rows, the forces in surge, sway and yaw for one velocity:
            // at = 0 is surge velocity, at = 3 sway velocity. `t`, `own` and `other` are cosines
            // for surge and sines for sway, of the direction, of the second heading and of the
            // first. X is returned because the energies need it as well.
            const auto group = [&](std::size_t at, double t, double own, double other, cplxd moving) {
                const cplxd X = moving + k0 * (t - own) * A.K, Y = (2 * t - own) * A.value + X, Z = (other - own) * A.t;
                const cplxd G = w / 2 * k0 / K * Aa.value;
                // Y acts along the direction of the waves and Z across it; cosine and sine turn
                // the two into surge and sway. For a heading with itself `other` equals `own`, so
                // Z is 0 and only the part along the direction is left.
                to.damping[at] = G * std::conj(ct * Y - st * Z);
                to.damping[at + 1] = G * std::conj(st * Y + ct * Z);
                to.damping[at + 2] = I * (w / 2) / K * Aa.t * std::conj(X);
                return X;
            };
            const cplxd X = group(0, ct, cosine(c), cosine(a), A.U), Y = group(3, st, sine(c), sine(a), A.V);
            const cplxd V = I * (A.tK + A.hK) + A.O / K, W = 2. * I * (A.tt + A.th);
            // Rows 6 to 8 belong to the yaw velocity. V and W are turned into surge and sway in
            // the same way as Y and Z in `group`.
            to.damping[6] = w / 2 * Aa.value * std::conj(k0 * ct * V - st * W);
            to.damping[7] = w / 2 * Aa.value * std::conj(k0 * st * V + ct * W);
            to.damping[8] = I * (w / 2) * (Aa.t + Aa.h) * std::conj(V);
            to.spin = -I * (w / 4) * Aa.value * std::conj(I * A.tK + A.O / K);
            // Energies belong to single headings. This return keeps pairs of two headings out of
            // them.
            if (a != c) return;
            // Adds the squared modulus and can only grow around the circle. For row 0 to end at 0,
            // add_incident has to bring a negative share.
            energy_(0, a) += w * 0.5 * std::norm(A.value);
            energy_(1, a) += w / S * std::real(std::conj(A.value) * (ct * A.value + X));
            energy_(2, a) += w / S * std::real(std::conj(A.value) * (st * A.value + Y));
            energy_(3, a) -= w * K / S * std::real(std::conj(A.value) * (I * A.tK + A.O / K));
        });
    }

    /// What the waves towards heading `x` take from the incident wave of that heading.
    void add_incident(int x, const std::vector<KochinChanges>& T) {
        // F has the modulus sqrt(2 pi / k0) and the phase of an eighth of a turn; with k0 = 2 pi
        // the modulus is 1. H and J are F with the scales of the forces and of the yaw moment. K
        // and k0 are divisors and must not be 0.
        const cplxd F = std::sqrt(2 * pi / k0) * std::exp(I * (pi / 4)), H = 0.5 / K * k0 * F, J = I * 0.5 / K * F;
        const double cx = cosine(x), sx = sine(x);
        each_pair([&](int from, int y, Terms& to) {
            // Only the first heading of an order is the incident wave here. The pair (0, 1) thus
            // gets its first order when x is 0 and its second, conjugated, when x is 1, so that
            // over all x both orders are counted once.
            if (from != x) return;
            const KochinChanges& A = T[y];
            to.drift[0] = -0.5 / K * S * k0 * cx * F * std::conj(A.value);
            to.drift[1] = -0.5 / K * S * k0 * sx * F * std::conj(A.value);
            to.drift[2] = J * S * std::conj(A.t);
            // `apart` is the difference of the two headings in cosine or sine. For a heading with
            // itself it is 0, which leaves X = moving and Z = 0.
            const auto group = [&](std::size_t at, double apart, cplxd moving, cplxd moment, cplxd beyond) {
                const cplxd X = moving + k0 * apart * A.K, Z = 2 * apart * A.t;
                to.damping[at] = H * std::conj(cx * X - sx * Z);
                to.damping[at + 1] = H * std::conj(sx * X + cx * Z);
                to.damping[at + 2] = -J * std::conj(moment + (beyond + k0 * apart * A.tK));
            };
            // The flow around the hull turns the incident wave beyond the panels on the free surface, too.
            const auto [beyond_U, beyond_V] = waves_.beyond_surface(headings_[x], headings_[y]);
            group(0, cx - cosine(y), A.U, A.tU - k0 * sx * A.K - 2 * cx * A.t, beyond_U);
            group(3, sx - sine(y), A.V, A.tV + k0 * cx * A.K - 2 * sx * A.t, beyond_V);
            const cplxd V = I * (A.tK + A.hK) + A.O / K, W = 2. * I * (A.tt + A.th);
            to.damping[6] = 0.5 * F * std::conj(k0 * cx * V - sx * W);
            to.damping[7] = 0.5 * F * std::conj(k0 * sx * V + cx * W);
            to.spin = -0.25 * I * F * std::conj(I * A.tK + A.O / K - I * (S2 / S - 1 / k0) * A.t);
            if (y != x) return;
            // The energy that the incident wave loses or gains through the waves the hull sends
            // along with it.
            const double still = std::real(F * std::conj(A.value));
            // Must come before the next two rows. They read energy_(0, x) and need it complete,
            // with the sum over the circle and with this share.
            energy_(0, x) += still;
            energy_(1, x) += std::real(F * std::conj(A.U)) / S - cx * k0 * energy_(0, x) / K;
            energy_(2, x) += std::real(F * std::conj(A.V)) / S - sx * k0 * energy_(0, x) / K;
            energy_(3, x) +=
                K / S *
                (std::imag(std::conj(F) * A.t) * (S2 / S - 1 / k0) - std::real(F * std::conj(I * A.tK + A.O / K)));
        });
    }

    /// The terms that hull and free surface have alike. Q are products for surge and sway, R their change when both
    /// headings turn.
    void add_quadratic(int a, int c, const std::array<cplxd, 2>& Q, const std::array<cplxd, 2>& R, Terms& to) const {
        // Both differences are 0 for equal headings, and only the rows 2, 5, 6 and 7 gain
        // something then. For headings along x and along y with k0 = K, Dc / K is 1 and Ds / K is
        // -1: row 0 gains Q[0] and row 3 loses it.
        const double Dc = (cosine(a) - cosine(c)) * k0, Ds = (sine(a) - sine(c)) * k0;
        to.damping[0] += Q[0] * Dc / K, to.damping[1] += Q[1] * Dc / K, to.damping[2] += I * Q[1] / K;
        to.damping[3] += Q[0] * Ds / K, to.damping[4] += Q[1] * Ds / K, to.damping[5] -= I * Q[0] / K;
        to.damping[6] -= I * (Q[1] + R[0]), to.damping[7] -= I * (R[1] - Q[0]);
    }

    /// The side of a panel that lies in the waterline: how far the water climbs it in each mode, and what its length
    /// weighs in surge and sway. All is 0 where a panel has none.
    struct SideTerms {
        std::array<double, 6> rise{};
        std::array<double, 2> weight{};
    };
    // The list has an entry for each panel, so that the loop over the hull can look up its side by
    // panel number. Only the first body is taken; its panels start at 0, so side.panel needs no
    // offset.
    std::vector<SideTerms> waterline_sides() const {
        std::vector<SideTerms> sides(model_.panels.size());
        for (std::int64_t s = 0; const core::WaterlineSide& side : model_.bodies[0].waterline) {
            const core::Panel& panel = model_.panels[side.panel];
            const Vec3d n = as<double>(panel.normal()), at = as<double>(panel.centre);
            // The horizontal length of the unit normal. For n = (0.8, 0, 0.6) it is 0.8, so the
            // water climbs 1 per unit of surge and 0.75 per unit of heave. The floor keeps the
            // divisor at 0.001 or more where a panel lies flat.
            const double upright = std::sqrt(std::max(1e-6, 1 - n[2] * n[2]));
            SideTerms& here = sides[side.panel];
            // The turning modes are r x n with the height of r taken as 0, so the terms with at[2]
            // are absent.
            here.rise = {n[0], n[1], n[2], at[1] * n[2], -at[0] * n[2], at[0] * n[1] - at[1] * n[0]};
            for (double& rise : here.rise) rise /= upright;
            // The potential is known at the centre of the panel, at[2] above the waterline or, if
            // negative, below it. With a vertical slope of K times itself it changes by the factor
            // 1 - K * at[2] on the way up: 1.2 for K = 2 and a centre at -0.1.
            for (int m = 0; m < 2; ++m)
                here.weight[m] = K * (1 - K * at[2]) * model_.drift.waterline_potential(s, m) * panel.side[side.side];
            // Columns of waterline_potential are counted by waterline side and not by panel, so s
            // moves on with each side.
            ++s;
        }
        return sides;
    }

    /// What a heading has at a place of the hull; what ends in 2 is how it changes with the heading.
    struct HullPlace {
        cplxd phi, phi2, phi2_K;  ///< potential, and how phi2 changes with K
        cplxd normal, normal2;    ///< displacement along the normal
        cplxd rise, rise2;        ///< of the water along the waterline
        std::array<cplxd, 3> v{}, v2{};
    };
    // Puts the potentials of all symmetry parts together at one image of a panel. Each part
    // contributes with its sign E for that image. Vectors stay in the axes of the original panel;
    // DRWDD2 applies the mirror to its products.
    HullPlace hull_place(std::int64_t panel, const SideTerms& side, int code, std::int64_t heading) const {
        const core::DriftSolutions& changes = solutions_.drift;
        HullPlace here;
        for (std::size_t k = 0; k < model_.plan.parts.size(); ++k) {
            const core::SymmetryPart& part = model_.plan.parts[k];
            const double E = core::image_sign(part.type, code);
            for (const int mode : part.modes) {
                const int c = model_.plan.solution[mode];
                // The sign of the image is folded into the motions, so each product below carries
                // it once.
                const cplxd x = E * cplxd(motions_.value(c, heading)), x2 = E * cplxd(motions_.turned(c, heading));
                const cplxd phi(solutions_.radiation.potential(panel, c));
                const double n = model_.normals(mode, panel), rise = side.rise[mode];
                // Radiation potentials are weighted with K times the motion, while those of
                // diffraction are added below without such a factor. The displacements along the
                // normal and at the waterline take the bare motion.
                here.phi += K * x * phi, here.phi2 += K * x2 * phi;
                // Only the potential varies with K here; the motion and the factor K are held
                // fixed.
                here.phi2_K += K * x2 * cplxd(changes.radiation.K(panel, c));
                here.normal += x * n, here.normal2 += x2 * n;
                here.rise += x * rise, here.rise2 += x2 * rise;
                for (std::size_t i = 0; i < 3; ++i) {
                    const cplxd v(solutions_.radiation.velocity(panel, 3 * c + std::int64_t(i)));
                    here.v[i] += K * x * v, here.v2[i] += K * x2 * v;
                }
            }
            if (!model_.diffraction()) continue;
            // Diffraction columns come in one block of headings for each symmetry part. With 5
            // heading columns, heading 2 of part 1 is in column 7.
            const std::int64_t c = heading + std::int64_t(k) * model_.heading_columns();
            here.phi += E * cplxd(solutions_.diffraction.potential(panel, c));
            here.phi2 += E * cplxd(changes.turned.potential(panel, c));
            here.phi2_K += E * cplxd(changes.turned_K(panel, c));
            for (std::size_t i = 0; i < 3; ++i) {
                const std::int64_t at = 3 * c + std::int64_t(i);
                here.v[i] += E * cplxd(solutions_.diffraction.velocity(panel, at));
                here.v2[i] += E * cplxd(changes.turned.velocity(panel, at));
            }
        }
        return here;
    }

    void DRWDD2() {
        // Does not depend on heading or image, so it is prepared once before the loops.
        const std::vector<SideTerms> sides = waterline_sides();
        const Matrix<real>& flow = model_.drift.hull_velocity;
        std::vector<HullPlace> places(headings_.size());
        for (std::int64_t j = 0; j < std::int64_t(model_.panels.size()); ++j) {
            const SideTerms& side = sides[j];
            const double area = model_.panels[j].area();
            for (const int code : model_.plan.images) {
                const core::Mirror mirror(code);
                // All headings are filled in before the pairs are visited, since a pair needs two
                // of them at the same place. The energy is added here, once for each heading, and
                // not in each_pair, where a heading can occur in several pairs.
                for (std::size_t h = 0; h < places.size(); ++h) {
                    const HullPlace& here = places[h] = hull_place(j, side, code, std::int64_t(h));
                    energy_(3, std::int64_t(h)) +=
                        K * area / S * std::real((here.phi2 + 2 * K * here.phi2_K) * std::conj(here.normal));
                }
                each_pair([&](int a, int c, Terms& to) {
                    const HullPlace &A = places[a], &C = places[c];
                    std::array<cplxd, 2> Q, R;
                    for (std::size_t m = 0; m < 2; ++m) {
                        const cplxd v = carried(flow, j, int(m), C.v), v2 = carried(flow, j, int(m), C.v2);
                        // On a mirrored image the surge or sway product changes its sign, while
                        // the solved fields are still in the axes of the original panel.
                        const double sign = 0.5 * (m == 0 ? mirror.x : mirror.y), w = side.weight[m];
                        // The integral over the hull less that along the waterline. A panel
                        // without a side there has rise and weight 0, so its second term vanishes.
                        Q[m] = sign * (area * A.normal * std::conj(v) - w * A.rise * std::conj(C.phi));
                        // The product rule applied to Q: first the one factor changes with its
                        // heading, then the other.
                        R[m] = sign * (area * (A.normal2 * std::conj(v) + A.normal * std::conj(v2)) -
                                       w * (A.rise2 * std::conj(C.phi) + A.rise * std::conj(C.phi2)));
                    }
                    add_quadratic(a, c, Q, R, to);
                    to.spin += 0.5 * I * K * area * A.normal * std::conj(C.phi2_K);
                });
            }
        }
        // Works on modes instead of panels, so it stands outside the loops; inside them it would
        // be added again for each panel.
        add_motions();
    }

    /// The forces that the moving mass and its springs bring.
    void add_motions() {
        const core::SymmetryPlan& plan = model_.plan;
        // One over the angular frequency. It brings the damping coefficients to the scale of mass
        // and stiffness.
        const double time = period_time_ / (2 * pi);
        const Fixed<double, 6, 6> G = carried_mass(equations_[0].mass);  // headings share the mass
        for (int i = 0; i < plan.solutions(); ++i)
            for (int j = 0; j < plan.solutions(); ++j) {
                // Motions are stored by solution, the matrices by mode. The plan translates
                // between the two, and modes without a solution are left out.
                const int di = plan.mode[i], dj = plan.mode[j];
                const auto x = [&](int row, int h) { return cplxd(motions_.value(row, h)); };
                const auto x2 = [&](int row, int h) { return cplxd(motions_.turned(row, h)); };
                const auto x3 = [&](int row, int h) { return cplxd(motions_.moving[core::DriftMode::yaw](row, h)); };
                each_pair([&](int p, int q, Terms& to) {
                    // Damping and stiffness belong to the equations of a heading and may differ
                    // between them. A pair takes the mean, 5 from 4 and 6, which is the same in
                    // both orders.
                    const auto mean = [&](const Matrix<double> core::EquationMatrices::*m) {
                        return 0.5 * ((equations_[p].*m)(di, dj) + (equations_[q].*m)(di, dj));
                    };
                    const cplxd Y = -I * mean(&core::EquationMatrices::damping) * time,
                                Z = mean(&core::EquationMatrices::stiffness) - K * Y;
                    // P3 takes the difference of two products, so for equal rows and equal
                    // headings its real part is 0.
                    const cplxd P1 = x(j, p) * std::conj(x2(i, q)), P2 = x2(j, p) * std::conj(x2(i, q)),
                                P3 = x2(j, p) * std::conj(x3(i, q)) - x3(j, p) * std::conj(x2(i, q));
                    to.damping[8] += 0.5 * (Y * I * K * P2 + Z * P3) - I * K * G(di, dj) * P1;
                    to.spin += 0.5 * I *
                               ((Z + 0.5 * K * Y) * P1 +
                                K * x(j, p) * (G(di, dj) * std::conj(x(i, q)) - I * Y * std::conj(x3(i, q))));
                });
                // Uses the equations of the heading itself and no mean, as energies do not belong
                // to pairs.
                for (int h = 0; h < int(headings_.size()); ++h)
                    energy_(3, h) += (K * K * equations_[h].mass(di, dj) + K * equations_[h].stiffness(di, dj)) / S *
                                     std::real(x(j, h) * std::conj(x2(i, h)));
            }
    }

    /// What a heading has at a place of the free surface: the potential and its second vertical derivative. What ends
    /// in 2 is how it changes with the heading.
    struct SurfacePlace {
        cplxd phi, phi2, bend, bend2;
    };
    SurfacePlace surface_place(std::int64_t panel, int code, std::int64_t heading) const {
        const core::DriftSolutions& changes = solutions_.drift;
        SurfacePlace here;
        for (std::size_t k = 0; k < model_.plan.parts.size(); ++k) {
            const core::SymmetryPart& part = model_.plan.parts[k];
            const double E = core::image_sign(part.type, code);
            // DRWDD3 runs without radiation too, unlike DRWDD2, so the motions have to be guarded
            // here.
            if (model_.radiation())
                for (const int mode : part.modes) {
                    const int c = model_.plan.solution[mode];
                    const cplxd x = E * K * cplxd(motions_.value(c, heading)),
                                x2 = E * K * cplxd(motions_.turned(c, heading));
                    const cplxd phi(changes.radiation_surface.potential(panel, c)),
                        bend(changes.radiation_surface.curvature(panel, c));
                    here.phi += x * phi, here.phi2 += x2 * phi, here.bend += x * bend, here.bend2 += x2 * bend;
                }
            if (!model_.diffraction()) continue;
            const core::SurfaceSolutions& waves = changes.diffraction_surface;
            const std::int64_t c = heading + std::int64_t(k) * model_.heading_columns();
            here.phi += E * cplxd(waves.potential(panel, c)), here.phi2 += E * cplxd(waves.turned(panel, c));
            here.bend += E * cplxd(waves.curvature(panel, c));
            here.bend2 += E * cplxd(waves.turned_curvature(panel, c));
        }
        return here;
    }

    void DRWDD3() {
        const core::DriftFlow& flow = model_.drift;
        std::vector<SurfacePlace> places(headings_.size());
        for (std::int64_t j = 0; j < std::int64_t(flow.surface.size()); ++j)
            for (const int code : model_.plan.images) {
                for (std::size_t h = 0; h < places.size(); ++h) places[h] = surface_place(j, code, std::int64_t(h));
                const core::Mirror mirror(code);
                // The factor 0.5 and the signs of the mirror image go into the weights once, so
                // the products of the pairs need neither.
                const double area = 0.5 * flow.surface[j].area(), x = area * mirror.x * flow.potential(j, 0),
                             y = area * mirror.y * flow.potential(j, 1);
                each_pair([&](int a, int c, Terms& to) {
                    const SurfacePlace &A = places[a], &C = places[c];
                    // B1 multiplies the potential of the first heading with the second vertical
                    // derivative of the other; B2 is its change by the product rule. add_quadratic
                    // then treats them as it does the products on the hull.
                    const cplxd B1 = A.phi * std::conj(C.bend),
                                B2 = A.phi2 * std::conj(C.bend) + A.phi * std::conj(C.bend2);
                    add_quadratic(a, c, {x * B1, y * B1}, {x * B2, y * B2}, to);
                });
            }
    }

    /// A moving hull meets the waves of two headings at two frequencies. So the angular momentum of the water changes
    /// with time, and the hull feels it.
    void add_spin() {
        for (std::size_t p = 0; p < pairs_.size(); ++p) {
            const auto [a, c] = pairs_[p];
            // Equal headings meet the hull at the same frequency, so their difference is 0 and no
            // moment arises.
            if (a == c) continue;
            // spin_ already holds the mean of both orders, so the result goes straight into the
            // yaw rows of surge and sway velocity without another share.
            const cplxd moment = -I * k0 / K * spin_[p];
            damping_(2, std::int64_t(p)) += (cosine(a) - cosine(c)) * moment;
            damping_(5, std::int64_t(p)) += (sine(a) - sine(c)) * moment;
        }
    }

    // Members are initialised in the order in which they stand here. waves_ reads model_, pairs_
    // reads headings_, S and S2 read waves_, and the sums take their sizes from pairs_, drift_ and
    // headings_; moving one above its source would read it before it is set.
    const core::PotentialRun& model_;
    const core::PeriodSolutions& solutions_;
    const std::span<const core::EquationMatrices> equations_;
    const DriftValues& motions_;
    const DriftWaves waves_;
    std::vector<core::Heading> headings_;
    const std::vector<HeadingPair> pairs_;
    const double K, k0, S, S2, period_time_;
    Matrix<cplxd> drift_, damping_;
    std::vector<cplxd> spin_;
    Matrix<double> energy_;
};

}  // namespace

DriftDamping drift_damping(const Run& run, const core::Wave& wave, const core::PeriodSolutions& solutions,
                           std::span<const core::EquationMatrices> equations, const DriftValues& motions) {
    return DriftSums(run, wave, solutions, equations, motions).all();
}

}  // namespace vizuv
