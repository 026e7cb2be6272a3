// What a value of the wave Green function leaves out because the caller integrates it exactly. A pair has one octal
// digit: one of the first four, its mode, plus `no_bottom_image`.
#pragma once

#include <cstdint>

namespace core::green {

inline constexpr std::uint8_t complete = 0;         ///< 1/r, its free-surface image 1/r' and the wave part
inline constexpr std::uint8_t no_direct = 1;        ///< without 1/r
inline constexpr std::uint8_t wave_part = 2;        ///< without 1/r and 1/r'
inline constexpr std::uint8_t no_logarithm = 3;     ///< the same plus 2 ln(Y + r'), Y = Y1 + Y2, which leaves it smooth
inline constexpr std::uint8_t no_bottom_image = 4;  ///< in finite depth: without the image 1/r2 in the sea bed
inline constexpr std::uint8_t mode_mask = 3;

}  // namespace core::green
