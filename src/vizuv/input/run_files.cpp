// The files that a run begins with: its settings in config.zeb, the names of its files in fnames.zeb.
//
//     fnames.zeb    line 1    geometry of the gadro run, not used here
//                   line 2    run id: BOX or BOX.POT stand for the potential file BOX.p2f
//                   line 3    force control file; BOX.FRC has the listing BOX.out
//                   line 4    second-order control file, line 5 free-surface panel file: when the options need them
#include "core/files/work_files.h"
#include "vizuv/input/input.h"

namespace vizuv {

Settings RDCONF(const std::string& file) {
    Settings settings;
    std::vector<core::Setting> lines;
    // What stands before a line that can't be read still holds.
    (void)core::read_settings(file, lines);

    for (const core::Setting& line : lines) {
        auto flag = [&](bool& target) {
            int value = target;
            if (records::read_text(line.value, value)) target = value == 1;
        };
        if (line.is("MODLST")) flag(settings.file_order);
        if (line.is("MONITR")) flag(settings.monitor);
        if (line.is("NUMHDR")) flag(settings.title_lines);
        if (line.is("NUMNAM")) flag(settings.standard_names);
        if (line.is("NOOUT"))
            if (std::array<int, 16> table = settings.table; records::read_text(line.value, table))
                settings.table = table;
        if (line.is("MAXSCR"))
            if (int rows = settings.max_rows; records::read_text(line.value, rows)) settings.max_rows = rows;
    }
    return settings;
}

namespace {

/// Takes the run id and the control file from the list, and asks for what it lacks.
Status find_names(const std::string& list, std::string& run_id, std::string& control) {
    records::File& screen = records::unit(core::screen_unit);
    const bool listed = core::listed_name(list, 2, run_id);
    if (!listed) {
        std::string shown = list;
        shown.resize(std::max<std::size_t>(list.size(), 20), ' ');
        screen.write("(/1X,A,A)", shown, "file cannot be opened or is incomplete; ");
        const Status status = core::ask_name(" Enter RUNID (name of POT or P2F data file):       ", run_id);
        if (!status.done()) return status;
    }
    if (listed && core::listed_name(list, 3, control)) return {};
    const Status status = core::ask_name(" Enter full name of force control file (FRC):      ", control);
    screen.write("(/)");
    return status;
}

/// Opens the listing in place of an older one.
bool open_listing(records::File& listing, const FileNames& names) {
    if (names.listing == names.control) return false;  // it would take the place of its own input
    if (listing.open(names.listing, records::Open::old)) {
        records::unit(core::screen_unit)
            .write("(/4X,A//4X,A,A/4X,A/)", " WARNING!", " An old output file exists with the specified filename ",
                   names.listing, " Old file is overwritten.");
        if (!listing.discard()) return false;
    }
    return bool(listing.open(names.listing, records::Open::fresh));
}

}  // namespace

Status RDPT2N(const std::string& list, std::string& name) {
    if (core::listed_name(list, 4, name)) return {};
    return core::ask_name(" Enter full name of 2nd-order control file (PT2):      ", name);
}

Status RDFNAM(const std::string& list, Run& run) {
    std::string run_id;
    const Status status = find_names(list, run_id, run.names.control);
    if (!status.done()) return status;
    run.names.potentials = core::LJTABL(run_id, ".p2f");
    run.names.listing = core::LJTABL(run.names.control, ".out");

    if (!open_listing(run.listing, run.names)) return core::failure("Unable to open new .OUT file");
    if (!run.control_file.open(run.names.control, records::Open::read))
        return core::failure("Unable to open .FRC input file");
    if (!run.potential_file.open(run.names.potentials, records::Open::read, records::Form::records))
        return core::failure("Unable to open .P2F input file");
    return {};
}

}  // namespace vizuv
