// Mean drift forces. By momentum there are three for all bodies together, by pressure six for each body; the moments
// among these stand once more without the terms of the translations, under their mode number with a minus. Behind the
// forces by momentum stands the damping of a slow drift, where it is known.
#include "vizuv/output/table.h"
#include "vizuv/output/writers.h"

namespace vizuv {

namespace {

constexpr const char* one_column = "(I6,1P,E15.5,I13)";

/// `write` puts the value of a mode on the numeric file.
template <class Write>
void write_momentum_drift(Table& table, std::span<const cplx> force, Write write) {
    constexpr std::array modes{1, 2, 6};
    for (std::size_t r = 0; r < modes.size(); ++r) {
        const numerics::Amplitude a = write(modes[r], force[r]);
        table.write(one_column, modes[r], a.modulus, a.degrees);
    }
}

/// A body that is held has no translations, and its moments stand once.
template <class Write>
void write_body_drift(Table& table, int first_mode, std::span<const cplx> force, std::span<const cplx> moment,
                      Write write) {
    std::array<numerics::Amplitude, 6> all;
    for (int i = 0; i < 6; ++i) all[i] = write(first_mode + i, force[i]);
    for (int i = 0; i < 6; ++i) {
        const auto& [modulus, phase, degrees] = all[i];
        if (i < 3 || moment.empty()) {
            table.write(one_column, first_mode + i, modulus, degrees);
        } else {
            const numerics::Amplitude a = write(-(first_mode + i), moment[i - 3]);
            table.write("(I6,1P,2(E15.5,I13))", first_mode + i, modulus, degrees, a.modulus, a.degrees);
        }
    }
}

/// `column` is that of the pair of headings.
void write_damping(Run& run, const core::Wave& wave, const DriftDamping& drift, const HeadingPair& pair,
                   std::int64_t column, Table& table) {
    constexpr std::array modes{1, 2, 6};
    const std::vector<core::Heading> headings = result_columns(run.headings);
    const real first = headings[pair.first].degrees, second = headings[pair.second].degrees;
    table.write("(/'    IJ    Mod[B(I,J)]  Pha[B(I,J)]')");
    for (int i = 0; i < 3; ++i)
        for (int j = 0; j < 3; ++j) {
            const auto a = run.numeric.result(Numeric::drift_damping, drift.damping(3 * i + j, column), wave.period,
                                              first, second, modes[i], modes[j]);
            table.write("(I5,I1,1P,E15.5,I13)", modes[i], modes[j], a.modulus, a.degrees);
        }
    if (pair.first != pair.second) return;
    std::array<real, 4> W;
    for (int i = 0; i < 4; ++i) W[i] = drift.energy(i, pair.first);
    run.numeric.line(Numeric::energy_flux, wave.period, first, W);
    table.write("(/'     Energy flux:  W0            W1U           W1V           W1O')");
    table.write("(6X,4(E15.5))", W);
}

}  // namespace

void OUTDRF(Run& run, const core::Wave& wave, Option method, const DriftForces& drift, const DriftDamping* damping) {
    const bool by_pressure = method == Option::pressure_drift, two_columns = by_pressure && run.model.radiation();
    const Numeric file = by_pressure ? Numeric::pressure_drift : Numeric::momentum_drift;
    const std::vector<core::Heading> headings = result_columns(run.headings);

    Table table(run, method);
    table.write("(//A)", by_pressure ? " SURGE, SWAY, HEAVE, ROLL, PITCH & YAW DRIFT FORCES (Pressure Integration)"
                                     : " SURGE, SWAY & YAW DRIFT FORCES (Momentum Conservation)");
    std::int64_t column = 0;
    for (const HeadingPair& pair : heading_pairs(run.control.options[method], int(headings.size()))) {
        const real first = headings[pair.first].degrees;
        const real second = headings[pair.second].degrees;
        if (run.model.diffraction())
            table.write("(A,2(I5,5X))", " Wave Heading (deg) :  ", nearest(first), nearest(second));
        table.write("(A)", two_columns ? "     I      Mod[F(I)]    Pha[F(I)]      Mod[F(I)]    Pha[F(I)]"
                                       : "     I      Mod[F(I)]    Pha[F(I)]");

        const auto write = [&](int mode, cplx value) {
            return run.numeric.result(file, value, wave.period, first, second, mode);
        };
        const std::span<const cplx> force = drift.force.col(column);
        if (!by_pressure) write_momentum_drift(table, force, write);
        for (std::size_t b = 0; by_pressure && b < run.model.bodies.size(); ++b) {
            const std::span<const cplx> moment =
                two_columns ? drift.moment.col(column).subspan(3 * b, 3) : std::span<const cplx>();
            write_body_drift(table, 6 * int(b) + 1, force.subspan(6 * b, 6), moment, write);
        }
        if (damping) write_damping(run, wave, *damping, pair, column, table);
        table.end_block();
        ++column;
    }
}

}  // namespace vizuv
