/*
 * Puts one finite-element model of the run in hand. The kind of model and, for panels, the body
 * give a superelement number. GEOKIZ gets it with the directory from RUNCOM, and only when that
 * call is done does a second one set the model. A failure at either step ends in the same refusal.
 */
#include "korva/store/model_databases.h"

#include "frame/messages.h"
#include "interfacefile/model.h"
#include "korva/store/options.h"
#include "korva/store/report.h"

namespace korva {

namespace {

constexpr int database = 7;  // MD-file

/// Number of a model's top superelement.
int superelement(int body, Model kind) {
    switch (kind) {
        case Model::panels: {
            // Panel models alone have a number for each body: with the row {11, 12} body 2 gives
            // 12, while body 0 or 3 gives 0.
            const std::span<const int> tops = IARCOM(IntegerRow::panel_models);
            return body >= 1 && body <= int(tops.size()) ? tops[body - 1] : 0;
        }
        case Model::morison:
        case Model::matrices:
            return INTCOM(Integer::morison_model);
        case Model::mass:
            return INTCOM(Integer::mass_model);
        case Model::structure:
            return INTCOM(Integer::structural_model);
        case Model::free_surface:
            return INTCOM(Integer::free_surface_model);
        case Model::offbody_surface:
            return INTCOM(Integer::offbody_surfaces);
    }
    return 0;
}

}  // namespace

Status GMX9K4(int body, Model kind) {
    const Trace trace("GMX9K4");
    if (body > int(RUNCOM.model_files[0].size())) return frame::refused({"GMX9K4: IBODY larger than MXBODY"});
    const std::string& directory = RUNCOM.model_file(kind, body);
    const int number = superelement(body, kind);
    const bool matrices = kind == Model::matrices;  // these need a database without a model in it
    // For matrices the number goes in with a minus sign, 5 as -5, but GEOMST below takes it
    // without.
    Status status = interfacefile::GEOKIZ(directory, matrices ? -number : number, database);
    if (status.done())
        status = matrices ? interfacefile::GEOMST(directory, number, database)
                          : interfacefile::GEOSET(directory, database, database);
    return status.done() ? status : frame::refused({"ERROR FROM OPENING KIZ MODEL DATABASES"});
}

}  // namespace korva
