/*
 * Sums the loads of the member parts into one exciting force for each wave and heading, and into
 * matrices of added mass and damping, and stores them. FORMOR is the way in: it first runs MSFORC
 * if the diffracted wave is wanted, then goes to FORDET for time steps or to MORMFG for
 * amplitudes. MORMFG prepares each part once, adds it to the matrices and then sums the forces.
 * Beside the full sums run dual ones, for what the panels carry as well.
 */
#include "korva/morison/global_loads.h"

#include <complex>
#include <vector>

#include "frame/messages.h"
#include "korva/morison/global_loads_print.h"
#include "korva/morison/part_loads.h"
#include "korva/morison/time_steps.h"
#include "korva/store/linearisation.h"
#include "korva/store/report.h"
#include "korva/subprograms/potential_runs.h"

namespace korva {

namespace {

constexpr std::string_view caller = "MORMFG: Error from ";

/// A part with what it needs at every wave.
struct LoadedPart {
    MemberPart part;
    PartInertia inertia;
    Mat6 drag;
    Vec6 lift;  ///< see waterplane_lift()
};

struct Matrices {
    // What is in dual_added_mass is in added_mass too, so the two must not be added up.
    Mat6 added_mass, dual_added_mass, damping;
};

/// Drag amplitude of the run. When the drag is linearised about the motions, it is added in each pass of that
/// iteration.
real drag_amplitude(const MorisonBody& body) { return drag_follows_motions() ? 0 : body.amplitude; }

Status prepare(const MorisonBody& body, const LoadScale& scale, LoadedPart& p, Matrices& sums) {
    if (Status s = part_inertia(scale, p.part, p.inertia); !s.done()) return s;
    sums.added_mass += p.inertia.added_mass;
    if (p.part.is_dual()) sums.dual_added_mass += p.inertia.added_mass;
    // This is 0 when the drag follows the motions, as the amplitude then counts as 0 here.
    const real c = harmonic_drag * drag_amplitude(body);
    if (Status s = MORVDM(scale, p.part, c, p.drag); !s.done()) return s;
    sums.damping += p.drag;
    p.lift = waterplane_lift(p.part, scale);
    return {};
}

/// Sums over all parts, in double precision.
struct ForceSum {
    std::array<cplxd, 6> sum{};

