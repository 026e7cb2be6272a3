// The potential file: what gadro writes is what vizuv reads, and a damaged file is an error.
#include "core/files/potential_file.h"

#include <gtest/gtest.h>

#include <climits>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <random>

#include "support/scratch_directory.h"

namespace {

namespace fs = std::filesystem;
using namespace core;

// Decides which optional data some_run adds: isor 1 keeps the waterline sides, iquad 1 gives Gauss
// points and arms, and irr above 0 gives surface flags and a strip. The model takes irad and idiff
// as they are.
struct Switches {
    int isor, iquad, irr, irad, idiff;
};

/// Two bodies with a lid, three modes solved in two symmetry parts: everything in it differs from everything else.
PotentialRun some_run(const Switches& on) {
    // The seed is fixed, so two calls with the same switches give the same model. The numbers run
    // from 0 to 99.99 in hundredths.
    std::mt19937 random(7);
    auto number = [&] { return real(random() % 10000) / 100; };
    PotentialRun model;
    model.isx = 0, model.isy = 1;
    model.irad = on.irad, model.idiff = on.idiff;
    model.isor = on.isor, model.iquad = on.iquad, model.irr = on.irr, model.ilog = 1;
    model.gravity = 9.8f, model.depth = 12;
    model.solver = {
        .method = SolverMethod::in_blocks, .block_count = 3, .rows = 2, .packed = true, .block = 4, .last_block = 1};
    // These counts set the array sizes below: 3 + 2 = 5 panels, and 6 + 6 + 1 extra = 13 modes.
    // Body 0 has one panel more than its hull, which is the lid.
    model.bodies.resize(2);
    model.bodies[0] = {.length = 1, .panels = 3, .hull_panels = 2, .position = {{1, 2, 3}}, .rotation = 30};
    model.bodies[1] = {.length = 2, .panels = 2, .hull_panels = 2, .extra_modes = 1, .volume = {{4, 5, 6}}};
    model.bodies[0].waterline = {{2, 1}, {0, 3}}, model.bodies[1].waterline = {{1, 0}};
    // The sides are blanked but not removed: the number of them must still come back, and the
    // reader can only give default sides.
    if (on.isor != 1)  // the file has only their number
        for (Body& body : model.bodies) std::ranges::fill(body.waterline, WaterlineSide{});
    for (real period : {5.f, 7.f}) {
        model.waves.push_back(
            {.period = period, .K = deep_water_number(period, 1, model.gravity), .k0 = 2 / period, .depth = 12});
    }
    model.headings = {Heading(0), Heading(45), Heading(90)};
    // The list `mode` strings the modes of the parts together, {2, 12} and then {1}. Modes count
    // from zero here, so 12 is the extra mode of the second body.
    model.plan = {
        .images = {1, 4},
        .row_types = {1, 4},
        .parts = {{.type = 1, .modes = {2, 12}, .components = {1, 2}}, {.type = 4, .modes = {1}, .components = {3, 4}}},
        .mode = {2, 12, 1},
        .solution = std::vector<int>(13, -1)};
    // Makes `solution` the inverse of `mode`: solution[2] = 0, solution[12] = 1, solution[1] = 2.
    // Modes that aren't solved keep -1.
    for (int s = 0; s < 3; ++s) model.plan.solution[model.plan.mode[s]] = s;
    model.panels.resize(5);
    for (Panel& p : model.panels) {
        for (real* value : {&p.length, &p.size2}) *value = number();
        for (auto values : {std::span<real>(p.centre.a), std::span<real>(p.axes.a), std::span<real>(p.xv),
                            std::span<real>(p.yv), std::span<real>(p.side), std::span<real>(p.moment)})
            for (real& value : values) value = number();
        if (on.iquad == 1)
            for (int q = 0; q < 4; ++q) p.gauss_weight[q] = number(), p.gauss_point[q] = {{number(), number(), 1}};
    }
    model.normals.resize(13, 5);
    model.restoring.resize(13, 13);
    for (real& value : model.normals.values()) value = number();
    for (real& value : model.restoring.values()) value = number();
    if (on.iquad == 1) model.arms.assign(5, {{{{1, 2, 3}}, {{4, 5, 6}}, {{7, 8, 9}}, {{number(), 1, 2}}}});
    // The flag stands at index 2, the lid panel of the first body, whose hull panels are 0 and 1.
    if (on.irr > 0) model.surface_flags = {0, 0, 1, 0, 0}, model.strip = {0, 1, 3, 0, 0};
    return model;
}

// Counts on through all six arrays without starting again, so within a period no two values are
// equal and a swapped array or element shows. A start of 0 gives (1, -1), (2, -2) and so on; a
// start of 1000 begins with (1001, -1001).
void fill(PeriodSolutions& solutions, real start) {
    for (Solutions* part : {&solutions.radiation, &solutions.diffraction})
        for (Matrix<cplx>* array : {&part->potential, &part->source, &part->velocity})
            for (cplx& value : array->values()) ++start, value = {start, -start};
}

/// The bytes of everything that the file holds.
std::string bytes(const PotentialRun& model) {
    // Vectors go in by their elements, not as objects, since their own bytes hold addresses that
    // differ between two equal models. The elements must therefore be plain values without
    // pointers. The comparison is bit by bit, with no tolerance.
    std::string all;
    auto add = [&](const auto& values) {
        all.append(reinterpret_cast<const char*>(std::data(values)), std::size(values) * sizeof(*std::data(values)));
    };
    add(std::array{model.isx, model.isy, model.irad, model.idiff, model.isor, model.iquad, model.ilog, model.idiag,
                   model.iscatt, model.irr, model.i2nd, int(model.solver.method), model.solver.block_count,
                   int(model.solver.packed), model.solver.block, model.solver.last_block});
    add(std::array{model.gravity, model.depth});
    for (const Body& b : model.bodies) {
        // Whole numbers and reals go in separately because the elements of one std::array share a
        // type.
        add(std::array{b.panels, b.hull_panels, b.extra_modes});
        add(std::array{b.length, b.rotation});
        add(b.position.a), add(b.volume.a), add(b.buoyancy.a), add(b.waterline);
    }
    add(model.waves), add(model.headings), add(model.plan.images), add(model.plan.row_types), add(model.plan.mode),
        add(model.plan.solution);
    for (const SymmetryPart& part : model.plan.parts) add(std::array{part.type}), add(part.modes), add(part.components);
    add(model.panels), add(model.arms), add(model.normals.values()), add(model.restoring.values()),
        add(model.surface_flags), add(model.strip);
    return all;
}

// Tests call write() to make a sound file, may damage it with overwrite() or by hand, and then
// call read(), which goes through all of it and tells only whether everything succeeded.
class PotentialFile : public testing::Test {
protected:
    const ScratchDirectory directory;
    const std::string name = "case.p2f";

