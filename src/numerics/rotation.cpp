#include "numerics/rotation.h"

#include <cmath>

#include "numerics/dense.h"

namespace numerics {

Mat3 ROTMAX(Axis axis, real degrees) {
    const real angle = degrees * (3.1415927f / 180), c = std::cos(angle), s = std::sin(angle);
    const int i = int(axis), j = (i + 1) % 3, k = (i + 2) % 3;
    Mat3 r;
    r(i, i) = 1;
    r(j, j) = r(k, k) = c;
    r(k, j) = s;
    r(j, k) = -s;
    return r;
}

Mat3 REFLMX(Axis axis) {
    Mat3 r = Mat3::identity();
    r(int(axis), int(axis)) = -1;
    return r;
}

bool ORTCHK(const Mat3& m, real tolerance) {
    const Mat3 d = transpose(m) * m - Mat3::identity();
    for (real x : d.values())
        if (!(std::abs(x) <= tolerance)) return false;
    return true;
}

Mat3 rotation_part(const Mat4& m) {
    Mat3 r;
    for (int j = 0; j < 3; ++j)
        for (int i = 0; i < 3; ++i) r(i, j) = m(i, j);
    return r;
}

// With i, j, k the axes in the order of application and a, b, c their angles, a cyclic order (x y z, y z x, z x y) has
//   w(k,i) = -sin b,  w(k,j) = cos b sin a,  w(k,k) = cos b cos a,  w(j,i) = sin c cos b,  w(i,i) = cos c cos b.
// In the other three orders every sine has the opposite sign.
RotationAngles ROTANG(const Mat3& t, int sequence, real tolerance, real angle_tolerance) {
    static constexpr int orders[6][3] = {{0, 1, 2}, {2, 0, 1}, {1, 2, 0}, {0, 2, 1}, {1, 0, 2}, {2, 1, 0}};

    RotationAngles result;
    result.determinant = DETLU(view(t));
    result.reflection = result.determinant < 0;
    if (!ORTCHK(t, tolerance)) {
        result.status = {-3};
        return result;
    }
    if (sequence < 1 || sequence > 6) {
        result.status = {-4};
        return result;
    }
    const Mat3 w = result.reflection ? t * REFLMX(Axis::z) : t;
    const auto [i, j, k] = orders[sequence - 1];
    const real sign = sequence <= 3 ? 1.0f : -1.0f;

    // Adding 0 turns -0 into +0, so that a half turn is 180 and not -180.
    const auto angle = [&](real sine, real cosine) { return std::atan2(sign * sine + 0.0f, cosine) * 57.295776f; };
    const real sin_b = -w(k, i), cos_b = std::hypot(w(i, i), w(j, i));
    std::array<real, 3> by_axis{};
    by_axis[j] = angle(sin_b, cos_b);
    if (cos_b > 0.017453292f * angle_tolerance) {
        by_axis[i] = angle(w(k, j), w(k, k));
        by_axis[k] = angle(w(j, i), w(i, i));
    } else {
        by_axis[i] = angle(w(i, j) / sin_b, w(j, j));
    }
    result.x = by_axis[0];
    result.y = by_axis[1];
    result.z = by_axis[2];
    return result;
}

}  // namespace numerics
