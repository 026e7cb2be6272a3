// What every step of korva knows of its run: unit numbers, the case, the names of the model files, and the
// transformations to the point and axes in which results are given.
#pragma once

#include <array>
#include <limits>
#include <string>

#include "base/fixed.h"
#include "frame/process.h"
#include "korva/store/limits.h"

namespace korva {

/// Kinds of models; the numbers of the first four stand in the input. A body may have each of these, the run the
/// others.
enum class Model : int {
    panels = 1,
    morison = 2,
    mass = 3,
    structure = 4,
    free_surface = 5,
    offbody_surface = 6,
    matrices = 12,  ///< the matrix file that goes with the Morison model
};

/// Matrices that take results to the result reference point, made by the input step. The first two turn forces and
/// moments, the others motions; in store form lengths are over L and rotations times L.
struct ResultReference {
    Vec3 point{};
    Mat4 axes = Mat4::identity();
    Mat6 forces = Mat6::identity();          ///< A: dimensional
    Mat6 stored_forces = Mat6::identity();   ///< D
    Mat6 motions = Mat6::identity();         ///< T: dimensional
    Mat6 stored_motions = Mat6::identity();  ///< B
};

/// The results database: an MD-file that collects what goes to the result interface file, and its one selection.
inline constexpr int results_file = 8, results_selection = 1;

struct RunBlock {
    frame::Identity identity;  ///< of the program
    int input = 5;             ///< the analysis input
    int print = 6;             ///< the print file, which also takes the messages
    int data_manager = 6;      ///< where the data manager and the interface-file toolkit print
    int auxiliary = 4;         ///< files that the input step opens one at a time
    int interface = 4;         ///< load and response interface files
    std::array<int, 2> toolkit{8, 9};
    std::array<int, 12> md_files{10, 11, 12, 13, 14, 15, 16, 17, 19, 20, 21, 22};
    int save = 25;               ///< the save/restart file
    int dataset = 1;             ///< N in KORVAN.FEM and KORVAN.LIS
    bool dataset_given = false;  ///< by /DATASET

    std::array<std::array<std::string, most_bodies>, 4> model_files;  ///< by kind of model and body, see model_file()
    std::string free_surface_file, offbody_surface_file;
    std::array<std::string, 4> title;  ///< lines of the input's TEXT record
    ResultReference reference;
    real result_low = -std::numeric_limits<real>::max(), result_high = std::numeric_limits<real>::max();

    /// Name of a model's file as the input gives it; bodies count from 1. Of finite-element models it is the directory.
    std::string& model_file(Model kind, int body) {
        switch (kind) {
            case Model::free_surface:
                return free_surface_file;
            case Model::offbody_surface:
                return offbody_surface_file;
            case Model::matrices:
                return model_files[int(Model::morison) - 1][body - 1];
            default:
                return model_files[int(kind) - 1][body - 1];
        }
    }
};

/// Set before anything else runs.
inline RunBlock RUNCOM;

}  // namespace korva
