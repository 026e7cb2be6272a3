// WGRESPON: what mooring elements and tension legs pull on their body in each wave.
#include <algorithm>
#include <array>

#include "frame/messages.h"
#include "korva/results/result_records.h"
#include "korva/store/options.h"
#include "korva/store/run_data.h"
#include "korva/subprograms/scaling.h"

namespace korva {

namespace {

using datamanager::whole;

/// A mooring element or tension leg: its number for the user, and where its first part stands among all parts.
struct Line {
    int number = 0, part = 0;
};

Status find_lines(std::vector<Line>& lines) {
    for (int e = 1; e <= INTCOM(Integer::members); ++e) {
        std::array<real, member::words> element;
        if (!PGHYD(Get::record, Record::members, {e}, element).done()) return result_failure::store;
        const MemberType type{whole(element[member::type])};
        const bool moored = type == MemberType::mooring && whole(element[member::parts]) > 0;
        if (!moored && type != MemberType::tension_leg) continue;
        std::array<real, part::words> first;
        if (!PGHYD(Get::record, Record::member_parts, {e, 1}, first).done()) return result_failure::store;
        lines.push_back({whole(element[member::number]), whole(first[part::running_number])});
    }
    return {};
}

Status write_line(int body, int place, const ResultCase& at, const Line& line, const Vec6c& load) {
    constexpr int by_component = 6;
    for (int c = 0; c < 6; ++c) {
        const int component = c < 3 ? c + 1 : c + 7;  // forces 1 to 3, moments 10 to 12
        const real value[] = {load[c].real(), load[c].imag()};
        if (Status s = write_record(
                "WGRESPON", {body, 6 * place + c + 1, at.number(), 1, line.number, by_component, component, 1}, value);
            !s.done())
            return s;
    }
    return {};
}

Status write_lines(int body) {
    std::vector<Line> lines;
    if (Status s = find_lines(lines); !s.done() || lines.empty()) return s;
    if (Status s = make_table("WGRESPON", {body, 6 * int(lines.size()), int(all_cases().size())}); !s.done()) return s;
    const Factors factors = RWDIMF(Units::store, Units::dimensional, Quantity::force);
    for (const ResultCase& at : all_cases()) {
        std::vector<real> loads;
        if (!read_all(Record::member_loads, {at.wave, at.heading}, loads).done()) return result_failure::store;
        for (int i = 0; i < int(lines.size()); ++i) {
            Vec6c load;
            const std::size_t first = 12 * std::size_t(lines[i].part - 1);
            if (first + 12 > loads.size()) return result_failure::store;
            std::copy_n(loads.begin() + std::ptrdiff_t(first), 12, reals(load).begin());
            if (Status s = write_line(body, i, at, lines[i], scaled(load, factors)); !s.done()) return s;
        }
    }
    return {};
}

}  // namespace

Status MOORAO(int body) {
    if (stored_length(Record::member_parts, {1, 1}) == 0) return {};
    const Status s = write_lines(body);
    return s.done() ? s : frame::called_from("MOORAO", s);
}

}  // namespace korva
