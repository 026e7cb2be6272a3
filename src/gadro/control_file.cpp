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

Status illegal_switch(const char* name, const std::optional<int>& given, int value) {
    const std::string origin = given ? "CONFIG" : "POT";
    return failure(std::string("Value of ") + name + " is illegal in " + origin + " file: " + name + "=", value);
}

bool is_switch(int value) { return value == 0 || value == 1; }
bool is_index(int value) { return value >= -1 && value <= 1; }

Status read_formulation(records::File& in, const Configuration& config, Run& run) {
    core::PotentialRun& model = run.model;
    if (!read_switch(in, config.i2nd, model.i2nd)) return failure("Error reading POT file, parameter I2ND");
    if (!is_switch(model.i2nd)) return illegal_switch("I2ND", config.i2nd, model.i2nd);
    if (!read_switch(in, config.isor, model.isor)) return failure("Error reading POT file, parameter ISOR");
    if (!is_switch(model.isor)) return illegal_switch("ISOR", config.isor, model.isor);
    if (model.i2nd == 1 && model.isor == 0) return failure("Error: I2ND = 1 requires ISOR = 1");

    if (!read_switch(in, config.irr, model.irr)) return failure("Error reading POT file, parameter IRR:");
    if (model.irr > 10) {  // a filled tank, with the panel whose potential is its zero
        run.tank = model.irr - 10;
        model.irr = 0;
    }
    if (model.irr >= 0 && model.irr <= 3) return {};
    core::ERRMSG("Value of IRR is illegal:");
    return failure("                               IRR =:", model.irr);
}

/// The depth, and behind it where body 1 stands.
bool read_place(records::File& in, const Configuration& config, core::PotentialRun& model) {
    std::array<real, 4> place = config.xbody.value_or(std::array<real, 4>{});
    if (!(config.xbody ? core::read_control(in, model.depth) : core::read_control(in, model.depth, place)))
        return false;
    model.bodies[0].position = {{place[0], place[1], place[2]}};
    model.bodies[0].rotation = place[3];
    return true;
}

/// One line holds those of the three that config.zeb did not give.
bool read_integration(records::File& in, const Configuration& config, core::PotentialRun& model) {
    const std::pair<const std::optional<int>&, int&> switches[] = {
        {config.iquad, model.iquad}, {config.ilog, model.ilog}, {config.idiag, model.idiag}};
    std::vector<int> values(std::size_t(std::ranges::count_if(switches, [](auto& s) { return !s.first; })));
    if (!values.empty() && !core::read_control(in, values)) return false;
    for (auto next = values.begin(); auto& [given, value] : switches) value = given ? *given : *next++;
    return true;
}

/// Which modes are solved. Extra modes always are.
Status read_modes(records::File& in, Run& run) {
    core::PotentialRun& model = run.model;
    if (!core::read_control(in, model.irad, model.idiff)) return failure("Error reading POT file, IRAD,IDIFF line");
    if (!is_index(model.irad)) return failure("Value of IRAD index is illegal in POT file");
    if (!is_index(model.idiff)) return failure("Value of IDIFF index is illegal in POT file");

    if (model.iwadd == 1 && model.idiff == 0) return failure("IDIFF must be -1 or 1 when IWADD=1");

    std::array<int, 6> rigid{};
    if (!core::read_control(in, rigid)) return failure("Error reading POT file, MODE indices line");
    if (model.irad == 1 || (!model.radiation() && model.idiff == 1)) rigid.fill(1);
    run.mode_flag.assign(std::size_t(model.bodies[0].modes()), 1);
    std::ranges::copy(rigid, run.mode_flag.begin());
    solve_wholly_if_all_modes(run);
    return {};
}

/// A count and as many values behind it. A file that ends before the count has none.
Status read_list(records::File& in, const char* count_error, const char* list_error, const char* negative,
                 Array<real>& values) {
    int count = 0;
    const IoStatus status = core::read_control(in, count);
    if (status.code == records::io::end_of_file) return {};
    if (!status) return failure(count_error);
    if (count < 0) return failure(negative, count);
    if (!values.try_resize(count)) return failure("Insufficient memory to allocate .pot file arrays");
    return count == 0 || core::read_control(in, values) ? Status{} : failure(list_error);
}

Status read_waves(records::File& in, core::PotentialRun& model) {
    Array<real> periods, headings;
    if (const Status status =
            read_list(in, "Error reading POT file, parameter NPER", "Error reading POT file, array of periods PER",
                      "Number of wave periods is negative: NPER=", periods);
        !status.done())
        return status;
    if (const Status status = read_list(in, "Error reading POT file, parameter NBETA",
                                        "Error reading POT file, array of heading angles BETA",
                                        "Number of wave headings is negative: NBETA=", headings);
        !status.done())
        return status;
    for (const real period : periods) model.waves.push_back({.period = period});
    for (const real degrees : headings) model.headings.emplace_back(degrees);
    return {};
}

}  // namespace

void solve_wholly_if_all_modes(Run& run) {
    if (std::ranges::any_of(run.mode_flag, [](int flag) { return flag != 1; })) return;
    for (int* index : {&run.model.irad, &run.model.idiff})
        if (*index == 0) *index = 1;
}

Status RDPOT(const Configuration& config, Run& run) {
    core::PotentialRun& model = run.model;
    model.bodies.assign(1, {.extra_modes = config.extra_modes(1)});
    records::File in;
    if (!in.open(run.control, records::Open::read)) return failure("Error opening POT file ");
    if (!in.read("(A72)", run.control_title)) return failure("Error reading POT file, header line");
    if (const Status status = read_formulation(in, config, run); !status.done()) return status;
    if (!read_place(in, config, model)) return failure("Error reading POT file, HBOT,XBODY,,... line");
    if (!read_integration(in, config, model)) return failure("Error reading POT file, IQUAD,ILOG,IDIAG line");
    if (model.irr > 0 && model.ilog == 0) return failure("Set ILOG = 1, when IRR > 0");
    if (const Status status = read_modes(in, run); !status.done()) return status;
    return read_waves(in, model);
}

}  // namespace gadro
