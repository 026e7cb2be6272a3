// Settings of a site, read by every program at its start: lines of a key and its values. A line that begins with a
// blank goes on with the values of the line before, "." begins a comment, and "@file" takes in another file.
//
//     INSTALLATION Main office
//      building 3
//     MSIZE-KORVA 2000 MYPC=4000
//
// The files are etc/lconfig.cfg under the home of the program family, and after it the first that is found of
// etc/brylcfg there and under /opt/virna; or, alone, the file that the ini files name as MORVANTE_PSW or VIRNA_PSW.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "base/status.h"

namespace frame {

/// Reads the configuration for a program. A site without one is no error: status 0 when the last file tried was read,
/// else its open's, negated. CFGRD("GET-STATUS") only tells whether a configuration was read: 1, else -1.
Status CFGRD(std::string_view program);

struct ConfigurationValues {
    std::vector<std::string> values;  ///< as many as were wanted, "," for each that is missing
    int found = 0;
};
/// The values of a key.
///   GET       of the first line with this key and of the lines that go on with it
///   IDENTS    all keys that begin so
///   GET-TAIL  what follows KEY: up to the next blank
ConfigurationValues CFGGET(std::string_view operation, std::string_view key, int wanted);

/// Bytes of memory that the site gives the running program, for one purpose or in general, on this computer or on any.
/// 0: the site does not say.
std::int64_t MEMSIZ(std::string_view option);

}  // namespace frame
