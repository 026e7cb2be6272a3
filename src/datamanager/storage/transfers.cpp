// Words between the caller's memory and an MD-file: through the pool, or straight to the disk when the file has no
// buffers.
#include <algorithm>
#include <cstdlib>
#include <numeric>

#include "datamanager/storage/layer.h"
#include "datamanager/storage/md_files.h"
#include "datamanager/storage/reports.h"

namespace datamanager {

namespace {

std::string_view transfer_text(int status) {
    switch (status) {
        case -2:
            return "Error in input argument.";
        case -3:
            return "Attempt to read outside written data.";
        case -4:
            return "Attempt to write outside file limit.";
        case -5:
            return "Pointer is not a sector boundary on direct transfer.";
        case -6:
            return "Error status from direct transfer routine.";
        case -7:
            return "Unable to increase file size. ";
        case -8:
            return "Error in file control information.";
        case -218:
            return "File is not open. IFILE";
        case -219:
            return "File is protected against writing. IFILE=";
        default:
            return {};
    }
}

// The file number is tested before layer.md is indexed with it. Reads must end within highest, the
// extent written so far, while writes may go up to max_file_words.
Status check(int file, int ip, std::int64_t at, std::int64_t words, bool writing) {
    if (!layer.is_file(file) || ip < 1) return Status{-2};
    const MdFile& md = layer.md[file];
    if (!md.open) return Status{-218};
    if (writing && md.disk.read_only) return Status{-219};
    if (at + words > (writing ? max_file_words : md.highest)) return Status{writing ? -4 : -3};
    // For a file without buffers, block is the block length negated: at -512, word 1024 may begin
    // a transfer and word 1000 may not.
    if (!md.buffered() && at % -md.block != 0) return Status{-5};
    return {};
}

/// The transfer of a file without buffers; the next one begins with a new block.
Status transfer_block(MdFile& md, std::int64_t at, Words words, bool writing) {
    layer.count(Transfer::direct, words.size);
    if (writing) {
        const Status status = IOUT00(md.disk, at, {words.data, words.size});
        // Raised only after a successful write, since check lets reads go no further than this.
        if (status.done()) md.highest = std::max(md.highest, at + words.size);
        return status.done() || status == no_file_space ? status : Status{-6};
    }
    std::int64_t got = 0;
    const Status status = IINP00(md.disk, at, words, got);
    // A short read counts as a failure too, so a done status means that all the words asked for
    // came.
    return status.done() && got == words.size ? status : Status{-6};
}

/// What sets the four calls apart.
struct Call {
    std::string_view routine;
    int trace_from;  ///< value of IPSWMD
    bool writing;
    int unit;  ///< words of one of the values in which `ip` and NW count
};

Status transfer(const Call& call, int file, int& ip, Words words) {
    // ip counts values from 1, at counts words from 0: with two words a value, ip 11 is word 20.
    // The cast comes before the product, which could overflow an int.
    const std::int64_t at = (std::int64_t(ip) - 1) * call.unit;
    Status status = check(file, ip, at, words.size, call.writing);
    if (status.done()) {
        MdFile& md = layer.md[file];
        std::int64_t end = at + words.size;
        if (md.buffered()) {
            status = call.writing ? write_words(file, at, {words.data, words.size}) : read_words(file, at, words);
        } else {
            status = transfer_block(md, at, words, call.writing);
            // With blocks of 512 and one word a value, 100 words written at ip 1 move ip to 513.
            end = round_up(end, -md.block);
        }
        // ip moves only on success, so the error report shows the ip that was given. With two
        // words a value, end 29 is rounded up to 30 and gives 16.
        if (status.done()) ip = int(round_up(end, call.unit) / call.unit) + 1;
    }
    if (!status.done())
        print_error(call.routine, status, transfer_text(status.code),
                    {{"IFILE", file}, {"IPT", ip}, {"NW", words.size}});
    return status;
}

// A wrong file number gives 1 here, so that the call goes on to check, which answers -2.
int precision(int file) { return layer.is_file(file) ? layer.md[file].precision : 1; }

Status traced(const Call& call, int file, int& ip, Words words) {
    // With nothing to move there is no trace, the error flag is not looked at, and ip stays.
    if (words.size == 0) return {};
    const bool trace = QDMPAR.IPSWMD >= call.trace_from;
    if (trace) entering(call.routine, {{"IFILE", file}, {"IPT", ip}, {"NW", words.size / call.unit}});
    const Status status = flagged([&] { return transfer(call, file, ip, words); });
    if (trace) leaving(call.routine, {{"IPT", ip}});
    return status;
}

/// Words to write go the way of those to read, and stay as they are.
Words source(ConstWords words) { return {const_cast<void*>(words.data), words.size}; }

}  // namespace

// ip counts values of the file's precision, while values.size counts words. With precision 2, ip 3
// here is the place that MAWS02 calls ip 5.
Status MAWT02(int file, int& ip, ConstWords values) {
    return traced({.routine = "MAWT02", .trace_from = 2, .writing = true, .unit = precision(file)}, file, ip,
                  source(values));
}

Status MARD02(int file, int& ip, Words values) {
    return traced({.routine = "MARD02", .trace_from = 1, .writing = false, .unit = precision(file)}, file, ip, values);
}

Status MAWS02(int file, int& ip, ConstWords words) {
    return traced({.routine = "MAWS02", .trace_from = 1, .writing = true, .unit = 1}, file, ip, source(words));
}

Status MARS02(int file, int& ip, Words words) {
    return traced({.routine = "MARS02", .trace_from = 1, .writing = false, .unit = 1}, file, ip, words);
}

// ip is a copy that MAWS02 moves on from piece to piece, so the caller's stays. Pieces have at
// most 65536 words: 150000 go as 65536, 65536 and 18928. The first failure ends the loop, and nw
// below 1 writes nothing.
Status MDCI02(int file, int ip, std::int64_t nw, std::int32_t value) {
    const std::vector<std::int32_t> block(std::size_t(std::clamp<std::int64_t>(nw, 0, 1 << 16)), value);
    Status status;
    while (nw > 0 && status.done()) {
        const std::int64_t n = std::min(nw, std::int64_t(block.size()));
        status = MAWS02(file, ip, ConstWords(block.data(), n));
        nw -= n;
    }
    return status;
}

}  // namespace datamanager
