/*
 * Writes results files through the calls of the layer and reads them back, comparing records bit
 * for bit. The tests open a file, store records in named groups, save them as a numbered selection
 * and often close and reopen the file, so that memory and disk are both checked. Later parts
 * damage the file, limit its size or turn its byte order, and demand that data comes back
 * unchanged or a failure is reported. The error flag in QDMPAR is shared by the calls: while it is
 * set they refuse to work, so tests that provoke a failure clear it before they go on.
 */
#include "datamanager/results/results.h"

#include <malloc.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cstring>
#include <functional>
#include <numeric>
#include <random>

#include "layer_fixture.h"
#include "support/full_disk.h"

namespace datamanager {
namespace {

namespace fs = std::filesystem;

// File number 8 serves for the file under test; tests that need a second one beside it use 7.
class ResultsFile : public LayerTest {
protected:
    static constexpr int file = 8;

    /// Opens it, as input and output.
    static std::string open_results(const std::string& status, const std::string& name = "R") {
        // Opening doesn't yet choose the file for reading and writing; SRES73 does that and is
        // skipped when there is nothing to choose. The status comes back for the caller to judge:
        // "EMPTY", "RESULTS" or "ERROR".
        const std::string opened = OPEN73(file, "", name, ".KIZ", status);
        if (opened != "ERROR") {
            EXPECT_FALSE(SRES73(file, file).failed());
        }
        return opened;
    }
    static std::vector<std::int32_t> words_of(const std::string& path) {
        const std::string bytes = file_text(path);
        // Bytes behind the last whole word are dropped.
        std::vector<std::int32_t> words(bytes.size() / 4);
        std::memcpy(words.data(), bytes.data(), words.size() * 4);
        return words;
    }
    // Gives the characters as they lie in memory, so a name can be compared with a word of the
    // file. Four bytes are read, so shorter names need blanks.
    static std::int32_t text(const char* four) {
        std::int32_t word;
        std::memcpy(&word, four, 4);
        return word;
    }
};

/// A record of any length: references first, then noise, NaNs among it.
std::vector<real> record(const References& ref, int length, unsigned seed = 1) {
    std::vector<real> r(static_cast<std::size_t>(length));
    // The seed depends on the arguments alone, so a test can build the same record again for
    // comparison instead of keeping it.
    std::mt19937 random(seed + unsigned(length));
    for (real& x : r) {
        const std::uint32_t bits = random();
        std::memcpy(&x, &bits, 4);
    }
    // The first word tells the length and overwrites noise, as do the references behind it. A
    // record of one word has no place for a reference, and the loop stops in time.
    r[0] = real(length);
    for (int i = 0; i < ref.count && i + 1 < length; ++i) r[i + 1] = real(ref[i]);
    return r;
}

// Comparing with == would fail on equal NaNs and take 0 for -0, so the bytes are compared.
bool same_bits(std::span<const real> a, std::span<const real> b) {
    return a.size() == b.size() && std::memcmp(a.data(), b.data(), a.size_bytes()) == 0;
}

TEST_F(ResultsFile, BeginsAsOthersReadIt) {
    ASSERT_EQ(open_results("NEW"), "EMPTY");
    ASSERT_EQ(PRES73("W1MATRIX", record({1}, 10)).code, 0);
    ASSERT_EQ(PSEL73(1).code, 0);
    const std::vector<std::int32_t> w = words_of("R.KIZ");
    ASSERT_EQ(w.size() % 1024, 0u);
    // Some words depend on how the file was laid out. They are taken from the file itself and put
    // into the expected lists, so they match there, and the checks below use them.
    const std::int32_t highest = w[4], top = w[41], header = w[52];
    // Each entry is a packed name, a length and its words. 2051 is 8 * 256 + 3, eight characters
    // in three words. The length counts itself: 5 has four words behind it, and 22 is followed by
    // a packed text of 80 characters in 21 words, 80 * 256 + 21 = 20501. So the next entry begins
    // at index 33.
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
    const std::int32_t* const s = &w[header - 1];
    // Addresses count from 1, so an address less 1 is an index. The header takes 8 words and its
    // table begins right behind, at header + 8. The second word of the table, s[9], is the address
    // of the header of the group, which is built in the same way.
    EXPECT_EQ(std::vector(s, s + 9), (std::vector{2051, text("PTAB"), text("    "), 5, 1, header + 8, 1, 1, 1}));
    const std::int32_t* const g = &w[s[9] - 1];
    EXPECT_EQ(std::vector(g, g + 8), (std::vector{2051, text("W1MA"), text("TRIX"), 5, 1, s[9] + 8, 1, 1}));
    EXPECT_EQ(CLOS73().code, 0);
}

TEST_F(ResultsFile, KeepsManySelections) {
    ASSERT_EQ(open_results("NEW"), "EMPTY");
    for (int s = 1; s <= 200; ++s) {
        // Choosing a number that isn't in the file is no failure: the code tells that it is new,
        // and records can then be written for it.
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
            // Reference 500 is looked for in each selection, so a record added to number 77 must
            // not show up in another one.
            EXPECT_EQ(GRES73("MANY", {500}, r).code, s == extra ? 0 : condition::outside_table);
        }
    };
    check(0);
    ASSERT_EQ(CLOS73().code, 0);
    ASSERT_EQ(open_results("OLD"), "RESULTS");
    check(0);
    int first = 0;
    // Number 0 asks for the first selection in the file and tells which it is.
    EXPECT_EQ(CSEL73(0, &first).code, 0);
    EXPECT_EQ(first, 1);
    ASSERT_EQ(CSEL73(77).code, 0);
    // The table was made for smaller references. The code tells that it had to grow, but the
    // record is stored, as the last check proves.
    EXPECT_EQ(PRES73("MANY", record({500}, 5)).code, condition::outside_table);
    EXPECT_EQ(PSEL73(77).code, condition::selection_replaced);
    ASSERT_EQ(CLOS73().code, 0);
    ASSERT_EQ(open_results("READ"), "RESULTS");
    check(77);
}

/// Records of one kind, written in random order and looked for afterwards.
struct KindCase {
    int code;
    References size;  ///< {-1}: open
    std::vector<int> lengths;
};

// GoogleTest prints the parameter with this when a case fails.
std::ostream& operator<<(std::ostream& out, const KindCase& c) {
    return out << "kind " << c.code << (c.size[0] < 0 ? ", open" : ", fixed");
}

class Records : public ResultsFile, public testing::WithParamInterface<KindCase> {
protected:
    struct Written {
        References ref;
        std::vector<real> words;
    };
    // In the order of writing, which is also the order in which a chain must give its records
    // back.
    std::vector<Written> all;

