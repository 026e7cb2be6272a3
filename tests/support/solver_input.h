// Input files of gadro and vizuv, told by the names that the code has for what stands in them.
#pragma once

#include <gtest/gtest.h>

#include <array>
#include <map>
#include <string>
#include <vector>

#include "core/files/force_control.h"
#include "core/files/panel_file.h"
#include "core/files/potential_control.h"
#include "records/file.h"

/// Fills a file with what `write` gives it.
template <class Write>
void fill(const std::string& name, Write write) {
    records::File file;
    ASSERT_TRUE(file.open(name, records::Open::unknown));
    write(file);
    ASSERT_TRUE(file.close());
}

inline void write_geometry(const std::string& name, int isx, int isy, const std::vector<core::PanelVertices>& panels,
                           real length = 1) {
    const core::PanelFileHead head{.title = name, .length = length, .gravity = 9.80665f, .isx = isx, .isy = isy};
    fill(name, [&](records::File& file) { core::write_panel_file(file, head, panels, 1); });
}

/// A list of bodies, each from a panel file. All its modes are solved, and the waves that meet it.
inline void write_list(const std::string& name, std::vector<core::ListedBody> bodies) {
    for (core::ListedBody& body : bodies) {
        body.irad = body.idiff = 1;
        body.modes.fill(1);
    }
    const core::PanelFileHead head{.title = "Bodies", .gravity = 9.80665f};
    fill(name, [&](records::File& file) { core::write_panel_list(file, head, bodies); });
}

inline void write_control(const std::string& name, const core::PotentialControl& control) {
    fill(name, [&](records::File& file) { core::write_potential_control(file, control); });
}

/// What gadro solves in the box example. A test names what it wants otherwise: write_control({.irr = 3, .ilog = 1}).
struct BoxControl {
    int isor = 1, irr = 0;
    real depth = -1;
    Vec3 position{};
    real rotation = 0;
    int iquad = 0, ilog = 0, idiag = 0, irad = 1, idiff = 1;
    std::array<int, 6> modes{1, 1, 1, 1, 1, 1};
    std::vector<real> periods{2, 4}, headings{30};
};

inline void write_control(const BoxControl& c) {
    write_control("BOX.POT", {.title = "Box",
                              .isor = c.isor,
                              .irr = c.irr,
                              .depth = c.depth,
                              .position = c.position,
                              .rotation = c.rotation,
                              .iquad = c.iquad,
                              .ilog = c.ilog,
                              .idiag = c.idiag,
                              .irad = c.irad,
                              .idiff = c.idiff,
                              .modes = c.modes,
                              .periods = c.periods,
                              .headings = c.headings});
}

/// Options of vizuv by name; the others are 0.
using OptionValues = std::map<core::ForceOption, int>;

inline core::ForceOptions force_options(const OptionValues& values) {
    core::ForceOptions options;
    for (const auto& [option, value] : values) options[option] = value;
    return options;
}

/// A body with its centre of gravity at `height` and the same radius of gyration about all axes.
inline core::ForceControl::Body even_body(real height, real gyration) {
    return {.gravity_centre = {{0, 0, height}}, .gyration = gyration * Mat3::identity()};
}

inline void write_forces(const std::string& name, const OptionValues& options,
                         const std::vector<core::ForceControl::Body>& bodies, const std::vector<Vec3>& points = {}) {
    const core::ForceControl control{
        .title = name, .options = force_options(options), .bodies = bodies, .field_points = points};
    fill(name, [&](records::File& file) { core::write_force_control(file, control); });
}
