// The Morison model: the slender members of body 1, and the wave at each of their parts.
//
// The input step writes the members into the run data store. They are read once, on first use, and again only when
// their records have changed; all functions here answer from that copy. Members and parts count from 1, as in the
// store.
#pragma once

#include <array>
#include <optional>
#include <string_view>
#include <vector>

#include "base/fixed.h"
#include "base/status.h"
#include "korva/store/options.h"
#include "korva/store/run_data.h"
#include "numerics/waves.h"

namespace korva {

/// Number of bodies with a Morison model.
constexpr int MDGLOM() { return 1; }

struct MorisonBody {
    int members = 0, parts = 0;
    real length = 0;     ///< L
    real volume = 0;     ///< displaced by panels and members
    real amplitude = 0;  ///< AMP, of the relative velocity about which drag is linearised
};
Status MDBODY(MorisonBody& body);

struct Member {
    MemberType type{};
    int number = 0;  ///< in reports
    int parts = 0;
    Mat3 axes;                   ///< rows are the unit vectors ksi, eta and zeta; eta is the axis of a tube
    int beam = 0;                ///< internal number in the structural model, 0 for an element that isn't there
    std::array<int, 2> nodes{};  ///< keys of their records; the second is 0 for an element with one
};
Status MDELEM(int member, Member& found);

struct PartGeometry {
    int running_number = 0;  ///< over all parts of all members, from 1
    real length = 0;         ///< 1 for 3-D elements and point masses
    real diameter = 0;
    real drag_area = 0;           ///< of a pressure area its area
    Vec3 centre;                  ///< of a mooring the fairlead
    Vec3 winch;                   ///< of a mooring with two parts, else its centre
    int coupling = 0;             ///< key of Record::coupling, 0 without
    bool left_out = false;        ///< a pressure area that the panel model replaces at the waves that it solved
    std::array<int, 4> images{};  ///< which mirror images of its panels belong to it

    /// Whether panels carry its load as well.
    bool is_dual() const { return coupling >= 1; }
};
Status MDSLEG(int member, int part, PartGeometry& found);

/// Along ksi, eta and zeta.
struct PartCoefficients {
    real mass = 0;       ///< of tubes and dry elements per metre
    Vec3 added_mass;     ///< -i names coefficient table i
    Vec3 froude_krylov;  ///< 1 where the undisturbed pressure acts: not along a tube
    Vec3 drag;
};
Status MDSLEP(int member, int part, PartCoefficients& found);

struct MemberPart : PartGeometry, PartCoefficients {
    MemberType type{};
    int member = 0, part = 0;
    int number = 0;  ///< of the member, in reports
    Mat3 axes;
    int field_point = 0;       ///< where the diffracted wave is known, from 1
    real volume = 0;           ///< that inertia forces go by, and the buoyancy of a tube
    real buoyancy_volume = 0;  ///< of a 3-D element, by a diameter of its own
    real waterplane_area = 0;
    Vec3 waterplane;                ///< where the axis of a tube cuts still water
    int line = 0;                   ///< of a mooring or tension leg
    bool matrices_on_file = false;  ///< the matrix file has the stiffness of a tension leg, wave by wave
    real pretension = 0;            ///< of a mooring
    real inner_angle = 0;           ///< of a mooring, radians below the horizontal
    real line_direction = 0;        ///< of a mooring, radians from x towards y

    /// The table that gives the inertia force at each wave length, if one is named; it needn't be defined. A tube is
    /// round: a table for one of its directions holds for both.
    std::optional<int> coefficient_table() const {
        const real named = added_mass[0] < 0 ? added_mass[0] : added_mass[2];
        if (type != MemberType::tube || !(named < 0)) return {};
        return int(std::lround(-named));
    }
    /// The unit vector eta: along a tube, and into the body from a pressure area.
    Vec3 axis() const { return {{axes(1, 0), axes(1, 1), axes(1, 2)}}; }
    /// Whether it holds the body by its stiffness.
    bool is_line() const { return korva::is_line(type); }
    /// Whether this is the second part of a mooring, which pulls at the winch; the first one pulls at the fairlead.
    bool at_winch() const { return type == MemberType::mooring && part > 1; }
    /// The point where its load acts.
    const Vec3& acts_at() const { return at_winch() ? winch : centre; }
    /// Whether waves load it: 3-D elements, tubes and pressure areas.
    bool in_waves() const {
        return type == MemberType::volume || type == MemberType::tube || type == MemberType::pressure_area;
    }
};
Status MDSLEM(int member, int part, MemberPart& found);

/// All parts of all members. A failure is reported with the words of the caller, see error_from().
Status all_parts(std::string_view caller, std::vector<MemberPart>& parts);

/// All that a step goes by: waves and water, the body, all parts. Failures are reported in the same way.
Status read_members(std::string_view caller, Environment& environment, MorisonBody& body,
                    std::vector<MemberPart>& parts);

/// Reports "`caller``routine`, IERR = ..." and gives -1: `return error_from("MORMFG: Error from ", "MDBODY", status);`
Status error_from(std::string_view caller, std::string_view routine, Status status);

/// How a mooring line runs: unit vectors out from the fairlead, and from the winch to the fairlead; the latter is 0
/// where the line ends at the fairlead.
struct LineDirections {
    Vec3 outwards, inboard;
    explicit LineDirections(const MemberPart& part);

    /// Direction in which a pretension pulls at a part: at the fairlead both stretches of the line do.
    Vec3 pull(const MemberPart& part) const { return part.at_winch() ? inboard : outwards - inboard; }
};

// The wave at members -------------------------------------------------------------------------------------------------

/// One wave from one heading; both count from 0. The diffracted wave is read from the store where the run has it.
struct MemberWave {
    MemberWave(const Environment& environment, int wave, int heading);

    int wave, heading;
    bool solved;  ///< by the panel model
    double omega;
    numerics::PlaneWave plane;
    std::vector<Vec3c> velocities;            ///< of the diffracted wave at the field points, over sqrt(g/L); else none
    Status read;                              ///< of the velocities
    real velocity_scale, acceleration_scale;  ///< what makes them non-dimensional
};

/// For a unit amplitude: velocity over sqrt(g/L), acceleration and pressure (over the density) times L/g.
struct PartWave {
    Vec3c velocity, acceleration;
    cplx pressure;
};

/// The wave at the point `p` of a part. Tubes outside the dual model feel the diffracted wave, if there is one; the
/// pressure is always that of undisturbed water.
Status MORKIN(const MemberWave& wave, const MemberPart& part, const Vec3& p, PartWave& found);

}  // namespace korva
