// What the pairs of waves need of the first order, kept period by period in a scratch file.
#pragma once

#include <vector>

#include "core/equations/scratch.h"
#include "vizuv/secondorder/pairs.h"

namespace vizuv {

/// The first order of one period, for waves of unit amplitude.
struct FirstOrderFields {
    BodyFlow flow;         ///< pressure and velocity on the whole body, the incident wave with them
    Matrix<cplx> motions;  ///< a row for each radiation solution, a column for each heading
    FieldFlow points{};    ///< at the field points, when their second order is wanted
};

class FirstOrderStore {
public:
    /// Opens the scratch file for the periods that the pairs use.
    Status PBCHCK(const std::vector<WavePair>& pairs, std::size_t periods);

    /// Whether a pair uses the period.
    bool wants(int period) const { return std::size_t(period) < periods_.size() && periods_[period].wanted; }

    /// Keeps the first order of a period.
    Status ST1ORD(int period, FirstOrderFields& fields);

    /// Brings back the two periods of a pair. For a difference the second one comes conjugated, all of it: products of
    /// the two fields are plain after that.
    Status RD1ORD(const WavePair& pair, FirstOrderFields& first, FirstOrderFields& second);

private:
    struct Shape {
        std::int64_t rows, cols;
    };
    struct Period {
        bool wanted = false;
        std::int64_t position = 0;  ///< in the file
    };
    Status read(int period, FirstOrderFields& fields);

    core::ScratchFile file_{15};
    std::vector<Period> periods_;
    int headings_ = 1;
    std::vector<Shape> shapes_;  ///< of the matrices, the same for all periods
};

}  // namespace vizuv
