// What the user must see at once.
#pragma once

#include <string_view>

namespace frame {

/// What a message to the user is about.
enum class Box { information = 100, warning = 101, error = 102, help = 110 };

/// Tells the user something at once, on standard error: the kind of message, then the text.
void ShowMessageBox(Box kind, std::string_view text);

}  // namespace frame
