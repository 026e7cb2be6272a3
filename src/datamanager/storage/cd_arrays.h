// CD-arrays: numbered arrays of 4-byte words, integers or reals, that grow as they are written. Positions count from 1;
// a transfer moves `ip` behind its data. Room in them is handed out and given back like a stack.
#pragma once

#include <cstdint>

#include "base/status.h"
#include "datamanager/storage/words.h"

namespace datamanager {

/// One word. Status -3, and 0: behind the last word written.
Status ICDR00(int array, int ip, std::int32_t& word);
Status NCDR01(int array, int& ip, Words words);
Status NCDW01(int array, int& ip, ConstWords words);
/// Sets `nw` words to one value.
Status CDAC01(int array, int& ip, std::int64_t nw, std::int32_t value);

/// Hands out `nw` positions from `ip` on; 0 only tells where the next ones begin.
Status IACD03(int array, std::int64_t nw, int& ip);
/// Takes back what was handed out last; anything below stays as it is.
Status RECD03(int array, int ip, std::int64_t nw);

}  // namespace datamanager
