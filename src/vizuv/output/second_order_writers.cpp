// Results of a pair of waves. Those of a sum frequency and those of a difference frequency have a file each.
#include <numeric>

#include "vizuv/output/table.h"
#include "vizuv/output/writers.h"

namespace vizuv {

namespace {

using Degrees = std::array<real, 2>;

/// What the table and the files of an option have of their own.
struct PairResult {
    Option option;
    // PairTable picks one of the two by the kind of the pair, so a writer never has to tell sums
    // from differences itself.
    Numeric sum, difference;
    // The title follows directly on SUM-FREQUENCY or DIFFERENCE-FREQUENCY, so it must bring its
    // own leading blank.
    const char *title, *columns;
    int long_waves = 0;      ///< FarField::long_waves
    const char* blank = "";  ///< before the title
};

/// The table of one pair, with its lines in the numeric file.
class PairTable {
public:
    // The heading of the table is written on construction. The option decides whether the table
    // reaches the listing, but it has no say over the lines of the numeric file.
    PairTable(Run& run, const WavePair& pair, const PairResult& result)
        : table(run, result.option),
          run_(run),
          pair_(pair),
          file_(pair.kind == PairKind::sum ? result.sum : result.difference) {
        table.write("(//A,A,A)", result.blank, pair.kind == PairKind::sum ? "SUM-FREQUENCY" : "DIFFERENCE-FREQUENCY",
                    result.title);
    }

    /// Begins the block of a pair of headings.
    void begin(const HeadingPair& headings) {
        // Kept for result(), which puts the degrees on every numeric line. Call begin() before the
        // first result of each pair of headings; until then both are 0.
        degrees_ = {run_.headings[headings.first].degrees, run_.headings[headings.second].degrees};
        table.write("(A,2I5,A,2F10.1)", " Heading indices: ", headings.first + 1, headings.second + 1,
                    "  Headings (deg): ", degrees_);
    }

    /// Writes a line of the numeric file; its place stands behind periods and headings.
    template <class... Place>
    numerics::Amplitude result(cplx value, const Place&... place) {
        // A numeric line thus reads: two periods, two headings, the place, then modulus, phase,
        // real and imaginary part.
        const std::vector<core::Wave>& waves = run_.model.waves;
        return run_.numeric.result(file_, value, waves[pair_.first].period, waves[pair_.second].period, degrees_,
                                   place...);
    }

