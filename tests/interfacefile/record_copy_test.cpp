/*
 * Copies results files to interface files and back with MRES73 and compares what is stored before
 * and after. One test sends 25 records through a text file and then an unformatted one, another
 * checks which records an option takes, and the last loads a model damaged line by line.
 * open_results chooses the file that is both input and output, and the copies work on it. save has
 * to come between a copy and stored, so that what was written becomes the input that is read.
 */
#include "interfacefile/record_copy.h"

#include <algorithm>
#include <cstring>
#include <random>

#include "datamanager/layer_fixture.h"
#include "support/places.h"
#include "support/scratch_directory.h"

namespace interfacefile {
namespace {

using datamanager::GroupKind;
using datamanager::LayerTest;
using Words = std::vector<real>;

class RecordCopies : public LayerTest {
protected:
    /// Makes a new results file the input and output.
    static void open_results(int file) {
        ASSERT_NE(datamanager::OPEN73(file, "", "R" + std::to_string(file), ".KIZ", "NEW"), "ERROR");
        ASSERT_FALSE(datamanager::SRES73(file, file).failed());
    }
    static void save() {
        ASSERT_EQ(datamanager::PSEL73(1).code, 0);
        const int file = datamanager::output_file();
        ASSERT_EQ(datamanager::SRES73(file, file).code, 0);
    }

    /// All records of the input, as text and bits.
    static std::vector<std::string> stored() {
        // Comparing bits shows a last digit lost on the way through text, which rounded output
        // could hide. The kind is included, so a group that comes back with another kind counts as
        // different.
        std::vector<std::string> all;
        for (const auto& group : datamanager::groups_of_input()) {
            EXPECT_EQ(datamanager::RSET73(group.name).code, 0);
            Words words;
            while (datamanager::GREC73(group.name, words).code != datamanager::condition::end_of_group) {
                std::string record = group.name + " " + std::to_string(group.kind.code());
                for (const real w : words) {
                    std::uint32_t bits;
                    std::memcpy(&bits, &w, 4);
                    record += " " + std::to_string(bits);
                }
                all.push_back(record);
            }
        }
        return all;
    }

