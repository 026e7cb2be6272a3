// The potential file (.p2f): all that vizuv needs from a run of gadro. Unformatted records: what the run was about, the
// panels with their symmetry plan and normals, the hydrostatics, the echo of the input, then the solutions period by
// period. Writer and reader walk through the same list of fields.
#pragma once

#include <string>
#include <vector>

#include "base/status.h"
#include "core/equations/panel_values.h"
#include "core/hull/panel_list.h"
#include "core/types.h"
#include "records/file.h"

namespace core {

struct Body {
    real length = 1;                         ///< ULEN, its length scale; that of the first body scales the run
    int panels = 0;                          ///< interior free-surface panels included
    int hull_panels = 0;                     ///< without them
    int extra_modes = 0;                     ///< NEWMDS, generalised modes behind the six rigid ones
    Vec3 position{};                         ///< XBODY, where the body axes stand in the run's frame
    real rotation = 0;                       ///< of the body axes about the vertical, degrees
    Vec3 volume{};                           ///< from the three components of the normal
    Vec3 buoyancy{};                         ///< centre of buoyancy in body axes
    std::vector<WaterlineSide> waterline{};  ///< a file with ISOR = 0 only tells how many: all on panel 0

    int modes() const { return 6 + extra_modes; }
};

/// The subject of a run: its switches, waves, bodies and panels, and what holds for all periods.
struct PotentialRun {
    int isx = 0, isy = 0;     ///< symmetry about x = 0 and y = 0: 1 a plane of symmetry, 0 none, -1 a wall
    int irad = 0, idiff = 0;  ///< -1 the problem is not solved, 0 for the modes that are asked for, 1 wholly
    int isor = 0, iquad = 0, ilog = 0, idiag = 0;
    int iscatt = 0, irr = 0, i2nd = 0, iwadd = 0;
    SolverSettings solver;
    real gravity = 0, depth = -1;  ///< depth over the length scale; not above 0 is infinite

    std::vector<Body> bodies;
    std::vector<Wave> waves;
    std::vector<Heading> headings;
    SymmetryPlan plan;

    std::vector<Panel> panels;              ///< of all bodies, one after the other, in the run's frame
    std::vector<std::array<Vec3, 4>> arms;  ///< r x n at the Gauss points, in body axes; with IQUAD = 1 only
    Matrix<real> normals;                   ///< generalised normal of each mode (row) on each panel (column)
    Matrix<real> restoring;                 ///< hydrostatic, mode by mode
    std::vector<int> lid;    ///< IFSFLG: 1 a panel inside the waterline, -1 a wetted panel in the free surface, else 0
    std::vector<int> strip;  ///< IFSLST: for each waterline side a count and so many lid panels, from 1; with IRR only

    int modes() const;  ///< NDOF, over all bodies
    int heading_columns() const { return headings.empty() ? 1 : int(headings.size()); }
    Formulation formulation() const;
};

/// Solutions of one problem, a column each; every solution has three columns of velocities (x, y, z).
struct Solutions {
    Matrix<cplx> potential;
    Matrix<cplx> source, velocity;  ///< with ISOR = 1 only
};

/// One period. Radiation has a column for each radiation solution, diffraction a column for each heading of each
/// symmetry part: heading + part * headings.
struct PeriodSolutions {
    Solutions radiation, diffraction;
};

/// Gives all lists of panels and modes their length; false when there is no memory for them.
[[nodiscard]] bool allocate(PotentialRun& run, std::int64_t panels, std::int64_t modes);

/// Makes room for the solutions of a period; false when there is no memory for them.
[[nodiscard]] bool allocate(PeriodSolutions& period, const PotentialRun& run);

/// The panels in the strips of the lid, each with the waterline panel at which its strip begins.
std::vector<LidPanel> lid_panels(const PotentialRun& run);

/// Stores the solutions of a period, in the records that the potential file has for them.
IoStatus STOPER(records::File& file, const PotentialRun& run, const PeriodSolutions& period);

/// Writes the potential file: the run, the echo of its input, and the periods that STOPER has put on `periods`. The
/// caller has removed an older file of that name. One that could not be written to its end is removed.
Status WRTP2F(const std::string& path, const PotentialRun& run, const std::vector<std::string>& echo,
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

    /// Counts and switches. The lists of `run` get their lengths, their contents come with RETIP2.
    Status GETIF(PotentialRun& run);
    /// Bodies, waves, panels, normals and hydrostatics, up to the echo.
    Status RETIP2(PotentialRun& run);
    /// The echo of gadro's input, without its closing line "*".
    Status read_echo(std::vector<std::string>& lines);
    /// The solutions of the next period, for which `period` has room.
    Status RDPOT1(const PotentialRun& run, PeriodSolutions& period);

private:
    records::File& file_;
    SymmetryTables tables_;
    int modes_ = 0, solutions_ = 0;
};

}  // namespace core
