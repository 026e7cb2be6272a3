// The one message buffer. Lines are kept without trailing blanks, and a search for the next field goes on where the
// last one ended, so that successive fills take successive fields, whatever line they stand on.
#include "frame/messages.h"

#include <algorithm>
#include <array>
#include <optional>
#include <vector>

#include "frame/ending.h"
#include "frame/files.h"
#include "frame/message_box.h"
#include "frame/print_file.h"
#include "frame/text_window.h"
#include "frame/texts.h"

namespace frame {

namespace {

constexpr std::size_t max_lines = 24;
constexpr std::size_t line_length = 80;
constexpr int highest_level = 10;

struct Buffer {
    bool ready = false;
    int unit = 0;
    int stars = 0;  ///< width of the column of asterisks
    int top_level = 0;
    int error = 4;                             ///< lowest level of an error
    std::array<int, highest_level + 1> off{};  ///< how many OFF calls silence a level

    std::vector<std::string> lines;    ///< without trailing blanks
    std::size_t line = 0, column = 0;  ///< where the search for the next field starts, both from 0

    std::string shown;  ///< first line of the message that is being issued
};
Buffer buffer;

void cut_blanks(std::string& line) { line.resize(std::size_t(LENTRM(line))); }

/// A run of "$" in a line, with a type character when it takes reals.
struct Field {
    std::string* line;
    std::size_t column, width, decimals;
    char type;  ///< I, F, E or G

