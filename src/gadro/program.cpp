// gadro: solves for the velocity potentials of bodies in waves. It reads its files from the working directory and tells
// of the run in GADRO.MLG, which stands on unit 6.
#include "frame/front/entry.h"
#include "frame/runtime/run.h"

namespace gadro {

frame::Identity GIDENT() {
    return {.program = "GADRO",
            .title = "Solution of velocity potentials",
            .version = "5.5-03",
            .update = "",
            .notes = "",
            .released = frame::release_date(__DATE__)};
}

/// The main routine.
void GADRO() {
    const frame::Identity identity = GIDENT();
    frame::PRGINI(identity, "NONE");
    frame::print_file().write("(1X,A,1X,A,1X,A)", identity.program, identity.version, identity.released);
}

}  // namespace gadro

int main(int argc, char** argv) { frame::run_program("GADRO", argc, argv, gadro::GADRO); }
