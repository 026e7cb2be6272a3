/*
 * Prints the opening pages of the listing: a table of contents with a mark under each print level
 * that brings a section, and a table of size limits. PRCONT sends two constant tables of entries
 * through one formatter, with a page break between them, while PRLIMT starts its own page and
 * writes the limits line by line. Both write to print_file() and share no other state. The tables
 * only describe the listing: nothing here tests the print level, so a section that changes its
 * level needs a change here, too.
 */
#include "korva/main/contents.h"

#include <span>
#include <string>
#include <string_view>

#include "korva/store/limits.h"
#include "korva/store/report.h"

namespace korva {

namespace {

// Outside the levels 0 to 5 that a section may have, so it can't be taken for one.
constexpr int group = -1;

/// A line of the contents: a section is printed from print level `level` on; a group has sections below it.
struct Entry {
    // The gap belongs to the entry that follows it, so a chapter brings its own spacing.
    int empty_lines_before;
    std::string_view title;
    // From 0 to 5, or `group`. Level 3 puts an X under 3, 4 and 5; a level above 5 would get none.
    int level;
};

// Printed in this order. Indentation and section numbers are part of the titles, so a section put
// in between means numbering the later ones by hand.
constexpr Entry until_chapter_3[] = {
    {1, "    1.   CONTENTS AND LIMITATIONS", group},
    {0, "       1.1  CONTENTS OF THE KORVA LISTING", 0},
    {0, "       1.2  LIMITATIONS IN THIS VERSION OF KORVA", 0},
    {3, "    2.   DATA AND MODEL GENERATION", group},
    {0, "            INPUT CARD DECK (IF BATCH CARD INPUT)", 0},
    {0, "       2.1  ANALYSIS CONTROL DATA INCLUDING", group},
    {0, "            - EXECUTION DIRECTIVES", 0},
    {0, "            - MODEL INFORMATION", 0},
    {0, "            - TOLERANCES AND CRITICAL WAVE LENGTH", 0},
    {0, "            - CONSISTENCY OF ANALYSIS CONTROL DATA", 0},
    {0, "       2.2  DATA SPECIFYING THE MORISON MODEL INCLUDING", 0},
    {0, "            - INPUT INTERFACE FILES", 0},
    {0, "            - DUMP OF INTERFACE FILES", 5},
    {0, "            - DUMP OF ELEMENT TRANSFORMATION MATRICES", 4},
    {0, "       2.3  DATA SPECIFYING THE PANEL MODEL INCLUDING", 0},
    {0, "            - INPUT INTERFACE FILES", 0},
    {0, "            - DUMP OF INTERFACE FILES", 5},
    {0, "       2.4  DATA SPECIFYING THE MASS INPUT INFORMATION INCLUDING", 0},
    {0, "            - INPUT INTERFACE FILES", 0},
    {0, "            - DUMP OF INTERFACE FILES", 5},
    {0, "            - DUMP OF MASS DATA", 3},
    {0, "       2.5  DATA SPECIFYING THE RESTORING INPUT INFORMATION INCLUDING", 0},
    {0, "            - RESTORING DATA FOR EACH INDIVIDUAL INPUT MODEL", 3},
    {0, "       2.6  CHECK OF DATA ON SAVE FILE", 0},
    {0, "       2.7  SUMMARY OF MODEL PROPERTIES", 0},
    {0, "       2.8  ENVIRONMENTAL DATA", 0},
    {0, "       2.9  MORISON ELEMENT DATA", 1},
    {0, "       2.10 MORISON NODE DATA", 1},
    {0, "       2.11 PANEL DATA FOR BASIC PART", 1},
    {0, "       2.12 PANELS AND MORISON ELEMENTS CORRESPONDANCE DATA", 1},
    {0, "       2.13 DEFINITION OF SECTIONS FOR SECTIONAL LOADS ", 0},
    {0, "       2.14 DATACHECK SUMMARY", 0},
};

// Apart from the first table because PRCONT changes the page between them. The first entry asks
// for no empty line, as PRCONT leaves two at the top of the page.
constexpr Entry from_chapter_3[] = {
    {0, "    3.    EXECUTION MESSAGES, SAVE/RESTART, VISCOUS FORCES", group},
    {0, "       3.1  COMMENTS ON THE CALCULATION PERFORMANCE", 0},
    {0, "       3.2  GENERATION OF SAVE FILE", 0},
    {0, "       3.3  DRAG RIZEV LINEARISATION BY ITERATION", 0},
    {0, "       3.4  VISCOUS ROLL DAMPING MODEL", 0},
    {2, "    4.    PRESENTATION OF RESULTS", group},
    {0, "       4.1  EXPLANATION OF THE RESULTS", 1},
    {0, "       4.2  STATIC RESULTS", 1},
    {0, "       4.3  GLOBAL HYDRODYNAMIC RESULTS INCLUDING ", group},
    {0, "            - FREQUENCY INDEPENDENT MATRICES", 1},
    {0, "            - FREQUENCY DEPENDENT MATRICES", 1},
    {0, "            - EIGEN SOLUTIONS", 1},
    {0, "            - RESULTS FROM INDIVIDUAL THEORIES", 2},
    {0, "            - TOTAL EXCITING FORCES", 1},
    {0, "            - MOTIONS", 1},
    {0, "            - DRIFT FORCES", 1},
    {0, "            - WAVE DRIFT DAMPING", 1},
    {0, "            - SUM OF DISTRIBUTED LOADS", 1},
    {0, "       4.4  LOAD DISTRIBUTION ON THE MORISON MODEL", 2},
    {0, "       4.5  PRESSURE DISTRIBUTION ON THE PANEL MODEL", 2},
    {0, "       4.6  OFFBODY CALCULATIONS INCLUDING", group},
    {0, "            - FLUID PRESSURE AT SPECIFIED POINTS", 0},
    {0, "            - FLUID VELOCITIES AT SPECIFIED POINTS", 0},
    {0, "       4.7  SECTIONAL LOADS ON THE PANEL MODEL", 1},
    {0, "       4.8  SECTIONAL LOADS ON THE MORISON MODEL", 1},
    {0, "       4.8b SECTIONAL LOADS ON THE COMPOSITE MODEL", 1},
    {1, "       4.9  GLOBAL SECOND-ORDER FORCES", 0},
    {0, "       4.10 SECOND-ORDER PANEL PRESSURE DISTRIBUTION", 0},
    {2, "    5.   TRANSFER OF RESULTS FOR FURTHER ANALYSIS AND PRESENTATION", group},
    {1, "       5.1  GENERATION OF LOADS INTERFACE FILES INCLUDING", group},
    {0, "            - INPUT INTERFACE FILES", 0},
    {0, "            - SUBELEMENT LOADS TRANSFERRED TO LOADS INTERFACE FILES", 3},
    {0, "            - LOADCASE OVERVIEW", 0},
    {0, "            - MATCHING INFORMATION FOR LOADS TO A SHELL/SOLID MODEL", 2},
    {0, "            - SUM OF LOADS WRITTEN TO THE LOADS INTERFACE FILE", 0},
    {0, "            - SUM OF CALCULATED LOADS ON THE PANEL MODEL", 0},
    {0, "       5.2  GENERATION OF GLOBAL RESPONSE INTERFACE FILE", 0},
    {0, "       5.3  GENERATION OF GLOBAL RESPONSE FILE (QB5296)", 0},
    {1, "            SUMMARY OF TIMING INFORMATION", 0},
    {1, "            SUMMARY OF FILE USAGE", 0},
};

/// Dots up to column 66, then an X under each print level.
void write(std::span<const Entry> entries) {
    for (const Entry& entry : entries) {
        empty_lines(entry.empty_lines_before);
        std::string line(entry.title);
        // A group ends with its title; the sections below it carry the marks.
        if (entry.level != group) {
            // A title of 66 characters or more gets no dots. Without the test the unsigned
            // difference would wrap around for a longer one.
            if (line.size() < 66) line.append(66 - line.size(), '.');
            for (int level = entry.level; level <= 5; ++level) {
                // Puts the X under the digit of its level in the head line of PRCONT: level 4 pads
                // to 84 characters, level 5 to 87. The first resize also cuts, so a title may have
                // at most 72 characters, plus three for each level above 0 at which it starts.
                line.resize(72 + 3 * level, ' ');
                line += 'X';
            }
        }
        print_file().write("(A)", line);
    }
}

}  // namespace

// Begins on the current page, unlike PRLIMT, and changes the page only between its two tables.
void PRCONT() {
    empty_lines(4);
    title("1.1 CONTENTS OF THE KORVA LISTING:", '-');
    empty_lines(2);
    // The digits 0 to 5 stand at characters 73, 76 and so on to 88, where `write` sets its marks.
    // Move both together.
    print_file().write("(A)",
                       "    PRINTED RESULTS  FOR THE VARIOUS PRINT ALTERNATIVES:      .......   0  1  2  3  4  5");
    empty_lines(1);
    write(until_chapter_3);
    empty_lines(2);
    // Blanks push the note to the right, away from the titles.
    print_file().write("(58X,A)", "CONTINUED.. ");
    new_page();
    empty_lines(2);
    write(from_chapter_3);
}

void PRLIMT() {
    new_page();
    empty_lines(1);
    title("1.2 LIMITATIONS IN THIS VERSION OF KORVA", '-');
    empty_lines(4);
    records::File& print = print_file();
    // The texts are padded to one width, so that the equals signs line up. I5 has room for five
    // digits.
    const auto limit = [&print](std::string_view text, int value) { print.write("(A,A,I5)", text, "=", value); };
    empty_lines(1);
    limit("     -  MAXIMUM NUMBER OF PANELS                              ", most_panels);
    limit("     -  MAXIMUM NUMBER OF SURFACE PANELS                      ", most_surface_panels);
    // Explains the limit just printed, so no empty line comes between.
    print.write("(A)", "        (NOTE THAT THIS IS FOR THE BASIC PART OF THE MODEL)");
    empty_lines(1);
    limit("     -  MAXIMUM NUMBER OF NODES IN THE MORISON MODEL          ", most_member_nodes);
    empty_lines(1);
    limit("     -  MAXIMUM NUMBER OF ELEMENTS IN THE MORISON MODEL       ", most_members);
    empty_lines(1);
    // A long description takes several lines. Only its last one goes through `limit` and carries
    // the value.
    print.write("(A)", "     -  MAXIMUM NUMBER OF SUBELEMENTS IN THE MORISON MODEL ");
    print.write("(A)", "        WHEN DIFFRACTED WAVE IS USED IN THE MORISON'S ");
    limit("        EQUATION                                              ", most_points);
    empty_lines(1);
    limit("     -  MAXIMUM NUMBER OF SUBELEMENTS ON ONE MORISON ELEMENT  ", most_parts);
    empty_lines(1);
    // A plain 1, like the number of current profiles further down: neither follows a constant.
    limit("     -  MAXIMUM NUMBER OF SUPER ELEMENTS IN THE MORISON MODEL ", 1);
    empty_lines(1);
    limit("     -  MAXIMUM NUMBER OF PANELS COUPLED TO ONE SUBELEMENT    ", most_ties);
    empty_lines(1);
    limit("     -  MAXIMUM NUMBER OF WAVE FREQUENCIES                    ", most_waves);
    empty_lines(1);
    limit("     -  MAXIMUM NUMBER OF WAVE HEADINGS                       ", most_headings);
    empty_lines(1);
    print.write("(A)", "     -  MAXIMUM NUMBER OF WAVE HEADINGS WHEN ONLY SOLVING THE");
    // The same constant as for headings in general, so the two lines show the same number.
    limit("        RADIATION PROBLEM                                     ", most_headings);
    empty_lines(1);
    // Shares most_points with the subelements above; a change of that constant alters both lines.
    limit("     -  MAXIMUM NUMBER OF OFFBODY POINTS                      ", most_points);
    empty_lines(1);
    limit("     -  MAXIMUM NUMBER OF SECTIONS FOR SECTIONAL LOADS        ", most_sections);
    empty_lines(1);
    limit("     -  MAXIMUM NUMBER OF PHASE ANGLES                        ", most_phase_angles);
    empty_lines(1);
    limit("     -  MAXIMUM NUMBER OF CURRENT PROFILES                    ", 1);
    empty_lines(1);
    limit("     -  MAXIMUM NUMBER OF LEVELS IN ONE CURRENT PROFILE       ", most_current_levels);
}

}  // namespace korva
