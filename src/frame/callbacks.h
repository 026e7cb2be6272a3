// Functions that are found by name at run time. Names match without regard to case.
#pragma once

#include <array>
#include <functional>
#include <string>
#include <string_view>

#include "base/status.h"

namespace frame {

using CallbackTexts = std::array<std::string, 6>;
using Callback = std::function<void(CallbackTexts&)>;

/// Enters a function, or replaces the one of that name. Status 1: the name is empty.
Status RegisterCallback(Callback function, std::string_view name);
/// The function of that name; none when there is no such name.
Callback FindCallback(std::string_view name);
/// Calls what FindCallback gave. Status 1: there is no function.
Status CallCallback(const Callback& function, CallbackTexts& texts);

}  // namespace frame
