/*
 * Fits the solver to the number of panels, writes the input into the echo of the run and refuses
 * switches that can't go together. SETUP1 may first add lid panels, then settles the solver
 * through BLKSET and tells the files, titles and starting time; the first stage that fails ends
 * it. CHKIP1 changes nothing in the run. It tests the panel count and the solver as it finds them,
 * so its word on sizes holds for the solution only once SETUP1 has settled both.
 */
#include "gadro/setup.h"

#include <algorithm>

#include "core/run_log.h"
#include "gadro/extra_modes.h"
#include "gadro/waterplane.h"

namespace gadro {

namespace {

void fit_solver(int panels, core::SolverSettings& solver) {
    if (solver.method == core::SolverMethod::direct && solver.rows < panels) {
        // One block more than the whole quotient keeps each block within the rows: 5000 panels and
        // 2000 rows give 1 + 2 = 3 blocks, which BLKSET makes 1667, 1667 and 1666 long.
        solver.set_isolve(1 + panels / solver.rows);
        core::ERRMSG("Switched from direct solver to block-iterative solver");
        core::ERRMSG("Because matrix is too large");
    }
    // The method is read again after the switch above, so blocks chosen there get their sizes just
    // as those the user asked for.
    if (solver.method == core::SolverMethod::in_blocks) BLKSET(panels, solver);
}

void tell_title(const std::string& title, Run& run) {
    run.tell(" " + title);
    run.tell("");
}

Status tell_geometry(Run& run) {
    if (run.several_bodies) {
        run.tell(" NBODY data from Global GDF    :         " + run.geometry);
        tell_title(run.title, run);
        run.tell(" Input from Geometric Data Files:         ");
    }
    for (std::size_t b = 0; b < run.files.size(); ++b) {
        const BodyFiles& files = run.files[b];
        run.tell(run.several_bodies ? records::format("(31X,'N=',I3,5X,A)", int(b) + 1, files.geometry)
                                    : " Input from Geometric Data File:         " + files.geometry);
        tell_title(files.title, run);
        if (run.model.bodies[b].extra_modes == 0) continue;
        // A failure ends the echo at this body, after its title has been told.
        if (const Status status = XMODIN(b, run); !status.done()) return status;
    }
    return {};
}

/// A file that isn't there yet will be made.
void tell_surface(Run& run) {
    records::File file;
    std::string title;
    if (!file.open(run.surface, records::Open::read) || !file.line(title)) return;
    // Cuts or pads the header to 72 characters, so the echoed line has one width whatever the file
    // holds.
    title.resize(72, ' ');
    run.tell(" Input from Free Surface Data File:      " + run.surface);
    tell_title(title, run);
}

}  // namespace

Status SETUP1(Run& run) {
    // Has to come before the solver is fitted: lids lengthen run.vertices, and that number decides
    // whether the matrix still fits.
    if (run.model.irr == 3)
        if (const Status status = FSPAN3(run); !status.done()) return status;
    // Wave-drift damping solves with each matrix several times, which blocks don't allow.
    if (run.model.iwadd == 0) fit_solver(int(run.vertices.size()), run.model.solver);
    run.started = core::DATTXT();
    if (const Status status = tell_geometry(run); !status.done()) return status;
    if (run.model.iwadd == 1) tell_surface(run);
    run.tell(" Input from Potential Control File:      " + run.control);
    tell_title(run.control_title, run);
    run.tell("");
    run.tell(" GADRO run date and starting time:        " + run.started.date + "  --  " + run.started.time);
    run.tell("    Period       Time           RAD      DIFF  (max iterations)");
    return {};
}

void BLKSET(int panels, core::SolverSettings& solver) {
    const int asked = solver.block_count;
    // Both divisions round up, as (n - 1) / m + 1 does for n of at least 1. For 10 panels and 7
    // blocks the size is 9 / 7 + 1 = 2 and the number 9 / 2 + 1 = 5, with 10 - 4 * 2 = 2 panels in
    // the last block. The number asked for is a divisor and must not be 0.
    solver.block = (panels - 1) / asked + 1;
    solver.set_isolve((panels - 1) / solver.block + 1);
    // Counts with the corrected number of blocks, so it must follow set_isolve.
    solver.last_block = panels - (solver.isolve() - 1) * solver.block;
    if (solver.block == 1) {
        solver.set_isolve(0);
        core::ERRMSG("WARNING: Block size = 1 ; ISOLVE is reset to =", solver.isolve());
    } else if (solver.block == panels) {
        core::ERRMSG("WARNING: Block size = NEQN ; ISOLVE is reset to =", solver.isolve());
    } else if (solver.block_count != asked) {
        core::ERRMSG("WARNING: Number of blocks is reset to ", solver.block_count);
    }
}

Status CHKIP1(const Run& run) {
    const core::PotentialRun& model = run.model;
    const core::SolverSettings& solver = model.solver;
    const int panels = int(run.vertices.size());
    bool sound = true;
    // Notes a refusal and goes on, so that one call reports them all; `sound` never returns to
    // true.
    const auto refuse_if = [&](bool wrong, std::string_view message, int value = 0) {
        if (!wrong) return;
        core::ERRMSG(message, value);
        sound = false;
    };

    // After SETUP1 this can still be the case when IWADD isn't 0, because the solver isn't fitted
    // then.
    if (solver.method == core::SolverMethod::direct && solver.rows < panels) {
        refuse_if(true, " MAXSCR too small for direct solution:");
        refuse_if(true, "                               MAXSCR=", solver.rows);
        refuse_if(true, "                                 NEQN=", panels);
    }
    // Happens when too few blocks are asked for: 5000 panels in 3 blocks need 1667 rows.
    if (solver.method == core::SolverMethod::in_blocks && solver.rows < solver.block) {
        refuse_if(true, " MAXSCR too small for block iteration:");
        refuse_if(true, "                               MAXSCR=", solver.rows);
        refuse_if(true, "                  Dimension of blocks=", solver.block);
    }
    for (const int index : {model.isx, model.isy}) {
        refuse_if(index < -1 || index > 1, "Value of a symmetry index is illegal");
        refuse_if(index == core::MirrorPlane::wall && model.bodies.size() > 1,
                  "Combination of wall plus NBODY is illegal");
    }

    // Without its MOD file a body's modes are not known yet.
    const bool modes_known = run.mode_run >= 0;
    // The argument i++ is evaluated at every call, whether the flag is wrong or not, so the
    // message names the right mode, counted from 1.
    for (int i = 1; const int flag : run.mode_flag)
        refuse_if(modes_known && flag != 0 && flag != 1, "Value of a mode index is illegal, I=", i++);
    // An empty list counts as no mode, too. While a MOD file is lacking this stays false, so the
    // tests of IRAD and IDIFF below don't refuse modes that are still to come.
    const bool no_mode = modes_known && std::ranges::count(run.mode_flag, 0) == std::ssize(run.mode_flag);

    const auto is_switch = [](int value) { return value == 0 || value == 1; };
    refuse_if(!is_switch(model.iquad), " Value of IQUAD index is illegal ");
    refuse_if(!is_switch(model.ilog), " Value of ILOG index is illegal ");
    refuse_if(!is_switch(model.idiag), " Value of IDIAG index is illegal ");
    refuse_if(model.irad == 0 && no_mode, "IRAD=0 and all mode indices IMODE(I)=0");
    refuse_if(!model.radiation() && !model.diffraction(), "Error return: both IRAD=-1 and IDIFF=-1");
    refuse_if(model.idiff == 0 && no_mode, "Error return: IDIFF=0 and all mode indices IMODE(I)=0");
    refuse_if(model.headings.empty() && model.diffraction(), "No wave headings specified for diffraction problem");
    refuse_if(run.tank > panels, "Value of ITANK is illegal: ITANK=", run.tank);
    refuse_if(run.tank > 0 && model.bodies.size() > 1, "NBODY must be 1 with a fully filled tank");
    if (model.iwadd == 1) {
        refuse_if(model.walls(), "It is not possible with walls when IWADD=1");
        refuse_if(model.bodies.size() > 1, "NBODY must be 1 when IWADD=1");
        refuse_if(model.irr != 0, "IRR must be 0 when IWADD=1");
        refuse_if(model.isor != 1, "ISOR must be 1 when IWADD=1");
        refuse_if(solver.method == core::SolverMethod::in_blocks, "ISOLVE must be 0 or 1 when IWADD=1");
        refuse_if(model.iscatt != 0, "ISCATT must be 0 when IWADD=1");
        refuse_if(model.i2nd != 0, "I2ND must be 0 when IWADD=1");
    }
    return sound ? Status{} : Status{-1};
}

}  // namespace gadro
