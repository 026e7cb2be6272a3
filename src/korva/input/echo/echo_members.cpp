// Sections 2.9 and 2.10 of the echo: tables of the Morison elements, type by type, and of their nodes.
#include <algorithm>
#include <array>
#include <cmath>
#include <string>
#include <vector>

#include "datamanager/results/results.h"
#include "korva/input/check_report.h"
#include "korva/input/echo/echo.h"
#include "korva/input/members/morison_input.h"
#include "korva/morison/member_records.h"
#include "korva/store/angles.h"
#include "korva/store/body_axes.h"
#include "korva/store/options.h"
#include "korva/store/report.h"

namespace korva {

using datamanager::whole;

namespace {

using PartWords = std::array<real, part::words>;

// Prints the tables of Morison elements and then that of their nodes. print_members reads members
// and nodes before it prints, so a failed read leaves no half-printed section. MemberTables goes
// through the tables in turn and picks the members of each type, keeping the line count and a
// running element index across them. The functions for the types build the text columns as a
// string of fixed width, and row adds the values behind it. Positions are brought to the input
// axes on the way.
struct Table {
    MemberType type;
    std::string_view title;
    std::vector<std::string_view> heading;
};

// The order here is the order of printing, and a type not listed would not be printed. Each string
// is one heading line, and its columns have to agree with the widths built in the print function
// of that type. Tubes and volumes have two lines because their parts print two.
const Table tables[] = {
    {MemberType::tube,
     "   2-D MORISON ELEMENTS:",
     {"    EI   ELNO     N1 SECN   PHI    SNO    XG         YG         ZG         SL         VOL        DIA        "
      "MASS",
      "                  N2 NSUB   TETA     D    AKSI       AZETA      CKSI       CZETA      WPLA       X-W        "
      "Y-W"}},
    {MemberType::volume,
     "   3-D MORISON ELEMENTS:",
     {"    EI   ELNO     N1 SECN   PHI      D    XG         YG         ZG         VOL        VOLB       DIA        "
      "MASS",
      "                            TETA          AKSI       AETA       AZETA      CKSI       CETA       CZETA"}},
    {MemberType::pressure_area,
     "   PRESSURE AREA ELEMENTS:",
     {"    EI   ELNO     N1             RD  D    XG         YG         ZG         AREA       NX         NY         NZ "
      " "}},
    {MemberType::mooring,
     "   MOORING ELEMENTS:    ",
     {"    EI   ELNO    FLD    WLS               ANGIN    ANGX          RIZEV      HSC        VSC"}},
    {MemberType::dry,
     "   DRY MORISON ELEMENTS:",
     {"    EI   ELNO     N1    N2  SECN NSUB   PHI      TETA    SNO    XG         YG         ZG         SL         "
      "MAS"}},
    {MemberType::point_mass,
     "   POINT MASS ELEMENTS:",
     {"    EI   ELNO     N1                      XG         YG         ZG         MASS"}},
    {MemberType::tension_leg,
     "   TLP-MOORING ELEMENTS:    ",
     {"    EI   ELNO     N1                      TLPLEN     XOFF       YOFF       RIZEV      STIFF"}},
};

/// Name of a column, blank where the text goes on, and its meaning.
constexpr std::pair<std::string_view, std::string_view> glossary[] = {
    {"EI", "ELEMENT INDEX"},
    {"ELNO", "EXTERNAL MORISON ELEMENT NUMBER"},
    {"N1,N2", "EXTERNAL NODE NUMBERS"},
    {"SECN", "SECTION NUMBER FOR HYDRODYNAMIC PROPERTIES"},
    {"NSUB", "NUMBER OF SUBELEMENTS"},
    {"PHI", "ANGLE BETWEEN GLOBAL X-AXIS AND LOCAL KSI-AXIS"},
    {"TETA", "ANGLE BETWEEN GLOBAL Z-AXIS AND LOCAL ZETA-AXIS = ANGLE BETWEEN XY-PLANE AND LOCAL ETA-AXIS"},
    {"SNO", "SUBELEMENT NUMBER WITHIN THIS ELEMENT"},
    {"AKSI,AETA", "ADDED MASS COEFFICIENTS  IN LOCAL KSI, ETA "},
    {"AZETA", "AND ZETA DIRECTIONS. (AKSI=-I MEANS COEFFICIENTS"},
    {"", "FROM TABLE NO. I)"},
    {"ANGIN", "ANGLE BETWEEN WATER LINE AND MOORING ELEMENT"},
    {"ANGX", "ANGLE BETWEEN X-AXIS AND HORIZONTAL PROJECTION OF MOORING ELEMENT"},
    {"CKSI,CETA", "VISCOUS DRAG COEFFICIENTS  IN"},
    {"CZETA", "LOCAL KSI, ETA AND ZETA DIRECTIONS"},
    {"D", "'*' IDENTIFIES SUBELEMENTS WHICH ARE MEMBERS OF THE DUAL MODEL"},
    {"RD", "'*' IDENTIFIES PRESSURE AREA ELEMENTS WHICH ARE NOT INCLUDED IN DYNAMIC LOADS WHEN"},
    {"", "RADIATION/DIFFRACTION THEORY IS USED"},
    {"DIA", "EQUIVALENT DIAMETER"},
    {"RIZEV", "PRETENTION OF MOORING ELEMENTS"},
    {"HSC,VSC", "HORIZONTAL AND VERTICAL SPRING CONSTANTS OF MOORING ELEMENT"},
    {"MASS", "MASS PER UNIT LENGTH OR MASS"},
    {"NX,NY,NZ", "COMPONENTS OF NORMAL VECTOR"},
    {"SL", "SUBELEMENT LENGTH"},
    {"VOL", "DISPLACED VOLUME OF SUBELEMENT"},
    {"VOLB", "DISPLACED VOLUME OF SUBELEMENT (BUOYANCY)"},
    {"WPLA", "WATERPLANE AREA OF SUBELEMENT"},
    {"XG,YG,ZG", "CENTRE OF GRAVITY OF SUBELEMENT (INPUT COORDINATE SYSTEM)"},
    {"X-W,Y-W", "COORDINATES OF WATERLINE INTERSECTION"},
    {"XOFF,YOFF", "OFFSET OF TLP NODE FROM INITIAL COORDINATES"},
    {"TLPLEN", "LENGTH OF TETHER"},
};

// This is for positions. A direction, such as the normal of a pressure area, goes through
// turn_to_input instead, since a shift of origin must not change it.
Vec3 in_input_axes(const PartWords& words, int first) {
    return TRFINC(1, axes_of(Model::morison), vector_at(words, first));
}

std::string angle(real radians) { return records::format("(F8.2)", radians * printed_degrees); }

std::string blanks(int n) { return std::string(n, ' '); }
// The width includes the star itself, so it must be at least 1. With width 5 it gives four blanks
// and then a star or a fifth blank.
std::string star(bool shown, int width) { return blanks(width - 1) + (shown ? "*" : " "); }

/// A line of the tables: what identifies an element, then values in columns of 11.
void row(const std::string& start, std::initializer_list<real> values) {
    // Each value takes 11 characters, so a start of 38 with seven values makes a line of 115.
    std::string line = start;
    for (const real value : values) line += records::format("(1PE11.3)", value);
    print_file().write("(A)", line);
}

/// Prints the elements with headings and new pages.
class MemberTables {
public:
    // Only references are kept, so both vectors must outlive the object.
    explicit MemberTables(const std::vector<MemberRecord>& members, const std::vector<int>& nodes)
        : members_(members), nodes_(nodes) {}

