// The save file KORVA.RSQ: potentials of earlier runs of the same hull, so that gadro solves only what is new.
//
// It is an interface file: IDENT, TEXT, DATE, the body record GPBODCAR, then a record for each solution and symmetry
// part in six groups, and IEND. Their first 13 words:
//
//     1    length in words            13 + 2 a panel, velocities 13 + 6
//     2    sequence number            shared by all modes of a wave, or all parts of a wave and heading
//     3    place                      among the solutions of the run that made it, from 1
//     4    mode, or class of a part   0 in older files, where the place alone tells
//     10   heading, degrees           0 for radiation
//     12   wave length over L
//
// Complex values of each panel follow; velocities have x, y and z.
#pragma once

#include <array>
#include <map>
#include <string_view>

#include "core/types.h"

namespace korva {

inline constexpr std::string_view save_file = "KORVA.RSQ";

/// Words of a record, counted from 0.
namespace solution {
inline constexpr int length = 0, sequence = 1, place = 2, id = 3, heading = 9, wave_length = 11;
inline constexpr int head = 13;
}  // namespace solution

/// One solution: a mode at a wave, or a symmetry part at a wave and heading. Waves count by RealRow::solved_periods.
struct SolutionKey {
    int wave = 0, heading = 0;  ///< from 0; radiation has heading 0
    int id = 0;                 ///< mode, or class of the part, from 1
    friend auto operator<=>(const SolutionKey&, const SolutionKey&) = default;
};

/// A group of the save file, as far as the run needs it.
struct SavedGroup {
    std::string_view name;
    int values;       ///< complex ones a panel
    int highest = 0;  ///< sequence number
    struct Reference {
        int sequence, place;
    };
    std::map<SolutionKey, Reference> found{};
};

/// RSQCOM: potentials, source strengths and velocities on the save file.
struct SavedSolutions {
    std::array<SavedGroup, 3> radiation{{{"GVRADPOT", 1}, {"GVRADSRC", 1}, {"GVRADVEL", 3}}};
    std::array<SavedGroup, 3> diffraction{{{"GVDIFPOT", 1}, {"GVDIFSRC", 1}, {"GVDIFVEL", 3}}};
    bool new_work = true;  ///< gadro has something to solve
    bool begun = false;    ///< a new file is begun: what an older one has is not taken
};
inline SavedSolutions RSQCOM;

}  // namespace korva
