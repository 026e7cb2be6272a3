// Basic panels from the faces of finite elements that carry the pressure of a liquid: the sea's, or that of a tank.
#pragma once

#include <optional>

#include "interfacefile/model.h"
#include "korva/input/panels/panel_model.h"

namespace korva {

/// Which liquid stands where. Lengths are over L, in the axes of the body.
struct Liquid {
    int load_case = interfacefile::sea_load_case;  ///< of the model: it marks the faces that the liquid touches
    std::optional<real> level;                     ///< of its surface; none: all marked faces are wet
    std::optional<real> bed;
    int isx = 0, isy = 0;  ///< what x = 0 and y = 0 are: a core::MirrorPlane

    bool is_sea() const { return load_case == interfacefile::sea_load_case; }
};

/// Adds the wet panels of the model that is in hand, in the axes of `body`. Errors are counted; without room for more
/// panels the list is empty afterwards.
void panels_on_marked_faces(int body, const Liquid& liquid, std::vector<BasicPanel>& panels, ElementCounts& counts,
                            Findings& found);

/// The columns of what is told of elements and their panels, under a line of text.
void print_comment_heading(std::string_view text);

/// Adds the panels of a body's model to the list.
Status panels_from_elements(PanelModel& model, PanelBody& body, int number_of_body, Findings& found);

}  // namespace korva
