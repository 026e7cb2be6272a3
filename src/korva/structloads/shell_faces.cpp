#include "korva/structloads/shell_faces.h"

#include <algorithm>
#include <cmath>

#include "interfacefile/element_faces.h"
#include "interfacefile/model.h"

namespace korva {

namespace {

constexpr real least_area = 1e-6f;

double triangle(const Vec3& a, const Vec3& b, const Vec3& c) {
    return 0.5 * norm(cross(as<double>(b - a), as<double>(c - b)));
}

/// Area of a polygon, split from its first corner.
double polygon(std::span<const Vec3> corners) {
    double area = 0;
    for (std::size_t i = 2; i < corners.size(); ++i) area += triangle(corners[0], corners[i - 1], corners[i]);
    return area;
}

}  // namespace

void FACGEO(ShellFace& face) {
    const std::span<const Vec3> corners = std::span(face.corner).first(face.corners);
    face.centre = {};
    for (const Vec3& c : corners) face.centre += (1 / real(face.corners)) * c;
    face.area = real(polygon(corners));
    // Where two corners fall together, the next ones give the normal.
    for (int k = 0; k < face.corners; ++k) {
        const auto at = [&](int i) { return corners[(k + i) % face.corners]; };
        face.normal = cross(at(1) - at(0), at(2) - at(1));
        if (norm(face.normal) >= 1e-5f) break;
    }
    if (const real length = norm(face.normal); length > 0) face.normal *= (face.mirrored ? -1 : 1) / length;
}

Status marked_faces(int element, bool mirrored, std::vector<ShellFace>& faces) {
    faces.clear();
    const interfacefile::Element e = interfacefile::GEOELE(element);
    if (e.type == 4 || e.type == 15) return {};  // beams
    const int code = interfacefile::GEOBEU(element);
    if (code == 0) return {};
    interfacefile::MarkedFaces marked;
    if (Status s = interfacefile::LOACON(e.type, e.nodes, code, marked); !s.done()) return s;
    for (const interfacefile::ElementFace& from : marked) {
        ShellFace& face = faces.emplace_back();
        face.element = element;
        face.code = from.number;
        if (marked.of_type > 1) {  // a solid: one decimal digit for each face
            face.code = 1;
            for (int i = from.number; i < marked.of_type; ++i) face.code *= 10;
        }
        face.side = marked.side < 1 ? -1 : 1;
        face.mirrored = mirrored;
        for (int node : from.nodes()) face.node[face.nodes++] = interfacefile::GEONOD(node).at;
        for (int corner : from.corner)
            if (corner > 0) face.corner[face.corners++] = interfacefile::GEONOD(corner).at;
        FACGEO(face);
    }
    return {};
}

real WETFRC(const ShellFace& face, const PressureTransfer& transfer, real level) {
    if (face.area < least_area) return -1;
    const std::span<const Vec3> corners = std::span(face.corner).first(face.corners);
    std::array<real, 4> height{};
    for (int i = 0; i < face.corners; ++i) height[i] = transfer.height(corners[i]) - level;
    const std::span<const real> heights = std::span(height).first(face.corners);
    if (std::ranges::all_of(heights, [](real h) { return h <= 0; })) return 1;
    if (std::ranges::all_of(heights, [](real h) { return h >= 0; })) return 0;

    const real close = 0.0001f * std::sqrt(face.area);
    std::vector<Vec3> wet;
    for (int i = 0; i < face.corners; ++i) {
        const int next = (i + 1) % face.corners;
        const real from = height[i], to = height[next];
        if (from <= close) wet.push_back(corners[i]);
        if ((from < -close && to > close) || (from > close && to < -close))
            wet.push_back(corners[i] + (from / (from - to)) * (corners[next] - corners[i]));
    }
    return std::min(real(polygon(wet) / face.area), 1.0f);
}

}  // namespace korva
