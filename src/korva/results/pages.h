// Pages and tables of chapter 4. Every page begins with a header that names the section, the wave and the heading;
// where a wave or a heading is new, a frame around its values follows. A table whose rows don't fit goes on on the next
// page under its title.
//
//     Page page;
//     begin_section(page, 5, "4.5 PRESSURE DISTRIBUTION ON THE PANEL MODEL");
//     page.wave = 1, page.wave_length = 156, ...
//     PRROW(page, table, integers, reals);
#pragma once

#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "base/fixed.h"

namespace korva {

inline constexpr int lines_per_page = 59;

/// Which theory a model of panels and members uses at this wave; said under the header.
enum class DualTheory { none = 0, potential = 1, morison = 2 };

/// What comes before the next table.
enum class Next {
    header_here,  ///< a header, on the page of the section's heading
    as_needed,    ///< a header on a new page, when the old one is full or wave or heading are new
    new_page,     ///< the same in any case
    title,        ///< the title and the columns, since another table begins
};

/// The page that is being printed, and what its header says.
struct Page {
    int section = 0;
    int lines = 0;  ///< printed so far
    Next next = Next::header_here;

    int wave = 0, heading = 0;  ///< their numbers from 1; 0: the results don't depend on them
    real wave_length = 0, period = 0;
    real angle = 0;  ///< of the heading, degrees
    DualTheory theory = DualTheory::none;

    int last_wave = 0, last_heading = 0;  ///< in the last header
    int wave_pages = 0, heading_pages = 0;

    bool needs_header(int new_lines) const {
        return wave != last_wave || heading != last_heading || lines < 1 || lines > lines_per_page - new_lines;
    }
};

/// Prints the heading of a section on a new page. Its first table has its header on the same page.
void begin_section(Page& page, int section, std::string_view heading);
/// A title with its underline, four lines.
void print_title(Page& page, std::string_view title);

/// Prints the header, on a new page unless the section has just begun. Without a wave there is only the new page.
void PRHEAD(Page& page, DualTheory theory);

/// One line of a table's rows: whole numbers first, then reals.
struct TableLine {
    std::string_view layout;
    int integers, reals;
};

/// A row takes all lines, and the last one again until its numbers are used up.
struct Table {
    std::string title;
    std::vector<std::string_view> columns;  ///< one or two lines
    std::vector<TableLine> lines;
};

/// Prints a row, with the page header, the title and the columns before it where they are due.
void PRROW(Page& page, const Table& table, std::span<const int> integers, std::span<const real> reals);

// Parts of PRROW that tables with another header share.

/// Title and columns. Returns the lines printed.
int print_table_head(const Table& table, bool continued);
int print_values(const Table& table, std::span<const int> integers, std::span<const real> reals);

}  // namespace korva
