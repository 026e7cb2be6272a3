#include "gadro/configuration.h"

#include <string_view>

#include "core/files/work_files.h"
#include "core/run_log.h"
#include "records/file.h"

namespace gadro {

namespace {

/// The first values of a text in free form. What it leaves open keeps its value.
template <class T>
bool take(std::string_view text, T& target) {
    const IoStatus status = records::read_text(text, target);
    return status || status.code == records::io::end_of_file || status.code == records::io::ended_early;
}

/// A key without a value still counts as given.
template <class T>
bool take(std::string_view text, std::optional<T>& target) {
    if (!target) target.emplace();
    return take(text, *target);
}

/// NEWMDS(2)=3: body 2 has three extra modes. Without a number it is body 1.
bool take_extra_modes(std::string_view key, std::string_view value, std::map<int, int>& newmds) {
    constexpr int most = 100'000;  // beyond any memory for their matrices
    int body = 1;
    const std::size_t open = key.find('('), close = key.find(')');
    if (open != key.npos && close != key.npos && close > open + 1 &&
        !records::read_text(key.substr(open + 1, close - open - 1), body))
        return false;
    int& modes = newmds[body];
    return body >= 1 && take(value, modes) && modes >= 0 && modes <= most;
}

/// Sets what a key stands for; an unknown one stands for nothing.
bool set(const core::Setting& setting, Configuration& config) {
    const std::string& value = setting.value;
    if (setting.is("MAXSCR")) return take(value, config.maxscr);
    if (setting.is("ISOLVE")) return take(value, config.isolve);
    if (setting.is("ISOR")) return take(value, config.isor);
    if (setting.is("IRR")) return take(value, config.irr);
    if (setting.is("XBODY")) return take(value, config.xbody);
    if (setting.is("IQUAD")) return take(value, config.iquad);
    if (setting.is("ILOG")) return take(value, config.ilog);
    if (setting.is("IDIAG")) return take(value, config.idiag);
    if (setting.is("NEWMDS")) return take_extra_modes(setting.key, value, config.newmds);
    if (setting.is("ISCATT")) return take(value, config.iscatt);
    if (setting.is("IPERIO")) return take(value, config.iperio);
    if (setting.is("I2ND")) return take(value, config.i2nd);
    if (setting.is("IWADD")) return take(value, config.iwadd);
    return true;
}

}  // namespace

Status RDCONF(const std::string& file, Configuration& config) {
    config = {};
    std::vector<core::Setting> settings;
    bool read = bool(core::read_settings(file, settings));
    for (const core::Setting& setting : settings) read = read && set(setting, config);
    return read ? Status{} : core::failure(" Error in reading input file CONFIG.ZEB");
}

}  // namespace gadro
