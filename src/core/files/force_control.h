// The force control file (FRC): what vizuv computes, and what it needs to know of the bodies. Numbers are in free form,
// and each group begins on a new line:
//
//     title
//     form                                   not in form 1: there the options follow at once
//     16 options                             force_options.h tells what each asks for
//     water density                          not in form 1
//     the bodies
//         form 1    height of the centre of gravity and 3 x 3 radii of gyration of each body, these about its origin
//         form 2    centres of gravity, then mass, damping and stiffness: each a flag 0 or 1 and, after a 1, the matrix
//                   over all modes, which with several bodies stands in a file of its own that is named here
//         form 3    the name of a control file for each body; it holds the same in form 1 or 2 for this body alone
//         above 3   nothing
//     number of headings, headings           in place of those of the potential file; of the options only 1, 2 and 4
//                                            have results then
//     number of field points, x y z of each
//
// Matrices stand row by row, with six rows for each body and one for each of its extra modes, asked for or not. They
// are about the body's origin, not its centre of gravity. A radius of gyration off the diagonal has the sign of the
// mass matrix, minus that of the sum of mass times x times z. A matrix file is a title and the matrix. Stiffness is
// that besides water and weight. In form 1 extra modes have no mass. A field point exactly on a panel gets half of the
// pressure there from potentials, all of it from sources. The readers stand in vizuv, which reports what is wrong with
// each item.
#pragma once

#include <string>
#include <vector>

#include "base/fixed.h"
#include "base/matrix.h"
#include "core/files/force_options.h"
#include "records/file.h"

namespace core {

/// A control file in form 1 or 2. All is in the unit of the panels and with dimensions, headings in degrees.
struct ForceControl {
    /// The mass properties of a body.
    struct Body {
        Vec3 gravity_centre{};  ///< in body axes; form 1 takes its height alone
        Mat3 gyration{};        ///< radii of gyration, in form 1
    };
    /// A matrix over the modes of all bodies, in form 2. Without a matrix there is none.
    struct External {
        const Matrix<real>* matrix = nullptr;
        std::string file{};  ///< that holds it, with several bodies; write_matrix_file writes it
    };

    std::string title;
    int form = 1;
    ForceOptions options{};
    real density = 0;
    std::vector<Body> bodies{};
    External mass{}, damping{}, stiffness{};
    std::vector<real> headings{};
    std::vector<Vec3> field_points{};
};

// Writers fill a file that the caller opens and closes; a line that could not be written tells at the close.

void write_force_control(records::File& file, const ForceControl& control);
void write_matrix_file(records::File& file, const std::string& title, const Matrix<real>& matrix);

}  // namespace core
