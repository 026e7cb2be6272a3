// What the print file tells of the loads on members.
#pragma once

#include "korva/morison/members.h"

namespace korva {

void report_what_is_computed();

// With the dump on:
void report_part(const MemberPart& part, const Vec6c& load);
void report_leg_stiffness(const MemberPart& leg);

}  // namespace korva
