#include "korva/input/mass_from_model.h"

#include "frame/messages.h"
#include "korva/store/body_axes.h"
#include "korva/store/options.h"
#include "korva/store/report.h"
#include "korva/structloads/model_databases.h"

namespace korva {
namespace {

void warn_of_missing(int elements) {
    if (elements == 0) return;
    frame::issue(
        {"WARNING,  $$$$$ ILLEGAL ELEMENTS HAVE BEEN DETECTED", "          NO MASS CONTRIBUTION FROM THESE ELEMENTS,",
         "          ERRONEOUS MASS PROPERTIES MAY RESULT."},
        {elements}, 2);
}

void to_body_axes(MassProperties& mass) {
    const Model axes = axes_of(Model::mass);
    mass.centre = TRFBOD(1, axes, mass.centre);
    TRMI2B(1, axes, mass.matrix);
}

}  // namespace

Status MASINF(std::span<const numerics::SymmetryPlane> cuts, MassProperties& whole,
              std::vector<MassProperties>& parts) {
    const Trace trace("MASINF");
    whole = {};
    parts.assign(cuts.size(), {});
    const auto failed = [](Status status) { return frame::called_from(" MASINF", status); };
    if (Status s = GMX9K4(1, Model::mass); s.failed()) return failed(s);

    const ModelMasses masses = weigh_model();
    const Status status = GEOMS0(masses, whole);
    warn_of_missing(whole.ignored);
    if (status.failed()) return failed(status);
    to_body_axes(whole);
    for (std::size_t i = 0; i < cuts.size(); ++i) {
        if (Status s = GEOMSC(masses, cuts[i], REACOM(Real::length), parts[i]); s.failed()) return failed(s);
        to_body_axes(parts[i]);
    }
    return {};
}

}  // namespace korva
