// The three streams of records that the load step writes for the transfer of loads: on which MD-file each stands, and
// where its next record goes.
#pragma once

#include <string_view>

#include "base/status.h"
#include "datamanager/storage/words.h"

namespace korva {

struct RecordStream {
    int file = 0;  ///< MD-file
    int next = 1;  ///< address of the next record
};

struct RecordStreams {
    RecordStream MDKVEM, MDPRES, MDDRIF;
};
inline RecordStreams record_streams;

struct StreamFiles {
    int MDKVEM = 0, MDPRES = 0, MDDRIF = 0;
};

/// Begins all streams anew. Option 1 also assigns their files; option 2 traces itself from print level 5 on.
void SAVINI(int option, StreamFiles files = {}, int print_level = 0);

/// Writes a record behind the last one of the stream that is named so; for any other name it does nothing. Gives the
/// status of the data manager.
Status SAVWRI(std::string_view stream, datamanager::ConstWords values, int print_level = 0);

}  // namespace korva
