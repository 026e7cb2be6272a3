// What the pairs of waves need of the first order, kept period by period in a scratch file.
#pragma once

#include <optional>
#include <vector>

#include "core/equations/scratch.h"
#include "vizuv/firstorder/flow.h"
#include "vizuv/secondorder/far_waves.h"
#include "vizuv/secondorder/surface_waves.h"

namespace vizuv {

/// The first order of one period, for waves of unit amplitude.
struct FirstOrderFields {
    BodyFlow flow;         ///< pressure and velocity on the whole body, the incident wave with them
    Matrix<cplx> motions;  ///< a row for each radiation solution, a column for each heading
    FieldFlow points;      ///< at the field points, when their second order is wanted
    SurfaceWaves surface;  ///< on the free surface around the hull, when the second-order potential is wanted
};

class FirstOrderStore {
public:
    /// Refers to the run, whose input is complete.
    explicit FirstOrderStore(const Run& run);

    /// Opens the scratch file for the periods that the pairs use, and integrates once what the free surface needs.
    Status PBCHCK();

    /// Whether a pair uses the period.
    bool wants(int period) const { return std::size_t(period) < periods_.size() && periods_[period].wanted; }

    /// Keeps the first order of a period. `depth` is what HGRN98 has prepared for its wave.
    Status ST1ORD(int period, const Response& response, const core::GreenDepth& depth, BodyFlow flow);

    /// Brings back the two periods of a pair. For a difference the second one comes conjugated, all of it: products of
    /// the two fields are plain after that.
    Status RD1ORD(const WavePair& pair, FirstOrderFields& first, FirstOrderFields& second);

    /// The waves of a period far from the hull, by heading; never conjugated.
    const std::vector<FarWave>& far_waves(int period) const { return periods_[period].far; }

    /// Between the hull and the free surface, when the second-order potential is wanted.
    const core::SurfaceInfluence& influence() const { return *influence_; }

private:
    struct Shape {
        std::int64_t rows, cols;
    };
    struct Period {
        bool wanted = false;
        std::int64_t position = 0;  ///< in the file
        std::vector<FarWave> far;
    };
    Status write(int period, FirstOrderFields& fields);
    Status read(int period, FirstOrderFields& fields);

    const Run& run_;
    core::ScratchFile file_{15};
    std::vector<Period> periods_;
    int headings_ = 1;
    std::vector<Shape> shapes_;  ///< of the matrices, the same for all periods
    std::optional<core::SurfaceInfluence> influence_;
};

}  // namespace vizuv
