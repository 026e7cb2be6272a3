// One direct-access file on the disk: its name, what the system says about opening it, and transfers of words at an
// address from 0 on. Everything above this addresses words of MD-files and knows no handles.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "base/status.h"
#include "datamanager/storage/words.h"
#include "platform/word_file.h"

namespace datamanager {

/// A file is a whole number of these sectors, since readers can't read a part of one.
inline constexpr int file_sector = 1024;

/// The last word that can be addressed: 8 GB.
inline constexpr std::int64_t max_file_words = 2'147'483'640;

/// No room for the file to grow.
inline constexpr Status no_file_space{-7};

struct DirectFile {
    int handle = -1;
    std::string name;
    std::int64_t length = 0;  ///< words on the disk
    bool read_only = false;
    bool swapped = false;  ///< written by a machine of the other byte order: numbers are turned when they are read
    bool faulty = false;   ///< a failed transfer has been reported; one report is enough
    bool pending = false;  ///< the system may not have brought all to the disk yet
};

/// Opens a file; without a name it gets one from `number`, SCR0007 or QDM0007. A new file leaves an older one of its
/// name under ".bak". A results file (.KIZ) of the other byte order is recognised, and then only read.
Status ICAT00(DirectFile& file, platform::WordMode how, const std::string& name, int number);

/// The same for a file that may exist or not.
inline Status ICAS00(DirectFile& file, const std::string& name, int number) {
    return ICAT00(file, platform::WordMode::unknown, name, number);
}

/// Writes words. Behind the end of the file, zeros fill up its last sector.
Status IOUT00(DirectFile& file, std::int64_t at, ConstWords words);
/// Reads words; `got` are fewer at the end of the file. Status -3: nothing is there.
Status IINP00(DirectFile& file, std::int64_t at, Words words, std::int64_t& got);
Status IFLU00(DirectFile& file);  ///< forces what was written to the disk
Status ICLO00(DirectFile& file);

/// Keeps an older file of that name under ".bak". Status -205: that failed.
Status DAOP00(const std::string& name);

/// Puts the characters of a packed text back in order when its file is of the other byte order.
void TXSW00(const DirectFile& file, std::span<std::int32_t> text);

/// A record of fixed length on such a file: writes (`op` 1) or reads (2) record `number`. Status -3: behind the end of
/// the file; -999: another operation.
Status IDIR00(int op, DirectFile& file, int number, Words record);

/// Whether a write failed for want of room: disk full, quota or size limit.
bool is_out_of_space(int error);

}  // namespace datamanager
