// The types of records that interface files hold: what they are, and which of their words are numbers of something.
//
// So the records of a section or of a load case are found without knowing them by name: the key of GPIPE is the section
// number in word 2, that of BNLOAD the load case in word 2 and the node in word 6.
//
// The kinds of most of these records, that is how they are stored, stand in datamanager/results/predefined_groups.cpp:
// a new record goes into both.
#pragma once

#include <array>
#include <initializer_list>
#include <span>
#include <string_view>

namespace interfacefile {

/// A word of a record, counted from 1 as the data manager stores it, that holds the number of something.
struct KeyField {
    std::string_view tag;  ///< of what: NODE, ELEM, SECT, MATE, LOAD, ...; empty where that is not told
    int position = 0;      ///< -1: a list at the end of the record
    int kind = 0;          ///< 1, 2 or 3
};

/// Up to five of them.
class KeyFields {
public:
    constexpr KeyFields(std::initializer_list<KeyField> fields) {
        for (const KeyField& field : fields) fields_[size_++] = field;
    }
    constexpr const KeyField* begin() const { return fields_.data(); }
    constexpr const KeyField* end() const { return fields_.data() + size_; }
    constexpr std::size_t size() const { return size_; }

private:
    std::array<KeyField, 5> fields_{};
    std::size_t size_ = 0;
};

struct RecordType {
    std::string_view name;
    /// GENE general, HIER hierarchy, MODL model, LOAD loads, RESU results, SERI series of results, WHYD hydrodynamic
    /// results, MELE matrices
    std::string_view group;
    std::string_view description;
    std::string_view flags;  ///< some of A, B, C; B: a record of texts
    int first_keys;          ///< number of keys of the first sort
    KeyFields keys;          ///< what the record belongs to, in the order of the group's references
    KeyFields references;    ///< what else it refers to
};

/// All types, in the order in which a search by section or material goes through them.
std::span<const RecordType> record_types();
/// The type of this name; none when there is no such type.
const RecordType* KIFCAT(std::string_view name);

}  // namespace interfacefile
