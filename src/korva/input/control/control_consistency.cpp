/*
 * Looks for contradictions in the analysis control data, then prints and counts each one in the
 * caller's CheckCounts. Control runs from check_consistency through the limits and the exclusions
 * of prescribed motion to Consistency, which keeps references to the same data and counts. A
 * finding does not end the checks, so one run can tell of several conflicts. The values come
 * partly from ControlData and partly straight from the records by control, controls and count, so
 * ControlData must have been read from the same records before.
 */
#include "korva/input/control/control_consistency.h"

#include <algorithm>
#include <cmath>
#include <initializer_list>
#include <span>

#include "korva/input/control/control_records.h"
#include "korva/input/members/morison_input.h"
#include "korva/store/angles.h"
#include "korva/store/limits.h"
#include "korva/store/linearisation.h"
#include "korva/store/report.h"
#include "korva/store/run_block.h"
#include "numerics/dense.h"
#include "numerics/rotation.h"
#include "numerics/waves.h"

namespace korva {

namespace {

/// Whether an angle is more than two turns in radians: it was given in degrees.
bool is_in_degrees(real angle) {
    // Two turns are 4 pi = 12.566, so the limit lies just above and an exact two turns still
    // passes. The sign does not matter: -90 is taken for degrees, while 10 passes as radians.
    constexpr real two_turns = 12.6f;
    return std::abs(angle) > two_turns;
}
// The fields are numbers of fields in a record of the card. One large angle in one record is
// enough.
bool any_in_degrees(Card card, std::initializer_list<int> fields) {
    return std::ranges::any_of(controls(card), [&](const ControlRecord& record) {
        return std::ranges::any_of(fields, [&](int field) { return is_in_degrees(record(field)); });
    });
}

/// Whether there are wet beams or balls, of a model or given one by one.
bool waves_load_members() {
    // Members reach the model by two ways, as generated rows or by the properties in korvaB3, so
    // both are searched. The second lambda turns the type field into a MemberType to let the same
    // test serve both.
    const auto is_loaded = [](MemberType type) { return type == MemberType::tube || type == MemberType::volume; };
    const auto type_in = [](const ControlRecord& properties) { return MemberType{properties.whole(property::type)}; };
    return std::ranges::any_of(given_members(), is_loaded, &GeneratedRow::type) ||
           std::ranges::any_of(controls(Card::korvaB3), is_loaded, type_in);
}

/// Anchor lines and tension legs.
int count_lines() {
    // A row can stand for several members, so its count is added instead of 1. Rows that are not
    // lines add nothing.
    int lines = 0;
    for (const GeneratedRow& row : given_members())
        if (is_line(row.type)) lines += row.count();
    return lines;
}

// Compares the sizes of the input with the fixed maxima, then looks for missing headings and for
// angles in degrees. Every finding goes out as Kind::parameter, unlike the contradictions that
// Consistency reports.
void check_limits(const ControlData& d, CheckCounts& counts) {
    // The order follows the measure codes 0 to 3. The clamp below keeps another code from reading
    // outside the array: 7 would be told as WAVE NUMBERS.
    constexpr std::string_view waves[] = {"WAVE LENGTHS", "WAVE PERIODS", "WAVE FREQUENCIES", "WAVE NUMBERS"};
    const struct {
        int given;
        std::string_view what;
        int most;
    } limits[] = {{d.waves, waves[std::clamp(d.wave_measure, 0, 3)], most_waves},
                  {d.headings, "WAVE DIRECTIONS", most_headings},
                  {d.kinematics_points, "POINTS FOR FLUID KINEMATICS", most_points},
                  {count(Card::korvaD3), "LEVELS OF CURRENT", most_current_levels},
                  {count(Card::korvaB2), "RECORDS korvaB2", most_members},
                  {count(Card::korvaB3), "RECORDS korvaB3", most_properties},
                  {count_lines(), "LINES AND LEGS", most_mooring_lines}};
    // A count equal to its maximum passes. Each row is tested by itself, so several limits can be
    // reported in one run.
    for (const auto& [given, what, most] : limits)
        if (given > most)
            message(counts, Kind::parameter,
                    {number(given) + " " + std::string(what) + " ARE SPECIFIED, MAXIMUM IS " + number(most, 3)});
    // Directions are asked for when IMOT is 1 or 2. Prescribed motion, IMOT 0, gets no message
    // here when they are left out.
    if (d.headings == 0 && d.IMOT == 1)
        message(counts, Kind::parameter, {"WAVE DIRECTIONS MUST BE SPECIFIED FOR A FLOATING STRUCTURE"});
    if (d.headings == 0 && d.IMOT == 2)
        message(counts, Kind::parameter, {"WAVE DIRECTIONS MUST BE SPECIFIED FOR A FIXED STRUCTURE"});
    // These are checked before check_repetitions turns the headings into degrees, which takes
    // radians for granted.
    if (std::ranges::any_of(given_headings(), is_in_degrees, &GivenHeading::angle))
        message(counts, Kind::parameter, {"HEADINGS ARE GIVEN IN RADIANS."});
    if (any_in_degrees(Card::korvaB3, {property::inner_angle, property::line_direction}))
        message(counts, Kind::parameter, {"ANGLES OF ANCHOR LINES ARE GIVEN IN RADIANS."});
    if (any_in_degrees(Card::korvaD3, {3}))
        message(counts, Kind::parameter, {"DIRECTIONS OF CURRENTS ARE GIVEN IN RADIANS."});
}

// Applies to IMOT 0 alone. Missing or miscounted motions go out as Kind::parameter, the options
// that can't be combined with them as input errors.
void check_prescribed_motion(const ControlData& d, CheckCounts& counts) {
    if (d.IMOT != 0) return;
    const int motions = count(Card::HYDMOTI);
    // With no motions and 5 waves both this message and the next come; with neither motions nor
    // waves only this one.
    if (motions == 0)
        message(counts, Kind::parameter,
                {"PRESCRIBED MOTION IS SPECIFIED, BUT NO MOTIONS ARE GIVEN IN THE ANALYSIS CONTROL DATA."});
    // Motions are matched to waves by number, so the two counts must be equal.
    if (motions != d.waves)
        message(counts, Kind::parameter,
                {"NUMBER OF PRESCRIBED MOTIONS IS DIFFERENT FROM NUMBER OF SPECIFIED FREQUENCIES.",
                 number(motions) + " MOTIONS AND " + number(d.waves) + " FREQUENCIES IS SPECIFIED."});

    // Puts the option on a line of its own, for texts too long to share one with the rest of the
    // sentence. The lambda after it makes one line of both.
    const auto not_available = [&](bool wanted, std::string_view what) {
        if (wanted) input_error(counts, {what, "IN COMBINATION WITH THE PRESCRIBED MOTION OPTION"});
    };
    not_available(d.ISADEX == 1,
                  "CALCULATION OF SECTIONAL MASS, ADDED MASS, DAMPING AND EXCITING FORCES NOT AVAILABLE");
    const auto excluded = [&](bool wanted, std::string_view what) {
        if (wanted)
            input_error(counts,
                        {std::string(what) + " NOT AVAILABLE IN COMBINATION WITH THE PRESCRIBED MOTION OPTION"});
    };
    excluded(count(Card::HYDCROLL) > 0, "ROLL DAMPING OPTION");
    excluded(d.morison_model, "MORISON THEORY");
    excluded(d.second_order, "2ND ORDER THEORY");
    excluded(d.bodies > 1, "MULTIBODY");
    excluded(d.time_steps, "DETERMINISTIC OUTPUT");
    excluded(d.IWADD != 0, "WAVE DRIFT DAMPING");
}

/// The checks that may fail side by side. Each says what it found wrong.
class Consistency {
public:
    // Only references are kept, so data and counts must outlive the object. check_consistency
    // makes it for a single call.
    Consistency(const ControlData& data, CheckCounts& found) : d(data), counts(found) {}

