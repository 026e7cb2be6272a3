/*
 * Checks how COMBIN puts the equations of motion together and how MOTION solves them, with bodies
 * simple enough to solve by hand. float_bodies() fills the store with unit force at frequency 1
 * and zero matrices; a test adds its own terms, and motion_of() combines, solves and reads a
 * motion back. The motion is then force / (restoring - mass + i damping) for an uncoupled mode.
 * Tanks, linearised drag and the roll term in RDQCOM are globals beside the store and have to be
 * set before the call. Tank matrices and the stability of tied bodies are also tested without
 * solving.
 */
#include <numbers>

#include "base/modes.h"
#include "floating_bodies.h"
#include "korva/motions/stability.h"
#include "korva/motions/tank_matrices.h"
#include "korva/store/solved_equations.h"
#include "korva/subprograms/tank_results.h"
#include "numerics/rigid_body.h"

namespace korva {
namespace {

using namespace modes;

/// The damping that a motion shows: a body without mass and restoring answers a unit force with 1/(iB).
double damping_in(const Vec6c& motion, Mode mode) { return (cplx(0, -1) / motion[mode]).real() * 1000; }

// A tank whose liquid is as dense as the water, so its matrices enter the sums unscaled.
// Everything else keeps its default.
Tank half_full() {
    Tank tank;
    tank.density = 1;
    return tank;
}

// The shares are 1 for panels, 2 for Morison drag, 4 for given damping, 8 for damping given by
// wave, 16 for the tank and 32 for coupling, together 63. Quadratic roll adds 128 in mode 3.
TEST(Motions, TakeEachDampingOnce) {
    // Each source has a power of two of its own, in thousandths, so a sum tells which ones are in it.
    const struct {
        bool morison;
        int mode;
        bool short_crested;
        // Scales the panel and Morison shares and no others: factor 0 turns 63 into 60.
        real factor;
        double heave, roll;
    } cases[] = {{true, 0, false, 1, 63, 63},  {true, 1, false, 1, 63, 63},  {true, 2, false, 1, 63, 63},
                 {true, 2, true, 1, 63, 63},   {true, 0, false, 0, 60, 60},  {true, 1, false, 0, 60, 60},
                 {true, 2, false, 0, 60, 60},  {true, 3, false, 1, 63, 191}, {false, 0, false, 1, 61, 61},
                 {false, 3, false, 1, 61, 189}};
    for (const auto& c : cases) {
        RunStore run;
        float_bodies(1);
        set(Option::panel_sections);
        put_record(Record::damping, {1, 1, 1}, diagonal(0.001f));
        if (c.morison) {
            set(Option::morison_model);
            for (Record type : {Record::morison_added_mass}) put_record(type, {1}, Mat6{});
            put_record(Record::morison_damping, {1}, diagonal(0.002f));
            Vec6c none;
            put_record(Record::morison_forces, {1, 1}, none);
        }
        // The same 0.002 as in the Morison record, so the sum is 63 whichever of the two the mode
        // takes, and 65 if both were counted.
        linearised_drag = {.short_crested = c.short_crested,
                           .BDRAGF = {diagonal(0.002f)},
                           .BDRAGH = {diagonal(0.002f)},
                           .BDRAGS = {diagonal(0.002f)},
                           .CDLINF = {},
                           .CDLINH = {},
                           .CDLINS = {},
                           .waves = 1,
                           .headings = 1};
        set(Option::damping_given);
        ASSERT_TRUE(INMATC(Matrix66::damping_given, diagonal(0.004f)).done());
        set(Option::damping_given_by_wave);
        put_record(Record::damping_given, {1, 1}, diagonal(0.008f));
        // A matrix file has put damping and stiffness of a leg into what is given for the wave, there without a unit.
        set(Option::matrix_file);
        ASSERT_TRUE(ININTC(Integer::tension_legs, 1).done());
        // With density 1 the mass M is 2, so M g/L = 2 * 16 / 4 = 8 and M sqrt(g/L) = 2 * 2 = 4.
        // The factors of the two SCLBLK calls below follow from these.
        for (const auto& [r, value] :
             {std::pair{Real::displacement, 2.0f}, {Real::gravity, 16.0f}, {Real::length, 4.0f}})
            ASSERT_TRUE(INREAC(r, value).done());
        // The leg accounts for 0.006 of the 0.008 given for the wave. The remaining 0.002 belongs
        // to no place on the body.
        Mat6 stiffness, damping = diagonal(0.006f);
        stiffness(surge, surge) = 0.1f;
        set(Option::restoring_given_by_wave);
        put_record(Record::restoring_given, {1, 1}, stiffness);
        numerics::SCLBLK(stiffness, 8, 32, 128);  // M g/L, and L for each rotation
        numerics::SCLBLK(damping, 4, 16, 64);     // M sqrt(g/L)
        std::vector<real> leg(stiffness.a.begin(), stiffness.a.end());
        leg.insert(leg.end(), damping.a.begin(), damping.a.end());
        put_record(Record::leg_matrices, {1, 1, 1}, leg);
        tanks = {half_full()};
        tank_results.resize(1, 1);
        tank_results.TNKDMT = {diagonal(0.016f)};
        put_record(Record::coupling_damping, {1, 1}, diagonal(0.032f));
        RDQCOM.BNDRD = {0.128f};
        ASSERT_TRUE(ININTC(Integer::drag_linearisation, c.mode).done());
        ASSERT_TRUE(INREAC(Real::damping_factor, c.factor).done());
        const Vec6c motion = motion_of(1);
        EXPECT_NEAR(damping_in(motion, heave), c.heave, 0.01) << c.mode << c.morison;
        EXPECT_NEAR(damping_in(motion, roll), c.roll, 0.05) << c.mode << c.morison;
        // Sections take the water around panels and members, the liquid of tanks and the legs where they are.
        const int placed = 23 + 2 * c.morison;
        const Vec6c unplaced = stored<Vec6c>(Record::unplaced_force, {1, 1});
        // In the first case 63 - 25 = 38 is left: 4 given, 2 given by wave beyond the leg, and 32
        // from coupling. With factor 0 it is 35, because the sections still take the panel and
        // Morison shares in full and the unplaced force has to balance those 3.
        EXPECT_NEAR((cplx(0, 1000) * unplaced[heave] / motion[heave]).real(), c.heave - placed, 0.01) << c.mode;
        EXPECT_NEAR((cplx(0, 1000) * unplaced[roll] / motion[roll]).real(), c.roll - placed, 0.05) << c.mode;
        // The surge stiffness of 0.1 is wholly that of the leg, so nothing of it may be left
        // unplaced.
        EXPECT_NEAR((unplaced[surge] / motion[surge]).real(), 0, 1e-6) << c.mode;
        // The matrices kept here leave out the panels' share, which is 1 times the factor.
        const double without_panels = solved_equations.cases[0].matrices.damping(roll, roll) * 1000;
        EXPECT_NEAR(without_panels, c.roll - c.factor, 0.05) << c.mode << c.morison;
    }
}

TEST(Motions, FeelTheForceOfTheGivenWaveAtEachPhase) {
    RunStore run;
    float_bodies(1);
    put_force(1, {1, 2});
    set(Option::time_steps);
    ASSERT_TRUE(INREAC(Real::length, 10).done());
    // One wave is set, so the first amplitude counts; the 5 would give 0.5 in place of 0.3.
    ASSERT_TRUE(INARRC(RealRow::amplitudes, std::vector<real>{3, 5}).done());
    ASSERT_TRUE(INARRC(RealRow::phase_angles, std::vector<real>{0, std::numbers::pi_v<real> / 2}).done());
    ASSERT_TRUE(COMBIN().done());
    const std::vector<real> steps = stored(Record::total_force, {1, 1, 1});
    // Amplitude over length is 0.3. The force 1 + 2i gives 0.3 * 1 at phase 0, and at pi/2 the
    // real part of i (1 + 2i) is -2, hence -0.6.
    EXPECT_NEAR(steps[surge], 0.3, 1e-6);
    EXPECT_NEAR(steps[6 + surge], -0.6, 1e-6);
}

TEST(Motions, LagTheForceByAQuarterPeriodAtResonance) {
    RunStore run;
    float_bodies(1);
    put_record(Record::mass_matrices, {1, 1}, diagonal(1.5f));
    put_record(Record::added_mass, {1, 1, 1}, diagonal(0.5f));
    put_record(Record::damping, {1, 1, 1}, diagonal(0.25f));
    ASSERT_TRUE(INMATC(Matrix66::restoring, diagonal(2)).done());
    const Vec6c motion = motion_of(1);
    // Restoring 2 cancels mass 1.5 plus added mass 0.5 at frequency 1. What remains is 1 / (0.25i)
    // = -4i, and the eigenvalue is 2 / 2 = 1.
    EXPECT_NEAR(std::abs(motion[heave] - cplx(0, -4)), 0, 1e-4);
    const std::vector<real> eigenvalues = stored(Record::eigenvalues, {1, 1});
    for (real lambda : eigenvalues) EXPECT_NEAR(lambda, 1, 1e-5);
}

TEST(Motions, KnowWhichBodyMovesAndWhichOneFeelsIt) {
    // Damping between the bodies, given or from the panels: body 2 feels body 1, body 1 moves as if it were alone.
    for (bool given : {true, false}) {
        RunStore run;
        float_bodies(2);
        // The factor halves damping from the panels and leaves given coupling alone. Both cases
        // therefore have 1 on each body and 0.5 between them.
        ASSERT_TRUE(INREAC(Real::damping_factor, 0.5f).done());
        for (int b : {1, 2}) put_record(Record::damping, {1, b, b}, diagonal(2));
        if (given)
            put_record(Record::coupling_damping, {1, 2}, diagonal(0.5f));
        else
            put_record(Record::damping, {1, 1, 2}, diagonal(1));
        // Body 1 moves by 1 / i = -i. That puts 0.5 on body 2 against its unit force, so body 2
        // moves by 0.5 / i = -0.5i. The first body index of the record is the one that moves, the
        // second the one that feels it.
        EXPECT_NEAR(std::abs(motion_of(1)[surge] - cplx(0, -1)), 0, 1e-4);
        EXPECT_NEAR(std::abs(motion_of(2)[surge] - cplx(0, -0.5f)), 0, 1e-4);
    }
}

TEST(Motions, AreHeldWhereNoPotentialIsSolved) {
    RunStore run;
    float_bodies(2);
    set(Option::panel_model);
    ASSERT_TRUE(ININTC(Integer::radiation_of_some_modes, 1).done());
    // The fourth mode, roll, is the one without a potential.
    ASSERT_TRUE(INIARC(IntegerRow::modes, std::vector{1, 1, 1, 0, 1, 1}).done());
    Mat6 mass = diagonal(2);
    // The coupling shows whether roll is really held. With roll at zero, sway is 1 / -2 = -0.5; if
    // roll were free, both would be -1.
    mass(sway, roll) = mass(roll, sway) = -1;
    for (int b : {1, 2}) put_record(Record::mass_matrices, {b, b}, mass);
    for (int b : {1, 2}) {
        EXPECT_EQ(motion_of(b)[roll], cplx(0)) << b;
        EXPECT_NEAR(std::abs(motion_of(b)[sway] + 0.5f), 0, 1e-6) << b;
    }
}

TEST(Motions, OfBodiesTiedByStiffSpringsAreThoseOfOne) {
    RunStore run;
    float_bodies(2);
    const real mass[] = {1, 3}, restoring[] = {2, 0.7f}, damping[] = {0.1f, 0.3f};
    const cplx force[] = {{1, 0}, {0.2f, 0.5f}};
    for (int b : {1, 2}) {
        put_record(Record::mass_matrices, {b, b}, diagonal(mass[b - 1]));
        put_record(Record::damping, {1, b, b}, diagonal(damping[b - 1]));
        put_force(b, force[b - 1]);
        // With 1e5 on the diagonal and -1e5 between the bodies, the springs give no force when
        // both move alike, and a very large one when they do not.
        put_record(Record::coupling_restoring, {b, b}, diagonal(1e5f));
    }
    // Body 1 gets its restoring from the common matrix, body 2 from its own record.
    ASSERT_TRUE(INMATC(Matrix66::restoring, diagonal(restoring[0])).done());
    put_record(Record::restoring, {2, 2}, diagonal(restoring[1]));
    put_record(Record::coupling_restoring, {1, 2}, diagonal(-1e5f));
    put_record(Record::coupling_restoring, {2, 1}, diagonal(-1e5f));
    // The pair moves as one body with the sums of force, restoring, mass and damping: (1.2 + 0.5i)
    // / (-1.3 + 0.4i).
    const cplx whole = (force[0] + force[1]) / cplx(restoring[0] + restoring[1] - mass[0] - mass[1], 0.4f);
    for (int b : {1, 2})
        for (cplx x : motion_of(b).a) EXPECT_NEAR(std::abs(x / whole - 1.f), 0, 1e-3);
    // A sum of loads on body 1 takes in what the springs pull.
    const Vec6c pull = stored<Vec6c>(Record::unplaced_force, {1, 1});
    // The total force that body 1 needs to move like this: (2 - 1 + 0.1i) times the motion. Its
    // own force and the pull of the springs have to add up to it.
    const cplx needed = cplx(restoring[0] - mass[0], damping[0]) * whole;
    for (cplx x : pull.a) EXPECT_NEAR(std::abs(force[0] + x - needed), 0, 1e-3);
}

TEST(Motions, OfBodiesTiedTogetherFallOverOnlyWhenTheirSumDoes) {
    const auto water = [](real stiffness) {
        Mat6 m;  // none along the surface
        for (int d : {heave, roll, pitch}) m(d, d) = stiffness;
        m(roll, yaw) = 0.1f;  // out of balance
        return m;
    };
    // Body 1 has -0.2. With 0.5 from body 2 the sum is 0.3 and the pair stays upright; with 0.1 it
    // is -0.1 and the pair falls over, unless the liquid in the tank makes up for it.
    for (const auto& [second, liquid, stays] :
         {std::tuple(0.5f, 0.0f, true), {0.1f, 0.0f, false}, {0.1f, 0.2f, true}}) {
        RunStore run;
        float_bodies(3);
        for (Real r : {Real::length, Real::displacement}) ASSERT_TRUE(INREAC(r, 10).done());
        put_record(Record::restoring, {1, 1}, water(-0.2f));
        put_record(Record::restoring, {2, 2}, water(second));
        // This body is not tied to the others, so its negative restoring must not count in their
        // sum.
        put_record(Record::restoring, {3, 3}, water(-1));  // falls over elsewhere
        tanks = {half_full()};
        tanks[0].restoring = water(liquid);
        // The springs are slightly out of balance: moving both bodies alike leaves 2 - 2.0002 =
        // -0.0002. Along the surface, where water gives no restoring, this must not be taken for
        // falling over.
        for (const int a : {1, 2})
            for (const int b : {1, 2}) put_record(Record::coupling_restoring, {a, b}, diagonal(a == b ? 1 : -1.0001f));
        // Starts as the wrong answer, so a call that leaves it untouched is noticed.
        bool upright = !stays;
        EXPECT_TRUE(stay_upright_together(1, upright).done());
        EXPECT_EQ(upright, stays) << second << liquid;
    }
}

TEST(Motions, HaveModesThatSolveTheEigenproblem) {
    // The general solver, which tanks need, and the symmetric one agree. The general one also finds what is left when
    // water that swings makes the mass in sway negative, or when a spring pushes one way only.
    for (const auto& [sway_mass, one_way] : {std::pair{2.0f, 0.0f}, {-0.5f, 0.0f}, {2.0f, 0.9f}}) {
        std::vector<std::vector<real>> found;
        for (bool with_tank : {false, true}) {
            RunStore run;
            float_bodies(1);
            ASSERT_TRUE(INREAC(Real::length, 10000).done());  // a model in millimetres
            ASSERT_TRUE(INREAC(Real::tolerance, 0.1f).done());
            Mat6 mass = diagonal(2), restoring;
            mass(surge, pitch) = mass(pitch, surge) = -0.3f;
            mass(sway, sway) = sway_mass;
            // The diagonal runs from 1 in surge to 6 in yaw, so that the modes differ.
            for (int d = surge; d <= yaw; ++d) restoring(d, d) = real(1 + d);
            restoring(heave, pitch) = restoring(pitch, heave) = 0.4f;
            restoring(pitch, heave) += one_way;
            put_record(Record::mass_matrices, {1, 1}, mass);
            put_record(Record::damping, {1, 1, 1}, diagonal(0.1f));
            ASSERT_TRUE(INMATC(Matrix66::restoring, restoring).done());
            if (with_tank) {
                // This tank is there to select the general solver; the eigenvalues have to stay as
                // they were without it.
                tanks = {half_full()};
                tank_results = {};
            }
            motion_of(1);
            const std::vector<real> lambda = stored(Record::eigenvalues, {1, 1}),
                                    modes = stored(Record::eigenmodes, {1, 1});
            // Sway is coupled to nothing. With mass -0.5 its eigenvalue would be 2 / -0.5 = -4,
            // for which 0 is stored in the first place. The loop below therefore starts at 1 in
            // that case.
            EXPECT_EQ(std::ranges::count(lambda, 0), sway_mass < 0);
            for (int k = sway_mass < 0; k < 6; ++k) {
                Vec6 v;
                // Modes are stored 90 values apart; the first six belong to this body.
                std::copy_n(modes.begin() + 90 * k, 6, v.a.begin());
                EXPECT_LT(norm(restoring * v - lambda[k] * (mass * v)), 1e-4f * lambda[k]);
                // A mode is scaled so that its largest component is +1, which also settles its
                // sign.
                EXPECT_NEAR(*std::ranges::max_element(v.a), 1, 1e-6);
            }
            found.push_back(lambda);
        }
        for (int k = 0; k < 6; ++k) EXPECT_NEAR(found[0][k], found[1][k], 1e-5);
    }
}

TEST(Motions, FeelTheLiquidOfATankFromItsSurface) {
    RunStore run;
    ASSERT_TRUE(INREAC(Real::length, 10).done() && INREAC(Real::density, 1).done());
    Tank tank = half_full();
    tank.density = 0.8f;
    tank.level = 2;
    tank.surfaces(heave, heave) = -0.5f;
    tank.surfaces(heave, pitch) = tank.surfaces(pitch, heave) = 0.2f;
    tank.surfaces(pitch, pitch) = -0.08f;
    tanks = {tank};
    tank_results.resize(1, 1);
    // Unit added mass in sway, for a liquid of density 1 and about the level of the surface.
    // tank_matrices() has to scale it and move it to the origin of the body.
    tank_results.TNKAMT[0](sway, sway) = 1;
    // The second call has to return the same matrix, so the stored result may not be scaled or
    // moved in place.
    for (int call = 0; call < 2; ++call) {
        const Mat6 a = tank_matrices(0).added_mass;
        EXPECT_NEAR(a(sway, sway), 0.8, 1e-6);
        // The level is 2 / 10 = 0.2 above the origin, so roll moves the surface by -0.2 in sway:
        // 0.8 * -0.2 = -0.16 here, and 0.8 * 0.04 = 0.032 in roll.
        EXPECT_NEAR(a(sway, roll), -0.16, 1e-6);
        EXPECT_NEAR(a(roll, roll), 0.032, 1e-6);
    }
    // Without the surface the forces at this frequency are the same.
    constexpr double omega = 0.7;
    Matrix<double> mass(6, 6), restoring(6, 6);
    // Both matrices start at zero. The surface adds a restoring of 0.8 * 0.5 = 0.4 in heave, and a
    // mass of 0.4 / 0.49 that cancels it at frequency 0.7.
    TNKFSC(mass, restoring, omega);
    EXPECT_NEAR(restoring(heave, heave), 0.4, 1e-6);
    for (int j = 0; j < 6; ++j)
        for (int i = 0; i < 6; ++i) EXPECT_NEAR(restoring(i, j) - omega * omega * mass(i, j), 0, 1e-12);
}

TEST(Motions, TellWhereDampingCannotBeCritical) {
    RunStore run;
    float_bodies(1);
    put_record(Record::damping, {1, 1, 1}, diagonal(1));
    set(Option::critical_damping);
    ASSERT_TRUE(INMATC(Matrix66::mass, diagonal(1)).done());
    ASSERT_TRUE(INMATC(Matrix66::critical_damping, diagonal(0.1f)).done());
    Mat6 restoring = diagonal(4);
    restoring(pitch, pitch) = -1;
    ASSERT_TRUE(INMATC(Matrix66::restoring, restoring).done());
    // Quadratic roll damping takes the place of the fraction in roll.
    ASSERT_TRUE(ININTC(Integer::drag_linearisation, int(DragMode::quadratic_roll)).done());
    Vec3 limits;
    limits[drag_limit::quadratic_roll] = 0.01f;
    ASSERT_TRUE(INAR3C(Vector::drag_limits, limits).done());
    motion_of(1);
    const Mat6 critical = stored<Mat6>(Record::critical_damping, {1, 1, 1});
    // The fraction 0.1 of the critical damping 2 sqrt(4 * 1) = 4.
    EXPECT_NEAR(critical(heave, heave), 0.4, 1e-6);
    EXPECT_EQ(critical(roll, roll), 0);
    // Restoring -1 would need the root of a negative number. Pitch is the one case that the
    // message counts; roll is zero for another reason and is not counted.
    EXPECT_EQ(critical(pitch, pitch), 0);
    EXPECT_NE(run.printed().find("NEGATIVE AND IS SET TO ZERO IN   1 CASES."), std::string::npos);
}

TEST(Motions, NeedInertiaOrSomethingThatHoldsThem) {
    RunStore run;
    float_bodies(2);
    // Seen from a point 300 and 200 away, the yaw inertia is 130001, of which just 1 is the body's
    // own. Such a matrix is badly scaled but must not be refused.
    put_record(Record::mass_matrices, {1, 1}, numerics::IDTRAN_MAT(Mat3::identity(), {{300, 200, 0}}, diagonal(1)));
    Mat6 spar = diagonal(1);
    spar(5, 5) = 0;
    // Moving the spar hides the missing inertia: the yaw term becomes 3.7^2 + 1.3^2 = 15.38,
    // although turning about its own axis still takes none. So looking for a zero on the diagonal
    // would not find it.
    put_record(Record::mass_matrices, {2, 2}, numerics::IDTRAN_MAT(Mat3::identity(), {{3.7f, -1.3f, -2}}, spar));
    // Combining succeeds; the failure belongs to MOTION, which has to name the mode and the body.
    EXPECT_TRUE(COMBIN().done());
    EXPECT_TRUE(MOTION().failed());
    EXPECT_NE(run.printed().find("NOTHING HOLDS MOTION 6 OF BODY 2, AND IT HAS NO INERTIA"), std::string::npos);
}

}  // namespace
}  // namespace korva
