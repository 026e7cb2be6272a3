// The load of a part in waves is the sum of what the water does to the part when it is held fast, and of what the
// motion of the body adds. Over all parts the first makes up the exciting force of the members, and a body that floats
// freely is in balance: then the sum of both is 0.
#include "korva/memberloads/member_results.h"

#include <vector>

#include "korva/memberloads/member_report.h"
#include "korva/memberloads/motion_loads.h"
#include "korva/memberloads/sections.h"
#include "korva/sections/dual_members.h"
#include "korva/store/linearisation.h"
#include "korva/store/report.h"

namespace korva {

namespace {

constexpr std::string_view caller = "ERROR FROM SUBROUTINE ";

/// A part with its matrices in store form.
struct LoadedPart {
    MemberPart part;
    PartInertia inertia;
    Mat6 mass;       ///< its own
    Mat6 drag;       ///< for a velocity c = 1
    Mat6 stiffness;  ///< of a line
};

struct Analysis {
    Environment environment;
    MorisonBody body;
    LoadScale scale;
    std::vector<LoadedPart> parts;
    DualMembers dual;
    bool motions = false;
};

Status prepare_part(const Analysis& a, LoadedPart& p) {
    const MemberPart& part = p.part;
    if (Status s = part_inertia(a.scale, part, p.inertia); !s.done()) return error_from(caller, "MORAMM", s);
    // The same routine as for added mass, fed with the part's own mass as a volume of water:
    // length 10, mass 205 and density 1025 give 2. The factors 1, 1, 1 are there because mass
    // resists alike in all three directions.
    if (Status s = MORAMM(a.scale, part, part.length * part.mass / a.scale.density, {{1, 1, 1}}, p.mass); !s.done())
        return error_from(caller, "MORAMM", s);
    // Made once for a factor of 1; part_load multiplies it by the factor of each wave, so the
    // matrix need not be built again.
    if (Status s = MORVDM(a.scale, part, 1, p.drag); !s.done()) return error_from(caller, "MORVDM", s);
    if (!a.motions || !part.is_line() || part.matrices_on_file) return {};
    if (Status s = line_stiffness(a.scale, part, p.stiffness); !s.done())
        return error_from(caller, part.type == MemberType::mooring ? "FORANC" : "FORTLP", s);
    if (part.type == MemberType::tension_leg && LOGCOM(Option::dump)) report_leg_stiffness(part);
    return {};
}

Status prepare(Analysis& a) {
    std::vector<MemberPart> parts;
    if (Status s = read_members(caller, a.environment, a.body, parts); !s.done()) return s;
    // Scale and motions must be set before the loop below, as prepare_part reads both from the
    // analysis.
    a.scale = load_scale(a.environment, a.body);
    a.motions = LOGCOM(Option::motions_wanted);
    if (Status s = a.dual.prepare(parts); !s.done()) return error_from(caller, "MORDUA", s);
    for (const MemberPart& part : parts) {
        LoadedPart& p = a.parts.emplace_back();
        p.part = part;
        if (Status s = prepare_part(a, p); !s.done()) return s;
    }
    return {};
}

// In waves ------------------------------------------------------------------------------------------------------------

/// Drag factor c: about the motions, or for the amplitude of the run.
real drag_factor(const Analysis& a, const MemberWave& wave, const MemberPart& part) {
    // Linearised about the motions, the factor differs by part, wave and heading; otherwise one
    // value serves them all.
    return drag_follows_motions() ? linearised_drag.factor(part.running_number, wave.wave, wave.heading)
                                  : harmonic_drag * a.body.amplitude;
}

/// What the water does to a part that is held fast, but for drag.
Status wave_load(const Analysis& a, const MemberWave& wave, const MovingBody& body, const LoadedPart& p,
                 const PartWave& water, Vec6c& load) {
    // For a dual part in a solved wave the panels supply the load, and it replaces both the
    // inertia force and the lift at the waterplane.
    if (wave.solved && p.part.is_dual()) {
        load = MORDUA(a.dual, a.scale, body.motion, p.part);
    } else {
        Vec3c force;
        if (Status s = inertia_force(wave, p.part, p.inertia, water.acceleration, force); !s.done())
            return error_from(caller, "EXFAMA", s);
        load = at_arm(force, p.part.centre, a.scale.length) +
               numerics::SURELV(wave.plane, p.part.waterplane) * as<cplx>(waterplane_lift(p.part, a.scale));
    }
    if (!(wave.solved && p.part.left_out)) load += EXFPRS(p.part, water.pressure, a.scale);
    return {};
}

/// What the motion of the body adds, but for drag.
Status motion_load(const MemberWave& wave, const MovingBody& body, const LoadedPart& p, Vec6c& load) {
    const bool by_panels = wave.solved && p.part.is_dual();  // they bring all but drag and weight
    // Added mass is left out when the panels bring it, or it would count twice; the part's own
    // mass stays in either case.
    const Mat6 mass = by_panels ? p.mass : p.mass + p.inertia.added_mass;
    load = FORMAS(body, p.part, mass) + FORBUO(body, p.part, !by_panels) + FORANC(body, p.part, p.stiffness);
    if (!by_panels && !(wave.solved && p.part.left_out)) load += FORHYD(body, p.part);
    Vec6c leg;
    if (Status s = FORTLP(body, p.part, p.stiffness, wave.wave, leg); !s.done()) return error_from(caller, "FORTLP", s);
    load += leg;
    return {};
}

Status part_load(const Analysis& a, const MemberWave& wave, const MovingBody& body, const LoadedPart& p, Vec6c& load) {
    PartWave water;
    if (p.part.in_waves())
        if (Status s = MORKIN(wave, p.part, p.part.centre, water); !s.done()) return error_from(caller, "MORKIN", s);
    if (Status s = wave_load(a, wave, body, p, water, load); !s.done()) return s;
    // One matrix serves both halves of the drag: the water's velocity on the part held fast, and
    // through FORVEL the velocity of the body. That keeps the load consistent with drag that is
    // linear in the relative velocity.
    const Mat6 drag = drag_factor(a, wave, p.part) * p.drag;
    load += EXFAMA(drag, water.velocity, p.part.centre, a.scale.length);
    if (!a.motions) return {};
    Vec6c by_motion;
    if (Status s = motion_load(wave, body, p, by_motion); !s.done()) return s;
    load += by_motion + FORVEL(body, p.part, drag);
    return {};
}

Status one_wave(Analysis& a, int wave_number, int heading) {
    const MemberWave wave(a.environment, wave_number, heading);
    // The frequency is made dimensionless with length and gravity: omega 0.5, length 98.1 and
    // gravity 9.81 give 0.5 * sqrt(10) = 1.58.
    MovingBody body{.scale = a.scale, .motion = {}, .omega = wave.omega * std::sqrt(a.scale.length / a.scale.gravity)};
    const Keys keys{wave_number + 1, heading + 1};
    if (a.motions)
        if (Status s = PGHYD(Get::record, Record::motions, {wave_number + 1, heading + 1, 1}, reals(body.motion));
            !s.done())
            return error_from("ERROR FROM FETCHING ", "RAO - VALUES", s);
    // The pressures of this wave must be in a.dual before the loop over the parts, where wave_load
    // takes the loads of dual parts from it.
    if (wave.solved && a.dual.any())
        if (Status s = a.dual.read_pressures(wave_number, heading); !s.done()) return error_from(caller, "MORDUA", s);

    std::vector<cplx> loads(std::size_t(6) * a.body.parts);
    for (const LoadedPart& p : a.parts) {
        Vec6c load;
        if (Status s = part_load(a, wave, body, p, load); !s.done()) return s;
        report_part(p.part, load);
        // The place comes from the running number, not from the order of the parts: number 3 fills
        // elements 12 to 17. Running numbers must therefore lie between 1 and a.body.parts, or the
        // copy would write outside the vector.
        std::ranges::copy(load.a, loads.begin() + 6 * (p.part.running_number - 1));
    }
    return PGHYD(Put::create, Record::member_loads, keys, reals(std::span(loads)));
}

// At rest -------------------------------------------------------------------------------------------------------------

Status store_loads_at_rest(const Analysis& a) {
    const LoadScale& scale = a.scale;
    // Turns forces into store form by dividing them by density * gravity * volume / length. With
    // density 1000, gravity 10, volume 50 and length 100 the unit is 0.0002, so a force of 5000 is
    // stored as 1.
    const real unit = scale.length / (scale.density * scale.gravity * scale.volume);
    for (const LoadedPart& p : a.parts) {
        const MemberPart& part = p.part;
        const auto store_form = [&](const Vec3& force) { return at_arm(unit * force, part.acts_at(), scale.length); };
        Vec3 pull;
        if (a.motions && part.is_line())
            if (Status s = pull_at_rest(part, pull); !s.done()) return s;
        const Vec6 down = store_form(weight(part, scale));
        // The load from the panels is used as it comes, while buoyancy is a plain force that still
        // needs its unit and its moments.
        const Vec6 water =
            a.dual.panels_have_water(part) ? still_water_load(a.dual, scale, part) : store_form(buoyancy(part, scale));
        // The pull of a line is stored together with the buoyancy, so a reader of that record gets
        // both in one load.
        const Vec6 up = water + store_form(pull);
        const int number = part.running_number;
        for (const auto& [kind, load] : {std::pair{load_at_rest::weight, &down}, {load_at_rest::buoyancy, &up}})
            if (Status s = PGHYD(Put::create, Record::static_member_loads, {number, kind}, load->values()); !s.done())
                return s;
    }
    return {};
}

Status sum_frequency_loads(Analysis& a) {
    std::vector<MemberPart> parts;
    // MORDU3 takes the bare parts, so they are copied out of the loaded ones in the same order.
    for (const LoadedPart& p : a.parts) parts.push_back(p.part);
    const Status status = MORDU3(a.dual, a.environment, a.scale, parts);
    return status.done() ? status : error_from(caller, "MORDU3", status);
}

/// The factors of the linearised drag have served.
void release_drag_factors() {
    if (!drag_follows_motions()) return;
    linearised_drag.CDLINF = linearised_drag.CDLINH = linearised_drag.CDLINS = {};
    print_file().write("MORWET: Deallocate module REGLIN_ARRAYS");
}

}  // namespace

Status MORWET() {
    const Trace trace("MORWET");
    // Nothing is reported or stored in this case, and the caller sees a step that is done.
    if (LOGCOM(Option::time_steps)) return {};
    report_what_is_computed();
    Analysis a;
    if (Status s = prepare(a); !s.done()) return s;
    if (Status s = store_loads_at_rest(a); !s.done()) return {-1};
    for (int heading = 0; heading < int(a.environment.headings.size()); ++heading)
        for (int wave = 0; wave < int(a.environment.frequencies.size()); ++wave)
            if (Status s = one_wave(a, wave, heading); !s.done()) return {-1};
    if (LOGCOM(Option::second_order_member_loads) && a.dual.any())
        if (Status s = sum_frequency_loads(a); !s.done()) return s;
    // Only after the last wave: drag_factor reads these arrays for each part, wave and heading.
    release_drag_factors();
    // Comes last, when the loads at rest and those of all waves and headings are in the store.
    const Status sections = MORSEC();
    return sections.done() ? sections : error_from("MORWET: Error from ", "MORSEC", sections);
}

}  // namespace korva
