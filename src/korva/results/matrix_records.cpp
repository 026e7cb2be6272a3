// W1MATRIX: mass, restoring, added mass and damping of each pair of bodies.
#include "korva/motions/line_restoring.h"
#include "korva/motions/tank_matrices.h"
#include "korva/results/reference_point.h"
#include "korva/results/result_records.h"
#include "korva/store/options.h"
#include "korva/store/run_data.h"
#include "korva/store/scaling.h"

namespace korva {

namespace {

Factors factors_of(Quantity quantity) { return RWDIMF(Units::store, Units::dimensional, quantity); }

/// Writes matrix after matrix; they are numbered as they come.
class Matrices {
public:
    /// Those of a pair of bodies: the first one moves, the second one feels the force.
    Status write(int column, int row) {
        column_ = column;
        row_ = row;
        if (Status s = write_mass(); !s.done()) return s;
        if (Status s = write_restoring(); !s.done()) return s;
        const int waves = int(ARRCOM(RealRow::frequencies).size());
        for (int wave = 1; wave <= waves; ++wave)
            if (Status s = write_wave(wave); !s.done()) return s;
        if (LOGCOM(Option::morison_model) && LOGCOM(Option::motions_wanted)) {
            Mat6 matrix;
            if (!PGHYD(Get::record, Record::morison_damping, {1}, matrix.values()).done()) return result_failure::store;
            if (Status s = put(waves, MatrixKind::morison_damping, scaled(matrix, factors_of(Quantity::damping)));
                !s.done())
                return s;
        }
        return write_lines(waves);
    }

private:
    int number_ = 0, column_ = 0, row_ = 0;

    /// The liquid in tanks moves with the first body.
    bool with_tanks() const { return column_ == 1 && row_ == 1; }

    Status put(int wave, MatrixKind kind, const Mat6& matrix) {
        return write_record("W1MATRIX", {++number_, column_, row_, wave, int(kind)}, matrix.values());
    }

    Status write_mass() {
        Mat6 matrix;
        if (stored_length(Record::mass_matrices, {column_, row_}) != 36) return {};
        if (!PGHYD(Get::record, Record::mass_matrices, {column_, row_}, matrix.values()).done())
            return result_failure::store;
        // Between two bodies it is kept as the user has given it.
        if (column_ == row_) matrix = scaled(matrix, factors_of(Quantity::added_mass));
        return put(0, MatrixKind::mass, TRMXPR(Form::dimensional, matrix));
    }

    Status write_restoring() {
        if (column_ != row_) return {};
        Mat6 matrix;
        if (!PGHYD(Get::record, Record::restoring, {row_, row_}, matrix.values()).done()) return result_failure::store;
        if (with_tanks()) matrix += tank_matrices(0).restoring;
        return put(0, MatrixKind::restoring,
                   TRMXPR(Form::dimensional, scaled(matrix, factors_of(Quantity::restoring))));
    }

    /// Mooring lines and tension legs. A matrix file gives legs a stiffness of their own in each wave.
    Status write_lines(int waves) {
        const Mat6 constant = scaled(MATCOM(Matrix66::line_restoring), factors_of(Quantity::restoring));
        if (!LOGCOM(Option::matrix_file)) return put(0, MatrixKind::line_restoring, constant);
        for (int wave = 1; wave <= waves; ++wave) {
            LegMatrices legs;
            if (!add_up_legs(wave, legs).done()) return result_failure::store;
            if (Status s = put(wave, MatrixKind::line_restoring, constant + legs.stiffness); !s.done()) return s;
        }
        return {};
    }

    Status write_wave(int wave) {
        const Keys keys{wave, column_, row_};
        Mat6 matrix;
        if (!PGHYD(Get::record, Record::total_added_mass, keys, matrix.values()).done()) return result_failure::store;
        if (with_tanks()) matrix += tank_matrices(wave - 1).added_mass;
        matrix = TRMXPR(Form::dimensional, scaled(matrix, factors_of(Quantity::added_mass)));
        if (Status s = put(wave, MatrixKind::added_mass, matrix); !s.done()) return s;
        if (!has_panel_results(wave)) return {};
        if (!PGHYD(Get::record, Record::damping, keys, matrix.values()).done()) return result_failure::store;
        return put(wave, MatrixKind::potential_damping,
                   TRMXPR(Form::dimensional, scaled(matrix, factors_of(Quantity::damping))));
    }
};

}  // namespace

Status write_matrices() {
    if (!LOGCOM(Option::solve_motions) && !LOGCOM(Option::prescribed_motions)) return {};
    Matrices matrices;
    const int bodies = INTCOM(Integer::bodies);
    for (int column = 1; column <= bodies; ++column)
        for (int row = 1; row <= bodies; ++row)
            if (Status s = matrices.write(column, row); !s.done()) return s;
    return {};
}

}  // namespace korva
