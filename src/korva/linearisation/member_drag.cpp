/*
 * Replaces the quadratic drag on member parts by a linear one and sums it into damping matrices
 * and wave loads. `prepare` comes first: it builds a DragPart with the fixed matrices of each part
 * in the waves and stores the water velocities along its local axes. `DRGLIN` then takes the
 * latest motions of the body, finds the velocity c of each part from the relative velocities, and
 * scales the fixed matrices with it. It leaves the prepared data unchanged, so it can be repeated
 * with new motions; its work space lives in a `Pass`. Inside, waves stand in the sequence of
 * `order_`; results go out by the environment's own index.
 */
#include "korva/linearisation/member_drag.h"

#include <cmath>

#include "frame/messages.h"
#include "korva/store/report.h"
#include "numerics/rigid_body.h"

namespace korva {

namespace {

constexpr real gaussian_drag = 1.595769f;  // sqrt(8/pi)
constexpr int ksi = 0, eta = 1, zeta = 2;

/// T [I, -S(p)].
Motion36 motion_at(const Vec3& p, const Mat3& axes) {
    // A point p of a rigid body moves by t + r x p, which equals t - S(p) r; hence the minus sign.
    // The product with `axes` then turns the result to the local axes.
    const Mat3 turning = -(axes * numerics::SKEWMX(p));
    Motion36 m;
    for (int j = 0; j < 3; ++j)
        for (int i = 0; i < 3; ++i) {
            m(i, j) = axes(i, j);
            m(i, j + 3) = turning(i, j);
        }
    return m;
}

/// Local velocities that count, as axis and end.
struct Velocity {
    int axis, end;
};
// The entries set the rows of DragPart and of the stored velocities. Those of end 0 must come
// first, with as many for end 1, because mean_over_ends splits the rows into equal runs. The
// arrays are static, so the returned span stays valid.
std::span<const Velocity> velocities_of(MemberType type) {
    static constexpr Velocity volume[] = {{ksi, 0}, {eta, 0}, {zeta, 0}};
    static constexpr Velocity tube[] = {{ksi, 0}, {zeta, 0}, {ksi, 1}, {zeta, 1}};
    static constexpr Velocity area[] = {{eta, 0}};
    if (type == MemberType::volume) return volume;
    if (type == MemberType::tube) return tube;
    return area;
}

}  // namespace

// Only a tube has two ends, half its length to either side of the centre. Other parts use their
// centre as end 1, and their second end stays zero.
PartMotion MSLSTR(const MemberPart& part) {
    PartMotion m{.end_1 = part.centre, .end_2 = {}, .axes = part.axes, .at_end_1 = {}, .at_end_2 = {}};
    if (part.type == MemberType::tube) {
        const Vec3 half = 0.5f * part.length * part.axis();
        m.end_1 = part.centre - half;
        m.end_2 = part.centre + half;
        m.at_end_2 = motion_at(m.end_2, part.axes);
    }
    if (part.in_waves()) m.at_end_1 = motion_at(m.end_1, part.axes);
    return m;
}

Status MSLRET(int member, int part, PartMotion& found) {
    MemberPart p;
    // On failure `found` is left untouched.
    if (Status s = MDSLEM(member, part, p); !s.done()) return error_from("MSLRET: ", "Error retreiving data", s);
    found = MSLSTR(p);
    return {};
}

// With W from the six motions of the body to the part's own (translations of its centre, then rotations), the damping
// for c = 1 is W' diag(b) W.
DragPart drag_part(const MemberPart& part, const LoadScale& scale) {
    const PartMotion m = MSLSTR(part);
    const bool tube = part.type == MemberType::tube;
    // motion_at is linear in the point, so the mean of the matrices at both ends is the matrix at
    // the centre of the tube.
    const Motion36 centre = tube ? 0.5f * (m.at_end_1 + m.at_end_2) : m.at_end_1;
    Mat6 W;
    for (int j = 0; j < 6; ++j)
        for (int i = 0; i < 3; ++i) {
            W(i, j) = centre(i, j);
            if (j >= 3) W(i + 3, j) = part.axes(i, j - 3);
        }

    const real half = 0.5f * part.drag_area, l = part.length;
    Vec6 b{{half * part.drag[ksi], half * part.drag[eta], half * part.drag[zeta]}};
    if (tube) {
        // Drag on a strip at distance s from the centre grows with s, and so does its arm: 1/2 CD
        // D s^2 integrated from -l/2 to l/2 gives CD D l^3 / 24. With CD = D = 1 and l = 10 that
        // is 41.67. Rotation about ksi moves the tube along zeta, and the reverse, so the
        // coefficients cross over.
        b[3] = part.drag[zeta] * part.diameter * l * l * l / 24;
        b[5] = part.drag[ksi] * part.diameter * l * l * l / 24;
    }

    DragPart p{.running_number = part.running_number, .tube = tube, .motion = {}, .load = {}, .damping = {}};
    Mat6 bW = W;
    for (int j = 0; j < 6; ++j)
        for (int i = 0; i < 6; ++i) bW(i, j) *= b[i];
    const real L = scale.length, V = scale.volume, g = scale.gravity;
    p.damping = (1 / (V * std::sqrt(g / L))) * (transpose(W) * bW);
    // Coupling terms are divided by L and rotation terms by L squared, which suits motions whose
    // rotations are multiplied by L.
    numerics::SCLBLK(p.damping, 1, 1 / L, 1 / (L * L));

    Fixed<real, 6, 4> local;  // local force and moment for each velocity
    for (const Velocity& v : velocities_of(part.type)) {
        const int row = p.velocities++;
        const Motion36& motion = v.end == 0 ? m.at_end_1 : m.at_end_2;
        for (int j = 0; j < 6; ++j) p.motion(row, j) = motion(v.axis, j);
        // Each end of a tube carries half the force, so equal velocities at both ends add up to
        // the whole of b.
        local(v.axis, row) = tube ? b[v.axis] / 2 : b[v.axis];
        if (!tube) continue;
        const real towards = v.end == 0 ? -1 : 1;
        // The rotation rate about ksi is the difference of the zeta velocities over l. Velocities
        // of -1 and 1 with l = 10 give no net force and a moment of 0.2 b[3]. About zeta the sign
        // turns, as a positive rotation moves the far end towards -ksi.
        if (v.axis == zeta) local(3, row) = towards * b[3] / l;
        if (v.axis == ksi) local(5, row) = -towards * b[5] / l;
    }
    p.load = transpose(W) * local;
    // The first three rows are forces, the others moments, which are divided by one more length.
    for (int j = 0; j < 4; ++j)
        for (int i = 0; i < 6; ++i) p.load(i, j) *= i < 3 ? L / (V * g) : 1 / (V * g);
    return p;
}

Status MemberDrag::prepare(const Environment& e, const LoadScale& scale, std::vector<int> order) {
    order_ = std::move(order);
    waves_ = int(e.frequencies.size());
    headings_ = int(e.headings.size());
    length_ = scale.length;
    frequencies_.clear();
    for (int wave : order_) frequencies_.push_back(e.frequencies[wave]);

    std::vector<MemberPart> members;
    if (Status s = all_parts("MSLAD2: Error from ", members); !s.done()) return s;
    // Counted before parts outside the waves are dropped, because the tables of c are indexed by
    // running number over the full set.
    all_parts_ = int(members.size());
    std::erase_if(members, [](const MemberPart& p) { return !p.in_waves(); });
    std::size_t rows = 0;
    for (const MemberPart& p : members) {
        // Start of the part's block, taken before its own rows are added. With 2 headings and 10
        // waves, a tube in first place fills 4 x 20 values and the next part starts at 80.
        first_.push_back(rows * headings_ * waves_);
        rows += parts_.emplace_back(drag_part(p, scale)).velocities;
    }
    const std::int64_t size = std::int64_t(rows) * headings_ * waves_;
    if (!re_.try_resize(size) || !im_.try_resize(size)) {
        frame::MSGPUT("  ");
        frame::MSGPUT("** Memory size is too small for allocating");
        frame::MSGPUT("** the arrays for stochastic linearisation.");
        return error_from("MSLADM: Error in ", "array allocation", {-1});
    }
    return find_velocities(e, members);
}

Status MemberDrag::find_velocities(const Environment& e, const std::vector<MemberPart>& members) {
    std::vector<PartMotion> ends;
    for (const MemberPart& p : members) ends.push_back(MSLSTR(p));
    for (int heading = 0; heading < headings_; ++heading)
        for (int k = 0; k < waves_; ++k) {
            // The wave depends on frequency and heading alone, so it is set up once and shared by
            // the members in the inner loop.
            const MemberWave wave(e, order_[k], heading);
            for (std::size_t i = 0; i < members.size(); ++i) {
                Vec3c local[2];
                // Runs once for a part with only a centre and twice for a tube.
                for (int end = 0; end <= int(parts_[i].tube); ++end) {
                    PartWave water;
                    const Vec3& p = end == 0 ? ends[i].end_1 : ends[i].end_2;
                    if (Status s = MORKIN(wave, members[i], p, water); !s.done())
                        return error_from("MSLAD2: Error from ", "MORKIN", s);
                    for (int axis = 0; axis < 3; ++axis)
                        for (int j = 0; j < 3; ++j)
                            local[end][axis] += members[i].axes(axis, j) * water.velocity[j] / wave.velocity_scale;
                }
                // Waves run fastest, then headings, then local velocities, as Pass::water expects.
                // With 2 headings and 10 waves, heading 1 and k = 3 start at 13 in the block, and
                // the next row is 20 further on.
                std::size_t at = first_[i] + std::size_t(heading) * waves_ + k;
                for (const Velocity& v : velocities_of(members[i].type)) {
                    re_.data()[at] = local[v.end][v.axis].real();
                    im_.data()[at] = local[v.end][v.axis].imag();
                    at += std::size_t(headings_) * waves_;
                }
            }
        }
    return {};
}

// One pass ------------------------------------------------------------------------------------------------------------

/// Work space of a pass. Complex values stand as real and imaginary parts in rows of one value a wave, which the
/// compiler turns into vector instructions.
struct MemberDrag::Pass {
    const MemberDrag& all;
    std::size_t n = std::size_t(all.waves_);
    std::vector<real> body_re, body_im;    ///< velocity of the body, by wave, mode, heading
    std::vector<real> re, im;              ///< relative velocities of a part
    std::vector<real> c;                   ///< of a part, by wave, then heading
    std::vector<double> load_re, load_im;  ///< by wave, mode, heading

