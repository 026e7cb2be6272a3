/*
 * Turns lines of second-order results, each for two waves that meet, into database records of
 * forces, motions and panel pressures. `read_second_order` chooses the sets by the options, and
 * `find_pair` finds the waves of a line among those of the run. Forces and motions are gathered by
 * pair and body before they are stored, and share one PairReferences, which must be read before it
 * gives out numbers. Pressures are written line by line, with numbers from GETA4D. The result with
 * the two waves changed over is derived here as well.
 */
#include "korva/subprograms/second_order_results.h"

#include <cmath>
#include <numbers>

#include "datamanager/results/results.h"
#include "korva/store/options.h"
#include "korva/store/pair_numbers.h"
#include "korva/store/run_data.h"
#include "korva/store/scaling.h"
#include "korva/subprograms/hull_panels.h"

namespace korva {

using core::ForceOption;
using core::Numeric;

namespace {

/// The waves of a line. Where it has one period, both have it.
Status find_pair(const ResultLine& line, CasePair& pair) {
    const core::NumericLine& columns = line.columns;
    const real period = columns.period[1] > 0 ? columns.period[1] : columns.period[0];
    pair.first = line.place;
    // The line's own place gives the first wave. The second is looked up by heading in radians and
    // angular frequency: 90 degrees and 10 s become 1.571 and 0.628 rad/s.
    return MATCHD(Match::both, real(columns.heading[1] * std::numbers::pi / 180), real(2 * std::numbers::pi / period),
                  pair.second);
}

bool difference(std::string_view group) { return group.ends_with("DIF"); }

/// The result of the pair with its waves changed over.
cplx swapped(std::string_view group, cplx value) { return difference(group) ? std::conj(value) : value; }

}  // namespace

// References ----------------------------------------------------------------------------------------------------------

Status PairReferences::read() {
    // Pairs are numbered behind the combinations of one heading and one frequency: 3 headings and
    // 5 frequencies give 15, so the first pair has reference 16.
    single_ = int(ARRCOM(RealRow::headings).size() * ARRCOM(RealRow::frequencies).size());
    pairs_.clear();
    numbers_ = {};
    // Records are read by consecutive references until one isn't there. That is the normal end,
    // while a failed read gives -1.
    for (int reference = single_ + 1;; ++reference) {
        std::array<real, 14> record{};
        const Status s = datamanager::GRES73("WDRESREF", {reference}, record);
        if (s.failed()) return {-1};
        if (!s.done()) return {};
        Values values;
        // The words, from 0, with the numbers of two headings and two frequencies; the value
        // follows each. RW2REF writes the same layout, so both must change together.
        const int place[] = {5, 7, 10, 12};
        for (int k = 0; k < 4; ++k) {
            values[k] = record[place[k] + 1];
            numbers_[k][values[k]] = datamanager::whole(record[place[k]]);
        }
        pairs_[values] = reference;
    }
}

Status PairReferences::RW2REF(const CasePair& pair, int& reference) {
    const std::span<const real> headings = ARRCOM(RealRow::headings), frequencies = ARRCOM(RealRow::frequencies);
    const auto& [a, b] = pair;
    const Values values{headings[a.heading - 1], headings[b.heading - 1], frequencies[a.wave - 1],
                        frequencies[b.wave - 1]};
    // The new number is worked out before the pair is inserted: with 15 as `single_` and no pairs
    // yet, it is 15 + 0 + 1 = 16. A pair that is known keeps its number, and no record is written.
    const auto [found, is_new] = pairs_.try_emplace(values, single_ + int(pairs_.size()) + 1);
    reference = found->second;
    if (!is_new) return {};
    // Each of the four values has a numbering of its own, in the order in which new values turn
    // up: the second different heading of the first wave gets 2, and a repeated one its old
    // number.
    const auto number = [&](int k) {
        return real(numbers_[k].try_emplace(values[k], int(numbers_[k].size()) + 1).first->second);
    };
    const real record[] = {14,        real(reference), 2, 2,         1,         number(0), values[0],
                           number(1), values[1],       2, number(2), values[2], number(3), values[3]};
    return datamanager::PRES73("WDRESREF", record).failed() ? Status{-1} : Status{};
}

// Forces and motions --------------------------------------------------------------------------------------------------

Status RW2STO(std::string_view group, std::span<const real> record) {
    // The first word of a record is its length, and only that many words are passed on. It must
    // not exceed what the span holds.
    return datamanager::PRES73(group, record.first(std::size_t(record[0]))).failed() ? Status{-1} : Status{};
}

namespace {

/// Six components of each body for the pairs of a file.
class PairComponents {
public:
    PairComponents(std::string_view group, PairReferences& references) : group_(group), references_(references) {}

