// Tanks: what is other for the liquid inside a body than for the sea around it.
#pragma once

#include "core/potential_run.h"

namespace gadro {

/// Leaves the images out that lie across a plane which doesn't cut a tank: another one stands there, whose liquid the
/// tank doesn't feel. A tank has its liquid inside, so that it displaces less than nothing.
void leave_other_tanks_out(core::PotentialRun& model);

/// The liquid of a tank that is full to its roof. It follows the tank like a solid: along an axis its potential is the
/// coordinate itself, however coarse the panels are. Only the turns about its middle are left to the equations.
class FilledTank {
public:
    /// `reference`: the panel whose potential is 0, from 0.
    FilledTank(const core::PotentialRun& model, int reference);

    /// What the equations are to solve for: the normals of all modes, with the turns about the middle of the liquid.
    const Matrix<real>& normals() const { return normals_; }
    /// Makes the potentials of the modes from those that the equations gave. They are real.
    void complete(MatrixView<cplx> radiation) const;

private:
    /// Where a point stands along an axis of the body.
    real along(int axis, const Vec3& point) const { return dot(axes_[axis], point - model_.bodies[0].position); }
    Vec3 middle() const;

    const core::PotentialRun& model_;
    std::array<Vec3, 3> axes_;
    int reference_;
    std::array<Vec3, 3> carried_;  ///< how roll, pitch and yaw move the middle
    Matrix<real> normals_;
};

}  // namespace gadro
