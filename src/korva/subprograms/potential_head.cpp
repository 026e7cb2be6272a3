/*
 * Chooses the potential file by Option::save_potentials and reads the head of a given one: GETIF
 * first, then RETIP2 with the same reader, which goes on filling the same model.
 */
#include "korva/subprograms/potential_head.h"

#include "core/files/potential_file.h"
#include "korva/store/options.h"
#include "korva/subprograms/work_file_names.h"

namespace korva {

std::string potential_file() { return work_file(LOGCOM(Option::save_potentials) ? "_NEW.p2f" : ".p2f"); }

Status read_potential_head(const std::string& name, core::PotentialRun& model) {
    records::File file;
    core::PotentialReader reader(file);
    if (!file.open(name, records::Open::read, records::Form::records)) return {-1};
    if (Status s = reader.GETIF(model); !s.done()) return s;
    return reader.RETIP2(model);
}

}  // namespace korva
