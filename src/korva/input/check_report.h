// How the check of the control records speaks: what a run will do, line by line, and errors where they belong.
#pragma once

#include <initializer_list>
#include <string>
#include <string_view>

namespace korva {

/// What the check has found. A parameter that can't be used stops the run at once; parameters that contradict each
/// other are reported together; warnings stop nothing.
struct CheckCounts {
    int parameter_errors = 0, inconsistencies = 0, warnings = 0;
};

using Lines = std::initializer_list<std::string_view>;

/// The heading of a group of lines.
void summary_section(std::string_view text);
/// Lines of the summary.
void say(Lines lines);

/// The value of a switch, as it stands behind its line.
struct Switch {
    std::string_view name;
    int value;
    std::string_view opening = "  ( ";
    int digits = 2;
};
/// Lines of the summary, the last one with the switch that chose it.
void say(Lines lines, const Switch& chosen_by);

/// A value out of its range.
void input_error(CheckCounts& counts, Lines lines);

enum class Kind { parameter, inconsistency, warning, not_counted };
/// A message of its own, and its count.
void message(CheckCounts& counts, Kind kind, Lines lines);

/// A whole number in a field of `width` columns, or more when it needs them.
std::string number(int value, int width = 4);

}  // namespace korva
