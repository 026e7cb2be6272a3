// The motion file: the motions that korva has solved, for the second run of vizuv. Its first line tells how many
// periods, headings and bodies there are, and decides nothing. Then a line for each motion, in the columns of the
// numeric file of motions; only that its number is not the mode but the place of the mode among the radiation
// solutions, from 1.
#pragma once

#include <span>
#include <vector>

#include "core/files/numeric_files.h"

namespace core {

inline constexpr const char* motion_file_name = "HOLTA_5S.RAO";

/// The motion of one mode: non-dimensional, for a wave of unit amplitude.
struct Motion {
    real period = 0, heading = 0;  ///< seconds, degrees
    int place = 0;                 ///< of the radiation solution, from 1
    cplx amplitude;
};

/// Begins the file; write_motion adds its lines. What could not be written tells when the file is closed.
void begin_motion_file(records::File& file, int periods, int headings, int bodies);
void write_motion(records::File& file, const Motion& motion);

IoStatus read_motions(records::File& file, std::vector<Motion>& motions);

}  // namespace core
