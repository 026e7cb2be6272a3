// The wave part of a tile of the influence matrices: a batch of borders against some sources, small enough to stay in
// the cache from the evaluation of the Green function to the finished entries.
#pragma once

#include <array>
#include <vector>

#include "core/influence/influence_batch.h"
#include "core/influence/influence_loops.h"

namespace core {

inline constexpr int tile_width = 128, tile_pairs = tile_width * batch_size;

struct Tile {
    std::int64_t border = 0;  ///< the first of its borders
    std::int64_t source = 0;  ///< the first of its sources
    int borders = 0, sources = 0;
};

/// The entries of a tile that belong into the rows of the matrix and those for its columns. Pair (r, j) stands at
/// r * tile_width + j. Source integrals are without scale and area.
struct TileEntries {
    explicit TileEntries(std::size_t kinds);
    TileEntries(TileEntries&&) = default;  // the planes lie in the memory

    Array<real> memory;
    std::array<Plane, most_entry_kinds> row, column;
};

/// Where the Green function is evaluated for all panels, with lengths times `scale`: at the centroids or, with
/// `quadrature`, at one point of the Gauss rule.
struct SourcePoints {
    Array<real> x, y, depth;
    std::array<Array<real>, 3> n;  ///< normal times weight and scale squared
    Array<real> weight;            ///< times scale squared
    Array<real> share;             ///< weight over area

    SourcePoints(const std::vector<Panel>& panels, real scale, bool quadrature = false, std::size_t point = 0);
};

/// Evaluates tiles for one wave. Lengths are times `scale`: K, or 1 at the limits of the frequency range.
class WaveTile {
public:
    WaveTile(const InfluenceModel& model, const Wave& wave, const GreenDepth& depth);

    real scale() const { return scale_; }

    /// The entries that one image gives.
    TileEntries& image(const Tile& tile, std::size_t image, PairCodes& codes);

private:
    void evaluate(const Tile& tile, int image, const SourcePoints& run, const SourcePoints& single);
    void evaluate_limit(std::int64_t pairs);
    void add_rows(const Tile& tile, const SourcePoints& sources, bool add, TileEntries& entries);
    void add_columns(const Tile& tile, int image, const SourcePoints& sources, bool add, TileEntries& entries);
    void turn_surface_image(const Tile& tile, int image, TileEntries& entries);

    const InfluenceModel& model_;
    const GreenDepth& depth_;
    const Frequency frequency_;
    const real scale_;
    SourcePoints centres_;
    std::vector<SourcePoints> gauss_;
    Array<real> X_, Y1_, Y2_, cx_, cy_;
    Array<std::uint8_t> code_;
    GreenValues green_;
    std::vector<TileEntries> entries_;  ///< of each image
};

}  // namespace core
