#include "core/run_log.h"

#include <array>
#include <ctime>

namespace core {

namespace {

/// Field as wide as the digits; a value that is too long for the last one shows as asterisks.
records::LayoutFor<std::string_view, int> message_layout(int value) {
    if (value < 0) return "(/1X,A,I6/)";
    if (value < 10) return "(/1X,A,I1/)";
    if (value < 100) return "(/1X,A,I2/)";
    if (value < 1000) return "(/1X,A,I3/)";
    if (value < 10000) return "(/1X,A,I4/)";
    return "(/1X,A,I5/)";
}

std::string clock_text(const std::tm& now, const char* layout) {
    std::array<char, 16> text{};
    return {text.data(), std::strftime(text.data(), text.size(), layout, &now)};
}

}  // namespace

void ERRMSG(std::string_view text, int value) {
    for (int number : {screen_unit, log_unit}) {
        records::File& out = records::unit(number);
        if (value == 0)
            out.write("(/1X,A)", text);
        else
            out.write(message_layout(value), text, value);
        // A run that is killed later leaves what it had to say. Nobody could be told that this failed.
        (void)out.flush();
    }
}

Status failure(std::string_view text, int value) {
    ERRMSG(text, value);
    return Status{-1};
}

std::vector<DoubtCount> doubts_in(const std::string& log) {
    using namespace doubt;
    std::vector<DoubtCount> counts;
    for (const Doubt& one : {iteration, lid, far_field, flat_panel, some_modes, momentum[0], momentum[1], momentum[2]})
        counts.push_back({one});
    records::File file;
    if (!file.open(log, records::Open::read)) return {};
    for (std::string line; file.line(line);)
        for (DoubtCount& count : counts) count.times += line.find(count.doubt.text) != line.npos;
    std::erase_if(counts, [](const DoubtCount& count) { return count.times == 0; });
    return counts;
}

DateTime DATTXT() {
    const std::time_t seconds = std::time(nullptr);
    std::tm now{};
    localtime_r(&seconds, &now);
    constexpr std::string_view months = "JanFebMarAprMayJunJulAugSepOctNovDec";
    const std::string month(months.substr(std::size_t(now.tm_mon) * 3, 3));
    return {clock_text(now, "%d-") + month + clock_text(now, "-%Y"), clock_text(now, "%H:%M:%S")};
}

DateTime OPNLOG(int unit, const std::string& file, std::string_view program) {
    const DateTime now = DATTXT();
    records::File& log = records::unit(unit);
    if (log.open(file, records::Open::unknown)) {
        log.write("('Warning and error log from ',A,' run: ',A,1X,A)", program, now.date, now.time);
        // From now on the log has its place on a disk that the run may fill. A failure sticks to the file.
        (void)log.flush();
    } else {
        ERRMSG(" Unable to open error log file, UNIT =", unit);
    }
    return now;
}

void CODBAN(records::File& out, std::string_view version, std::string_view released) {
    const std::string rule(71, '-');
    out.write("(1X,A/)", rule);
    out.write("(23X,' HOLTA  Version ',A/)", version);
    out.write("(8X,A/)", "The rights to the code HOLTA belong to the authors of this program");
    out.write("(8X,A/)", "The rights to its wave-drift-damping module belong to them as well");
    out.write("(1X,A/)", rule);
    out.write("(5X,A/)", "HOLTA is a radiation/diffraction code for the analysis of wave");
    out.write("(5X,A/)", "interactions with 3D floating or submerged vessels of arbitrary");
    out.write("(5X,A/)", "geometric form.");
    out.write("(5X,'Release date: ',A/)", released);
    out.write("(1X,A/)", rule);
}

}  // namespace core
