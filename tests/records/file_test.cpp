// Files of text and of records: what is written comes back, and what went wrong is told.
#include "records/file.h"

#include <gtest/gtest.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include <bit>
#include <cmath>
#include <cstring>
#include <limits>
#include <sstream>

#include "base/matrix.h"
#include "records/numbers.h"
#include "support/scratch_directory.h"

using namespace records;

namespace {

class Files : public testing::Test {
protected:
    /// A file "given" with this text.
    static const char* file_of(const std::string& text) {
        write_file("given", text);
        return "given";
    }

    ScratchDirectory here;
};

TEST(FreeForm, TakesListsApart) {
    const struct {
        const char* text;
        int status;
        std::array<int, 5> values;
    } cases[] = {
        {"1*0, 2 3 /", 0, {0, 2, 3, 9, 9}},
        {"3*4,5\t6 7", 0, {4, 4, 4, 5, 6}},
        {"1,,3,\n,+5", 0, {1, 9, 3, 9, 5}},
        {",2 2* 5 6", 0, {9, 2, 9, 9, 5}},
        {"1 2 3\r\n\r\n4 5 rest", 0, {1, 2, 3, 4, 5}},
        {"1/2", 0, {1, 9, 9, 9, 9}},
        {"1 2", io::ended_early, {1, 2, 9, 9, 9}},
        {" \n", io::end_of_file, {9, 9, 9, 9, 9}},
        {"1 2.0", io::bad_free_form, {1, 9, 9, 9, 9}},
        {"3000000000", io::bad_free_form, {9, 9, 9, 9, 9}},
        {"0*1", io::bad_free_form, {9, 9, 9, 9, 9}},
        {"1 two", io::bad_free_form, {1, 9, 9, 9, 9}},
    };
    for (const auto& c : cases) {
        std::array<int, 5> values = {9, 9, 9, 9, 9};
        EXPECT_EQ(read_text(c.text, values).code, c.status) << c.text;
        EXPECT_EQ(values, c.values) << c.text;
    }
    std::string first, second, third;
    ASSERT_TRUE(read_text("'it''s, so' dir/file.gdf \"/x\"", first, second, third));
    EXPECT_EQ(first + '|' + second + '|' + third, "it's, so|dir/file.gdf|/x");
}

TEST(FreeForm, TakesReals) {
    constexpr float largest = std::numeric_limits<float>::max();
    const struct {
        const char* text;
        int status;
        float value;
    } cases[] = {
        {"12", 0, 12},
        {"+1.5D+3", 0, 1500},
        {"-.5e-1", 0, -0.05f},
        {"25.+1", 0, 250},
        {"1.5-3", 0, 0.0015f},
        {"1E-45", 0, 1e-45f},
        {"1E39", io::beyond_single, largest},
        {"-0.00001D45", io::beyond_single, -largest},
        {"1E-60", io::beyond_single, 0},
        {"123456789E-70", io::beyond_single, 0},
        {"1E999999999999", io::beyond_single, largest},
        {"NaN", io::bad_free_form, 9},
        {"Infinity", io::bad_free_form, 9},
        {"-inf", io::bad_free_form, 9},
        {"0x10", io::bad_free_form, 9},
        {"1.5E", io::bad_free_form, 9},
        {"+-1", io::bad_free_form, 9},
        {".", io::bad_free_form, 9},
    };
    for (const auto& c : cases) {
        float value = 9;
        int after = 0;
        const IoStatus status = read_text(std::string(c.text) + " 7", value, after);
        EXPECT_EQ(status.code, c.status) << c.text;
        EXPECT_EQ(value, c.value) << c.text;
        EXPECT_EQ(after, c.status == io::bad_free_form ? 0 : 7) << c.text;
    }
}

TEST_F(Files, ReadByColumns) {
    File in;
    ASSERT_TRUE(in.open(file_of("GNODE      1.0E 00       2.5    -3.5-1       7D1\r\n"
                                "         8.000E+00\n"
                                "  12  34 x\n"
                                "1E99    2\n"
                                "short"),
                        Open::read));
    std::string name;
    real values[5];
    ASSERT_TRUE(in.read("(A8,5E10.4)", name, values));
    EXPECT_EQ(name, "GNODE   ");
    EXPECT_EQ(std::vector(values, values + 5), (std::vector<real>{1, 2.5f, -0.35f, 70, 0}));
    ASSERT_TRUE(in.rewind());
    ASSERT_TRUE(in.read("(8X,4E10.4)", values));  // goes on on the next line
    EXPECT_EQ(values[4], 8);
    int i = 0, j = 0;
    ASSERT_TRUE(in.read("(2I6)", i, std::span(&j, 0)));
    EXPECT_EQ(i, 12);
    EXPECT_EQ(in.read("(E8.0,I5)", values[0], i).code, io::beyond_single);
    EXPECT_EQ(i, 2);
    ASSERT_TRUE(in.read("(5X,A3,I5)", name, i));
    EXPECT_EQ(name, "   ");
    EXPECT_EQ(i, 0);
    EXPECT_EQ(in.read("(I5)", i).code, io::end_of_file);

    ASSERT_TRUE(in.rewind());
    EXPECT_EQ(in.read("(A8,I5)", name, values[0]).code, io::type_mismatch);
    EXPECT_EQ(in.read("(A8,I5)", name, i, name, i, name, i, name, i, name).code, io::bad_column);
    ASSERT_TRUE(in.skip());
    EXPECT_EQ(in.read("(A5)", name, name, name).code, io::ended_early);
}

TEST(Columns, RefuseANumberFromTheNextColumn) {
    for (const char* text : {"125         200.", "125  .5", "125  -1", "- 5", "1.5 E05", "1.5E 05 2"}) {
        real value = 9;
        EXPECT_EQ(take_column(text, value), -1) << text;
        EXPECT_EQ(value, 9) << text;
    }
    real value = 0;
    EXPECT_EQ(take_column(" 1.5E 05 ", value), 0);
    EXPECT_EQ(value, 150000);
}

TEST_F(Files, EveryFloatReadsBack) {
    File file;
    ASSERT_TRUE(file.open("", Open::scratch));
    std::vector<real> values = {0, 1, -1, std::numeric_limits<real>::max(), std::numeric_limits<real>::denorm_min()};
    for (std::uint64_t bits = 0; bits < 1ull << 32; bits += 9973) {
        const auto x = std::bit_cast<real>(std::uint32_t(bits));
        if (std::isfinite(x)) values.push_back(x);
    }
    std::vector<real> read(values.size());
    file.write(values);
    ASSERT_TRUE(file.rewind());
    ASSERT_TRUE(file.read(read));
    EXPECT_EQ(read, values);

    ASSERT_TRUE(file.rewind());
    file.write("(1P,4E16.8)", values);
    ASSERT_TRUE(file.rewind());
    read.assign(values.size(), 0);
    ASSERT_TRUE(file.read("(4E16.8)", read));
    EXPECT_EQ(read, values);
}

TEST_F(Files, FreeFormLines) {
    File file;
    ASSERT_TRUE(file.open("free", Open::fresh));
    file.write(1, 2.5f, "a", std::string("b"), 1e10f, 3);
    file.write(" Error in panel", 12);
    std::vector<int> many(30, 12345);
    file.write(many);
    ASSERT_TRUE(file.close());
    std::istringstream lines(file_text("free"));
    std::string line;
    std::getline(lines, line);
    EXPECT_EQ(line, " 1 2.5 ab 1.E+10 3");
    std::getline(lines, line);
    EXPECT_EQ(line, "  Error in panel 12");
    int count = 0;
    for (; std::getline(lines, line); ++count) EXPECT_LE(line.size(), 80u);
    EXPECT_EQ(count, 3);
}

TEST_F(Files, WritingDropsWhatFollowed) {
    const auto begin = [&](File& file) {
        ASSERT_TRUE(file.open(file_of("one\ntwo\nthree"), Open::old));
        std::string text;
        ASSERT_TRUE(file.line(text));
        ASSERT_TRUE(file.line(text));
        EXPECT_EQ(text, "two");
    };
    File file;
    begin(file);
    file.write("('new')");
    ASSERT_TRUE(file.close());
    EXPECT_EQ(file_text("given"), "one\ntwo\nnew\n");

    begin(file);
    ASSERT_TRUE(file.backspace());
    file.write("('new')");
    file.write("('last')");
    ASSERT_TRUE(file.backspace());
    std::string text;
    ASSERT_TRUE(file.line(text));
    EXPECT_EQ(text, "last");
    ASSERT_TRUE(file.close());
    EXPECT_EQ(file_text("given"), "one\nnew\nlast\n");

    begin(file);
    ASSERT_TRUE(file.rewind());
    file.write("('new')");
    ASSERT_TRUE(file.close());
    EXPECT_EQ(file_text("given"), "new\n");

    // Behind the end a step back stays at the end, so that writing goes on there; on a line of its own.
    begin(file);
    while (file.skip()) {
    }
    ASSERT_TRUE(file.backspace());
    file.write("('new')");
    ASSERT_TRUE(file.close());
    ASSERT_TRUE(file.open("given", Open::append));
    file.write("('more')");
    ASSERT_TRUE(file.close());
    EXPECT_EQ(file_text("given"), "one\ntwo\nthree\nnew\nmore\n");
}

TEST_F(Files, Records) {
    File file;
    ASSERT_TRUE(file.open("records", Open::fresh, Form::records));
    const real two[] = {1.5f, -2};
    file.write(7, two);
    ASSERT_TRUE(file.flush());
    EXPECT_EQ(std::filesystem::file_size("records"), 20u);

    Matrix<cplx> large(300, 301);  // larger than any buffer
    for (std::int64_t i = 0; i < large.rows() * large.cols(); ++i) large.data()[i] = {real(i), -1};
    file.write(large);
    file.write("GNODE   ", two);
    file.write(std::span(two, 0));

    ASSERT_TRUE(file.rewind());
    int i = 0;
    ASSERT_TRUE(file.read(i));  // less than it holds
    EXPECT_EQ(i, 7);
    Matrix<cplx> back(300, 301);
    ASSERT_TRUE(file.read(back));
    EXPECT_TRUE(std::ranges::equal(back.values(), large.values()));
    std::string name(5, ' '), rest;
    ASSERT_TRUE(file.read(name, rest));
    EXPECT_EQ(name, "GNODE");
    EXPECT_EQ(rest.size(), 11u);
    EXPECT_EQ(file.read(i).code, io::ended_early);
    EXPECT_EQ(file.read(i).code, io::end_of_file);

    for (int back_to_large = 0; back_to_large < 4; ++back_to_large) ASSERT_TRUE(file.backspace());
    cplx first[2];
    ASSERT_TRUE(file.read(first));
    EXPECT_EQ(first[1], cplx(1, -1));
    ASSERT_TRUE(file.backspace());
    file.write(8);
    ASSERT_TRUE(file.backspace());
    ASSERT_TRUE(file.read(i));
    EXPECT_EQ(i, 8);
    EXPECT_EQ(file.line(name).code, io::mixed_access);
    ASSERT_TRUE(file.close());
    EXPECT_EQ(std::filesystem::file_size("records"), 32u);
}

TEST_F(Files, BrokenRecords) {
    std::vector<char> large(1'000'000, 'x');
    File file;
    ASSERT_TRUE(file.open("whole", Open::fresh, Form::records));
    file.write(1, 2, 3);
    file.write(std::string_view(large.data(), large.size()));
    ASSERT_TRUE(file.close());
    const std::string whole = file_text("whole");

    const auto with = [&](std::size_t at, std::int32_t length) {
        std::string changed = whole;
        std::memcpy(changed.data() + at, &length, sizeof length);
        return changed;
    };
    const struct {
        std::string bytes;
        int first, second;
    } cases[] = {
        {whole, 0, 0},
        {whole.substr(0, 20), 0, io::end_of_file},
        {whole.substr(0, 2), io::broken_record, io::broken_record},
        {whole.substr(0, 10), io::broken_record, io::broken_record},
        {whole.substr(0, 19), io::broken_record, io::broken_record},
        {whole.substr(0, whole.size() - 1), 0, io::broken_record},
        {whole.substr(0, 500'000), 0, io::broken_record},
        {with(0, 2'000'000'000), io::broken_record, io::broken_record},
        {with(0, -12), io::broken_record, io::broken_record},
        {with(16, 8), io::broken_record, io::broken_record},
        {with(20, 999'999), 0, io::broken_record},
    };
    for (const auto& c : cases) {
        ASSERT_TRUE(file.open(file_of(c.bytes), Open::read, Form::records));
        std::string text;
        EXPECT_EQ(file.read(text).code, c.first);
        text.clear();
        EXPECT_EQ(file.read(text).code, c.second);
        ASSERT_TRUE(file.close());
    }

    // 2 GiB; nothing of it is touched.
    ASSERT_TRUE(file.open("", Open::scratch, Form::records));
    const std::span<const real> huge(reinterpret_cast<const real*>(large.data()), std::size_t(1) << 29);
    EXPECT_EQ(file.write(huge).code, io::record_too_long);
    EXPECT_EQ(file.close().code, io::record_too_long);
}

TEST_F(Files, FailedWritesStick) {
    File file;
    for (const Open how : {Open::old, Open::fresh, Open::unknown}) {
        ASSERT_TRUE(file.open("/dev/full", how));
        file.write("('a line')");
        EXPECT_EQ(file.close().code, io::disk_full);
        EXPECT_TRUE(file.close());
    }

    ASSERT_TRUE(file.open("kept", Open::fresh));
    file.write("(I5)", 1);
    EXPECT_EQ(file.write_layout("(I5,F5.1)", 1.5f, 2.5f).code, io::type_mismatch);
    file.write("(I5)", 2);
    EXPECT_EQ(file.close().code, io::type_mismatch);  // costs one field, not the rest
    EXPECT_EQ(file_text("kept"), "    1\n*****  2.5\n    2\n");

    ASSERT_TRUE(file.open("kept", Open::read));
    EXPECT_EQ(file.write("(I5)", 2).code, io::read_only);
    EXPECT_EQ(file.close().code, io::read_only);
    EXPECT_EQ(file.write("(I5)", 2).code, io::no_file_on_unit);
    EXPECT_TRUE(file.close());
}

TEST_F(Files, ADiskThatCannotBeReadIsNoEndOfFile) {
    for (const Form form : {Form::text, Form::records}) {
        File file;
        ASSERT_TRUE(file.open("/proc/self/mem", Open::read, form));  // nothing is mapped at address 0
        int i = 0;
        EXPECT_EQ(file.read(i).code, io::read_failed);
    }
}

TEST_F(Files, Opening) {
    File file;
    EXPECT_EQ(file.open("none", Open::old).code, io::not_found);
    EXPECT_EQ(file.open("none", Open::append).code, io::not_found);
    EXPECT_EQ(file.open(".", Open::read).code, io::open_failed);
    EXPECT_EQ(file.open(file_of("text"), Open::fresh).code, io::exists);

    // A folder that takes no files is not one where a file wasn't found.
    std::filesystem::permissions(".", std::filesystem::perms{0555});
    if (::geteuid() != 0 || ::seteuid(65534) == 0) {  // the administrator may write anywhere
        EXPECT_EQ(file.open("none", Open::unknown).code, io::no_permission);
    }
    (void)::seteuid(::getuid());
    std::filesystem::permissions(".", std::filesystem::perms::owner_all);
    EXPECT_FALSE(file.is_open());

    // Opened again, a unit keeps its file; any other file is closed first.
    File& print = unit(71);
    ASSERT_TRUE(print.open("print", Open::fresh));
    EXPECT_TRUE(is_open("./print"));
    print.write("('line')");
    ASSERT_TRUE(print.open("print", Open::old));
    std::string text;
    ASSERT_TRUE(print.line(text));
    EXPECT_EQ(text, "line");
    ASSERT_TRUE(print.open("other", Open::unknown));
    EXPECT_FALSE(is_open("print"));
    EXPECT_EQ(print.path(), "other");
    ASSERT_TRUE(print.discard());
    EXPECT_FALSE(std::filesystem::exists("other"));

    setenv("TMPDIR", here.path().c_str(), 1);
    const auto files = [&] { return std::distance(std::filesystem::directory_iterator("."), {}); };
    const auto before = files();
    ASSERT_TRUE(file.open("", Open::scratch));
    unsetenv("TMPDIR");
    EXPECT_EQ(files(), before);
    file.write(5);
    ASSERT_TRUE(file.rewind());
    int five = 0;
    ASSERT_TRUE(file.read(five));
    EXPECT_EQ(five, 5);
}

TEST_F(Files, StandardStreams) {
    write_file("in", "1 2\nthree\n");
    write_file("out", "before\n");
    const pid_t child = fork();
    if (child == 0) {
        if (!freopen("in", "r", stdin) || !freopen("out", "a", stdout)) _exit(1);
        int i = 0;
        std::string text;
        bool good = bool(unit(5).read(i)) && bool(unit(5).line(text)) && !unit(5).line(text);
        unit(6).write("(I3,A)", i, text);
        good = good && close_all() && !unit(6).is_open();
        _exit(good ? 0 : 2);
    }
    int status = -1;
    waitpid(child, &status, 0);
    EXPECT_EQ(status, 0);
    EXPECT_EQ(file_text("out"), "before\n  1three\n");
}

}  // namespace
