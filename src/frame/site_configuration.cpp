// The lines of all configuration files stand in one table, in the order in which they were read; a key is looked up
// from the top, so a private file wins over the common one.
#include "frame/site_configuration.h"

#include <algorithm>
#include <cmath>

#include "frame/child_programs.h"
#include "frame/files.h"
#include "frame/process.h"
#include "frame/text_buffers.h"
#include "frame/texts.h"
#include "platform/system.h"

namespace frame {

namespace {

constexpr std::size_t max_lines = 2000, line_length = 70;
constexpr std::string_view default_home = "/opt/virna";

struct Configuration {
    bool read = false;
    bool print = false;     ///< PRINT: leave the lines in config.dbg
    bool read_all = false;  ///< READALL: keep the memory sizes of other programs, too
    std::vector<std::string> lines;
};
Configuration configuration;

/// A file to try. The first one is read besides the others, and of these only the first that is found.
struct Candidate {
    std::string dir, name, ext;
};

bool goes_on(std::string_view line) { return line.empty() || line.front() == ' '; }

/// CONFIG-OPTIONS counts its words from column 16 on, each between blanks.
void take_options(std::string line) {
    line.resize(line_length, ' ');
    const auto given = [&](std::string_view option) { return line.find(option, 15) != std::string::npos; };
    if (given(" PRINT ")) configuration.print = true;
    if (given(" NOPRINT ")) configuration.print = false;
    if (given(" READALL ")) configuration.read_all = true;
    if (given(" NOREADALL ")) configuration.read_all = false;
}

/// Memory sizes of programs that have nothing to do with this one only fill the table.
bool concerns(std::string_view line, std::string_view program) {
    if (!line.starts_with("MSIZE-")) return true;
    line.remove_prefix(6);
    return std::ranges::any_of(std::initializer_list<std::string_view>{program, "FOMRIK", "BALDIX", "DRELKA"},
                               [&](std::string_view name) { return line.starts_with(name); });
}

void read_lines(records::File& in, std::string_view program) {
    bool stored = true;
    std::string line;
    while (configuration.lines.size() < max_lines && in.line(line)) {
        std::ranges::replace_if(
            line, [](char c) { return c == '\t' || c == '\r'; }, ' ');
        if (line.starts_with('.')) continue;
        if (!line.starts_with('@')) line = line.substr(0, line_length);  // a cut name would open another file
        if (line.starts_with("CONFIG-OPTIONS")) take_options(line);
        if (configuration.read_all || !goes_on(line)) stored = configuration.read_all || concerns(line, program);
        if (stored) configuration.lines.push_back(line);
    }
}

void tell(std::string_view outcome, const std::string& path) {
    std::vector<std::string> line{" Configuration file " + std::string(outcome) + ": " + path};
    (void)TXTBUF("APPEND", "CFGFIL", line);  // a full buffer costs only this line
}

/// Reads a file and, behind its lines, the files that it takes in with "@", and those that these take in.
IoStatus read_file(const std::string& path, std::string_view program) {
    const auto read = [&](const std::string& name) {
        records::File in;
        const IoStatus opened = in.open(name, records::Open::read);
        if (!opened) return opened;
        tell("opened", name);
        read_lines(in, program);
        return opened;
    };
    std::size_t searched = configuration.lines.size();
    const IoStatus opened = read(path);
    for (; searched < configuration.lines.size(); ++searched) {
        const std::string line = configuration.lines[searched];
        if (line.starts_with('@')) (void)read(std::string(trimmed(line.substr(1))));  // one that is missing is left out
    }
    return opened;
}

std::vector<Candidate> candidates() {
    std::string own = IniValue("GENERAL", "MORVANTE_PSW", "MORVANTE.INI");
    if (own.empty()) own = IniValue("VIRNA", "VIRNA_PSW", "VIRNA.INI");
    if (!own.empty()) return {{}, {own, "", ""}};
    std::string home = HomeDir();
    if (home.empty()) home = default_home;
    if (home.ends_with('/')) home.pop_back();
    return {
        {home, "/etc/lconfig", ".cfg"}, {home, "/etc/brylcfg", ""}, {std::string(default_home), "/etc/brylcfg", ""}};
}

void dump(const std::string& private_dir, const std::string& dir) {
    records::File& out = records::unit(99);
    if (!OPNFIL(99, "", "config", ".dbg", records::Open::fresh)) return;
    if (!private_dir.empty()) out.write("(A,A)", " Private directory: ", private_dir);
    out.write("(A,A)", " Config directory : ", dir);
    out.write("(A,I5)", " No of lines      : ", int(configuration.lines.size()));
    for (const std::string& line : configuration.lines) out.write("(A)", line);
    (void)out.close();  // an aid for the site's administrator; the run does not need it
}

struct MemorySize {
    std::int64_t here = 0, anywhere = 0;
};

MemorySize memory_size(const std::string& key) {
    const auto number = [](std::string_view text) -> std::int64_t {
        Status status;
        const double value = TXTDBL(text, status);
        return status.done() && value == std::trunc(value) && std::abs(value) < 1e15 ? std::int64_t(value) : 0;
    };
    const ConfigurationValues given = CFGGET("GET", key, 100);
    MemorySize size;
    if (given.found == 0) return size;
    size.anywhere = number(given.values[0]);
    const std::string computer = platform::COMPNM() + "=";
    for (const std::string& value : given.values)
        if (value.starts_with(computer)) size.here = number(value.substr(computer.size()));
    return size;
}

}  // namespace

Status CFGRD(std::string_view program) {
    if (program == "GET-STATUS") return {configuration.read ? 1 : -1};
    configuration = {};
    configuration.read = true;
    const std::vector<Candidate> files = candidates();
    IoStatus last;
    std::string dir;
    for (std::size_t i = 0; i < files.size(); ++i) {
        const std::string path = FILNAM(files[i].dir, files[i].name, files[i].ext);
        if (path.empty()) continue;
        last = read_file(path, trimmed(program));
        if (last) {
            dir = files[i].dir;
            if (i > 0) break;
        } else if (i > 0) {
            tell("failed", path);
        }
    }
    if (configuration.print && last) dump(files[0].dir, dir);
    return {-last.code};
}

ConfigurationValues CFGGET(std::string_view operation, std::string_view key, int wanted) {
    const std::string_view name = trimmed(key);
    const std::vector<std::string>& lines = configuration.lines;
    std::vector<std::string> values;
    if (operation == "GET") {
        const auto is_key = [&](const std::string& line) {
            return line.starts_with(name) && (line.size() == name.size() || line[name.size()] == ' ');
        };
        auto line = std::ranges::find_if(lines, is_key);
        if (line != lines.end()) {
            values = words_of(line->substr(name.size()));
            while (++line != lines.end() && goes_on(*line))
                for (std::string& word : words_of(*line)) values.push_back(std::move(word));
        }
    } else if (operation == "IDENTS") {
        for (const std::string& line : lines)
            if (line.starts_with(name) && !line.empty()) values.push_back(line.substr(0, line.find(' ')));
    } else if (operation == "GET-TAIL") {
        const std::string begin = std::string(name) + ":";
        const auto line = std::ranges::find_if(lines, [&](const std::string& l) { return l.starts_with(begin); });
        if (line != lines.end())
            values.push_back(line->substr(begin.size(), line->find(' ', begin.size()) - begin.size()));
    }
    const int found = std::min(int(values.size()), wanted);
    values.resize(std::size_t(wanted));
    std::ranges::replace(values, std::string(), std::string(","));
    return {values, found};
}

std::int64_t MEMSIZ(std::string_view option) {
    const std::string program = "MSIZE-" + PRGNAM();
    std::vector<std::string> keys{program, "MSIZE"};
    if (!trimmed(option).empty()) keys.insert(keys.begin(), program + "-" + std::string(trimmed(option)));
    for (const std::string& key : keys) {
        const MemorySize size = memory_size(key);
        if (size.here != 0) return size.here;
        if (size.anywhere != 0) return size.anywhere;
    }
    return 0;
}

}  // namespace frame
