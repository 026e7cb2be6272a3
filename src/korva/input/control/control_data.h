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

struct ControlData {
    int ISTOP = 0, IRES = 0, IMOT = 0, IDRIFT = 0, IS = 0, ISES = 0, IGRIF = 0, IPRSW = 0;
    int ISLIN = 0, IFLUCT = 0, IWADD = 0, ISADEX = 0;
    real TOLWL = 0, TOLCG = 0, WLCR = 0, damping_mode = 0;
    real depth = 0, DISTOL = 0, AMP = 0, gravity = 0, ANGTOL = 0;         ///< ANGTOL in degrees
    int morison_top = 0, panel_top = 0, structure_top = 0, mass_top = 0;  ///< 0: there is no such model
    int IANCOF = 0, IADDMA = 0, IDYNLO = 0, IEIGEN = 0;
    int IDOPT = 0, IDRAG = 0;
    int ISOLV = 0, IQUAD = 0, ILOG = 0, IDIAG = 0, IRR = 0;
    bool second_order = false;
    int second_order_switches[2] = {-1, -1};  ///< how its radiation and diffraction are solved
    int sum_frequencies = 0, difference_frequencies = 0;
    int ISYMX = 0, ISYMY = 0, acceleration_code = 0;
    std::array<int, 8> load_switches{};  ///< words 7 to 14 of HYDLIF

    int bodies = 1, headings = 0, waves = 0;
    int wave_measure = 0;  ///< of the first wave
    std::vector<BodyControl> body;
    bool body_given = false;  ///< by HYDSTRID
    PanelInput panel_source = PanelInput::elements;
    bool panel_model = false, morison_model = false;
    bool spreading = false;  ///< the headings are one short-crested sea
    MassCode mass = MassCode::none;
    int sections = 0, kinematics_points = 0;
    bool dual = false;        ///< panels are tied to Morison elements
    bool time_steps = false;  ///< korvaD1 asks for values at phase angles

    // Set by the classification of the waves.
    bool potential_theory = false, morison_theory = false;

    int INERT() const { return acceleration_code % 10; }
};

/// Takes all values from the records. What must be right before they can be used is checked by EXECHK first.
ControlData read_control_data();

/// Whether the panel model needs the Green function of finite depth: short waves don't feel the sea bed, but a hull
/// close to it does.
bool feels_bottom(const ControlData& d);

}  // namespace korva
