// The unit numbers of a run of korva, and which case it computes.
#pragma once

#include <array>

namespace korva {

struct RunBlock {
    int input = 5;         ///< the analysis input
    int print = 6;         ///< the print file, which also takes the messages
    int data_manager = 6;  ///< where the data manager and the interface-file toolkit print
    int auxiliary = 4;     ///< files that the input step opens one at a time
    int interface = 4;     ///< load and response interface files
    std::array<int, 2> toolkit{8, 9};
    std::array<int, 12> md_files{10, 11, 12, 13, 14, 15, 16, 17, 19, 20, 21, 22};
    int save = 25;               ///< the save/restart file
    int dataset = 1;             ///< N in KORVAN.FEM and KORVAN.LIS
    bool dataset_given = false;  ///< by /DATASET
};

/// Set before anything else runs.
inline RunBlock RUNCOM;

}  // namespace korva
