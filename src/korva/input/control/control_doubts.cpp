// Each of these records can be meant as it stands, so none is an error. A warning comes only where the results would be
// others than its author expects, and says what to do.
#include "korva/input/control/control_doubts.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <set>
#include <utility>
#include <vector>

#include "base/modes.h"
#include "korva/input/control/matrix_doubts.h"
#include "korva/input/control/transfer.h"
#include "korva/input/members/morison_input.h"
#include "korva/store/linearisation.h"
#include "korva/store/run_block.h"
#include "numerics/waves.h"

namespace korva {

namespace {

/// Whether HYDSTRID does more than move a body and turn it about the vertical axis. Nothing else of it counts.
bool is_tilted(const ControlRecord& body) {
    // The columns of m are the turned axes. A tilt by t moves the tip of the unit z axis by 2
    // sin(t / 2), which for small angles is t in radians: 0.2 degrees give 0.0035.
    constexpr real rounding = 0.0035f;  // 0.2 degrees
    const Mat4 m = placement_in(body);
    // The determinant of the horizontal part is negative for a mirrored body, such as -1 for the
    // diagonal (1, -1), and positive for a plain turn. The z axis stays upright in such a
    // mirroring, so the norm below would not notice it.
    const bool mirrored = m(0, 0) * m(1, 1) < m(0, 1) * m(1, 0);
    return mirrored || norm(Vec3{{m(0, 2), m(1, 2), m(2, 2) - 1}}) > rounding;
}

// Compares the control data and the raw records and reports each mismatch as a warning; it changes
// neither. It holds only references, so data and counts must outlive it. The members named check_
// stand alone: the order in check_all decides just the order of the messages.
class Doubts {
public:
    Doubts(const ControlData& data, CheckCounts& found) : d(data), counts(found) {}

    // Two groups depend on the kind of run: shared properties matter only with a Morison model,
    // and the checks of damping, matrices and lines only where motions are solved (IMOT 1).
    void check_all() {
        check_waves();
        check_repeated_records();
        check_replaced_records();
        check_models();
        check_bodies();
        check_place_of_model();
        check_sections();
        if (d.morison_model) check_shared_properties();
        check_currents();
        check_seas();
        check_phases();
        if (d.IMOT == 1) check_motions();
    }

private:
    const ControlData& d;
    CheckCounts& counts;

    // The texts are built before the call even if nothing is reported, so whatever goes into them
    // must be valid in both cases.
    void warning(bool when, Lines lines) {
        if (when) message(counts, Kind::warning, lines);
    }

    /// Loads at rest need none.
    void check_waves() {
        // A negative switch for waves means that loads from waves are not asked for, and a run
        // that only checks data computes none either.
        const bool only_checks = d.ISTOP == 1, loads_at_rest_alone = d.load_switches[load_switch::waves] < 0;
        warning(d.waves == 0 && !only_checks && !loads_at_rest_alone,
                {"NO WAVES ARE GIVEN IN HYDWAVE. THERE ARE ONLY RESULTS FOR STILL WATER."});
    }

    // What has no effect ----------------------------------------------------------------------------------------------

    void check_repeated_records() {
        for (const Card card : {Card::korvaA1, Card::korvaA2, Card::korvaA3, Card::korvaA8, Card::korvaA9,
                                Card::korvaD1, Card::HYDLIF, Card::HYDCROLL, Card::HYDSROLL, Card::HYDBROLL})
            warning(!are_equal(controls(card)),
                    {"OF SEVERAL RECORDS " + std::string(type_of(card).name) + " THE FIRST COUNTS."});
        // Several HYDPOTT are harmless while all the solver fields are 0, because then nothing is
        // lost when none of them counts. One field other than 0 in one of the records is enough
        // for the warning.
        const auto tells_how_to_solve = [](const ControlRecord& record) {
            return std::ranges::any_of(solver_fields, [&record](int field) { return record.whole(field) != 0; });
        };
        warning(count(Card::HYDPOTT) > 1 && std::ranges::any_of(controls(Card::HYDPOTT), tells_how_to_solve),
                {"OF SEVERAL RECORDS HYDPOTT NONE COUNTS."});
    }

