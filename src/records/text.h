// Values to lines of text and back, by layout and in free form. Each function does one whole statement and returns one
// of the statuses of records::io, 0 when done.
#pragma once

#include <span>
#include <string_view>

#include "records/buffer.h"
#include "records/items.h"

namespace records {

/// Adds lines to `out`, the last one without its end. A value that doesn't fit its field fills it with asterisks; when
/// the layout is none, the values come in free form. The status tells the last of such misfits.
int write_fields(Buffer& out, std::string_view layout, std::span<const OutItems> items);
void write_free(Buffer& out, std::span<const OutItems> items);

/// Where reading gets its lines from.
class Lines {
public:
    /// The next line without its end, good until the next call. io::end_of_file behind the last one.
    virtual int next(std::string_view& line) = 0;

    /// What the last list in free form has left of its line, good until the next call.
    std::string_view remainder;

protected:
    ~Lines() = default;
};

/// Both begin with a new line and use up the last one that they touch, also after an error.
int read_fields(Lines& lines, std::string_view layout, std::span<const InItems> items);
int read_free(Lines& lines, std::span<const InItems> items);

}  // namespace records