    static std::string name() { return "K" + std::to_string(GetParam().code); }
    static GroupKind kind() { return GroupKind(GetParam().code); }

    /// The places of the references are those of the kind.
    static std::vector<real> make(const References& ref, int length, unsigned seed) {
        // record() puts references right behind the length. Kinds that keep them elsewhere get
        // them there in addition: at index 2 for one of type 3 with a single reference, at index 5
        // for the second one of a chain. Each length used with these kinds is 6 or more, so index
        // 5 exists.
        std::vector<real> r = record(kind().nref == 0 ? References() : ref, length, seed);
        if (kind().type == 3 && kind().nref == 1) r[2] = real(ref[0]);
        if (kind().has_chains() && kind().nref == 2) r[5] = real(ref[1]);
        return r;
    }
    void make_all() {
        unsigned seed = 0;
        const int nref = kind().nref;
        for (int length : GetParam().lengths) {
            const int n = int(++seed);
            // With two references the first repeats and the second doesn't: the fourth record gets
            // {2, 4}. So different records have different references, apart from the copies made
            // for chains.
            const References ref = nref == 3   ? References{n, 4, 2 * n}
                                   : nref == 2 ? References{n % 3 + 1, n}
                                               : References{n};
            const int copies = kind().has_chains() ? 3 : 1;
            // Copies share the reference but differ in their noise, since seed * 10 + copy is
            // different for each. A chain given back in the wrong order is thus noticed.
            for (int copy = 0; copy < copies; ++copy)
                all.push_back({ref, make(ref, length, seed * 10 + unsigned(copy))});
        }
        // Their number comes from the order of writing, so shuffling would give them other numbers
        // than the ones noted here.
        if (nref == 0) return;  // these are found by their number
        std::vector<std::size_t> order(all.size());
        std::iota(order.begin(), order.end(), 0u);
        std::shuffle(order.begin(), order.end(), std::mt19937(5));
        std::vector<Written> shuffled;
        for (std::size_t k : order) shuffled.push_back(all[k]);
        all = shuffled;
    }
    static void write(const Written& w) {
        const std::span<const real> words(w.words);
        constexpr std::size_t part = 1000;
        // Long records of odd length are written piece by piece, so both ways of writing are used
        // within one group. Chains are left out because their records can't be extended.
        const bool in_parts = words.size() > part && words.size() % 2 == 1 && !kind().has_chains();
        if (!in_parts) {
            accept(PRES73(name(), words));
            return;
        }
        // The first word already tells the full length, so the record is laid out whole and the
        // call reports that part of it is still to come.
        ASSERT_EQ(PRES73(name(), words.first(part)).code, condition::record_cut);
        // Each call but the last still reports a cut. With 3001 words the pieces start at 1000,
        // 2000 and 3000 and the last has one word; the call counts places from 1, hence at + 1.
        for (std::size_t at = part; at < words.size(); at += part) {
            const auto next = words.subspan(at, std::min(part, words.size() - at));
            const Status s =
                PREM73(name(), int(words.size()), kind().nref == 0 ? References() : w.ref, int(at) + 1, next);
            ASSERT_EQ(s.code, at + part < words.size() ? condition::record_cut : 0);
        }
    }
    // A reference beyond the table is accepted as well, since the table grows and the record is
    // kept.
    static void accept(Status s) { ASSERT_TRUE(s.done() || s.code == condition::outside_table) << s.code; }
    void check() const {
        std::vector<real> got;
        for (std::size_t k = 0; k < all.size(); ++k) {
            const Written& w = all[k];
            // A reference that was seen before has been checked with its whole chain, so it is
            // skipped.
            const bool first =
                std::none_of(all.begin(), all.begin() + long(k), [&](const Written& o) { return o.ref == w.ref; });
            if (!first) continue;
            Status s = GRES73(name(), w.ref, got);
            for (const Written& o : all) {  // several under one reference come in the order of writing
                if (!(o.ref == w.ref)) continue;
                ASSERT_TRUE(same_bits(got, o.words)) << "reference " << w.ref[0] << " length " << o.words.size();
                // Moves on just when more are announced. If the chain were too short, the next
                // record would be compared with the one before and fail.
                if (s.code == condition::more_follow) s = GREC73(name(), got);
            }
            ASSERT_TRUE(s.done() || s.code == condition::last_of_chain) << s.code;
            if (kind().has_chains()) continue;
            std::vector<real> parts(w.words.size());
            // Reading in pieces must give the same record. The last piece is shortened, so nothing
            // is asked for behind the end.
            for (std::size_t at = 0; at < parts.size(); at += 1000) {
                const auto part = std::span(parts).subspan(at, std::min<std::size_t>(1000, parts.size() - at));
                ASSERT_FALSE(GREM73(name(), w.ref, int(at) + 1, part).failed());
            }
            ASSERT_TRUE(same_bits(parts, w.words));
        }
        int records = 0;
        References highest;
        ASSERT_EQ(GNRC73(name(), records, highest).code, 0);
        EXPECT_EQ(records, int(all.size()));
        EXPECT_EQ(highest.count, kind().nref);
        ASSERT_EQ(RSET73(name()).code, 0);
        // Reading in sequence must meet each record once. The bound stops the loop after one
        // record too many if the end doesn't come.
        int seen = 0;
        while (seen <= records && GREC73(name(), got).code != condition::end_of_group) ++seen;
        EXPECT_EQ(seen, records);
    }
};

TEST_P(Records, ComeBackBitForBit) {
    make_all();
    ASSERT_EQ(open_results("NEW"), "EMPTY");
    ASSERT_EQ(PTAB73(name(), GetParam().size, GetParam().code).code, 0);
    for (const Written& w : all) write(w);
    // Reading in sequence needs a completed table; before this, GREC73 would answer that the table
    // is open.
    ASSERT_EQ(PTCL73(name()).code, 0);
    check();
    // The same checks run on the group before it is saved, after it is saved, and when the file
    // has been opened again for reading.
    ASSERT_EQ(PSEL73(1).code, 0);
    check();
    ASSERT_EQ(CLOS73().code, 0);
    ASSERT_EQ(open_results("READ"), "RESULTS");
    ASSERT_EQ(CSEL73(1).code, 0);
    check();
}

// The lengths lie around the 1000 words of a piece and the 1024 of a sector, one below, equal or
// one above, with very short and very long ones beside them.
const std::vector<int> few = {6, 7, 1001, 40, 1023, 1024, 1025, 3001, 12, 30'000};
INSTANTIATE_TEST_SUITE_P(Kinds, Records,
                         testing::Values(KindCase{0, {-1}, {1, 2, 17, 1'000'003, 999}},                        //
                                         KindCase{20, {10, 10, 10}, {1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12}},  //
                                         KindCase{1, {-1}, few}, KindCase{1, {4}, few}, KindCase{21, {10}, few},
                                         KindCase{31, {-1}, few}, KindCase{2, {-1}, few}, KindCase{2, {2, 3}, few},
                                         KindCase{22, {3, 10}, few}, KindCase{3, {-1}, few},
                                         KindCase{3, {2, 2, 2}, few}, KindCase{41, {-1}, few}, KindCase{51, {-1}, few},
                                         KindCase{51, {3}, few}, KindCase{52, {-1}, few}, KindCase{52, {3, 10}, few},
                                         KindCase{202, {-1}, few}));

TEST_F(ResultsFile, RecordsHaveLimits) {
    ASSERT_EQ(open_results("SCRATCH"), "EMPTY");
    const std::vector<real> longest = record({7}, max_whole);
    ASSERT_EQ(PRES73("LONG", longest).code, 0);
    std::vector<real> got;
    ASSERT_EQ(GRES73("LONG", {7}, got).code, 0);
    EXPECT_TRUE(same_bits(got, longest));
    std::vector<real> longer = longest;
    longer.push_back(0);
    longer[0] = real(longer.size());
    // A new reference, so that the refusal is due to the length and not to a record already
    // stored.
    longer[1] = 8;
    EXPECT_EQ(PRES73("LONG", longer).code, -7318);
    EXPECT_EQ(PRES73("LONG", std::vector<real>{2, real(max_whole + 1)}).code, -7335);
    // The refused record has left no trace: the table hasn't even grown to reference 8.
    EXPECT_EQ(GRES73("LONG", {8}, got).code, condition::outside_table);
}

// The directory is itself open while its entries are counted. It adds the same to each count, so
// differences are right.
int open_descriptors() { return int(std::distance(fs::directory_iterator("/proc/self/fd"), fs::directory_iterator())); }

TEST_F(ResultsFile, LastsManyRounds) {
    const std::vector<real> r = record({3}, 50);
    std::vector<real> got;
    auto round = [&](const char* status) {
        ASSERT_EQ(open_results(status), "EMPTY");
        ASSERT_EQ(PRES73("ROUND", r).code, 0);
        ASSERT_EQ(PSEL73(1).code, 0);
        // The new file is opened for reading while it is still open for writing, so the record
        // must be found through the second opening.
        if (std::string(status) == "NEW") {
            ASSERT_EQ(open_results("READ"), "RESULTS");
            ASSERT_EQ(CSEL73(1).code, 0);
        }
        ASSERT_EQ(GRES73("ROUND", {3}, got).code, 0);
        ASSERT_TRUE(same_bits(got, r));
        ASSERT_EQ(CLOS73().code, 0);
    };
    // One round of each sort goes before measuring, so that memory taken once and kept doesn't
    // count as lost.
    round("SCRATCH");
    round("NEW");
    const int descriptors = open_descriptors();
    const auto memory = mallinfo2().uordblks;
    for (int i = 0; i < 20'000 && !HasFatalFailure(); ++i) round("SCRATCH");
    for (int i = 0; i < 500 && !HasFatalFailure(); ++i) round("NEW");
    EXPECT_EQ(open_descriptors(), descriptors);
    // The 20'500 rounds may add less than 100'000 bytes, so even 5 bytes lost in each would be
    // noticed.
    EXPECT_LT(mallinfo2().uordblks, memory + 100'000);
}

/// Two selections with everything that a file can hold.
class Damaged : public ResultsFile {
protected:
    struct Stored {
        int selection;
        std::string name;
        References ref;
        std::vector<real> words;
    };
    // What must come back unchanged, or be reported as lost, after the file was cut.
    std::vector<Stored> stored;

    void put(int selection, const std::string& name, const References& ref, std::vector<real> words) {
        ASSERT_FALSE(PRES73(name, words).failed());
        stored.push_back({selection, name, ref, std::move(words)});
    }
    void write_file() {
        ASSERT_EQ(open_results("NEW"), "EMPTY");
        ASSERT_EQ(PTAB73("THREE", {2, 2, 2}, 3).code, 0);
        for (int s = 1; s <= 2; ++s) {
            ASSERT_FALSE(CSEL73(s).failed());
            const int width = s == 1 ? 0 : 40'000;  // the second table has the form for large sizes
            put(s, "ONE", {4}, record({4}, 2000));
            put(s, "TWO", {1, 3 + width}, record({1, 3 + width}, 20));
            put(s, "TWO", {2, 1}, record({2, 1}, 30));
            put(s, "THREE", {1, 2, 1}, record({1, 2, 1}, 9));
            for (int i = 1; i <= 3; ++i) {
                // The second reference of a load stands at index 5, so the 0 at index 2 is just a
                // filler and the record is found under {5, 6}.
                std::vector<real> load = record({5, 0}, 12, unsigned(i));
                load[5] = 6;
                ASSERT_EQ(PRES73("BNLOAD", load).code, 0);
                // GRES73 gives the first record of a chain, so the other two are not noted for
                // comparison.
                if (i == 1) stored.push_back({s, "BNLOAD", {5, 6}, load});
            }
            ASSERT_EQ(PTXT73("TDNODE", {9}, {"A name", {"first line", "second"}, 40}).code, 0);
            ASSERT_EQ(PTXT73("DATE", {1, 0}, {"", {"one", "two", "three", "four"}, 72}).code, 0);
            ASSERT_EQ(PSEL73(s).code, 0);
        }
        ASSERT_EQ(CLOS73().code, 0);
    }
    /// Reads whatever can be found in the file.
    static void read_everything() {
        std::vector<real> r;
        TextRecord text;
        // Number 0 selects the first selection, so that way in is tried on damaged files too.
        // Results are ignored; it matters that each call returns.
        for (int s = 0; s <= 2; ++s) {
            if (!CSEL73(s).done()) continue;
            for (const DataGroup& group : groups_of_input()) {
                int records = 0;
                References highest;
                (void)GNRC73(group.name, records, highest);
                (void)RSET73(group.name);
                // Ends on a failure or at the end of the group. A damaged chain that leads back to
                // itself has to be noticed by GREC73, or this loop would go on for ever.
                for (Status next; !next.failed() && next.code != condition::end_of_group;) next = GREC73(group.name, r);
                (void)GRES73(group.name, highest, r);
                (void)GTXT73(group.name, {highest[0]}, text);
            }
        }
    }
    /// Every record comes back, or there is an error.
    void check_honest(std::int64_t length) {
        // Refusing to open the file is an honest answer too.
        if (open_results("READ") == "ERROR") return;
        if (length == 0) {
            EXPECT_NE(printed().find(" Warning from OPEN73: Old file is empty."), std::string::npos);
            return;
        }
        std::vector<real> got;
        for (const Stored& s : stored) {
            const Status selected = CSEL73(s.selection);
            if (selected.failed()) continue;
            // A code such as "no selection" doesn't count as a failure, so a lost selection that
            // was reported that way would be a silent loss. The same goes for records: without a
            // failure, the words must be right.
            ASSERT_EQ(selected.code, 0) << "cut at " << length;
            const Status found = GRES73(s.name, s.ref, got);
            if (found.failed()) continue;
            ASSERT_TRUE(same_bits(got, s.words)) << s.name << ", status " << found.code << ", cut at " << length;
        }
    }
};

TEST_F(Damaged, ByACutIsReported) {
    write_file();
    const auto whole = std::int64_t(fs::file_size("R.KIZ"));
    fs::copy("R.KIZ", "whole");
    // Big steps save time. 397 isn't a multiple of 4, so cuts fall inside words as well as between
    // them. From 500 bytes downwards each length is tried. The file just gets shorter, so it needs
    // no restoring between cuts.
    for (std::int64_t length = whole; length >= 0 && !HasFatalFailure(); length -= length > 500 ? 397 : 1) {
        fs::resize_file("R.KIZ", std::uintmax_t(length));
        check_honest(length);
        // Closing would be refused while the error flag is set, and the file would stay open for
        // the next cut.
        QDMPAR.IERR = 0;
        (void)CLOS73();
    }
}

void flip(const char* path, long at, char mask) {
    std::fstream bytes(path, std::ios::in | std::ios::out | std::ios::binary);
    bytes.seekg(at);
    const char old = char(bytes.get());
    // A stream that was read must be positioned before it is written, and reading has moved it on
    // by one byte.
    bytes.seekp(at);
    bytes.put(char(old ^ mask));
}

TEST_F(Damaged, ByAFlippedByteDoesNoHarm) {
    write_file();
    fs::copy("R.KIZ", "whole");
    const auto size = fs::file_size("R.KIZ");
    std::mt19937 random(3);
    for (int i = 0; i < 5000; ++i) {
        // Half of the places are anywhere in the file; the others lie in the first 400 bytes of
        // one of the first four sectors of 4096 bytes.
        const auto at = long(i % 2 == 0 ? random() % size : random() % 4 * 4096 + random() % 400);
        const bool write = i % 50 == 0;
        // One bit is set, so flipping the same place with the same mask again restores the byte.
        const char mask = char(1 << random() % 8);
        flip("R.KIZ", at, mask);
        if (open_results(write ? "OLD" : "READ") != "ERROR") {
            read_everything();
            if (write) {
                (void)CSEL73(1);
                (void)PRES73("ONE", record({9}, 700));
                (void)PRES73("TWO", record({1, 1}, 70));
                (void)DTAB73("BNLOAD");
                (void)PSEL73(1);
            }
        }
        QDMPAR.IERR = 0;
        (void)CLOS73();
        // Closing a damaged file may itself fail and set the flag again.
        QDMPAR.IERR = 0;
        // After writing, more than one byte may differ, so the whole file is put back. Otherwise
        // the flip is simply undone.
        if (write)
            fs::copy_file("whole", "R.KIZ", fs::copy_options::overwrite_existing);
        else
            flip("R.KIZ", at, mask);
        if (i % 100 == 0) restart_print();
    }
}

/// Runs `body` in a process whose files can't grow beyond 1 MB; its result must be 0.
template <class Body>
void with_full_disk(Body body) {
    // The limit must not touch the test program itself, so the work is done in a child that starts
    // with a copy of its memory.
    const pid_t child = fork();
    ASSERT_GE(child, 0);
    if (child == 0) {
        const FullDisk disk(1 << 20);
        // Leaves at once, without the cleaning up of the test framework, which belongs to the
        // parent. The result travels as the exit code, so each failing step returns its own small
        // number.
        _exit(body());
    }
    int status = 0;
    ASSERT_EQ(waitpid(child, &status, 0), child);
    EXPECT_TRUE(WIFEXITED(status));
    EXPECT_EQ(WEXITSTATUS(status), 0);
}

TEST_F(ResultsFile, FullDiskIsReportedInTime) {
    // Three sectors force writing to disk early, so PRES73 meets the limit. 10'000 sectors of 4096
    // bytes hold all the records in memory, and the failure shows when they are saved or closed.
    for (const int sectors : {3, 10'000})
        for (const bool closed : {true, false}) {
            start(sectors);
            with_full_disk([&] {
                if (open_results("NEW") != "EMPTY") return 1;
                bool reported = false;
                // 600 records of 4000 bytes are 2.4 MB, more than twice the limit, so success
                // throughout would be untrue.
                for (int i = 1; i <= 600 && !reported; ++i) reported = PRES73("BIG", record({i}, 1000)).failed();
                reported = reported || PSEL73(1).failed();
                // When `closed` is false the failure must be known by the time PSEL73 returns;
                // otherwise closing is the last chance to report it.
                if (closed && CLOS73().failed()) reported = true;
                if (!reported) return 2;
                QDMPAR.IERR = 0;
                // Another file is none the worse for it.
                const std::vector<real> r = record({5}, 3000);
                std::vector<real> got;
                // The first file has failed, but one with another number must work from opening to
                // closing.
                if (OPEN73(7, "", "other", ".KIZ", "NEW") != "EMPTY" || SRES73(7, 7).failed()) return 3;
                if (!PRES73("SMALL", r).done() || !PSEL73(1).done()) return 4;
                if (!GRES73("SMALL", {5}, got).done() || !same_bits(got, r)) return 5;
                return CLOS73().done() ? 0 : 6;
            });
        }
}

TEST_F(ResultsFile, AFullDiskSparesWhatWasSaved) {
    const std::vector<real> saved = record({1}, 3000);
    // In words: 400 needs hundreds of records to reach 1 MB, 40'000 takes 160 kB and needs a few,
    // and a single record of 300'000 is already too large.
    for (const int length : {400, 40'000, 300'000}) {  // in the pool, and past it
        ASSERT_EQ(open_results("NEW"), "EMPTY");
        ASSERT_EQ(PRES73("KEPT", saved).code, 0);
        ASSERT_EQ(PSEL73(1).code, 0);
        ASSERT_EQ(CLOS73().code, 0);
        with_full_disk([&] {
            if (open_results("OLD") != "RESULTS") return 2;
            Status status = CSEL73(1);
            // Starts at 2, since reference 1 holds the record that must survive. If writing never
            // fails, saving has to.
            for (int i = 2; i < 2000 && !status.failed(); ++i) status = PRES73("KEPT", record({i}, length));
            if (!status.failed()) status = PSEL73(1);
            if (!status.failed()) return 1;
            QDMPAR.IERR = 0;
            (void)CLOS73();
            return 0;
        });
        std::vector<real> got;
        // The parent had closed the file before the child began, so it now reads what the child
        // left on disk.
        ASSERT_EQ(open_results("OLD"), "RESULTS") << length;
        ASSERT_EQ(CSEL73(1).code, 0);
        EXPECT_EQ(GRES73("KEPT", {1}, got).code, 0);
        EXPECT_TRUE(same_bits(got, saved));
        ASSERT_EQ(CLOS73().code, 0);
    }
}

TEST_F(ResultsFile, ACallAfterAFailureLosesNothing) {
    ASSERT_EQ(open_results("SCRATCH"), "EMPTY");
    for (int i = 1; i <= 3; ++i) ASSERT_EQ(PRES73("BNLOAD", std::vector<real>{7, 1, 0, 0, 0, 2, real(i)}).code, 0);
    // Stands for an error from an earlier call. PSEL73 must then refuse before it touches
    // anything, so that repeating it with the flag cleared saves all three loads of the chain in
    // their order.
    QDMPAR.IERR = -3;
    EXPECT_TRUE(PSEL73(1).failed());
    QDMPAR.IERR = 0;
    ASSERT_EQ(PSEL73(1).code, 0);
    std::vector<real> load;
    for (int i = 1; i <= 3; ++i) {
        ASSERT_EQ(GREC73("BNLOAD", load).code, i < 3 ? condition::more_follow : condition::last_of_chain);
        EXPECT_EQ(load.back(), i);
    }

    ASSERT_FALSE(PRES73("BNLOAD", std::vector<real>{6, 3, 0, 0, 0, 2}).failed());
    QDMPAR.IERR = -3;
    // The same for RSEL73: had the refused call dropped the new load, the selection chosen again
    // below would lack it.
    EXPECT_TRUE(RSEL73().failed());
    QDMPAR.IERR = 0;
    ASSERT_EQ(RSEL73().code, 0);
    ASSERT_EQ(CSEL73(1).code, 0);
    EXPECT_EQ(GRES73("BNLOAD", {3, 2}, load).code, condition::last_of_chain);
}

TEST_F(ResultsFile, RewrittenRecordsTakeNoMoreRoom) {
    ASSERT_EQ(open_results("SCRATCH"), "EMPTY");
    ASSERT_EQ(PRES73("A", record({1}, 5000)).code, 0);
    for (int i = 0; i < 100; ++i) {
        // The record shrinks and grows in turn. If each long version took new room, 50 of them
        // would need 250'000 words.
        const int length = i % 2 == 0 ? 10 : 5000;
        ASSERT_EQ(PREM73("A", length, {1}, 1, record({1}, length)).code, 0);
    }
    int highest = 0;
    ASSERT_EQ(IFNW03(file, Stored::md_file, highest).code, 0);
    // The file's own 1024 words and room for three long versions is the most that may be used.
    EXPECT_LT(highest, 1024 + 3 * 5000);
}

bool is_packed_text(std::span<const std::int32_t> words) {
    // Takes a word for the head of a text if its two numbers agree, as in 8 * 256 + 3 with (8 - 1)
    // / 4 + 2 = 3. At least one word must be given. Negative words yield a count below 1 and are
    // no text.
    const int n = words[0] % 256, count = words[0] / 256;
    if (count < 1 || count > 80 || n != (count - 1) / 4 + 2 || std::size_t(n) > words.size()) return false;
    const auto* c = reinterpret_cast<const unsigned char*>(&words[1]);
    // A number can look like a head by chance, so the characters behind it must be printable too.
    return std::all_of(c, c + count, [](unsigned char x) { return x >= ' ' && x < 127; });
}

TEST_F(ResultsFile, OfTheOtherByteOrderIsRead) {
    const TextRecord note{"Name of node", {"first line", "second line"}, 30}, date{"", {"a", "b", "c", "d"}, 72};
    const std::vector<real> r = {5, 2, 1.5f, -3.25f, 1e-3f};
    ASSERT_EQ(open_results("NEW"), "EMPTY");
    ASSERT_EQ(PRES73("NUMBERS", r).code, 0);
    ASSERT_EQ(PTXT73("TDKIFNAM", {4}, note).code, 0);
    ASSERT_EQ(PTXT73("DATE", {1, 0}, date).code, 0);
    ASSERT_EQ(PSEL73(1).code, 0);
    ASSERT_EQ(CLOS73().code, 0);

    // Another machine turns the numbers, not the characters.
    std::vector<std::int32_t> words = words_of("R.KIZ");
    // The head is a number and is turned; the words with its characters are skipped as they are.
    // 2051 gives 3 - 1 = 2 words to skip. The test comes before the turning, as it needs the head
    // in this machine's order.
    for (std::size_t i = 0; i < words.size(); ++i) {
        const bool text = is_packed_text(std::span(words).subspan(i));
        const int characters = text ? words[i] % 256 - 1 : 0;
        words[i] = std::int32_t(__builtin_bswap32(std::uint32_t(words[i])));
        i += std::size_t(characters);
    }
    std::ofstream("R.KIZ", std::ios::binary).write(reinterpret_cast<const char*>(words.data()), long(4 * words.size()));

    // "OLD" and "ANY" would normally allow writing. For such a file they open it too, but writing
    // is refused and the record that was tried isn't found.
    for (const char* status : {"READ", "OLD", "ANY"}) {
        ASSERT_EQ(open_results(status), "RESULTS");
        ASSERT_EQ(CSEL73(1).code, 0);
        std::vector<real> got;
        EXPECT_EQ(GRES73("NUMBERS", {2}, got).code, 0);
        EXPECT_TRUE(same_bits(got, r));
        TextRecord text;
        EXPECT_EQ(GTXT73("TDKIFNAM", {4}, text).code, 0);
        EXPECT_EQ(text.name, note.name);
        EXPECT_EQ(text.lines, note.lines);
        EXPECT_EQ(GTXT73("DATE", {1}, text).code, 0);
        EXPECT_EQ(text.lines, date.lines);
        EXPECT_EQ(PRES73("NUMBERS", std::vector<real>{2, 3}).code, -7319);
        EXPECT_EQ(GRES73("NUMBERS", {3}, got).code, condition::outside_table);
        EXPECT_EQ(CLOS73().code, 0);
    }
    EXPECT_NE(printed().find("Only Reading is allowed from existing file "), std::string::npos);
}

TEST_F(ResultsFile, TellsWhatHappened) {
    const std::vector<real> first = {3, 1, 11}, second = {3, 1, 22}, ten = {3, 10, 1};
    std::vector<real> room(2), got;
    References highest;
    int records = 0, nwr = 0;
    struct Case {
        const char* what;
        std::function<Status()> call;
        int status;
        // Runs after the call, to look at what it left in the shared variables; empty for cases
        // where the code says enough.
        std::function<void()> seen = {};
    };
    ASSERT_EQ(open_results("SCRATCH"), "EMPTY");
    // The cases form one story: each relies on the tables and records left by those before it, so
    // they can't be reordered or taken out singly.
    const Case cases[] = {
        {"create", [&] { return PTAB73("A", {8}, 1); }, 0},
        {"create",
         [&] {
             return PTAB73("W1PANEL", {2, 2}, 2);
         },
         0},
        {"smaller", [&] { return PTAB73("A", {7}, 1); }, condition::size_kept},
        {"equal", [&] { return PTAB73("A", {8}, 1); }, condition::table_exists},
        {"first", [&] { return PRES73("A", first); }, 0},
        {"second under one reference", [&] { return PRES73("A", second); }, condition::already_stored},
        {"the first one is unchanged", [&] { return GRES73("A", {1}, got); }, 0, [&] { EXPECT_EQ(got, first); }},
        {"reference 10 of 8", [&] { return PRES73("A", ten); }, condition::outside_table,
         [&] { EXPECT_EQ(groups_of_input()[0].sizes[0], 10); }},
        {"count", [&] { return GNRC73("A", records, highest); }, 0,
         [&] { EXPECT_EQ(std::tuple(records, highest[0]), std::tuple(2, 10)); }},
        {"short room", [&] { return GRES73("A", {10}, std::span(room), &nwr); }, condition::record_cut,
         [&] { EXPECT_EQ(std::tuple(room[0], nwr), std::tuple(3, 2)); }},
        {"no record", [&] { return GRES73("A", {2}, room); }, condition::no_record},
        {"outside", [&] { return GRES73("A", {11}, room); }, condition::outside_table},
        {"begin", [&] { return RSET73("A"); }, 0},
        {"1", [&] { return GREC73("A", room); }, 0},
        {"10", [&] { return GREC73("A", room); }, 0},
        {"end", [&] { return GREC73("A", room); }, condition::end_of_group},
        {"1 again", [&] { return GREC73("A", room); }, 0, [&] { EXPECT_EQ(room[1], 1); }},
        {"behind the record", [&] { return GREM73("A", {1}, 4, room); }, condition::behind_record},
        {"longer", [&] { return PREM73("A", 5, {1}, 5, std::vector<real>{7}); }, 0},
        {"longer by its first word",
         [&] {
             // The first word says 900, which overrules the length 5 given in the call. Two of the
             // 900 words are supplied, so the record counts as cut and the rest reads as 0.
             return PREM73("A", 5, {1}, 1, std::vector<real>{900, 1});
         },
         condition::record_cut,
         [&] { EXPECT_TRUE(GRES73("A", {1}, got).done() && got.size() == 900 && got[899] == 0); }},
        {"a reference that no record can hold",
         [&] {
             return PREM73("W1PANEL", 5, {max_whole + 1, 1}, 5, std::vector<real>{7});
         },
         -7335},
        {"blank name", [&] { return PRES73("        ", first); }, -7337},
        {"known name without records", [&] { return GNRC73("GNODE", records, highest); }, condition::no_table},
        {"unknown name", [&] { return GNRC73("NOBODY", records, highest); }, condition::unknown_group},
        {"zero reference",
         [&] {
             return PRES73("A", std::vector<real>{2, 0});
         },
         -7336},
        {"references too far apart",
         [&] {
             return PRES73("AMDLOAD", std::vector<real>{4, max_whole, max_whole, max_whole});
         },
         -7335},
        {"open table",
         [&] {
             return PRES73("B2", std::vector<real>{3, 1, 1});
         },
         0},
        {"load",
         [&] {
             // The references are 1 and 2, at index 1 and 5. The group can't be read in sequence
             // until PTCL73 has completed its table.
             return PRES73("BNLOAD", std::vector<real>{6, 1, 0, 0, 0, 2});
         },
         0},
        {"in sequence too early", [&] { return GREC73("BNLOAD", got); }, condition::table_open},
        {"complete", [&] { return PTCL73("BNLOAD"); }, 0},
        {"in sequence", [&] { return GREC73("BNLOAD", got); }, condition::last_of_chain},
        {"a load can't grow",
         [&] {
             return PREM73("BNLOAD", 7, {1, 2}, 7, std::vector<real>{7});
         },
         -7353},
        {"nothing to select", [&] { return CSEL73(3); }, condition::no_selection},
    };
    for (const Case& c : cases) {
        EXPECT_EQ(c.call().code, c.status) << c.what;
        if (c.seen) c.seen();
    }
    EXPECT_EQ(OPEN73(7, "", "nowhere", ".KIZ", "OLD"), "ERROR");
    // A file that can't be opened is told by the answer and the print; the error flag stays clear,
    // so the caller may go on with another name.
    EXPECT_EQ(QDMPAR.IERR, 0);
    EXPECT_NE(printed().find(" Error from OPEN73: Could not open file.\n File name: nowhere.KIZ"), std::string::npos);
}

TEST_F(ResultsFile, DeletesAGroupWithoutRecords) {
    // One that is new, and one that a selection holds
    for (const bool saved : {false, true}) {
        ASSERT_EQ(open_results("SCRATCH"), "EMPTY");
        ASSERT_EQ(PTAB73("A", {8, 8, 8}, 3).code, 0);
        if (saved) {
            ASSERT_EQ(PSEL73(1).code, 0);
            ASSERT_EQ(CSEL73(1).code, 0);
        }
        // The answer is "no table" since the group has no records, but its definition goes all the
        // same: the next call creates the name anew with another kind.
        EXPECT_EQ(DTAB73("A").code, condition::no_table);
        ASSERT_EQ(PTAB73("A", {-1}, 2).code, 0);
        // The first reference is the same for both, so they would collide if the group still had
        // one reference.
        for (int i = 1; i <= 2; ++i) EXPECT_EQ(PRES73("A", std::vector<real>{4, 1, real(i), 0}).code, 0);
        GroupKind kind;
        EXPECT_EQ(LDGR73("A", kind).code, 0);
        EXPECT_EQ(kind.nref, 2);
        ASSERT_EQ(CLOS73().code, 0);
    }
}

TEST_F(ResultsFile, ReadsInTheOrderAskedFor) {
    ASSERT_EQ(open_results("SCRATCH"), "EMPTY");
    for (int i = 1; i <= 2; ++i)
        for (int j = 1; j <= 2; ++j) {
            ASSERT_EQ(PRES73("W1PANEL", std::vector<real>{4, real(i), real(j), 0}).code, 0);
            for (int k = 1; k <= 2; ++k)
                ASSERT_EQ(PRES73("AMDLOAD", std::vector<real>{4, real(i), real(j), real(k)}).code, 0);
        }
    ASSERT_EQ(PSEL73(1).code, 0);
    struct Case {
        const char* name;
        int order;
        std::vector<int> references;
    };
    // Orders of reading: 1 lets the last reference run fastest. 2 takes the second reference as
    // the slowest, then the first. With three references, 3 has the third slowest and the first
    // fastest, as in 111, 211, 121.
    const Case cases[] = {{"W1PANEL", 1, {110, 120, 210, 220}},
                          {"W1PANEL", 2, {110, 210, 120, 220}},
                          {"AMDLOAD", 1, {111, 112, 121, 122, 211, 212, 221, 222}},
                          {"AMDLOAD", 2, {111, 112, 211, 212, 121, 122, 221, 222}},
                          {"AMDLOAD", 3, {111, 211, 121, 221, 112, 212, 122, 222}}};
    std::vector<real> r;
    for (const Case& c : cases) {
        ASSERT_EQ(RSET73(c.name, c.order).code, 0);
        // Each record is written as a number with one digit for a reference: {4, 1, 2, 0} gives
        // 120. The loop stops at the end of the group, whose code doesn't count as done.
        std::vector<int> seen;
        while (GREC73(c.name, r).done()) seen.push_back(int(100 * r[1] + 10 * r[2] + r[3]));
        EXPECT_EQ(seen, c.references) << "order " << c.order;
    }
}

TEST_F(ResultsFile, KeepsTheHierarchyAcrossSelections) {
    ASSERT_EQ(open_results("NEW"), "EMPTY");
    ASSERT_EQ(PRES73("HIERARCH", record({1}, 8)).code, 0);
    ASSERT_EQ(PRES73("GNODE", std::vector<real>{5, 101, 1, 6, 0}).code, 0);
    ASSERT_EQ(PSEL73(1).code, 0);
    // Leaves selection 1, so the next GNODE record goes into a group of its own for selection 2.
    ASSERT_EQ(RSEL73().code, 0);
    ASSERT_EQ(PRES73("GNODE", std::vector<real>{5, 202, 2, 6, 0}).code, 0);
    ASSERT_EQ(PSEL73(2).code, 0);

    std::vector<real> r;
    ASSERT_EQ(CSEL73(1).code, 0);
    ASSERT_EQ(CSEL73(2).code, 0);
    // Selection 2 was saved without this group; it is found because selection 1 was chosen before.
    // GNODE isn't carried over in this way, so its reference 1 is missing here.
    EXPECT_EQ(GRES73("HIERARCH", {1}, r).code, 0);
    EXPECT_EQ(GRES73("GNODE", {1}, r).code, condition::no_record);
    // A record for the selection that was left: its table outgrows its place in the file, and is still found.
    ASSERT_FALSE(PRES73("HIERARCH", record({40}, 9)).failed());
    // Deleting while selection 2 is at hand leaves the group of selection 1 alone, along with the
    // record just added to it.
    EXPECT_EQ(DTAB73("HIERARCH").code, 0);
    ASSERT_EQ(CLOS73().code, 0);
    ASSERT_EQ(open_results("OLD"), "RESULTS");
    ASSERT_EQ(CSEL73(1).code, 0);
    EXPECT_EQ(GRES73("HIERARCH", {40}, r).code, 0);
    EXPECT_EQ(r.size(), 9u);

    // Takes effect in the file without saving the selection again. Selection 2 has its own GNODE
    // and keeps it.
    EXPECT_EQ(DTAB73("GNODE").code, 0);
    ASSERT_EQ(CSEL73(1).code, 0);
    EXPECT_EQ(GRES73("GNODE", {1}, r).code, condition::no_table);
    ASSERT_EQ(CSEL73(2).code, 0);
    EXPECT_EQ(GRES73("GNODE", {2}, r).code, 0);
}

TEST_F(ResultsFile, LeavesOtherFilesAloneWhenItCloses) {
    std::vector<real> r;
    ASSERT_EQ(OPEN73(7, "", "", "", "SCRATCH"), "EMPTY");
    ASSERT_EQ(PRES73("MODEL", record({1}, 4)).code, 0);
    ASSERT_EQ(open_results("SCRATCH"), "EMPTY");
    ASSERT_EQ(PRES73("RESULT", record({1}, 5)).code, 0);
    // The answer is "empty" although a record was written, because no selection has been saved.
    // This also makes file 7 the one that CLOS73 closes.
    ASSERT_EQ(SRES73(7, 7).code, condition::empty_file);
    ASSERT_EQ(CLOS73().code, 0);
    EXPECT_EQ(SRES73(7, 7).code, -7308);
    ASSERT_EQ(SRES73(file, file).code, condition::empty_file);
    // Not saved, and still there: closing file 7 has not cleared what was written for this file.
    EXPECT_EQ(GRES73("RESULT", {1}, r).code, 0);
}

TEST_F(ResultsFile, HoldsTexts) {
    ASSERT_EQ(open_results("SCRATCH"), "EMPTY");
    const TextRecord date{"", {"DATE:", "TIME:", "USER:", "a longer line"}, 72};
    ASSERT_EQ(PTXT73("DATE", {1, 0}, date).code, 0);
    std::vector<real> r;
    ASSERT_EQ(GRES73("DATE", {1}, r).code, 0);
    // Five words in front hold the length, two references, the number of lines and their width.
    // Each of the four lines takes 72 / 4 = 18 words and a head, so 5 + 4 * 19 = 81.
    EXPECT_EQ(r.size(), 81u);
    EXPECT_EQ(std::vector(r.begin(), r.begin() + 5), (std::vector<real>{81, 1, 0, 4, 72}));
    const TextRecord many{"SET 12", std::vector<std::string>(99, std::string(64, 'x')), 64};
    ASSERT_EQ(PTXT73("TDSETNAM", {12}, many).code, 0);
    TextRecord text;
    ASSERT_EQ(GTXT73("TDSETNAM", {12}, text).code, 0);
    EXPECT_EQ(text.name, many.name);
    EXPECT_EQ(text.lines, many.lines);
    // GNODE is no group of texts, so it is refused.
    EXPECT_EQ(PTXT73("GNODE", {1}, many).code, -7301);
    EXPECT_EQ(GTXT73("TDSETNAM", {13}, text).code, condition::outside_table);
}

}  // namespace
}  // namespace datamanager
