/*
 * Weighs mass elements that belong to a single node, given by MGMASS records. The tests check how
 * the record's terms are turned into the element's own axes, moved by an eccentricity and matched
 * to the freedoms of the node.
 */
#include "weighed_model.h"

namespace korva {
namespace {

class NodeMasses : public WeighedModel {};

/// An MGMASS record with these masses and inertias; those that are left out are 0.
std::string mass_record(const std::vector<double>& diagonal) {
    // The terms are the lower triangle by columns, so each diagonal term is followed by the 5 - j
    // zeros below it.
    std::vector<double> record = {1, 6};
    for (std::size_t j = 0; j < diagonal.size(); ++j) {
        record.push_back(diagonal[j]);
        record.insert(record.end(), 5 - j, 0);
    }
    return cards("MGMASS", record);
}

const std::string quarter_turn = cards("BNTRCOS", {4, 0, 1, 0, -1, 0, 0, 0, 0, 1}) + cards("GECCEN", {5, 1, 2, 3});

TEST_F(NodeMasses, StandInAxesOfTheirOwnBesideTheNode) {
    const TestElement beside{.type = 11, .nodes = {{{0, 0, 0}}}, .eccentricity = 5, .axes = 4},
        at_node{.type = 11, .nodes = {{{1, 2, 3}}}, .axes = 4};
    const Mat6 m = mass_of({beside}, mass_record({10, 10, 10}) + quarter_turn);
    // At (1, 2, 3) the 10 kg give 10 x 3 = 30, 10 x 1 = 10 and 10 (2^2 + 3^2) = 130.
    EXPECT_FLOAT_EQ(m(0, 4), 30);
    EXPECT_FLOAT_EQ(m(1, 5), 10);
    EXPECT_FLOAT_EQ(m(3, 3), 130);

    const std::string uneven = mass_record({10, 20, 30, 4, 5, 6}) + quarter_turn;
    const Mat6 moved = mass_of({beside}, uneven);
    // The quarter turn swaps the masses along x and y.
    EXPECT_FLOAT_EQ(moved(0, 0), 20);
    EXPECT_FLOAT_EQ(moved(1, 1), 10);
    expect_near(moved, mass_of({at_node}, uneven), 1e-4f);
}

TEST_F(NodeMasses, HaveTheFreedomsOfTheirNode) {
    TestElement element{11, {{{0, 0, 0}}}};
    element.freedoms = 123;
    // Even with three freedoms the record holds three full columns of six: 6 + 5 + 4 = 15 terms.
    const std::string record = cards("MGMASS", {1, 3, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15});
    const Mat6 m = mass_of({element}, record);
    const Mat6 expected{{1, 2, 3,  4, 5, 6, 2, 7,  8,  9, 10, 11, 3, 8,  12, 13, 14, 15,
                         4, 9, 13, 0, 0, 0, 5, 10, 14, 0, 0,  0,  6, 11, 15, 0,  0,  0}};
    EXPECT_EQ(m, expected);

    element.axes = 4;
    EXPECT_EQ(mass_of({element}, mass_record({1, 2, 3}) + quarter_turn)(0, 0), 2);
    // Two freedoms can't be turned, as the quarter turn would need a complete set of three.
    element.freedoms = 12;
    (void)mass_of({element}, mass_record({1, 1, 1}) + quarter_turn, 1);
    expect_printed("Nodal coordinate transformation is only allowed in all six or in the first");
    // Without a transformation the element gets further, and fails for want of an MGMASS record.
    element.axes = 0;
    (void)mass_of({element}, cards("MISOSEL", {1, 2.1e11, .3, 7850}), 1);
    expect_printed("Cannot find mass data for element with internal number 1");
}

}  // namespace
}  // namespace korva
