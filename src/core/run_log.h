// Messages of the computing programs: every one goes to the screen unit and to the run log, in one layout. Also those
// that korva looks for in the log, its first line, date and time as texts, and the banner of the radiation/diffraction
// code.
#pragma once

#include <array>
#include <string>
#include <string_view>
#include <vector>

#include "base/status.h"
#include "records/file.h"

namespace core {

inline constexpr int screen_unit = 6;
inline constexpr int log_unit = 89;

/// Writes a message to the screen unit and the log: an empty line, the text, and, when it is not 0, the value right
/// behind the text with an empty line after it.
void ERRMSG(std::string_view text, int value = 0);

/// ERRMSG for a stage that ends here: `return failure(" Unable to open scratch file, UNIT =", unit);`
Status failure(std::string_view text, int value = 0);

/// Said of a number that may be wrong while the run goes on, each time anew: that can be thousands of times.
struct Doubt {
    std::string_view text;     ///< in the log
    std::string_view results;  ///< what it means to someone who has only the results
};

namespace doubt {
inline constexpr Doubt iteration{" No convergence after MAXITT iterations ",
                                 "potentials: no convergence. HYDPOTT 1 at 1 solves them"},
    lid{"WARNING: Free surface panelling is not completed",
        "irregular frequencies: the water surface in the hull is not all panelled"},
    far_field{"No convergence at -i*infinity in CONINT", "second order: no convergence in the water far away"},
    flat_panel{" Error in waterline integral, OPTN 9 (horizontal panel)",
               "mean drift by pressures: 0 for a hull with a panel in the water surface"},
    some_modes{" Warning : Non-physical setting of IDIFF and IOPTN(I) for I=",
               "pressures, velocities: the waves are diffracted for some modes only"};
inline constexpr std::array<Doubt, 3> momentum{
    {{" WARNING -- no convergence in momentum Dx", "mean drift: no convergence in momentum Dx"},
     {" WARNING -- no convergence in momentum Dy", "mean drift: no convergence in momentum Dy"},
     {" WARNING -- no convergence in momentum Mz", "mean drift: no convergence in momentum Mz"}}};
}  // namespace doubt

struct DoubtCount {
    Doubt doubt;
    int times = 0;
};
/// What a run's log says of numbers that may be wrong, each kind once.
std::vector<DoubtCount> doubts_in(const std::string& log);

struct DateTime {
    std::string date;  ///< 05-Jan-2026
    std::string time;  ///< 10:37:18
};

/// The present date and time.
DateTime DATTXT();

/// Opens the run log, over one of an earlier run, and writes its first line with the date and time that it returns.
/// `program` stands in the line with its trailing blanks. Without a log the run goes on with its messages on the
/// screen.
DateTime OPNLOG(int unit, const std::string& file, std::string_view program);

/// Writes the banner of the radiation/diffraction code.
void CODBAN(records::File& out, std::string_view version, std::string_view released);

}  // namespace core
