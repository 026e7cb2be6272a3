#include "interfacefile/model.h"

#include <algorithm>

#include "datamanager/layer_fixture.h"
#include "interfacefile/properties.h"
#include "support/scratch_directory.h"

namespace interfacefile {
namespace {

using datamanager::LayerTest;

/// Volume within the marked faces; mass and centre of gravity of plates and point masses.
struct Totals {
    double volume = 0, mass = 0;
    Vec3d centre{};
    Vec3d low{{1e9, 1e9, 1e9}}, high{{-1e9, -1e9, -1e9}};

    void add(double more, const Vec3d& at) {
        mass += more;
        centre += more * at;
    }
};

Totals totals() {
    Totals sum;
    for (int type = 1; type <= GEOCSE(); ++type) {
        const SuperelementType kind = GEOSEL(type);
        for (int occurrence = 1; occurrence <= kind.occurrences; ++occurrence) {
            GEOCUR(type, occurrence);
            const Mat3d turn = as<double>(GEOTRA());
            const auto column = [&turn](int j) { return Vec3d{{turn(0, j), turn(1, j), turn(2, j)}}; };
            const double side = dot(column(0), cross(column(1), column(2)));
            for (int e = 1; e <= kind.elements; ++e) {
                std::vector<Vec3d> corners;
                for (const int n : GEOELE(e).nodes) corners.push_back(as<double>(GEONOD(n).at));
                if (side < 0) std::reverse(corners.begin(), corners.end());
                const Vec3d area = 0.5 * cross(corners[2] - corners[0], corners[3] - corners[1]);
                const Vec3d middle = 0.25 * (corners[0] + corners[1] + corners[2] + corners[3]);
                if (GEOBEU(e) == -1) sum.volume += dot(area, middle) / 3;
                real density = 0;
                EXPECT_EQ(GEOMAT(e, density).code, 0);
                sum.add(norm(area) * density * GEOTHI(e).at(0), middle);
            }
            for (int n = 1; n <= kind.nodes; ++n) {
                const Vec3d at = as<double>(GEONOD(n).at);
                for (int i = 0; i < 3; ++i) {
                    sum.low[i] = std::min(sum.low[i], at[i]);
                    sum.high[i] = std::max(sum.high[i], at[i]);
                }
                if (PointMass point; GEOPOM(n, point).done()) sum.add(point.mass[0], at);
            }
        }
    }
    sum.centre *= 1 / sum.mass;
    return sum;
}

struct Box {
    int file;
    double mass;
    Vec3d centre, low, high;
};
const Box boxes[] = {
    {1, 40000, {{-0.1875, -0.09375, -3.528125}}, {{-10, -5, -5}}, {{10, 5, 0}}},
    {10, 40750, {{0, 0, -3.555215}}, {{-10, -5, -5}}, {{10, 5, 0}}},
    {11, 40750, {{0, -0.184049, -3.555215}}, {{-10, -5, -5}}, {{10, 5, 0}}},
    {20, 40750, {{100, 7, -3.555215}}, {{95, -3, -5}}, {{105, 17, 0}}},
};

class Models : public LayerTest {
protected:
    /// Loads a model from the current directory; empty when that fails.
    static Totals load(int number, std::string_view directory = "") {
        if (GEOKIZ(directory, number, 7).failed() || GEOSET("", 7, 7).failed()) return {};
        return totals();
    }
    static void expect(const Totals& sum, const Box& box) {
        SCOPED_TRACE(box.file);
        EXPECT_NEAR(sum.volume, 1000, 0.01);
        EXPECT_NEAR(sum.mass, box.mass, 1e-5 * box.mass);
        for (int i = 0; i < 3; ++i) {
            EXPECT_NEAR(sum.centre[i], box.centre[i], 1e-5 * std::max(std::abs(box.centre[i]), 1.));
            EXPECT_NEAR(sum.low[i], box.low[i], 1e-5);
            EXPECT_NEAR(sum.high[i], box.high[i], 1e-5);
        }
    }
};

TEST_F(Models, HaveTheVolumeAndMassOfTheBox) {
    for (const Box& box : boxes) expect(load(box.file, FILES "/"), box);

    (void)load(10, FILES "/");
    ASSERT_EQ(GEOCSE(), 1);
    const SuperelementType half = GEOSEL(1);
    EXPECT_EQ(half.number, 2);
    EXPECT_EQ(half.occurrences, 2);
    EXPECT_EQ(half.elements, 4);
    EXPECT_EQ(half.nodes, 8);
    EXPECT_EQ(half.last_load_case, 1);
}

}  // namespace
}  // namespace interfacefile
