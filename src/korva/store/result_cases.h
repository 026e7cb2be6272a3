// Which wave and heading of the run a line of a numeric file belongs to, and the numbers under which the results
// database knows them. Case (heading - 1) * waves + wave, all counted from 1.
#pragma once

#include "base/fixed.h"
#include "base/status.h"

namespace korva {

/// A wave and a heading of the run, by their places in RealRow::frequencies and RealRow::headings, from 1.
struct ResultCase {
    int wave = 0, heading = 0;

    int number() const;  ///< in the results database
    friend bool operator==(const ResultCase&, const ResultCase&) = default;
};

enum class Match { both = 0, heading = 1, wave = 2 };

/// Finds the wave of angular frequency `omega` and the heading `beta` (radians): the nearest ones, within the
/// tolerances of the run. -1, with a message: there is none.
Status MATCHD(Match match, real beta, real omega, ResultCase& found);

/// Writes the conditions of each body and the wave and heading of each case into the results database.
Status WBODRF(int bodies, real current_speed);

/// Kind code of a group of results in that database; its number of references is added.
inline constexpr int results_kind = 10;

}  // namespace korva
