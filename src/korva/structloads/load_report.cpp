#include "korva/structloads/load_report.h"

#include <algorithm>

#include "frame/messages.h"
#include "korva/store/complex_vectors.h"
#include "korva/store/options.h"
#include "korva/store/report.h"
#include "korva/store/run_data.h"
#include "korva/structloads/input_axes.h"
#include "numerics/dense.h"

namespace korva {

namespace {

const std::string rule = std::string(6, ' ') + std::string(113, '-');

void print_head() {
    records::File& file = print_file();
    empty_lines(3);
    file.write("(A)", "1");
    file.write("(A)", " 5.1.1  DETAILED REPORT OF DYNAMIC LOADS WRITTEN TO THE LOADS INTERFACE FILE");
    file.write("(A)", " " + std::string(75, '-'));
    empty_lines(2);
    file.write("(A)", " EXPLANATION:");
    empty_lines(1);
    const std::string margin(37, ' ');
    const std::string lines[] = {
        " - Pressure loads on panels          Reports the sum of pressure loads on  the panel model.",
        "",
        " - Pressure loads on shell/solid     Reports the sum of finite element loads transferred to the shell/solid "
        "part",
        "   elements                          of the structural model.",
        "",
        " - Line and nodal loads              Reports the sum of loads on the structural model from 2D Morison "
        "elements,",
        margin + "3D Morison elements and Pressure area elements.",
        "",
        " - Restoring loads                   Reports the sum of loads from anchor elements and TLP mooring elements.",
        "",
        " - Inertia loads                     Reports the product of global mass times the rigid body acceleration "
        "vector.",
        "",
        " - Rigid body acc.                   Reports the rigid body acceleration found from the motion analysis in "
        "korva.",
        "",
        " - Corrections to inertia loads      Reports the product of global mass times the correction acceleration "
        "vector.",
        margin + "This corrected acceleration vectror is found from the inertia relief calculation.",
        "",
        ""};
    for (const std::string& line : lines) file.write("(5X,A)", line);
}

/// A pair of lines: real and imaginary parts.
void print_load(std::string first, std::string second, const Vec6c& load) {
    first.resize(35, ' ');
    second.resize(35, ' ');
    print_file().write("(6X,A,A,1P,6E12.4)", first, ":  RE ", real_part(load));
    print_file().write("(6X,A,A,1P,6E12.4)", second, ":  IM ", imaginary_part(load));
}

void print_rule() { print_file().write("(A)", rule); }

/// One wave and heading.
class Balance {
public:
    Balance(const Mat6& mass, const Mat6& inverse, const WaveCase& at)
        : mass_(as<cplx>(mass)), inverse_(as<cplx>(inverse)), at_(at) {}

    Status read() {
        omega_ = ARRCOM(RealRow::frequencies)[at_.wave];
        if (Status s = PGHYD(Get::record, Record::motions, {at_.wave + 1, at_.heading + 1, 1}, reals(motion_));
            !s.done())
            return s;
        const real length = REACOM(Real::length);
        for (int i = 3; i < 6; ++i) motion_[i] /= length;
        // With relief the turning of the weight reaches the load files together with the corrections, but is none.
        const bool weight_turns = LOGCOM(Option::gravity_in_accelerations) || LOGCOM(Option::inertia_relief);
        const real g = weight_turns ? REACOM(Real::gravity) : 0;
        const Vec3c zero = PNTACC(motion_, {}, omega_, {{0, 0, -g}});
        for (int i = 0; i < 6; ++i) acceleration_[i] = i < 3 ? zero[i] : -omega_ * omega_ * motion_[i];
        // What the members weigh has its inertia in their own loads.
        if (!LOGCOM(Option::mass_from_morison)) inertia_ = mass_ * acceleration_;
        return {};
    }

    void add_loads(const WrittenLoads& loads) {
        const WaveLine wave(at_);
        empty_lines(3);
        records::File& file = print_file();
        file.write("(A,F9.3)", "   WAVE LENGHT      =", wave.length);
        file.write("(A,F9.3)", "   WAVE PERIOD      =", wave.period);
        file.write("(A,F9.3)", "   HEADING ANGLE    =", wave.heading);
        file.write("(52X,A)", "F1          F2          F3          F4          F5          F6");
        if (LOGCOM(Option::shell_load_files)) {
            print_load("Pressure loads on panels", "", of_unit_wave(loads.panels.at(at_)));
            print_rule();
            add("Pressure loads on shell/solid", "elements", of_unit_wave(loads.shells.at(at_)));
        }
        if (LOGCOM(Option::beam_load_files) && LOGCOM(Option::members_from_model)) {
            const Vec6c moorings = loads.members.moorings.at(at_);
            add("Line and nodal loads", "", loads.members.all.at(at_) - moorings);
            if (LOGCOM(Option::motions_wanted)) add("Restoring loads", "", moorings);
        }
        if (LOGCOM(Option::motions_wanted)) print_load("Inertia loads", "", -inertia_);
    }

    void print_sum() const {
        print_rule();
        print_load("Sum of loads on the structural", "model", external_ - inertia_);
        print_rule();
    }

