/*
 * Helpers for the text files that steer the programs: they find a file name in a list or ask for
 * it, and carry settings and counted lists to and from records. Names from a list and names from
 * the keyboard both pass through LJNAME, so the same rule about blanks holds for them.
 */
#include "core/files/work_files.h"

#include <algorithm>
#include <cmath>
#include <cstdio>

#include "core/run_log.h"

namespace core {

std::string LJNAME(std::string_view name) {
    const std::size_t begin = name.find_first_not_of(' ');
    if (begin == name.npos) return {};
    // Without a later blank `find` gives npos, and `substr` then stops at the end of the text.
    return std::string(name.substr(begin, name.find(' ', begin) - begin));
}

std::string LJTABL(std::string_view name, std::string_view extension) {
    std::string result = LJNAME(name);
    const std::size_t slash = result.rfind('/');
    // The search starts at the last slash, so points in directories don't count: run.v1/case.a.out
    // with .p2f becomes run.v1/case.p2f. A name without a point is kept whole.
    result.resize(std::min(result.size(), result.find('.', slash == result.npos ? 0 : slash)));
    return result.append(extension);
}

void write_names(records::File& file, std::span<const std::string> names) {
    for (const std::string& name : names) file.write("(1X,A)", name);
}

bool listed_name(const std::string& list, int line, std::string& name) {
    records::File file;
    if (!file.open(list, records::Open::read)) return false;
    std::string text;
    for (int i = 0; i < line; ++i)
        if (!file.line(text)) return false;
    // A blank line within the list counts as found and gives an empty name, so GETFDF then asks
    // nothing.
    name = LJNAME(text);
    return true;
}

Status ask_name(std::string_view prompt, std::string& name) {
    records::File& screen = records::unit(screen_unit);
    screen.write("(/A)", prompt);
    // With a print file on the screen unit the user would wait without having seen the question.
    if (!screen.path().empty()) {
        std::printf("\n%.*s\n", int(prompt.size()), prompt.data());
        std::fflush(stdout);
    }
    std::string text;
    if (!records::unit(5).line(text)) return failure("No more input while a file name was asked for");
    name = LJNAME(text);
    return {};
}

Status GETFDF(const std::string& list, std::string& name) {
    if (listed_name(list, 5, name)) return {};
    return ask_name(" Enter full name of free-surface panel file (FDF):      ", name);
}

IoStatus read_settings(const std::string& file, std::vector<Setting>& settings) {
    settings.clear();
    records::File in;
    if (!in.open(file, records::Open::read)) return {};
    std::string line;
    for (;;) {
        const IoStatus status = in.line(line);
        if (status.code == records::io::end_of_file) return {};
        if (!status) return status;
        line.resize(std::min<std::size_t>(line.size(), 80));
        const std::size_t begin = line.find_first_not_of(' '), equals = line.find('=');
        // Also skips lines with only blanks before the "=". Blanks between key and "=" stay in the
        // key; Setting::is compares the beginning, so "MAXSCR =500" still sets MAXSCR.
        if (equals == line.npos || begin >= equals) continue;
        std::string key = line.substr(begin, equals - begin);
        for (char& c : key)
            if (c >= 'a' && c <= 'z') c = char(c - 'a' + 'A');
        settings.push_back({key, line.substr(equals + 1)});
    }
}

void write_settings(records::File& file, std::span<const Setting> settings) {
    for (const Setting& setting : settings) file.write("(1X,A,'=',A)", setting.key, setting.value);
}

void write_list(records::File& file, std::span<const real> values) {
    file.write(int(values.size()));
    if (!values.empty()) file.write(values);
}

void warn_of_rest(const records::File& file) {
    std::string_view rest = file.rest();
    rest.remove_prefix(std::min(rest.find_first_not_of(" \t,"), rest.size()));
    // Stays NAN when the read stores no value, and then no warning is given.
    real number = NAN;
    if (!records::read_text(rest, number) || std::isnan(number)) return;
    ERRMSG("Warning: more numbers than expected on a line of " + file.path() + ": " + std::string(rest));
}

}  // namespace core