    void print() {
        for (const Table& table : tables) {
            // Keeps a table from beginning near the foot of a page. A count of 51 becomes 61,
            // which is above the limit for any element, so the next one printed starts a new page
            // and sets the count back to zero.
            if (lines_ > 50) lines_ += 10;
            bool headed = false;
            for (const MemberRecord& member : members_) {
                if (MemberType{member.whole(member::type)} != table.type) continue;
                const int parts = int(member.parts.size());
                // An element is not split on purpose: three lines are reserved for each part
                // before it starts. With 4 parts the limit is 48, so a count of 49 brings a new
                // page. Above 20 parts the limit is negative, and the element gets a new page even
                // when the count is zero.
                if (60 - 3 * parts < lines_) {
                    new_page();
                    lines_ = 0;
                    headed = false;
                }
                // Headings wait for the first element, so a type without elements prints none. A
                // page break clears the flag, and the heading is repeated on the new page.
                if (!headed) print_heading(table);
                headed = true;
                print(member, table.type);
            }
        }
    }

private:
    const std::vector<MemberRecord>& members_;
    const std::vector<int>& nodes_;  ///< external numbers
    // Starts at 43 because the section title, the source and the glossary already stand on the
    // page. A first element with 6 parts has a limit of 42 and so moves to the next page.
    int lines_ = 43;                 ///< on this page
    int index_ = 0;                  ///< of the element, over all tables

