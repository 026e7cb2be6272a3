// The matrix file of the Morison model: stiffness of tension legs, given for frequencies of its own.
//
// An element of type 70 names a matrix for its nodes. At each frequency that is an AMATRIX record, which lists an
// AMDSTIFF record with the 3 x 3 stiffness of each node, or its complex value.
#include <algorithm>
#include <array>
#include <limits>
#include <map>
#include <string>

#include "datamanager/results/results.h"
#include "frame/messages.h"
#include "interfacefile/each_record.h"
#include "korva/input/check_report.h"
#include "korva/input/members/morison_input.h"
#include "korva/motions/line_restoring.h"
#include "korva/store/options.h"
#include "korva/store/report.h"
#include "numerics/tables.h"

namespace korva {

namespace {

using datamanager::whole;
using interfacefile::each_record;

/// Words of a record count from 1, the length; past its end they are 0.
struct Words {
    // Index 0 holds word 1, the length.
    std::vector<real> all;

    // Words count from 1, so n must be at least 1. The 0 past the end is relied on in connect(),
    // where it ends the list of nodes of a record that has no zeros to fill it.
    real operator[](int n) const { return n <= length() ? all[n - 1] : 0; }
    int number(int n) const { return whole((*this)[n]); }
    int length() const { return int(all.size()); }
};

// The matrix, its place and the number of nodes stay 0 until MatrixFile::connect has found the
// element that names this node.
struct Leg {
    int line = 0;
    int node = 0;  ///< internal number
    Vec3 at;
    Vec3 pull;               ///< of its pretension, on the body
    bool from_file = false;  ///< its stiffness is that of the matrix file
    int matrix = 0;          ///< MATNO, 0 without
    int place = 0;           ///< of the node in the matrix, from 1
    int nodes = 0;           ///< of the element that names the matrix
};

// The calls have an order: read() fills the maps, connect() gives the legs their matrix numbers,
// and stiffness() looks those up. is_complex() tells something only after stiffness() has checked
// a first matrix.
class MatrixFile {
public:
    Status read() {
        // Makes a reader that files each record under the key computed from its words. As emplace
        // doesn't replace, the first of several records with the same key is the one that counts.
        const auto keep = [](auto& records, auto key) {
            return [&records, key](const std::vector<real>& words) {
                const Words record{words};
                records.emplace(key(record), record);
            };
        };
        const auto second = [](const Words& w) { return w.number(2); };
        // Matrix number and frequency number, the order in which stiffness() asks for them.
        const auto pair = [](const Words& w) { return std::pair(w.number(2), w.number(3)); };
        if (Status s = each_record("AMDFREQ", keep(frequencies_, second)); !s.done())
            return frame::refused({"MSTFRD: Error from counting AMDFREQ records", "        IERR = " + number(s.code)});
        if (Status s = each_record("AMATRIX", keep(headers_, pair)); !s.done())
            return frame::refused({"MSTFRD: error from reading AMATRIX, IERR = " + number(s.code)});
        if (Status s = each_record("AMDSTIFF", keep(matrices_, second)); !s.done())
            return frame::refused({"MSTFRD: error from reading AMATRIX, IERR = " + number(s.code)});
        if (Status s = each_record("GELREF1", keep(references_, second)); !s.done())
            return frame::refused({"MSTFRD: Error from reading GELREF1, IERR = " + number(s.code)});
        if (Status s = each_record("GELMNT1", [&](const std::vector<real>& words) { elements_.push_back({words}); });
            !s.done())
            return frame::refused({"MSTFRD: Error from reading GELMNT1, IERR = " + number(s.code)});
        // store_leg copies the values of the first frequency without asking whether there is one,
        // so a file without frequencies has to stop here.
        if (frequencies_.empty())
            return frame::refused({"MSTFRD: Frequencies must be defined with", "        the AMDFREQ record"});
        return {};
    }

    // The order is that of the frequency numbers, not of the values. stiffness() walks through the
    // same map, so value i here belongs to block i there.
    std::vector<real> frequencies() const {
        std::vector<real> values;
        for (const auto& [number_of_frequency, record] : frequencies_) values.push_back(record[3]);
        return values;
    }

