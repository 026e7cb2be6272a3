// The solid elements as the model has them: how they are integrated, then their mass.
#include "korva/femass/element_input.h"
#include "korva/femass/solids.h"

namespace korva {
namespace {

/// `usual`: the counts where the model tells none. `library` gets the counts and gives the element's points.
template <class Library>
Status solid(const ElementData& element, std::array<int, 3> usual, Mat6d& mass, Library library) {
    if (read_integration(element.number, usual).failed()) return Status{-1};
    MassPoints points;
    if (!library(usual, points).done()) return Status{-1};
    mass = rigid_mass(points);
    return {};
}

}  // namespace

Status MIHEX(const ElementData& e, Mat6d& mass) {
    return solid(e, {3, 3, 3}, mass, [&](const auto& counts, MassPoints& p) { return IHEX35(e, counts, p); });
}
Status MLHEX(const ElementData& e, Mat6d& mass) {
    return solid(e, {2, 0, 0}, mass, [&](const auto& counts, MassPoints& p) { return LHEX35(e, counts[0], p); });
}
Status MIPRI(const ElementData& e, Mat6d& mass) {
    return solid(e, {0, 0, 3}, mass, [&](const auto& counts, MassPoints& p) { return IPRI35(e, counts[2], p); });
}
Status MITET(const ElementData& e, Mat6d& mass) {
    return solid(e, {5, 0, 0}, mass, [&](const auto& counts, MassPoints& p) { return ITET35(e, counts[0], p); });
}
Status MTPRI(const ElementData& e, Mat6d& mass) {
    return solid(e, {4, 2, 0}, mass,
                 [&](const auto& counts, MassPoints& p) { return TPRI35(e, counts[0], counts[1], p); });
}
Status MTETR(const ElementData& e, Mat6d& mass) {
    MassPoints points;
    if (!TETR35(e, points).done()) return Status{-1};
    mass = rigid_mass(points);
    return {};
}

}  // namespace korva
