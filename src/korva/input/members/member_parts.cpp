// Parts of the Morison elements: where they are, how large, and with which coefficients.
#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

#include "frame/messages.h"
#include "korva/input/members/morison_input.h"
#include "korva/input/members/property_table.h"
#include "korva/store/body_axes.h"
#include "korva/store/limits.h"
#include "korva/store/options.h"
#include "numerics/complex_amplitudes.h"

namespace korva {

// The names follow the numbers of MemberType from 1. On an unknown type `name` is left as it was.
Status GELTYP(MemberType type, std::string_view& name) {
    constexpr std::string_view names[] = {"3-D MORISON ELEMENT", "2-D MORISON ELEMENT", "DRY MORISON ELEMENT",
                                          "POINT MASS ELEMENT",  "MOORING ELEMENT",     "PRESSURE ELEMENT",
                                          "TLP ELEMENT"};
    if (int(type) >= 1 && int(type) <= int(std::size(names))) {
        name = names[int(type) - 1];
        return {};
    }
    return frame::refused({"ERROR IN SUBROUTINE GELTYP", "      ELEMENT TYPE NO. $$$$ NOT KNOWN"}, {int(type)});
}

// Each row is one axis of the element, given in the axes of v. Row 1, the second, points along v,
// and row 0 is always level. For v = (3, 4, 0) the rows are (0.8, -0.6, 0), (0.6, 0.8, 0) and (0,
// 0, 1).
Mat3 DIRMAT(const Vec3& v, real tolerance) {
    // A vector without a usable direction gets the unit matrix. Mooring lines with the same node
    // at both ends come here with a zero vector.
    if (std::abs(v[0]) + std::abs(v[1]) + std::abs(v[2]) < tolerance) return Mat3::identity();
    constexpr real rounding = 0.0001f;
    const real level = std::hypot(v[0], v[1]);
    const bool upright = level < rounding * norm(v);  // it leans nowhere, whatever its digits say
    // For an upright v the angle a would hang on the last digits of x and y and could turn the
    // level axes anywhere; 0 keeps row 0 on the x axis.
    const real a = upright ? 0 : numerics::PHSANG(-v[0], v[1]), b = numerics::PHSANG(v[2], level);
    const real sa = std::sin(a), ca = std::cos(a), sb = std::sin(b), cb = std::cos(b);
    const Vec3 rows[] = {{{ca, sa, 0}}, {{-sa * cb, ca * cb, sb}}, {{sa * sb, -ca * sb, cb}}};
    Mat3 axes;
    // Entries below 0.0001 become exact zeros, so that rounding in sine and cosine doesn't mix
    // axes that are at right angles.
    for (int i = 0; i < 3; ++i)
        for (int j = 0; j < 3; ++j) axes(i, j) = std::abs(rows[i][j]) < rounding ? 0 : rows[i][j];
    return axes;
}

namespace {

using PartWords = std::array<real, part::words>;
constexpr real pi = std::numbers::pi_v<real>;

void put(PartWords& words, int first, const Vec3& v) { std::ranges::copy(v.a, words.begin() + first); }
/// A negative coefficient of added mass names a table.
bool is_tabled(real coefficient) { return coefficient < -0.1f; }

/// Goes through the members of a model and fills their parts.
class PartMaker {
public:
    PartMaker(MorisonInput& model, Findings& found) : model_(model), errors_(found) {}

