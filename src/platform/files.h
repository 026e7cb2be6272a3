// What is done to whole files: rename, remove; and the lock on the working directory.
#pragma once

#include <string>
#include <vector>

#include "base/status.h"

namespace platform {

/// Outcome of an operation on a file, with the system's error number when it failed (GetErrnoText has its text).
struct [[nodiscard]] FileOutcome {
    Status status;
    int error = 0;
};

enum class WriteProtected { stays, moves };
/// Gives a file a new name and replaces the file that has it, in one step: when this fails, both stay as they were.
/// Status 1: there is no file `from`; -18: it is write-protected and stays; -1: the rename failed.
FileOutcome RenameFile(const std::string& from, const std::string& to, WriteProtected file = WriteProtected::stays);

/// Status 1: there is no such file; -1: it can't be removed.
FileOutcome remove_file(const std::string& name);

/// Has these files removed when an interrupt, or a batch system whose time is up, ends the process. Replaces the last
/// such list.
void remove_when_interrupted(std::vector<std::string> names);

enum class Wait { no, yes };
/// Locks the working directory until this process ends; false when another run has locked it, unless its end is
/// awaited. A file system that knows no such locks lets everyone in.
bool keep_directory(Wait wait);
/// For a child process: the program that it becomes keeps the directory too, until it ends.
void hand_on_directory();

}  // namespace platform
