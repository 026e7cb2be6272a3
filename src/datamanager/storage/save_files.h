// Save-files: sequential files of records of one length, numbered from 1. They stay when the run ends, and are there
// again after a restart.
#pragma once

#include "base/status.h"
#include "datamanager/storage/words.h"

namespace datamanager {

Status ITPO00(int file, ConstWords record);  ///< writes a record; all that followed it is gone
Status ITPI00(int file, Words record);       ///< reads the next record
Status ITPR00(int file);                     ///< back to the start
Status ITPB00(int file);                     ///< one record back

/// Opens the save-files that the layer was started with, and closes them.
Status open_save_files(bool restart);
Status close_save_files();

}  // namespace datamanager
