#include "korva/store/report.h"

#include <string>

#include "korva/store/run_block.h"

namespace korva {

records::File& print_file() { return records::unit(RUNCOM.print); }

void new_page() { print_file().write("(A)", "1"); }

void empty_lines(int n) {
    while (n-- > 0) print_file().write("(A)", "");
}

void title(std::string_view text, char underline) {
    print_file().write("(1X,A)", text);
    if (underline) print_file().write("(1X,A)", std::string(text.size(), underline));
}

}  // namespace korva
