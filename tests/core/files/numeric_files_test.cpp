// Numeric files: a reader finds in every kind of line what the writer has put there, and a damaged line is an error.
#include "core/files/numeric_files.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>

#include "support/scratch_directory.h"

namespace {

using namespace core;

TEST(NumericFiles, EveryKindReadsWhatItWrites) {
    const ScratchDirectory here;
    // The values are eighths from -0.5 upwards: -0.5, -0.375, -0.25 and so on. Binary floating
    // point holds them exactly, so the comparisons below can ask for equality.
    NumericLine line{.period = {7.25f, 8.5f}, .heading = {45, 180}, .number = {12, 4, 1234}};
    for (std::size_t i = 0; i < line.value.size(); ++i) line.value[i] = 0.125f * real(i) - 0.5f;
    for (std::size_t k = 0; k < numeric_kinds; ++k) {
        const auto kind = Numeric(k);
        const NumericKind& has = numeric_kind(kind);
        SCOPED_TRACE(has.extension);
        // Kinds differ in how many columns they have, so each array is cut to the count that
        // numeric_kind gives for this kind.
        const auto first = [](const auto& columns, int count) { return std::span(columns).first(std::size_t(count)); };
        records::File out;
        ASSERT_TRUE(out.open("x", records::Open::unknown));
        // The second line shows that reading the first one stops at the right place.
        for (int n = 0; n < 2; ++n)
            EXPECT_TRUE(write_numeric(out, kind, first(line.period, has.periods), first(line.heading, has.headings),
                                      first(line.number, has.numbers), first(line.value, has.values)));
        ASSERT_TRUE(out.close());

        records::File in;
        ASSERT_TRUE(in.open("x", records::Open::read));
        NumericLine read;
        for (int n = 0; n < 2; ++n) {
            ASSERT_TRUE(read_numeric(in, kind, read));
            for (int i = 0; i < has.periods; ++i) EXPECT_EQ(read.period[i], line.period[i]);
            for (int i = 0; i < has.headings; ++i) EXPECT_EQ(read.heading[i], line.heading[i]);
            for (int i = 0; i < has.numbers; ++i) EXPECT_EQ(read.number[i], line.number[i]);
            for (int i = 0; i < has.values; ++i) EXPECT_EQ(read.value[i], line.value[i]);
        }
        // A clean end between two lines has a status of its own, not the ended_early of a line
        // that is cut short.
        EXPECT_EQ(read_numeric(in, kind, read).code, records::io::end_of_file);
        std::filesystem::remove("x");
    }
}

// Each case checks the status of the first read alone. Where a second line follows, it is
// complete: a reader that went on to it for the lacking value would hide the error.
TEST(NumericFiles, LinesThatAreCutShortAreErrors) {
    const ScratchDirectory here;
    const struct {
        Numeric kind;
        const char* text;
        int status;
    } cases[] = {
        {Numeric::added_mass, " -1. 1 3 0.5\n", 0},  // no damping at zero frequency
        {Numeric::added_mass, " 7. 1 3 0.5\n 7. 1 5 0.5 0.1\n", records::io::ended_early},
        {Numeric::motion, " 7. 0. 3 1. 0. 1.\n 7. 0. 4 1. 0. 1. 0.\n", records::io::ended_early},
        {Numeric::motion, "\n", records::io::ended_early},
        {Numeric::motion, " 7. 0. 3 NaN 0. 1. 0.\n", records::io::bad_free_form},
    };
    for (const auto& c : cases) {
        write_file("x", c.text);
        records::File in;
        ASSERT_TRUE(in.open("x", records::Open::read));
        NumericLine line;
        // The nines make it visible that the reader itself sets a value that the line may leave
        // out to zero.
        line.value.fill(9);
        EXPECT_EQ(read_numeric(in, c.kind, line).code, c.status) << c.text;
        EXPECT_TRUE(c.status != 0 || line.value[1] == 0);
    }
}

TEST(NumericFiles, WhatIsNoNumberIsNotWritten) {
    const ScratchDirectory here;
    records::File out;
    ASSERT_TRUE(out.open("x", records::Open::fresh));
    // Only the imaginary part of the last argument is bad, so a check of the real numbers alone
    // would let it through.
    for (const real value : {std::nanf(""), std::numeric_limits<real>::infinity()})
        EXPECT_EQ(write_numeric(out, Numeric::motion, 7.f, 0.f, 1, 1.f, 0.f, cplx(0, value)).code,
                  records::io::not_a_number);
    EXPECT_TRUE(out.close());
    // A refused line leaves nothing behind, not even the columns before the bad one.
    EXPECT_EQ(std::filesystem::file_size("x"), 0u);
}

}  // namespace
