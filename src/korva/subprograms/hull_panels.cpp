/*
 * Tells which panel of the model, on which side of its body, a panel number of gadro means.
 * PanelMap::read lays out the bodies as the potential file counts them, with mirrored copies and
 * lid, and find goes back from a quadrant and number to position, body and panel. So read has to
 * succeed, once, before find is used. The other functions fetch panels, origins and planes of
 * symmetry from the run data store and turn positions into signs of x and y and back.
 */
#include "korva/subprograms/hull_panels.h"

#include <array>
#include <numeric>

#include "core/hull/symmetry.h"
#include "korva/store/extra_panels.h"
#include "korva/store/limits.h"
#include "korva/store/options.h"
#include "korva/store/run_block.h"
#include "korva/store/run_data.h"
#include "korva/subprograms/potential_head.h"
#include "korva/subprograms/work_file_names.h"

namespace korva {

// Adds to what `panels` holds already. One record has the panels of all bodies in a row, so those
// of the earlier bodies are skipped: with counts 100 and 80, body 2 starts at panel 100 and needs
// 12 * 180 = 2160 values.
Status read_body_panels(int body, std::vector<core::PanelVertices>& panels) {
    constexpr int words = 12;  // of a panel: four x, four y, four z
    const std::span<const int> counts = IARCOM(IntegerRow::body_panels);
    std::vector<real> vertices;
    if (body > int(counts.size()) || !read_all(Record::panel_vertices, {1}, vertices).done()) return {-1};
    const int first = std::accumulate(counts.begin(), counts.begin() + body - 1, 0), count = counts[body - 1];
    if (vertices.size() < std::size_t(words) * (first + count)) return {-1};
    for (int p = first; p < first + count; ++p) {
        core::PanelVertices& panel = panels.emplace_back();
        // Coordinates are grouped by axis, not by vertex: y of vertex 2 is word 4 + 2 = 6 of its
        // panel.
        for (int v = 0; v < 4; ++v)
            for (int axis = 0; axis < 3; ++axis) panel[v][axis] = vertices[words * p + 4 * axis + v];
    }
    return {};
}

Status read_origins(std::vector<BodyOrigin>& origins) {
    constexpr int words = 4;
    std::array<real, most_bodies * words> record;
    // Filled ahead of the read, so that the list has most_bodies entries even when there is no
    // record.
    origins.assign(most_bodies, {});
    if (Status s = PGHYD(Get::record, Record::body_origins, {1}, record); !s.done()) return s;
    for (int b = 0; b < most_bodies; ++b)
        origins[b] = {.position = vector_at(record, words * b), .heading = record[words * b + 3]};
    return {};
}

// A body placed at z = -3 with a length of 100 has the still water at 0.03.
real BodyOrigin::water_level() const { return -position[2] / REACOM(Real::length); }

Status read_planes(int body, HullPlanes& planes) {
    std::array<real, placement::words> model{};
    const Status status = PGHYD(Get::record, Record::model_placements, {body, int(Model::panels)}, model);
    planes = {.x = model[placement::symmetry_x] == 1, .y = model[placement::symmetry_y] == 1};
    return status;
}

int positions(HullPlanes planes) { return (1 + planes.x) * (1 + planes.y); }

// The second rule also serves y = 0 alone, where position 2 is (+,-), and a body without planes,
// which has position 1 only.
Side side_of(int position, HullPlanes planes) {
    if (planes.x && !planes.y) return {.negative_x = position == 2, .negative_y = false};
    return {.negative_x = position >= 3, .negative_y = position == 2 || position == 3};
}

// A side that the body has no position for gives 1.
int position_of(Side side, HullPlanes planes) {
    for (int position = 1; position <= positions(planes); ++position) {
        const Side at = side_of(position, planes);
        if (at.negative_x == side.negative_x && at.negative_y == side.negative_y) return position;
    }
    return 1;
}

Status PanelMap::read() {
    core::PotentialRun model;
    if (read_potential_head(work_file(".p2f"), model).failed()) return {-1};
    images_ = core::quadrants(model.plan);

    const std::span<const int> panels = IARCOM(IntegerRow::body_panels);
    if (panels.size() != model.bodies.size()) return {-1};
    int first = 0;
    for (int b = 0; b < int(model.bodies.size()); ++b) {
        Body body{.first = first, .all = model.bodies[b].panels, .panels = panels[b]};
        if (!read_planes(b + 1, body.planes).done()) return {-1};
        // A plane that gadro uses as symmetry needs no panels of the image. In the others the
        // numbers run on through the copies.
        body.mirrored = {.x = body.planes.x && model.isx != core::MirrorPlane::symmetry,
                         .y = body.planes.y && model.isy != core::MirrorPlane::symmetry};
        const int copies = positions(body.mirrored);
        // Extra panels are in the file of a single body, unless they were left out.
        const int extra = int(extra_panels.size());
        // With 200 panels, 20 extra ones and two copies, a count of 440 or more means blocks of
        // 220; with 400 the extra panels were left out and a block is 200.
        const bool has_extra = model.bodies.size() == 1 && body.all >= copies * (body.panels + extra);
        body.block = body.panels + (has_extra ? extra : 0);
        if (body.all < copies * body.block) return {-1};
        // What goes beyond the copies is the lid. It counts here too, or the next body would start
        // too early.
        first += body.all;
        bodies_.push_back(body);
    }
    return {};
}

std::optional<PanelPlace> PanelMap::find(int quadrant, int number) const {
    if (quadrant < 1 || quadrant > int(images_.size())) return {};
    const core::Mirror image(images_[quadrant - 1]);
    for (int b = 0; b < int(bodies_.size()); ++b) {
        const Body& body = bodies_[b];
        const int index = number - 1 - body.first;
        if (index < 0 || index >= body.all) continue;
        // Each copy takes a whole block. With blocks of 110 and 100 panels of the hull, number 245
        // has index 244: copy 2, panel 24. Index 105 is an extra panel and gives none.
        const int copy = index / body.block, panel = index % body.block;
        if (copy >= positions(body.mirrored) || panel >= body.panels) return {};
        const bool copy_x = body.mirrored.x && copy % 2 == 1;
        // Copies in x = 0 come first, so with both planes copy 1 is mirrored in x, 2 in y and 3 in
        // both. With y alone copy 1 is the one in y.
        const bool copy_y = body.mirrored.y && copy / (body.mirrored.x ? 2 : 1) == 1;
        // Mirroring twice in the same plane leads back to the first side, hence the unequal signs.
        const Side side{.negative_x = copy_x != (image.x < 0), .negative_y = copy_y != (image.y < 0)};
        return PanelPlace{position_of(side, body.planes), b, panel};
    }
    return {};
}

}  // namespace korva
