// How large an analysis may be. The input is checked against these numbers, the run data store has its keys by them,
// and section 1.2 of the print file tells them.
#pragma once

namespace korva {

inline constexpr int most_bodies = 15;
inline constexpr int most_waves = 60;
inline constexpr int most_headings = 36;
inline constexpr int most_phase_angles = 14;
inline constexpr int most_regular_waves = 20;  ///< in one heading, to linearise drag in

inline constexpr int most_panels = 15000;         ///< of the modelled part of all bodies
inline constexpr int most_surface_panels = 3000;  ///< on the free surface, of the modelled part
inline constexpr int most_points = 2000;          ///< in the water, those on Morison members among them
inline constexpr int most_sections = 25;          ///< for loads in sections
inline constexpr int most_strips = 25;            ///< of a hull whose roll damping is computed

inline constexpr int most_members = 5000;  ///< Morison elements
inline constexpr int most_member_nodes = 5000;
inline constexpr int most_properties = 5000;     ///< of Morison elements
inline constexpr int most_parts = 5;             ///< of one member
inline constexpr int most_ties = 99;             ///< panels of one part
inline constexpr int most_mooring_lines = 1000;  ///< of a body, and tension legs
inline constexpr int most_current_levels = 30;

}  // namespace korva
