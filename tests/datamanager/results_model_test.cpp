// Random work on a results file, beside the maps that it must equal: records are written, lengthened, rewritten and
// deleted, selections change, and the file is closed and opened again.
#include <map>
#include <random>

#include "datamanager/results/results.h"
#include "layer_fixture.h"

namespace datamanager {
namespace {

using Record = std::vector<real>;
using Records = std::map<std::vector<int>, std::vector<Record>>;  ///< by references; a chain has several under the same
using Selection = std::map<std::string, Records>;

// `now` mirrors the selection at hand and `saved` those that were stored, by number. Each
// operation is made on the file and on the maps, and the status must agree with what the maps say.
class ResultsModel : public LayerTest {
protected:
    static constexpr int file = 8;
    // The fixed seed gives the same sequence of operations in each run, so a failure can be
    // repeated.
    std::mt19937 random{7};
    std::map<int, Selection> saved;
    int selection = 1;
    Selection now;

    int below(int n) { return int(random() % unsigned(n)); }
    // Whole numbers below 100'000 are exact as real and are not NaN, so records can be compared
    // with ==.
    Record noise(int length) {
        Record words(static_cast<std::size_t>(length));
        for (real& x : words) x = real(below(100'000));
        return words;
    }

    void write(const std::string& name, GroupKind kind) {
        std::vector<int> ref;
        for (int i = 0; i < kind.nref; ++i) ref.push_back(1 + below(9));
        // About one record in 30 has 20'000 words. The others have 7 to 206; 7 is enough for the
        // second reference of a chained kind, which stands at index 5.
        Record r = noise(below(30) == 0 ? 20'000 : 7 + below(200));
        r[0] = real(r.size());
        for (std::size_t i = 0; i < ref.size(); ++i) r[kind.has_chains() && i == 1 ? 5 : i + 1] = real(ref[i]);
        const Status status = PRES73(name, r);
        std::vector<Record>& stored = now[name][ref];
        // Under a reference in use, a chain takes one more record, while other kinds refuse it and
        // keep the old one. The map changes just when the file does.
        if (stored.empty() || kind.has_chains()) {
            ASSERT_TRUE(status.done() || status.code == condition::outside_table) << name << " " << status.code;
            stored.push_back(r);
        } else {
            ASSERT_EQ(status.code, condition::already_stored) << name;
        }
    }
    /// Overwrites words behind the references; the record may grow.
    void rewrite(const std::string& name, GroupKind kind) {
        if (kind.has_chains() || !now.contains(name)) return;
        auto& [ref, stored] = *std::next(now[name].begin(), below(int(now[name].size())));
        Record& r = stored.front();
        const Record words = noise(1 + below(50));
        // Positions count from 1 and run from 5 to the length of the record, so the length and up
        // to three references in front stay untouched and no gap can arise. At the last position,
        // 50 words lengthen the record by 49.
        const auto pos = std::size_t(5 + below(int(r.size()) - 4));
        if (pos - 1 + words.size() > r.size()) r.resize(pos - 1 + words.size());
        r[0] = real(r.size());
        std::copy(words.begin(), words.end(), r.begin() + long(pos) - 1);
        ASSERT_FALSE(PREM73(name, int(r.size()), References(ref), int(pos), words).failed()) << name;
    }
    void remove(const std::string& name) {
        ASSERT_EQ(DTAB73(name).code == condition::no_table, !now.contains(name)) << name;
        now.erase(name);
        // Deleting also takes the group from the stored selection at once, without waiting for
        // PSEL73.
        saved[selection].erase(name);
    }
    void change_selection(bool reopen) {
        ASSERT_FALSE(PSEL73(selection).failed());
        saved[selection] = now;
        if (reopen) {
            ASSERT_EQ(CLOS73().code, 0);
            ASSERT_EQ(OPEN73(file, "", "R", ".KIZ", "OLD"), "RESULTS");
            ASSERT_EQ(SRES73(file, file).code, 0);
        }
        // The same number may come up again; one not used before starts with an empty map.
        selection = 1 + below(5);
        ASSERT_FALSE(CSEL73(selection).failed());
        now = saved[selection];
    }
    void check() const {
        Record got;
        for (const auto& [name, records] : now)
            for (const auto& [ref, stored] : records) {
                Status status = GRES73(name, References(ref), got);
                // A chain must come back in the order of writing. If it ends too early, the next
                // comparison meets the old record again and fails.
                for (const Record& r : stored) {
                    ASSERT_EQ(got, r) << name << " status " << status.code;
                    if (status.code == condition::more_follow) status = GREC73(name, got);
                }
            }
    }
};

TEST_F(ResultsModel, EqualsMaps) {
    // With just three sectors in memory, records soon have to go out to the file and come back.
    start(3);
    const std::pair<const char*, int> groups[] = {{"ALPHA", 1}, {"W1PANEL", 2}, {"AMDLOAD", 3}, {"BNLOAD", 52}};
    ASSERT_EQ(OPEN73(file, "", "R", ".KIZ", "NEW"), "EMPTY");
    for (int i = 0; i < 5000 && !HasFatalFailure(); ++i) {
        ASSERT_FALSE(SRES73(file, file).failed());  // completes the tables
        const auto& [name, code] = groups[below(4)];
        // Of 100 operations about 60 write, 30 rewrite, 4 delete and 6 change the selection, 2 of
        // these with the file closed and opened again.
        const int what = below(100);
        if (what < 60)
            write(name, GroupKind(code));
        else if (what < 90)
            rewrite(name, GroupKind(code));
        else if (what < 94)
            remove(name);
        else
            change_selection(what < 96);
        if (i % 100 == 0) {
            ASSERT_FALSE(SRES73(file, file).failed());
            check();
        }
    }
}

}  // namespace
}  // namespace datamanager
