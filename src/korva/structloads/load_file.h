// The loads interface file L12.FEM of superelement type 12, for the structural analysis.
#pragma once

#include <initializer_list>
#include <optional>
#include <span>
#include <string>
#include <string_view>

#include "base/status.h"
#include "interfacefile/record_file.h"

namespace korva {

/// One that was never opened takes records and drops them: so a run can compute sums without writing. A file that isn't
/// closed in the end is removed, so that nobody takes half of the loads for all.
class LoadFile {
public:
    LoadFile() = default;
    ~LoadFile();
    LoadFile(const LoadFile&) = delete;
    LoadFile& operator=(const LoadFile&) = delete;

    /// A new file with IDENT and DATE; an old one of that name becomes a backup. -1: no such name, -2: it can't be
    /// opened, -3: or written.
    Status create(int superelement_type);
    /// Goes on with a file that leave_open_ended() has closed.
    Status append(int superelement_type);

    /// The first failure is kept, and comes back from `status` and when the file is closed.
    void add(std::string_view name, std::initializer_list<real> values,
             std::initializer_list<std::span<const real>> more = {});
    IoStatus status() const { return status_; }
    std::int64_t lines() const { return records_ ? records_->lines() : 0; }

    /// Ends the file with IEND.
    IoStatus close();
    /// Closes it without an end, for `append`.
    IoStatus leave_open_ended();

private:
    std::optional<interfacefile::RecordFile> records_;
    interfacefile::InterfaceRecord record_;  // kept for its memory
    IoStatus status_;

    void begin();
};

/// Part of the loads must not pass for all: the files that a step makes are removed when it fails, and when the process
/// ends or is interrupted before the step has kept them. A LoadFile is one of them by itself.
void add_to_load_files(const std::string& name);
void keep_load_files();
void remove_load_files();

/// The name of a type's load file, "L12.FEM". -1: the number is too large for one.
Status load_file_name(int superelement_type, std::string& name);

}  // namespace korva
