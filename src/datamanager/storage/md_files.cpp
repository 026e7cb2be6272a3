// Opening and closing of MD-files. A file that will be read again begins with a header (file_header.h), which is
// brought up to date whenever the file is written back.
#include "datamanager/storage/md_files.h"

#include <algorithm>
#include <cstring>

#include "datamanager/storage/file_header.h"
#include "datamanager/storage/layer.h"
#include "datamanager/storage/message_log.h"
#include "datamanager/storage/reports.h"
#include "datamanager/storage/save_files.h"
#include "datamanager/storage/text_packing.h"
#include "frame/messages.h"
#include "frame/texts.h"

namespace datamanager {

using platform::WordMode;

Layer layer;

// Entry 0 of `md` is never a file. NMDF can be 25 at most, as the array has 26 entries.
bool Layer::is_file(int number) const { return number >= 1 && number <= QDMPAR.NMDF; }

namespace {

struct Keyword {
    std::string_view name;
    WordMode how;
};
constexpr Keyword keywords[] = {
    {"NEW", WordMode::fresh},       {"OLD", WordMode::old},     {"ANY", WordMode::unknown},
    {"UNKNOWN", WordMode::unknown}, {"RESTART", WordMode::old}, {"EXTEND", WordMode::old},
    {"SCRATCH", WordMode::scratch}, {"READ", WordMode::read},
};

// Explains a status of ICAT00. Other codes give an empty text, and MAOP02 then prints no second
// line.
std::string_view open_text(int status) {
    switch (status) {
        case -7:
            return "File space not available.";
        case -10:
            return "File locked by another user.";
        case -11:
            return "File not found.";
        case -12:
            return "File already exist.";
        case -13:
            return "File could not be created.";
        case -14:
            return "File specification in error.";
        case -15:
            return "File protection violation.";
        case -16:
            return "File rename failed.";
        case -17:
            return "File name too long.";
        case -18:
            return "File is protected or read only.";
        default:
            return {};
    }
}

constexpr std::string_view damaged_text = "File is damaged or cut short.";

/// The names under which the first item of a file may stand.
bool is_first_item(std::string_view name) {
    return name == "DORIAX" || name == "SCRATCH" || name == "UNKNOWN" || name == "EMPTY";
}

// The highest word fits into 32 bits, since max_file_words is below 2^31.
std::vector<std::int32_t> first_item(const MdFile& md) {
    return packed_item("DORIAX", std::array{std::int32_t(md.highest), std::int32_t(md.precision), md.nspi, 0});
}

std::vector<std::int32_t> account_item(const Account& account) { return packed_item("ALLOCATE", account.packed()); }

Account new_account() {
    Account account;
    account.state = Account::saved;
    // The first NWR words are left to the header, and the account begins at the word behind them.
    account.lowest = account.top = QDMPAR.NWR + 1;
    account.limit = max_file_words + 1;
    return account;
}

/// A new file: all items in one go.
Status write_header(int file, bool with_account) {
    MdFile& md = layer.md[file];
    std::vector<std::int32_t> header = first_item(md);
    auto add = [&header](const std::vector<std::int32_t>& item) {
        header.insert(header.end(), item.begin(), item.end());
    };
    add(packed_item("FILENAME", TXPK00(md.disk.name, max_packed_text)));
    if (with_account) {
        md.account = new_account();
        // Address, from 1, of the word behind L. With 30 words of header so far, the name takes
        // words 31 to 33, L is word 34 and the account begins at 35. update_header() finds the
        // item again by this number.
        md.account.place = std::int32_t(header.size()) + 5;
        add(account_item(md.account));
    }
    add(packed_item("IEND", std::array{0, 0, 0, 0}));
    // The first item still says 0 as the highest word. write_words() raises the figure in memory,
    // and update_header() brings it into the file at the next write-back.
    return write_words(file, 0, header);
}

/// What the header of an existing file tells. Status -19: it is no file of ours, or not all of it is there.
Status read_header(int file, bool with_account, bool& results) {
    MdFile& md = layer.md[file];
    constexpr Status damaged{-19};
    // Set before the chain is read: read_words() refuses addresses behind `highest`, and
    // HeaderChain takes its limit for the number of items from it.
    md.highest = md.disk.length;
    HeaderChain chain(file);
    HeaderItem item;
    if (!chain.next(item) || !is_first_item(item.name)) return damaged;
    if (item.words.size() < 3 || item.words.size() > 10) return Status{-204};
    // 1002 gives precision 2; a remainder of 0 or less counts as 1.
    md.precision = std::max(item.words[2] % 1000, 1);  // the thousands are words an integer
    md.nspi = item.words.size() > 3 && item.words[3] > 0 ? item.words[3] : 1;
    if (md.nspi != QDMPAR.NSPI) {
        print("(' *** Integer data type in file:',I5,' cannot be processed by this library version.')", md.nspi);
        return Status{-204};
    }

    // Some writers count one word more. They write whole sectors, so a file that ends within one has lost that word.
    const std::int64_t highest = item.words[1], missing = highest - md.disk.length;
    // With 2048 words on the disk, 2049 is accepted, as the file ends with a full sector. With
    // 2000 words, 2001 means damage.
    if (highest < 0 || missing > 1 || (missing == 1 && md.disk.length % file_sector != 0)) return damaged;

    while (chain.next(item)) {
        if (item.name == "RESULTS") results = true;
        // The item must hold L and the whole account, or the fixed subspan below would reach
        // behind its end.
        if (item.name != "ALLOCATE" || !with_account || item.words.size() <= Account::words_in_file) continue;
        md.account = Account::unpacked(std::span(item.words).subspan<1, Account::words_in_file>(),
                                       std::int32_t(item.body()) + 1);
        // An account that was not marked as saved is not taken up, and update_header() then leaves
        // its item alone.
        if (md.account.state != Account::saved) md.account.state = Account::none;
        md.account.limit = max_file_words + 1;
        if (md.disk.read_only) md.account.state = Account::read_only;
    }
    if (chain.damaged()) return damaged;
    // Takes off the one surplus word that was let through above, so that nobody reads behind the
    // end of the file.
    md.highest = std::min(highest, md.disk.length);
    return {};
}

// Opens the file on the disk, enters it in the layer and then writes or reads its header. A
// failure after the entry leaves the file open there, and MAOP02 has to clear it away.
Status open_file(int file, std::string& status, const std::string& name, int block, bool with_account) {
    const auto keyword = std::find_if(std::begin(keywords), std::end(keywords),
                                      [&status](const Keyword& k) { return k.name == status; });
    if (keyword == std::end(keywords)) {
        print("(/,5X,'UNKNOWN FILE STATUS KEYWORD:',A)", status);
        return Status{-3};
    }
    MdFile md;
    md.open = true;
    md.block = block;
    md.precision = std::max(QDMPAR.NIPRL, 1);
    md.nspi = QDMPAR.NSPI;
    md.scratch = keyword->how == WordMode::scratch;
    // A failure here leaves the layer as it was, so there is nothing to clear away.
    if (Status s = ICAT00(md.disk, keyword->how, name, file); !s.done()) return s;
    if (md.disk.swapped && keyword->how != WordMode::read)
        frame::issue({"Only Reading is allowed from existing file " + md.disk.name}, {}, 2);
    // Must come before the header is handled, since read_words() and write_words() find the file
    // through the layer.
    layer.md[file] = md;
    // Without buffers there is no header: the length on the disk stands for the highest word, and
    // the account is a new one at each opening.
    if (!md.buffered()) {
        layer.md[file].highest = md.disk.length;
        if (with_account) layer.md[file].account = new_account();
        return {};
    }
    if (md.disk.length == 0) {
        status = "EMPTY";
        return md.disk.read_only ? Status{} : write_header(file, with_account);
    }
    bool results = false;
    const Status read = read_header(file, with_account, results);
    // Selections in the chain make it a results file. Otherwise a file that goes no further than
    // its first NWR words counts as empty, except when it was opened with READ.
    if (read.done() && results)
        status = "RESULTS";
    else if (read.done() && keyword->how != WordMode::read && layer.md[file].highest <= QDMPAR.NWR)
        status = "EMPTY";
    return read;
}

/// Brings the figures in the header of a file up to date.
void update_header(int file) {
    const MdFile& md = layer.md[file];
    if (!md.buffered()) return;
    // The file may have been written from word 1 on, over its header.
    HeaderChain chain(file);
    HeaderItem item;
    if (!chain.next(item) || !is_first_item(item.name) || item.words.size() < 3) return;
    // body() is the address of L counted from 1. Taken as an address from 0 it is the word behind
    // L: for the first item L is word 4, and the highest word stands in word 5, which is address 4
    // here.
    write_lead(file, item.body(), std::array{std::int32_t(md.highest)});
    while (md.account.state == Account::saved && chain.next(item)) {
        if (item.name != "ALLOCATE") continue;
        // The account goes only over the item it was read from or created with.
        if (item.words.size() > Account::words_in_file && item.body() + 1 == md.account.place)
            write_lead(file, item.body(), md.account.packed());
        break;
    }
}

/// Brings the disk up to date: what is new first, then the words that lead to it.
Status write_back(int file) {
    MdFile& md = layer.md[file];
    update_header(file);
    Status status;
    // Empties the pool, then has the system bring it to the disk. After a failure both steps are
    // left out, and so is all that follows.
    const auto flush = [&] {
        if (status.done()) status = layer.pool.flush(file);
        if (status.done()) status = IFLU00(md.disk);
    };
    // Data must be on the disk before any word that leads to it, or a crash in between would leave
    // leads to nothing.
    flush();
    // The first sector tells how far the file goes, so it comes before the others.
    const auto others = md.leads.lower_bound(QDMPAR.NWR);
    // With NWR 1024 and leads at 4 and 5000, word 4 is written and flushed, then 5000 is written,
    // and the last flush() brings it to the disk.
    for (auto lead = md.leads.begin(); status.done() && lead != md.leads.end(); ++lead) {
        if (lead == others) flush();
        // Goes straight to the pool: write_words() would erase the very lead at which this loop
        // stands.
        if (status.done()) status = layer.pool.write(file, lead->first, lead->second);
    }
    flush();
    if (!status.done()) return status;
    // Reached only when all is on the disk. After a failure the leads stay, so read_words() still
    // shows them and the next write-back tries again.
    md.leads.clear();
    md.account.saved_now();
    return status;
}

// Every step is taken even when one before it failed, so that the file is given up in any case;
// `first` keeps the first failure.
Status close_file(int file) {
    MdFile& md = layer.md[file];
    Status first;
    auto keep = [&first](Status s) {
        if (!first.failed()) first = s;
    };
    // Cleared for each file, so that a failure with one does not carry over to the next in the
    // loop of MACL02.
    QDMPAR.IERR = 0;
    // Tables put back here are written to the file, so this comes before write_back().
    if (layer.before_close) keep(layer.before_close(file));
    if (!md.scratch && !md.disk.read_only) keep(write_back(file));
    // Only after the write-back, since changed sectors are forgotten too.
    layer.pool.drop(file);
    keep(ICLO00(md.disk));
    md.open = false;
    md.unwritten = {};
    if (first.failed()) print_error("MACL02", first, "Error writing buffer to disk.", {{"IFILE", file}});
    return first;
}

}  // namespace

bool is_open(int file) { return layer.is_file(file) && layer.md[file].open; }

Status read_words(int file, std::int64_t at, Words words) {
    // A transfer that goes even one word behind the highest is refused as a whole.
    if (at < 0 || at + words.size > layer.md[file].highest) return Status{-3};
    const MdFile& md = layer.md[file];
    const Status status = layer.pool.read(file, at, words);
    // Leads are newer than what the pool holds, so they are laid over the words just read. Reading
    // from 0 with a lead at 4 replaces bytes 16 to 19.
    for (auto lead = md.leads.lower_bound(at); lead != md.leads.end() && lead->first < at + words.size; ++lead)
        std::memcpy(static_cast<char*>(words.data) + 4 * (lead->first - at), &lead->second, 4);
    return status;
}

Status write_words(int file, std::int64_t at, ConstWords words) {
    MdFile& md = layer.md[file];
    const Status status = layer.pool.write(file, at, words);
    if (!status.done()) return status;
    // Addresses count from 0, so the sum is the number of the last word: 20 words at 100 give 120.
    md.highest = std::max(md.highest, at + words.size);
    // Older leads in this range are dropped, or the next write-back would put them over the new
    // words.
    if (!md.leads.empty()) md.leads.erase(md.leads.lower_bound(at), md.leads.lower_bound(at + words.size));
    return status;
}

// A later lead for an address replaces the one before. `highest` is not raised, so leads belong
// within what has been written.
void write_lead(int file, std::int64_t at, std::span<const std::int32_t> words) {
    for (const std::int32_t word : words) layer.md[file].leads[at++] = word;
}

Status MAOP02(int file, std::string& status, std::string_view name, int block, bool account) {
    status = frame::trimmed(status);
    // `status` is changed on the way; the reports name what the caller asked for.
    const std::string asked = status;
    const Status opened = flagged([&] {
        if (!layer.is_file(file)) {
            print("(' *** FILE NUMBER IS WRONG',I8,' MAXIMUM',I5)", file, QDMPAR.NMDF);
            return Status{-202};
        }
        if (layer.md[file].open) {
            print("(' *** File is open, IFILE:',I5)", file);
            return Status{-208};
        }
        if (block == 0) {
            print("(5X,'*** NWS=0 I=',I8,' ILLEGAL FOR STANDARD VERSION ***')", file);
            return Status{-206};
        }
        // An account needs NCDA of 10 or more, whatever the caller wants.
        const Status s =
            open_file(file, status, std::string(frame::trimmed(name)), block, account && QDMPAR.NCDA >= 10);
        MdFile& md = layer.md[file];
        // Takes back a half-finished opening. The sectors are dropped first, so that none of them
        // is left in the pool for the next file of this number.
        if (!s.done() && md.open) {
            layer.pool.drop(file);
            (void)ICLO00(md.disk);
            md = {};
        }
        // IPSWMD -1 silences this report; the one on success needs 0 or more.
        if (!s.done() && QDMPAR.IPSWMD != -1) {
            print("(' *** MD-FILE',I5,' NOT OPENED. STATUS:',I6,/,' NAME    ',A,' STATUS ',A)", file, s.code, name,
                  asked);
            if (!open_text(s.code).empty()) print("(5X,A)", open_text(s.code));
        }
        if (s.done() && QDMPAR.IPSWMD >= 0)
            print("(5X,'MD-FILE',I5,' OPENED MAX LENGTH=',I12,' WORDS AND BLOCKSIZE=',I6,/,' NAME    ',A,' STATUS ',A)",
                  file, max_file_words, block == 1 ? QDMPAR.NWR : std::abs(block), md.disk.name, asked);
        return s;
    });
    if (!opened.failed()) return opened;
    status = "ERROR";
    print_error("MAOP02", opened, opened.code == -19 ? damaged_text : std::string_view(), {{"IFILE", file}});
    return opened;
}

Status MACL02(int file) {
    // What can be saved is saved, whatever went wrong before.
    const int flag = std::exchange(QDMPAR.IERR, 0);
    Status first;
    if (file < 0 || file > QDMPAR.NMDF) {
        print("(' *** FILE NUMBER IS WRONG',I8,' MAXIMUM',I5)", file, QDMPAR.NMDF);
        first = Status{-201};
    } else if (file > 0 && !is_open(file)) {
        if (QDMPAR.IPSWMD >= 0) print("(' *** MD-FILE',I5,' IS NOT OPEN.')", file);
        first = Status{209};
    } else {
        for (int f = 1; f <= QDMPAR.NMDF; ++f) {
            if (!is_open(f) || (file != 0 && f != file)) continue;
            const Status s = close_file(f);
            if (!first.failed()) first = s;
        }
        // Both calls are made before the loop starts, so the save-files are closed even when
        // saving the CD-arrays failed.
        if (file == 0)
            for (const Status s : {save_cd_arrays(), close_save_files()})
                if (!first.failed()) first = s;
    }
    // An older error stays in the flag: with -5 before, it is -5 again after a good close, while
    // the caller gets the status of this call.
    QDMPAR.IERR = flag < 0 ? flag : first.code;
    return first;
}

Status FLSH02(int file) {
    return flagged([file] {
        if (!is_open(file)) return Status{-201};
        const MdFile& md = layer.md[file];
        // Nothing to bring to the disk here, which counts as success.
        if (md.scratch || md.disk.read_only) return Status{};
        const Status status = write_back(file);
        if (!status.done()) print("(' ERROR RETURN FROM FLSH02 ERROR FLAG:',I6)", status.code);
        return status;
    });
}

}  // namespace datamanager
