/*
 * Counts every fault or warning in the caller's Findings before printing it; model_error and
 * print_warning write straight to the report, while issue_warning hands its lines and the values
 * for them to frame::warn.
 */
#include "korva/input/findings.h"

#include <string>

#include "korva/store/report.h"

namespace korva {

void model_error(Findings& found, std::initializer_list<std::string_view> lines) {
    ++found.model_errors;
    empty_lines(1);
    for (const std::string_view line : lines) title(line);
    empty_lines(1);
}

void print_warning(Findings& found, std::string_view text) {
    ++found.warnings;
    empty_lines(1);
    title("  * WARNING *");
    title("    " + std::string(text));
}

void issue_warning(Findings& found, std::initializer_list<std::string_view> lines,
                   std::initializer_list<frame::FieldValue> values) {
    ++found.warnings;
    frame::warn(lines, values);
}

}  // namespace korva
