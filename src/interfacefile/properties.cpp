/*
 * Works out figures from records of the current superelement: nodal masses, section sizes and
 * areas, densities, thicknesses, layers and integration points. Fields reads a record by word
 * position and gives zero past its end, so the layouts are written as word numbers. Sections and
 * materials are found by trying the record types of a table in turn until one holds the number. A
 * point mass is added up from the node's records, spread over its freedoms, then turned to the
 * superelement's axes. Some failures come back as a status; others go to stop(), which doesn't
 * return.
 */
#include "interfacefile/properties.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <span>

#include "datamanager/results/results.h"
#include "frame/messages.h"
#include "interfacefile/record_lookups.h"

namespace interfacefile {

using datamanager::GRES73;
using datamanager::is_missing;
using datamanager::whole;
using frame::MSGPUT;
using frame::MSGTXT;
namespace condition = datamanager::condition;

namespace {

using Words = std::vector<real>;

// Callers carry on after the test that leads here as if the record had been found, so MSGSYS must
// not come back.
[[noreturn]] void stop(std::string_view routine, std::string_view text, std::string_view more, int number) {
    MSGPUT(text);
    MSGTXT(1, more);
    frame::MSGINT(1, number);
    frame::MSGSYS(routine);
}

/// Words of a record by their position, counted from 1, the length. Zeros at its end may be left out.
class Fields {
public:
    explicit Fields(std::span<const real> words) : words_(words) {}
    // Position 0, a negative one and one past the end all give 0, so a formula can use a word that
    // was left out.
    real operator[](int position) const {
        const std::size_t i = std::size_t(position - 1);
        return position > 0 && i < words_.size() ? words_[i] : 0;
    }
    int number(int position) const { return whole((*this)[position]); }
    // Tells a word that is there from a zero that operator[] supplies. A negative position turns
    // into a huge unsigned number and counts as absent.
    bool has(int position) const { return std::size_t(position) <= words_.size(); }

private:
    // A view, not a copy: the words must outlive this object.
    std::span<const real> words_;
};

// Point masses

/// Whether a BNMASS record has all the masses that it announces.
bool is_whole(const Words& masses) { return masses.size() > 2 && int(masses.size()) - 3 >= whole(masses[2]); }

/// The masses of a node, those of all its records added up.
Status read_masses(int node, Words& masses) {
    // A missing first record keeps its status, by which GEOPOM tells "no mass here" from a record
    // that is cut short, -1.
    Status status = GRES73("BNMASS", {node}, masses);
    if (!is_missing(status) && !status.failed() && !is_whole(masses)) return Status{-1};
    for (Words more; status.code == condition::more_follow;) {
        status = datamanager::GREC73("BNMASS", more);
        if (!status.failed() && !is_whole(more)) return Status{-1};
        // The first three words are no masses and are not added. Records {5, 7, 2, 10, 20} and {4,
        // 7, 1, 5} give masses 15 and 20; a longer later record first widens the sum with zeros.
        if (more.size() > masses.size()) masses.resize(more.size());
        for (std::size_t i = 3; i < more.size(); ++i) masses[i] += more[i];
    }
    return status.code == condition::last_of_chain ? Status{} : status;
}

/// The diagonal of a mass matrix in the axes of the superelement, for freedoms first to first + 2. `axes` is the number
/// of a BNTRCOS record; its matrix takes components to the node's own axes.
bool turn_masses(int axes, int first, Vec6& mass) {
    if (axes < 1) return true;
    Words words;
    if (!GRES73("BNTRCOS", {axes}, words).done()) return false;
    const Fields matrix(words);
    // The loop overwrites `mass` while each sum still needs all three old values, hence the copy.
    const Vec6 own = mass;
    // Equal masses stay as they are, without rounding: the Morison input tests whether they are equal.
    if (own[first] == own[first + 1] && own[first] == own[first + 2]) return true;
    // Each new term is the sum of the old masses times the squares of one matrix column, rows
    // being stored one after the other from word 3. A quarter turn about the third axis takes 1,
    // 2, 3 to 2, 1, 3. Terms off the diagonal are not kept.
    for (int i = 0; i < 3; ++i) {
        real sum = 0;
        for (int j = 0; j < 3; ++j) {
            const real t = matrix[3 + 3 * j + i];
            sum += t * t * own[first + j];
        }
        mass[first + i] = sum;
    }
    return true;
}

// Spreads the packed masses over the six freedoms and turns them. False stands for any failure;
// GEOPOM then tells the node.
bool read_point_mass(int node, const Words& masses, PointMass& point) {
    Words words;
    if (!GRES73("GNODE", {node}, words).done() || words.size() < 5) return false;
    point.freedoms = whole(words[3]);
    std::array<bool, 10> present{};
    // The decimal digits name the freedoms present, in any order. With 126 the three masses go to
    // entries 0, 1 and 5 of the diagonal. Ten flags leave room for any digit.
    for (int digits = whole(words[4]); digits > 0; digits /= 10) present[digits % 10] = true;
    std::size_t next = 3;
    for (std::size_t freedom = 1; freedom <= 6; ++freedom)
        if (present[freedom] && next < masses.size()) point.mass[int(freedom) - 1] = masses[next++];

    // `words` is used again here, so everything needed from GNODE must have been taken out before.
    // A node without a BNDOF record has its masses in the right axes already.
    const Status axes = GRES73("BNDOF", {node}, words);
    if (!axes.done()) return is_missing(axes);
    const Fields bndof(words);
    const int moved = bndof.number(3), turned = bndof.number(4);
    if (moved < 1 && turned < 1) return true;
    if (point.freedoms != 6) {
        MSGPUT("Nodal coordinate transformation is only allowed");
        MSGTXT(1, "in all six or in the first or last three");
        MSGTXT(1, "degrees of freedom");
        frame::MSGUSE(3);
        return false;
    }
    // The first three freedoms and the last three have a transformation number each; a number
    // below 1 leaves its three as they are.
    return turn_masses(moved, 0, point.mass) && turn_masses(turned, 3, point.mass);
}

// Sections

struct SizeAndArea {
    real size, area;
};
struct Flange {
    real width, thickness;

