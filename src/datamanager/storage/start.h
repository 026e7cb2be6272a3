// Start of the storage layer, and its identification.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "base/status.h"

namespace datamanager {

/// What the layer is started with. MD-files, save-files and CD-arrays are known by their numbers from 1 on.
struct StorageStart {
    struct MdFile {
        int unit = 0;   ///< names the scratch file that is opened at once; 0: MAOP02 opens this one later
        int block = 1;  ///< as in MAOP02
    };
    struct SaveFile {
        int unit = 0;    ///< 0 opens none
        int record = 0;  ///< words of a record
    };
    int cd_arrays = 0;             ///< at most 200; at least 10 give the MD-files their allocation accounts
    std::vector<MdFile> md_files;  ///< at most 25
    std::vector<SaveFile> save_files;
    int master_unit = 0, cd_unit = 0;  ///< files of the CD-arrays; 0: they live in memory only
    int sector = 0;                    ///< words of a sector; 0 keeps QDMPAR.NWR
    bool restart = false;              ///< comes up with what an earlier run with save-files closed
    std::int64_t pool_bytes = 0;       ///< buffer pool; 0: QDMBUF of the site configuration, but 64 MB at least
};
Status OPEN00(const StorageStart& start);

/// Name, version and date of the library in one line: "DORIAX 8.4-02/28-APR-2014/DP".
std::string VERS00();

}  // namespace datamanager