    // Parts come first, as numbering lines, checking field points and the totals all work on what
    // make_parts has left behind. Errors in the data go to the list; only a failure to read the
    // cards shows in the status.
    Status run() {
        std::vector<PropertyCard> cards;
        if (Status s = read_property_cards(cards); !s.done()) return s;
        table_.read(std::move(cards), errors_);
        for (MemberInput& member : model_.members) {
            // Also sets type_name_, which name() puts into the messages about this member, so it
            // has to run before make_parts.
            if (GELTYP(member.type, type_name_).failed()) {
                errors_.summary({"*** ERROR IN SUBROUTINE SUBDAT: ILLEGAL ELEMENT TYPE OF ELEMENT NO." +
                                 number(member.number, 5) + " DETECTED"});
                // Ends the whole run with a good status: later members get no parts, and lines are
                // not numbered.
                return {};
            }
            make_parts(member);
        }
        number_lines();
        check_field_points();
        report_totals();
        if (errors_.count() == 0 && LOGCOM(Option::trace)) print_axes();
        return {};
    }

private:
    MorisonInput& model_;
    ErrorList errors_;
    PropertyTable table_;
    const real tolerance_ = REACOM(Real::tolerance);
    std::string_view type_name_;
    // The member that last caused the message, known by its address. The members must therefore
    // not be moved or added to while this runs.
    const MemberInput *diameter_told_ = nullptr, *mass_told_ = nullptr;
    int parts_ = 0;             ///< of all members so far
    int tabled_ = 0;            ///< parts of tubes whose added mass stands in a table
    int tabled_volumes_ = 0;    ///< the same of 3-D elements
    int without_diameter_ = 0;  ///< tubes that ask for the diameter of a section that has none
    int above_water_ = 0;       ///< parts that waves load although they are above still water
    int in_ground_ = 0;         ///< the same under the sea bed
    int far_from_bed_ = 0;      ///< tension legs that end there

    // Node keys count from 1. make_parts has turned away members with keys beyond the list before
    // this is called.
    const Vec3& position(const MemberInput& member, int end) const { return model_.nodes[member.nodes[end] - 1].at; }
    std::string name(const MemberInput& member) const {
        return std::string(type_name_) + " NO." + number(member.number, 5);
    }

    void make_parts(MemberInput& member) {
        // Nodes are missing only when an error has been told of it.
        if (std::ranges::any_of(member.nodes, [this](int key) { return key > int(model_.nodes.size()); })) return;
        const PropertyCard* card = table_.find(member.property);
        const PropertyCard none;
        if (!card) {
            // A point mass of the finite-element model may do without a card, since mass() can
            // take the value from the member itself. It goes on with an empty card.
            if (!(member.from_model && member.type == MemberType::point_mass)) {
                errors_.error({"*** ERROR IN MORISON DATA: HYDRODYNAMIC PROPERTY NO." + number(member.property, 5) +
                               " REFERRED TO BY ELEMENT NO." + number(member.number, 5) + " IS NOT DEFINED."});
                return;
            }
            card = &none;
        }
        switch (member.type) {
            case MemberType::volume:
                return make_volume(member, *card);
            case MemberType::tube:
            case MemberType::dry:
                // Takes no card: divide() finds those of the pieces by the property number. The
                // lookup above still serves to refuse a property that isn't defined.
                return make_tube(member);
            case MemberType::point_mass:
                put(add_part(member), part::centre, position(member, 0));
                member.parts[0][part::mass] = mass(member, *card);
                return;
            case MemberType::mooring:
                return make_mooring(member, *card);
            case MemberType::pressure_area:
                return make_pressure_area(member, *card);
            case MemberType::tension_leg:
                return make_tension_leg(member, *card);
        }
    }

    // Numbers run from 1 through the parts of all members. The reference holds only until the next
    // part is added to the same member, as the vector may then move.
    PartWords& add_part(MemberInput& member) {
        // The new words are all zero, so what a type of element doesn't fill in reads as 0.
        PartWords& words = member.parts.emplace_back();
        words[part::running_number] = real(++parts_);
        return words;
    }

    // What the card or the model tells ------------------------------------------------------------------------------

    /// Whether a member is the first one with this error, or another one than before: its parts share the error.
    static bool is_new(const MemberInput& member, const MemberInput*& told) {
        // Remembering one member is enough, because the parts of a member are made one after the
        // other. A tube of 4 parts asks for its diameter 4 times, and only the first time is
        // reported.
        return std::exchange(told, &member) != &member;
    }

