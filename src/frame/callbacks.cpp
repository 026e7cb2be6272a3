/*
 * Keeps functions by name in one list for the whole process. Registering under a known name
 * replaces that function, so each name stands once; a lookup hands out a copy, which a later
 * replacement does not change.
 */
#include "frame/callbacks.h"

#include <vector>

#include "frame/texts.h"
#include "platform/letter_case.h"

namespace frame {

namespace {

struct Entry {
    std::string name;
    Callback function;
};
std::vector<Entry> registry;

// The pointer leads into the vector and holds only until the next push_back.
Entry* find(std::string_view name) {
    for (Entry& entry : registry)
        if (platform::EqualNoCase(entry.name, trimmed(name))) return &entry;
    return nullptr;
}

}  // namespace

Status RegisterCallback(Callback function, std::string_view name) {
    if (trimmed(name).empty()) return {1};
    if (Entry* known = find(name))
        known->function = std::move(function);
    else
        registry.push_back({std::string(trimmed(name)), std::move(function)});
    return {};
}

Callback FindCallback(std::string_view name) {
    const Entry* entry = find(name);
    return entry ? entry->function : Callback();
}

Status CallCallback(const Callback& function, CallbackTexts& texts) {
    if (!function) return {1};
    function(texts);
    return {};
}

}  // namespace frame
