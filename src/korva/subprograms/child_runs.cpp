#include "korva/subprograms/child_runs.h"

#include <filesystem>
#include <string>
#include <vector>

#include "frame/runtime/child_programs.h"
#include "frame/runtime/messages.h"
#include "korva/store/report.h"
#include "korva/store/tanks.h"

namespace korva {

namespace {

constexpr std::string_view WRKFIL[] = {
    "fnames.zeb",    "fnames.zeb.bak", "config.zeb",       "HOLTA_5S.fpt",     "HOLTA_5S.FDF", "HOLTA_5S.GDF",
    "HOLTA_5S.GDF1", "HOLTA_5S.out",   "HOLTA_5S.p2f",     "HOLTA_5S.PNL",     "HOLTA_5S.PT2", "HOLTA_5S.RAO",
    "HOLTA_5S.POT",  "HOLTA_5S.FRC",   "HOLTA_5S.FRC.bak", "HOLTA_5S_NEW.p2f", "HOLTA_5S.1",   "HOLTA_5S.2",
    "HOLTA_5S.3",    "HOLTA_5S.4",     "HOLTA_5S.5p",      "HOLTA_5S.6",       "HOLTA_5S.7x",  "HOLTA_5S.7y",
    "HOLTA_5S.7z",   "HOLTA_5S.8",     "HOLTA_5S.9",       "HOLTA_5S.10s",     "HOLTA_5S.10d", "HOLTA_5S.11s",
    "HOLTA_5S.11d",  "HOLTA_5S.12s",   "HOLTA_5S.12d",     "HOLTA_5S.16s",     "HOLTA_5S.16d", "HOLTA_5S.5pd",
    "HOLTA_5S.5pr",  "HOLTA_5S.1K",    "HOLTA_5S.1O",      "HOLTA_5S.1U",      "HOLTA_5S.1V",  "HOLTA_5S.2B",
    "HOLTA_5S.2O",   "HOLTA_5S.2U",    "HOLTA_5S.2V",      "HOLTA_5S.3B",      "HOLTA_5S.3O",  "HOLTA_5S.3U",
    "HOLTA_5S.3V",   "HOLTA_5S.4B",    "HOLTA_5S.4O",      "HOLTA_5S.4U",      "HOLTA_5S.4V",  "HOLTA_5S.5pO",
    "HOLTA_5S.5pU",  "HOLTA_5S.5pV",   "HOLTA_5S.6O",      "HOLTA_5S.6U",      "HOLTA_5S.6V",  "HOLTA_5S.8BD",
    "HOLTA_5S.8W",
};

bool is_found(std::string_view program) {
    std::string path;
    return frame::FindProgram(program, path).done();
}

Status missing(std::initializer_list<std::string_view> lines) {
    for (std::string_view line : lines) frame::MSGPUT(line);
    frame::MSGUSE(-1);
    return {-1};
}

/// The files of the working directory whose names begin with `name`; only when there is one of just this name.
std::vector<std::filesystem::path> file_and_copies(std::string_view name) {
    std::vector<std::filesystem::path> found;
    std::error_code error;
    if (!std::filesystem::exists(name, error)) return found;
    for (const auto& entry : std::filesystem::directory_iterator(".", error))
        if (entry.path().filename().native().starts_with(name) && entry.is_regular_file(error))
            found.push_back(entry.path());
    return found;
}

Status delete_file(const std::filesystem::path& file) {
    std::error_code error;
    std::filesystem::remove(file, error);
    if (!error) return {};
    frame::MSGPUT("Cannot delete the work file $$$$");
    frame::MSGTFL(file.filename().native());
    frame::MSGUSE(-1);
    return {-1};
}

}  // namespace

Status WMCENV() {
    const Trace trace("WMCENV");
    if (!is_found("GADRO"))
        return missing({" ", "The sub program GADRO is neither located in a ",
                        "directory pointed to by the environment variable",
                        "VIRNA:     nor is the variable VIRNA_GADRO ", "a complete address to a GADRO executable", " ",
                        "        The run is terminated!", " "});
    if (!is_found("RIZEV"))
        return missing({" ", "The sub program RIZEV is not located in a ",
                        "directory pointet to by the environment variable",
                        "variable VIRNA:  nor is the variable VIRNA_VIZUV", "a complete address to a RIZEV executable.",
                        " ", "        The run is terminated!", " "});
    return {};
}

Status WMRDEL(std::string_view extension) {
    const Trace trace("WMRDEL");
    const bool all = extension == "ALL";
    Status status;
    for (std::string_view name : WRKFIL) {
        if (!all && !name.ends_with(extension)) continue;
        std::vector<std::filesystem::path> files{name};
        if (all && !tanks.empty()) files = file_and_copies(name);
        for (const auto& file : files)
            if (Status s = delete_file(file); s.failed()) status = s;
    }
    return status;
}

}  // namespace korva