    // The conditions here are preconditions of the methods: check_roll_damping reads HYDCROLL
    // without asking whether it is there, and check_repetitions matters only where
    // radiation-diffraction theory is used. The other methods test for themselves what applies.
    void check_all() {
        check_theories();
        if (d.IMOT == 1 && count(Card::HYDCROLL) > 0) check_roll_damping();
        if (d.potential_theory) check_repetitions();
        if (d.ISES > 0) check_load_transfer();
        check_added_mass();
        check_sections();
        check_models();
        check_output();
        check_bodies();
    }

private:
    const ControlData& d;
    CheckCounts& counts;

    // The lines are put together before the condition is tested, so expressions in them must be
    // valid also when nothing is wrong. The same goes for warning.
    void error(bool when, Lines lines) {
        if (when) message(counts, Kind::inconsistency, lines);
    }
    void warning(bool when, Lines lines) {
        if (when) message(counts, Kind::warning, lines);
    }

    void check_theories() {
        // Any IRES but 0 counts here, for saving as well as for restoring. The next check concerns
        // -1 alone.
        warning(d.IRES != 0 && !d.potential_theory,
                {"SAVE/RESTART IS SPECIFIED, BUT RADIATION-DIFFRACTION THEORY IS NOT USED. (ALL WAVELENGTHS ARE LONGER "
                 "THAN",
                 "CRITICAL.) ONLY RESULTS FROM RADIATION-DIFFRACTION THEORY ARE SAVED."});
        error(d.IRES == -1 && !d.loads_on_shells(),
              {"RESTORING OF POTENTIAL PRESSURES BEFORE LOAD TRANSFER TO SHELL/SOLID STRUCTURAL MODEL.",
               "CANNOT BE SPECIFIED UNLESS LOAD TRANSFER TO A STRUCTURAL SHELL/SOLID MODEL IS SPECIFIED."});
        error(d.moves() && d.time_steps && d.morison_model,
              {"EQUATIONS OF MOTIONS CAN NOT BE SOLVED WHEN DETERMINISTIC FORMAT      AND MORISON'S THEORY IS "
               "SPECIFIED."});
        // The hint about korvaA3 follows from read_mass: members give the mass only when there is
        // no korvaA3 at all. A korvaA3 with nothing in field 10 therefore shuts out the mass of
        // the members.
        error(d.moves() && d.mass == MassCode::none,
              {d.morison_model ? "NO MASS INFORMATION IS GIVEN AS INPUT. LEAVE korvaA3 OUT WHEN MEMBERS HAVE THE MASS."
                               : "NO MASS INFORMATION IS GIVEN AS INPUT."});
        error(d.IEIGEN == 1 && d.IMOT != 1, {"EIGENVALUES CANNOT BE CALCULATED FOR A FIXED STRUCTURE."});
        error(d.IDRIFT == 1 && d.IRES < 0,
              {"DRIFT RIZEV CALCULATION CANNOT BE PERFORMED WHEN RESTORING OF PREVIOUSLY SAVED RESULTS."});
        // Only a warning, since the panels still get their drift forces. It needs both long waves
        // and wet members, or nothing would be left out.
        warning(d.IDRIFT == 1 && d.morison_theory && waves_load_members(),
                {"DRIFT RIZEV CALCULATION IS SPECIFIED, BUT THERE ARE PARTS OF THE MODEL SUBJECT TO ONLY MORISON "
                 "FORCES.",
                 "DRIFT FORCES CANNOT BE CALCULATED FROM MORISON'S EQUATON."});
    }

