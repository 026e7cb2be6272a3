// Input files of gadro and vizuv, told by the names that the code has for what stands in them.
#pragma once

#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "core/files/panel_file.h"
#include "records/file.h"

/// Fills a file with what `write` gives it.
template <class Write>
void fill(const std::string& name, Write write) {
    records::File file;
    ASSERT_TRUE(file.open(name, records::Open::unknown));
    write(file);
    ASSERT_TRUE(file.close());
}

inline void write_geometry(const std::string& name, int isx, int isy, const std::vector<core::PanelVertices>& panels) {
    const core::PanelFileHead head{.title = name, .gravity = 9.80665f, .isx = isx, .isy = isy};
    fill(name, [&](records::File& file) { core::write_panel_file(file, head, panels, 1); });
}

/// Bodies by the names of their panel files. All modes of each are solved, and the waves that meet it.
inline void write_list(const std::string& name, std::vector<core::ListedBody> bodies) {
    for (core::ListedBody& body : bodies) {
        body.irad = body.idiff = 1;
        body.modes.fill(1);
    }
    const core::PanelFileHead head{.title = "Bodies", .gravity = 9.80665f};
    fill(name, [&](records::File& file) { core::write_panel_list(file, head, bodies); });
}
