/*
 * Turns the pressure marks of one element into faces with corners, area and normal, and finds how
 * much of such a face lies under the surface of a liquid. marked_faces reads whatever superelement
 * and load case are selected in the interface file, so both must be set before the call, and it
 * completes each face through FACGEO. WETFRC relies on the area stored there.
 */
#include "korva/structloads/shell_faces.h"

#include <algorithm>
#include <cmath>

#include "core/hull/panels.h"
#include "interfacefile/element_faces.h"
#include "interfacefile/model.h"

namespace korva {

namespace {

constexpr real least_area = 1e-6f;

/// Area of a polygon along its normal by the right-hand rule. That of a twisted one is what a pressure on it pushes.
Vec3d vector_area(std::span<const Vec3> corners) {
    // A fan of triangles from the first corner; with fewer than three corners the sum stays zero.
    Vec3d area;
    for (std::size_t i = 2; i < corners.size(); ++i)
        area += 0.5 * cross(as<double>(corners[i - 1] - corners[0]), as<double>(corners[i] - corners[0]));
    return area;
}

}  // namespace

void FACGEO(ShellFace& face) {
    core::PanelVertices corners;  // a triangle repeats its last one
    for (int i = 0; i < 4; ++i) corners[i] = face.corner[std::min(i, face.corners - 1)];
    core::Panel flat;
    (void)core::PANGEO(corners, core::PanelSize::area, flat);
    face.centre = flat.centre;
    face.area = flat.area();
    // Corners of a mirrored occurrence run the other way round, so the sign changes with them and
    // the normal points into the liquid in both cases.
    face.normal = (face.mirrored ? 1 : -1) * flat.normal();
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
        // Face 2 of 6 gives 1 with four zeros, 10000, and face 6 gives 1.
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
    // This test comes first, so a face lying exactly in the surface, with all heights 0, counts as
    // wet.
    if (std::ranges::all_of(heights, [](real h) { return h <= 0; })) return 1;
    if (std::ranges::all_of(heights, [](real h) { return h >= 0; })) return 0;

    // Corners this near the surface count as on it: they are kept and their edges are not cut,
    // which would add a second point beside them. For a square of side 2 with heights -0.5, -0.5,
    // 1.5 and 1.5, two edges are cut a quarter of the way up, and the share is 0.25.
    const real close = 0.0001f * std::sqrt(face.area);
    std::vector<Vec3> wet;
    for (int i = 0; i < face.corners; ++i) {
        const int next = (i + 1) % face.corners;
        const real from = height[i], to = height[next];
        if (from <= close) wet.push_back(corners[i]);
        if ((from < -close && to > close) || (from > close && to < -close))
            wet.push_back(corners[i] + (from / (from - to)) * (corners[next] - corners[i]));
    }
    return std::min(real(norm(vector_area(wet))) / face.area, 1.0f);
}

}  // namespace korva