    void print_heading(const Table& table) {
        empty_lines(3);
        title(table.title);
        empty_lines(1);
        for (const std::string_view line : table.heading) print_file().write("(A)", line);
        // Three blank lines, the title, another blank line and two heading lines make 7. Tables
        // with one heading line count the same.
        lines_ += 7;
    }

    // The word holds a key that counts from 1. With 5 nodes, key 5 gives the last number, while
    // keys 0 and 6 give 0 instead of reading outside the list.
    int node(const MemberRecord& member, int word) const {
        const int key = member.whole(word);
        return key >= 1 && key <= int(nodes_.size()) ? nodes_[key - 1] : 0;
    }

    void print(const MemberRecord& member, MemberType type) {
        const int number_of_member = member.whole(member::number);
        // Index, element number and first node take 6, 7 and 7 characters, 20 in all, and the
        // other widths build on that. The index goes up once for each element, not for each part.
        const std::string start = number(++index_, 6) +
                                  (number_of_member < 1 ? blanks(7) : number(number_of_member, 7)) +
                                  number(node(member, member::first_node), 7);
        for (int i = 0; i < int(member.parts.size()); ++i) {
            const PartWords& w = member.parts[i];
            // Tubes and dry elements get the part index because they blank the element's data
            // after the first part. Volumes, pressure areas, point masses and tension legs repeat
            // it on each row.
            switch (type) {
                case MemberType::tube:
                    print_tube(start, member, i);
                    break;
                case MemberType::volume:
                    print_volume(start, member, w);
                    break;
                case MemberType::dry:
                    print_dry(start, member, i);
                    break;
                case MemberType::point_mass: {
                    const Vec3 at = in_input_axes(w, part::centre);
                    // The 18 blanks bring the 20 characters of the start to 38, where the values
                    // of tubes and volumes begin too.
                    print_line(start + blanks(18), {at[0], at[1], at[2], w[part::mass]});
                    break;
                }
                case MemberType::mooring:
                    // A mooring line is one row for the whole element, taken from its first part.
                    if (i == 0) print_mooring(start, member, w);
                    break;
                case MemberType::pressure_area:
                    print_pressure_area(start, w);
                    break;
                case MemberType::tension_leg:
                    print_line(start + blanks(18), {w[part::tendon_length], w[part::leg_x], w[part::leg_y],
                                                    w[part::leg_pretension], w[part::leg_stiffness]});
                    break;
            }
        }
    }

    // Rows of the tables must go through here and not straight to row, or the line count falls
    // behind and pages run over.
    void print_line(const std::string& start, std::initializer_list<real> values) {
        row(start, values);
        ++lines_;
    }

    static std::string section_of(const MemberRecord& member) { return number(member.whole(member::property), 5); }
    static std::string parts_of(const MemberRecord& member) { return number(int(member.parts.size()), 5); }
    // The same test on the coupling key decides in the echo of the ties whether a part has panels.
    static bool is_dual(const PartWords& w) { return whole(w[part::coupling]) >= 1; }

