// What gadro does beside solving: reading a geometry file against a bare parse of the same numbers, and writing the
// potential file against writing its bytes once.
#include <unistd.h>
#include <algorithm>
#include <charconv>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <random>

#include "core/files/potential_file.h"
#include "core/hull/symmetry.h"
#include "gadro/panel_geometry.h"
#include "timing.h"

namespace {

/// The bottom of a barge, in small rectangles with uneven coordinates.
void write_geometry(const std::string& name, int panels) {
    std::mt19937 random(1);
    std::uniform_real_distribution<float> shift(0, 0.4f);
    std::ofstream file(name);
    file << "Bottom of a barge\n1. 9.80665\n0 0\n" << panels << '\n';
    for (int i = 0; i < panels; ++i) {
        // 500 panels to a row, one unit apart. A shift below 0.4 and a side of 0.5 end before 0.9,
        // so neighbours never overlap.
        const float x0 = float(i % 500) + shift(random), y0 = float(i / 500) + shift(random), z = -10 - shift(random);
        const float x1 = x0 + 0.5f, y1 = y0 + 0.5f;
        // Twelve fields of 14 characters, the line end and the closing zero need 170. Numbers of
        // this size take at most 13 characters, so a blank always separates them for the parse
        // below.
        char line[200];
        std::snprintf(line, sizeof line, "%14.6E%14.6E%14.6E%14.6E%14.6E%14.6E%14.6E%14.6E%14.6E%14.6E%14.6E%14.6E\n",
                      x0, y0, z, x0, y1, z, x1, y1, z, x1, y0, z);
        file << line;
    }
}

double read_geometry_ratio() {
    // The process number keeps runs at the same time from using one another's file.
    const std::string name = std::filesystem::temp_directory_path() / ("bench_" + std::to_string(getpid()) + ".gdf");
    write_geometry(name, 50'000);
    // Each reading adds the first x of the last panel and each parse takes it off again. Both
    // medians must therefore have the same number of repetitions, or the check for 0 fails.
    double sum = 0;
    const double read = median(9, [&] {
        gadro::Run run;
        run.geometry = name;
        run.model.bodies.resize(1);
        check(gadro::RDGDF({}, {}, run).done());
        sum += run.vertices.back()[0][0];
    });
    std::ifstream file(name, std::ios::binary);
    // The text is in memory before the clock starts, so the bare parse contains no file access,
    // whereas RDGDF gets only the name.
    const std::string text(std::istreambuf_iterator<char>(file), {});
    const double parse = median(9, [&] {
        // Begins behind the title, whose words would stop from_chars at once.
        const char* at = text.data() + text.find('\n');
        const char* end = text.data() + text.size();
        std::vector<float> values;
        for (float value;; values.push_back(value)) {
            while (at != end && (*at == ' ' || *at == '\n')) ++at;
            const auto [next, error] = std::from_chars(at, end, value);
            if (error != std::errc()) break;
            at = next;
        }
        // The last panel has the last 12 numbers, three for each corner, so this is the x of its
        // first corner.
        sum -= values[values.size() - 12];
    });
    std::filesystem::remove(name);
    check(sum == 0);  // both have read the same
    return read / parse;
}

/// A quarter model with the source method on, 12 headings and 10 periods.
core::PotentialRun large_run() {
    // Only sizes and switches matter here: the panels keep what allocate gives them, and all ten
    // waves are equal.
    core::PotentialRun model;
    model.isx = model.isy = model.irad = model.idiff = model.isor = 1;
    model.bodies.resize(1);
    model.bodies[0].panels = model.bodies[0].hull_panels = 5000;
    check(core::allocate(model, 5000, 6));
    model.plan = core::SYMSET(1, 1, std::array{1, 2, 3, 4, 5, 6}, true);
    for (int i = 0; i < 12; ++i) model.headings.emplace_back(real(30 * i));
    model.waves.assign(10, {.period = 5});
    return model;
}

double write_potentials_ratio() {
    const auto folder = std::filesystem::temp_directory_path();
    const std::string name = folder / ("bench_" + std::to_string(getpid()) + ".p2f");
    const core::PotentialRun model = large_run();
    core::PeriodSolutions solutions;
    check(core::allocate(solutions, model));
    for (core::Solutions* s : {&solutions.radiation, &solutions.diffraction})
        for (Matrix<cplx>* m : {&s->potential, &s->source, &s->velocity}) std::ranges::fill(m->values(), cplx(1, 2));

    // Covers the whole way of the data: STOPER stores the same solutions ten times in a scratch
    // file, then WRTP2F makes the potential file from that. After a failure the remaining periods
    // are skipped and the check fails.
    const double write = median(9, [&] {
        std::filesystem::remove(name);
        records::File periods;
        bool done = bool(periods.open("", records::Open::scratch, records::Form::records));
        for (std::size_t i = 0; i < model.waves.size(); ++i) done = done && core::STOPER(periods, model, solutions);
        check(done && core::WRTP2F(name, model, {}, periods).done());
    });
    std::string bytes;
    {
        // Takes the file that the last repetition left, so the bare write has exactly the same
        // bytes. It must be read before the next measurement removes it.
        std::ifstream file(name, std::ios::binary);
        bytes.assign(std::istreambuf_iterator<char>(file), {});
    }
    const double once = median(9, [&] {
        std::filesystem::remove(name);
        std::ofstream file(name, std::ios::binary);
        // The flush brings a failed write to light here; otherwise it could go unnoticed when the
        // file closes.
        check(bool(file.write(bytes.data(), std::streamsize(bytes.size())).flush()));
    });
    std::filesystem::remove(name);
    return write / once;
}

}  // namespace

int main() {
    std::printf("read a geometry of 50000 panels / parse its numbers   %5.2f   (below 2)\n", read_geometry_ratio());
    std::printf("write the potentials of 5000 panels / write its bytes  %5.2f   (below 4)\n", write_potentials_ratio());
}
