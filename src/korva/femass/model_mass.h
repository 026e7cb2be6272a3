// Mass of a finite-element model, and of the part of it on one side of a cut.
//
//     const ModelMasses masses = weigh_model();          the model that GEOSET prepared; the messages come here, once
//     if (Status s = GEOMS0(masses, whole); s.failed()) ...
//     for (const Section& s : sections) GEOMSC(masses, s.plane, length, part)
//
// An element counts on a side by the mean of its nodes: whole, half on the cut, or not at all.
#pragma once

#include <vector>

#include "base/fixed.h"
#include "base/status.h"
#include "korva/femass/mass_matrix.h"
#include "numerics/planes.h"

namespace korva {

/// What the elements and point masses of a model weigh. It knows nothing of a model that is read later, so let it go
/// before that.
struct ModelMasses {
    /// An element or a point mass, in the axes of its superelement.
    struct Part {
        Vec3 middle;           ///< mean of its nodes
        bool ignored = false;  ///< its mass could not be told, and is not in the sums
        Mat6d mass;            ///< about the origin
    };
    struct Occurrence {
        Mat3 turn;   ///< takes global components to those of the superelement
        Vec3 shift;  ///< where the superelement's origin stands
    };
    struct Type {
        std::vector<Part> parts;
        std::vector<Occurrence> occurrences;
    };
    std::vector<Type> types;
    int unseen = 0;     ///< elements and point masses of superelements above level 1, whose mass is missing
    bool empty = true;  ///< no element, not even a spring, and no point mass
};
ModelMasses weigh_model();

struct ModelMass {
    Vec3 centre;      ///< of gravity
    Mat6d matrix;     ///< about the origin of the model, which may be kilometres away: single precision would not do
    int ignored = 0;  ///< elements, point masses and superelements that are missing
};

/// The whole model. Status -1: it has no centre of gravity, which a message told.
Status GEOMS0(const ModelMasses& masses, ModelMass& result);
/// The side of a cut that its normal of unit length points to, or the whole model without a normal. Nodes within 1E-5
/// of the characteristic length are on the cut. A side without mass has its centre at the origin.
Status GEOMSC(const ModelMasses& masses, const numerics::SymmetryPlane& cut, real length, ModelMass& result);

}  // namespace korva