    /// Two lines for each part; the first part's also tell of the element.
    void print_tube(const std::string& start, const MemberRecord& member, int i) {
        const PartWords& w = member.parts[i];
        const Vec3 at = in_input_axes(w, part::centre);
        // Both texts are 33 wide, as 20 for the start, 5 for the section and 8 for the angle. The
        // part number or the star adds 5, which makes 38.
        std::string above = blanks(33), below = blanks(33);
        if (i == 0) {
            const MemberAngles turned = angles_of(member);
            above = start + section_of(member) + angle(turned.phi);
            // The 13 blanks cover the index and the element number, so the second node stands
            // right under the first. The number of parts and theta then fall under the section and
            // phi.
            below = blanks(13) + number(node(member, member::second_node), 7) + parts_of(member) + angle(turned.theta);
        }
        print_line(above + number(i + 1, 5),
                   {at[0], at[1], at[2], w[part::length], w[part::volume], w[part::diameter], w[part::mass]});
        print_coefficients(below, w);
    }

    void print_volume(const std::string& start, const MemberRecord& member, const PartWords& w) {
        const MemberAngles turned = angles_of(member);
        const Vec3 at = in_input_axes(w, part::centre);
        print_line(start + section_of(member) + angle(turned.phi) + star(is_dual(w), 5),
                   {at[0], at[1], at[2], w[part::volume], w[part::buoyancy_volume], w[part::diameter], w[part::mass]});
        const Vec3 a = vector_at(w, part::added_mass), c = vector_at(w, part::drag);
        // After 25 blanks theta stands under phi, which follows 20 characters of start and 5 of
        // section. The last 5 blanks match the width of the star above.
        print_line(blanks(25) + angle(turned.theta) + blanks(5), {a[0], a[1], a[2], c[0], c[1], c[2]});
    }

    void print_dry(const std::string& start, const MemberRecord& member, int i) {
        const PartWords& w = member.parts[i];
        const Vec3 at = in_input_axes(w, part::centre);
        // The 55 blanks equal the full text of the first part: 20, 6, 1, 5, 5, 1, 8, 1 and 8. A
        // change to one of those widths must be made here as well.
        std::string element = blanks(55);
        if (i == 0) {
            const MemberAngles turned = angles_of(member);
            element = start + number(node(member, member::second_node), 6) + " " + section_of(member) +
                      parts_of(member) + " " + angle(turned.phi) + " " + angle(turned.theta);
        }
        print_line(element + number(i + 1, 5), {at[0], at[1], at[2], w[part::length], w[part::mass]});
    }

    void print_pressure_area(const std::string& start, const PartWords& w) {
        const Vec3 at = in_input_axes(w, part::centre),
                   n = turn_to_input(axes_of(Model::morison), vector_at(w, part::normal));
        // The two marks take 15 and 3 characters, which again brings the values to column 38. The
        // first tells that the element is left out of the dynamic loads, the second that it is
        // tied to panels.
        print_line(start + star(w[part::left_out] != 0, 15) + star(is_dual(w), 3),
                   {at[0], at[1], at[2], w[part::area], n[0], n[1], n[2]});
    }

    void print_coefficients(const std::string& start, const PartWords& w) {
        const std::string line = start + star(is_dual(w), 5);
        // A tube shows the first and third coefficients, for ksi and zeta. The middle one is
        // skipped, as the heading has no column for eta.
        const real a1 = w[part::added_mass], a3 = w[part::added_mass + 2], c1 = w[part::drag], c3 = w[part::drag + 2];
        // A part without a waterplane leaves the last three columns empty. Put this way round, the
        // test also treats a NaN as no waterplane.
        if (!(w[part::waterplane_area] > 0)) {
            print_line(line, {a1, a3, c1, c3});
            return;
        }
        // The stored intersection has only x and y, so its height is given as zero for the change
        // of axes. The height that comes back is not printed.
        const Vec3 cut = TRFINC(1, axes_of(Model::morison), {{w[part::waterplane_x], w[part::waterplane_y], 0}});
        print_line(line, {a1, a3, c1, c3, w[part::waterplane_area], cut[0], cut[1]});
    }

