// The potential file (.p2f): all that vizuv needs from a run of gadro. Unformatted records: what the run was about, the
// panels with their symmetry plan and normals, the hydrostatics, the echo of the input, then the solutions period by
// period. Writer and reader walk through the same list of fields.
#pragma once

#include <string>
#include <vector>

#include "base/status.h"
#include "core/potential_run.h"
#include "records/file.h"

namespace core {

/// Stores the solutions of a period, in the records that the potential file has for them.
IoStatus STOPER(records::File& file, const PotentialRun& model, const PeriodSolutions& solutions);

/// Writes the potential file: the run, the echo of its input, and the periods that STOPER has put on `periods`. The
/// caller has removed an older file of that name. One that could not be written to its end is removed.
Status WRTP2F(const std::string& path, const PotentialRun& model, const std::vector<std::string>& echo,
              records::File& periods);

/// The symmetry plan as the file has it: tables of fixed size that count from 1.
struct SymmetryTables {
    int images = 0, row_parts = 0, parts = 0, components = 0;
    std::array<int, 8> codes{};  ///< image codes, then the classes of the row's parts
    std::array<int, 4> types{}, component{}, part_modes{};
    std::vector<int> mode, part_mode, solution;  ///< by solution, by place in each part (modes x 4), by mode
};

/// Reads a potential file from its head to its last period. Every failure has its message in the run log.
class PotentialReader {
public:
    explicit PotentialReader(records::File& file) : file_(file) {}

    /// Counts and switches. The lists of `model` get their lengths, their contents come with RETIP2.
    Status GETIF(PotentialRun& model);
    /// Bodies, waves, panels, normals and hydrostatics, up to the echo.
    Status RETIP2(PotentialRun& model);
    /// The echo of gadro's input, without its closing line "*".
    Status read_echo(std::vector<std::string>& lines);
    /// The solutions of the next period, for which `solutions` has room.
    Status RDPOT1(const PotentialRun& model, PeriodSolutions& solutions);
    /// Passes over the next period.
    Status skip_period(const PotentialRun& model);

private:
    records::File& file_;
    SymmetryTables tables_;
    int modes_ = 0, solutions_ = 0;
};

}  // namespace core
