// The dual model: panels of the hull tied to parts of Morison elements, which then carry the loads of those panels.
//
// The panel model may show a half or a quarter of the hull. The parts on the other sides are tied to the same panels,
// as their mirror images.
#pragma once

#include <vector>

#include "korva/input/error_list.h"
#include "korva/morison/members.h"

namespace korva {

/// All parts of all members, to be found by their centre.
class MemberPlaces {
public:
    explicit MemberPlaces(std::vector<MemberPart> places);
    /// Parts of this type whose centre is at `p`, in the order of the elements.
    std::vector<MemberPart> at(MemberType type, const Vec3& p, real tolerance) const;

private:
    std::vector<MemberPart> places_;  ///< by the sum of their coordinates
};

/// Ties a part and its mirror images to the panels of a coupling. Images that are missing, or there twice, are errors.
Status DUAMOR(int coupling, const MemberPart& tied, const MemberPlaces& places, ErrorList& errors);

}  // namespace korva
