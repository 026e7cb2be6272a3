// What the print file tells of the load files of shells and solids: which panel each face matches, sums of the loads,
// and why a file could not be made.
#pragma once

#include <initializer_list>

#include "base/status.h"
#include "korva/structloads/load_file.h"
#include "korva/structloads/load_sums.h"
#include "korva/structloads/pressure_transfer.h"
#include "numerics/rotation.h"

namespace korva {

/// How an occurrence stands in the model, and the heading of its matches.
void print_place(const numerics::RotationAngles& turned);
/// Which panel an element got its pressure from, and how many were passed over.
void print_match(const PressureField& field, int external, const PanelMatch& match);
/// The input has no density for the liquid of a tank.
void warn_of_density(int load_case);
void print_shell_sums(const LoadCases& cases, const LoadSums& sums);

/// Failures give `code` back.
Status shells_failed(int code, std::initializer_list<std::string_view> lines);
Status file_failed(int code, const char* what, int superelement, const LoadFile& file);
Status head_failed(const LoadFile& file);
Status place_failed(int superelement, int occurrence, const numerics::RotationAngles& turned);

}  // namespace korva
