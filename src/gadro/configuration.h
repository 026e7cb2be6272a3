// The optional file config.zeb: lines KEY=value that set the solver and go before the same values of the POT file.
#pragma once

#include <array>
#include <map>
#include <optional>
#include <string>

#include "base/fixed.h"
#include "base/status.h"

namespace gadro {

/// What config.zeb says. A value that is not there comes from the POT file.
struct Configuration {
    int maxscr = 2;  ///< rows of a left-hand side that are held in memory; a direct solution needs one for each panel
    int isolve = 0;  ///< -1 and 0 iterative, 1 direct, 2 and more: that many blocks
    int iscatt = 0;  ///< 1: what the hull scatters is solved, and the incident wave added
    int iperio = 1;  ///< what the list of periods holds: 1 periods, 2 angular frequencies; times ULEN, 3 deep and 4
                     ///< true wave numbers; in each of these lists 0 is infinite frequency, below 0 zero frequency
    int iwadd = 0;   ///< 1: wave-drift damping; line 5 of fnames.zeb names the water around the hull
    std::map<int, int> newmds;  ///< number of extra modes by body: NEWMDS=1, of the second NEWMDS(2)=1
    std::optional<int> i2nd, isor, irr, iquad, ilog, idiag;
    std::optional<std::array<real, 4>> xbody;  ///< where body 1 stands: x, y, z, and its rotation in degrees

    int extra_modes(int body) const {
        const auto found = newmds.find(body);
        return found == newmds.end() ? 0 : found->second;
    }
};

/// Reads the file; without one the defaults stand.
Status RDCONF(const std::string& file, Configuration& config);

}  // namespace gadro
