// A thousand field points with 12 headings against the bare Green function of the same pairs of points and panels.
#include <cmath>
#include <cstdio>
#include <vector>

#include "barge.h"
#include "timing.h"
#include "vizuv/firstorder/flow.h"

namespace {

// 1000 / 50 = 20 points are sampled, and bare_time repeats their work 50 times. points should stay
// a multiple of every, or the bare work no longer matches that of FLDPNT.
constexpr int points = 1000, every = 50;

/// The Green function of each point with all panels and their images. Every 50th point stands for those around it.
double bare_time(const Barge& barge, const std::vector<Vec3>& at, real K, const core::GreenDepth& depth,
                 bool second_derivatives) {
    // The lists hold 20 points * 4 images * 5000 panels = 400000 pairs instead of 20 million, in
    // stretches of one point and one image with all panels.
    const std::size_t panels = barge.model.panels.size();
    std::vector<real> X, Y1, Y2;
    for (std::size_t i = 0; i < at.size(); i += every)
        for (int code = 1; code <= 4; ++code)
            for (const core::Panel& p : barge.model.panels) {
                // Mirroring the point instead of each panel gives the same distances, as a
                // reflection keeps lengths.
                const Vec3 seen = core::Mirror(code)(at[i]);
                // Lengths are made dimensionless with K. Heights are negative below the water, so
                // the minus signs give positive depths: a panel at z = -0.02 with K = 5 has Y2 =
                // 0.1.
                X.push_back(K * std::hypot(seen[0] - p.centre[0], seen[1] - p.centre[1]));
                Y1.push_back(-K * at[i][2]), Y2.push_back(-K * p.centre[2]);
            }
    const std::vector<std::uint8_t> code(panels, core::green::complete);
    core::GreenValues values(std::int64_t(panels), second_derivatives);
    return median(9, [&] {
        for (int repeat = 0; repeat < every; ++repeat)
            for (std::size_t first = 0; first < X.size(); first += panels) {
                // Cuts out one stretch. X.size() is a multiple of panels, so the last one is whole
                // as well.
                const auto run = [&](const std::vector<real>& v) { return std::span(v).subspan(first, panels); };
                GRNVEC(depth, {run(X), run(Y1), run(Y2), code}, values);
            }
    });
}

}  // namespace

int main() {
    const Barge barge(true);
    std::vector<Vec3> at;
    // The points run from x = -1.5 to about 1.5 with y from 0.8 to 0.89. The barge with its images
    // reaches only to y = 0.5, so all of them lie beside the hull.
    for (int i = 0; i < points; ++i)
        at.push_back({{0.003f * real(i) - 1.5f, 0.8f + 0.01f * real(i % 10), -0.02f * real(i % 7)}});
    const struct {
        const char* name;
        int pressure, velocity;
    } cases[] = {{"pressure by potentials", 1, 0},
                 {"pressure by sources", 2, 0},
                 {"pressure and velocity by potentials", 1, 1},
                 {"pressure and velocity by sources", 2, 2}};
    for (const real h : {-1.f, 1.f}) {
        const core::Wave wave{.period = 1, .K = 5, .k0 = 5, .depth = h};
        core::GreenDepth depth;
        // A negative h stands for deep water; HGRN98 is then skipped and depth keeps its initial
        // state.
        check(h < 0 || core::HGRN98(wave.K * h, depth).done());
        for (const auto& c : cases) {
            vizuv::Options options;
            options[vizuv::Option::field_pressure] = c.pressure, options[vizuv::Option::field_velocity] = c.velocity;
            vizuv::FieldFlow flow;
            const vizuv::Response response{barge.model, wave, barge.solutions, barge.model.headings, barge.motions};
            // Second derivatives are asked for only where the velocity comes from potentials, so
            // the bare time is taken anew for each case.
            const double bare = bare_time(barge, at, wave.K, depth, c.velocity == 1);
            const double all = median(9, [&] { check(FLDPNT(response, depth, at, options, flow).done()); });
            std::printf("%s water, %-36s GRNVEC %.0f ms, FLDPNT %.0f ms, ratio %.2f\n", h > 0 ? "shallow" : "deep   ",
                        c.name, 1e3 * bare, 1e3 * all, all / bare);
        }
    }
}