    Pass(const MemberDrag& drag, std::span<const Vec6c> motions) : all(drag) {
        const std::size_t size = 6 * n * all.headings_;
        for (std::vector<real>* v : {&body_re, &body_im}) v->resize(size);
        for (std::vector<double>* v : {&load_re, &load_im}) v->resize(size);
        re.resize(4 * n);
        im.resize(4 * n);
        c.resize(n * all.headings_);
        for (int h = 0; h < all.headings_; ++h)
            for (int d = 0; d < 6; ++d)
                for (std::size_t k = 0; k < n; ++k) {
                    // `motions` is indexed by the environment's wave, the work space by position
                    // k. Rotations arrive multiplied by L and are divided by it here, since the
                    // matrices in `DragPart::motion` expect plain angles.
                    const cplx motion = motions[all.order_[k] + h * n][d] / (d < 3 ? 1 : all.length_);
                    // Velocity is i times frequency times motion, so a + ib becomes -wb + iwa.
                    body_re[(h * 6 + d) * n + k] = -all.frequencies_[k] * motion.imag();
                    body_im[(h * 6 + d) * n + k] = all.frequencies_[k] * motion.real();
                }
    }

    std::size_t water(std::size_t part, int row, int heading) const {
        return all.first_[part] + (std::size_t(row) * all.headings_ + heading) * n;
    }

