// Reading the run data store against bare reads of the same words (aim: 1.5), and a data check of 15,000 panels, all
// tied to Morison elements, against one of 1500 (aim: 12).
#include <array>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>

#include "datamanager/storage/md_files.h"
#include "frame/messages.h"
#include "korva/store/run_block.h"
#include "korva/store/run_data.h"
#include "plate_model.h"
#include "timing.h"

namespace {

using Point = std::array<int, 3>;

// Compares the reading speed of the run data store with bare reads, then the time of a data check
// on a small and a large hull. The first part writes the same 25,000 records to the store and to a
// bare file and times reading both back. For the second, the hull writer returns its panel count,
// from which the other two writers size their cards, so that the three input files agree. The
// program korva then runs on them in the scratch directory that `main` has entered. A failed check
// ends the benchmark.
void compare_reads() {
    using namespace korva;
    constexpr int records = 25000, words = 30;
    // The local constant `records` does not hide the namespace here: a name before :: is looked up
    // among namespaces, types and templates alone.
    check(bool(records::unit(RUNCOM.print).open("print", records::Open::fresh)));
    frame::MESSAG(RUNCOM.print, 5, 3);
    check(WDSINI().done());
    std::array<real, words> values{};
    // Five parts to a member: i = 7 gives member 2, part 3, and the last record is member 5000,
    // part 5.
    for (int i = 0; i < records; ++i)
        check(PGHYD(Put::create, Record::member_parts, {i / 5 + 1, i % 5 + 1}, values).done());
    constexpr int bare_file = 3;
    for (int i = 0, at = 1; i < records; ++i) check(datamanager::MAWT02(bare_file, at, values).done());

    const double bare = fastest(9, [&] {
        for (int i = 0, at = 1; i < records; ++i) check(datamanager::MARD02(bare_file, at, values).done());
    });
    const double store = fastest(9, [&] {
        for (int i = 0; i < records; ++i)
            check(PGHYD(Get::record, Record::member_parts, {i / 5 + 1, i % 5 + 1}, values).done());
    });
    std::printf("%6d records: MARD02 %6.2f ms, PGHYD %6.2f ms, ratio %5.2f\n", records, 1e3 * bare, 1e3 * store,
                store / bare);
}

/// Cards of a record, numbers in columns of 16.
void write_cards(std::ofstream& file, const char* name, const std::vector<double>& values) {
    char text[32];
    for (std::size_t i = 0; i < values.size(); ++i) {
        // Four numbers fill columns 9 to 72, and a continuation line has eight blanks in place of
        // the name. Six values make two lines, the second with two numbers.
        if (i % 4 == 0) {
            std::snprintf(text, sizeof text, "%s%-8s", i == 0 ? "" : "\n", i == 0 ? name : "");
            file << text;
        }
        std::snprintf(text, sizeof text, "%16.8G", values[i]);
        file << text;
    }
    file << "\n";
}

/// A box of unit panels, `n` along x, y and down, the top open.
int write_hull(const Point& n) {
    std::vector<std::array<Point, 4>> panels;
    const auto wall = [&panels](const Point& corner, int a, int na, int b, int nb, bool turned) {
        for (int i = 0; i < na; ++i)
            for (int j = 0; j < nb; ++j) {
                std::array<Point, 4> p{corner, corner, corner, corner};
                for (Point& v : p) v[a] += i, v[b] += j;
                // The corners go round the panel: the start, one step along a, one along both, one
                // along b.
                ++p[1][a], ++p[2][a], ++p[2][b], ++p[3][b];
                // Swapping the second and fourth corners reverses the way round. The flags below
                // are chosen so that, by the right-hand rule, the normals of the bottom and the
                // four sides point out of the box.
                if (turned) std::swap(p[1], p[3]);
                panels.push_back(p);
            }
    };
    wall({0, 0, -n[2]}, 0, n[0], 1, n[1], true);
    wall({0, 0, -n[2]}, 0, n[0], 2, n[2], false);
    wall({0, n[1], -n[2]}, 0, n[0], 2, n[2], true);
    wall({0, 0, -n[2]}, 1, n[1], 2, n[2], true);
    wall({n[0], 0, -n[2]}, 1, n[1], 2, n[2], false);
    std::ofstream file("BOX.GDF");
    file << "Box\n10. 9.80665\n0 0\n" << panels.size() << "\n";
    // Half the length and breadth come off, so the box is centred on the z axis: 30 panels along x
    // run from -15 to 15, and z stays between -n[2] and 0.
    for (const auto& p : panels)
        for (const Point& v : p) file << v[0] - n[0] / 2. << ' ' << v[1] - n[1] / 2. << ' ' << v[2] << "\n";
    return int(panels.size());
}

/// Dry beams of five parts, and five panels for each part.
void write_members(int panels) {
    std::ofstream model("T5.FEM");
    write_cards(model, "IDENT", {1, 5, 3, 0});
    write_cards(model, "MISOSEL", {1, 2.1e11, .3, 7850});
    write_cards(model, "GPIPE", {1, .9, 1, .05});
    // One beam takes 5 x 5 panels, so the count must be a multiple of 25; 1500 panels give 60
    // beams. Beam i owns nodes 2i - 1 and 2i, at z = -10 and -20.
    for (int i = 1; i <= panels / 25; ++i) {
        for (const int end : {1, 2}) {
            const double node = 2. * (i - 1) + end;
            write_cards(model, "GNODE", {node, node, 6, 123456});
            write_cards(model, "GCOORD", {node, .01 * i, 0, -10. * end});
        }
        write_cards(model, "GELMNT1", {double(i), double(i), 15, 0, 2. * i - 1, 2. * i});
        write_cards(model, "GELREF1", {double(i), 1, 0, 0, 0, 0, 0, 0, 1, 0, 0, 0});
    }
    write_cards(model, "IEND", {0, 0, 0, 0});
}

void write_input(const Point& n, int panels) {
    std::ofstream file("KORVA1.FEM");
    // The mass equals that of the water the box displaces, with the same density of 1025 as on the
    // card korvaA2: 30 x 20 x 9 gives 5,535,000.
    const double mass = 1025. * n[0] * n[1] * n[2];
    write_cards(file, "korvaA1", {1, 0, 1, 2, 1, 0, 0, 1, 0, 1, 0, 0});
    write_cards(file, "korvaA2", {10, 0, 0, 0, 1025, 1000, 0, 0, 0, 9.80665, 0, 0});
    write_cards(file, "korvaA3", {0, 0, -n[2] / 2., 20, 20, 20, 0, 0, 0, mass, 0, 0});
    write_cards(file, "korvaA4", {0, 1, 0, 0});
    write_cards(file, "korvaA8", {5, 0, 0, 0});
    write_cards(file, "korvaA9", {0, 0, 0, 0});
    std::vector<double> property(24);
    property[0] = 1, property[1] = 1, property[2] = 5, property[22] = 3;
    write_cards(file, "korvaB3", property);
    for (int part = 0; part < panels / 5; ++part) {
        // Whole-number division finds the beam and its part: part = 7 is part 3 of beam 2 and
        // takes panels 36 to 40. Over the loop each panel is tied once.
        std::vector<double> tie{part / 5 + 1., part % 5 + 1., 0, 0, 5, 0};
        for (int i = 1; i <= 5; ++i) tie.push_back(5. * part + i);
        tie.push_back(0);
        write_cards(file, "korvaC2", tie);
    }
    write_cards(file, "HYDWAVE", {0, 1, 10, 1, 0, 0, 0, 0});
    write_cards(file, "HYDMODID", {24, 1, 11, 0, 0, 0, 1, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0});
    write_cards(file, "HYDMODID", {24, 1, 2, 5, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0});
    write_cards(file, "TDKIFNAM", {4, 1, 0, 103});
    // The name is text, which `write_cards` cannot write; it starts in column 9 like the numbers
    // and matches BOX.GDF.
    file << "        BOX\n";
    write_cards(file, "IEND", {0, 0, 0, 0});
}

double data_check(const Point& n) {
    const int panels = write_hull(n);
    write_members(panels);
    write_input(n, panels);
    // The link leads to this executable, so korva must lie in the same directory, whatever the
    // current directory is.
    const std::filesystem::path programs = std::filesystem::read_symlink("/proc/self/exe").parent_path();
    const std::string command = (programs / "korva").string() + " </dev/null >terminal 2>&1";
    // The time includes starting the shell and the program. The input files are complete by now,
    // as their streams closed when the writers returned.
    return fastest(5, [&] { check(std::system(command.c_str()) == 0); });
}

}  // namespace

int main() {
    // mkdtemp puts the name it has made in place of the X's, so this has to be a writable array.
    char directory[] = "/tmp/bench_input_XXXXXX";
    check(mkdtemp(directory) != nullptr);
    std::filesystem::current_path(directory);
    compare_reads();
    // Bottom and sides add up to 600 + 540 + 360 = 1500 panels and 5400 + 5760 + 3840 = 15,000.
    // The second check writes over the input files of the first.
    const double small = data_check({30, 20, 9}), large = data_check({90, 60, 32});
    std::printf("data check:  1500 panels %6.3f s, 15000 panels %6.3f s, ratio %5.2f\n", small, large, large / small);
    std::filesystem::current_path("/");
    std::filesystem::remove_all(directory);
}
