#include "korva/input/restoring_input.h"

#include <algorithm>
#include <string>

#include "base/modes.h"
#include "frame/messages.h"
#include "korva/input/steps.h"
#include "korva/motions/line_restoring.h"
#include "korva/store/body_axes.h"
#include "korva/store/options.h"
#include "korva/store/report.h"
#include "korva/store/run_data.h"
#include "korva/store/tanks.h"

namespace korva {

HydrostaticData& HydrostaticData::operator+=(const HydrostaticData& other) {
    volume += other.volume;
    volume_moment += other.volume_moment;
    std::ranges::transform(waterplane, other.waterplane, waterplane.begin(), std::plus{});
    pretension += other.pretension;
    line_restoring += other.line_restoring;
    return *this;
}

Status RESPAN(int body, HydrostaticData& data) {
    const Trace trace("RESPAN");
    data = {};
    std::array<real, hydrostatics::words> record;
    if (Status s = PGHYD(Get::record, Record::panel_hydrostatics, {body}, record); !s.done())
        return frame::called_from(" RESPAN", s);
    data.volume = record[hydrostatics::volume];
    std::copy_n(record.begin() + hydrostatics::volume_moment, 3, data.volume_moment.a.begin());
    std::copy_n(record.begin() + hydrostatics::waterplane, 6, data.waterplane.begin());
    return {};
}

namespace {

using namespace modes;

struct Weight {
    real mass = 0;
    Vec3 centre;
};

/// Panel data come over powers of L.
void to_input_units(HydrostaticData& data) {
    const real L = REACOM(Real::length), L2 = L * L, L3 = L2 * L, L4 = L3 * L;
    const real waterplane[] = {L2, L3, L3, L4, L4, L4};
    data.volume *= L3;
    data.volume_moment *= L4;
    std::ranges::transform(data.waterplane, waterplane, data.waterplane.begin(), std::multiplies{});
}

Vec3 centre_of_buoyancy(const HydrostaticData& data) {
    return data.volume > 0 ? (1 / data.volume) * data.volume_moment : Vec3{};
}

/// Restoring of water and weight, without lines.
Mat6 hydrostatic_restoring(const HydrostaticData& data, const Weight& weight) {
    const real gravity = REACOM(Real::gravity), rho_g = REACOM(Real::density) * gravity;
    const auto [A, S1, S2, S11, S22, S12] = data.waterplane;
    const Vec3 lift = rho_g * data.volume * centre_of_buoyancy(data);
    const Vec3 load = weight.mass * gravity * weight.centre;
    Mat6 C;
    C(heave, heave) = rho_g * A;
    C(heave, roll) = C(roll, heave) = rho_g * S2;
    C(heave, pitch) = C(pitch, heave) = -rho_g * S1;
    C(roll, roll) = rho_g * S22 + lift[2] - load[2];
    C(pitch, pitch) = rho_g * S11 + lift[2] - load[2];
    C(roll, pitch) = C(pitch, roll) = -rho_g * S12;
    C(roll, yaw) = load[0] - lift[0];
    C(pitch, yaw) = load[1] - lift[1];
    return C;
}

/// What the liquids of all tanks add, in the units of the input.
Mat6 tank_restoring() {
    Mat6 total;
    for (const Tank& tank : tanks)
        if (!tank.empty) total += restoring_of(tank, REACOM(Real::density));
    return total;
}

// Print ---------------------------------------------------------------------------------------------------------------

void print_values(std::string_view label, std::span<const real> values) {
    std::string line(label);
    for (real value : values) line += records::format("(1PE12.4)", value);
    print_file().write("(8X,A)", line);
}

void print_matrix(const Mat6& m) {
    for (int i = 0; i < 6; ++i) {
        std::string line(47, ' ');
        for (int j = 0; j < 6; ++j) line += records::format("(1PE12.4)", m(i, j));
        print_file().write("(A)", line);
    }
}

void print_matrix(std::string_view heading, const Mat6& m) {
    title("    " + std::string(heading));
    print_matrix(m);
}

void print_volume(const HydrostaticData& data) {
    print_file().write("(A,1PE12.4,A)", "        DISPLACED VOLUME                      :", data.volume, "    [L**3]");
}

void print_data(const HydrostaticData& data, bool with_lines) {
    constexpr std::string_view labels[] = {
        "WATERPLANE AREA                       :", "WATERPLANE MOMENTS               (S1) :",
        "                                 (S2) :", "                                 (S11):",
        "                                 (S22):", "                                 (S12):"};
    print_values("DISPLACED VOLUME * CENTRE OF BOUYANCY :", data.volume_moment.a);
    for (std::size_t i = 0; i < data.waterplane.size(); ++i) print_values(labels[i], {&data.waterplane[i], 1});
    if (!with_lines) return;
    const std::span<const real> pretension(data.pretension.a);
    print_values("TOTAL MOORING PRETENSION              :", pretension.first(3));
    print_values("TOTAL MOMENTS OF MOORING PRETENSION   :", pretension.last(3));
    empty_lines(1);
    print_matrix("   RESTORING MATRIX FOR MOORING ELEMENTS :", data.line_restoring);
}

// One body ------------------------------------------------------------------------------------------------------------

/// Sums panels and Morison elements, and prints each beside the sum.
Status collect(int body, HydrostaticData& total) {
    const bool dump = LOGCOM(Option::dump), panels = LOGCOM(Option::restoring_panels),
               members = LOGCOM(Option::restoring_members);
    if (panels) {
        title("    HYDROSTATIC DATA FROM THE PANEL MODEL IS INCLUDED.");
        if (Status s = RESPAN(body, total); !s.done()) return s;
        to_input_units(total);
        if (dump) title("       HYDROSTATIC DATA GENERATED FROM THE PANEL MODEL:");
        print_volume(total);
        if (dump) print_data(total, false);
    }
    if (!members) return {};
    title(panels ? "    HYDROSTATIC DATA FROM THE UNCOUPLED MORISON MODEL IS INCLUDED:"
                 : "    HYDROSTATIC DATA FROM THE MORISON MODEL IS INCLUDED.");
    HydrostaticData morison;
    if (Status s = RESMOR(!panels, morison); !s.done()) return s;
    if (dump) title("       HYDROSTATIC DATA GENERATED FROM THE MORISON MODEL:");
    print_volume(morison);
    if (dump) print_data(morison, has_lines());
    total += morison;
    if (dump && panels) {
        new_page();
        title("    TOTAL GENERATED HYDROSTATIC DATA:");
        print_volume(total);
        print_data(total, has_lines());
    }
    return {};
}

void print_restoring(int body, const Mat6& water, const Mat6& total) {
    const auto print = [&](std::string_view part, const Mat6& m, bool moved) {
        const std::string heading = "TOTAL " + std::string(part);
        print_matrix(heading, moved ? TRMX66(Form::dimensional, m) : m);
    };
    const auto print_all = [&](bool moved) {
        if (has_lines()) {
            const std::string lines = has_mooring() ? "MOORING" : "TETHER";
            print("GENERATED HYDROSTATIC RESTORING MATRIX (" + lines + " ELEMENTS NOT INCLUDED) :", water, moved);
            print("GENERATED HYDROSTATIC RESTORING MATRIX (" + lines + " ELEMENTS INCLUDED) :", total, moved);
        } else if (body == 1 && !tanks.empty()) {
            print("HYDROSTATIC RESTORING MATRIX (TANKS NOT INCLUDED) :", water, moved);
            print("HYDROSTATIC RESTORING MATRIX (TANKS  INCLUDED) :", total + tank_restoring(), moved);
        } else {
            print("GENERATED HYDROSTATIC RESTORING MATRIX :", water, moved);
        }
    };
    print_all(false);
    if (!LOGCOM(Option::reference_point)) return;
    print_all(true);
    title("    - REFERRED TO MOTION REFERENCE POINT SYSTEM, PARALLEL TO GLOBAL SYSTEM");
}

/// Adds the matrix of the input to that of body 1.
void add_given_matrix(Mat6& total) {
    const Mat6 given = MATCOM(Matrix66::restoring_given);
    print_matrix("THE FOLLOWING USER SPECIFIED RESTORING MATRIX IS ADDED:", given);
    total = given + REACOM(Real::restoring_factor) * total;
    if (!LOGCOM(Option::dump)) return;
    const std::string lines = has_mooring() ? " (MOORING ELEMENTS INCLUDED)"
                              : has_legs()  ? " (TETHER ELEMENTS INCLUDED)"
                                            : "";
    print_matrix("TOTAL HYDROSTATIC RESTORING MATRIX" + lines + " :", total);
}

/// The matrices of the matrix file, for each wave.
Status print_matrix_file() {
    const std::span<const real> frequencies = ARRCOM(RealRow::frequencies);
    for (int k = 1; k <= int(frequencies.size()); ++k) {
        if (stored_length(Record::restoring_given, {1, k}) == 0) continue;
        Mat6 stiffness, damping;
        if (Status s = PGHYD(Get::record, Record::restoring_given, {1, k}, stiffness.values()); !s.done()) return s;
        print_file().write("(A,F8.3)",
                           "     GLOBAL USER DEFINED HYDROSTATIC RESTORING MATRIX FOR FREQUENCY :", frequencies[k - 1]);
        print_file().write("(A)", "Real matrix:");
        print_matrix(stiffness);
        if (stored_length(Record::damping_given, {1, k}) != 36) continue;
        if (Status s = PGHYD(Get::record, Record::damping_given, {1, k}, damping.values()); !s.done()) return s;
        print_file().write("(A)", "Imaginary matrix:");
        print_file().write("(A)", "(Interpreted as damping matrix in the motion analysis)");
        print_matrix(damping);
    }
    return {};
}

Status store_options(const HydrostaticData& data, const Mat6& water, const Mat6& total) {
    if (Status s = INREAC(Real::waterplane, data.waterplane[0]); !s.done()) return s;
    if (Status s = INREAC(Real::displacement, data.volume); !s.done()) return s;
    if (Status s = INAR3C(Vector::buoyancy, centre_of_buoyancy(data)); !s.done()) return s;
    if (Status s = INARRC(RealRow::mooring_pretension, data.pretension.a); !s.done()) return s;
    if (Status s = INMATC(Matrix66::restoring, total); !s.done()) return s;
    if (Status s = INMATC(Matrix66::hydrostatic_restoring, water); !s.done()) return s;
    return INMATC(Matrix66::line_restoring, data.line_restoring);
}

Status store_restoring(int body) {
    Weight weight;
    if (LOGCOM(Option::mass_known)) {
        std::array<real, 4> record;
        if (Status s = PGHYD(Get::record, Record::body_mass, {body}, record); !s.done()) return s;
        weight = {record[0], {{record[1], record[2], record[3]}}};
    }
    HydrostaticData data;
    if (Status s = collect(body, data); !s.done()) return s;
    const Mat6 water = hydrostatic_restoring(data, weight);
    Mat6 total = water + data.line_restoring;
    if (LOGCOM(Option::dump)) print_restoring(body, water, total);
    if (body == 1) {
        if (LOGCOM(Option::restoring_given)) add_given_matrix(total);
        if (LOGCOM(Option::matrix_file) && LOGCOM(Option::dump))
            if (Status s = print_matrix_file(); !s.done()) return s;
        if (Status s = store_options(data, water, total); !s.done()) return s;
    }
    const Vec3 centre = centre_of_buoyancy(data);
    const std::array<real, 5> buoyancy{data.volume, centre[0], centre[1], centre[2], data.waterplane[0]};
    if (Status s = PGHYD(Put::create, Record::restoring, {body, body}, water.values()); !s.done()) return s;
    return PGHYD(Put::create, Record::body_buoyancy, {body}, buoyancy);
}

}  // namespace

Status RESTDT() {
    const Trace trace("RESTDT");
    for (int body = 1; body <= INTCOM(Integer::bodies); ++body)
        if (Status s = store_restoring(body); !s.done()) return frame::called_from("RESTDT", s);
    return {};
}

}  // namespace korva
