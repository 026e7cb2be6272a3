// Values to text and back: layouts, free form, and the statuses of what does not fit.
#include <gtest/gtest.h>

#include <array>
#include <bit>
#include <charconv>
#include <cmath>
#include <limits>
#include <random>
#include <vector>

#include "records/file.h"

using namespace records;

namespace {

/// format() for layouts that the compiler doesn't see.
template <class... T>
std::string by_layout(std::string_view layout, const T&... values) {
    // The text starts empty. A failed status marks the test as failed and names the layout, but
    // the text still goes back to the caller for its own comparison.
    std::string text;
    EXPECT_TRUE(format_to(text, layout, values...)) << layout;
    return text;
}

struct Written {
    const char* layout;
    double value;
    const char* text;
};

TEST(Layout, WritesRealsInTheirColumns) {
    // Rounding comes before the choice of form: in G10.3, 999.9 rounds to 1000, one digit too
    // many, and gets an exponent, while 0.09999 rounds to 0.100 and does without. The zero before
    // the point gives way when the width is short: -0.5 fits F4.2 as -.50, but F3.2 has no room
    // for that and fills with stars.
    const Written cases[] = {
        {"(1P,E16.8)", 1.0, "  1.00000000E+00"},
        {"(E14.6)", 0.628319, "  0.628319E+00"},
        {"(F3.2)", 0.5, ".50"},
        {"(F8.2)", 12.5, "   12.50"},
        {"(F8.2)", -0.001, "    0.00"},
        {"(F5.2)", -0.5, "-0.50"},
        {"(F4.2)", -0.5, "-.50"},
        {"(F3.2)", -0.5, "***"},
        {"(F5.0)", 1.0, "   1."},
        {"(F2.0)", 0.25, "0."},
        {"(F1.0)", 0.25, "*"},
        {"(F6.2)", 999.995, "******"},
        {"(F6.2)", 999.99, "999.99"},
        {"(F8.3)", 0.0625, "   0.062"},  // a tie goes to the even digit, as in printf
        {"(F24.0)", 1e20, "  100000000000000000000."},
        {"(G10.3)", 12.34, "  12.3    "},
        {"(G10.3)", 999.9, " 0.100E+04"},
        {"(G10.3)", 0.0, "  0.00    "},
        {"(G10.3)", 0.09999, " 0.100    "},
        {"(G10.3)", 0.0999, " 0.999E-01"},
        {"(1P,G10.3)", 1234.0, " 1.234E+03"},
        {"(G10.4)", -0.1234, "-.1234    "},
        {"(E10.4)", 0.5, "0.5000E+00"},
        {"(E10.4)", -0.5, "-.5000E+00"},
        {"(E9.4)", -0.5, "*********"},
        {"(1PE9.3)", -1.5, "*********"},
        {"(E12.4)", 0.99999, "  0.1000E+01"},
        {"(E12.4)", 0.0, "  0.0000E+00"},
        {"(E12.4)", -0.0, "  0.0000E+00"},
        {"(1P,E12.4)", 1e-45, "  1.0000E-45"},
        {"(1P,E12.4)", -2.5e300, " -2.5000+300"},
        {"(1P,E24.16)", 0.1, "  1.0000000000000001E-01"},
        {"(1PF8.2)", 12.5, "   12.50"},
        {"(1P,0P,E12.4)", 0.5, "  0.5000E+00"},
        {"(F 7. 3)", 1.5, "  1.500"},
        {"(F5.2)", std::nan(""), "  NaN"},
    };
    for (const Written& c : cases) EXPECT_EQ(by_layout(c.layout, c.value), c.text) << c.layout << ' ' << c.value;
}

TEST(Layout, PlacesItems) {
    const real six[] = {1, 2, 3, 4, 5, 6};
    EXPECT_EQ(format("(I4)", 12345), "****");
    EXPECT_EQ(format("(I5,I3)", -42, 7), "  -42  7");
    // The array counts as six items. After the fourth the layout is used up, so a new line starts
    // and the layout runs again from 8X.
    EXPECT_EQ(format("(8X,1P,4E16.8)", six),
              "          1.00000000E+00  2.00000000E+00  3.00000000E+00  4.00000000E+00\n"
              "          5.00000000E+00  6.00000000E+00");
    EXPECT_EQ(format("(A,A4,A2,'|')", "ab", "cd", "efg"), "abcd  ef|");
    // 5X only moves the column. Blanks appear when something is written behind them, so neither
    // line ends in blanks.
    EXPECT_EQ(format("(I2,5X,/,1X,I2,5X)", 1, 2), " 1\n  2");
    // Literals behind the last value are still written, up to the next item that wants a value.
    // The colon in the layout below stops the text before them.
    EXPECT_EQ(format("(I2,' of',I3,\" it's\")", 1), " 1 of");
    EXPECT_EQ(format("(I2,:,' of',I3)", 1), " 1");
    EXPECT_EQ(format("('it''s',/)"), "it's\n");
    EXPECT_EQ(format("(2(I2,F5.1),I3)", 1, 1.5f, 2, 2.5f, 3), " 1  1.5 2  2.5  3");
    // Values left over at the end go back to the last inner group and not to A, so 3 and 3.5 meet
    // I2 and F5.1 on a new line.
    EXPECT_EQ(format("(A,2(I2,F5.1))", "x", 1, 1.5f, 2, 2.5f, 3, 3.5f), "x 1  1.5 2  2.5\n 3  3.5");
    // Of nested groups the outer one repeats: 7 is written by I2 with a blank before it, not by I1
    // with a point behind it.
    EXPECT_EQ(format("(2(I2,2(I1,'.')))", 1, 2, 3, 4, 5, 6, 7), " 12.3. 45.6.\n 7");
    EXPECT_EQ(format("(I5,I7,1X,2(1PE11.3),1X,1PE12.4,0PF8.2)", 1, 2, Vec3{{1, 2, 3}}, 4.0f),
              "    1      2   1.000E+00  2.000E+00   3.0000E+00    4.00");
    EXPECT_EQ(format("(1P2E12.4)", cplx(1, -2)), "  1.0000E+00 -2.0000E+00");
}

/// What the compiler finds, and what a layout made at run time finds: the same.
template <class... T>
constexpr int check(std::string_view layout) {
    // Only the types count here; each becomes a Shape without a value, which lets the check run at
    // compile time.
    return check_layout(layout, std::array<Shape, sizeof...(T)>{shape_of<T>()...});
}

TEST(Layout, AMisfitCostsItsField) {
    const auto misfit = [](const char* layout, int status, const char* expected, const auto&... values) {
        std::string text;
        EXPECT_EQ(format_to(text, layout, values...).code, status) << layout;
        EXPECT_EQ(text, expected);
        EXPECT_EQ(check<std::remove_cvref_t<decltype(values)>...>(layout), status) << layout;
    };
    misfit("(A,I5,F6.1)", io::type_mismatch, "x*****   2.5", "x", 1.5f, 2.5f);
    // A value is used up by the item that it doesn't fit: five stars for F5.1, three for A3, one
    // for A, which has no width. So 7 still meets I2.
    misfit("(F5.1,A3,A,I2)", io::type_mismatch, "********* 7", 1, 2.5, 3, 7);
    misfit("(E15.1)", io::type_mismatch, "***************", 1);
    misfit("(I5)", io::type_mismatch, "*****", "text");
    misfit("(2(I2,F5.1))", io::type_mismatch, " 1  1.5**  2.0", std::array{1}, 1.5f, 2.5f, 2.0f);
    misfit("(1X)", io::layout_without_items, "*", 1);
    // The second value sends the layout back to (1X), which can't take a value. One star ends the
    // text where repeating the group would never end.
    misfit("(I5,(1X))", io::layout_without_items, "    1*", 1, 2);
    // A layout that can't be read isn't followed even in part: the values come out in free form,
    // each behind a blank.
    for (const char* layout : {"", "I5", "(I5", "(I5))", "(I)", "(F8)", "(Q5)", "('x)", "(0I5)", "(2P,E9.2)", "(I5)x"})
        misfit(layout, io::bad_layout, " 1 2.5", 1, 2.5f);
}

// A template argument has to be a constant, so a layout that is refused makes the concept false
// and doesn't stop the build.
template <class... T>
concept Compiles = requires {
    typename std::bool_constant<(LayoutFor<T...>("(I5,3F8.2)"), true)>;
};

TEST(Layout, IsCheckedWhenCompiled) {
    // In the last case the fifth value, an int, meets I5 again because the layout starts over
    // after three reals.
    static_assert(Compiles<int> && Compiles<int, Vec3> && Compiles<long, real[3], std::array<int, 1>>);
    static_assert(Compiles<std::vector<int>, real, int>);  // nothing is known behind the first value
    static_assert(!Compiles<real> && !Compiles<std::vector<real>> && !Compiles<int, int> && !Compiles<int, Vec3, real>);
    static_assert(!Compiles<const char*> && !Compiles<int, std::array<cplx, 2>>);
}

TEST(Layout, RoundsTheExactDecimalValue) {
    std::mt19937_64 random(1);
    for (int i = 0; i < 300'000; ++i) {
        const auto x = std::bit_cast<double>(random());
        if (!std::isnormal(x)) continue;
        // The magnitude is first brought to between 1 and 2, then shifted by -30 to 29 powers of
        // two, so it stays below 2^30. That is ten digits before the point; with sign, point and
        // eight decimals it takes 20 of the 40 columns.
        const double scaled = std::ldexp(x, -std::ilogb(x) + int(random() % 60) - 30);
        const int digits = int(random() % 9);
        char expected[400];
        // The # keeps the decimal point when there are no decimals, as the layouts do.
        std::snprintf(expected, sizeof expected, "%#40.*E", digits, scaled);
        const std::string layout = "(1P,E40." + std::to_string(digits) + ")";
        ASSERT_EQ(by_layout(layout, scaled), expected);
        std::snprintf(expected, sizeof expected, "%#40.*f", digits, scaled);
        const std::string fixed = "(F40." + std::to_string(digits) + ")";
        if (std::string_view(expected).find_first_of("123456789") != std::string_view::npos) {  // no "-0.00"
            ASSERT_EQ(by_layout(fixed, scaled), expected);
        }
    }
}

}  // namespace
