// Writing and deleting the files that korva, gadro and vizuv leave each other. Each function tells its own failure and
// names the file.
#pragma once

#include <functional>
#include <span>
#include <string>

#include "base/status.h"
#include "records/file.h"

namespace korva {

/// Fills a work file anew; one that is there is kept as NAME.bak. -20: it can't be opened. `failed`: its contents are
/// missing, or the disk is full.
Status write_work_file(const std::string& name, Status failed, const std::function<Status(records::File&)>& write);

/// Writes the list from which gadro and vizuv take the names of their files, over an older one.
Status write_file_names(const std::string& list, std::span<const std::string> names);

/// -1: the file is still there.
Status delete_work_file(const std::string& name);

}  // namespace korva
