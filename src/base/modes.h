// The six rigid modes of a body, as rows and columns of its matrices: C(heave, pitch). Translations are along the body
// axes x, y and z, rotations about them.
#pragma once

namespace modes {

enum Mode { surge, sway, heave, roll, pitch, yaw };

}  // namespace modes
