// The numeric files of a run of vizuv, opened for the results that its options ask for.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "base/status.h"
#include "core/files/numeric_files.h"

namespace vizuv {

using core::Numeric;

/// The numeric files of a run. They stay open from NUMOPN to the end; until close() has found all of them whole, they
/// are removed with this object.
class NumericFiles {
public:
    NumericFiles() = default;
    NumericFiles(const NumericFiles&) = delete;
    ~NumericFiles() { remove(); }

    /// Opens an empty file in place of an older one.
    Status open(Numeric kind, const std::string& name);
    const std::string& name(Numeric kind) const { return files_[std::size_t(kind)].path(); }
    bool is_open(Numeric kind) const { return files_[std::size_t(kind)].is_open(); }

    std::vector<records::File*> open_files();

    template <class... T>
    void line(Numeric kind, const T&... values) {
        const IoStatus status = core::write_numeric(files_[std::size_t(kind)], kind, values...);
        if (status.code == records::io::not_a_number) not_numbers_ = kind;
    }
    /// A line that ends with a complex result: its modulus and phase, which are returned, its real and imaginary part.
    template <class... Place>
    numerics::Amplitude result(Numeric kind, cplx value, const Place&... place) {
        const numerics::Amplitude a = numerics::CAMPPH(value);
        line(kind, place..., a.modulus, a.phase, value);
        return a;
    }
    /// The first line of a file, on wish.
    void title(Numeric kind, const std::string& text) { files_[std::size_t(kind)].write("(A)", text); }

    /// Reports results that are infinite or NaN: from where they stand on, the run is worth nothing.
    Status check() const;
    /// Closes all files. One that could not be written to its end is an error, and none is left.
    Status close();

private:
    void remove();

    std::array<records::File, core::numeric_kinds> files_;
    std::optional<Numeric> not_numbers_;   ///< a file that was to hold such results
    std::vector<std::string> unfinished_;  ///< names of the files that this run has opened
};

}  // namespace vizuv
