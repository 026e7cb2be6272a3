// The data manager against bare copies and transfers. Aims: random reads of 40 words within the pool 5, in a file ten
// times the pool 2; pieces of 1 MB 3.
#include <benchmark/benchmark.h>
#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <random>
#include <vector>

#include "datamanager/storage/md_files.h"
#include "datamanager/storage/settings.h"
#include "datamanager/storage/start.h"
#include "timing.h"

using namespace datamanager;

namespace {

// Takes both times in seconds and prints milliseconds. A ratio above 1 means that the data manager
// is slower than the bare way.
void compare(const char* what, double ours, double bare) {
    std::printf("%-52s %8.1f ms  bare %8.1f ms  ratio %5.2f\n", what, 1e3 * ours, 1e3 * bare, ours / bare);
}

// 1 << 18 = 262144 words of 4 bytes make 1048576 bytes.
constexpr std::int64_t megabyte = 1 << 18;  // in words
constexpr int reads = 200'000, length = 40;

// The fixed seed gives the same places in every run. The largest place is words - length - 1, so a
// read of 40 words stays inside the array. words must exceed length, or the divisor becomes zero
// or wraps round to a huge number.
std::vector<int> random_places(std::int64_t words) {
    std::mt19937 random(1);
    std::vector<int> places(reads);
    for (int& p : places) p = int(random() % std::uint64_t(words - length));
    return places;
}

/// A scratch MD-file of that many words, and a bare file with the same content.
struct Files {
    // The address in MD-file 1 where the array begins, and the descriptor of the bare file.
    int first = 0, handle = -1;

    // Both files are filled in whole pieces, so words has to be a multiple of megabyte; otherwise
    // the last piece would run past the end of the array. MD-file 1 is used each time, so only one
    // Files may exist at once.
    explicit Files(std::int64_t words) {
        std::string status = "SCRATCH";
        check(!MAOP02(1, status).failed() && !IAMD03(1, words, first).failed());
        char name[] = "benchXXXXXX";
        // mkstemp writes the name it has chosen over the X's, so this must be an array that can be
        // changed, not a pointer to a literal.
        handle = mkstemp(name);
        // The file lives on without a name until its descriptor is closed, so nothing stays behind
        // even if a check ends the run.
        unlink(name);
        const std::vector<real> piece(std::size_t(megabyte), 1);
        int ip = first;
        for (std::int64_t at = 0; at < words; at += megabyte) {
            check(!MAWT02(1, ip, piece).failed());
            // pwrite counts in bytes, hence the factor 4: the second piece, at word 262144, goes
            // to byte 1048576.
            check(pwrite(handle, piece.data(), 4 * megabyte, 4 * at) == 4 * megabyte);
        }
    }
    // A copy of a Files would close the same two files again, so it is handed on by reference.
    ~Files() {
        close(handle);
        check(!MACL02(1).failed());
    }
};

double random_reads(const Files& files, const std::vector<int>& places) {
    return fastest(15, [&] {
        real words[length];
        for (const int p : places) {
            int ip = files.first + p;
            check(MARD02(1, ip, words).done());
        }
    });
}

}  // namespace

int main() {
    QDMPAR.IPSWCD = QDMPAR.IPSWMD = QDMPAR.IPSWAL = QDMPAR.IPSWSA = -1;
    StorageStart start;
    start.cd_arrays = 10;
    start.md_files.resize(1);
    start.pool_bytes = 64 << 20;
    check(OPEN00(start).done());
    {
        // 48 MB, so the whole array fits into the pool of 64 MB.
        const std::int64_t words = 48 * megabyte;  // of the 64 that the pool holds
        const Files files(words);
        const std::vector<int> places = random_places(words);
        const std::vector<real> array(std::size_t(words), 1);
        const double bare = fastest(15, [&] {
            real to[length];
            for (const int p : places) {
                std::memcpy(to, array.data() + p, sizeof to);
                // Nothing else uses the copied words, and without this the compiler could drop the
                // copies.
                benchmark::DoNotOptimize(to);
            }
        });
        compare("random reads of 40 words, within the pool", random_reads(files, places), bare);
    }
    // The block above has ended, so its Files has closed MD-file 1 before the storage is opened
    // anew. 80 MB of words against a pool of 8 MB gives the factor ten.
    start.pool_bytes = 8 << 20;
    check(OPEN00(start).done());
    {
        const std::int64_t words = 80 * megabyte;
        const Files files(words);
        const std::vector<int> places = random_places(words);
        const double bare = fastest(15, [&] {
            real to[length];
            for (const int p : places) check(pread(files.handle, to, sizeof to, 4L * p) == sizeof to);
        });
        compare("random reads of 40 words, file ten times the pool", random_reads(files, places), bare);

        std::vector<real> piece(std::size_t(megabyte), 2);
        constexpr long bytes = 4 * megabyte;
        // Calls transfer with the first word of each piece, 80 times per pass: 0, 262144, 524288
        // and so on. The four measurements below share it, so they differ only in the transfer.
        auto pieces = [&](auto transfer) {
            return fastest(15, [&] {
                for (std::int64_t at = 0; at < words; at += megabyte) transfer(at);
            });
        };
        const double bare_write =
            pieces([&](std::int64_t at) { check(pwrite(files.handle, piece.data(), bytes, 4 * at) == bytes); });
        const double bare_read =
            pieces([&](std::int64_t at) { check(pread(files.handle, piece.data(), bytes, 4 * at) == bytes); });
        compare("pieces of 1 MB, written", pieces([&](std::int64_t at) {
                    int ip = files.first + int(at);
                    check(MAWT02(1, ip, piece).done());
                }),
                bare_write);
        compare("pieces of 1 MB, read", pieces([&](std::int64_t at) {
                    int ip = files.first + int(at);
                    check(MARD02(1, ip, piece).done());
                }),
                bare_read);
    }
}
