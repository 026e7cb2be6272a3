// Work files of the computing programs. Their names come from a file-name list, one name a line, or from the user when
// the list has no such line. Settings come from a configuration file of lines KEY=value.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/status.h"

namespace core {

/// A name as it was written or typed: without leading blanks, cut at the first blank.
std::string LJNAME(std::string_view name);

/// The name with another extension: ".p2f" takes the place of all from the first point of the last path component.
std::string LJTABL(std::string_view name, std::string_view extension);

/// Line number `line` (from 1) of a file-name list; false when the list can't be opened or is shorter.
bool listed_name(const std::string& list, int line, std::string& name);

/// Shows a prompt and takes the name that is typed. Without an answer, as under korva, it reports that and fails.
Status ask_name(std::string_view prompt, std::string& name);

/// The name of the free-surface panel file: line 5 of the list, else what the user answers.
Status GETFDF(const std::string& list, std::string& name);

/// A line KEY=value.
struct Setting {
    std::string key;    ///< in upper case, from its first character to the "="
    std::string value;  ///< all that follows, for reading in free form

    /// Only the beginning of a key counts: MAXSCRATCH=500 sets MAXSCR.
    bool is(std::string_view name) const { return key.starts_with(name); }
};

/// The settings of a configuration file, line by line, 80 columns of each; other lines are passed over. A file that
/// can't be opened has none; the status tells of a line that can't be read.
IoStatus read_settings(const std::string& file, std::vector<Setting>& settings);

}  // namespace core
