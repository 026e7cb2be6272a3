// Mass, damping and stiffness of all bodies: what vizuv needs of them beside the water. Those of the force control file
// are the same in all waves; the equations that korva has solved are not.
#pragma once

#include "base/matrix.h"
#include "base/status.h"
#include "core/files/equations_file.h"
#include "core/files/force_control.h"

namespace korva {

/// Rows and columns are the modes of all bodies, with dimensions.
struct BodyMatrices {
    Matrix<real> mass, damping, stiffness;
};

/// Fills the matrices from the stores, and the centres of gravity and matrices of `control` with them: `matrices` must
/// live until it is written. With several bodies each matrix goes to a file of its own. -1: a matrix of the Morison
/// model is missing, or a file can't be written.
Status collect_matrices(core::ForceControl& control, BodyMatrices& matrices);

/// What MOTION has solved, in the units of the equations file.
core::EquationsOfMotion equations_for_vizuv();

}  // namespace korva
