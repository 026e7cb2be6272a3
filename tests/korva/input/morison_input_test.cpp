// Morison elements from beams of a finite-element model and from cards.
#include "korva/input/members/morison_input.h"

#include <functional>

#include "korva/store/body_axes.h"
#include "member_model.h"

namespace korva {
namespace {

// The tolerance is 1e-5 of the expected value, but no less than 1e-5, so that zeros can be
// compared too. The size is asserted first, because the loop reads the words without a check.
void expect_words(const std::vector<real>& words, int first, const std::vector<real>& expected) {
    ASSERT_GE(words.size(), first + expected.size());
    for (std::size_t i = 0; i < expected.size(); ++i)
        EXPECT_NEAR(words[first + i], expected[i], 1e-5 * std::max(1.0f, std::abs(expected[i])))
            << "word " << first + i;
}

TEST(MorisonInput, DividesABeamIntoEqualParts) {
    MemberModel m;
    // The horizontal run of 30 and 40 m makes a beam of 50 m, so each of the five parts is 10 m
    // long.
    m.beam({{0, 0, -20}}, {{30, 40, -20}}, 3);
    m.add_property(MemberType::tube, 3,
                   {{property::equal_parts, 1},
                    {property::parts, 5},
                    {property::diameter, 2},
                    {property::drag, {{0.7f, 0, 0.8f}}},
                    {property::added_mass, {{1, 0, 1.1f}}}});
    m.read();
    EXPECT_EQ(m.found.errors() + m.found.warnings, 0) << m.run.printed();
    expect_words(stored(Record::members, {1}), member::superelement, {5, 1, 501, 1, 2, 3, 5});
    // The axes are stored column by column. Read by rows, the second axis is (0.6, 0.8, 0), which
    // is the beam's direction, and the first one is level and square to it.
    expect_words(stored(Record::members, {1}), member::axes, {0.8f, 0.6f, 0, -0.6f, 0.8f, 0, 0, 0, 1, 2, 1, 2});
    for (int i = 1; i <= 5; ++i) {
        const std::vector<real> part = stored(Record::member_parts, {1, i});
        expect_words(part, 0, {0, 0, real(i), 0, 0, 0, 0, 0, 0});
        expect_words(part, part::drag, {0.7f, 0, 0.8f, 1, 0, 1.1f});
        // The middles lie at 5, 15 and so on up to 45 m along the beam; the first is at (3, 4).
        expect_words(part, part::centre, {6 * real(i) - 3, 8 * real(i) - 4, -20});
        expect_words(part, part::diameter, {2, 10, 0, 0});
        // A section of pi times 10 m. The drag area below is the diameter times the length, 2 *
        // 10.
        expect_words(part, part::volume, {31.41593f, 31.41593f});
        expect_words(part, part::drag_area, {20, 0, 0, 0});
    }
    expect_words(stored(Record::member_nodes, {2}), node::superelement, {5, 1, 102, 30, 40, -20, 2});
    expect_words(stored(Record::morison_summary, {1}), morison_summary::superelement,
                 {5, 0, 1, 5, 2, 0, 1, 0, 0, 0, 0, 0, 0, 0});
}

TEST(MorisonInput, FindsTheWaterline) {
    MemberModel m;
    // 5 m across and 12 m up make 13 m. The second beam starts in the waterline and stands wholly
    // in the air, so only one subelement is loaded by waves.
    m.beam({{0, 0, -12}}, {{5, 0, 0}}, 1);
    m.beam({{5, 0, 0}}, {{5, 0, 9}}, 1);
    m.add_property(MemberType::tube, 1, {{property::diameter, -1}});  // the pipe's own diameter
    m.read();
    EXPECT_NE(m.run.printed().find("WAVES LOAD    1 SUBELEMENTS"), std::string::npos) << m.run.printed();
    expect_words(stored(Record::member_parts, {1, 1}), part::diameter, {1, 13});
    // The slanting pipe cuts the water in an ellipse, larger than its round section by length over
    // height: 0.785398 * 13 / 12 = 0.850848.
    expect_words(stored(Record::member_parts, {1, 1}), part::waterplane_x, {5, 0, 0.850848f});
}

/// The sea is 100 m deep.
TEST(MorisonInput, DoubtsElementsThatAreOutOfTheWater) {
    // The levels are captured by value, because the returned function is called long after beam()
    // has ended.
    const auto beam = [](real from, real to) {
        return [from, to](MemberModel& m) {
            m.beam({{0, 0, from}}, {{0, 0, to}}, 1);
            m.add_property(MemberType::tube, 1,
                           {{property::equal_parts, 1}, {property::parts, 5}, {property::diameter, 1}});
        };
    };
    const auto steps = [&beam](real up_to, real drag) {
        return [up_to, drag, &beam](MemberModel& m) {
            rewrite(Card::korvaA1, 3, 2);
            card(Card::korvaD1, {up_to, drag, 4, 0, 1.5f});
            beam(0, 10)(m);
        };
    };
    // Straight down from 20 m below the surface, a leg of 8 m stops at 28 m and one of 200 m would
    // reach 220 m, both far from the bed at 100 m. One of 76 m comes to 96 m, near enough.
    const auto leg = [](real length, real top = -20) {
        return [length, top](MemberModel& m) {
            m.add_property(MemberType::tension_leg, 17,
                           {{property::length, length},
                            {property::leg_pretension, 1e6f},
                            {property::leg_stiffness, 1e4f},
                            {property::leg_x, 30}});
            m.generate(MemberType::tension_leg, 4, m.node({{0, 0, top}}), 0, 17);
        };
    };
    // Of these settings only waves up to the surface together with linear drag raise a doubt; a
    // change of either one removes it.
    constexpr real still_water = 1, wave_surface = 11, linear = 0, quadratic = 1;
    // The beam from -110 m has five parts of 22 m. The lowest has its middle at -99 m, still above
    // the bed, but reaches 10 m into it and is doubted. Going 2 m into the bed is accepted.
    const struct {
        std::function<void(MemberModel&)> build;
        std::string_view doubt;
    } cases[] = {
        {beam(-110, 0), "WAVES LOAD    1 SUBELEMENTS OF WET MORISON ELEMENTS UNDER THE SEA BED."},
        {beam(-102, 0), ""},
        {steps(wave_surface, linear), "WAVES LOAD    5 SUBELEMENTS OF WET MORISON ELEMENTS ABOVE STILL WATER."},
        {steps(wave_surface, quadratic), ""},
        {steps(still_water, linear), ""},
        {leg(8), "   1 TENSION LEGS END FAR FROM THE SEA BED."},
        {leg(200), "   1 TENSION LEGS END FAR FROM THE SEA BED."},
        {leg(76), ""},          // on a template
        {leg(0.05f, -60), ""},  // a hinge on a foundation
        {leg(30.2f, 8), ""},    // a rope to a quay
    };
    for (const auto& c : cases) {
        MemberModel m;
        c.build(m);
        m.read();
        EXPECT_EQ(m.found.warnings, c.doubt.empty() ? 0 : 1) << m.run.printed();
        // Where no doubt is expected, the empty text is found at once and only the count above
        // decides.
        EXPECT_NE(m.run.printed().find(c.doubt), std::string::npos) << c.doubt;
    }
}

/// The parts of a long leg must not add up to a top that lies just below still water.
TEST(MorisonInput, LetsTheLastPartEndInItsNode) {
    MemberModel m;
    // The water is made deep enough for a leg that starts at 15000 m.
    rewrite(Card::korvaA2, 6, 40000);
    m.beam({{10000, 8000, -15000}}, {{7000, 5600, 0}}, 1);
    m.add_property(MemberType::tube, 1, {{property::equal_parts, 1}, {property::parts, 5}, {property::diameter, 2}});
    m.read();
    // Floats near 15000 have steps of about 0.001. If the ends were added up part by part, the top
    // could stay just below zero and there would be no waterplane. The area is pi * 15484.2 /
    // 15000 = 3.243.
    expect_words(stored(Record::member_parts, {1, 5}), part::waterplane_x, {7000, 5600, 3.243f});
}

// Running numbers count parts across elements and not the elements themselves. The mooring line
// has a part at each of its two nodes and takes 3 and 4, so the tension leg after it gets 5.
TEST(MorisonInput, TakesOtherElementsFromCards) {
    MemberModel m;
    rewrite(Card::korvaA1, 6, 1);  // load files for beams: none of these elements rules them out
    rewrite(Card::korvaA8, 3, 5);
    rewrite(Card::korvaA9, 2, 1);  // with the added mass on them
    rewrite(Card::korvaA9, 3, 1);
    const int a = m.node({{1, 2, -3}}), b = m.node({{4, 2, -3}});
    m.add_property(MemberType::volume, 11, {{property::diameter, 2}, {property::buoyancy_diameter, 1}});
    // The guiding point lies 1 m above the node, and their difference gives the area its direction
    // (0, 0, 1). Element 5 gets the same direction from its node at -3 m towards the origin.
    m.add_property(MemberType::pressure_area, 16,
                   {{property::guide, {{1, 2, -2}}}, {property::diameter, 2}, {property::left_out, 1}});
    m.add_property(MemberType::mooring, 15,
                   {{property::pretension, 1e5f},
                    {property::horizontal_stiffness, 10},
                    {property::vertical_stiffness, 20},
                    {property::inner_angle, 0.5235988f},
                    {property::line_direction, 0.7853982f}});
    m.add_property(MemberType::tension_leg, 17,
                   {{property::length, 90},
                    {property::leg_pretension, 1e6f},
                    {property::leg_stiffness, 1e4f},
                    {property::leg_x, 3},
                    {property::leg_y, 4}});
    m.generate(MemberType::volume, 1, a, 0, 11);
    m.generate(MemberType::pressure_area, 2, a, 0, 16);
    m.generate(MemberType::mooring, 3, a, b, 15);
    m.generate(MemberType::tension_leg, 4, b, 0, 17);
    m.add_property(MemberType::pressure_area, 18, {{property::diameter, 2}});  // its guiding point is the origin
    m.generate(MemberType::pressure_area, 5, m.node({{0, 0, -3}}), 0, 18);
    m.read();
    EXPECT_EQ(m.found.errors() + m.found.warnings, 0) << m.run.printed();
    // The forces use the ball of 2 m, with 4.18879 m3 and a face of pi; the buoyancy uses the one
    // of 1 m, with 0.523599 m3.
    expect_words(stored(Record::member_parts, {1, 1}), part::diameter, {2, 0, 1, 0, 4.18879f, 0.523599f, 3.141593f});
    expect_words(stored(Record::member_parts, {2, 1}), part::running_number, {2, -1});
    expect_words(stored(Record::member_parts, {2, 1}), part::area, {3.141593f, 0, 0, 1});
    // The angles are given in radians and stored in degrees, 30 and 45.
    expect_words(stored(Record::member_parts, {3, 1}), part::pretension, {1e5f, 30, 45, 10, 20, 0, 1, 2, -3, 0, 2});
    expect_words(stored(Record::member_parts, {3, 2}), part::centre, {4, 2, -3, 0, 2});
    expect_words(stored(Record::member_parts, {4, 1}), part::running_number, {5, 90, 0, 1e6f, 1e4f, 0, 0, 1, 0, 3, 4});
    expect_words(stored(Record::member_parts, {5, 1}), part::area, {3.141593f, 0, 0, 1});
    EXPECT_EQ(INTCOM(Integer::mooring_elements), 1);
    EXPECT_EQ(INTCOM(Integer::tension_legs), 1);
}

// Cards are used up in their order along the beam, and a length of 0 takes all that is left. When
// the cards run out, the last length repeats and its final part is cut without a warning: 2 + 3 +
// 3 leaves 2. A length on a card of its own that is too long is cut too, but with a warning. Five
// parts of 1 m cover only half the beam, which is an error.
TEST(MorisonInput, DividesByCards) {
    const struct {
        std::vector<real> lengths;  ///< of the cards, for a beam of 10 m
        std::vector<real> parts;
        int errors, warnings;
        int without_card = 0;  ///< parts that korvaB3 counts beyond its cards
    } cases[] = {
        {{0}, {10}, 0, 0},
        {{4, 6}, {4, 6}, 0, 0},
        {{4, 0}, {4, 6}, 0, 0},
        {{2, 3}, {2, 3, 3, 2}, 0, 0},   // the last one again
        {{4, 9}, {4, 6}, 0, 1},         // shortened
        {{10, 3}, {10}, 0, 1},          // dropped
        {{1}, {1, 1, 1, 1, 1}, 1, 0},   // too short
        {{4, 5.99995f}, {4, 6}, 0, 0},  // within the tolerance
        {{2, 3}, {2, 3, 3, 2}, 0, 1, 1},
    };
    for (const auto& c : cases) {
        MemberModel m;
        m.beam({{0, 0, -20}}, {{10, 0, -20}}, 1);
        for (const real length : c.lengths)
            m.add_property(MemberType::tube, 1,
                           {{property::parts, real(c.lengths.size() + c.without_card)},
                            {property::length, length},
                            {property::diameter, 1}});
        // It follows directly on the beam's own cards, so the reading must stop where the section
        // number changes.
        m.add_property(MemberType::tube, 2, {{property::length, 1}, {property::diameter, 1}});  // not for this beam
        m.read();
        EXPECT_EQ(m.found.errors(), c.errors) << m.run.printed();
        EXPECT_EQ(m.found.warnings, c.warnings) << m.run.printed();
        EXPECT_EQ(stored(Record::members, {1})[member::parts], c.parts.size());
        for (std::size_t i = 0; i < c.parts.size(); ++i)
            EXPECT_NEAR(stored(Record::member_parts, {1, int(i) + 1})[part::length], c.parts[i], 1e-4);
    }
}

/// A point mass is an element only when the members have the mass.
TEST(MorisonInput, TellsWhatItLeavesOut) {
    for (const bool on_members : {false, true}) {
        MemberModel m;
        // Two beams get section 99, three get 2 and eight get 1. Only the last eight become
        // members; the generated element makes nine, and the point mass ten if masses are asked
        // for.
        for (int i = 0; i < 13; ++i) m.beam({{0, 0, -20}}, {{10, 0, -20}}, i < 2 ? 99 : i < 5 ? 2 : 1);
        const int corner = m.node({{0, 0, 0}});
        m.element(24, {1, 2, 3, corner}, 0);
        // The masses along the axes differ, 500 and 400, which a point mass may not have. That is
        // told only when the element is used at all.
        m.model += cards("BNMASS", {double(corner), 6, 500, 500, 400, 0, 0, 0});
        m.add_property(MemberType::tube, 1, {{property::diameter, 1}});
        m.add_property(MemberType::tube, 99, {{property::diameter, 1}});  // for an element of its own
        m.generate(MemberType::tube, 7, 1, 2, 99);
        // Cards for sections that this model lacks must not raise a warning when there are several
        // of them. ReportsErrors has a single one, number 22, which is told of.
        for (const int of_other_models : {31, 32})
            m.add_property(MemberType::tube, of_other_models, {{property::diameter, 1}});
        // The option is set after the cards are read and before MORDAT, which decides by it
        // whether the point mass is a member.
        m.read_cards();
        set(Option::mass_on_members, on_members);
        ASSERT_TRUE(MORDAT(m.found).done());
        EXPECT_EQ(INTCOM(Integer::members), on_members ? 10 : 9);
        EXPECT_EQ(m.found.warnings, 0);
        const std::string printed = m.run.printed();
        EXPECT_EQ(printed.find("ILLEGAL MASS DATA FOR MORISON POINT MASS") != printed.npos, on_members);
        for (const char* text : {"    2 - 2-NODED BEAM ELEMENTS HAVE NO SECTION",
                                 "    3 - 2-NODED BEAM ELEMENTS HAVE NO korvaB3", "    1 - ELEMENTS OF ILLEGAL TYPE"})
            EXPECT_NE(printed.find(text), printed.npos) << text << printed;
    }
}

// Every case starts from the same sound model and adds one mistake, or one loss that is only told
// of and leaves the count of errors at 0. Errors add up, since reading goes on after the first.
TEST(MorisonInput, ReportsErrors) {
    const struct {
        // A plain function pointer is enough, as long as the cases capture nothing.
        void (*spoil)(MemberModel&);
        int errors;
        const char* text;
    } cases[] = {
        {[](MemberModel& m) { m.generate(MemberType::tube, 200989, 1, 90, 1); }, 2,
         "NODE NO.  190 OF ELEMENT NO.200989"},
        {[](MemberModel& m) { m.generate(MemberType::tube, 7, 1, 2, 8); }, 1,
         "NO.    8 REFERRED TO BY ELEMENT NO.    7"},
        {[](MemberModel& m) {
             // All twelve elements must be counted, and not only the first.
             for (int i = 0; i < 12; ++i) m.generate(MemberType::tube, i, 1, 2, 0);
         },
         12, "ELEMENT NO.    8 HAS NO SECTION NUMBER"},
        {[](MemberModel& m) { m.generate(MemberType::volume, 7, 1, 0, 2); }, 2,
         "FOR THE DIAMETER OF ELEMENET NO.    7"},
        {[](MemberModel& m) {
             m.add_property(MemberType::tension_leg, 3,
                            {{property::leg_pretension, 900}, {property::leg_stiffness, 10}});
             m.generate(MemberType::tension_leg, 7, 1, 0, 3);
         },
         1, "TLP ELEMENT NO.    7 SUP. EL.  NO.    5 OCC. NO.    1 HAS ZERO LENGTH"},
        {[](MemberModel& m) {
             for (int i = 0; i < 2; ++i)
                 m.add_property(MemberType::tube, 3,
                                {{property::equal_parts, 1}, {property::parts, 6}, {property::diameter, 1}});
             m.add_property(MemberType::tube, 1, {{property::diameter, 1}});
         },
         3, "NO.    1 ON korvaB3 CARD NO.    5 IS ALREADY DEFINED ON CARD NO.    1"},
        {[](MemberModel& m) {  // and a table for each of four parts, which float
             // One error is for the beam's diameter, and four are for the parts.
             m.add_property(MemberType::tube, 7,
                            {{property::equal_parts, 1},
                             {property::parts, 4},
                             {property::diameter, -1},
                             {property::added_mass, -1}});
             m.beam({{0, 0, -9}}, {{9, 0, -9}}, 7);
         },
         5, "RETAINED DIAMETER IS SPECIFIED FOR    1 GENERAL BEAMS"},
        {[](MemberModel&) {
             card(Card::korvaB2, {5, 3, 4, 7, 101, 0, 101, 0, 1});
         },
         0, "MOORING ELEMENT NO.    7 HAS NEITHER PRETENSION NOR STIFFNESS"},
        {[](MemberModel& m) {
             m.add_property(MemberType::tube, 8, {{property::diameter, 1}});
             m.beam({{0, 0, -9}}, {{9, 0, -9}}, 8);
         },
         0, "1 BEAMS ARE DROPPED THOUGH A korvaB3 HAS THE NUMBER OF THEIR SECTION. THE FIRST IS NO.  502"},
        {[](MemberModel& m) {
             m.element(23, {1, m.node({{5, 0, -20}}), 2}, 1);
         },
         0, "1 BEAMS ARE DROPPED THOUGH"},
        {[](MemberModel& m) {
             m.add_property(MemberType::tube, 22, {{property::diameter, 1}});
             m.beam({{0, 0, -9}}, {{9, 0, -9}}, 2);
         },
         0, "NO BEAM HAS THE SECTION OF korvaB3 NO.   22, AND    1 BEAMS UNDER WATER ARE DROPPED."},
        {[](MemberModel& m) {  // its file tells that another one stands in it
             // The model names a superelement of type 9 without a file for it. Here that is an
             // error, while the panels of such a model only give a warning.
             m.model += cards("HIERARCH", {9, 1, 5, 1, 2, 1, 1, 1, 2}) + cards("HIERARCH", {8, 2, 9, 1, 1, 2, 1, 0}) +
                        cards("HSUPTRAN", {18, 2, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1});
         },
         1, "THE FILE OF SUPERELEMENT TYPE    9 CAN'T BE READ, ITS MORISON ELEMENTS ARE MISSING."},
        {[](MemberModel& m) {
             rewrite(Card::korvaA1, 6, 1);  // load files for beams
             rewrite(Card::korvaA8, 3, 5);
             m.generate(MemberType::tube, 7, 1, 2, 1);
         },
         1, "ADDITIONAL 2-D AND DRY  MORISON ELEMENTS CAN NOT BE"},
        {[](MemberModel&) {
             card(Card::korvaB2, {2, 1, 1, 6000, 101, 0, 102, 0, 1});
         },
         1, "MAXIMUM IS  5000"},
    };
    for (const auto& c : cases) {
        MemberModel m;
        m.beam({{0, 0, -20}}, {{10, 0, -20}}, 1);
        m.add_property(MemberType::tube, 1, {{property::diameter, 1}});
        // Property 2 has values that a ball can't take over from a beam. It does no harm until an
        // element uses it, as one case does.
        m.add_property(MemberType::volume, 2, {{property::diameter, -1}, {property::added_mass, -1}});
        c.spoil(m);
        m.read();
        EXPECT_EQ(m.found.errors(), c.errors) << c.text;
        const std::string printed = m.run.printed();
        EXPECT_NE(printed.find(c.text), printed.npos) << c.text << printed.substr(printed.size() - 1500);
    }
}

// The 12 m are split into parts of 4 m with their middles at -8, -4 and 0. The last part is half
// in the air, but its point is the middle of the whole part and not that of its wet length, -1.
TEST(MorisonInput, AsksForTheDiffractedWaveAtTubes) {
    MemberModel m;
    m.beam({{3, 5, -10}}, {{3, 5, 2}}, 1);
    m.add_property(MemberType::tube, 1, {{property::equal_parts, 1}, {property::parts, 3}, {property::diameter, 1}});
    m.read_cards();
    set(Option::diffracted_wave_on_members);
    ASSERT_TRUE(MORDAT(m.found).done());
    EXPECT_EQ(m.found.errors(), 0) << m.run.printed();
    expect_words(stored(Record::member_points, {1}), 0, {3, 5, -8, 3, 5, -4, 3, 5, 0});
    // Each part keeps the number of its point, counted from 1, by which its wave is found in the
    // common list.
    for (int i = 1; i <= 3; ++i) EXPECT_EQ(stored(Record::member_parts, {1, i})[part::field_point], i);
    EXPECT_EQ(INTCOM(Integer::member_points), 3);
}

// With a single model, points given in its axes are moved as the model is: -7 + 4 = -3.
TEST(MorisonInput, GivesMassesAndPointsTheAxesOfTheOnlyModel) {
    MemberModel m;
    card(Card::HYDMODID, {1, 2, 5, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 4, 1});  // lifted by 4 m
    m.read_cards();
    EXPECT_EQ(TRFBD1({{0, 0, -7}}), (Vec3{{0, 0, -3}}));
}

// A member runs along its second axis, and the first one is level. For an upright member no level
// direction stands out, so the global x is taken. A tilt of 1e-5 is below the limit of 1e-4 and
// must give exactly the same axes; otherwise rounding in the nodes could turn them by 90 degrees.
TEST(MorisonInput, TurnsTheAxesOfAMember) {
    const struct {
        Vec3 direction;
        Mat3 rows_as_columns;
    } cases[] = {{{{0, 0, 1}}, {{1, 0, 0, 0, 0, 1, 0, -1, 0}}},
                 {{{1e-5f, 0, 1}}, {{1, 0, 0, 0, 0, 1, 0, -1, 0}}},
                 {{{1, 0, 0}}, {{0, -1, 0, 1, 0, 0, 0, 0, 1}}}};
    for (const auto& c : cases) {
        const Mat3 axes = DIRMAT(c.direction, 1e-4f);
        for (int i = 0; i < 3; ++i)
            for (int j = 0; j < 3; ++j) EXPECT_EQ(axes(i, j), c.rows_as_columns(j, i));
    }
    std::string_view name;
    EXPECT_TRUE(GELTYP(MemberType::point_mass, name).done());
    EXPECT_EQ(name, "POINT MASS ELEMENT");
}

}  // namespace
}  // namespace korva
