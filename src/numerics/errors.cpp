#include "numerics/errors.h"

#include <string>
#include <utility>

namespace numerics {
namespace {

ErrorHandler handler = nullptr;

/// " ERROR nnnn IN" and the message, on two lines that print over each other: the "+" keeps the printer on its line.
std::string overprinted(std::string_view message, int number) {
    std::string digits = std::to_string(number), text(message.substr(0, 72));
    digits.insert(0, digits.size() < 4 ? 4 - digits.size() : 0, ' ');
    text.resize(72, ' ');
    return " ERROR " + digits + " IN \n+" + std::string(14, ' ') + text + "\n";
}

}  // namespace

ErrorHandler set_error_handler(ErrorHandler h) { return std::exchange(handler, h); }

void report(std::string_view text) {
    if (handler) handler(text);
}

void SETERR(std::string_view message, int number) {
    if (message.empty())
        report("ERROR    1 IN SETERR - MESSAGE LENGTH NOT POSITIVE.\n");
    else if (number == 0)
        report("ERROR    2 IN SETERR - CANNOT HAVE NERR=0\n\n THE CURRENT ERROR MESSAGE FOLLOWS\n\n\n" +
               overprinted(message, number));
    else
        report(overprinted(message, number));
}

}  // namespace numerics
