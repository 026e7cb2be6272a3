// Pressure records BEUSLO for the faces of shells and solids: hydrostatic ones, and those of the waves, which each face
// takes from the panel that it matches.
#pragma once

#include <vector>

#include "korva/structloads/load_cases.h"
#include "korva/structloads/load_file.h"
#include "korva/structloads/load_sums.h"
#include "korva/structloads/pressure_transfer.h"
#include "korva/structloads/shell_faces.h"

namespace korva {

/// What a face takes its wave pressure from. The second of two passes uses it again.
struct FaceMatch {
    PanelMatch found;
    int at_waterline = -1;  ///< panel that tells the elevation, where that is wanted
    real wetted = 0;        ///< share of the pressure that the face gets; 0: it is dry
    bool degenerate = false;
    bool rounded = false;  ///< a surface at rest cuts the face, which counts as wholly wet or dry

    bool missing() const { return !degenerate && wetted > 0 && found.panel < 0; }
};

class FacePressures {
public:
    FacePressures(PressureTransfer& transfer, const LoadCases& cases);

    /// Where the records go: the file of a type, and the occurrence that is current.
    void begin(LoadFile& file, const LoadCases& cases) { file_ = &file, cases_ = cases; }
    void occurrence(int from_0) { occurrence_ = from_0; }

    /// Hydrostatic pressure of a liquid with its surface at `level` over still water.
    void BEUSTA(const ShellFace& face, real level, real density);
    /// Pressures of all waves from the panels of `field`, which is the sea or a tank.
    const FaceMatch& BEUDYN(const ShellFace& face, PressureField& field);
    /// The same pressure at each node: a complex amplitude in Pa, or its values at the time steps.
    void write_amplitude(const ShellFace& face, WaveCase at, cplx pressure);
    void write(const ShellFace& face, int load_case, std::span<const real> at_nodes);

    /// The faces come again in the same order.
    void rewind();
    const LoadSums& sums() const { return sums_; }
    int conditions() const { return int(symmetry_conditions(cases_.symmetry_code).size()); }
    int occurrence() const { return occurrence_; }
    const LoadCases& cases() const { return cases_; }

private:
    PressureTransfer& transfer_;
    LoadCases cases_;
    LoadFile* file_ = nullptr;
    int occurrence_ = 0;
    MatchTolerance tolerance_;
    bool by_elevation_;
    LoadSums sums_;
    std::vector<FaceMatch> matches_;
    std::size_t next_ = 0;

    FaceMatch match(const ShellFace& face, PressureField& field) const;
    bool set_wetted(const ShellFace& face, const PressureField& field, FaceMatch& match) const;
    PanelMatch panel_at_surface(const ShellFace& face, PressureField& field) const;
    cplx SYMVAR(const PressureField& field, int panel, const WaveCase& w, const SymmetryCondition& c) const;
    void write_elevated(const ShellFace& face, const PressureField& field, const FaceMatch& match, const WaveCase& at);
    void add_to_sums(const ShellFace& face, const WaveCase& at, cplx pressure);
};

}  // namespace korva