    static std::int32_t copy_to(const std::string& name, records::Form form) {
        records::File file;
        EXPECT_TRUE(file.open(name, records::Open::fresh, form));
        RecordFile out(file);
        // Without a source MRES73 reads the current results file; copy_from gives a source and no
        // target, and the records go into the results file.
        const Status status = MRES73(0, nullptr, &out);
        EXPECT_TRUE(file.close());
        return status.code;
    }
    static std::int32_t copy_from(const std::string& name, int option = 0) {
        records::File file;
        EXPECT_TRUE(file.open(name, records::Open::read, form_of(name)));
        RecordFile in(file);
        return MRES73(option, &in).code;
    }
};

/// References, then numbers that use all their digits.
Words record(int length, Words references) {
    // The default seed repeats the same numbers in each run. The generator outlives the call, so
    // two records with equal references still differ in the rest, as the two of BNMASS do.
    static std::mt19937 random;
    Words words(static_cast<std::size_t>(length));
    // The power of two lies between -60 and 19, which spreads the sizes widely but keeps them far
    // inside the range of a real.
    for (real& w : words) w = std::ldexp(real(random()) - 2e9f, int(random() % 80) - 60);
    words[0] = real(length);
    std::copy(references.begin(), references.end(), words.begin() + 1);
    return words;
}

/// Lengths of the records of an unformatted file, with the name of each card.
std::vector<std::pair<std::string, int>> frames(const std::string& name) {
    std::vector<std::pair<std::string, int>> all;
    const std::string bytes = file_text(name);
    // A record stands between two copies of its length, four bytes each, hence the step of 8 +
    // length. A card is 24 bytes, a name of eight characters and four numbers; data of the same
    // length is given its first eight bytes as a name.
    for (std::size_t at = 0; at < bytes.size();) {
        std::int32_t length;
        std::memcpy(&length, bytes.data() + at, 4);
        all.emplace_back(length == 24 ? bytes.substr(at + 4, 8) : "", length);
        at += 8 + std::size_t(length);
    }
    return all;
}

TEST_F(RecordCopies, BringBackEveryRecord) {
    open_results(8);
    const auto put = [](const char* name, const Words& words) {
        EXPECT_EQ(datamanager::PRES73(name, words).code, 0) << name;
    };
    const auto group = [](const char* name, datamanager::References sizes, int code) {
        ASSERT_EQ(datamanager::PTAB73(name, sizes, code).code, 0) << name;
    };
    put("IDENT", record(5, {1, 3}));
    put("HIERARCH", record(9, {1}));
    group("COUNTED", {-1}, 0);
    put("COUNTED", record(3, {}));
    put("COUNTED", record(4, {}));
    put("LONG", record(3000, {2}));
    put("LONG", record(6, {1}));
    group("W1EXFORC", {2, 3}, 2);
    for (int i = 1; i <= 2; ++i)
        for (int j = 1; j <= 3; ++j) put("W1EXFORC", record(16, {real(i), real(j)}));
    // Only two of the 2 * 1 * 2 = 4 places are filled, and the later one first.
    group("W1SFORCE", {2, 1, 2}, 3);
    put("W1SFORCE", record(17, {2, 1, 2}));
    put("W1SFORCE", record(17, {1, 1, 1}));
    put("GCOORD", record(5, {7}));
    group("OWNMODEL", {-1}, 21);
    put("OWNMODEL", record(9, {7}));
    put("GNODE", record(5, {101, 1}));
    put("BNMASS", record(9, {1}));
    put("BNMASS", record(9, {1}));
    put("BNLOAD", record(13, {1, 1, 0, 0, 5}));
    put("BNLOAD", record(13, {1, 1, 0, 0, 5}));
    put("BEWALO1", record(18, {1, 2, 0, 3}));
    const std::string seventy(70, 'x');
    ASSERT_EQ(datamanager::PTXT73("TEXT", {1, 0}, {"", {"first", "GNODE  as a card", seventy}}).code, 0);
    ASSERT_EQ(datamanager::PTXT73("TDNODE", {4}, {"Bow thruster", {"one", "two"}, 40}).code, 0);
    ASSERT_EQ(datamanager::PTXT73("TDBODNAM", {150}, {"", {"no name"}, 64}).code, 0);
    ASSERT_EQ(copy_to("R.KIF", records::Form::text), 0);
    save();
    const std::vector<std::string> before = stored();
    // Guards the comparisons below, which two empty files would pass as well.
    ASSERT_EQ(before.size(), 25u);

    open_results(7);
    ASSERT_EQ(copy_from("R.KIF"), 7302);
    save();
    EXPECT_EQ(stored(), before);

    // Taken from file 7, itself a copy, but still compared with the records of file 8.
    ASSERT_EQ(copy_to("R.KIU", records::Form::records), 0);
    open_results(6);
    ASSERT_EQ(copy_from("R.KIU"), 7302);
    save();
    EXPECT_EQ(stored(), before);

    const std::string text = file_text("R.KIF");
    // A table precedes its records: minus the count of its numbers, the kind, then the sizes.
    // Sizes 2 and 3 with kind 2 make -4 2 2 3; three sizes make -5 and need a second card.
    EXPECT_NE(text.find("\nW1EXFORC -4.00000000E+00  2.00000000E+00  2.00000000E+00  3.00000000E+00\n"),
              std::string::npos);
    EXPECT_NE(text.find("\nW1SFORCE -5.00000000E+00  3.00000000E+00  2.00000000E+00  1.00000000E+00\n"
                        "          2.00000000E+00  0.00000000E+00"),
              std::string::npos);
    EXPECT_TRUE(text.ends_with("\nIEND                1.00            0.00            0.00            0.00\n"));

    const auto all = frames("R.KIU");
    const auto lengths = [&all](const std::string& name, std::size_t count) {
        std::vector<int> some;
        for (auto i = std::find_if(all.begin(), all.end(), [&](const auto& f) { return f.first == name; });
             i != all.end() && some.size() < count; ++i)
            some.push_back(i->second);
        return some;
    };
    EXPECT_EQ(all.front().first, "IRECSIZE");
    // The short record comes first although it was put second, as references set the order. Four
    // numbers go with the name and the rest in blocks of up to 1024: 6 - 4 = 2 numbers are 8
    // bytes, and 3000 - 4 = 2996 are 4096 + 4096 + 3792. BEWALO1 is written without its length
    // word, so 17 - 4 = 13 numbers are 52 bytes.
    EXPECT_EQ(lengths("LONG    ", 6), (std::vector{24, 8, 24, 4096, 4096, 3792}));
    EXPECT_EQ(lengths("BEWALO1 ", 2), (std::vector{24, 52}));
    EXPECT_EQ(lengths("TDNODE  ", 5), (std::vector{24, 12, 40, 40, 24}));
}

TEST_F(RecordCopies, TakeWhatIsAskedFor) {
    // The two GNODE cards before IEND are both for node 1 and leave one record. The card after
    // IEND is for node 3 and would add another if reading went on.
    write_file("T",
               "IDENT                  1               1               3               0\n"
               "HIERARCH               8               1               1               1\n"
               "                       1               1               1               0\n"
               "GNODE                101               1               6          123456\n"
               "GNODE                102               1               6          123456\n"
               "FOREIGN               -3             0.5               0               0\n"
               "FOREIGN                4               0               1               2\n"
               "FOREIGN2               4               7               1               2\n"
               "IEND                   1               0               0               0\n"
               "GNODE                103               3               6          123456\n");
    const struct {
        int option;
        std::vector<std::string> names;
    } cases[] = {
        {0, {"IDENT", "HIERARCH", "GNODE", "FOREIGN2"}}, {1, {"IDENT", "GNODE", "FOREIGN2"}}, {12, {"HIERARCH"}}};
    for (const auto& c : cases) {
        // Opened as new for each option, so that no records of the previous one remain.
        open_results(8);
        EXPECT_EQ(copy_from("T", c.option), 7302);
        save();
        std::vector<std::string> names;
        for (const std::string& record : stored()) names.push_back(record.substr(0, record.find(' ')));
        EXPECT_EQ(names, c.names) << c.option;
    }
    for (const char* warning :
         {"** Records of type FOREIGN in T are not known here", "** Records of type FOREIGN2 in T"})
        EXPECT_NE(printed().find(warning), std::string::npos) << warning;
    EXPECT_EQ(MRES73(10).code, 7308);
    EXPECT_NE(printed().find("      Input  file: DORIAX  Unit 8\n"), std::string::npos);
    ASSERT_EQ(datamanager::CLOS73().code, 0);
    EXPECT_EQ(MRES73(10).code, -7308);
}

// Whatever is wrong with a model: it is taken, or refused with a message.
TEST_F(RecordCopies, SurviveDamagedModels) {
    const std::string whole = file_text(rooms + "/interfacefile/files/T1.FEM");
    // A negative status and a message must go together: a silent refusal fails, and so does a
    // message about a model that is taken.
    const auto load = [this](const std::string& text) {
        write_file("T", text);
        EXPECT_NE(datamanager::OPEN73(7, "", "", "", "SCRATCH"), "ERROR");
        const std::size_t before = printed().size();
        const int status = copy_from("T");
        EXPECT_EQ(status<0, printed().size()> before) << text;
        return status;
    };
    EXPECT_EQ(load(whole), 7301);
    EXPECT_EQ(load(whole.substr(0, whole.find("IEND"))), -7301);
    // Nine numbers are announced, but the card holds four.
    EXPECT_EQ(load("HIERARCH               9               1\nIEND\n"), -7356);
    EXPECT_EQ(load("GCOORD                 0               1\nIEND\n"), -7336);
    EXPECT_EQ(load("GCOORD                 1               A\nIEND\n"), -7326);
    EXPECT_NE(printed().find("Record: GCOORD    Line:         1\n"), std::string::npos);
    // Each line is in turn left out, cut after 30 characters, which falls inside its second
    // number, and given three odd first numbers in columns 9 to 24. No status is fixed here; load
    // does the checking. The model must end with a newline, or find returns npos, next becomes 0
    // and the loop starts over.
    for (std::size_t at = 0, next; at < whole.size(); at = next) {
        next = whole.find('\n', at) + 1;
        (void)load(whole.substr(0, at) + whole.substr(next));
        (void)load(whole.substr(0, at) + whole.substr(at, 30) + "\n" + whole.substr(next));
        for (const char* number : {"              -1", "           1E+30", "             NaN"})
            (void)load(std::string(whole).replace(at + 8, 16, number));
    }
}

}  // namespace
}  // namespace interfacefile
