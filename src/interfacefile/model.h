// Access to a finite-element model that is made of superelements.
//
// A superelement type has nodes and elements of its own, numbered from 1 (the internal numbers). It may stand in the
// model several times, turned, moved or mirrored; each time is an occurrence.
//
//     if (GEOKIZ("", 10, 7).failed() || GEOSET("", 7, 7).failed()) ...        T10.FEM and the files it refers to
//     for (int type = 1; type <= GEOCSE(); ++type) {
//         const SuperelementType kind = GEOSEL(type);
//         for (int occurrence = 1; occurrence <= kind.occurrences; ++occurrence) {
//             GEOCUR(type, occurrence);
//             for (int e = 1; e <= kind.elements; ++e)
//                 for (const int n : GEOELE(e).nodes) sum += GEONOD(n).at;
//
// One model is in hand at a time. GEOCUR selects the records of its type in the data manager, where GEOBEU and the
// properties are looked up; after reading another file or selection, call GEOCUR again. Asking for something that is
// not in the model ends the run with a message.
#pragma once

#include <span>
#include <string_view>
#include <vector>

#include "base/fixed.h"
#include "base/status.h"

namespace interfacefile {

/// Builds the scratch database of a model on MD-file `database`, from its top superelement `directory`T12.FEM and all
/// that this one refers to. A database that an earlier call left is closed first. A negative number only opens an empty
/// one. Status -1: something is missing; the message tells what.
Status GEOKIZ(std::string_view directory, int superelement, int database);
/// Takes the model that GEOKIZ built in hand, for all functions below, and prints the dates of its files, with `title`
/// in front of their names.
Status GEOSET(std::string_view title, int input, int output);
/// Copies the matrix file `directory`M12.KIF into the database on MD-file `database`, and prints its texts.
Status GEOMST(std::string_view directory, int number, int database);

/// Number of superelement types that have elements of their own.
int GEOCSE();

struct SuperelementType {
    int number = 0;  ///< 12 for T12.FEM
    int occurrences = 0;
    int elements = 0, nodes = 0;
    int last_load_case = 0;  ///< highest number in use
    bool missing = false;    ///< its file could not be read, which a message told
};
/// The types are counted from 1, in the order in which the model meets them. No occurrences: there is no such type.
SuperelementType GEOSEL(int type);

/// How many elements and point masses stand in superelements above level 1. No other function sees them but the next.
int elements_above_level_1();
/// Middles of those that have marked faces, in global coordinates. Call GEOCUR again after this.
std::vector<Vec3> marked_above_level_1();

/// Makes an occurrence the current one; both count from 1.
void GEOCUR(int type, int occurrence);
/// Takes global components to those of the current superelement. A mirrored one has a negative determinant.
Mat3 GEOTRA();
/// Where the origin of the current superelement stands.
Vec3 GEOTRV();

struct Element {
    int external_number = 0;
    int type = 0;                ///< as in ELTNOD
    std::span<const int> nodes;  ///< internal numbers; none for the general matrix element. Good until GEOKIZ
};
Element GEOELE(int element);

struct Node {
    int external_number = 0;
    Vec3 at;
};
Node GEONOD(int node);  ///< in global coordinates
Node GEONDL(int node);  ///< in those of the superelement

/// The load case that marks faces in the sea; each of the others marks those of a tank.
inline constexpr int sea_load_case = 1;
/// The load case whose marks GEOBEU reads; at the start that of the sea.
int GEOLLC();
void GEOLLC(int load_case);
/// The marked faces of an element: the signed side of a shell, one decimal digit for each face of a solid. 0: none.
int GEOBEU(int element);

}  // namespace interfacefile
