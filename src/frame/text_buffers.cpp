// One table holds the lines of all buffers in the order in which they came.
#include "frame/text_buffers.h"

#include "frame/process.h"
#include "frame/texts.h"

namespace frame {

namespace {

constexpr std::size_t max_lines = 120, line_length = 132, name_length = 8;

struct Line {
    std::string buffer, text;
};
std::vector<Line> table;

}  // namespace

Status TXTBUF(std::string_view operation, std::string_view name, std::vector<std::string>& lines) {
    const std::string what = UPCASE(trimmed(operation));
    const std::string_view buffer = trimmed(name.substr(0, name_length));
    const auto wanted = [&](const Line& line) { return buffer.empty() || line.buffer == buffer; };

    if (what == "CLEAR") {
        std::erase_if(table, wanted);
    } else if (what == "APPEND") {
        for (const std::string& text : lines) {
            if (table.size() == max_lines) return {-1};
            table.push_back({std::string(buffer), text.substr(0, line_length)});
        }
    } else if (what == "GET") {
        lines.clear();
        for (const Line& line : table)
            if (wanted(line)) lines.push_back(line.text);
    } else if (what == "PRINT") {
        for (const Line& line : table)
            if (wanted(line)) print_file().write("(A)", trimmed(line.text).empty() ? " " : trimmed(line.text));
    }
    return {};
}

Status TXTBUF(std::string_view operation, std::string_view name) {
    std::vector<std::string> none;
    return TXTBUF(operation, name, none);
}

}  // namespace frame