    /// Roll damping is computed after the waves: what it can't do without is missed here.
    void check_roll_damping() {
        // One amplitude is needed for each heading, so the number of headings sets both how many
        // must be given and how many are read.
        const int headings = int(given_headings().size()),
                  amplitudes = control(Card::HYDCROLL).whole(roll_field::amplitudes),
                  strips = control(Card::HYDSROLL).whole(roll_field::strips);
        error(amplitudes < headings,
              {"HYDCROLL HAS" + number(amplitudes) + " ROLL AMPLITUDES FOR" + number(headings) + " HEADINGS."});
        // The amplitudes begin in field 7. An amplitude of 0 is accepted; only a negative one is
        // an error.
        error(std::ranges::any_of(control(Card::HYDCROLL).from(7, headings),
                                  [](real amplitude) { return amplitude < 0; }),
              {"HYDCROLL HAS A ROLL AMPLITUDE BELOW 0."});
        error(strips > most_strips,
              {"HYDSROLL HAS" + number(strips) + " STRIPS. THE MAXIMUM IS" + number(most_strips) + "."});
        // Only the drag modes that follow the motions need the duration. Zero hours count as not
        // given.
        error(drag_follows_motions(DragMode{d.ISLIN}) && d.drag_limits[drag_limit::storm_hours] <= 0,
              {"THE LARGEST ROLL NEEDS THE HOURS THAT THE SEA LASTS (FIELD 14 OF korvaA1)."});
    }

    /// Motions and results of the panel model go by period and heading, so each of them may come once.
    void check_repetitions() {
        // Periods are compared relative to their size, headings by a fixed difference. For a
        // period of 10 the limit is 0.001: 10.0005 is the same wave, 10.002 another.
        constexpr real closest = 1e-4f, closest_degrees = 0.01f;
        std::vector<real> periods;
        for (const GivenWave& wave : given_waves()) {
            // WaveMeasure has no meaning for other codes, so the method ends before anything is
            // converted or compared.
            if (wave.measure < 0 || wave.measure > 3) return;
            // Waves may be given by length, period, frequency or number. Turning them all into
            // periods lets a wave given by length be matched with one given by period.
            const numerics::WaveMeasures measures =
                numerics::WAVCNV(wave.value, numerics::WaveMeasure(wave.measure), d.depth, d.gravity, 1e-6f);
            // Waves that don't go to the panels may come twice, so they are entered as 0. The test
            // is strict and 0 < 1e-4 * 0 is false, so two zeros never match. Leaving them out
            // instead would shift the numbers in the message.
            periods.push_back(goes_to_panels(measures.length) ? measures.period : 0);
        }
        report_repetition(periods, "WAVES", [](real a, real b) { return std::abs(a - b) < closest * a; });
        std::vector<real> headings;
        for (const GivenHeading& heading : given_headings()) headings.push_back(heading.angle * degrees_in_radian);
        // The difference is absolute because a heading may be 0, where a relative limit would
        // leave no tolerance.
        report_repetition(headings, "WAVE DIRECTIONS",
                          [](real a, real b) { return std::abs(a - b) < closest_degrees; });
    }

