// A tube's force at phase phi is Re(A f exp(i phi)) for what is linear in the wave, f, and the drag of the velocity at
// that instant. Behind the phases of the run stand two more, 0 and -pi/2: there Re(...) is the real and the imaginary
// part of the amplitude, for the check print.
//
// Forces are worked out over the density, then divided by g VOL, moments by g VOL L.
#include "korva/morison/time_steps.h"

#include <cmath>
#include <vector>

#include "frame/messages.h"
#include "korva/morison/current.h"
#include "korva/morison/part_loads.h"
#include "korva/morison/time_steps_print.h"
#include "korva/store/complex_vectors.h"

namespace korva {

namespace {

/// What is the same for all waves.
struct Analysis {
    Environment environment;
    MorisonBody body;
    std::vector<MemberPart> parts;
    std::vector<real> phases;  ///< of the run, then 0 and -pi/2
    CurrentProfile current;

    int steps() const { return int(phases.size()) - 2; }
};

/// One wave and heading.
struct Wave {
    MemberWave members;
    real amplitude;
    real angle;                    ///< of the heading, radians
    std::vector<cplx> elevations;  ///< of the diffracted wave at the field points
};

/// T' diag(c) T: a coefficient along each axis of a part, as a matrix in global axes.
Mat3 along_axes(const Vec3& c, const Mat3& axes) {
    Mat3 scaled = axes;
    for (int j = 0; j < 3; ++j)
        for (int i = 0; i < 3; ++i) scaled(i, j) *= c[i];
    return transpose(axes) * scaled;
}

/// Linearised drag of the water's velocity, for a relative velocity with this amplitude.
Vec3c LDRFOR(const MemberPart& p, real amplitude, const Vec3c& velocity) {
    return 0.5f * p.drag_area * harmonic_drag * amplitude * times(along_axes(p.drag, p.axes), velocity);
}

/// Drag of the relative velocity `u`, of which only the part across the tube counts for its size.
Vec3 DRGFOR(const MemberPart& p, const Vec3& u) {
    const Vec3 local = p.axes * u;
    return 0.5f * p.drag_area * std::hypot(local[0], local[2]) * (along_axes(p.drag, p.axes) * u);
}

bool has_field_point(const Wave& wave, const MemberPart& p) {
    return !wave.members.velocities.empty() && !p.is_dual() && p.field_point > 0;
}

/// The water around a tube, for a unit amplitude.
Status water_at(const Analysis& a, const Wave& wave, const MemberPart& p, WaterAtPart& water) {
    Vec3 point = p.centre;
    point[2] = std::min(point[2], 0.0f);
    if (has_field_point(wave, p)) {
        PartWave found;
        if (Status s = MORKIN(wave.members, p, point, found); !s.done()) return {-2};
        water.velocity = cplx(1 / wave.members.velocity_scale) * found.velocity;
    } else {
        water.velocity = numerics::WAVKIN(wave.members.plane, point).velocity;
    }
    if (LOGCOM(Option::loads_to_wave_surface))
        water.elevation =
            has_field_point(wave, p) ? wave.elevations[p.field_point - 1] : numerics::SURELV(wave.members.plane, point);
    if (LOGCOM(Option::current)) water.current = GCURNT(a.current, wave.angle, p.centre[2]);
    return {};
}

/// Inertia force of the water's acceleration, over the density.
Status FINERT(const Wave& wave, const MemberPart& p, const Vec3c& acceleration, Vec3c& force) {
    Vec3 coefficients = p.added_mass + p.froude_krylov;
    cplx phase = 1;
    if (const std::optional<int> table = p.coefficient_table()) {
        TubeInertia tube;
        if (!CFRDEP(*table, real(wave.members.plane.k), p.diameter, tube).done()) return {-3};
        coefficients = {{tube.coefficient, 0, tube.coefficient}};
        phase = std::conj(tube.phase);
    }
    force = p.volume * phase * times(along_axes(coefficients, p.axes), acceleration);
    return {};
}

template <int N>
Fixed<real, N, 1> at_phase(const Fixed<cplx, N, 1>& amplitude, real phase) {
    return real_part(std::polar(1.0f, phase) * amplitude);
}

/// A force over the density with its moment, non-dimensional.
Vec6 FMOMNT(const Analysis& a, const MemberPart& p, const Vec3& force) {
    const real scale = 1 / (a.environment.gravity * a.body.volume);
    return at_arm(scale * force, p.centre, a.body.length);
}

/// Pressure of the undisturbed wave on the waterplane of a tube, non-dimensional.
Vec6c waterplane_load(const Analysis& a, const Wave& wave, const MemberPart& p) {
    const Vec6 lift = waterplane_lift(p, load_scale(a.environment, a.body));
    return wave.amplitude / a.body.length * numerics::SURELV(wave.members.plane, p.waterplane) * as<cplx>(lift);
}

/// Load on a tube at each phase, non-dimensional.
Status tube_loads(const Analysis& a, const Wave& wave, const MemberPart& p, std::vector<Vec6>& loads) {
    // Where a leaning leg falls dry, it loses the buoyancy that it has at rest.
    const Vec6c lift = waterplane_load(a, wave, p);
    for (std::size_t k = 0; k < loads.size(); ++k) loads[k] = at_phase(lift, a.phases[k]);
    if (!LOGCOM(Option::loads_to_wave_surface) && p.centre[2] > 0) return {};
    WaterAtPart water;
    if (Status s = water_at(a, wave, p, water); !s.done()) return s;
    const cplx i_omega(0, real(wave.members.omega)), amplitude = wave.amplitude;
    const Vec3c velocity = amplitude * water.velocity;
    const real scale = 1 / (a.environment.gravity * a.body.volume);
    print_water(water, wave.amplitude, wave.members.omega);

    Vec3c linear;  // in the wave: inertia, then with linear drag
    if (Status s = FINERT(wave, p, i_omega * velocity, linear); !s.done()) return s;
    print_force("ACC:", cplx(scale) * linear);

    if (LOGCOM(Option::linear_drag_in_steps)) {
        const Vec3c drag = LDRFOR(p, a.body.amplitude, velocity);
        linear += drag;
        print_force("VEL:", cplx(scale) * drag);
        print_exciting_force(cplx(scale) * linear + Vec3c{{lift[0], lift[1], lift[2]}});
        const Vec3 mean = LOGCOM(Option::current) ? DRGFOR(p, water.current) : Vec3{};
        for (std::size_t k = 0; k < loads.size(); ++k) loads[k] += FMOMNT(a, p, at_phase(linear, a.phases[k]) + mean);
        return {};
    }
    for (std::size_t k = 0; k < loads.size(); ++k) {
        const real elevation = (amplitude * water.elevation * std::polar(1.0f, a.phases[k])).real();
        if (elevation < p.centre[2]) continue;  // out of the water
        const Vec3 drag = DRGFOR(p, water.current + at_phase(velocity, a.phases[k]));
        loads[k] += FMOMNT(a, p, at_phase(linear, a.phases[k]) + drag);
        if (int(k) >= a.steps()) print_drag_at(int(k) - a.steps(), scale * drag);
    }
    return {};
}

/// A transfer from or to the run data store has failed.
Status failed_transfer(StepPlace& place, Status status) {
    place.status = frame::called_from("FORDET", status);
    return {-2};
}

Status read_elevations(Wave& wave) {
    if (!LOGCOM(Option::loads_to_wave_surface) || wave.members.velocities.empty()) return {};
    wave.elevations.resize(wave.members.velocities.size());
    return PGHYD(Get::record, Record::member_pressures, {wave.members.wave + 1, wave.members.heading + 1},
                 reals(std::span(wave.elevations)));
}

Status wave_loads(const Analysis& a, Wave& wave, StepPlace& place) {
    place = {.wave = wave.members.wave + 1, .heading = wave.members.heading + 1, .status = {}};
    if (Status s = wave.members.read; !s.done()) return failed_transfer(place, s);
    if (Status s = read_elevations(wave); !s.done()) return failed_transfer(place, s);
    print_wave(wave.members, wave.angle);

    const int steps = a.steps();
    std::vector<Vec6> total(a.phases.size());
    const bool keep_parts = LOGCOM(Option::member_loads_wanted);
    std::vector<real> by_part(keep_parts ? std::size_t(6) * steps * a.body.parts : 0);
    for (const MemberPart& p : a.parts) {
        place.member = p.number;
        place.part = p.part;
        std::vector<Vec6> loads(a.phases.size());
        if (p.type == MemberType::tube) {
            print_part(place, p.centre);
            if (Status s = tube_loads(a, wave, p, loads); !s.done()) {
                place.status = s;
                return s;
            }
        }
        print_part_steps(a.phases, loads);
        for (std::size_t k = 0; k < loads.size(); ++k) total[k] += loads[k];
        if (!keep_parts) continue;
        real* own = &by_part[std::size_t(6) * steps * (p.running_number - 1)];
        for (int k = 0; k < steps; ++k) own = std::copy(loads[k].a.begin(), loads[k].a.end(), own);
    }
    print_total_steps(a.phases, total);

    std::vector<real> sums;
    for (int k = 0; k < steps; ++k) sums.insert(sums.end(), total[k].a.begin(), total[k].a.end());
    const Keys keys{place.wave, place.heading};
    if (Status s = PGHYD(Put::create, Record::morison_forces, keys, sums); !s.done()) return failed_transfer(place, s);
    if (keep_parts)
        if (Status s = PGHYD(Put::create, Record::member_loads, keys, by_part); !s.done())
            return failed_transfer(place, s);
    return {};
}

Status prepare(Analysis& a, StepPlace& place) {
    place.status = MDGLOE(a.environment);
    if (place.status.done()) place.status = MDBODY(a.body);
    if (place.status.done()) place.status = all_parts("FORDET: Error from ", a.parts);
    if (place.status.done() && LOGCOM(Option::current)) place.status = read_current(a.current);
    if (!place.status.done()) return {-2};
    const std::span<const real> phases = ARRCOM(RealRow::phase_angles);
    a.phases.assign(phases.begin(), phases.end());
    a.phases.insert(a.phases.end(), {0, -1.5707963f});
    return {};
}

Status all_waves(StepPlace& place) {
    Analysis a;
    if (Status s = prepare(a, place); !s.done()) return s;
    const Environment& e = a.environment;
    const std::span<const real> amplitudes = ARRCOM(RealRow::amplitudes);
    for (int wave = 0; wave < int(e.wave_numbers.size()); ++wave)
        for (int heading = 0; heading < int(e.headings.size()); ++heading) {
            Wave w{.members = MemberWave(e, wave, heading),
                   .amplitude = amplitudes[wave],
                   .angle = e.headings[heading],
                   .elevations = {}};
            if (Status s = wave_loads(a, w, place); !s.done()) return s;
        }
    return {};
}

}  // namespace

Status FORDET() {
    StepPlace place;
    print_steps_heading();
    const Status status = all_waves(place);
    if (!status.done()) report_failed_steps(status, place);
    print_steps_end();
    return status;
}

}  // namespace korva
