// WGRESPON: what mooring elements and tension legs pull on their body in each wave.
#include <algorithm>

#include "frame/messages.h"
#include "korva/morison/members.h"
#include "korva/results/result_records.h"
#include "korva/store/options.h"
#include "korva/store/run_data.h"
#include "korva/store/scaling.h"

namespace korva {

namespace {

/// The first part of each mooring element and tension leg: it has the load of the line.
Status find_lines(std::vector<MemberPart>& lines) {
    if (!all_parts("MOORAO: Error from ", lines).done()) return result_failure::store;
    std::erase_if(lines, [](const MemberPart& p) { return !p.is_line() || p.part > 1; });
    return {};
}

Status write_line(int body, int place, const ResultCase& at, const MemberPart& line, const Vec6c& load) {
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
    std::vector<MemberPart> lines;
    if (Status s = find_lines(lines); !s.done() || lines.empty()) return s;
    if (Status s = make_table("WGRESPON", {body, 6 * int(lines.size()), int(all_cases().size())}); !s.done()) return s;
    const Factors factors = RWDIMF(Units::store, Units::dimensional, Quantity::force);
    for (const ResultCase& at : all_cases()) {
        std::vector<real> loads;
        if (!read_all(Record::member_loads, {at.wave, at.heading}, loads).done()) return result_failure::store;
        for (int i = 0; i < int(lines.size()); ++i) {
            Vec6c load;
            const std::size_t first = 12 * std::size_t(lines[i].running_number - 1);
            if (first + 12 > loads.size()) return result_failure::store;
            std::copy_n(loads.begin() + std::ptrdiff_t(first), 12, reals(load).begin());
            if (Status s = write_line(body, i, at, lines[i], scaled(load, factors)); !s.done()) return s;
        }
    }
    return {};
}

}  // namespace

Status MOORAO(int body) {
    const Status s = write_lines(body);
    return s.done() ? s : frame::called_from("MOORAO", s);
}

}  // namespace korva
