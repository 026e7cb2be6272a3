// Section 4.4: the load on each part of each Morison element.
#include <array>
#include <vector>

#include "datamanager/results/results.h"
#include "korva/results/chapter.h"
#include "korva/results/complex_columns.h"
#include "korva/store/body_axes.h"
#include "korva/store/options.h"
#include "korva/store/run_data.h"
#include "numerics/complex_amplitudes.h"

namespace korva {

namespace {

using datamanager::whole;

struct Part {
    int running_number = 0;
    Vec3 centre;  ///< in input axes
};
struct Member {
    int number = 0;
    std::vector<Part> parts;
};

struct MemberKind {
    MemberType type;
    const char* title;
    std::vector<Member> members = {};
};

Status read_member(int element, std::span<const real> record, Member& member) {
    member.number = whole(record[member::number]);
    for (int k = 1; k <= whole(record[member::parts]); ++k) {
        std::array<real, part::words> words;
        if (Status s = PGHYD(Get::record, Record::member_parts, {element, k}, words); s.failed()) return s;
        member.parts.push_back({whole(words[part::running_number]), TRFIN1(vector_at(words, part::centre))});
    }
    return {};
}

/// The elements by kind, in the order in which they are printed.
Status read_members(std::vector<MemberKind>& kinds) {
    kinds = {{MemberType::tube, "2-D MORISON ELEMENTS:"},
             {MemberType::volume, "3-D MORISON ELEMENTS:"},
             {MemberType::pressure_area, "PRESSURE AREA ELEMENTS:"},
             {MemberType::mooring, "MOORING ELEMENTS:"},
             {MemberType::dry, "DRY MORISON ELEMENTS:"},
             {MemberType::point_mass, "POINT MASS ELEMENTS:"},
             {MemberType::tension_leg, "TLP ELEMENTS:"}};
    for (int element = 1; element <= INTCOM(Integer::members); ++element) {
        std::array<real, member::words> record;
        if (Status s = PGHYD(Get::record, Record::members, {element}, record); s.failed()) return s;
        for (MemberKind& kind : kinds)
            if (whole(record[member::type]) == int(kind.type))
                if (Status s = read_member(element, record, kind.members.emplace_back()); s.failed()) return s;
    }
    return {};
}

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

void print_kind(Page& page, const Table& table, const MemberKind& kind, const PartLoads& loads, int element) {
    std::vector<int> integers(3 + result_phases().size());
    for (std::size_t k = 3; k < integers.size(); ++k) integers[k] = int(k) - 2;
    std::vector<real> columns;
    for (const Member& member : kind.members) {
        integers[0] = ++element;
        integers[1] = member.number;
        for (std::size_t k = 0; k < member.parts.size(); ++k) {
            const Part& part = member.parts[k];
            integers[2] = int(k) + 1;
            columns.assign(part.centre.a.begin(), part.centre.a.end());
            loads.add(part.running_number, columns);
            PRROW(page, table, integers, columns);
        }
    }
}

}  // namespace

Status print_part_loads(Page& page) {
    begin_section(page, 4, "4.4 LOAD DISTRIBUTION ON THE MORISON MODEL");
    page.lines = 4;
    std::vector<MemberKind> kinds;
    if (Status s = read_members(kinds); s.failed()) return s;
    Table table = load_table();
    PartLoads loads;
    return each_heading(page, Waves::all, [&] {
        if (Status s = loads.read(page.wave, page.heading); s.failed()) return s;
        int element = 0;  // counts those that aren't printed, too
        for (const MemberKind& kind : kinds) {
            if (is_printed(kind.type)) {
                table.title = kind.title;
                print_kind(page, table, kind, loads, element);
                page.next = Next::title;
            }
            element += int(kind.members.size());
        }
        return Status{};
    });
}

}  // namespace korva
