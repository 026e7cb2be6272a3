// The run summary of the files for other programs: global responses, and loads for structural analyses.
#include "korva/input/control/control_records.h"
#include "korva/input/control/run_summary.h"
#include "korva/store/report.h"

namespace korva {

namespace {

// Describes the files that a run leaves for other programs. print_result_files is the way in: it
// reports the global response file and the load files, then the details of the load transfer if
// ISES is positive, the mooring forces if there are korvaB2 records, and last two optional numeric
// outputs. Each helper reads its switches from ControlData, prints the matching sentence or counts
// an input error, and returns, so one wrong switch does not hide the state of the others.
void print_response_file(const ControlData& d, CheckCounts& counts) {
    // Shared by the codes that name a file format inside the sentence. For IGRIF = 2 it writes
    // GLOBAL RESPONSE INTERFACE FILE (GRIF) IS GENERATED. ( IGRIF = 2 ). The four A fields take
    // the three parts of the sentence and the label, and I2 takes the value.
    const auto file = [&](std::string_view form) {
        print_file().write("(12X,A,A,A,A,I2,A)", "GLOBAL RESPONSE INTERFACE FILE (", form, ") IS GENERATED",
                           ". ( IGRIF =", d.IGRIF, " )");
    };
    switch (d.IGRIF) {
        case 0:
            return say({"NO TRANSFER OF GLOBAL RESPONSE DATA."}, {"IGRIF", 0});
        case 1:
            return say({"GLOBAL RESPONSE FILE FOR QB5296 IS GENERATED."}, {"IGRIF", 1});
        case 2:
            return file("GRIF");
        // Code 3 stands for codes 1 and 2 together, so both sentences are printed with a blank
        // line between them.
        case 3:
            say({"GLOBAL RESPONSE FILE FOR QB5296 IS GENERATED."}, {"IGRIF", 3});
            empty_lines(1);
            return file("GRIF");
        case 4:
            return file("KIF");
        case 5:
            return file("KIU");
        case 6:
            return file("KIZ");
        default:
            input_error(counts, {"FIELD 7 OF korvaA1:", "RESPONSE TRANSFER PARAMETER IN ERROR",
                                 "( IGRIF IS LESS THAN 0 OR GREATER THAN 6 )"});
    }
}

void print_load_files(const ControlData& d, CheckCounts& counts) {
    const Switch chosen{"ISES", d.ISES};
    constexpr std::string_view containing = "LOADS INTERFACE FILES CONTAINING LOADS FOR ";
    switch (d.ISES) {
        case 0:
            return say({"NO LOAD FILES ARE GENERATED."}, chosen);
        case 1:
            // The beam sentence needs a Morison model. Without one, ISES = 1 prints nothing here
            // and is not an error.
            if (d.morison_model) say({containing, "STRUCTURAL ANALYSIS OF A BEAM MODEL IS GENERATED"}, chosen);
            return;
        case 2:
            return say({containing, "STRUCTURAL ANALYSIS OF A COMPOSIT MODEL ARE ", "GENERATED."}, chosen);
        case 9:
            return say({containing, "STRUCTURAL ANALYSIS OF A SHELL/SOLID MODEL ARE ", "GENERATED."}, chosen);
        default:
            input_error(counts, {"FIELD 6 OF korvaA1:", "LOAD TRANSFER PARAMETER IN ERROR",
                                 "( ISES IS NOT EQUAL TO 0, 1, 2 OR 9 )"});
    }
}

void print_load_cases(const ControlData& d, CheckCounts& counts) {
    const Switch chosen{"IDYNLO", d.IDYNLO};
    switch (d.IDYNLO) {
        // 0 and 2 transfer the same load cases and share the sentence, but they are not the same
        // everywhere: print_load_transfer announces the BALDIX file for 2 and not for 0.
        case 0:
        case 2:
            return say({"BOTH STATIC AND DYNAMIC LOADCASES ARE TRANSFERRED", "FOR STRUCTURAL ANALYSIS."}, chosen);
        case 1:
            return say({"DYNAMIC LOADCASES ONLY ARE TRANSFERRED FOR ", "STRUCTURAL ANALYSIS."}, chosen);
        case 3:
            return say({"STATIC LOADCASES ONLY ARE TRANSFERRED FOR ", "STRUCTURAL ANALYSIS."}, chosen);
        default:
            input_error(counts, {"FIELD 3 OF korvaA9:", "LOAD CASE PARAMETER IN ERROR",
                                 "( IDYNLO IS LESS THAN 0 OR GREATER THAN 3 )"});
    }
}

void print_load_symmetry(int x, int y, CheckCounts& counts) {
    // The order matters, as the entries are picked by a computed index: the code for X=0 moves it
    // by one and the code for Y=0 by two.
    constexpr std::string_view about_both[] = {"LOADS SYMMETRIC ABOUT X=0 AND Y=0, ARE GENERATED.",
                                               "LOADS SYMMETRIC ABOUT Y=0 AND ANTISYMMETRIC ABOUT X=0, ARE GENERATED.",
                                               "LOADS ANTISYMMETRIC ABOUT Y=0 AND SYMMETRIC ABOUT X=0, ARE GENERATED.",
                                               "LOADS ANTISYMMETRIC ABOUT X=0 AND Y=0 ARE GENERATED."};
    // Without a positive code no symmetric loads are asked for and nothing is printed. Two
    // negative codes also end here, without an error.
    if (x <= 0 && y <= 0) return;
    if (x == 3 && y == 3) return say({about_both[0], about_both[1], about_both[2], about_both[3]});
    const auto one_kind = [](int code) { return code == 1 || code == 2; };
    // Code 1 is symmetric and 2 antisymmetric, so x = 2 and y = 1 give 1 + 0 = 1, symmetric about
    // Y=0 and antisymmetric about X=0. The test on both codes keeps the index between 0 and 3.
    if (one_kind(x) && one_kind(y)) return say({about_both[(x - 1) + 2 * (y - 1)]});
    // What is left with two nonzero codes is a pair that cannot be combined, such as 3 with 1, or
    // 1 with a negative code.
    if (x != 0 && y != 0)
        return input_error(counts, {"FIELDS 2 AND 3 OF HYDLIF:", "SPECIFICATION OF BOUNDARY CONDITIONS IN ERROR."});
    // One of the codes is 0 by now, so the sum is simply the other one, and testing x tells which
    // plane it belongs to. For x = 0 and y = 2 the sum is 2 and the text names Y=0. A code of 4 or
    // more ends in the error.
    switch (x + y) {
        case 1:
        case 3:
            return say({x ? "LOADS SYMMETRIC ABOUT X=0, ARE GENERATED." : "LOADS SYMMETRIC ABOUT Y=0, ARE GENERATED."});
        case 2:
            return say(
                {x ? "LOADS ANTISYMMETRIC ABOUT X=0, ARE GENERATED." : "LOADS ANTISYMETRIC ABOUT Y=0, ARE GENERATED."});
        default:
            input_error(counts, {"FIELDS 2 AND 3 OF HYDLIF:", "BOUNDARY CONDITION PARAMETER IN ERROR.",
                                 "( ISYMX OR ISYMY IS LESS THAN 0 OR GREATER THAN 3 )"});
    }
}

void print_inertia(const ControlData& d) {
    const int accelerations = d.load_switches[load_switch::accelerations];
    // Inertia belongs to the dynamic load cases, so there is nothing to tell when IDYNLO is 3,
    // static cases only, or when d.moves() is false.
    if (d.IDYNLO >= 3 || !d.moves()) return;
    if (d.mass == MassCode::morison_model) return say({"INERTIA LOADS ARE INCLUDED IN THE DYNAMIC LOADCASES."});
    // The same value in both switches means that accelerations go into the load cases together
    // with the waves. Only when the values differ are they left out, if negative, or written
    // separately.
    if (d.load_switches[load_switch::waves] == accelerations)
        return say({"ACCELERATIONS ARE INCLUDED IN THE DYNAMIC LOADCASES."});
    if (accelerations < 0) return;
    // The acceleration code divides at 20: 19 still means rigid body accelerations, and 20 means
    // nodal ones.
    say({d.acceleration_code < 20 ? "RIGID BODY ACCELERATIONS ARE WRITTEN SEPARATELY"
                                  : "NODAL ACCELERATIONS ARE WRITTEN SEPARATELY",
         "TO THE LOADS INTERFACE FILES."});
}

void print_added_mass_transfer(const ControlData& d, CheckCounts& counts) {
    if (d.IADDMA == 0)
        say({"NO ADDED MASS IS TRANSFERRED TO THE LOADS FILES."}, {"IADDMA", 0});
    else if (d.IADDMA == 1)
        say({"ADDED MASS IS TRANSFERRED TO THE LOADS FILES.", "(BEMASS-CARDS ARE WRITTEN TO THE LOADS INTERFACE",
             "FILES.)"},
            {"IADDMA", 1});
    else
        input_error(counts, {"FIELD 2 OF korvaA9:", "ADDED MASS TRANSFER PARAMETER IN ERROR.",
                             "( IADDMA IS LESS THAN 0 OR GREATER THAN 1 )"});
}

void print_inertia_relief(const ControlData& d, CheckCounts& counts) {
    const Switch chosen{"INERT", d.INERT()};
    switch (d.INERT()) {
        case 0:
        case 1:
            // The digit alone does not settle the matter: for both 0 and 1 the sentence follows
            // relieves_inertia().
            if (d.relieves_inertia())
                return say({"INERTIA RELIEF CALCULATION IS PERFORMED TO", "ENFORCE EQUILIBRIUM OF TRANSFERRED LOADS."},
                           chosen);
            say({"NO INERTIA RELIEF CALCULATION IS PERFORMED."}, chosen);
            // Said only when there is no inertia relief, since the branch above has returned
            // otherwise.
            if (d.leaves_out_gravity()) say({"FLUCTUATING GRAVITY IS SWITCHED OFF"}, {"IFLUCT", d.IFLUCT});
            return;
        // A legal value with no text of its own. It needs this case to stay out of the error
        // below.
        case 5:
            return;
        default:
            input_error(counts, {"FIELD 4 OF HYDLIF:", "INERTIA RELIEF PARAMETER IN ERROR.",
                                 "( ITS LAST DIGIT, INERT, IS NOT EQUAL TO 0, 1 OR 5 )"});
    }
}

void print_load_transfer(const ControlData& d, CheckCounts& counts) {
    // Stands before the new heading, so the line is printed under RESULT FILES and not under LOAD
    // TRANSFER.
    if ((d.IDYNLO == 1 || d.IDYNLO == 2) && d.moves()) say({"DATA INTERFACE FILE FOR BALDIX IS WRITTEN."});
    summary_section("LOAD TRANSFER:");
    print_load_cases(d, counts);
    print_load_symmetry(d.ISYMX, d.ISYMY, counts);
    print_inertia(d);
    print_added_mass_transfer(d, counts);
    print_inertia_relief(d, counts);
}

void print_mooring_transfer(const ControlData& d, CheckCounts& counts) {
    const Switch chosen{"IANCOF", d.IANCOF};
    // The value 0 includes mooring forces only if loads are written for beams. Otherwise it gets
    // the same sentence as 1, and the switch beside it shows which was given.
    if (d.IANCOF == 0 && d.loads_on_beams())
        say({"MOORING FORCES ARE INCLUDED IN STATIC AND DYNAMIC", "LOAD CASES (IF MOORING ELEMENTS ARE DEFINED)."},
            chosen);
    else if (d.IANCOF == 0 || d.IANCOF == 1)  // files for shells alone have none
        say({"NO MOORING FORCES ARE INCLUDED IN ANY LOAD CASES."}, chosen);
    else
        input_error(counts, {"FIELD 1 OF korvaA9:", "MOORING RIZEV TRANSFER PARAMETER IN ERROR",
                             "( IANCOF IS LESS THAN 0 OR GREATER THAN 1 )"});
}

/// A switch of a record that may be missing: 0 nothing, 1 what `lines` say.
void print_optional(Card card, Lines lines, std::string_view error, CheckCounts& counts) {
    // A missing record is a normal case, and the test has to come before control(card) asks for
    // one.
    if (count(card) == 0) return;
    const int chosen = control(card).whole(2);
    if (chosen == 1) say(lines);
    if (chosen != 0 && chosen != 1)
        input_error(counts, {"FIELD 2 OF " + std::string(type_of(card).name) + ":", error,
                             "( PARAMETER IS LESS THAN 0 OR GREATER THAN 1 )"});
}

}  // namespace

void print_result_files(const ControlData& d, CheckCounts& counts) {
    summary_section("RESULT FILES:");
    print_response_file(d, counts);
    print_load_files(d, counts);
    // Any positive ISES opens this section, even one that print_load_files has just reported as
    // wrong, such as 5. The transfer switches are thus tested in the same run.
    if (d.ISES > 0) print_load_transfer(d, counts);
    if (count(Card::korvaB2) > 0) print_mooring_transfer(d, counts);
    print_optional(
        Card::HYDDUMP,
        {"DIFFRACTED FLUID VELOCITY AT CENTRE OF EACH", "MORISON SUBELEMENT IS WRITTEN TO A NUMERIC OUTPUT FILE"},
        "DUMP PARAMETER IN ERROR (HYDDUMP)", counts);
    print_optional(Card::HYDGLPR, {"RESULTS WILL BE WRITTEN TO NUMERIC OUTPUT FILES"},
                   "GLOBAL OUTPUT PARAMETER IN ERROR (HYDGLPR)", counts);
}

}  // namespace korva
