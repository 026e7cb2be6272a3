// TRFMOR: the Morison elements as rows of 20 words in areas of the data manager, one for each element and one for each
// part.
#include <algorithm>
#include <cmath>
#include <numbers>

#include "datamanager/storage/cd_arrays.h"
#include "datamanager/storage/md_files.h"
#include "frame/messages.h"
#include "korva/input/steps.h"
#include "korva/morison/member_records.h"
#include "korva/store/options.h"
#include "korva/store/report.h"

namespace korva {

namespace {

constexpr int element_file = 4, part_file = 5;              // MD-files
constexpr int count_array = 19, transformation_array = 31;  // CD-arrays
// Both tables have rows of this length; words that a type does not use stay 0.
constexpr int row_words = 20;

/// A row of a table; its words count from 1.
struct Row {
    std::array<real, row_words> words{};

    real& operator[](int n) { return words[n - 1]; }
    void put(int n, std::span<const real> values) { std::ranges::copy(values, words.begin() + n - 1); }
};
using Part = std::array<real, part::words>;

/// Words 3 to 8 and 13 to 20 of a part, as its type has them.
Row row_of(MemberType type, const Part& w, const MemberAngles& turned) {
    const std::span<const real> all(w);
    Row row;
    row.put(10, all.subspan(part::centre, 3));
    if (type == MemberType::tube || type == MemberType::dry) {
        const real alpha = std::abs(turned.theta), upright = std::numbers::pi_v<real> / 2;
        row[5] = alpha;
        // An upright tube has no direction in the horizontal plane, so this angle is set to 0 from
        // 1e-5 below a right angle on. Otherwise it is phi plus a quarter turn: 0.5 gives 2.07.
        row[8] = alpha >= upright - 1e-5f ? 0 : turned.phi + upright;
        row[9] = w[part::length];
    }
    if (type == MemberType::volume || type == MemberType::tube || type == MemberType::pressure_area) {
        row[13] = w[part::diameter];
        row[16] = w[part::drag_area];
    }
    if (type == MemberType::volume || type == MemberType::tube) row[15] = w[part::volume];
    if (can_have_mass(type)) row[14] = w[part::mass];
    if (type == MemberType::volume) {
        // The three values for drag fill words 3 to 5, and those for added mass words 6 to 8.
        row.put(3, all.subspan(part::drag, 3));
        row.put(6, all.subspan(part::added_mass, 3));
        row[19] = w[part::buoyancy_diameter];
        row[20] = w[part::buoyancy_volume];
    }
    if (type == MemberType::tube) {
        // Words 5 and 8 already hold the two angles of the tube, so just the first and third value
        // of drag and of added mass are stored, around them.
        row[3] = w[part::drag];
        row[4] = w[part::drag + 2];
        row[6] = w[part::added_mass];
        row[7] = w[part::added_mass + 2];
        row[17] = w[part::waterplane_area];
        row[19] = w[part::waterplane_x];
        row[20] = w[part::waterplane_y];
    }
    if (type == MemberType::mooring) row.put(3, all.subspan(part::pretension, 3));
    return row;
}

std::array<real, 9> axes_by_rows(const MemberRecord& member) {
    std::array<real, 9> rows;
    // The record has the matrix by columns, and this turns it: i = 1 reads offset 3, and i = 3
    // reads offset 1. The heading in print() relies on the order by rows.
    for (int i = 0; i < 9; ++i) rows[i] = member.words[member::axes + i / 3 + 3 * (i % 3)];
    return rows;
}

class ElementStore {
public:
    Status write(const std::vector<MemberRecord>& members) {
        for (const MemberRecord& member : members)
            if (Status s = write(member); !s.done()) return s;
        // The totals come last because a mooring can add two rows for one part, so the number of
        // part rows is known only when they are written.
        const std::array<real, 2> counts{real(members.size()), real(part_rows_)};
        int at = 1;
        if (Status s = datamanager::NCDW01(count_array, at, counts); !s.done()) return s;
        if (LOGCOM(Option::trace_all)) print(members);
        return {};
    }

private:
    // Where the next write goes in the two MD-files and the CD-array, starting at 1. No statement
    // of this class moves them on by itself: they are handed to MAWT02 and NCDW01 with each write.
    int element_at_ = 1, part_at_ = 1, transformation_at_ = 1;
    int elements_ = 0, part_rows_ = 0;
    // Copies of the written rows for the dump; they are kept even when no dump is asked for.
    std::vector<Row> element_rows_, all_part_rows_;

