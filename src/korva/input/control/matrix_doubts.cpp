// A spring of stiffness k along e, from the point p of body 1 to the point q of body 2, has g = (e, p x e) and
// h = (e, q x e). It gives four matrices, rows for the body that feels, columns for the one that moves:
//
//     1 of itself  k g g'     2 of itself  k h h'     2 of 1  -k h g'     1 of 2  -k g h'
//
// So does a damper. About one origin h is g: what all bodies feel when one moves adds up to nothing, however many
// bodies a link has. What is left holds the moving one to the ground. It is symmetric, and no entry is above the
// geometric mean of the two on its diagonal, else some motion would set energy free. Only the pull P in a line adds
// P x u to the moments by a translation u or, along axes that turn with the body, to the forces by a rotation u. In all
// matrices here rotations count as arcs of the radius L.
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
    return ADIM66(record.matrix(matrix_field::first_entry), 1, control(Card::korvaA2)(1));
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
struct Links {
    std::string_view name;
    bool (*is_link)(const ControlRecord&);
    int bodies;
    CheckCounts& counts;

    // Shares of the size of a matrix.
    static constexpr real rounding = 0.02f;  ///< above numbers of three digits, and what other programs have for zero
    static constexpr real slip = 0.2f;       ///< above what a strut under pressure pushes sideways
    static constexpr real lines_above_water = 0.005f;  ///< what their pull takes from the stiffness in roll and pitch

    void check() {
        for (int b = 1; b <= bodies; ++b)
            for (int a = 1; a < b; ++a)
                if (!check_pair(a, b)) return;
        for (int body = 1; body <= bodies; ++body)
            if (!check_sum(body)) return;
    }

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

    static real size(const Mat6& m) { return real(norm(as<double>(Fixed<real, 36, 1>{m.a}))); }

    bool check_pair(int a, int b) {
        const Mat6 of_a = felt(b, a), of_b = transpose(felt(a, b));
        const real noise = rounding * std::max(size(of_a), size(of_b));
        for (int i = 0; i < 36; ++i)
            if (differ(of_a[i], of_b[i], noise))
                return warn("BODY" + number(a) + " MUST FEEL OF" + number(b) + " WHAT" + number(b) + " FEELS OF" +
                                number(a) + ".",
                            "GIVE BOTH MATRICES BETWEEN THEM, COLUMN BY COLUMN: ENTRY I,J OF ONE IS ENTRY J,I OF THE "
                            "OTHER.");
        return true;
    }

    /// The forces on all bodies when one moves, about its origin.
    bool check_sum(int moving) {
        Mat6 own = felt(moving, moving), ground;
        for (int body = 1; body <= bodies; ++body) {
            const Vec3 lever = control(Card::HYDSTRID, body).vector(20) - control(Card::HYDSTRID, moving).vector(20);
            const Mat6 motion = numerics::TRAN6A(Mat3::identity(), (1 / control(Card::korvaA2)(1)) * lever);
            ground += transpose(motion) * felt(body, moving);
        }
        const bool linked = ground != own;
        const real most = std::max(size(own), size(ground));
        if (most == 0) return true;
        own *= 1 / most, ground *= 1 / most;
        const Mat6 pull = own - ground;
        // A damper needn't be symmetric: rotors, and hulls that drift, turn its force aside.
        if (is_link == is_damper) ground = 0.5f * (ground + transpose(ground));
        // In heave the control of a wave energy converter may push other bodies.
        constexpr int x = modes::surge, y = modes::sway, z = modes::heave;
        if (pull(x, x) + pull(y, y) + (own(z, z) > 0 ? pull(z, z) : 0) < -rounding)
            return warn("OTHER BODIES MUST BE PULLED THE WAY IN WHICH BODY" + number(moving) + " MOVES.",
                        "MATRICES BETWEEN TWO BODIES HAVE A MINUS, GO COLUMN BY COLUMN, AND COUNT ALONG THE AXES OF "
                        "EACH.");
        // It takes away stiffness of the water, of which nothing is known here, but which has none along the surface.
        const bool along_surface = std::min({ground(x, x), ground(y, y), ground(modes::yaw, modes::yaw)}) < -slip;
        for (const int i : {modes::heave, modes::roll, modes::pitch})
            if (!along_surface && own(i, i) < -slip && pull(i, i) < slip) return true;
        if (can_hold(ground)) return true;
        const std::string felt_of_itself = "WHAT BODY" + number(moving) + " FEELS OF ITSELF ";
        return linked ? warn(felt_of_itself + "DOES NOT BALANCE WHAT OTHERS FEEL OF IT.",
                             "GIVE FOUR MATRICES FOR EACH, TWO OF A BODY WITH ITSELF, COLUMN BY COLUMN. CHECK SIGNS, "
                             "AXES AND ORIGINS.")
                      : warn(felt_of_itself + "IS NOT SYMMETRIC, OR PUSHES IT ON.", "CHECK ITS SIGNS.");
    }

    /// Whether a matrix can be that of the ground. In the sum of two moments, or forces, P x u cancels.
    static bool can_hold(const Mat6& m) {
        using namespace modes;
        const Mat6 odd = m - transpose(m);
        // Lines made fast above the water take the same from roll and pitch, about whatever axis, and nothing from what
        // couples these with translations. It shows where less than nothing is left.
        const real least = (m(roll, roll) + m(pitch, pitch)) / 2 -
                           std::hypot((m(roll, roll) - m(pitch, pitch)) / 2, (m(roll, pitch) + m(pitch, roll)) / 2),
                   taken = lines_above_water + std::max(0.0f, -least);
        const auto stiffness = [&](int i) { return std::abs(m(i, i)) + (i == roll || i == pitch ? taken : 0); };
        for (int i = 0; i < 6; ++i)
            for (int j = 0; j <= i; ++j) {
                // Such lines may be made fast at any height below L, however little is left of roll and pitch.
                const bool by_height = j < heave && (i == roll || i == pitch);
                const real most = std::max(std::sqrt(stiffness(i) * stiffness(j)), by_height ? std::abs(m(j, j)) : 0);
                if (m(i, i) < -slip || std::min(std::abs(m(i, j)), std::abs(m(j, i))) > most + rounding) return false;
                if (i < 3 && std::max(std::abs(odd(i, j)), std::abs(odd(i + 3, j) + odd(j + 3, i))) > slip)
                    return false;
            }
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
    Links{"SPRINGS", is_spring, d.bodies, counts}.check();
    // Where they replace all damping, that by waves is among them: between two bodies it may have any sign.
    if (d.damping_mode == 0) Links{"DAMPERS", is_damper, d.bodies, counts}.check();
}

}  // namespace korva
