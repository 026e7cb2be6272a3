/*
 * Prints what is allocated and written in MD-files, save-files and CD-arrays, then the transfer
 * counts if the switches ask for them. PSTO08 tests its print switch and the error flag and calls
 * print_all, which prints the lines file by file, gathers sums on the way and then gives the
 * totals. The figures come from layer, and for CD-arrays from IACD03 and cd_array_length.
 */
#include "datamanager/storage/statistics.h"

#include <string>

#include "datamanager/storage/cd_arrays.h"
#include "datamanager/storage/layer.h"
#include "datamanager/storage/md_files.h"
#include "datamanager/storage/reports.h"

namespace datamanager {

namespace {

// A word has 4 bytes, so 2^28 words make 1 GB; 134217728 words print as 0.50.
double gigabytes(std::int64_t words) { return double(words) / (1 << 28); }

void print_transfers() {
    static constexpr std::string_view operations[] = {
        "Subroutine entry.",
        "Transfer between buffer and user array.",
        "Write buffer record to file.",
        "Read buffer record from file.",
        "Establish a buffer containing zeroes.",
        "Transfer between file and user array.",
        "Direct asynchronous transfer.",
        "Asyncronous write buffer to file.",
    };
    print("(/,/,/,'    DATA TRANSFER OPERATION  ',20X,' CALLS       WORDS ')");
    for (int code = 0; code < 10; ++code) {
        std::string label;
        // Codes 8 and 9 have no text in operations; their lines show the figures alone.
        if (code < 8) label = " " + std::to_string(code) + "  " + std::string(operations[code]);
        print("(A45,I10,I12)", label, layer.transfers[code].calls, layer.transfers[code].words);
    }
}

struct Sums {
    std::int64_t allocated = 0, written = 0;
};

Sums print_md_files() {
    Sums sum;
    for (int i = 1; i <= QDMPAR.NMDF; ++i) {
        const MdFile& md = layer.md[i];
        if (md.account.state != Account::none) {
            // top is the next free word, counted from 1: at 2001 with two words a value, 2000
            // words hold 1000 values.
            const std::int64_t values = (md.account.top - 1) / md.precision;
            print("(' MD-FILE  NO ',I3,I14,' VARIABLES ALLOCATED',I14,' WORDS USED',F8.2,' GB')", i, values, md.highest,
                  gigabytes(md.highest));
            sum.allocated += values;
        } else {
            // Without an account there is no number allocated: its columns stay blank and nothing
            // is added to that sum.
            print("(' MD-FILE  NO ',I3,34X,I14,' WORDS USED',F8.2,' GB')", i, md.highest, gigabytes(md.highest));
        }
        sum.written += md.highest;
    }
    return sum;
}

std::int64_t print_save_files() {
    std::int64_t sum = 0;
    for (int j = 1; j <= QDMPAR.NSF; ++j) {
        const std::int64_t used = layer.save[j - 1].highest;
        print("(' SAVE-FILE NO',I3,24X,' SPACE USED',I13,' WORDS')", j, used);
        sum += used;
    }
    return sum;
}

Status print_cd_arrays(Sums& sum) {
    for (int k = 1; k <= QDMPAR.NCDA; ++k) {
        int next = 0;
        if (Status s = IACD03(k, 0, next); !s.done()) return s;
        // next is taken as the first free position, counted from 1, so 1 means that nothing is
        // allocated.
        const std::int64_t allocated = next - 1, written = cd_array_length(k);
        if (allocated != 0 || written != 0)
            print("(' CD-ARRAY NO ',I3,I14,' VARIABLES ALLOCATED',I14,' WORDS WRITTEN')", k, allocated, written);
        sum.allocated += allocated;
        sum.written += written;
    }
    return {};
}

Status print_all() {
    const Sums md = print_md_files();
    const std::int64_t save = print_save_files();
    Sums cd;
    // A failure here leaves out the totals and the transfer log; the lines above are already
    // printed.
    if (Status s = print_cd_arrays(cd); !s.done()) return Status{1};
    print("(/,' CONTROL DATA   ',I14,' VARIABLES ALLOCATED',I14,' WORDS WRITTEN')", cd.allocated, cd.written);
    print("(/,' MATRIX  DATA   ',I14,' VARIABLES ALLOCATED',I14,' WORDS WRITTEN',F10.2,' GB')", md.allocated,
          md.written, gigabytes(md.written));
    print("(/,' SEQUENTIAL SAVE FILES',30X,I14,' WORDS WRITTEN')", save);
    if (QDMPAR.IPSWCD > 0 || (QDMPAR.IPSWCD == 0 && QDMPAR.IPSWMD > 0)) print("('  DATA TRANSFER LOG:')");
    if (QDMPAR.IPSWCD != 0 || QDMPAR.IPSWMD > 0) print_transfers();
    return {};
}

}  // namespace

Status PSTO08() {
    const int trace = QDMPAR.IPSW[8];
    if (trace < 0) return {};
    if (trace > 2) print("(/,1X,A,/,' ENTERING SUBROUTINE PSTO08')", std::string(100, '-'));
    const int flag = QDMPAR.IERR;
    const Status status = flag < 0 ? Status{3} : print_all();
    // The flag is put back whatever print_all did, so a failed report does not block later
    // transfers; statuses 1 and 3 reach the caller alone.
    QDMPAR.IERR = flag;
    if (trace > 2 || !status.done()) print("(/,' LEAVING SUBROUTINE PSTO08')");
    if (!status.done()) print("(' *** WARNING FROM PSTO08',/,'     ERROR FLAG = ',I3)", status.code);
    return status;
}

}  // namespace datamanager
