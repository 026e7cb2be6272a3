/*
 * Finds the local axes of a flat shell from its nodes in space and does the plane geometry that
 * follows in them. COPL80 takes its axes from DIRC30 and carries the nodes over; QJIN30 sums the
 * slopes of Bilinear over the corners, and quarter cuts a quadrilateral at its centroid. The areas
 * have a sign, positive for corners that run counter-clockwise. DIRC30 and COPL80 print their
 * failures as well as returning them.
 */
#include "korva/femass/plane_elements.h"

#include <string>

#include "datamanager/storage/message_log.h"
#include "frame/process.h"
#include "korva/femass/element_geometry.h"

namespace korva {
namespace {

Status bad_shape(std::initializer_list<std::string_view> reasons) {
    const Status status{-3};
    frame::print_file().write("(A)", "");
    std::string line = " *** ERROR *** Bad element shape ";
    datamanager::PRTLIN(line);
    for (const std::string_view reason : reasons) {
        line = std::string(15, ' ') + std::string(reason);
        datamanager::PRTLIN(line);
    }
    frame::print_file().write("(/,' *** ERROR RETURN FROM DIRC30 ',/,5X,'ERROR FLAG =',I5)", status.code);
    return status;
}

}  // namespace

Status DIRC30(std::span<const Vec3> nodes, Mat3d& axes) {
    constexpr double smallest = 1e-6;  // in the model's unit of length
    const Vec3d origin = as<double>(nodes[0]);
    const Vec3d along = as<double>(nodes[1]) - origin;
    const double length = norm(along);
    // The negated comparison also refuses a length that is not a number. axes is written after
    // both tests, so a failure leaves it as it was.
    if (!(length >= smallest)) return bad_shape({"Local X-axis cannot be defined ", "Coinciding nodes "});
    const Vec3d x = 1 / length * along, normal = cross(x, as<double>(nodes[2]) - origin);
    // x has length 1, so this is the distance of node 3 from the line through nodes 1 and 2:
    // (0,0,0), (2,0,0), (1,3,0) give the normal (0,0,3) and the distance 3.
    const double distance = norm(normal);
    if (!(distance >= smallest))
        return bad_shape({"Local Z-axis cannot be defined ", "Coinciding nodes or three nodes on a straight line"});
    const Vec3d z = 1 / distance * normal;
    axes = from_rows(x, cross(z, x), z);
    return {};
}

Status COPL80(std::span<const Vec3> nodes, Mat3d& axes, std::span<Vec3d> local) {
    if (DIRC30(nodes, axes).done()) {
        // local needs room for as many entries as there are nodes.
        for (std::size_t k = 0; k < nodes.size(); ++k) local[k] = axes * (as<double>(nodes[k]) - as<double>(nodes[0]));
        return {};
    }
    const Status status{-2};
    frame::print_file().write("(/,/,/,' *** ERROR RETURN FROM COPL80 ***',/,5X,'ERROR FLAG =',I3)", status.code);
    return status;
}

Bilinear::Bilinear(double xi, double eta) {
    constexpr double at_xi[] = {-1, 1, 1, -1}, at_eta[] = {-1, -1, 1, 1};
    for (std::size_t k = 0; k < 4; ++k) {
        const double f = 1 + at_xi[k] * xi, g = 1 + at_eta[k] * eta;
        n[k] = f * g / 4;
        by_xi[k] = at_xi[k] * g / 4;
        by_eta[k] = at_eta[k] * f / 4;
    }
}

PlaneJacobian QJIN30(const Quadrilateral& q, double xi, double eta) {
    const Bilinear shape(xi, eta);
    PlaneJacobian j{};
    for (std::size_t k = 0; k < 4; ++k) {
        j.x_xi += shape.by_xi[k] * q.x[k];
        j.y_xi += shape.by_xi[k] * q.y[k];
        j.x_eta += shape.by_eta[k] * q.x[k];
        j.y_eta += shape.by_eta[k] * q.y[k];
    }
    return j;
}

double area(const Triangle& t) {
    return (t.x[0] * (t.y[1] - t.y[2]) + t.x[1] * (t.y[2] - t.y[0]) + t.x[2] * (t.y[0] - t.y[1])) / 2;
}

double area(const Quadrilateral& q) {
    // Half the cross product of the diagonals; for the unit square (1 * 1 + 1 * 1) / 2 = 1.
    return ((q.x[2] - q.x[0]) * (q.y[3] - q.y[1]) - (q.x[1] - q.x[3]) * (q.y[0] - q.y[2])) / 2;
}

std::array<double, 2> centroid(const Quadrilateral& q) {
    double x = 0, y = 0;
    for (std::size_t k = 0; k < 4; ++k) {
        const std::size_t next = (k + 1) % 4;
        const double twice = q.x[k] * q.y[next] - q.x[next] * q.y[k];
        x += (q.x[k] + q.x[next]) * twice;
        y += (q.y[k] + q.y[next]) * twice;
    }
    // The signs of the sums and of the area cancel, so either sense of the corners will do, but
    // the area must not be zero.
    return {x / (6 * area(q)), y / (6 * area(q))};
}

Triangle quarter(const Quadrilateral& q, std::size_t i) {
    const std::size_t next = (i + 1) % 4;
    const auto [x, y] = centroid(q);
    return {{q.x[i], q.x[next], x}, {q.y[i], q.y[next], y}};
}

}  // namespace korva
