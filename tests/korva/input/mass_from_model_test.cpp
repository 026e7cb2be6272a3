/*
 * Checks the mass matrix, centre and sections that MASINF computes from the finite-element model
 * T1.FEM, and the section mass that ends up in the printed report. The fixture copies the model
 * into the working directory and stores a placement for the panels, which also holds for the mass
 * until a test stores one for Model::mass. Tests then call MASINF directly, or store a section and
 * run SECDAT before MASDAT.
 */
#include "korva/input/mass_from_model.h"

#include <filesystem>

#include "interfacefile/model_cards.h"
#include "numerics/rigid_body.h"
#include "support/places.h"
#include "support/run_store.h"

namespace korva {
namespace {

/// The steel box whose still water is 1 m above the origin of its model.
class MassFromModel : public testing::Test {
protected:
    void SetUp() override {
        // Copying throws if T1.FEM already exists here, so each test must start in a directory
        // without it.
        std::filesystem::copy(rooms + "/interfacefile/files/T1.FEM", ".");
        ASSERT_TRUE(ININTC(Integer::mass_model, 1).done());
        ASSERT_TRUE(INREAC(Real::length, 20).done());
        place(Model::panels, numerics::TRFANG({{0, 0, -1}}, 0, 0, 0));
    }
    static void place(Model model, const Mat4& to_body) {
        put_record(Record::model_placements, {1, int(model)}, placed_by(to_body));
    }
    RunStore run;
    Findings found;
    MassProperties whole;
    std::vector<MassProperties> parts;
};

TEST_F(MassFromModel, IsThatOfTheBodyAndItsSections) {
    // Both planes pass through x = -10 with opposite normals, so the parts share out the whole
    // body: 37662.5 and the remaining 2337.5 make 40000.
    const numerics::SymmetryPlane cuts[] = {{{{-10, 0, 0}}, {{1, 0, 0}}}, {{{-10, 0, 0}}, {{-1, 0, 0}}}};
    ASSERT_EQ(MASINF(cuts, whole, parts, found).code, 0) << run.printed();
    EXPECT_NEAR(whole.matrix(0, 0), 40000, 0.1);
    EXPECT_NEAR(whole.centre[2], -4.528125f, 1e-5);
    EXPECT_NEAR(whole.matrix(0, 4), 40000 * -4.528125f, 1);
    ASSERT_EQ(parts.size(), 2u);
    EXPECT_NEAR(parts[0].matrix(0, 0), 37662.5, 0.1);
    for (int i = 0; i < 36; ++i)
        EXPECT_NEAR(parts[0].matrix[i] + parts[1].matrix[i], whole.matrix[i], 1e-6f * whole.matrix(5, 5)) << i;
    EXPECT_EQ(found.warnings, 0);
}

TEST_F(MassFromModel, MayHaveAxesOfItsOwn) {
    place(Model::mass, numerics::TRFANG({{0, 0, 2}}, 0, 0, 0));
    ASSERT_EQ(MASINF({}, whole, parts, found).code, 0);
    // The mass placement replaces that of the panels and is not added to it: the shift goes from
    // -1 to 2, so the centre rises by 3 from -4.528125.
    EXPECT_NEAR(whole.centre[2], -1.528125f, 1e-5);
    EXPECT_NEAR(whole.matrix(0, 4), 40000 * -1.528125f, 1);
}

// The mass model has its own x axis, the cut that of the input.
TEST_F(MassFromModel, NamesACutAsTheInputDoes) {
    place(Model::mass, numerics::TRFANG({{1, 0, 0}}, 1.2f, 0, 0));
    std::array<real, section::words> cut{};
    cut[section::normal] = 1;
    cut[section::point] = 2.5f;
    put_record(Record::sections, {1}, cut);
    ASSERT_TRUE(ININTC(Integer::sections, 1).done() && ININTC(Integer::bodies, 1).done());
    for (Option option : {Option::mass_from_model, Option::mass_from_elements, Option::dump}) set(option);
    ASSERT_TRUE(SECDAT(found).done() && MASDAT(found).done()) << run.printed();
    const std::string printed = run.printed(),
                      mass = records::format("(E12.4)", stored(Record::sections, {1})[section::mass]);
    // The inner search gives the start of the outer one; without the heading it yields npos, and
    // the outer search then fails too.
    EXPECT_NE(printed.find(mass, printed.find("X >  2.5")), std::string::npos) << printed;
}

TEST_F(MassFromModel, TellsWhatIsMissing) {
    const std::string bar =
        cards("GELMNT1", {506, 6, 10, 0, 1, 2}) + cards("GELREF1", {6, 1, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0});
    write_file("T1.FEM", with("T1.FEM", bar));
    ASSERT_EQ(MASINF({}, whole, parts, found).code, 0);
    EXPECT_NEAR(whole.matrix(0, 0), 40000, 0.1);
    EXPECT_NE(run.printed().find("WARNING,      1 ILLEGAL ELEMENTS HAVE BEEN DETECTED"), std::string::npos)
        << run.printed();

    // Must be checked before the next call, which reuses the same findings.
    EXPECT_EQ(found.warnings, 1);

    std::filesystem::remove("T1.FEM");
    EXPECT_EQ(MASINF({}, whole, parts, found).code, -1);
    EXPECT_NE(run.printed().find("CALLED FROM SUBROUTINE  MASINF"), std::string::npos);
}

}  // namespace
}  // namespace korva
