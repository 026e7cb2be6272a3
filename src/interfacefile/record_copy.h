// Records on their way between interface files and the direct-access files of the data manager.
//
// The data manager puts the length of a record in its first word. What follows depends on the type of the group:
//
//     type             on the cards                              in the data manager
//     0, 1             v1 = length, v2, ...                      w(k) = v(k), as many as v1 says
//     2, 3, 5          v1, v2, ... to the end of the last card   w(k+1) = v(k)
//     4: TEXT, DATE    v1 to v4, then the lines                  w(k+1) = v(k), packed lines from word 6 on
//     4: the others    v1 = 4, v2 to v4, then names and lines    w(k) = v(k), packed lines from word 5 on
#pragma once

#include <span>
#include <string_view>
#include <vector>

#include "base/status.h"
#include "interfacefile/record_file.h"

namespace interfacefile {

/// Status -7356: the record is shorter than it says.
Status to_stored(const InterfaceRecord& record, datamanager::GroupKind kind, std::vector<real>& words);
/// Status -7335: its texts can't be unpacked.
Status from_stored(std::string_view name, datamanager::GroupKind kind, std::span<const real> words,
                   InterfaceRecord& record);

/// Copies the records of one file to another; none stands for the current input or output of the data manager. The
/// last digit of `option` tells which ones:
///   1      all but HIERARCH and HSUPTRAN
///   2      only these
///   3      all but these, IDENT, DATE and TEXT
///   other  all
/// 10 and more keeps the groups that the data manager knows of its output; else they are let go first, and what
/// PSEL73 has not saved is lost. A file is read up to its next IEND record, and is given one at its end.
///
/// Status 7301, 7302: an IEND record ended a file, or the records of a superelement, on their way to the data manager;
/// -7301: there was none, so the file may be cut short; 7308: both files are the same.
Status MRES73(int option, RecordFile* in = nullptr, RecordFile* out = nullptr);

}  // namespace interfacefile
