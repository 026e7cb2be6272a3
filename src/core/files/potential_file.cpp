/*
 * Writes a run and its solutions into one file of records and reads them back. Each group of
 * records is a function template over Io, so one list of fields writes with Writer and reads with
 * Reader. WRTP2F puts out the run, the echoed lines and then the solutions of each period, copied
 * from a work file. PotentialReader must be called in the same order: GETIF, RETIP2, read_echo,
 * then RDPOT1 or skip_period for each period, since the file is read straight through and GETIF
 * keeps the counts and tables that RETIP2 needs.
 */
#include "core/files/potential_file.h"

#include <algorithm>
#include <cmath>
#include <filesystem>
#include <functional>
#include <type_traits>

#include "core/hull/symmetry.h"
#include "core/run_log.h"
#include "platform/files.h"

namespace core {

namespace {

// Stands alone in the first record; GETIF refuses a file whose version is more than 1e-4 away from
// it.
constexpr real file_version = 5.5f;

// Flattens a plan into the arrays of the file, and plan_from turns them back. Modes and solutions
// count from 1 there, so that 0 can mark a place without one.
SymmetryTables tables(const SymmetryPlan& plan, int modes) {
    SymmetryTables t;
    t.images = int(plan.images.size());
    t.row_parts = int(plan.row_types.size());
    t.parts = int(plan.parts.size());
    std::copy(plan.images.begin(), plan.images.end(), t.codes.begin());
    // The row types begin at 4 however many images there are: with two images, places 2 and 3 stay
    // unused. plan_from looks for them at the same place.
    std::copy(plan.row_types.begin(), plan.row_types.end(), t.codes.begin() + 4);
    t.mode.assign(std::size_t(modes), 0);
    t.solution.assign(std::size_t(modes), 0);
    // A column of `modes` places for each of up to four parts, also when the plan has fewer.
    t.part_mode.assign(std::size_t(modes) * 4, 0);
    std::size_t component = 0;
    for (std::size_t k = 0; k < plan.parts.size(); ++k) {
        const SymmetryPart& part = plan.parts[k];
        t.types[k] = part.type;
        t.part_modes[k] = int(part.modes.size());
        // One count serves all parts, and the last part sets it. So the parts must have equally
        // many components, or plan_from would cut the packed list at the wrong places.
        t.components = int(part.components.size());
        for (int c : part.components) t.component[component++] = c;
        // With 6 modes, mode 4 as the third of part 1 (i = 2, k = 1) is stored as 5 at place 8.
        for (std::size_t i = 0; i < part.modes.size(); ++i) t.part_mode[i + k * std::size_t(modes)] = part.modes[i] + 1;
    }
    for (std::size_t s = 0; s < plan.mode.size(); ++s) t.mode[s] = plan.mode[s] + 1;
    for (std::size_t m = 0; m < plan.solution.size(); ++m) t.solution[m] = plan.solution[m] + 1;
    return t;
}

/// The place of what has this number in the file. A damaged number ends up beyond every list.
int place_of(int number) { return int(unsigned(number) - 1); }

/// Whether the solutions are numbered part by part, and the modes know their solutions.
bool solutions_follow_parts(const SymmetryPlan& plan) {
    // Rebuilds both lists from the parts and compares. Parts with modes {2, 0} and {1} need
    // plan.mode {2, 0, 1} and plan.solution {1, 2, 0}; a mode that is not solved keeps -1.
    std::vector<int> modes, solution(plan.solution.size(), -1);
    for (const SymmetryPart& part : plan.parts) modes.insert(modes.end(), part.modes.begin(), part.modes.end());
    // The modes serve as indices here, so their range must have been checked before.
    for (std::size_t s = 0; s < modes.size(); ++s) solution[modes[s]] = int(s);
    return modes == plan.mode && solution == plan.solution;
}

/// Whether each component of the incident wave belongs to one part alone.
bool components_differ(const SymmetryPlan& plan) {
    std::vector<int> all;
    for (const SymmetryPart& part : plan.parts) all.insert(all.end(), part.components.begin(), part.components.end());
    // Sorting brings equal components next to each other, where adjacent_find sees them.
    std::ranges::sort(all);
    return std::ranges::adjacent_find(all) == all.end();
}

/// False when the tables can't be those of a symmetry plan.
bool plan_from(const SymmetryTables& t, int solutions, int modes, SymmetryPlan& plan) {
    auto within = [](int value, int low, int high) { return value >= low && value <= high; };
    plan = {};
    // These extents are checked before anything is copied, since they bound the reads from the
    // fixed tables below. Two parts of two components fill the four places; two parts of four
    // would need eight and are refused.
    if (!within(t.images, 1, 4) || !within(t.row_parts, 1, 4) || !within(t.parts, 0, t.row_parts) ||
        !within(t.components, 0, 4) || !within(t.components * t.parts, 0, 4))
        return false;
    plan.images.assign(t.codes.begin(), t.codes.begin() + t.images);
    plan.row_types.assign(t.codes.begin() + 4, t.codes.begin() + 4 + t.row_parts);
    for (int k = 0; k < t.parts; ++k) {
        const auto at = std::size_t(k);
        // Keeps i + k * modes inside the four columns of part_mode.
        if (!within(t.part_modes[at], 0, modes)) return false;
        SymmetryPart part{.type = t.types[at], .modes = {}, .components = {}};
        // An unused 0 becomes -1 here, which modes_hold refuses, so a part can't claim more modes
        // than its column has.
        for (int i = 0; i < t.part_modes[at]; ++i) part.modes.push_back(place_of(t.part_mode[i + k * modes]));
        for (int i = 0; i < t.components; ++i) part.components.push_back(t.component[i + k * t.components]);
        plan.parts.push_back(part);
    }
    // GETIF has made sure that there are no more solutions than modes, which is the length of
    // t.mode.
    for (int s = 0; s < solutions; ++s) plan.mode.push_back(place_of(t.mode[s]));
    // These are not checked for range: solutions_follow_parts compares them with a list that it
    // builds itself.
    for (int s : t.solution) plan.solution.push_back(place_of(s));

    auto codes_hold = [&](const std::vector<int>& codes) {
        return std::all_of(codes.begin(), codes.end(), [&](int c) { return within(c, 1, 4); });
    };
    auto modes_hold = [&](const std::vector<int>& list) {
        return std::all_of(list.begin(), list.end(), [&](int m) { return within(m, 0, modes - 1); });
    };
    bool holds = codes_hold(plan.images) && codes_hold(plan.row_types) && modes_hold(plan.mode);
    for (const SymmetryPart& part : plan.parts)
        holds = holds && within(part.type, 1, 4) && codes_hold(part.components) && modes_hold(part.modes);
    // The ranges come first, because solutions_follow_parts indexes with the modes; && keeps it
    // from running on damaged ones.
    return holds && solutions_follow_parts(plan) && components_differ(plan);
}

/// Counts that stand in the file ahead of the arrays whose extents they are.
struct Counts {
    int panels = 0, bodies = 0, solutions = 0, modes = 0, periods = 0, headings = 0;
    int surface_panels = 1;  ///< only wave-drift damping has more
};

/// The places of the waterline sides, counted from 1 and of all bodies in a row.
struct WaterlineTables {
    std::vector<int> count, panel, side;
    int total = 0;
};

// A record is a list of fields, and a field shows its values one after the other. So one list serves both ends: the
// writer collects the values that it is shown, the reader sets them.

template <class List, class Get>
struct Each {
    List& list;
    Get get;
};
/// The same field of every element of a list.
template <class List, class Get>
Each<List, Get> each(List& list, Get get) {
    // `get` may be a pointer to a member or a function that returns a wrapper or a tuple of
    // references, as std::invoke takes either. The list is held by reference and must already have
    // its final size when a record is read.
    return {list, get};
}

/// Four points as the file has them: all x, then all y, then all z.
struct ByComponent {
    // A wrapper of its own, so that walk knows it by `points` and doesn't go through it point by
    // point.
    std::array<Vec3, 4>& points;
};

// Shows the single values of a field in the order of the file, choosing the way by what the field
// offers. What fits no other case is taken as a tuple and its parts are walked in turn:
// std::tie(b.position, b.rotation) shows x, y, z and then the rotation. Values are shown by
// reference, so that a reader can set them.
template <class Show, class Field>
void walk(Show&& show, Field&& field) {
    if constexpr (std::is_arithmetic_v<std::remove_reference_t<Field>>)
        show(field);
    else if constexpr (requires { field.values(); })
        for (auto& value : field.values()) show(value);
    else if constexpr (requires { field.get; })
        for (auto& element : field.list) walk(show, std::invoke(field.get, element));
    else if constexpr (requires { field.points; })
        for (int c = 0; c < 3; ++c)
            for (Vec3& point : field.points) show(point[c]);
    else if constexpr (requires { field.begin(); })
        for (auto& value : field) show(value);
    else
        std::apply([&](auto&... part) { (walk(show, part), ...); }, field);
}

struct Writer {
    records::File& file;

