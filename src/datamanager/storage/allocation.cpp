// Room on MD-files, handed out and taken back through the account of each file; precision, which settles what a value
// is; and how far files have been written.
#include <algorithm>
#include <cstdlib>
#include <numeric>
#include <string>

#include "datamanager/storage/layer.h"
#include "datamanager/storage/md_files.h"
#include "datamanager/storage/message_log.h"
#include "datamanager/storage/reports.h"

namespace datamanager {

namespace {

/// What lengths and addresses count in.
enum class In { values, words };

/// Areas begin and end with a block, and with a value: this many words, or a multiple of them.
std::int64_t unit_of(const MdFile& md, int value_words) {
    // The sign of the block plays no part here. A block of 512 with values of 3 words gives 1536,
    // and with values of 2 words 512.
    return std::lcm<std::int64_t, std::int64_t>(std::abs(md.block), value_words);
}

/// The free areas and the bounds of an account.
void ALDU03(int file) {
    const MdFile& md = layer.md[file];
    const Account& a = md.account;
    print("(/,1X,'Dump of allocation account of file',I3)", file);
    if (a.state == Account::none) {
        print("(/,5X,'This is a Non-Allocation file')");
        return;
    }
    const auto words = a.packed();
    print(
        "(5X,'Main parameters:',' ISAV=',I6,' IPSL1=',I15,' IPSL2=',I15,/,33X,' IPL1 =',I15,' IPL2 =',I15,/,21X,"
        "' IPLU=',I6)",
        words[1], words[2], words[3], words[4], words[5], words[6]);
    print("(/,5X,'Internal free areas:   START      LENGTH    DISTANCE')");
    std::int64_t total = 0, last_end = 0;
    int lines = 0;
    for (const auto& [begin, end] : a.free) {
        // Lines after the 999th are left out unless tracing is above 2, but their areas still
        // count in the total.
        if (++lines <= 999 || QDMPAR.IPSWAL > 2) print("(21X,3I12)", begin, end - begin, begin - last_end);
        total += end - begin;
        last_end = end;
    }
    print("(/,5X,'Internal free areas total length:',I10,3X,'Number of empty entries',I6)", total, 0);
}

template <class... T>
void print_line(records::LayoutFor<T...> layout, const T&... values) {
    std::string line = records::format(layout, values...);
    PRTLIN(line);
}

void report_no_room(std::string_view routine, int file, std::int64_t nw, std::int64_t words, Status status) {
    // Write protection is reported even when IPSWAL is negative; the other failures are silent
    // then.
    if (status.code == -319) {
        constexpr const char* refused = "(5X,'File is protected against writing. IFILE=',I5)";
        print("(/,/,' *** ERROR RETURN FROM ',A,' ***')", routine);
        print(refused, file);
        print_line(refused, file);
        return;
    }
    if (QDMPAR.IPSWAL < 0) return;
    print_error(routine, status, "Allocation not possible or space not available in file",
                {{"IFILE", file}, {"NW", nw}});
    if (!is_open(file)) return;
    const Account& account = layer.md[file].account;
    print_line("(A)", "");
    print_line("(' *** Error in QDM file area allocation.')");
    print_line("(5X,'Allocation not possible or space not available in file',I5)", file);
    // This sentence is printed only when the request would not fit between the top and the limit,
    // whatever free areas there are.
    if (account.limit - words < std::max(account.lowest, account.top))
        print_line("(5X,'Previous allocation plus the present request will exceed')");
    print_line("(5X,'allocation limit',I20,' corresponding to',I10,'GB file size.')", account.limit,
               (account.limit / 1024 + 1) / 1048576 * QDMPAR.NBYIN);
    print_line("(5X,'Largest integer pointer is',I20,' on the current processor.')", INT32_MAX);
    print("(5X,'Dump of allocation account of file',I5,' is attempted')", file);
    ALDU03(file);
}

/// Room on one file, from the last fifth of it only when `all`. 0: none.
std::int64_t take(int file, std::int64_t nw, int value_words, bool all) {
    MdFile& md = layer.md[file];
    if (!md.open || !md.account.can_give()) return 0;
    const std::int64_t unit = unit_of(md, value_words);
    // A limit of 1000 gives an end of 800. The account applies this end only where it raises its
    // top, so a free area beyond it can still be handed out.
    const std::int64_t end = all ? md.account.limit : md.account.limit / 10 * 8;
    // The length is rounded up to whole units, and give_back must round in the same way to return
    // all of it.
    return md.account.take(round_up(nw * value_words, unit), unit, end);
}

// A positive file number asks for room on that file alone, up to its limit. A negative one starts
// with the same file but spares its last fifth, then tries the files with higher numbers, and
// comes back for that fifth only when they have no room. `used` tells which file the address
// belongs to.
Status allocate(std::string_view routine, int file, std::int64_t nw, In in, int& ip, int& used) {
    const int asked = std::abs(file);
    if (!layer.is_file(asked) || nw < 1) return Status{-2};
    const MdFile& first = layer.md[asked];
    const int value_words = in == In::values ? first.precision : 1;
    if (nw > max_file_words) return Status{-3};

    std::int64_t at = take(asked, nw, value_words, file > 0);
    used = asked;
    Status status;
    if (at == 0 && file < 0) {
        for (int f = asked + 1; f <= QDMPAR.NMDF && at == 0; ++f) {
            const MdFile& md = layer.md[f];
            // The address is counted in the units of the first file, so another file can stand in
            // only if its block and precision are the same.
            if (md.block != first.block || md.precision != first.precision) continue;
            at = take(f, nw, value_words, false);
            if (at != 0) used = f;
        }
        if (at == 0) {
            // The flag is shared by all files and both routines, so the warning appears once in a
            // run.
            static bool warned = false;
            if (!std::exchange(warned, true))
                print("(/,/,'   * WARNING from ',A,' * ',/,5X,'Remaining space in MD-file',I5,' is small.',/)", routine,
                      file);
            at = take(asked, nw, value_words, true);
            // Status 3 tells that the reserve was used. It is returned only if room was found
            // there; otherwise the failure below replaces it.
            status = Status{3};
        }
    }
    if (at != 0) {
        // Word addresses become value addresses, both counted from 1: word 1025 at precision 2 is
        // value 513. The division leaves no rest, since areas begin on a multiple of the value
        // length.
        ip = int((at - 1) / value_words) + 1;
        return status;
    }
    return Status{first.open && first.disk.read_only ? -319 : -3};
}

Status traced_allocation(std::string_view routine, int file, std::int64_t nw, In in, int& ip, int* used) {
    if (QDMPAR.IPSWAL > 2) entering(routine, {{"IFILE", file}, {"NW", nw}});
    ip = 0;
    int taken = std::abs(file);
    const Status status = flagged([&] {
        const Status s = allocate(routine, file, nw, in, ip, taken);
        // After -2 the number may not belong to a file, so only the arguments are printed. The
        // fuller report looks the file up and needs a valid number.
        if (s.code == -2)
            print_error(routine, s, {}, {{"IFILE", file}, {"NW", nw}});
        else if (s.failed())
            report_no_room(routine, taken, nw, in == In::values ? nw * layer.md[taken].precision : nw, s);
        return s;
    });
    if (used) *used = taken;
    if (QDMPAR.IPSWAL > 2) leaving(routine, {{"IP", ip}, {"IFILE", taken}});
    return status;
}

// Undoes an allocation, or a part of it made of whole units. The address must be counted in what
// it was handed out in, and at the same precision, or it points to other words. A file that is not
// open gives only a warning and status 0.
Status give_back(std::string_view routine, int file, int ip, std::int64_t nw, In in) {
    const Arguments arguments = {{"IFILE", file}, {"IP", ip}, {"NW", nw}};
    auto warn = [&](int code, std::string_view text, std::string_view flag = "STATUS FLAG =") {
        print("(/,' *** WARNING FROM ',A,' *** ',/,5X,A)", routine, text);
        print_arguments(std::string(flag) + std::to_string(code), arguments);
        return Status{code};
    };
    if (!layer.is_file(file) || ip < 1 || nw < 1) {
        print_error(routine, Status{-2}, {}, arguments);
        return Status{-2};
    }
    MdFile& md = layer.md[file];
    if (!md.open) return warn(0, "Attempt to release area on file that was not open.");
    if (!md.account.can_give()) return warn(2, "Attempt to release area on file without allocation.");
    const int value_words = in == In::values ? md.precision : 1;
    // This is the way back from the address that allocate gives: value 513 at precision 2 is word
    // 1025.
    const std::int64_t unit = unit_of(md, value_words), begin = (std::int64_t(ip) - 1) * value_words + 1;
    // Areas are handed out from unit boundaries only, so any other start is an error in the
    // arguments. Word 1025 passes with unit 512, as 1024 is a multiple of it.
    if ((begin - 1) % unit != 0) {
        print_error(routine, Status{-2}, {}, arguments);
        return Status{-2};
    }
    const std::int64_t words = round_up(nw * value_words, unit);
    if (md.account.give_back(begin, words)) {
        // The keys of `leads` count words from 0, one less than the addresses. Entries for the
        // released words must go, or they would still be there when the room is handed out again.
        md.leads.erase(md.leads.lower_bound(begin - 1), md.leads.lower_bound(begin - 1 + words));
        return {};
    }
    // A negative IPSWAL silences the message, but the caller still gets status 1.
    if (QDMPAR.IPSWAL < 0) return Status{1};
    return warn(1, "Attempt to release area that was not allocated.", "ERROR FLAG =");
}

Status traced_release(std::string_view routine, int file, int ip, std::int64_t nw, In in) {
    if (QDMPAR.IPSWAL > 2) entering(routine, {{"IFILE", file}, {"IP", ip}, {"NW", nw}});
    const Status status = flagged([&] { return give_back(routine, file, ip, nw, in); });
    if (QDMPAR.IPSWAL > 2) leaving(routine);
    return status;
}

}  // namespace

// Lengths and addresses count in values here and in words in IAMS03, so room must go back through
// REMD03 or REMS03 to match. On failure `ip` is 0. With a negative file number the caller needs
// `used`, since the room may be on another file.
Status IAMD03(int file, std::int64_t nw, int& ip, int* used) {
    return traced_allocation("IAMD03", file, nw, In::values, ip, used);
}
Status IAMS03(int file, std::int64_t nw, int& ip, int* used) {
    return traced_allocation("IAMS03", file, nw, In::words, ip, used);
}
Status REMD03(int file, int ip, std::int64_t nw) { return traced_release("REMD03", file, ip, nw, In::values); }
Status REMS03(int file, int ip, std::int64_t nw) { return traced_release("REMS03", file, ip, nw, In::words); }

// Sets how many words a value has, with 0 taken as 1. Value addresses handed out earlier are not
// converted: 513 means word 1025 at precision 2, but word 513 at precision 1.
Status MDPR00(int file, int precision) {
    return flagged([&] {
        if (!layer.is_file(file) || precision < 0) {
            print_error("MDPR00", Status{-2}, {}, {{"IFILE", file}, {"IPREC", precision}});
            return Status{-2};
        }
        MdFile& md = layer.md[file];
        md.precision = std::max(precision, 1);
        // A negative IPSWMD suppresses only the message; the precision is already set.
        if (QDMPAR.IPSWMD < 0) return Status{};
        static constexpr std::string_view names[] = {"SINGLE", "DOUBLE", "TRIPLE", " OTHER"};
        const int p = std::min(md.precision, 4);
        std::string transfer;
        if (md.open && md.block == 1) transfer = " WORD ADDRESSABLE DATA TRANSFER";
        if (md.open && md.block != 1)
            transfer = (md.buffered() ? "   BUFFERED DATA TRANSFER WITH SECTOR SIZE"
                                      : " UNBUFFERED DATA TRANSFER WITH SECTOR SIZE") +
                       std::to_string(std::abs(md.block) / p) + " VARIABLES";
        print("(5X,'MD-FILE',I5,' IS SET TO ',A,' PRECISION',A)", file, names[p - 1], transfer);
        return Status{};
    });
}

namespace {

/// A figure of an MD-file; 0, and an error, when there is no file of that number.
template <class Figure>
int inquire(std::string_view routine, int file, Figure figure) {
    // An error that is still pending makes each inquiry return 0 without looking at the file, so 0
    // is an answer only while IERR is not negative.
    if (QDMPAR.IERR < 0) return 0;
    if (layer.is_file(file)) return figure(layer.md[file]);
    QDMPAR.IERR = -1;
    print_error(routine, Status{-1}, {}, {{"IFILE", file}});
    return 0;
}

}  // namespace

int MDPR02(int file) {
    return inquire("MDPR02", file, [](const MdFile& md) { return md.precision; });
}
int MDIP02(int file) {
    return inquire("MDIP02", file, [](const MdFile& md) { return md.nspi; });
}
int NWSI02(int file) {
    return inquire("NWSI02", file, [](const MdFile& md) {
        // A block smaller than a value divides to 0 and is reported as 1: block 1 at precision 2.
        // The sign of the block is kept, so -512 at precision 2 gives -256. A file that is not
        // open gives 0.
        const int values = md.block / md.precision;
        return !md.open ? 0 : values == 0 ? 1 : values;
    });
}

// The valid numbers depend on the kind, and a number out of range gives status -1 with `highest`
// at 0. A cd_file passes the check but has no figure here, so its result is 0 as well.
Status IFNW03(int number, Stored kind, int& highest) {
    highest = 0;
    return flagged([&] {
        const bool known = number >= 1 && ((kind == Stored::md_file && number <= QDMPAR.NMDF) ||
                                           (kind == Stored::save_file && number <= QDMPAR.NSF) ||
                                           (kind == Stored::cd_file && number <= 2) ||
                                           (kind == Stored::cd_array && number <= QDMPAR.NCDA));
        if (!known) {
            print_error("IFNW03", Status{-1}, {}, {{"IFA", number}, {"IOP", int(kind)}});
            return Status{-1};
        }
        if (kind == Stored::md_file) highest = int(layer.md[number].highest);
        // Save files are numbered from 1 but stored from index 0, unlike the MD-files, which are
        // looked up by their number.
        if (kind == Stored::save_file) highest = int(layer.save[number - 1].highest);
        if (kind == Stored::cd_array) highest = int(cd_array_length(number));
        return Status{};
    });
}

}  // namespace datamanager
