#include "korva/subprograms/solved_problems.h"

#include <algorithm>

#include "core/hull/symmetry.h"
#include "korva/store/options.h"
#include "korva/subprograms/hull_panels.h"

namespace korva {

namespace {

/// -1 when a problem isn't wanted, 1 when it is. Where the input asks for it, 0: only for the modes that it lists.
int problem_index(Integer some_modes, Option wanted) {
    if (INTCOM(some_modes) != 0) return 0;
    return LOGCOM(wanted) ? 1 : -1;
}

/// Planes of symmetry in which a single hull stands. gadro mirrors it in the others.
struct PlanesInUse {
    bool x, y;
};
PlanesInUse planes_in_use() {
    std::vector<BodyOrigin> origins;
    (void)read_origins(origins);  // WW2POT tells when they are missing
    const BodyOrigin& origin = origins[0];
    const bool turned = origin.heading != 0;
    return {.x = LOGCOM(Option::symmetric_x) && !turned && origin.position[0] == 0,
            .y = LOGCOM(Option::symmetric_y) && !turned && origin.position[1] == 0};
}

}  // namespace

bool sources_needed() {
    return LOGCOM(Option::source_strengths) || LOGCOM(Option::solve_sources) || LOGCOM(Option::second_order);
}

bool sources_wanted() {
    return (LOGCOM(Option::field_velocities) && field_point_counts().given > 0) ||
           (LOGCOM(Option::diffracted_wave_on_members) && INTCOM(Integer::member_points) > 0);
}

SolvedProblems solved_problems() {
    const int bodies = INTCOM(Integer::bodies);
    SolvedProblems p{.irad = problem_index(Integer::radiation_of_some_modes, Option::radiation),
                     .idiff = problem_index(Integer::diffraction_of_some_modes, Option::diffraction),
                     .modes = std::vector<int>(std::size_t(6 * bodies))};
    // Bodies that are fixed have no modes by which a part of the diffraction problem could be chosen.
    if (bodies > 1 && p.irad == -1 && p.idiff == 0) p.idiff = 1;
    const std::span<const int> chosen = IARCOM(IntegerRow::modes);
    for (std::size_t mode = 0; mode < p.modes.size() && !chosen.empty(); ++mode) p.modes[mode] = chosen[mode % 6];
    if (p.irad == 1 || (p.irad == -1 && p.idiff == 1)) std::ranges::fill(p.modes, 1);
    return p;
}

std::vector<int> held_modes() {
    const SolvedProblems problems = solved_problems();
    std::vector<int> held;
    for (int mode = 0; LOGCOM(Option::panel_model) && problems.irad == 0 && mode < int(problems.modes.size()); ++mode)
        if (problems.modes[mode] == 0) held.push_back(mode);
    return held;
}

core::SymmetryPlan SYMMOD(int isx, int isy, const SolvedProblems& problems) {
    std::vector<int> code = problems.modes;
    for (std::size_t mode = 0; mode < code.size(); ++mode) code[mode] = code[mode] != 0 ? int(mode % 6) + 1 : 0;
    return core::SYMSET(isx, isy, code, code.size() > 6 || problems.irad == 1 || problems.idiff == 1);
}

core::SymmetryPlan expected_plan() {
    const PlanesInUse planes = planes_in_use();
    return SYMMOD(planes.x, planes.y, solved_problems());
}

int copies_of_the_hull() {
    const PlanesInUse planes = planes_in_use();
    return positions({.x = LOGCOM(Option::symmetric_x) && !planes.x, .y = LOGCOM(Option::symmetric_y) && !planes.y});
}

real solved_depth() { return LOGCOM(Option::finite_depth) ? REACOM(Real::depth) : -1; }

}  // namespace korva
