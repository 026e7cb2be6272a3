/*
 * Finds tanks that the structural model marks by load cases, and turns density, motion and weight
 * of their liquid into pressures on the walls. TN2KVE reads what the input tells of the liquids.
 * TNKDAT has TNKFND build a box around the marked faces of each tank, puts points from the input
 * over those of the box, and stores an acceleration for each heading and wave. BEUTNK takes these
 * in the same order, one face at a time. TNKFND changes the current load case and occurrence of
 * interfacefile, and sets only the load case back.
 */
#include "korva/structloads/tank_loads.h"

#include <algorithm>
#include <array>
#include <limits>

#include "datamanager/results/results.h"
#include "frame/messages.h"
#include "interfacefile/each_record.h"
#include "interfacefile/model.h"
#include "korva/store/complex_vectors.h"
#include "korva/store/options.h"
#include "korva/store/report.h"
#include "korva/store/run_data.h"
#include "korva/store/tanks.h"

namespace korva {

// The input -----------------------------------------------------------------------------------------------------------

const TankLiquids::Given* TankLiquids::find(int load_case) const {
    // Searches from the end, so that the last entry wins when the input names a load case twice.
    const auto last =
        std::find_if(given.rbegin(), given.rend(), [&](const Given& g) { return g.load_case == load_case; });
    return last == given.rend() ? nullptr : &*last;
}

// The table of tanks comes first, then the one density for all, then the entries by tank. Load
// cases must be 2 or more: load case 4 has place 2 in the table, but anything below 2 would give a
// negative place.
real TankLiquids::density_of(int load_case) const {
    if (!tanks.empty()) return tank_of(load_case) < int(tanks.size()) ? tanks[tank_of(load_case)].density : 0;
    if (!by_tank) return density;
    const Given* tank = find(load_case);
    return tank ? tank->density : 0;
}

Status TN2KVE(TankLiquids& liquids) {
    const Trace trace("TN2KVE");
    liquids = {};
    liquids.density = REACOM(Real::density);
    if (stored_length(Record::tank_input, {1}) == 0) return {};
    std::vector<real> r;
    if (!read_all(Record::tank_input, {1}, r).done() || r.size() < 4)
        return frame::refused({"Called from subroutine TN2KVE"});
    const auto whole = [&r](std::size_t i) { return datamanager::whole(r[i]); };
    constexpr int one_for_all = 0, by_tank = 1;
    // Leaves the default density and the point under the roof as they were set above.
    if (whole(1) > by_tank) return {};  // tanks with panels: their table tells all
    liquids.min_points = MinPoint(whole(2));
    if (whole(1) == one_for_all) {
        liquids.density = r[3];
        return {};
    }
    liquids.by_tank = true;
    // Each tank takes 3 words and 3 more for each point, so 9 words when `points` is 3. In a
    // record cut short within a point, the flag of that point stays false and the loop ends, as
    // fewer than 3 words remain.
    for (std::size_t i = 3; i + 3 <= r.size();) {
        TankLiquids::Given tank;
        tank.load_case = whole(i);
        tank.density = r[i + 1];
        const int points = whole(i + 2);  // 1 that of least pressure, 2 that of the gradient, 3 both
        i += 3;
        const auto read_point = [&](bool& has, Vec3& point) {
            if (i + 3 > r.size()) return;
            has = true;
            for (int c = 0; c < 3; ++c) point[c] = r[i++];
        };
        if (points == 1 || points == 3) read_point(tank.has_min_point, tank.min_point);
        if (points == 2 || points == 3) read_point(tank.has_gradient_point, tank.gradient_point);
        liquids.given.push_back(tank);
    }
    return {};
}

// The tanks of the model ----------------------------------------------------------------------------------------------

namespace {

template <class Use>
void each_occurrence(Use use) {
    for (int type = 1; type <= interfacefile::GEOCSE(); ++type) {
        const interfacefile::SuperelementType kind = interfacefile::GEOSEL(type);
        for (int occurrence = 1; occurrence <= kind.occurrences; ++occurrence) {
            // Must come before `use`, which reads the elements of the current occurrence. The last
            // occurrence stays current after the loops.
            interfacefile::GEOCUR(type, occurrence);
            use(kind);
        }
    }
}

/// The load cases that mark the walls of tanks, in the order in which their records are met.
Status find_tanks(std::vector<int>& load_cases) {
    constexpr int marks = 3;  // the load type whose records mark faces
    // Reads the records with the first occurrence of each type only. A load case that several
    // types share is listed once, so it gives one tank.
    for (int type = 1; type <= interfacefile::GEOCSE(); ++type) {
        interfacefile::GEOCUR(type, 1);
        const Status s = interfacefile::each_record("BEUSLO", [&](std::span<const real> words) {
            if (words.size() < 3) return;
            const int load_case = datamanager::whole(words[1]);
            if (datamanager::whole(words[2]) == marks && load_case > interfacefile::sea_load_case &&
                std::ranges::count(load_cases, load_case) == 0)
                load_cases.push_back(load_case);
        });
        if (!s.done()) return s;
    }
    return {};
}

/// The box around the marked faces, in the axes of the body; none without faces.
bool box_around(int load_case, const InputAxes& axes, Vec3& low, Vec3& high) {
    constexpr real far = std::numeric_limits<real>::max();
    // Starts inside out, so that the first corner sets both ends. Without faces low stays above
    // high, which the return value tells.
    low = {{far, far, far}}, high = -low;
    interfacefile::GEOLLC(load_case);
    std::vector<ShellFace> faces;
    each_occurrence([&](const interfacefile::SuperelementType& kind) {
        for (int element = 1; element <= kind.elements; ++element) {
            if (!marked_faces(element, false, faces).done()) continue;
            for (const ShellFace& face : faces)
                for (int k = 0; k < face.corners; ++k) {
                    const Vec3 p = axes.point_to_body(face.corner[k]);
                    for (int c = 0; c < 3; ++c) low[c] = std::min(low[c], p[c]), high[c] = std::max(high[c], p[c]);
                }
        }
    });
    return low[0] <= high[0];
}

}  // namespace

Status TNKFND(const PressureTransfer& transfer, std::vector<StructuralTank>& found) {
    found.clear();
    std::vector<int> load_cases;
    if (Status s = find_tanks(load_cases); !s.done()) return s;
    for (const int load_case : load_cases) {
        Vec3 low, high;
        if (!box_around(load_case, transfer.axes, low, high)) continue;
        StructuralTank& tank = found.emplace_back();
        tank.load_case = load_case;
        // The corners share one upright edge of the box. In body axes, a box from (0, 0, 0) to
        // (10, 6, 4) has its corners at (0, 6, 0) and (0, 6, 4), its gradient point at (5, 3, 2)
        // and its min-point at (5, 3, 4).
        tank.lower_corner = transfer.axes.point_from_body({{low[0], high[1], low[2]}});
        tank.upper_corner = transfer.axes.point_from_body({{low[0], high[1], high[2]}});
        const Vec3 middle = 0.5f * (low + high);
        tank.gradient_point = transfer.axes.point_from_body(middle);
        tank.min_point = transfer.axes.point_from_body({{middle[0], middle[1], high[2]}});
    }
    // box_around has left the load case of a tank selected, so that of the sea is chosen again,
    // also when no tank was found. find_tanks selects none, so the early return above has nothing
    // to set back.
    interfacefile::GEOLLC(interfacefile::sea_load_case);
    return found.empty() ? Status{-1} : Status{};
}

namespace {

void print_point(std::initializer_list<const char*> texts, const Vec3& point) {
    empty_lines(1);
    for (const char* text : texts) title(text);
    title("   ");
    print_file().write("(3E12.4)", point.values());
}

void print_tank(const StructuralTank& tank, const TankLiquids::Given* given) {
    print_file().write("(A,I3,A)", " Tank load case No. ", tank.load_case, ":");
    title("-------------------");
    empty_lines(1);
    const int place = tank_of(tank.load_case);
    if (place < int(tanks.size()) && tanks[place].empty) {
        title(" This tank is empty.");
    } else {
        if (!tanks.empty() || (given && given->has_min_point))
            print_point({"The min-point of the pressure, given as input, is:"}, tank.min_point);
        else
            print_point({"The min-point for pressure in the center of the roof of the circumscribing",
                         "cube of the tank is by the program computed to be:"},
                        tank.min_point);
        if (tanks.empty() && given && given->has_gradient_point)
            print_point({"The gradient point of the pressure, given as input, is:"}, tank.gradient_point);
        else if (tanks.empty())
            print_point({"The gradient point of the pressure in the centre of the circumscribing cube",
                         "is by the program computed to be:"},
                        tank.gradient_point);
    }
    title("          ");
    title("-------------------");
    empty_lines(1);
}

void print_head() {
    const std::string margin(8, ' '), rule = margin + std::string(40, '-');
    empty_lines(3);
    print_file().write("(A)", rule);
    // Either text is 39 characters long with its closing bar; the opening bar makes it as wide as
    // the 40 dashes of the rule.
    print_file().write("(A)", margin + "|" +
                                  (tanks.empty() ? "    DATA FOR NON-EMPTY TANKS          |"
                                                 : "       DATA FOR THE TANKS             |"));
    print_file().write("(A)", rule);
    empty_lines(1);
}

}  // namespace

Status TNKDAT(const PressureTransfer& transfer, const LoadCases& cases, const TankLiquids& liquids,
              std::vector<StructuralTank>& found) {
    if (Status s = TNKFND(transfer, found); !s.done()) return s;
    const std::span<const real> omega = ARRCOM(RealRow::frequencies);
    const Vec3& gravity = transfer.axes.gravity;
    const real g = norm(gravity);
    print_head();
    for (StructuralTank& tank : found) {
        // Null unless the input chose points of its own. The points of the box then stand, and
        // without a table of tanks print_tank calls them computed.
        const TankLiquids::Given* given =
            liquids.min_points == MinPoint::given ? liquids.find(tank.load_case) : nullptr;
        if (given && given->has_min_point) tank.min_point = given->min_point;
        if (given && given->has_gradient_point) tank.gradient_point = given->gradient_point;
        // Comes after the input's points, so that the level from the table of tanks acts on
        // whichever min-point was chosen above.
        if (const int place = tank_of(tank.load_case); place < int(transfer.tanks.size()))
            tank.min_point = transfer.at_height(tank.min_point, transfer.tanks[place].level);
        print_tank(tank, given);
        // Without waves or motions `waves` stays empty, and BEUTNK then writes the pressure at
        // rest alone.
        if (cases.dynamic <= 0 || transfer.motions.values.empty()) continue;
        for (WaveCase at; at.heading < cases.headings; ++at.heading)
            for (at.wave = 0; at.wave < cases.waves; ++at.wave) {
                const Vec3c a = PNTACC(transfer.motions.at(at), tank.gradient_point, omega[at.wave], gravity);
                // Both sides carry a factor g, so this asks whether the part of the acceleration
                // along gravity exceeds g. With g = 9.81, a part of 10 gives 98.1 against 96.2 and
                // the lower corner is taken.
                const bool falls = dot(imaginary_part(a), gravity) > g * g;  // faster than liquid by itself
                const Vec3& corner = falls ? tank.lower_corner : tank.upper_corner;
                // The order matters: BEUTNK gets wave and heading back from the place alone. The
                // acceleration is divided by g here because BEUTNK multiplies by density times g.
                tank.waves.push_back(
                    {cplx(1 / g) * a, liquids.min_points == MinPoint::in_a_corner ? corner : tank.min_point});
            }
    }
    return {};
}

void BEUTNK(FacePressures& pressures, const ShellFace& face, const StructuralTank& tank, real density,
            const PressureTransfer& transfer) {
    const LoadCases& cases = pressures.cases();
    const Vec3& gravity = transfer.axes.gravity;
    const real weight = density * norm(gravity);
    for (std::size_t i = 0; i < tank.waves.size(); ++i) {
        const StructuralTank::InWave& at = tank.waves[i];
        const Vec3 arm = face.centre - at.min_point;
        cplx pressure = 0;
        // Pressure grows against the acceleration. With a weight of 10000, an arm of -2 along an
        // axis and 0.1 g along the same axis, it is +2000.
        for (int c = 0; c < 3; ++c) pressure -= weight * arm[c] * at.acceleration[c];
        // Undoes the order in which TNKDAT filled `waves`: with 3 waves for each heading, place 4
        // is wave 1 of heading 1, both counted from 0.
        pressures.write_amplitude(face, {.wave = int(i) % cases.waves, .heading = int(i) / cases.waves}, pressure);
    }
    if (cases.still <= 0) return;
    // With waves this is the point of the last one. It differs from tank.min_point only where the
    // points lie in corners.
    const Vec3& min_point = tank.waves.empty() ? tank.min_point : tank.waves.back().min_point;
    std::array<real, 8> values{};
    // Unlike the pressure in waves, which is taken at the centre of the face, this one is found at
    // each node. A node 3 m below the min-point gives 3 g times the density, with the sign of the
    // side. A face may have 8 nodes at most.
    for (int k = 0; k < face.nodes; ++k) values[k] = face.side * density * dot(face.node[k] - min_point, gravity);
    pressures.write(face, cases.number(cases.still, pressures.occurrence()), std::span(values).first(face.nodes));
}

}  // namespace korva
