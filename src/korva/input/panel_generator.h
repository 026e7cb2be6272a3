// Basic panels from the faces of finite elements that carry the pressure of the water.
#pragma once

#include "korva/input/panel_model.h"

namespace korva {

/// Adds the panels of a body's model to the list. Errors are counted; without any room for more panels the list is
/// empty afterwards.
Status panels_from_elements(PanelModel& model, PanelBody& body, int number_of_body, Findings& found);

}  // namespace korva
