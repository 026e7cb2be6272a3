// Opening, closing and renaming the files of a run by unit number, and the texts of their statuses.
#pragma once

#include <string>
#include <string_view>

#include "base/status.h"
#include "records/file.h"

namespace frame {

/// Opens dir + name + ext on a unit. No separator is added: the directory brings its own "/", the extension its own
/// ".". Before a fresh file is made, an older one of its name gets ".bak" behind that, unless it is empty. Reports
/// nothing; the caller puts the text of IOSTXT into its message.
IoStatus OPNFIL(int unit, std::string_view dir, std::string_view name, std::string_view ext, records::Open how,
                records::Form form = records::Form::text);

/// Closes a unit; the first failed write on it comes back here. A unit without a file is no error.
IoStatus CLOSEF(int unit);

/// Directory, name and extension in one, each without trailing blanks.
std::string FILNAM(std::string_view dir, std::string_view name, std::string_view ext);

/// Puts an old file aside as NAME.bak. An empty one, which a run that found no input leaves, is removed instead: it
/// must not cost the backup of the last good run. Devices and folders hold nothing to keep and stay where they are.
/// False: the file is still in its place.
[[nodiscard]] bool keep_backup(const std::string& path);

/// Renames a file and replaces one that has the new name. Status 1: there is no file `from`; -1: the rename failed.
Status RENAMF(const std::string& from, const std::string& to);

/// The text of an I/O status, "    29:FILE NOT FOUND".
std::string IOSTXT(IoStatus status);

/// A file name of one letter and a number, W12. Above 9999999 it reports on the print unit, returns -1 and leaves the
/// name blank.
Status INTNAM(char letter, int number, std::string& name);

}  // namespace frame
