/*
 * Numbers the load cases of a superelement type and prints the table of them. Shell and beam
 * numbering both start from the run's counts of headings, waves and time steps and its symmetry
 * code, then set a position for each kind of load; zero means that the kind is absent.
 * LoadCases::number adds to a position the count of wave cases that come before the one asked for.
 * LCTABL goes through headings, waves, conditions and steps in the order of that count.
 */
#include "korva/structloads/load_cases.h"

#include <algorithm>
#include <array>

#include "korva/store/options.h"
#include "korva/store/report.h"

namespace korva {

LoadCaseCode load_case_code() { return LoadCaseCode(INTCOM(Integer::load_case_code)); }

// Packs two symmetry settings into the index of an entry in symmetry_conditions. A setting of 1
// stands for the sign +1, 2 for -1 and 3 for both. So x = 2 with y = 1 gives 1 + 8 = 9, the entry
// {1, -1}; a 3 beside another nonzero setting gives 11, all four pairs of signs.
int LOADCD(int symmetry_x, int symmetry_y) {
    if (symmetry_y == 0) return symmetry_x;
    if (symmetry_x == 0) return symmetry_y + 3;
    if (symmetry_x <= 2 && symmetry_y < 3) return symmetry_y + (symmetry_x == 1 ? 6 : 8);
    return 11;
}

std::string SymmetryCondition::label() const {
    const auto part = [](int sign, char axis) {
        return sign == 0 ? std::string() : std::string(1, sign > 0 ? 'S' : 'A') + axis;
    };
    // Signs 1 and -1 give "SX AY"; two zeros give an empty label.
    const std::string x = part(xz, 'X'), y = part(yz, 'Y');
    return x + (x.empty() || y.empty() ? "" : " ") + y;
}

// The entries stand in the order of LOADCD's codes, and the order within an entry decides the load
// case numbers: change neither alone. A code outside 0 to 11 gets the entry without symmetry.
const std::vector<SymmetryCondition>& symmetry_conditions(int code) {
    static const std::array<std::vector<SymmetryCondition>, 12> conditions{{{{0, 0}},
                                                                            {{0, 1}},
                                                                            {{0, -1}},
                                                                            {{0, 1}, {0, -1}},
                                                                            {{1, 0}},
                                                                            {{-1, 0}},
                                                                            {{1, 0}, {-1, 0}},
                                                                            {{1, 1}},
                                                                            {{-1, 1}},
                                                                            {{1, -1}},
                                                                            {{-1, -1}},
                                                                            {{1, 1}, {1, -1}, {-1, 1}, {-1, -1}}}};
    return conditions[code < 0 || code > 11 ? 0 : code];
}

int LoadCases::number(int position, int occurrence, const WaveCase& at) const {
    const int conditions = int(symmetry_conditions(symmetry_code).size());
    // Steps run fastest, then conditions, waves and headings. With 3 waves, 2 conditions and one
    // step, heading 1, wave 2 and condition 1, all from 0, have (5 x 2 + 1) x 1 = 11 cases before
    // them. An index beyond its count would run into the numbers of other cases.
    const int wave = at.heading * waves + at.wave;
    const int before = (wave * conditions + at.condition) * steps_or_one() + at.step;
    return number(position + before, occurrence);
}

// Of the run ----------------------------------------------------------------------------------------------------------

namespace {

LoadCases without_positions() {
    LoadCases cases;
    cases.headings = INTCOM(Integer::headings);
    cases.waves = int(ARRCOM(RealRow::frequencies).size());
    // Zero without phase angles: loads are then complex amplitudes.
    cases.steps = int(ARRCOM(RealRow::phase_angles).size());
    cases.symmetry_code = LOADCD(INTCOM(Integer::load_symmetry_x), INTCOM(Integer::load_symmetry_y));
    return cases;
}

}  // namespace

LoadCases shell_load_cases() {
    const auto position = [](Option wanted, Integer place) { return LOGCOM(wanted) ? INTCOM(place) : 0; };
    LoadCases cases = without_positions();
    cases.still = position(Option::static_loads, Integer::static_loads);
    cases.gravity = position(Option::static_accelerations, Integer::static_accelerations);
    cases.dynamic = position(Option::dynamic_loads, Integer::dynamic_loads);
    if (!LOGCOM(Option::data_check))  // which has no motions
        cases.acceleration = position(Option::dynamic_accelerations, Integer::dynamic_accelerations);
    return cases;
}

LoadCases beam_load_cases() {
    LoadCases cases = without_positions();
    cases.still = load_case_code() != LoadCaseCode::dynamic_only;
    // Dynamic loads start at 2 behind a static case, at 1 without one.
    cases.dynamic = load_case_code() != LoadCaseCode::static_only ? 1 + cases.still : 0;
    // A mass that the members bring is part of their loads.
    if (LOGCOM(Option::solve_motions) && !LOGCOM(Option::mass_from_morison)) {
        // Gravity shares the number of the static case, as accelerations share that of the dynamic
        // ones. Where that case is absent, so are they.
        cases.gravity = LOGCOM(Option::static_accelerations) ? cases.still : 0;
        cases.acceleration = LOGCOM(Option::dynamic_accelerations) ? cases.dynamic : 0;
    }
    if (!LOGCOM(Option::shell_load_files)) return cases;
    // For shells the input may choose the numbers. Beams follow.
    const LoadCases shells = shell_load_cases();
    // Takes over a shell number only where both have the kind: 1 becomes 5 if the shells use 5,
    // while a kind that the beams lack stays 0.
    for (int LoadCases::*kind : {&LoadCases::still, &LoadCases::gravity, &LoadCases::dynamic, &LoadCases::acceleration})
        if (cases.*kind > 0 && shells.*kind > 0) cases.*kind = shells.*kind;
    cases.first = std::max(INTCOM(Integer::first_load_case), 1);
    return cases;
}

// The table -----------------------------------------------------------------------------------------------------------

namespace {

void explain() {
    empty_lines(1);
    title("   THE FOLLOWING LOADCASES ARE GENERATED FOR THIS SUPERELEMENT TYPE:");
    empty_lines(1);
    title("            LOAD TYPES:");
    empty_lines(1);
    const std::string margin(17, ' ');
    for (const char* text : {"STA - HYDROSTATIC LOAD", "GRA - GRAVITY LOAD", "DYN - HYDRODYNAMIC LOAD",
                             "ACC - ACCELERATION OR INERTIA LOAD"})
        title(margin + text);
    empty_lines(1);
    title("            BOUNDARY CONDITIONS:");
    empty_lines(1);
    for (const char* text :
         {"SX  - SYMMETRIC LOAD ABOUT THE XZ-PLANE", "SY  - SYMMETRIC LOAD ABOUT THE YZ-PLANE",
          "AX  - ANTISYMMETRIC LOAD ABOUT THE XZ-PLANE", "AY  - ANTISYMMETRIC LOAD ABOUT THE YZ-PLANE"})
        title(margin + text);
    empty_lines(1);
}

void print_static(const LoadCases& cases, int position, const char* kind) {
    if (position <= 0) return;
    for (int occurrence = 0; occurrence < cases.occurrences; ++occurrence)
        print_file().write("(1X,I7,A,I5)", cases.number(position, occurrence), kind, occurrence + 1);
}

void print_dynamic(const LoadCases& cases, int position, const char* kind) {
    const std::vector<SymmetryCondition>& conditions = symmetry_conditions(cases.symmetry_code);
    for (WaveCase at; at.heading < cases.headings; ++at.heading)
        for (at.wave = 0; at.wave < cases.waves; ++at.wave)
            for (at.condition = 0; at.condition < int(conditions.size()); ++at.condition)
                for (at.step = 0; at.step < cases.steps_or_one(); ++at.step)
                    for (int occurrence = 0; occurrence < cases.occurrences; ++occurrence) {
                        print_file().write("(1X,I7,A,I5,I9,I6)", cases.number(position, occurrence, at), kind,
                                           occurrence + 1, at.heading + 1, at.wave + 1);
                        // "+" prints over the line before.
                        const std::string label = conditions[at.condition].label();
                        // The numbers before it fill 39 columns. The label starts in column 42 and
                        // has at most five characters, which keeps it clear of the step in columns
                        // 50 to 52.
                        if (!label.empty()) print_file().write("(A)", "+" + std::string(41, ' ') + label);
                        if (cases.steps > 0) print_file().write("(A,I3)", "+" + std::string(49, ' '), at.step + 1);
                    }
}

}  // namespace

void LCTABL(const LoadCases& cases) {
    explain();
    title(std::string("   LC      LOAD   SUPERELE.  WAVE  WAVE  BOUNDARY") + (cases.steps > 0 ? "   TIME" : ""));
    title(std::string("   NUMBER  TYPE   INDEX      DIR.  LEN.  CONDITION") + (cases.steps > 0 ? "  STEP" : ""));
    empty_lines(1);
    print_static(cases, cases.still, "     STA    ");
    print_static(cases, cases.gravity, "     GRA    ");
    // Loads and accelerations under one number get one line; printed apart, the same numbers would
    // be listed twice.
    if (cases.dynamic > 0 && cases.dynamic == cases.acceleration) {
        print_dynamic(cases, cases.dynamic, "     DYN-ACC");
        return;
    }
    if (cases.dynamic > 0) print_dynamic(cases, cases.dynamic, "     DYN    ");
    if (cases.acceleration > 0) print_dynamic(cases, cases.acceleration, "     ACC    ");
}

}  // namespace korva
