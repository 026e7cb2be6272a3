// State of the storage layer: its MD-files and save-files by number, and the pool of sectors through which the MD-files
// are read and written. Addresses below the calls of md_files.h are file words counted from 0.
#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <map>
#include <string>
#include <vector>

#include "base/matrix.h"
#include "base/status.h"
#include "datamanager/storage/account.h"
#include "datamanager/storage/direct_file.h"

namespace datamanager {

struct MdFile {
    bool open = false;
    DirectFile disk;
    bool scratch = false;      ///< gone when it is closed, so its end needs no care
    int block = 1;             ///< 1 by words, n > 1 in blocks of n words, -n without buffers
    int precision = 1;         ///< words a value
    int nspi = 1;              ///< words an integer
    std::int64_t highest = 0;  ///< words from the start to the last one written; kept after the close, as the account
    Account account;
    std::map<std::int64_t, std::int32_t> leads;  ///< words that wait till all else is on the disk, by their addresses
    Status unwritten;  ///< why a sector of it is still in the pool though its place was wanted

    bool buffered() const { return block > 0; }
};

/// Sectors of all MD-files in memory. One that was not used for long makes room for the next; when it was changed it is
/// written first. A sector that can't be written stays, and its file takes no more until flush() succeeds.
class BufferPool {
public:
    /// False: there is no memory for it.
    [[nodiscard]] bool start(std::int64_t bytes, int sector);

    Status read(int file, std::int64_t at, Words words);
    Status write(int file, std::int64_t at, ConstWords words);
    /// Writes what was changed.
    Status flush(int file);
    void drop(int file);  ///< forgets the sectors of a file

private:
    struct Buffer {
        int file = 0;  ///< 0: free
        std::int64_t sector = 0;
        int older = 0, newer = 0;  ///< neighbours in the queue; buffer 0 is both its ends
        bool changed = false;
    };

    /// Addresses fit into 32 bits, in which older processors divide several times faster.
    std::int64_t sector_of(std::int64_t at) const { return std::uint32_t(at) / std::uint32_t(sector_); }
    std::int32_t* words(int buffer);
    int find(int file, std::int64_t sector);  ///< 0: not in memory
    int take(int file, std::int64_t sector);  ///< a buffer for this sector, its words not set
    int make_room();                          ///< frees the buffer that was not used for longest; 0: none can be
    int add_buffer();
    Status load(int buffer);
    Status write_back(int buffer);
    void release(int buffer);
    void move_to(int buffer, int behind);
    bool is_direct(std::int64_t at, std::int64_t n) const;

    std::int64_t sector_ = 1024, capacity_ = 0;
    std::vector<Buffer> buffers_;
    std::vector<char> used_;  ///< which buffers were used since their turn came last; by itself it stays in the cache
    std::array<std::vector<int>, 26> where_;  ///< of each file, the buffer of each sector; 0: none
    Array<std::int32_t> memory_;
    std::vector<Array<std::int32_t>> extra_;  ///< sectors beyond the capacity, for want of one that can be written
    Status failure_;                          ///< first failed write while room was made
};

struct SaveFile {
    int unit = 0;
    int record = 0;                      ///< words of a record
    std::int64_t highest = 0, next = 1;  ///< words written; word address of the next record
};

/// What the statistics count, by the codes that PSTO08 prints.
enum class Transfer {
    call,    ///< of the pool
    copy,    ///< between a buffer and the caller
    write,   ///< of a buffer
    read,    ///< into a buffer
    clear,   ///< of a buffer for words that were never written
    direct,  ///< between file and caller
};

struct Layer {
    std::array<MdFile, 26> md;  ///< by number, from 1
    std::vector<SaveFile> save;
    BufferPool pool;
    bool restartable = false;  ///< files and CD-arrays stay for a later run
    int master_unit = 0, cd_unit = 0;

    /// Called before an MD-file is closed or opened anew, while it can still be written: tables of it that are
    /// kept in memory are put back then.
    std::function<Status(int file)> before_close;

    /// By kind of transfer. PSTO08 has lines for ten.
    struct {
        std::int64_t calls = 0, words = 0;
    } transfers[10];
    void count(Transfer kind, std::int64_t words) {
        auto& all = transfers[int(kind)];
        ++all.calls;
        all.words += words;
    }

    bool is_file(int number) const;
};
extern Layer layer;

// MD-files without the error flag and without reports, for the layer itself.
Status read_words(int file, std::int64_t at, Words words);
Status write_words(int file, std::int64_t at, ConstWords words);

/// Writes words that lead to new data, or tell how far a file goes. They are read back at once, but reach the disk only
/// when all that was written before is there. So a program that dies leaves the file as it was written back last.
void write_lead(int file, std::int64_t at, std::span<const std::int32_t> words);

/// Name of a file that stays for a restart, QDM0008 for unit 8.
std::string lasting_name(int unit);

/// Writes the CD-arrays of a run that can be restarted to their files, and reads them back.
Status save_cd_arrays();
Status restore_cd_arrays();
void start_cd_arrays(int number);
std::int64_t cd_array_length(int array);

}  // namespace datamanager
