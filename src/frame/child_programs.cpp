#include "frame/child_programs.h"

#include <unistd.h>

#include <algorithm>
#include <filesystem>
#include <vector>

#include "frame/process.h"
#include "frame/texts.h"
#include "platform/child_process.h"
#include "platform/ini_files.h"
#include "platform/letter_case.h"
#include "platform/system.h"

namespace frame {

namespace {

std::optional<std::string> family_home() {
    if (auto home = platform::ReadIniString("General", "MORVANTE_HOME", "morvante.ini")) return home;
    return platform::ReadIniString("Virna", "VIRNA_HOME", "virna.ini");
}

bool can_run(const std::string& path) {
    std::error_code ignored;
    return std::filesystem::is_regular_file(path, ignored) && ::access(path.c_str(), X_OK) == 0;
}

}  // namespace

Status FindProgram(std::string_view name, std::string& path) {
    std::string program = UPCASE(trimmed(name));
    if (program == "RIZEV") program = "VIZUV";
    const std::string file = platform::lower_case(program);
    std::vector<std::string> candidates{platform::GETENV("VIRNA_" + program), platform::own_directory() + file};
    if (const auto home = family_home()) candidates.push_back(*home + "/bin/" + file);
    const auto found = std::find_if(candidates.begin(), candidates.end(), can_run);
    if (found == candidates.end()) return {1};
    path = *found;
    return {};
}

Status RunProgram(std::string_view name, std::span<const std::string> arguments, const std::string& directory) {
    std::string path;
    if (const Status found = FindProgram(name, path); !found.done()) return found;
    // The child may run for hours: what was printed so far can be read meanwhile. A failure comes back at the close.
    (void)print_file().flush();
    // A variable may name the program from here, and the child begins elsewhere.
    return platform::run_and_wait(std::filesystem::absolute(path), arguments, directory);
}

std::string HomeDir() { return family_home().value_or(""); }

std::string IniValue(std::string_view section, std::string_view key, std::string_view file) {
    return platform::ReadIniString(section, key, file).value_or("");
}

}  // namespace frame