    // Compares each value with those before it and stops at the first match, so a value is
    // reported once however often it was there before. Values 10, 8, 10, 10 give the pairs 1 and
    // 3, and 1 and 4. Lists with fewer than two values report nothing.
    template <class Same>
    void report_repetition(const std::vector<real>& values, const std::string& what, Same same) {
        for (std::size_t j = 1; j < values.size(); ++j)
            for (std::size_t i = 0; i < j; ++i)
                if (same(values[i], values[j])) {
                    // Indices count from 0, the waves and headings in the message from 1.
                    error(true, {what + number(int(i) + 1) + " AND" + number(int(j) + 1) +
                                 " ARE THE SAME. RADIATION-DIFFRACTION THEORY TAKES EACH ONCE."});
                    break;
                }
    }

    // Reached only when ISES is above 0. What it asks for depends on the target, beams or shells,
    // and on which models are there.
    void check_load_transfer() {
        error(d.ISTOP == 2, {"ONLY GLOBAL RESPONSE CALCULATIONS ARE SPECIFIED. NO LOAD TRANSFER CAN BE PERFORMED."});
        const bool no_structure = d.structure_top < 1;
        // The one case in which a missing structure is only a warning: beams are asked for and
        // there is no Morison model either. Any other missing structure is an error, so the two
        // messages below exclude each other.
        const bool zorbenta = no_structure && d.ISES == 1 && d.morison_top < 1;
        warning(zorbenta, {"TRANSFER TO STRUCTURAL BEAM ANALYSIS IS SPECIFIED BUT NO STRUCTURAL MODEL IS DEFINED.",
                           "INPUT INTERFACE FILE TO ZORBENTA WILL BE GENERATED."});
        error(no_structure && !zorbenta,
              {"LOAD TRANSFER TO STRUCTURAL ANALYSIS IS SPECIFIED BUT NO STRUCTURAL MODEL IS DEFINED."});
        error(d.loads_on_beams() && !d.morison_model,
              {"LOAD TRANSFER TO STRUCTURAL ANALYSIS IS SPECIFIED FOR BEAM  STRUCTURAL MODEL BUT NO MORISON MODEL IS "
               "DEFINED."});
        // Without a dual model, panel results have no members to go to, so a transfer to beams
        // alone leaves them out.
        warning(d.ISES == 1 && d.potential_theory && !d.dual,
                {"TRANSFER TO STRUCTURAL ANALYSIS IS SPECIFIED FOR BEAM  TRUCTURAL MODEL ONLY.",
                 "RESULTES FROM RADIATION-DIFFRACTION THEORY IS NOT TRANSFERRED."});
        const bool shells = d.loads_on_shells();
        if (shells) check_shell_transfer();
        // The condition and the record named in the message change together. For shells the tank
        // switch decides, and HYDLIF sets it; otherwise ISES does, which is field 6 of korvaA1.
        warning(count(Card::HYDTDENS) > 0 && (shells ? d.load_switches[load_switch::tanks] < 1 : d.dual),
                {"THE LOADS INTERFACE FILES HAVE NO PRESSURES IN TANKS, AND SO NOT THE WEIGHT OF THE LIQUID (" +
                 std::string(shells ? "HYDLIF" : "FIELD 6 OF korvaA1") + ")."});
        if (d.ISYMX + d.ISYMY > 0) check_load_symmetry();
    }

    // Shells get their loads from panel pressures. Hence a panel model must exist, a dual model
    // must not have waves left to Morison theory alone, and the mass of a moving body must not
    // come from its members.
    void check_shell_transfer() {
        error(!d.panel_model, {"LOAD TRANSFER TO STRUCTURAL ANALYSIS IS SPECIFIED FOR SHELL/SOLID STRUCTURAL MODEL,",
                               "BUT NO PANEL MODEL IS DEFINED"});
        error(d.dual && d.morison_theory,
              {"TRANSFER TO STRUCTURAL ANALYSIS IS SPECIFIED FOR SHELL/SOLID STRUCTURAL MODEL (ISES=9)",
               "BUT SOME WAVELENGTHS ARE LONGER THAN THE CRITICAL WAVELENGTH."});
        error(d.moves() && d.mass == MassCode::morison_model,
              {"TRANSFER OF INERTIA LOADS TO STRUCTURAL ANALYSIS IS SPECIFIED FOR SHELL/SOLID STRUCTURAL MODEL "
               "(ISES=9)",
               "(ONLY ACCELERATION CAN BE TRANSFERRED.)"});
    }