    template <class T, class... Field>
    bool record(Field&&... fields) {
        // The values are shown as T&, so a field of another type, or a constant one, does not
        // compile. That keeps an int from slipping into a record of reals.
        std::vector<T> values;
        (walk([&](T& value) { values.push_back(value); }, fields), ...);
        return bool(file.write(values));
    }
};

// Reader uses it for both types of record; an int is always finite as a double, so only reals can
// fail.
template <class T>
bool all_numbers(const std::vector<T>& values) {
    return std::ranges::all_of(values, [](T value) { return std::isfinite(double(value)); });
}

struct Reader {
    records::File& file;

    template <class T, class... Field>
    bool record(Field&&... fields) {
        // The first walk only counts, as the extent of a record follows from the fields that it is
        // to fill.
        std::size_t count = 0;
        (walk([&](T&) { ++count; }, fields), ...);
        std::vector<T> values(count);
        // The values are checked before the first field is set, so a record that fails leaves its
        // fields as they were.
        if (!file.read(values) || !all_numbers(values)) return false;
        auto from = values.begin();
        (walk([&](T& value) { value = *from++; }, fields), ...);
        return true;
    }
};

/// Records 2 to 8.
template <class Io>
bool head(Io& io, PotentialRun& model, Counts& n, SymmetryTables& plan) {
    // These records need no count from elsewhere, so GETIF can read them first and size everything
    // else by them. The && chain stops at the first record that fails.
    return io.template record<int>(n.panels, n.bodies, n.solutions, n.modes) &&
           io.template record<int>(model.iwadd, n.surface_panels) &&
           io.template record<int>(model.isx, model.isy, model.irad, model.idiff, n.periods, n.headings) &&
           io.template record<int>(plan.images, plan.codes, plan.row_parts, plan.parts, plan.types) &&
           io.template record<int>(plan.components, plan.component, plan.part_modes) &&
           io.template record<int>(model.isor, model.iquad, model.ilog, model.idiag) &&
           io.template record<real>(model.gravity, model.depth);
}

/// Records 9 to 17.
template <class Io>
bool bodies_and_waves(Io& io, PotentialRun& model, SymmetryTables& plan) {
    // When reading, GETIF must have sized the lists of bodies, waves and headings, and RETIP2 the
    // three tables of the plan; an empty list would ask for an empty record.
    std::vector<Body>& bodies = model.bodies;
    return io.template record<real>(each(bodies, &Body::length)) &&
           io.template record<int>(each(bodies, &Body::panels), each(bodies, &Body::hull_panels)) &&
           io.template record<int>(each(bodies, &Body::extra_modes)) &&
           io.template record<real>(each(bodies, [](Body& b) { return std::tie(b.position, b.rotation); })) &&
           io.template record<real>(each(model.waves, &Wave::period), each(model.waves, &Wave::k0)) &&
           io.template record<real>(each(model.headings, &Heading::degrees), each(model.headings, &Heading::sine),
                                    each(model.headings, &Heading::cosine)) &&
           io.template record<int>(plan.mode) && io.template record<int>(plan.part_mode) &&
           io.template record<int>(plan.solution);
}

/// The geometry of panels, with or without their Gauss points.
template <class Io>
bool panel_records(Io& io, std::vector<Panel>& panels, bool quadrature) {
    const bool done =
        io.template record<real>(each(panels, &Panel::xv)) && io.template record<real>(each(panels, &Panel::yv)) &&
        io.template record<real>(each(panels, &Panel::centre)) &&
        io.template record<real>(each(panels, &Panel::axes)) &&
        io.template record<real>(each(panels, &Panel::moment)) && io.template record<real>(each(panels, &Panel::side));
    // The nodes follow the other geometry and make two more records: the points, then their
    // weights.
    return done && (!quadrature || (io.template record<real>(each(panels, [](Panel& p) {
               return ByComponent{p.gauss_point};
           })) && io.template record<real>(each(panels, &Panel::gauss_weight))));
}

/// Records 18 to 29.
template <class Io>
bool panels_and_hydrostatics(Io& io, PotentialRun& model) {
    std::vector<Panel>& panels = model.panels;
    // Wave-drift damping has the Gauss points in the file even when iquad is 0; the arms below
    // follow iquad alone.
    bool done = panel_records(io, panels, model.iquad == 1 || model.iwadd == 1);
    if (model.iquad == 1)
        done = done && io.template record<real>(each(model.arms, [](auto& arms) { return ByComponent{arms}; }));
    return done && io.template record<real>(model.normals) &&
           io.template record<real>(each(model.bodies, [](Body& b) { return std::tie(b.volume, b.buoyancy); }),
                                    model.restoring) &&
           io.template record<real>(each(panels, [](Panel& p) { return std::tie(p.length, p.size2); }));
}

/// Records 30 to 33.
template <class Io>
bool waterline(Io& io, const PotentialRun& model, WaterlineTables& t) {
    // Without source strengths the file has only the number of sides for each body, and
    // waterline_from is told so by `placed`.
    if (!io.template record<int>(t.count)) return false;
    if (model.isor != 1) return true;
    if (!io.template record<int>(t.total)) return false;
    // A count that is read makes the room for the lists behind it.
    if (t.total < 0 || t.total > 4 * std::int64_t(model.panels.size())) return false;
    // For the writer the lists already have this size, and nothing changes.
    t.panel.resize(std::size_t(t.total));
    t.side.resize(std::size_t(t.total));
    return io.template record<int>(t.panel) && io.template record<int>(t.side);
}

/// Records 34 to 37.
template <class Io>
bool solver(Io& io, PotentialRun& model) {
    // These two don't stand in the model as plain integers, so they pass through local ones and
    // are set again afterwards. For the writer that only touches the copy in write_run.
    int isolve = model.solver.isolve(), packed = model.solver.packed;
    if (!io.template record<int>(isolve, packed, model.iscatt, model.irr)) return false;
    model.solver.set_isolve(isolve);
    model.solver.packed = packed == 1;
    // irr also takes values outside 1 to 3, such as that of a tank, and then the file has neither
    // list.
    if (model.irr >= 1 && model.irr <= 3) {
        model.surface_flags.resize(model.panels.size());
        model.strip.resize(model.panels.size());
        if (!io.template record<int>(model.surface_flags) || !io.template record<int>(model.strip)) return false;
    }
    return io.template record<int>(model.i2nd, model.solver.block, model.solver.last_block);
}

/// Records 38 to 58, with IWADD = 1: the partners of the symmetry parts and the places of the drift modes, which follow
/// from the plan, then the free surface and the steady flow.
template <class Io>
bool drift_records(Io& io, PotentialRun& model) {
    if (model.iwadd != 1) return true;
    // Both follow from model.plan, so a reader must have set the plan before it comes here.
    const DriftPartners partners = WDDSYM(model.plan);
    const SymmetryPlan drift = WDDMOD(model.plan);
    for (const PartnerParts* p : {&partners.x, &partners.y, &partners.xy}) {
        // A reader fills only this copy and drops it: the record is read to get past it, and the
        // partners worked out from the plan are not replaced.
        std::vector<int> numbers = p->part;
        for (int& number : numbers) ++number;
        if (!io.template record<int>(numbers)) return false;
    }
    // Drift damping is for six modes, which GETIF demands. The tables are dropped after reading,
    // like the numbers above.
    SymmetryTables t = tables(drift, 6);
    if (!io.template record<int>(t.part_modes) || !io.template record<int>(t.part_mode) ||
        !io.template record<int>(t.solution))
        return false;
    // When reading, GETIF has given these arrays their extents; without that the records would
    // have the wrong length.
    DriftFlow& flow = model.drift;
    return panel_records(io, flow.surface, true) &&
           io.template record<real>(each(flow.surface, [](Panel& p) { return std::tie(p.length, p.size2); })) &&
           io.template record<real>(flow.waterline_potential) && io.template record<real>(flow.source) &&
           io.template record<real>(flow.hull_velocity) && io.template record<real>(flow.potential) &&
           io.template record<real>(flow.velocity) && io.template record<real>(flow.curvature);
}

// Taken from the lists themselves, so that the counts agree with the arrays that the writer puts
// out after them.
Counts counts(const PotentialRun& model) {
    return {int(model.panels.size()),
            int(model.bodies.size()),
            model.plan.solutions(),
            model.modes(),
            int(model.waves.size()),
            int(model.headings.size()),
            model.iwadd == 1 ? int(model.drift.surface.size()) : 1};
}

/// Whether a file of this size can hold arrays of these extents, so that a damaged count asks for no memory.
bool plausible(const Counts& n, std::uint64_t bytes) {
    const std::uint64_t words = bytes / 4;
    // Dividing the words avoids a product that could overflow. A file of 4,000,000 bytes has
    // 1,000,000 words and so room for at most 25641 panels of 39 words.
    auto fits = [&](std::int64_t count, std::uint64_t each_takes) {
        return count >= 0 && std::uint64_t(count) <= words / each_takes;
    };
    // Numbers in the file for each panel: centre 3, axes 9, vertices 8, sides 4, moments 13, `length` and `size2`; and
    // for each body: length, panels 2, extra modes, place 4, volume 3, centre of buoyancy 3, sides in the waterline.
    constexpr std::uint64_t panel_words = 39, body_words = 15;
    // The test n.modes > 0 must stand before the calls that divide by the number of modes. The
    // last test also keeps the solutions within the table of modes.
    return fits(n.panels, panel_words) && fits(n.surface_panels, 1) && fits(n.bodies, body_words) && n.bodies > 0 &&
           fits(n.periods, 2) && fits(n.headings, 3) && n.modes > 0 && fits(n.modes, std::uint64_t(n.modes)) &&
           fits(n.panels, std::uint64_t(n.modes)) && n.solutions >= 0 && n.solutions <= n.modes;
}

/// Whether the planes x = 0 and y = 0, and what is solved of each problem, are what they can be.
bool switches_hold(const PotentialRun& model) {
    // The header lets irad and idiff be -1, 0 or 1, and one range serves all four switches.
    const std::array switches{model.isx, model.isy, model.irad, model.idiff};
    return std::ranges::all_of(switches, [](int value) { return value >= -1 && value <= 1; });
}

/// Whether the counts of the bodies make up those of the run.
bool bodies_hold(const PotentialRun& model, int modes) {
    // Summed in 64 bits, so that large counts can't wrap round to the right total.
    std::int64_t panels = 0, all_modes = 0;
    for (const Body& body : model.bodies) {
        if (body.panels < 0 || body.hull_panels < 0 || body.hull_panels > body.panels || body.extra_modes < 0 ||
            body.extra_modes > modes)
            return false;
        panels += body.panels;
        all_modes += body.modes();
    }
    return panels == std::int64_t(model.panels.size()) && all_modes == modes;
}

// Strings the sides of all bodies together; only the counts tell where a body begins. With 2 and 3
// sides the second body's begin at place 2. Panels are numbered within their own body.
WaterlineTables tables(const std::vector<Body>& bodies) {
    WaterlineTables t;
    for (const Body& body : bodies) {
        t.count.push_back(int(body.waterline.size()));
        for (const WaterlineSide& side : body.waterline) {
            t.panel.push_back(side.panel + 1);
            t.side.push_back(side.side + 1);
        }
    }
    t.total = int(t.panel.size());
    return t;
}

/// `placed`: the tables have not only the number of the sides.
bool waterline_from(const WaterlineTables& t, bool placed, std::vector<Body>& bodies) {
    // Runs on through all bodies, as their sides stand in one row.
    std::size_t at = 0;
    for (std::size_t b = 0; b < bodies.size(); ++b) {
        Body& body = bodies[b];
        if (t.count[b] < 0 || t.count[b] > body.panels) return false;
        body.waterline.assign(std::size_t(t.count[b]), {});
        // Only the number is known then, and the sides keep their default values.
        if (!placed) continue;
        // The counts and the length of the list come from different records and may disagree; this
        // keeps the loop inside the list.
        if (at + body.waterline.size() > t.panel.size()) return false;
        for (WaterlineSide& side : body.waterline) {
            side = {place_of(t.panel[at]), place_of(t.side[at])};
            if (side.panel < 0 || side.panel >= body.panels || side.side < 0 || side.side > 3) return false;
            ++at;
        }
    }
    return true;
}

/// The arrays of one problem in a period, in the order of the file.
template <class Solution, class Transfer>
IoStatus transfer(Solution& solution, bool source, Transfer record) {
    // `record` reads, writes or skips one array, so these functions settle the order for all three
    // uses. After a failure no further array is touched.
    IoStatus status = record(solution.potential);
    if (status && source) status = record(solution.source);
    if (status && source) status = record(solution.velocity);
    return status;
}

/// The same with wave-drift damping: WRWDDP for the writer, RWDPOT for the reader.
template <class AllSolutions, class Transfer>
IoStatus transfer_drift(AllSolutions& solutions, const PotentialRun& model, Transfer record) {
    auto& drift = solutions.drift;
    IoStatus status;
    // Passes the arrays to `record` from left to right; once one has failed the others are passed
    // over and the first failure is kept.
    const auto next = [&](auto&... arrays) { ((status = status ? record(arrays) : status), ...); };
    const auto changes = [&](auto& c) { next(c.K, c.moving[0], c.moving[1], c.moving[2]); };
    if (model.radiation()) {
        // The sources are there in any case, as wave-drift damping needs isor at 1.
        status = transfer(solutions.radiation, true, record);
        changes(drift.radiation);
        auto& surface = drift.radiation_surface;
        next(surface.from_potentials, surface.potential, surface.curvature);
    }
    if (status && model.diffraction()) {
        status = transfer(solutions.diffraction, true, record);
        changes(drift.diffraction);
        next(drift.turned.velocity, drift.turned.potential, drift.turned.source, drift.turned_K);
        auto& surface = drift.diffraction_surface;
        next(surface.from_potentials, surface.potential, surface.turned, surface.curvature, surface.turned_curvature);
    }
    return status;
}

template <class AllSolutions, class Transfer>
IoStatus transfer(AllSolutions& solutions, const PotentialRun& model, Transfer record) {
    // With wave-drift damping more arrays stand between those of radiation and diffraction, so the
    // plain order below would not fit.
    if (model.iwadd == 1) return transfer_drift(solutions, model, record);
    IoStatus status;
    if (model.radiation()) status = transfer(solutions.radiation, model.isor == 1, record);
    if (status && model.diffraction()) status = transfer(solutions.diffraction, model.isor == 1, record);
    return status;
}

// Fills the arrays by the extents they have, so `solutions` must have been allocated for this
// model.
IoStatus read_period(records::File& file, const PotentialRun& model, PeriodSolutions& solutions) {
    return transfer(solutions, model, [&](Matrix<cplx>& array) { return file.read(array.values()); });
}

bool write_run(records::File& file, const PotentialRun& model) {
    PotentialRun copy = model;  // the list of fields is one for both ends, and a reader sets them
    Writer io{file};
    Counts n = counts(model);
    SymmetryTables plan = tables(model.plan, n.modes);
    WaterlineTables sides = tables(model.bodies);
    // GETIF and RETIP2 take the records in this order, so a group that moves here must move there
    // too.
    return file.write(file_version) && head(io, copy, n, plan) && bodies_and_waves(io, copy, plan) &&
           panels_and_hydrostatics(io, copy) && waterline(io, copy, sides) && solver(io, copy) &&
           drift_records(io, copy);
}

// The stage tells which call gave up: 1 for GETIF, 2 for RETIP2.
Status damaged(int stage) { return failure(" Error reading .P2F file, subroutine GETIF", stage); }

}  // namespace

// Writes the arrays of one period. WRTP2F uses it for the finished file and reads its work file in
// the same order.
IoStatus STOPER(records::File& file, const PotentialRun& model, const PeriodSolutions& solutions) {
    return transfer(solutions, model,
                    [&](const Matrix<cplx>& array) -> IoStatus { return file.write(array.values()); });
}

Status WRTP2F(const std::string& path, const PotentialRun& model, const std::vector<std::string>& echo,
              records::File& periods) {
    records::File file;
    // A file that is there belongs to another run in this folder.
    if (!file.open(path, records::Open::fresh, records::Form::records))
        return failure("Unable to create the potential file " + path);
    // From here until the file is closed an interruption would leave half a file, so it is
    // registered for removal; the empty list further down takes that back.
    platform::remove_when_interrupted({path});
    bool whole = write_run(file, model);
    auto echo_line = [&](std::string line) {
        // read_echo expects 72 characters, so a short line is filled with blanks and a longer one
        // is cut.
        line.resize(72, ' ');
        return bool(file.write(line));
    };
    for (const std::string& line : echo) whole = whole && echo_line(line);
    // Filled with blanks, this becomes the line that begins with an asterisk and a blank, at which
    // read_echo stops.
    whole = whole && echo_line("*");

    // One set of arrays serves all periods in turn, so memory is needed for a single period,
    // however many there are.
    PeriodSolutions solutions;
    // The work file is read from its beginning, wherever it was left.
    whole = whole && allocate(solutions, model) && periods.rewind();
    for (std::size_t i = 0; whole && i < model.waves.size(); ++i)
        whole = read_period(periods, model, solutions) && STOPER(file, model, solutions);
    // close stands first so that it also runs after a failure; the file must be closed before it
    // is removed, and closing can itself fail.
    whole = file.close() && whole;
    platform::remove_when_interrupted({});
    if (whole) return {};

    std::error_code ignored;
    std::filesystem::remove(path, ignored);
    return failure("Unable to write the potential file, which has been removed");
}

Status PotentialReader::GETIF(PotentialRun& model) {
    real version = 0;
    if (!file_.read(version)) return damaged(1);
    // Written as a negation so that a version that is NaN is refused, too.
    if (!(std::abs(version - file_version) <= 1e-4f)) {
        const real tenfold = 10 * version;  // in single precision: 5.6 must show as 56
        // The bound keeps the conversion to int within its range; NaN fails the comparison and
        // shows as 0.
        ERRMSG(" Different version from P2F: IVER=", std::abs(tenfold) < 1e9f ? int(tenfold) : 0);
        return damaged(1);
    }
    Reader io{file_};
    Counts n;
    std::error_code error;
    // The size of the file is the measure for plausible, and must be known before memory is asked
    // for.
    const auto bytes = std::filesystem::file_size(file_.path(), error);
    if (!head(io, model, n, tables_) || error || !plausible(n, bytes) || !switches_hold(model)) return damaged(1);
    if (!allocate(model, n.panels, n.modes)) return failure("Unable to allocate arrays for getif2");

    // RETIP2 sizes its tables by these, as the model has no solutions yet.
    modes_ = n.modes;
    solutions_ = n.solutions;
    // The records of RETIP2 fill elements that exist, so each list gets its length here.
    model.bodies.assign(std::size_t(n.bodies), {});
    model.waves.assign(std::size_t(n.periods), {});
    model.headings.assign(std::size_t(n.headings), {});
    if (model.iwadd != 1) return {};
    // Nothing else of wave-drift damping is written or can be taken up.
    if (n.modes != 6 || n.bodies != 1 || n.surface_panels < 1 || model.isor != 1 || model.walls()) return damaged(1);
    model.drift.surface.assign(std::size_t(n.surface_panels), {});
    return model.drift.allocate(n.panels) ? Status{} : failure("Insufficient memory to allocate arrays in RETIP2");
}

Status PotentialReader::RETIP2(PotentialRun& model) {
    Reader io{file_};
    const auto modes = std::size_t(modes_);
    // The lengths must be those that the writer gave its tables, as they decide how long the
    // records are taken to be.
    tables_.mode.assign(modes, 0);
    tables_.solution.assign(modes, 0);
    tables_.part_mode.assign(4 * modes, 0);
    // The order matters: the tables must be read before plan_from can check them, and the bodies
    // before their counts are compared with those of the run.
    if (!bodies_and_waves(io, model, tables_) || !plan_from(tables_, solutions_, modes_, model.plan) ||
        !bodies_hold(model, modes_))
        return damaged(2);

    WaterlineTables sides;
    // One place for each body; the other two lists get their size from the total in the file.
    sides.count.resize(model.bodies.size());
    if (!panels_and_hydrostatics(io, model) || !waterline(io, model, sides) || !solver(io, model)) return damaged(2);
    if (model.iwadd == 1 && model.plan.parts.size() != model.plan.row_types.size()) return damaged(2);
    // Comes after the plan has been set, since drift_records works out its partners and drift
    // modes from it.
    if (!drift_records(io, model)) return damaged(2);
    std::vector<LidPanel> strips;
    if (!waterline_from(sides, model.isor == 1, model.bodies) || !follow_strips(model, strips)) return damaged(2);
    for (Wave& wave : model.waves) {
        // K and the depth are not in the file and are worked out again. The length is that of the
        // first body, which exists because plausible refuses a file without bodies.
        wave.K = deep_water_number(wave.period, model.bodies[0].length, model.gravity);
        wave.depth = model.depth;
    }
    return {};
}

Status PotentialReader::read_echo(std::vector<std::string>& lines) {
    lines.clear();
    for (;;) {
        // The length of the string tells how many characters to read, so it is set anew for each
        // line.
        std::string line(72, ' ');
        if (!file_.read(line)) return failure("Error reading header from P2F file ");
        // A period that is too long for its field begins its line with asterisks, too.
        if (line.starts_with("* ")) return {};
        // The closing line is not added; after it the file stands at the first period.
        lines.push_back(line);
    }
}

namespace {

Status found(IoStatus status, const PotentialRun& model) {
    if (status) return {};
    return failure(model.iwadd == 1 ? "Unable to read potentials in RWDPOT" : "Unable to read potentials in .P2F file");
}

}  // namespace

// Reads the next period into arrays that the caller has allocated for this model. Nothing tells
// which period it is, so the caller must keep count.
Status PotentialReader::RDPOT1(const PotentialRun& model, PeriodSolutions& solutions) {
    const auto read = [&](Matrix<cplx>& array) {
        const IoStatus status = file_.read(array.values());
        // A record that was read whole still fails if it holds infinity or NaN; a failure of the
        // read itself is passed on.
        return status && !all_finite(array.values()) ? IoStatus{records::io::not_a_number} : status;
    };
    return found(transfer(solutions, model, read), model);
}

Status PotentialReader::skip_period(const PotentialRun& model) {
    // Stays empty: it only lets transfer go through the same arrays as RDPOT1, with one skip for
    // each, so that the next call finds the following period.
    PeriodSolutions solutions;
    return found(transfer(solutions, model, [&](Matrix<cplx>&) { return file_.skip(); }), model);
}

}  // namespace core
