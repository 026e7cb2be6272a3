// The influence matrices of the panel equations. RANKIN integrates once a run what doesn't depend on the frequency;
// WAVEGR adds the wave part of a period and hands the finished borders to the stores that SOLVE and BVEL read.
//
// The rows of the matrices, with G the Green function, S the integral of G over a source panel and n the normals:
//
//     potential             2 pi + integral of dG/dn (source side)
//     source                S, multiplied on the fly with the right-hand side's normal velocities; never stored
//                           grad S at the source panel, in the same way with a vector forcing
//     source formulation    2 pi + n . grad S at the field panel, and grad S itself as velocity
//
// On panels in the free surface K G takes the place of the normal derivative, and -4 pi that of 2 pi.
#pragma once

#include <cstdint>
#include <numbers>
#include <span>
#include <vector>

#include "base/matrix.h"
#include "base/status.h"
#include "core/equations/body_velocity.h"
#include "core/equations/left_hand_sides.h"
#include "core/equations/panel_values.h"
#include "core/green/wave_green.h"
#include "core/incident_wave.h"
#include "core/types.h"

namespace core {

/// The panelled hull as the influence stages see it. Refers to what the run holds.
struct InfluenceModel {
    const std::vector<Panel>& panels;
    const SymmetryPlan& plan;
    const Matrix<real>& normals;              ///< generalised normal of each mode (row) on each panel (column)
    std::span<const int> surface_flags = {};  ///< a SurfaceFlag for each panel, or none at all
    real depth = -1;                          ///< not above 0: infinite
    Formulation formulation;  ///< `scattering` asks for the source rows, `source` for the source formulation
};

/// By Green's theorem the integrals over all surfaces give this times the potential at a point in the water.
inline constexpr real four_pi = 4 * std::numbers::pi_v<real>;

/// Exact integrals take the place of the point values nearer than the root of this times a panel's size2.
inline constexpr real near_field = 100;

/// What RANKIN leaves for every period.
struct RankineStore {
    ScratchFile rows{60};        ///< borders of every part, and the codes that tell what is in them
    Matrix<real> radiation;      ///< right-hand sides, panels x radiation solutions
    Matrix<real> radiation_log;  ///< what K times is added to them; with `logarithm` only
};

/// Integrates 1/r and its near images over all pairs of panels.
Status RANKIN(const InfluenceModel& model, RankineStore& store);

/// Where the equations of a period go.
struct PeriodEquations {
    LeftHandSides& potential;
    LeftHandSides* source = nullptr;   ///< with the source formulation
    VelocityRows* velocity = nullptr;  ///< with the source formulation
    /// Right-hand sides. Those of radiation are made anew; with `scattering` so are those of diffraction, from
    /// `normal_velocity`. Otherwise diffraction is left alone.
    PanelValues values;
    const Matrix<cplx>* normal_velocity = nullptr;  ///< columns as in PanelValues::diffraction
    const Matrix<cplx>* vector_forcing = nullptr;   ///< three columns, x, y and z, for each of these; if there is one
};

/// Completes the equations for one wave. `depth` is what HGRN98 has prepared for it.
Status WAVEGR(const InfluenceModel& model, RankineStore& rankine, const Wave& wave, const GreenDepth& depth,
              const PeriodEquations& out);

/// The incident wave on the panels; columns as in PanelValues::diffraction.
struct IncidentValues {
    Matrix<cplx> potential;
    Matrix<cplx> normal_velocity;  ///< minus the normal derivative; zeros unless a formulation needs it
};

/// Evaluates the incident wave on all panels and sets the right-hand sides of the diffraction problem. All are zero
/// where the wave is of zero or infinite frequency.
void INCRHS(const InfluenceModel& model, const Wave& wave, std::span<const Heading> headings, const PanelValues& values,
            IncidentValues& incident);

/// The Green function integrated over one panel, for a field point anywhere in the water.
struct PanelInfluence {
    cplx value;
    cplx normal;      ///< differentiated along the panel's normal
    Vec3c at_field;   ///< gradient with respect to the field point
    Vec3c at_source;  ///< gradient with respect to the source point
};

/// Integrates over `panel` at the field point `p`, near terms exactly and the rest at the points that the formulation
/// asks for. A negative wave number stands for the rigid free surface of zero frequency.
Status RNKINT(const Panel& panel, const Vec3& p, const Wave& wave, const GreenDepth& depth,
              const Formulation& formulation, PanelInfluence& result);

}  // namespace core
