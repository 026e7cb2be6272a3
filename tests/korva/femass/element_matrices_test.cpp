/*
 * Checks where terms land when element matrices are unpacked, widened from five to six freedoms
 * per node, and printed. The inputs are numbered consecutively, so a misplaced term shows up as a
 * wrong number.
 */
#include "korva/femass/element_matrices.h"

#include <numeric>

#include "korva/femass/library_reports.h"
#include "weighed_model.h"

namespace korva {
namespace {

TEST(ElementMatrices, FindThePlacesOfTheirTerms) {
    std::vector<real> blocks(27);  // (1,1), (1,2) and (2,2), each by columns
    std::iota(blocks.begin(), blocks.end(), 1);
    const Matrix<real> full = UNPK33(6, blocks);
    EXPECT_EQ(full(2, 0), 3);
    // Row 2 of the first column of block (1,2): 9 + 2 = 11, mirrored below.
    EXPECT_EQ(full(1, 3), 11);
    EXPECT_EQ(full(3, 1), 11);
    EXPECT_EQ(full(5, 5), 27);

    Matrix<real> five(10, 10);
    for (int j = 0; j < 10; ++j)
        for (int i = 0; i < 10; ++i) five(i, j) = real(1 + i + 10 * j);
    const Matrix<real> six = EXPD56(five);
    // The second node's first row moves from 5 to 6.
    EXPECT_EQ(six(6, 4), five(5, 4));
    for (int i = 0; i < 12; ++i) EXPECT_EQ(six(i, 5) + six(11, i), 0) << i;
}

class MatrixPrints : public datamanager::LayerTest {};

TEST_F(MatrixPrints, GroupTheirColumns) {
    Matrix<real> m(1, 10);
    m(0, 0) = -1.5f;
    // The tenth column no longer fits and gets a heading of its own.
    m(0, 9) = 2;
    PRTMTA(m, "MASS", 3);
    PRTMTN(m, 4);
    const std::string text = printed();
    EXPECT_EQ(text.find("\n    MATRIX:   MASS   NUMBER:     3\n \n                 1            2   "), 0u) << text;
    EXPECT_NE(text.find("\n     1    -1.50000E+00  0.00000E+00  0.0"), std::string::npos) << text;
    EXPECT_NE(text.find("                10\n     1     2.00000E+00\n    MATRIX NUMBER       4\n0\n"),
              std::string::npos)
        << text;
}

}  // namespace
}  // namespace korva
