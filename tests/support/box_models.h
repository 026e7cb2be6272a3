// The box of take_box() in other descriptions: with other planes of symmetry, or another length scale.
#pragma once

#include <array>
#include <sstream>
#include <vector>

#include "interfacefile/model_cards.h"
#include "support/example.h"

struct BoxModel {
    bool symmetric_x = true, symmetric_y = true;
    double length = 10;
};

using BoxPanel = std::array<std::array<double, 3>, 4>;

/// The panels of the quarter model, then their images in x = 0 and those of all in y = 0, where the model has them.
inline std::vector<BoxPanel> box_panels(const BoxModel& model) {
    std::istringstream file(file_text(rooms + "/korva/files/box/BOX.GDF"));
    std::string line;
    for (int i = 0; i < 4; ++i) std::getline(file, line);
    std::vector<BoxPanel> panels;
    for (BoxPanel p; [&] {
             for (auto& v : p)
                 for (double& x : v) file >> x;
             return bool(file);
         }();)
        panels.push_back(p);
    for (const int axis : {0, 1}) {
        if (axis == 0 ? model.symmetric_x : model.symmetric_y) continue;
        for (std::size_t i = 0, n = panels.size(); i < n; ++i) {
            BoxPanel image{panels[i][3], panels[i][2], panels[i][1], panels[i][0]};
            for (auto& vertex : image) vertex[axis] = -vertex[axis];
            panels.push_back(image);
        }
    }
    return panels;
}

/// Writes the panels of any hull to BOX.GDF, with the length and the planes of symmetry of `model`.
inline void write_panels(const BoxModel& model, const std::vector<BoxPanel>& panels, double gravity = 9.80665) {
    std::ostringstream file;
    file << "Box\n" << model.length << ' ' << gravity << '\n';
    file << model.symmetric_x << ' ' << model.symmetric_y << '\n' << panels.size() << '\n';
    for (const BoxPanel& panel : panels)
        for (const auto& vertex : panel) file << vertex[0] << ' ' << vertex[1] << ' ' << vertex[2] << '\n';
    write_file("BOX.GDF", file.str());
}

/// Puts the box into the working directory, in place of the one that is there.
inline void take_box(const BoxModel& model) {
    for (const char* file : {"KORVA1.FEM", "BOX.GDF"}) std::filesystem::remove(file);
    take_box();
    write_panels(model, box_panels(model));
    put_field("KORVA1.FEM", "korvaA1", 5, model.symmetric_y ? model.symmetric_x ? 3 : 2 : model.symmetric_x ? 4 : 1);
    put_field("KORVA1.FEM", "HYDMODID", 5, model.symmetric_x);
    put_field("KORVA1.FEM", "HYDMODID", 6, model.symmetric_y);
    put_field("KORVA1.FEM", "korvaA2", 1, model.length);
}
