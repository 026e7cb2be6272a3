// What the input step finds wrong. Errors in the input are counted, not returned: a step tells them, counts them and
// goes on, so that the user sees all of them at once.
#pragma once

#include <initializer_list>
#include <string_view>

#include "frame/messages.h"

namespace korva {

/// What the steps have found so far.
struct Findings {
    int warnings = 0;
    int control_errors = 0;  ///< in the control records
    int model_errors = 0;    ///< in the models
    int echo_errors = 0;     ///< found when the models are put together

    int errors() const { return control_errors + model_errors + echo_errors; }
};

// Each tells what it is given, and counts it.

void model_error(Findings& found, std::initializer_list<std::string_view> lines);
/// Under a line that marks it as a warning.
void print_warning(Findings& found, std::string_view text);
/// As a message, see frame::issue.
void issue_warning(Findings& found, std::initializer_list<std::string_view> lines,
                   std::initializer_list<frame::FieldValue> values = {});

}  // namespace korva
