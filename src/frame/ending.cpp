/*
 * Brings a run to its end: the fatal routes tell their message first and then go through STOPEX,
 * which closes the files before the process exits.
 */
#include "frame/ending.h"

#include <cstdio>
#include <cstdlib>
#include <new>

#include "frame/files.h"
#include "frame/message_box.h"
#include "frame/process.h"

namespace frame {

void stop_for_file(const std::string& error, IoStatus status) {
    ShowMessageBox(Box::error, error);
    if (!RUNMOD()) ShowMessageBox(Box::error, IOSTXT(status));
    STOPEX(1);
}

void tell_misfit(const std::string& file, IoStatus status) {
    ShowMessageBox(Box::warning, "Asterisks in " + file + " stand for values that did not fit their fields");
    ShowMessageBox(Box::warning, IOSTXT(status));
}

void STOPEX(int code) {
    const IoStatus closed = records::close_all();
    // Asked before the general failure, since a misfit is told as a warning and leaves the exit
    // code as it came.
    if (records::io::is_misfit(closed)) {
        tell_misfit("the files of the run", closed);
    } else if (!closed) {
        ShowMessageBox(Box::error, "Error writing the files of the run");
        ShowMessageBox(Box::error, IOSTXT(closed));
        code = 1;
    }
    std::exit(code);
}

void out_of_memory() {
    // Replaces the handler first: closing may need memory too, and a second shortage would
    // otherwise come back here.
    std::set_new_handler([] { std::_Exit(1); });
    std::fputs("Error: out of memory\n", stderr);
    STOPEX(1);
}

void WINDUP() { print_file().write("(A)", " ***** WINDUP DUMMY ROUTINE CALLED"); }

}  // namespace frame
