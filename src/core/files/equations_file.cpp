/*
 * Carries the equations of motion between memory and a text file. A first line holds the modes,
 * the heading flag and the share of damping; the cases follow without a count, so the reader goes
 * on until the file ends. Both directions take the matrices from in_order, which keeps their order
 * the same.
 */
#include "core/files/equations_file.h"

#include <array>

namespace core {

namespace {

/// The matrices in their order in the file.
template <class Matrices>
auto in_order(Matrices& m) {
    return std::array{&m.mass, &m.damping, &m.stiffness};
}

}  // namespace

void write_equations(records::File& file, const EquationsOfMotion& equations) {
    file.write(equations.modes, int(equations.by_heading), equations.panel_damping);
    Array<double> row(equations.modes);
    for (const EquationsOfMotion::Case& c : equations.cases) {
        file.write(c.period, c.heading);
        for (const Matrix<double>* matrix : in_order(c.matrices))
            for (int i = 0; i < equations.modes; ++i) {
                for (int j = 0; j < equations.modes; ++j) row[j] = (*matrix)(i, j);
                // Seventeen significant digits bring a double back unchanged.
                file.write("(1P,6E24.16)", row);
            }
    }
}

Status read_equations(records::File& file, int modes, EquationsOfMotion& equations) {
    equations = {};
    int by_heading = 0;
    if (!file.read(equations.modes, by_heading, equations.panel_damping) || equations.modes != modes) return {-1};
    equations.by_heading = by_heading == 1;
    Array<double> row(modes);
    for (;;) {
        EquationsOfMotion::Case c;
        const IoStatus status = file.read(c.period, c.heading);
        // Only here, before a new case, is the end of the file a good end; within a matrix it
        // gives -1.
        if (status.code == records::io::end_of_file) return {};
        // Put this way, the test turns away a NaN period too.
        if (!status || !(c.period > 0)) return {-1};
        for (Matrix<double>* matrix : in_order(c.matrices)) {
            matrix->resize(modes, modes);
            for (int i = 0; i < modes; ++i) {
                if (!file.read(row)) return {-1};
                for (int j = 0; j < modes; ++j) (*matrix)(i, j) = row[j];
            }
        }
        equations.cases.push_back(std::move(c));
    }
}

}  // namespace core