    // Water minus body, for one part and heading. The result stays in `re` and `im` only until the
    // next call or until add_load, which uses the same rows.
    void relative_velocities(std::size_t part, int heading) {
        const DragPart& p = all.parts_[part];
        for (int row = 0; row < p.velocities; ++row) {
            real *r = &re[row * n], *i = &im[row * n];
            std::copy_n(all.re_.data() + water(part, row, heading), n, r);
            std::copy_n(all.im_.data() + water(part, row, heading), n, i);
            for (int d = 0; d < 6; ++d) {
                const real m = p.motion(row, d);
                const real *b_re = &body_re[(heading * 6 + d) * n], *b_im = &body_im[(heading * 6 + d) * n];
                for (std::size_t k = 0; k < n; ++k) {
                    r[k] -= m * b_re[k];
                    i[k] -= m * b_im[k];
                }
            }
        }
    }

    /// Mean over the ends of a part of the root of what `square` gives for the velocities there.
    template <class Square>
    real mean_over_ends(const DragPart& p, Square square) const {
        // The rows of an end lie together, two for each end of a tube. The roots are averaged, not
        // the squares: 9 and 16 give 3.5.
        const int ends = p.tube ? 2 : 1, each = p.velocities / ends;
        real sum = 0;
        for (int end = 0; end < ends; ++end) sum += std::sqrt(real(square(end * each, each)));
        return sum / ends;
    }