    void refuse_retained(std::string_view what, const MemberInput& member) {
        errors_.error({"*** ERROR IN MORISON DATA: 'RETAINED VALUE' SPECIFIED FOR THE " + std::string(what) +
                           " OF ELEMENET NO." + number(member.number, 5),
                       "          NOT PERMITTED FOR THIS ELEMENT TYPE."});
    }

    real diameter(const MemberInput& member, const PropertyCard& card) {
        // A plain value on the card goes first. A retained one is taken from the section of the
        // finite-element model, which a member generated from cards doesn't have, so that is an
        // error and gives 0.
        if (!card.retained(property::diameter)) return card(property::diameter);
        if (!member.from_model) {
            if (is_new(member, diameter_told_)) refuse_retained("DIAMETER", member);
            return 0;
        }
        if (member.diameter < no_diameter) return member.diameter;
        // The order of the two tests matters: the counter grows once per member, not per part.
        // Nine members are named one by one, and the total in report_totals covers the rest.
        if (is_new(member, diameter_told_) && ++without_diameter_ < 10)
            errors_.note({"*** ERROR IN MORISON MODEL: " + name(member) + " IS A GENERAL BEAM",
                          "    WITH NO DIAMETER SPECIFIED."});
        return 0;
    }

    /// 0 when the Morison model doesn't give the mass of the structure.
    real mass(const MemberInput& member, const PropertyCard& card) {
        if (!LOGCOM(Option::mass_on_members)) return 0;
        // Property 0 on a member of the finite-element model means that no card speaks for it, so
        // its own mass counts without being asked for as retained.
        const bool own = member.from_model && member.property == 0;
        if (!own && !card.retained(property::mass)) return card(property::mass);
        if (!member.from_model && is_new(member, mass_told_)) refuse_retained("MASS", member);
        return member.mass;
    }

    /// From the node to the guiding point, where the card wants the eta axis to point.
    Vec3 guide(const MemberInput& member, const PropertyCard& card) const {
        return TRFBOD(1, axes_of(Model::morison), card.vector(property::guide)) - position(member, 0);
    }

    // Types of elements -----------------------------------------------------------------------------------------------

    void make_volume(MemberInput& member, const PropertyCard& card) {
        // A guiding point of exactly (0, 0, 0) counts as not given, and the axes stay as they are.
        if (card.vector(property::guide) != Vec3{}) member.axes = DIRMAT(guide(member, card), tolerance_);
        // D is worked out first, as a retained buoyancy diameter means the same as D.
        const real D = diameter(member, card),
                   Db = card.retained(property::buoyancy_diameter) ? D : card(property::buoyancy_diameter);
        PartWords& words = add_part(member);
        put(words, part::drag, card.vector(property::drag));
        put(words, part::added_mass, card.vector(property::added_mass));
        put(words, part::centre, position(member, 0));
        words[part::diameter] = D;
        words[part::buoyancy_diameter] = Db;
        words[part::mass] = mass(member, card);
        // The element is taken as a sphere: volume pi/6 D^3 and, for drag, the circle pi/4 D^2. A
        // diameter of 2 gives 4.19 and 3.14.
        words[part::volume] = pi / 6 * D * D * D;
        words[part::buoyancy_volume] = pi / 6 * Db * Db * Db;
        words[part::drag_area] = pi / 4 * D * D;
        if (std::ranges::any_of(card.vector(property::added_mass).a, is_tabled)) ++tabled_volumes_;
        // A single point has no lower end, so its own height stands for both the middle and the
        // low end.
        if (LOGCOM(Option::complex_results)) count_out_of_water(words[part::centre + 2], words[part::centre + 2]);
    }

