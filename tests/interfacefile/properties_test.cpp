/*
 * Writes small models as card files, loads them through GEOKIZ and checks what the lookup
 * functions make of them: point masses, cross sections, element references, layers and marked
 * faces. A test hands its records to model(), which makes them the current model. The lookups are
 * given no model, so they depend on that shared state and on the order of the calls. Failures show
 * as status codes, empty types or printed messages, and in GEOINT and GEOBEU also as an exit of
 * the process.
 */
#include "interfacefile/properties.h"

#include "datamanager/layer_fixture.h"
#include "interfacefile/model.h"
#include "interfacefile/record_lookups.h"
#include "model_cards.h"

namespace interfacefile {
namespace {

using Words = std::vector<real>;

class Properties : public datamanager::LayerTest {
protected:
    /// A model with these records is the current one.
    static void model(const std::string& records) {
        // The ASSERT macros below return from this helper only; the calling test goes on after a
        // failure here.
        write_file("T1.FEM", cards("IDENT", {1, 1, 3}) + records + cards("IEND", {0}));
        ASSERT_EQ(GEOKIZ("", 1, 7).code, 0) << printed();
        ASSERT_EQ(GEOSET("", 7, 7).code, 0);
        GEOCUR(1, 1);
    }
};

TEST_F(Properties, OfPointMasses) {
    // BNDOF names one transformation for the translations and one for the rotations; 0 leaves them
    // alone. Masses are turned with squared cosines: matrix 9 makes 2, 1, 3 of 1, 2, 3 without a
    // minus sign, and matrix 8 keeps equal masses equal, as .36 + .64 = 1. The digits of code
    // place the masses: 246 puts them second, fourth and sixth. Two records for one node add up, 1
    // + 2 = 3.
    const struct {
        double freedoms, code;
        std::string records;
        int status;
        Vec6 mass;
    } cases[] = {
        {6, 123456, cards("BNMASS", {1, 6, 1, 2, 3, 4, 5, 6}), 0, {{1, 2, 3, 4, 5, 6}}},
        {6, 123456, cards("BNMASS", {1, 6, 1, 2, 3, 0, 0, 0}) + cards("BNDOF", {1, 9, 0}), 0, {{2, 1, 3}}},
        {6, 123456, cards("BNMASS", {1, 6, 1, 2, 3, 4, 5, 6}) + cards("BNDOF", {1, 0, 9}), 0, {{1, 2, 3, 5, 4, 6}}},
        {6, 123456, cards("BNMASS", {1, 6, 1, 2, 3, 0, 0, 0}) + cards("BNDOF", {1, 7, 0}), 0, {{3, 2, 1}}},
        {6, 123456, cards("BNMASS", {1, 6, 500, 500, 500}) + cards("BNDOF", {1, 8, 8}), 0, {{500, 500, 500}}},
        {3, 123, cards("BNMASS", {1, 3, 5, 5, 5}), 0, {{5, 5, 5}}},
        {3, 246, cards("BNMASS", {1, 3, 1, 2, 3}), 0, {{0, 1, 0, 2, 0, 3}}},
        {6, 123456, cards("BNMASS", {1, 6, 1, 0, 0, 0, 0, 0}) + cards("BNMASS", {1, 6, 2, 0, 0, 0, 0, 0}), 0, {{3}}},
        {6, 123456, cards("BNMASS", {1, 6, 5, 5}), -1, {}},
        {3, 123, cards("BNMASS", {1, 3, 5, 5, 5}) + cards("BNDOF", {1, 9, 0}), -1, {}},
        {6, 123456, "", 1, {}},
    };
    for (const auto& c : cases) {
        model(cards("GNODE", {101, 1, c.freedoms, c.code}) + cards("GCOORD", {1, 0, 0, 0}) +
              cards("BNTRCOS", {7, 0, 0, -1, 0, 1, 0, 1}) + cards("BNTRCOS", {8, .6, .8, 0, -.8, .6, 0, 0, 0, 1}) +
              cards("BNTRCOS", {9, 0, 1, 0, -1, 0, 0, 0, 0, 1}) + c.records);
        PointMass point;
        EXPECT_EQ(GEOPOM(1, point).code, c.status) << c.records;
        EXPECT_EQ(point.mass, c.mass) << c.records;
    }
    EXPECT_NE(printed().find("Nodal coordinate transformation is only allowed in all six"), std::string::npos);
}

TEST_F(Properties, OfSections) {
    // The size is the diagonal, 1.4142135 for 1 by 1, negative for GIORH, and the outer diameter
    // for GPIPE. Areas are those of the plates: GIORH 2 * 1 * .1 + .8 * .1 = .28, GBOX 1 - .8 * .8
    // = .36, GLSEC .1 + .9 * .1 = .19.
    const struct {
        const char* type;
        std::vector<double> sizes;
        real size, area;
    } cases[] = {
        {"GBARM", {1, 1, 1}, 1.4142135f, 1},
        {"GIORH", {1, .1, 1, .1, 1, .1}, -1.4142135f, .28f},
        {"GUSYI", {1, .1, 1, .5, .1, 1, .5, .1}, 1.4142135f, .28f},
        {"GCHAN", {1, .1, 1, .1}, 1.4142135f, .28f},
        {"GBOX", {1, .1, .1, .1, 1}, 1.4142135f, .36f},
        {"GPIPE", {.9, 1, 0}, 1, .149226f},
        {"GPIPE", {.9, 1, .05}, 1, .149226f},
        {"GLSEC", {1, .1, 1, .1}, 1.4142135f, .19f},
        {"GBEAMG", {0, .7}, -999999, .7f},
        {"GTONP", {1, 1, 1}, -999999, 0},  // none of those that are measured
    };
    for (const auto& c : cases) {
        std::vector<double> values = c.sizes;
        values.insert(values.begin(), 5);
        model(cards(c.type, values));
        const BeamSection section = GEOSEC(5);
        // An area of 0 in the table also marks the type that GEOSEC passes over, returning an
        // empty type.
        EXPECT_EQ(section.type, c.area > 0 ? c.type : "");
        EXPECT_FLOAT_EQ(section.size, c.size) << c.type;
        EXPECT_NEAR(section.area, c.area, 1e-6) << c.type;
    }
    EXPECT_EQ(GEOSEC(6).type, "");
}

TEST_F(Properties, OfElements) {
    // Among the last four numbers, -1 means that one reference per node follows and 0 that none
    // does. With eight nodes, 11 to 18 belong to the first -1, 19 to 26 to the second and 27 to 30
    // to the third, whose other four places are zero.
    std::vector<double> references = {1, 1, 0, 0, 6, 0, 0, 0, -1, 0, -1, -1};
    for (int i = 0; i < 20; ++i) references.push_back(11 + i);  // zeros at the end are left out, here and below
    std::string thicknesses;
    for (int i = 0; i < 8; ++i) thicknesses += cards("GELTH", {11. + i, .01 * (i + 1)});
    model(cards("GELMNT1", {501, 1, 28, 0, 1, 2, 3, 4, 5, 6, 7, 8}) + cards("GELREF1", references) + thicknesses +
          cards("GELREF1", {2, 2, 0, 0, 0, 0, 0, 0, 12, 0, 0, 0}) + cards("GELREF1", {3, 3}) +
          cards("GELREF1", {4, 0, 0, 0, 7}) + cards("MISOSEL", {1, 2.1e11, .3, 7850}) + cards("MAXSPR", {2, 1}) +
          cards("GELINT", {6, 1, 2, 3, 4}) + cards("GELINT", {7, 1, 2}));

    std::vector<int> values;
    EXPECT_EQ(KIFGF1("TRANSNO", 1, values).code, 0);
    EXPECT_EQ(values, (std::vector{27, 28, 29, 30, 0, 0, 0, 0}));
    // Element 0 is answered from element 1, the one asked for just before, so this call depends on
    // the one above.
    EXPECT_EQ(KIFGF1("geo", 0, values).code, 0);
    EXPECT_EQ(values, (std::vector{11, 12, 13, 14, 15, 16, 17, 18}));
    EXPECT_EQ(KIFGF1("FIXNO", 0, values).code, 0);
    EXPECT_TRUE(values.empty());
    EXPECT_EQ(KIFGF1("ST", 1, values).code, -2);
    EXPECT_EQ(KIFGF1("GEONO", 9, values).code, -1);

    EXPECT_EQ(GEOTHI(1).size(), 8u);
    EXPECT_FLOAT_EQ(GEOTHI(1)[7], .08f);
    EXPECT_EQ(GEOTHI(2), Words{.02f});
    EXPECT_EQ(GEOTHI(3), Words{});

    // Element 2 refers to a MAXSPR, element 3 to a material without a record, element 4 to
    // material 0, and element 5 has no GELREF1. The density is preset to 1 so that a zero proves
    // it was set.
    const std::pair<int, real> densities[] = {{0, 7850}, {1, 0}, {-1, 0}, {2, 0}, {-1, 0}};
    for (int e = 1; e <= 5; ++e) {
        real density = 1;
        EXPECT_EQ(GEOMAT(e, density).code, densities[e - 1].first) << e;
        EXPECT_EQ(density, densities[e - 1].second) << e;
    }
    const MaterialIntegration integration = GEOINT(1);
    EXPECT_EQ(integration.number, 6);
    EXPECT_EQ(integration.type, 1);
    EXPECT_EQ(integration.points[2], 4);
    EXPECT_EQ(GEOINT(4).points[0], 2);
    EXPECT_EQ(GEOINT(4).points[2], 0);
    EXPECT_EQ(GEOINT(2).number, 0);
    EXPECT_EXIT((void)GEOINT(9), testing::ExitedWithCode(1), "SYSTEM ERROR IN ROUTINE: GEOINT");
}

TEST_F(Properties, OfLayers) {
    // The fourth number of a layer counts its eccentricities, and the rest moves up behind them:
    // in 32 the thickness number 2 follows 3 and 4. The stiffeners of 33 are smeared out, area .01
    // over spacing .5 = .02. Eccentricity 99 has no record, so 34 gives -1, yet its thickness and
    // density are filled in.
    model(cards("GELREF1", {1, 1, 0, 0, 0, 0, 0, 0, 20, 0, 0, 0}) +
          cards("GSLAYER", {20, 9, 31, 32, 33, 34, 35, 36, 37, 38, 39}) + cards("GSLPLATE", {31, 1, 0, 0, 2}) +
          cards("GSLPLATE", {32, 1, 0, 2, 3, 4, 2}) + cards("GSLSTIFF", {33, 1, 0, 1, 4, 7, 1, 8}) +
          cards("GSLPLATE", {34, 1, 0, 1, 99, 2}) + cards("GECC", {3, 0, .3}) + cards("GECC", {4, 0, .4}) +
          cards("GELTH", {2, .02}) + cards("GBEAMG", {7, 0, .01}) + cards("GSEPSPEC", {8, 1, 0, 0, 0, .5}) +
          cards("MISOSEL", {1, 2.1e11, .3, 7850}));
    EXPECT_EQ(GEOLAY(1), (std::vector{31, 32, 33, 34, 35, 36, 37, 38, 39}));
    const struct {
        int layer, status;
        real thickness;
        Words eccentricities;
    } cases[] = {{31, 0, .02f, {0}}, {32, 0, .02f, {.3f, .4f}}, {33, 0, .02f, {.4f}}, {34, -1, .02f, {0}}};
    for (const auto& c : cases) {
        Layer layer;
        EXPECT_EQ(GEOTEC(c.layer, layer).code, c.status) << c.layer;
        EXPECT_FLOAT_EQ(layer.thickness, c.thickness) << c.layer;
        EXPECT_EQ(layer.eccentricities, c.eccentricities) << c.layer;
        EXPECT_EQ(layer.density, 7850) << c.layer;
    }
}

TEST_F(Properties, AreFoundByNumber) {
    // Two sections and two materials share number 5: SECTION prefers GIORH to GBEAMG, and ANY
    // prefers TDMATER to MISOSEL.
    model(cards("GBEAMG", {5, 0, .7}) + cards("GIORH", {5, 1, .1, 1, .1, 1, .1}) + cards("MISOSEL", {5, 1, .3, 7850}) +
          "TDMATER               4               5             104               0\n        STEEL\n" +
          cards("GBEAMG", {6, 0, .8}));
    EXPECT_EQ(KIFSEC("SECTION", 5).type, "GIORH");
    EXPECT_EQ(KIFSEC("GBEAMG", 5).words[3], .7f);
    EXPECT_EQ(KIFSEC("SECTION", 6).type, "GBEAMG");
    EXPECT_EQ(KIFSEC("GIORH", 6).type, "");
    EXPECT_EQ(KIFSEC("SECTION", 0).type, "");
    EXPECT_EQ(KIFMAT("ANY", 5).type, "TDMATER");
    EXPECT_EQ(KIFMAT("MISOSEL", 5).words[4], 7850);
    EXPECT_EQ(KIFSEC("BEAM", 5).type, "");
    EXPECT_NE(printed().find("KIFSEC called with illegal value of OPTION: BEAM"), std::string::npos);

    Words record;
    // Fields count from 1 and the length is the first, so {2, 6} asks for section 6. Its field 3
    // is 0, not 1, hence 7303; 7309 means that the type has no records.
    const FieldValue second[] = {{2, 6}}, none[] = {{2, 6}, {3, 1}};
    EXPECT_EQ(KIFFND("GBEAMG", second, record).code, 0);
    EXPECT_EQ(record[3], .8f);
    EXPECT_EQ(KIFFND("GBEAMG", none, record).code, 7303);
    EXPECT_EQ(KIFFND("GPIPE", second, record).code, 7309);
}

TEST_F(Properties, OfMarkedFaces) {
    // Value times factor is summed over the records with load 3: element 1 gives 2 * -1 = -2, and
    // element 2 gives 1 * 1 + 5 * 0 + 20 * 1 = 21. The record of element 4 ends before the factor.
    const auto mark = [](double load_case, double element, double load, double value, double factor) {
        return cards("BEUSLO", {load_case, load, 0, 0, element, 0, 0, value, factor, 0, 0, 0});
    };
    model(cards("GELMNT1", {501, 1, 24, 0, 1, 2, 3, 4}) + cards("GELMNT1", {502, 2, 21, 0, 1, 2, 3, 4, 5, 6, 7, 8}) +
          cards("GELMNT1", {503, 3, 15, 0, 1, 2}) + mark(1, 1, 1, 9, 9) + mark(1, 1, 3, 2, -1) + mark(1, 2, 3, 1, 1) +
          mark(1, 2, 3, 5, 0) + mark(1, 2, 3, 20, 1) + mark(1, 3, 3, 1, 1) + mark(2, 1, 3, 1, 1) +
          cards("GELMNT1", {504, 4, 24, 0, 1, 2, 3, 4}) + cards("BEUSLO", {1, 3, 0, 0, 4, 0, 0, 1}));
    EXPECT_EQ(GEOBEU(1), -2);
    EXPECT_EQ(GEOBEU(2), 21);
    EXPECT_EQ(GEOBEU(3), 0);
    EXPECT_EXIT((void)GEOBEU(4), testing::ExitedWithCode(1), "SYSTEM ERROR IN ROUTINE: GEOBEU");
    EXPECT_EQ(GEOSEL(1).last_load_case, 2);
    GEOLLC(2);
    EXPECT_EQ(GEOBEU(1), 1);
    EXPECT_EQ(GEOBEU(2), 0);
    // The load case outlasts the call that sets it, so it is put back for later tests.
    GEOLLC(sea_load_case);
}

}  // namespace
}  // namespace interfacefile
