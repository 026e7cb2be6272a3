/*
 * Drives the storage calls on real files and compares the outcome with what plain memory would
 * hold. A model per file makes random allocations, writes, reads and releases, and repeats them on
 * an array and a map of areas, so any difference between file and array shows up at the next read.
 * The other tests use fixed calls with known statuses, addresses and contents. They share the
 * global QDMPAR.IERR, which a refused call leaves set, so it has to go back to 0 before further
 * calls are expected to work.
 */
#include <fcntl.h>

#include <algorithm>
#include <functional>
#include <map>
#include <numeric>
#include <random>

#include "datamanager/storage/cd_arrays.h"
#include "datamanager/storage/message_log.h"
#include "datamanager/storage/statistics.h"
#include "datamanager/storage/text_packing.h"
#include "layer_fixture.h"

namespace datamanager {
namespace {

using Storage = LayerTest;

/// One file beside the array that it must equal.
class Model {
public:
    // A fixed seed makes the sequence of steps repeatable, so a failure can be run again.
    Model(int file, unsigned seed) : file_(file), random_(seed) {}

    void allocate(int words) {
        int ip = 0;
        ASSERT_EQ(IAMD03(file_, words, ip).code, 0);
        // The map is ordered by start, so only the neighbours on either side of ip can overlap the
        // new area.
        const auto above = areas_.lower_bound(ip);
        ASSERT_TRUE(above == areas_.end() || ip + words <= above->first) << "overlaps the next area";
        ASSERT_TRUE(above == areas_.begin() || std::prev(above)->first + std::prev(above)->second <= ip);
        areas_[ip] = words;
        if (std::size_t(ip + words) > memory_.size()) memory_.resize(std::size_t(ip + words));
        // Filling the area at once means that later reads have a defined value to compare with for
        // each word.
        write(ip, words);
    }
    void write(int ip, int words) {
        for (int i = 0; i < words; ++i) memory_[ip + i] = std::int32_t(random_());
        // The call moves its address past the words written, so it gets a copy and the caller's ip
        // stays at the start.
        int at = ip;
        ASSERT_EQ(MAWT02(file_, at, words_of(ip, words)).code, 0);
        ASSERT_EQ(at, ip + words);
    }
    void read(int ip, int words) const {
        std::vector<std::int32_t> got(std::size_t(words), 0);
        ASSERT_EQ(MARD02(file_, ip, got).code, 0);
        // MARD02 has moved ip to the end of the words read; ip - words is the start again.
        const auto expected = words_of(ip - words, words);
        ASSERT_TRUE(std::equal(got.begin(), got.end(), expected.begin())) << "file " << file_ << " word " << ip - words;
    }
    void release(std::map<int, int>::iterator area) {
        // Copies the pair, because erasing the area invalidates the iterator. Erasing comes before
        // the assertions, so release_all() ends even when one fails.
        const auto [ip, words] = *area;
        areas_.erase(area);
        ASSERT_EQ(REMD03(file_, ip, words).code, 0);
        // A second release finds the words already free and gives 1, which does not stop later
        // calls.
        ASSERT_EQ(REMD03(file_, ip, words).code, 1);
    }

    // One step in four allocates; of the rest a third write, two ninths release and the others
    // read. Allocations (1/4) thus outnumber releases (1/6), and the number of areas tends to
    // grow.
    void step() {
        if (areas_.empty() || random_() % 4 == 0) return allocate(random_length());
        // Takes the first area at or after a random address, or the first of all if none follows.
        auto area = areas_.lower_bound(int(random_() % memory_.size()));
        if (area == areas_.end()) area = areas_.begin();
        // Picks a part inside the area: with 100 words and from = 30, n lies between 1 and 70.
        const int from = int(random_() % unsigned(area->second)),
                  n = 1 + int(random_() % unsigned(area->second - from));
        if (random_() % 3 == 0) return write(area->first + from, n);
        if (random_() % 3 == 0) return release(area);
        read(area->first + from, n);
    }
    void read_all() const {
        for (const auto& [ip, words] : areas_) read(ip, words);
    }
    void release_all() {
        while (!areas_.empty()) release(std::next(areas_.begin(), long(random_() % areas_.size())));
    }

private:
    int random_length() {  // mostly short, now and then up to 50,000 words
        const unsigned longest = random_() % 50 == 0 ? 50000 : random_() % 5 == 0 ? 3000 : 100;
        // Adding 1 keeps the length above 0, which IAMD03 refuses.
        return 1 + int(random_() % longest);
    }
    // The view points into memory_ and is valid until allocate() resizes it, so callers use it at
    // once.
    std::span<const std::int32_t> words_of(int ip, int words) const {
        return std::span(memory_).subspan(std::size_t(ip), std::size_t(words));
    }

