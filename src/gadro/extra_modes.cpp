#include "gadro/extra_modes.h"

#include "core/run_log.h"
#include "gadro/file_names.h"

namespace gadro {

Status XMODIN(std::size_t body, Run& run) {
    BodyFiles& files = run.files[body];
    records::File file;
    if (file.open(files.stem + ".mod", records::Open::read)) {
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
    if (const Status status = check_output(run, name); !status.done()) return status;
    if (!file.open(name, records::Open::unknown)) return core::failure("Error opening PRE file " + name);
    const std::string title =
        records::format("(' VORKEL Input,  Filename: ',A,4X,A11,2X,A8)", name, run.started.date, run.started.time);
    records::unit(core::screen_unit).write("(A)", title);
    const core::PotentialRun& model = run.model;
    file.write("(A/4I8)", title, model.isx, model.isy, model.bodies[body].panels, model.modes());
    return file.close() ? Status{} : core::failure("Error writing PRE file " + name);
}

}  // namespace gadro
