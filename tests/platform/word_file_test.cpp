#include "platform/word_file.h"

#include <gtest/gtest.h>

#include <cerrno>
#include <filesystem>
#include <vector>

#include "support/scratch_directory.h"

using namespace platform;

namespace {

struct WordFiles : testing::Test {
    ScratchDirectory here;

    std::vector<std::int32_t> read(int handle, std::int64_t offset, std::size_t count) {
        std::vector<std::int32_t> words(count);
        const WordCount got = WordTransfer(handle, WordDirection::read, offset, words);
        EXPECT_EQ(got.error, 0);
        words.resize(std::size_t(got.words));
        return words;
    }
};

}  // namespace

TEST_F(WordFiles, OpensByMode) {
    write_file("ten bytes", "0123456789");
    struct {
        WordMode mode;
        const char* name;
        int error;
        std::int64_t words;
    } const cases[] = {
        {WordMode::fresh, "ten bytes", EEXIST, 0}, {WordMode::fresh, "new", 0, 0},
        {WordMode::old, "ten bytes", 0, 2},        {WordMode::old, "none", ENOENT, 0},
        {WordMode::unknown, "ten bytes", 0, 2},    {WordMode::unknown, "newer", 0, 0},
        {WordMode::scratch, "ten bytes", 0, 0},    {WordMode::read, "ten bytes", 0, 2},
        {WordMode::read, "none", ENOENT, 0},       {WordMode::read, ".", EISDIR, 0},
        {WordMode::scratch, "none/of", ENOENT, 0},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::Message() << int(c.mode) << " " << c.name);
        const WordFile file = WordOpen(c.mode, c.name);
        EXPECT_EQ(file.error, c.error);
        EXPECT_EQ(file.words, c.words);
        EXPECT_EQ(file.handle < 0, c.error != 0);
        EXPECT_EQ(WordClose(file.handle).status.done(), c.error == 0);
    }
}

TEST_F(WordFiles, MovesWordsBeyondTwoGigabytes) {
    const WordFile file = WordOpen(WordMode::scratch, "scratch");
    EXPECT_TRUE(std::filesystem::is_empty("."));  // a crashed run leaves nothing
    std::vector<std::int32_t> data{1, -2, 3};
    const std::int64_t far = std::int64_t(1) << 30;
    EXPECT_EQ(WordTransfer(file.handle, WordDirection::write, far, data).words, 3);
    EXPECT_EQ(read(file.handle, far, 3), data);
    EXPECT_EQ(read(file.handle, far + 1, 9), (std::vector<std::int32_t>{-2, 3}));
    EXPECT_EQ(read(file.handle, far + 3, 1).size(), 0u);
    EXPECT_TRUE(WordCommit(file.handle).status.done());
    EXPECT_TRUE(WordClose(file.handle).status.done());
}

TEST_F(WordFiles, TellsWhatTheSystemRefused) {
    std::vector<std::int32_t> data(1);
    const WordFile full = WordOpen(WordMode::old, "/dev/full");
    const WordCount none = WordTransfer(full.handle, WordDirection::write, 0, data);
    EXPECT_EQ(none.words, -1);
    EXPECT_EQ(none.error, ENOSPC);
    EXPECT_TRUE(WordClose(full.handle).status.done());
    EXPECT_EQ(WordClose(full.handle).error, EBADF);
    EXPECT_EQ(WordCommit(full.handle).error, EBADF);
}

TEST_F(WordFiles, ReversesTheBytesOfForeignFiles) {
    write_file("foreign", "\1\2\3\4\5\6\7\10");
    const WordFile file = WordOpen(WordMode::old, "foreign");
    WordSetSwap(file.handle, true);
    std::vector<std::int32_t> words = read(file.handle, 0, 2);
    EXPECT_EQ(words, (std::vector<std::int32_t>{0x01020304, 0x05060708}));
    EXPECT_EQ(WordTransfer(file.handle, WordDirection::write, 0, words).words, -1);
    EXPECT_TRUE(WordClose(file.handle).status.done());

    const WordFile again = WordOpen(WordMode::old, "foreign");
    EXPECT_EQ(read(again.handle, 0, 1), std::vector<std::int32_t>{0x04030201});
    EXPECT_TRUE(WordClose(again.handle).status.done());
}
