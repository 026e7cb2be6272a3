// The records of a superelement type that are asked for again and again, read once into plain arrays.
#pragma once

#include <cstdint>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "base/fixed.h"
#include "base/status.h"
#include "interfacefile/record_lookups.h"

namespace interfacefile {

/// Things with numbers from 1 on. A number costs no more than an index, however few things there are.
template <class T>
class Numbered {
public:
    T& operator[](int number) {
        if (std::size_t(number) >= index_.size()) index_.resize(std::size_t(number) + 1);
        std::int32_t& at = index_[number];
        if (at == 0) {
            all_.emplace_back();
            at = std::int32_t(all_.size());
        }
        return all_[at - 1];
    }
    const T* find(int number) const {
        const std::size_t i = std::size_t(number);
        return number > 0 && i < index_.size() && index_[i] > 0 ? &all_[index_[i] - 1] : nullptr;
    }
    int count() const { return int(all_.size()); }

private:
    std::vector<std::int32_t> index_;  ///< place of a number among all, from 1
    std::vector<T> all_;
};

/// Sections, or materials, of all types, by their number.
class PropertyRecords {
public:
    explicit PropertyRecords(std::string_view tag) : tag_(tag) {}
    /// Reads them all, in the order of the catalogue.
    Status read();
    /// The first one whose type is good.
    template <class Good>
    FoundRecord find(int number, Good good) const {
        if (const auto all = by_number_.find(number); all != by_number_.end())
            for (const Record& r : all->second)
                if (good(r.type)) return {r.type, r.words};
        return {};
    }

private:
    struct Record {
        std::string_view type;
        std::vector<real> words;
    };
    std::string_view tag_;  ///< of the catalogue's keys
    std::unordered_map<int, std::vector<Record>> by_number_;
};

struct TypeRecords {
    struct Node {
        int external_number = 0;
        bool placed = false;  ///< it has coordinates
        Vec3 at;
    };
    struct Element {
        int external_number = 0, type = 0;
        std::uint32_t nodes = 0;  ///< the first one, in `element_nodes`
        int node_count = 0;       ///< as many as its record holds, at most those of its type
    };
    Numbered<Node> nodes;
    Numbered<Element> elements;
    std::vector<int> element_nodes;
    PropertyRecords sections{"SECT"}, materials{"MATE"};
    int last_load_case = 0;

    /// Reads them from the selection that is current in the data manager.
    Status read();
};

/// Those of the superelement that GEOCUR made current; empty ones before that.
const TypeRecords& current_records();

}  // namespace interfacefile
