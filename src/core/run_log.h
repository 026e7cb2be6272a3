// Messages of the computing programs: every one goes to the screen unit and to the run log, in one layout. Also the run
// log's first line, date and time as texts, and the banner of the radiation/diffraction code.
#pragma once

#include <string>
#include <string_view>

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