    /// Tells each leg its matrix.
    Status connect(std::vector<Leg>& legs) const {
        // Counts the nodes of all elements together, to compare them with the number of legs.
        int connected = 0;
        for (const Words& element : elements_) {
            if (element.number(4) != matrix_element)
                return frame::refused({"MSTFRD: Illegal element type, NELTYP = " + number(element.number(4), 5)});
            // The element names its reference record in word 3, and word 3 of that record is the
            // matrix number. The length is tested because a missing word would read as matrix 0,
            // which means none.
            const auto reference = references_.find(element.number(3));
            if (reference == references_.end() || reference->second.length() < 3)
                return frame::refused({"MSTFRD: Illegal length of GELREF1, NFIELD = " +
                                       number(reference == references_.end() ? 0 : reference->second.length())});
            // Nodes start at word 6. A record with nodes in words 6 to 9 and zeros in 10 to 12 has
            // 4 nodes, and so has one that ends after word 9, because words past the end read as
            // 0.
            int nodes = 0;  // zeros fill the last card
            while (element.number(first_node + nodes) > 0) ++nodes;
            for (int i = 1; i <= nodes; ++i) {
                const int node = element.number(first_node + i - 1);
                // Looks for a leg that has no matrix yet. When several legs share a node, each
                // mention of the node on the file serves the next one of them.
                const auto leg =
                    std::ranges::find_if(legs, [&](const Leg& l) { return l.node == node && l.matrix == 0; });
                // Asks for the node without regard to matrices, to tell a node that has no leg
                // from one whose legs have all got their matrix. The latter is refused below,
                // before `leg` is used.
                if (std::ranges::find(legs, node, &Leg::node) == legs.end())
                    return frame::refused({"MSTFRD: Node # " + number(node, 5) + " with stiffness matrix defined",
                                           "        on file is not defined as a TLP element"});
                if (++connected > int(legs.size()) || leg == legs.end())
                    return frame::refused({"MSTFRD: The number of nodes with corresponding",
                                           "        stiffness matrices is larger than the",
                                           "        number of TLP elements defined",
                                           "        # of nodes with connected matrices: " + number(connected),
                                           "        # of TLP nodes                    : " + number(int(legs.size()))});
                leg->matrix = reference->second.number(3);
                leg->place = i;
                leg->nodes = nodes;
            }
        }
        // Legs that bring their own stiffness may go without a matrix. Those that ask for the file
        // may not, as stiffness() would look for matrix 0.
        for (const Leg& leg : legs)
            if (leg.from_file && leg.matrix == 0)
                return frame::refused({"MSTFRD: Node # " + number(leg.node, 5) + " is defined as a TLP node.",
                                       "        No stiffness matrix is defined for this",
                                       "        node on the matrix file."});
        return {};
    }

    /// Appends the stiffness of a leg at all frequencies: 9 values each by columns, and 9 more when it is complex.
    Status stiffness(const Leg& leg, std::vector<real>& values) {
        // Goes by frequency number, as frequencies() does, so that the blocks of values line up
        // with that list.
        for (const auto& [frequency, unused] : frequencies_) {
            const auto header = headers_.find({leg.matrix, frequency});
            if (header == headers_.end())
                return frame::refused(
                    {"MSTFRD: Inconsistency between MATNO and IFREQ", "        on the AMATRIX record"});
            const Words* matrix = nullptr;
            if (Status s = find_matrix(leg, header->second, matrix); !s.done()) return s;
            // The five words skipped are the length, the reference, the two nodes and the
            // dimension. check() has made sure that 9 or 18 values follow, the same number for all
            // matrices, so that the blocks form a regular table.
            values.insert(values.end(), matrix->all.begin() + 5, matrix->all.end());
        }
        return {};
    }

    // The length is still 0 before the first matrix has been checked, which would read as real.
    bool is_complex() const { return length_ == complex_length; }

private:
    // The lengths are the 5 words in front plus the values: 5 + 9 = 14 for a real matrix, 5 + 18 =
    // 23 for a complex one.
    static constexpr int matrix_element = 70, first_node = 6, real_length = 14, complex_length = 23;
    std::map<int, Words> frequencies_, matrices_, references_;
    std::map<std::pair<int, int>, Words> headers_;  ///< by matrix and frequency
    std::vector<Words> elements_;
    int length_ = 0;  ///< of all matrices, as the first one has it

