// Morison members put into the run data store by hand, in a run with given waves.
#pragma once

#include <cmath>
#include <numbers>

#include "korva/morison/members.h"
#include "numerics/rigid_body.h"
#include "support/run_store.h"

namespace korva {

inline constexpr real pi = std::numbers::pi_v<real>;

/// Rows ksi, eta and zeta, with eta along `axis`.
inline Mat3 axes_along(const Vec3& axis) {
    // The two ends must differ: an axis of length zero has no direction to divide out.
    const Vec3 eta = (1 / norm(axis)) * axis;
    // The cross product with z vanishes for a vertical axis, so a steep one is crossed with x
    // instead. For an axis along x, ksi is (0, -1, 0) and zeta (0, 0, 1).
    Vec3 ksi = std::abs(eta[2]) < 0.9f ? cross(eta, Vec3{{0, 0, 1}}) : cross(eta, Vec3{{1, 0, 0}});
    ksi *= 1 / norm(ksi);
    const Vec3 zeta = cross(ksi, eta);
    // The x components of all three axes come first, then y, then z.
    return {{ksi[0], eta[0], zeta[0], ksi[1], eta[1], zeta[1], ksi[2], eta[2], zeta[2]}};
}

// A straight tube cut into equal parts. The mass is written to each part undivided; it is a mass
// per metre, as the balance of put_balanced_raft() shows, so it stays the same when the number of
// parts changes.
struct Tube {
    Vec3 from, to;
    real diameter = 1;
    int parts = 1;
    real added_mass = 1, drag = 1, mass = 0;
};

// Writes members straight into the store, numbered from 1, with the parts of each numbered from 1
// as well. begin() opens a member and add() files parts under the one opened last, so begin() has
// to come first. The object itself keeps only counts; a second model in the same store would start
// again at the same record keys.
class MorisonModel {
public:
    int members = 0, parts = 0;

    void tube(const Tube& t) {
        const Vec3 axis = t.to - t.from;
        const real length = norm(axis) / t.parts, area = pi / 4 * t.diameter * t.diameter;
        begin(MemberType::tube, t.parts, axes_along(axis));
        for (int i = 0; i < t.parts; ++i) {
            // The centre of part i lies half a part beyond its start: four parts from x = -10 to
            // 10 have centres at -7.5, -2.5, 2.5 and 7.5.
            std::vector<real> w = words(t.from + (i + 0.5f) / t.parts * axis, t.diameter);
            w[part::length] = length;
            w[part::mass] = t.mass;
            w[part::volume] = w[part::buoyancy_volume] = area * length;
            w[part::drag_area] = t.diameter * length;
            // Only ksi and zeta, the directions across the tube, get coefficients; the one along
            // eta stays 0.
            for (int j : {0, 2}) {
                w[part::added_mass + j] = t.added_mass;
                w[part::drag + j] = t.drag;
            }
            // This has to come before add(), which writes the words to the store.
            cut_surface(w, t, axis, i, area);
            add(i + 1, w);
        }
    }
    /// On the end `at` of a tube; `into` leads into it.
    void pressure_area(const Vec3& at, const Vec3& into, real diameter, bool left_out = false) {
        begin(MemberType::pressure_area, 1, axes_along(into));
        std::vector<real> w = words(at, diameter);
        w[part::left_out] = left_out ? -1 : 0;
        add(1, w);
    }
    // Makes three members: the tube, then its ends with their axes pointing inwards. A change()
    // after it reaches the end at `to`, not the tube.
    void closed_tube(const Tube& t, bool left_out = false) {
        tube(t);
        pressure_area(t.from, t.to - t.from, t.diameter, left_out);
        pressure_area(t.to, t.from - t.to, t.diameter, left_out);
    }
    // Unlike a tube, it has the same coefficients in all three directions, and keeps the drag area
    // of a full circle from words().
    void volume(const Vec3& at, real volume, real diameter, real added_mass, real drag, real mass) {
        begin(MemberType::volume, 1, Mat3::identity());
        std::vector<real> w = words(at, diameter);
        w[part::mass] = mass;
        w[part::volume] = w[part::buoyancy_volume] = volume;
        for (int j = 0; j < 3; ++j) {
            w[part::added_mass + j] = added_mass;
            w[part::drag + j] = drag;
        }
        add(1, w);
    }
    // The diameter of 0 makes the areas vanish, and no volume is set, so the part has mass alone.
    void point_mass(const Vec3& at, real mass) {
        begin(MemberType::point_mass, 1, Mat3::identity());
        std::vector<real> w = words(at, 0);
        w[part::mass] = mass;
        add(1, w);
    }
    struct Line {
        Vec3 fairlead, winch;
        real pretension = 0, inner_angle = 0, direction = 0;  ///< degrees
        real horizontal_stiffness = 0, vertical_stiffness = 0;
        int number = 1;
    };
    // One member with two parts, the fairlead as part 1 and the winch as part 2. Both carry all
    // values of the line, but a later change() reaches only the winch.
    void mooring(const Line& line) {
        begin(MemberType::mooring, 2, Mat3::identity());
        for (int i = 1; i <= 2; ++i) {
            std::vector<real> w = words(i == 1 ? line.fairlead : line.winch, 0);
            w[part::pretension] = line.pretension;
            w[part::inner_angle] = line.inner_angle;
            w[part::line_direction] = line.direction;
            w[part::horizontal_stiffness] = line.horizontal_stiffness;
            w[part::vertical_stiffness] = line.vertical_stiffness;
            w[part::anchor_line] = real(line.number);
            add(i, w);
        }
    }
    void tension_leg(const Vec3& at, int number) {
        begin(MemberType::tension_leg, 1, Mat3::identity());
        std::vector<real> w = words(at, 0);
        w[part::leg_line] = real(number);
        add(1, w);
    }
    /// Changes a word of the part that was added last.
    void change(int word, real value) {
        // The record is read, changed in one word and written back whole. At least one part must
        // have been added, or there is no record under this key.
        std::vector<real> w = stored(Record::member_parts, {members, last_});
        w[word] = value;
        put_record(Record::member_parts, {members, last_}, w);
    }

private:
    int last_ = 0;

