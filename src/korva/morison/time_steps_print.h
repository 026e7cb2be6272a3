// Check print of the loads in time steps. Each function prints only with the option that its lines belong to.
#pragma once

#include <span>
#include <string_view>

#include "base/fixed.h"
#include "korva/morison/members.h"

namespace korva {

/// The water around a part, for a unit amplitude.
struct WaterAtPart {
    Vec3c velocity;
    cplx elevation = 0;
    Vec3 current;
};

/// Where the loads are being worked out; numbers count from 1.
struct StepPlace {
    int wave = 0, heading = 0, member = 0, part = 0;
    Status status;  ///< of the last routine called
};

void print_steps_heading();
void print_wave(const MemberWave& wave, real angle);
void print_part(const StepPlace& place, const Vec3& centre);
void print_water(const WaterAtPart& water, real amplitude, double omega);
void print_force(std::string_view due_to, const Vec3c& force);  ///< "ACC:" or "VEL:" of the fluid
void print_exciting_force(const Vec3c& force);
void print_drag_at(int quarter, const Vec3& drag);  ///< 0: phase 0, 1: phase -pi/2
/// `phases` and loads with the two phases 0 and -pi/2 at their end.
void print_part_steps(std::span<const real> phases, std::span<const Vec6> loads);
void print_total_steps(std::span<const real> phases, std::span<const Vec6> loads);
void print_steps_end();

/// Whatever the options.
void report_failed_steps(Status status, const StepPlace& place);

}  // namespace korva