    Table table;

private:
    Run& run_;
    // Held by reference, so the pair must outlive this object.
    const WavePair& pair_;
    Numeric file_;
    Degrees degrees_{};
};

void tell_long_waves(int which, Table& table) {
    // The number is a sum of 1 for wave I, 2 for wave J and 4 for the second-order wave, and the
    // texts stand in that order from 1 on. For 5 = 1 + 4 the text is periods[4], "I,2nd".
    constexpr std::array periods{"    I     ", "    J     ", "  I,J     ", "   2nd    ",
                                 "  I,2nd   ", "  J,2nd   ", " I,J,2nd  "};
    // Besides meaning that nothing is to be told, 0 would give the index -1 below. Values above 7
    // have no text.
    if (which == 0) return;
    table.write("(10X,A,A)", "Long wavelength involved for the periods ", periods[which - 1]);
    table.write("(10X,A)", "Far-field free-surface integral is not included");
    table.write("(10X,A)", "Increase partition for this particular frequency pair");
}

/// One value for each mode (row) and pair of headings (column).
void write_modes(Run& run, const WavePair& pair, const core::SymmetryPlan& plan, const Matrix<cplx>& values,
                 const PairResult& result) {
    PairTable out(run, pair, result);
    tell_long_waves(result.long_waves, out.table);
    for (std::size_t n = 0; n < pair.headings.size(); ++n) {
        out.begin(pair.headings[n]);
        out.table.write("(/1X,A,A)", "     I", result.columns);
        for (std::int64_t row = 0; row < values.rows(); ++row) {
            // Rows follow the solutions of the plan, which need not be in the order of the modes,
            // so the plan translates: a stored mode of 4 is printed as 5. It must have an entry
            // for each row of values.
            const int mode = plan.mode[row] + 1;
            const numerics::Amplitude a = out.result(values(row, std::int64_t(n)), mode);
            // The table shows the phase in whole degrees; the numeric file gets a.phase and the
            // complex value itself.
            out.table.write("(I6,1P,E15.6,I15)", mode, a.modulus, a.degrees);
        }
        out.table.end_block();
    }
}

/// One value for each of these field points (row) and pair of headings (column).
void write_points(Run& run, const WavePair& pair, const std::vector<int>& points, const Matrix<cplx>& values,
                  const PairResult& result) {
    PairTable out(run, pair, result);
    for (std::size_t n = 0; n < pair.headings.size(); ++n) {
        out.begin(pair.headings[n]);
        out.table.write("(A)", result.columns);
        for (std::size_t k = 0; k < points.size(); ++k) {
            // Row k of values belongs to points[k], not to field point k; the two agree only when
            // the list holds all points in order.
            const Vec3& at = run.control.field_points[points[k]];
            // Field points are kept in the units of the user, but the free-surface data are in
            // units of the length scale: at a scale of 10 the point (20, 0, 0) is looked up as (2,
            // 0, 0). A point outside gets no line in either output, and k still moves on, so later
            // values keep their points.
            if (!run.surface.covers(1 / run.length() * at)) continue;
            // The number written is that of the field point, so numbers have gaps where points
            // were skipped or are not in the list.
            const numerics::Amplitude a = out.result(values(std::int64_t(k), std::int64_t(n)), points[k] + 1);
            out.table.write("(1P,3E12.2,2X,E17.5,0P,I16)", at, a.modulus, a.degrees);
        }
        out.table.end_block();
    }
}

constexpr const char* force_columns = "     Mod[F2(I)]     Pha[F2(I)]";
constexpr const char* point_columns = "      x           y           z         Mod[Pf(x,y,z)]  Pha[Pf(x,y,z)]";

}  // namespace

void OUTQF2(Run& run, const WavePair& pair, const core::SymmetryPlan& plan, const Matrix<cplx>& forces) {
    // No long_waves is given, so it stays 0 and the table carries no note on the far field.
    write_modes(run, pair, plan, forces,
                {.option = Option::quadratic_force,
                 .sum = Numeric::quadratic_force_sum,
                 .difference = Numeric::quadratic_force_difference,
                 .title = " QUADRATIC EXCITING FORCES AND MOMENTS",
                 .columns = force_columns});
}

void OUTIF2(Run& run, const WavePair& pair, const core::SymmetryPlan& plan, const Matrix<cplx>& forces,
            int long_waves) {
    // A long_waves other than 0 puts the note on the missing far-field integral once above all
    // headings; the values are written all the same.
    write_modes(run, pair, plan, forces,
                {.option = Option::indirect_force,
                 .sum = Numeric::indirect_force_sum,
                 .difference = Numeric::indirect_force_difference,
                 .title = " EXCITING FORCES AND MOMENTS-INDIRECT METHOD",
                 .columns = force_columns,
                 .long_waves = long_waves});
}

void OUTDF2(Run& run, const WavePair& pair, const core::SymmetryPlan& plan, const Matrix<cplx>& forces,
            int long_waves) {
    // Differs from OUTIF2 only in option, files and title, so a change to the layout in
    // write_modes reaches both.
    write_modes(run, pair, plan, forces,
                {.option = Option::direct_force,
                 .sum = Numeric::direct_force_sum,
                 .difference = Numeric::direct_force_difference,
                 .title = " EXCITING FORCES AND MOMENTS-DIRECT METHOD",
                 .columns = force_columns,
                 .long_waves = long_waves});
}

// Has its own loops instead of using write_points, because a place here is a quadrant and a panel,
// and the coordinates must be mirrored.
void OUTPB2(Run& run, const WavePair& pair, const Matrix<cplx>& pressure) {
    const PairResult result{.option = Option::second_body_pressure,
                            .sum = Numeric::body_pressure_sum,
                            .difference = Numeric::body_pressure_difference,
                            .title = " PRESSURE AT CENTROIDS OF BODY PANELS",
                            .columns = "  I       x           y           z            Mod[Pb(I)]   Pha[Pb(I)] ",
                            .blank = " "};
    PairTable out(run, pair, result);
    const std::vector<int>& codes = quadrants(run.model.plan);
    for (std::size_t n = 0; n < pair.headings.size(); ++n) {
        out.begin(pair.headings[n]);
        for (std::size_t q = 0; q < codes.size(); ++q) {
            const int quadrant = int(q) + 1;
            // A model without symmetry has a single quadrant and gets no such line, but its
            // numeric lines still carry quadrant 1.
            if (codes.size() == 4) out.table.write("(A,I1)", "  Second order pressure in quadrant No. ", quadrant);
            if (codes.size() == 2) out.table.write("(A,I1)", "  Second order pressure in half     No. ", quadrant);
            out.table.write("(A)", result.columns);
            // Columns hold all headings of the first quadrant, then all of the next. With 3 pairs
            // of headings, the second pair (n = 1) in the third quadrant (q = 2) is column 1 + 2 *
            // 3 = 7.
            const std::span<const cplx> values = pressure.col(std::int64_t(n + q * pair.headings.size()));
            for (std::size_t i = 0; i < values.size(); ++i) {
                // Panels are numbered through all bodies, and the count starts again at 1 in each
                // quadrant, so only quadrant and panel together name a place.
                const int panel = int(i) + 1;
                const numerics::Amplitude a = out.result(values[i], quadrant, panel);
                // Only the panels of the modelled part are stored. The centre is brought to the
                // units of the user and then reflected into the quadrant at hand.
                const Vec3 at = core::Mirror(codes[q])(run.length() * run.model.panels[i].centre);
                out.table.write("(I5,1P,3E12.2,5X,E13.5,I13)", panel, at, a.modulus, a.degrees);
            }
        }
        out.table.end_block();
    }
}

void OUTPF2(Run& run, const WavePair& pair, const Matrix<cplx>& pressure) {
    std::vector<int> points(run.control.field_points.size());
    // Pressure has a row for every field point, so the list is simply 0, 1, 2 and so on. Without
    // field points only the headings are written.
    std::iota(points.begin(), points.end(), 0);
    write_points(run, pair, points, pressure,
                 {.option = Option::second_field_pressure,
                  .sum = Numeric::field_pressure_sum,
                  .difference = Numeric::field_pressure_difference,
                  .title = " PRESSURE IN FLUID DOMAIN",
                  .columns = point_columns,
                  .blank = " "});
}

void OUTEL2(Run& run, const WavePair& pair, const Matrix<cplx>& elevation) {
    // Row k of elevation belongs to surface_points[k]. With surface points 2 and 5, rows 0 and 1
    // are written under the numbers 3 and 6.
    write_points(run, pair, run.control.surface_points, elevation,
                 {.option = Option::second_elevation,
                  .sum = Numeric::elevation_sum,
                  .difference = Numeric::elevation_difference,
                  .title = " WAVE ELEVATION",
                  .columns = point_columns,
                  .blank = " "});
}

void OUTRA2(Run& run, const WavePair& pair, const core::SymmetryPlan& plan, const Matrix<cplx>& motions) {
    // Motions share the layout by mode with the forces, but have column headings of their own and
    // no note on long waves.
    write_modes(run, pair, plan, motions,
                {.option = Option::second_motion,
                 .sum = Numeric::motion_sum,
                 .difference = Numeric::motion_difference,
                 .title = " RESPONSE AMPLITUDE OPERATOR",
                 .columns = "     Mod[RAO(I)]     Pha[RAO(I)]"});
}

}  // namespace vizuv
