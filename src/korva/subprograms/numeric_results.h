// Reading the numeric files of vizuv line by line, each line with its wave and heading.
#pragma once

#include <algorithm>
#include <functional>
#include <string>
#include <string_view>

#include "core/files/numeric_files.h"
#include "korva/store/result_cases.h"
#include "korva/store/scaling.h"

namespace korva {

/// What a file holds, as messages name it.
struct NumericSource {
    core::Numeric kind;
    std::string_view what;  ///< "motions from HOLTA files."
    Match match = Match::both;
};

struct ResultLine {
    core::NumericLine columns;
    ResultCase place;
    real omega = 0;  ///< angular frequency
};

/// "Error detected when transferring ...": the message of a result that can't be taken in. -1.
Status transfer_failed(std::string_view what);

/// Hands each line of the file to `take`. A file that isn't there has no lines; one that can't be read, a line that
/// belongs to no wave of the run, or a failure of `take` is an error, told by its message.
Status read_results(const NumericSource& source, const std::function<Status(const ResultLine&)>& take);
/// The same for a file under another name than that of its kind.
Status read_results(const std::string& file, const NumericSource& source,
                    const std::function<Status(const ResultLine&)>& take);

/// What a velocity on file is multiplied by. The files have them in units of i g A / (w L).
cplx velocity_factor(Units to, real omega);

/// Whether the run has a current, whose share in some results stands in files of their own. They come with the drift
/// damping.
bool has_current();
/// tau = U w / g at a wave (from 1): by so many times the values there a current of speed U changes a result.
real current_share(int wave);

/// A mode number through all bodies, six a body, taken apart; both count from 0. A number below 1 has the mode -1.
struct BodyMode {
    int body, mode;
    explicit BodyMode(int number) : body((std::max(number, 0) - 1) / 6), mode((std::max(number, 0) - 1) % 6) {}
};

}  // namespace korva
