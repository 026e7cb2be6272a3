/*
 * Spreads panel geometry into one array per component, and turns periods into wave numbers and
 * degrees into sine and cosine.
 */
#include "core/types.h"

#include <cmath>
#include <numbers>

namespace core {

PanelColumns::PanelColumns(const std::vector<Panel>& panels) {
    const auto n = std::int64_t(panels.size());
    for (Array<real>* column : {&x, &y, &z, &nx, &ny, &nz, &area}) column->resize(n);
    for (std::int64_t i = 0; i < n; ++i) {
        const Panel& p = panels[i];
        x[i] = p.centre[0], y[i] = p.centre[1], z[i] = p.centre[2];
        nx[i] = p.axes(2, 0), ny[i] = p.axes(2, 1), nz[i] = p.axes(2, 2);
        area[i] = p.area();
    }
}

real deep_water_number(real period, real length, real gravity) {
    constexpr real four_pi2 = 39.478416f;
    // With w = 2 pi / period this is w^2 * length / gravity: 10 s, length 1 and gravity 9.81 give
    // about 0.0402.
    return frequency_of(period) == Frequency::normal ? four_pi2 * length / (gravity * period * period) : period;
}

Heading::Heading(real deg) : degrees(deg) {
    const double angle = double(deg) * std::numbers::pi / 180;
    sine = real(std::sin(angle));
    cosine = real(std::cos(angle));
}

}  // namespace core
