/*
 * Prints six-component forces and motions, either as complex amplitudes or as values at phase
 * angles. PCVECT goes through the bodies and print_vector picks a reader by stored form; both
 * readers move the vectors to the reference point before printing. Amplitudes go to PRCVEC, which
 * hands over to PRDVEC when it is given phase angles, while stored steps go to PRDVEC directly.
 * The tables share the line count of the page: each asks for room before its title and then adds
 * the lines it has written.
 */
#include "korva/results/vector_tables.h"

#include <complex>
#include <string>
#include <vector>

#include "frame/messages.h"
#include "frame/texts.h"
#include "korva/results/complex_columns.h"
#include "korva/results/reference_point.h"
#include "korva/store/angles.h"
#include "korva/store/options.h"
#include "korva/store/report.h"
#include "numerics/complex_amplitudes.h"

namespace korva {

namespace {

Status print_amplitudes(Page& page, Record type, Keys keys, std::string_view title, Vector6 kind) {
    Vec6c vector;
    if (Status s = PGHYD(Get::record, type, keys, reals(vector)); s.failed()) return s;
    // Moving to another point changes the translations of a motion but the moments of a force, so
    // the two kinds need different functions.
    vector =
        kind == Vector6::motion ? motion_at_reference(Form::stored, vector) : force_at_reference(Form::stored, vector);
    // The stored values are for unit waves. With an amplitude of 2 and a length of 100 they are
    // multiplied by 0.02. Waves count from 1 on the page, hence the - 1.
    if (!LOGCOM(Option::complex_results)) vector *= ARRCOM(RealRow::amplitudes)[page.wave - 1] / REACOM(Real::length);
    return PRCVEC(page, title, kind, vector, result_phases());
}

Status print_steps(Page& page, Record type, Keys keys, std::string_view title, Vector6 kind) {
    const std::span<const real> degrees = ARRCOM(RealRow::phase_angles_in_degrees);
    std::vector<Vec6> forces(degrees.size());
    // One read fills all steps, which needs the vectors to lie in memory as consecutive groups of
    // six reals.
    const std::span<real> values(forces.data()->a.data(), 6 * forces.size());
    if (Status s = PGHYD(Get::record, type, keys, values); s.failed()) return s;
    for (Vec6& force : forces) force = force_at_reference(Form::stored, force);
    return PRDVEC(page, title, kind, forces, degrees);
}

}  // namespace

Status print_vector(Page& page, Record type, Keys keys, Stored form, std::string_view title, Vector6 kind) {
    return (form == Stored::steps ? print_steps : print_amplitudes)(page, type, keys, title, kind);
}

Status PCVECT(Page& page, Record type, Stored form, std::string_view title, Vector6 kind) {
    const int bodies = INTCOM(Integer::bodies);
    for (int body = 1; body <= bodies; ++body) {
        const Keys keys{page.wave, page.heading, body};
        // A body without a record is passed over and is no failure.
        if (stored_length(type, keys) == 0) continue;
        std::string name(frame::trimmed(title));
        if (bodies > 1) name += records::format("(A,I3)", " FOR BODY", body);
        if (Status s = print_vector(page, type, keys, form, name, kind); s.failed())
            return frame::called_from("PMATRX", s);  // the name under which users know failures of both tables
    }
    return {};
}

Status PRCVEC(Page& page, std::string_view title, Vector6 kind, const Vec6c& vector, std::span<const real> phases) {
    if (!phases.empty()) {
        std::vector<Vec6> steps(phases.size());
        std::vector<real> values(phases.size()), degrees(phases.begin(), phases.end());
        for (int d = 0; d < 6; ++d) {
            // CXREAL gives one component at all phases, while PRDVEC wants all components of one
            // phase, so the values are turned round here.
            numerics::CXREAL(vector[d], phases, values);
            for (std::size_t k = 0; k < phases.size(); ++k) steps[k][d] = values[k];
        }
        // The phases come in radians, as CXREAL takes them, but PRDVEC prints its angles
        // unchanged.
        for (real& x : degrees) x *= printed_degrees;
        const Status status = PRDVEC(page, title, kind, steps, degrees);
        return status.failed() ? frame::called_from("PRCVEC", status) : status;
    }
    constexpr int lines = 18;
    if (page.needs_header(lines)) PRHEAD(page, page.theory);
    print_title(page, title);
    print_components(vector, char(kind));
    // These 14 lines are what print_components writes with all components shown: a blank line, the
    // heading, and a blank line and a row for each of the six.
    page.lines += lines - 4;
    return {};
}

void print_components(const Vec6c& vector, char letter, std::span<const int> shown) {
    records::File& print = print_file();
    empty_lines(1);
    print.write("(A,A)", "              REAL PART       IMAGINARY PART      ", "ABSOLUTE VALUE  PHASE (DEGREES)    ");
    for (int d = 0; d < 6; ++d) {
        // An empty list shows everything; any other must have six entries.
        if (!shown.empty() && shown[d] == 0) continue;
        const real modulus = real(std::abs(cplxd(vector[d])));
        const real phase = numerics::PHSANG(vector[d].imag(), vector[d].real()) * printed_degrees;
        empty_lines(1);
        // The 0P before F12.2 is needed, because the scale factor of 1P stays in force and would
        // print the phase ten times too large.
        print.write("('    -',A,I1,'-  ',2(1PE16.4),4X,1PE16.4,0PF12.2)", std::string_view(&letter, 1), d + 1,
                    vector[d], modulus, phase);
    }
}

Status PRDVEC(Page& page, std::string_view title, Vector6 kind, std::span<const Vec6> values,
              std::span<const real> degrees) {
    if (degrees.empty())
        return frame::refused({"ERROR IN SUBROUTINE PRDVEC", "      PROGRAM ERROR. NUMBER OF PHASES = 0.0"});
    if (page.needs_header(12)) PRHEAD(page, page.theory);
    print_title(page, title);
    records::File& print = print_file();
    const char letter = char(kind);
    const std::string_view name(&letter, 1);
    std::size_t k = 0;
    for (;;) {
        print.write("(/,'    STEP  PHASE(DEG)  ',6(A,I1,10X))", name, 1, name, 2, name, 3, name, 4, name, 5, name, 6);
        page.lines += 2;
        // A step takes two lines, a blank one and its values. The counter k lives outside the
        // outer loop, so the next page goes on where this one stopped, under a repeated heading.
        // Each value needs its own entry in the angles.
        for (; k < values.size() && page.lines <= lines_per_page - 2; ++k, page.lines += 2)
            print.write("(/,4X,I4,F7.1,5X,6(1PE12.4))", int(k) + 1, degrees[k], values[k]);
        if (k == values.size()) return {};
        // The loop relies on the new page lowering the line count; otherwise no further step would
        // fit and it would not end.
        PRHEAD(page, page.theory);
    }
}

}  // namespace korva
