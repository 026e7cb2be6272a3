// Version routines stand in the registry of callbacks; what is kept here are the counts and words beside it.
#include "frame/versions.h"

#include "frame/texts.h"

namespace frame {

namespace {

int registered = 0;
int last_call = 0;
std::int64_t toolkit_starts = 0;
std::uint64_t options = 0;

}  // namespace

void VERPRT(Identity (*routine)()) {
    // The lambda keeps the pointer and asks the routine on each call. The order of the six texts
    // must be the one in which VERCAL takes them out again.
    const Callback fill = [routine](CallbackTexts& texts) {
        const Identity own = routine();
        texts = {own.program, own.title, own.version, own.update, own.notes, own.released};
    };
    // The number advances on success alone, so the names have no gaps after a failed registration.
    if (RegisterCallback(fill, "VERSION_" + JUSINT(registered)).done()) ++registered;
}

Identity VERCAL(std::string_view name) {
    CallbackTexts texts;
    last_call = CallCallback(FindCallback(name), texts).code;
    return {texts[0], texts[1], texts[2], texts[3], texts[4], texts[5]};
}

// Goes through VERCAL and so replaces the status that CBSTAT returns. An unknown name gives an
// empty text, whereas an empty or unknown `item` gives the error text; small letters are not
// recognised.
std::string GETVRS(std::string_view name, std::string_view item) {
    const Identity own = VERCAL(name);
    switch (item.empty() ? ' ' : item.front()) {
        case 'P':
            return own.program;
        case 'S':
            return own.title;
        case 'V':
            return own.version;
        case 'I':
            return own.update;
        case 'R':
            return own.notes;
        case 'D':
            return own.released;
        default:
            return "Error in GETVRS";
    }
}

int CBSTAT() { return last_call; }
void CBSTAT(int status) { last_call = status; }

void CNTINC() { ++toolkit_starts; }
std::int64_t CNTGET() { return toolkit_starts; }

void OPTSET(std::uint64_t word) { options = word; }
std::uint64_t OPTGET() { return options; }

}  // namespace frame
