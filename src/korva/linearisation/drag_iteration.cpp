/*
 * Makes one pass of drag linearisation for each call of MSLADM with a Morison model. The first
 * pass gathers the environment, the seas, the members and the exciting forces without drag into a
 * new DragIteration; later passes reuse it and only read the motions again. Either way the drag is
 * linearised about those motions, and the stored exciting forces are replaced by the wave part
 * plus the drag part. The object outlives the call, as AMPCHK compares the next solution with the
 * motions in it and drops it when the iteration ends.
 */
#include "korva/linearisation/drag_iteration.h"

#include <algorithm>
#include <cmath>

#include "datamanager/results/results.h"
#include "frame/messages.h"
#include "korva/linearisation/drag_report.h"
#include "korva/motions/roll_history.h"
#include "korva/store/angles.h"
#include "korva/store/report.h"

namespace korva {

namespace {

constexpr std::string_view caller = "MSLAD2: Error from ";

// First pass ----------------------------------------------------------------------------------------------------------

/// Regular waves or a sea: the record of the first heading tells for all.
Status choose_kind() {
    std::array<real, sea::words> words{};
    if (Status s = PGHYD(Get::record, Record::seas, {1}, words); !s.done())
        return error_from("MSLADM: Error reading wave data ", "(PGHYD)", s);
    const bool regular = Sea(datamanager::whole(words[sea::kind])) == Sea::regular;
    // A weight other than 1 means that the heading carries only a share of one sea spread over
    // several. This must be set before read_seas copies it.
    linearised_drag.short_crested = !regular && words[sea::weight] != 1;
    return ININTC(Integer::drag_linearisation, int(regular ? DragMode::regular_waves : DragMode::sea));
}

Status read_seas(DragIteration& i) {
    i.sea.regular = drag_mode() == DragMode::regular_waves;
    i.sea.short_crested = linearised_drag.short_crested;
    if (i.sea.regular) {
        // Regular waves need one height for each wave and heading; a sea gets spectral weights for
        // each heading instead.
        i.sea.heights.resize(std::size_t(i.waves()) * i.headings());
    } else if (Status s = need_two_frequencies("MSLAD2", i.environment.frequencies); !s.done()) {
        return s;
    }
    std::vector<real> sorted;
    // `order` must be filled by now. The weights follow this sequence, and AMPCHK takes the
    // motions in the same one when it forms variances.
    for (int wave : i.order) sorted.push_back(i.environment.frequencies[wave]);
    for (int heading = 0; heading < i.headings(); ++heading) {
        HeadingSea found;
        if (Status s = read_sea(heading, found); !s.done()) return error_from(caller, "PGHYD (read SPCDAT)", s);
        if (i.sea.regular) {
            if (found.regular_waves.empty()) return frame::refused({"MSLAD2: No wave heights found"});
            // Heights are looked up by period: a frequency of 0.5 asks for 12.57.
            for (int wave = 0; wave < i.waves(); ++wave)
                i.sea.heights[i.at(wave, heading)] =
                    linearising_height(found.regular_waves, two_pi / i.environment.frequencies[wave]);
            continue;
        }
        SpectralWeights& weights = i.sea.spectra.emplace_back();
        if (Status s = spectral_weights(found, sorted, weights); !s.done()) return error_from(caller, "WAVESP", s);
        // AMPCHK adds up the variances of all headings, so each must bring its share already.
        if (i.sea.short_crested) weights.scale(found.weight);
    }
    return {};
}

/// Exciting forces as the Morison step has left them.
Status keep_wave_loads(DragIteration& i) {
    // Has to run before the first store_loads, which overwrites these records with drag included.
    // The motions get the same size and stay zero, so the first pass linearises about a body at
    // rest.
    i.wave_loads.resize(std::size_t(i.waves()) * i.headings());
    i.motions.resize(i.wave_loads.size());
    for (int heading = 0; heading < i.headings(); ++heading)
        for (int wave = 0; wave < i.waves(); ++wave)
            if (Status s = PGHYD(Get::record, Record::morison_forces, {wave + 1, heading + 1},
                                 reals(i.wave_loads[i.at(wave, heading)]));
                !s.done())
                return error_from(caller, "PGHYD (read CEXMO)", s);
    return {};
}

// The order counts: the scale needs environment and body, read_seas needs `order`, and the members
// need all three of environment, scale and order.
Status begin(DragIteration& i) {
    MorisonBody body;
    if (Status s = MDGLOE(i.environment); !s.done()) return error_from(caller, "MDGLOE", s);
    if (Status s = MDBODY(body); !s.done()) return error_from(caller, "MDBODY", s);
    i.scale = load_scale(i.environment, body);
    // Once this is above zero, MSLADM no longer chooses the kind of sea or reports memory.
    linearised_drag.waves = i.waves();
    linearised_drag.headings = i.headings();
    linearised_drag.parts = body.parts;

    i.order = by_frequency(i.environment.frequencies);
    // Sorting the indices themselves undoes the order by frequency. Frequencies 0.9, 0.5, 0.7 give
    // 1, 2, 0 in a sea, but 0, 1, 2 here.
    if (drag_mode() == DragMode::regular_waves) std::ranges::sort(i.order);  // as they are given
    if (Status s = read_seas(i); !s.done()) return s;
    if (Status s = i.members.prepare(i.environment, i.scale, i.order); !s.done()) return s;
    if (Status s = keep_wave_loads(i); !s.done()) return s;
    report_sea(i);
    return {};
}

/// Largest number of parts of a member, for the report.
Status find_longest(int members, int& most) {
    // `most` is only ever raised, so the caller starts it at 0.
    for (int k = 1; k <= members; ++k) {
        Member m;
        if (Status s = MDELEM(k, m); !s.done()) return error_from("MSLADM: Error reading ", "Morison data", s);
        most = std::max(most, m.parts);
    }
    return {};
}

// Every pass ----------------------------------------------------------------------------------------------------------

Status read_motions(DragIteration& i) {
    // In regular waves the records hold the mean that AMPCHK left, in a sea the motions as solved.
    for (int heading = 0; heading < i.headings(); ++heading)
        for (int wave = 0; wave < i.waves(); ++wave)
            if (Status s = PGHYD(Get::record, Record::motions, {wave + 1, heading + 1, 1},
                                 reals(i.motions[i.at(wave, heading)]));
                !s.done())
                return {-1};
    return {};
}

Status store_loads(const DragIteration& i) {
    for (int heading = 0; heading < i.headings(); ++heading)
        for (int wave = 0; wave < i.waves(); ++wave) {
            // Starts from the kept wave loads and not from the record, or the drag of all passes
            // would pile up. With a wave load of 10 and drag of 2, then 3, the second pass stores
            // 13, not 15.
            const Vec6c load = i.wave_loads[i.at(wave, heading)] + i.drag_loads[i.at(wave, heading)];
            if (Status s = PGHYD(Put::rewrite, Record::morison_forces, {wave + 1, heading + 1}, reals(load)); !s.done())
                return error_from(caller, "PGHYD (write CEXMO)", s);
        }
    return {};
}

/// Drag and exciting forces of a pass.
Status MSLAD2() {
    const Trace trace("MSLAD2");
    const bool first = !drag_iteration;
    if (first) {
        // Held locally until begin() succeeds: after a failure there is still no iteration, and
        // AMPCHK has nothing to test.
        auto i = std::make_unique<DragIteration>();
        if (Status s = begin(*i); !s.done()) return s;
        drag_iteration = std::move(i);
    } else if (Status s = read_motions(*drag_iteration); !s.done()) {
        return s;
    }
    DragIteration& i = *drag_iteration;
    // Needs the motions in place: zero in the first pass, those just read in later ones.
    i.members.DRGLIN(i.sea, i.motions, linearised_drag, i.drag_loads);
    report_drag(i);
    return store_loads(i);
}

/// The damping of a ship depends on its roll instead.
Status without_members() {
    if (LOGCOM(Option::roll_damping)) {
        // ICNT above zero tells that the mode has been stored already, so later passes leave it
        // alone.
        if (ROLHIS.ICNT > 0) return {};
        ROLHIS.ICNT = 1;
        return ININTC(Integer::drag_linearisation, int(DragMode::sea));
    }
    frame::issue({"MSLADM: Conflicting specifications from input:",
                  "Drag force iteration,but no Morison model specified", "No roll damping model specified ==> skip"});
    // The conflict is only reported. The status is that of success, so the run goes on without
    // this drag.
    return {};
}

}  // namespace

int iteration_limit(int most) {
    const int given = int(std::lround(AR3COM(Vector::drag_limits)[drag_limit::passes]));
    // The limit is stored as a real and rounded: 2.6 gives 3 passes, while 0 or 0.4 gives `most`.
    return given < 1 ? most : given;
}

Status MSLADM() {
    const Trace trace("MSLADM");
    if (!LOGCOM(Option::linearise_drag)) return {};
    if (!LOGCOM(Option::morison_model)) return without_members();
    const int members = INTCOM(Integer::members);
    if (members == 0) return frame::refused({"MSLADM: Error - number of Morison elements is zero"});
    if (linearised_drag.waves == 0) {
        // What is left of an earlier iteration goes, so that MSLAD2 takes the next pass as a first
        // one.
        drag_iteration.reset();
        int parts = 0;
        if (Status s = choose_kind(); !s.done()) return s;
        if (Status s = find_longest(members, parts); !s.done()) return s;
        report_memory(INTCOM(Integer::waves), INTCOM(Integer::headings), members, parts);
    }
    const Status status = MSLAD2();
    return status.done() ? status : error_from("MSLADM: Error return from ", "MSLAD2", status);
}

}  // namespace korva