    /// Fields that are left out are 0.
    static bool are_equal(std::span<const ControlRecord> records) {
        // Records are compared over the longest length, so that 1, 2 and 1, 2, 0 are equal.
        // Without records all_of never calls its predicate, and front() is not touched on an empty
        // span.
        int length = 0;
        for (const ControlRecord& record : records) length = std::max(length, record.length());
        return std::ranges::all_of(records, [&](const ControlRecord& record) {
            return record.from(1, length) == records.front().from(1, length);
        });
    }

    /// Of two types of records that tell the same thing one counts, and what only the other tells is lost.
    void check_replaced_records() {
        // given_headings takes korvaA4 only if there is no HYDDIR. Then each korvaA4 finds itself
        // and nothing is reported. The cosine makes 0 and a full turn the same heading; the limit
        // 0.9999 allows about 0.8 degrees between the two.
        const auto is_used = [](const ControlRecord& korvaA4) {
            return std::ranges::any_of(given_headings(), [&](const GivenHeading& heading) {
                return std::cos(heading.angle - korvaA4(1)) > 0.9999f;
            });
        };
        warning(!std::ranges::all_of(controls(Card::korvaA4), is_used),
                {"korvaA4 IS NOT USED. HYDDIR TAKES ITS PLACE."});

        // HYDWAVE may give a wave by another measure than length, so it is converted before it is
        // compared with field 1 of korvaA5. The tolerance is 1 percent of the length: for 100, a
        // korvaA5 of 99.5 fits and one of 98 doesn't.
        const auto is_listed = [this](const ControlRecord& wave) {
            const auto measure = numerics::WaveMeasure(wave.whole(2));
            const real length = numerics::WAVCNV(wave(3), measure, d.depth, d.gravity, 1e-6f).length;
            return std::ranges::any_of(controls(Card::korvaA5), [length](const ControlRecord& korvaA5) {
                return std::abs(korvaA5(1) - length) <= 0.01f * length;
            });
        };
        // The count has to come first. Without korvaA5 no wave would be found in the list, and
        // every HYDWAVE would seem unused although given_waves takes it.
        warning(count(Card::korvaA5) > 0 && !std::ranges::all_of(controls(Card::HYDWAVE), is_listed),
                {"HYDWAVE IS NOT USED. korvaA5 TAKES ITS PLACE."});

        // Masses within 1 percent pass as the same: with 1000 in korvaA3 a matrix entry of 1005 is
        // accepted, one of 1020 is reported. A mass of 0 counts as not given, which the condition
        // below asks for.
        const real mass = control(Card::korvaA3)(10);
        const auto is_another = [mass](const ControlRecord& matrix) {
            return is_mass_of_body_1(matrix) && std::abs(matrix(matrix_field::first_entry) - mass) > 0.01f * mass;
        };
        warning(d.moves() && mass > 0 && std::ranges::any_of(controls(Card::W1MATRIX), is_another),
                {"THE MASS IN korvaA3 IS NOT USED. W1MATRIX TAKES ITS PLACE."});
    }

