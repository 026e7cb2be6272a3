// What a run of gadro knows, from its input to its last period. The stages fill it one after the other.
#pragma once

#include <string>
#include <vector>

#include "core/hull/panels.h"
#include "core/potential_run.h"
#include "core/run_log.h"

namespace gadro {

/// The files of one body.
struct BodyFiles {
    std::string geometry;        ///< GDF
    std::string title;           ///< its header line
    std::string stem;            ///< its MOD, PRE and IDF file are named so: stem + ".mod"
    bool modes_missing = false;  ///< it has extra modes but no MOD file: a PRE file asks for them
};

struct Run {
    /// What the potential file carries. Panels, normals and hydrostatics come with the body stage, the symmetry plan
    /// after it.
    core::PotentialRun model;

    std::string geometry, control, potentials;  ///< names of the GDF, POT and P2F files
    std::string surface;                        ///< name of the FDF file; with IWADD = 1 only
    std::string title, control_title;           ///< header lines of the GDF and the POT file
    bool several_bodies = false;                ///< the GDF is a global one that lists the bodies
    std::vector<BodyFiles> files;               ///< by body

    std::vector<core::PanelVertices> vertices;  ///< XVER, of all bodies one after the other, in body axes, over ULEN
    std::vector<int> mode_flag;                 ///< IMODE: 1 for each mode that is solved, else 0
    std::vector<int> mode_code;  ///< for SYMSET, made by the body stage: 0 not solved, else the rigid mode 1 to 6 that
                                 ///< the mode behaves like
    int tank = 0;                ///< ITANK, panel (from 1) whose potential is the tank's zero; 0 no tank
    int mode_run = 0;            ///< -1 a body lacks its MOD file, 1 all are there, 0 no extra modes

    core::DateTime started;         ///< when the input was read
    std::vector<std::string> echo;  ///< the input and the progress in words, for the potential file

    /// Shows a line on the screen unit and adds it to the echo.
    void tell(const std::string& line) {
        records::unit(core::screen_unit).write("(A)", line);
        echo.push_back(line);
    }

    /// First panel of a body in the lists of all panels.
    std::size_t first_panel(std::size_t body) const {
        std::size_t first = 0;
        for (std::size_t b = 0; b < body; ++b) first += std::size_t(model.bodies[b].panels);
        return first;
    }
};

}  // namespace gadro
