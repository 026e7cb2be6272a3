// The records of the result interface file, for the statistical and structural programs that go on from here. They are
// in the units of the input, their rotations in radians; a load or motion belongs to a wave of unit amplitude.
//
// Every writer adds its records to the results database. They fail with
//
//     -1   something is missing in the run data store, or a group can't have its pointer table
//     -3   a record can't be written
#pragma once

#include <initializer_list>
#include <span>
#include <string_view>
#include <vector>

#include "base/status.h"
#include "datamanager/results/results.h"
#include "korva/store/result_cases.h"

namespace korva {

namespace result_failure {
inline constexpr Status store{-1}, open{-2}, write{-3}, close{-4};
}

/// What a 6 x 6 matrix is, in W1MATRIX and W1SMATRX.
enum class MatrixKind {
    mass = 11,
    added_mass = 12,
    potential_damping = 21,
    morison_damping = 22,
    restoring = 31,
    line_restoring = 32,
};

/// Makes the pointer table of a group whose records have so many references.
Status make_table(std::string_view group, datamanager::References sizes);
/// Writes a record: its length, which comes by itself, whole numbers, values.
Status write_record(std::string_view group, std::initializer_list<int> numbers, std::span<const real> values);

/// All waves and headings in the order of their numbers: heading by heading.
std::vector<ResultCase> all_cases();

/// WGLOBDEF, a WBODY for each body, and WINPUT of a single body.
Status write_bodies();

/// WSECTION and W1SFORCE: sections, and the loads in them.
Status write_sections();
/// W1SEXFRC and W1SMATRX: the same loads split into exciting forces, added mass and damping.
Status write_section_parts();

/// W1EXFORC and, when there are motions, W1MOTION. What vizuv has found stays, for only that has the share of a
/// current.
Status write_responses();
/// W2MDRIFT and W2HDRIFT, moved to the result reference point.
Status write_drift();
/// Moves the second-order forces, which are in the database already, to the result reference point.
Status move_second_order_forces();

/// W1MATRIX: mass, added mass, damping and restoring.
Status write_matrices();

/// WGRESPON: forces and moments in mooring elements and tension legs.
Status MOORAO(int body);

/// W1PANPRE: pressures on the panels that the user has selected.
Status WPANPR();

}  // namespace korva
