// Pages and headings of the print file, for every step that writes into it. Column 1 is for the printer.
#pragma once

#include <initializer_list>
#include <string>
#include <string_view>

#include "base/fixed.h"
#include "records/file.h"

namespace korva {

/// The print file of the run.
records::File& print_file();

void new_page();
void empty_lines(int n);
/// Lines as they stand.
void print_lines(std::initializer_list<std::string_view> lines);
/// A title behind column 1 and, unless `underline` is 0, a line of that character as long as it.
void title(std::string_view text, char underline = 0);

/// Keeps a result of an earlier run under NAME.bak, so that it doesn't pass for one of this run. False: it can't, and
/// has told so.
bool put_aside(const std::string& result);

/// Tells, at print level 4 and above, that a routine is entered and left: `const Trace trace("TRFDAT");`
class Trace {
public:
    explicit Trace(std::string_view routine);
    ~Trace();
    Trace(const Trace&) = delete;
    Trace& operator=(const Trace&) = delete;

private:
    std::string routine_;
};

}  // namespace korva
