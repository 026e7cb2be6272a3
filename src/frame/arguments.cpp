// An argument that every program knows is checked by its type and kept under its full name; any other is kept as it was
// written, for the program that asks for it.
#include "frame/arguments.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstdio>
#include <fstream>
#include <optional>
#include <vector>

#include "frame/texts.h"
#include "platform/letter_case.h"

namespace frame {

using platform::EqualNoCase;

namespace {

using Value = std::optional<std::string>;

enum class Type { on_off, keyword, text, integer, number };

struct KnownArgument {
    std::string_view name;
    bool negatable;  ///< also known as NO...
    Type type;
    std::string_view keywords = {};  ///< separated by blanks
};

constexpr KnownArgument known_arguments[] = {
    {"EXECUTABLE", false, Type::text},
    {"HEADER", true, Type::keyword, "NONE SHORT"},
    {"PREFIX", false, Type::text},
    {"NAME", false, Type::text},
    {"STATUS", false, Type::keyword, "OLD NEW UNKNOWN"},
    {"ARGFILE", true, Type::text},
    {"INTERFACE", false, Type::keyword, "LINE WINDOWS PICK COMMAND"},
    {"COMPANY-NAME", true, Type::text},
    {"DISPLAY-DEVICE", false, Type::keyword,
     "3279 APOLLO CDC-721 DUMMY EGA SVGA-600x800 SVGA-1024x768 TDV-2200 TPAZ-MONO "
     "TPAZ-COLOUR TX4014-15-16-54 TX4105 TX4107-09-13-15 VT125 VT240 VT340 VGA "
     "WESTWARD-3219 WESTWARD-3220 X-WINDOW"},
    {"DISPLAY-COLOUR", false, Type::keyword, "ON OFF"},
    {"PLOT-COLOUR", false, Type::keyword, "ON OFF GREYSCALE"},
    {"PLOT-FORMAT", false, Type::keyword,
     "CGM-BINARY HPGL-2 HPGL-7470 HPGL-7550 LN03-PLUS POSTSCRIPT VIRNA-NEUTRAL WINDOWS-PRINTER"},
    {"PLOT-PAGE-SIZE", false, Type::keyword, "A0 A1 A2 A3 A4 A5"},
    {"PLOT-ORIENTATION", false, Type::keyword, "PORTRAIT LANDSCAPE"},
    {"READ-SUPERELEMENT", true, Type::integer},
    {"WRITE-SUPERELEMENT", true, Type::integer},
    {"COMMAND-FILE", true, Type::text},
    {"FORCED-EXIT", true, Type::on_off},
    {"MENUFILE", true, Type::text},
    {"HELPFILE", true, Type::text},
    {"ARGINFO", true, Type::keyword, "NONE ERROR ALL"},
    {"STRUCTURE-TYPE", false, Type::text},
    {"EYEDIR-X", false, Type::number},
    {"EYEDIR-Y", false, Type::number},
    {"EYEDIR-Z", false, Type::number},
    {"PROGRAM", true, Type::text},
    {"VERSION", true, Type::text},
    {"MODE", true, Type::text},
    {"PARENT-NETADDR", false, Type::integer},
    {"PARENT-NODE", false, Type::text},
    {"NETDEBUG", true, Type::on_off},
    {"WINDOW-SIZE", false, Type::integer},
    {"PRINT-FORMFEED", false, Type::keyword, "ASCII FORTRAN"},
    {"INPUT-FILE", true, Type::text},
};

struct GivenArgument {
    std::string name;
    Value value;
};
constexpr std::size_t max_given = 100;

/// What is told of the arguments: nothing, errors, or every argument that is stored.
enum Info { info_none, info_errors, info_all };

struct Arguments {
    std::string line;
    std::vector<GivenArgument> given;
    int info = info_errors;
    int positional = 0;   ///< words without a slash so far
    bool replace = true;  ///< off in the argument file: there the first value of a name stays
};
Arguments arguments;

constexpr const char* blanks = " \t\n\v\f\r";

void tell(const std::string& message) {
    if (arguments.info >= info_errors) std::fprintf(stderr, "Cmd.Line: %s\n", message.c_str());
}

/// Whether a name stands for an entry: it may end early, also each word between its hyphens.
bool abbreviates(std::string_view name, std::string_view entry) {
    const bool words = entry.find(' ') == entry.npos;
    std::size_t at = 0;
    for (std::size_t i = 0; i < name.size(); ++i, ++at) {
        if (at < entry.size() && UPCHAR(entry[at]) == UPCHAR(name[i])) continue;
        if (name[i] != '-' || i == 0 || !words) return false;
        at = entry.find('-', std::min(at, entry.size()));
        if (at == entry.npos) return false;
    }
    return true;
}

constexpr int ambiguous = -1, no_match = -2;

/// Index of the entry that a name stands for: an exact match, else the only one that it abbreviates.
int MatchName(const std::vector<std::string>& list, std::string_view name) {
    if (name.empty()) return no_match;
    int exact = no_match, last = no_match, count = 0;
    for (int i = 0; i < int(list.size()); ++i) {
        const std::string& entry = list[i];
        if (entry.empty() || !abbreviates(name, entry)) continue;
        if (entry.size() == name.size()) {
            if (exact >= 0) return ambiguous;
            exact = i;
        } else if (!EqualNoCase(entry, "EXIT")) {
            last = i;
            ++count;
        }
    }
    if (exact >= 0) return exact;
    return count > 1 ? ambiguous : last;
}

/// The names under which the known arguments may be given, the negated ones last.
struct NameList {
    std::vector<std::string> names;
    std::vector<const KnownArgument*> rows;
};
const NameList& name_list() {
    static const NameList list = [] {
        NameList l;
        for (const KnownArgument& row : known_arguments) {
            l.names.emplace_back(row.name);
            l.rows.push_back(&row);
        }
        for (const KnownArgument& row : known_arguments)
            if (row.negatable) {
                l.names.push_back("NO" + std::string(row.name));
                l.rows.push_back(&row);
            }
        return l;
    }();
    return list;
}

/// A number: it begins with a digit, point or sign; D is an exponent letter; blanks may follow.
std::optional<double> ParseReal(std::string text) {
    if (text.find_first_of("0123456789.+-") != 0) return {};
    std::replace_if(
        text.begin(), text.end(), [](char c) { return c == 'd' || c == 'D'; }, 'e');
    text.erase(text.find_last_not_of(blanks) + 1);
    const char *first = text.data(), *end = first + text.size();
    if (*first == '+' && text.find('-') != 1) ++first;
    double value = 0;
    const auto [stop, error] = std::from_chars(first, end, value);
    if (error != std::errc() || stop != end || !std::isfinite(value)) return {};
    return value;
}

std::optional<int> ParseInteger(const std::string& text) {
    const std::optional<double> value = ParseReal(text);
    if (!value || *value != std::ceil(*value) || std::abs(*value) >= 2147483647.0) return {};
    return int(*value);
}

bool StoreArgument(const std::string& name, const Value& value) {
    auto& given = arguments.given;
    auto entry = std::find_if(given.begin(), given.end(), [&](const auto& g) { return EqualNoCase(g.name, name); });
    if (entry != given.end()) {
        if (!arguments.replace) return true;
        entry->value = value;
    } else {
        if (given.size() >= max_given) {
            tell("Too many command line arguments. Max " + std::to_string(max_given) + " allowed.");
            return false;
        }
        given.push_back({name, value});
    }
    if (arguments.info >= info_all)
        std::fprintf(stderr, "     /%s = %s\n", name.c_str(), value ? value->c_str() : "(Not specified)");
    if (name == "ARGINFO") arguments.info = value == "ALL" ? info_all : value == "ERROR" ? info_errors : info_none;
    return true;
}

/// Checks a known argument by its type and stores it under its full name.
bool SetKnownArg(const KnownArgument& row, bool negated, const Value& value) {
    const std::string name(row.name);
    const auto refuse = [&](const char* wanted) {
        tell("/" + name + (value ? "(=" + *value + ")" : "") + wanted);
        return false;
    };
    switch (row.type) {
        case Type::on_off:
            return StoreArgument(name, negated ? "OFF" : "ON");
        case Type::keyword: {
            const std::vector<std::string> keywords = words_of(row.keywords);
            if (negated) return StoreArgument(name, keywords[0]);
            if (!value) return refuse(" must have a value.");
            const int match = MatchName(keywords, *value);
            if (match == ambiguous) return false;
            return StoreArgument(name, match == no_match ? *value : keywords[match]);
        }
        case Type::integer:
            if (!negated && !(value && ParseInteger(*value))) return refuse(" must have an integer value.");
            break;
        case Type::number:
            if (!negated && !(value && ParseReal(*value))) return refuse(" must have a numerical value.");
            break;
        case Type::text:
            break;
    }
    return StoreArgument(name, negated ? Value() : value);
}

bool GiveArgument(const std::string& name, const Value& value) {
    const int match = MatchName(name_list().names, name);
    if (match == ambiguous) {
        tell("Ambiguous match: /" + name + " has been ignored.");
        return false;
    }
    if (match == no_match) return StoreArgument(name, value);
    return SetKnownArg(*name_list().rows[match], std::size_t(match) >= std::size(known_arguments), value);
}

/// Walks through a text of arguments.
class Parser {
public:
    explicit Parser(std::string_view text) : text_(text) {}