    // Reached when symmetric or antisymmetric loads are asked for. First come the loads that can't
    // be split so, then the planes that the model itself must have.
    void check_load_symmetry() {
        const bool x = d.ISYMX > 0, y = d.ISYMY > 0;
        error(d.loads_on_beams(), {"SYMMETRIC AND/OR ANTISYMMETRIC LOADS MAY NOT BE GENERATED WHEN LOADTRANSFER TO A",
                                   "BEAM STRUCTURAL MODEL IS SPECIFIED."});
        // True for mass given as values, as a matrix or by a mass model, so not when there is none
        // or when the members carry it.
        const bool mass_beside_members = d.mass != MassCode::none && d.mass != MassCode::morison_model;
        // read_load_transfer raises anything below -1 to -1, so this one value stands for every
        // way to leave the accelerations out.
        error(d.moves() && mass_beside_members && d.load_switches[load_switch::accelerations] != -1,
              {"SYMMETRIC AND/OR ANTISYMMETRIC LOADS MAY NOT BE GENERATED WHEN ACCELERATIONS",
               "ARE WRITTEN TO THE LOADS INTERFACE FILES."});
        // Pressures in tanks stop the split only if the tanks have no panels of their own.
        error(d.moves() && d.load_switches[load_switch::tanks] > 0 && !tanks_have_panels(),
              {"SYMMETRIC AND/OR ANTISYMMETRIC LOADS MAY NOT BE GENERATED WHEN PRESSURES IN TANKS WITHOUT PANELS",
               "ARE WRITTEN TO THE LOADS INTERFACE FILES."});
        // Each request needs exactly its own planes: y alone needs IS 2, x alone IS 4, both IS 3.
        // A model with both planes is refused for a request about one.
        error(y && !x && d.IS != 2,
              {"SYMMETRIC AND/OR ANTISYMMETRIC LOADS ABOUT Y=0 REQUIRES Y=0 AS THE ONLY SYMMETRY PLANE."});
        error(x && !y && d.IS != 4,
              {"SYMMETRIC AND/OR ANTISYMMETRIC LOADS ABOUT X=0 REQUIRES X=0 AS THE ONLY SYMMETRY PLANE."});
        error(x && y && d.IS != 3,
              {"SYMMETRIC AND/OR ANTISYMMETRIC LOADS ABOUT BOTH X=0 AND Y=0 REQUIRES BOTH X=0 AND Y=0 AS SYMMETRY "
               "PLANES."});
        error(
            x && y && d.ISYMY == 3 && d.ISYMX != 3,
            {"SYMMETRIC AND ANTISYMMETRIC LOADS ABOUT ONE PLANE OF SYMMETRY ALSO REQUIRES BOTH COMBINATIONS ABOUT THE "
             "OTHER."});
    }

    void check_added_mass() {
        if (d.IADDMA != 1) return;
        warning(d.ISES == 0,
                {"TRANSFER OF ADDED MASS TO STRUCTURAL ANALYSIS IS SPECIFIED, BUT NO LOADTRANSFER IS SPECIFIED."});
        // IDYNLO need not be what korvaA9 says. With HYDLIF it is worked out from the load
        // switches, and is 1 when still water is left out but waves are not.
        warning(d.IDYNLO != 1,
                {"ADDED MASS IS WRITTEN SEPARATELY TO LOADS INTERFACE FILES.",
                 "NOTE THAT THIS WILL PRODUCE ERRONEOUS LOADS IN BALDIX IF THERE ARE 3-DIMENSIONAL MORISON ELEMENTS",
                 "AND GLOBAL MASS FORMULATION IS USED. REF. KORVA STATUS LIST."});
        // Added mass from radiation-diffraction theory changes with the wave, so a single matrix
        // on the files could not hold it.
        error(d.potential_theory,
              {"FREQUENCY-DEPENDENT ADDED MASS (FROM THE USE OF RADIATION-DIFFRACTION THEORY) CAN NOT BE WRITTEN TO "
               "THE LOADS INTERFACE FILES."});
    }

    void check_sections() {
        if (d.sections == 0) return;
        warning(d.time_steps && d.morison_model,
                {"SECTIONAL LOADS ON THE MORISON MODEL ARE NOT IMPLEMENTED FOR OUTPUT IN \"TIME STEP\" FORMAT."});
        error(d.ISADEX == 1 && d.IMOT == 2 && d.panel_model,
              {"CALCULATION OF SECTIONAL ADDED MASS, DAMPING AND EXCITING FORCES NOT AVAILABLE",
               "FOR A FIXED STRUCTURE: ITS RADIATION PROBLEM IS NOT SOLVED."});
        // Values and a matrix describe the body as a whole and don't tell how the mass is spread
        // over its length. Each section then needs a W1SMATRX of its own: 3 sections with 2 of
        // them is an error.
        const bool as_numbers = d.mass == MassCode::values || d.mass == MassCode::matrix;
        error(d.IMOT == 1 && as_numbers && count(Card::W1SMATRX) < d.sections,
              {"SECTIONAL LOADS ON A FLOATING PANEL MODEL REQUIRE  A MASS MODEL AS INPUT."});
        // Results must go somewhere: a print switch of 2 or more, or a response file, is enough.
        error(d.IPRSW < 2 && d.IGRIF == 0,
              {"CALCULATION OF SECTIONAL LOADS ARE SPECIFIED BUT ARE NOT PRINTED. SPECIFY HIGHER PRINT SWITCH OR "
               "GENERATION OF",
               "GLOBAL RESPONSE INTERFACE FILE."});
    }

