/*
 * Checks the arguments of a start, fills QDMPAR and layer from them, and brings up the storage
 * layer part by part. OPEN00 drives it: check looks at the request without opening anything, then
 * open_all starts the pool, the CD-arrays, the MD-files and the save-files in that order, and the
 * first failure ends the work. The outcome goes into QDMPAR.IERR and back to the caller; a failure
 * is printed with the arguments.
 */
#include "datamanager/storage/start.h"

#include <algorithm>
#include <cstdio>

#include "datamanager/storage/layer.h"
#include "datamanager/storage/md_files.h"
#include "datamanager/storage/reports.h"
#include "datamanager/storage/save_files.h"
#include "frame/process.h"
#include "frame/site_configuration.h"

namespace datamanager {

namespace {

// 64 MB: the least that is taken when the caller names no size, and the second try when the wanted
// pool cannot be had.
constexpr std::int64_t default_pool_bytes = std::int64_t(64) << 20;

Status check(const StorageStart& start) {
    auto any = [](const auto& files, auto condition) { return std::any_of(files.begin(), files.end(), condition); };
    const int arrays = start.cd_arrays;
    if (arrays < 0 || arrays > 200) return Status{-2};
    if (start.md_files.size() > 25) return Status{-3};
    if (start.save_files.size() > 25) return Status{-4};
    // Sectors matter to CD-arrays and to MD-files with a block above 0; without these NWR is not
    // tested.
    const bool needs_sectors = arrays > 0 || any(start.md_files, [](const auto& f) { return f.block > 0; });
    if (needs_sectors && (QDMPAR.NWR < 1 || QDMPAR.NWR >= QDMPAR.LENGT)) return Status{-5};
    // With NIWORK at 7500 the longest record is 3694 words: 2 * 3694 + 111 = 7499. The 64-bit
    // product keeps a huge record from overflowing.
    if (any(start.save_files,
            [](const auto& f) { return f.record < 1 || 2 * std::int64_t(f.record) + 111 > QDMPAR.NIWORK; }))
        return Status{-6};
    if (arrays > 0 && (start.master_unit < 0 || start.cd_unit < 0)) return Status{-8};
    if (arrays < 10 && any(start.md_files, [](const auto& f) { return f.unit > 0; })) return Status{-2};
    return {};
}

/// MD-files with a unit are open from the start. They are scratch files, unless the run can be restarted.
Status open_md_files(const StorageStart& start) {
    for (std::size_t i = 0; i < start.md_files.size(); ++i) {
        const auto& file = start.md_files[i];
        if (file.unit <= 0) continue;
        std::string status = !layer.restartable ? "SCRATCH" : start.restart ? "RESTART" : "NEW";
        const std::string name = layer.restartable ? lasting_name(file.unit) : std::string();
        if (Status s = MAOP02(int(i) + 1, status, name, file.block); s.failed()) return s;
    }
    return {};
}

Status open_all(const StorageStart& start) {
    const std::int64_t wanted =
        start.pool_bytes > 0 ? start.pool_bytes : std::max(default_pool_bytes, frame::MEMSIZ("QDMBUF"));
    // A site may ask for more than a computer has.
    if (!layer.pool.start(wanted, QDMPAR.NWR) && !layer.pool.start(default_pool_bytes, QDMPAR.NWR)) return Status{-5};
    start_cd_arrays(start.cd_arrays);
    if (start.restart && !restore_cd_arrays().done()) return Status{-1};
    if (!open_md_files(start).done()) return Status{-1};
    if (!open_save_files(start.restart).done()) return Status{-1};
    return {};
}

void print_start(const StorageStart& start) {
    print_arguments("ENTERING OPEN00 :", {{"NCDA", start.cd_arrays},
                                          {"NMDF", std::int64_t(start.md_files.size())},
                                          {"NSF", std::int64_t(start.save_files.size())},
                                          {"NWR", start.sector}});
    print_arguments("      MCDFU :", {{"MASTER", start.master_unit}, {"CD", start.cd_unit}});
    for (const auto& f : start.save_files) print_arguments("      MSFU :", {{"UNIT", f.unit}, {"MNWSR", f.record}});
    for (const auto& f : start.md_files) print_arguments("      MMDFU :", {{"UNIT", f.unit}, {"MNWS", f.block}});
}

}  // namespace

// A restart finds its files by this name, so it is built from the unit alone, its last four
// digits: unit 12 gives QDM0012.
std::string lasting_name(int unit) {
    char name[16];
    std::snprintf(name, sizeof name, "QDM%04d", unit % 10000);
    return name;
}

// The date is the day on which this source was compiled.
std::string VERS00() { return "DORIAX 8.4-02/" + frame::release_date(__DATE__) + "/DP"; }

Status OPEN00(const StorageStart& start) {
    (void)MACL02(0);
    QDMPAR.IERR = 0;
    if (QDMPAR.IPSWAL >= 0) {
        print("('1    CONTROL INFORMATION FROM DORIAX DATA HANDLING SYSTEM.',/,5X,A)", std::string(53, '*'));
        print("(/,'     Subroutine library version : ',A)", VERS00());
    }
    if (QDMPAR.IPSWAL > 2) print_start(start);
    // Has to come before check, which tests NWR. A sector of 0 or 1 keeps the present NWR.
    if (start.sector > 1) QDMPAR.NWR = start.sector;
    // With the counts at 0, a start that check refuses leaves no save-file number valid.
    QDMPAR.NCDA = QDMPAR.NMDF = QDMPAR.NSF = QDMPAR.NCDF = 0;

    Status status = check(start);
    if (status.done()) {
        QDMPAR.NCDA = start.cd_arrays;
        QDMPAR.NMDF = int(start.md_files.size());
        QDMPAR.NSF = int(start.save_files.size());
        QDMPAR.NCDF = start.master_unit > 0 && start.cd_unit > 0 ? 2 : 0;
        layer.md.fill({});
        layer.save.clear();
        for (const auto& f : start.save_files) layer.save.push_back({f.unit, f.record});
        // Set before open_all, since open_md_files picks names and status by it: a run with
        // save-files also gives its MD-files lasting names.
        layer.restartable = !start.save_files.empty();
        layer.master_unit = start.master_unit;
        layer.cd_unit = start.cd_unit;
        status = open_all(start);
    }
    QDMPAR.IERR = status.code;
    if (!status.done()) {
        print_error("OPEN00", status);
        print_start(start);
    }
    if (QDMPAR.IPSWAL > 2) leaving("OPEN00");
    return status;
}

}  // namespace datamanager
