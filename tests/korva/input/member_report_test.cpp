// What the report and the element store tell of Morison elements.
#include "datamanager/storage/cd_arrays.h"
#include "datamanager/storage/md_files.h"
#include "korva/input/echo/echo.h"
#include "member_model.h"

namespace korva {
namespace {

/// One element of each type.
struct AllTypes : MemberModel {
    // Nodes 1 to 4 belong to the two beams, so a is 5 and b is 6, which the report shows as 105
    // and 106. The last argument of each generate call must match the number of a property added
    // above it.
    AllTypes() {
        beam({{5, 0, -12}}, {{5, 0, 0}}, 1);
        beam({{0, 0, 3}}, {{3, 4, 3}}, 2);
        const int a = node({{1, 2, -3}}), b = node({{4, 2, -3}});
        // Property 1 meets the beam of section 1 and overrides its pipe: the report gives a
        // diameter of 2, not the 1 m of the section. Two equal parts of the 12 m beam are 6 m long
        // each, centred at z = -9 and -3.
        add_property(MemberType::tube, 1,
                     {{property::equal_parts, 1},
                      {property::parts, 2},
                      {property::diameter, 2},
                      {property::mass, 4},
                      {property::drag, {{0.7f, 0, 0.8f}}},
                      {property::added_mass, {{1, 0, 1.1f}}}});
        add_property(MemberType::dry, 2);
        // The two diameters give two spheres in the report: 4.189 for a diameter of 2 and 0.5236
        // for 1.
        add_property(MemberType::volume, 11, {{property::diameter, 2}, {property::buoyancy_diameter, 1}});
        add_property(MemberType::pressure_area, 16,
                     {{property::guide, {{1, 2, -2}}}, {property::diameter, 2}, {property::left_out, 1}});
        // Angles go in as radians and are printed in degrees, here 30 and 45.
        add_property(MemberType::mooring, 15,
                     {{property::pretension, 1e5f},
                      {property::horizontal_stiffness, 10},
                      {property::vertical_stiffness, 20},
                      {property::inner_angle, 0.5235988f},
                      {property::line_direction, 0.7853982f}});
        add_property(MemberType::tension_leg, 17,
                     {{property::length, 90}, {property::leg_pretension, 1e6f}, {property::leg_stiffness, 1e4f}});
        // Cards of the model use the inner node number, 5, whereas the generated elements refer to
        // the outer one, 105.
        model += cards("BNMASS", {double(a), 6, 500, 500, 500, 0, 0, 0});
        generate(MemberType::volume, 1, a, 0, 11);
        generate(MemberType::pressure_area, 2, a, 0, 16);
        generate(MemberType::mooring, 3, a, a, 15);
        generate(MemberType::tension_leg, 4, b, 0, 17);
        // The steps of read() are taken one by one because the option has to be set between
        // reading the cards and MORDAT.
        read_cards();
        set(Option::mass_on_members);
        // A constructor cannot use ASSERT_TRUE, which returns from the function it stands in.
        EXPECT_TRUE(MORDAT(found).done());
    }
};

TEST(MemberReport, ShowsEachTypeInATableOfItsOwn) {
    AllTypes m;
    ASSERT_TRUE(print_members(m.found).done());
    const std::string printed = m.run.printed();
    std::size_t at = 0;
    for (const char* line : {
             "2.9 MORISON ELEMENT DATA",
             "    AKSI,AETA= ADDED MASS",
             "    2-D MORISON ELEMENTS:",
             "     1    501    101    1    0.00    1  5.000E+00  0.000E+00 -9.000E+00  6.000E+00  1.885E+01  2.000E+00",
             "                 102    2   90.00       1.000E+00  1.100E+00  7.000E-01  8.000E-01\n",
             "                                     2  5.000E+00",
             "1.000E+00  1.100E+00  7.000E-01  8.000E-01  3.142E+00  5.000E+00  0.000E+00",
             "    3-D MORISON ELEMENTS:",
             "     2      1    105   11    0.00       1.000E+00  2.000E+00 -3.000E+00  4.189E+00  5.236E-01",
             "    PRESSURE AREA ELEMENTS:",
             "     3      2    105              *     1.000E+00",
             "    MOORING ELEMENTS:",
             "     4      3    105                      30.00    45.00       1.000E+05  1.000E+01  2.000E+01",
             "    DRY MORISON ELEMENTS:",
             "     5    502    103   104     2    1   -36.87     0.00    1  1.500E+00  2.000E+00  3.000E+00  5.000E+00",
             "    POINT MASS ELEMENTS:",
             "     6           105                    1.000E+00",
             "    TLP-MOORING ELEMENTS:",
             "     7      4    106                    9.000E+01",
             "2.10 MORISON NODE DATA",
             "      1    101       5.000      0.000    -12.000",
         }) {
        // Each search starts where the last line was found, so the tables must come in this order
        // and a line cannot be matched by an earlier table.
        const std::size_t found = printed.find(line, at);
        ASSERT_NE(found, printed.npos) << line << "\nnot behind\n" << printed.substr(at, 2500);
        at = found;
    }
}

TEST(ElementStore, HasARowForEachElementAndPart) {
    AllTypes m;
    set(Option::trace_all);
    ASSERT_TRUE(TRFMOR().done());
    std::array<real, 2> counts;
    int at = 1;
    ASSERT_TRUE(datamanager::NCDR01(19, at, counts).done());
    // The five other elements have one row each, which makes 2 + 2 + 5 = 9 rows for 7 elements.
    EXPECT_EQ(counts, (std::array<real, 2>{7, 9}));  // two parts of the tube, two rows of the mooring

    std::array<real, 20> element, part;
    at = 1;
    ASSERT_TRUE(datamanager::MARD02(4, at, element).done());
    EXPECT_EQ(element, (std::array<real, 20>{1, 2, 5, 0, -12, 5, 0, 0, 2, 2, 4, 1, 2, 1, 1, 0, 0, 0, 0, 1}));
    // Rows are 20 words long, so word 21 starts the second row, the upper part of the tube.
    at = 21;
    ASSERT_TRUE(datamanager::MARD02(5, at, part).done());
    // Among these are the 90 degrees of the report as 1.570796 radians, the length 6, the centre
    // (5, 0, -3) and the volume 3.141593 * 6 = 18.84956.
    const real expected[] = {1, 2,  0.7f, 0.8f, 1.570796f, 1,  1.1f,      0, 6, 5,
                             0, -3, 2,    4,    18.84956f, 12, 3.141593f, 2, 5, 0};
    // Values derived from pi or decimal fractions need a tolerance, unlike the whole numbers of
    // the element row; i + 1 names the field counted from 1.
    for (int i = 0; i < 20; ++i) EXPECT_NEAR(part[i], expected[i], 1e-4) << i + 1;
    EXPECT_NE(m.run.printed().find("DUMP OF MORISON SUBELEMENT DATA FROM THE ARRAY SELDAT"), std::string::npos);
}

}  // namespace
}  // namespace korva