    static std::vector<real> words(const Vec3& centre, real diameter) {
        // All words start at 0, so callers set only what differs from that.
        std::vector<real> w(part::words);
        std::ranges::copy(centre.a, w.begin() + part::centre);
        w[part::diameter] = w[part::buoyancy_diameter] = diameter;
        w[part::drag_area] = pi / 4 * diameter * diameter;
        return w;
    }
    static void cut_surface(std::vector<real>& w, const Tube& t, const Vec3& axis, int i, real area) {
        const real low = t.from[2] + real(i) / t.parts * axis[2], high = t.from[2] + real(i + 1) / t.parts * axis[2];
        // Only a part that starts below z = 0 and ends at or above it is cut. With a joint exactly
        // at the surface just the part below counts, so the waterplane isn't entered twice. Level
        // tubes stop here too, which keeps the divisions by axis[2] below away from zero.
        if (!(low < 0 && high >= 0)) return;
        const Vec3 cut = t.from - t.from[2] / axis[2] * axis;
        w[part::waterplane_x] = cut[0];
        w[part::waterplane_y] = cut[1];
        // A sloping tube has a larger section at the surface: at 45 degrees it is 1.41 times the
        // area across the tube.
        w[part::waterplane_area] = area * norm(axis) / std::abs(axis[2]);
    }
    void begin(MemberType type, int count, const Mat3& axes) {
        std::vector<real> w(member::words);
        // The count goes up first because it is also the key of the new record. The total in the
        // store follows with each member.
        w[member::number] = real(++members);
        w[member::type] = real(int(type));
        w[member::parts] = real(count);
        std::ranges::copy(axes.a, w.begin() + member::axes);
        put_record(Record::members, {members}, w);
        EXPECT_TRUE(ININTC(Integer::members, members).done());
    }
    void add(int i, std::vector<real>& w) {
        last_ = i;
        // This number runs on through all members, while `i` starts at 1 in each.
        w[part::running_number] = real(++parts);
        put_record(Record::member_parts, {members, i}, w);
    }
};

// The defaults are a wave of 7 s from 30 degrees and the volume of the raft below: 125.66 for the
// level tubes, 20.61 for the sloping one and 20 for the element.
struct Waves {
    std::vector<real> frequencies{2 * pi / 7}, headings{pi / 6};     ///< rad/s, radians
    real length = 10, depth = 40, volume = 166.272f, amplitude = 0;  ///< AMP, of the velocity
};

/// The option store of a run with these waves, in sea water.
inline void set_waves(const Waves& waves) {
    constexpr real g = 9.81f;
    std::vector<real> numbers, lengths, amplitudes(waves.frequencies.size(), 1);
    // Wave numbers and lengths are derived from each frequency at this depth, so all rows keep the
    // order and size of the frequencies.
    for (real omega : waves.frequencies) {
        numbers.push_back(numerics::WAVNUM(omega, g, waves.depth, 0).k);
        lengths.push_back(2 * pi / numbers.back());
    }
    ASSERT_TRUE(INARRC(RealRow::frequencies, waves.frequencies).done());
    ASSERT_TRUE(INARRC(RealRow::wave_numbers, numbers).done());
    ASSERT_TRUE(INARRC(RealRow::wave_lengths, lengths).done());
    ASSERT_TRUE(INARRC(RealRow::amplitudes, amplitudes).done());
    ASSERT_TRUE(INARRC(RealRow::headings, waves.headings).done());
    ASSERT_TRUE(INIARC(IntegerRow::solved_place, std::vector<int>(numbers.size(), -1)).done());
    const std::pair<Real, real> reals[] = {{Real::length, waves.length},
                                           {Real::gravity, g},
                                           {Real::density, 1.025f},
                                           {Real::depth, waves.depth},
                                           {Real::displacement, waves.volume},
                                           {Real::drag_amplitude, waves.amplitude},
                                           {Real::tolerance, 1.0e-5f * waves.length},
                                           {Real::damping_factor, 1},
                                           {Real::frequency_unit, std::sqrt(g / waves.length)}};
    for (const auto& [place, value] : reals) ASSERT_TRUE(INREAC(place, value).done());
    ASSERT_TRUE(ININTC(Integer::waves, int(numbers.size())).done());
    ASSERT_TRUE(ININTC(Integer::headings, int(waves.headings.size())).done());
    ASSERT_TRUE(ININTC(Integer::bodies, 1).done());
    set(Option::morison_model);
    set(Option::solve_motions);
}

/// The sea of a heading by the words of its record, from the weight on. Drag is linearised about the motions in it.
inline void put_sea(int heading, const std::vector<real>& from_weight) {
    // Words before the weight stay 0. The values given must fit between the weight and the end of
    // the record.
    std::vector<real> words(sea::words);
    std::ranges::copy(from_weight, words.begin() + sea::weight);
    put_record(Record::seas, {heading}, words);
    set(Option::linearise_drag);
}

/// Two level tubes and a sloping one with their ends closed, a 3-D element, and a weight that balances them.
inline MorisonModel put_raft(real drag_factor = 1, bool ends_left_out = false) {
    // Each closed tube takes three members, so the element is member 10 and its part has running
    // number 18.
    MorisonModel m;
    for (real y : {-6.0f, 6.0f})
        m.closed_tube({.from = {{-10, y, -12}},
                       .to = {{10, y, -12}},
                       .diameter = 2,
                       .parts = 4,
                       .added_mass = 1,
                       .drag = 0.8f * drag_factor,
                       .mass = 2},
                      ends_left_out);
    m.closed_tube({.from = {{10, -5, -12}},
                   .to = {{10, 5, -6}},
                   .diameter = 1.5f,
                   .parts = 3,
                   .added_mass = 0.9f,
                   .drag = 0.7f * drag_factor,
                   .mass = 1},
                  ends_left_out);
    m.volume({{-8, 1, -9}}, 20, 3.4f, 0.5f, 0.6f * drag_factor, 8);
    return m;
}
inline MorisonModel put_balanced_raft(real drag_factor = 1) {
    MorisonModel m = put_raft(drag_factor);
    m.point_mass({{-0.0761f, 0.1766f, -16}}, 70.767f);
    return m;
}

/// Every component to `tolerance` times the largest value of `expected`.
template <class T, int N>
void expect_close(const Fixed<T, N, 1>& value, const Fixed<T, N, 1>& expected, real tolerance) {
    // One scale serves all components, so small ones aren't held to their own size: with 100 as
    // the largest and a tolerance of 0.001, each may be off by 0.1. If all expected values are 0,
    // only exact zeros pass.
    real largest = 0;
    for (const T& x : expected.a) largest = std::max(largest, real(std::abs(x)));
    for (int i = 0; i < N; ++i)
        EXPECT_LE(std::abs(value[i] - expected[i]), tolerance * largest) << i << ": " << value[i];
}

}  // namespace korva
