// Binary files addressed in 4-byte words, on which the data manager keeps its direct-access files. One call is one
// transfer at a word offset from 0; nothing is buffered here. Files of a machine of the other byte order are read with
// the bytes of every word reversed.
//
//     WordFile file = WordOpen(WordMode::old, "KORVA1.SIN");
//     if (file.handle < 0) return GetErrnoText(file.error);
//     WordCount got = WordTransfer(file.handle, WordDirection::read, 0, buffer);
#pragma once

#include <cstdint>
#include <span>
#include <string>

#include "platform/files.h"

namespace platform {

/// How WordOpen opens.
enum class WordMode {
    fresh,    ///< fails when the file exists
    old,      ///< fails when there is none
    unknown,  ///< created when missing
    scratch,  ///< a new file of its own, whatever stands under that name; gone when it is closed or the run ends
    read,     ///< read only; fails when there is none
};

enum class WordDirection { write = 1, read = 2 };

struct WordFile {
    int handle = -1;         ///< negative when the open failed
    int error = 0;           ///< the system's error number
    std::int64_t words = 0;  ///< length of the file in whole words
};
WordFile WordOpen(WordMode mode, const std::string& name);

struct WordCount {
    std::int64_t words = 0;  ///< whole words moved, fewer than asked for at the end of the file; -1 after a failure
    int error = 0;
};
/// Moves the words between `data` and the file, from word `offset` on.
WordCount WordTransfer(int handle, WordDirection direction, std::int64_t offset, std::span<std::int32_t> data);

/// Forces what was written to the disk. Status 0 or -1.
FileOutcome WordCommit(int handle);
/// Status 0 or -1; the handle is free in either case.
FileOutcome WordClose(int handle);

/// Whether reads through this handle reverse the bytes of every word; off after WordOpen. Such a file is not written.
void WordSetSwap(int handle, bool swap);

}  // namespace platform
