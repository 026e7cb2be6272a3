// Members that panels stand for: a cube in undisturbed water.
#include "datamanager/results/results.h"
#include "korva/memberloads/member_results.h"
#include "korva/morison/global_loads.h"
#include "korva/morison/second_order_loads.h"
#include "korva/store/result_cases.h"
#include "support/morison_model.h"

namespace korva {
namespace {

constexpr real L = 10, g = 9.81f, volume = 166.272f;

struct Face {
    Vec3 centre, normal;  ///< the normal into the cube
    real area;
};

/// Faces are 2 m wide, but along x half their area.
void put_faces(const std::vector<Face>& faces) {
    std::vector<real> vertices, tie(102);
    tie[0] = real(faces.size());
    for (std::size_t i = 0; i < faces.size(); ++i) {
        tie[3 + i] = real(i + 1);
        const Face& f = faces[i];
        const int across = f.normal[0] != 0 ? 0 : f.normal[1] != 0 ? 1 : 2, a = (across + 1) % 3, b = (across + 2) % 3;
        Vec3 to_side{{f.area / 4, 1, 1}};
        to_side[b] *= f.normal[across];  // vertices go clockwise about the normal
        for (int axis = 0; axis < 3; ++axis)
            for (const auto& [on_a, on_b] : {std::pair(1, 1), {1, -1}, {-1, -1}, {-1, 1}}) {
                const int side = axis == a ? on_a : axis == b ? on_b : 0;
                vertices.push_back((f.centre[axis] + real(side) * to_side[axis]) / L);
            }
    }
    put_record(Record::panel_vertices, {1}, vertices);
    put_record(Record::coupling, {1}, tie);
    ASSERT_TRUE(INIARC(IntegerRow::body_panels, std::vector<int>{int(faces.size())}).done());
}

void put_planes(bool symmetric_x) {
    std::vector<real> words(placement::words);
    words[placement::symmetry_x] = symmetric_x;
    put_record(Record::model_placements, {1, int(Model::panels)}, words);
}

numerics::PlaneWave wave(int number) { return {40, g, pi / 6, ARRCOM(RealRow::wave_numbers)[number - 1]}; }

/// The pressures of undisturbed water on the faces, or on their images in x = 0.
void put_pressures(const std::vector<Face>& faces, int position, real sign_x) {
    for (int i : {1, 2}) {
        std::vector<cplx> pressures;
        for (const Face& f : faces)
            pressures.push_back(numerics::WAVKIN(wave(i), {{sign_x * f.centre[0], f.centre[1], f.centre[2]}}).pressure /
                                g);
        put_record(Record::panel_pressures, {i, 1, position, 1}, reals(std::span(pressures)));
    }
}

void put_cube(const Vec3& centre, std::initializer_list<int> image_words) {
    set_waves({.frequencies = {0.6f, 0.8f}});
    set(Option::dual_model);
    ASSERT_TRUE(INIARC(IntegerRow::solved_place, std::vector<int>{1, 2}).done());
    MorisonModel m;
    m.volume(centre, 5, 2, 1, 0, 1);  // less than the cube
    m.change(part::coupling, 1);
    for (int word : image_words) m.change(word, 1);
}

std::vector<Face> whole_cube(const Vec3& centre) {
    std::vector<Face> faces;
    for (int axis = 0; axis < 3; ++axis)
        for (real side : {-1.0f, 1.0f}) {
            Vec3 out;
            out[axis] = side;
            faces.push_back({centre + out, -out, 4});
        }
    return faces;
}

/// The load is that of undisturbed water on the cube's volume, and so is the buoyancy at rest.
void expect_undisturbed_load(const Vec3& centre) {
    ASSERT_TRUE(FORMOR().done() && MORWET().done());
    for (int number : {1, 2}) {
        const std::vector<real> words = stored(Record::member_loads, {number, 1});
        const Vec3c acceleration = numerics::WAVKIN(wave(number), centre).acceleration;
        for (int i = 0; i < 3; ++i) {
            const cplx expected = 8 * L / (g * volume) * acceleration[i];
            EXPECT_LT(std::abs(cplx(words[2 * i], words[2 * i + 1]) - expected), 0.003f * 8 * L / (g * volume));
        }
    }
    const Vec6 buoyancy = stored<Vec6>(Record::static_member_loads, {1, 2});
    EXPECT_NEAR(buoyancy[2], 8 * L / volume, 1.0e-5f);
}

TEST(DualMembers, CarryTheirPanels) {
    for (bool by_pair : {false, true}) {
        RunStore run;
        const Vec3 centre{{3, 4, -10}};
        put_cube(centre, {part::images});
        set(Option::member_loads_by_pair, by_pair);
        put_planes(false);
        put_faces(whole_cube(centre));
        put_pressures(whole_cube(centre), 1, 1);
        expect_undisturbed_load(centre);
    }
}

/// The panel model has the half of the cube with x > 0; the other one is the second position in the store.
TEST(DualMembers, CarryMirrorImagesOfTheirPanels) {
    RunStore run;
    const Vec3 centre{{0, 4, -10}};
    put_cube(centre, {part::images, part::images + 1});
    std::vector<Face> faces{{{{1, 4, -10}}, {{-1, 0, 0}}, 4}};
    for (int axis : {1, 2})
        for (real side : {-1.0f, 1.0f}) {
            Vec3 out;
            out[axis] = side;
            faces.push_back({centre + out + Vec3{{0.5f, 0, 0}}, -out, 2});
        }
    put_planes(true);
    put_faces(faces);
    put_pressures(faces, 1, 1);
    put_pressures(faces, 2, -1);
    expect_undisturbed_load(centre);
}

TEST(DualMembers, NeedPressures) {
    RunStore run;
    put_cube({{3, 4, -10}}, {part::images});
    put_planes(false);
    put_faces(whole_cube({{3, 4, -10}}));
    ASSERT_TRUE(FORMOR().done());
    EXPECT_TRUE(MORWET().failed());
    EXPECT_NE(run.printed().find("ERROR FROM SUBROUTINE MORDUA, IERR ="), std::string::npos);
}

/// A second-order pressure on one face gives its force; faces without a record give none.
TEST(DualMembers, HaveLoadsOfTheSumFrequency) {
    RunStore run;
    const Vec3 centre{{3, 4, -10}};
    put_cube(centre, {part::images});
    set(Option::second_order_member_loads);
    put_planes(false);
    put_faces(whole_cube(centre));
    put_pressures(whole_cube(centre), 1, 1);

    constexpr real pressure = 700;
    constexpr int pair = 5, face = 2;  // the second wave with the first, behind two single ones; the face looks along x
    namespace dm = datamanager;
    ASSERT_NE(dm::OPEN73(results_file, {}, {}, {}, "SCRATCH"), "ERROR");
    ASSERT_FALSE(dm::SRES73(results_file, results_file).failed());
    ASSERT_FALSE(dm::CSEL73(results_selection).failed());
    ASSERT_FALSE(dm::PTAB73("W2PANSUM", {-1, -1}, results_kind + 2).failed());
    ASSERT_FALSE(dm::PRES73("W2PANSUM", std::vector<real>{10, pair, face, 1, 1, pressure, 0, 1, face, 0}).failed());
    ASSERT_FALSE(dm::PTCL73("W2PANSUM").failed());
    ASSERT_FALSE(dm::PSEL73(results_selection).failed());
    ASSERT_FALSE(dm::RSEL73().failed());

    ASSERT_TRUE(FORMOR().done() && MORWET().done());
    const Vec6c load = second_order_loads.at(1, 0, 0, 0, 0);
    const real expected = pressure * 4 / (1.025f * g * L);
    EXPECT_LT(std::abs(load[0] + expected), 1.0e-5f * expected);
    EXPECT_EQ(load[1], cplx());
    EXPECT_LT(std::abs(load[4] - expected), 1.0e-4f * expected);  // lever -10 over L
    ASSERT_FALSE(dm::CLOS73().failed());
}

}  // namespace
}  // namespace korva