    void check_models() {
        warning(d.structure_top >= 1 && d.ISES == 0,
                {"A STRUCTURAL MODEL IS DEFINED, BUT NO LOAD TRANSFER TO STRUCTURAL ANALYSIS IS SPECIFIED."});
        // This check and the next are a pair: each theory in use must have its own model. Both can
        // fail in one run when waves lie on either side of the critical length.
        error(d.potential_theory && !d.panel_model,
              {"THERE ARE WAVELENGTHS SHORTER THAN CRITICAL, BUT NO PANEL MODEL IS DEFINED.",
               "DEFINE CRITICAL WAVELENGTH SO THAT ALL WAVELENGTHS ARE LONGER THAN CRITICAL IF ONLY MORISON ",
               "CALCULATIONS ARE WANTED."});
        error(d.morison_theory && !d.morison_model,
              {"THERE ARE WAVELENGTHS LONGER THAN CRITICAL, BUT NO MORISON MODEL IS DEFINED.",
               "DEFINE CRITICAL WAVELENGTH SO THAT ALL WAVELENGTHS ARE SHORTER THAN CRITICAL IF ONLY RADIATION-",
               "DIFFRACTION THEORY ARE WANTED."});
        // A change of unit matters only where a model is used for mass or gets loads. The three
        // cases name those uses, so a scaled model that does neither passes.
        error((d.mass == MassCode::mass_model && changes_lengths(Model::mass)) ||
                  (d.ISES > 0 && d.structure_top >= 1 && changes_lengths(Model::structure)) ||
                  (d.loads_on_beams() && d.morison_model && changes_lengths(Model::morison)),
              {"HYDMODID CAN NOT CHANGE THE UNIT OF LENGTH OF A MASS MODEL OR OF A STRUCTURE THAT GETS LOADS.",
               "GIVE THE WHOLE INPUT IN ITS UNIT."});
        error(d.loads_on_shells() && is_mirrored(Model::structure),
              {"HYDMODID CAN NOT MIRROR A STRUCTURE WHOSE SHELLS GET LOADS.", "MIRROR THE MODEL ITSELF."});
        // A diameter or mass of -1 stands for the value of the section instead of one given in
        // korvaB3.
        const auto has_that_of_section = [](const ControlRecord& p) {
            return p(property::diameter) == -1 || p(property::mass) == -1;
        };
        error(d.morison_model && std::ranges::any_of(controls(Card::korvaB3), has_that_of_section) &&
                  changes_lengths(Model::morison),
              {"HYDMODID CAN NOT CHANGE THE UNIT OF LENGTH OF SECTIONS.",
               "GIVE DIAMETER AND MASS OF MEMBERS IN FIELDS 12 AND 13 OF korvaB3."});
        warning(!d.potential_theory && d.panel_model,
                {"PANEL MODEL IS DEFINED, BUT ONLY MORISON THEORY IS USED. (ALL WAVELENGTHS ARE LONGER THAN "
                 "CRITICAL.)"});
    }

    // Compares the chosen form of output with the models and the theory in use. Amplitudes matter
    // here only for time steps.
    void check_output() {
        if (d.time_steps) check_amplitudes();
        error(d.time_steps && d.morison_model && drag_follows_motions(DragMode{d.ISLIN}),
              {"DRAG CAN NOT BE LINEARISED BY ITERATION FOR OUTPUT IN \"TIME STEP\" FORMAT."});
        error(d.time_steps && d.dual,
              {"THE USE OF A DUAL MODEL IS NOT IMPLEMENTED FOR FOR OUTPUT IN \"TIME STEP\" FORMAT."});
        if (d.kinematics_points > 0 && !d.potential_theory)
            message(counts, Kind::not_counted,
                    {"CALCULATION OF FLUID KINEMATICS ARE SPECIFIED, BUT POTENTIAL THEORY IS NOT USED."});
        error(d.IPRSW == 0 && d.IGRIF == 0,
              {"MINIMUM PRINT AND NO RESPONSE FILE ARE SPECIFIED. NO RESULTS ARE PRINTED OR STORED."});
        // With time steps and a Morison model no response file is written at all. Its form is then
        // of no interest, so the check of IGRIF 1 to 3 is skipped and the warning after it is
        // given instead.
        const bool no_file = d.time_steps && d.morison_model;
        // Forms 1 to 3 are an error for a full run, but only a warning when ISTOP is 1.
        if (d.IGRIF >= 1 && d.IGRIF <= 3 && !no_file)
            message(
                counts, d.ISTOP == 1 ? Kind::warning : Kind::inconsistency,
                {"GLOBAL RESPONSE FILES OF THIS FORM CAN NOT BE WRITTEN. SPECIFY 4, 5 OR 6 IN FIELD 7 OF korvaA1."});
        warning(d.IGRIF >= 1 && no_file,
                {"NO GLOBAL RESPONSE FILE IS WRITTEN FOR A MORISON MODEL IN \"TIME STEP\" FORMAT."});
        for (const Card card : {Card::HYDGLPR, Card::HYDDUMP})
            warning(control(card).whole(2) == 1,
                    {"NUMERIC OUTPUT FILES CAN NOT BE WRITTEN (" + std::string(type_of(card).name) + ")."});
        const bool current = count(Card::korvaD3) > 0;
        error(current && d.IDOPT == 0, {"CURRENT PROFILES MAY NOT BE GIVEN WHEN COMPLEX FORMAT", "IS SPECIFIED. "});
        error(current && !d.morison_model,
              {"CURRENT PROFILES MAY NOT BE GIVEN WHEN ONLY POTENSIAL", "THEORY IS USED. "});
    }

