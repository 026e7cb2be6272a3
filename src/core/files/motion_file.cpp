/*
 * Writes the solved motions as text lines and reads them back. A writer calls begin_motion_file
 * once, then write_motion for each motion, in the layout of Numeric::motion, so that read_motions
 * can take the lines with read_numeric.
 */
#include "core/files/motion_file.h"

namespace core {

void begin_motion_file(records::File& file, int periods, int headings, int bodies) {
    file.write(periods, headings, bodies);
}

void write_motion(records::File& file, const Motion& motion) {
    const numerics::Amplitude a = numerics::CAMPPH(motion.amplitude);
    file.write_layout(numeric_kind(Numeric::motion).layout, motion.period, motion.heading, motion.place, a.modulus,
                      a.phase, motion.amplitude);
}

IoStatus read_motions(records::File& file, std::vector<Motion>& motions) {
    std::array<int, 3> counts;
    if (const IoStatus status = file.read(counts); !status) return status;
    for (;;) {
        NumericLine line;
        const IoStatus status = read_numeric(file, Numeric::motion, line);
        // The end of the file is the normal way out; another failure leaves the motions read so
        // far in the list.
        if (status.code == records::io::end_of_file) return {};
        if (!status) return status;
        motions.push_back({line.period[0], line.heading[0], line.number[0], line.result()});
    }
}

}  // namespace core
