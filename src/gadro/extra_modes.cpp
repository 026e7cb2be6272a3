/*
 * Passes the extra modes of a body between the program and its user through two text files.
 * Without a MOD file XMODIN begins the PRE file and WRPRE appends the panels, so they must run in
 * that order. With one, XMODIN only shows its titles, and RDMOD opens it anew and reads it whole.
 * The arrays of the run hold all bodies one behind the other, so WRPRE and RDMOD count from the
 * first panel and first mode of theirs.
 */
#include "gadro/extra_modes.h"

#include <algorithm>

#include "core/run_log.h"
#include "gadro/file_names.h"

namespace gadro {

Status XMODIN(std::size_t body, Run& run) {
    BodyFiles& files = run.files[body];
    records::File file;
    if (file.open(files.stem + ".mod", records::Open::read)) {
        // One body without a MOD file decides for the whole run: -1 replaces 1, but 1 never
        // replaces -1. Bodies with, without and with a file give 1, -1 and -1.
        if (run.mode_run == 0) run.mode_run = 1;
        run.tell(" Input from Extra Mode MOD File:         " + file.path());
        for (int i = 0; i < 2; ++i) {
            std::string title;
            if (!file.read("(A72)", title)) return core::failure("Error reading MOD file, header lines");
            run.tell(" " + title);
        }
        run.tell("");
        return {};
    }

    run.mode_run = -1;
    files.modes_missing = true;
    const std::string name = files.stem + ".pre";
    // Has to come before the file is opened for writing, since the name could be that of an input
    // file.
    if (const Status status = check_output(run, name); !status.done()) return status;
    if (!file.open(name, records::Open::unknown)) return core::failure("Error opening PRE file " + name);
    const std::string title =
        records::format("(' VORKEL Input,  Filename: ',A,4X,A11,2X,A8)", name, run.started.date, run.started.time);
    records::unit(core::screen_unit).write("(A)", title);
    const core::PotentialRun& model = run.model;
    file.write("(A/4I8)", title, model.isx, model.isy, model.bodies[body].panels, model.modes());
    // Closing tells whether the lines were written, so its result counts as that of the whole
    // file.
    return file.close() ? Status{} : core::failure("Error writing PRE file " + name);
}

Status WRPRE(std::size_t body, const Run& run) {
    const core::PotentialRun& model = run.model;
    const std::string name = run.files[body].stem + ".pre";
    records::File file;
    // Appends, because the title and the counts from XMODIN stand in the file already.
    if (!file.open(name, records::Open::append)) return core::failure("Error opening PRE file " + name);
    const std::size_t first = run.first_panel(body);
    const std::int64_t mode = model.first_mode(body);
    for (std::size_t i = first; i < first + std::size_t(model.bodies[body].panels); ++i) {
        const core::Panel& panel = model.panels[i];
        const auto rigid = model.normals.view().block(mode, std::int64_t(i), 6, 1).col(0);
        // Ten values go out, three of the centre, the area and six normals, so the format of five
        // is used twice and each panel takes two lines.
        file.write("(1P,5E13.6)", panel.centre, panel.area(), rigid);
    }
    return file.close() ? Status{} : core::failure("Error writing PRE file " + name);
}

Status RDMOD(std::size_t body, Run& run) {
    core::PotentialRun& model = run.model;
    const int panels = model.bodies[body].panels, extra = model.bodies[body].extra_modes;
    const std::int64_t first_panel = std::int64_t(run.first_panel(body)), rigid = model.first_mode(body);
    const std::int64_t first_extra = rigid + 6;
    records::File file;
    if (!file.open(run.files[body].stem + ".mod", records::Open::read) || !file.skip() || !file.skip())
        return core::failure("Error reading MOD file, header lines");

    int isx = 0, isy = 0, count = 0, modes = 0;
    if (!file.read(isx, isy, count)) return core::failure("Error reading MOD file, ISX,ISY,NEQN line");
    // The number of modes has to agree before anything is read by it: the codes, the normals and
    // the matrix all take their sizes from `extra`.
    if (!file.read(modes) || modes != extra) return core::failure("Error reading MOD file, NEWMDS line ");
    // A view into the run's own list, so the codes are read straight to their place behind the six
    // rigid modes of this body.
    const auto codes = std::span(run.mode_code).subspan(std::size_t(first_extra), std::size_t(extra));
    if (!file.read(codes) || std::ranges::any_of(codes, [](int code) { return code < 0 || code > 6; }))
        return core::failure("Error reading MOD file, ISYM line ");
    // Each panel is a column of the normals; its values go into the rows from first_extra on.
    for (std::int64_t i = first_panel; i < first_panel + panels; ++i)
        if (!file.read(model.normals.view().block(first_extra, i, extra, 1).col(0)))
            return core::failure("Error reading MOD file, modes VEL of panel N=", int(i) + 1);
    if (isx != model.isx || isy != model.isy || count != panels)
        return core::failure("Inconsistent integers in MOD and GDF files ");

    // The rigid block is ours; the file only has places for it.
    for (int line = 1; line <= 6 + extra; ++line) {
        std::vector<real> row(std::size_t(6 + extra));  // 0 where a value is left out
        if (!file.read(row)) return core::failure("Error reading MOD file, matrix C, line =", line);
        for (int j = line <= 6 ? 6 : 0; j < 6 + extra; ++j) model.restoring(rigid + line - 1, rigid + j) = row[j];
    }
    return {};
}

}  // namespace gadro
