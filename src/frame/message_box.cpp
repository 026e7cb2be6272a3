/*
 * Writes a message to standard error as one caption and text, where the caption follows from the
 * kind.
 */
#include "frame/message_box.h"

#include <cstdio>
#include <string>

#include "frame/texts.h"

namespace frame {

namespace {

const char* caption(Box kind) {
    switch (kind) {
        case Box::information:
            return "Information: ";
        case Box::warning:
            return "Warning: ";
        case Box::error:
            return "Error: ";
        case Box::help:
            return "Help: ";
    }
    // Reached only by a number cast to Box that is no enumerator; the text then goes out without a
    // caption.
    return "";
}

}  // namespace

void ShowMessageBox(Box kind, std::string_view text) {
    // The copy supplies the closing null that %s needs and a string_view may lack.
    std::fprintf(stderr, "%s%s\n", caption(kind), std::string(trimmed(text)).c_str());
}

}  // namespace frame
