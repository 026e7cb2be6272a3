// A spring of stiffness k along e, from the point p of body 1 to the point q of body 2, has g = (e, p x e) and
// h = (e, q x e). It gives four matrices, rows for the body that feels, columns for the one that moves:
//
//     1 of itself  k g g'     2 of itself  k h h'     2 of 1  -k h g'     1 of 2  -k g h'
//
// So does a damper. Springs to the ground add to what a body feels of itself. So does the pull in a wire, but to
// moments by rotations alone: of these nothing is asked there. In all matrices here rotations count as arcs of the
// radius L.
#include "korva/input/control/matrix_doubts.h"

#include <algorithm>
#include <cmath>
#include <string>
#include <string_view>
#include <utility>

#include "base/modes.h"
#include "korva/store/body_axes.h"
#include "numerics/rigid_body.h"
#include "numerics/rotation.h"

namespace korva {

namespace {

Mat6 matrix_in(const ControlRecord& record) {
    Mat6 m;
    std::ranges::copy(record.from(7, 36), m.a.begin());
    return ADIM66(m, 1, control(Card::korvaA2)(1));
}

/// Whether a slip parts two numbers that should be the same: it changes a sign or loses a number. Matrices from other
/// programs are a little uneven; what they have for zero is below `noise`.
bool differ(real a, real b, real noise) {
    return std::abs(a - b) > std::max(0.2f * std::max(std::abs(a), std::abs(b)), noise);
}

// Masses --------------------------------------------------------------------------------------------------------------

/// What is wrong with a mass, if anything. The one in surge is the weight; in sway and heave added mass may be with it.
std::string slip_in_mass(const Mat6& m) {
    const real mass = m(0, 0), rounding = 1e-3f * mass;
    const auto noise = [&m](int i, int j) { return 1e-4f * std::sqrt(m(i, i) * m(j, j)); };
    const auto entry = [](int i, int j) { return std::to_string(i + 1) + "," + std::to_string(j + 1); };
    for (int i = 0; i < 6; ++i)
        if (m(i, i) < 0) return entry(i, i) + " IS BELOW 0.";
    for (const int i : {1, 2})
        if (m(i, i) < mass - rounding) return entry(i, i) + " IS BELOW 1,1, WHICH TELLS THE WEIGHT.";
    for (int j = 0; j < 6; ++j)
        for (int i = 0; i < j; ++i)
            if (differ(m(i, j), m(j, i), noise(i, j)))
                return entry(i, j) + " AND " + entry(j, i) + " ARE NOT THE SAME.";
    for (const auto& [i, j] : {std::pair{0, 1}, {0, 2}, {1, 2}})
        if (std::abs(m(i, i) - m(j, j)) <= rounding && differ(m(i, j + 3), -m(j, i + 3), noise(i, j + 3)))
            return entry(i, j + 3) + " IS NOT MINUS " + entry(j, i + 3) + ".";
    return {};
}

// Springs and dampers -------------------------------------------------------------------------------------------------

bool is_damper(const ControlRecord& matrix) { return kind_of(matrix) == GivenMatrix::coupling_damping; }

/// All springs between bodies, or all dampers. Of their slips the first one is told.
class Links {
public:
    Links(std::string_view their_name, bool (*is_one)(const ControlRecord&), int all_bodies, CheckCounts& found)
        : name(their_name), is_link(is_one), bodies(all_bodies), counts(found) {}

    void check() {
        for (int b = 1; b <= bodies; ++b)
            for (int a = 1; a < b; ++a)
                if (!check_pair(a, b)) return;
        for (int body = 1; body <= bodies; ++body)
            if (!check_forces(body)) return;
    }

private:
    std::string_view name;
    bool (*is_link)(const ControlRecord&);
    int bodies;
    CheckCounts& counts;

    bool warn(const std::string& what, std::string_view advice) {
        message(counts, Kind::warning, {std::string(name) + " (W1MATRIX): " + what, advice});
        return false;
    }

    /// What a body feels of another one, or of itself: the sum of all records, along common axes.
    Mat6 felt(int feeling, int moving) const {
        Mat6 sum;
        for (const ControlRecord& record : controls(Card::W1MATRIX))
            if (is_link(record) && record.whole(matrix_field::moving_body) == moving &&
                record.whole(matrix_field::feeling_body) == feeling)
                sum += matrix_in(record);
        const auto axes = [](int body) {
            return numerics::TRAN6A(numerics::rotation_part(body_placement(control(Card::HYDSTRID, body))), {});
        };
        return axes(feeling) * sum * transpose(axes(moving));
    }

