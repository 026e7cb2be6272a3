/*
 * Reads a numeric file line by line, checks each line, finds its wave and heading and hands it to
 * the caller's `take`. Any failure after opening ends the reading with the message of
 * transfer_failed, while lines taken before it stay taken. The small functions after it give
 * readers the factors for velocities and for the share of a current.
 */
#include "korva/subprograms/numeric_results.h"

#include <cmath>
#include <numbers>

#include "frame/messages.h"
#include "korva/store/options.h"
#include "korva/subprograms/work_file_names.h"

namespace korva {

Status transfer_failed(std::string_view what) {
    return frame::refused({"Error detected when transferring", what, "The operation has been aborted."}, {}, 2);
}

namespace {

/// Whether all numbers of a line can be what they stand for.
bool sound(const core::NumericKind& kind, const core::NumericLine& columns) {
    // Zero is no valid number in a column, but negative ones pass. The period must be positive, as
    // omega is got by dividing by it.
    for (int i = 0; i < kind.numbers; ++i)
        if (columns.number[i] == 0) return false;
    return kind.periods == 0 || columns.period[0] > 0;
}

}  // namespace

Status read_results(const std::string& name, const NumericSource& source,
                    const std::function<Status(const ResultLine&)>& take) {
    records::File file;
    if (!file.open(name, records::Open::read)) return {};
    const core::NumericKind& kind = core::numeric_kind(source.kind);
    ResultLine line;
    // No sound period is -1, so the first line is sure to be matched.
    std::array<real, 2> last{-1, -1};  // a wave and heading have many lines
    while (true) {
        const IoStatus read = core::read_numeric(file, source.kind, line.columns);
        // The end of the file has to be told apart before the general test, which would make it an
        // error.
        if (read.code == records::io::end_of_file) return {};
        if (!read || !sound(kind, line.columns)) return transfer_failed(source.what);
        // The place is looked up only when period or heading changes; lines in between keep it.
        // Kinds without periods keep the default place and omega 0.
        if (const std::array now{line.columns.period[0], line.columns.heading[0]}; kind.periods > 0 && now != last) {
            last = now;
            line.omega = real(2 * std::numbers::pi / line.columns.period[0]);
            const real beta = real(line.columns.heading[0] * std::numbers::pi / 180);
            if (MATCHD(source.match, beta, line.omega, line.place).failed()) return transfer_failed(source.what);
        }
        if (take(line).failed()) return transfer_failed(source.what);
    }
}

cplx velocity_factor(Units to, real omega) { return {0, RWDIMF(Units::holta, to, Quantity::velocity, omega)[0]}; }

bool has_current() { return REACOM(Real::current_speed) > 1e-5f && INTCOM(Integer::drift_damping) == 1; }

// With U = 1, w = 0.5 and g = 9.81 the share is 0.051.
real current_share(int wave) {
    return REACOM(Real::current_speed) * ARRCOM(RealRow::frequencies)[wave - 1] / REACOM(Real::gravity);
}

Status read_results(const NumericSource& source, const std::function<Status(const ResultLine&)>& take) {
    return read_results(work_file(core::numeric_kind(source.kind).extension), source, take);
}

}  // namespace korva
