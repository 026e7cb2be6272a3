// The Morison model while the input step builds it: members from a finite-element model and from korvaB2 cards, and the
// parts into which the properties of korvaB3 divide them. MORDAT stores what comes out.
//
// All points are in the axes of body 1, in metres, with z = 0 in still water. Keys of nodes and members count from 1.
#pragma once

#include <array>
#include <span>
#include <string_view>
#include <vector>

#include "base/fixed.h"
#include "korva/input/steps.h"
#include "korva/store/run_block.h"
#include "korva/store/run_data.h"

namespace korva {

struct MemberNode {
    int superelement = 0, occurrence = 0, number = 0;
    int internal_number = 0;  ///< in its superelement
    Vec3 at;
};

struct MemberInput {
    int superelement = 0, occurrence = 0;
    int number = 0;  ///< 0 for a point mass of the model
    int beam = 0;    ///< internal number in the structural model; 0 when it isn't a beam of that
    MemberType type{};
    int property = 0;
    std::vector<int> nodes{};  ///< one or two

    bool from_model = false;  ///< then these two are known:
    real diameter = 0;        ///< `no_diameter` or above: its section has none
    real mass = 0;            ///< of a beam per metre

    Mat3 axes = Mat3::identity();  ///< rows are the unit vectors ksi, eta and zeta
    std::vector<std::array<real, part::words>> parts{};
};
inline constexpr real no_diameter = 999999;

struct MorisonInput {
    int superelement = 0;  ///< top of the finite-element model
    std::vector<MemberNode> nodes;
    std::vector<MemberInput> members;
};

/// Fields of a korvaB3 card. Some depend on the type of element.
namespace property {
inline constexpr int words = 23;
inline constexpr int number = 1;
inline constexpr int equal_parts = 2;  ///< not 0: one card for all parts
inline constexpr int parts = 3;
inline constexpr int length = 4;  ///< of a part, or of a tension leg
inline constexpr int guide = 6;   ///< a point to which an axis turns, in input axes
inline constexpr int pretension = 6, horizontal_stiffness = 7, vertical_stiffness = 8;  ///< mooring
inline constexpr int inner_angle = 9, line_direction = 10;                              ///< mooring; degrees
inline constexpr int leg_pretension = 6, leg_stiffness = 7;                             ///< tension leg
inline constexpr int leg_mode = 11;  ///< 1: the matrix file has the stiffness of the leg
inline constexpr int diameter = 12, mass = 13;
inline constexpr int drag = 14, added_mass = 17;  ///< three coefficients each
inline constexpr int buoyancy_diameter = 20;      ///< of a 3-D element
inline constexpr int leg_x = 20, leg_y = 21;      ///< tension leg
inline constexpr int left_out = 22;               ///< pressure area: not 0 to leave it out of the dynamic loads
inline constexpr int type = 23;                   ///< of beams with this property
}  // namespace property

/// A korvaB3 card.
struct PropertyCard {
    std::array<real, property::words> words{};

    real operator()(int n) const { return words[n - 1]; }
    int whole(int n) const;
    Vec3 vector(int first) const { return {{(*this)(first), (*this)(first + 1), (*this)(first + 2)}}; }
    /// -1: take what the finite-element model tells.
    bool retained(int n) const { return (*this)(n) == -1; }
};
Status read_property_cards(std::vector<PropertyCard>& cards);

/// A korvaB2 card: a row of elements whose numbers and nodes increase regularly.
struct GeneratedRow {
    static constexpr int fields = 9;
    explicit GeneratedRow(std::span<const real> card);

    MemberType type{};
    int first = 0, step = 0, last = 0;
    std::array<int, 2> node{}, node_step{};
    int property = 0;

    /// How many elements it makes, at most one more than a model may have.
    int count() const;
    int node_of(int element, int end) const;  ///< both count from 0
};
/// From the input, before the run data store has them, and from there.
std::vector<GeneratedRow> given_members();
Status read_generated_rows(std::vector<GeneratedRow>& rows);
constexpr int nodes_of(MemberType type) {
    return type == MemberType::tube || type == MemberType::dry || type == MemberType::mooring ? 2 : 1;
}

// The steps, in their order -------------------------------------------------------------------------------------------

/// Takes beams and point masses from the finite-element model, and the nodes that korvaB2 cards name.
Status BEAINF(MorisonInput& model, Findings& found);
/// Adds the elements of the korvaB2 cards.
Status ELMB2C(MorisonInput& model, Findings& found);
/// Divides all members into parts and gives these their properties.
Status SUBDAT(MorisonInput& model, Findings& found);
/// Numbers the parts of tubes, where `vizuv` is to give the diffracted wave, and stores their places.
Status DFRDAT(MorisonInput& model);
/// Reads the stiffness of tension legs from the matrix file, for each wave.
Status MSTFRD(const MorisonInput& model);

// Small things that belong to them ------------------------------------------------------------------------------------

/// Key of a node, 0 when it isn't there.
int GINTMN(const MorisonInput& model, int superelement, int occurrence, int number);
/// Name of an element type. -1: it isn't known, which a message tells.
Status GELTYP(MemberType type, std::string_view& name);
/// Axes of a member along `direction`: eta is along it, ksi horizontal. The unit matrix when it is shorter than
/// `tolerance`.
Mat3 DIRMAT(const Vec3& direction, real tolerance);

}  // namespace korva