    void write(const PotentialRun& model) {
        // WRTP2F refuses a name that is already taken, and some tests write several times.
        fs::remove(name);
        records::File periods;
        // The solutions take the way of a real run: STOPER puts each period in a scratch file, and
        // WRTP2F then copies them from there behind the data of the model.
        ASSERT_TRUE(periods.open("", records::Open::scratch, records::Form::records));
        PeriodSolutions solutions;
        ASSERT_TRUE(allocate(solutions, model));
        // One pass for each of the two periods of some_run, in the order of model.waves.
        for (real start : {0.f, 1000.f}) {
            fill(solutions, start);
            ASSERT_TRUE(STOPER(periods, model, solutions));
        }
        ASSERT_TRUE(WRTP2F(name, model, {"first line", "**********  a long period"}, periods).done());
    }

    /// Puts a value in the place of the four bytes at `offset`.
    void overwrite(long offset, auto value) {
        // A double or a long would also overwrite the number that follows.
        static_assert(sizeof value == 4);
        // The mode r+b changes bytes in place; w would empty the file first.
        std::FILE* file = std::fopen(name.c_str(), "r+b");
        std::fseek(file, offset, SEEK_SET);
        std::fwrite(&value, 4, 1, file);
        std::fclose(file);
    }

    /// Reads the whole file; false at the first error.
    bool read(PotentialRun& model, std::vector<std::string>& echo, std::vector<PeriodSolutions>& periods) {
        records::File file;
        if (!file.open(name, records::Open::read, records::Form::records)) return false;
        PotentialReader in(file);
        // The order is that of the file: the reader only moves forward, and the solutions come
        // last.
        if (!in.GETIF(model).done() || !in.RETIP2(model).done() || !in.read_echo(echo).done()) return false;
        periods.resize(model.waves.size());
        // The arrays are sized by what the file itself says, so GETIF and RETIP2 must have refused
        // impossible counts before this point.
        for (PeriodSolutions& solutions : periods)
            if (!allocate(solutions, model) || !in.RDPOT1(model, solutions).done()) return false;
        return true;
    }
};

TEST_F(PotentialFile, ReadsBackWhatWasWritten) {
    // In the order isor, iquad, irr, irad, idiff. The first model has no optional data, the second
    // only waterline sides, the third all but those, and the last has everything.
    for (const Switches& on : {Switches{0, 0, 0, 0, 0}, {1, 0, 0, 1, 1}, {0, 1, 3, 1, -1}, {1, 1, 1, -1, 1}}) {
        const PotentialRun model = some_run(on);
        SCOPED_TRACE(testing::Message() << "ISOR " << on.isor << " IQUAD " << on.iquad << " IRAD " << on.irad);
        write(model);
        PotentialRun back;
        std::vector<std::string> echo;
        std::vector<PeriodSolutions> periods;
        ASSERT_TRUE(read(back, echo, periods));
        EXPECT_EQ(bytes(back), bytes(model));
        ASSERT_EQ(echo.size(), 2u);
        // "first line" has ten letters, so the blank in the eleventh place shows that the echo
        // comes back padded.
        EXPECT_EQ(echo[0].substr(0, 11), "first line ");
        // Built anew with the start that write() used for the second period. Had the reader mixed
        // up the periods, it would find values from 1 upwards instead of from 1001.
        PeriodSolutions second;
        ASSERT_TRUE(allocate(second, model));
        fill(second, 1000);
        for (auto part : {&PeriodSolutions::radiation, &PeriodSolutions::diffraction})
            for (auto array : {&Solutions::potential, &Solutions::source, &Solutions::velocity})
                EXPECT_TRUE(std::ranges::equal((periods[1].*part.*array).values(), (second.*part.*array).values()));
    }
}

/// Two runs in one folder: the second must not take the finished potentials of the first.
TEST_F(PotentialFile, OfAnotherRunStays) {
    write_file("other.p2f", "finished");
    records::File periods;
    // The refusal must come before the file is opened for writing, which would already empty it.
    EXPECT_TRUE(WRTP2F("other.p2f", some_run({0, 0, 0, 0, 0}), {}, periods).failed());
    EXPECT_EQ(file_text("other.p2f"), "finished");
}

TEST_F(PotentialFile, ACutFileIsAnError) {
    write(some_run({1, 1, 1, 1, 1}));
    // Starts with a cut of one byte and goes down by 14 each time: from 100 bytes it tries 99, 85,
    // 71 and so on. The min keeps the unsigned size from wrapping below zero near the end.
    for (auto size = fs::file_size(name); size-- > 0; size -= std::min<std::uintmax_t>(size, 13)) {
        fs::resize_file(name, size);
        PotentialRun model;
        std::vector<std::string> echo;
        std::vector<PeriodSolutions> periods;
        ASSERT_FALSE(read(model, echo, periods)) << size;
    }
}

/// Whatever a damaged number says, it is an error or a value: never a step outside an array.
TEST_F(PotentialFile, ADamagedNumberDoesNoHarm) {
    write(some_run({1, 1, 1, 1, 1}));
    std::fstream file(name, std::ios::in | std::ios::out | std::ios::binary);
    // Goes through the file by words of four bytes, after the first one.
    for (std::uintmax_t at = 4; at < fs::file_size(name); at += 4) {
        std::int32_t sound = 0;
        file.seekg(std::streamoff(at)).read(reinterpret_cast<char*>(&sound), 4);
        // As a count these are hugely negative and hugely large; as a real the same bits are -0
        // and NaN. The sound value comes last and so repairs the word before the next one is
        // damaged.
        for (const std::int32_t value : {INT32_MIN, INT32_MAX, sound}) {
            // The flush is needed because read() opens the file a second time and would not see
            // what is still in this stream's buffer.
            file.seekp(std::streamoff(at)).write(reinterpret_cast<const char*>(&value), 4).flush();
            PotentialRun model;
            std::vector<std::string> echo;
            std::vector<PeriodSolutions> periods;
            // With a damaged value either result will do, as long as the read returns. With the
            // sound value put back it must succeed.
            EXPECT_TRUE(read(model, echo, periods) || value != sound) << at;
        }
    }
}

TEST_F(PotentialFile, AnotherVersionIsRefused) {
    const PotentialRun model = some_run({0, 0, 0, 0, 0});
    write(model);
    // A small rounding difference in the version is accepted. NaN has its own case because every
    // ordered comparison with it is false, so a test for "too far away" alone would let it pass.
    for (auto [version, accepted] : {std::pair{5.50004f, true}, {5.6f, false}, {NAN, false}}) {
        overwrite(4, version);
        PotentialRun back;
        std::vector<std::string> echo;
        std::vector<PeriodSolutions> periods;
        EXPECT_EQ(read(back, echo, periods), accepted) << version;
    }
}

TEST_F(PotentialFile, ASolutionThatIsNoNumberIsAnError) {
    const PotentialRun model = some_run({1, 1, 1, 1, 1});
    write(model);
    // The solutions of the last period end the file, so this hits one of their numbers after all
    // else has been read well.
    overwrite(long(fs::file_size(name)) - 8, NAN);
    PotentialRun back;
    std::vector<std::string> echo;
    std::vector<PeriodSolutions> periods;
    EXPECT_FALSE(read(back, echo, periods));
}

TEST_F(PotentialFile, NumbersOfNoRunAreRefused) {
    // Byte offsets into the file that some_run gives with all switches off. They move when
    // anything before them in the file changes its size.
    constexpr long isx = 56, isy = 60, irad = 64, idiff = 68, second_component = 164, gravity = 224;
    // The bits of a quiet NaN, held as an int so that all the pairs have one type.
    constexpr int first_component = 1, not_a_number = 0x7fc00000;
    // The component case turns {1, 2} of the first part into {1, 1}: each number is possible, but
    // one component is there twice. INT_MIN has no positive counterpart in an int, so taking its
    // absolute value would overflow.
    for (auto [at, value] : {std::pair{isx, 2},
                             {isy, -2},
                             {isx, INT_MIN},
                             {irad, 2},
                             {idiff, -2},
                             {second_component, first_component},
                             {gravity, not_a_number}}) {
        // Written afresh each time, or the damage of the case before would cause the refusal.
        write(some_run({0, 0, 0, 0, 0}));
        overwrite(at, value);
        PotentialRun back;
        std::vector<std::string> echo;
        std::vector<PeriodSolutions> periods;
        EXPECT_FALSE(read(back, echo, periods)) << at << ' ' << value;
    }
}

}  // namespace
