// Small finite-element models whose mass is known, built element by element.
#pragma once

#include <string>
#include <vector>

#include "datamanager/layer_fixture.h"
#include "interfacefile/model.h"
#include "interfacefile/model_cards.h"
#include "korva/femass/model_mass.h"

namespace korva {

/// An element with nodes of its own, and the numbers in its references.
struct TestElement {
    int type;
    std::vector<Vec3> nodes;
    int material = 1, integration = 0, section = 0, eccentricity = 0, axes = 0;
    int type_code = 0;
    int freedoms = 123456;      ///< of the nodes
    std::vector<int> listed{};  ///< a reference for each node, where one of the above is -1
};

inline std::string records_of(const std::vector<TestElement>& elements) {
    std::string nodes, types, references;
    double node = 0, number = 0;
    for (const TestElement& e : elements) {
        std::vector<double> record = {500 + ++number, number, double(e.type), double(e.type_code)};
        for (const Vec3& at : e.nodes) {
            record.push_back(++node);
            nodes += cards("GNODE", {100 + node, node, double(std::to_string(e.freedoms).size()), double(e.freedoms)}) +
                     cards("GCOORD", {node, at[0], at[1], at[2]});
        }
        types += cards("GELMNT1", record);
        std::vector<double> all = {number,
                                   double(e.material),
                                   0,
                                   0,
                                   double(e.integration),
                                   0,
                                   0,
                                   0,
                                   double(e.section),
                                   0,
                                   double(e.eccentricity),
                                   double(e.axes)};
        all.insert(all.end(), e.listed.begin(), e.listed.end());
        references += cards("GELREF1", all);
    }
    return nodes + types + references;
}

/// Nodes that go round a face: corner, mid-side, corner, ...
inline std::vector<Vec3> with_mid_nodes(const std::vector<Vec3>& corners) {
    std::vector<Vec3> all;
    for (std::size_t i = 0; i < corners.size(); ++i) {
        all.push_back(corners[i]);
        all.push_back(0.5f * (corners[i] + corners[(i + 1) % corners.size()]));
    }
    return all;
}

class WeighedModel : public datamanager::LayerTest {
protected:
    /// Weighs the model in T`number`.FEM and the files that it refers to.
    static ModelMasses weigh(int number) {
        EXPECT_EQ(interfacefile::GEOKIZ("", number, 7).code, 0) << printed();
        EXPECT_EQ(interfacefile::GEOSET("", 7, 7).code, 0);
        return weigh_model();
    }
    static ModelMasses weigh(const std::string& records) {
        write_file("T1.FEM", cards("IDENT", {1, 1, 3}) + records + cards("IEND", {0}));
        return weigh(1);
    }
    /// The mass matrix of these elements; `records` are those that they refer to.
    static Mat6 mass_of(const std::vector<TestElement>& elements, const std::string& records, int ignored = 0) {
        ModelMass whole;
        (void)GEOMS0(weigh(records_of(elements) + records), whole);
        EXPECT_EQ(whole.ignored, ignored) << printed();
        return as<real>(whole.matrix);
    }
    /// Looks for a text on the print file. Line ends and runs of blanks count as one blank: messages are wrapped.
    static void expect_printed(std::string_view text) {
        std::istringstream words(printed());
        std::string all;
        for (std::string word; words >> word;) all += word + " ";
        EXPECT_NE(all.find(text), std::string::npos) << text << "\n" << printed();
    }
};

inline void expect_near(const Mat6& a, const Mat6& b, real tolerance) {
    for (int j = 0; j < 6; ++j)
        for (int i = 0; i < 6; ++i) EXPECT_NEAR(a(i, j), b(i, j), tolerance) << i + 1 << "," << j + 1;
}

}  // namespace korva
