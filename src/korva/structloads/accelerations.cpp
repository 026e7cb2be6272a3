/*
 * Turns the motions of body 1 into gravity and acceleration records for the structural model.
 * read_body_motions fills a table by heading and wave; NODACC or RIGACC then goes through the
 * occurrences of a superelement type, takes the accelerations in input axes, turns them to the
 * axes of the occurrence and adds a record for each wave case. With time steps a record holds real
 * values at one phase, without them the real and imaginary parts for a unit amplitude.
 */
#include "korva/structloads/accelerations.h"

#include "interfacefile/model.h"
#include "korva/store/complex_vectors.h"
#include "korva/store/options.h"

namespace korva {

// Headings run outside and waves inside, because BodyMotions::at finds a motion at heading * waves
// + wave. Records count both from 1, the table from 0. When a read fails the table is left with
// the motions read so far, so it is of use only after a good status.
Status read_body_motions(Record type, const InputAxes& axes, BodyMotions& motions) {
    const real length = REACOM(Real::length);
    motions.waves = int(ARRCOM(RealRow::frequencies).size());
    motions.values.clear();
    for (int heading = 1; heading <= INTCOM(Integer::headings); ++heading)
        for (int wave = 1; wave <= motions.waves; ++wave) {
            Vec6c motion;
            if (Status s = PGHYD(Get::record, type, {wave, heading, 1}, reals(motion)); !s.done()) return s;
            // Rotations are brought to radians before the matrix of the axes is applied to them.
            for (int i = 3; i < 6; ++i) motion[i] /= length;
            motions.values.push_back(as<cplx>(axes.motions) * motion);
        }
    return {};
}

// A complex amplitude times this factor has the value at the time step as its real part. With a
// wave amplitude of 2 and a phase of pi / 2 the factor is 2i, and 3 + 4i gives -8. A wave beyond
// the list of amplitudes counts as 1, but `step` must lie within the phases.
cplx time_step_factor(int wave, int step) {
    const std::span<const real> amplitudes = ARRCOM(RealRow::amplitudes), phases = ARRCOM(RealRow::phase_angles);
    const real amplitude = wave < int(amplitudes.size()) ? amplitudes[wave] : 1;
    return std::polar(amplitude, phases[step]);
}

Vec3 at_time_step(const Vec3c& amplitude, int wave, int step) {
    return real_part(time_step_factor(wave, step) * amplitude);
}

namespace {

/// Gravity has a share in the accelerations unless inertia relief brings it in with its corrections.
Vec3 gravity_share(const InputAxes& axes) { return LOGCOM(Option::gravity_in_accelerations) ? axes.gravity : Vec3{}; }

// GEOTRA gives the turn of the current occurrence, so the caller has to select that with GEOCUR
// first.
void write_gravity(LoadFile& file, const LoadCases& cases, int occurrence, const InputAxes& axes) {
    if (cases.gravity <= 0) return;
    const Vec3 g = interfacefile::GEOTRA() * axes.gravity;
    file.add("BGRAV", {real(cases.number(cases.gravity, occurrence)), 0, 0, 1}, {g.a});
}

}  // namespace

void NODACC(LoadFile& file, const LoadCases& cases, int type, const InputAxes& axes, const BodyMotions& motions) {
    const std::span<const real> omega = ARRCOM(RealRow::frequencies);
    const Vec3 gravity = gravity_share(axes);
    const int nodes = interfacefile::GEOSEL(type).nodes;
    for (int occurrence = 0; occurrence < cases.occurrences; ++occurrence) {
        interfacefile::GEOCUR(type, occurrence + 1);
        const Mat3 turn = interfacefile::GEOTRA();
        write_gravity(file, cases, occurrence, axes);
        // Gravity has a load case of its own and is written even when there are none for
        // accelerations.
        if (cases.acceleration <= 0) continue;
        for (int node = 1; node <= nodes; ++node) {
            const Vec3 at = interfacefile::GEONOD(node).at;
            cases.each_wave([&](const WaveCase& w) {
                const Vec3c a = ROTPTS(turn, PNTACC(motions.at(w), at, omega[w.wave], gravity));
                const real number = real(cases.number(cases.acceleration, occurrence, w));
                if (cases.steps > 0)
                    file.add("BNACCLO", {number, 0, 0, 0, real(node), 3}, {at_time_step(a, w.wave, w.step).a});
                else
                    file.add("BNACCLO", {number, 0, 1, 0, real(node), 3}, {real_part(a).a, imaginary_part(a).a});
            });
        }
    }
}

void RIGACC(LoadFile& file, const LoadCases& cases, int type, const InputAxes& axes, const BodyMotions& motions) {
    const std::span<const real> omega = ARRCOM(RealRow::frequencies);
    const Vec3 gravity = gravity_share(axes);
    for (int occurrence = 0; occurrence < cases.occurrences; ++occurrence) {
        interfacefile::GEOCUR(type, occurrence + 1);
        const Mat6 turn = numerics::TRAN6A(interfacefile::GEOTRA(), {});  // a mirrored one turns the other way round
        write_gravity(file, cases, occurrence, axes);
        if (cases.acceleration <= 0) continue;
        cases.each_wave([&](const WaveCase& w) {
            const Vec6c& motion = motions.at(w);
            const real factor = -omega[w.wave] * omega[w.wave];
            // Gravity goes into the acceleration of the zero point alone; the angular part is just
            // -omega^2 times the rotation. At omega = 0.5 a rotation of 0.1 gives -0.025.
            const Vec3c zero = PNTACC(motion, {}, omega[w.wave], gravity);
            const Vec6c a = as<cplx>(turn) * Vec6c{{zero[0], zero[1], zero[2], factor * motion[3], factor * motion[4],
                                                    factor * motion[5]}};
            // Without time steps the factor is 1, so `re` and `im` below are parts of the same
            // amplitude. With them `im` isn't written.
            const cplx phase = cases.steps > 0 ? time_step_factor(w.wave, w.step) : cplx(1);
            std::array<real, 6> re, im;
            for (int i = 0; i < 6; ++i) {
                re[i] = (phase * a[i]).real();
                im[i] = a[i].imag();
            }
            const real number = real(cases.number(cases.acceleration, occurrence, w));
            if (cases.steps > 0)
                file.add("BRIGAC", {number, 0, 0, 0, 0, 0, 0, 0}, {re});
            else
                file.add("BRIGAC", {number, 0, 1, 0, 0, 0, 0, 0}, {re, im});
        });
    }
}

void write_accelerations(LoadFile& file, const LoadCases& cases, int type, const InputAxes& axes,
                         const BodyMotions& motions) {
    (LOGCOM(Option::rigid_accelerations) ? RIGACC : NODACC)(file, cases, type, axes, motions);
}

}  // namespace korva
