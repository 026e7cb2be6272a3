// How TRFDAT moves the control records to the stores, one subject at a time. Each part reads from the option store what
// those before it have set: the length L, then the bodies, the headings, the waves.
#pragma once

#include <initializer_list>
#include <utility>

#include "base/status.h"
#include "korva/input/control/control_data.h"
#include "korva/input/steps.h"
#include "korva/store/options.h"
#include "korva/store/run_data.h"

namespace korva {

inline bool motions_are_prescribed() { return read_directives().IMOT == 0; }
/// korvaA2 turns and moves the axes of the model; else it only lifts them.
inline bool axes_are_turned() { return control(Card::korvaA2).is_on(12); }
/// The model's axes, where korvaA2 alone tells them.
Mat4 given_axes();

/// Sets many parameters at once.
Status set_all(std::initializer_list<std::pair<Integer, int>> values);
Status set_all(std::initializer_list<std::pair<Real, real>> values);

/// Reports that a record is not there which another one names or needs. -1.
Status record_missing(Card card, int number);

Status transfer_bodies();                ///< bodies, their models, the point for which results are given
Status transfer_headings();              ///< headings, phase angles
Status transfer_waves(Findings& found);  ///< waves, prescribed motions
Status transfer_elements();              ///< cards of Morison elements, current, panels tied to members
Status transfer_sections();              ///< sections with their masses
Status transfer_matrices();              ///< matrices that the user gives
Status transfer_roll_damping(Findings& found);

/// How a record type gives its matrices: one for all waves, others for a wave each.
struct GivenMatrices {
    bool for_all = false;
    int by_wave = 0;
};
/// Stores the 6 x 6 matrices of a record type: those for all waves as `place`, the others as `type`.
Status TRFUMX(Card card, Matrix66 place, Record type, GivenMatrices& given);

// The rest of the input, in this order. Each does nothing without its records.
Status TRFOBP();                 ///< off-body points
Status WMINIT();                 ///< runs of the child programs; deletes old work files
Status TRFHRS(Findings& found);  ///< panels whose results are wanted
Status TRFTFD();                 ///< tanks
Status TRF2ND();                 ///< second order
Status TRFWDD();                 ///< free surface of the wave-drift damping

}  // namespace korva
