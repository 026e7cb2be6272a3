/*
 * Reads the records of the elements and their parts from the store, and gets the angles of an
 * element from its stored axes.
 */
#include "korva/morison/member_records.h"

#include <algorithm>
#include <cmath>

#include "datamanager/results/results.h"
#include "korva/store/options.h"

namespace korva {

Status read_member_records(std::vector<MemberRecord>& members) {
    members.resize(INTCOM(Integer::members));
    for (std::size_t i = 0; i < members.size(); ++i) {
        MemberRecord& m = members[i];
        const int element = int(i) + 1;
        if (Status s = PGHYD(Get::record, Record::members, {element}, m.words); !s.done()) return s;
        // The element's own record tells how many part records follow, so it has to be read first.
        m.parts.resize(m.whole(member::parts));
        for (std::size_t j = 0; j < m.parts.size(); ++j)
            if (Status s = PGHYD(Get::record, Record::member_parts, {element, int(j) + 1}, m.parts[j]); !s.done())
                return s;
    }
    return {};
}

int MemberRecord::whole(int word) const { return datamanager::whole(words[word]); }

MemberAngles angles_of(const MemberRecord& member) {
    const std::span<const real> axes(&member.words[member::axes], 9);  // by columns
    // Rounding can leave a cosine just above 1, where acos gives NaN; hence the clamp. As acos has
    // no sign, the y component of ksi supplies it below.
    const real phi = std::acos(std::clamp<real>(axes[0], -1, 1));
    return {axes[3] < 0 ? -phi : phi, std::asin(std::clamp<real>(axes[7], -1, 1))};
}

}  // namespace korva
