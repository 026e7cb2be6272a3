// TLOADS: a body that floats freely leaves no load over. What is left tells how well panels, masses and motions agree.
#include "frame/messages.h"
#include "korva/results/panel_results.h"
#include "korva/sections/section_cuts.h"
#include "korva/store/options.h"
#include "korva/store/report.h"

namespace korva {

namespace {

/// Body 1 as if a cut kept all of it.
Section whole_body() {
    return {
        .planes = {}, .gravity = (1 / REACOM(Real::length)) * AR3COM(Vector::gravity), .mass = MATCOM(Matrix66::mass)};
}

Status store_sums() {
    std::vector<WettedSurface> surfaces;
    if (Status s = read_surfaces(surfaces); !s.done()) return s;
    const SectionCut body(whole_body(), surfaces);
    for (int wave = 1; wave <= INTCOM(Integer::waves); ++wave)
        for (int heading = 1; heading <= INTCOM(Integer::headings); ++heading) {
            Vec6c sum;  // zero in a wave without pressures
            if (has_panel_results(wave)) {
                BodyWave at;
                if (Status s = read_wave(wave, heading, surfaces, at); !s.done()) return s;
                const SectionLoads loads = SECPAN(body, at);
                sum = loads.inertia + loads.pressure;
            }
            if (Status s = PGHYD(Put::rewrite, Record::distributed_sum, {wave, heading}, reals(sum)); !s.done())
                return s;
        }
    return {};
}

}  // namespace

Status TLOADS() {
    const Trace trace("TLOADS");
    const Status status = store_sums();
    return status.done() ? status : frame::called_from("TLOADS", status);
}

}  // namespace korva