    // The header lists one reference per node from word 10 on, in the order of the element's
    // nodes, so a leg in place 2 finds its own in word 11. The pointer handed back leads into
    // matrices_, which doesn't change after read().
    Status find_matrix(const Leg& leg, const Words& header, const Words*& matrix) {
        constexpr int stiffness = 1, first_matrix = 10;
        if (header.number(4) != stiffness)
            return frame::refused({"MSTFRD: Illegal Matrix type, MATRTYP = " + number(header.number(4)),
                                   "        Only stiffness matrices can be interpreted"});
        // The place of a leg comes from the element but is used in the header's list, so both have
        // to speak of the same number of nodes.
        if (header.number(5) != leg.nodes)
            return frame::refused({"MSTFRD: Inconsistency between node numbers",
                                   "        defined on GELMNT1 and AMATRIX records",
                                   "        # of nodes on GELMNT1 record: " + number(leg.nodes),
                                   "        # of nodes on AMATRIX record: " + number(header.number(5))});
        const int matrices = header.number(6);
        // The list must reach the leg's place, and the record must hold the whole list: with 4
        // matrices it needs at least 9 + 4 = 13 words.
        if (matrices < leg.place || header.length() < first_matrix - 1 + matrices)
            return frame::refused({"MSTFRD: Inconsistent length of AMATRIX, NSUB= " + number(matrices)});
        const int reference = header.number(first_matrix + leg.place - 1);
        const auto found = matrices_.find(reference);
        if (found == matrices_.end())
            return frame::refused(
                {"MSTFRD: error from reading AMATRIX, IERR = " + number(datamanager::condition::no_record)});
        matrix = &found->second;
        return check(leg, reference, *matrix);
    }

