// Loads and added masses of the Morison members as records for the beams and nodes of the structural model.
//
// The loads are read once. Each writer adds what it writes to the sums: these stay in the axes of the body, what stands
// on the file is turned into input axes. Forces on a part become a constant line load over its stretch of the beam.
#pragma once

#include <vector>

#include "base/status.h"
#include "korva/morison/members.h"
#include "korva/structloads/input_axes.h"
#include "korva/structloads/load_cases.h"
#include "korva/structloads/load_file.h"
#include "korva/structloads/load_sums.h"
#include "korva/structloads/static_member_loads.h"

namespace korva {

/// Place of a part in Record::member_loads, from 1. -1: there is no such part.
Status MDSLNO(int member, int part, int& place);

/// Some members have no beam or node in the structural model, so their loads stand on no file.
void warn_of_missing_members();

/// A part of a member with its place in the structural model.
struct BeamPart : MemberPart {
    int place = 0;   ///< among the loads, see MDSLNO
    int beam = 0;    ///< internal number of the beam
    int node = 0;    ///< internal number of the node that a load at a point goes to
    Vec3 first_end;  ///< of the whole member
    real beam_length = 0;
    real before = 0, behind = 0;  ///< what the beam has on either side of the part, metres

    bool on_beam() const { return type == MemberType::tube || type == MemberType::dry; }
};

class MemberLoadRecords {
public:
    MemberLoadRecords(const LoadCases& cases, const InputAxes& axes) : sums(cases), cases_(cases), axes_(axes) {}
    /// Reads the members and all their loads.
    Status read();

    void BEAMLO(LoadFile& file);  ///< line loads of tubes and dry elements: at rest, and as complex amplitudes
    void BEAMLD(LoadFile& file);  ///< the same in time steps, which only tubes have
    void BENOL1(LoadFile& file);  ///< the loads of each tube as one at its first node
    void BENOL2(LoadFile& file);  ///< the same of the second order, for each pair of waves
    void NODELO(LoadFile& file);  ///< loads of all other elements, at their nodes

    void BEMASS(LoadFile& file) const;  ///< added mass along tubes
    void NOMASS(LoadFile& file) const;  ///< added mass of 3-D elements

    MemberSums sums;

private:
    const LoadCases& cases_;
    const InputAxes& axes_;
    std::vector<BeamPart> parts_;
    std::vector<StaticLoad> still_;
    std::vector<std::vector<real>> waves_;  ///< Record::member_loads by heading and wave

    Status read_parts();
    Vec6c load(const BeamPart& part, const WaveCase& at) const;
    void add_still(const BeamPart& part);
    void add_wave(const BeamPart& part, const WaveCase& at, const Vec6c& load);
    void still_on_beam(LoadFile& file, const BeamPart& part);
    template <class Use>
    void each_tube(Use use) const;  ///< with all parts of each tube or dry element
};

}  // namespace korva
