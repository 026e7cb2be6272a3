// What later steps read of the panel model: the geometry of each panel, the hydrostatics of each body, the waterline.
#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

#include "base/modes.h"
#include "core/hull/hydrostatics.h"
#include "core/hull/panel_list.h"
#include "korva/input/check_report.h"
#include "korva/input/control/control_records.h"
#include "korva/input/panels/panel_model.h"
#include "korva/store/body_axes.h"
#include "korva/store/limits.h"
#include "korva/store/options.h"
#include "korva/store/report.h"
#include "korva/store/run_data.h"
#include "numerics/complex_amplitudes.h"

namespace korva {

namespace {

using Values = std::vector<real>;

void append(Values& values, std::span<const real> more) { values.insert(values.end(), more.begin(), more.end()); }

/// The arrays of all panels, each as one record, panel by panel.
struct PanelArrays {
    Values vertices, lengths, axes, weights, points, sides, moments, normals, levers, centres, local_x, local_y;

    // Each panel gives twelve values: the x of its four vertices, then the four y, then the four
    // z. HYDGEO passes the model's own vertices, which core::place does not move.
    void add_vertices(const core::PanelVertices& vertex) {
        for (int c = 0; c < 3; ++c)
            for (const Vec3& v : vertex) vertices.push_back(v[c]);
    }

    /// What stands in the axes of the body.
    void add_shape(const core::Panel& panel, int body) {
        // The order of the stored moments: by powers of y, and of x within them. A place for the pure y term stays 0.
        constexpr int order[] = {1, 4, 8, -1, 2, 5, 9, 3, 6, 10, 7, 11, 12};
        // The area and the zero stand before the thirteen places of `order` and make fifteen
        // values a panel: five without y, then four, three, two and one as the power of y rises to
        // 4.
        moments.push_back(panel.area());
        moments.push_back(0);
        for (int i : order) moments.push_back(i < 0 ? 0 : panel.moment[i]);

        // `measure` picks the diagonal or the area as the panel size by the same test, so the two
        // must change together. Without the diagonal the stored length is 1.
        const bool by_diagonal = INTCOM(Integer::panel_size) >= 1;
        lengths.push_back(by_diagonal ? panel.length : 1);
        lengths.push_back(std::sqrt(panel.size2));
        append(weights, panel.gauss_weight);
        append(sides, panel.side);
        append(local_x, panel.xv);
        append(local_y, panel.yv);

        // Six places for every possible body, zero but for the panel's own. With `body` counted
        // from 0, a panel of the second body fills places 6 to 11. `body` must stay below
        // most_bodies, or the copy runs past the array.
        std::array<real, 6 * most_bodies> normal{};
        std::ranges::copy(core::rigid_normals(panel.centre, panel.normal()).a, normal.begin() + 6 * body);
        append(normals, normal);
        // The lever of a Gauss point is taken about the body's origin, so this has to run before
        // core::place moves the panel. The x components of the points come first, then y, then z.
        for (int c = 0; c < 3; ++c)
            for (const Vec3& point : panel.gauss_point) levers.push_back(cross(point, panel.normal())[c]);
    }

    /// What stands in the axes of all bodies.
    void add_place(const core::Panel& panel) {
        append(axes, panel.axes.a);
        append(centres, panel.centre.a);
        for (int c = 0; c < 3; ++c)
            for (const Vec3& point : panel.gauss_point) points.push_back(point[c]);
    }