    /// An amplitude below the tolerance of lengths would count as 1.
    void check_amplitudes() {
        // The limit grows with the length of the model but doesn't fall below 1e-6. A length of
        // 100 gives 0.001; a length of 0.05 would give 5e-7 and gets 1e-6.
        const real smallest = std::max(1e-5f * given_length(), 1e-6f);
        std::string told;
        int wave = 0;
        for (const GivenWave& given : given_waves()) {
            ++wave;
            // The wave is counted before this test, so the number told is its place in the input.
            // Exactly 1 passes even for a model so long that the limit is above 1.
            if (given.amplitude >= smallest || given.amplitude == 1) continue;
            const std::string fault = given.amplitude < 1e-6f ? "ZERO" : "TOO SMALL";
            // The full message comes when the fault differs from the last one told; further waves
            // with the same fault only get their number printed below it, with blanks that grow
            // with the word for the fault. ZERO, ZERO, TOO SMALL gives a message, a number and a
            // message. The bare numbers don't pass through counts.
            if (fault != told)
                error(true, {"WAVE AMPLITUDE IS " + (told = fault) + " FOR WAVE NUMBER" + number(wave, 3)});
            else
                print_file().write("(A,I3)", std::string(39 + fault.size(), ' '), wave);
        }
    }

    // Gathers what several bodies exclude, and for a single body whether HYDMODID and korvaA1
    // agree on the symmetry. The two kinds of check don't overlap, as bodies is at least 1.
    void check_bodies() {
        error(d.bodies > 1 && d.morison_model, {"MORISON'S EQUATION IS NOT IMPLEMENTED FOR MULTIBODY  ", "ANALYSIS."});
        error(d.bodies > 1 && d.sections > 0, {"SECTIONAL LOADS ARE NOT IMPLEMENTED FOR MULTIBODY  ", "ANALYSIS."});
        error(d.bodies > 1 && count(Card::HYDDMP) + count(Card::HYDREST) + count(Card::HYDCRDM) > 0,
              {"ONLY MASS MATRICES MAY BE GIVEN AS INPUT TO A MULTI-",
               "BODY ANALYSIS. GIVE STIFFNESS AND DAMPING BY W1MATRIX, WITH 34 AND 35 IN ITS FIELD 6."});
        // Only panels made of elements are named by a model number, so other panel input has
        // nothing to check here.
        if (d.bodies > 1 && d.panel_input == PanelInput::elements) check_panels_of_bodies();
        if (d.bodies > 1 && d.loads_on_shells() && d.structure_top >= 1) check_loaded_body();
        error(d.bodies == 1 && !symmetry_agrees(),
              {"SYMMETRY FLAGS OF HYDMODID DO NOT AGREE WITH IS.", "(FIELDS 5 AND 6 OF HYDMODID, FIELD 5 OF korvaA1)"});
        error(d.morison_model && body_is_moved(),
              {"A BODY WITH A MORISON MODEL MUST STAND IN THE ORIGIN.",
               "MOVE ITS FINITE-ELEMENT MODELS BY HYDMODID INSTEAD. A PANEL FILE IS NOT MOVED."});
        // Holds for any number of bodies. Field 2 above 0 ties the damping to a single period.
        error(std::ranges::any_of(controls(Card::HYDCRDM), [](const ControlRecord& m) { return m.whole(2) > 0; }),
              {"CRITICAL DAMPING CAN ONLY BE GIVEN FOR ALL PERIODS."});
    }

