/*
 * Checks the loads that MORWET gives to the parts of a Morison model by adding them up. On a body
 * held fast they have to make up the exciting force, on a free one they have to cancel, and the
 * two sides of a section have to share them out. The tests first put waves, model and sections
 * into the store, then run FORMOR, for free bodies COMBIN and MOTION as well, and MORWET last.
 * These steps hand on their results through records, which the helpers at the top read back as
 * vectors of six.
 */
#include "korva/memberloads/member_results.h"

#include "korva/linearisation/drag_iteration.h"
#include "korva/morison/global_loads.h"
#include "korva/motions/combination.h"
#include "korva/motions/equations_of_motion.h"
#include "korva/motions/floating_members.h"
#include "korva/motions/line_restoring.h"
#include "korva/store/body_axes.h"

namespace korva {
namespace {

// The record has 12 words for a part: six complex numbers, the real part before the imaginary one.
// Word 14, for instance, goes to part 14 / 12 = 1, component 14 / 2 % 6 = 1, counted from 0.
std::vector<Vec6c> part_loads(int wave = 1, int heading = 1) {
    const std::vector<real> words = stored(Record::member_loads, {wave, heading});
    std::vector<Vec6c> loads(words.size() / 12);
    for (std::size_t i = 0; i < words.size(); i += 2) loads[i / 12][int(i / 2 % 6)] = {words[i], words[i + 1]};
    return loads;
}

// Starts from a Fixed that is zero by default. Moments may be added like forces because the parts
// have them about one common point.
template <class T>
Fixed<T, 6, 1> sum(const std::vector<Fixed<T, 6, 1>>& loads) {
    Fixed<T, 6, 1> total;
    for (const auto& load : loads) total += load;
    return total;
}

// The largest absolute value among all forces and moments, 0 for an empty list. It serves as the
// scale for sums that should vanish.
template <class T>
real largest(const std::vector<Fixed<T, 6, 1>>& loads) {
    real most = 0;
    for (const auto& load : loads)
        for (T x : load.a) most = std::max(most, real(std::abs(x)));
    return most;
}

/// Weight and buoyancy of each part.
std::vector<Vec6> loads_at_rest(int parts, int kind) {
    // Kind 1 is the weight, kind 2 the buoyancy. Parts count from 1 in the store, but from 0 in
    // the result.
    std::vector<Vec6> loads;
    for (int i = 1; i <= parts; ++i) loads.push_back(stored<Vec6>(Record::static_member_loads, {i, kind}));
    return loads;
}

// The load of a section is that of the parts on the side its normal points to. Each call also sets
// the number of sections to its own place, so calls have to go up from 1: place 1 after place 2
// would leave just one section.
void put_section(int place, const Vec3& normal, const Vec3& point) {
    std::vector<real> words(section::words);
    words[section::number] = real(place);
    std::ranges::copy(normal.a, words.begin() + section::normal);
    std::ranges::copy(point.a, words.begin() + section::point);
    put_record(Record::sections, {place}, words);
    ASSERT_TRUE(ININTC(Integer::sections, place).done());
}

// Held fast -----------------------------------------------------------------------------------------------------------

TEST(MemberLoads, AddUpToTheExcitingForce) {
    for (bool solved : {false, true}) {
        RunStore run;
        // An amplitude other than 1 makes the comparison fail if the amplitude went into one of
        // the two results alone.
        set_waves({.amplitude = 1.2f});
        put_raft(1, solved);
        ASSERT_TRUE(INIARC(IntegerRow::solved_place, std::vector<int>{solved ? 1 : -1}).done());
        ASSERT_TRUE(FORMOR().done());
        ASSERT_TRUE(MORWET().done());
        expect_close(sum(part_loads()), stored<Vec6c>(Record::morison_forces, {1, 1}), 1.0e-5f);
    }
}

/// The drag about the motions is that of the exciting force, too. The velocity of the water is taken at the ends of
/// each part there, and at its centre here.
TEST(MemberLoads, AddUpWithLinearisedDrag) {
    for (bool regular : {true, false}) {
        RunStore run;
        set_waves({.frequencies = {0.5f, 0.7f, 2 * pi / 7}});
        put_raft(10);
        if (regular)
            put_sea(1, {1, 0, 2, 7, 4, 13, 6});
        else
            put_sea(1, {1, 3, 4, 7, 3.3f, 0.07f, 0.09f});
        // MSLADM linearises the drag, so it has to run before MORWET works out the loads to
        // compare.
        ASSERT_TRUE(FORMOR().done() && MSLADM().done() && MORWET().done());
        // The different places for the velocity are why 0.01 is allowed here, against 1.0e-5
        // without this drag.
        for (int wave = 1; wave <= 3; ++wave)
            expect_close(sum(part_loads(wave)), stored<Vec6c>(Record::morison_forces, {wave, 1}), 0.01f);
    }
}

// Afloat --------------------------------------------------------------------------------------------------------------

/// A free body is in balance, in waves and at rest.
void expect_balance(int parts) {
    // MORWET needs the motions for the forces of inertia, so COMBIN and MOTION have to come before
    // it. Without them the wave loads would have nothing to cancel with.
    ASSERT_TRUE(FORMOR().done() && COMBIN().done() && MOTION().done() && MORWET().done());
    const std::vector<Vec6c> loads = part_loads();
    // The sum is a small difference of large numbers, so its error is measured by the largest load
    // on a single part.
    EXPECT_LT(largest(std::vector{sum(loads)}), 1.0e-4f * largest(loads));
    const std::vector<Vec6> weight = loads_at_rest(parts, 1), buoyancy = loads_at_rest(parts, 2);
    EXPECT_LT(largest(std::vector{sum(weight) + sum(buoyancy)}), 1.0e-4f * largest(weight));
}

TEST(FreeBody, HasNoLoadLeftOver) {
    RunStore run;
    set_waves({.amplitude = 1.2f});
    const MorisonModel m = put_floating_raft();
    expect_balance(m.parts);
}

TEST(FreeBody, HasNoLoadLeftOverOnMooringLines) {
    RunStore run;
    set_waves({.amplitude = 1.2f});
    MorisonModel m = put_raft();
    // Each line pulls down with 100 sin 30 = 50, together as much as a mass of 100 / 9.81 = 10.19.
    // That leaves M = 1.025 * 166.272 - 10.19 = 160.24 for the raft with this mass.
    m.point_mass({{-0.0889f, 0.2064f, -16}}, 60.573f);
    // By hand: (z_B - z_G M / (rho V)) / L. The lines pull down with what the mass M lacks.
    Mat6 C = restoring(0, 0.10905f, 0.10905f);
    // The second line is the first one after half a turn about the z axis, so the horizontal pulls
    // cancel and the downward ones add up.
    for (int number : {1, 2}) {
        const real side = number == 1 ? 1 : -1;
        const MorisonModel::Line line{.fairlead = {{12 * side, 0, -10}},
                                      .winch = {{5 * side, 2 * side, -5}},
                                      .pretension = 100,
                                      .inner_angle = 30,
                                      .direction = number == 1 ? 0.0f : 180.0f,
                                      .horizontal_stiffness = 300,
                                      .vertical_stiffness = 200,
                                      .number = number};
        m.mooring(line);
        const Mat6 K = ANCSTF({.fairlead = line.fairlead,
                               .pretension = line.pretension,
                               .slope = line.inner_angle * pi / 180,
                               .direction = line.direction * pi / 180,
                               .horizontal_spring = line.horizontal_stiffness,
                               .vertical = line.vertical_stiffness})
                           .stiffness;
        // The same K goes into the store with its dimensions and into C without them. If the two
        // differed, the motions would balance other line forces than the parts bear.
        put_record(Record::line_stiffness, {1, number}, K);
        C += ADIM66(K, 1.025f * 9.81f * 166.272f / 10, 10);
    }
    float_members(C);
    expect_balance(m.parts);
}

void put_legs(bool carried_on) {
    MorisonModel m;
    for (real x : {-1.0f, 1.0f})
        for (real y : {-1.0f, 1.0f}) {
            // The legs lean inwards, by 3 along x and 2.4 along y over a height of 15, and end at
            // the water surface.
            const Vec3 low{{10 * x, 8 * y, -15}}, high{{7 * x, 5.6f * y, 0}};
            m.tube({.from = low, .to = high, .diameter = 3, .parts = 5, .added_mass = 1, .drag = 0.8f});
            const Vec3 cut = high;
            // The level cut through a sloping tube is larger than its cross-section: pi / 4 * 3 *
            // 3 * 15.484 / 15 = 7.2968, where 15.484 is the length of the leg. The change names no
            // part, so it has to follow the tube it is meant for.
            const real words[] = {cut[0], cut[1], 7.2968f};
            for (int i = 0; i < 3; ++i) m.change(part::waterplane_x + i, words[i]);
            m.pressure_area(low, high - low, 3);
            if (carried_on) {
                // A third of the leg again, up to z = 5. The dry piece gets no waterplane, since
                // the wet one below already has it, and the end area moves to its top.
                const Vec3 top = high + 1.0f / 3 * (high - low);
                m.tube({.from = high, .to = top, .diameter = 3, .parts = 1, .added_mass = 1, .drag = 0.8f});
                for (int i = 0; i < 3; ++i) m.change(part::waterplane_x + i, 0);
                m.pressure_area(top, low - high, 3);
            } else {
                m.pressure_area(high, low - high, 3);
            }
        }
    // This is the whole mass of the displaced water, 1.025 * 437.805. Its centre lies 4.5 below
    // that of buoyancy, at -7.5, so roll gets (4 * 7.2968 * 5.6 * 5.6 / 437.805 + 4.5) / 10 =
    // 0.659.
    m.point_mass({{0, 0, -12}}, 448.75f);
    // By hand: A L / V in heave, (I / V + z_B - z_G) / L in roll and pitch; A and I are those of the waterplane.
    float_members(restoring(0.66667f, 0.65907f, 0.77667f));
    expect_balance(m.parts);
}

TEST(FreeBody, HasNoLoadLeftOverOnSlopingLegs) {
    for (bool carried_on : {false, true}) {
        RunStore run;
        set_waves({.volume = 437.805f, .amplitude = 1.2f});
        // The sections have to be in the store before put_legs, which runs the whole calculation
        // itself.
        put_section(1, {{1, 0, 0}}, {{1, 0, -12}});
        put_section(2, {{-1, 0, 0}}, {{1, 0, -12}});
        put_legs(carried_on);
        const Vec6c bow = stored<Vec6c>(Record::morison_section_loads, {1, 1, 1, 1});
        // Nothing is left over on the whole body, so the loads on the two sides of one cut are
        // equal and opposite, moments included.
        expect_close(-stored<Vec6c>(Record::morison_section_loads, {1, 1, 2, 1}), bow, 1.0e-4f);
        // Two loads near zero would agree as well; this makes sure that there is a moment to
        // compare.
        EXPECT_GT(std::abs(bow[4]), 0.1f * std::abs(bow[2])) << "pitch moment";
    }
}

/// Damping that is given for the whole body acts on no member. In sections the area for drag bears it.
TEST(FreeBody, HasNoLoadLeftOverInSectionsWhenItsDampingIsGiven) {
    RunStore run;
    set_waves({.amplitude = 1.2f});
    for (Option option : {Option::morison_sections, Option::damping_given}) set(option);
    ASSERT_TRUE(INMATC(Matrix66::damping_given, Mat6::identity()).done());
    put_section(1, {{1, 0, 0}}, {{1, 0, -12}});
    put_section(2, {{-1, 0, 0}}, {{1, 0, -12}});
    put_floating_raft();
    ASSERT_TRUE(FORMOR().done() && COMBIN().done() && MOTION().done() && MORWET().done());
    // What is left over is the given damping. It has to be large enough here that the sections
    // could not balance without it, which is also why expect_balance does not fit.
    EXPECT_GT(largest(std::vector{sum(part_loads())}), 0.1f);
    expect_close(-stored<Vec6c>(Record::morison_section_loads, {1, 1, 2, 1}),
                 stored<Vec6c>(Record::morison_section_loads, {1, 1, 1, 1}), 1.0e-4f);
}

// Sections ------------------------------------------------------------------------------------------------------------

/// Both sides of a cut make up the whole, also when parts lie on it and when it is slanted.
TEST(MemberSections, SplitTheLoadBetweenBothSides) {
    const real s = std::sqrt(0.5f);
    for (const Vec3& n : {Vec3{{1, 0, 0}}, Vec3{{s, s, 0}}}) {
        RunStore run;
        set_waves({.amplitude = 1.2f});
        const MorisonModel m = put_raft();
        put_section(1, n, {{-7.5f, -6, -12}});  // through the centre of a part
        put_section(2, -n, {{-7.5f, -6, -12}});
        ASSERT_TRUE(FORMOR().done() && MORWET().done());
        const Vec6c one = stored<Vec6c>(Record::morison_section_loads, {1, 1, 1, 1});
        const Vec6c other = stored<Vec6c>(Record::morison_section_loads, {1, 1, 2, 1});
        const Vec6c whole = sum(part_loads());
        for (int i = 0; i < 3; ++i) EXPECT_LT(std::abs(one[i] + other[i] - whole[i]), 1.0e-5f);
        // Neither side may be empty, or the sum would hold even if one section took the whole
        // load.
        EXPECT_GT(std::abs(one[2]), 0.01f);
        EXPECT_GT(std::abs(other[2]), 0.01f);
        // The 2 in the records of sections goes with kind 1 of the parts, the weight.
        const Vec6 still = stored<Vec6>(Record::static_morison_sections, {1, 2}) +
                           stored<Vec6>(Record::static_morison_sections, {2, 2});
        EXPECT_NEAR(still[2], sum(loads_at_rest(m.parts, 1))[2], 1.0e-5f);
    }
}

/// A part on the cut counts half on each side, whatever the unit of length; one beside it doesn't, whatever L.
TEST(MemberSections, GiveEachSideHalfOfAPartOnTheCut) {
    // In the last case the cut lies at x = 2.1, beside the first part at x = 2. That is just 0.1 /
    // 250 = 0.0004 of L, yet the part has to stay out entirely.
    for (const auto& [unit, length, beside] : {std::tuple{1.0f, 10.0f, 0.0f}, {1000, 1e4f, 0}, {1, 250, 0.1f}}) {
        RunStore run;
        set_waves({.length = length, .volume = 100 * unit * unit * unit});
        MorisonModel m;
        m.volume({{2 * unit, 0, -5}}, 10 * unit * unit * unit, unit, 1, 1, 1);
        m.volume({{4 * unit, 0, -5}}, 10 * unit * unit * unit, unit, 1, 1, 1);
        put_section(1, {{1, 0, 0}}, {{2 * unit + beside, 0, 0}});
        ASSERT_TRUE(FORMOR().done() && MORWET().done());
        const std::vector<Vec6c> loads = part_loads();
        // The second part lies wholly on the side of the normal and counts in full; the first
        // gives half its load or none.
        const cplx expected = (beside > 0 ? 0 : 0.5f) * loads[0][0] + loads[1][0];
        EXPECT_LT(std::abs(stored<Vec6c>(Record::morison_section_loads, {1, 1, 1, 1})[0] - expected),
                  1.0e-5f * std::abs(expected));
    }
}

TEST(MemberSections, ArePrintedOnRequest) {
    RunStore run;
    set_waves({});
    for (Option o : {Option::trace, Option::dump}) set(o);
    put_raft();
    // A normal of zero gives no direction for the cut, which brings up the default plane and its
    // message.
    put_section(1, {}, {{0, 0, 0}});
    ASSERT_TRUE(FORMOR().done() && MORWET().done());
    const std::string text = run.printed();
    for (std::string_view line :
         {"Default IPLANE=3 for section number  1", "DYNAMIC SECTIONAL LOADS FOR SECTION",
          "STATIC  SECTIONAL LOADS FOR SECTION", "  Morison    element Type:PRESSURE-AREA-ELEMENT",
          "INPUT AMPLITUDE (AMP) OF RELATIVE VELOCITY."})
        EXPECT_NE(text.find(line), std::string::npos) << line;
    EXPECT_EQ(text.find("ILLEGAL USE"), std::string::npos);
}

}  // namespace
}  // namespace korva
