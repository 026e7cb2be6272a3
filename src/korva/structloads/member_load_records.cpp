/*
 * Turns the loads on Morison members into records for the beams and nodes of the structural model
 * and sums them by load case on the way. read() must come first: it places the parts on their
 * beams and fetches the still loads and those of the waves, from which load() later picks the
 * share of one part and makes it dimensional. The load writers add to the sums in body axes and
 * turn what goes on the file into input axes. Writers that overlap, such as BEAMLO and BENOL1,
 * would count the same loads twice if both ran on one object.
 */
#include "korva/structloads/member_load_records.h"

#include "datamanager/results/results.h"
#include "frame/messages.h"
#include "korva/morison/part_loads.h"
#include "korva/morison/second_order_loads.h"
#include "korva/store/angles.h"
#include "korva/store/complex_vectors.h"
#include "korva/store/options.h"
#include "korva/store/pair_numbers.h"
#include "korva/store/report.h"

namespace korva {

namespace {

constexpr real nothing = 1e-24f;  ///< a load with a smaller square isn't written

real square(const Vec3& v) { return dot(v, v); }

/// A load whose real part vanishes is not taken for one that is missing.
void mark_real_part(Vec3& re, const Vec3& im) {
    // Marks only a load whose imaginary part is worth writing. The third component gets 1e-12,
    // whose square is the threshold itself: enough to keep the real part from being all zeros, too
    // little to change the load.
    if (square(re) < nothing && square(im) >= nothing) re[2] = 1e-12f;
}

Vec6c complex(const Vec6& v) { return as<cplx>(v); }

/// Factors that make loads of Record::member_loads dimensional.
struct LoadUnits {
    real force, moment;
    LoadUnits() {
        const real weight = REACOM(Real::density) * REACOM(Real::gravity) * REACOM(Real::displacement);
        // The stored values are fractions of the displaced weight in time steps, and of that
        // weight over the length otherwise. With a weight of 5e8 N and a length of 100 m the force
        // factor is 5e8 in time steps and 5e6 for amplitudes.
        const bool steps = LOGCOM(Option::time_steps);
        force = steps ? weight : weight / REACOM(Real::length);
        moment = steps ? weight * REACOM(Real::length) : weight;
    }
};

struct StructuralNode {
    int number = 0;  ///< 0 for one that the load file of the members doesn't know
    Vec3 at;
};

// A key below 1 is no error: the node stays as the caller passed it, which after a reset means
// number 0 and a place at the origin.
Status read_node(int key, StructuralNode& node) {
    std::array<real, node::words> record{};
    if (key < 1) return {};
    if (Status s = PGHYD(Get::record, Record::member_nodes, {key}, record); !s.done()) return s;
    // Loads go to the file of the top superelement. Others number their nodes and beams anew.
    if (datamanager::whole(record[node::superelement]) == INTCOM(Integer::morison_model))
        node.number = datamanager::whole(record[node::internal_number]);
    for (int i = 0; i < 3; ++i) node.at[i] = record[node::position + i];
    return {};
}

}  // namespace

// Reading -------------------------------------------------------------------------------------------------------------

void warn_of_missing_members() {
    title("*** WARNING: LOADS ON MORISON ELEMENTS THAT ARE NOT IN THE STRUCTURAL MODEL ARE NOT WRITTEN.");
    title(
        "    BEAMS MUST STAND IN THE SUPERELEMENT ITSELF THAT korvaA8 NAMES AS MORISON MODEL, AND THAT IN THE "
        "STRUCTURE.");
}

// Any failure of MDSLEG comes back as -1, and place is then left untouched.
Status MDSLNO(int member, int part, int& place) {
    PartGeometry found;
    if (!MDSLEG(member, part, found).done()) return {-1};
    place = found.running_number;
    return {};
}

// The parts have to come member by member with part 1 in front, because the member, its two nodes
// and the length passed so far carry over from one part to the next.
Status MemberLoadRecords::read_parts() {
    std::vector<MemberPart> parts;
    if (Status s = all_parts("MemberRecords: Error from ", parts); !s.done()) return s;
    Member member;
    StructuralNode first, second;
    real before = 0;
    bool left_out = false;
    for (const MemberPart& p : parts) {
        if (p.part == 1) {
            if (Status s = MDELEM(p.member, member); !s.done()) return s;
            // read_node doesn't clear the number of a node that it can't place, so without this
            // reset the member would inherit the nodes of the one before.
            first = second = {};
            if (Status s = read_node(member.nodes[0], first); !s.done()) return s;
            if (Status s = read_node(member.nodes[1], second); !s.done()) return s;
            before = 0;
        }
        BeamPart part;
        static_cast<MemberPart&>(part) = p;
        if (Status s = MDSLNO(p.member, p.part, part.place); !s.done()) return s;
        // Without a known first node the beam counts as unknown too. This holds for all parts of
        // the member alike, so a tube is kept or left out as a whole.
        part.beam = first.number > 0 ? member.beam : 0;
        // A tube or dry element refers to its first node from every part, as its loads are moved
        // there. Of other elements part 1 goes to the first node and later parts to the second.
        part.node = p.part == 1 || part.on_beam() ? first.number : second.number;
        part.first_end = first.at;
        part.beam_length = norm(second.at - first.at);
        part.before = before;
        // A beam of 10 m with parts of 4 m and 6 m gives before 0 and behind 6 for the first,
        // before 4 and behind 0 for the second.
        part.behind = part.beam_length - before - p.length;
        before += p.length;
        if ((part.on_beam() ? part.beam : part.node) > 0)
            parts_.push_back(part);
        else
            left_out = true;
    }
    if (left_out) warn_of_missing_members();
    return {};
}

// The order matters for the sums as well as for the loads: waves_ is filled heading by heading
// with the waves inside, and load() relies on exactly this order.
Status MemberLoadRecords::read() {
    if (Status s = read_parts(); !s.done()) return s;
    if (cases_.still > 0)
        if (Status s = STLOAD(still_); !s.done()) return s;
    if (cases_.dynamic <= 0) return {};
    MorisonBody body;
    if (Status s = MDBODY(body); !s.done()) return s;
    for (int heading = 1; heading <= cases_.headings; ++heading)
        for (int wave = 1; wave <= cases_.waves; ++wave) {
            // A part takes 6 reals for each time step, or 12 without steps: 6 complex values as
            // pairs of real and imaginary part. The buffer must have its full size before PGHYD
            // fills it. The reference holds only until the next emplace_back.
            std::vector<real>& loads =
                waves_.emplace_back(std::size_t(body.parts) * (cases_.steps > 0 ? 6 * cases_.steps : 12));
            if (Status s = PGHYD(Get::record, Record::member_loads, {wave, heading}, loads); !s.done()) return s;
        }
    // One place for every ordered pair of single waves. 2 headings with 3 waves are 6 single waves
    // and so 36 pairs. BENOL2 adds into this vector and needs it to be sized here.
    if (LOGCOM(Option::second_order_member_loads)) {
        const std::size_t single = std::size_t(cases_.headings) * cases_.waves;
        sums.pairs.assign(single * single, {});
    }
    return {};
}

// Gives the load of one part in N and Nm, still in body axes. Time steps yield real values, so the
// imaginary part is then 0.
Vec6c MemberLoadRecords::load(const BeamPart& part, const WaveCase& at) const {
    static_assert(sizeof(cplx) == 2 * sizeof(real));
    const LoadUnits units;
    const std::vector<real>& all = waves_[std::size_t(at.heading) * cases_.waves + at.wave];
    const std::size_t place = std::size_t(part.place - 1);
    Vec6c load;
    for (std::size_t i = 0; i < 6; ++i) {
        // The part runs slowest, then the step, then the component. For place 3 and component 1,
        // step 1 of 4 stands at 6 * (2 * 4 + 1) + 1 = 55. Without steps the same component is the
        // pair at 26 and 27.
        const cplx value = cases_.steps > 0 ? cplx(all[6 * (place * cases_.steps + at.step) + i])
                                            : cplx(all[12 * place + 2 * i], all[12 * place + 2 * i + 1]);
        load[int(i)] = value * (i < 3 ? units.force : units.moment);
    }
    return load;
}

// Sums ----------------------------------------------------------------------------------------------------------------

void MemberLoadRecords::add_still(const BeamPart& part) {
    // Places count from 1, the vector from 0.
    const Vec6& load = still_[part.place - 1].load;
    sums.all.still += load;
    if (part.is_line()) sums.moorings.still += load;
}

// The step selects the value within the wave, for which MemberSums has reserved room. Lines count
// twice, in the total and in their own share.
void MemberLoadRecords::add_wave(const BeamPart& part, const WaveCase& at, const Vec6c& load) {
    sums.all.at(at, at.step) += load;
    if (part.is_line()) sums.moorings.at(at, at.step) += load;
}

// Line loads ----------------------------------------------------------------------------------------------------------

namespace {

/// What panels do besides the force in the middle of the part that they are tied to: they turn it.
Vec6c moment_of_panels(const MemberPart& part, const Vec6c& load) {
    if (!part.is_dual()) return {};
    // The load is taken about the centre of the part and its force then dropped, as the caller
    // writes the force by itself. What is left is a pure couple.
    const Vec6c about_middle = numerics::COFF33(load, {}, part.centre);
    return {{0, 0, 0, about_middle[3], about_middle[4], about_middle[5]}};
}

/// A load of a whole tube, about the origin of the body, as one at its first node.
void write_at_first_node(LoadFile& file, int number, const BeamPart& tube, Vec6c load, const InputAxes& axes) {
    // The shift has to come before the turn, since the first end and the load are both in body
    // axes here. The moment changes by the lever of the force, so a force that acts right at the
    // first node arrives there without a moment.
    load = numerics::COFF33(load, {}, tube.first_end);
    const Vec3c force = axes.force_from_body(load), moment = axes.moment_from_body(load);
    file.add("BNLOAD", {real(number), 1, 1, 0, real(tube.node), 6},
             {real_part(force).a, real_part(moment).a, imaginary_part(force).a, imaginary_part(moment).a});
}

}  // namespace

// The sum is taken before the tests for small loads, so that it doesn't depend on what is written.
void MemberLoadRecords::still_on_beam(LoadFile& file, const BeamPart& part) {
    add_still(part);
    const Vec6c load = complex(still_[part.place - 1].load);
    // The force is spread evenly over the part: 5000 N on 2.5 m become 2000 N/m. The record gets
    // this value twice, for both ends of the stretch, which before and behind mark off on the
    // beam.
    const Vec3 line = (1 / part.length) * real_part(axes_.force_from_body(load));
    const real number = real(cases_.number(cases_.still, 0));
    if (square(line) >= nothing)
        file.add("BELOAD1", {number, 1, 0, 1, real(part.beam), part.before, part.behind, 6, 0}, {line.a, line.a});
    // A line load can't carry the moment, so it goes to the first node in a record of its own with
    // zero force.
    if (const Vec3 moment = axes_.direction_from_body(still_[part.place - 1].moment); square(moment) >= nothing)
        file.add("BNLOAD", {number, 1, 0, 0, real(part.node), 6}, {Vec3{}.a, moment.a});
}

void MemberLoadRecords::BEAMLO(LoadFile& file) {
    // Without waves there is no first wave for the still loads to go along with, so they are
    // written here.
    if (cases_.dynamic <= 0 || waves_.empty()) {
        for (const BeamPart& part : parts_)
            if (part.on_beam() && cases_.still > 0) still_on_beam(file, part);
        return;
    }
    cases_.each_wave([&](const WaveCase& at) {
        // The still loads go out with the first wave of the first heading, so that they don't
        // return with every wave.
        const bool first = at.heading == 0 && at.wave == 0;
        for (const BeamPart& part : parts_) {
            if (!part.on_beam()) continue;
            if (first && cases_.still > 0) still_on_beam(file, part);
            const Vec6c all = load(part, at);
            add_wave(part, at, all);
            const int number = cases_.number(cases_.dynamic, 0, at);
            // A couple is the same about any point, so the shift to the first node leaves it as it
            // is. It is written ahead of the test below and so stands on the file even where the
            // line load vanishes.
            if (part.is_dual()) write_at_first_node(file, number, part, moment_of_panels(part, all), axes_);
            const Vec3c line = cplx(1 / part.length) * axes_.force_from_body(all);
            Vec3 re = real_part(line);
            const Vec3 im = imaginary_part(line);
            // Both parts are tested together: a load that is wholly imaginary at this phase must
            // not be lost.
            if (square(re) + square(im) < nothing) continue;
            mark_real_part(re, im);
            file.add("BELOAD1", {real(number), 1, 1, 1, real(part.beam), part.before, part.behind, 6, 0},
                     {re.a, re.a, im.a, im.a});
        }
    });
}

// The tubes form the outer loop here, so all waves and steps of one tube follow each other on the
// file.
void MemberLoadRecords::BEAMLD(LoadFile& file) {
    each_tube([&](std::span<const BeamPart> tube) {
        if (cases_.still > 0)
            for (const BeamPart& part : tube) still_on_beam(file, part);
        // A dry element is done once its still load is written.
        if (cases_.dynamic <= 0 || tube[0].type != MemberType::tube) return;
        cases_.each_wave([&](const WaveCase& at) {
            for (const BeamPart& part : tube) {
                const Vec6c all = load(part, at);
                add_wave(part, at, all);
                // Values of time steps are real, so the record has one pair of line loads and no
                // imaginary part.
                const Vec3 line = (1 / part.length) * real_part(axes_.force_from_body(all));
                if (square(line) < nothing) continue;
                file.add("BELOAD1",
                         {real(cases_.number(cases_.dynamic, 0, at)), 1, 0, 1, real(part.beam), part.before,
                          part.behind, 6, 0},
                         {line.a, line.a});
            }
        });
    });
}

// Finds runs of equal member numbers in parts_, so the parts of a member must stay next to each
// other. Members 4, 4, 4, 7 give a span of three parts and one of a single part. The first part
// decides for its run whether it is on a beam.
template <class Use>
void MemberLoadRecords::each_tube(Use use) const {
    for (std::size_t first = 0, end; first < parts_.size(); first = end) {
        end = first + 1;
        while (end < parts_.size() && parts_[end].member == parts_[first].member) ++end;
        if (parts_[first].on_beam()) use(std::span(parts_).subspan(first, end - first));
    }
}

// Loads at nodes ------------------------------------------------------------------------------------------------------

void MemberLoadRecords::BENOL1(LoadFile& file) {
    // At rest the loads remain line loads along the beam; only those of the waves are gathered at
    // the node.
    if (cases_.still > 0)
        for (const BeamPart& part : parts_)
            if (part.on_beam()) still_on_beam(file, part);
    if (cases_.dynamic <= 0) return;
    cases_.each_wave([&](const WaveCase& at) {
        each_tube([&](std::span<const BeamPart> tube) {
            Vec6c sum;
            // The parts may simply be added, since their moments are all about the origin of the
            // body. The lever to the first node is taken off once, from the sum.
            for (const BeamPart& part : tube) sum += load(part, at);
            add_wave(tube[0], at, sum);
            write_at_first_node(file, cases_.number(cases_.dynamic, 0, at), tube[0], sum, axes_);
        });
    });
}

void MemberLoadRecords::BENOL2(LoadFile& file) {
    const SecondOrderLoads& loads = second_order_loads;
    // Second-order loads exist only after they have been computed, and an empty CSUMLD isn't an
    // error.
    if (cases_.dynamic <= 0 || loads.CSUMLD.empty()) return;
    const real length = REACOM(Real::length);
    // These loads have units of their own, not those of LoadUnits: density times gravity times
    // length for a force, and once more the length for a moment.
    const real force = REACOM(Real::density) * REACOM(Real::gravity) * length, moment = force * length;
    cases_.each_wave([&](const WaveCase& one) {
        each_tube([&](std::span<const BeamPart> tube) {
            cases_.each_wave([&](const WaveCase& two) {
                Vec6c sum;
                for (const BeamPart& part : tube)
                    sum += loads.at(one.wave, one.heading, two.wave, two.heading, part.place - 1);
                for (int i = 0; i < 6; ++i) sum[i] *= i < 3 ? force : moment;
                // PAIRIX counts from 1, the loops from 0. The numbers of pairs follow those of the
                // single waves: with 2 headings and 3 waves, pair 7 takes place 0 in the sums.
                const int pair =
                    PAIRIX(one.heading + 1, two.heading + 1, one.wave + 1, two.wave + 1, cases_.headings, cases_.waves);
                sums.pairs[place_of_pair(cases_, pair)] += sum;
                write_at_first_node(file, second_order_case(cases_, pair), tube[0], sum, axes_);
            });
        });
    });
}

void MemberLoadRecords::NODELO(LoadFile& file) {
    // Lines that the option keeps off the file are missing from the sums too, since they are
    // skipped before anything is added.
    const auto counts = [](const BeamPart& part) {
        return !part.on_beam() && (!part.is_line() || LOGCOM(Option::mooring_loads_on_file));
    };
    const auto write_still = [&](const BeamPart& part) {
        add_still(part);
        const StaticLoad& still = still_[part.place - 1];
        const Vec3 force = real_part(axes_.force_from_body(complex(still.load)));
        if (square(force) >= nothing)
            file.add("BNLOAD", {real(cases_.number(cases_.still, 0)), 0, 0, 0, real(part.node), 6},
                     {force.a, axes_.direction_from_body(still.moment).a});
    };
    // In time steps tubes alone have loads of waves.
    const bool waves = cases_.dynamic > 0 && cases_.steps == 0 && !waves_.empty();
    if (!waves) {
        for (const BeamPart& part : parts_)
            if (counts(part) && cases_.still > 0) write_still(part);
        return;
    }
    cases_.each_wave([&](const WaveCase& at) {
        for (const BeamPart& part : parts_) {
            if (!counts(part)) continue;
            if (at.heading == 0 && at.wave == 0 && cases_.still > 0) write_still(part);
            const Vec6c all = load(part, at);
            add_wave(part, at, all);
            // The whole force goes to the node, but of the moment only what the panels add about
            // the centre of the part.
            const Vec3c force = axes_.force_from_body(all),
                        moment = axes_.moment_from_body(moment_of_panels(part, all));
            Vec3 re = real_part(force);
            const Vec3 im = imaginary_part(force);
            if (square(re) + square(im) < nothing) continue;
            mark_real_part(re, im);
            file.add("BNLOAD", {real(cases_.number(cases_.dynamic, 0, at)), 0, 1, 0, real(part.node), 6},
                     {re.a, real_part(moment).a, im.a, imaginary_part(moment).a});
        }
    });
}

// Added mass ----------------------------------------------------------------------------------------------------------

void MemberLoadRecords::BEMASS(LoadFile& file) const {
    const real density = REACOM(Real::density);
    bool tabled = false;
    each_tube([&](std::span<const BeamPart> tube) {
        if (tube[0].type != MemberType::tube) return;
        std::vector<real> stretches, masses;
        for (const BeamPart& part : tube) {
            // Mass of the liquid that a metre of the part displaces. A diameter of 2 m at 1025
            // kg/m3 gives about 3220 kg/m, which the coefficients then scale.
            const real by_length = density * quarter_pi * part.diameter * part.diameter;
            const bool table = part.coefficient_table().has_value();
            tabled |= table;
            // A table has no single coefficient to write, so the stretch stays in the record with
            // zero mass and one warning follows at the end.
            const real ksi = table ? 0 : by_length * part.added_mass[0],
                       zeta = table ? 0 : by_length * part.added_mass[2];
            // Start and end as fractions of the beam, 0.4 and 1 for the last 6 m of 10 m. Each
            // stretch goes with six masses, three for either end, equal because the mass is
            // constant along the part.
            stretches.insert(stretches.end(),
                             {part.before / part.beam_length, (part.before + part.length) / part.beam_length});
            masses.insert(masses.end(), {0, ksi, zeta, 0, ksi, zeta});
        }
        file.add("BEMASS1", {0, real(tube[0].beam), 0, 2}, {stretches, masses});
    });
    if (tabled) title("*** WARNING: TABLED ADDED MASS IS NOT WRITTEN.");
}

void MemberLoadRecords::NOMASS(LoadFile& file) const {
    for (const BeamPart& part : parts_) {
        if (part.type != MemberType::volume) continue;
        // The diagonal of T' m T, with the axes of the element in input axes as the rows of T.
        Vec3 mass;
        // Terms off the diagonal are dropped. An element turned by 45 degrees about z with a mass
        // along its first axis alone has the row (0.71, 0.71, 0) and puts half of that mass on x
        // and half on y.
        for (int axis = 0; axis < 3; ++axis) {
            const Vec3 row = axes_.direction_from_body({{part.axes(axis, 0), part.axes(axis, 1), part.axes(axis, 2)}});
            for (int i = 0; i < 3; ++i)
                mass[i] += REACOM(Real::density) * part.volume * part.added_mass[axis] * row[i] * row[i];
        }
        file.add("BNMASS", {real(part.node), 6}, {mass.a, Vec3{}.a});
    }
}

}  // namespace korva
