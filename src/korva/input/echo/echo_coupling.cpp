// Section 2.12 of the echo: which panels are tied to which part of a Morison element.
#include <string>

#include "datamanager/results/results.h"
#include "korva/input/check_report.h"
#include "korva/input/echo/echo.h"
#include "korva/morison/member_records.h"
#include "korva/store/limits.h"
#include "korva/store/options.h"
#include "korva/store/report.h"

namespace korva {

namespace {

using datamanager::whole;

// Prints the ties between panels and Morison elements for a dual model whose models are to be
// printed. print_coupling reads the member records and walks them once for each type in this list,
// so rows come type by type, and a type missing here, such as tension_leg, gets none. For a part
// with a coupling key, read_panels fetches its panels, and CouplingTable prints them by model
// number or by index. The table keeps the current member and the page state between calls, so
// start_member must run before the parts of a member are printed.
constexpr MemberType order[] = {MemberType::tube,    MemberType::volume, MemberType::pressure_area,
                                MemberType::mooring, MemberType::dry,    MemberType::point_mass};

/// The quadrants whose panels belong to a part: " 1 4    ".
std::string quadrants(const std::array<real, part::words>& words) {
    // Flags 1 to 4 give the digits 1 to 4, but with symmetric_x off the fourth is printed as 2.
    // Flags one and four thus give " 1 4" with it on and " 1 2" with it off.
    std::string text;
    for (int i = 0; i < 4; ++i)
        if (whole(words[part::images + i]) != 0)
            text += " " + std::to_string(i < 3 || LOGCOM(Option::symmetric_x) ? i + 1 : 2);
    // Four digits with their blanks fill exactly 8 characters, so this pads and cuts nothing. The
    // panel columns behind it depend on that width.
    text.resize(8, ' ');
    return text;
}

// The index is the key of the panel's record. The number is the one in the model, and print_group
// falls back to the index where it is not above zero.
struct CoupledPanel {
    int index = 0, superelement = 0, occurrence = 0;
    int number = 0;
};

// Appends to the list without clearing it, so the caller passes an empty one. When a read fails,
// the panels found so far stay in it.
Status read_panels(int key, std::vector<CoupledPanel>& panels) {
    std::array<real, coupling::words> record;
    if (Status s = PGHYD(Get::record, Record::coupling, {key}, record); !s.done()) return s;
    for (int i = 0; i < whole(record[coupling::count]); ++i) {
        const int index = whole(record[coupling::panels + i]);
        std::array<real, panel_element::words> words;
        if (Status s = PGHYD(Get::record, Record::panel_elements, {index}, words); !s.done()) return s;
        panels.push_back({index, whole(words[panel_element::superelement]), whole(words[panel_element::occurrence]),
                          whole(words[panel_element::number])});
    }
    return {};
}

class CouplingTable {
public:
    // The page state is left alone, since the next member goes on in the same table.
    void start_member(int number_of_member) {
        member_ = number_of_member;
        member_shown_ = false;
    }

    /// Panels by their place in the list of all panels.
    void print_indices(int part_number, const std::vector<CoupledPanel>& panels) const {
        constexpr std::size_t in_line = 10;
        // This line comes out even for an empty list, and then no panel lines follow.
        print_file().write("(1X,2I7)", member_, part_number);
        for (std::size_t i = 0; i < panels.size(); i += in_line) {
            std::string line = " ";
            for (std::size_t j = i; j < std::min(i + in_line, panels.size()); ++j) line += number(panels[j].index, 7);
            print_file().write("(A)", line);
        }
    }

    /// Panels by their numbers in the model, one group for each occurrence of a superelement.
    void print_numbers(int part_number, const std::string& quadrant, const std::vector<CoupledPanel>& panels) {
        const auto column = [](bool shown, int value, int width) {
            return shown ? number(value, width) : std::string(width, ' ');
        };
        // Joins neighbours of the same superelement and occurrence. Pairs 5/1, 5/1, 5/2, 7/1 give
        // three groups, with the 5 left blank in the second. A panel matches itself, so end passes
        // i and the loop moves on. Equal pairs that are not adjacent stay separate groups.
        for (std::size_t i = 0; i < panels.size();) {
            const CoupledPanel& first = panels[i];
            std::size_t end = i;
            while (end < panels.size() && panels[end].superelement == first.superelement &&
                   panels[end].occurrence == first.occurrence)
                ++end;
            // The widths 7, 4, 7, 4, 1 and 8 add up to 31, the indent print_group gives to the
            // lines that follow.
            const std::string start =
                column(!member_shown_, member_, 7) + column(i == 0, part_number, 4) +
                column(i == 0 || first.superelement != panels[i - 1].superelement, first.superelement, 7) +
                number(first.occurrence, 4) + " " + quadrant;
            // Holds over the parts of a member, so its number stands only on its first printed
            // row.
            member_shown_ = true;
            print_group(start, std::span(panels).subspan(i, end - i));
            i = end;
        }
    }

private:
    int member_ = 0;
    bool member_shown_ = false;
    int lines_ = 61;  ///< on this page; the first line begins one