    /// Of tubes and dry elements.
    void make_tube(MemberInput& member) {
        const Vec3 start = position(member, 0), end = position(member, 1), direction = end - start;
        const real length = norm(direction);
        // Must come before the division by the length below.
        if (has_no_length(member, length)) return;
        member.axes = DIRMAT(direction, tolerance_);
        const Vec3 axis = (1 / length) * direction;
        const PropertyTable::Division division = table_.divide(member.property, length, tolerance_);
        // Distance from the start already covered by pieces. Pieces of 4 and 6 on a tube of length
        // 10 run from 0 to 4 and from 4 to 10, with centres at 2 and 7.
        real from = 0;
        for (const auto& [card, part_length] : division.pieces) {
            const Vec3 a = start + from * axis;
            from += part_length;
            // A top in still water has to be there to the last digit, else there is no waterplane.
            const bool at_the_end = division.covers && int(member.parts.size()) + 1 == int(division.pieces.size());
            // The part of this piece isn't added yet, which is why its number above is size() + 1.
            // Summing up piece lengths could miss the end node by a rounding error.
            const Vec3 b = at_the_end ? end : start + from * axis;
            PartWords& words = add_part(member);
            put(words, part::centre, 0.5f * (a + b));
            words[part::length] = part_length;
            words[part::mass] = mass(member, *card);
            // Dry elements stop at place, length and mass; their diameter, volumes and
            // coefficients stay 0.
            if (member.type == MemberType::tube) add_water(member, words, *card, a, b);
        }
        report_division(member, division);
    }

    // Uses the centre and the length that make_tube has put into the words, so those have to be
    // there first.
    void add_water(const MemberInput& member, PartWords& words, const PropertyCard& card, const Vec3& a,
                   const Vec3& b) {
        const real D = diameter(member, card), section = pi / 4 * D * D, length = words[part::length];
        // What is along the axis doesn't count.
        const Vec3 drag = card.vector(property::drag), added_mass = card.vector(property::added_mass);
        // DIRMAT lays the second axis along the tube, so the middle coefficient is the one left
        // out.
        put(words, part::drag, {{drag[0], 0, drag[2]}});
        put(words, part::added_mass, {{added_mass[0], 0, added_mass[2]}});
        words[part::diameter] = D;
        // A round cylinder whose buoyancy takes the same volume; the area for drag is the one seen
        // from the side, diameter times length.
        words[part::volume] = words[part::buoyancy_volume] = section * length;
        words[part::drag_area] = D * length;
        if (is_tabled(added_mass[0]) || is_tabled(added_mass[2])) ++tabled_;

        const auto [low, high] = std::minmax(a[2], b[2]);
        count_out_of_water(words[part::centre + 2], low);
        // Only a part that goes through still water has a waterplane. A top at the surface counts
        // and a foot there doesn't: from z = -10 to 0 there is one, from 0 to 10 there is none. It
        // also keeps the two heights apart, so the divisions below are possible.
        if (!(low < -tolerance_ && high >= -tolerance_)) return;
        // With a at z = -6 and b at z = 4 this is -6 / -10 = 0.6. It works in either direction of
        // the tube.
        const real share = a[2] / (a[2] - b[2]);  // of the way from a to b, where z = 0
        words[part::waterplane_x] = a[0] + share * (b[0] - a[0]);
        words[part::waterplane_y] = a[1] + share * (b[1] - a[1]);
        // Volume over height is the slanting cut through the tube. A section of 2, a length of 10
        // and a height of 8 give 2.5, while an upright tube gives the section itself.
        words[part::waterplane_area] = section * length / (high - low);
    }

    /// Waves load all parts of wet elements. Only time steps leave those above the water out, or load them while the
    /// wave reaches them; but up to its surface with linear drag they load them always.
    void count_out_of_water(real middle, real low) {
        const bool loaded_above = LOGCOM(Option::complex_results) ||
                                  (LOGCOM(Option::loads_to_wave_surface) && LOGCOM(Option::linear_drag_in_steps));
        if (loaded_above && middle > tolerance_) ++above_water_;
        constexpr real a_little = 0.05f;  // of the depth: a brace on the bed, the stub of a leg
        // The margin grows with the depth: at a depth of 100, a part counts when it reaches below
        // z = -105.
        if (LOGCOM(Option::sea_bed) && low < -(1 + a_little) * REACOM(Real::depth)) ++in_ground_;
    }

