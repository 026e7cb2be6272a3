// MD-files: numbered direct-access files of 4-byte words. They hand out space, take words at an address and give them
// back, through a pool of buffers that all files share.
//
// Addresses count from 1 in values of the file's precision (1 word a value unless MDPR00 says otherwise); the routines
// with an S count in plain words. A transfer moves `ip` behind its data.
//
//     int ip;
//     if (Status s = IAMD03(2, 41, ip); s.failed()) return s;
//     int at = ip;
//     if (Status s = MAWT02(2, at, header); s.failed()) return s;      // `at` is now behind the header
//     if (Status s = MAWT02(2, at, values); s.failed()) return s;
//
// Every call returns its status; the first negative one also stays in QDMPAR.IERR, so a row of calls can be tested at
// its end.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "base/status.h"
#include "datamanager/storage/words.h"

namespace datamanager {

/// Opens an MD-file. `status` is one of
///   NEW      an older file of that name is kept under ".bak"
///   OLD, READ, RESTART, EXTEND   must exist; READ never writes
///   ANY, UNKNOWN                 OLD when it exists, else NEW
///   SCRATCH  gone when it is closed
/// and comes back as EMPTY (nothing in it yet), RESULTS (a results file), ERROR, or as it was. A blank name gives
/// QDM0007 for file 7. `block` 1 addresses the file by words, n > 1 allots it in blocks of n words, -n leaves out the
/// buffers: each transfer then starts at a block. Without `account` the file hands out no space.
Status MAOP02(int file, std::string& status, std::string_view name = {}, int block = 1, bool account = true);

/// Closes an MD-file, or all of them and the CD-arrays (0). It writes what it can, frees the file in any case and
/// returns the first failure; it also works while QDMPAR.IERR is negative. Status 209: the file was not open.
Status MACL02(int file = 0);

/// Writes an MD-file back to the disk, so that it can be read by others. Room that was given back can be handed out
/// from then on: tables in memory that led to it must have been written before.
Status FLSH02(int file);

bool is_open(int file);

Status MAWT02(int file, int& ip, ConstWords values);
Status MARD02(int file, int& ip, Words values);
Status MAWS02(int file, int& ip, ConstWords words);
Status MARS02(int file, int& ip, Words words);
/// Fills `nw` words from `ip` on with one value.
Status MDCI02(int file, int ip, std::int64_t nw, std::int32_t value);

/// Finds room for `nw` values (plain words) on an MD-file. A negative file number keeps a reserve of a fifth and goes
/// on to the next file of the same kind; `used` then tells the file that was taken. Status 3: the reserve was touched.
Status IAMD03(int file, std::int64_t nw, int& ip, int* used = nullptr);
Status IAMS03(int file, std::int64_t nw, int& ip, int* used = nullptr);
/// Gives room back, also a part of what was handed out. Status 1: it was not in use; 2: the file has no account.
Status REMD03(int file, int ip, std::int64_t nw);
Status REMS03(int file, int ip, std::int64_t nw);

/// Sets the precision of an open MD-file: the words of a value, 1 to 4.
Status MDPR00(int file, int precision);
/// Precision of an MD-file; 0 after an error.
int MDPR02(int file);
/// The words an integer took when the file was opened; 0 after an error.
int MDIP02(int file);
/// Values in which room is handed out: 1, or the block; negative for a file without buffers, 0 when it is not open.
int NWSI02(int file);

/// What IFNW03 looks at.
enum class Stored { md_file = 1, save_file = 2, cd_file = 3, cd_array = 4 };
/// Highest word ever written.
Status IFNW03(int number, Stored kind, int& highest);

}  // namespace datamanager