    void check_models() {
        // A 0 in the record means that no model is named, so a difference counts only where both
        // places name one. The loop below keeps the same rule for the other models of body 1.
        const int panels = control(Card::korvaA8).whole(model_field::panels);
        warning(d.panel_input == PanelInput::elements && panels > 0 && panels != d.panel_top,
                {"THE PANEL MODEL IN korvaA8 IS NOT USED, BUT THAT IN HYDMODID (FIELD 4)."});
        for (const auto& [model, top] : {std::pair{Model::morison, d.morison_top},
                                         {Model::mass, d.mass_top},
                                         {Model::structure, d.structure_top}}) {
            const int other = control(Card::HYDMODID, 1, int(model)).whole(placed_field::top);
            warning(top > 0 && other > 0 && other != top,
                    {"T" + std::to_string(other) + ".FEM IN HYDMODID IS NOT USED, BUT T" + std::to_string(top) +
                     ".FEM IN korvaA8."});
        }
        warning(
            !d.morison_model && count(Card::korvaB2) + count(Card::korvaB3) > 0,
            {"MEMBERS, LINES AND LEGS (korvaB2, korvaB3) ARE NOT USED. FIELD 1 OF korvaA8 NAMES NO MODEL FOR THEM."});
        // Both texts report the same unused model; this only selects the reason, which is either
        // the mass of the members or another mass that was given.
        const bool members_have_it = d.mass == MassCode::morison_model;
        warning(d.moves() && d.mass_top >= 1 && d.mass != MassCode::mass_model,
                {members_have_it ? "A MASS MODEL IS DEFINED, BUT NOT USED: WITHOUT korvaA3 MEMBERS HAVE THE MASS."
                                 : "A MASS MODEL IS DEFINED, BUT NOT USED: ANOTHER MASS IS GIVEN."});
        warning(!d.panel_model && count(Card::HYDRESLT) > 0, {"HYDRESLT IS NOT USED. IT NEEDS A PANEL MODEL."});
    }

    void check_currents() {
        // A negative speed is reported in any case, a positive one only without wave-drift
        // damping. A speed of 0 means that there is no current to lose.
        const real speed = control(Card::korvaA2)(19);
        warning(speed < 0 || (speed > 0 && d.IWADD != 1),
                {"THE CURRENT IN korvaA2 IS NOT USED. IT NEEDS A SPEED ABOVE 0, AND WAVE DRIFT DAMPING."});
        warning(count(Card::korvaD3) == 1, {"THE CURRENT IN korvaD3 IS NOT USED. IT NEEDS TWO LEVELS."});
        const auto from_heading = [](const ControlRecord& level) { return level.whole(4) == 1; };
        // The flag in field 4 of the first level is the reference. A level without speed is passed
        // over, since its direction changes nothing, and the first level can't differ from itself.
        const auto counts_otherwise = [&](const ControlRecord& level) {
            const bool flows = level(2) != 0;
            return flows && from_heading(level) != from_heading(control(Card::korvaD3));
        };
        // For waves that travel along x it's the same.
        const auto is_turned = [](const GivenHeading& heading) { return std::cos(heading.angle) < 0.9999f; };
        warning(std::ranges::any_of(controls(Card::korvaD3), counts_otherwise) &&
                    std::ranges::any_of(given_headings(), is_turned),
                {"FIELD 4 OF THE FIRST korvaD3 COUNTS FOR THE CURRENT AT ALL LEVELS. GIVE IT TO EACH."});
    }

    void check_bodies() {
        // The set gives one warning for each body number, however many HYDMODID name it, and in
        // rising order.
        std::set<int> unknown;
        for (const ControlRecord& model : controls(Card::HYDMODID))
            if (const int body = model.whole(2); body < 1 || body > d.bodies) unknown.insert(body);
        for (const int body : unknown)
            warning(true, {"HYDMODID OF BODY" + number(body) + " IS NOT USED. SEVERAL BODIES NEED A HYDSTRID EACH."});
        warning(std::ranges::any_of(controls(Card::HYDSTRID), is_tilted),
                {"OF HYDSTRID ONLY ORIGIN AND HEADING COUNT. GIVE HEEL AND TRIM IN HYDMODID."});
    }

