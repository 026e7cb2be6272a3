// A finite-element model of beams, T5.FEM, and the cards that make Morison elements of it.
#pragma once

#include <algorithm>
#include <cmath>
#include <vector>

#include "control_cards.h"
#include "interfacefile/model_cards.h"
#include "korva/input/members/morison_input.h"
#include "korva/input/steps.h"
#include "support/run_store.h"

namespace korva {

/// Water 100 m deep, one wave, a fixed structure. Sections 1 to 6 are pipes of 1 to 6 m, 7 has no diameter. The pipe of
/// 1 m weighs 4 kg/m.
struct MemberModel {
    RunStore run;
    Findings found;
    std::string model = cards("IDENT", {1, 5, 3, 0}) + cards("MISOSEL", {1, 2.1e11, .3, 4 / (M_PI * 0.95 * 0.05)});
    int nodes = 0, elements = 0;

    MemberModel() {
        for (int size = 1; size <= 6; ++size) model += cards("GPIPE", {double(size), size - 0.1, double(size), 0.05});
        model += cards("GBEAMG", {7, 0, .2, 0, 1, 1});
        ACDTAB();
        card(Card::korvaA1, {1, 0, 1, 2, 1, 0, 0, 1, 1, 1, 0, 0});
        card(Card::korvaA2, {10, 0, 0, 0, 1025, 100, 0, 0, 0, 9.80665f, 0, 0});
        card(Card::korvaA3, {0, 0, -3, 3, 3, 3, 0, 0, 0, 1.025e6f, 0, 0});
        card(Card::korvaA4, {0, 1});
        card(Card::korvaA8, {5, 0, 0, 0});
        card(Card::korvaA9, {0, 0, 0, 0});
        card(Card::HYDWAVE, {0, 1, 6, 1});
    }

    /// Its number in the model; outside it is 100 more.
    int node(const Vec3& at) {
        ++nodes;
        model += node_cards(nodes, at[0], at[1], at[2]);
        return nodes;
    }
    /// Its number outside is 500 more.
    void element(int type, std::vector<int> ends, int section) {
        ++elements;
        std::vector<double> record{500. + elements, double(elements), double(type), 0};
        record.insert(record.end(), ends.begin(), ends.end());
        model += cards("GELMNT1", record) +
                 cards("GELREF1", {double(elements), 1, 0, 0, 0, 0, 0, 0, double(section), 0, 0, 0});
    }
    void beam(const Vec3& a, const Vec3& b, int section) {
        const int first = node(a);
        element(15, {first, node(b)}, section);
    }
    /// One field of a property card, or three from there on.
    struct Property {
        int field;
        std::vector<real> values;

        Property(int at, real value) : field(at), values{value} {}
        Property(int at, const Vec3& value) : field(at), values(value.a.begin(), value.a.end()) {}
    };
    void add_property(MemberType type, int number, const std::vector<Property>& others = {}) {
        std::vector<real> fields(property::words);
        fields[property::number - 1] = real(number);
        fields[property::type - 1] = real(type);
        for (const Property& other : others) std::ranges::copy(other.values, fields.begin() + other.field - 1);
        card(Card::korvaB3, fields);
    }
    /// An element of its own, whose number is `number`.
    void generate(MemberType type, int number, int first, int second, int property) {
        card(Card::korvaB2,
             {real(type), real(number), 0, 0, real(first + 100), 0, real(second + 100), 0, real(property)});
    }

    void read_cards() {
        write_file("T5.FEM", model + "IEND\n");
        ASSERT_FALSE(EXECHK(found).failed()) << run.printed();
        ASSERT_TRUE(TRFDAT(found).done()) << run.printed();
        ASSERT_TRUE(INILOG().done());
    }
    void read() {
        read_cards();
        ASSERT_TRUE(MORDAT(found).done()) << run.printed();
    }
};

}  // namespace korva
