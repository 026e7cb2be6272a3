/*
 * Looks a key up in the user's file and then in /etc, reading each afresh, line by line, up to the
 * first match. A file that can't be opened yields no lines and so counts as one without the key.
 */
#include "platform/ini_files.h"

#include <fstream>

#include "platform/letter_case.h"
#include "platform/system.h"

namespace platform {

namespace {

std::string_view trim(std::string_view text) {
    const auto first = text.find_first_not_of(" \t\r");
    return first == text.npos ? std::string_view() : text.substr(first, text.find_last_not_of(" \t\r") + 1 - first);
}

std::optional<std::string> read_key(std::string_view section, std::string_view key, const std::string& path) {
    std::ifstream file(path);
    bool inside = false;
    for (std::string line; std::getline(file, line);) {
        const std::string_view text = trim(line);
        if (text.starts_with('[')) {
            // Without a "]" the count stays huge, and substr takes the rest of the line as the
            // name.
            inside = EqualNoCase(trim(text.substr(1, text.find(']') - 1)), section);
            continue;
        }
        const auto equals = text.find('=');
        if (!inside || text.starts_with(';') || equals == text.npos || !EqualNoCase(trim(text.substr(0, equals)), key))
            continue;
        std::string_view value = trim(text.substr(equals + 1));
        // The size test keeps a lone quote from counting as both ends of a pair.
        if (value.size() > 1 && (value[0] == '"' || value[0] == '\'') && value.back() == value[0])
            value = value.substr(1, value.size() - 2);
        // Ends the search of this file only: after the user's file, ReadIniString still tries
        // /etc.
        if (value == "notfound") return {};  // counts as missing
        return std::string(value);
    }
    return {};
}

}  // namespace

std::optional<std::string> ReadIniString(std::string_view section, std::string_view key, std::string_view file) {
    const std::string name = lower_case(file);
    std::string own = GETENV("XDG_CONFIG_HOME");
    if (own.empty()) own = GETENV("HOME") + "/.config";
    if (auto value = read_key(section, key, own + "/" + name)) return value;
    return read_key(section, key, "/etc/" + name);
}

}  // namespace platform
