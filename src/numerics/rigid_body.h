// Moving points, motions, loads and 6x6 matrices of a rigid body between axes and reference points.
//
// Degrees of freedom: translations along x, y, z, then rotations about x, y, z in radians. With S(r) v = r x v the
// motion at r off the reference point is u + theta x r = u - S(r) theta. A 4x4 transformation [R t; 0 1] takes a
// point p to R p + t.
#pragma once

#include <span>

#include "base/fixed.h"
#include "base/status.h"

namespace numerics {

// Points ----------------------------------------------------------------------------------------------------------

/// Transformation that turns by `az` about z after `ay` about y after `ax` about x (radians), then moves by
/// `translation`.
Mat4 TRFANG(const Vec3& translation, real az, real ay, real ax);

/// R p + t.
Vec3 transform(const Mat4& m, const Vec3& p);
/// R' p: back into the turned axes, without the translation. For directions and offsets.
Vec3 turn_back(const Mat4& m, const Vec3& p);
/// The point that `transform` takes to `p`.
Vec3 transform_back(const Mat4& m, const Vec3& p);

/// S(v), the matrix of the cross product with `v` from the left.
Mat3 SKEWMX(const Vec3& v);

// 6x6 transformations ---------------------------------------------------------------------------------------------

/// Motion about the reference point turned into motion at `position` in the axes of `r`: [R, -R S(p); 0, R].
/// For a reflection the rotations change sign once more, the lower right block is -R. Zero for a singular `r`.
Mat6 TRAN6A(const Mat3& r, const Vec3& position);
/// The same with a rotation from three angles in radians about x, y, z, in elements 3 to 5 of `position`. The
/// matrix is the transpose of what TRFANG builds: it turns global components into those of the turned axes.
Mat6 TRAN6A(const Vec6& position);
/// The same with the angle about y alone, element 4.
Mat6 TRAN6Y(const Vec6& position);

/// Transpose of `a`, which is the inverse if the rows of `a` are orthonormal. 0 if they are, 1 if nearly so, -1 if
/// not; the transpose stands in `b` either way.
Status TRAN66(const Mat6& a, Mat6& b);

/// G A G'.
Mat6 transform(const Mat6& g, const Mat6& a);

/// A matrix such as the mass, given about the point `position` in the axes of `r`, moved to the reference point and its
/// axes: T' A T with T = TRAN6A(R', position).
template <class T>
Fixed<T, 6, 6> IDTRAN_MAT(const Mat3& r, const Vec3& position, const Fixed<T, 6, 6>& a) {
    const Fixed<T, 6, 6> t = as<T>(TRAN6A(transpose(r), position));
    return transpose(t) * (a * t);
}

/// Six columns of force and moment moved to the reference point `position` and turned: R F and R (M - r x F).
Mat6 BODTR6(const Vec6& position, const Mat6& a);

// Motions and loads -----------------------------------------------------------------------------------------------

/// a x b, complex by real.
Vec3c CRCROS(const Vec3c& a, const Vec3& b);

/// A' v.
Vec6c CMUL33(const Mat6& a, const Vec6c& v);

/// Motion at the point `p` of a body whose motion about `reference` is given.
Vec6c LOCMOT(const Vec3& p, const Vec3& reference, const Vec6c& motion);
/// Its vertical component alone.
cplx vertical_motion(const Vec3& p, const Vec3& reference, const Vec6c& motion);

/// Force and moment about the point `from`, with the moment taken about `to`.
Vec6c COFF33(const Vec6c& load, const Vec3& from, const Vec3& to);

// Element matrices ------------------------------------------------------------------------------------------------

/// Matrix about the origin of a point-like element at `r` with the coefficients `scale * local` along its own axes,
/// which are the rows of `axes`.
Mat6 ELMAT6(real scale, const Vec3& local, const Vec3& r, const Mat3& axes);

/// Scales the four blocks of a square matrix: upper left by s1, both off the diagonal by s2, lower right by s3. With
/// an odd size the lower right block is the larger one.
template <int N>
void SCLBLK(Fixed<real, N, N>& a, real s1, real s2, real s3) {
    for (int j = 0; j < N; ++j)
        for (int i = 0; i < N; ++i) a(i, j) *= (i < N / 2) != (j < N / 2) ? s2 : i < N / 2 ? s1 : s3;
}

/// Element (i, j, k) of an array of 6 by `ld` by any number, counted from 0.
inline real GET66E(int i, int j, int k, std::span<const real> a, int ld) {
    return a[std::size_t(i) + 6 * (std::size_t(j) + std::size_t(k) * std::size_t(ld))];
}

}  // namespace numerics
