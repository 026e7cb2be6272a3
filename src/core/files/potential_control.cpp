/*
 * Writes the control file of a run item by item, in the fixed order that the layout in the header
 * shows. Only the two lists of waves, which may be empty, go through write_waves.
 */
#include "core/files/potential_control.h"

#include "core/files/work_files.h"

namespace core {

namespace {

/// Each item has its line, also a list without values.
void write_waves(records::File& file, const std::vector<real>& values) {
    write_list(file, values);
    if (values.empty()) file.write("(A)", "");
}

}  // namespace

void write_potential_control(records::File& file, const PotentialControl& c) {
    file.write("(A)", c.title);
    file.write(c.i2nd);
    file.write(c.isor);
    file.write(c.irr);
    file.write(c.depth, c.position, c.rotation);
    file.write(c.iquad, c.ilog, c.idiag);
    file.write(c.irad, c.idiff);
    file.write(c.modes);
    write_waves(file, c.periods);
    write_waves(file, c.headings);
}

}  // namespace core
