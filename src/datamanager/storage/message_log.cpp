/*
 * Prints messages and keeps them in a log on the disk when message_unit is positive. CMSG00 and
 * MSGA00 both log through append(), which opens and closes the file for each entry, so none waits
 * in an open file. A packed text is turned into characters and then goes the way of a plain one.
 * PRTLIN stands apart and only prints.
 */
#include "datamanager/storage/message_log.h"

#include <algorithm>
#include <cstring>

#include "datamanager/storage/reports.h"
#include "frame/dates.h"
#include "frame/print_file.h"
#include "platform/system.h"

namespace datamanager {

int message_unit = 0;

namespace {

constexpr const char* log_name = "DORIAX.MLG";

void warn(std::string_view action) {
    print("(/,/,' *** WARNING ***  \"CMSG00\" WAS NOT ABLE TO ',A,' THE MESSAGE FILE \"',A,'\".')", action, log_name);
    frame::WALK();
}

/// Adds an entry to the log, which is complete on the disk when this returns.
bool append(const std::string& entry) {
    records::File& log = records::unit(message_unit);
    // Goes on with an existing log; when that can't be opened, a new one is begun.
    if (!log.open(log_name, records::Open::append) && !log.open(log_name, records::Open::fresh)) {
        warn("OPEN");
        return false;
    }
    log.write("(A)", entry);
    if (log.close()) return true;
    warn("CLOSE");
    return false;
}

/// " DATE 26/03-2014 TIME 10:05:09"
std::string time_stamp() {
    const std::string day = platform::DATNUM(), time = platform::NOWTIM();  // CCYYMMDD, HH:MM:SS
    // Only the first zero goes: 09:05:01 becomes " 9:05:01", and the width stays the same.
    auto blank_zero = [](std::string text) {
        if (text[0] == '0') text[0] = ' ';
        return text;
    };
    return " DATE " + blank_zero(day.substr(6, 2)) + "/" + day.substr(4, 2) + "-" + day.substr(0, 4) + " TIME " +
           blank_zero(time);
}

}  // namespace

void CMSG00(std::string_view text) {
    if (message_unit <= 0) {
        print("(' ROUTINE CMSG00 CALLED:',/,1X,A)", text);
        return;
    }
    const std::string entry = " " + std::string(text) + time_stamp();
    // Printed with its time only when it got into the log; otherwise the warning has been printed.
    if (append(entry)) print("(A)", entry);
}

void CMSG00(std::span<const std::int32_t> packed) {
    if (packed.empty()) return;
    // The first word is the count of characters, 4 of which go into each further word. It is held
    // within the words that are there: 3 words have room for 8, so a count of 50 gives 8 and -1
    // gives none.
    const std::size_t room = std::min<std::size_t>(120, 4 * (packed.size() - 1));
    std::string text(std::size_t(std::clamp<std::int64_t>(packed[0], 0, std::int64_t(room))), ' ');
    std::memcpy(text.data(), packed.data() + 1, text.size());
    CMSG00(text);
}

// Unlike CMSG00 it prints before it tries the log, whatever comes of that, and adds no time.
void MSGA00(std::string_view text) {
    print("(1X,A)", text);
    if (message_unit <= 0)
        print("(' ROUTINE MSGA00 CALLED:')");
    else
        append(" " + std::string(text));
}

void MSGW00() { print("(' DUMMY ROUTINE MSGW00 CALLED:')"); }

// Leaves `line` empty for the caller to fill again.
void PRTLIN(std::string& line) {
    constexpr std::size_t columns = 132;
    records::File& out = records::unit(6);
    if (line.size() > columns)
        out.write(
            "(/,/,/,'  ***WARNING*** FROM PRINT MODULE. ',/,' NEXT LINE HAS ',I4,' CHARACTERS - TRUNCATED TO',I4)",
            int(line.size()), int(columns));
    out.write("(1X,A)", std::string_view(line).substr(0, columns - 1));
    line.clear();
}

}  // namespace datamanager
