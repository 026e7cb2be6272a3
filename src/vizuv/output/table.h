// Tables for people: on the listing, and on the screen when config.zeb wants them there.
#pragma once

#include <algorithm>
#include <cmath>
#include <string>

#include "vizuv/run.h"

namespace vizuv {

/// The table of an option: NOOUT keeps it off the listing, MONITR shows it on the screen.
class Table {
public:
    Table(Run& run, Option option)
        : listing_(run.settings.listed(option) ? &run.listing : nullptr),
          screen_(run.settings.monitor ? &records::unit(core::screen_unit) : nullptr) {}
    /// For what always stands on both.
    explicit Table(Run& run) : listing_(&run.listing), screen_(&records::unit(core::screen_unit)) {}

    template <class... T>
    void write(records::LayoutFor<T...> layout, const T&... values) {
        if (listing_) listing_->write(layout, values...);
        if (screen_) screen_->write(layout, values...);
    }
    void end_block() { write("(/)"); }
    void end_block_of_listing() {
        if (listing_) listing_->write("(/)");
    }

private:
    records::File *listing_, *screen_;
};

/// The line above the results of a heading: a text and the degrees.
using HeadingLine = records::LayoutFor<std::string_view, int>;

inline int nearest(real degrees) { return int(std::lround(degrees)); }

/// A file name in the columns that a line has for it, or more.
inline std::string in_columns(std::string name) {
    name.resize(std::max<std::size_t>(name.size(), 20), ' ');
    return name;
}

}  // namespace vizuv
