// A barge of 20 x 10 m with a draught of 5 m in the run data store, as the input step leaves it: square panels, the
// origin in the middle of the waterline.
#pragma once

#include <cmath>

#include "core/hull/panels.h"
#include "korva/store/run_data.h"
#include "korva/store/tanks.h"
#include "support/any_number.h"
#include "support/run_store.h"

namespace korva {

constexpr real barge_length = 20, barge_volume = 1000;

/// Square panels on the floor and the walls of a box, over `scale`; normals point into the box or out of it.
inline std::vector<core::PanelVertices> open_box(const Vec3& low, const Vec3& high, real scale, bool inwards,
                                                 real size = 1) {
    std::vector<core::PanelVertices> panels;
    for (int axis = 0; axis < 3; ++axis)
        for (int side = 0; side < (axis == 2 ? 1 : 2); ++side) {
            const int u = (axis + 1) % 3, v = (axis + 2) % 3;
            for (real a = low[u]; a < high[u] - 0.5f; a += size)
                for (real b = low[v]; b < high[v] - 0.5f; b += size) {
                    core::PanelVertices panel;
                    const real corners[4][2] = {{a, b}, {a, b + size}, {a + size, b + size}, {a + size, b}};
                    for (int k = 0; k < 4; ++k) {
                        const int corner = (side == 0) == inwards ? k : 3 - k;
                        panel[k][axis] = (side ? high : low)[axis] / scale;
                        panel[k][u] = corners[corner][0] / scale;
                        panel[k][v] = corners[corner][1] / scale;
                    }
                    panels.push_back(panel);
                }
        }
    return panels;
}

/// Drops what lies in a plane of symmetry or behind it.
inline void keep_half(std::vector<core::PanelVertices>& panels, int axis) {
    std::erase_if(panels, [axis](const core::PanelVertices& p) {
        return (p[0][axis] + p[1][axis] + p[2][axis] + p[3][axis]) < 1e-4f;
    });
}

struct Barge {
    int panels = 0, images = 1;

    explicit Barge(bool half_x = false, bool half_y = false, real size = 1) {
        std::vector<core::PanelVertices> hull = open_box({{-10, -5, -5}}, {{10, 5, 0}}, barge_length, true, size);
        if (half_x) keep_half(hull, 0);
        if (half_y) keep_half(hull, 1);
        panels = int(hull.size());
        images = (1 + half_x) * (1 + half_y);
        std::vector<real> vertices;
        for (const core::PanelVertices& panel : hull)
            for (int c = 0; c < 3; ++c)
                for (const Vec3& v : panel) vertices.push_back(v[c]);
        put_record(Record::panel_vertices, {1}, vertices);
        put_record(Record::body_origins, {1}, std::vector<real>(60));
        std::vector<real> model = placed_by(Mat4::identity());
        put_record(Record::body_placements, {1}, model);
        model[placement::symmetry_x] = half_x;
        model[placement::symmetry_y] = half_y;
        put_record(Record::model_placements, {1, 1}, model);

        const std::vector<real> frequency{0.8f};
        const std::vector<int> first{1}, count{panels};
        EXPECT_TRUE(INARRC(RealRow::frequencies, frequency).done() && INIARC(IntegerRow::solved_place, first).done());
        EXPECT_TRUE(INIARC(IntegerRow::body_panels, count).done() && ININTC(Integer::headings, 1).done());
        const std::pair<Real, real> parameters[] = {{Real::length, barge_length},
                                                    {Real::gravity, 9.80665f},
                                                    {Real::density, 1025},
                                                    {Real::displacement, barge_volume},
                                                    {Real::frequency_unit, std::sqrt(9.80665f / barge_length)}};
        for (const auto& [which, value] : parameters) EXPECT_TRUE(INREAC(which, value).done());
    }

    /// Any pressures at all, in wave 1 and heading 1.
    void put_pressures(Record type = Record::panel_pressures) const {
        std::minstd_rand random(7);
        for (int image = 1; image <= images; ++image) {
            std::vector<cplx> pressures(panels);
            for (cplx& p : pressures) p = {any_number(random), any_number(random)};
            put_record(type, {1, 1, image, 1}, reals(std::span<const cplx>(pressures)));
        }
    }
};

/// An open tank in body 1, filled up to `level`.
inline Tank box_tank(const Vec3& low, const Vec3& high, real density) {
    Tank tank;
    tank.density = density;
    tank.level = high[2];
    for (const core::PanelVertices& panel : open_box(low, high, barge_length, false))
        core::PANGEO(panel, core::PanelSize::area, tank.panels.emplace_back());
    return tank;
}

}  // namespace korva
