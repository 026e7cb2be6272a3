#include "korva/main/first_error.h"

#include <sstream>

#include "frame/texts.h"
#include "korva/store/report.h"

namespace korva {

namespace {

/// Whether a line of the report only says which routine passes an error on.
bool names_caller(std::string_view line) {
    return frame::UPCASE(line).find("CALLED FROM SUBROUTINE") != std::string::npos;
}

/// Whether a line only says which routine of the data manager gives up: the cause stands above it.
bool follows_cause(std::string_view line) { return line.find("*** ERROR RETURN FROM") != line.npos; }

/// Where the first error of a report stands: a line with stars and "ERROR", or the first of the messages that lead,
/// line after line, to the routine that passes them on. 0: there is none.
int line_of_first_error(records::File& report) {
    constexpr std::size_t message_column = 7;  // messages begin there, or with stars further left
    constexpr std::size_t cause_column = 5;    // the data manager's
    int message = 0, cause = 0;
    std::string line;
    for (int number = 1; report.line(line); ++number) {
        const std::size_t mark = line.find("** "), column = line.find_first_not_of(' ');
        if (mark != line.npos && line.find("ERROR", mark) != line.npos)
            return cause && follows_cause(line) ? cause : number;
        if (column == line.npos)
            cause = 0;
        else if (column == cause_column)
            cause = number;
        const bool has_stars = column != line.npos && line[column] == '*';
        if (column == line.npos || (column < message_column && !has_stars)) {
            message = 0;
        } else if (names_caller(line)) {
            if (message) return message;
        } else if (!message && (column == message_column || has_stars)) {
            message = number;
        }
    }
    return 0;
}

}  // namespace

std::string first_error() {
    records::File report;
    if (!print_file().flush() || !report.open(print_file().path(), records::Open::read)) return {};
    const int first = line_of_first_error(report);
    if (first == 0 || !report.rewind()) return {};
    int number = 0;
    std::string line;
    const auto next = [&] { return ++number, bool(report.line(line)); };
    const auto is_empty = [&] { return line.find_first_not_of(' ') == line.npos || line == "1"; };  // or a new page
    const auto is_heading = [&] { return line.starts_with(" *** ERROR") && frame::trimmed(line).ends_with("***"); };
    while (number < first)
        if (!next()) return {};
    while (is_empty() || is_heading())
        if (!next()) return {};

    std::string text = "LINE " + std::to_string(number) + ":";
    for (int lines = 0;
         lines < 5 && !is_empty() && !names_caller(line) && (!text.ends_with('.') || follows_cause(line)); ++lines) {
        std::istringstream words(line);
        for (std::string word; words >> word;)
            if (word.find_first_not_of('*') != word.npos) text += " " + word;
        if (!next()) break;
    }
    return text;
}

}  // namespace korva