    void make_mooring(MemberInput& member, const PropertyCard& card) {
        const Vec3 direction = position(member, 1) - position(member, 0);
        // The same node twice stands for a line with one end on the model. It gets one part and is
        // spared the length check, which it would fail.
        const bool two_ends = member.nodes[0] != member.nodes[1];
        if (two_ends && has_no_length(member, norm(direction))) return;
        if (card(property::pretension) == 0 && card(property::horizontal_stiffness) == 0 &&
            card(property::vertical_stiffness) == 0)
            errors_.warning({"  * WARNING: " + name(member) + " HAS NEITHER PRETENSION NOR STIFFNESS. GIVE THEM IN",
                             "          FIELDS 6 TO 8 OF ITS korvaB3, NO." + number(member.property, 5) + "."});
        member.axes = DIRMAT(direction, tolerance_);
        // Both ends carry the same line data and differ in their centre, apart from the running
        // number.
        for (int end = 0; end < (two_ends ? 2 : 1); ++end) {
            PartWords& words = add_part(member);
            words[part::pretension] = card(property::pretension);
            words[part::horizontal_stiffness] = card(property::horizontal_stiffness);
            words[part::vertical_stiffness] = card(property::vertical_stiffness);
            words[part::inner_angle] = card(property::inner_angle);
            words[part::line_direction] = card(property::line_direction);
            put(words, part::centre, position(member, end));
        }
    }

    void make_pressure_area(MemberInput& member, const PropertyCard& card) {
        // From the element to its guiding point; this direction becomes the normal. With a
        // tolerance of 0.01, a distance below 0.01 is an error and one below 1 a warning, but the
        // part is made in any case.
        const Vec3 towards = guide(member, card);
        const real distance = norm(towards), D = diameter(member, card);
        const std::string element = "GUIDING POINT FOR MORISON PRESSURE AREA ELEMENT NO." + number(member.number, 5);
        if (distance < tolerance_)
            errors_.error({"*** ERROR: " + element, "    WITH HYDRODYNAMIC PROPERTY NO." + number(member.property, 5) +
                                                        " IS TOO CLOSE TO CENTRE OF THE ELEMENT."});
        else if (distance < 100 * tolerance_)
            errors_.warning({"  * WARNING: " + element,
                             "    WITH HYDRODYNAMIC PROPERTY NO." + number(member.property, 5) + " IS " +
                                 records::format("(1PE10.3)", distance) + " FROM CENTRE OF THE ELEMENT."});
        member.axes = DIRMAT(towards, tolerance_);
        PartWords& words = add_part(member);
        words[part::left_out] = card(property::left_out) != 0 ? -1 : 0;
        put(words, part::centre, position(member, 0));
        words[part::diameter] = D;
        words[part::area] = pi / 4 * D * D;
        // The second axis, which DIRMAT lays towards the guiding point. It has unit length up to
        // rounding.
        put(words, part::normal, {{member.axes(1, 0), member.axes(1, 1), member.axes(1, 2)}});
    }