    void print_group(std::string line, std::span<const CoupledPanel> panels) {
        constexpr std::size_t in_line = 16;
        for (std::size_t i = 0; i < panels.size(); i += in_line) {
            for (const CoupledPanel& panel : panels.subspan(i, std::min(in_line, panels.size() - i)))
                line += number(panel.number > 0 ? panel.number : panel.index, 6);
            // The first heading goes under the explanation, on the page that is already open.
            // Counting from 20 leaves room for 41 rows there, and counting from 2 leaves 59 on
            // later pages.
            if (lines_ > 60) {
                if (headed_) new_page();
                empty_lines(1);
                print_file().write("(A)", "   ELNO SNO  STYPE IND  QUADR    PANO ...");
                lines_ = headed_ ? 2 : 20;
                headed_ = true;
            }
            print_file().write("(A)", line);
            ++lines_;
            // From the second line of a group on, blanks stand in for the text in front, so panel
            // numbers stay in their columns.
            line = std::string(31, ' ');
        }
    }
    bool headed_ = false;
};

void print_explanation() {
    new_page();
    title("2.12 PANELS AND MORISON ELEMENTS CORRESPONDANCE DATA", '-');
    if (LOGCOM(Option::ties_from_input_file)) {
        title("   GIVEN ON HALBIN DATA INTERFACE FILE");
        explain("ELNO", "EXTERNAL MORISON ELEMENT NUMBER");
        explain("SNO", "SUBELEMENT NUMBER WITHIN THIS ELEMENT");
        explain("STYPE", "SUPER ELEMENT TYPE NUMBER TO WHICH THE PANELS BELONG");
        explain("IND", "SUPERELEMENT TYPE OCCURANCE NUMBER");
        explain("QUADR", "QUADRANTS FROM WHICH PANEL DATA ARE TRANSFERRED TO THE SUBELEMENT");
        explain("PANO", "EXTERNAL PANEL NUMBERS AS READ FROM FROM INPUT INTERFACE FILE");
        explain("", "(MAX" + number(most_ties, 3) + " PANELS CONNECTED TO EACH MORISON SUBELEMENT)");
        return;
    }
    title("   GIVEN AS BATCH INPUT ON C2-CARDS ");
    explain("ELNO", "EXTERNAL BEAM ELEMENT NUMBER");
    explain("SELNO", "SUBELEMENT NUMBER WITHIN THIS BEAM ELEMENT");
    explain("I1-I99", "CORRESPONDING SINK-SOURCE ELEMENT NUMBER");
    explain("", "(MAX" + number(most_ties, 3) + " SINK-SOURCE ELEMENTS CONNECTED TO EACH BEAM SUBELEMENT)");
    print_lines({"    ELNO  SELNO ", "    STYPE INDEX ",
                 "    I1    I2    I3    I4    I5    I6    I7    I8    I9    I10  ...(NEW LINE)...  I99"});
}

}  // namespace

Status print_coupling(Findings&) {
    // With either option off the section is left out, which counts as success.
    if (!LOGCOM(Option::dual_model) || !LOGCOM(Option::print_models)) return {};
    print_explanation();
    std::vector<MemberRecord> members;
    if (Status s = read_member_records(members); !s.done()) return s;
    CouplingTable table;
    for (const MemberType type : order)
        for (const MemberRecord& member : members) {
            if (MemberType{member.whole(member::type)} != type) continue;
            table.start_member(member.whole(member::number));
            for (std::size_t i = 0; i < member.parts.size(); ++i) {
                const int key = whole(member.parts[i][part::coupling]);
                // A key below 1 means the part has no ties. It still counts in the numbering, so
                // ties on parts one and three print as 1 and 3.
                if (key < 1) continue;
                std::vector<CoupledPanel> panels;
                if (Status s = read_panels(key, panels); !s.done()) return s;
                if (LOGCOM(Option::panels_by_superelement))
                    table.print_numbers(int(i) + 1, quadrants(member.parts[i]), panels);
                else
                    table.print_indices(int(i) + 1, panels);
            }
        }
    return {};
}

}  // namespace korva
