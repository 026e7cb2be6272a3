// The input step: it reads and checks the whole analysis input, and fills the option store and the run data store with
// all that later steps read. Errors in the input go to `Findings`; a negative status is a failure that ends the run.
#pragma once

#include "base/status.h"
#include "korva/input/findings.h"

namespace korva {

/// The whole step. A positive status is the number of errors in the input.
Status DATGEN();

// Its steps, in their order ------------------------------------------------------------------------------------------

Status DATINP(Findings& found);  ///< the control records: EXECHK, TRFDAT, INILOG
Status CTRDAT(Findings& found);  ///< reads them from the input file
Status EXECHK(Findings& found);  ///< checks and prints them. -4: a program is missing; -5: a parameter is in error
Status TRFDAT(Findings& found);  ///< moves them to the stores
Status INILOG();                 ///< sets all logical options

Status MORDAT(Findings& found);      ///< Morison model
Status PANINF(Findings& found);      ///< panel models of all bodies, their hydrostatics. 1: there is none, for an error
Status read_tanks(Findings& found);  ///< panel models of the tanks of body 1
Status ENVINF(Findings& found);      ///< panels on the free surface
Status OBSURF();                     ///< off-body points on a surface
Status DUADAT(Findings& found);      ///< panels tied to parts of members
Status SECDAT(Findings& found);      ///< sections
Status MASDAT(Findings& found);      ///< mass
Status RESTDT();                     ///< restoring
Status warn_of_open_tubes(Findings& found);
Status OFFDAT(Findings& found);  ///< off-body points
Status warn_of_points_in_hull(Findings& found);
Status warn_of_hulls_in_each_other(Findings& found);
Status CURDAT(Findings& found);  ///< current
Status complete_seas();          ///< both periods of each spectrum that drag is linearised in
Status DIMGMA();                 ///< brings the matrices of the bodies to store form
Status LOADAT();                 ///< defaults of the load files
Status TRFMOR();                 ///< makes the element store of the Morison loads
Status DATOUT(Findings& found);  ///< prints and checks what came out

}  // namespace korva
