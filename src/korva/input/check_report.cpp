/*
 * Writes what the control check says to the print file and counts its findings. Text lines go
 * through one helper that sets an indent before them, five blanks for headings and messages,
 * twelve for the summary and input errors. The caller owns the counts.
 */
#include "korva/input/check_report.h"

#include <algorithm>

#include "korva/store/report.h"

namespace korva {

namespace {

constexpr int text_width = 50;

void print(std::string_view indent, Lines lines) {
    for (std::string_view line : lines) print_file().write("(A,A)", indent, line);
}

constexpr std::string_view five = "     ", twelve = "            ";

}  // namespace

std::string number(int value, int width) {
    const std::string digits = std::to_string(value);
    return std::string(std::max(width - int(digits.size()), 0), ' ') + digits;
}

void summary_section(std::string_view text) {
    empty_lines(2);
    print(five, {text});
}

void say(Lines lines) { print(twelve, lines); }

// The last line is filled to 50 columns so that the switches stand below each other; longer text
// isn't cut. IPRSW with value 5 ends it as "  ( IPRSW = 5 )". There must be at least one line.
void say(Lines lines, const Switch& chosen_by) {
    const std::string_view* last = lines.end() - 1;
    for (const std::string_view* line = lines.begin(); line != last; ++line) say({*line});
    std::string text(*last);
    if (text.size() < text_width) text.resize(text_width, ' ');
    text.append(chosen_by.opening).append(chosen_by.name).append(" =");
    say({text + number(chosen_by.value, chosen_by.digits) + " )"});
}

void input_error(CheckCounts& counts, Lines lines) {
    ++counts.parameter_errors;
    empty_lines(1);
    title("*** ERROR IN INPUT ***");
    print(twelve, lines);
    empty_lines(1);
}

void message(CheckCounts& counts, Kind kind, Lines lines) {
    if (kind == Kind::parameter) ++counts.parameter_errors;
    if (kind == Kind::inconsistency) ++counts.inconsistencies;
    if (kind == Kind::warning) ++counts.warnings;
    empty_lines(1);
    title(kind == Kind::warning ? "  * WARNING *" : "*** ERROR ***");
    print(five, lines);
}

}  // namespace korva
