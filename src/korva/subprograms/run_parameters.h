// What the steps of a run of gadro or vizuv tell each other. One step writes its files, one starts it, one reads its
// results.
#pragma once

#include <vector>

namespace korva {

/// The runs of vizuv in one analysis.
enum class ForceRun {
    first = 1,    ///< added mass, damping and exciting forces
    second = 2,   ///< pressures, velocities and drift, with the motions that korva has solved
    morison = 3,  ///< the diffracted wave at the members
};

/// POTPAR: the run of gadro.
struct PotentialParameters {
    int IRAD = 0, IDIFF = 0, ISOR = 0;  ///< as written in its control file
    int IERPOT = 0;                     ///< below 0: the save file doesn't serve this run
    int JPER = 0;                       ///< a period
};
inline PotentialParameters POTPAR;

/// FRCPAR: the latest run of vizuv.
struct ForceParameters {
    ForceRun INPFLG{};
    int IERFRC = 0;                  ///< below 0: its input could not be written
    int JPER = 0, JTYP = 0;          ///< a period, and a type of potential
    std::vector<int> MODES, ICOL;    ///< modes and their columns
    std::vector<int> MODES2, ICOL2;  ///< the same of the second order
};
inline ForceParameters FRCPAR;

}  // namespace korva