    // Body 1 can get its panels from korvaA8, but read_bodies fills in the others from HYDMODID
    // alone. A number below 1 therefore means that the record is missing or names none.
    void check_panels_of_bodies() {
        for (int b = 0; b < d.bodies; ++b)
            if (d.body[b].panel_top < 1)
                message(counts, Kind::parameter,
                        {"BODY " + std::to_string(b + 1) + " HAS NO HYDMODID THAT NAMES ITS PANELS."});
    }

    /// Loads are those on body 1, whichever structure they are written for.
    void check_loaded_body() {
        // A body has the structure if its panels are the same model, or if a HYDMODID places a
        // structure for it. Bodies count from 0 here and from 1 in the records.
        const auto has_structure = [this](int body) {
            return d.body[body].panel_top == d.structure_top ||
                   control(Card::HYDMODID, body + 1, int(Model::structure)).given();
        };
        bool others = false;
        for (int b = 1; b < d.bodies; ++b) others = others || has_structure(b);
        // Error when only another body has a structure. The warning below comes when body 1 and
        // another both have one, or when none can be told to have it. If body 1 alone has one,
        // nothing is said.
        error(others && !has_structure(0),
              {"LOADS ON THE STRUCTURE OF ANOTHER BODY THAN THE FIRST ARE NOT IMPLEMENTED FOR MULTIBODY ANALYSIS.",
               "GIVE THAT BODY AS THE FIRST."});
        warning(others == has_structure(0), {"THE LOADS INTERFACE FILES HAVE THE LOADS ON BODY 1 ALONE."});
    }

    /// IS 2 is a model with the plane y = 0, 4 one with x = 0, 3 with both.
    bool symmetry_agrees() const {
        // The record is that of the panels of body 1, of whatever kind the panel input is.
        const ControlRecord& model = control(Card::HYDMODID, 1, int(d.panel_input));
        // Without a record, or with an IS outside 1 to 4, there is nothing to compare, and that
        // counts as agreement.
        if (!model.given() || d.IS < 1 || d.IS > 4) return true;
        const bool x = model.whole(placed_field::symmetry_x) > 0, y = model.whole(placed_field::symmetry_y) > 0;
        // Both flags must fit: IS 1 wants neither, 2 only y, 3 both, 4 only x. IS 3 with the x
        // flag alone fails on y.
        return x == (d.IS >= 3) && y == (d.IS == 2 || d.IS == 3);
    }

    /// Whether a model of body 1 has another unit of length than the run.
    bool changes_lengths(Model model) const {
        // A turn leaves the axes at length 1, a change of unit doesn't. From feet to metres the
        // square is 0.3048 * 0.3048 = 0.093, far more than 0.05 away from 1.
        constexpr real rounding = 0.05f;  // of squares; no two units are as close
        return !numerics::ORTCHK(placed_axes(model), rounding);
    }

    // A mirror changes the sign of the determinant: axes of -1, 1, 1 give -1. Turns and positive
    // scales leave it above 0, so a change of unit isn't taken for a mirror.
    bool is_mirrored(Model model) const { return numerics::DETLU(numerics::view(placed_axes(model))) < 0; }

    /// Takes directions in a model of body 1 to the body. Without a record of its own a structure follows the members
    /// that it holds, and every model the panels.
    Mat3 placed_axes(Model model) const {
        // The same model number means that structure and members are one model, so they must be
        // placed alike.
        const bool holds_members = model == Model::structure && d.structure_top == d.morison_top;
        const Model next = holds_members ? Model::morison : model;
        // The first record that is given wins, so the order matters: the model's own, that of the
        // members if it holds them, the panels, and last the members. Some kinds may be tried
        // twice, which changes nothing.
        for (const int kind : {int(model), int(next), int(d.panel_input), int(Model::morison)})
            if (const ControlRecord& placed = control(Card::HYDMODID, 1, kind); placed.given())
                return numerics::rotation_part(placement_in(placed));
        // Without any record the model stands as it was made, neither scaled nor mirrored.
        return Mat3::identity();
    }

    // Looks at the first HYDSTRID alone. All 16 numbers of the placement are compared, so a turned
    // body counts as moved as well as a shifted one.
    bool body_is_moved() const {
        if (!d.body_given) return false;
        const Mat4 body = placement_in(control(Card::HYDSTRID, 1)), still = Mat4::identity();
        for (int i = 0; i < 16; ++i)
            if (std::abs(body[i] - still[i]) > 1e-6f) return true;
        return false;
    }
};

}  // namespace

// Expects data from read_control_data. The heading is printed first because the checks print as
// they find; the 41 dashes are as long as the title.
void check_consistency(const ControlData& d, CheckCounts& counts) {
    new_page();
    title("    CONSISTENCY OF THE ANALYSIS CONTROL DATA:");
    title("    " + std::string(41, '-'));
    check_limits(d, counts);
    check_prescribed_motion(d, counts);
    Consistency(d, counts).check_all();
}

}  // namespace korva
