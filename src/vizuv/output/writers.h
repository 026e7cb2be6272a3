// What vizuv writes: the first page of the listing, then for each period the results of every option, as lines of its
// numeric files and as a table of the listing. Nothing is reported here: a file that could not be written tells when it
// is closed.
#pragma once

#include "vizuv/drift/drift_damping.h"
#include "vizuv/firstorder/drift_flow.h"
#include "vizuv/firstorder/drift_forces.h"
#include "vizuv/results.h"
#include "vizuv/run.h"

namespace vizuv {

/// Writes the first page: the echo of gadro's input, which brings the potential file to its first period, the bodies,
/// and the files of the run.
Status OUTHDR(Run& run);

/// Removes the numeric files that an earlier run has left for these options, lest they pass for results of this run
/// when it fails. Those of other options stay: korva runs vizuv several times in one directory, and reads them
/// afterwards.
void remove_old_results(const Run& run, const Options& options);

/// Opens the numeric files of all options, and writes those of the panels and the field points.
Status NUMOPN(Run& run);

// `changes` belong to wave-drift damping: how a result changes with the heading (B) or with the wave number (K), and
// with the slow velocities of the hull (U, V, O).

/// Added mass and damping, .1, and .1K .1U .1V .1O
void OUTAMD(Run& run, const core::Wave& wave, const AddedMass& added, const AddedMassChanges* changes = nullptr);
/// Exciting forces by the Haskind relation, .2, and .2B .2U .2V .2O
void OUTHSK(Run& run, const core::Wave& wave, const Matrix<cplx>& forces, const DriftValues* changes = nullptr);
/// Exciting forces from the diffraction potentials, .3, and .3B .3U .3V .3O
void OUTDIF(Run& run, const core::Wave& wave, const Matrix<cplx>& forces, const DriftValues* changes = nullptr);
/// Motions, .4, and .4B .4U .4V .4O
void WRRAO4(Run& run, const core::Wave& wave, const Matrix<cplx>& motions, const DriftValues* changes = nullptr);

/// Pressure on the body, .5p, and .5pU .5pV .5pO
void OUTPRB(Run& run, const core::Wave& wave, const BodyFlow& flow, const PressureChanges* changes = nullptr);
/// Velocity on the body, .5vx .5vy .5vz
void WRVEL5(Run& run, const core::Wave& wave, const BodyFlow& flow);
/// The potentials that the pressure on the body is made of: diffraction .5pd, and radiation of each mode .5pr
void OUTPRP(Run& run, const core::Wave& wave, const core::PeriodSolutions& solutions);

/// Pressure at the field points, .6, and .6U .6V .6O
void OUTPRF(Run& run, const core::Wave& wave, const FieldFlow& flow, const PressureChanges* changes = nullptr);
/// Velocity at the field points, .7x .7y .7z
void OUTVLF(Run& run, const core::Wave& wave, const FieldFlow& flow);

/// Mean drift by momentum, .8, or by pressure, .9. With `damping` also the damping of a slow drift, .8BD, and the
/// energy that flows out, .8W
void OUTDRF(Run& run, const core::Wave& wave, Option method, const DriftForces& drift,
            const DriftDamping* damping = nullptr);

// Second order of a pair of waves, on the files of its sum (s) or of its difference (d). Rows are the solutions of
// `plan`, columns pairs of headings. `long_waves` tells which waves were too long for a far field, as FarField has it.

/// Quadratic forces, .10s .10d
void OUTQF2(Run& run, const WavePair& pair, const core::SymmetryPlan& plan, const Matrix<cplx>& forces);
/// Exciting forces by the indirect method, .11s .11d
void OUTIF2(Run& run, const WavePair& pair, const core::SymmetryPlan& plan, const Matrix<cplx>& forces, int long_waves);
/// Exciting forces by the direct method, .12s .12d
void OUTDF2(Run& run, const WavePair& pair, const core::SymmetryPlan& plan, const Matrix<cplx>& forces, int long_waves);
/// Pressure on the panels of the whole body, .13s .13d: a column for each pair of headings of each quadrant
void OUTPB2(Run& run, const WavePair& pair, const Matrix<cplx>& pressure);
/// Pressure at the field points, .14s .14d, and elevation at those on the free surface, .15s .15d: a row for each of
/// these points. Where the free-surface data end there is no line.
void OUTPF2(Run& run, const WavePair& pair, const Matrix<cplx>& pressure);
void OUTEL2(Run& run, const WavePair& pair, const Matrix<cplx>& elevation);
/// Motions, .16s .16d
void OUTRA2(Run& run, const WavePair& pair, const core::SymmetryPlan& plan, const Matrix<cplx>& motions);

}  // namespace vizuv
