/*
 * Reads the POT file in its fixed order and carries the result into a Run. RDPOT takes the title,
 * the formulation switches, the place of the body, the integration switches, the modes and the two
 * lists of waves, and stops at the first failure with a message. A switch or place that config.zeb
 * gives is not read here, so the POT file must leave it out or the later values shift. set_problem
 * comes afterwards: it makes no checks and relies on those of RDPOT.
 */
#include "gadro/control_file.h"

#include <algorithm>

#include "core/files/work_files.h"
#include "core/run_log.h"

namespace gadro {

namespace {

using core::failure;

/// Reads a switch that config.zeb did not give.
bool read_switch(records::File& in, const std::optional<int>& given, int& value) {
    value = given.value_or(0);
    return given || core::read_control(in, value);
}

// The origin tells the user which of the two files to correct.
Status illegal_switch(const char* name, const std::optional<int>& given, int value) {
    const std::string origin = given ? "CONFIG" : "POT";
    return failure(std::string("Value of ") + name + " is illegal in " + origin + " file: " + name + "=", value);
}

bool is_switch(int value) { return value == 0 || value == 1; }
bool is_index(int value) { return value >= -1 && value <= 1; }

Status read_formulation(records::File& in, const Configuration& config, core::PotentialControl& control) {
    if (!read_switch(in, config.i2nd, control.i2nd)) return failure("Error reading POT file, parameter I2ND");
    if (!is_switch(control.i2nd)) return illegal_switch("I2ND", config.i2nd, control.i2nd);
    if (!read_switch(in, config.isor, control.isor)) return failure("Error reading POT file, parameter ISOR");
    if (!is_switch(control.isor)) return illegal_switch("ISOR", config.isor, control.isor);
    // Tested once both are known, since either may come from config.zeb.
    if (control.i2nd == 1 && control.isor == 0) return failure("Error: I2ND = 1 requires ISOR = 1");

    if (!read_switch(in, config.irr, control.irr)) return failure("Error reading POT file, parameter IRR:");
    // Above control.tank the value carries a second number: set_problem turns control.tank + 2
    // into run.tank 2 and model.irr 0.
    if ((control.irr >= 0 && control.irr <= 3) || control.irr > control.tank) return {};
    core::ERRMSG("Value of IRR is illegal:");
    return failure("                               IRR =:", control.irr);
}

/// The depth, and behind it where body 1 stands.
bool read_place(records::File& in, const Configuration& config, core::PotentialControl& control) {
    // Depth and place share one read; when config.zeb gives the place, the depth is read alone.
    if (!config.xbody) return bool(core::read_control(in, control.depth, control.position, control.rotation));
    const std::array<real, 4>& place = *config.xbody;
    control.position = {{place[0], place[1], place[2]}};
    control.rotation = place[3];
    return bool(core::read_control(in, control.depth));
}

/// One line holds those of the three that config.zeb did not give.
bool read_integration(records::File& in, const Configuration& config, core::PotentialControl& control) {
    // The pairs hold references, so the assignment below lands in `control`. Their order is that
    // of the values on the line.
    const std::pair<const std::optional<int>&, int&> switches[] = {
        {config.iquad, control.iquad}, {config.ilog, control.ilog}, {config.idiag, control.idiag}};
    // If config.zeb gives ILOG alone, two values are read, and they go to IQUAD and IDIAG in this
    // order. With all three given no line is read.
    std::vector<int> values(std::size_t(std::ranges::count_if(switches, [](auto& s) { return !s.first; })));
    if (!values.empty() && !core::read_control(in, values)) return false;
    for (auto next = values.begin(); auto& [given, value] : switches) value = given ? *given : *next++;
    return true;
}

Status read_modes(records::File& in, const Configuration& config, core::PotentialControl& control) {
    if (!core::read_control(in, control.irad, control.idiff)) return failure("Error reading POT file, IRAD,IDIFF line");
    if (!is_index(control.irad)) return failure("Value of IRAD index is illegal in POT file");
    if (!is_index(control.idiff)) return failure("Value of IDIFF index is illegal in POT file");

    // IWADD comes from config.zeb and IDIFF from the POT file, so this is the first place where
    // they can be compared.
    if (config.iwadd == 1 && control.idiff == 0) return failure("IDIFF must be -1 or 1 when IWADD=1");

    control.modes = {};  // a place that the line leaves empty isn't solved
    return core::read_control(in, control.modes) ? Status{} : failure("Error reading POT file, MODE indices line");
}

/// A count and as many values behind it. A file that ends before the count has none.
Status read_list(records::File& in, const char* count_error, const char* list_error, const char* negative,
                 std::vector<real>& list) {
    int count = 0;
    const IoStatus status = core::read_control(in, count);
    // Counts as success and leaves the list as it was passed in, so a POT file may end before its
    // periods or its headings.
    if (status.code == records::io::end_of_file) return {};
    if (!status) return failure(count_error);
    if (count < 0) return failure(negative, count);
    Array<real> values;
    if (!values.try_resize(count)) return failure("Insufficient memory to allocate .pot file arrays");
    // A count of zero has no line of values behind it; the list then becomes empty.
    if (count > 0 && !core::read_control(in, values)) return failure(list_error);
    list.assign(values.begin(), values.end());
    return {};
}

Status read_waves(records::File& in, core::PotentialControl& control) {
    if (const Status status =
            read_list(in, "Error reading POT file, parameter NPER", "Error reading POT file, array of periods PER",
                      "Number of wave periods is negative: NPER=", control.periods);
        !status.done())
        return status;
    return read_list(in, "Error reading POT file, parameter NBETA",
                     "Error reading POT file, array of heading angles BETA",
                     "Number of wave headings is negative: NBETA=", control.headings);
}

}  // namespace

// One flag other than 1 is enough to leave both indices alone. Otherwise 0 is raised to 1, while
// -1 stays.
void solve_wholly_if_all_modes(Run& run) {
    if (std::ranges::any_of(run.mode_flag, [](int flag) { return flag != 1; })) return;
    for (int* index : {&run.model.irad, &run.model.idiff})
        if (*index == 0) *index = 1;
}

Status RDPOT(const std::string& name, const Configuration& config, core::PotentialControl& control) {
    records::File in;
    if (!in.open(name, records::Open::read)) return failure("Error opening POT file ");
    if (!in.read("(A72)", control.title)) return failure("Error reading POT file, header line");
    if (const Status status = read_formulation(in, config, control); !status.done()) return status;
    if (!read_place(in, config, control)) return failure("Error reading POT file, HBOT,XBODY,,... line");
    if (!read_integration(in, config, control)) return failure("Error reading POT file, IQUAD,ILOG,IDIAG line");
    // The lid needs ILOG, which is known only after read_integration, though IRR was read long
    // before. Values above control.tank mean a tank and are exempt.
    const bool lid = control.irr > 0 && control.irr < control.tank;
    if (lid && control.ilog == 0) return failure("Set ILOG = 1, when IRR > 0");
    if (const Status status = read_modes(in, config, control); !status.done()) return status;
    return read_waves(in, control);
}

void set_problem(const Configuration& config, const core::PotentialControl& control, Run& run) {
    core::PotentialRun& model = run.model;
    run.control_title = control.title;
    // The same bound as in read_formulation splits IRR into a tank number or a lid choice; the
    // other one becomes 0.
    const bool tank = control.irr > control.tank;
    run.tank = tank ? control.irr - control.tank : 0;
    model.irr = tank ? 0 : control.irr;
    model.i2nd = control.i2nd, model.isor = control.isor;
    model.iquad = control.iquad, model.ilog = control.ilog, model.idiag = control.idiag;
    model.irad = control.irad, model.idiff = control.idiff;
    // Headings are appended, not assigned, so a second call on the same Run would add them again.
    for (const real degrees : control.headings) model.headings.emplace_back(degrees);

    model.bodies.assign(1, {.extra_modes = config.extra_modes(1)});
    // The flags start at 1 for rigid and extra modes alike; the copy below overwrites the leading
    // ones with the MODE line, and the extra modes behind them keep their 1.
    run.mode_flag.assign(std::size_t(model.bodies[0].modes()), 1);  // extra modes are always solved
    // With IRAD 1, or without radiation and with IDIFF 1, the MODE line has no effect.
    const bool all = model.irad == 1 || (!model.radiation() && model.idiff == 1);
    if (!all) std::ranges::copy(control.modes, run.mode_flag.begin());
    // Needs the final flags: a MODE line of ones alone has the same effect as asking for all
    // modes.
    solve_wholly_if_all_modes(run);
}

}  // namespace gadro
