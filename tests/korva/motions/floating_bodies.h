// Bodies put into the run data store by hand: one wave and one heading of non-dimensional frequency 1, unit force in
// all modes, no mass, no restoring, unless a test gives them some.
#pragma once

#include "korva/motions/combination.h"
#include "korva/motions/equations_of_motion.h"
#include "support/run_store.h"

namespace korva {

inline void put_force(int body, cplx value) {
    Vec6c force;
    force.a.fill(value);
    put_record(Record::pressure_forces, {1, 1, body}, force);
}

inline void float_bodies(int bodies) {
    const std::vector<real> one{1};
    for (RealRow row : {RealRow::wave_lengths, RealRow::periods, RealRow::frequencies, RealRow::amplitudes,
                        RealRow::headings_in_degrees})
        ASSERT_TRUE(INARRC(row, one).done());
    ASSERT_TRUE(INIARC(IntegerRow::solved_place, std::vector<int>{1}).done());
    for (Integer i : {Integer::waves, Integer::headings}) ASSERT_TRUE(ININTC(i, 1).done());
    ASSERT_TRUE(ININTC(Integer::bodies, bodies).done());
    for (Real r : {Real::length, Real::density, Real::frequency_unit, Real::damping_factor})
        ASSERT_TRUE(INREAC(r, 1).done());
    set(Option::motions_wanted);
    set(Option::solve_motions);
    for (int i = 1; i <= bodies; ++i) {
        put_record(Record::mass_matrices, {i, i}, Mat6{});
        put_record(Record::restoring, {i, i}, Mat6{});
        put_force(i, 1);
        for (int j = 1; j <= bodies; ++j)
            for (Record type : {Record::added_mass, Record::damping}) put_record(type, {1, i, j}, Mat6{});
    }
}

/// Combines and solves; the motion of a body.
inline Vec6c motion_of(int body) {
    EXPECT_TRUE(COMBIN().done());
    EXPECT_TRUE(MOTION().done());
    return stored<Vec6c>(Record::motions, {1, 1, body});
}

}  // namespace korva
