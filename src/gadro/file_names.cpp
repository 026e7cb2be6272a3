/*
 * Settles what the files of a run are called and keeps output from replacing input. The names of
 * the input come from a list or from the user, and those of the output are derived from them.
 * check_output compares a name with the input files known so far, so it has to be called before an
 * output file is opened or removed.
 */
#include "gadro/file_names.h"

#include <filesystem>
#include <set>

#include "core/files/work_files.h"
#include "core/run_log.h"
#include "platform/files.h"
#include "records/file.h"

namespace gadro {

namespace {

// Without a geometry name in the list both names are asked for; if only the second is missing, the
// first is kept and just the control file is asked for.
Status ask_for_names(const std::string& list, Run& run) {
    if (!core::listed_name(list, 1, run.geometry)) {
        const std::string prompt = " " + list + " file cannot be opened or is incomplete;\n\n" +
                                   " Enter full name of geometric data file (GDF):";
        if (const Status status = core::ask_name(prompt, run.geometry); !status.done()) return status;
    } else if (core::listed_name(list, 2, run.control)) {
        return {};
    }
    return core::ask_name(" Enter full name of potential control file (POT):", run.control);
}

}  // namespace

Status check_output(const Run& run, const std::string& output) {
    const auto same = [&](const std::string& input) {
        std::error_code none_there;
        // Compares the files and not the spelling, so two paths to one file are found equal. If
        // either doesn't exist the result is false, and a new output file clashes with nothing.
        return std::filesystem::equivalent(input, output, none_there);
    };
    bool clash = same(run.geometry) || same(run.control);
    for (const BodyFiles& body : run.files) clash = clash || same(body.geometry);
    return clash ? core::failure("Output would overwrite the input file " + output) : Status{};
}

Status RDFNAM(const std::string& list, Run& run) {
    if (const Status status = ask_for_names(list, run); !status.done()) return status;
    run.potentials = core::LJTABL(run.control, ".p2f");
    // Must stand before the removal below, which would otherwise delete an input file of that
    // name.
    if (const Status status = check_output(run, run.potentials); !status.done()) return status;

    std::error_code none_there;
    if (!std::filesystem::exists(run.potentials, none_there)) return {};
    records::unit(core::screen_unit)
        .write(
            "(/4X,' WARNING!'//4X,' An old P2F file exists with the specified filename ',A/4X,"
            "' Old file is overwritten')",
            run.potentials);
    if (platform::remove_file(run.potentials).status.done()) return {};
    return core::failure("Unable to remove the old potential file " + run.potentials);
}

void name_body_files(std::vector<BodyFiles>& files) {
    std::multiset<std::string> stems;
    for (BodyFiles& body : files) {
        // Brought to normal form so that ./BOX and BOX count as the same name.
        body.stem = std::filesystem::path(core::LJTABL(body.geometry, "")).lexically_normal();
        stems.insert(body.stem);
    }
    const std::multiset<std::string> shared = stems;
    for (BodyFiles& body : files) {
        if (shared.count(body.stem) == 1) continue;
        std::string numbered;
        // Tries numbers until a name is free among the original and the newly given ones. BOX, BOX
        // and BOX_1 become BOX_2, BOX_3 and BOX_1.
        for (int n = 1; numbered.empty() || stems.contains(numbered); ++n)
            numbered = body.stem + "_" + std::to_string(n);
        stems.insert(numbered);
        body.stem = numbered;
    }
}

}  // namespace gadro
