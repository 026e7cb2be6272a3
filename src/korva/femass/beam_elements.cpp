// The beams as the model has them: sections, eccentricities and guiding vectors, then their mass.
#include <algorithm>
#include <vector>

#include "datamanager/results/results.h"
#include "frame/messages.h"
#include "interfacefile/record_lookups.h"
#include "korva/femass/beams.h"
#include "korva/femass/element_input.h"
#include "korva/femass/element_masses.h"
#include "korva/femass/integration_rules.h"

namespace korva {
namespace {

using frame::MSGINT;
using frame::MSGPUT;
using frame::MSGTXT;
using interfacefile::KIFGF1;

/// Sections, and records of the local axes, by number: one for all nodes, or one for each.
struct BeamReferences {
    std::vector<int> sections, guides;
};
Status read_references(int element, BeamReferences& references) {
    const bool read =
        KIFGF1("GEONO", element, references.sections).done() && KIFGF1("TRANSNO", element, references.guides).done();
    return Status{read ? 0 : -1};
}

namespace general_beam {  // words of a GBEAMG record: the area, and its second moments
inline constexpr std::size_t area = 3, iy = 5, iz = 6;
}  // namespace general_beam

/// The words of a GBEAMG record, the area at least; none, and a message, when it isn't there.
std::span<const real> read_section(int section, int element) {
    const std::span<const real> words = interfacefile::KIFSEC("GBEAMG", section).words;
    if (words.size() > general_beam::area) return words;
    MSGPUT("Cannot find the GBEAMG card with section number");
    MSGINT(1, section);
    MSGTXT(1, "for element with internal number");
    MSGINT(1, element);
    frame::MSGUSE(2);
    return {};
}

/// The mass of a straight beam for the motions of a rigid body about the origin.
Mat6d rigid_mass(const StraightBeam& beam) {
    const Vec3d along = beam.ends[1] - beam.ends[0], middle = 0.5 * (beam.ends[0] + beam.ends[1]);
    const double length = norm(along);
    Mat6d mass;
    if (!(length > 0)) return mass;
    const Vec3d axis = 1 / length * along;
    for (const auto& [x, weight] : GAUSSP(2)) {
        Fixed<double, 3, 6> motion = motion_at(middle + x / 2 * along);
        if (beam.free_along_axis) motion -= axis * (transpose(axis) * motion);
        mass += beam.density * beam.area * length * weight / 2 * (transpose(motion) * motion);
    }
    for (int j = 0; j < 3; ++j)
        for (int i = 0; i < 3; ++i) mass(3 + i, 3 + j) += beam.density * beam.polar * length * axis[i] * axis[j];
    return mass;
}

}  // namespace

Status MBEAM2(const ElementData& element, Mat6d& mass) {
    BeamReferences references;
    if (read_references(element.number, references).failed()) return Status{-1};
    const std::vector<int>& sections = references.sections;
    if (sections.empty()) return refuse_element("No geometry data are available.");
    if (sections.front() != sections.back()) return refuse_element("The geometry must be identical at the two nodes.");

    StraightBeam beam;
    if (read_eccentricities(element.number, beam.eccentricities).failed()) return Status{-1};
    for (std::size_t k = 0; k < 2; ++k) beam.ends[k] = as<double>(element.nodes[k]) + beam.eccentricities[k];

    if (references.guides.empty()) return refuse_element("GUNIVEC card is missing on interface file.");
    // The axes don't matter to a rigid motion, but a beam without them is not as its user meant it.
    if (Vec3d guide; read_vector("GUNIVEC", references.guides[0], guide).failed()) return Status{-1};
    const std::span<const real> section = read_section(sections[0], element.number);
    if (section.empty()) return Status{-1};
    beam.density = element.density;
    beam.area = section[general_beam::area];
    beam.polar =
        section.size() > general_beam::iz ? double(section[general_beam::iy]) + double(section[general_beam::iz]) : 0;

    std::vector<real> words;
    if (!datamanager::GRES73("GELMNT1", {element.number}, words).done() || words.size() < 5) return Status{-1};
    beam.free_along_axis = datamanager::whole(words[4]) == 1;
    mass = rigid_mass(beam);
    return {};
}

Status MBTSS(const ElementData& element, Mat6d& mass) {
    BeamReferences references;
    if (read_references(element.number, references).failed()) return Status{-1};
    const auto& [sections, guides] = references;
    CurvedBeam beam;
    beam.element = element.number;
    beam.density = element.density;
    for (std::size_t k = 0; k < 3; ++k) beam.nodes[k] = as<double>(element.nodes[k]);

    if (guides.empty()) return refuse_element("No reference to GUNIVEC exists.");
    for (std::size_t k = 0; k < 3; ++k)
        if (read_vector("GUNIVEC", guides[std::min(k, guides.size() - 1)], beam.guides[k]).failed()) return Status{-1};
    if (sections.empty()) return refuse_element("No geometry data are available.");
    for (const int section : sections) {  // the last one counts
        const std::span<const real> words = read_section(section, element.number);
        if (words.empty()) return Status{-1};
        constexpr std::size_t at[] = {3, 4, 5, 6, 7, 11, 12, 13, 14};
        for (std::size_t i = 0; i < 9; ++i) beam.section[i] = at[i] < words.size() ? words[at[i]] : 0;
    }
    if (read_eccentricities(element.number, beam.eccentricities).failed()) return Status{-1};

    BeamPoints points;
    if (BTSS35(beam, points).failed()) return Status{-1};
    MassMoments moments;
    for (const BeamPoint& p : points) moments.add(p.mass * beam.area(), p.at);
    mass = moments.matrix();
    for (const BeamPoint& p : points) {
        const Mat3d inertia = p.mass * section_inertia(beam, p);
        for (int j = 0; j < 3; ++j)
            for (int i = 0; i < 3; ++i) mass(3 + i, 3 + j) += inertia(i, j);
    }
    return {};
}

}  // namespace korva
