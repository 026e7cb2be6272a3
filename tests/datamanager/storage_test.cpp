#include <fcntl.h>

#include <algorithm>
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
    Model(int file, unsigned seed) : file_(file), random_(seed) {}

    void allocate(int words) {
        int ip = 0;
        ASSERT_EQ(IAMD03(file_, words, ip).code, 0);
        const auto above = areas_.lower_bound(ip);
        ASSERT_TRUE(above == areas_.end() || ip + words <= above->first) << "overlaps the next area";
        ASSERT_TRUE(above == areas_.begin() || std::prev(above)->first + std::prev(above)->second <= ip);
        areas_[ip] = words;
        if (std::size_t(ip + words) > memory_.size()) memory_.resize(std::size_t(ip + words));
        write(ip, words);
    }
    void write(int ip, int words) {
        for (int i = 0; i < words; ++i) memory_[std::size_t(ip + i)] = std::int32_t(random_());
        int at = ip;
        ASSERT_EQ(MAWT02(file_, at, words_of(ip, words)).code, 0);
        ASSERT_EQ(at, ip + words);
    }
    void read(int ip, int words) const {
        std::vector<std::int32_t> got(std::size_t(words), 0);
        ASSERT_EQ(MARD02(file_, ip, got).code, 0);
        const auto expected = words_of(ip - words, words);
        ASSERT_TRUE(std::equal(got.begin(), got.end(), expected.begin())) << "file " << file_ << " word " << ip - words;
    }
    void release(std::map<int, int>::iterator area) {
        const auto [ip, words] = *area;
        areas_.erase(area);
        ASSERT_EQ(REMD03(file_, ip, words).code, 0);
        ASSERT_EQ(REMD03(file_, ip, words).code, 1);
    }

    void step() {
        if (areas_.empty() || random_() % 4 == 0) return allocate(random_length());
        auto area = areas_.lower_bound(int(random_() % memory_.size()));
        if (area == areas_.end()) area = areas_.begin();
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
        return 1 + int(random_() % longest);
    }
    std::span<const std::int32_t> words_of(int ip, int words) const {
        return std::span(memory_).subspan(std::size_t(ip), std::size_t(words));
    }

    int file_;
    std::mt19937 random_;
    std::vector<std::int32_t> memory_;
    std::map<int, int> areas_;
};

TEST_F(Storage, EqualsAnArray) {
    start(3);
    std::vector<Model> files;
    for (int f = 1; f <= 3; ++f) {
        ASSERT_EQ(open(f, f == 3 ? "NEW" : "SCRATCH", f == 3 ? "kept" : ""), "EMPTY");
        files.emplace_back(f, unsigned(f));
    }
    for (int i = 0; i < 100'000 && !HasFatalFailure(); ++i) files[std::size_t(i % 3)].step();
    for (Model& file : files) file.read_all();

    ASSERT_EQ(MACL02(3).code, 0);
    ASSERT_EQ(open(3, "OLD", "kept"), "OLD");
    files[2].read_all();
    for (int f = 1; f <= 2; ++f) {
        files[std::size_t(f - 1)].release_all();
        int ip = 0;
        EXPECT_EQ(IAMD03(f, 100, ip).code, 0);
        EXPECT_EQ(ip, 1025);
        EXPECT_EQ(IAMD03(f, 300, ip).code, 0);
        EXPECT_EQ(ip, 1125);
    }
}

}  // namespace
}  // namespace datamanager
