#include "gadro/configuration.h"

#include <algorithm>
#include <string_view>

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

/// Sets what a key stands for. Only the beginning of the key counts, and an unknown one stands for nothing.
bool set(Configuration& config, std::string_view key, std::string_view value) {
    const auto is = [&](std::string_view name) { return key.starts_with(name); };
    if (is("MAXSCR")) return take(value, config.maxscr);
    if (is("ISOLVE")) return take(value, config.isolve);
    if (is("ISOR")) return take(value, config.isor);
    if (is("IRR")) return take(value, config.irr);
    if (is("XBODY")) return take(value, config.xbody);
    if (is("IQUAD")) return take(value, config.iquad);
    if (is("ILOG")) return take(value, config.ilog);
    if (is("IDIAG")) return take(value, config.idiag);
    if (is("NEWMDS")) return take_extra_modes(key, value, config.newmds);
    if (is("ISCATT")) return take(value, config.iscatt);
    if (is("IPERIO")) return take(value, config.iperio);
    if (is("I2ND")) return take(value, config.i2nd);
    if (is("IWADD")) return take(value, config.iwadd);
    return true;
}

char upper(char c) { return c >= 'a' && c <= 'z' ? char(c - 'a' + 'A') : c; }

}  // namespace

Status RDCONF(const std::string& file, Configuration& config) {
    constexpr std::size_t columns = 80;
    config = {};
    records::File in;
    if (!in.open(file, records::Open::read)) return {};
    std::string line;
    IoStatus status;
    while ((status = in.line(line))) {
        line.resize(std::min(line.size(), columns));
        const std::size_t key = line.find_first_not_of(" \t"), equals = line.find('=');
        if (equals == line.npos || key == equals) continue;
        std::transform(line.begin(), line.begin() + std::ptrdiff_t(equals), line.begin(), upper);
        const std::string_view text = line;
        if (!set(config, text.substr(key, equals - key), text.substr(equals + 1))) break;
    }
    if (status.code == records::io::end_of_file) return {};
    return core::failure(" Error in reading input file CONFIG.ZEB");
}

}  // namespace gadro
