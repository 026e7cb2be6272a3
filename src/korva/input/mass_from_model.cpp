/*
 * Weighs the elements of the mass model once, then draws from those masses the total and the part
 * beyond each cut, and turns each result into body axes before handing it back.
 */
#include "korva/input/mass_from_model.h"

#include "frame/messages.h"
#include "korva/femass/model_mass.h"
#include "korva/store/body_axes.h"
#include "korva/store/model_databases.h"
#include "korva/store/options.h"
#include "korva/store/report.h"

namespace korva {
namespace {

void warn_of_missing(int elements, Findings& found) {
    if (elements == 0) return;
    issue_warning(
        found,
        {"WARNING,  $$$$$ ILLEGAL ELEMENTS HAVE BEEN DETECTED", "          NO MASS CONTRIBUTION FROM THESE ELEMENTS,",
         "          ERRONEOUS MASS PROPERTIES MAY RESULT."},
        {elements});
}

// Takes its argument by value, since the matrix is turned in place before it is narrowed to real.
MassProperties in_body_axes(ModelMass mass) {
    const Model axes = axes_of(Model::mass);
    TRMI2B(1, axes, mass.matrix);
    return {TRFBOD(1, axes, mass.centre), as<real>(mass.matrix)};
}

}  // namespace

Status MASINF(std::span<const numerics::SymmetryPlane> cuts, MassProperties& whole, std::vector<MassProperties>& parts,
              Findings& found) {
    const Trace trace("MASINF");
    whole = {};
    // One entry for each cut, in the same order, so that parts[i] belongs to cuts[i].
    parts.assign(cuts.size(), {});
    const auto failed = [](Status status) { return frame::called_from(" MASINF", status); };
    if (Status s = GMX9K4(1, Model::mass); s.failed()) return failed(s);

    const ModelMasses masses = weigh_model();
    ModelMass mass;
    const Status status = GEOMS0(masses, mass);
    // Comes before the status is looked at, so that the user hears of ignored elements even when
    // the sum fails.
    warn_of_missing(mass.ignored, found);
    if (status.failed()) return failed(status);
    whole = in_body_axes(mass);
    for (std::size_t i = 0; i < cuts.size(); ++i) {
        if (Status s = GEOMSC(masses, cuts[i], REACOM(Real::length), mass); s.failed()) return failed(s);
        parts[i] = in_body_axes(mass);
    }
    return {};
}

}  // namespace korva
