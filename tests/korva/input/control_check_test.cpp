/*
 * Runs EXECHK over analysis control data held in memory and compares its status, its counts of
 * errors and warnings, and its printed report. `check` stores the records of a floating box, lets
 * a function change them, and returns all three results. Tables of such changes cover input that
 * is rejected, input that is partly left unused, and input that is possible but doubtful; cases
 * without a finding stand among them and show where a limit lies. The last tests look at absent
 * records, at waves divided by their length, and at codes that the check itself rewrites.
 */
#include <functional>

#include "control_cards.h"
#include "korva/input/steps.h"
#include "support/run_store.h"

namespace korva {
namespace {

struct Checked {
    Status status;
    Findings found;
    std::string printed;
};

// `change` runs after box_cards has stored its records, so it can overwrite or extend them. The
// printout is taken while the RunStore still lives.
Checked check(const std::function<void()>& change) {
    RunStore run;
    box_cards();
    change();
    Checked result;
    result.status = EXECHK(result.found);
    result.printed = run.printed();
    return result;
}

/// Loads on the shells of a structure; body 1 has the panels of T1.FEM, body 2 those of T2.FEM.
void load_one_of_two(real structure) {
    // Starts the control data over, in place of the box that `check` has already stored.
    // `structure` is the number of the T file whose shells get the loads: 1 and 2 are also the
    // panels of a body, 7 is neither.
    ACDTAB();
    card(Card::korvaA1, {3, 0, 1, 2, 1, 9, 0, 1, 1, 1, 0, 0});
    card(Card::korvaA2, {10, 0, 0, 0, 1025, 1000, 0, 0, 0, 9.80665f, 0, 0});
    card(Card::korvaA4, {0.5235988f, 1, 0, 0});
    card(Card::korvaA8, {0, 0, structure, 0});
    card(Card::korvaA9, {0, 0, 0, 0});
    card(Card::HYDWAVE, {0, 1, 6, 1});
    for (const real body : {1, 2}) {
        card(Card::HYDMODID, {body, 1, body, 0, 0, 0});
        // The last four values place the ships at x = 30 and x = 60; the joints and the hawser
        // further down count on these 30 m.
        card(Card::HYDSTRID, {body, 10, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 30 * body, 0, 0, 1});
        std::vector<real> mass{body, body, body, 0, 11};
        // Seven values per entry bring the next one a row and a column further, which puts all six
        // on the diagonal. The last round writes six zeros past the 36 entries, and the resize
        // cuts them off.
        for (const real m : {1e6f, 1e6f, 1e6f, 1e7f, 1e7f, 1e7f}) mass.insert(mass.end(), {m, 0, 0, 0, 0, 0, 0});
        mass.resize(5 + 36);
        card(Card::W1MATRIX, mass);
    }
}

TEST(ControlCheck, TellsInWordsWhatTheRunWillDo) {
    const Checked box = check([] {
        rewrite(Card::korvaA9, 4, 1);
        card(Card::HYDPOTT, {});
        rewrite(Card::HYDPOTT, 15, 1);
        card(Card::HYDRESLT, {1, 1, 40, 0, 0, 0, 1});
    });
    EXPECT_TRUE(box.status.done());
    EXPECT_EQ(count(Card::HYDRESLT), 1);
    EXPECT_EQ(box.found.errors(), 0);
    for (const char* line :
         {"            DATACHECK ONLY.                                     ( ISTOP = 1 )",
          "            POTENTIAL THEORY", "IRREGULAR FREQUENCIES ARE REMOVED",
          "FINITE DEPTH FORMULATION IS USED IN THE GREEN FUNCTIONS.",
          "            RESULTS ARE GIVEN IN COMPLEX FORMAT.",
          "THE EQUATIONS OF MOTION ARE SOLVED.                 ( IMOT = 1 )",
          "EIGENVALUES FOR RIGID BODY MOTION ARE CALCULATED.   ( IEIGEN = 1 )",
          "     THE PANEL MODEL IS READ FROM A HOLTA GDF FILE", "(ONE QUARTER OF THE MODEL IS GIVEN AS INPUT).",
          "     NO INCONSISTENCIES HAVE BEEN DETECTED IN THE ANALYSIS CONTROL DATA."})
        EXPECT_NE(box.printed.find(line), std::string::npos) << line;
}

TEST(ControlCheck, FindsWhatCannotBe) {
    // Errors can come with a status of -5 or of 0, so a case gives both the code and the number of
    // errors. Numbers in the texts stand in fields of fixed width, hence the runs of blanks.
    const struct {
        std::function<void()> change;
        int code, errors;
        const char* text;
    } cases[] = {
        {[] {
             for (int i = 0; i < 59; ++i) card(Card::HYDWAVE, {0, 1, 20 + real(i), 1});
         },
         -5, 1, "61 WAVE PERIODS ARE SPECIFIED, MAXIMUM IS  60"},
        {[] {
             // Three errors and not one: a korvaD3 record in the complex format of the box already
             // gives two, as a later case with a single record shows.
             for (int i = 0; i < 31; ++i) card(Card::korvaD3, {-real(i), 1});
         },
         -5, 3, "31 LEVELS OF CURRENT ARE SPECIFIED, MAXIMUM IS  30"},
        {[] {
             for (const real type : {5, 7}) card(Card::korvaB2, {type, 1, 1, 501});  // 501 elements each
         },
         -5, 1, "1002 LINES AND LEGS ARE SPECIFIED, MAXIMUM IS 1000"},
        {[] {
             // With the box's own value in field 1 the same message is a warning, as the next test
             // shows.
             rewrite(Card::korvaA1, 1, 2);
             rewrite(Card::korvaA1, 7, 2);
         },
         0, 1, "GLOBAL RESPONSE FILES OF THIS FORM CAN NOT BE WRITTEN."},
        {[] {
             load_one_of_two(1);
             card(Card::HYDSTRID, {3, 10});
         },
         -5, 1, "BODY 3 HAS NO HYDMODID THAT NAMES ITS PANELS."},
        {[] {
             // Field 2 is 0 for a length and 1 for a period. In deep water a wave has a length of
             // 9.80665 * T * T / (2 pi); the box's first period squared is 40, which gives 62.4311
             // m. The second error comes from the heading, which is also given twice.
             card(Card::HYDWAVE, {0, 0, 62.4311f, 1});  // the length of a wave of 6.3246 s
             card(Card::korvaA4, {0.5235988f, 1, 0, 0});
         },
         0, 2, "WAVES   1 AND   3 ARE THE SAME."},
        {[] {
             card(Card::korvaA4, {45, 1});
         },
         -5, 1, "HEADINGS ARE GIVEN IN RADIANS."},
        {[] {
             card(Card::korvaB3, {11, 0, 0, 0, 0, 1e5f, 5e4f, 1e4f, 0.785f, 135});
         },
         -5, 1, "ANGLES OF ANCHOR LINES ARE GIVEN IN RADIANS."},
        {[] {
             card(Card::korvaD3, {0, 1, -90, 0});
         },
         -5, 3, "DIRECTIONS OF CURRENTS ARE GIVEN IN RADIANS."},
        {[] { rewrite(Card::korvaA1, 1, 4); }, -5, 1, "ANALYSIS TYPE PARAMETER IS IN ERROR."},
        {[] { rewrite(Card::korvaA1, 4, 7); }, -5, 1,
         "FIELD 4 OF korvaA1:\n            DRIFT RIZEV PARAMETER IN ERROR"},
        {[] {
             rewrite(Card::korvaA1, 6, 9);
             card(Card::HYDLIF, {0, 0, 0, 2, 1});
         },
         -5, 2, "FIELD 4 OF HYDLIF:"},
        {[] { rewrite(Card::korvaA1, 8, 6); }, -5, 1, "PRINT SWITCH IN ERROR"},
        {[] { rewrite(Card::korvaA1, 5, 1); }, 0, 1, "(FIELDS 5 AND 6 OF HYDMODID, FIELD 5 OF korvaA1)"},
        {[] { rewrite(Card::korvaA1, 2, 150); }, -5, 1, "SAVE/RESORE PARAMETER IN ERROR"},
        {[] { rewrite(Card::korvaA3, 10, 0); }, 0, 1, "NO MASS INFORMATION IS GIVEN AS INPUT."},
        {[] {
             card(Card::korvaD3, {0, 0, 1, 0});
         },
         0, 2, "CURRENT PROFILES MAY NOT BE GIVEN WHEN COMPLEX FORMAT"},
        {[] {
             rewrite(Card::korvaA8, 1, 1);  // a brace of the hull
             rewrite(Card::korvaA1, 7, 4);
             card(Card::korvaA6, {7, 2, 0, 0, 0});
         },
         0, 1, "SECTIONAL LOADS ON A FLOATING PANEL MODEL REQUIRE  A MASS MODEL AS INPUT."},
        {[] {
             card(Card::HYDCRDM, {0, 2});
         },
         0, 1, "CRITICAL DAMPING CAN ONLY BE GIVEN FOR ALL PERIODS."},
        {[] {
             card(Card::korvaA4, {1.5f, 1});
             card(Card::HYDSROLL, {0, -1, 26});
             card(Card::HYDCROLL, {0, 2, 1.19e-6f, 0, 1, 0, 5});
             rewrite(Card::korvaA1, 13, 1);
         },
         0, 3, "HYDCROLL HAS   1 ROLL AMPLITUDES FOR   2 HEADINGS."},
        {[] {
             card(Card::HYDSROLL, {0, -1, 1});
             card(Card::HYDCROLL, {0, 2, 1.19e-6f, 0, 1, 0, -5});
         },
         0, 1, "HYDCROLL HAS A ROLL AMPLITUDE BELOW 0."},
        {[] {  // in millimetres
             rewrite(Card::korvaA2, 1, 2e5f);
             card(Card::HYDWAVE, {0, 1, 9, 0.5f});
             card(Card::korvaD1, {1, 0, 4, 0, 1.5f});
         },
         0, 1, "WAVE AMPLITUDE IS TOO SMALL FOR WAVE NUMBER  3"},
        {[] {
             card(Card::W1MATRIX, {1, 1, 2, 0, 11});
         },
         -5, 1, "A MATRIX IS GIVEN FOR BODIES   1 AND   2"},
        {[] {
             load_one_of_two(1);
             card(Card::HYDREST, {0, 0, 0, 1e5f});
         },
         0, 1, "BODY ANALYSIS. GIVE STIFFNESS AND DAMPING BY W1MATRIX"},
        {[] {
             card(Card::TDKIFNAM, {2, 0, 103}, {"HOLTA_5S"});
         },
         -5, 1, "HOLTA_5S IS THE NAME OF A WORK FILE."},
        {[] { card(Card::HYDMODID, {1, 3, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, -8, 1}); }, -5, 1,
         "THE MATRIX OF HYDMODID FOR BODY   1 HAS NO INVERSE."},
        {[] {
             rewrite(Card::korvaA8, 1, 1);
             card(Card::HYDSTRID, {1, 10, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 30, 0, 0, 1});
         },
         0, 1, "A BODY WITH A MORISON MODEL MUST STAND IN THE ORIGIN."},
        {[] {  // in the origin
             rewrite(Card::korvaA1, 3, 2);
             rewrite(Card::korvaA8, 1, 1);
             card(Card::HYDSTRID, {1, 10, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1});
         },
         0, 0, "NO EQUATIONS OF MOTION ARE SOLVED"},
        {[] {
             rewrite(Card::korvaA1, 3, 2);
             rewrite(Card::korvaA1, 19, 1);
             rewrite(Card::korvaA1, 7, 4);
             card(Card::korvaA6, {7, 2, 0, 0, 0});
         },
         0, 1, "FOR A FIXED STRUCTURE: ITS RADIATION PROBLEM IS NOT SOLVED."},
        {[] {
             rewrite(Card::korvaA3, 10, 0);
             rewrite(Card::korvaA8, 4, 4);  // a mass in millimetres
             card(Card::HYDMODID, {1, 3, 4, 0, 0, 0, 1e-3f, 0, 0, 0, 0, 1e-3f, 0, 0, 0, 0, 1e-3f, 0, 0, 0, 0, 1});
         },
         0, 1, "HYDMODID CAN NOT CHANGE THE UNIT OF LENGTH OF A MASS MODEL"},
        {[] {
             rewrite(Card::korvaA8, 1, 1);  // tubes in millimetres, with the diameter of their section
             card(Card::HYDMODID, {1, 2, 1, 0, 0, 0, 1e-3f, 0, 0, 0, 0, 1e-3f, 0, 0, 0, 0, 1e-3f, 0, 0, 0, 0, 1});
             card(Card::korvaB3, {1, 1, 5, 0, 0, 0, 0, 0, 0, 0, 0, -1});
         },
         0, 1, "HYDMODID CAN NOT CHANGE THE UNIT OF LENGTH OF SECTIONS."},
        {[] { load_one_of_two(2); }, 0, 1, "LOADS ON THE STRUCTURE OF ANOTHER BODY THAN THE FIRST"},
        {[] {
             // Structure 7 has the panels of neither body, which by itself gives a warning in the
             // next test. HYDMODID then assigns it to body 2, and that makes it an error.
             load_one_of_two(7);
             card(Card::HYDMODID, {2, int(Model::structure), 7});
         },
         0, 1, "LOADS ON THE STRUCTURE OF ANOTHER BODY THAN THE FIRST"},
        {[] {  // half a hull, and loads split about its plane
             rewrite(Card::korvaA1, 1, 3);
             rewrite(Card::korvaA1, 5, 2);
             rewrite(Card::korvaA1, 6, 9);
             rewrite(Card::korvaA8, 3, 1);
             rewrite(Card::HYDMODID, 5, 0);
             card(Card::HYDLIF, {0, 0, 3, 0, 1, 0, 0, 0, 0, 0, 1, 1});
         },
         0, 2, "LOADS MAY NOT BE GENERATED WHEN PRESSURES IN TANKS WITHOUT PANELS"},
        {[] {
             rewrite(Card::korvaA1, 1, 3);
             rewrite(Card::korvaA1, 6, 9);
             rewrite(Card::korvaA8, 3, 1);
             // The diagonal 1, -1, 1 has a determinant of -1: it mirrors y, which no turning of
             // the structure can do.
             card(Card::HYDMODID, {1, 4, 1, 0, 0, 0, 1, 0, 0, 0, 0, -1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1});
         },
         0, 1, "HYDMODID CAN NOT MIRROR A STRUCTURE WHOSE SHELLS GET LOADS."},
    };
    // The functions run here, inside `check`, and not while the table is built, so every case
    // begins with a new RunStore.
    for (const auto& c : cases) {
        const Checked result = check(c.change);
        EXPECT_EQ(result.status.code, c.code) << c.text;
        EXPECT_EQ(result.found.errors(), c.errors) << c.text;
        EXPECT_NE(result.printed.find(c.text), std::string::npos) << c.text;
    }
}

TEST(ControlCheck, TellsWhatItDoesNotUseOrWrite) {
    // Adds the members of T1.FEM to the panels of the box and holds the structure still: 2 in
    // field 3 of korvaA1 is the code for which no equations of motion are solved.
    const auto with_members = [] {
        rewrite(Card::korvaA1, 3, 2);
        rewrite(Card::korvaA8, 1, 1);
    };
    const struct {
        std::function<void()> change;
        int warnings;
        const char* text;
    } cases[] = {
        {[&] {
             with_members();
             rewrite(Card::korvaA1, 13, 2);
             rewrite(Card::korvaA2, 9, 1.2f);
         },
         1, "FORCES IS APPLIED IN THE MORISON EQUATION.          ( ISLIN = 2 )"},
        {[&] {
             with_members();
             rewrite(Card::korvaA1, 7, 4);
             card(Card::korvaA6, {7, 2, 0, 0, 0});
             // WMORCON goes with a report that names the diffracted waves; the next case lacks it
             // and gets the incident ones.
             card(Card::WMORCON, {1});
         },
         0, "DIFFRACTED WAVES ARE USED"},
        {[&] {
             with_members();
             rewrite(Card::korvaA1, 7, 4);
             card(Card::korvaD1, {1, 0, 3, 0, 1.5f});
         },
         1, "THE INCIDENT WAVES ARE USED"},
        {[] { rewrite(Card::korvaA1, 7, 2); }, 1, "GLOBAL RESPONSE FILES OF THIS FORM CAN NOT BE WRITTEN."},
        {[&] {
             with_members();
             rewrite(Card::korvaA1, 1, 2);
             rewrite(Card::korvaA1, 7, 2);
             card(Card::korvaD1, {1, 0, 3, 0, 1.5f});
         },
         1, "NO GLOBAL RESPONSE FILE IS WRITTEN FOR A MORISON MODEL"},
        {[] { rewrite(Card::korvaA8, 4, 4); }, 1, "A MASS MODEL IS DEFINED, BUT NOT USED"},
        {[] {
             card(Card::korvaB2, {5, 1, 0, 0, 1, 0, 1, 0, 11});
         },
         1, "MEMBERS, LINES AND LEGS (korvaB2, korvaB3) ARE NOT USED."},
        {[&] {  // a structure of members alone
             with_members();
             rewrite(Card::HYDMODID, 3, 1);
             card(Card::HYDRESLT, {1, 1, 40, 0, 0, 0, 1});
         },
         1, "HYDRESLT IS NOT USED. IT NEEDS A PANEL MODEL."},
        {[] { rewrite(Card::korvaA2, 7, -4); }, 1, "THE HEIGHT OF THE INPUT'S ZERO IN korvaA2 IS NOT USED"},
        {[] { rewrite(Card::korvaA2, 19, 1); }, 1, "THE CURRENT IN korvaA2 IS NOT USED."},
        {[] {
             // The last 16 values are a matrix, column by column. The x axis stays while y and z
             // turn by about 8 degrees (0.14 / 0.99), which is heel and not heading.
             card(Card::HYDSTRID, {1, 10, 0, 0, 0, 0, 1, 0, 0, 0, 0, 0.99f, 0.14f, 0, 0, -0.14f, 0.99f, 0, 0, 0, 0, 1});
         },
         1, "OF HYDSTRID ONLY ORIGIN AND HEADING COUNT."},
        {[] {
             // Here x and y turn by the same angle about the vertical. That is a heading, so
             // nothing is reported.
             card(Card::HYDSTRID, {1, 10, 0, 0, 0, 0, 0.99f, 0.14f, 0, 0, -0.14f, 0.99f, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1});
         },
         0, "NO INCONSISTENCIES"},
        {[&] {
             with_members();
             rewrite(Card::korvaA1, 7, 4);
             card(Card::korvaD1, {1, 1, 3, 0, 1.5f});
             card(Card::korvaD3, {0, 1, 0, 0});
         },
         2, "THE CURRENT IN korvaD3 IS NOT USED. IT NEEDS TWO LEVELS."},
        {[&] {
             with_members();
             for (int i = 0; i < 2; ++i) card(Card::korvaD1, {1, 1, 3, 0, 1.5f});
             card(Card::korvaD3, {0, 1, 0, 1});
             card(Card::korvaD3, {-9, 0, 0, 0});
         },
         0, "NON-LINEAR DRAG FORMULATION IS USED IN THE"},
        {[&] {
             with_members();
             card(Card::korvaD1, {1, 1, 3, 0, 1.5f});
             card(Card::korvaD3, {0, 1, 0, 1});
             // This level has 0 in field 4 against the 1 of the first, and 1 in field 2. In the
             // case before, where field 2 of the second level is 0, the same difference in field 4
             // passes.
             card(Card::korvaD3, {-9, 1, 0, 0});
         },
         1, "FIELD 4 OF THE FIRST korvaD3 COUNTS FOR THE CURRENT AT ALL LEVELS."},
        {[] {
             rewrite(Card::korvaA1, 13, 3);
             // Field 26 is roll. The check takes fields 5, 12, 19, 26, 33 and 40, steps of seven
             // along the diagonal of a 6 by 6 matrix that begins in field 5, and the fourth of
             // them is 5 + 3 * 7.
             rewrite(Card::HYDCRDM, 26, 0.05f);
         },
         1, "THE ROLL DAMPING IN HYDCRDM IS NOT USED."},
        {[] {
             rewrite(Card::korvaA1, 18, 1);
             rewrite(Card::korvaA2, 19, -1);
         },
         1, "THE CURRENT IN korvaA2 IS NOT USED."},
        {[] {
             card(Card::HYDGLPR, {0, 1});
             card(Card::HYDDUMP, {0, 1});
         },
         2, "NUMERIC OUTPUT FILES CAN NOT BE WRITTEN (HYDGLPR)."},
        {[] {
             card(Card::W1MATRIX, {1, 1, 1, 0, 34});
         },
         0, "ADDITIONAL RESTORING OR DAMPING MATRICES OF BODIES ARE GIVEN (W1MATRIX)"},
        {[] {
             rewrite(Card::korvaA1, 1, 3);
             rewrite(Card::korvaA1, 6, 9);  // loads on the shells of T1.FEM
             rewrite(Card::korvaA8, 3, 1);
             card(Card::HYDTDENS, {2, 1, 0, 2, 800});
         },
         1, "THE LIQUID (HYDLIF)."},
        {[&] {  // members have all of the sea
             with_members();
             rewrite(Card::korvaA1, 1, 3);
             rewrite(Card::korvaA1, 6, 1);
             rewrite(Card::korvaA1, 11, 1000);
             rewrite(Card::korvaA8, 3, 1);
             card(Card::korvaC2, {1, 1, 1, 1, 1, 0, 1});
             card(Card::HYDTDENS, {2, 1, 0, 2, 800});
         },
         1, "THE LIQUID (FIELD 6 OF korvaA1)."},
        {[] {  // drift by pressures from kept potentials, on file alone
             rewrite(Card::korvaA1, 2, 300);
             rewrite(Card::korvaA1, 4, 1);
             rewrite(Card::korvaA1, 7, 4);
             rewrite(Card::korvaA1, 8, 0);
         },
         0, "NO INCONSISTENCIES"},
        {[] { load_one_of_two(1); }, 0, "NO INCONSISTENCIES"},
        {[] { load_one_of_two(7); }, 1, "THE LOADS INTERFACE FILES HAVE THE LOADS ON BODY 1 ALONE."},
        {[] {  // two ships of one structure
             load_one_of_two(1);
             card(Card::HYDMODID, {2, int(Model::structure), 1});
         },
         1, "THE LOADS INTERFACE FILES HAVE THE LOADS ON BODY 1 ALONE."},
    };
    for (const auto& c : cases) {
        const Checked result = check(c.change);
        EXPECT_EQ(result.found.errors(), 0) << result.printed;
        EXPECT_EQ(result.found.warnings, c.warnings) << c.text;
        EXPECT_EQ(result.printed.find("PANEL PRESSURES"), std::string::npos) << c.text;
        EXPECT_NE(result.printed.find(c.text), std::string::npos) << c.text;
    }
}

TEST(ControlCheck, DoubtsWhatMayNotBeMeant) {
    const auto strips = [] { card(Card::HYDSROLL, {0, -1, 2, 0, 0, 4, 5, -5, 10, 10, 0.5f, 0.5f}); };
    // The amplitude is meant in degrees. 0.08 would be a common 4.6 degrees if it were in radians
    // and is doubted, while 0.3 and 5 pass.
    const auto roll = [&](real amplitude) {
        strips();
        card(Card::HYDCROLL, {0, 2, 1.19e-6f, 0, 2, 0, 0, amplitude});
    };
    const auto place = [](real height) {  // beside a HYDMODID without a matrix
        rewrite(Card::korvaA2, 12, 1);
        rewrite(Card::korvaA2, 15, height);
    };
    // Writes one HYDDIR record per weight, with headings 30 degrees apart. Values in braces are
    // evaluated from left to right, so `number` is raised before the heading is taken from it: the
    // first record has the number 1 and the heading 0.5235988.
    const auto seas = [](std::initializer_list<real> weights) {
        rewrite(Card::korvaA1, 13, 2);
        rewrite(Card::korvaA8, 1, 1);
        real number = 0;
        for (const real weight : weights) card(Card::HYDDIR, {++number, 0.5235988f * number, weight, 2, 5, -10});
    };
    // Runs box_cards a second time, with an empty list of periods. This depends on ACDTAB, the
    // first call in it, to drop the two waves stored before.
    const auto without_waves = [](real analysis) {
        box_cards({});
        rewrite(Card::korvaA1, 1, analysis);
    };
    // Gives `steps` phases from `first` on, `step` apart. A step of 90 is taken for degrees;
    // fourteen steps of 1.0472, a sixth of a turn, pass although they go round more than twice.
    const auto phases = [](real steps, real first, real step) {
        rewrite(Card::korvaA1, 3, 2);
        card(Card::korvaD1, {1, 0, steps, first, step});
    };
    // Field 12 of korvaA1 puts the damping in `fields` in place of the computed one, so a record
    // of zeros leaves none at all and is doubted.
    const auto replace_damping = [](Card card_given, std::vector<real> fields) {
        rewrite(Card::korvaA1, 12, 1);
        card(card_given, fields);
    };
    /// Three records korvaB3, and anchor lines that have these.
    const auto moor = [](std::initializer_list<real> lines) {
        rewrite(Card::korvaA8, 1, 1);
        for (const real number : {11, 12, 13}) {
            std::vector<real> properties{number, 0, 0, 0, 0, 1e5f, 5e4f, 1e4f, 0.785f, number / 10};
            properties.resize(23);
            properties[22] = real(MemberType::mooring);
            card(Card::korvaB3, properties);
        }
        real number = 0;
        for (const real properties : lines) card(Card::korvaB2, {5, ++number, 0, 0, number, 0, number, 0, properties});
    };
    /// A mass of 1000 t in two ships, with these entries of the first one changed.
    const auto mass = [](std::initializer_list<std::tuple<int, int, real>> changes) {
        load_one_of_two(1);
        // The matrix is stored column by column behind six fields, counting the length that `card`
        // puts in front. Entry 1,1 is field 6 * 1 + 1 = 7, and 2,4 is 6 * 4 + 2 = 26.
        for (const auto& [i, j, value] : changes) rewrite(Card::W1MATRIX, 6 * j + i, value);
    };
    /// A joint half way between two ships that stand 30 m apart along x, with `slip` made in its four matrices.
    const auto joint = [](const std::function<void(int moving, int feeling, Mat6&)>& slip, real kind = 34) {
        load_one_of_two(1);
        for (const int moving : {1, 2})
            for (const int feeling : {1, 2}) {
                // When the other ship moves, a ship feels the opposite of what its own motion
                // gives it. The two forces cancel when both ships move together, and this is the
                // balance that the check looks for.
                const real k = moving == feeling ? 1e9f : -1e9f;
                // The second ship stands 30 m further along x, so the joint is 15 m ahead of one
                // origin and 15 m behind the other.
                const real from = moving == 1 ? 15 : -15, to = feeling == 1 ? 15 : -15;  // the joint's x in each ship
                Mat6 m;
                m(0, 0) = m(1, 1) = m(2, 2) = k;
                // Columns belong to the ship that moves and rows to the one that feels. A rotation
                // of the first therefore takes the lever `from`, and a moment on the second takes
                // `to`.
                m(1, 5) = k * from, m(2, 4) = -k * from;
                m(5, 1) = k * to, m(4, 2) = -k * to;
                // Both levers count here: 1e9 * 15 * 15 for a ship by itself and -1e9 * 15 * -15
                // for the pair, 2.25e11 each time.
                m(4, 4) = m(5, 5) = k * from * to;
                slip(moving, feeling, m);
                std::vector<real> fields{real(10 * moving + feeling), real(moving), real(feeling), 0, kind};
                fields.insert(fields.end(), m.a.begin(), m.a.end());
                card(Card::W1MATRIX, fields);
            }
    };
    /// Holds a ship to the ground.
    const auto moored = [](real body, real translations, real rotations) {
        // To be called after `joint` or load_one_of_two, since these start the records over. Steps
        // of seven behind the five leading fields follow the diagonal.
        std::vector<real> fields{30 + body, body, body, 0, 34};
        fields.resize(5 + 36);
        for (int i = 0; i < 6; ++i) fields[5 + 7 * i] = i < 3 ? translations : rotations;
        card(Card::W1MATRIX, fields);
    };
    const struct {
        std::function<void()> change;
        std::string_view doubt;  ///< none of what can be meant as it is
    } cases[] = {
        {[&] {  // 1,2 from another program
             mass({{1, 5, -2e6f}, {5, 1, -2e6f}, {2, 4, 2e6f}, {4, 2, 2e6f}, {1, 2, 10}});
         },
         ""},
        {[&] {
             mass({{1, 5, -2e6f}, {5, 1, -2e6f}, {2, 4, 2e6f}, {4, 2, -2e6f}});
         },
         "IN THE MASS OF BODY   1 (W1MATRIX) 2,4 AND 4,2 ARE NOT THE SAME."},
        {[&] {
             // Symmetric, but both levers have the same sign. A centre of gravity 2 m below the
             // origin gives 1,5 = 1e6 * -2 and 2,4 = 1e6 * 2.
             mass({{1, 5, -2e6f}, {5, 1, -2e6f}, {2, 4, -2e6f}, {4, 2, -2e6f}});
         },
         "1,5 IS NOT MINUS 2,4."},
        {[&] {  // with added mass in sway
             // 3e6 / 1.5e6 in sway is again a lever of 2 m, like 2e6 / 1e6 in surge, so the
             // unequal entries agree.
             mass({{1, 5, -2e6f}, {5, 1, -2e6f}, {2, 4, 3e6f}, {4, 2, 3e6f}, {2, 2, 1.5e6f}});
         },
         ""},
        {[&] {
             mass({{3, 3, 1e5f}});
         },
         "3,3 IS BELOW 1,1"},
        {[&] { joint([](int, int, Mat6&) {}); }, ""},
        {[&] {
             joint(
                 [](int moving, int feeling, Mat6& m) {
                     if (moving < feeling) m = {};
                 },
                 35);
         },
         "DAMPERS (W1MATRIX): BODY   1 MUST FEEL OF   2 WHAT   2 FEELS OF   1."},
        {[&] {  // a fender between their ends, whose shear pushes both ships the same way
             joint([](int moving, int feeling, Mat6& m) {
                 m = {};
                 m(0, 0) = moving == feeling ? 1.5e6f : -1.5e6f;
                 m(1, 1) = m(2, 2) = 1e6f;
             });
         },
         "OTHER BODIES MUST BE PULLED THE WAY IN WHICH BODY   1 MOVES."},
        {[&] {  // control that takes some of the water's stiffness away
             joint([](int moving, int feeling, Mat6& m) {
                 m = {};
                 m(2, 2) = moving == feeling ? -2e5f : 2e5f;
             });
         },
         ""},
        {[&] {  // a joint against turning, with what another program has for zero
             joint([](int moving, int feeling, Mat6& m) {
                 m = {};
                 m(0, 0) = 1e3f;
                 m(4, 4) = moving == feeling ? 1e10f : -1e10f;
             });
         },
         ""},
        {[&] {  // the first ship is turned by 180 degrees, its matrices aren't
             joint([](int, int, Mat6&) {});
             // Fields 8 and 13 are the cosines of x and y, so -1 in both turns the ship about the
             // vertical. Its x and y then point the other way, while the signs in the joint's
             // matrices still fit the old axes.
             for (const int cosine : {8, 13}) rewrite(Card::HYDSTRID, cosine, -1);
         },
         "OTHER BODIES MUST BE PULLED THE WAY IN WHICH BODY   1 MOVES."},
        {[&] {
             joint([](int moving, int feeling, Mat6& m) {
                 if (moving == 2 && feeling == 2) m = {};
             });
         },
         "WHAT BODY   2 FEELS OF ITSELF DOES NOT BALANCE"},
        {[&] {
             joint([](int moving, int feeling, Mat6& m) {
                 if (moving == 1 && feeling == 1) m = -m;
             });
             moored(1, 1e7f, 1e9f);
         },
         "WHAT BODY   1 FEELS OF ITSELF DOES NOT BALANCE"},
        {[&] {  // a lever has the wrong sign
             joint([](int moving, int feeling, Mat6& m) {
                 // Both entries change together, so the matrix stays symmetric. The slip shows
                 // against what ship 2 feels when ship 1 moves, and the mooring of 1e7 is too weak
                 // to account for it.
                 if (moving == 2 && feeling == 2) m(1, 5) = -m(1, 5), m(5, 1) = -m(5, 1);
             });
             moored(2, 1e7f, 1e9f);
         },
         "WHAT BODY   2 FEELS OF ITSELF DOES NOT BALANCE"},
        {[&] {
             load_one_of_two(1);
             moored(1, 1e7f, 1e9f);
             // A spring to the ground of -1e7 drives the ship away from its place, and no matrix
             // between the two ships balances it.
             moored(2, -1e7f, 1e9f);
         },
         "WHAT BODY   2 FEELS OF ITSELF IS NOT SYMMETRIC, OR PUSHES IT ON."},
        {[&] {  // the second ship is a quay
             joint([](int, int, Mat6&) {});
             // 1e14 to the ground stands against 1e9 in the joint. More stiffness in a ship's own
             // matrix than the joint explains is taken as a mooring, even when it is 100,000 times
             // larger.
             moored(2, 1e14f, 1e18f);
         },
         ""},
        {[&] {  // a hawser of 20 m with a pull of 1 MN
             joint([](int moving, int feeling, Mat6& m) {
                 // The rope is fastened 5 m from each origin, on the sides that face each other:
                 // 30 - 5 - 5 = 20 m.
                 const real from = moving == 1 ? 5 : -5, to = feeling == 1 ? 5 : -5;
                 // from * to is 25 for a ship by itself and -25 for the pair, so `sign` is 1 or
                 // -1. The pull over the length gives a sideways stiffness of 1e6 / 20 = 5e4.
                 const real sign = from * to / 25, pull = 1e6f, sideways = sign * pull / 20;
                 m = {};
                 m(0, 0) = sign * 1e6f;
                 m(1, 1) = m(2, 2) = sideways;
                 m(1, 5) = sideways * from, m(2, 4) = -sideways * from;
                 m(5, 1) = sideways * to, m(4, 2) = -sideways * to;
                 // The first part is 5e4 * 25 = 1.25e6 in all four matrices. A ship that turns
                 // also swings its own end of the rope against the pull, which adds 5 * 1e6 to its
                 // own matrix.
                 m(4, 4) = m(5, 5) = sideways * from * to + (moving == feeling ? 5 * pull : 0);
             });
         },
         ""},
        {[&] {  // chains at a bow 2 m above the water, whose pull takes all of their stiffness in roll and pitch
             joint([](int moving, int feeling, Mat6& m) {
                 m = {};
                 if (moving == 2 || feeling == 2) return;
                 m(0, 0) = m(1, 1) = 1e5f;
                 m(0, 4) = m(4, 0) = 2e5f;
                 // 2e5 is 1e5 times the height of 2 m. Entries 4,4 and 5,5 stay 0, where the
                 // springs without the pull would give 1e5 * 2 * 2 = 4e5.
                 m(1, 3) = m(3, 1) = -2e5f;
             });
         },
         ""},
        {[&] {  // row by row
             // A ship's own matrix is symmetric and stays the same. In what ship 2 feels of ship
             // 1, 2,6 is -1.5e10 and 6,2 is 1.5e10; these change places, and the pair no longer
             // balances.
             joint([](int, int, Mat6& m) { m = transpose(m); });
         },
         "WHAT BODY   1 FEELS OF ITSELF DOES NOT BALANCE"},
        {[] {
             rewrite(Card::korvaA8, 1, 1);  // members, but no lines
             card(Card::W1MATRIX, {1, 1, 1, 0, 32, 1e5f});
         },
         "W1MATRIX OF KIND 32 IS NOT USED."},
        {[] {
             card(Card::W1MATRIX, {1, 1, 1, 0, 32});
         },
         ""},
        {[] {
             // Differs from the box's record in field 6, 20 against 1000, so it matters which one
             // counts. The next case repeats the box's values and passes.
             card(Card::korvaA2, {10, 0, 0, 0, 1025, 20, 0, 0, 0, 9.80665f});
         },
         "korvaA2 THE FIRST COUNTS."},
        {[] {
             card(Card::korvaA2, {10, 0, 0, 0, 1025, 1000, 0, 0, 0, 9.80665f});
         },
         ""},
        {[] {
             card(Card::HYDDIR, {1, 0, 1});
         },
         "korvaA4 IS NOT USED."},
        {[] {
             card(Card::korvaA5, {62.4311f, 0, 1});
         },
         "HYDWAVE IS NOT USED."},
        {[] {  // the same waves
             // 62.4 and 249.7 m are the lengths of the box's two periods within rounding, so it
             // makes no difference which records are used.
             for (const real length : {62.4f, 249.7f}) card(Card::korvaA5, {length, 0, 1});
         },
         ""},
        {[&] {
             mass({});
             card(Card::korvaA3, {0, 0, 0, 7, 7, 7, 0, 0, 0, 1.1e6f});
         },
         "THE MASS IN korvaA3 IS NOT USED."},
        {[] {
             card(Card::HYDMOTI, {1, 1});
         },
         "HYDMOTI IS NOT USED."},
        {[] {
             rewrite(Card::korvaA8, 1, 1);
             card(Card::HYDMODID, {1, 2, 5});
         },
         "T5.FEM IN HYDMODID IS NOT USED, BUT T1.FEM IN korvaA8."},
        {[] { rewrite(Card::korvaA1, 13, 1); }, "NO DRAG IS LINEARISED"},
        {[] {
             card(Card::HYDPOTT, {1});
             card(Card::HYDPOTT, {1});
         },
         "OF SEVERAL RECORDS HYDPOTT NONE COUNTS."},
        {strips, "HYDSROLL IS NOT USED. IT NEEDS HYDCROLL."},
        {[&] {
             roll(5);
             rewrite(Card::korvaA1, 13, 1);
         },
         ""},
        {[&] { roll(0.08f); }, "ROLL AMPLITUDES IN HYDCROLL ARE GIVEN IN DEGREES."},
        {[&] { roll(0.3f); }, ""},  // in a mild sea
        {[&] {
             roll(5);
             rewrite(Card::HYDSROLL, 5, 30);  // a place, where types belong
         },
         "HYDSROLL HAS STRIPS OF UNKNOWN TYPE OR WITHOUT LENGTH."},
        {[] {
             card(Card::HYDMODID, {2, 1, 2});
         },
         "HYDMODID OF BODY   2 IS NOT USED."},
        {[&] { place(-5); }, "THE PLACE OF THE MODEL IN korvaA2 (FIELDS 12 TO 18) IS NOT USED"},
        {[&] { place(0); }, ""},
        {[] {
             card(Card::korvaA6, {7, 4});
         },
         "SECTION   7 HAS NO DIRECTION"},
        {[] { rewrite(Card::HYDCRDM, 26, 5); }, "HYDCRDM GIVES MORE THAN THE CRITICAL DAMPING."},
        {[] { rewrite(Card::HYDCRDM, 22, 0.05f); }, "OF HYDCRDM ONLY FIELDS 5, 12, 19, 26, 33 AND 40 COUNT."},
        {[] { rewrite(Card::HYDCRDM, 1, 0.05f); }, "OF HYDCRDM ONLY FIELDS 5, 12, 19, 26, 33 AND 40 COUNT."},
        {[&] { replace_damping(Card::HYDCRDM, std::vector<real>(26, 0)); },
         "ALL DAMPING THAT KORVA COMPUTES IS LEFT OUT"},
        {[&] {
             replace_damping(Card::HYDCRDM, {});
             rewrite(Card::HYDCRDM, 19, 0.1f);
         },
         ""},
        {[&] {
             replace_damping(Card::HYDDMP, {0, 0, 0, 0, 1e5f});
         },
         ""},
        {[&] {
             replace_damping(Card::W1MATRIX, {1, 1, 1, 0, 35, 1e5f});
         },
         ""},
        {[&] {
             // Three lines for three records, yet 12 is used twice and 13 not at all. Two lines
             // leave 13 over without sharing, and four lines can't avoid sharing; neither of those
             // cases below is doubted.
             moor({11, 12, 12});
         },
         "korvaB3 NO.  13 IS NOT USED, BUT ANCHOR LINES SHARE ANOTHER ONE."},
        {[&] {
             moor({11, 12});
         },
         ""},
        {[&] {
             moor({11, 11, 12, 12});
             rewrite(Card::korvaA1, 4, 1);  // drift by pressures
         },
         ""},
        {[] {
             rewrite(Card::korvaA1, 4, 1);
             rewrite(Card::korvaA8, 1, 1);
             std::vector<real> ball{1};
             ball.resize(23, 1);
             card(Card::korvaB3, ball);
         },
         "THERE ARE PARTS OF THE MODEL SUBJECT TO ONLY MORISON FORCES."},
        {[&] {
             seas({50, 50});
         },
         "THE WEIGHTS OF A SHORT-CRESTED SEA IN HYDDIR DO NOT ADD UP TO 1."},
        {[&] {
             // A weight of 1 makes a heading a sea by itself, so the weights of 0.2 are doubted.
             // Two weights of 1, as in the next case, are two seas.
             seas({1, 0.2f, 0.2f});
         },
         "EACH HEADING IN HYDDIR IS A SEA OF ITS OWN"},
        {[&] {
             seas({1, 1});
         },
         ""},
        {[&] {
             // The sum is 0.99, so weights that were rounded pass.
             seas({0.08f, 0.25f, 0.33f, 0.25f, 0.08f});
         },
         ""},
        {[&] { without_waves(2); }, "NO WAVES ARE GIVEN IN HYDWAVE."},
        {[&] { without_waves(1); }, ""},
        {[&] {  // loads at rest alone
             without_waves(3);
             rewrite(Card::korvaA9, 3, 3);
         },
         ""},
        {[&] { phases(4, 0, 90); }, "PHASES IN korvaD1 ARE GIVEN IN RADIANS."},
        {[&] { phases(14, 0, 1.0472f); }, ""},
    };
    for (const auto& c : cases) {
        const Checked result = check(c.change);
        // Where no doubt is expected, the search for an empty text succeeds at once and the count
        // of 0 carries the case. Otherwise one warning is allowed, and the text shows that it is
        // the right one.
        EXPECT_EQ(result.found.warnings, c.doubt.empty() ? 0 : 1) << c.doubt << result.printed;
        EXPECT_NE(result.printed.find(c.doubt), std::string::npos) << c.doubt;
    }
}

TEST(ControlCheck, MissesTheRecordsThatEveryRunNeeds) {
    RunStore run;
    ACDTAB();
    Findings found;
    EXPECT_EQ(EXECHK(found).code, -5);
    EXPECT_NE(run.printed().find("RECORD korvaA9 IS MISSING."), std::string::npos);
}

TEST(ControlCheck, LeavesLongWavesOfADualModelToMorisonsEquation) {
    const Checked dual = check([] {
        // The box's waves are 62.4 m and 249.7 m long, one on each side of this limit.
        rewrite(Card::korvaA1, 11, 100);  // metres; a wave of 8 s in deep water
        rewrite(Card::korvaA8, 1, 1);
        card(Card::korvaC2, {1, 1, 1, 1, 1, 0, 1});
    });
    // The periods stand on the line below their heading, behind 62 blanks, so the search also
    // proves in which list a wave is.
    EXPECT_NE(dual.printed.find("RADIATION-DIFFRACTION AND MORISON THEORY             :\n" + std::string(62, ' ') +
                                "  6.3246"),
              std::string::npos);
    EXPECT_NE(dual.printed.find("TREATED BY MORISON THEORY:\n" + std::string(62, ' ') + " 12.6491"), std::string::npos);
}

TEST(ControlCheck, HandsOldCodesOnAsNewOnes) {
    RunStore run;
    box_cards();
    // The check writes 200 over this 4. The 3 in korvaA9 comes back as -1 in field 8 of HYDLIF, a
    // record that the box doesn't have.
    rewrite(Card::korvaA1, 2, 4);
    rewrite(Card::korvaA9, 3, 3);
    Findings found;
    ASSERT_TRUE(EXECHK(found).done());
    EXPECT_EQ(control(Card::korvaA1).whole(2), 200);
    EXPECT_EQ(control(Card::HYDLIF).whole(8), -1);  // waves are left out, still water isn't
    EXPECT_EQ(control(Card::HYDLIF).whole(6), 0);
    EXPECT_EQ(INTCOM(Integer::load_case_code), 3);
    EXPECT_EQ(INTCOM(Integer::mass_code), 2);
    EXPECT_EQ(INTCOM(Integer::potential_theory), 1);

    // What is below -1 leaves load cases out, too.
    const struct { int field, code; } left_out[] = {{8, 3}, {6, 1}};
    for (const auto& [field, code] : left_out) {
        // The check before has left -1 in this field; unless it is cleared, the second round would
        // leave out both kinds of load.
        rewrite(Card::HYDLIF, 8, 0);
        rewrite(Card::HYDLIF, field, -2);
        ASSERT_TRUE(EXECHK(found).done());
        EXPECT_EQ(control(Card::HYDLIF).whole(field), -1);
        EXPECT_EQ(INTCOM(Integer::load_case_code), code);
    }
}

}  // namespace
}  // namespace korva
