// Taking a million panel pressures from a numeric file into the run data store, against a bare loop that turns the same
// bytes into numbers (aim: 2).
#include <charconv>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <string>

#include "../tests/core/hemisphere.h"
#include "core/files/potential_file.h"
#include "core/hull/symmetry.h"
#include "korva/store/options.h"
#include "korva/store/run_block.h"
#include "korva/store/run_data.h"
#include "korva/store/scaling.h"
#include "korva/subprograms/pressure_results.h"
#include "korva/subprograms/work_file_names.h"
#include "timing.h"

using namespace korva;

namespace {

// Times reading a pressure file into the run data store against turning the same text into
// numbers. The store, the hull file and the pressure lines are made from the same counts, which
// have to agree: 2500 panels x 10 waves x 10 headings x 4 quadrants make 1,000,000 lines. The exit
// code is 1 when storing takes more than twice as long as the bare loop.
constexpr int panels = 2500, waves = 10, headings = 10, quadrants = 4;

void write_hull() {
    core::PotentialRun model;
    model.isor = model.irad = model.idiff = model.isx = model.isy = 1;
    model.bodies = {{.length = 1, .panels = panels, .hull_panels = panels, .volume = {{1, 1, 1}}}};
    check(core::allocate(model, panels, 6));
    // 50 x 50 makes the 2500 panels that the loop below takes from it.
    const auto hull = core::test::hemisphere(50, 50, true);
    for (int i = 0; i < panels; ++i) core::PANGEO(hull[i], core::PanelSize::diagonal, model.panels[i]);
    model.plan = core::SYMSET(1, 1, std::array{1, 2, 3, 4, 5, 6}, true);
    model.headings.emplace_back(real(0));
    // The folder has a fixed name, so a file of an earlier run may still be there.
    std::filesystem::remove(work_file(".p2f"));
    records::File periods;
    check(bool(periods.open({}, records::Open::scratch, records::Form::records)));
    check(core::WRTP2F(work_file(".p2f"), model, {}, periods).done());
}

std::string pressure_lines() {
    std::string text;
    // A line takes 14 + 14 + 3 + 6 + 4 x 14 characters and a line break, 94 in all, which leaves
    // room for the closing null.
    char line[100];
    for (int wave = 1; wave <= waves; ++wave)
        for (int heading = 0; heading < headings; ++heading)
            for (int quadrant = 1; quadrant <= quadrants; ++quadrant)
                for (int panel = 1; panel <= panels; ++panel) {
                    // Periods run from 5 to 14 and headings from 0 to 90 degrees, the same waves
                    // and headings as in `prepare_store`.
                    std::snprintf(line, sizeof line, "%14.6E%14.6E%3d%6d%14.6E%14.6E%14.6E%14.6E\n", 4.0 + wave,
                                  10.0 * heading, quadrant, panel, 0.5, 90.0, 0.0, 0.5);
                    text += line;
                }
    return text;
}

double bare(const std::string& text) {
    double sum = 0, value = 0;
    const char *at = text.data(), *end = at + text.size();
    while (at < end) {
        if (*at == ' ' || *at == '\n') {
            ++at;
            continue;
        }
        // from_chars returns the end of the number, where the search goes on. The text must hold
        // nothing but numbers and white space: at anything else it returns its start, and the loop
        // would not end.
        at = std::from_chars(at, end, value).ptr;
        sum += value;
    }
    return sum;
}

void prepare_store() {
    check(bool(records::unit(RUNCOM.print).open("/dev/null", records::Open::unknown)));
    check(!WDSINI().failed());
    std::vector<real> frequencies, angles;
    // The frequency is 2 pi over the period on the pressure lines: wave 1 has period 5 and
    // frequency 1.2566.
    for (int wave = 1; wave <= waves; ++wave) frequencies.push_back(6.2831853f / real(4 + wave));
    // Steps of 10 degrees, in radians.
    for (int heading = 0; heading < headings; ++heading) angles.push_back(real(heading) * 0.17453293f);
    check(INARRC(RealRow::frequencies, frequencies).done() && INARRC(RealRow::headings, angles).done());
    check(INIARC(IntegerRow::body_panels, std::array{panels}).done());
    std::array<real, placement::words> model{};
    model[placement::symmetry_x] = model[placement::symmetry_y] = 1;
    check(PGHYD(Put::create, Record::model_placements, {1, int(Model::panels)}, model).done());
    RWDIMI({.density = 1, .length = 1, .amplitude = 1, .gravity = 1, .volume = 1});
}

}  // namespace

int main() {
    const auto folder = std::filesystem::temp_directory_path() / "bench_panel_pressures";
    std::filesystem::create_directories(folder);
    std::filesystem::current_path(folder);
    prepare_store();
    write_hull();
    const std::string text = pressure_lines();
    // The temporary stream closes at the end of this statement, so the file is complete before it
    // is read.
    std::ofstream(work_file(".5p")) << text;

    core::ForceOptions options;
    options[core::ForceOption::body_flow] = 1;
    volatile double kept = 0;
    const double numbers = fastest(5, [&] { kept = kept + bare(text); });
    // Each run reads the whole file again and stores the same pressures.
    const double stored = fastest(5, [&] { check(RW1PAP(options).done()); });
    std::printf("into the store / bare numbers: %.2f\n", stored / numbers);
    std::filesystem::current_path("/");
    std::filesystem::remove_all(folder);
    return stored / numbers <= 2 ? 0 : 1;
}
