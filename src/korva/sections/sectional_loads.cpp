/*
 * Cuts the panel model at the sections of the input's list and stores the loads on the kept side
 * of each. SLX9K4 picks the list, refuses one that is too long and hands it to cut_panel_model,
 * which drives a single SectionRun. Its prepare has to run first, since it fills the surfaces and
 * cuts that the store methods read. The loads at rest follow, then wave by wave the loads for each
 * heading and, where asked for, the matrices. The first status that isn't done ends the run and
 * goes back to the caller.
 */
#include "korva/sections/sectional_loads.h"

#include "frame/messages.h"
#include "korva/sections/section_cuts.h"
#include "korva/store/limits.h"
#include "korva/store/options.h"
#include "korva/store/report.h"

namespace korva {

namespace {

/// A dual model is cut as a Morison model, and its members carry the loads of the hull.
bool dual() { return LOGCOM(Option::morison_sections) && LOGCOM(Option::dual_model); }

/// The sections and what they cut, for all waves.
class SectionRun {
public:
    Status prepare(std::span<const int> numbers) {
        if (Status s = read_surfaces(surfaces_); !s.done()) return s;
        // Has to stand before the loop, because the cuts are made from the surfaces as they are
        // then.
        if (!hull_loads_sections()) surfaces_[0].density = 0;  // the panels stay for the parts of the wave pressure
        for (int number : numbers) {
            Section section;
            // The list holds places in the store, while the records written later go by place in
            // the list: with the list 7, 3 the loads of section 3 are stored under place 2.
            if (Status s = read_section(number, section); !s.done()) return s;
            cuts_.emplace_back(section, surfaces_);
        }
        return {};
    }

    Status store_still_loads() const {
        for (int place = 1; place <= int(cuts_.size()); ++place) {
            const SectionLoads loads = still_loads(cuts_[place - 1]);
            // SectionLoads is complex for the sake of the waves. At rest the real parts are the
            // loads, and `inertia` holds the weight.
            Vec6 pressure, weight;
            for (int i = 0; i < 6; ++i) {
                pressure[i] = loads.pressure[i].real();
                weight[i] = loads.inertia[i].real();
            }
            if (Status s = PGHYD(Put::create, Record::static_panel_sections, {place, section_load::buoyancy},
                                 pressure.values());
                !s.done())
                return s;
            if (Status s =
                    PGHYD(Put::create, Record::static_panel_sections, {place, section_load::gravity}, weight.values());
                !s.done())
                return s;
        }
        return {};
    }

    Status store_wave(int wave, int heading) const {
        const bool solved = has_panel_results(wave);
        BodyWave at;
        if (Status s = read_wave(wave, heading, surfaces_, at); !s.done()) return s;
        for (int place = 1; place <= int(cuts_.size()); ++place) {
            const SectionLoads loads = SECPAN(cuts_[place - 1], at);
            // A wave without panel results still gets a pressure record, filled with zeros, so
            // each wave and heading has both parts. The inertia part is stored as SECPAN gives it.
            const Vec6c pressure = solved ? loads.pressure : Vec6c{};
            const auto put = [&](int part, const Vec6c& load) {
                return PGHYD(Put::create, Record::panel_section_loads, {wave, heading, place, part}, reals(load));
            };
            if (Status s = put(section_load::pressure, pressure); !s.done()) return s;
            if (Status s = put(section_load::inertia, loads.inertia); !s.done()) return s;
        }
        // Exciting forces come from the diffraction pressures, so they need the panel results as
        // well as the option. Otherwise the heading ends here as done.
        return solved && LOGCOM(Option::section_matrices) ? store_exciting_forces(wave, heading) : Status{};
    }

