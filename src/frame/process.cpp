#include "frame/process.h"

#include <vector>

#include "frame/arguments.h"
#include "frame/texts.h"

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

std::string release_date(std::string_view built) {
    // "Apr  8 2014": month, day behind a blank, year
    std::string day(built.substr(4, 2));
    if (day[0] == ' ') day[0] = '0';
    return day + "-" + UPCASE(built.substr(0, 3)) + "-" + std::string(built.substr(7, 4));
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

}  // namespace frame
