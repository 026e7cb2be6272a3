// Extra modes of a body, such as a hinge, stand in its MOD file: BOX.mod for BOX.GDF. With NEWMDS=1 in config.zeb and
// no such file gadro leaves the panels of the body in BOX.pre and stops. From that the user makes the MOD file, by hand
// or by a program, which messages call VORKEL, and starts gadro again.
//
//     BOX.pre, columns of 13 characters            BOX.mod, in free form
//
//     title                                        two titles
//     ISX, ISY, panels, all modes                  ISX, ISY, panels
//     for each panel, five numbers on a line:      NEWMDS
//         x, y, z of its centre, its area,         for each mode the rigid mode, 1 to 6, whose symmetry it has
//         n1 to n6, its normal in rigid modes      for each panel its normal in each mode
//                                                  6 + NEWMDS rows of stiffness, over all modes
//
// Lengths are over ULEN. Centres in BOX.pre count along the common axes, normals along the body's. The normal in a mode
// that moves a panel by u, v and w is u n1 + v n2 + w n3. A hinge across x = 0 at height h moves it by h - z, 0 and x,
// or where x is below 0 by z - h, 0 and -x; its symmetry is that of heave, 3. The two faces at a hinge need panels,
// too, some 2 m apart: without the water between them the pressure on the ends bends the hull. In waves much longer
// than the hull take ISCATT=1.
//
// Stiffness is over rho g: the sum, over the whole hull, of area times the normal in the mode of the row times w in
// that of the column. To that comes the weight of each mass m: M (h - z) for hinge with hinge, -M (h - z) for hinge
// with pitch, or M (h - z) where x is below 0, with M = m / (rho ULEN^3). Between rigid modes it isn't read.
//
// In BOX.FRC the mass matrix has m ((h - z)^2 + x^2) for hinge with hinge and m |x| for hinge with heave: m in its
// unit, lengths over ULEN. Between unequal halves it also has m (h - z) for hinge with surge and m ((h - z) z - x^2)
// ULEN for hinge with pitch, both with a minus where x is below 0. For a damper or spring in the joint the damping or
// stiffness matrix there has, for hinge with hinge, 4 / ULEN^2 times its moment per rad/s or per radian: the halves
// turn against each other by twice the motion.
#pragma once

#include "gadro/run.h"

namespace gadro {

/// Finds out which of the two runs it is for a body: tells of its MOD file, or begins its PRE file.
Status XMODIN(std::size_t body, Run& run);

/// Completes the PRE file of a body: for each panel its centroid in the frame of the run, its area, and the generalised
/// normals of the rigid modes.
Status WRPRE(std::size_t body, const Run& run);

/// Takes from the MOD file of a body what its extra modes are like: the rigid mode whose symmetry each one shares,
/// their normals on the panels, and their share of the restoring matrix.
Status RDMOD(std::size_t body, Run& run);

}  // namespace gadro
