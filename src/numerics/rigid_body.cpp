/*
 * Builds the matrices that carry points, motions, loads and 6x6 matrices between axes and
 * reference points, and applies them. One angle-to-matrix helper feeds both the 4x4
 * transformations and, transposed, the 6x6 ones, while the skew matrix supplies the blocks that
 * couple translation with rotation. Motions and loads given as vectors skip the matrices and are
 * shifted by a cross product with the offset. The functions keep no state between calls. Brace
 * lists fill a matrix column by column, so each printed row of three is a column.
 */
#include "numerics/rigid_body.h"

#include <cmath>

#include "numerics/dense.h"

namespace numerics {
namespace {

Vec3 head(const Vec6& v) { return {{v[0], v[1], v[2]}}; }

/// Sets the 3x3 block of `m` that begins at (row, col).
void set_block(Mat6& m, int row, int col, const Mat3& block) {
    for (int j = 0; j < 3; ++j)
        for (int i = 0; i < 3; ++i) m(row + i, col + j) = block(i, j);
}

double determinant(const Mat3& m) {
    const Mat3d d = as<double>(m);
    const Vec3d x{{d(0, 0), d(1, 0), d(2, 0)}}, y{{d(0, 1), d(1, 1), d(2, 1)}}, z{{d(0, 2), d(1, 2), d(2, 2)}};
    // The triple product of the columns, in double because TRAN6A acts on its sign and on an exact
    // zero.
    return dot(x, cross(y, z));
}

/// Turns about x by `ax`, then about y by `ay`, then about z by `az`.
Mat3 turned(real ax, real ay, real az) {
    const real cx = std::cos(ax), sx = std::sin(ax), cy = std::cos(ay), sy = std::sin(ay), cz = std::cos(az),
               sz = std::sin(az);
    return {{cy * cz, cy * sz, -sy,                                    //
             sx * sy * cz - cx * sz, sx * sy * sz + cx * cz, cy * sx,  //
             cx * sy * cz + sx * sz, cx * sy * sz - sx * cz, cy * cx}};
}

}  // namespace

Mat4 TRFANG(const Vec3& translation, real az, real ay, real ax) {
    // The angles arrive in the order z, y, x but `turned` takes x, y, z; all are `real`, so a
    // mix-up would still compile.
    const Mat3 r = turned(ax, ay, az);
    Mat4 t = Mat4::identity();
    for (int i = 0; i < 3; ++i) {
        for (int j = 0; j < 3; ++j) t(i, j) = r(i, j);
        t(i, 3) = translation[i];
    }
    return t;
}

Vec3 transform(const Mat4& m, const Vec3& p) {
    Vec3 q;
    for (int i = 0; i < 3; ++i) q[i] = m(i, 0) * p[0] + m(i, 1) * p[1] + m(i, 2) * p[2] + m(i, 3);
    return q;
}

Vec3 turn_back(const Mat4& m, const Vec3& p) {
    Vec3 q;
    for (int i = 0; i < 3; ++i) q[i] = m(0, i) * p[0] + m(1, i) * p[1] + m(2, i) * p[2];
    return q;
}

Vec3 transform_back(const Mat4& m, const Vec3& p) {
    // Inverts the whole 4x4 matrix, so the 3x3 part need not be orthonormal, unlike in
    // `turn_back`, which merely transposes.
    Mat4 inverse;
    (void)MATINV(view(m), view(inverse));  // a stored transformation is regular
    return transform(inverse, p);
}

Mat3 SKEWMX(const Vec3& v) { return {{0, v[2], -v[1], -v[2], 0, v[0], v[1], -v[0], 0}}; }

Mat6 TRAN6A(const Mat3& r, const Vec3& position) {
    const double det = determinant(r);
    Mat6 t;
    if (det == 0) return t;
    set_block(t, 0, 0, r);
    set_block(t, 0, 3, -(r * SKEWMX(position)));
    // Rotations are axial vectors: mirroring z, diag(1, 1, -1), must give (-rx, -ry, rz), which is
    // -R. The coupling block yields translations and keeps its sign.
    set_block(t, 3, 3, det > 0 ? r : -r);
    return t;
}

Mat6 TRAN6A(const Vec6& position) {
    return TRAN6A(transpose(turned(position[3], position[4], position[5])), head(position));
}

// Elements 3 and 5 of `position` are ignored, also for BODTR6, which builds on this.
Mat6 TRAN6Y(const Vec6& position) { return TRAN6A(transpose(turned(0, position[4], 0)), head(position)); }

Status TRAN66(const Mat6& a, Mat6& b) {
    b = transpose(a);
    const Mat6 d = Mat6::identity() - a * b;
    real sum = 0;
    for (real x : d.values()) sum += x * x;
    // The root of the summed squares is divided by 36, so -1 needs a total deviation above 0.36
    // and 0 one below 0.000036.
    const real error = std::sqrt(sum) / 36;
    return {error > 0.01f ? -1 : error < 1.0e-6f ? 0 : 1};
}

Mat6 transform(const Mat6& g, const Mat6& a) { return g * (a * transpose(g)); }

// A force acts on the axes the other way round than a motion: its matrix [R, 0; -R S(r), R] has the two coupling blocks
// of the motion's matrix exchanged.
Mat6 BODTR6(const Vec6& position, const Mat6& a) {
    Mat6 x = TRAN6Y(position);
    // The lower left block is zero before the swap, so this moves the coupling block down and
    // leaves zeros above.
    for (int j = 0; j < 3; ++j)
        for (int i = 0; i < 3; ++i) std::swap(x(i, j + 3), x(i + 3, j));
    return x * a;
}

Vec3c CRCROS(const Vec3c& a, const Vec3& b) {
    return {{a[1] * b[2] - a[2] * b[1], a[2] * b[0] - a[0] * b[2], a[0] * b[1] - a[1] * b[0]}};
}

Vec6c CMUL33(const Mat6& a, const Vec6c& v) {
    Vec6c c;
    for (int j = 0; j < 6; ++j)
        for (int i = 0; i < 6; ++i) c[j] += a(i, j) * v[i];
    return c;
}

Vec6c LOCMOT(const Vec3& p, const Vec3& reference, const Vec6c& motion) {
    const Vec3c turn = CRCROS({{motion[3], motion[4], motion[5]}}, p - reference);
    Vec6c m = motion;
    for (int i = 0; i < 3; ++i) m[i] += turn[i];
    return m;
}

cplx vertical_motion(const Vec3& p, const Vec3& reference, const Vec6c& motion) {
    // The z row of LOCMOT written out; the height difference between the points drops out.
    return motion[2] + motion[3] * (p[1] - reference[1]) - motion[4] * (p[0] - reference[0]);
}

Vec6c COFF33(const Vec6c& load, const Vec3& from, const Vec3& to) {
    // A unit force along z, moved from the origin to (1, 0, 0), adds a moment of +1 about y.
    const Vec3c change = CRCROS({{load[0], load[1], load[2]}}, to - from);  // F x d = -d x F
    Vec6c moved = load;
    for (int i = 0; i < 3; ++i) moved[i + 3] += change[i];
    return moved;
}

Mat6 ELMAT6(real scale, const Vec3& local, const Vec3& r, const Mat3& axes) {
    Mat3 scaled = axes;  // diag(scale * local) T
    for (int j = 0; j < 3; ++j)
        for (int i = 0; i < 3; ++i) scaled(i, j) *= scale * local[i];
    // With m = T' diag T symmetric, the transpose of S m equals m S', so the assembled matrix is
    // symmetric too.
    const Mat3 m = transpose(axes) * scaled, s = SKEWMX(r), sm = s * m;

    Mat6 a;
    set_block(a, 0, 0, m);
    set_block(a, 3, 0, sm);
    set_block(a, 0, 3, transpose(sm));
    set_block(a, 3, 3, sm * transpose(s));
    return a;
}

}  // namespace numerics