    /// Added mass and damping: the loads for a unit motion in each mode, one column each.
    Status store_matrices(int wave) const {
        const real omega = ARRCOM(RealRow::frequencies)[wave - 1];
        // The real part of a load goes into the added mass as it is, the imaginary part into the
        // damping times this factor. With omega 0.5 and a frequency unit of 2 the factor is -0.25,
        // and an imaginary part of -4 gives a damping of 1.
        const real to_damping = -omega / REACOM(Real::frequency_unit);
        struct Matrices {
            Mat6 added_mass, damping;
        };
        // Kept for all cuts at once: the pressures of a mode are read once and serve every cut,
        // and a matrix can be stored only when all six modes have filled their columns.
        std::vector<Matrices> matrices(cuts_.size());
        for (int mode = 0; mode < 6; ++mode) {
            SurfacePressures pressures;
            if (Status s = read_hull_pressures(surfaces_[0], Record::radiation_pressures, wave, mode + 1, pressures);
                !s.done())
                return s;
            for (std::size_t place = 0; place < cuts_.size(); ++place) {
                const Vec6c load = SECPOT(cuts_[place], pressures);
                for (int i = 0; i < 6; ++i) {
                    matrices[place].added_mass(i, mode) = load[i].real();
                    matrices[place].damping(i, mode) = to_damping * load[i].imag();
                }
            }
        }
        for (int place = 1; place <= int(cuts_.size()); ++place) {
            const auto& [added_mass, damping] = matrices[place - 1];
            const Keys keys{wave, 1, 1, place};
            if (Status s = PGHYD(Put::create, Record::section_added_mass, keys, added_mass.values()); !s.done())
                return s;
            if (Status s = PGHYD(Put::create, Record::section_damping, keys, damping.values()); !s.done()) return s;
        }
        return {};
    }

private:
    std::vector<WettedSurface> surfaces_;
    std::vector<SectionCut> cuts_;

    // Reads the diffraction pressures once for the heading and integrates them over each cut with
    // SECPOT. Relies on the hull being the first surface, as read_surfaces leaves it.
    Status store_exciting_forces(int wave, int heading) const {
        SurfacePressures pressures;
        if (Status s = read_hull_pressures(surfaces_[0], Record::diffraction_pressures, wave, heading, pressures);
            !s.done())
            return s;
        for (int place = 1; place <= int(cuts_.size()); ++place) {
            const Vec6c force = SECPOT(cuts_[place - 1], pressures);
            if (Status s = PGHYD(Put::create, Record::section_forces, {wave, heading, place}, reals(force)); !s.done())
                return s;
        }
        return {};
    }
};

Status too_many(int sections) {
    return frame::refused(
        {"ERROR DETECTED IN SUBROUTINE SLX9K4.", "      $$$$ SECTIONS ARE SPECIFIED, MAXIMUM IS $$$$."},
        {sections, most_sections});
}

Status cut_panel_model(std::span<const int> sections) {
    SectionRun run;
    if (Status s = run.prepare(sections); !s.done()) return s;
    if (Status s = run.store_still_loads(); !s.done()) return s;
    for (int wave = 1; wave <= int(ARRCOM(RealRow::frequencies).size()); ++wave) {
        for (int heading = 1; heading <= INTCOM(Integer::headings); ++heading)
            if (Status s = run.store_wave(wave, heading); !s.done()) return s;
        // Stands outside the loop over headings, as the matrices depend on the wave alone.
        // store_matrices doesn't ask for panel results itself, so the test has to be made here.
        if (LOGCOM(Option::section_matrices) && has_panel_results(wave))
            if (Status s = run.store_matrices(wave); !s.done()) return s;
    }
    return {};
}

}  // namespace

bool hull_loads_sections() {
    return !dual() || (LOGCOM(Option::panel_sections) && !LOGCOM(Option::mass_from_elements));
}

Status SLX9K4() {
    const Trace trace("SLX9K4");
    const std::span<const int> sections = IARCOM(dual() ? IntegerRow::morison_sections : IntegerRow::panel_sections);
    // A run without sections is no error: it ends as done before any surface is read.
    if (sections.empty()) return {};
    if (sections.size() > most_sections) return too_many(int(sections.size()));
    const Status status = cut_panel_model(sections);
    return status.done() ? status : frame::called_from("SLX9K4", status);
}

}  // namespace korva
