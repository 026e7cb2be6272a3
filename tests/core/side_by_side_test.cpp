// Rounds that several processes do: results and messages come as from one.
#include "core/side_by_side.h"

#include <gtest/gtest.h>

#include <optional>

#include "core/run_log.h"
#include "support/one_core.h"
#include "support/scratch_directory.h"

namespace {

using namespace core;

class SideBySide : public testing::Test {
protected:
    ScratchDirectory directory;

    // The body of the destructor runs before the member directory is destroyed, so the units are
    // closed while their files still exist.
    ~SideBySide() override { EXPECT_TRUE(records::close_all()); }
};

}  // namespace

TEST_F(SideBySide, LeavesWhatOneProcessWouldLeave) {
    constexpr int length = 200'000;  // more than a file buffers
    // The same expectations hold for both passes: first with the process held to one core, then
    // with all of them. The optional ends with each pass and lifts the limit again.
    for (const bool one_core : {true, false}) {
        std::optional<OneCore> only;
        if (one_core) only.emplace();
        const std::string log = "test.log";
        EXPECT_TRUE(records::unit(screen_unit).open("screen", records::Open::unknown));
        EXPECT_TRUE(records::unit(log_unit).open(log, records::Open::unknown));
        records::File listing;
        EXPECT_TRUE(listing.open("listing", records::Open::unknown));
        listing.write("(A)", "before");
        int taken = 0;
        // This may run in another process, where a changed variable would be lost to the test.
        // Hence results travel through the file result, and counting is left to take.
        const auto work = [&](int round, records::File& result) {
            if (round % 3 == 0) ERRMSG(" Warning of round", round + 1);
            // Round 20 fails before it writes anything. Since 20 is no multiple of 3, it leaves no
            // warning either.
            if (round == 20) return failure(" Failed");
            result.write(round, 0.5f * real(round));
            result.write(std::vector<int>(length, round));
            listing.write("('done',I3)", round);
            records::unit(screen_unit).write("('done',I3)", round);
            return Status{};
        };
        const auto take = [&](int round, records::File& result) {
            int number = -1;
            real half = -1;
            std::vector<int> many(length);
            // The records must be read as work wrote them: number and half from one, the long list
            // from the next.
            EXPECT_TRUE(result.read(number, half) && result.read(many));
            EXPECT_EQ(number, round);
            EXPECT_EQ(half, 0.5f * real(round));
            EXPECT_EQ(many, std::vector<int>(length, round));
            // The counter proves that the rounds are taken in rising order, each once, whatever
            // order they were finished in.
            EXPECT_EQ(round, taken++);
            records::unit(log_unit).write("(A,I3)", "taken", round);
            return Status{};
        };
        EXPECT_EQ(side_by_side({.rounds = 30, .needs = {1 << 20}, .files = {&listing}, .work = work, .take = take}),
                  Status{-1});
        // Rounds 0 to 19 are taken. Later rounds may have been started before the failure was
        // known, but nothing of them may appear.
        EXPECT_EQ(taken, 20);
        std::string expected, screen, lines = "before\n";
        // Messages go to both the log and the screen. The warning of a round comes before its
        // other lines, so in the log it precedes the line that take writes. The listing gets no
        // messages.
        for (int round = 0; round < 20; ++round) {
            const std::string done = records::format("('done',I3)", round) + "\n";
            const std::string warning =
                round % 3 == 0 ? "\n  Warning of round" + std::to_string(round + 1) + "\n\n" : "";
            screen += warning + done;
            expected += warning + records::format("('taken',I3)", round) + "\n";
            lines += done;
        }
        // The text of the failure comes last, after all that the rounds before it left.
        expected += "\n  Failed\n";
        EXPECT_TRUE(records::unit(log_unit).close());
        EXPECT_EQ(file_text(log), expected) << (one_core ? "one core" : "all cores");
        EXPECT_TRUE(records::unit(screen_unit).close());
        EXPECT_EQ(file_text("screen"), screen + "\n  Failed\n");
        EXPECT_TRUE(listing.close());
        EXPECT_EQ(file_text("listing"), lines);
        std::filesystem::remove(log);
    }
}

/// A matrix for 10,000 panels takes 800 MB. One is in memory; each part of a symmetric hull has five on file.
TEST(EquationNeeds, AreThoseOfTheMatrices) {
    const platform::Needs needs = equation_needs(10'000, 4, 0, true);
    // 10,000 squared entries at 8 bytes are 800 MB, so four parts with five matrices each need 16
    // GB. The suffix ll keeps the product out of 32 bits, where it would overflow.
    EXPECT_EQ(needs.disk, 4 * 5 * 800'000'000ll);
    // The memory asked for covers the matrices on file as well as the one being worked on, 16.8 GB
    // here.
    EXPECT_GE(needs.memory, needs.disk + 800'000'000ll);
}
