/*
 * Writes text to the print file of the run, and trace lines as frame messages. The printing
 * functions fetch the unit from RUNCOM at each call, so they follow a change of it.
 */
#include "korva/store/report.h"

#include "frame/files.h"
#include "frame/messages.h"
#include "korva/store/options.h"
#include "korva/store/run_block.h"

namespace korva {

namespace {

void tell(std::string_view what, std::string_view routine) {
    if (INTCOM(Integer::print_level) < 4) return;
    frame::issue({std::string(what) + " SUBROUTINE " + std::string(routine)});
}

}  // namespace

records::File& print_file() { return records::unit(RUNCOM.print); }

// A 1 in the first column is Fortran carriage control for a new page; title keeps that column
// blank with 1X.
void new_page() { print_file().write("(A)", "1"); }

void empty_lines(int n) {
    while (n-- > 0) print_file().write("(A)", "");
}

void print_lines(std::initializer_list<std::string_view> lines) {
    for (std::string_view line : lines) print_file().write("(A)", line);
}

void title(std::string_view text, char underline) {
    print_file().write("(1X,A)", text);
    // A zero character means no underline.
    if (underline) print_file().write("(1X,A)", std::string(text.size(), underline));
}

bool put_aside(const std::string& result) {
    if (frame::keep_backup(result)) return true;
    frame::MSGPUT("CANNOT RENAME THE OLD RESULT FILE");
    frame::MSGTXT(1, result);
    frame::warn();
    return false;
}

Trace::Trace(std::string_view routine) : routine_(routine) { tell("ENTERING", routine_); }
// Runs on each way out of the scope, so an early return is told too. The object needs a name, or
// it would end at once.
Trace::~Trace() { tell("LEAVING", routine_); }

}  // namespace korva
