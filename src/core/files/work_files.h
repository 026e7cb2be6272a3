// Work files of the computing programs. Their names come from a file-name list, one name a line, or from the user when
// the list has no such line. Settings come from a configuration file of lines KEY=value.
#pragma once

#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "base/fixed.h"
#include "base/status.h"
#include "records/file.h"

namespace core {

/// A name as it was written or typed: without leading blanks, cut at the first blank.
std::string LJNAME(std::string_view name);

/// The name with another extension: ".p2f" takes the place of all from the first point of the last path component.
std::string LJTABL(std::string_view name, std::string_view extension);

/// Writes a file-name list, a name a line.
void write_names(records::File& file, std::span<const std::string> names);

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
void write_settings(records::File& file, std::span<const Setting> settings);

/// Writes a count and, unless it is 0, so many values on the lines behind it.
void write_list(records::File& file, std::span<const real> values);

/// Warns in the run log when a number is left over behind the values that were read last.
void warn_of_rest(const records::File& file);

/// Reads values in free form from a file that people write. A comma parts values: 2,5 for two and a half is read as 2
/// and 5. The run log then warns of the number that is left over at the end of the line.
template <class... T>
IoStatus read_control(records::File& file, T&&... values) {
    const IoStatus status = file.read(values...);
    if (status) warn_of_rest(file);
    return status;
}

}  // namespace core