    void print_mooring(const std::string& start, const MemberRecord& member, const PartWords& w) {
        // Compares the stored keys and not the external numbers. Equal keys mean there is no
        // second node to show, and 7 blanks hold its column.
        const bool two_ends = member.whole(member::first_node) != member.whole(member::second_node);
        // Both angles are printed as stored, without the factor that angle applies to phi and
        // theta.
        print_line(start + (two_ends ? number(node(member, member::second_node), 7) : blanks(7)) + blanks(11) +
                       records::format("(2F9.2)", w[part::inner_angle], w[part::line_direction]) + blanks(5),
                   {w[part::pretension], w[part::horizontal_stiffness], w[part::vertical_stiffness]});
    }
};

// The card name is used only when the elements were given as batch input. Otherwise the number of
// the top superelement is shown instead.
void print_source(std::string_view cards) {
    if (LOGCOM(Option::members_from_model)) {
        title("   READ FROM INPUT INTERFACE FILE ");
        title("   TOP LEVEL SUPER ELEMENT FOR THE MORISON MODEL=" + number(INTCOM(Integer::morison_model), 5));
    } else {
        title("    GIVEN AS BATCH INPUT ON " + std::string(cards) + "-CARDS ");
    }
    empty_lines(1);
    title("   EXPLANATION:");
    title("   ------------");
}

using NodeRecord = std::array<real, node::words>;

// The summary record gives the number of nodes, and node record k goes to place k - 1.
// MemberTables::node relies on that order when it turns a key into an external number.
Status read_nodes(std::vector<NodeRecord>& nodes) {
    std::array<real, morison_summary::words> summary;
    if (Status s = PGHYD(Get::record, Record::morison_summary, {1}, summary); !s.done()) return s;
    nodes.resize(whole(summary[morison_summary::nodes]));
    for (std::size_t i = 0; i < nodes.size(); ++i)
        if (Status s = PGHYD(Get::record, Record::member_nodes, {int(i) + 1}, nodes[i]); !s.done()) return s;
    return {};
}

void print_nodes(const std::vector<NodeRecord>& nodes) {
    constexpr std::string_view heading = "     NI  NODNO   X-COOR     Y-COOR     Z-COOR  ";
    new_page();
    title("2.10 MORISON NODE DATA", '-');
    print_source("B1");
    explain("NI", "NODE INDEX");
    explain("NODNO", "EXTERNAL NODE NUMBER");
    for (const char axis : {'X', 'Y', 'Z'})
        explain(std::string(1, axis) + "-COOR", std::string(1, axis) + "-COORDINATE IN INPUT COORDINATE SYSTEM");
    // Counts the title, the source and the explanations above the table. With the 5 lines of the
    // heading, 37 nodes fit on this page and 55 on each later full one, so 60 nodes split into 37
    // and 23.
    int lines = 18;
    for (std::size_t i = 0; i < nodes.size(); ++i) {
        if (lines >= 60) {
            new_page();
            lines = 0;
        }
        // The first heading needs the test on i, since the count begins at 18 and not at zero. On
        // later pages the reset count brings the heading back.
        if (lines == 0 || i == 0) {
            empty_lines(3);
            print_file().write("(A)", heading);
            empty_lines(1);
            lines += 5;
        }
        const NodeRecord& n = nodes[i];
        const Vec3 at = TRFINC(1, axes_of(Model::morison), vector_at(n, node::position));
        print_file().write("(3X,I4,I7,1X,3F11.3)", int(i) + 1, whole(n[node::number]), at);
        ++lines;
    }
}

}  // namespace

Status print_members(Findings&) {
    // Without elements, or with the printing of models off, the section is skipped and counts as
    // done.
    if (!LOGCOM(Option::members_given) || !LOGCOM(Option::print_models)) return {};
    std::vector<MemberRecord> members;
    std::vector<NodeRecord> nodes;
    if (Status s = read_member_records(members); !s.done()) return s;
    if (Status s = read_nodes(nodes); !s.done()) return s;
    new_page();
    title("2.9 MORISON ELEMENT DATA", '-');
    print_source("B2");
    for (const auto& [name, meaning] : glossary) explain(name, meaning);
    // Keeps the order of the nodes, so that a key minus one finds its external number. The list
    // must stay alive until the tables are printed, because they hold it by reference.
    std::vector<int> numbers;
    for (const NodeRecord& n : nodes) numbers.push_back(whole(n[node::number]));
    MemberTables(members, numbers).print();
    print_nodes(nodes);
    return {};
}

}  // namespace korva
