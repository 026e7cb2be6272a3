// Section 2.1 of the print file: what the run will do, in words.
#pragma once

#include "korva/input/check_report.h"
#include "korva/input/control/control_data.h"

namespace korva {

// In the order of the report. A switch out of its range is reported at the place of its line.
void summary_heading();
void print_analysis_type(const ControlData& d, CheckCounts& counts);
void print_theory(const ControlData& d, CheckCounts& counts);
void print_output_form(const ControlData& d, CheckCounts& counts);
void print_save_and_restart(const ControlData& d, CheckCounts& counts);
void print_calculated_results(const ControlData& d, CheckCounts& counts);
void print_result_files(const ControlData& d, CheckCounts& counts);
void print_given_matrices(const ControlData& d);
void print_models(const ControlData& d, CheckCounts& counts);
void print_tolerances(const ControlData& d);

}  // namespace korva