    void make_tension_leg(MemberInput& member, const PropertyCard& card) {
        const real length = card(property::length);
        const bool matrix_on_file = card.whole(property::leg_mode) == 1;  // that tells the stiffness without a length
        if (!matrix_on_file && has_no_length(member, length)) return;
        PartWords& words = add_part(member);
        words[part::tendon_length] = length;
        words[part::leg_pretension] = card(property::leg_pretension);
        words[part::leg_stiffness] = card(property::leg_stiffness);
        words[part::leg_mode] = card(property::leg_mode);
        words[part::leg_x] = card(property::leg_x);
        words[part::leg_y] = card(property::leg_y);
        put(words, part::centre, position(member, 0));
        if (matrix_on_file || !LOGCOM(Option::sea_bed)) return;
        // The foot lies below the top by the upright side of a right triangle. A top at z = -20, a
        // length of 100 and an offset of 60 give a drop of 80 and a foot at -100. When the offset
        // exceeds the length, the lower bound of 0 keeps the root real.
        const real along = std::hypot(words[part::leg_x], words[part::leg_y]), depth = REACOM(Real::depth),
                   top = position(member, 0)[2],
                   foot = top - std::sqrt(std::max(length * length - along * along, 0.0f));
        const bool hinge = length < 0.02f * depth && top < -depth / 2;  // it may stand on a foundation
        const bool ashore = foot > 0 && along > 0;                      // a rope to a quay
        // The foot may miss the bed by 30 percent of the depth: at a depth of 100, anything from z
        // = -130 to -70 passes.
        if (std::abs(foot + depth) > 0.3f * depth && !hinge && !ashore) ++far_from_bed_;
    }

    bool has_no_length(const MemberInput& member, real length) {
        // The second test matters when the tolerance is 0: a length of 0 would pass the first one
        // and then be divided by. Written this way, a length that is not a number is refused as
        // well.
        if (length >= tolerance_ && length > 0) return false;
        errors_.error({"*** ERROR IN MORISON MODEL: " + name(member) + " SUP. EL.  NO." +
                       number(member.superelement, 5) + " OCC. NO." + number(member.occurrence, 5) +
                       " HAS ZERO LENGTH."});
        return true;
    }

    // Dropped pieces are told in preference to a shortened last one. The error about a length not
    // covered is separate and can follow either warning.
    void report_division(const MemberInput& member, const PropertyTable::Division& division) {
        const std::string warning = "  * WARNING: SUBELEMENTS SPECIFIED FOR " + name(member);
        if (division.dropped)
            errors_.warning({warning, "          ARE LONGER THAN THE ELEMENT, OR SHORTER THAN",
                             "          TOLERANCE LENGTH. ONLY" + number(int(division.pieces.size()), 5) +
                                 " SUBELEMENTS ARE DEFINED"});
        else if (division.shortened)
            errors_.warning({warning,
                             "          ARE LONGER THAN THE ELEMENT. THE LAST SUBELEMENT ARE MADE SHORTER THAN "
                             "SPECIFIED."});
        if (!division.covers)
            errors_.error({"*** ERROR IN MORISON DATA: TOTAL SPECIFIED LENGTH OF SUBELEMENTS FOR ELEMENT NO." +
                               number(member.number, 5) + " IS",
                           "          SHORTER THAN THE ELEMENT. MAXIMUM NUMBER OF SUBELEMENTS (" +
                               number(most_parts, 1) + ") ARE USED."});
    }

    // All members together --------------------------------------------------------------------------------------------

    /// Tension legs come first, then anchor lines.
    void number_lines() {
        // The count runs on from one type to the next: after 3 tension legs the first anchor line
        // is number 4. A member without parts still uses up its number, and both ends of an anchor
        // line share one.
        int line = 0;
        for (const auto& [type, word] :
             {std::pair{MemberType::tension_leg, part::leg_line}, std::pair{MemberType::mooring, part::anchor_line}})
            for (MemberInput& member : model_.members) {
                if (member.type != type) continue;
                ++line;
                for (PartWords& words : member.parts) words[word] = real(line);
            }
    }

