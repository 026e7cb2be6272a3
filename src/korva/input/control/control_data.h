// What the control records ask for, in the words of the input: the switches that the run summary prints and the checks
// compare. Texts of the report name them by these names.
#pragma once

#include <array>
#include <vector>

#include "base/fixed.h"
#include "korva/input/control/control_records.h"

namespace korva {

/// Where the mass of body 1 comes from.
enum class MassCode { none = 0, morison_model = 1, values = 2, mass_model = 3, matrix = 4 };

/// How a body moves, for a value of IMOT: 0 fixed, 1 prescribed, 10 solved; -1: IMOT is in error.
int motion_code(int IMOT);

struct BodyControl {
    int motion = 0;  ///< see motion_code
    int panel_top = 0;
    bool mirrored = false;  ///< about a plane of symmetry
};

/// What korvaA1 tells of the run.
struct Directives {
    int ISTOP = 0;              ///< 1 check of the data, 2 forces and motions, 3 loads on the structure as well
    int IRES = 0;               ///< save and restart of potentials
    int IMOT = 0;               ///< motions: 0 prescribed, 1 solved, 2 none
    int IDRIFT = 0;             ///< mean drift: 1 by pressures, 2 none, 3 by pressures and momentum, 4 by momentum
    int IS = 0;                 ///< symmetry of the panels: 1 none, 2 about y = 0, 3 about both planes, 4 about x = 0
    int ISES = 0;               ///< load files: 0 none, 1 of beams, 2 of both, 9 of shells
    int IGRIF = 0;              ///< result files
    int IPRSW = 0;              ///< print level
    real TOLWL = 0, TOLCG = 0;  ///< how far buoyancy may be from weight: vertically, horizontally; percent of L
    real WLCR = 0;              ///< critical wave length, metres
    real damping_mode = 0;      ///< 0: given damping is added to what is computed; 1: it takes its place
    int ISLIN = 0;              ///< see DragMode
    Vec3 drag_limits;           ///< as Vector::drag_limits
    int IFLUCT = 0;             ///< leaves out 1 the change of pressure at rest, 2 gravity in accelerations, 3 both
    int IWADD = 0;              ///< 1: wave-drift damping
    int ISADEX = 0;             ///< 1: loads in sections also as matrices
    bool member_forces_on_file = false;

    bool leaves_out_pressure_change() const { return IFLUCT == 1 || IFLUCT == 3; }
    bool leaves_out_gravity() const { return IFLUCT == 2 || IFLUCT == 3; }
    bool loads_on_beams() const { return ISES == 1 || ISES == 2; }
    bool loads_on_shells() const { return ISES == 2 || ISES == 9; }
    bool moves() const { return IMOT < 2; }
};
Directives read_directives();
/// These replace a switch in the record; later steps read the new code.
void rewrite_IRES(int IRES);
void rewrite_ISLIN(int ISLIN);

namespace load_switch {  // places in ControlData::load_switches
inline constexpr int still_water = 1, waves = 3, accelerations = 4, tanks = 6;
}

/// Fields of HYDPOTT that tell how the potentials are solved. Of several records none counts.
inline constexpr int solver_fields[] = {solver_field::method,
                                        solver_field::quadrature,
                                        solver_field::logarithm,
                                        solver_field::panel_size,
                                        solver_field::diffraction_of_some_modes,
                                        solver_field::irregular};

struct ControlData : Directives {
    real depth = 0, DISTOL = 0, AMP = 0, gravity = 0, ANGTOL = 0;         ///< ANGTOL in degrees
    int morison_top = 0, panel_top = 0, structure_top = 0, mass_top = 0;  ///< 0: there is no such model
    int IANCOF = 0, IADDMA = 0, IDYNLO = 0, IEIGEN = 0;
    int IDOPT = 0, IDRAG = 0;
    int ISOLV = 0, IQUAD = 0, ILOG = 0, IDIAG = 0, IRR = 0;
    bool second_order = false;
    int second_order_switches[2] = {-1, -1};  ///< how its radiation and diffraction are solved
    int sum_frequencies = 0, difference_frequencies = 0;
    int ISYMX = 0, ISYMY = 0, acceleration_code = 0;
    std::array<int, 8> load_switches{};  ///< fields 5 to 12 of HYDLIF

    int bodies = 1, headings = 0, waves = 0;
    int wave_measure = 0;  ///< of the first wave
    std::vector<BodyControl> body{};
    bool body_given = false;  ///< by HYDSTRID
    PanelInput panel_input = PanelInput::elements;
    bool panel_model = false, morison_model = false;
    bool spreading = false;  ///< the headings are one short-crested sea
    MassCode mass = MassCode::none;
    int sections = 0, kinematics_points = 0;
    bool dual = false;        ///< panels are tied to Morison elements
    bool time_steps = false;  ///< korvaD1 asks for values at phase angles

    // Set by the classification of the waves.
    bool potential_theory = false, morison_theory = false;

    int INERT() const { return acceleration_code % 10; }
    /// Whether accelerations on file are changed until they balance the loads there: both must be there.
    bool relieves_inertia() const {
        return IMOT == 1 && INERT() == 1 && mass != MassCode::morison_model && load_switches[load_switch::waves] >= 0 &&
               load_switches[load_switch::accelerations] >= 0;
    }
};

/// Takes all values from the records. What must be right before they can be used is checked by EXECHK first.
ControlData read_control_data();

/// Whether a wave of this length goes to the panels. With a dual model long ones are left to Morison's equation.
bool goes_to_panels(real length);

/// Whether the panel model needs the Green function of finite depth: short waves don't feel the sea bed, but a hull
/// close to it does.
bool feels_bottom(const ControlData& d);

}  // namespace korva
