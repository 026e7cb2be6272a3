/*
 * Collects the mass of body 1 from a model, from the input, or from both, and adds the two. The
 * total is stored as the mass of body 1, and the sections get the mass beyond their cuts if a
 * finite-element model supplied it. At the end each body gets a short record of mass and centre,
 * which for the other bodies comes from their own stored matrices. MASDAT runs these steps in a
 * fixed order, because the cuts must be known before the model is weighed.
 */
#include "korva/input/mass_input.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "base/modes.h"
#include "frame/messages.h"
#include "korva/femass/mass_matrix.h"
#include "korva/input/check_report.h"
#include "korva/input/mass_from_model.h"
#include "korva/input/steps.h"
#include "korva/store/body_axes.h"
#include "korva/store/options.h"
#include "korva/store/report.h"
#include "korva/store/run_data.h"

namespace korva {

using namespace modes;

Status GINMAS(MassProperties& mass) {
    const Trace trace("GINMAS");
    const std::span<const real> given = ARRCOM(RealRow::direct_mass);
    // The row holds the centre at 0 to 2, radii at 3 to 5, products at 6 to 8 and the mass at 9,
    // so a shorter one can't be used.
    if (given.size() < 10) return frame::called_from(" GINMAS", {-1});
    // Must come before the matrix is filled: the coupling terms below use the centre in body axes,
    // not as the input gives it.
    mass.centre = TRFBD1(vector_at(given, 0));
    // Radii of gyration and products of inertia over the mass, about the origin of the body.
    const Vec3 radius = vector_at(given, 3), product = vector_at(given, 6);
    const real m = given[9];

    Mat6& a = mass.matrix = {};
    for (int i = 0; i < 3; ++i) {
        a(i, i) = m;
        // A radius of gyration squared times the mass is a moment of inertia: 1000 with a radius
        // of 10 gives 100000.
        a(i + 3, i + 3) = m * radius[i] * radius[i];
    }
    // Products of inertia stand in the matrix with a minus sign. Only one entry of each symmetric
    // pair is set here.
    a(roll, pitch) = -m * product[0];
    a(roll, yaw) = -m * product[1];
    a(pitch, yaw) = -m * product[2];
    // Coupling of forces and rotations, mass times a lever. With a mass of 1000 and the centre at
    // (2, 0, 5), sway-yaw is 2000, heave-roll 0 and surge-pitch 5000.
    a(sway, yaw) = m * mass.centre[0];
    a(heave, roll) = m * mass.centre[1];
    a(surge, pitch) = m * mass.centre[2];
    MASTRF(a, {}, {});  // fills in what follows from these
    return {};
}

namespace {

// Print -------------------------------------------------------------------------------------------------------------

void print_triangle(const Mat6& m) {
    for (int i = 0; i < 6; ++i) {
        // Each row starts 12 blanks further in, the width of one number, so that columns stay
        // aligned without the lower triangle. The third row starts after 29 blanks.
        std::string line(5 + 12 * i, ' ');
        for (int j = i; j < 6; ++j) line += records::format("(E12.4)", m(i, j));
        print_file().write("(A)", line);
    }
}

void print_mass(std::string_view heading, const MassProperties& mass) {
    title(heading);
    const Vec3 centre = TRFIN1(mass.centre);
    print_file().write("(A,3E12.4)", "     CENTRE OF GRAVITY : (XG,YG,ZG)      ", centre[0], centre[1], centre[2]);
    title("    (INPUT COORDINATE SYSTEM.)");
    empty_lines(1);
    print_triangle(mass.matrix);
}

// Body 1 ------------------------------------------------------------------------------------------------------------

using Sections = std::vector<std::array<real, section::words>>;

/// A cut in the input axes of a model.
numerics::SymmetryPlane cut_of(const std::array<real, section::words>& record, Model axes) {
    return {TRFINC(1, axes, vector_at(record, section::point)),
            turn_to_input(axes, vector_at(record, section::normal))};
}

/// Mass from a model, with that of the sides of all cuts when the model is of finite elements.
Status computed_mass(const Sections& sections, MassProperties& mass, std::vector<MassProperties>& parts,
                     Findings& found) {
    // Only this branch fills parts. With the Morison model they stay empty, and store_sections
    // then leaves the section records as they are.
    const bool elements = LOGCOM(Option::mass_from_elements);
    if (elements) {
        title("    THE GLOBAL MASS MATRIX IS GENERATED FROM THE MASS MODEL.");
        title("    THE FOLLOWING INPUT INTERFACE FILES FOR THE MASS MODEL ARE READ:");
        std::vector<numerics::SymmetryPlane> cuts;
        for (const auto& section : sections) cuts.push_back(cut_of(section, axes_of(Model::mass)));
        if (Status s = MASINF(cuts, mass, parts, found); s.failed()) return s;
        title("    THE GLOBAL MASS DATA ARE CALCULATED BY A CONSISTENT MASS FORMULATION FOR EACH ELEMENT.");
    } else {
        title("    DISTRIBUTED MASS FORMULATION (AS SPECIFIED ON THE MORISON MODEL) IS USED.");
        title(
            "    THE GLOBAL MASS DATA IS CALCULATED BY LUMPING THE MASS IN THE CENTRE OF GRAVITY OF EACH SUBELEMENT.");
        if (Status s = MASMOR(mass); s.failed()) return s;
    }
    // Written as a negation so that a mass that is not a number is caught along with zero and
    // negative ones. It is a warning only, and the run goes on.
    if (!(mass.matrix(0, 0) > 0))
        issue_warning(found, {elements ? "WARNING, TOTAL MASS OF MASS MODEL IS ZERO."
                                       : "WARNING, TOTAL MASS OF MORISON MODEL IS ZERO."});
    if (!LOGCOM(Option::dump)) return {};
    print_mass("    MOMENTS OF INERTIA ARE CALCULATED RELATIVE TO ORIGIN OFTHE GLOBAL COORDINATE SYSTEM:", mass);
    if (LOGCOM(Option::reference_point)) {
        title("    MOMENTS OF INERTIA CALCULATED RELATIVE TO MOTION REFERENCE POINT SYSTEM:");
        print_triangle(TRMX66(Form::dimensional, mass.matrix));
    }
    return {};
}

/// Mass from the input, as values or as a matrix that is stored already.
Status given_mass(MassProperties& mass, bool as_matrix, Findings& found) {
    if (as_matrix) {
        if (Status s = PGHYD(Get::record, Record::mass_matrices, {1, 1}, mass.matrix.values()); !s.done()) return s;
        // The record holds nothing but the matrix, so the centre is worked out from its coupling
        // terms.
        mass.centre = centre_of_gravity(mass.matrix);
    } else {
        title("    INPUT GLOBAL MASS DATA ARE GIVEN.");
        if (Status s = GINMAS(mass); s.failed()) return s;
    }
    if (!(mass.matrix(0, 0) > 0)) issue_warning(found, {"WARNING, TOTAL INPUT MASS IS ZERO."});
    if (LOGCOM(Option::dump)) print_mass("    INPUT GLOBAL MASS DATA:", mass);
    return {};
}

// Matrices about the same origin can simply be added, but centres must be weighted by mass: 3000
// at x = 10 and 1000 at x = 2 give 0.75 * 10 + 0.25 * 2 = 8. Without a positive total there is
// nothing to divide by, and the centre keeps its initial value.
MassProperties sum(const MassProperties& a, const MassProperties& b) {
    MassProperties total;
    total.matrix = a.matrix + b.matrix;
    if (const real m = total.matrix(0, 0); m > 0)
        total.centre = (a.matrix(0, 0) / m) * a.centre + (b.matrix(0, 0) / m) * b.centre;
    return total;
}

Status store_body_1(const MassProperties& mass, bool matrix_given) {
    if (!matrix_given)
        if (Status s = PGHYD(Put::create, Record::mass_matrices, {1, 1}, mass.matrix.values()); !s.done()) return s;
    if (Status s = INREAC(Real::mass, mass.matrix(0, 0)); !s.done()) return s;
    if (Status s = INAR3C(Vector::gravity, mass.centre); !s.done()) return s;
    return INMATC(Matrix66::mass, mass.matrix);
}

// Sections and the other bodies -------------------------------------------------------------------------------------

Status read_sections(Sections& sections) {
    sections.resize(INTCOM(Integer::sections));
    // Records are numbered from 1, the vector from 0.
    for (std::size_t i = 0; i < sections.size(); ++i)
        if (Status s = PGHYD(Get::record, Record::sections, {int(i) + 1}, sections[i]); !s.done()) return s;
    return {};
}

void print_section(const std::array<real, section::words>& record, int number) {
    print_file().write("Sectional mass matrix for section ", number);
    const numerics::SymmetryPlane cut = cut_of(record, Model::panels);  // as the input gives it
    // Only a cut across the x axis gets a line that tells its place. A component of 0.9999 rounds
    // to 1 and prints "X > "; a cut across y rounds to 0 and prints none.
    const real direction = std::round(cut.normal[0]);
    if (direction == 1 || direction == -1)
        print_file().write(std::string(direction > 0 ? "X > " : "X < "), cut.point[0]);
    Mat6 matrix;
    std::copy_n(record.begin() + section::mass, 36, matrix.a.begin());
    print_triangle(matrix);
}

/// Gives each section the mass on its side, where the mass model tells it.
Status store_sections(Sections& sections, const std::vector<MassProperties>& parts) {
    for (std::size_t i = 0; i < sections.size(); ++i) {
        // Parts are either empty or as many as the sections. The record is rewritten before the
        // dump, so that the print shows the new mass.
        if (i < parts.size()) {
            std::ranges::copy(parts[i].centre.a, sections[i].begin() + section::gravity);
            std::ranges::copy(parts[i].matrix.a, sections[i].begin() + section::mass);
            if (Status s = PGHYD(Put::rewrite, Record::sections, {int(i) + 1}, sections[i]); !s.done()) return s;
        }
        if (LOGCOM(Option::dump)) print_section(sections[i], int(i) + 1);
    }
    return {};
}

Status store_masses(const MassProperties& first) {
    for (int b = 1; b <= INTCOM(Integer::bodies); ++b) {
        MassProperties mass = first;
        if (b > 1) {
            // The length is asked before reading, so that a missing matrix stops the run with a
            // message that names the body.
            if (stored_length(Record::mass_matrices, {b, b}) == 0)
                return frame::refused({"NO MASS MATRIX IS GIVEN FOR BODY $$$$."}, {b});
            if (Status s = PGHYD(Get::record, Record::mass_matrices, {b, b}, mass.matrix.values()); !s.done()) return s;
            mass.centre = centre_of_gravity(mass.matrix);
        }
        // Four words for each body: the mass, then the centre in x, y, z.
        const std::array<real, 4> record{mass.matrix(0, 0), mass.centre[0], mass.centre[1], mass.centre[2]};
        if (Status s = PGHYD(Put::create, Record::body_mass, {b}, record); !s.done()) return s;
    }
    return {};
}

Status collect_masses(Findings& found) {
    Sections sections;
    if (Status s = read_sections(sections); !s.done()) return s;
    MassProperties computed, given;
    std::vector<MassProperties> parts;
    if (LOGCOM(Option::mass_from_model))
        if (Status s = computed_mass(sections, computed, parts, found); s.failed()) return s;
    // Has to be asked before store_body_1, which creates this very record when there is none;
    // afterwards the answer would be yes in any case.
    const bool matrix_given = stored_length(Record::mass_matrices, {1, 1}) > 0;
    if (LOGCOM(Option::mass_given))
        if (Status s = given_mass(given, matrix_given, found); s.failed()) return s;

    // A source that isn't wanted was never filled, so it adds nothing and the sum needs no cases.
    const MassProperties total = sum(given, computed);
    if (LOGCOM(Option::dump) && LOGCOM(Option::mass_given))
        print_mass("    TOTAL GLOBAL MASS DATA USED IN THE CALCULATIONS:", total);
    if (Status s = store_body_1(total, matrix_given); !s.done()) return s;
    if (Status s = store_sections(sections, parts); !s.done()) return s;
    return store_masses(total);
}

}  // namespace

// Runs the whole collection and adds its own name to the status of whatever step did not finish.
Status MASDAT(Findings& found) {
    const Trace trace("MASDAT");
    const Status status = collect_masses(found);
    return status.done() ? status : frame::called_from(" MASDAT", status);
}

}  // namespace korva
