// Opening the print file, and drawing the run header: the page is put together line by line, then written.
#include "frame/print_file.h"

#include <algorithm>
#include <vector>

#include "frame/dates.h"
#include "frame/ending.h"
#include "frame/installation.h"
#include "frame/site_configuration.h"
#include "frame/texts.h"
#include "platform/system.h"

namespace frame {

namespace {

// One character of the big letters. All rows of a glyph must have the same width, because BIGLET
// measures the first row only; M and W are 7 wide, the others 5.
struct Glyph {
    char letter;
    std::array<std::string_view, 7> rows;
};

// clang-format off
constexpr Glyph glyphs[] = {
    {'A', {" *** ", "*   *", "*   *", "*****", "*   *", "*   *", "*   *"}},
    {'B', {"**** ", "*   *", "*   *", "**** ", "*   *", "*   *", "**** "}},
    {'C', {" *** ", "*   *", "*    ", "*    ", "*    ", "*   *", " *** "}},
    {'D', {"**** ", "*   *", "*   *", "*   *", "*   *", "*   *", "**** "}},
    {'E', {"*****", "*    ", "*    ", "**** ", "*    ", "*    ", "*****"}},
    {'F', {"*****", "*    ", "*    ", "**** ", "*    ", "*    ", "*    "}},
    {'G', {" *** ", "*   *", "*    ", "* ***", "*   *", "*   *", " *** "}},
    {'H', {"*   *", "*   *", "*   *", "*****", "*   *", "*   *", "*   *"}},
    {'I', {"*****", "  *  ", "  *  ", "  *  ", "  *  ", "  *  ", "*****"}},
    {'J', {"  ***", "   * ", "   * ", "   * ", "*  * ", "*  * ", " **  "}},
    {'K', {"*   *", "*  * ", "* *  ", "**   ", "* *  ", "*  * ", "*   *"}},
    {'L', {"*    ", "*    ", "*    ", "*    ", "*    ", "*    ", "*****"}},
    {'M', {"*     *", "**   **", "* * * *", "*  *  *", "*     *", "*     *", "*     *"}},
    {'N', {"*   *", "**  *", "**  *", "* * *", "*  **", "*  **", "*   *"}},
    {'O', {" *** ", "*   *", "*   *", "*   *", "*   *", "*   *", " *** "}},
    {'P', {"**** ", "*   *", "*   *", "**** ", "*    ", "*    ", "*    "}},
    {'Q', {" *** ", "*   *", "*   *", "*   *", "* * *", "*  * ", " ** *"}},
    {'R', {"**** ", "*   *", "*   *", "**** ", "* *  ", "*  * ", "*   *"}},
    {'S', {" *** ", "*   *", "*    ", " *** ", "    *", "*   *", " *** "}},
    {'T', {"*****", "  *  ", "  *  ", "  *  ", "  *  ", "  *  ", "  *  "}},
    {'U', {"*   *", "*   *", "*   *", "*   *", "*   *", "*   *", " *** "}},
    {'V', {"*   *", "*   *", "*   *", "*   *", "*   *", " * * ", "  *  "}},
    {'W', {"*     *", "*     *", "*     *", "*  *  *", "* * * *", "**   **", "*     *"}},
    {'X', {"*   *", "*   *", " * * ", "  *  ", " * * ", "*   *", "*   *"}},
    {'Y', {"*   *", "*   *", " * * ", "  *  ", "  *  ", "  *  ", "  *  "}},
    {'Z', {"*****", "    *", "   * ", "  *  ", " *   ", "*    ", "*****"}},
    {'0', {" *** ", "*   *", "*  **", "* * *", "**  *", "*   *", " *** "}},
    {'1', {"  *  ", " **  ", "  *  ", "  *  ", "  *  ", "  *  ", " *** "}},
    {'2', {" *** ", "*   *", "    *", "   * ", "  *  ", " *   ", "*****"}},
    {'3', {" *** ", "*   *", "    *", "  ** ", "    *", "*   *", " *** "}},
    {'4', {"   * ", "  ** ", " * * ", "*  * ", "*****", "   * ", "   * "}},
    {'5', {"*****", "*    ", "**** ", "    *", "    *", "*   *", " *** "}},
    {'6', {" *** ", "*   *", "*    ", "**** ", "*   *", "*   *", " *** "}},
    {'7', {"*****", "    *", "   * ", "  *  ", " *   ", " *   ", " *   "}},
    {'8', {" *** ", "*   *", "*   *", " *** ", "*   *", "*   *", " *** "}},
    {'9', {" *** ", "*   *", "*   *", " ****", "    *", "*   *", " *** "}},
    {'.', {"     ", "     ", "     ", "     ", "     ", " **  ", " **  "}},
    {' ', {"     ", "     ", "     ", "     ", "     ", "     ", "     "}},
};

// Every row is 60 characters wide, trailing blanks included. Page::framed centres each row by its
// own length, so a row without its blanks would slip to the right against the others.
constexpr std::string_view family_name[] = {
    "**      **   ********   *********    **      **       **    ",
    "**      **      **      **      **   ***     **      ****   ",
    "**      **      **      **      **   ****    **     **  **  ",
    "**      **      **      **      **   ** **   **    **    ** ",
    " **    **       **      *********    **  **  **   **      **",
    " **    **       **      ********     **  **  **   **********",
    "  **  **        **      **   **      **   ** **   **********",
    "  **  **        **      **    **     **    ****   **      **",
    "   ****         **      **     **    **     ***   **      **",
    "    **       ********   **      **   **      **   **      **",
};
// clang-format on

/// The lines of the run header while it is drawn.
class Page {
public:
    // The width counts column 1, which line() keeps blank, and must be at least 3, or the room in
    // framed() wraps around as an unsigned number.
    explicit Page(int columns) : width(std::size_t(columns)) {}