    // Both nodes of the matrix have to be the leg's own, so a coupling between two legs is
    // refused.
    Status check(const Leg& leg, int reference, const Words& matrix) {
        if (matrix.number(3) != leg.node || matrix.number(4) != leg.node)
            return frame::refused(
                {"MSTFRD: Illegal definition of matrix, only diagonal", "         matrices can be given",
                 "        MATRREF = " + number(reference), "        INOD    = " + number(leg.node),
                 "        MNODI   = " + number(matrix.number(3)), "        MNODJ   = " + number(matrix.number(4))});
        if (matrix.length() != real_length && matrix.length() != complex_length)
            return frame::refused({"MSTFRD: Illegal length of AMDSTIFF record",
                                   "        Real matrix must be of length 14 fields",
                                   "        Complex matrix must be of length 23 fields",
                                   "        Observed length is " + number(matrix.length(), 5) + " fields"});
        // The first matrix sets the length for the whole file, across legs and frequencies.
        // store_leg relies on this when it takes one block size from is_complex().
        if (length_ == 0) length_ = matrix.length();
        if (matrix.length() != length_)
            return frame::refused({"MSTFRD: All matrices must be defined as either", "        real or complex."});
        if (matrix.number(5) != 3)
            return frame::refused({"MSTFRD: Illegal dimension of stiffness matrix.",
                                   "        The matrix must have dimension 3-by-3.",
                                   "        Coded dimension is: " + number(matrix.number(5), 5)});
        return {};
    }
};

/// Shows between which frequencies of the file each wave lies.
void print_frequencies(std::span<const real> waves, std::span<const real> file) {
    constexpr real far = 1e6f;
    title("PRINT OF FREQUENCY STATISTICS ON THE MATRIX FILE:", '-');
    title("  Incident wave          Interpolation frequencies");
    title("  ang. frequencies       found on the matrix file ");
    title("  ................       .........................");
    for (const real wave : waves) {
        // The comparison is exact: a wave that differs in its last digit is shown with its two
        // neighbours instead.
        if (std::ranges::find(file, wave) != file.end()) {
            print_file().write("(A,F11.4)", "     Frequency found on matrix file:   ", wave);
            continue;
        }
        // Bounds that keep these values after the loop show that the file has no frequency on that
        // side.
        real below = -far, above = far;
        for (const real f : file) {
            if (f < wave) below = std::max(below, f);
            if (f > wave) above = std::min(above, f);
        }
        // Outside the range the nearest frequency is shown twice. With 0.5 and 1.0 on the file, a
        // wave of 0.7 shows 0.5 and 1.0, while 1.2 shows 1.0 and 1.0 with the remark.
        const bool outside = below == -far || above == far;
        print_file().write("(4X,F11.4,12X,F11.4,1X,F11.4,A)", wave, outside && below == -far ? above : below,
                           outside && above == far ? below : above, outside ? " no interpolation" : "");
    }
}

/// The file tells what a motion of the node changes. When the body turns, the lever of the pretension changes, too.
Status store(const Leg& leg, int wave, std::span<const real> at_node) {
    std::vector<real> record;
    // Part 0 holds the real values and goes to the restoring matrix. Part 1, there only for
    // complex matrices, goes to the damping matrix and gets no pretension, which would otherwise
    // count twice.
    for (std::size_t part = 0; part < at_node.size() / 9; ++part) {
        Mat3 K;
        std::ranges::copy(at_node.subspan(9 * part, 9), K.a.begin());
        const Mat6 matrix = body_stiffness(K, leg.at, part == 0 ? leg.pull : Vec3{});
        record.insert(record.end(), matrix.a.begin(), matrix.a.end());
        const Record type = part == 0 ? Record::restoring_given : Record::damping_given;
        if (Status s = add_to(type, {1, wave}, matrix); !s.done()) return s;
    }
    // The record holds the 36 values of the real part, followed by 36 more when the matrix is
    // complex. Waves count from 1 in its key.
    return PGHYD(Put::create, Record::leg_matrices, {1, leg.line, wave}, record);
}

// Needs members whose parts are made and whose lines are numbered, as PartMaker does. A leg
// without parts was refused there and is passed over, which also makes sure that its node key can
// be used as an index.
std::vector<Leg> legs_of(const MorisonInput& model) {
    std::vector<Leg> legs;
    for (const MemberInput& member : model.members) {
        if (member.type != MemberType::tension_leg || member.parts.empty()) continue;
        const MemberNode& node = model.nodes[member.nodes[0] - 1];
        const auto& words = member.parts[0];
        legs.push_back({.line = whole(words[part::leg_line]),
                        .node = node.internal_number,
                        .at = node.at,
                        .pull = pull_of_leg(words),
                        .from_file = whole(words[part::leg_mode]) == 1});
    }
    return legs;
}

// Brings the leg's stiffness from the frequencies of the file to those of the waves and stores it
// for each wave.
Status store_leg(const Leg& leg, std::span<const real> waves, std::span<const real> frequencies, MatrixFile& file) {
    std::vector<real> values;
    if (Status s = file.stiffness(leg, values); !s.done()) return s;
    // Must come after stiffness(), which is what settles whether the file is complex.
    const int size = file.is_complex() ? 18 : 9;
    for (std::size_t i = 0; i < waves.size(); ++i) {
        // Starts with the block of the first frequency. When the file has just one, this block
        // serves all waves; otherwise it is room of the right size for the interpolated values.
        std::vector<real> at_wave(values.begin(), values.begin() + size);
        if (frequencies.size() > 1) {
            // One column per frequency: 9 or 18 rows, by as many columns as the file has
            // frequencies.
            const MatrixView<const real> table(values.data(), size, int(frequencies.size()), size);
            if (numerics::TABINT(frequencies, table, waves[i], at_wave, {.extrapolate_above = false}).failed())
                return frame::refused({"MSTFRD: Error in interpolation of stiffness matrix",
                                       "MSTFRD: The frequencies are non-increasing"});
        }
        if (Status s = store(leg, int(i) + 1, at_wave); !s.done())
            return frame::refused({"MSTFRD: Error from PGHYD, IERR = " + number(s.code)});
    }
    return {};
}

}  // namespace

Status MSTFRD(const MorisonInput& model) {
    const Trace trace("MSTFRD");
    std::vector<Leg> legs = legs_of(model);
    MatrixFile file;
    if (Status s = file.read(); !s.done()) return s;
    if (Status s = file.connect(legs); !s.done()) return s;
    const std::vector<real> frequencies = file.frequencies();
    const std::span<const real> waves = ARRCOM(RealRow::frequencies);
    // Comes before the interpolation, so the table is printed even when that is refused.
    print_frequencies(waves, frequencies);
    // Legs with a stiffness of their own are left alone, though connect() may have given them a
    // matrix.
    for (const Leg& leg : legs)
        if (leg.from_file)
            if (Status s = store_leg(leg, waves, frequencies, file); !s.done()) return s;
    // The two counts are set last, so an earlier failure doesn't announce matrices by wave that
    // were not all stored.
    if (Status s = ININTC(Integer::restoring_given_by_wave, int(waves.size())); !s.done()) return s;
    return ININTC(Integer::damping_given_by_wave, int(waves.size()));
}

}  // namespace korva
