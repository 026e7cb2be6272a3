#include <set>

#include "korva/input/control_records.h"
#include "korva/input/steps.h"
#include "support/example.h"
#include "support/run_store.h"

namespace korva {
namespace {

/// The box, read up to the options. What the check of the control records would settle is set here.
class Input {
public:
    Input() { take_box(); }

    /// Puts records in front of all others: name and four values a card.
    void add(const std::string& cards) { write_file("KORVA1.FEM", cards + file_text("KORVA1.FEM")); }

    Status read() {
        EXPECT_TRUE(records::unit(RUNCOM.input).open("KORVA1.FEM", records::Open::read));
        const Status status = CTRDAT(found);
        EXPECT_TRUE(records::unit(RUNCOM.input).close());
        return status;
    }
    void transfer() {
        ASSERT_TRUE(read().done());
        for (const auto& [place, value] : {std::pair{Integer::potential_theory, 1},
                                           {Integer::mass_code, 2},
                                           {Integer::print_level, control(Card::korvaA1).whole(10)}})
            ASSERT_TRUE(ININTC(place, value).done());
        ASSERT_TRUE(TRFDAT(found).done()) << run.printed();
        ASSERT_TRUE(INILOG().done());
    }

    RunStore run;
    Findings found;
};

std::string card(const std::string& name, std::initializer_list<real> values) {
    std::string text;
    const real* value = values.begin();
    for (std::size_t i = 0; i < values.size(); i += 4)
        text += records::format("(A8,4F16.6)", i == 0 ? name : "", std::span(value + i, 4)) + "\n";
    return text;
}

std::set<int> options_set() {
    std::set<int> options;
    for (int i = 1; i <= 200; ++i)
        if (LOGCOM(Option(i))) options.insert(i);
    return options;
}

TEST(Transfer, OfTheBoxSetsItsOptionsAndTables) {
    Input box;
    change("KORVA1.FEM", "korvaA1               1.", "korvaA1               2.");
    box.transfer();
    EXPECT_EQ(options_set(), (std::set{2,   15,  17,  22,  26,  32,  33,  34,  51,  66,  75,  81,  82,  84,  101, 114,
                                       116, 134, 141, 143, 144, 145, 153, 154, 161, 163, 171, 174, 176, 181, 182}));
    EXPECT_EQ(RUNCOM.model_file(Model::panels, 1), "BOX");
    EXPECT_EQ(INTCOM(Integer::model_code), 11);
    EXPECT_EQ(INTCOM(Integer::symmetry_planes), 2);
    EXPECT_EQ(ARRCOM(RealRow::direct_mass)[9], 4.1e6f);
    EXPECT_NEAR(ARRCOM(RealRow::headings_in_degrees)[0], 30, 1e-4);
    EXPECT_NEAR(ARRCOM(RealRow::wave_numbers)[0], 0.1006, 1e-4);
    std::vector<real> placement;
    ASSERT_TRUE(read_all(Record::model_placements, {1, 1}, placement).done());
    EXPECT_EQ(placement[placement::symmetry_x], 1);
    EXPECT_EQ(placement[placement::transformation + 15], 1);
}

TEST(Transfer, SeesWhichPanelResultsAreWanted) {
    Input box;
    change("KORVA1.FEM", "korvaA1               1.", "korvaA1               2.");
    box.transfer();
    std::set<int> expected = options_set();
    ASSERT_TRUE(store(Card::HYDRESLT, {{4, 1, 1, 40}, {}}));
    ASSERT_TRUE(store(Card::HYDRESLT, {{5, 2, 1, 21, 1}, {}}));
    ASSERT_TRUE(INILOG().done());
    expected.insert({18, 27, 28, 29, 83, 98, 118});
    for (int cleared : {34, 82}) expected.erase(cleared);
    EXPECT_EQ(options_set(), expected);
}

TEST(Transfer, TakesWavesOfAnyMeasure) {
    Input box;
    change("KORVA1.FEM", "1000.", "50.");
    // The same wave as length, period, frequency and wave number; then a long one, which alone feels the bottom.
    for (const char* old : {"HYDWAVE", "HYDWAVE"}) change("KORVA1.FEM", old, "D4");
    const real two_pi = 6.2831853f, length = 9.80665f * 25 / two_pi;
    box.add(card("HYDWAVE", {0, 0, length, 1}) + card("HYDWAVE", {0, 1, 5, 1}) +
            card("HYDWAVE", {0, 2, two_pi / 5, 0}) + card("HYDWAVE", {0, 3, two_pi / length, 1}) +
            card("HYDWAVE", {0, 1, 20, 1}));
    box.transfer();
    for (const RealRow row :
         {RealRow::wave_lengths, RealRow::periods, RealRow::wave_numbers, RealRow::frequencies, RealRow::amplitudes}) {
        const std::span<const real> values = ARRCOM(row);
        ASSERT_EQ(values.size(), 5);
        for (int i = 0; i < 4; ++i) EXPECT_NEAR(values[i] / values[1], 1, 1e-5) << int(row);
    }
    EXPECT_TRUE(std::ranges::equal(IARCOM(IntegerRow::finite_depth), std::array{0, 0, 0, 0, 1}));
    EXPECT_TRUE(LOGCOM(Option::finite_depth));
    EXPECT_EQ(REACOM(Real::frequency_tolerance), 1e-6f);
}

TEST(Transfer, GivesPrescribedMotionsUnderEveryHeading) {
    Input box;
    change("KORVA1.FEM", "korvaA1               1.              0.              1.",
           "korvaA1               1.              0.              0.");
    std::string motions;
    for (real wave : {1, 2})
        motions += card("HYDMOTI", {0, wave, 0, 0, 0, 0, 0, 0, wave, 0, 0, 0, 0, 0, 0.5f, 0, 0, 0, 0, 0});
    box.add(motions + card("korvaA4", {1, 1, 0, 0}));
    box.transfer();
    for (int heading : {1, 2}) {
        Vec6c motion;
        ASSERT_TRUE(PGHYD(Get::record, Record::motions, {2, heading, 1}, reals(motion)).done());
        EXPECT_EQ(motion[0], cplx(2));
        EXPECT_EQ(motion[3], cplx(5));  // 0.5 times L
    }
}

TEST(Transfer, CutsListsOfTiedPanelsIntoPieces) {
    Input box;
    std::vector<real> ties{7, 2, 0, 0, 23, 0};
    for (int panel = 1; panel <= 23; ++panel) ties.push_back(real(panel));
    ties.resize(32);
    const auto cards = [&ties] {
        std::string text;
        for (std::size_t i = 0; i < ties.size(); i += 4)
            text += records::format("(A8,4F16.6)", i == 0 ? "korvaC2" : "", std::span(ties).subspan(i, 4)) + "\n";
        return text;
    };
    box.add(cards());
    box.transfer();
    EXPECT_EQ(INTCOM(Integer::couplings), 3);
    std::vector<real> piece;
    ASSERT_TRUE(read_all(Record::coupling_cards, {3}, piece).done());
    EXPECT_EQ(piece, (std::vector<real>{7, 2, 0, 0, 0, 0, 0, 0, 0, 0, 0, 23, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0}));
}

TEST(Transfer, AddsTheMassOfASectionToItsCut) {
    Input box;
    std::vector<real> mass(44);
    mass[0] = 43, mass[1] = 1, mass[4] = 8;
    const auto m = [&mass](int i, int j) -> real& { return mass[7 + i + 6 * j]; };
    m(0, 0) = m(1, 1) = m(2, 2) = 10, m(5, 1) = 30, m(5, 0) = -20, m(4, 0) = -50;
    std::string cards = card("korvaA6", {9, 2, 0, 0, 0, 0, 0, 0}) + card("korvaA6", {8, -3, 1, 2, 3, 4, 0, 0});
    for (std::size_t i = 0; i < mass.size(); i += 4)
        cards += records::format("(A8,4F16.6)", i == 0 ? "W1SMATRX" : "", std::span(mass).subspan(i, 4)) + "\n";
    box.add(cards);
    box.transfer();
    std::vector<real> record;
    ASSERT_TRUE(read_all(Record::sections, {1}, record).done());
    const auto vector = [&record](int at) { return std::vector(record.begin() + at, record.begin() + at + 3); };
    EXPECT_EQ(record[section::number], 8);
    EXPECT_EQ(vector(section::normal), (std::vector<real>{0, -1, 0}));
    EXPECT_EQ(vector(section::point), (std::vector<real>{1, 2, 3}));
    EXPECT_EQ(vector(section::gravity), (std::vector<real>{3, 2, -5}));
}

}  // namespace
}  // namespace korva
