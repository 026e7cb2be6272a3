#include "datamanager/storage/direct_file.h"

#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <cstring>
#include <utility>

#include "datamanager/storage/message_log.h"
#include "datamanager/storage/reports.h"
#include "frame/installation.h"
#include "frame/texts.h"
#include "platform/system.h"

namespace datamanager {

using platform::WordMode;

namespace {

/// Faults of a file go to the message log and to the print file.
void report(std::string_view text) {
    CMSG00(text);
    std::string line(text);
    PRTLIN(line);
}

void report_fault(std::string_view heading, std::string_view text, int error) {
    print("(/,A)", heading);
    report(text);
    if (error != 0) report("     " + platform::GetErrnoText(error));
}

/// The status of a failed open, for which MAOP02 has a text.
int open_status(int error) {
    switch (error) {
        case ENOENT:
        case ENOTDIR:
            return -11;
        case EEXIST:
            return -12;
        case EACCES:
        case EPERM:
            return -15;
        case ENAMETOOLONG:
            return -17;
        case EROFS:
            return -18;
        case EBUSY:
        case ETXTBSY:
            return -10;
        case EINVAL:
        case EISDIR:
            return -14;
        default:
            return is_out_of_space(error) ? no_file_space.code : -13;
    }
}

std::string_view keyword(WordMode how) {
    switch (how) {
        case WordMode::fresh:
            return "NEW";
        case WordMode::old:
            return "OLD";
        case WordMode::scratch:
            return "SCRATCH";
        case WordMode::read:
            return "READ";
        case WordMode::unknown:
            break;
    }
    return "UNKNOWN";
}

std::string generated_name(WordMode how, int number) {
    char name[16];
    std::snprintf(name, sizeof name, "%s%04d", how == WordMode::scratch ? "SCR" : "QDM", number % 10000);
    return name;
}

/// The characters "DORI" of the first header item stand as they are in either byte order, the number before them does
/// not.
bool has_other_byte_order(const DirectFile& file) {
    std::int32_t start[2] = {};
    const auto got = platform::WordTransfer(file.handle, platform::WordDirection::read, 0, start);
    return got.words == 2 && (start[0] < 0 || start[0] > 65535) && std::memcmp(&start[1], "DORI", 4) == 0;
}

Status transfer_fault(std::string_view direction, DirectFile& file, std::int64_t at, std::int64_t n, int error) {
    const Status status = is_out_of_space(error) ? no_file_space : Status{-1};
    if (std::exchange(file.faulty, true)) return status;
    report_fault(direction == "write" ? " *** ERROR ***  Error detected in IOUT00 "
                                      : " *** ERROR ***  Error detected in IINP00 ",
                 " *** Error status from direct access CIO " + std::string(direction) + ":" +
                     std::to_string(status.code) + " File" + std::to_string(file.handle) + " Pointer" +
                     std::to_string(at) + " Length" + std::to_string(n) + " Errno:" + std::to_string(error),
                 error);
    return status;
}

Status write_words(DirectFile& file, std::int64_t at, const void* data, std::int64_t n) {
    // A write does not change the words, though the transfer takes them as if it might.
    const std::span<std::int32_t> words(static_cast<std::int32_t*>(const_cast<void*>(data)), std::size_t(n));
    file.pending = true;
    const auto put = platform::WordTransfer(file.handle, platform::WordDirection::write, at, words);
    if (put.words < n) return transfer_fault("write", file, at, n, put.error);
    file.length = std::max(file.length, at + n);
    return {};
}

}  // namespace

bool is_out_of_space(int error) { return error == ENOSPC || error == EDQUOT || error == EFBIG; }

Status ICAT00(DirectFile& file, WordMode how, const std::string& given_name, int number) {
    const bool scratch = how == WordMode::scratch;
    std::string name = given_name.empty() ? generated_name(how, number) : given_name;
    if (scratch && name.find('/') == std::string::npos) name = frame::SCRDIR() + name;

    if (how == WordMode::fresh)
        if (Status s = DAOP00(name); !s.done()) return s;

    const auto opened = platform::WordOpen(how, name);
    if (opened.handle < 0) {
        const Status status{open_status(opened.error)};
        report_fault(" *** ERROR ***, ICAT00 has detected CIO I/O  error:",
                     "     Direct access CIO OPEN failed, IOSTAT = " + std::to_string(status.code), opened.error);
        return status;
    }
    file = {opened.handle, name, opened.words, how == WordMode::read};

    if (!scratch && name.size() > 4 && frame::UPCASE(name).ends_with(".KIZ") && has_other_byte_order(file)) {
        platform::WordSetSwap(file.handle, true);
        file.swapped = true;
        if (!file.read_only) print("(' File is swapped, only read access is allowed.')");
        file.read_only = true;
    }
    if (QDMPAR.IPSWMD >= 0) {
        print("(' Direct file opened: ',A,/,' (IUINP,NWS,IUIDNT,MXPHYS,STATUS) : ',4I12,1X,A)", name, number,
              QDMPAR.NWR, file.handle, file.length, keyword(how));
        print("(A)", file.swapped ? " File is swapped (autodetect)" : " File is native");
    }
    return {};
}

Status IOUT00(DirectFile& file, std::int64_t at, ConstWords words) {
    const std::int32_t fill = QDMPAR.LZERO ? QDMPAR.IZERO : 0;
    if (fill != 0 && at > file.length) {  // the system fills a gap with zeros by itself
        const std::vector<std::int32_t> gap(std::size_t(std::min<std::int64_t>(at - file.length, 1 << 18)), fill);
        while (file.length < at) {
            const auto n = std::min(at - file.length, std::int64_t(gap.size()));
            if (Status s = write_words(file, file.length, gap.data(), n); !s.done()) return s;
        }
    }
    if (Status s = write_words(file, at, words.data, words.size); !s.done()) return s;
    const std::int64_t rest = file.length % file_sector;
    if (rest == 0 || file.length != at + words.size) return {};
    const std::vector<std::int32_t> tail(std::size_t(file_sector - rest), fill);
    return write_words(file, file.length, tail.data(), std::int64_t(tail.size()));
}

Status IINP00(DirectFile& file, std::int64_t at, Words words, std::int64_t& got) {
    const std::span<std::int32_t> room(static_cast<std::int32_t*>(words.data), std::size_t(words.size));
    const auto read = platform::WordTransfer(file.handle, platform::WordDirection::read, at, room);
    got = std::max<std::int64_t>(read.words, 0);
    if (read.words < 0) return transfer_fault("read", file, at, words.size, read.error);
    return Status{read.words == 0 && words.size > 0 ? -3 : 0};
}

Status IFLU00(DirectFile& file) {
    if (!file.pending) return {};
    const auto committed = platform::WordCommit(file.handle);
    file.pending = committed.status.failed();
    return is_out_of_space(committed.error) ? no_file_space : committed.status;
}

Status ICLO00(DirectFile& file) {
    const auto closed = platform::WordClose(file.handle);
    file.handle = -1;
    return is_out_of_space(closed.error) ? no_file_space : closed.status;
}

Status DAOP00(const std::string& name) {
    const auto renamed = platform::RenameFile(name, name + ".bak");
    if (!renamed.status.failed()) return {};
    report_fault(" *** ERROR ***, DAOP00 has detected CIO Rename  error:",
                 "     RENAME failed, IER = " + std::to_string(renamed.status.code), renamed.error);
    return Status{-205};
}

void TXSW00(const DirectFile& file, std::span<std::int32_t> text) {
    if (!file.swapped || text.empty()) return;
    const auto n = std::size_t(std::clamp<std::int64_t>(text[0] % 256, 1, std::int64_t(text.size())));
    for (std::int32_t& word : text.subspan(1, n - 1)) word = std::int32_t(__builtin_bswap32(std::uint32_t(word)));
}

Status IDIR00(int op, DirectFile& file, int number, Words record) {
    const std::int64_t at = (std::int64_t(number) - 1) * record.size;
    if (op == 1) return write_words(file, at, record.data, record.size);
    if (op != 2) return Status{-999};
    std::int64_t got = 0;
    const Status status = IINP00(file, at, record, got);
    return status.done() && got < record.size ? Status{-3} : status;
}

}  // namespace datamanager
