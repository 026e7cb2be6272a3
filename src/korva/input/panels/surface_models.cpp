// Models of the water's surface: its panels around the hull, and points on it where results are wanted.
#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <numbers>
#include <sstream>

#include "core/files/free_surface_file.h"
#include "core/hull/panel_list.h"
#include "core/hull/symmetry.h"
#include "datamanager/results/results.h"
#include "frame/messages.h"
#include "interfacefile/element_faces.h"
#include "interfacefile/model.h"
#include "korva/input/check_report.h"
#include "korva/input/control/control_records.h"
#include "korva/input/steps.h"
#include "korva/store/body_axes.h"
#include "korva/store/limits.h"
#include "korva/store/model_databases.h"
#include "korva/store/options.h"
#include "korva/store/report.h"
#include "korva/store/run_block.h"
#include "korva/store/run_data.h"
#include "korva/subprograms/force_input.h"
#include "korva/subprograms/hull_panels.h"
#include "korva/subprograms/solved_problems.h"
#include "numerics/waves.h"

namespace korva {

namespace {

using SurfaceRecord = std::array<real, free_surface::words>;

// With any other source ENVINF leaves the stored record as it is, and a second-order run is warned
// that the surface integral is left out.
bool has_panels(SurfaceSource source) {
    return source == SurfaceSource::finite_elements || source == SurfaceSource::panel_file;
}

// The surface around the hull -----------------------------------------------------------------------------------------

Status add_panels(int element, std::vector<core::PanelVertices>& panels) {
    const int code = interfacefile::GEOBEU(element);
    // Elements with code 0 are no part of the surface and are passed over without a message.
    if (code == 0) return {};
    const interfacefile::Element data = interfacefile::GEOELE(element);
    const int type = std::abs(data.type);
    interfacefile::MarkedFaces faces;
    if (interfacefile::LOACON(type, data.nodes, code, faces).failed())
        return frame::refused({"ENVINF: Illegal element type used to define a panel",
                               "        in the free surface model, IELTYP = $$$$   "},
                              {type});
    for (const interfacefile::ElementFace& face : faces) {
        // A 0 in the fourth place means a face with three corners. It is refused, because a panel
        // here takes four nodes.
        if (face.corner[3] == 0)
            return frame::refused(
                {"ENVINF: Illegal number of vertices in panel", "        no. $$$$$$$$ in the free surface model "},
                {data.external_number});
        core::PanelVertices& panel = panels.emplace_back();
        for (std::size_t k = 0; k < 4; ++k) panel[k] = interfacefile::GEONOD(face.corner[k]).at;
    }
    return {};
}

Status read_surface_model(std::vector<core::PanelVertices>& panels) {
    print_file().write("(A)", "     THE FOLLOWING INPUT INTERFACE FILE FOR THE SURFACE");
    print_file().write("(2A)", " MODEL IS READ:", RUNCOM.free_surface_file);
    if (GMX9K4(0, Model::free_surface).failed()) return frame::refused({"Called from subroutine ENVINF"});
    interfacefile::GEOLLC(interfacefile::sea_load_case);
    for (int type = 1; type <= interfacefile::GEOCSE(); ++type) {
        const interfacefile::SuperelementType superelement = interfacefile::GEOSEL(type);
        for (int occurrence = 1; occurrence <= superelement.occurrences; ++occurrence) {
            // GEOCUR picks the superelement and occurrence that the element calls in add_panels
            // refer to, so it must come before them. A superelement that occurs twice adds its
            // panels once for each occurrence.
            interfacefile::GEOCUR(type, occurrence);
            for (int element = 1; element <= superelement.elements; ++element)
                if (Status s = add_panels(element, panels); !s.done()) return s;
        }
    }
    return {};
}

/// Two waves and the free wave of their sum frequency.
struct SumPair {
    int first = 0, second = 0;  ///< waves of the run, from 1
    std::array<real, 3> wave_numbers{};

