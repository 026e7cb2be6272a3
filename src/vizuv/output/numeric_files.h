// The numeric files: a text file for each kind of result, which korva reads in free form. Their values are
// non-dimensional; periods are in seconds, headings and phases in degrees.
#pragma once

#include <array>
#include <string>
#include <vector>

#include "base/status.h"
#include "numerics/complex_amplitudes.h"
#include "records/file.h"

namespace vizuv {

/// The kinds of results, by their place in the table of numeric_files.cpp.
enum class Numeric {
    added_mass,
    haskind_force,
    diffraction_force,
    motion,
    body_pressure,
    field_pressure,
    field_vx,
    field_vy,
    field_vz,
    momentum_drift,
    pressure_drift,
    body_vx,
    body_vy,
    body_vz,
    panels,
    points,
    diffraction_pressure,
    radiation_pressure,
};
inline constexpr std::size_t numeric_kinds = 18;

/// The layout of the lines of a kind.
const char* numeric_line(Numeric kind);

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

    template <class... T>
    void line(Numeric kind, const T&... values) {
        files_[std::size_t(kind)].write_layout(numeric_line(kind), values...);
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

    /// Closes all files. One that could not be written to its end is an error, and none is left.
    Status close();

private:
    void remove();

    std::array<records::File, numeric_kinds> files_;
    std::vector<std::string> unfinished_;  ///< names of the files that this run has opened
};

}  // namespace vizuv