    Status write(const MemberRecord& member) {
        const MemberType type{member.whole(member::type)};
        Row row;
        row[1] = real(++elements_);
        row[2] = member.words[member::type];
        // The first node takes words 3 to 5 and puts its key in word 12, the second takes 6 to 8
        // and 13. There is room for two: a third would run into words 9 to 11 and 14, which have
        // other uses.
        for (int i = 0; i < member.whole(member::nodes); ++i) {
            std::array<real, node::words> node;
            const int key = member.whole(member::first_node + i);
            if (Status s = PGHYD(Get::record, Record::member_nodes, {key}, node); !s.done()) return s;
            row.put(3 + 3 * i, std::span(node).subspan(node::position, 3));
            row[12 + i] = real(key);
        }
        row[9] = real(member.parts.size());
        // Taken before write_part() runs, so that it is the position of the first part of this
        // element.
        row[14] = real(part_at_);
        row[15] = member.words[member::property];
        row[20] = member.words[member::beam];
        // The row of the element shows values of its first part; without parts these words stay 0.
        if (!member.parts.empty()) {
            const Part& first = member.parts[0];
            if (type == MemberType::volume || type == MemberType::tube || type == MemberType::pressure_area)
                row[10] = first[part::diameter];
            if (can_have_mass(type)) row[11] = first[part::mass];
            // This is the word that leave_ends_to_panels() sets to -1 when the panels have the
            // pressure on this end.
            if (type == MemberType::pressure_area) row[16] = first[part::left_out];
        }
        for (std::size_t i = 0; i < member.parts.size(); ++i)
            if (Status s = write_part(member, type, int(i)); !s.done()) return s;
        element_rows_.push_back(row);
        if (Status s = datamanager::MAWT02(element_file, element_at_, row.words); !s.done()) return s;

        // The matrices are written in the same order as the element rows, so the running number of
        // an element also finds its matrix.
        return datamanager::NCDW01(transformation_array, transformation_at_, axes_by_rows(member));
    }

    Status write_part(const MemberRecord& member, MemberType type, int i) {
        Row row = row_of(type, member.parts[i], angles_of(member));
        row[1] = member.words[member::property];
        row[2] = real(i + 1);
        // A mooring has a row for each of its ends, also when both are the same.
        const int rows = type == MemberType::mooring && member.parts.size() == 1 ? 2 : 1;
        // The two rows of a mooring with one part differ in word 18 alone, which numbers the part
        // rows through the whole model. Word 2, the number within the element, is 1 in both.
        for (int n = 0; n < rows; ++n) {
            row[18] = real(++part_rows_);
            all_part_rows_.push_back(row);
            if (Status s = datamanager::MAWT02(part_file, part_at_, row.words); !s.done()) return s;
        }
        return {};
    }

    // The layout is a legend: its line n names word n of a row, with a column for each type from 1
    // to 6. The rows follow with ten words to a line.
    static void print_rows(std::string_view heading, std::span<const std::string_view> layout,
                           const std::vector<Row>& rows) {
        empty_lines(2);
        title(heading, '-');
        title("TYPE:        1        2        3        4        5        6");
        for (std::size_t i = 0; i < layout.size(); ++i) print_file().write("(1X,I4,3X,A)", int(i) + 1, layout[i]);
        empty_lines(1);
        for (const Row& row : rows) print_file().write("(1X,1P,10E12.4)", row.words);
    }

