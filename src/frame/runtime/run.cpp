// The frame around a run. It holds what is one for the whole process: units, keys, the program's name.
#include "frame/runtime/run.h"

#include <vector>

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

std::string PRGNAM() { return run.program; }

void PRGNAM(std::string_view name) {
    if (!trimmed(name).empty()) run.program = trimmed(name);
}

void WINDUP() { print_file().write("(A)", " ***** WINDUP DUMMY ROUTINE CALLED"); }

}  // namespace frame
