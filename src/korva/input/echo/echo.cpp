/*
 * Prints the input echo and sums up what the data check found. The small writers at the top set
 * labels, symbols and meanings in fixed columns, so that lines from different sections match.
 * DATOUT sets the echo errors to 0, runs the sections in order on one Findings, and prints the
 * summary last, when the counting is over.
 */
#include "korva/input/echo/echo.h"

#include "frame/messages.h"
#include "korva/input/check_report.h"
#include "korva/store/report.h"

namespace korva {

// resize cuts as well as pads: a label beyond 48 or a symbol beyond 10 characters loses its end,
// and the equals sign stays in column 64.
void value_line(std::string_view label, std::string_view symbol, real value, std::string_view unit) {
    std::string text(label), name(symbol), brackets(unit);
    text.resize(48, ' ');
    name.resize(10, ' ');
    if (!brackets.empty()) brackets = "   [" + brackets + "]";
    print_file().write("(5X,A,A,A,1PE12.5,A)", text, name, "=", value, brackets);
}

void count_line(std::string_view label, std::string_view symbol, int count) {
    std::string text(label), name(symbol);
    text.resize(48, ' ');
    name.resize(10, ' ');
    print_file().write("(5X,A,A,A,I5)", text, name, "=", count);
}

void block_heading(std::string_view text) {
    empty_lines(2);
    print_file().write("(5X,A)", text);
    print_file().write("(5X,A)", std::string(text.size(), '-'));
}

// Four blanks, nine places for the name and two for the sign let the meaning begin in column 16,
// with or without a name.
void explain(std::string_view name, std::string_view meaning) {
    std::string line(name);
    line.resize(9, ' ');
    print_file().write("(A)", "    " + line + (name.empty() ? "  " : "= ") + std::string(meaning));
}

void echo_error(Findings& found, std::string_view text, std::string_view mark) {
    ++found.echo_errors;
    empty_lines(1);
    title(mark);
    print_file().write("(5X,A)", text);
}

namespace {

void total(std::string_view text) {
    empty_lines(3);
    title(text);
    empty_lines(3);
}

// Errors of the models and of the echo share one total: 2 and 1 are told as 3. Warnings alone are
// enough to keep the success line away.
void print_summary(const Findings& found) {
    new_page();
    empty_lines(3);
    title("2.14 SUMMARY OF THE DATACHECK.", '-');
    const int model_errors = found.model_errors + found.echo_errors;
    if (found.errors() + found.warnings == 0) total("     DATACHECK SUCCESFULLY COMPLETED.");
    if (found.warnings > 0) total("  * A TOTAL OF" + number(found.warnings) + " WARNINGS ARE GIVEN ABOVE. *");
    if (found.control_errors > 0)
        total("*** A TOTAL OF" + number(found.control_errors) +
              " ERRORS WERE DETECTED IN THE GIVEN ANALYSIS CONTROL DATA.  ***");
    if (model_errors > 0)
        total("*** A TOTAL OF" + number(model_errors) +
              " ERRORS WERE DETECTED IN THE GIVEN MODEL DATA.             ***");
}

}  // namespace

Status DATOUT(Findings& found) {
    const Trace trace("DATOUT");
    found.echo_errors = 0;
    new_page();
    // A section that is not done ends the echo at once, and no summary is printed.
    for (Status (*section)(Findings&) :
         {print_properties, print_environment, print_members, print_panels, print_coupling, print_sections})
        if (Status s = section(found); !s.done()) return frame::called_from("DATOUT", s);
    print_summary(found);
    return {};
}

}  // namespace korva