    void fill(std::string_view text) {
        std::string padded(text);
        padded.resize(width, ' ');
        line->replace(column, width, text.size() <= width ? padded : std::string(width, '*'));
        cut_blanks(*line);
        buffer.column = std::min(buffer.column, line->size());  // a field that is appended now may begin there
    }
};

[[noreturn]] void end_failed_run() {
    MSGCLR();
    WINDUP();
    WALK();
    STOPEX(1);
}

/// Reports wrong use of this library, with the lines in the buffer so that the message is not lost.
void MSGILL(std::string_view name, std::string_view text, int value) {
    records::File& out = print_file();
    out.write("(A)", "***** ILLEGAL USE OF \"MESSAG\" MODULE *****");
    out.write("(6X,'SUBROUTINE: ',A)", name);
    out.write("(6X,A,1X,I8)", text, value);
    if (buffer.lines.empty()) out.write("(6X,'MESSAGE BUFFER IS EMPTY.')");
    if (!buffer.lines.empty()) out.write("(6X,'CONTENTS OF MESSAGE BUFFER:')");
    for (const std::string& line : buffer.lines) out.write("(6X,A)", line.empty() ? " " : line);
    out.write("(A)", " ");
}

/// Ends the run when the library is used before MESSAG has set it up.
void MSGICK() {
    if (buffer.ready) return;
    MSGILL("MSGICK", "MESSAG HAS NOT BEEN INITIALISED", 0);
    end_failed_run();
}

/// Writes a line, or several when it holds line ends, behind the blank of column 1.
void MSGWRT(std::string_view text) {
    if (buffer.unit < 1) return;
    text = trimmed(text);
    if (text.empty()) text = " ";
    records::File& out = records::unit(buffer.unit);
    for (std::size_t end = 0; end != std::string_view::npos; text.remove_prefix(std::min(end + 1, text.size()))) {
        end = text.find('\n');
        out.write("(A,A)", " ", text.substr(0, end));
    }
}

void print_line(const std::string& line) {
    if (buffer.shown.empty()) buffer.shown = line;
    if (TextWindowActive()) TextWindowWrite(line);
    MSGWRT(line);
}

/// Ends the issue of a message; `box`: the user sees its first line at once.
void close_issue(bool box) {
    if (box) ShowMessageBox(Box::error, buffer.shown);
    buffer.shown.clear();
    if (buffer.unit >= 1) (void)records::unit(buffer.unit).flush();
}

void make_room(std::string_view caller) {
    if (buffer.lines.size() < max_lines) return;
    MSGILL(caller, "CLEARING BUFFER: TOO MANY LINES IN BUFFER:", int(max_lines));
    MSGCLR();
}

bool is_type(char c) { return c == '.' || c == 'E' || c == 'F' || c == 'G'; }

/// The next field, or none after a report.
std::optional<Field> FINDLC() {
    const auto character = [](const std::string& line, std::size_t at) { return at < line.size() ? line[at] : ' '; };
    const auto dollars = [](const std::string& line, std::size_t at) {
        return std::min(line.find_first_not_of('$', at), line.size()) - at;
    };
    std::size_t column = buffer.column;
    for (std::size_t i = buffer.line; i < buffer.lines.size(); ++i, column = 0) {
        std::string& line = buffer.lines[i];
        for (; column < line.size(); ++column) {
            if (line[column] != '$' && !(is_type(line[column]) && character(line, column + 1) == '$')) continue;
            Field field{&line, column, dollars(line, column), 0, 'I'};
            if (const char type = character(line, column + field.width); is_type(type)) {
                field.type = type == '.' ? 'F' : type;
                field.decimals = dollars(line, column + field.width + 1);
                field.width += 1 + field.decimals;
            }
            buffer.line = i;
            buffer.column = column + field.width;
            if (!is_type(character(line, buffer.column))) return field;
            MSGILL("FINDLC", "$$ FIELD MAY NOT END WITH . E F G", 0);
            end_failed_run();
        }
    }
    MSGILL("FINDLC", "$$ FIELD NOT FOUND, J=", int(max_lines * line_length + 1));
    return {};
}

}  // namespace

void MESSAG(int unit, int nstars, int mstaru) {
    if (mstaru > highest_level) {
        MSGILL("MESSAG", "MSTARU TOO LARGE. MAX VALUE USED:", highest_level);
        mstaru = highest_level;
    }
    if (nstars < mstaru) {
        MSGILL("MESSAG", "NSTARS AND MSTARU INCOMPATIBLE. USING NSTARS:", mstaru);
        nstars = mstaru;
    }
    buffer = Buffer{};
    buffer.ready = true;
    buffer.unit = unit;
    buffer.stars = nstars;
    buffer.top_level = mstaru;
}

void MSGPUT(std::string_view text) {
    MSGICK();
    make_room("MSGPUT");
    text = trimmed(text);
    if (text.size() <= line_length) {
        buffer.lines.emplace_back(text);
        return;
    }
    // A line that goes on ends with " &", and the next one begins with "& ".
    std::string begin;
    while (buffer.lines.size() < max_lines) {
        const std::size_t room = line_length - 2 - begin.size();
        const bool last = text.size() <= line_length - 2 && !begin.empty();
        buffer.lines.push_back(begin + std::string(text.substr(0, last ? text.size() : room)) + (last ? "" : " &"));
        if (last) return;
        text.remove_prefix(room);
        begin = "& ";
    }
}

void MSGTXT(int nblank, std::string_view text) {
    MSGICK();
    text = trimmed(text);
    if (buffer.lines.empty()) buffer.lines.emplace_back();
    if (text.empty()) return;
    std::string& last = buffer.lines.back();
    const std::size_t start = last.size() + std::size_t(std::max(nblank, 0));
    const std::size_t limit = std::size_t(std::clamp(78 - buffer.stars, 0, int(line_length)));
    std::size_t fits = text.size();
    if (start + text.size() > limit) {
        // The text breaks behind the last blank that still fits.
        const std::size_t blank = start < limit ? text.substr(0, limit - start).rfind(' ') : std::string_view::npos;
        fits = blank == std::string_view::npos ? 0 : blank + 1;
    }
    if (fits > 0) {
        last.resize(start, ' ');
        last += text.substr(0, fits);
        cut_blanks(last);
    }
    if (fits < text.size()) MSGPUT(text.substr(fits));
}

void MSGINT(int nblank, int value) { MSGTXT(nblank, JUSINT(value)); }

void MSGREL(int nblank, real value, std::string_view form, int ndig) {
    MSGTXT(nblank, REATXT(value, "Left", form, ndig, 30));
}

void MSGOPR(IoStatus status) {
    make_room("MSGOPR");
    buffer.lines.push_back(IOSTXT(status));
}

void MSGIFL(int value) {
    std::optional<Field> field = FINDLC();
    if (!field) return MSGINT(1, value);
    field->fill(JUSINT(value, "Right", int(field->width)));
}

void MSGRFL(real value) {
    std::optional<Field> field = FINDLC();
    if (!field) return MSGREL(1, value, "Pretty", 0);
    const std::string scale = field->type == 'E' ? "1P," : "";
    const std::string layout =
        "(" + scale + field->type + std::to_string(field->width) + "." + std::to_string(field->decimals) + ")";
    std::string text;
    if (!records::format_to(text, layout, value)) text.assign(field->width, '*');  // the field is none for a real
    field->fill(text);
}

void MSGTFL(std::string_view text) {
    std::optional<Field> field = FINDLC();
    if (!field) return MSGTXT(1, text);
    field->fill(trimmed(text));
}

int MSGGET(std::string& text) {
    text.clear();
    if (buffer.lines.empty()) return -1;
    text = buffer.lines.front();
    buffer.lines.erase(buffer.lines.begin());
    if (buffer.line > 0)
        --buffer.line;
    else
        buffer.column = 0;
    return int(text.size());
}

void MSGUSE(int isev) {
    const bool plain = isev == -100;  // level 0 without a kind
    if (isev < -1 && !plain) MSGILL("MSGUSE", "ILLEGAL VALUE OF ISEV=", isev);
    const bool box = isev >= 99;
    const int level = std::min(isev < 0 || isev == 99 ? 0 : isev >= 100 ? isev - 100 : isev, buffer.top_level);
    if (!buffer.lines.empty() && buffer.off[level] == 0) {
        std::string column = std::string(std::size_t(buffer.stars - level), ' ') + std::string(std::size_t(level), '*');
        for (const std::string& line : buffer.lines) {
            print_line(column + " " + line);
            column.assign(std::size_t(buffer.stars), ' ');
        }
        close_issue(box && level >= buffer.error);
    }
    MSGCLR();
}

void issue(std::initializer_list<std::string_view> lines, std::initializer_list<FieldValue> values, int level) {
    struct Fill {
        void operator()(int value) const { MSGIFL(value); }
        void operator()(real value) const { MSGRFL(value); }
        void operator()(std::string_view value) const { MSGTFL(value); }
        void operator()(std::span<const real> several) const {
            for (real value : several) MSGRFL(value);
        }
    };
    for (std::string_view line : lines) MSGPUT(line);
    for (const FieldValue& value : values) std::visit(Fill{}, value);
    MSGUSE(level);
}

void warn(std::initializer_list<std::string_view> lines, std::initializer_list<FieldValue> values) {
    issue(lines, values, 2);
    issue({" "});
}

Status refused(std::initializer_list<std::string_view> lines, std::initializer_list<FieldValue> values, int level) {
    issue(lines, values, level);
    return {-1};
}

void MSGSYS(std::string_view name) {
    const std::string stars(std::size_t(buffer.stars), '*');
    print_line(stars + " SYSTEM ERROR IN ROUTINE: " + std::string(trimmed(name)) + " " + stars);
    for (const std::string& line : buffer.lines) print_line(std::string(stars.size() + 1, ' ') + line);
    print_line(" ");
    close_issue(true);
    for (const std::string& line : buffer.lines) ShowMessageBox(Box::error, line);  // they tell what is wrong
    end_failed_run();
}

void JUBLTX() {
    MSGPUT("This routine was missing when linking");
    MSGPUT("this program. ");
    MSGSYS("JUBLTX");
}

void MSGLVL(std::string_view opt, int level) {
    const int top = std::min(level, buffer.top_level);
    if (opt == "RESET") {
        buffer.off.fill(0);
    } else if (opt == "OFF") {
        for (int i = 0; i <= top; ++i) ++buffer.off[i];
    } else if (opt == "ON") {
        for (int i = 0; i <= top; ++i) {
            if (buffer.off[i] == 0) return MSGILL("MSGLVL", "ILLEGAL \"ON: CALL. LEVEL=", level);
            --buffer.off[i];
        }
    } else {
        MSGILL("MSGLVL", "ILLEGAL VALUE OF OPTION = " + std::string(opt), 0);
        end_failed_run();
    }
}

void MSGSEV(int ierr, int iwar) {
    if (iwar >= ierr) return MSGILL("MSGSEV", "CALL IGNORED: IWAR MUST BE < IERR. IERR:", ierr);
    buffer.error = ierr;
}

void MSGCLR() {
    buffer.lines.clear();
    buffer.line = buffer.column = 0;
}

Status called_from(std::string_view routine, Status status) {
    issue({"CALLED FROM SUBROUTINE " + std::string(routine)});
    return status;
}

}  // namespace frame
