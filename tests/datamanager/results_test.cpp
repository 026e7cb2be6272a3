#include "datamanager/results/results.h"

#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <csignal>
#include <cstring>
#include <numeric>
#include <random>

#include "layer_fixture.h"

namespace datamanager {
namespace {

namespace fs = std::filesystem;

class ResultsFile : public LayerTest {
protected:
    static constexpr int file = 8;

    /// Opens it, as input and output.
    static std::string open_results(const std::string& status, const std::string& name = "R") {
        const std::string opened = OPEN73(file, "", name, ".KIZ", status);
        if (opened != "ERROR") {
            EXPECT_FALSE(SRES73(file, file).failed());
        }
        return opened;
    }
    static std::vector<std::int32_t> words_of(const std::string& path) {
        std::ifstream in(path, std::ios::binary);
        const std::string bytes((std::istreambuf_iterator<char>(in)), {});
        std::vector<std::int32_t> words(bytes.size() / 4);
        std::memcpy(words.data(), bytes.data(), words.size() * 4);
        return words;
    }
    static std::int32_t text(const char* four) {
        std::int32_t word;
        std::memcpy(&word, four, 4);
        return word;
    }
};

/// A record of any length: references first, then noise, NaNs among it.
std::vector<real> record(const References& ref, int length, unsigned seed = 1) {
    std::vector<real> r(static_cast<std::size_t>(length));
    std::mt19937 random(seed + unsigned(length));
    for (real& x : r) {
        const std::uint32_t bits = random();
        std::memcpy(&x, &bits, 4);
    }
    r[0] = real(length);
    for (int i = 0; i < ref.count && i + 1 < length; ++i) r[std::size_t(i + 1)] = real(ref[i]);
    return r;
}

bool same_bits(std::span<const real> a, std::span<const real> b) {
    return a.size() == b.size() && std::memcmp(a.data(), b.data(), a.size_bytes()) == 0;
}

TEST_F(ResultsFile, BeginsAsOthersReadIt) {
    ASSERT_EQ(open_results("NEW"), "EMPTY");
    ASSERT_EQ(PRES73("W1MATRIX", record({1}, 10)).code, 0);
    ASSERT_EQ(PSEL73(1).code, 0);
    const std::vector<std::int32_t> w = words_of("R.KIZ");
    ASSERT_EQ(w.size() % 1024, 0u);
    const std::int32_t highest = w[4], top = w[41], header = w[52];
    const std::vector<std::int32_t> expected = {2051,
                                                text("DORI"),
                                                text("AX  "),
                                                5,
                                                highest,
                                                1,
                                                1,
                                                0,  //
                                                2051,
                                                text("FILE"),
                                                text("NAME"),
                                                22,
                                                20501,
                                                text("R.KI"),
                                                text("Z   "),
                                                text("    ")};
    EXPECT_TRUE(std::equal(expected.begin(), expected.end(), w.begin()));
    const std::vector<std::int32_t> rest = {2051, text("ALLO"), text("CATE"), 11, 2, 38,     w[39], w[40],
                                            top,  2147483641,   1025,         0,  0, 0,                 //
                                            2051, text("RESU"), text("LTS "), 5,  1, header, 0,     0,  //
                                            2051, text("IEND"), text("    "), 5,  0, 0,      0,     0};
    EXPECT_TRUE(std::equal(rest.begin(), rest.end(), w.begin() + 33));
    EXPECT_LE(highest, top - 1);
    // The selection: one group, whose header stands in front of its table.
    const std::int32_t* const s = &w[std::size_t(header - 1)];
    EXPECT_EQ(std::vector(s, s + 9), (std::vector{2051, text("PTAB"), text("    "), 5, 1, header + 8, 1, 1, 1}));
    const std::int32_t* const g = &w[std::size_t(s[9] - 1)];
    EXPECT_EQ(std::vector(g, g + 8), (std::vector{2051, text("W1MA"), text("TRIX"), 5, 1, s[9] + 8, 1, 1}));
    EXPECT_EQ(CLOS73().code, 0);
}

TEST_F(ResultsFile, KeepsManySelections) {
    ASSERT_EQ(open_results("NEW"), "EMPTY");
    for (int s = 1; s <= 200; ++s) {
        ASSERT_EQ(CSEL73(s).code, condition::no_selection);
        ASSERT_EQ(PRES73("MANY", record({s}, 5, unsigned(s))).code, 0);
        ASSERT_EQ(PSEL73(s).code, 0);
    }
    auto check = [](int extra) {
        std::vector<real> r;
        for (int s = 1; s <= 200; ++s) {
            ASSERT_EQ(CSEL73(s).code, 0) << s;
            ASSERT_EQ(GRES73("MANY", {s}, r).code, 0);
            ASSERT_TRUE(same_bits(r, record({s}, 5, unsigned(s))));
            EXPECT_EQ(GRES73("MANY", {500}, r).code, s == extra ? 0 : condition::outside_table);
        }
    };
    check(0);
    ASSERT_EQ(CLOS73().code, 0);
    ASSERT_EQ(open_results("OLD"), "RESULTS");
    check(0);
    int first = 0;
    EXPECT_EQ(CSEL73(0, &first).code, 0);
    EXPECT_EQ(first, 1);
    ASSERT_EQ(CSEL73(77).code, 0);
    EXPECT_EQ(PRES73("MANY", record({500}, 5)).code, condition::outside_table);
    EXPECT_EQ(PSEL73(77).code, condition::selection_replaced);
    ASSERT_EQ(CLOS73().code, 0);
    ASSERT_EQ(open_results("READ"), "RESULTS");
    check(77);
}

}  // namespace
}  // namespace datamanager