    /// Stores all arguments; the number of errors.
    int parse() {
        int errors = 0;
        while (!ended_ && skip_blanks()) {
            if (text_[at_] == '/')
                errors += !slash_argument();
            else if (text_[at_] == '-' && UPCHAR(peek(1)) == 'L')
                errors += !line_switch();
            else
                positional_word();
        }
        return errors;
    }

private:
    char peek(std::size_t ahead) const { return at_ + ahead < text_.size() ? text_[at_ + ahead] : ' '; }

    /// False at the end of the text.
    bool skip_blanks() {
        at_ = std::min(text_.find_first_not_of(blanks, at_), text_.size());
        return at_ < text_.size();
    }

    /// What stands before the next of these characters.
    std::string take_until(const std::string& stops) {
        const std::size_t end = std::min(text_.find_first_of(stops, at_), text_.size());
        const std::string word(text_.substr(at_, end - at_));
        at_ = end;
        return word;
    }

    std::string word() { return take_until(std::string(blanks) + "/"); }

    bool slash_argument() {
        ++at_;
        const std::string name = take_until(std::string(blanks) + "=/");
        if (name.empty()) {
            tell("Missing command line argument after / ");
            return false;
        }
        if (!skip_blanks() || text_[at_] != '=') return GiveArgument(name, {});
        ++at_;
        skip_blanks();
        const char quote = peek(0);
        if (quote == '\'' || quote == '"') {
            ++at_;
            const std::string value = take_until(std::string(1, quote));
            ++at_;
            return GiveArgument(name, value);
        }
        const std::string value = word();
        if (!value.empty()) return GiveArgument(name, value);
        // The rest of the line can't be read any more. A name that only this program knows is kept without a value, so
        // that the program sees it was given.
        tell("Missing value after /" + name + "= ");
        if (MatchName(name_list().names, name) == no_match) StoreArgument(name, {});
        ended_ = true;
        return false;
    }

