/*
 * Turns the stored member records into the Morison model and finds the wave at its parts.
 * read_model() builds members and parts, and model() keeps them in a static copy until the number
 * of members or one of their records changes. The lookups copy out of it just the fields of the
 * type asked for. For the wave, a MemberWave is made first for one wave and heading; MORKIN then
 * uses it point by point, starting from undisturbed water and replacing the velocity and
 * acceleration where a tube feels the diffracted wave.
 */
#include "korva/morison/members.h"

#include <algorithm>
#include <cmath>
#include <string>

#include "datamanager/results/results.h"
#include "frame/messages.h"
#include "korva/morison/member_records.h"
#include "korva/store/angles.h"

namespace korva {

using datamanager::whole;

namespace {

Vec3 vector(std::span<const real> words) { return {{words[0], words[1], words[2]}}; }

struct StoredMember : Member {
    std::vector<MemberPart> own_parts;
};

// The status starts as failed, so a model that was not read through can't pass for an empty one.
struct Model {
    Status status{-1};
    int parts = 0;
    std::vector<StoredMember> members;
};

using PartWords = std::array<real, part::words>;

// Points get the length 1 so that mass times length in weight() is their whole mass. Centre and
// winch start equal; join_ends() parts them for a mooring with two parts. The images change order
// on the way: images[1] comes from stored word 3, images[3] from word 1, while 0 and 2 keep their
// places.
PartGeometry geometry(MemberType type, const PartWords& words) {
    PartGeometry g;
    g.running_number = whole(words[part::running_number]);
    const bool a_point = type == MemberType::volume || type == MemberType::point_mass;
    g.length = a_point ? 1 : words[part::length];
    g.diameter = words[part::diameter];
    g.drag_area = words[part::drag_area];
    g.centre = g.winch = vector({&words[part::centre], 3});
    // Has to be set before the loop over the images, since is_dual() goes by it.
    g.coupling = whole(words[part::coupling]);
    g.left_out = type == MemberType::pressure_area && whole(words[part::left_out]) == -1;
    // Their order in the store: x and y as they are, -x y, -x -y, x -y.
    for (int i = 0; i < 4 && g.is_dual(); ++i) g.images[i] = whole(words[part::images + (4 - i) % 4]);
    return g;
}

// Types without a Froude-Krylov entry keep 0 there, so that part_inertia() adds nothing to their
// added mass in waves.
PartCoefficients coefficients(MemberType type, const PartWords& words) {
    PartCoefficients c;
    c.mass = words[part::mass];
    c.added_mass = vector({&words[part::added_mass], 3});
    c.drag = vector({&words[part::drag], 3});
    if (type == MemberType::volume) c.froude_krylov = {{1, 1, 1}};
    if (type == MemberType::tube) c.froude_krylov = {{1, 0, 1}};
    return c;
}

MemberPart member_part(MemberType type, const PartWords& words) {
    MemberPart p;
    // The casts assign the two base parts of the object in place; the fields of MemberPart itself
    // are filled afterwards.
    static_cast<PartGeometry&>(p) = geometry(type, words);
    static_cast<PartCoefficients&>(p) = coefficients(type, words);
    p.type = type;
    if (type == MemberType::tube) p.field_point = int(words[part::field_point]);
    p.volume = words[part::volume];
    p.buoyancy_volume = words[part::buoyancy_volume];
    if (type == MemberType::tube) {
        p.waterplane_area = words[part::waterplane_area];
        p.waterplane = {{words[part::waterplane_x], words[part::waterplane_y], 0}};
    }
    if (type == MemberType::mooring) {
        p.line = whole(words[part::anchor_line]);
        p.pretension = words[part::pretension];
        p.inner_angle = words[part::inner_angle] * degree;
        p.line_direction = words[part::line_direction] * degree;
    }
    if (type == MemberType::tension_leg) {
        p.line = whole(words[part::leg_line]);
        p.matrices_on_file = int(words[part::leg_mode]) == 1;
    }
    return p;
}

/// Both parts of a mooring know both its ends.
void join_ends(std::vector<MemberPart>& parts) {
    // A mooring with one part keeps its winch at its centre, which LineDirections takes as a line
    // that ends at the fairlead.
    if (parts.size() != 2) return;
    // Copies are needed: the loop overwrites the centre of the second part with the fairlead
    // before it sets that part's winch.
    const Vec3 fairlead = parts[0].centre, winch = parts[1].centre;
    for (MemberPart& p : parts) {
        p.centre = fairlead;
        p.winch = winch;
    }
}

StoredMember stored_member(int key, const MemberRecord& record) {
    StoredMember m;
    m.type = MemberType(record.whole(member::type));
    m.number = record.whole(member::number);
    m.parts = int(record.parts.size());
    // Both sides hold the matrix by columns, so the nine words go over without a transpose.
    std::copy_n(record.words.begin() + member::axes, 9, m.axes.a.begin());
    m.beam = record.whole(member::beam);
    m.nodes = {record.whole(member::first_node), record.whole(member::second_node)};
    for (const PartWords& words : record.parts) {
        MemberPart& p = m.own_parts.emplace_back(member_part(m.type, words));
        p.member = key;
        // The part is already in the list here, so the size is its number from 1.
        p.part = int(m.own_parts.size());
        p.number = m.number;
        p.axes = m.axes;
    }
    if (m.type == MemberType::mooring) join_ends(m.own_parts);
    return m;
}

// A failed read gives a model without members. Elements without parts still take their place, so
// that a member's key remains its position plus 1. The running numbers can be checked only once
// the total is known: with 5 parts in all, a 6 makes the whole model fail.
Model read_model() {
    Model model;
    std::vector<MemberRecord> records;
    model.status = read_member_records(records);
    if (!model.status.done()) return model;
    for (const MemberRecord& record : records) {
        model.members.push_back(stored_member(int(model.members.size()) + 1, record));
        model.parts += int(record.parts.size());
    }
    // Loads of all parts stand by these numbers.
    for (const StoredMember& m : model.members)
        for (const MemberPart& p : m.own_parts)
            if (p.running_number < 1 || p.running_number > model.parts) model.status = {-1};
    return model;
}

// The first call finds -1 in all three places and reads. Later calls compare the member count and
// the two change counters, and read again when one differs. A failed model is kept as well and
// isn't tried again until then. Reading again replaces the members, so pointers into them must not
// be held across a change in the store.
const Model& model() {
    static Model kept;
    static std::array<int, 3> seen{-1, -1, -1};
    const std::array<int, 3> now{INTCOM(Integer::members), changes(Record::members), changes(Record::member_parts)};
    if (now != seen) {
        kept = read_model();
        seen = now;
    }
    return kept;
}

// Null if the model failed or the key is outside 1 to the number of members.
const StoredMember* find(int member) {
    const Model& m = model();
    return m.status.done() && member >= 1 && member <= int(m.members.size()) ? &m.members[member - 1] : nullptr;
}

/// Any of the views of a part.
template <class View>
Status find_part(int member, int part, View& found) {
    const StoredMember* m = find(member);
    if (!m || part < 1 || part > int(m->own_parts.size())) return {-1};
    // Assigns just the slice of the part that View names. On the failure above, the caller's
    // object stays as it was.
    found = m->own_parts[part - 1];
    return {};
}

}  // namespace

Status MDBODY(MorisonBody& body) {
    if (!model().status.done()) return {-1};
    body.members = int(model().members.size());
    body.parts = model().parts;
    body.length = REACOM(Real::length);
    body.volume = REACOM(Real::displacement);
    body.amplitude = REACOM(Real::drag_amplitude);
    return {};
}

Status MDELEM(int member, Member& found) {
    const StoredMember* m = find(member);
    if (!m) return {-1};
    found = *m;
    return {};
}

Status MDSLEG(int member, int part, PartGeometry& found) { return find_part(member, part, found); }
Status MDSLEP(int member, int part, PartCoefficients& found) { return find_part(member, part, found); }
Status MDSLEM(int member, int part, MemberPart& found) { return find_part(member, part, found); }

// The words are joined without a blank between them, so the caller's text must end with its own.
Status error_from(std::string_view caller, std::string_view routine, Status status) {
    return frame::refused({std::string(caller) + std::string(routine) + ", IERR = $$$$"}, {status.code});
}

Status all_parts(std::string_view caller, std::vector<MemberPart>& parts) {
    // Cleared first, so that after a failure the caller holds no parts from an earlier call.
    parts.clear();
    if (!model().status.done()) return error_from(caller, "MDSLEM", {-1});
    for (const StoredMember& m : model().members) parts.insert(parts.end(), m.own_parts.begin(), m.own_parts.end());
    return {};
}

Status read_members(std::string_view caller, Environment& environment, MorisonBody& body,
                    std::vector<MemberPart>& parts) {
    if (Status s = MDGLOE(environment); !s.done()) return error_from(caller, "MDGLOE", s);
    if (Status s = MDBODY(body); !s.done()) return error_from(caller, "MDBODY", s);
    return all_parts(caller, parts);
}

LineDirections::LineDirections(const MemberPart& part) {
    const real down = part.inner_angle, direction = part.line_direction;
    // The angle is below the horizontal, hence the minus: 30 degrees down towards x gives (0.87,
    // 0, -0.5).
    outwards = {{std::cos(down) * std::cos(direction), std::cos(down) * std::sin(direction), -std::sin(down)}};
    const Vec3 inside = part.centre - part.winch;
    // Shorter stretches count as none and leave the vector at 0, which also avoids a division by
    // zero.
    if (const real length = norm(inside); length >= 1e-5f) inboard = (1 / length) * inside;
}

// The wave at members -------------------------------------------------------------------------------------------------

MemberWave::MemberWave(const Environment& e, int wave_, int heading_)
    : wave(wave_),
      heading(heading_),
      solved(e.solved[wave_]),
      omega(e.frequencies[wave_]),
      plane(e.depth, e.gravity, e.headings[heading_], e.wave_numbers[wave_]),
      velocity_scale(std::sqrt(REACOM(Real::length) / e.gravity)),
      acceleration_scale(REACOM(Real::length) / e.gravity) {
    // Without diffracted velocities to read the list stays empty.
    if (!LOGCOM(Option::diffracted_wave_on_members) || !solved || INTCOM(Integer::member_points) < 1) return;
    velocities.resize(INTCOM(Integer::member_points));
    std::vector<cplx> stored(3 * velocities.size());
    // A constructor can't return a status, so it is kept. MORKIN reports it when a tube needs
    // these velocities; other parts aren't held up by a failed read.
    read = PGHYD(Get::record, Record::member_velocities, {wave + 1, heading + 1}, reals(std::span(stored)));
    // Three components lie together for each point: stored[4] is the y component of the second.
    for (std::size_t i = 0; i < stored.size(); ++i) velocities[i / 3][int(i % 3)] = stored[i];
}

Status MORKIN(const MemberWave& wave, const MemberPart& part, const Vec3& p, PartWave& found) {
    const numerics::WaveKinematics water = numerics::WAVKIN(wave.plane, p);
    for (int i = 0; i < 3; ++i) {
        found.velocity[i] = wave.velocity_scale * water.velocity[i];
        found.acceleration[i] = wave.acceleration_scale * water.acceleration[i];
    }
    found.pressure = wave.acceleration_scale * water.pressure;

    const bool diffracted = LOGCOM(Option::diffracted_wave_on_members) && wave.solved;
    // What was found for undisturbed water stands for all other parts. For a tube that goes on,
    // its pressure remains too.
    if (!diffracted || part.type != MemberType::tube || part.is_dual()) return {};
    if (!wave.read.done()) return error_from("MORKIN: Error from ", "PGHYD ", wave.read);
    if (part.field_point < 1 || part.field_point > int(wave.velocities.size())) return {-1};
    found.velocity = wave.velocities[part.field_point - 1];
    // Acceleration is i omega times velocity. The velocity already carries sqrt(L/g), so one more
    // such factor makes up L/g: with L/g = 4 and omega = 0.5, a speed of 1 is stored as 2 and its
    // acceleration becomes 0.5 * 2 * 2 = 2i.
    found.acceleration = cplx(0, real(wave.omega * wave.velocity_scale)) * found.velocity;
    return {};
}

}  // namespace korva
