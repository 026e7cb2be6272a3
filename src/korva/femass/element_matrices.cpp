/*
 * Builds full element matrices from the shares of integration points, and rearranges or transforms
 * them for other nodal freedoms and axes. Two helpers carry the second part: scatter moves terms
 * to new places without changing them, and transform_nodes forms G' em G from one small block per
 * node or per triple of freedoms. The results are full matrices with both triangles filled, not
 * packed ones.
 */
#include "korva/femass/element_matrices.h"

#include <algorithm>
#include <initializer_list>
#include <vector>

#include "datamanager/matrix/products.h"
#include "frame/process.h"
#include "korva/femass/library_reports.h"
#include "numerics/dense.h"
#include "numerics/rigid_body.h"

namespace korva {
namespace {

/// Copies a matrix into one with six freedoms a node: freedom i of a node becomes freedom place[i].
void scatter(MatrixView<const real> a, std::initializer_list<int> place, MatrixView<real> six) {
    const std::int64_t from = std::int64_t(place.size());
    // With place {2, 3, 4}, freedom 4 is the second one of node 1 and goes to 6 * 1 + 3 = 9, the
    // rx of that node.
    const auto target = [&](std::int64_t freedom) { return 6 * (freedom / from) + place.begin()[freedom % from]; };
    // Terms are assigned, not added, and places outside `place` keep what they held. That lets
    // SMER30 call this twice on one matrix.
    for (std::int64_t j = 0; j < a.cols; ++j)
        for (std::int64_t i = 0; i < a.rows; ++i) six(target(i), target(j)) = a(i, j);
}

/// em = G' em G, with these blocks on the diagonal of G.
template <int N>
void transform_nodes(Matrix<real>& em, std::span<const Fixed<real, N, N>> blocks) {
    // G takes the new freedoms to the old ones, so the blocks must be given in that direction.
    Matrix<real> g(em.rows(), em.cols()), result(em.rows(), em.cols());
    for (std::size_t k = 0; k < blocks.size(); ++k)
        (void)datamanager::INSM11(numerics::view(blocks[k]), g, N * int(k), N * int(k));
    (void)datamanager::MCON11(g, em, result);
    em = std::move(result);
}

}  // namespace

void add_mass(Matrix<real>& em, double factor, const Matrix<real>& n) {
    for (std::int64_t j = 0; j < em.cols(); ++j)
        for (std::int64_t i = 0; i < em.rows(); ++i) {
            double sum = 0;
            // The products are summed in double and become real just once, when the term is added.
            for (std::int64_t k = 0; k < n.rows(); ++k) sum += double(n(k, i)) * double(n(k, j));
            em(i, j) += real(factor * sum);
        }
}

void add_stiffness(Matrix<real>& k, double factor, const Matrix<real>& b, const Mat3d& elasticity) {
    // D carries the factor, so the product B' (factor D B) can be added to k as it is.
    const Mat3 d = as<real>(factor * elasticity);
    Matrix<real> stresses(3, b.cols());
    (void)datamanager::MULT10(numerics::view(d), b, stresses, 1);
    (void)datamanager::MULT10(b, stresses, k, 12);
}

Matrix<real> EXPD56(MatrixView<const real> five) {
    // Eight nodes turn 40 rows into 48. The number of rows must be a multiple of five, as the
    // division drops a remainder.
    Matrix<real> six(five.rows / 5 * 6, five.cols / 5 * 6);
    scatter(five, {0, 1, 2, 3, 4}, six);
    return six;
}

Matrix<real> UNPK33(int order, std::span<const real> blocks) {
    Matrix<real> full(order, order);
    const real* next = blocks.data();
    // Each block is stored column by column. For order 6 the blocks are (0,0), (0,3) and (3,3), 27
    // numbers in all; the eleventh goes to full(1, 3) and, mirrored, to full(3, 1). Diagonal
    // blocks are stored whole and need no mirror. The order must be a multiple of three.
    for (int i = 0; i < order; i += 3)
        for (int j = i; j < order; j += 3)
            for (int c = 0; c < 3; ++c)
                for (int r = 0; r < 3; ++r, ++next) {
                    full(i + r, j + c) = *next;
                    if (j > i) full(j + c, i + r) = *next;
                }
    return full;
}

Status SMER30(int nodes, MatrixView<const real> bending, MatrixView<const real> membrane, Matrix<real>& ek) {
    Status status;
    // Empty input is sorted out first. For four nodes 12 bending rows and 8 or 12 membrane rows
    // fit into 24.
    if (std::min({ek.rows(), membrane.rows, bending.rows, std::int64_t(nodes)}) < 1)
        status = {-1};
    else if (bending.rows + membrane.rows > ek.rows())
        status = {-2};
    if (status.done()) {
        scatter(bending, {2, 3, 4}, ek);
        // Two membrane freedoms a node, 8 rows for four nodes, are u and v; otherwise the third
        // one is taken as rz.
        if (membrane.rows == 2 * nodes)
            scatter(membrane, {0, 1}, ek);
        else
            scatter(membrane, {0, 1, 5}, ek);
        return status;
    }
    records::File& out = frame::print_file();
    out.write("(' *** ERROR RETURN FROM SMER30',/,5X,'ERROR FLAG = ',I3,/,5X,'WITH INPUT PARAMETERS:')", status.code);
    out.write("(5X,'NENOD  = ',I5,/,5X,'NB     = ',I5,/,5X,'NM     = ',I5)", nodes, bending.rows, membrane.rows);
    PRTMT9(bending, "EKB");
    PRTMT9(membrane, "EKM");
    out.write("(' LEAVING SUBROUTINE SMER30')");
    return status;
}

void BMTRF3(Matrix<real>& em, const Mat3d& axes) {
    // Translations and rotations turn alike, so each triple of freedoms gets the same block: four
    // blocks for a matrix of order 12.
    const std::vector<Mat3> blocks(std::size_t(em.rows() / 3), as<real>(axes));
    transform_nodes<3>(em, blocks);
}

void BMECCT(Matrix<real>& em, std::span<const Vec3d, 2> ends) {
    // `back` runs from the end to its node; the sign is turned because the block needs the arm
    // from the node to the end.
    const auto from_node = [](const Vec3d& back) { return numerics::TRAN6A(Mat3::identity(), as<real>(-back)); };
    const Mat6 blocks[] = {from_node(ends[0]), from_node(ends[1])};
    transform_nodes<6>(em, blocks);
}

Status ESTR80(int element, std::span<const Mat3d> axes, MatrixView<const real> ea, Matrix<real>& em) {
    if (ea.rows != 6 * std::int64_t(axes.size()) || ea.cols != ea.rows) {
        frame::print_file().write(
            "(' *** ERROR RETURN FROM ESTR80',/,5X,'ERROR FLAG =',I5,/,5X,'WITH INPUT PARAMETERS:',/,"
            "5X,'ISE, NNOD, NROW, NCOL, ITRA:',5I6)",
            -1, element, int(axes.size()), ea.rows, ea.cols, 1);
        return Status{-1};
    }
    // Translations are in the axes of the coordinates already, so their part stays the unit matrix
    // and only the rotations, from row and column 3 on, get the nodal axes.
    std::vector<Mat6> blocks(axes.size(), Mat6::identity());
    for (std::size_t k = 0; k < axes.size(); ++k)
        (void)datamanager::INSM11(numerics::view(as<real>(axes[k])), numerics::view(blocks[k]), 3, 3);
    em = numerics::copy_of(ea);
    transform_nodes<6>(em, blocks);
    return {};
}

}  // namespace korva
