/*
 * Computes what Morison parts give to the restoring of a body: buoyancy and waterplane of members,
 * pull and 6 by 6 stiffness of anchor lines and tension legs. RES3DM, RES2DM, RESANC and RESTLP
 * clear their result before they fill it from the record of a part. The springs of a line are set
 * up as a 3 by 3 matrix where it holds the body, and body_stiffness carries them to the origin.
 * Stiffness computed for a line is stored under its line number, while legs with matrices from a
 * file are summed for one wave at a time by add_up_legs.
 */
#include "korva/motions/line_restoring.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "datamanager/results/results.h"
#include "frame/messages.h"
#include "korva/morison/part_loads.h"
#include "korva/store/angles.h"
#include "korva/store/negligible.h"
#include "korva/store/options.h"
#include "korva/store/report.h"
#include "korva/store/run_data.h"
#include "numerics/rigid_body.h"

namespace korva {

using datamanager::whole;

namespace {

using Part = std::array<real, part::words>;

Status read(int element, int number, Part& data) {
    return PGHYD(Get::record, Record::member_parts, {element, number}, data);
}

// A positive `coupling` leaves a part out unless `all` is set.
bool counts(const Part& data, bool all) { return all || whole(data[part::coupling]) <= 0; }

/// A part whose centre is above the water has no buoyancy.
void add_volume(const Part& data, MemberBuoyancy& found) {
    const Vec3 centre = vector_at(data, part::centre);
    // All or nothing: with its centre at z = 0 or below, a part counts with its whole volume, even
    // where some of it stands above the water.
    found.volume = centre[2] <= 0 ? data[part::buoyancy_volume] : 0;
    found.moment = found.volume * centre;
}

void print_rows(std::span<const real> matrix) {
    for (int i = 0; i < 6; ++i) {
        std::array<real, 6> row;
        // The matrix lies column by column: row 3, column 5 is word 2 + 6 * 4 = 26, counted from
        // 0.
        for (int j = 0; j < 6; ++j) row[j] = matrix[i + 6 * j];
        print_file().write("(4X,I1,3X,1P,6E12.4)", i + 1, row);
    }
}

}  // namespace

// Carries a spring at `lever` to the origin. Turning the body by small angles t moves the point by
// -S t, which gives columns 4 to 6; the moment of the spring's force, S times that force, gives
// rows 4 to 6.
Mat6 body_stiffness(const Mat3& at_point, const Vec3& lever, const Vec3& force) {
    const Mat3 S = numerics::SKEWMX(lever), moment = S * at_point, by_turning = -(at_point * S);
    // The steady force keeps its direction while its point moves, so its moment changes as well. A
    // downward pull P at (0, 0, -10) adds 10 P to the roll and pitch terms. This share is
    // symmetric only when the force has no moment about the origin.
    const Mat3 moment_by_turning = -(moment * S) - numerics::SKEWMX(force) * S;
    Mat6 K;
    for (int j = 0; j < 3; ++j)
        for (int i = 0; i < 3; ++i) {
            K(i, j) = at_point(i, j);
            K(i + 3, j) = moment(i, j);
            K(i, j + 3) = by_turning(i, j);
            K(i + 3, j + 3) = moment_by_turning(i, j);
        }
    return K;
}

// Members -------------------------------------------------------------------------------------------------------------

Status RES3DM(int element, int number, bool all, MemberBuoyancy& found) {
    found = {};
    Part data;
    if (Status s = read(element, number, data); !s.done()) return frame::called_from("RES3DM", s);
    if (counts(data, all)) add_volume(data, found);
    return {};
}

Status RES2DM(int element, int number, bool all, MemberBuoyancy& found) {
    found = {};
    Part data;
    if (Status s = read(element, number, data); !s.done()) return frame::called_from("RES2DM", s);
    if (!counts(data, all)) return {};
    add_volume(data, found);
    const real area = data[part::waterplane_area];
    const real x = data[part::waterplane_x], y = data[part::waterplane_y];
    // The area counts as if gathered in one point: 2 at (3, 4) gives 2, 6, 8, 18, 32, 24. It is
    // taken even when the centre is above the water and add_volume finds no buoyancy.
    found.waterplane = {{area, area * x, area * y, area * x * x, area * y * y, area * x * y}};
    return {};
}

// Anchor lines --------------------------------------------------------------------------------------------------------

LineForce ANCSTF(const AnchorLine& line) {
    // In floating point the cosine of a right angle is tiny but not 0. Cleared, it leaves a line
    // along y without any coupling of x and y.
    const auto cosine = [](real angle) {
        const real c = std::cos(angle);
        return std::abs(c) < negligible ? real(0) : c;
    };
    const real c1 = cosine(line.slope), s1 = std::sin(line.slope);
    const real c2 = cosine(line.direction), s2 = std::sin(line.direction);
    // The slope counts downwards from the horizontal: a pretension of 100 at 30 degrees in
    // direction 0 pulls with (86.6, 0, -50).
    const Vec3 force = line.pretension * Vec3{{c2 * c1, s2 * c1, -s1}};
    Mat3 K;
    // The horizontal spring resists only along the direction of the line. At 45 degrees half of it
    // stands in each of the four terms, and a shift across the line meets no resistance.
    K(0, 0) = c2 * c2 * line.horizontal_spring;
    K(0, 1) = K(1, 0) = c2 * s2 * line.horizontal_spring;
    K(1, 1) = s2 * s2 * line.horizontal_spring;
    K(2, 2) = line.vertical;
    return {at_arm(force, line.fairlead, 1), body_stiffness(K, line.fairlead, force)};
}

namespace {

void print_anchor(int element, int number, const Vec3& fairlead, const Mat6& stiffness) {
    print_file().write(
        "(/,1X,'Generation of Mooring stiffness matrix for',/,5X,'Morison  Element no   :',I4,/,5X,'         "
        "Subelement "
        "no:',I4,/,1X,'Coordinates at windlass:',/,5X,'X coordinate :',1P,E12.4,/,5X,'Y coordinate "
        ":',E12.4,/,5X,'Z coordinate :',E12.4,/,/)",
        element, number, fairlead);
    print_rows(stiffness.values());
}

}  // namespace

Status RESANC(int element, int number, bool all, LineForce& found) {
    constexpr int winch = 2;
    found = {};
    // The winch gives neither force nor stiffness: the result stays zero and no record is read.
    if (number == winch) return {};
    Part data;
    if (Status s = read(element, number, data); !s.done()) return frame::called_from("RESANC", s);
    if (!counts(data, all)) return {};
    const AnchorLine line{.fairlead = vector_at(data, part::centre),
                          .pretension = data[part::pretension],
                          .slope = data[part::inner_angle] * degree,
                          .direction = data[part::line_direction] * degree,
                          .horizontal_spring = data[part::horizontal_stiffness],
                          .vertical = data[part::vertical_stiffness]};
    found = ANCSTF(line);
    const int place = whole(data[part::anchor_line]);
    const Status stored = PGHYD(Put::create, Record::line_stiffness, {1, place}, found.stiffness.values());
    if (LOGCOM(Option::dump)) print_anchor(element, number, line.fairlead, found.stiffness);
    return stored.done() ? stored : frame::called_from("RESANC", stored);
}

// Tension legs --------------------------------------------------------------------------------------------------------

Status TLPSTF(real pretension, real axial, const Vec3& seabed, const Vec3& platform, Mat6& stiffness) {
    const Trace trace("TLPSTF");
    const Vec3 tendon = platform - seabed;
    // Ends that coincide give no direction, so this test must come before the divisions by the
    // length.
    if (dot(tendon, tendon) < negligible) return frame::refused({"ERROR IERR = $$$$"}, {-1});
    const real length = norm(tendon), sideways = pretension / length;
    const Vec3 e = (1 / length) * tendon;
    Mat3 K;
    // Along e the stiffness is `axial`, across it pretension over length. An upright tendon with
    // pretension 1000, length 100 and `axial` 5000 has 10, 10, 5000 on the diagonal.
    for (int j = 0; j < 3; ++j)
        for (int i = 0; i < 3; ++i) K(i, j) = (axial - sideways) * e[i] * e[j] + (i == j ? sideways : 0);
    stiffness = body_stiffness(K, platform, -pretension * e);
    return {};
}

Vec3 pull_of_leg(std::span<const real> words) {
    const real x = words[part::leg_x], y = words[part::leg_y], length = words[part::tendon_length];
    // A leg with x = 3, y = 0 and length 5 has depth 4, and a pretension of 100 pulls with (-60,
    // 0, -80). An offset beyond the length gives depth 0 instead of the root of a negative number.
    const real depth = std::sqrt(std::max(length * length - x * x - y * y, 0.0f));
    const Vec3 down = length > negligible ? (1 / length) * Vec3{{x, y, depth}} : Vec3{{0, 0, 1}};
    return -words[part::leg_pretension] * down;
}

Status read_leg(int leg, int wave, LegMatrices& matrices) {
    std::vector<real> words;  // damping may follow the stiffness
    if (Status s = read_all(Record::leg_matrices, {1, leg, wave}, words); !s.done()) return s;
    const std::size_t size = matrices.stiffness.a.size();
    // A record holds 36 words of stiffness, or 72 with damping. A shorter one returns -11 and
    // leaves `matrices` as it was; without words for it, the damping stays 0.
    if (words.size() < size) return {-11};
    matrices = {};
    std::copy_n(words.begin(), size, matrices.stiffness.a.begin());
    if (words.size() >= 2 * size) std::copy_n(words.begin() + size, size, matrices.damping.a.begin());
    return {};
}

Status add_up_legs(int wave, LegMatrices& sum) {
    sum = {};
    for (int leg = 1; leg <= INTCOM(Integer::tension_legs); ++leg) {
        if (stored_length(Record::leg_matrices, {1, leg, wave}) == 0) continue;  // its stiffness is that of its tendon
        LegMatrices one;
        if (Status s = read_leg(leg, wave, one); !s.done()) return s;
        sum.stiffness += one.stiffness;
        sum.damping += one.damping;
    }
    return {};
}

namespace {

struct Tendon {
    int line = 0;
    Vec3 platform, seabed;
};

Status locate(int element, const Part& data, Tendon& tendon) {
    const real x = data[part::leg_x], y = data[part::leg_y], length = data[part::tendon_length];
    const real offset = std::hypot(x, y);
    // pull_of_leg would flatten such a leg without a word. line_force calls locate first, so it is
    // refused before its pull is computed.
    if (offset > length)
        return frame::refused({"TENSION LEG OF ELEMENT $$$$ IS SHORTER THAN ITS OFFSET"}, {element}, 2);
    const real depth = std::sqrt(length * length - offset * offset);
    tendon.line = whole(data[part::leg_line]);
    tendon.platform = vector_at(data, part::centre);
    // The vector (x, y, depth) leads from the seabed to the platform, as in pull_of_leg, so pull
    // and stiffness share one direction.
    tendon.seabed = tendon.platform - Vec3{{x, y, depth}};
    return {};
}

void print_tendon(int element, const Tendon& tendon, const Mat6& stiffness) {
    print_file().write(
        "(/,1X,'Generation of TLP stiffness matrix for',/,5X,'Morison  Element no   :',I4,/,1X,'Coordinates at "
        "platform:',/,5X,'X coordinate :',1P,E12.4,/,5X,'Y coordinate :',E12.4,/,5X,'Z coordinate :',E12.4)",
        element, tendon.platform);
    print_file().write(
        "(1X,'Coordinates at seabed:',/,5X,'X coordinate :',1P,E12.4,/,5X,'Y coordinate :',E12.4,/,5X,'Z coordinate "
        ":',E12.4,/,/)",
        tendon.seabed);
    print_rows(stiffness.values());
}

/// Prints what the matrix file says of a tendon, wave by wave.
Status print_file_matrices(int element, const Tendon& tendon) {
    const std::span<const real> frequencies = ARRCOM(RealRow::frequencies);
    for (int wave = 1; wave <= int(frequencies.size()); ++wave) {
        std::vector<real> matrices;
        if (Status s = read_all(Record::leg_matrices, {1, tendon.line, wave}, matrices); !s.done()) return s;
        print_file().write(
            "(/,1X,'TLP restoring matrix interpolated',/,1X,'from data in the matrix file:',/,5X,'Morison  Element no  "
            " "
            "    :',I4,/,5X,'Incident wave frequency   :',F8.3,/,5X,'Global coordinates where the matrix is "
            "acting:',/,8X,'X coordinate :',1P,E12.4,/,8X,'Y coordinate :',E12.4,/,8X,'Z coordinate :',E12.4,/,/)",
            element, frequencies[wave - 1], tendon.platform);
        const bool has_damping = matrices.size() == 72;
        if (has_damping) print_file().write("(/,1X,'Real part of stiffness matrix: ',/)");
        print_rows(std::span(matrices).first(36));
        if (!has_damping) continue;
        print_file().write("(/,1X,'Imaginary part of stiffness matrix: ')");
        print_file().write("(1X,'(Interpreted as damping term in the motion analysis)')");
        print_rows(std::span(matrices).last(36));
    }
    return {};
}

Status tendon_stiffness(int element, const Part& data, const Tendon& tendon, Mat6& stiffness) {
    const bool from_file = int(data[part::leg_mode]) == 1, printed = LOGCOM(Option::dump);
    // The file has a matrix for each wave, so none is stored here as the line's stiffness, and
    // `stiffness` keeps the zeros that RESTLP gave it.
    if (from_file) return printed ? print_file_matrices(element, tendon) : Status{};
    if (Status s =
            TLPSTF(data[part::leg_pretension], data[part::leg_stiffness], tendon.seabed, tendon.platform, stiffness);
        !s.done())
        return s;
    if (printed) print_tendon(element, tendon, stiffness);
    return PGHYD(Put::create, Record::line_stiffness, {1, tendon.line}, stiffness.values());
}

Status line_force(int element, int number, LineForce& found) {
    Part data;
    Tendon tendon;
    if (Status s = read(element, number, data); !s.done()) return s;
    if (Status s = locate(element, data, tendon); !s.done()) return s;
    found.force = at_arm(pull_of_leg(data), tendon.platform, 1);
    if (Status s = tendon_stiffness(element, data, tendon, found.stiffness); !s.done()) return s;
    return PGHYD(Put::create, Record::line_data, {1, tendon.line}, found.force.values());
}

}  // namespace

// A leg isn't tested with counts, unlike members and anchor lines, so it gives its force whatever
// its `coupling` says.
Status RESTLP(int element, int number, LineForce& found) {
    found = {};
    if (LOGCOM(Option::dump)) print_file().write("(A)", "ENTERING SUBROUTINE RESTLP ");
    const Status s = line_force(element, number, found);
    if (s.done()) {
        if (LOGCOM(Option::dump)) print_file().write("(A)", "LEAVING SUBROUTINE RESTLP");
        return {};
    }
    return frame::refused({"CALLED FROM SUBROUTINE RESTLP " + std::to_string(s.code)});
}

}  // namespace korva
