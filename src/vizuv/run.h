// What a run of vizuv knows, from its input to its last period. The input stages fill it; the kernels and writers take
// the parts that they need.
//
// Lengths are divided by the length scale, except where a line says otherwise. Modes, solutions, headings and panels
// count from 0, options from 1.
#pragma once

#include <array>
#include <string>
#include <vector>

#include "core/files/equations_file.h"
#include "core/files/force_options.h"
#include "core/files/free_surface_file.h"
#include "core/files/potential_file.h"
#include "core/hull/symmetry.h"
#include "core/run_log.h"
#include "records/file.h"
#include "vizuv/output/numeric_files.h"
#include "vizuv/secondorder/pairs.h"

namespace vizuv {

using Option = core::ForceOption;
using Options = core::ForceOptions;

/// What config.zeb settles.
struct Settings {
    bool file_order = false;         ///< MODLST: results by solution in the order of the potential file, not by mode
    bool monitor = false;            ///< MONITR: tables of the listing also on the screen
    bool title_lines = false;        ///< NUMHDR: numeric files begin with a title line
    bool standard_names = false;     ///< NUMNAM: numeric files are called optn, not after the listing
    std::array<int, 16> table = {};  ///< NOOUT: 1 where the listing has the table of an option
    int max_rows = 1000;             ///< MAXSCR: rows of a left-hand side that are held in memory

    Settings() { table.fill(1); }
    bool listed(Option option) const { return table[int(option) - 1] == 1; }
};

/// How the control file gives the inertia of a body.
enum class MassForm {
    none = 0,
    gyration = 1,  ///< radii of gyration; the body weighs as much as the water that it displaces
    matrices = 2,  ///< mass, damping and stiffness matrices
};

/// One body in the control file. Lengths in the unit of the panels.
struct BodyMass {
    MassForm form = MassForm::none;
    Vec3 gravity_centre{};        ///< Xg, Yg, Zg in body axes
    Mat3 gyration{};              ///< radii of gyration; a negative one gives a negative product of inertia
    std::array<bool, 3> given{};  ///< which of its matrices are given: mass, damping, stiffness
    std::string file, title;      ///< name and header line of its own control file, if it has one
};

/// Matrices over all modes of all bodies.
struct ExternalMatrices {
    Matrix<real> mass, damping, stiffness;
};

/// A file that holds one of the external matrices of all bodies.
struct MatrixFile {
    std::string name, title;
};

/// The force control file.
struct Control {
    std::string title;
    int form = 1;  ///< IFORM: 1 radii of gyration, 2 matrices, 3 a control file for each body, above 3 no body data
    Options options;
    real density = 0;  ///< of the water; not given in form 1
    std::vector<BodyMass> bodies;
    ExternalMatrices external;                 ///< as they are given, with dimensions
    std::array<MatrixFile, 3> matrix_files{};  ///< form 2 with several bodies; without a name where none is given
    std::vector<core::Heading> headings;       ///< in place of those of the potential file; empty: these hold
    std::vector<Vec3> field_points;            ///< in the unit of the panels
    bool raw_body_changes = false, raw_field_changes = false;  ///< options 5 = 4 and 6 = 3 of wave-drift damping
    std::vector<int> surface_points;                           ///< field points that lie on the free surface
};

/// The equations of motion without the water around the panels; rows and columns are mode numbers.
struct MotionMatrices {
    ExternalMatrices external;       ///< the mass of the bodies with it
    Matrix<real> restoring;          ///< hydrostatics and weight
    core::EquationsOfMotion solved;  ///< by korva, wave by wave: with a case they take the place of the others
};

/// Names of the files that a run begins with.
struct FileNames {
    std::string listing = "dum.out";
    std::string control = "dum.frc";
    std::string potentials = "dum.p2f";
    std::string panels = "body.pnl";  ///< ends the name of the numeric file of the panels
    std::string pairs = "dum.pt2";    ///< second-order control file
    std::string surface = "dum.fdf";  ///< free-surface panel file
};

struct Run {
    Settings settings;
    FileNames names;
    std::string version, released;  ///< of the program, as its banner shows them
    core::DateTime started;

    records::File listing;
    records::File control_file;
    records::File potential_file;
    NumericFiles numeric;
    core::PotentialReader potentials{potential_file};  ///< stands at the next period while the periods are computed

    /// What the potential file carries, unchanged: its headings are those of the diffraction solutions, its restoring
    /// matrix is without the weight of the bodies.
    core::PotentialRun model;
    Control control;
    MotionMatrices motion;
    std::vector<core::Heading> headings;  ///< NBETA, those of the results; may be none
    std::vector<int> order;               ///< radiation solutions in the order in which the results are written
    SecondOrder second_order;             ///< pairs of waves; none without options that ask for them
    core::SurfaceGrid surface;            ///< around the hull, for the second order

    Run() = default;
    Run(const Run&) = delete;  // the reader holds on to the file beside it

    real length() const { return model.bodies[0].length; }  ///< ULEN, the length scale
};

/// Headings of the result columns: there is always one, also for radiation alone.
inline std::vector<core::Heading> result_columns(const std::vector<core::Heading>& headings) {
    return headings.empty() ? std::vector<core::Heading>(1) : headings;
}

/// Each wall doubles the incident wave, and with it all that it excites.
inline int wall_factor(const core::PotentialRun& model) {
    return (model.isx == core::MirrorPlane::wall ? 2 : 1) * (model.isy == core::MirrorPlane::wall ? 2 : 1);
}

/// At zero and infinite frequency there is added mass, and nothing else.
inline bool at_limit(const core::Wave& wave) { return wave.frequency() != core::Frequency::normal; }

}  // namespace vizuv
