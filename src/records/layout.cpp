#include "records/layout.h"

#include <string>

namespace records {

const Layout& layout_of(std::string_view text) {
    // Most layouts are literals, so the address of a text chooses its slot. Whether it is the same text is compared.
    struct Known {
        std::string text;
        Layout layout;
    };
    static thread_local std::array<Known, 256> known;
    const auto address = reinterpret_cast<std::uintptr_t>(text.data());
    Known& slot = known[(address ^ (address >> 8)) % known.size()];
    if (slot.text != text || slot.layout.fields.empty()) {
        slot.layout = LayoutParser(text).parse();
        slot.text = text;
    }
    return slot.layout;
}

}  // namespace records