    void add(const Vec6c& f) {
        for (int i = 0; i < 6; ++i) sum[i] += cplxd(f[i]);
    }
    Vec6c total() const {
        Vec6c f;
        for (int i = 0; i < 6; ++i) f[i] = cplx(sum[i]);
        return f;
    }
};

/// Stores the exciting force on all members, and what of it the panels carry as well.
Status MACTEF(const MemberWave& wave, const Vec6c& all, const Vec6c& dual) {
    // Waves and headings count from 0 in a MemberWave and from 1 in the records.
    const Keys keys{wave.wave + 1, wave.heading + 1};
    if (Status s = PGHYD(Put::rewrite, Record::morison_forces, keys, reals(all)); !s.done()) return s;
    return PGHYD(Put::rewrite, Record::dual_forces, keys, reals(dual));
}

/// A wave with the forces of the parts so far.
struct LoadingWave {
    MemberWave wave;
    ForceSum all, dual;  ///< dual: what the panels carry as well
};

Status add_part(const LoadedPart& p, const LoadScale& scale, LoadingWave& w) {
    const MemberWave& wave = w.wave;
    // Where the panel model replaces a pressure area, the combination takes it out again in a dual model only.
    if (p.part.left_out && wave.solved && !LOGCOM(Option::dual_model)) return {};
    PartWave water;
    if (Status s = MORKIN(wave, p.part, p.part.centre, water); !s.done()) return error_from(caller, "MORKIN", s);
    // A pressure area gets its load from the pressure alone and returns before inertia and drag.
    // One that is left out comes this far only without a solved wave or in a dual model, and then
    // counts in both sums.
    if (p.part.type == MemberType::pressure_area) {
        const Vec6c f = EXFPRS(p.part, water.pressure, scale);
        w.all.add(f);
        if (p.part.left_out) w.dual.add(f);
        return {};
    }
    Vec3c force;
    if (Status s = inertia_force(wave, p.part, p.inertia, water.acceleration, force); !s.done()) return s;
    // The lift is for one metre of elevation and has its moments already, so it is added outside
    // at_arm, which makes moments for the force only.
    const Vec6c lift = numerics::SURELV(wave.plane, p.part.waterplane) * as<cplx>(p.lift);
    // Inertia and lift count here but drag doesn't, since the potential flow round panels has
    // none.
    if (wave.solved && p.part.is_dual()) w.dual.add(at_arm(force, p.part.centre, scale.length) + lift);
    w.all.add(at_arm(force + water_force(p.drag, water.velocity), p.part.centre, scale.length) + lift);
    return {};
}

/// Sums part by part: the waves stay in the cache, the parts would not.
Status exciting_forces(const Environment& environment, const LoadScale& scale, const std::vector<LoadedPart>& parts) {
    // Has one entry for each heading and wave, so 3 headings and 20 waves make 60. No force is
    // stored until the last part has been added to all of them.
    std::vector<LoadingWave> waves;
    for (int heading = 0; heading < int(environment.headings.size()); ++heading)
        for (int wave = 0; wave < int(environment.wave_numbers.size()); ++wave)
            waves.push_back({.wave = MemberWave(environment, wave, heading), .all = {}, .dual = {}});
    for (const LoadedPart& p : parts)
        for (LoadingWave& w : waves)
            if (Status s = add_part(p, scale, w); !s.done()) return s;
    for (const LoadingWave& w : waves)
        if (Status s = MACTEF(w.wave, w.all.total(), w.dual.total()); !s.done()) return error_from(caller, "MACTEF", s);
    return {};
}

Status store_matrices(const Matrices& m) {
    const std::pair<Record, const Mat6*> records[] = {{Record::morison_added_mass, &m.added_mass},
                                                      {Record::dual_added_mass, &m.dual_added_mass},
                                                      {Record::morison_damping, &m.damping}};
    for (const auto& [type, matrix] : records)
        if (Status s = PGHYD(Put::create, type, {1}, matrix->values()); !s.done())
            return error_from("MORMFG: Error storing ", "GLOBAL MATRICES", s);
    return {};
}

}  // namespace

Status MORMFG() {
    if (LOGCOM(Option::time_steps)) return {};
    const Trace trace("MORMFG");
    Environment environment;
    MorisonBody body;
    std::vector<MemberPart> found;
    if (Status s = read_members(caller, environment, body, found); !s.done()) return s;

    const LoadScale scale = load_scale(environment, body);
    Matrices matrices;
    std::vector<LoadedPart> parts;
    for (MemberPart& part : found) {
        // Moves the part out of `found`, whose elements must not be read after this. Below, only
        // whether it is empty still matters.
        LoadedPart p{.part = std::move(part), .inertia = {}, .drag = {}, .lift = {}};
        // Has to come before the test for waves: a part outside the waves still adds to the
        // matrices, it only gets no exciting force.
        if (Status s = prepare(body, scale, p, matrices); !s.done()) return s;
        if (p.part.in_waves()) parts.push_back(std::move(p));
    }
    // Runs without any part in waves too, and then stores forces of 0 for each wave and heading.
    if (Status s = exciting_forces(environment, scale, parts); !s.done()) return s;
    if (!found.empty())
        if (Status s = MORPRI(GlobalLoads::exciting_forces, environment); !s.done())
            return error_from(caller, "MORPRI", s);
    // The matrices are summed in any case but stored and printed only if the motions are to be
    // solved.
    if (!LOGCOM(Option::solve_motions)) return {};
    if (Status s = store_matrices(matrices); !s.done()) return s;
    const Status printed = MORPRI(GlobalLoads::matrices, environment);
    return printed.done() ? printed : error_from(caller, "MORPRI", printed);
}

Status FORMOR() {
    const Trace trace("FORMOR");
    // Comes before the choice below, so it serves time steps and amplitudes alike, and a failure
    // here ends both.
    if (LOGCOM(Option::diffracted_wave_on_members))
        if (Status s = MSFORC(ForceRun::morison); !s.done()) return frame::called_from("FORMOR", s);
    if (LOGCOM(Option::time_steps)) {
        const Status status = FORDET();
        return status.done() ? status : frame::called_from("FORMOR", status);
    }
    if (LOGCOM(Option::dump)) print_members_heading();
    return MORMFG();
}

}  // namespace korva
