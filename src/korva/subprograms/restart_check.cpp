#include "korva/subprograms/restart_check.h"

#include "korva/store/options.h"
#include "korva/subprograms/potential_input.h"

namespace korva {

Status SEARSQ(MissingWaves& missing) {
    const auto all = [](RealRow row) { return std::vector<real>(ARRCOM(row).begin(), ARRCOM(row).end()); };
    missing = {.periods = all(RealRow::solved_periods),
               .headings = all(RealRow::headings_in_degrees),
               .sources = sources_wanted()};
    return {};
}

}  // namespace korva
