// What a slow velocity of the hull takes of the Green function: how it changes with the wave number K, and its values
// on the free surface. Runs of panels at a time, at a point that is seen from the panels themselves.
#pragma once

#include <array>
#include <vector>

#include "core/influence/influence_field.h"

namespace core {

/// Derivatives of the Green function G with K, at a fixed depth.
class FrequencySlopes {
public:
    FrequencySlopes(const std::vector<Panel>& panels, const Wave& wave);

    /// Before the first evaluation.
    Status prepare();

    /// With (x, y) the point and (s, t) a source, integrates over each panel, with D = dG/dK,
    ///     A1  -2i dD/dx    A2  -2i dD/dy    A3  -2i K (s dD/dy - t dD/dx)
    ///     A4 to A6  these three differentiated along the normal of the panel
    ///     A7  D            A8  D differentiated along the normal
    /// `to` has these eight in their order.
    Status RNKFIN(const Vec3& p, std::int64_t first, int count, std::span<const Plane> to);

private:
    /// Points of panels, by component; normals and weights with the area that each one stands for.
    struct Sources {
        Array<real> x, y, depth, nx, ny, nz, weight;

        explicit Sources(std::int64_t size);
        void set(std::int64_t at, const Panel& panel, const Vec3& point, real area);
    };
    /// Two wave numbers beside K.
    struct Step {
        std::array<real, 2> K{};
        std::array<GreenDepth, 2> depth{};
    };

    bool evaluate(const Sources& from, std::int64_t first, int count, const Vec3& p, std::span<const Plane> to);
    void take_difference(const Step& step, const Sources& from, std::int64_t first, int count, const Vec3& p, bool far);

    const std::vector<Panel>& panels_;
    const Wave& wave_;
    Sources centres_, gauss_;
    std::array<Step, 2> steps_;
    Array<real> R_, cx_, cy_, X_, Y1_, Y2_;
    Array<std::uint8_t> code_;
    std::array<GreenValues, 2> green_;
    std::array<ComplexColumn, 5> slope_;  ///< D, then its derivatives dR, dz, dRdz and dzdz; z is the source's height
    Matrix<real> near_;
};

/// The Green function of hull panels at points of the free surface.
class SurfacePointInfluence {
public:
    SurfacePointInfluence(const std::vector<Panel>& panels, const Wave& wave, const GreenDepth& depth);

    /// For each panel the integral of G, that of its derivative along the normal, and the second vertical derivative of
    /// the first.
    Status FSGRNI(const Vec3& p, std::int64_t first, int count, std::span<const Plane> to);

private:
    void add_bed(const Vec3& p, std::int64_t first, int count, Plane to);

    const std::vector<Panel>& panels_;
    const Wave& wave_;
    const GreenDepth& depth_;
    const Wave deep_wave_;
    const GreenDepth deep_;
    FieldInfluence whole_, deep_whole_;

    // With a sea bed only.
    std::vector<SourcePoints> gauss_;
    Array<real> deep_values_, X_, cx_, cy_, Y1_;  ///< Y1 is 0 at the surface
    Array<std::uint8_t> code_;
    GreenValues bed_, open_;
};

}  // namespace core