    /// Of the heights and places that are given for the model of body 1 only one counts.
    void check_place_of_model() {
        // The record of the panels goes before that of the Morison model, and korvaA2 serves only
        // if both are absent. In that last case used equals given_axes(), so the comparison of the
        // axes below can't report anything.
        const ControlRecord &panels = control(Card::HYDMODID, 1, int(d.panel_input)),
                            &members = control(Card::HYDMODID, 1, int(Model::morison));
        const ControlRecord& model = panels.given() ? panels : members;
        const Mat4 used = model.given() ? placement_in(model) : given_axes();
        // The tolerance grows with the first value but not below that for 1: a height of 20 may
        // differ by 0.002, one of 0.5 by 0.0001. Without the lower bound, values near 0 would have
        // to agree exactly.
        const auto agree = [](real a, real b) { return std::abs(a - b) <= 1e-4f * std::max(1.0f, std::abs(a)); };
        const real height = control(Card::korvaA2)(water_field::zero_height);
        warning(height != 0 && !agree(height, used(2, 3)),
                {"THE HEIGHT OF THE INPUT'S ZERO IN korvaA2 IS NOT USED, BUT THAT OF " +
                 std::string(model.given() ? "HYDMODID (FIELD 22)." : "ITS FIELD 15.")});
        warning(
            axes_are_turned() && given_axes() != Mat4::identity() && !std::ranges::equal(given_axes().a, used.a, agree),
            {"THE PLACE OF THE MODEL IN korvaA2 (FIELDS 12 TO 18) IS NOT USED, BUT THAT OF HYDMODID."});
    }

    void check_sections() {
        for (const ControlRecord& section : controls(Card::korvaA6))
            if (const int direction = std::abs(section.whole(2)); direction < 1 || direction > 3)
                warning(true, {"SECTION" + number(section.whole(1)) + " HAS NO DIRECTION (FIELD 2 OF korvaA6).",
                               "GIVE 1 FOR Z, 2 FOR X, 3 FOR Y, WITH A MINUS FOR THE OTHER SIDE."});
    }

    /// Lines, legs and ends of tubes may share a korvaB3. But where there is one for each, and one with values of its
    /// own is unused, an element has that of another.
    void check_shared_properties() {
        // Example with four lines and korvaB3 1 to 4, all different, where the lines use 1, 2, 3
        // and 3. Three properties for four rows is sharing, four records are enough for one each,
        // and number 4 is left over, so it is reported. With only three records for four lines,
        // sharing is taken as intended.
        for (const auto& [type, name] : {std::pair{MemberType::mooring, "ANCHOR LINES"},
                                         {MemberType::tension_leg, "TENSION LEGS"},
                                         {MemberType::pressure_area, "ENDS OF TUBES"}}) {
            std::map<int, std::vector<real>> given;
            for (const ControlRecord& properties : controls(Card::korvaB3))
                if (MemberType{properties.whole(property::type)} == type)
                    given[properties.whole(property::number)] = properties.from(2, property::words - 1);
            int rows = 0;
            std::set<int> used;
            std::set<std::vector<real>> used_values;
            for (const GeneratedRow& row : given_members()) {
                if (row.type != type) continue;
                ++rows;
                used.insert(row.property);
                used_values.insert(given[row.property]);
            }
            // Both flags need the full map, so they are set before the erase. The erase goes by
            // values and not by number: an unused record that repeats the values of a used one
            // makes no difference to the results and is dropped.
            const bool sharing = int(used.size()) < rows, one_for_each = rows <= int(given.size());
            std::erase_if(given, [&](const auto& properties) { return used_values.contains(properties.second); });
            if (sharing && one_for_each && !given.empty())
                warning(true, {"korvaB3 NO." + number(given.begin()->first) + " IS NOT USED, BUT " + name +
                                   " SHARE ANOTHER ONE.",
                               "CHECK FIELD 9 OF THEIR korvaB2."});
        }
    }

