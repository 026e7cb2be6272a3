#include "numerics/tables.h"

#include <gtest/gtest.h>

using namespace numerics;

TEST(Tables, Ordering) {
    const std::vector<real> x = {2, 1, 2, 0};
    EXPECT_EQ(ISORTR(x), (std::vector<int>{3, 1, 0, 2}));
    EXPECT_EQ(ISORTR(x, Order::descending), (std::vector<int>{2, 0, 1, 3}));
}

TEST(Tables, Lookup) {
    EXPECT_EQ(IFINDR(1.5f, std::array{1.0f, 2.0f, 1.4f}, 0.5f), 0);
    EXPECT_EQ(IFINDR(9, std::array{1.0f}, 0.5f), -1);
    const std::string names[] = {"HEAVE", "PITCH   "};
    EXPECT_EQ(INDSTR("PITCH", names), 1);
    EXPECT_EQ(INDSTR("HEA", names), -1);
}

TEST(Tables, InterpolationAndItsEnds) {
    const std::vector<real> x = {1, 2, 4};
    Matrix<real> y(2, 3);
    for (int k = 0; k < 3; ++k) {
        y(0, k) = x[k] * 10;
        y(1, k) = real(k);
    }
    const struct {
        real xi;
        TableEnds ends;
        int status;
        real first, second;
    } cases[] = {
        {1, {}, 0, 10, 0},           {2, {}, 0, 20, 1}, {3, {}, 0, 30, 1.5f},          {0, {}, 1, 10, 0},
        {0, {true, true}, 1, 0, -1}, {6, {}, 2, 60, 3}, {6, {false, false}, 2, 40, 2},
    };
    for (const auto& c : cases) {
        std::array<real, 2> yi;
        EXPECT_EQ(TABINT(x, y, c.xi, yi, c.ends).code, c.status) << c.xi;
        EXPECT_FLOAT_EQ(yi[0], c.first) << c.xi;
        EXPECT_FLOAT_EQ(yi[1], c.second) << c.xi;
    }
    std::array<real, 2> yi;
    EXPECT_EQ(TABINT(std::array{1.0f, 1.0f, 4.0f}, y, 3, yi).code, -2);
    EXPECT_EQ(TABINT(std::array{1.0f}, y, 3, yi).code, -1);
}
