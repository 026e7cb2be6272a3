/*
 * Adds up the mass of a finite-element model, or of one side of a cut, and finds its centre of
 * gravity. weigh_model walks the model once, keeps a matrix for each part in the axes of its
 * superelement, notes where the occurrences stand, and writes the messages about what can't be
 * weighed. GEOMS0 and GEOMSC work from that store, so further cuts need no new walk. Both sum the
 * parts, place the sums in global axes and solve for the centre.
 */
#include "korva/femass/model_mass.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <string>

#include "frame/messages.h"
#include "frame/process.h"
#include "interfacefile/element_types.h"
#include "interfacefile/model.h"
#include "interfacefile/properties.h"
#include "korva/femass/element_masses.h"
#include "numerics/dense.h"
#include "numerics/rigid_body.h"

namespace korva {
namespace {

using frame::MSGINT;
using frame::MSGPUT;
using frame::MSGTXT;

// The walk -----------------------------------------------------------------------------------------------------------

constexpr struct {
    int type;
    Status (*routine)(const ElementData& element, Mat6d& mass);
    bool has_density = true;  ///< of its material; the others bring their own
} weighed[] = {
    {11, MNODMS, false}, {15, MBEAM2},       {20, MIHEX},        {21, MLHEX}, {23, MBTSS}, {24, MFQUS},
    {25, MFTRS},         {26, MSCTS},        {28, MSCQS},        {30, MIPRI}, {31, MITET}, {32, MTPRI},
    {33, MTETR},         {34, MLCTS, false}, {35, MLCQS, false}, {59, MFTAS}, {60, MFQAS},
};
// Elements of these types are passed over without a message, and they don't count as ignored.
constexpr int springs_and_dampers[] = {13, 16, 17, 18, 19, 40};

std::string type_name(int type) {
    std::string name;
    (void)interfacefile::ELTNAM(type, name);
    return name;
}

Status weigh(const ElementData& element, int type, Mat6d& mass) {
    const auto found =
        std::find_if(std::begin(weighed), std::end(weighed), [type](const auto& w) { return w.type == type; });
    const bool known = found != std::end(weighed);
    ElementData with_density = element;
    // An unknown type is asked for its density too. If that can't be found, the message is about
    // the density and not about the type.
    if ((!known || found->has_density) && !interfacefile::GEOMAT(element.number, with_density.density).done()) {
        MSGPUT("Cannot find material density.");
        return Status{-1};
    }
    if (known) return found->routine(with_density, mass);
    MSGPUT("Calculation of global mass contribution for");
    MSGTXT(1, type_name(type));
    MSGTXT(1, "elements is not implemented.");
    return Status{-1};
}

void tell_ignored(const interfacefile::Element& element, int number, int superelement) {
    MSGPUT("Ignoring globas mass contribution for");
    MSGTXT(1, type_name(element.type));
    MSGTXT(1, "element with internal / external number");
    MSGINT(1, number);
    MSGTXT(1, "/");
    MSGINT(1, element.external_number);
    MSGTXT(1, "from occurrence");
    // It is 1 in each message, because weigh_model has the parts weighed only while the first
    // occurrence is current.
    MSGINT(1, 1);
    MSGTXT(1, "of superelement type");
    MSGINT(1, superelement);
    frame::warn();
}

/// The parts of the current superelement. All its occurrences have the same ones.
std::vector<ModelMasses::Part> weigh_superelement(const interfacefile::SuperelementType& kind, bool& empty) {
    std::vector<ModelMasses::Part> parts;
    parts.reserve(std::size_t(kind.elements));
    if (kind.missing) parts.emplace_back().ignored = true;  // it is an element of the model above
    // Room for the nodes of one element, written over by the next. An element may have 32 nodes at
    // most.
    std::array<Vec3, 32> at;
    for (int e = 1; e <= kind.elements; ++e) {
        const interfacefile::Element element = interfacefile::GEOELE(e);
        // Set before springs are skipped, so a model of springs alone is not empty, and GEOMS0
        // reports that it has no centre.
        empty = false;
        if (std::ranges::count(springs_and_dampers, element.type) > 0) continue;
        ModelMasses::Part& part = parts.emplace_back();
        const std::span nodes = std::span(at).first(element.nodes.size());
        for (std::size_t k = 0; k < nodes.size(); ++k) {
            nodes[k] = interfacefile::GEONDL(element.nodes[k]).at;
            part.middle += 1 / real(nodes.size()) * nodes[k];
        }
        part.ignored = !weigh({e, element.external_number, element.nodes, nodes}, element.type, part.mass).done();
        if (part.ignored) {
            // Drops whatever the routine wrote before it failed. The part itself stays, so that
            // its middle can tell on which side of a cut it is missing.
            part.mass = {};
            tell_ignored(element, e, kind.number);
        }
    }
    for (int n = 1; n <= kind.nodes; ++n) {
        ModelMasses::Part part;
        part.middle = interfacefile::GEONDL(n).at;
        const Status status = MPNTMS(n, part.middle, part.mass);
        // A status above 0 leaves no part and does not touch `empty`. One below 0 gives an ignored
        // part, whose mass MPNTMS has set to zero.
        if (status.code > 0) continue;
        part.ignored = status.failed();
        parts.push_back(part);
        empty = false;
    }
    return parts;
}

// The sums -----------------------------------------------------------------------------------------------------------

/// Adds up the parts, each by the weight that `weight_of` gives it.
template <class Weight>
Mat6d sum_of(const std::vector<ModelMasses::Part>& parts, int& ignored, Weight weight_of) {
    Mat6d sum;
    for (const ModelMasses::Part& part : parts) {
        const double weight = weight_of(part.middle);
        // A part on the other side is not counted as ignored either. Leaving it out also matters
        // for an infinite mass, which times 0 would turn the sum into NaN.
        if (weight == 0) continue;
        ignored += part.ignored;
        sum += weight * part.mass;
    }
    return sum;
}

/// What a superelement with this mass adds to the model where it stands.
Mat6d placed(const Mat6d& mass, const ModelMasses::Occurrence& o) {
    // The turn leads from global axes to those of the superelement, so its transpose leads back.
    return numerics::IDTRAN_MAT(transpose(o.turn), o.shift, mass);
}

/// The centre from the static moments. Three of them, since M11 and M22 may differ: a beam may have no mass for motions
/// along itself. Status below 0: there is no mass, or one that no number can tell, as with a node that stands at 1E30.
Status find_centre(const Mat6& m, Vec3& centre) {
    // A value that is finite in double precision may not be so here: a node at 1E30 brings squares
    // of 1E60, far beyond single precision.
    if (!std::ranges::all_of(m.values(), [](real x) { return std::isfinite(x); })) return Status{-1};
    // Parallel beams of that sort have none; rounding would give them one anywhere.
    const double both = double(m(0, 0)) * double(m(1, 1)), coupling = double(m(0, 1)) * double(m(1, 0));
    // The equations below have the determinant M11 (M11 M22 - M12 M21), so this keeps them from
    // being singular. Without mass the test reads 0 <= 0 and refuses as well.
    if (both - coupling <= 1e-5 * both) return Status{-1};
    // Stored by columns, for the unknowns cx, cy, cz. The rows are M51 = M11 cz - M31 cx, M61 =
    // M21 cx - M11 cy and M62 = M22 cx - M12 cy. A plain mass of 2 at (3, 4, 5) has the moments
    // 10, -8 and 6.
    Mat3 a{{-m(2, 0), m(1, 0), m(1, 1), 0, -m(0, 0), -m(0, 1), m(0, 0), 0, 0}};
    const Vec3 moments{{m(4, 0), m(5, 0), m(5, 1)}};
    std::array<int, 3> order;
    Vec3 x;
    if (Status s = numerics::LUDEC(numerics::view(a), order); s.failed()) return s;
    if (Status s = numerics::LUSOLV(numerics::view(a), order, x.values(), moments.values()); s.failed()) return s;
    // The solution stands in the order of the pivots and is put back into x, y, z.
    for (int i = 0; i < 3; ++i) centre[i] = x[order[i]];
    return {};
}

Status no_centre(const Mat6& m) {
    MSGPUT("ERROR in global mass matrix. Cannot calculate");
    MSGTXT(1, "center of gravity.");
    MSGPUT("Global mass matrix:");
    MSGPUT("         1           2           3           4           5           6");
    for (int i = 0; i < 6; ++i) {
        // As one line: MSGTXT would break it before the last column.
        MSGPUT(" $  $$$$$$G$$$$ $$$$$$G$$$$ $$$$$$G$$$$ $$$$$$G$$$$ $$$$$$G$$$$ $$$$$$G$$$$");
        // The seven fields of the line are filled in order: the number of the row, then its six
        // values.
        frame::MSGIFL(i + 1);
        for (int j = 0; j < 6; ++j) frame::MSGRFL(m(i, j));
    }
    MSGPUT(" ");
    frame::MSGUSE(5);
    const Status status{-1};
    frame::print_file().write("(/,' *** ERROR FROM GEOMSC, ERROR FLAG = ',I4)", status.code);
    return status;
}

}  // namespace

ModelMasses weigh_model() {
    ModelMasses masses;
    masses.unseen = interfacefile::elements_above_level_1();
    if (masses.unseen > 0) {
        MSGPUT("Ignoring global mass contribution for");
        MSGINT(1, masses.unseen);
        MSGTXT(1, "elements and point masses of superelements above level 1");
        frame::warn();
    }
    for (int type = 1; type <= interfacefile::GEOCSE(); ++type) {
        const interfacefile::SuperelementType kind = interfacefile::GEOSEL(type);
        ModelMasses::Type& all = masses.types.emplace_back();
        for (int occurrence = 1; occurrence <= kind.occurrences; ++occurrence) {
            // Has to come before the parts are weighed and the placement is read, since both are
            // taken from the current occurrence.
            interfacefile::GEOCUR(type, occurrence);
            if (occurrence == 1) all.parts = weigh_superelement(kind, masses.empty);
            all.occurrences.push_back({interfacefile::GEOTRA(), interfacefile::GEOTRV()});
        }
    }
    return masses;
}

Status GEOMS0(const ModelMasses& masses, ModelMass& result) {
    result = {};
    result.ignored = masses.unseen;
    Mat6d sum;
    for (const ModelMasses::Type& type : masses.types) {
        // No weight depends on where an occurrence stands, so one sum for each type is enough.
        const Mat6d mass = sum_of(type.parts, result.ignored, [](const Vec3&) { return 1; });
        for (const ModelMasses::Occurrence& o : type.occurrences) sum += placed(mass, o);
    }
    result.matrix = sum;
    // An empty model is no error: its centre stays at the origin and no message is written.
    if (masses.empty || find_centre(as<real>(sum), result.centre).done()) return {};
    return no_centre(as<real>(sum));
}

Status GEOMSC(const ModelMasses& masses, const numerics::SymmetryPlane& cut, real length, ModelMass& result) {
    // A normal of unit length has a component of at least 1 / sqrt(3) = 0.577, so 0.5 tells it
    // from a normal of zeros.
    const auto counts = [](real component) { return std::abs(component) >= 0.5f; };
    if (std::ranges::none_of(cut.normal.values(), counts)) return GEOMS0(masses, result);
    result = {};
    Mat6d sum;
    for (const ModelMasses::Type& type : masses.types)
        for (const ModelMasses::Occurrence& o : type.occurrences) {
            // The cut is taken into the axes of the superelement, which saves moving each part.
            // Its point is the origin because the middles are measured from on_cut.
            const numerics::SymmetryPlane plane{{}, o.turn * cut.normal};
            const Vec3 on_cut = o.turn * (cut.point - o.shift);
            const auto weight = [&](const Vec3& middle) {
                // Dividing by the length makes the tolerance relative: for a length of 200, a
                // middle within 0.002 of the cut counts as on it. The length must not be zero.
                return numerics::SYMWGT(1 / length * (middle - on_cut), {&plane, 1}, 1e-5f).weight;
            };
            sum += placed(sum_of(type.parts, result.ignored, weight), o);
        }
    result.matrix = sum;
    // A cut may well leave one side without mass, so this gives neither a message nor a bad
    // status.
    if (find_centre(as<real>(sum), result.centre).failed()) result.centre = {};
    return {};
}

}  // namespace korva