    real area() const { return width * thickness; }
};

real diagonal(real a, real b) { return std::sqrt(a * a + b * b); }

// A trapezium: its diagonal spans the mean of the two widths. Height 4 with widths 2 and 4 gives
// size 5 and area 12.
SizeAndArea bar(const Fields& p) {
    const real height = p[3], width1 = p[4], width2 = p[5];  // of its parallel sides
    return {std::max({diagonal((width1 + width2) / 2, height), height, width1, width2}),
            height * (width1 + width2) / 2};
}
// The sign of the size tells which dimension won. Height 4 with two flanges of width 3 gives -5,
// the diagonal; a flange wider than the diagonal gives its width, positive.
SizeAndArea i_or_h(const Fields& p) {
    const real height = p[3], web = p[4];
    const Flange a{p[5], p[6]}, b{p[7], p[8]};
    const real across = diagonal((a.width + b.width) / 2, height), widest = std::max({height, a.width, b.width});
    return {across > widest ? -across : widest, web * (height - a.thickness - b.thickness) + a.area() + b.area()};
}
// Both diagonals are tried because the flanges may stand out unevenly. If flange a is 6 wide with
// 2 on one side, and b is 4 wide with 3 there, the shift is 1 and the diagonals span 7 and 3. The
// size stays positive here.
SizeAndArea unsymmetrical_i(const Fields& p) {
    const real height = p[3], web = p[4];
    const Flange a{p[5], p[7]}, b{p[8], p[10]};
    const real shift = p[9] - p[6];  // by which flange b stands out further on one side of the web
    return {std::max({diagonal(a.width + shift, height), diagonal(b.width - shift, height), height, a.width, b.width}),
            (height - a.thickness - b.thickness) * web + a.area() + b.area()};
}
SizeAndArea channel(const Fields& p) {
    const real height = p[3], web = p[4];
    const Flange flange{p[5], p[6]};
    return {std::max({diagonal(height, flange.width), height, flange.width}),
            2 * flange.area() + (height - 2 * flange.thickness) * web};
}
// The area is the outer rectangle less the hollow: 10 by 6 with walls of 1 gives 60 - 8 * 4 = 28.
SizeAndArea box(const Fields& p) {
    const real height = p[3], width = p[7];
    const real web = p[4], flange1 = p[5], flange2 = p[6];  // thicknesses of the walls
    return {std::max({diagonal(height, width), height, width}),
            height * width - (height - flange1 - flange2) * (width - 2 * web)};
}
// A wall thickness of 0 is worked out from the diameters. Inner 8 and outer 10 give a wall of 1
// and an area of 18 * 1.5707963 = 28.27, the mean circumference times the wall.
SizeAndArea pipe(const Fields& p) {
    const real inner = p[3], outer = p[4];
    const real wall = p[5] != 0 ? p[5] : (outer - inner) / 2;
    return {outer, (outer + inner) * 1.5707963f * wall};
}
SizeAndArea angle(const Fields& p) {
    const real height = p[3], web = p[4];
    const Flange flange{p[5], p[6]};
    return {diagonal(height, flange.width), flange.area() + (height - flange.thickness) * web};
}
// The record gives no dimension to measure, so the size keeps the default that stands for "not
// told".
SizeAndArea general(const Fields& p) { return {BeamSection().size, p[4]}; }

constexpr struct {
    std::string_view type;
    SizeAndArea (*measure)(const Fields& p);
} sections[] = {{"GBARM", bar}, {"GIORH", i_or_h}, {"GUSYI", unsymmetrical_i}, {"GCHAN", channel},
                {"GBOX", box},  {"GPIPE", pipe},   {"GLSEC", angle},           {"GBEAMG", general}};

/// Materials with a density, and where it stands.
constexpr struct {
    std::string_view type;
    // Counted from 1, as Fields expects.
    int density;
} materials[] = {{"MISOAL", 6}, {"MISOHL", 3},  {"MISOHNL", 3}, {"MISOPL", 5}, {"MISOSEL", 5},
                 {"MISTEL", 6}, {"MORSMEL", 6}, {"MORSSEL", 6}, {"MORSSOL", 3}};

}  // namespace

Status GEOPOM(int node, PointMass& point) {
    point = {};
    Words masses;
    const Status status = read_masses(node, masses);
    if (is_missing(status)) return Status{1};
    if (status.done() && read_point_mass(node, masses, point)) return {};
    // Drops masses that were filled in before the failure; `freedoms` keeps what was read.
    point.mass = {};
    MSGPUT("Cannot read point mass data for node with internal");
    MSGTXT(1, "number");
    frame::MSGINT(1, node);
    MSGTXT(1, "GEOPOM");
    frame::MSGUSE(2);
    return Status{-1};
}

BeamSection GEOSEC(int section) {
    for (const auto& [type, measure] : sections) {
        const FoundRecord found = KIFSEC(type, section);
        if (found.type.empty()) continue;
        const SizeAndArea measured = measure(Fields(found.words));
        // The type comes from the table, whose literals last as long as the program, so the view
        // in the result stays valid.
        return {type, measured.size, measured.area};
    }
    return {};
}

Status GEOMAT(int element, real& density) {
    density = 0;
    // Keeps its storage from call to call, so two threads must not be in here together.
    static std::vector<int> number;
    if (KIFGF1("MATNO", element, number).failed()) return Status{-1};
    if (number[0] == 0) return Status{2};
    for (const auto& material : materials) {
        const FoundRecord found = KIFMAT(material.type, number[0]);
        if (found.type.empty()) continue;
        density = Fields(found.words)[material.density];
        return {};
    }
    // No type with a density has this number. Looking under "ANY" tells a material without
    // density, 1, from a number that no material has, -1.
    return Status{KIFMAT("ANY", number[0]).type.empty() ? -1 : 1};
}

// Gives one thickness for each section number of the element, in the same order; no numbers give
// an empty list.
std::vector<real> GEOTHI(int element) {
    constexpr std::string_view text = "Cannot access information about",
                               more = "thickness for element with internal number";
    static std::vector<int> numbers;
    if (KIFGF1("GEONO", element, numbers).failed()) stop("GEOTHI", text, more, element);
    std::vector<real> thicknesses;
    for (const int number : numbers) {
        const FoundRecord found = KIFSEC("GELTH", number);
        if (found.words.size() < 3) stop("GEOTHI", text, more, element);
        thicknesses.push_back(found.words[2]);
    }
    return thicknesses;
}

std::vector<int> GEOLAY(int element) {
    constexpr std::string_view text = "Cannot access information about", more = "element with internal number";
    std::vector<int> sections_of_nodes;
    if (KIFGF1("GEONO", element, sections_of_nodes).failed() || sections_of_nodes.empty())
        stop("GEOLAY", text, more, element);
    const Fields layered(KIFSEC("GSLAYER", sections_of_nodes[0]).words);
    const int count = std::max(layered.number(3), 0);
    // Here left-out words are not taken as zeros: all the layer numbers must be there. {6, 9, 3,
    // 11, 12, 13} announces three and gives 11, 12, 13.
    if (!layered.has(3 + count)) stop("GEOLAY", text, more, element);
    std::vector<int> layers;
    for (int i = 1; i <= count; ++i) layers.push_back(layered.number(3 + i));
    return layers;
}

// Looks for a plate first, then for stiffeners. Word 5 counts the eccentricities, their numbers
// follow, and the section number comes right after them, so later positions shift with that count.
Status GEOTEC(int number, Layer& layer) {
    layer = {};
    const FoundRecord plate = KIFSEC("GSLPLATE", number);
    const bool is_plate = !plate.type.empty();
    const FoundRecord found = is_plate ? plate : KIFSEC("GSLSTIFF", number);
    const Fields p(found.words);
    const int references = std::max(p.number(5), 0);
    if (found.type.empty() || !p.has(6 + references))
        stop("GEOTEC", "Cannot access information about", "layer with internal id", number);

    Status status;
    // A word of a record that the layer refers to.
    const auto look_up = [&status](const FoundRecord& record, int position) {
        // A word that is absent sets the status and reads as 0, and the work goes on, so the other
        // values of the layer are still filled in.
        const Fields fields(record.words);
        if (!fields.has(position)) status = Status{-1};
        return fields[position];
    };
    for (int i = 1; i <= references; ++i) layer.eccentricities.push_back(look_up(KIFSEC("GECC", p.number(5 + i)), 4));
    if (references == 0) layer.eccentricities = {0};
    layer.density = look_up(KIFMAT("MISOSEL", p.number(3)), 5);
    const int section = p.number(6 + references);
    if (is_plate) {
        layer.thickness = look_up(KIFSEC("GELTH", section), 3);
        return status;
    }
    // The last of a counted list. With one eccentricity the count is word 8; a count of 2 puts the
    // spacing number in word 10.
    const int spacing_at = 7 + references + std::max(p.number(7 + references), 0);
    const FoundRecord spacing = KIFSEC("GSEPSPEC", p.number(spacing_at));
    const real distance = look_up(spacing, 6 + std::max(Fields(spacing.words).number(3), 0));
    const real area = look_up(KIFSEC("GBEAMG", section), 4);
    // Also reached when the spacing record lacks its word, since look_up then gives 0.
    // Eccentricities and density are set by now.
    if (distance == 0) return Status{-1};
    layer.thickness = area / distance;
    return status;
}

MaterialIntegration GEOINT(int element) {
    constexpr std::string_view text = "Cannot access information about material",
                               more = "integration for element with internal number";
    std::vector<int> number;
    if (KIFGF1("MINTNO", element, number).failed()) stop("GEOINT", text, more, element);
    // An element without an integration number is no error; a number whose GELINT record can't be
    // read is.
    if (number[0] == 0) return {};
    Words words;
    if (!GRES73("GELINT", {number[0]}, words).done()) stop("GEOINT", text, more, element);
    const Fields p(words);
    return {number[0], p.number(3), {p.number(4), p.number(5), p.number(6)}};
}

}  // namespace interfacefile
