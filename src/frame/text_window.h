// The text window in which korva could show its messages. On this platform there is none: it stays switched off, and
// messages go to the print file alone.
#pragma once

#include <string_view>

namespace frame {

/// Whether messages are also shown in a window.
constexpr bool TextWindowActive() { return false; }
/// Appends a line to the window, when there is one.
constexpr void TextWindowWrite(std::string_view) {}

}  // namespace frame