    Status store() const {
        const std::pair<Record, const Values*> records[] = {
            {Record::panel_vertices, &vertices}, {Record::panel_lengths, &lengths}, {Record::panel_axes, &axes},
            {Record::panel_weights, &weights},   {Record::panel_points, &points},   {Record::panel_sides, &sides},
            {Record::panel_moments, &moments},   {Record::panel_normals, &normals}, {Record::panel_levers, &levers},
            {Record::panel_centres, &centres},   {Record::panel_corners, &local_x}};
        for (const auto& [record, values] : records)
            if (Status s = PGHYD(Put::create, record, {1}, *values); !s.done()) return s;
        // The y of the corners shares its record type with the x and differs in the key, 2 against
        // 1. The table above stores everything under 1, so this one is written apart.
        return PGHYD(Put::create, Record::panel_corners, {2}, local_y);
    }
};

/// Where a body stands: its origin in metres and its heading in degrees.
std::array<real, 4> origin_of(int body) {
    // Bodies count from 1 here, unlike the index that add_shape gets. The last column of the
    // matrix holds the origin; the first, the direction of the body's x axis, gives the heading.
    const Mat4 m = body_to_global(body);
    // What rounding leaves of a whole turn, or of no shift, would cost the hull its planes of symmetry.
    const auto exact = [](real value, real rounding) { return std::abs(value) < rounding ? 0 : value; };
    const real shift = REACOM(Real::tolerance), turn = 1e-4f;
    // The height passes untouched, since the planes of symmetry are upright and do not depend on
    // it. A heading of 0.00003 degrees becomes 0, while 0.01 stays.
    return {exact(m(0, 3), shift), exact(m(1, 3), shift), m(2, 3),
            exact(numerics::PHSANG(m(1, 0), m(0, 0)) * 180 / 3.1415927f, turn)};
}

core::Placement placement_of(const PanelBody& body, const std::array<real, 4>& origin) {
    // The panels are in units of this length, so the origin must be divided by it: 100 m with a
    // length of 50 gives 2. The heading stays in degrees, and negative mirror codes become 0.
    const real length = REACOM(Real::length);
    return {.isx = std::max(body.isx, 0),
            .isy = std::max(body.isy, 0),
            .position = {{origin[0] / length, origin[1] / length, origin[2] / length}},
            .rotation = origin[3]};
}

/// Of all panels and their mirror images.
real wetted_area(const PanelBody& body, std::span<const core::Panel> panels) {
    real area = 0;
    for (const core::Panel& panel : panels) area += panel.area();
    // Each plane of symmetry doubles the sum, so a quarter hull with 0.5 of panel area counts as
    // 2. Other plane codes leave it alone.
    for (const int plane : {body.isx, body.isy})
        if (plane == core::MirrorPlane::symmetry) area *= 2;
    return area;
}

/// Largest extent of a body along an axis, with its mirror images.
real extent_of(const PanelModel& model, const PanelBody& body) {
    if (body.count == 0) return 0;
    Vec3 least = model.panels[body.first].vertices[0], largest = least;
    for (const core::PanelVertices& panel : model.vertices_of(body))
        for (const Vec3& vertex : panel)
            for (int c = 0; c < 3; ++c) {
                // Only x and y can be mirrored. On a mirrored axis a vertex counts on both sides:
                // a half hull from y = 0 to 0.2 gets the extent 0.4.
                const bool mirrored = c < 2 && (c == 0 ? body.isx : body.isy) == core::MirrorPlane::symmetry;
                least[c] = std::min(least[c], mirrored ? -std::abs(vertex[c]) : vertex[c]);
                largest[c] = std::max(largest[c], mirrored ? std::abs(vertex[c]) : vertex[c]);
            }
    return std::ranges::max((largest - least).a);
}

/// Results go astray when all panels are tiny beside L, or beside how far they stand from the origin: map coordinates
/// leave single precision nothing for the panels. `centres` are along the common axes.
void warn_of_lengths(const PanelModel& model, std::span<const real> centres, Findings& found) {
    constexpr real most = 10, farthest = 1000;
    real extent = 0, distance = 0;
    for (const PanelBody& body : model.bodies) extent = std::max(extent, extent_of(model, body));
    for (std::size_t i = 0; i < centres.size(); i += 3)
        distance = std::max(distance, std::hypot(centres[i], centres[i + 1]));
    // Extents are in units of the characteristic length. An extent of 0.08 means a length of 12.5
    // times the hull, and 10 * 0.08 = 0.8 falls below 1.
    if (most * extent < 1)
        print_warning(found,
                      "THE CHARACTERISTIC LENGTH IS ABOVE TEN TIMES THE HULL'S LARGEST EXTENT. RESULTS MAY SUFFER.");
    if (distance > farthest * extent)
        print_warning(found,
                      "THE HULL STANDS ABOVE 1000 TIMES ITS LARGEST EXTENT FROM THE ORIGIN, AND ROUNDING SPOILS THE "
                      "RESULTS. MOVE IT NEARER.");
}

void report_no_area(const BasicPanel& panel, int index, Findings& found) {
    model_error(found, {"*** " + number(panel.source.superelement, 6) + number(panel.source.occurrence, 10) +
                        number(panel.source.element, 10) + number(index, 8) +
                        "  ERROR: GERATED PANEL HAS ZERO AREA. PANEL GENERATION IS STOPPED."});
}

/// A line of the panel geometry's own messages, with the panel's number.
void tell(std::string_view text, int panel) {
    empty_lines(1);
    // A number of 0 means a message without one. Up to 9999 the width is the count of digits, so
    // 42 takes two places right behind the text.
    title(std::string(text) + (panel ? number(panel, panel < 10000 ? int(std::to_string(panel).size()) : 5) : ""));
    if (panel) empty_lines(1);
}

Status store_elements(const PanelModel& model) {
    for (std::size_t i = 0; i < model.panels.size(); ++i) {
        const PanelSource& source = model.panels[i].source;
        // The first word stays 0. The three that name the element must keep this order, because
        // number_panels looks them up as one triplet.
        const std::array<real, panel_element::words> record{0, real(source.superelement), real(source.occurrence),
                                                            real(source.element), real(model.panels[i].corners)};
        if (Status s = PGHYD(Put::create, Record::panel_elements, {int(i) + 1}, record); !s.done()) return s;
    }
    return {};
}

/// The sides of each body's panels that lie in the still-water plane, for drift forces.
Status store_waterline(const PanelModel& model, const Values& origins) {
    Values panels, sides;
    std::vector<int> counts;
    for (std::size_t b = 0; b < model.bodies.size(); ++b) {
        // The water lies at height 0 of the common axes, so in the body's axes its level is minus
        // the height of the origin, in units of the length: an origin at -10 m with a length of
        // 100 gives 0.1.
        const core::Waterline line =
            core::FSVERT(model.vertices_of(model.bodies[b]), -origins[4 * b + 2] / REACOM(Real::length));
        if (line.corner >= 0) tell("Three vertices are on the waterline, panel I=", line.corner + 1);
        if (line.flat >= 0) tell("Four vertices are on the waterline, panel I=", line.flat + 1);
        counts.push_back(int(line.sides.size()));
        for (const core::WaterlineSide& side : line.sides) {
            // FSVERT sees the panels of one body, so these numbers start again from 1 with the
            // next body. The counts are needed to tell which entries belong to which body.
            panels.push_back(real(side.panel + 1));
            sides.push_back(real(side.side + 1));
        }
    }
    if (Status s = ININTC(Integer::waterline_panels, int(panels.size())); !s.done()) return s;
    if (Status s = INIARC(IntegerRow::waterline_panels, counts); !s.done()) return s;
    if (Status s = PGHYD(Put::create, Record::waterline_panels, {1}, panels); !s.done()) return s;
    return PGHYD(Put::create, Record::waterline_sides, {1}, sides);
}

Status store_hydrostatics(const PanelBody& body, int b, const core::Hydrostatics& at_rest, real wetted_area) {
    using namespace modes;
    std::array<real, hydrostatics::words> record{};
    const std::span<const int> models = IARCOM(IntegerRow::panel_models);
    const Mat6& c = at_rest.restoring;
    // Volume times the height of the centre of buoyancy: the part of the roll and pitch restoring
    // terms that does not come from the waterplane.
    const real lift = at_rest.volume * at_rest.buoyancy[2];
    record[hydrostatics::model] = b <= int(models.size()) ? real(models[b - 1]) : 0;
    record[hydrostatics::superelements] = real(body.superelements);
    record[hydrostatics::panels] = real(body.count);
    record[hydrostatics::volume] = at_rest.volume;
    for (int i = 0; i < 3; ++i) {
        record[hydrostatics::volume_moment + i] = at_rest.volume * at_rest.buoyancy[i];
        record[hydrostatics::volumes + i] = at_rest.estimates[i];
    }
    // The area, the first moments in x and y, then the moments of x squared, y squared and xy. The
    // minus signs undo those of the pitch couplings. A pitch term of 0.5 with volume 2 and
    // buoyancy at -0.1 leaves 0.5 + 0.2 = 0.7 for the waterplane.
    const real waterplane[] = {c(heave, heave),        -c(heave, pitch),     c(heave, roll),
                               c(pitch, pitch) - lift, c(roll, roll) - lift, -c(roll, pitch)};
    std::ranges::copy(waterplane, record.begin() + hydrostatics::waterplane);
    record[hydrostatics::wetted_area] = wetted_area;
    return PGHYD(Put::create, Record::panel_hydrostatics, {b}, record);
}

void count_line(std::string_view text, int count) {
    std::string dotted(text);
    // Dots up to 97 characters line up the colons, and a longer text would be cut. The longest
    // text of print_counts has exactly 97 and gets no dots.
    dotted.resize(97, '.');
    print_file().write("(8X,A,A,I6)", dotted, ":", count);
}

Status store_totals(const PanelModel& model, const Values& volumes) {
    std::vector<int> counts;
    // TRFHRU finds the first panel of a body by adding up these counts, so they must follow the
    // order of the panels in the model.
    for (const PanelBody& body : model.bodies) counts.push_back(body.count);
    if (Status s = INARRC(RealRow::displacements, volumes); !s.done()) return s;
    if (Status s = ININTC(Integer::panels, int(model.panels.size())); !s.done()) return s;
    return INIARC(IntegerRow::body_panels, counts);
}

}  // namespace

void print_counts(std::string_view where, const PanelBody& body, bool of_tank) {
    const ElementCounts& n = body.elements;
    const auto positive = [](std::string_view text, int count) {
        if (count > 0) count_line(text, count);
    };
    empty_lines(1);
    title("    SUMMARY" + std::string(where));
    count_line("NUMBER OF BASIC PANELS GENERATED ", body.count);
    positive(of_tank ? "NUMBER OF PANELS FROM MODIFYING AND SPLITTING ELEMENTS AT THE STILL WATER LINE IN THE TANK "
                     : "NUMBER OF PANELS FROM MODIFYING ELEMENTS AT THE STILL WATER LINE OR AT THE SEA BED ",
             n.modified);
    positive("NUMBER OF PANELS FROM MODIFYING AND SPLITTING ELEMENTS AT THE STILL WATER LINE OR AT THE SEA BED ",
             n.split);
    if (PanelInput{INTCOM(Integer::panel_input)} != PanelInput::panel_file)
        count_line("NUMBER OF ELEMENTS ENCOUNTERED IN THE GIVEN INPUT MODEL ", n.elements);
    positive("NUMBER OF DRY ELEMENTS WITH DEFINED HYDRO-PRESSURE ", n.dry);
    positive("NUMBER OF ERRONEOUS ELEMENTS WITH DEFINED HYDRO-PRESSURE ", n.erroneous);
    positive("NUMBER OF ELEMENTS OF UNRECOGNICED TYPE ", n.unrecognised);
}

bool measure(std::span<const BasicPanel> basic, int first, std::vector<core::Panel>& panels, Findings& found) {
    const core::PanelSize size = INTCOM(Integer::panel_size) >= 1 ? core::PanelSize::diagonal : core::PanelSize::area;
    for (std::size_t i = 0; i < basic.size(); ++i) {
        const int number = first + int(i);
        // The panel is added before it is checked, so after a rejection the vector ends with one
        // that must not be used. HYDGEO then drops the whole vector.
        const core::PanelCheck check = core::PANGEO(basic[i].vertices, size, panels.emplace_back());
        if (check.rejected()) {
            empty_lines(1);
            title("*** ERROR ***");
        }
        core::report(check, number, tell);
        if (!check.rejected()) continue;
        // A panel without area is reported with its source element. For other rejections
        // core::report has spoken above, and the error is just counted here. Either way the first
        // rejected panel ends the work.
        if (check.no_area)
            report_no_area(basic[i], number, found);
        else
            ++found.model_errors;
        return false;
    }
    return true;
}

// Each body is measured in its own axes and then placed among the others. The records are written
// after that loop, so a rejected panel ends the step before any of them is stored.
Status HYDGEO(const PanelModel& model, Findings& found) {
    PanelArrays arrays;
    Values origins, volumes, wetted_areas;
    std::vector<core::Hydrostatics> at_rest;
    for (std::size_t b = 0; b < model.bodies.size(); ++b) {
        const PanelBody& body = model.bodies[b];
        const std::array<real, 4> origin = origin_of(int(b) + 1);
        append(origins, origin);
        std::vector<core::Panel> panels;
        if (!measure(std::span(model.panels).subspan(body.first, body.count), body.first + 1, panels, found)) {
            tell("Unable to compute geometric quantities for body N=", int(b) + 1);
            return {1};
        }

        const core::Placement placement = placement_of(body, origin);
        wetted_areas.push_back(wetted_area(body, panels));
        // An area to the power 1.5 grows like a volume, so the limit keeps its meaning at any
        // scale: an area of 4 gives 8, and a limit of 8e-6.
        const real least = 1e-6f * std::pow(wetted_areas.back(), 1.5f);
        at_rest.push_back(core::integrate_hydrostatics(panels, placement, {.sides_only = false, .least = least}));
        // Too small a volume brings a message but does not stop the step, and the volume is stored
        // as it came out.
        if (!at_rest.back().sound) tell(" Error in panel data: volume too small ", 0);
        volumes.push_back(at_rest.back().volume);
        // Shapes must be gathered before core::place below takes the panels to the common axes,
        // and places after it.
        for (int i = 0; i < body.count; ++i) {
            arrays.add_vertices(model.panels[body.first + i].vertices);
            arrays.add_shape(panels[i], int(b));
        }
        core::place(panels, placement);
        for (const core::Panel& panel : panels) arrays.add_place(panel);
    }

    warn_of_lengths(model, arrays.centres, found);
    if (LOGCOM(Option::drift))
        if (Status s = store_waterline(model, origins); !s.done()) return s;
    if (Status s = store_elements(model); !s.done()) return s;
    if (Status s = arrays.store(); !s.done()) return s;
    // Bodies that are not there get zeros, which gives the record the same length whatever their
    // number.
    origins.resize(4 * most_bodies);
    if (Status s = PGHYD(Put::create, Record::body_origins, {1}, origins); !s.done()) return s;
    for (std::size_t b = 0; b < model.bodies.size(); ++b) {
        if (Status s = store_hydrostatics(model.bodies[b], int(b) + 1, at_rest[b], wetted_areas[b]); !s.done())
            return s;
        print_counts(" FROM THE PANEL MODEL GENERATOR FOR BODY NUMBER :" + number(int(b) + 1), model.bodies[b]);
    }
    return store_totals(model, volumes);
}

}  // namespace korva
