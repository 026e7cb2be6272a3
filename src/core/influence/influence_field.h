// The influence of the panels on field points, which lie anywhere in the water.
#pragma once

#include <vector>

#include "core/hull/panel_integrals.h"
#include "core/hull/symmetry.h"
#include "core/influence/influence_tile.h"

namespace core {

/// Where the influence of a run of panels on a point goes: value, then the gradient at the point. Values and gradients
/// that are not wanted have null planes.
struct FieldEntries {
    std::array<Plane, 4> source;  ///< the Green function, integrated over the panel
    std::array<Plane, 4> dipole;  ///< its derivative along the panel's normal, integrated
    /// The derivative of the value with the height of the panel. Those with its x and y are minus the gradient at the
    /// point, times the signs of the image.
    Plane source_z;
};

/// What is integrated exactly over one panel near the field point.
struct NearTerms {
    int panel = 0;                        ///< its place in the run
    std::uint8_t code = green::complete;  ///< tells GRNVEC what it is
    double value = 0;
    Vec3d at_field, at_source;  ///< gradients with respect to the field point and the source point
    Vec3d dipole_at_field;      ///< gradient of the derivative along the panel's normal; only when wanted
};

/// Evaluates the influence of the panels at one wave frequency, near terms exactly and the rest at their centroids.
class FieldInfluence {
public:
    /// The logarithm can't be wanted together with gradients of dipoles.
    FieldInfluence(const std::vector<Panel>& panels, const Wave& wave, const GreenDepth& depth, PanelKernels wanted);

    /// Most panels of a run. The more there are, the less each one costs.
    static constexpr int max_run = 1024;

    /// Fills `entries` for image `code` of `count` panels from `first` on, at the field point `p`.
    Status FPRNKI(const Vec3& p, int code, std::int64_t first, int count, const FieldEntries& entries);

private:
    bool integrate(const Vec3& p, std::int64_t first, int count);
    void put_wave_part(const Mirror& mirror, real depth, std::int64_t first, int count, const FieldEntries& entries);
    void add_near_terms(const Mirror& mirror, std::int64_t first, const FieldEntries& entries);

    const std::vector<Panel>& panels_;
    const Wave& wave_;
    const GreenDepth& depth_;
    const PanelKernels wanted_;
    SourcePoints centres_;
    Array<real> limit_;  ///< squared distance, times K squared, up to which a panel is near
    Array<real> X_, Y_, cx_, cy_;
    Array<std::uint8_t> code_;
    GreenValues green_;
    std::vector<NearTerms> near_;
};

}  // namespace core
