// LOADAT: the load cases that the load files begin with, where the input leaves them open.
#include "frame/messages.h"
#include "korva/input/steps.h"
#include "korva/store/options.h"
#include "korva/store/report.h"

namespace korva {

namespace {

/// The number that the input gives to a kind of load cases, `otherwise` when it gives none, 0 when the kind isn't
/// wanted.
int first_case(Option wanted, Integer given, int otherwise) {
    if (!LOGCOM(wanted)) return 0;
    return INTCOM(given) != 0 ? INTCOM(given) : otherwise;
}

}  // namespace

Status LOADAT() {
    const Trace trace("LOADAT");
    const int still = first_case(Option::static_loads, Integer::static_loads, 1);
    const int moving = first_case(Option::dynamic_loads, Integer::dynamic_loads, 2);
    const std::pair<Integer, int> cases[] = {
        {Integer::static_loads, still},
        {Integer::static_accelerations, first_case(Option::static_accelerations, Integer::static_accelerations, still)},
        {Integer::dynamic_loads, moving},
        {Integer::dynamic_accelerations,
         first_case(Option::dynamic_accelerations, Integer::dynamic_accelerations, moving)}};
    for (const auto& [place, number] : cases)
        if (Status s = ININTC(place, number); !s.done()) return frame::called_from("LOADAT", s);
    return {};
}

}  // namespace korva
