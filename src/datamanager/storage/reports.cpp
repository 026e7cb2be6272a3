/*
 * Builds the lines of traces and error reports and sends them through print to unit QDMPAR.IW.
 * entering, leaving and print_error hand their name-and-value pairs to print_arguments, which sets
 * them on one line.
 */
#include "datamanager/storage/reports.h"

#include <string>

#include "frame/print_file.h"

namespace datamanager {

void print_arguments(std::string_view heading, Arguments arguments) {
    std::string line(heading);
    for (const Argument& a : arguments) {
        const std::string value = std::to_string(a.value);
        // Values are right-aligned in five columns, so 2 gets four blanks before it; a longer one
        // such as 123456 gets none and is printed whole.
        line +=
            std::string(" ") + std::string(a.name) + "=" + std::string(value.size() < 5 ? 5 - value.size() : 0, ' ');
        line += value;
    }
    print("(5X,A)", line);
}

void entering(std::string_view routine, Arguments arguments) {
    print("(A)", "");
    print_arguments("ENTERING " + std::string(routine) + " :", arguments);
}

void leaving(std::string_view routine, Arguments results) {
    print("(A)", "");
    print_arguments("LEAVING " + std::string(routine) + " :", results);
}

void print_error(std::string_view routine, Status status, std::string_view text, Arguments arguments) {
    print("(/,/,/,' *** ERROR RETURN FROM ',A,' ***',/,5X,'ERROR FLAG =',I5)", routine, status.code);
    if (!text.empty()) print("(5X,A)", text);
    if (arguments.size() > 0) print_arguments("Input arguments:", arguments);
    frame::WALK();
}

}  // namespace datamanager