    void check_motions() {
        check_given_matrices(d, counts);
        check_lines();
        warning(count(Card::HYDMOTI) > 0, {"HYDMOTI IS NOT USED. IT NEEDS 0 IN FIELD 3 OF korvaA1."});
        warning(drag_follows_motions(DragMode{d.ISLIN}) && !has_drag(),
                {"NO DRAG IS LINEARISED (FIELD 13 OF korvaA1). IT NEEDS MEMBERS OR HYDCROLL."});
        check_roll_damping();
        check_critical_damping();
        // Any HYDDMP and any W1MATRIX of this kind count as damping given, whatever their entry
        // for heave; only HYDCRDM is looked at for heave itself.
        const auto is_damping = [](const ControlRecord& m) { return kind_of(m) == GivenMatrix::coupling_damping; };
        warning(d.damping_mode != 0 && count(Card::HYDDMP) == 0 && !has_critical_damping(modes::heave) &&
                    std::ranges::none_of(controls(Card::W1MATRIX), is_damping),
                {"ALL DAMPING THAT KORVA COMPUTES IS LEFT OUT (FIELD 12 OF korvaA1), AND NONE IS GIVEN FOR HEAVE.",
                 "SET THAT FIELD TO 0, OR GIVE THE DAMPING OF ALL MOTIONS."});
        warning(DragMode{d.ISLIN} == DragMode::quadratic_roll && has_critical_damping(modes::roll),
                {"THE ROLL DAMPING IN HYDCRDM IS NOT USED. QUADRATIC ROLL DAMPING (korvaA1) TAKES ITS PLACE."});
    }

    /// Whether something has drag that can follow the motions.
    bool has_drag() const { return d.morison_model || count(Card::HYDCROLL) > 0; }

    // A fraction of 0 is the same as none, so a HYDCRDM that leaves this mode at 0 doesn't count.
    static bool has_critical_damping(int mode) {
        return std::ranges::any_of(controls(Card::HYDCRDM),
                                   [mode](const ControlRecord& m) { return m(critical_fraction(mode)) != 0; });
    }

    /// A line of zeros too few or too many puts a fraction where none counts, that of surge before the matrix.
    void check_critical_damping() {
        // The fractions lie on the diagonal of a matrix of 6 by 6 that is written out from the
        // first field, hence a step of 7: fields 5, 12 and so on to 40.
        constexpr int first = critical_fraction(0), last = critical_fraction(5);
        bool excessive = false, lost = false;
        for (const ControlRecord& damping : controls(Card::HYDCRDM))
            for (int field = 1; field <= damping.length(); ++field) {
                // On the diagonal only values above 1 are wrong, such as 5 where 5 percent is
                // meant. Behind the first field any other value than 0 is lost, for example 0.05
                // in field 13. Before it whole numbers belong to the record, so only a value with
                // a fraction, such as 0.05 in field 4, shows that the matrix has slipped.
                const real value = damping(field);
                if (field >= first && field <= last && (field - first) % 7 == 0)
                    excessive = excessive || value > 1;
                else
                    lost = lost || value != (field < first ? real(damping.whole(field)) : 0);
            }
        warning(excessive, {"HYDCRDM GIVES MORE THAN THE CRITICAL DAMPING. 5 PERCENT OF IT ARE 0.05."});
        warning(lost, {"OF HYDCRDM ONLY FIELDS 5, 12, 19, 26, 33 AND 40 COUNT."});
    }

    /// Result files tell the stiffness of lines as a matrix that an input can't give.
    void check_lines() {
        if (d.morison_model && std::ranges::any_of(given_members(), is_line, &GeneratedRow::type)) return;
        // A matrix of zeros adds no stiffness, so nothing is lost with it and it is not reported.
        const auto falls_away = [](const ControlRecord& matrix) {
            return kind_of(matrix) == GivenMatrix::lines && matrix.matrix(matrix_field::first_entry) != Mat6{};
        };
        warning(std::ranges::any_of(controls(Card::W1MATRIX), falls_away),
                {"W1MATRIX OF KIND 32 IS NOT USED. STIFFNESS TO ADD IS KIND 34."});
    }

