// What the storage layer prints and logs. DORIAX.MLG keeps the messages of file operations when `message_unit` is set;
// it is closed after each one, so it survives a crash.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>

namespace datamanager {

/// Unit of DORIAX.MLG; 0 keeps no log.
extern int message_unit;

/// Logs a message with date and time and prints it.
void CMSG00(std::string_view text);
/// The same for a message packed as text words, the first of which holds the number of characters.
void CMSG00(std::span<const std::int32_t> packed);
/// Prints a message and logs it without date and time.
void MSGA00(std::string_view text);
void MSGW00();

/// Prints one line, at most 131 columns of it, on unit 6, and empties it.
void PRTLIN(std::string& line);

}  // namespace datamanager