    int file_;
    std::mt19937 random_;
    // Indexed by file address. It does not shrink, and released words keep their old values.
    std::vector<std::int32_t> memory_;
    // Start address to length in words, for the areas now allocated; they do not overlap.
    std::map<int, int> areas_;
};

TEST_F(Storage, EqualsAnArray) {
    start(3);
    std::vector<Model> files;
    for (int f = 1; f <= 3; ++f) {
        ASSERT_EQ(open(f, f == 3 ? "NEW" : "SCRATCH", f == 3 ? "kept" : ""), "EMPTY");
        files.emplace_back(f, unsigned(f));
    }
    // The files take turns. An ASSERT inside step() leaves just that function, so the loop itself
    // must look for a failure.
    for (int i = 0; i < 100'000 && !HasFatalFailure(); ++i) files[i % 3].step();
    for (Model& file : files) file.read_all();

    // The model outlives the closing, so the reopened file is compared with what was written
    // before.
    ASSERT_EQ(MACL02(3).code, 0);
    ASSERT_EQ(open(3, "OLD", "kept"), "OLD");
    files[2].read_all();
    for (int f = 1; f <= 2; ++f) {
        // Releasing in random order must still give back one free run: 100 words go to 1025, and
        // the next 300 to 1025 + 100 = 1125.
        files[f - 1].release_all();
        int ip = 0;
        EXPECT_EQ(IAMD03(f, 100, ip).code, 0);
        EXPECT_EQ(ip, 1025);  // the first 1024 words are the file's own
        EXPECT_EQ(IAMD03(f, 300, ip).code, 0);
        EXPECT_EQ(ip, 1125);
    }
}

TEST_F(Storage, RefusesWrongCalls) {
    std::vector<real> words(10);
    int ip = 0, used = 0;
    // Sets ip and passes it by reference, since the calls need a variable they can change. It runs
    // when a case is called, not when the table is built.
    auto at = [&](int address) { return ip = address, std::ref(ip); };
    ASSERT_EQ(open(1, "NEW", "kept"), "EMPTY");
    ASSERT_EQ(MACL02(1).code, 0);
    ASSERT_EQ(open(1, "READ", "kept"), "READ");
    ASSERT_EQ(open(2, "SCRATCH"), "EMPTY");
    ASSERT_EQ(open(3, "SCRATCH", "", -1024), "SCRATCH");
    struct Case {
        const char* what;
        std::function<Status()> call;
        int status;
    };
    // The cases rely on the setup above: file 1 is read only, nothing has been written to file 2,
    // and 4 and 5 are not open. For the limit, ten words from 2147483632 would end at 2147483641,
    // one past the last word a file can have.
    const Case cases[] = {
        {"no such file", [&] { return MAWT02(13, at(1), words); }, -2},
        {"address 0", [&] { return MAWT02(2, at(0), words); }, -2},
        {"behind the data", [&] { return MARD02(2, at(60), words); }, -3},
        {"behind the limit", [&] { return MAWT02(2, at(2147483632), words); }, -4},
        {"not at a block", [&] { return MAWT02(3, at(2), words); }, -5},
        {"not open", [&] { return MARD02(4, at(1), words); }, -218},
        {"read only", [&] { return MAWS02(1, at(1), words); }, -219},
        {"room on a file that is read only", [&] { return IAMD03(1, 1, ip); }, -319},
        {"room on a closed file", [&] { return IAMD03(4, 1, ip); }, -3},
        {"no room", [&] { return IAMD03(2, 0, ip); }, -2},
        {"more than a file holds", [&] { return IAMD03(2, 2147483640, ip, &used); }, -3},
        {"release what is free", [&] { return REMD03(2, 2000, 5); }, 1},
        {"close a closed file", [&] { return MACL02(5); }, 209},
        {"close no file", [&] { return MACL02(13); }, -201},
        {"no words", [&] { return MAWT02(2, at(7), std::span<real>()); }, 0},
        {"CD-array 0", [&] { return ICDR00(0, 1, ip); }, -2},
        {"behind a CD-array", [&] { return ICDR00(1, 1, ip); }, -3},
        {"release above the pointer", [&] { return RECD03(1, 1, 1); }, -3},
    };
    for (const Case& c : cases) {
        QDMPAR.IERR = 0;
        EXPECT_EQ(c.call().code, c.status) << c.what;
        EXPECT_EQ(QDMPAR.IERR, c.status) << c.what;
    }
    QDMPAR.IERR = -3;  // nothing more is done
    EXPECT_EQ(MAWT02(2, at(1), words).code, -3);
    // Had the words been written, ip would now be 11.
    EXPECT_EQ(ip, 1);
    QDMPAR.IERR = 0;
    // The status is input and output at once, so it needs a variable.
    std::string status = "OLD";
    EXPECT_EQ(MAOP02(2, status, "kept").code, -208);
    EXPECT_EQ(status, "ERROR");
    QDMPAR.IERR = 0;
}

TEST_F(Storage, KeepsIntegersAndRealsInCdArrays) {
    const std::vector<std::int32_t> integers{1, -2, 3};
    const std::vector<real> reals{0.5f, -1e-3f};
    int ip = 1;
    // Both kinds take one word per value: ip goes from 1 to 4 and then to 6.
    ASSERT_EQ(NCDW01(7, ip, integers).code, 0);
    ASSERT_EQ(NCDW01(7, ip, reals).code, 0);
    EXPECT_EQ(ip, 6);
    std::vector<std::int32_t> first(3);
    std::vector<real> second(2);
    ip = 1;
    ASSERT_EQ(NCDR01(7, ip, first).code, 0);
    ASSERT_EQ(NCDR01(7, ip, second).code, 0);
    EXPECT_EQ(ip, 6);
    EXPECT_EQ(first, integers);
    EXPECT_EQ(second, reals);
}

TEST_F(Storage, KeepsAReserve) {
    ASSERT_EQ(open(1, "SCRATCH"), "EMPTY");
    ASSERT_EQ(open(2, "SCRATCH"), "EMPTY");
    struct Case {
        int status, used;
    };
    // A negative number leaves a fifth of the 2,147,483,640 words, and goes on to the next file.
    for (const Case& c : {Case{0, 1}, {0, 2}, {3, 1}, {-3, 1}}) {
        int ip = 0, used = 0;
        EXPECT_EQ(IAMD03(-1, 900'000'000, ip, &used).code, c.status);
        EXPECT_EQ(used, c.used);
    }
    QDMPAR.IERR = 0;
}

TEST_F(Storage, OpensFilesByTheirStatus) {
    // Closes the file after writing, so that the same number can be opened again.
    auto put = [](int file, int value) {
        int ip = 2000;
        return MAWS02(file, ip, value).done() && MACL02(file).done();
    };
    auto get = [](int file) {
        int ip = 2000, value = 0;
        EXPECT_TRUE(MARS02(file, ip, value).done());
        return value;
    };
    for (const char* status : {"ANY", "UNKNOWN", "NEW"}) {
        std::filesystem::remove("f");
        EXPECT_EQ(open(1, status, "f"), "EMPTY") << status;
        EXPECT_TRUE(put(1, 5));
    }
    for (const char* status : {"ANY", "UNKNOWN", "OLD", "RESTART", "EXTEND", "READ"}) {
        EXPECT_EQ(open(1, status, "f"), status);
        EXPECT_EQ(get(1), 5) << status;
        EXPECT_EQ(MACL02(1).code, 0);
    }
    // NEW on an existing name starts an empty file and keeps the former one as f.bak, which still
    // holds the 5.
    EXPECT_EQ(open(1, "NEW", "f"), "EMPTY");
    EXPECT_TRUE(put(1, 6));
    EXPECT_EQ(open(1, "OLD", "f.bak"), "OLD");
    EXPECT_EQ(get(1), 5);
    // Writers differ in what they call precision: 1001 is 1, and 1000 must not be 0.
    for (const int precision : {1001, 1000}) {
        // Opening for both input and output keeps the contents; output alone would cut the file to
        // nothing. The stream is closed before the file is opened again, so that the four changed
        // bytes are on disk by then.
        std::fstream header("f.bak", std::ios::in | std::ios::out | std::ios::binary);
        header.seekp(20).write(reinterpret_cast<const char*>(&precision), 4);
        header.close();
        EXPECT_EQ(MACL02(1).code, 0);
        EXPECT_EQ(open(1, "READ", "f.bak"), "READ");
        EXPECT_EQ(MDPR02(1), 1);
        EXPECT_EQ(get(1), 5);
    }
    write_file("foreign", std::string(5000, 'x'));
    EXPECT_EQ(open(2, "OLD", "foreign"), "ERROR");
    EXPECT_NE(printed().find("     File is damaged or cut short."), std::string::npos);
    // The failed opening has left its status behind, which must be cleared before the next one.
    QDMPAR.IERR = 0;
    EXPECT_EQ(open(2, "NEW"), "EMPTY");
    // Without a name, the file is called after its number.
    EXPECT_TRUE(std::filesystem::exists("QDM0002"));
}

}  // namespace
}  // namespace datamanager
