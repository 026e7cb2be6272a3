// vizuv: integrates the velocity potentials that gadro wrote into forces and motions. It reads its files from the
// working directory and tells of the run on standard output. Its arguments stand under [RIZEV] in an argument file.
#include "frame/front/entry.h"
#include "frame/runtime/run.h"

namespace vizuv {

frame::Identity FPRGID() {
    return {.program = "vizuv",
            .title = "Integration of velocity potentials",
            .version = "5.5-04",
            .update = "",
            .notes = "",
            .released = frame::release_date(__DATE__)};
}

/// The main routine.
void RIZEV() {
    const frame::Identity identity = FPRGID();
    frame::PUTGET("OUTNAME", "NOOPEN");
    frame::PRGINI(identity, "NONE");
    frame::print_file().write("(1X,A,1X,A,1X,A)", identity.program, identity.version, identity.released);
}

}  // namespace vizuv

int main(int argc, char** argv) { frame::run_program("RIZEV", argc, argv, vizuv::RIZEV); }
