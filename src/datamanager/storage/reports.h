// Lines on the print unit of the storage layer: traces of single calls, and the report that every failure ends with.
#pragma once

#include <cstdint>
#include <initializer_list>
#include <string_view>

#include "base/status.h"
#include "datamanager/storage/settings.h"
#include "records/file.h"

namespace datamanager {

template <class... T>
void print(records::LayoutFor<T...> layout, const T&... values) {
    records::unit(QDMPAR.IW).write(layout, values...);
}

/// A value with its name, as traces and reports show them: " IFILE=    2".
struct Argument {
    std::string_view name;
    std::int64_t value;
};
using Arguments = std::initializer_list<Argument>;

void print_arguments(std::string_view heading, Arguments arguments);
void entering(std::string_view routine, Arguments arguments = {});
void leaving(std::string_view routine, Arguments results = {});

/// " *** ERROR RETURN FROM MARD02 ***" with the status, what is wrong, and the arguments of the call.
void print_error(std::string_view routine, Status status, std::string_view text = {}, Arguments arguments = {});

/// Runs an operation under the rule of the error flag: nothing is done while it is negative, else it takes the status.
template <class Operation>
Status flagged(Operation&& operation) {
    if (QDMPAR.IERR < 0) return Status{QDMPAR.IERR};
    const Status status = operation();
    QDMPAR.IERR = status.code;
    return status;
}

}  // namespace datamanager
