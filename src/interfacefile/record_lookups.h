// Single records of the superelement that GEOCUR made current, found by what they hold.
#pragma once

#include <span>
#include <string_view>
#include <vector>

#include "base/fixed.h"
#include "base/status.h"

namespace interfacefile {

/// References of an element, by the name of their field; a unique abbreviation will do. MATNO, ADDNO, INTNO, MINTNO,
/// STRANO, STRENO and STREPONO have one value, which may be 0. GEONO, FIXNO, ECCNO and TRANSNO have none, one for all
/// nodes, or one for each. Element 0 is the one of the call before.
/// Status -1: the element has no references; -2: no such field; -3: element 0 in the first call; -4, -5: the type of
/// the element is not there, or not known. Then there are no values.
Status KIFGF1(std::string_view field, int element, std::vector<int>& values);

/// A record with its words as the data manager stores them, from the length on. Good until GEOSET.
struct FoundRecord {
    std::string_view type;  ///< name of the record; empty: there is none
    std::span<const real> words;
};
/// A section by its number, as a record of this type, or as "SECTION" of any; GBEAMG comes last.
FoundRecord KIFSEC(std::string_view type, int section);
/// A material by its number, as a record of this type, or as "ANY"; TDMATER comes first.
FoundRecord KIFMAT(std::string_view type, int material);

/// Highest load case in use.
int KIFMLC();

/// A whole number that a record must hold; positions count from 1, the length.
struct FieldValue {
    int position;
    int value;
};
/// The first record of a group that holds all these values. Status 7303: there is none; 7309: nor is the group.
Status KIFFND(std::string_view name, std::span<const FieldValue> fields, std::vector<real>& record);

}  // namespace interfacefile
