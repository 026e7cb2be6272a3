// Section 4.4: the load on each part of each Morison element.
#include <vector>

#include "korva/morison/members.h"
#include "korva/results/chapter.h"
#include "korva/results/complex_columns.h"
#include "korva/store/body_axes.h"
#include "korva/store/options.h"
#include "korva/store/run_data.h"
#include "numerics/complex_amplitudes.h"

namespace korva {

namespace {

struct MemberKind {
    MemberType type;
    const char* title;
};

/// In the order in which they are printed.
constexpr MemberKind kinds[] = {{MemberType::tube, "2-D MORISON ELEMENTS:"},
                                {MemberType::volume, "3-D MORISON ELEMENTS:"},
                                {MemberType::pressure_area, "PRESSURE AREA ELEMENTS:"},
                                {MemberType::mooring, "MOORING ELEMENTS:"},
                                {MemberType::dry, "DRY MORISON ELEMENTS:"},
                                {MemberType::point_mass, "POINT MASS ELEMENTS:"},
                                {MemberType::tension_leg, "TLP ELEMENTS:"}};

/// Whether the run has loads on elements of a kind.
bool is_printed(MemberType type) {
    const bool has_mass = type == MemberType::dry || type == MemberType::point_mass;
    if (LOGCOM(Option::solve_motions)) return !has_mass || LOGCOM(Option::mass_on_members);
    const bool buoyant = type == MemberType::pressure_area || type == MemberType::volume;
    return !has_mass && type != MemberType::mooring && !(buoyant && LOGCOM(Option::time_steps));
}

Table load_table() {
    if (result_phases().empty())
        return {.title = {},
                .columns = {" EI   ELNO   SNO    XG         YG         ZG         RE(F1)      RE(F2)      RE(F3)      "
                            "RE(F4)      RE(F5)      RE(F6)",
                            "                                                     IM(F1)      IM(F2)      IM(F3)      "
                            "IM(F4)      IM(F5)      IM(F6)"},
                .lines = {{"(4X,I4,I7,I5,2X,3(1PE11.3),6(1PE12.4))", 3, 9}, {"(4X,51X,6(1PE12.4))", 0, 6}}};
    return {.title = {},
            .columns = {" EI   ELNO   SNO    XG         YG         ZG",
                        "                               STEP       PHASE(DEG) F1          F2          F3          F4   "
                        "       F5          F6"},
            .lines = {{"(4X,I4,I7,I5,2X,3(1PE11.3),6(1PE12.4))", 3, 3}, {"(4X,29X,I4,F13.2,5X,6(1PE12.4))", 1, 7}}};
}

/// The loads on all parts in one wave and heading.
class PartLoads {
public:
    Status read(int wave, int heading) { return read_all(Record::member_loads, {wave, heading}, loads_); }

    void add(int running_number, std::vector<real>& columns) const {
        const std::size_t steps = phases_.size(), each = 6 * (LOGCOM(Option::time_steps) ? steps : 2);
        const std::size_t first = std::size_t(running_number - 1) * each;
        if (running_number < 1 || first + each > loads_.size()) return;  // a part without a load
        const std::span<const real> own = std::span(loads_).subspan(first, each);
        if (steps == 0) {
            for (int i : {0, 1})
                for (int d = 0; d < 6; ++d) columns.push_back(own[2 * d + i]);
            return;
        }
        const std::span<const real> degrees = ARRCOM(RealRow::phase_angles_in_degrees);
        for (std::size_t k = 0; k < steps; ++k) {
            columns.push_back(degrees[k]);
            for (int d = 0; d < 6; ++d) columns.push_back(at_step(own, k, d));
        }
    }

private:
    std::vector<real> loads_;
    std::span<const real> phases_ = result_phases();

    real at_step(std::span<const real> own, std::size_t step, int d) const {
        if (LOGCOM(Option::time_steps)) return own[6 * step + d];
        real value = 0;
        numerics::CXREAL({own[2 * d], own[2 * d + 1]}, phases_.subspan(step, 1), {&value, 1});
        return value;
    }
};

/// `element` counts the elements over all kinds.
void print_part(Page& page, const Table& table, int element, const MemberPart& part, const PartLoads& loads) {
    std::vector<int> integers{element, part.number, part.part};
    for (int step = 1; step <= int(result_phases().size()); ++step) integers.push_back(step);
    const Vec3 at = TRFINC(1, axes_of(Model::morison), part.acts_at());
    std::vector<real> columns(at.a.begin(), at.a.end());
    loads.add(part.running_number, columns);
    PRROW(page, table, integers, columns);
}

}  // namespace

Status print_part_loads(Page& page) {
    begin_section(page, 4, "4.4 LOAD DISTRIBUTION ON THE MORISON MODEL");
    page.lines = 4;
    std::vector<MemberPart> parts;
    if (Status s = all_parts("Loads on members: Error from ", parts); s.failed()) return s;
    Table table = load_table();
    PartLoads loads;
    return each_heading(page, Waves::all, [&] {
        if (Status s = loads.read(page.wave, page.heading); s.failed()) return s;
        int element = 0;  // counts those that aren't printed, too
        for (const MemberKind& kind : kinds) {
            const bool printed = is_printed(kind.type);
            table.title = kind.title;
            for (const MemberPart& part : parts) {
                if (part.type != kind.type) continue;
                if (part.part == 1) ++element;
                if (printed) print_part(page, table, element, part, loads);
            }
            if (printed) page.next = Next::title;
        }
        return Status{};
    });
}

}  // namespace korva