    /// -L or -LINE: the interface is a command line.
    bool line_switch() {
        const std::string whole = word();
        const std::string name = whole.substr(0, EqualNoCase(whole.substr(0, 5), "-LINE") ? 5 : 2);
        if (whole.size() == name.size() && peek(0) != '/') return GiveArgument("INTERFACE", "LINE");
        tell(name + " must stand by itself.");
        return false;
    }

    void positional_word() {
        const std::string value = word();
        if (++arguments.positional <= 3) StoreArgument("ARG" + std::to_string(arguments.positional), value);
    }

    std::string_view text_;
    std::size_t at_ = 0;
    bool ended_ = false;
};

/// The lines under [program] and [VIRNA] are arguments, with or without their slash. The number of errors.
int ReadArgFile(std::string_view program) {
    std::string path;
    if (!GetArgString("ARGFILE", path).done()) return 0;
    std::ifstream file(path);
    if (arguments.info >= info_all)
        std::fprintf(stderr, file ? "Reading arg. file:  %s \n" : "Arg. file :  %s not found\n", path.c_str());
    if (!file) return 0;

    int errors = 0;
    bool active = false;
    arguments.replace = false;
    for (std::string line; std::getline(file, line);) {
        line.erase(0, line.find_first_not_of(blanks));
        line.erase(line.find_last_not_of(blanks) + 1);
        if (line.starts_with('[')) {
            const std::string section = line.substr(1, line.find(']') - 1);
            active = EqualNoCase(section, program) || EqualNoCase(section, "VIRNA");
        } else if (active && !line.empty()) {
            const int wrong = Parser(line.starts_with('/') ? line : "/" + line).parse();
            if (wrong > 0) tell("Cannot interpret: " + line);
            errors += wrong;
        }
    }
    arguments.replace = true;
    return errors;
}

/// The given argument that a name stands for.
Status find_given(std::string_view name, const GivenArgument*& found) {
    std::vector<std::string> names;
    for (const GivenArgument& given : arguments.given) names.push_back(given.name);
    const int match = MatchName(names, trimmed(name));
    if (match == ambiguous) return {2};
    if (match == no_match) return {1};
    found = &arguments.given[match];
    return {};
}

/// A word of the command line, its value in quotes where the parser would end it early.
std::string quoted(std::string_view word) {
    const std::size_t equals = word.find('=');
    if (!word.starts_with('/') || equals == word.npos || equals + 1 == word.size()) return std::string(word);
    const std::string_view name = word.substr(1, equals - 1), value = word.substr(equals + 1);
    const int match = MatchName(name_list().names, name);
    const bool path = match >= 0 && name_list().names[match] == "ARGFILE";
    if (value[0] == '\'' || value[0] == '"') return std::string(word);
    if (!path && value[0] != '/' && value.find_first_of(blanks) == value.npos) return std::string(word);
    const char quote = value.find('"') == value.npos ? '"' : '\'';
    return std::string(word.substr(0, equals + 1)) + quote + std::string(value) + quote;
}

}  // namespace

Status GetArgString(std::string_view name, std::string& value) {
    const GivenArgument* given = nullptr;
    if (const Status status = find_given(name, given); !status.done()) return status;
    if (!given->value) return {1};
    value = *given->value;
    return {};
}

Status GetArgInt(std::string_view name, int& value) {
    std::string text;
    if (const Status status = GetArgString(name, text); !status.done()) return status;
    const std::optional<int> number = ParseInteger(text);
    if (!number) return {-1};
    value = *number;
    return {};
}

bool IsArgGiven(std::string_view name) {
    const GivenArgument* given = nullptr;
    return find_given(name, given).done();
}

const std::string& GetArgLine() { return arguments.line; }

std::string join_arguments(std::span<const char* const> words) {
    std::string line;
    for (const char* word : words) {
        // The first one follows the program's name directly, as long as its slash tells them apart.
        if (!line.empty() || word[0] != '/') line += ' ';
        line += quoted(word);
    }
    return line;
}

int ReadArguments(std::string_view program, std::string_view line) {
    arguments = {};
    arguments.line = "  " + std::string(program) + " " + std::string(line);
    GiveArgument("EXECUTABLE", std::string(program));
    const int errors = Parser(line).parse();
    if (errors == 1) tell("1 error in parsing of command line arguments.");
    if (errors > 1) tell(std::to_string(errors) + " errors in parsing of command line arguments.");
    return errors + ReadArgFile(program);
}

}  // namespace frame
