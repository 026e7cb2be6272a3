#include "core/files/potential_control.h"

#include "core/files/work_files.h"

namespace core {

void write_potential_control(records::File& file, const PotentialControl& c) {
    file.write("(A)", c.title);
    file.write(c.i2nd);
    file.write(c.isor);
    file.write(c.irr);
    file.write(c.depth, c.position, c.rotation);
    file.write(c.iquad, c.ilog, c.idiag);
    file.write(c.irad, c.idiff);
    file.write(c.modes);
    write_list(file, c.periods);
    write_list(file, c.headings);
}

}  // namespace core
