// The frame around a run. It holds what is one for the whole process: units, keys, the program's name.
#include "frame/runtime/run.h"

#include <cstdlib>
#include <vector>

#include "frame/front/arguments.h"
#include "frame/front/entry.h"
#include "frame/runtime/files.h"
#include "frame/runtime/print_file.h"
#include "frame/runtime/site_configuration.h"
#include "frame/runtime/texts.h"

namespace frame {

namespace {

struct Key {
    std::string name, value;
};

struct Run {
    Units units;
    std::vector<Key> keys;
    std::string program;
};
Run run;

constexpr std::size_t max_keys = 100;

Key* find_key(std::string_view name) {
    for (Key& key : run.keys)
        if (key.name == trimmed(name)) return &key;
    return nullptr;
}

void INPOPN(int unit) {
    const std::string name = PUTGET("INPNAME");
    if (name.empty()) return;
    if (const IoStatus opened = OPNFIL(unit, "", name, "", FileStatus::read); !opened)
        stop_for_file("Error opening " + name, opened);
}

/// What the site calls itself, in at most 80 characters; "," when it does not say.
std::string installation_text() {
    constexpr std::size_t length = 80;
    const ConfigurationValues words = CFGGET("GET", "INSTALLATION", 40);
    std::string text = words.values[0];
    for (int i = 1; i < words.found && text.size() + 1 < length; ++i) ADDTXT(text, 1, words.values[std::size_t(i)]);
    return text.substr(0, length);
}

}  // namespace

Units STDUNI() { return run.units; }
void STDUNI(Units units) { run.units = units; }
records::File& print_file() { return records::unit(run.units.print); }

void PUTGET(std::string_view key, std::string_view value) {
    if (Key* known = find_key(key))
        known->value = trimmed(value);
    else if (run.keys.size() < max_keys)
        run.keys.push_back({std::string(trimmed(key)), std::string(trimmed(value))});
}

std::string PUTGET(std::string_view key) {
    const Key* known = find_key(key);
    return known ? known->value : std::string();
}

void PRGINI(const Identity& identity, std::string_view banner) {
    PRGNAM(identity.program);
    (void)CFGRD(identity.program);  // a site needs no configuration
    PRTOPN(identity.program, run.units.print);
    INPOPN(run.units.input);
    BANNER(run.units.print, identity, banner);
    const std::string installation = installation_text();
    if (installation != ",") PUTGET("INSTALLATION", installation);
}

void PRGFIN() {
    const std::string name = print_file().path();
    if (const IoStatus closed = print_file().close(); !closed) stop_for_file("Error writing " + name, closed);
}

void stop_for_file(const std::string& error, IoStatus status) {
    ShowMessageBox(Box::error, error);
    if (!RUNMOD()) ShowMessageBox(Box::error, IOSTXT(status));
    STOPEX(1);
}

void STOPEX(int code) {
    if (const IoStatus closed = records::close_all(); !closed && code == 0) {
        ShowMessageBox(Box::error, "Error writing the files of the run");
        ShowMessageBox(Box::error, IOSTXT(closed));
        code = 1;
    }
    std::exit(code);
}

std::string PRGNAM() { return run.program; }

void PRGNAM(std::string_view name) {
    if (!trimmed(name).empty()) run.program = trimmed(name);
}

bool RUNMOD() {
    static const bool batch = [] {
        std::string mode;
        return GetArgString("RUN-MODE", mode).done() && UPCASE(mode) == "BATCH";
    }();
    return batch;
}

void WINDUP() { print_file().write("(A)", " ***** WINDUP DUMMY ROUTINE CALLED"); }

}  // namespace frame
