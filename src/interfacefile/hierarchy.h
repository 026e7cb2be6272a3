// The superelements of a model and how they are made of each other.
//
// Each place where a superelement stands is an occurrence. Occurrences have numbers, their hierarchy references: 1 is
// the top, the others follow breadth first, so that those of one superelement are in a row. The nodes and elements are
// those of level 1.
//
// A placement turns coordinates of a superelement into those of one that stands in it. For one that is moved by +10 the
// shift is -10.
#pragma once

#include <map>
#include <optional>
#include <vector>

#include "base/fixed.h"
#include "base/status.h"

namespace interfacefile {

inline constexpr int top_reference = 1;

/// turn * x + shift
struct Placement {
    Mat3d turn = Mat3d::identity();
    Vec3d shift{};

    Vec3d operator()(const Vec3d& x) const { return turn * x + shift; }
    /// `inner` first.
    Placement operator*(const Placement& inner) const { return {turn * inner.turn, (*this)(inner.shift)}; }
};
/// None when the matrix is singular.
std::optional<Placement> inverse(const Placement& placement);

/// What the file of a superelement tells of its place in a model.
struct SuperelementOutline {
    bool identified = false;  ///< it has an IDENT record
    int type = 0, level = 0;
    /// The superelements that it is made of, from its GELMNT2 records.
    struct Part {
        int number, type;
        Placement from_parent;
    };
    std::vector<Part> parts;
    int elements = 0;  ///< of its own, and point masses
};

struct Superelement {
    int type = 0;
    int index = 0;               ///< among those of its type, from 1; 0: not told
    int level = 0;               ///< 1: nodes and elements, above that superelements
    int parent = top_reference;  ///< of the top: itself
    std::vector<int> parts;      ///< references of those that it is made of; 0 for a place that is left empty
    int selection = 0;           ///< of the model database: its records, which those of its type share; 0: not there
    std::optional<Placement> from_parent;
    Placement from_top;
};

struct Hierarchy {
    std::map<int, Superelement> all;  ///< by reference
    int next = top_reference;         ///< the next free reference
    std::map<int, int> last_index;    ///< by type
};

/// Enters superelement `ref`, which stands in `parent`, and keeps references for its parts. Status -1: its file does
/// not tell what it is, or its records are those of a superelement that it stands in.
Status CREHIR(Hierarchy& hierarchy, int parent, int ref, const SuperelementOutline& outline, int selection);
/// Places superelement `ref`, which is part `number` of its parent, `above`. Status -1: that part is of another type,
/// or not there.
Status CREHSU(Hierarchy& hierarchy, int ref, const SuperelementOutline& above, int number, int type);

/// Placement of a superelement in one that it stands in, however deep. Status -1: one between them has none; -2: it
/// does not stand in `stop`.
Status KIFTRA(const Hierarchy& hierarchy, int ref, int stop, Placement& placement);
/// Settles `from_top`. Status -1: it can't be told.
Status KIFRST(Hierarchy& hierarchy, int ref);
/// The index of a superelement among those of its type, which is settled when it was not.
int KIFIND(Hierarchy& hierarchy, int ref);

enum class Levels { first, higher, all };
/// Lists a superelement and those below it, each before its parts. `top` itself counts as level 1 when it has no parts.
/// Status -1: one of them is not there, or stands in itself.
Status KIFGLS(const Hierarchy& hierarchy, int top, Levels levels, std::vector<int>& list);
/// Lists those of level 1 in the same order. A superelement that is alone counts, whatever its level.
Status GESLST(const Hierarchy& hierarchy, int top, std::vector<int>& list);

}  // namespace interfacefile
