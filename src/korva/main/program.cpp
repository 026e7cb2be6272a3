// korva: drives an analysis of wave loads and motions. The case is chosen by /DATASET=N: KORVAN.FEM is its input,
// KORVAN.LIS its print file.
#include <string>

#include "datamanager/storage/md_files.h"
#include "frame/arguments.h"
#include "frame/callbacks.h"
#include "frame/ending.h"
#include "frame/entry.h"
#include "frame/message_box.h"
#include "frame/run.h"
#include "frame/versions.h"
#include "korva/main/driver.h"
#include "korva/store/run_block.h"
#include "numerics/errors.h"
#include "numerics/lapack.h"
#include "platform/files.h"
#include "records/file.h"

namespace korva {

frame::Identity PROGID() {
    return {.program = "KORVA",
            .title = "Wave loads on and motions of offshore structures",
            .version = "9.1-02",
            .update = "",
            .notes = "",
            .released = frame::release_date(__DATE__)};
}

/// Takes the case from /DATASET. One that is given, but is no whole number, ends the run: a typing error must not run
/// another case and replace its report.
void read_dataset() {
    const Status status = frame::GetArgInt("DATASET", RUNCOM.dataset);
    RUNCOM.dataset_given = status.done();
    if (status.done() || (status.code == 1 && !frame::IsArgGiven("DATASET"))) return;
    frame::ShowMessageBox(frame::Box::error, "/DATASET must be given once, with a whole number: /DATASET=2");
    frame::STOPEX(1);
}

/// The work files that the three programs share have the same names in every run: two runs at once in one directory
/// would take each other's results. The later one waits.
void wait_for_other_runs() {
    if (platform::keep_directory(platform::Wait::no)) return;
    frame::ShowMessageBox(frame::Box::information, "Another run of KORVA works in this directory. Waiting for its end");
    (void)platform::keep_directory(platform::Wait::yes);
}

/// Prints an error of the special functions, lines and all, and ends the run.
void end_on_numeric_error(std::string_view text) {
    text.remove_suffix(text.ends_with('\n'));
    records::unit(RUNCOM.print).write("(A)", text);
    frame::STOPEX(1);
}

/// The main routine.
Status AppMain() {
    RUNCOM.identity = PROGID();
    frame::STDUNI({.input = RUNCOM.input, .print = RUNCOM.print});
    read_dataset();
    wait_for_other_runs();

    const std::string prefix = "KORVA" + std::to_string(RUNCOM.dataset);
    frame::PUTGET("INPNAME", prefix + ".FEM");
    frame::PUTGET("OUTNAME", prefix + ".LIS");
    frame::PRGINI(RUNCOM.identity, "LONG");
    if (!numerics::room_for_products()) frame::out_of_memory();
    numerics::set_error_handler(end_on_numeric_error);

    const Status status = MNX9K4(analysis_steps());
    (void)datamanager::MACL02(0);  // scratch files: nothing is lost with them
    frame::PRGFIN();
    return status;
}

/// Makes the main routine and the program's identity known by name.
void RegisterAppMain() {
    frame::VERPRT(PROGID);
    (void)frame::RegisterCallback([](frame::CallbackTexts&) { (void)AppMain(); }, "AppMain");
}

}  // namespace korva

int main(int argc, char** argv) {
    korva::RegisterAppMain();
    frame::run_program("KORVA", argc, argv, korva::AppMain);
}