    void find_c_in_regular_waves(const DragPart& p, int heading, const DragSea& sea) {
        for (std::size_t k = 0; k < n; ++k) {
            // The stored velocities are for unit amplitude, so half the height scales them. For a
            // height of 4 and a relative velocity of 1 at each end, c is 8/(3 pi) x 2 = 1.698.
            const real amplitude = sea.heights[all.order_[k] + heading * n] / 2;
            c[heading * n + k] = harmonic_drag * amplitude * mean_over_ends(p, [&](int first, int count) {
                                     real sum = 0;
                                     for (int row = first; row < first + count; ++row)
                                         sum += re[row * n + k] * re[row * n + k] + im[row * n + k] * im[row * n + k];
                                     return sum;
                                 });
        }
    }

    /// Variance of the velocities `first` to `first + count - 1`.
    double variance(const SpectralWeights& weights, int first, int count) const {
        double sum = 0;
        // The mean square of a velocity vector is the sum of those of its components, so the local
        // axes can be added without cross terms.
        for (int row = first; row < first + count; ++row) sum += weights.variance({&re[row * n], n}, {&im[row * n], n});
        return sum;
    }

    // Takes the velocity of the water alone, since the share of the body's own velocity is already
    // in the damping matrices. It overwrites `re` and `im`, so c must have been found before.
    void add_load(std::size_t part, int heading) {
        const DragPart& p = all.parts_[part];
        const real* factor = &c[heading * n];
        for (int row = 0; row < p.velocities; ++row) {
            const real *u_re = all.re_.data() + water(part, row, heading),
                       *u_im = all.im_.data() + water(part, row, heading);
            for (std::size_t k = 0; k < n; ++k) {
                re[row * n + k] = factor[k] * u_re[k];
                im[row * n + k] = factor[k] * u_im[k];
            }
        }
        for (int d = 0; d < 6; ++d) {
            double *sum_re = &load_re[(heading * 6 + d) * n], *sum_im = &load_im[(heading * 6 + d) * n];
            for (int row = 0; row < p.velocities; ++row) {
                const real m = p.load(d, row);
                const real *r = &re[row * n], *i = &im[row * n];
                for (std::size_t k = 0; k < n; ++k) {
                    sum_re[k] += m * r[k];
                    sum_im[k] += m * i[k];
                }
            }
        }
    }
};

void MemberDrag::DRGLIN(const DragSea& sea, std::span<const Vec6c> motions, LinearisedDrag& drag,
                        std::vector<Vec6c>& loads) const {
    const Trace trace("DRGLIN");
    Pass pass(*this, motions);
    const std::size_t n = pass.n, parts = std::size_t(all_parts_);
    // Filling with zeros matters as the matrices are summed over parts below; a size of 0 empties
    // the tables of the other kinds of sea.
    const auto clear = [](auto& table, std::size_t size) { table.assign(size, {}); };
    clear(drag.BDRAGF, sea.regular ? n * headings_ : 0);
    clear(drag.CDLINF, sea.regular ? parts * n * headings_ : 0);
    clear(drag.BDRAGH, !sea.regular && !sea.short_crested ? headings_ : 0);
    clear(drag.CDLINH, !sea.regular && !sea.short_crested ? parts * headings_ : 0);
    clear(drag.BDRAGS, !sea.regular && sea.short_crested ? 1 : 0);
    clear(drag.CDLINS, !sea.regular && sea.short_crested ? parts : 0);

    for (std::size_t i = 0; i < parts_.size(); ++i) {
        const DragPart& p = parts_[i];
        // Running numbers count from 1. Places of parts outside the waves are never written and
        // keep c = 0.
        const std::size_t place = std::size_t(p.running_number) - 1;
        std::array<double, 2> variance{};  // of a short-crested sea, at each end
        for (int h = 0; h < headings_; ++h) {
            pass.relative_velocities(i, h);
            if (sea.regular) {
                pass.find_c_in_regular_waves(p, h, sea);
                for (std::size_t k = 0; k < n; ++k) {
                    // Back from position k to the environment's index of the wave, by which the
                    // tables are read.
                    const std::size_t at = drag.at(order_[k], h);
                    drag.CDLINF[place + parts * at] = pass.c[h * n + k];
                    drag.BDRAGF[at] += pass.c[h * n + k] * p.damping;
                }
            } else if (sea.short_crested) {
                (void)pass.mean_over_ends(p, [&](int first, int count) {
                    // Adds the variance of this heading to that of its end. `first` is 0 or 2 for
                    // a tube, so the comparison gives index 0 or 1. The mean is ignored here, as
                    // the root may be taken only after the last heading.
                    return variance[first > 0] += pass.variance(sea.spectra[h], first, count);
                });
            } else {
                const real c = gaussian_drag * pass.mean_over_ends(p, [&](int first, int count) {
                    return pass.variance(sea.spectra[h], first, count);
                });
                drag.CDLINH[place + parts * h] = c;
                drag.BDRAGH[h] += c * p.damping;
                // One c serves the whole spectrum of a heading, but add_load reads a value for
                // each wave.
                std::fill_n(&pass.c[h * n], n, c);
            }
        }
        if (!sea.regular && sea.short_crested) {
            const real c = gaussian_drag * pass.mean_over_ends(p, [&](int first, int) { return variance[first > 0]; });
            drag.CDLINS[place] = c;
            drag.BDRAGS[0] += c * p.damping;
            std::ranges::fill(pass.c, c);
        }
        // A loop of its own, because in a short-crested sea c is known only after the headings
        // have been summed.
        for (int h = 0; h < headings_; ++h) pass.add_load(i, h);
    }

    // Loads are summed in double precision and rounded once, on their way to the environment's
    // order of waves.
    loads.assign(n * headings_, {});
    for (int h = 0; h < headings_; ++h)
        for (int d = 0; d < 6; ++d)
            for (std::size_t k = 0; k < n; ++k)
                loads[drag.at(order_[k], h)][d] = {real(pass.load_re[(h * 6 + d) * n + k]),
                                                   real(pass.load_im[(h * 6 + d) * n + k])};
}

}  // namespace korva
