/*
 * Derives the loads on members from the panels that stand for them. DualMembers::prepare must come
 * first: it ties each dual part to its panels, mirrored into the images that the part uses.
 * First-order pressures are held for one wave and heading at a time, so read_pressures has to run
 * before MORDUA or any other use of pressure(), whereas still_water_load needs the panels alone.
 * MORDU3 calls read_pressures itself for all solved waves, then joins the resulting rises of the
 * water with second-order pressures for pairs of waves, and so leaves other pressures loaded than
 * it found.
 */
#include "korva/sections/dual_members.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <optional>

#include "core/hull/panel_list.h"
#include "datamanager/results/results.h"
#include "korva/morison/second_order_loads.h"
#include "korva/sections/section_cuts.h"
#include "korva/store/body_axes.h"
#include "korva/store/limits.h"
#include "korva/store/options.h"
#include "korva/store/pair_numbers.h"
#include "korva/store/run_block.h"
#include "korva/subprograms/hull_panels.h"
#include "numerics/rigid_body.h"

namespace korva {

namespace {

/// Signs of the images of a member's flags.
constexpr int member_images[4][2] = {{1, 1}, {1, -1}, {-1, -1}, {-1, 1}};

/// Finds the sides of panels that lie in still water.
Status find_waterline(const std::vector<core::PanelVertices>& vertices, std::vector<TiedPanel>& panels) {
    for (const core::WaterlineSide& side : core::FSVERT(vertices, 0).sides) {
        // The side's panel number is used as an index into both lists below, so one outside the
        // list ends the search with an error.
        if (side.panel >= int(panels.size())) return {-1};
        const Vec3 &from = vertices[side.panel][side.side], &to = vertices[side.panel][(side.side + 1) % 4];
        TiedPanel& p = panels[side.panel];
        // Dividing by the horizontal part of the unit normal allows for slope, since a given rise
        // of the water wets more of an inclined panel. A side of length 2 on a panel with normal
        // (0.8, 0, 0.6) counts as 2 / 0.8 = 2.5.
        p.waterline = norm(to - from) / std::hypot(p.normal[0], p.normal[1]);
        p.in_waterline = 0.5f * (from + to);
    }
    return {};
}

/// The panels of the model as they stand.
Status read_panels(std::vector<TiedPanel>& panels) {
    std::vector<core::PanelVertices> vertices;
    if (Status s = read_body_panels(1, vertices); !s.done()) return s;
    for (std::size_t i = 0; i < vertices.size(); ++i) {
        core::Panel panel;
        (void)core::PANGEO(vertices[i], core::PanelSize::area, panel);  // the input step has refused bad panels
        TiedPanel& p = panels.emplace_back();
        // Each panel of the model gets exactly one entry, in the same order. find_waterline and
        // the panel numbers of the coupling records both depend on this.
        p.panel = int(i);
        p.centre = panel.centre;
        p.normal = panel.normal();
        p.area = panel.area();
        p.points = core::SYMIMG(panel, true);
    }
    // Comes last because it writes into entries that must already exist. Panels away from the
    // surface keep a waterline of 0.
    return find_waterline(vertices, panels);
}

}  // namespace

// Reads which panels are tied to the part and appends a mirrored copy of each for every image that
// the part's flags switch on. Three tied panels and two images give six entries.
Status DualMembers::find_panels(const MemberPart& part, const std::vector<TiedPanel>& modelled,
                                std::vector<TiedPanel>& found) {
    std::array<real, coupling::words> tie{};
    if (Status s = PGHYD(Get::record, Record::coupling, {part.coupling}, tie); !s.done()) return s;
    const int count = datamanager::whole(tie[coupling::count]);
    // The count is checked before it bounds the loop over the numbers in the record.
    if (count > most_ties) return {-1};
    for (int image = 0; image < 4; ++image) {
        if (part.images[image] == 0) continue;
        const auto [x, y] = member_images[image];
        // The images are matched by their signs because their order in the symmetry of the model
        // need not be that of member_images. The place found there is also the position under
        // which pressures are stored.
        const auto place = std::ranges::find_if(
            symmetry_.images, [x = x, y = y](const core::Mirror& m) { return m.x == real(x) && m.y == real(y); });
        // A part that asks for an image which the model's symmetry lacks is an error.
        if (place == symmetry_.images.end()) return {-1};
        for (int i = 0; i < count; ++i) {
            // Panel numbers in the record count from 1, so number 7 takes modelled[6].
            const int number = datamanager::whole(tie[coupling::panels + i]);
            if (number < 1 || number > int(modelled.size())) return {-1};
            TiedPanel p = modelled[number - 1];
            p.position = int(place - symmetry_.images.begin());
            // Only places and directions are mirrored. Area, weights, waterline length and panel
            // number are the same in every image.
            p.centre = (*place)(p.centre);
            p.normal = (*place)(p.normal);
            p.in_waterline = (*place)(p.in_waterline);
            for (Vec3& point : p.points.point) point = (*place)(point);
            // The highest panel in use lets read_pressures check a whole record once, so that
            // pressure() can index without a check of its own.
            highest_[p.position] = std::max(highest_[p.position], p.panel);
            found.push_back(p);
        }
    }
    return {};
}

Status DualMembers::prepare(const std::vector<MemberPart>& parts) {
    // Done before the early return, so that panels_of gives an empty list when no part is dual.
    // Running numbers must lie between 1 and the number of parts, as they index this list.
    panels_.assign(parts.size(), {});
    any_ = std::ranges::any_of(parts, [](const MemberPart& p) { return p.is_dual(); });
    if (!any_) return {};
    std::vector<TiedPanel> modelled;
    if (Status s = GETSYM(symmetry_); !s.done()) return s;
    if (Status s = read_panels(modelled); !s.done()) return s;
    // The -1 marks a position that no panel uses. It has to be set before find_panels raises it.
    highest_.assign(symmetry_.images.size(), -1);
    pressures_.resize(symmetry_.images.size());
    for (const MemberPart& p : parts)
        if (p.is_dual())
            if (Status s = find_panels(p, modelled, panels_[p.running_number - 1]); !s.done()) return s;
    return {};
}

Status DualMembers::read_pressures(int wave, int heading) {
    for (int i = 0; i < int(pressures_.size()); ++i) {
        // Positions without tied panels are not read, and their pressures must not be asked for.
        if (highest_[i] < 0) continue;
        std::vector<real> words;
        if (Status s = read_all(Record::panel_pressures, {wave + 1, heading + 1, i + 1, 1}, words); !s.done()) return s;
        pressures_[i].resize(words.size() / 2);
        // Real and imaginary parts alternate in the record: words 6 and 7 belong to panel 3,
        // counted from 0.
        for (std::size_t k = 0; k < pressures_[i].size(); ++k) pressures_[i][k] = {words[2 * k], words[2 * k + 1]};
        // A record too short for the highest tied panel fails here, before pressure() could read
        // past its end.
        if (highest_[i] >= int(pressures_[i].size())) return {-11};
    }
    return {};
}

Vec6c MORDUA(const DualMembers& dual, const LoadScale& s, const Vec6c& motion, const MemberPart& part) {
    // Lengths and areas are over L, so L cubed over the volume brings the sums to the scale of the
    // loads. A length of 100 and a volume of 50000 give 20.
    const real L = s.length, scale = L * L * L / s.volume;
    Vec6c load;
    for (const TiedPanel& p : dual.panels_of(part)) {
        // The pressure of the wave is taken as constant over the panel and acts at its centre.
        load += at_arm(along(p.normal, scale * p.area * dual.pressure(p)), p.centre, 1);
        if (!LOGCOM(Option::motions_wanted)) continue;
        for (int k = 0; k < p.points.n; ++k) {
            // The pressure that comes from the motion varies over the panel, so it is summed over
            // the weighted points, each with its own arm.
            const cplx push = scale * p.points.weight[k] * FHPRES(p.points.point[k], motion, 1);
            load += at_arm(along(p.normal, push), p.points.point[k], 1);
        }
    }
    return load;
}

Vec6 still_water_load(const DualMembers& dual, const LoadScale& s, const MemberPart& part) {
    const real L = s.length, scale = L * L * L / s.volume;
    Vec6 load;
    for (const TiedPanel& p : dual.panels_of(part))
        for (int k = 0; k < p.points.n; ++k) {
            const Vec3& at = p.points.point[k];
            // Heights are negative below the surface, so the minus sign makes the push act along
            // the normal, into the body. A point at -0.1 with L = 100 gives a head of 10 before
            // the weight and scale.
            load += at_arm(-scale * L * at[2] * p.points.weight[k] * p.normal, at, 1);
        }
    return load;
}

// Sum frequencies -----------------------------------------------------------------------------------------------------

namespace {

/// How far the water climbs the panels of a part that reach the surface, by panel, then heading and wave.
using WaterlineRises = std::vector<std::vector<cplx>>;

Status find_rises(DualMembers& dual, const Environment& e, const std::vector<MemberPart>& parts,
                  std::vector<WaterlineRises>& all) {
    const std::size_t waves = e.solved.size(), cases = waves * e.headings.size();
    all.resize(parts.size());
    for (std::size_t i = 0; i < parts.size(); ++i)
        all[i].assign(dual.panels_of(parts[i]).size(), std::vector<cplx>(cases));
    for (std::size_t heading = 0; heading < e.headings.size(); ++heading)
        for (std::size_t wave = 0; wave < waves; ++wave) {
            // The entries of an unsolved wave stay zero. Wave and heading form the outer loops
            // because only one set of pressures is held at a time, and it then serves all parts.
            if (!e.solved[wave]) continue;
            if (Status s = dual.read_pressures(int(wave), int(heading)); !s.done()) return s;
            BodyWave body;
            if (Status s = read_motion(int(wave) + 1, int(heading) + 1, body); !s.done()) return s;
            for (std::size_t i = 0; i < parts.size(); ++i) {
                const std::vector<TiedPanel>& panels = dual.panels_of(parts[i]);
                for (std::size_t k = 0; k < panels.size(); ++k)
                    if (panels[k].waterline > 0)
                        all[i][k][heading * waves + wave] =
                            dual.pressure(panels[k]) -
                            numerics::vertical_motion(panels[k].in_waterline, {}, body.motion);
            }
        }
    return {};
}

/// The second-order pressure on a panel, dimensional; none without a record.
std::optional<cplx> second_pressure(int pair, const TiedPanel& p, int positions) {
    int panels = 0;
    for (int n : IARCOM(IntegerRow::body_panels)) panels += n;
    const int image = result_image(p.position + 1, positions) - 1;
    std::array<real, 16> words{};
    int length = 0;
    // Records run through the panels of all bodies, image by image. With 200 panels in all, image
    // 1 and panel 4, both from 0, the record is 200 + 4 + 1 = 205.
    const Status read = datamanager::GRES73("W2PANSUM", {pair, image * panels + p.panel + 1}, words, &length);
    // The amplitude is in words 5 and 6, so fewer than 7 words count as no record.
    if (read.failed() || length < 7) return {};
    return cplx(words[5], words[6]);
}

}  // namespace

Status MORDU3(DualMembers& dual, const Environment& e, const LoadScale& scale, const std::vector<MemberPart>& parts) {
    std::vector<WaterlineRises> rises;
    if (Status s = find_rises(dual, e, parts, rises); !s.done()) return s;
    if (Status s = datamanager::SRES73(results_file, results_file); s.failed()) return s;
    if (Status s = datamanager::CSEL73(results_selection); s.failed()) return s;

    const int headings = int(e.headings.size()), waves = int(e.solved.size());
    second_order_loads.resize(waves, headings, int(parts.size()));
    // With density 1000, gravity 9.81 and length 100 this is 98.1, by which the dimensional
    // pressures of the records are divided.
    const real metre_of_water = scale.density * scale.gravity / scale.length;
    for (std::size_t i = 0; i < parts.size(); ++i) {
        const std::vector<TiedPanel>& panels = dual.panels_of(parts[i]);
        if (panels.empty()) continue;
        for (int first = 0; first < headings * waves; ++first)
            for (int second = 0; second < headings * waves; ++second) {
                // Undoes the numbering of find_rises: with 5 waves, case 7 is heading 1 and wave
                // 2.
                const int h1 = first / waves, w1 = first % waves, h2 = second / waves, w2 = second % waves;
                if (!e.solved[w1]) continue;
                // GETA4D takes both headings before both waves, counted from 1, while
                // second_order_loads takes wave and heading in turn, counted from 0.
                const int pair = GETA4D(h1 + 1, h2 + 1, w1 + 1, w2 + 1);
                Vec6c load;
                bool has_pressures = false;
                for (std::size_t k = 0; k < panels.size(); ++k) {
                    const TiedPanel& p = panels[k];
                    if (const std::optional<cplx> pressure = second_pressure(pair, p, dual.positions())) {
                        load += at_arm(along(p.normal, p.area * *pressure / metre_of_water), p.centre, 1);
                        has_pressures = true;
                    }
                    // Zero for panels that do not reach the surface. A waterline of 2 with rises
                    // of 0.1 and 0.3 gives 0.25 * 2 * 0.03 = 0.015.
                    const cplx column = 0.25f * p.waterline * rises[i][k][first] * rises[i][k][second];
                    load += at_arm(along(p.normal, column), p.in_waterline, 1);
                }
                // One panel with a second-order pressure is enough to store the pair. Without any,
                // the waterline part is dropped too, so that it is not taken for the whole load.
                if (has_pressures) second_order_loads.at(w1, h1, w2, h2, parts[i].running_number - 1) = load;
            }
    }
    return datamanager::RSEL73();
}

}  // namespace korva
