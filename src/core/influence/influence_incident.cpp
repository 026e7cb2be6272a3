// INCRHS: the incident wave as right-hand side of the diffraction problem.
#include "core/influence/influence.h"

namespace core {

// The columns run through the headings of one part, then through those of the next: with 3
// headings, heading 1 of part 1, both counted from 0, has column 1 + 1 * 3 = 4. The diffraction
// values are cleared before the frequency is tested, so they are 0 where it isn't a normal one.
void INCRHS(const InfluenceModel& model, const Wave& wave, std::span<const Heading> headings, const PanelValues& values,
            IncidentValues& incident) {
    const Formulation& formulation = model.formulation;
    const auto panels = std::int64_t(model.panels.size()), columns = std::int64_t(headings.size());
    const std::int64_t all = columns * std::int64_t(model.plan.parts.size());
    incident.potential.resize(panels, all);
    incident.normal_velocity.resize(panels, all);
    for (std::int64_t c = 0; c < values.diffraction.cols; ++c) std::ranges::fill(values.diffraction.col(c), cplx());
    if (wave.frequency() != Frequency::normal) return;

    for (std::int64_t i = 0; i < panels; ++i) {
        const Panel& panel = model.panels[i];
        const Vec3 normal = panel.normal();
        // Nothing flows through a lid inside the waterline when the scattered potential is solved.
        const bool lid = formulation.scattering && is_lid(model.surface_flags, i);
        for (std::int64_t h = 0; h < columns; ++h) {
            const IncidentWave at = INCWAV(wave, headings[h], panel.centre);
            for (std::size_t p = 0; p < model.plan.parts.size(); ++p) {
                cplx phi, slope;
                for (int component : model.plan.parts[p].components) {
                    // The plan counts components from 1. A part sums the potentials and slopes of
                    // all that it lists.
                    const auto c = std::size_t(component - 1);
                    phi += at.phi[c];
                    for (int x = 0; x < 3; ++x) slope += normal[x] * at.gradient[c][x];
                }
                const std::int64_t column = h + std::int64_t(p) * columns;
                incident.potential(i, column) = phi;
                if (!formulation.scattering) values.diffraction(i, column) = four_pi * phi;
                // The minus makes this the flow that cancels the incident wave's own flow through
                // the panel.
                if ((formulation.scattering || formulation.source) && !lid)
                    incident.normal_velocity(i, column) = -slope;
            }
        }
    }
}

}  // namespace core