    // The sum grows as the waves get shorter. In deep water two equal waves of 0.04 have a free
    // wave of 0.16, since twice the frequency means four times the wave number, and the sum is
    // 0.24.
    real shortness() const { return wave_numbers[0] + wave_numbers[1] + wave_numbers[2]; }
    real larger_given() const { return std::max(wave_numbers[0], wave_numbers[1]); }
};

/// The pairs that are wanted; of all pairs those of a wave with itself, for these include the shortest.
std::vector<SumPair> sum_pairs() {
    const std::span<const real> k = ARRCOM(RealRow::wave_numbers), omega = ARRCOM(RealRow::frequencies);
    std::vector<SumPair> pairs;
    const auto take = [&](int first, int second) {
        // The tests for a place below 1 come first and keep it from the lookups, which count from
        // 1. A pair is also dropped when either wave has no panel results.
        if (first < 1 || second < 1 || !has_panel_results(first) || !has_panel_results(second)) return;
        const real sum = omega[first - 1] + omega[second - 1];
        // The free wave gets its number from the sum frequency and the depth, so it is not simply
        // the sum of the two given wave numbers.
        const numerics::WaveMeasures wave =
            numerics::WAVCNV(sum, numerics::WaveMeasure::frequency, REACOM(Real::depth), REACOM(Real::gravity), 1e-6f);
        pairs.push_back({first, second, {k[first - 1], k[second - 1], wave.k}});
    };
    // Any other setting leaves the list empty, and check_resolution then returns at once.
    const WantedPairs wanted{INTCOM(Integer::sum_waves)};
    if (wanted == WantedPairs::all)
        for (int wave = 1; wave <= INTCOM(Integer::waves); ++wave) take(wave, wave);
    else if (wanted == WantedPairs::listed)
        for (const ControlRecord& pair : controls(Card::HYD2WSUM))
            take(place_of_wave(pair.whole(3)), place_of_wave(pair.whole(4)));
    return pairs;
}

void check_resolution(const core::SurfaceHead& head, std::span<const core::PanelVertices> panels, Findings& found) {
    const std::vector<SumPair> pairs = sum_pairs();
    // Both searches for a maximum below need at least one pair, so this return must stay ahead of
    // them.
    if (pairs.empty() || !solves_second_potential()) return;
    // The step of the annuli is raised by any panel that reaches farther outwards, so the coarsest
    // part of the surface decides.
    real step = head.annuli.radial_step();
    for (const core::PanelVertices& panel : panels) step = std::max(step, core::radial_extent(panel));
    // The permitted step is most_turn divided by the sum of the wave numbers, so the pair with the
    // largest sum asks for the finest surface and stands for the others.
    if (const SumPair pair = std::ranges::max(pairs, {}, &SumPair::shortness);
        !core::resolves(step, pair.wave_numbers)) {
        print_warning(
            found, "THE FREE SURFACE MODEL IS TOO COARSE FOR SUM FREQUENCIES, WHOSE RESULTS CAN BE WRONG BY FACTORS.");
        print_file().write("(A,I4,A,I4,A,F8.2,A,F8.2)", "     THE WORST PAIR IS WAVE", pair.first, " WITH WAVE",
                           pair.second, ". ITS POINTS MAY LIE", core::most_turn / pair.shortness(),
                           " APART ON THE WAY OUTWARDS. THE LARGEST STEP IS", step);
    }
    // The panels span a full turn divided by the number of images, a quarter circle with four. The
    // limit goes by the largest given wave number, which can belong to another pair than the one
    // above: of 0.04 and 0.05 it takes 0.05.
    const real around = head.step_around(2 * std::numbers::pi / double(expected_plan().images.size())),
               enough = core::most_turn_around / std::ranges::max(pairs, {}, &SumPair::larger_given).larger_given();
    if (around <= enough) return;
    print_warning(
        found,
        "THE OUTERMOST CIRCLE OF THE FREE SURFACE MODEL HAS TOO FEW POINTS FOR SUM FREQUENCIES, WHOSE RESULTS "
        "CAN BE WRONG BY FACTORS.");
    print_file().write("(A,F8.2,A,F8.2,A)", "     GIVE IT MORE. THEY MAY LIE", enough, " APART, BUT LIE", around, ".");
}

/// On which sides of the hull the water has panels. Their images lie on the others.
std::string sides_of_water(const std::vector<int>& images) {
    bool in_x = false, in_y = false;
    for (const int code : images) {
        // A negative factor puts the image beyond the plane x = 0 or y = 0. With a mirror in y
        // alone the answer is AT Y > 0 ALONE.
        const core::Mirror image(code);
        in_x |= image.x < 0;
        in_y |= image.y < 0;
    }
    if (!in_x && !in_y) return "ON ALL SIDES";
    return in_x && in_y ? "AT X > 0 AND Y > 0 ALONE" : in_x ? "AT X > 0 ALONE" : "AT Y > 0 ALONE";
}

/// The water's panels and the hulls fill the partition circle, unless the panels show other sides than the run mirrors.
Status check_cover(const core::SurfaceHead& head, std::span<const core::PanelVertices> surface, Findings& found) {
    // Drift damping needs no circle, and members no water.
    if (surface.empty() || head.radius <= 0 || !LOGCOM(Option::panels_given)) return {};
    double area = 0;
    // Half the cross product of the diagonals is the area of a flat quadrilateral: a square of
    // side 2 has the diagonals (2, 2) and (-2, 2), and (4 + 4) / 2 = 4. The absolute value makes
    // the direction of the vertices irrelevant.
    for (const core::PanelVertices& p : surface) area += std::abs(cross(p[2] - p[0], p[3] - p[1])[2]) / 2;
    const core::SymmetryPlan plan = expected_plan();
    // The given panels cover one sector of the circle, and their images the rest.
    area *= double(plan.images.size());
    std::vector<BodyOrigin> origins;
    if (Status s = read_origins(origins); !s.done()) return s;
    for (int body = 1; body <= INTCOM(Integer::bodies); ++body) {
        std::vector<core::PanelVertices> hull;
        HullPlanes planes;
        if (Status s = read_body_panels(body, hull); !s.done()) return s;
        if (Status s = read_planes(body, planes); !s.done()) return s;
        double waterplane = 0;  // between the waterline and the planes of symmetry, which meet in the axis
        // Each side on the waterline spans a triangle with the origin of the hull's axes. The
        // triangles must keep their signs until the sum is complete, so that those running
        // backwards take off what lies outside the hull.
        for (const auto& [panel, side] : core::FSVERT(hull, origins[body - 1].water_level()).sides)
            waterplane += cross(hull[panel][side], hull[panel][(side + 1) % 4])[2] / 2;
        // Hull panels are in units of the length, hence its square. A half barge with x from -5 to
        // 5 and y from 0 to 1 sums to 10; two positions and a length of 10 make that 2000, a
        // waterplane of 100 by 20.
        area += positions(planes) * std::abs(waterplane) * REACOM(Real::length) * REACOM(Real::length);
    }
    // A circle of radius 100 has an area of 31416, so 25000 fills 80 percent and brings the
    // warning.
    const double percent = 100 * area / (std::numbers::pi * head.radius * head.radius);
    constexpr double most_off = 15;  // eight straight sides in place of the circle leave out 10
    if (std::abs(percent - 100) > most_off) {
        // A stream writes a radius of 150 as 150, where std::to_string would add six decimals.
        std::ostringstream radius;
        radius << head.radius;
        print_warning(found, "HULL AND FREE SURFACE PANELS FILL" + number(int(std::lround(percent))) +
                                 " PERCENT OF THE PARTITION CIRCLE OF RADIUS " + radius.str() + ".");
        print_file().write("(5X,A,A,A)", "CORRECT THE RADIUS, OR GIVE THE WATER PANELS ", sides_of_water(plan.images),
                           ".");
    }
    return {};
}

/// Whether the second order can use the surface.
void check(SurfaceSource source, const core::SurfaceHead& head, std::span<const core::PanelVertices> surface,
           Findings& found) {
    const std::size_t panels = surface.size();
    if (panels > most_surface_panels)
        model_error(found,
                    {"*** ERROR IN FREE SURFACE MODEL: MAXIMUM NUMBER OF PANELS IS" + number(most_surface_panels, 6)});
    if (source == SurfaceSource::finite_elements && panels == 0)
        print_warning(found,
                      "NO FREE SURFACE PANELS WITHIN THE PARTITION CIRCLE. MARK THE SHELLS OF THE MODEL BY BEUSLO.");
    if (!LOGCOM(Option::second_order)) return;
    // Missing segments are an error where there are panels but no annuli. With annuli the
    // resolution is checked instead.
    if (!has_panels(source))
        print_warning(found, "NO FREE SURFACE PANELS. THE FREE SURFACE INTEGRAL IS LEFT OUT.");
    else if (panels > 0 && head.segments <= 0 && head.annuli.count == 0)
        model_error(found, {"*** ERROR IN FREE SURFACE MODEL: THE PARTITION CIRCLE HAS NO SEGMENTS."});
    else
        check_resolution(head, surface, found);
}

Status store_surface(SurfaceRecord record, const core::SurfaceHead& head,
                     const std::vector<core::PanelVertices>& panels) {
    // `record` is a copy of what ENVINF read, so the words that are not set here go back
    // unchanged.
    record[free_surface::radius] = head.radius;
    record[free_surface::panels] = real(panels.size());
    record[free_surface::segments] = real(head.segments);
    std::vector<real> corners;
    // Eight values a panel: the four x, then the four y. The height is not stored.
    for (const core::PanelVertices& panel : panels)
        for (int c = 0; c < 2; ++c)
            for (const Vec3& vertex : panel) corners.push_back(vertex[c]);
    const core::Annuli& annuli = head.annuli;
    if (Status s = INIARC(IntegerRow::free_surface, std::array{annuli.count, annuli.halvings, annuli.radial_points});
        !s.done())
        return s;
    if (Status s = INREAC(Real::annulus_width, annuli.width); !s.done()) return s;
    if (Status s = PGHYD(Put::rewrite, Record::free_surface, {1, 1}, record); !s.done()) return s;
    return PGHYD(Put::create, Record::free_surface, {1, 2}, corners);
}

void print_surface(const core::SurfaceHead& head, std::size_t panels) {
    records::File& print = print_file();
    empty_lines(1);
    print.write("(A,1P,E12.4)", "        THE DIMENSIONAL RADIUS OF THE PARTITION CIRCLE........:", head.radius);
    print.write("(A,I6)", "        THE NUMBER OF SEGMENTS ON THE PARTITION CIRCLE........:", head.segments);
    print.write("(A,I6)", "        THE NUMBER OF BASIC PANELS ON THE FREE SURFACE........:", int(panels));
}

}  // namespace

Status ENVINF(Findings& found) {
    const Trace trace("ENVINF");
    SurfaceRecord record;
    // The record has to exist already: it names the source and holds the radius and the segments
    // that the head starts from.
    if (!PGHYD(Get::record, Record::free_surface, {1, 1}, record).done())
        return frame::refused({"Called from subroutine ENVINF"});
    const SurfaceSource source{datamanager::whole(record[free_surface::source])};
    core::SurfaceHead head{.title = {},
                           .radius = record[free_surface::radius],
                           .panels = 0,
                           .segments = datamanager::whole(record[free_surface::given_segments]),
                           .annuli = {}};
    std::vector<core::PanelVertices> panels;
    if (source == SurfaceSource::finite_elements) {
        if (Status s = read_surface_model(panels); !s.done()) return s;
    } else if (source == SurfaceSource::panel_file) {
        const std::string file = RUNCOM.free_surface_file + ".FDF";
        if (core::read_free_surface(file, head, panels).failed())
            return frame::refused({"ENVINF: Error from opening FDF file", file + ", see the line above"});
    }
    check(source, head, panels, found);
    // The error is already in `found`, so the step returns without a failure of its own, but
    // stores and prints nothing of the surface.
    if (panels.size() > most_surface_panels) return {};
    if (!check_cover(head, panels, found).done()) return frame::refused({"Called from subroutine ENVINF"});
    if (has_panels(source))
        if (!store_surface(record, head, panels).done()) return frame::refused({"Called from subroutine ENVINF"});
    print_surface(head, panels.size());
    return {};
}

// Points on the surface -----------------------------------------------------------------------------------------------

namespace {

/// Adds the nodes of the model, which must lie in the still water.
Status add_nodes(int nodes, std::vector<real>& points) {
    constexpr real tolerance = 1e-4f;
    // The limit is tested before any node is added and counts the points already given: 10 of them
    // and 200 nodes need room for 210.
    if (points.size() / 3 + std::size_t(nodes) > most_points)
        return frame::refused(
            {"The number of specified offbody kinematics points", "exceeds the program limit of $$$$$$ points"},
            {most_points});
    const real level =
        LOGCOM(Option::points_in_body_axes) ? 0 : TRFIN1({})[2];  // of the still water, where OFFDAT puts it
    for (int node = 1; node <= nodes; ++node) {
        const Vec3 at = interfacefile::GEONOD(node).at;
        // A single node off the level refuses the whole file. The points so far stand in the
        // caller's vector alone, so the stored records stay unchanged.
        if (std::abs(at[2] - level) > tolerance) {
            frame::issue({"The surface file specifying offbody kinematic points"});
            frame::issue({"contains nodes with Z-coordinate different from -ZLOC"});
            return frame::refused({"The execution is terminated"});
        }
        points.insert(points.end(), at.a.begin(), at.a.end());
    }
    return {};
}

Status store_points(const std::vector<real>& points, int given) {
    const int all = int(points.size()) / 3;
    for (const Record type : {Record::pressure_points, Record::velocity_points}) {
        // Pressure and velocity points get the same list. The old record is released before one of
        // another length is created in its place.
        if (Status s = release(type, {1}); !s.done()) return s;
        if (Status s = PGHYD(Put::create, type, {1}, points); !s.done()) return s;
    }
    if (Status s = ININTC(Integer::velocity_points, all); !s.done()) return s;
    if (Status s = ININTC(Integer::pressure_points, all); !s.done()) return s;
    // Keeps the given points apart from those of the file: with 10 given and 200 nodes it holds
    // 10, 200 and 0.
    return INAR3C(Vector::field_points, {{real(given), real(all - given), 0}});
}

}  // namespace

Status OBSURF() {
    const Trace trace("OBSURF");
    std::vector<real> points;
    // The pressure points stored so far open the new list and the nodes follow behind them, so the
    // given points keep their numbers.
    if (!read_all(Record::pressure_points, {1}, points).done() || GMX9K4(0, Model::offbody_surface).failed())
        return frame::refused({"Called from subroutine OBSURF"});
    const int given = int(points.size()) / 3;
    const interfacefile::SuperelementType surface = interfacefile::GEOSEL(1);
    // The nodes are read from the first superelement in its first occurrence, so a model with more
    // would lose points without notice.
    if (interfacefile::GEOCSE() != 1 || surface.occurrences != 1)
        return frame::refused({"OBSURF: A surface file defining offbody kinematics",
                               "        points can only consist of one first level", "        superelement"});
    // This choice must come before add_nodes, whose node numbers refer to the current
    // superelement.
    interfacefile::GEOCUR(1, 1);
    if (Status s = add_nodes(surface.nodes, points); !s.done()) return s;
    if (!store_points(points, given).done()) return frame::refused({"Called from subroutine OBSURF"});
    frame::issue(
        {" ", "THE NUMBER OF OFFBODY KINEMATIC POINTS ", "SPECIFIED ON THIS FILE: " + std::to_string(surface.nodes)});
    return {};
}

}  // namespace korva