    /// The accelerations that balance the loads, and the motions that go with them.
    Status relieve() const {
        const Vec6c correction = inverse_ * (external_ - inertia_), corrected = acceleration_ + correction;
        print_load("Corrections to inertia loads", "", -(mass_ * correction));
        print_rule();
        print_load("Sum of loads on the structural", "model", external_ - inertia_ - mass_ * correction);
        print_rule();
        print_load("Rigid body acc.", "", acceleration_);
        print_load("Corrections to rigid body acc.", "", correction);
        print_percentages(correction);
        print_rule();
        Vec6c motion;
        for (int i = 0; i < 6; ++i)
            motion[i] = corrected[i] * ((i < 3 ? -1 : -REACOM(Real::length)) / (omega_ * omega_));
        return PGHYD(Put::rewrite, Record::relieved_motions, {at_.wave + 1, at_.heading + 1, 1}, reals(motion));
    }

private:
    Fixed<cplx, 6, 6> mass_, inverse_;
    WaveCase at_;
    real omega_ = 0;
    Vec6c motion_, acceleration_, inertia_, external_;

    void add(const char* first, const char* second, const Vec6c& load) {
        print_load(first, second, load);
        external_ += load;
    }

    /// Sums in time steps are those of the wave's own amplitude.
    Vec6c of_unit_wave(const Vec6c& sum) const {
        return ARRCOM(RealRow::phase_angles).empty() ? sum : cplx(1 / ARRCOM(RealRow::amplitudes)[at_.wave]) * sum;
    }

    void print_percentages(const Vec6c& correction) const {
        const auto arm = [](int i) { return i < 3 ? 1 : REACOM(Real::length); };
        real largest = 0, worst = 0;
        for (int i = 0; i < 6; ++i)
            largest = std::max(
                {largest, arm(i) * std::abs(acceleration_[i].real()), arm(i) * std::abs(acceleration_[i].imag())});
        std::array<real, 6> re{}, im{};
        for (int i = 0; i < 6 && largest > 0; ++i) {
            re[i] = 100 * arm(i) * correction[i].real() / largest;
            im[i] = 100 * arm(i) * correction[i].imag() / largest;
            worst = std::max({worst, std::abs(re[i]), std::abs(im[i])});
        }
        const bool exceeds = worst >= 1;
        print_file().write("(A,6F12.5,A)", "      Corrections to rigid body acc.     :  RE", re,
                           exceeds ? " ***Exceeds" : "");
        print_file().write("(A,6F12.5,A)", "      in percent (a_cor/a_rigid_max)*100 :  IM", im,
                           exceeds ? " *** 1%" : "");
    }
};

Status failed(const char* from, Status status) {
    return frame::refused({std::string("SUMMAC: Error from ") + from + ", IERR = $$$$"}, {status.code});
}

/// Whether the body has inertia about each axis through its centre of gravity: else nothing balances a moment, and the
/// inverse is made of rounding errors.
bool has_inertia(const Mat6& mass, const Mat6& inverse) {
    for (int i = 0; i < 6; ++i)
        if (!(std::abs(mass(i, i) * inverse(i, i)) < 1e4f)) return false;
    return true;
}

Status report(const WrittenLoads& loads) {
    print_head();
    Mat6 mass, inverse;
    if (Status s = PGHYD(Get::record, Record::mass_matrices, {1, 1}, mass.values()); !s.done())
        return failed("PGHYD", s);
    const real m = REACOM(Real::density) * REACOM(Real::displacement), length = REACOM(Real::length);
    numerics::SCLBLK(mass, m, m * length, m * length * length);
    const bool relief = LOGCOM(Option::inertia_relief);
    if (relief) {
        const Status s = numerics::MATINV({mass.a.data(), 6, 6}, {inverse.a.data(), 6, 6});
        if (!s.done() || !has_inertia(mass, inverse)) {
            frame::MSGPUT("INERTIA RELIEF NEEDS INERTIA ABOUT THE CENTRE OF GRAVITY. CHECK THE MASS DATA:");
            frame::MSGPUT("RADII OF GYRATION ARE MEANT ABOUT THE ORIGIN OF THE BODY, SO THEY HAVE TO BE");
            frame::MSGPUT("LARGER THAN THE DISTANCE OF THE CENTRE OF GRAVITY FROM EACH AXIS.");
            return failed("MATINV", {-1});
        }
    }
    const int headings = std::max(INTCOM(Integer::headings), 1), waves = int(ARRCOM(RealRow::frequencies).size());
    for (WaveCase at; at.heading < headings; ++at.heading)
        for (at.wave = 0; at.wave < waves; ++at.wave) {
            Balance balance(mass, inverse, at);
            if (Status s = balance.read(); !s.done()) return failed("PGHYD", s);
            balance.add_loads(loads);
            if (!relief)
                balance.print_sum();
            else if (Status s = balance.relieve(); !s.done())
                return failed("PGHYD", s);
        }
    return {};
}

}  // namespace

bool loads_can_balance() {
    return !LOGCOM(Option::fixed) && !LOGCOM(Option::time_steps) && LOGCOM(Option::motions_wanted) &&
           LOADCD(INTCOM(Integer::load_symmetry_x), INTCOM(Integer::load_symmetry_y)) == 0 &&
           load_case_code() != LoadCaseCode::static_only;
}

Status SUMMAC(const WrittenLoads& loads) {
    const Trace trace("SUMMAC");
    const bool wanted = LOGCOM(Option::inertia_relief) || !LOGCOM(Option::gravity_in_accelerations) ||
                        LOGCOM(Option::print_distributions);
    const Status status = wanted && loads_can_balance() ? report(loads) : Status{};
    if (status.failed()) return status;
    empty_lines(1);
    print_file().write("(A)", "1");
    return {};
}

}  // namespace korva
