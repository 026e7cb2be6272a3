// The panel file (GDF): the hull of a body as flat panels, or a list of such files.
//
//     title                            title
//     ULEN, GRAV                       0, GRAV
//     ISX, ISY                         number of bodies
//     number of panels                 for each: its file
//     x, y, z of four vertices a                 x, y, z, rotation
//     panel, each on its line                    IRAD, IDIFF
//                                                six mode indices
//
// ULEN is a length scale, GRAV the acceleration of gravity. Vertices run counter-clockwise seen from the water, in a
// lid inside the waterline seen from above; z is 0 in the free surface when the body stands at height 0. ISX is 1 when
// x = 0 is a plane of symmetry, ISY when y = 0 is one: then the panels show one side of it. A list goes before what the
// POT file says of body 1 and of modes, and the first body's ULEN is that of all results.
#pragma once

#include <array>
#include <span>
#include <string>
#include <vector>

#include "core/hull/panels.h"
#include "records/file.h"

namespace core {

/// What a panel file says ahead of its panels.
struct PanelFileHead {
    std::string title;
    real length = 1, gravity = 0;  ///< ULEN, GRAV
    int isx = 0, isy = 0;          ///< a MirrorPlane each
};

/// A body in a list of panel files.
struct ListedBody {
    std::string file;
    Vec3 position{};
    real rotation = 0;  ///< degrees
    int irad = 0, idiff = 0;
    std::array<int, 6> modes{};
};

/// Reads a panel file item by item, in their order, so that the caller can check and report each.
class PanelFileReader {
public:
    IoStatus open(const std::string& name) { return file_.open(name, records::Open::read); }
    IoStatus title(std::string& text) { return file_.read("(A72)", text); }
    IoStatus scale(real& length, real& gravity) { return file_.read(length, gravity); }
    IoStatus symmetry(int& isx, int& isy) { return file_.read(isx, isy); }
    IoStatus count(int& number) { return file_.read(number); }
    /// The count line of a file whose last panels don't belong to the hull.
    IoStatus counts(int& all, int& hull, int& extra) { return file_.read(all, hull, extra); }
    /// A coordinate that is left out is an error: it would pass for 0.
    IoStatus panel(PanelVertices& vertices);
    bool at_end();

    // For each body of a list
    IoStatus body_file(std::string& name);
    IoStatus body_place(Vec3& position, real& rotation) { return file_.read(position, rotation); }
    IoStatus body_problems(int& irad, int& idiff) { return file_.read(irad, idiff); }
    IoStatus body_modes(std::array<int, 6>& modes) { return file_.read(modes); }

private:
    records::File file_;
};

// Writers fill a file that the caller opens and closes; a line that could not be written tells at the close.

/// The panels of a body, their vertices times `scale`. The last `extra` of them don't belong to the hull: the file
/// tells how many there are of each.
void write_panel_file(records::File& file, const PanelFileHead& head, std::span<const PanelVertices> panels, real scale,
                      int extra = 0);

/// A list of panel files; of `head` it takes the title and GRAV.
void write_panel_list(records::File& file, const PanelFileHead& head, std::span<const ListedBody> bodies);

}  // namespace core
