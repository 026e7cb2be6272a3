/*
 * Finds the loads in a cut through the body from the mass that is kept on one side and the
 * pressures on the panels there. SectionCut does the geometry once: it keeps the load of a unit
 * pressure on each panel, the load at rest, and the change of load as the body heaves, rolls and
 * pitches. For each wave, read_wave fills a BodyWave and SECPAN combines it with the cut;
 * still_loads and SECPOT use the same cut for rest and for other hull pressures. Surfaces, unit
 * loads and pressures must keep one order, with the hull first and the tanks after it.
 */
#include "korva/sections/section_cuts.h"

#include <array>

#include "base/modes.h"
#include "datamanager/results/results.h"
#include "korva/store/complex_vectors.h"
#include "korva/store/options.h"
#include "korva/store/run_data.h"
#include "numerics/dense.h"
#include "numerics/lapack.h"
#include "numerics/rigid_body.h"

namespace korva {

namespace {

using Vec6d = Fixed<double, 6, 1>;

/// Load of a force at `arm` from the section point.
Vec6d load(const Vec3d& force, const Vec3d& arm) {
    const Vec3d moment = cross(arm, force);
    return {{force[0], force[1], force[2], moment[0], moment[1], moment[2]}};
}

/// What the mass that is kept needs to follow the body, taken from the weight and turned along with the axes.
Vec6c inertia_load(const Section& section, const Vec6c& motion, const Vec6c& acceleration) {
    using namespace modes;
    // The force that the acceleration needs is formed about the origin and then moved to the
    // section point, to which all loads here refer.
    const Vec6c needed = numerics::COFF33(numerics::CMUL33(section.mass, acceleration), {}, section.point());
    const real weight = section.mass(0, 0);
    const Vec3 arm = section.gravity - section.point();
    Vec6c total = -needed;
    // Along the axes of the turned body the weight W (0, 0, -1) is W (pitch, -roll, -1).
    total[surge] += weight * motion[pitch];
    // Roll tilts the weight the other way from pitch, hence the minus sign. With a weight of 2, a
    // pitch of 0.1 adds 0.2 to surge and a roll of 0.1 takes 0.2 from sway.
    total[sway] -= weight * motion[roll];
    // The three moments are the arm crossed with the turned weight. Its constant parts, -W arm[1]
    // in roll and W arm[0] in pitch, are left out because they do not vary with the motion.
    total[roll] += weight * arm[2] * motion[roll];
    total[pitch] += weight * arm[2] * motion[pitch];
    total[yaw] -= weight * (arm[0] * motion[roll] + arm[1] * motion[pitch]);
    return total;
}

/// Brings loads of pressures to the form of the store.
real pressure_scale() {
    const real length = REACOM(Real::length);
    return length * length * length / REACOM(Real::displacement);
}

}  // namespace

Status read_section(int place, Section& section) {
    std::array<real, section::words> record;
    if (Status s = PGHYD(Get::record, Record::sections, {place}, record); !s.done()) return s;
    section.number = datamanager::whole(record[section::number]);
    const real length = REACOM(Real::length);
    for (int i = 0; i < 3; ++i) {
        // The six words of the normals are three for the cutting plane and three for the second
        // plane. Normals are taken as they are, while the points are divided by the length.
        section.planes[0].normal[i] = record[section::normal + i];
        section.planes[1].normal[i] = record[section::normal + 3 + i];  // through the origin
        section.planes[0].point[i] = record[section::point + i] / length;
        section.gravity[i] = record[section::gravity + i] / length;
    }
    std::copy_n(record.begin() + section::mass, 36, section.mass.a.begin());
    return {};
}

Status read_motion(int wave, int heading, BodyWave& at) {
    // Without motions the caller's values are left untouched and this counts as success, so a
    // fresh BodyWave should be passed in.
    if (!LOGCOM(Option::motions_wanted)) return {};
    if (Status s = PGHYD(Get::record, Record::motions, {wave, heading, 1}, reals(at.motion)); !s.done()) return s;
    const real frequency = ARRCOM(RealRow::frequencies)[wave - 1] / REACOM(Real::frequency_unit);
    // Two time derivatives of a harmonic motion multiply it by minus the frequency squared: a
    // scaled frequency of 2 gives -4 times the motion.
    at.acceleration = cplx(-frequency * frequency) * at.motion;
    // This record is optional, and its absence is no failure.
    if (stored_length(Record::unplaced_force, {wave, heading}) == 0) return {};
    return PGHYD(Get::record, Record::unplaced_force, {wave, heading}, reals(at.unplaced));
}

Status read_wave(int wave, int heading, const std::vector<WettedSurface>& surfaces, BodyWave& at) {
    if (Status s = read_motion(wave, heading, at); !s.done()) return s;
    if (!has_panel_results(wave)) return {};
    // The hull keeps place 0 even when its density is 0 and nothing is read, so that the tanks
    // appended below stand at their own surface numbers.
    at.pressures.resize(1);
    if (surfaces[0].density > 0)
        if (Status s = read_hull_pressures(surfaces[0], Record::panel_pressures, wave, heading, at.pressures[0]);
            !s.done())
            return s;
    for (std::size_t tank = 1; tank < surfaces.size(); ++tank)
        at.pressures.push_back(tank_pressures(surfaces[tank], wave, heading));
    return {};
}

// Gives side times the inverse of all, the fraction of a load on springs spread over the whole
// area that falls to one side. For plain numbers, 3 of 4 gives 0.75.
Mat6 share_of_springs(const MassMoments& side, const MassMoments& all) {
    Mat6d stiffness = all.matrix(), share = side.matrix();
    std::array<int, 6> pivots;
    if (numerics::lu_factor(numerics::view(stiffness), pivots) != 0) return {};  // nothing is wet
    numerics::lu_solve(numerics::view(stiffness), pivots, numerics::view(share));
    // The solver yields inverse(all) * side. Both matrices are symmetric, so the transpose is the
    // product in the wanted order.
    return as<real>(transpose(share));
}

SectionCut::SectionCut(const Section& of, const std::vector<WettedSurface>& surfaces) : section(of) {
    const Vec3d point = as<double>(section.point());
    Vec6d still;
    Fixed<double, 6, 3> moved;
    MassMoments kept_hull, hull;
    for (const WettedSurface& surface : surfaces) {
        std::vector<Vec6>& units = unit_loads.emplace_back();
        units.reserve(surface.images.size() * surface.panels.size());
        for (std::size_t side = 0; side < surface.images.size(); ++side) {
            const core::Mirror& image = surface.images[side];
            // A point that rises comes under less pressure. In a full tank only its place against the reference point
            // counts.
            const Vec3d from = surface.full() ? as<double>(surface.reference[side]) : Vec3d{};
            for (const core::Panel& panel : surface.panels) {
                // Every panel of every image gets an entry, also those skipped below, because
                // pressure_load pairs entries with pressures by index alone.
                units.emplace_back();
                if (!surface.carries_load(panel)) continue;
                const Vec3 centre = image(panel.centre);
                // The centre decides the share for the whole panel, including its Gauss points.
                const real weight = section.share(centre);
                if (surface.tank < 0) {
                    // Collected before panels with no share are skipped, since the second sum must
                    // cover the entire hull.
                    kept_hull.add(weight * panel.area(), as<double>(centre));
                    hull.add(panel.area(), as<double>(centre));
                }
                if (weight == 0) continue;
                const Vec3d normal = as<double>(image(panel.normal()));
                units.back() = as<real>(load(double(weight * panel.area()) * normal, as<double>(centre) - point));
                // Pressure at rest and its change with motion vary over the panel, so they are
                // summed at the Gauss points and not at the centre.
                for (std::size_t k = 0; k < 4; ++k) {
                    const Vec3d p = as<double>(image(panel.gauss_point[k]));
                    const double share = double(weight) * panel.gauss_weight[k] * surface.density;
                    const Vec6d unit = load(share * normal, p - point);
                    // The head is the depth below the level of the surface: level 0 and height
                    // -0.1 give 0.1.
                    still += (surface.level - p[2]) * unit;
                    // Rise of the point for a unit of heave, roll and pitch. At y = 0.2 from the
                    // origin, a roll of 0.1 lifts it by 0.02. Heave counts for nothing in a full
                    // tank, where the reference point rises as well.
                    const double rise[] = {surface.full() ? 0.0 : 1.0, p[1] - from[1], from[0] - p[0]};
                    for (int mode = 0; mode < 3; ++mode)
                        for (int i = 0; i < 6; ++i) moved(i, mode) -= rise[mode] * unit[i];
                }
            }
        }
    }
    still_load = as<real>(still);
    moved_load = as<real>(moved);
    unplaced_share = share_of_springs(kept_hull, hull);
}

Vec6c SectionCut::pressure_load(std::size_t surface, const SurfacePressures& pressures) const {
    const std::vector<Vec6>& units = unit_loads[surface];
    Fixed<double, 6, 1> re, im;
    // Panels beyond the shorter of the two lists add nothing, so empty pressures give a zero load.
    // The sums run in double because large parts of them cancel.
    for (std::size_t p = 0; p < units.size() && p < pressures.size(); ++p)
        for (int i = 0; i < 6; ++i) {
            re[i] += double(units[p][i]) * pressures[p].real();
            im[i] += double(units[p][i]) * pressures[p].imag();
        }
    Vec6c sum;
    for (int i = 0; i < 6; ++i) sum[i] = {real(re[i]), real(im[i])};
    return sum;
}

SectionLoads SECPAN(const SectionCut& cut, const BodyWave& wave) {
    SectionLoads loads{.inertia = inertia_load(cut.section, wave.motion, wave.acceleration), .pressure = {}};
    // Only the share of the kept side is taken from the unplaced force, before it is moved to the
    // section point.
    loads.inertia += numerics::COFF33(times(cut.unplaced_share, wave.unplaced), {}, cut.section.point());
    for (std::size_t surface = 0; surface < wave.pressures.size(); ++surface)
        loads.pressure += cut.pressure_load(surface, wave.pressures[surface]);
    // Heave, roll and pitch must be consecutive modes, in the order of the columns of moved_load.
    // This part is added before the scaling because it is in the same form as the pressure loads.
    if (LOGCOM(Option::motions_wanted) && LOGCOM(Option::hydrostatic_pressure_change))
        for (int mode = 0; mode < 3; ++mode)
            for (int i = 0; i < 6; ++i) loads.pressure[i] += cut.moved_load(i, mode) * wave.motion[modes::heave + mode];
    loads.pressure *= cplx(pressure_scale());
    return loads;
}

SectionLoads still_loads(const SectionCut& cut) {
    const real length = REACOM(Real::length), scale = pressure_scale();
    SectionLoads loads;
    // Weight as the inertia of an acceleration g upwards: L times g / L.
    loads.inertia = inertia_load(cut.section, {}, {{0, 0, length, 0, 0, 0}});
    // The heads in still_load are over L, so one more factor of the length is needed than for the
    // wave pressures.
    for (int i = 0; i < 6; ++i) loads.pressure[i] = scale * (length * cut.still_load[i]);
    return loads;
}

// Takes the pressures on the hull alone, surface 0, without inertia, tanks or the change of
// pressure with motion.
Vec6c SECPOT(const SectionCut& cut, const SurfacePressures& hull) {
    return cplx(pressure_scale()) * cut.pressure_load(0, hull);
}

}  // namespace korva