    Status add(const CasePair& pair, int number, cplx value) {
        const BodyMode at(number);
        const int bodies = INTCOM(Integer::bodies);
        int reference = 0;
        if (at.mode < 0 || at.body >= bodies || references_.RW2REF(pair, reference).failed()) return {-1};
        // Components come one line at a time, so a reference is filled step by step. Resizing to
        // the same number of bodies keeps those already there.
        std::vector<Vec6c>& all = values_[reference];
        all.resize(bodies);
        all[at.body][at.mode] = value;
        return {};
    }

    /// The value of the pair, and that with its waves changed over.
    Status add_both(const CasePair& pair, int number, cplx value) {
        // Not meant for a wave that meets itself: both pairs would have the same reference, and
        // the second value would overwrite the first.
        if (Status s = add(pair, number, value); !s.done()) return s;
        return add(pair.swapped(), number, swapped(group_, value));
    }

    Status store(const Factors& factors) const {
        datamanager::GroupKind known;
        // Two readings can fill one group, as RW2QTF and RW2DFF do with W2EXFDIF, so a table is
        // made only if the group isn't known yet, and none if there are no values.
        const bool has_table = datamanager::NDGR73(group_, known).done();
        if (!values_.empty() && !has_table && datamanager::PTAB73(group_, {10, 100}, results_kind + 2).failed())
            return {-1};
        for (const auto& [reference, bodies] : values_)
            for (std::size_t b = 0; b < bodies.size(); ++b) {
                std::array<real, 16> record{16, real(b + 1), real(reference), 1};
                std::ranges::copy(reals(scaled(bodies[b], factors)), record.begin() + 4);
                if (!RW2STO(group_, record).done()) return {-1};
            }
        return {};
    }

private:
    std::string_view group_;
    PairReferences& references_;
    std::map<int, std::vector<Vec6c>> values_;  ///< by reference
};

}  // namespace

Status RW2QTF(Numeric kind, std::string_view group, PairReferences& references) {
    const NumericSource source{kind, "2nd order quantities from HOLTA files."};
    PairComponents values(group, references);
    const Status read = read_results(source, [&](const ResultLine& line) {
        CasePair pair;
        if (Status s = find_pair(line, pair); !s.done()) return s;
        const int mode = line.columns.number[0];
        // Only a line with two different frequencies gets its partner here. With equal ones, the
        // pair is stored just as the line gives it, even if the headings differ.
        return pair.first.wave == pair.second.wave ? values.add(pair, mode, line.columns.result())
                                                   : values.add_both(pair, mode, line.columns.result());
    });
    if (!read.done()) return read;
    const Quantity quantity = group.starts_with("W2E") ? Quantity::second_force : Quantity::second_motion;
    const Factors factors = RWDIMF(Units::holta, Units::dimensional, quantity);
    return values.store(factors).done() ? Status{} : transfer_failed(source.what);
}

namespace {

/// What stands in the file of mean drift, each wave meeting itself.
Status read_diagonal(std::string_view group, std::string_view what, PairReferences& references,
                     const Factors& factors) {
    PairComponents values(group, references);
    const Status read = read_results({Numeric::pressure_drift, what}, [&](const ResultLine& line) {
        const int mode = line.columns.number[0];
        if (mode < 0) return Status{};
        CasePair pair;
        if (Status s = find_pair(line, pair); !s.done()) return s;
        // Unlike in RW2QTF, a pair with one frequency and two headings gets its partner too. Only
        // a wave that meets itself is added once.
        return pair.first == pair.second ? values.add(pair, mode, line.columns.result())
                                         : values.add_both(pair, mode, line.columns.result());
    });
    if (!read.done()) return read;
    return values.store(factors).done() ? Status{} : transfer_failed(what);
}

}  // namespace

Status RW2DFF(PairReferences& references) {
    return read_diagonal("W2EXFDIF", "diagonal terms of difference-frequency excitation forces from HOLTA files.",
                         references, RWDIMF(Units::holta, Units::dimensional, Quantity::second_force));
}

Status RW2DFM(PairReferences& references) {
    // The factors are zero, so the drift values of the file don't pass for motions, while its
    // pairs still get their records.
    return read_diagonal("W2MOTDIF", "diagonal terms of difference-frequency motions from HOLTA files.", references,
                         {0, 0, 0});
}

// Pressures -----------------------------------------------------------------------------------------------------------

Status RW2PAN(Numeric kind, std::string_view group) {
    const NumericSource source{kind, "2nd order panel pressures from HOLTA files."};
    PanelMap map;
    if (map.read().failed()) return transfer_failed(source.what);
    // Bodies of 100 and 50 panels give 0, 100, 150; the last entry is the number of all panels.
    std::vector<int> first{0};  // panel of each body, through all
    for (int b = 0; b < map.bodies(); ++b) first.push_back(first.back() + map.panels_of(b));

    constexpr int open_size = -1;
    if (datamanager::PTAB73(group, {open_size, open_size}, results_kind + 2).failed())
        return transfer_failed(source.what);
    const real scale = RWDIMF(Units::holta, Units::dimensional, Quantity::second_pressure)[0];
    const Status read = read_results(source, [&](const ResultLine& line) {
        const core::NumericLine& columns = line.columns;
        const auto place = map.find(columns.number[0], columns.number[1]);
        if (!place) return Status{};
        CasePair pair;
        if (Status s = find_pair(line, pair); !s.done()) return s;

        const int image = result_image(place->position, map.positions_of(place->body));
        // Counted from 1 through all bodies, and in the record through the images as well: in the
        // example, the third panel of the second body is 100 + 2 + 1 = 103, and in image 2 it is
        // 150 + 103 = 253.
        const int panel = first[place->body] + place->panel + 1;
        const auto write = [&](const CasePair& waves, cplx value) {
            const auto& [a, b] = waves;
            const real record[] = {10,
                                   real(GETA4D(a.heading, b.heading, a.wave, b.wave)),
                                   real((image - 1) * first.back() + panel),
                                   1,
                                   1,
                                   value.real(),
                                   value.imag(),
                                   real(image),
                                   real(panel),
                                   0};
            return datamanager::PRES73(group, record).failed() ? Status{-1} : Status{};
        };
        const cplx value = scale * columns.result();
        // Written at once, not gathered as forces are, so a later line that fails leaves the
        // earlier records in the group.
        if (Status s = write(pair, value); !s.done() || pair.first.wave == pair.second.wave) return s;
        return write(pair.swapped(), swapped(group, value));
    });
    if (!read.done()) return read;
    return datamanager::PTCL73(group).failed() ? transfer_failed(source.what) : Status{};
}

// All of a run --------------------------------------------------------------------------------------------------------

bool uses_direct_force(const core::ForceOptions& options) {
    const bool indirect = options[ForceOption::indirect_force] > 0, direct = options[ForceOption::direct_force] > 0;
    // If both forces are asked for, the direct one is taken only with `second_motion` at 2. So
    // just one of them goes into the W2EXF groups.
    return direct && (!indirect || options[ForceOption::second_motion] == 2);
}

Status read_second_order(const core::ForceOptions& options) {
    const bool sum = INTCOM(Integer::sum_waves) != 0, difference = INTCOM(Integer::difference_waves) != 0;
    const bool diagonal = options[ForceOption::pressure_drift] > 0;
    const int motion = options[ForceOption::second_motion];
    PairReferences references;
    if (references.read().failed()) return transfer_failed("2nd order quantities from HOLTA files.");

    Status first;
    const auto then = [&first](Status s) {
        // The argument has been evaluated by the time of the call, so later readings still run
        // after a failure. Only the first status that isn't done is kept.
        if (first.done()) first = s;
    };
    const bool from_direct = uses_direct_force(options);
    if (from_direct || options[ForceOption::indirect_force] > 0) {
        if (sum)
            then(RW2QTF(from_direct ? Numeric::direct_force_sum : Numeric::indirect_force_sum, "W2EXFSUM", references));
        if (difference) {
            then(RW2QTF(from_direct ? Numeric::direct_force_difference : Numeric::indirect_force_difference, "W2EXFDIF",
                        references));
            if (diagonal) then(RW2DFF(references));
        }
    }
    if (options[ForceOption::second_body_pressure] == 1) {
        then(RW2PAN(Numeric::body_pressure_sum, "W2PANSUM"));
        then(RW2PAN(Numeric::body_pressure_difference, "W2PANDIF"));
    }
    if (motion > 0) {
        if (sum) then(RW2QTF(Numeric::motion_sum, "W2MOTSUM", references));
        if (difference) {
            then(RW2QTF(Numeric::motion_difference, "W2MOTDIF", references));
            if (diagonal) then(RW2DFM(references));
        }
    }
    return first;
}

}  // namespace korva