    /// Of the first modes: 3 translations, or all 6.
    static real largest(const Mat6& m, int modes) {
        real most = 0;
        for (int j = 0; j < modes; ++j)
            for (int i = 0; i < modes; ++i) most = std::max(most, std::abs(m(i, j)));
        return most;
    }

    bool check_pair(int a, int b) {
        const Mat6 of_a = felt(b, a), of_b = felt(a, b);
        const real noise = 0.05f * std::max(largest(of_a, 6), largest(of_b, 6));
        for (int j = 0; j < 6; ++j)
            for (int i = 0; i < 6; ++i)
                if (differ(of_a(i, j), of_b(j, i), noise))
                    return warn("BODY" + number(a) + " MUST FEEL OF" + number(b) + " WHAT" + number(b) + " FEELS OF" +
                                    number(a) + ".",
                                "GIVE BOTH MATRICES BETWEEN THEM, COLUMN BY COLUMN: ENTRY I,J OF ONE IS ENTRY J,I OF "
                                "THE OTHER.");
        return true;
    }

    /// The forces on all bodies when one moves. Links between them leave none on all together, however many bodies a
    /// link has; what is left holds the moving one to the ground.
    bool check_forces(int moving) {
        const Mat6 own = felt(moving, moving);
        Mat6 pull;
        for (int other = 1; other <= bodies; ++other)
            if (other != moving) pull -= felt(other, moving);
        if (largest(pull, 3) <= 1e-4f * largest(pull, 6)) return true;  // no link, or one against turning
        if (!pulls_along(own, pull))
            return warn("OTHER BODIES MUST BE PULLED THE WAY IN WHICH BODY" + number(moving) + " MOVES.",
                        "MATRICES BETWEEN TWO BODIES HAVE A MINUS, GO COLUMN BY COLUMN, AND COUNT ALONG THE AXES OF "
                        "EACH.");
        if (!balances(own, pull))
            return warn("WHAT BODY" + number(moving) + " FEELS OF ITSELF DOES NOT BALANCE WHAT OTHERS FEEL OF IT.",
                        "EACH BETWEEN TWO BODIES NEEDS FOUR MATRICES, COLUMN BY COLUMN, TWO OF THEM OF A BODY WITH "
                        "ITSELF.");
        return true;
    }

    /// A strut under pressure pushes sideways, but less than it pulls along. In heave the control of a wave energy
    /// converter may take some of the water's stiffness away.
    static bool pulls_along(const Mat6& own, const Mat6& pull) {
        const real most = largest(pull, 3);
        for (int i = 0; i < 3; ++i) {
            const int j = (i + 1) % 3;
            const bool pushes = pull(i, i) < -0.2f * most && !(i == modes::heave && own(i, i) < 0);
            if (pushes || std::abs(pull(i, j) - pull(j, i)) > 0.3f * most) return false;
        }
        return true;
    }

    /// Moments aren't compared: they count about the origin of each body.
    static bool balances(const Mat6& own, const Mat6& pull) {
        const real whole = std::abs(pull(0, 0)) + std::abs(pull(1, 1)) + std::abs(pull(2, 2));
        bool grounded = false;
        for (int i = 0; i < 3; ++i) {
            const real ground = own(i, i) - pull(i, i), slack = 0.05f * whole;
            if (own(i, i) < -slack) return true;  // takes some of the water's stiffness away
            if (ground < -slack) return false;
            grounded = grounded || ground > 2e-4f * whole;
        }
        if (grounded) return true;
        for (int j = 0; j < 6; ++j)
            for (int i = 0; i < 3; ++i)
                if (differ(own(i, j), pull(i, j), 0.05f * whole)) return false;
        return true;
    }
};

}  // namespace

void check_given_matrices(const ControlData& d, CheckCounts& counts) {
    for (const ControlRecord& record : controls(Card::W1MATRIX))
        if (kind_of(record) == GivenMatrix::mass)
            if (const std::string slip = slip_in_mass(matrix_in(record)); !slip.empty())
                message(
                    counts, Kind::warning,
                    {"IN THE MASS OF BODY" + number(record.whole(matrix_field::moving_body)) + " (W1MATRIX) " + slip});
    Links("SPRINGS", is_spring, d.bodies, counts).check();
    // Where they replace all damping, that by waves is among them: between two bodies it may have any sign.
    if (d.damping_mode == 0) Links("DAMPERS", is_damper, d.bodies, counts).check();
}

}  // namespace korva
