// What can go wrong with a file, a line or a value.
#pragma once

#include "base/status.h"

namespace records {

/// Statuses that callers test; frame::IOSTXT has the texts of all.
namespace io {
inline constexpr int backspace_failed = 23;
inline constexpr int end_of_file = 24;      ///< nothing was left to read
inline constexpr int no_file_on_unit = 26;  ///< nothing is open on this unit
inline constexpr int not_found = 29;        ///< no such file
inline constexpr int open_failed = 30;      ///< any other open error
inline constexpr int mixed_access = 31;     ///< lines asked of a file of records
inline constexpr int write_failed = 38;
inline constexpr int read_failed = 39;
inline constexpr int delete_failed = 55;
inline constexpr int bad_free_form = 59;  ///< no number where one was wanted, in free form
inline constexpr int layout_without_items = 60;
inline constexpr int type_mismatch = 61;  ///< a real under I, an integer under F or E
inline constexpr int bad_layout = 62;
inline constexpr int not_a_number = 63;  ///< a value that none could read back was to be written
inline constexpr int bad_column = 64;    ///< no number in the columns of a field
inline constexpr int record_too_long = 66;
inline constexpr int ended_early = 67;  ///< the file or record ended after some of the values
inline constexpr int no_permission = 600;
inline constexpr int exists = 601;
inline constexpr int too_many_files = 603;
inline constexpr int broken_record = 605;
inline constexpr int read_only = 607;
inline constexpr int disk_full = 608;
inline constexpr int beyond_single = 981;  ///< stored as 0 or the largest value; the rest was read

/// Whether every line was written, but a value did not fit its field or a layout was none. A report is still good.
constexpr bool is_misfit(IoStatus status) {
    return status.code == type_mismatch || status.code == layout_without_items || status.code == bad_layout;
}
}  // namespace io

}  // namespace records