    void check_roll_damping() {
        const ControlRecord &roll = control(Card::HYDCROLL), &strips = control(Card::HYDSROLL);
        if (!roll.given()) {
            // Only one of the two is named, HYDSROLL first, since the missing HYDCROLL is the
            // cause for both.
            const Card lost = strips.given() ? Card::HYDSROLL : Card::HYDBROLL;
            return warning(count(lost) > 0, {std::string(type_of(lost).name) + " IS NOT USED. IT NEEDS HYDCROLL."});
        }
        // The amplitudes are judged only where they are not iterated. A largest one of up to 0.25
        // looks like radians: 0.1 would be 5.7 degrees, but as degrees it is hardly any roll. The
        // count comes from the input and is held to the length of the record, or a wrong one could
        // ask for a huge or negative number of values.
        const bool iterated = d.ISLIN >= 1 && !d.morison_model;
        real largest = 0;
        for (const real amplitude : roll.from(7, std::clamp(roll.whole(roll_field::amplitudes), 0, roll.length())))
            largest = std::max(largest, amplitude);
        warning(!iterated && largest > 0 && largest <= 0.25f, {"ROLL AMPLITUDES IN HYDCROLL ARE GIVEN IN DEGREES."});

        // The record holds n types, then n places, n lengths and n radii, so lengths begin 2 n
        // fields after the first type. With three strips, that of the second (i = 1) is 7 fields
        // after it. The first bad strip ends the check, because one in the wrong order usually
        // spoils the others too.
        const int n = std::clamp(strips.whole(roll_field::strips), 0, strips.length());
        for (int i = 0; i < n; ++i) {
            const int type = strips.whole(roll_field::strip_types + i);
            const real length = strips(roll_field::strip_types + 2 * n + i);
            if (type >= 0 && type <= 4 && length > 0) continue;
            return warning(true, {"HYDSROLL HAS STRIPS OF UNKNOWN TYPE OR WITHOUT LENGTH.",
                                  "GIVE ALL TYPES (0 TO 4), THEN ALL PLACES, ALL LENGTHS, ALL BILGE RADII."});
        }
    }

    // What is in another unit -----------------------------------------------------------------------------------------

    /// A first weight other than 1 makes one short-crested sea of all headings, but not for quadratic roll damping.
    void check_seas() {
        // Weights matter here only if a sea state enters the damping or drag: for quadratic roll
        // damping, or for drag that follows the motions. Headings from korvaA4 have spectrum 0 and
        // leave at the return below.
        const DragMode mode{d.ISLIN};
        const bool quadratic = mode == DragMode::quadratic_roll,
                   seas_count = quadratic || (drag_follows_motions(mode) && has_drag());
        const std::vector<GivenHeading> seas = given_headings();
        if (!seas_count || seas.empty() || seas[0].spectrum == 0) return;
        if (quadratic || !d.spreading)
            return warning(std::ranges::any_of(seas, [](const GivenHeading& sea) { return sea.weight != 1; }),
                           {"EACH HEADING IN HYDDIR IS A SEA OF ITS OWN, WHATEVER ITS WEIGHT. GIVE EACH THE WEIGHT 1.",
                            "A SHORT-CRESTED SEA IS FOR MEMBERS. ALL ITS WEIGHTS ARE BELOW 1."});
        // Five percent either way leaves room for rounded weights: 0.2, 0.6 and 0.2 pass, while
        // three headings of 0.5 add up to 1.5 and are reported.
        real sum = 0;
        for (const GivenHeading& sea : seas) sum += sea.weight;
        warning(sum < 0.95f || sum > 1.05f, {"THE WEIGHTS OF A SHORT-CRESTED SEA IN HYDDIR DO NOT ADD UP TO 1.",
                                             "WHERE EACH HEADING IS A SEA OF ITS OWN, GIVE EACH THE WEIGHT 1."});
    }

    /// Steps may go round several times, but none of them does.
    void check_phases() {
        // Slightly more than two pi (6.283), so that a rounded full turn still passes, while 90 is
        // taken for degrees.
        constexpr real whole_turn = 6.3f;
        const ControlRecord& output = control(Card::korvaD1);
        // With one step ACDDIR multiplies the step by 0, so its value has no effect and is not
        // judged.
        const bool has_second = output.whole(step_field::steps) != 1;
        warning(std::abs(output(step_field::first_phase)) > whole_turn ||
                    (has_second && std::abs(output(step_field::phase_step)) > whole_turn),
                {"PHASES IN korvaD1 ARE GIVEN IN RADIANS."});
    }
};

}  // namespace

void check_doubts(const ControlData& d, CheckCounts& counts) { Doubts(d, counts).check_all(); }

}  // namespace korva
