// Going through the records of a data group.
#pragma once

#include <string_view>
#include <vector>

#include "datamanager/results/results.h"

namespace interfacefile {

/// Calls `take` with the words of every record of a group of the data manager's input. A group that is not there has no
/// records.
template <class Take>
Status each_record(std::string_view group, Take take) {
    if (Status s = datamanager::RSET73(group); !s.done()) return s.failed() ? s : Status{};
    for (std::vector<real> words;;) {
        const Status s = datamanager::GREC73(group, words);
        if (!datamanager::is_whole_record(s)) return s.failed() ? s : Status{};
        take(words);
    }
}

}  // namespace interfacefile
