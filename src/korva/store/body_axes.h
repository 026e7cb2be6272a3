// Between the axes of a run. Input axes are those of the user's model; body axes have their origin in the body and
// z = 0 in still water, unless the body is shifted; global axes are those in which the bodies and the waves meet.
//
//     input --TRFBOD--> body --TRFGLB--> global          back: TRFINC, TRFGBO
//
// Points are metres. A body or model without a stored placement is reported, and the point comes back as it was.
#pragma once

#include "base/fixed.h"
#include "base/status.h"
#include "korva/store/run_block.h"

namespace korva {

Vec3 TRFGLB(int body, const Vec3& p);  ///< body axes to global axes
Vec3 TRFGBO(int body, const Vec3& p);  ///< global axes to body axes

Vec3 TRFBOD(int body, Model model, const Vec3& p);  ///< input axes of a model to body axes
Vec3 TRFINC(int body, Model model, const Vec3& p);  ///< body axes to the input axes of a model
Vec3 TRFBD1(const Vec3& p);                         ///< TRFBOD for the panel model of body 1
Vec3 TRFIN1(const Vec3& p);                         ///< TRFINC for the panel model of body 1

// Directions keep their length, also where lengths of the model have another unit.
Vec3 turn_to_body(Model model, const Vec3& v);                 ///< input axes of a model of body 1 to body axes
Vec3 turn_to_input(Model model, const Vec3& v, int body = 1);  ///< and back

/// Whose input axes the points of a model of body 1 have: its own, or those of the panel model when it has none.
Model axes_of(Model model);

/// The placements themselves: body axes to global axes, input axes to body axes. The identity when there is none.
Mat4 body_to_global(int body);
Mat4 input_to_body(int body, Model model);

/// In which units a matrix is handed over.
enum class Form { stored = 0, dimensional = 1 };
/// A 6 x 6 matrix moved to the result reference point: G A G'.
Mat6 TRMX66(Form form, const Mat6& a);

/// Change of hydrostatic pressure at a point of a moving body: -factor times its vertical motion; 0 when the input
/// leaves it out. `factor` is the pressure for each unit of depth.
cplx FHPRES(const Vec3& p, const Vec6c& motion, real factor);

/// Scales a 6 x 6 matrix to store form: translations divided by `p`, couplings by `p q`, rotations by `p q q`.
Mat6 ADIM66(Mat6 m, real p, real q);

}  // namespace korva