    // Each line gets a blank in column 1, the place of the carriage control; write() may turn the
    // first of them into "1".
    void line(std::string_view text = {}) { lines.push_back(" " + std::string(text)); }
    void rule() { line(std::string(width - 1, '*')); }
    /// A text in the middle of the frame.
    void framed(std::string_view text = {}) {
        // Three columns go to the blank of column 1 and the two asterisks, so a page of 79 has
        // room for 76 characters. A longer text loses its end.
        const std::size_t room = width - 3;
        text = text.substr(0, room);
        std::string inner(room, ' ');
        // An odd blank goes to the right: a text of 5 in a room of 76 has 35 blanks before it and
        // 36 behind.
        line("*" + inner.replace((room - text.size()) / 2, text.size(), text) + "*");
    }
    /// Two texts side by side.
    void pair(std::string_view left, std::string_view right) {
        const bool wide = width > 100;
        std::string text(wide ? 8 : 0, ' ');
        text += left;
        // The right text starts at a fixed place, 58 or 37 characters in, so that successive pairs
        // line up. When the left text reaches that far, the right one moves on and still stands
        // one blank behind it.
        text.resize(std::max(text.size() + 1, std::size_t(wide ? 58 : 37)), ' ');
        line(text + std::string(right));
    }
    // Upper case is applied here, at the last moment, so that it covers the whole page, whichever
    // method added the line.
    void write(records::File& out, bool new_page) const {
        // Lines beyond the 70th are dropped without a report.
        constexpr std::size_t longest = 70;
        for (std::size_t i = 0; i < std::min(lines.size(), longest); ++i) {
            std::string text = INSTID().upper_case ? UPCASE(lines[i]) : lines[i];
            // A "1" in column 1 is the Fortran carriage control for a new page. It replaces the
            // blank from line(), so the text does not shift.
            if (i == 0 && new_page) text.front() = '1';
            // Cuts trailing blanks and whatever exceeds the page width. The lower bound of 1 keeps
            // the control character of an empty line.
            text.resize(std::clamp(std::size_t(LENTRM(text)), std::size_t(1), width));
            out.write("(A)", text);
        }
    }

private:
    std::size_t width;
    std::vector<std::string> lines;
};

/// The words of a narrow page in place of big letters: V  I  R  N  A.
std::string spaced(std::string_view text, std::size_t blanks) {
    std::string wide;
    for (char letter : text) wide += letter + std::string(blanks, ' ');
    // The blanks behind the last letter go, or framed() would set the word too far left. "VIRNA"
    // with 2 blanks becomes "V  I  R  N  A", 13 characters.
    return wide.substr(0, std::size_t(LENTRM(wide)));
}

void identify(Page& page, const Identity& identity) {
    const Installation& site = INSTID();
    const std::string& user = platform::USRNAM();
    const std::string machine = JUSINT(site.machine, "Zero", 10);
    page.pair("Program id   : " + identity.version, "Computer         : " + site.processor);
    page.pair("Release date : " + identity.released, "Impl. update     : " + identity.update);
    page.pair("Access time  : " + TODAY() + " " + platform::NOWTIM(), "Operating system : " + site.system);
    // Without a user name the left half stays empty, and the CPU id keeps its column.
    page.pair(user.empty() ? "" : "User id      : " + user, "CPU id           : " + machine);
    page.pair("", "Installation     : " + site.name);
    // Blank notes leave out the heading as well.
    if (trimmed(identity.notes).empty()) return;
    page.line("Special notes for this program version :");
    // The notes are cut by count, not between words: 120 characters give lines of 50, 50 and 20.
    for (std::size_t at = 0; at < trimmed(identity.notes).size(); at += 50) page.line(identity.notes.substr(at, 50));
}

}  // namespace

// The option OUTNAME decides: "NOOPEN" opens nothing, an empty value gives the program's name with
// ".MLG", and another value is taken as the complete file name. A file of that name which is
// already open is left as it is, so its contents go on.
void PRTOPN(std::string_view program, int unit) {
    std::string name = PUTGET("OUTNAME");
    if (name == "NOOPEN") return;
    if (name.empty())
        name = FILNAM("", program, ".MLG");
    else if (records::is_open(name))
        return;
    // Directory and extension are empty because the name is complete by now.
    if (const IoStatus opened = OPNOUT(unit, "", name, ""); !opened) stop_for_file("Error opening " + name, opened);
}

// Leaves `form` at its default, so the file is opened as text; the backup rules of OPNFIL hold
// here too.
IoStatus OPNOUT(int unit, std::string_view dir, std::string_view name, std::string_view ext, records::Open how) {
    return OPNFIL(unit, dir, name, ext, how);
}

// Builds the whole page in memory, then writes it to the unit, which must be open by then unless
// the style is "NONE".
void BANNER(int unit, const Identity& identity, std::string_view style) {
    style = trimmed(style);
    if (style == "NONE") return;
    const bool wide = style == "LONG" || style == "WIDE";
    // A style that is neither wide nor narrow by name still gets 79 columns, but no new page and
    // smaller gaps. "NARROW/SMALL" gives 79 columns, a new page and the family name as one spaced
    // line.
    const bool new_page = wide || style.starts_with("NARROW");
    const bool small = style.ends_with("/SMALL");
    const int width = wide ? 131 : 79;
    Page page(width);
    const auto gap = [&] {
        page.framed();
        if (new_page) page.framed();
    };

    page.line();
    page.rule();
    gap();
    if (small) page.framed(spaced("VIRNA", 2));
    if (!small)
        for (std::string_view row : family_name) page.framed(row);
    gap();
    // The room is 128 columns, and a letter of width 5 takes 7 with its gap, so 18 of them fit.
    if (wide)
        for (const std::string& row : BIGLET(identity.program, '*', width - 3)) page.framed(row);
    else
        page.framed(spaced(identity.program, 1));
    gap();
    const std::string_view title = trimmed(identity.title);
    page.framed(title.substr(0, 80));
    // The test must stay: substr throws when it starts behind the end of the text. Characters
    // beyond the 160th are not printed.
    if (title.size() > 80) page.framed(title.substr(80, 80));
    gap();
    page.rule();
    page.line();
    page.line("Distributed by the Korva project");
    page.line();
    identify(page, identity);
    page.line();
    page.line("All rights held by the authors of the program");
    // These lines stand last, so they are the first to fall to the limit in Page::write.
    const ConfigurationValues addresses = CFGGET("GET", "LOCAL-ADDRESSES", 70);
    for (int i = 0; i < addresses.found; ++i) page.line(addresses.values[i]);
    page.write(records::unit(unit), new_page);
}

// Builds the seven rows side by side, two blanks before each letter. The rows stay equally long
// throughout, which lets the first one stand for all in the width test.
std::array<std::string, 7> BIGLET(std::string_view text, char pen, int width) {
    std::array<std::string, 7> lines;
    for (char letter : text) {
        const auto glyph = std::ranges::find(glyphs, UPCHAR(letter), &Glyph::letter);
        // A character without a glyph is skipped and leaves no gap: "A-1" is drawn like "A1".
        if (glyph == std::end(glyphs)) continue;
        // Stops before the first letter that would cross the width, so that no letter is cut in
        // half; later, narrower ones are not tried.
        if (lines[0].size() + 2 + glyph->rows[0].size() > std::size_t(width)) break;
        for (std::size_t row = 0; row < lines.size(); ++row) {
            lines[row] += "  ";
            for (char cell : glyph->rows[row]) lines[row] += cell == ' ' ? ' ' : pen;
        }
    }
    return lines;
}

// Writes only when the flag is 0; other values suppress the line.
void BIGOUT(int flag, std::string_view text) {
    if (flag == 0) print_file().write("(A)", text);
}

void WALK() {
    for (const char* line : {"        ", "        ", " %PROGRAM WALKBACK BY KELBUX:WALK:",
                             " _________________________________", "        ", " %NOT IMPLEMENTED"})
        print_file().write("(A)", line);
}

}  // namespace frame