    /// The diffracted wave is computed at points of the input and of the members.
    void check_field_points() {
        if (!LOGCOM(Option::diffracted_wave_on_members)) return;
        // Loads up to the wave surface take two points per part. With 10 points of the input and
        // 45 parts that makes 100 instead of 55.
        const int for_each = LOGCOM(Option::loads_to_wave_surface) ? 2 : 1;
        if (INTCOM(Integer::velocity_points) + for_each * parts_ <= most_points) return;
        errors_.summary({"*** ERROR IN MORISON DATA: TOO MANY SUBELEMENTS+OFFBODYPOINTS",
                         "ARE DEFINED. MAXIMUM NO. IS " + number(most_points) + " WHEN THE DIFFRACTED WAVE ",
                         "IS USED IN MORISON'S EQUATION AND " + number(most_points / 2) + " WHEN BOTH ",
                         "DIFFRACTED WAVE AND LOADS UP TO FINITE WAVE SURFACE  ARE USED "});
    }

    // Tells once for the whole model what was counted while the parts were made, so make_parts
    // must have gone through all members.
    void report_totals() {
        const std::string error = "*** ERROR IN MORISON DATA: ";
        if (above_water_ > 0)
            errors_.warning(
                {"  * WARNING: WAVES LOAD" + number(above_water_, 5) +
                     " SUBELEMENTS OF WET MORISON ELEMENTS ABOVE STILL WATER.",
                 LOGCOM(Option::complex_results)
                     ? "          GIVE DRY ELEMENTS THERE IF THEY SHOULD CARRY NO LOADS."
                     : "          WITH QUADRATIC DRAG (FIELD 2 OF korvaD1) ONLY CRESTS THAT REACH THEM DO."});
        if (in_ground_ > 0)
            errors_.warning({"  * WARNING: WAVES LOAD" + number(in_ground_, 5) +
                                 " SUBELEMENTS OF WET MORISON ELEMENTS UNDER THE SEA BED.",
                             "          GIVE DRY ELEMENTS THERE."});
        if (far_from_bed_ > 0)
            errors_.warning({"  * WARNING:" + number(far_from_bed_, 5) + " TENSION LEGS END FAR FROM THE SEA BED.",
                             "          CHECK FIELDS 4, 20 AND 21 OF THEIR korvaB3, AND THE WATER DEPTH."});
        // Tables of added mass are refused for tubes only when motions are solved; for 3-D
        // elements, further down, they are refused in any case.
        if (tabled_ > 0 && LOGCOM(Option::solve_motions))
            errors_.summary({error + "TABLED ADDED MASS COEFFICIENTS ARE DEFINED FOR" + number(tabled_, 5) +
                                 " MORISON (SUB)ELEMENTS.",
                             "    THIS FEATURE IS NOT IMPLEMENTED FOR A FLOATING STRUCTURE."},
                            tabled_);
        if (tabled_volumes_ > 0)
            errors_.summary({error + "TABLED ADDED MASS COEFFICIENTS ARE DEFINED FOR 3D-MORISON (SUB)ELEMENTS.",
                             "    THIS FEATURE IS ONLY IMPLEMENTED FOR 2D-MORISON ELEMENTS."},
                            tabled_volumes_);
        if (without_diameter_ > 0)
            errors_.summary(
                {error + "RETAINED DIAMETER IS SPECIFIED FOR" + number(without_diameter_, 5) + " GENERAL BEAMS.",
                 "    DIAMETERS MUST BE SPECIFIED FOR THESE ELEMENTS."},
                without_diameter_);
    }

    void print_axes() const {
        title("   DUMP OF ELEMENT TRANFORMATION MATRICES.", '-');
        title("   ELEMENT  ");
        title("   NUMBER   TRANSFORMATRION MATRIX (1,1),(2,1),...,(3,3)");
        for (const MemberInput& member : model_.members)
            print_file().write("(4X,I6,3X,9F8.4)", member.number, member.axes);
    }
};

}  // namespace

// A good status doesn't mean good data: errors in the model are told through `found`, so the
// caller has to look there, too.
Status SUBDAT(MorisonInput& model, Findings& found) {
    const Status status = PartMaker(model, found).run();
    return status.done() ? status : frame::called_from("SUBDAT", status);
}

}  // namespace korva
