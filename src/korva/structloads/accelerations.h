// Gravity and the accelerations of body 1 on the load files, for the inertia of the structure.
#pragma once

#include <vector>

#include "base/status.h"
#include "korva/store/run_data.h"
#include "korva/structloads/input_axes.h"
#include "korva/structloads/load_cases.h"
#include "korva/structloads/load_file.h"

namespace korva {

/// How body 1 moves in each wave: about the zero of the input axes, rotations in radians, for a unit amplitude.
struct BodyMotions {
    int waves = 0;
    std::vector<Vec6c> values;
    const Vec6c& at(const WaveCase& w) const { return values[std::size_t(w.heading) * waves + w.wave]; }
};

/// Reads Record::motions or Record::relieved_motions for all waves and headings.
Status read_body_motions(Record type, const InputAxes& axes, BodyMotions& motions);

/// Real values of an amplitude at a time step of a wave, from the phases and wave amplitudes of the run.
Vec3 at_time_step(const Vec3c& amplitude, int wave, int step);
cplx time_step_factor(int wave, int step);

/// One acceleration for each node of superelement type `type`, which counts from 1, in the axes of the occurrence.
void NODACC(LoadFile& file, const LoadCases& cases, int type, const InputAxes& axes, const BodyMotions& motions);

/// One for each occurrence: that of the zero of the input axes and the angular one, in the axes of the occurrence.
void RIGACC(LoadFile& file, const LoadCases& cases, int type, const InputAxes& axes, const BodyMotions& motions);

/// NODACC or RIGACC, as the input wants it.
void write_accelerations(LoadFile& file, const LoadCases& cases, int type, const InputAxes& axes,
                         const BodyMotions& motions);

}  // namespace korva