    void print(const std::vector<MemberRecord>& members) const {
        // The place in this list is the number of the word, so a name put in or taken out shifts
        // those after it. A blank column means that the type has no such word.
        constexpr std::string_view element_words[] = {"  IENO     IENO     IENO     IENO     IENO     IENO",
                                                      "  IETYP    IETYP    IETYP    IETYP    IETYP    IETYP",
                                                      "  X1       X1       X1       X1       X1       X1",
                                                      "  Y1       Y1       Y1       Y1       Y1       Y1",
                                                      "  Z1       Z1       Z1       Z1       Z1       Z1",
                                                      "  X2       X2       X2       X2       X2       X2",
                                                      "  Y2       Y2       Y2       Y2       Y2       Y2",
                                                      "  Z2       Z2       Z2       Z2       Z2       Z2",
                                                      "  ISTOT    ISTOT    ISTOT    ISTOT    ISTOT    ISTOT",
                                                      "  DIA      DIA                                 DIA",
                                                      "  DM       DM       DM       DM",
                                                      "  N1       N1       N1       N1       N1       N1",
                                                      "           N2       N2                N2",
                                                      "  IPSEL    IPSEL    IPSEL    IPSEL    IPSEL    IPSEL",
                                                      "  IREF     IREF     IREF     IREF     IREF     IREF",
                                                      "                                               IUSE",
                                                      "           ISWET",
                                                      "           IPSS                                IPSS"};
        // Names in a line differ where types share a word: word 5 is CZETA for type 1 and ALFA for
        // type 2, as row_of() fills it.
        constexpr std::string_view part_words[] = {"  IREF     IREF     IREF     IREF     IREF     IREF",
                                                   "  ISENO    ISENO    ISENO    ISENO    ISENO    ISENO",
                                                   "  CKSI     CKSI                       RIZEV",
                                                   "  CETA     CZETA                      ANGIN",
                                                   "  CZETA    ALFA                       ANGX",
                                                   "  AKSI     AKSI",
                                                   "  AETA     AZETA",
                                                   "  AZETA    BETA",
                                                   "           SL       SL",
                                                   "  XG       XG       XG       XG       X1/X2    XG",
                                                   "  YG       YG       YG       YG       Y1/Y2    YG",
                                                   "  ZG       ZG       ZG       ZG       Z1/Z2    ZG",
                                                   "  DIA      DIA                                 DIA",
                                                   "  DM       DM       DM       DM",
                                                   "  VOL      VOL",
                                                   "  AREA     AREA                                AREA",
                                                   "           WPLA",
                                                   "  ISEL     ISEL     ISEL     ISEL     ISEL     ISEL",
                                                   "  DIAB     XWL",
                                                   "  VOLB     YWL"};
        print_rows("DUMP OF MORISON ELEMENT DATA FROM THE ARRAY ELDAT", element_words, element_rows_);
        print_rows("DUMP OF MORISON SUBELEMENT DATA FROM THE ARRAY SELDAT", part_words, all_part_rows_);
        empty_lines(2);
        title("MORISON ELEMENT TRANSFORMATION MATRICIES", '-');
        title("MA(I,J) IS THE COSINE OF THE ANGLE BETWEEN LOCAL AXIS I AND GLOBAL AXIS J");
        title(" IENO    MA11    MA12    MA13    MA21    MA22    MA23    MA31    MA32    MA33");
        // The number printed here equals word 1 of the element row, since both count the members
        // in the same order.
        for (std::size_t i = 0; i < members.size(); ++i)
            print_file().write("(1X,I5,9F8.4)", int(i) + 1, axes_by_rows(members[i]));
    }
};

}  // namespace

// A new ElementStore has its positions at 1, so a second call writes the tables from the beginning
// again. Nothing is written if the members cannot be read.
Status TRFMOR() {
    const Trace trace("TRFMOR");
    std::vector<MemberRecord> members;
    Status status = read_member_records(members);
    if (status.done()) status = ElementStore().write(members);
    return status.done() ? status : frame::called_from("TRFMOR", status);
}

}  // namespace korva
