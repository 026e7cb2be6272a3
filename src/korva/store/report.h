// Pages and headings of the print file, for every step that writes into it. Column 1 is for the printer.
#pragma once

#include <string_view>

#include "records/file.h"

namespace korva {

/// The print file of the run.
records::File& print_file();

void new_page();
void empty_lines(int n);
/// A title behind column 1 and, unless `underline` is 0, a line of that character as long as it.
void title(std::string_view text, char underline = 0);

}  // namespace korva
