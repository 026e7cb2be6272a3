/*
 * Compares the mean drift that DRFMOM finds from momentum with the one that DRFPRS finds from
 * pressure, and both with the known drift of a fixed cylinder. Each test builds a Cylinder, which
 * brings the model and the solutions that the methods take. The last test feeds DRFMOM potentials
 * without order and looks in the log for the warning about convergence.
 */
#include "vizuv/drift/momentum_drift.h"

#include <gtest/gtest.h>

#include "core/run_log.h"
#include "support/scratch_directory.h"
#include "vizuv/cylinder.h"
#include "vizuv/drift/quadratic_force.h"

namespace vizuv {
namespace {

DriftForces by_pressure(const Cylinder& c, int option) {
    return DRFPRS(c.model, WLPREP(c.model, {}), {c.wave().K, c.flow, {}}, option);
}

TEST(MeanDrift, OfAFixedCylinderIsTheKnownOne) {
    for (const real k0 : {0.5f, 1.f, 2.f}) {
        const double force = cylinder_drift(k0, 1);
        const Cylinder c(true, {}, {core::Heading(0)}, k0);
        const DriftForces far = DRFMOM(c.model, c.wave(), c.solutions, {}, 1), near = by_pressure(c, 1);
        EXPECT_NEAR(far.force(0, 0).real(), force, 5e-3 * force) << k0;
        EXPECT_NEAR(near.force(0, 0).real(), force, 5e-3 * force) << k0;
        for (int i = 0; i < 3; ++i) EXPECT_NEAR(far.force(i, 0).imag(), 0, 1e-5) << k0;
    }
}

TEST(MeanDrift, IsTheSameInEveryUnitOfLength) {
    // Drift over radius must come out alike for 0.003 and 1, so a limit or step inside the method
    // that is an absolute length would show here.
    const auto force = [](real radius) {
        const Cylinder c(true, {}, {core::Heading(0)}, 3, radius);
        return DRFMOM(c.model, c.wave(), c.solutions, {}, 1).force(0, 0).real() / radius;
    };
    EXPECT_NEAR(force(0.003f), force(1), 1e-5);
}

// Both methods find the same, also for waves that come from two sides at once. Off the origin there is a yaw moment.
TEST(MeanDrift, HasNoOtherMomentumThanThePressureGives) {
    const Cylinder c(false, {{1.5f, -0.7f, 0}}, {core::Heading(30), core::Heading(110), core::Heading(-75)}, 1);
    const DriftForces far = DRFMOM(c.model, c.wave(), c.solutions, {}, 2), near = by_pressure(c, 2);
    // Three headings make 3 * 4 / 2 = 6 pairs, those of a heading with itself included.
    ASSERT_EQ(far.force.cols(), 6);
    for (int p = 0; p < 6; ++p) {
        // Momentum gives two level forces and the yaw moment; these stand in rows 0, 1 and 5 of
        // the six that pressure gives.
        const int row[] = {0, 1, 5};
        for (int i = 0; i < 3; ++i) EXPECT_LT(std::abs(far.force(i, p) - near.force(row[i], p)), 5e-3) << p << ' ' << i;
    }
}

TEST(MeanDrift, TellsWhichPairsHaveNotConverged) {
    Cylinder c(false, {}, {core::Heading(0), core::Heading(90)}, 1);
    // Potentials without any order need as many directions as there can be: 2600 for the first wave.
    real phase = 0;
    // Each potential has modulus 1 and a phase made from the one before: 1, 2.7, 5.59 and so on,
    // kept below 100 by fmod. The sequence is the same in each run.
    for (cplx& phi : c.solutions.diffraction.potential.values())
        phi = std::polar(real(1), phase = std::fmod(1.7f * phase + 1, 100.f));
    ScratchDirectory directory;
    for (const real K : {900, 9000}) {
        core::OPNLOG(core::log_unit, "vizuv.log", "RIZEV");
        DRFMOM(c.model, {.period = 1, .K = K, .k0 = K, .depth = -1}, c.solutions, {}, 2);
        EXPECT_TRUE(records::unit(core::log_unit).close());
        const std::string text = file_text("vizuv.log"),
                          told = "  WARNING -- no convergence in momentum Mz for headings I=1\n\n\n" +
                                 std::string(52, ' ') + "and J=2\n";
        // The warning must be there for K = 9000 and must be absent for K = 900.
        EXPECT_EQ(text.find(told) != text.npos, K > 900) << text;
    }
}

}  // namespace
}  // namespace vizuv
