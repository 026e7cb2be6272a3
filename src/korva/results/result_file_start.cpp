// The results database, into which the run collects what goes to the result interface file: who made it, from which
// input, and the surface of off-body points.
#include "korva/results/result_file.h"

#include <algorithm>

#include "datamanager/results/results.h"
#include "frame/files.h"
#include "frame/messages.h"
#include "interfacefile/record_copy.h"
#include "interfacefile/start.h"
#include "korva/store/options.h"
#include "korva/store/run_block.h"

namespace korva {

namespace {

Status write_texts() {
    // The first word is the length of the record with itself counted in, so these five words begin
    // with 5.
    const real ident[] = {5, 1, 1, 0, 0};
    if (Status s = datamanager::PRES73("IDENT", ident); s.failed()) return s;
    if (Status s = datamanager::PTXT73("DATE", {1, 0}, {.name = {}, .lines = interfacefile::IDTEXT(RUNCOM.identity)});
        s.failed())
        return s;
    const std::vector<std::string> title(RUNCOM.title.begin(), RUNCOM.title.begin() + 3);
    return datamanager::PTXT73("TEXT", {1, 0}, {.name = {}, .lines = title});
}

/// Takes over the model of the surface.
Status copy_surface() {
    std::string name;
    if (frame::INTNAM('T', INTCOM(Integer::offbody_surfaces), name).failed()) return {-1};
    const IoStatus opened = frame::OPNFIL(RUNCOM.auxiliary, RUNCOM.offbody_surface_file, name,
                                          interfacefile::KIFEXT("FEM"), records::Open::read);
    // The caller learns no more than -1, so the reason goes out as a message here.
    if (!opened) {
        frame::MSGPUT(frame::IOSTXT(opened));
        return {-1};
    }
    interfacefile::RecordFile surface(records::unit(RUNCOM.auxiliary));
    constexpr int without_its_identity = 13;
    const Status copied = interfacefile::MRES73(without_its_identity, &surface);
    // The unit is closed before the result of the copy is looked at, so a failed copy doesn't
    // leave it open. If closing fails, that failure replaces the result of the copy.
    const IoStatus closed = frame::CLOSEF(RUNCOM.auxiliary);
    return closed ? copied : Status{-1};
}

// Opens the database as a scratch file and makes it the current one before anything is written.
// The texts and the surface go in between CSEL73 and PSEL73, and the first step that fails ends
// the sequence with its own status.
Status begin() {
    if (datamanager::OPEN73(results_file, {}, {}, {}, "SCRATCH") == "ERROR") return {-1};
    if (Status s = datamanager::SRES73(results_file, results_file); s.failed()) return s;
    if (Status s = datamanager::CSEL73(results_selection); s.failed()) return s;
    if (Status s = write_texts(); s.failed()) return s;
    if (LOGCOM(Option::offbody_surface))
        if (Status s = copy_surface(); s.failed()) return s;
    if (Status s = datamanager::PSEL73(results_selection); s.failed()) return s;
    return datamanager::RSEL73();
}

}  // namespace

// Adds a message to a failure of begin() and hands its status on unchanged; a positive status
// comes back as success.
Status SWINIT() {
    const Status s = begin();
    if (!s.failed()) return {};
    frame::issue({"SWINIT: Error from KIF establishing"});
    return s;
}

}  // namespace korva
