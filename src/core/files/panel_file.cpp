/*
 * Reads and writes panel files item by item. The reader leaves the order of calls to its caller,
 * while the two writers put out a fixed order: head, counts, then panels or bodies.
 */
#include "core/files/panel_file.h"

#include <cmath>
#include <limits>

#include "core/files/work_files.h"

namespace core {

IoStatus PanelFileReader::panel(PanelVertices& vertices) {
    // A coordinate that the read leaves unset stays NaN; the sum of the three is then not finite,
    // and the panel is refused.
    vertices.fill(Vec3{{1, 1, 1}} * std::numeric_limits<real>::quiet_NaN());
    if (const IoStatus status = file_.read(vertices); !status) return status;
    for (const Vec3& vertex : vertices)
        if (!std::isfinite(vertex[0] + vertex[1] + vertex[2])) return {records::io::bad_free_form};
    return {};
}

bool PanelFileReader::at_end() {
    real surplus;
    return file_.read(surplus).code == records::io::end_of_file;
}

IoStatus PanelFileReader::body_file(std::string& name) {
    const IoStatus status = file_.line(name);
    name = LJNAME(name);
    return status;
}

void write_panel_file(records::File& file, const PanelFileHead& head, std::span<const PanelVertices> panels, real scale,
                      int extra) {
    file.write("(A)", head.title);
    file.write(head.length, head.gravity);
    file.write(head.isx, head.isy);
    const int all = int(panels.size());
    // With 100 panels of which 10 are extra the line reads 100, 90, 10; without extra ones it has
    // the single count 100.
    if (extra > 0)
        file.write(all, all - extra, extra);
    else
        file.write(all);
    for (const PanelVertices& panel : panels)
        for (const Vec3& vertex : panel) file.write(vertex * scale);
}

void write_panel_list(records::File& file, const PanelFileHead& head, std::span<const ListedBody> bodies) {
    file.write("(A)", head.title);
    file.write(real(-1), head.gravity);
    file.write(int(bodies.size()));
    for (const ListedBody& body : bodies) {
        file.write("(A)", body.file);
        file.write(body.position, body.rotation);
        file.write(body.irad, body.idiff);
        file.write(body.modes);
    }
}

}  // namespace core
