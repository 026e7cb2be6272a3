// gadro and vizuv, run one after the other in a directory of their own on the box example or on another hull.
#pragma once

#include <algorithm>
#include <cstdlib>
#include <filesystem>

#include "support/example.h"
#include "vizuv/hull_files.h"

namespace fs = std::filesystem;

inline double largest(const std::vector<Result>& list, double period) {
    double size = 0;
    for (const Result& r : list)
        if (r.place[0] == period) size = std::max(size, std::abs(r.value));
    return size;
}

/// The faces, and their images with component `axis` reversed.
inline std::vector<Face> with_images(std::vector<Face> faces, int axis) {
    for (Face face : std::vector(faces)) {
        for (Vec3d& vertex : face) vertex[axis] = -vertex[axis];
        std::ranges::reverse(face);
        faces.push_back(face);
    }
    return faces;
}

class Vizuv : public testing::Test {
protected:
    using enum core::ForceOption;

    ScratchDirectory directory;

    Vizuv() { restore(); }

    /// With radii of gyration of 0.7: the motions that are known are those with these.
    static void restore() {
        take_example("box");
        change("BOX.FRC", "0.99 0. 0.  0. 0.99", "0.7 0. 0.  0. 0.7");
    }
    /// Puts these in the place of the options of the example.
    static void options(const OptionValues& values) {
        const std::string text = file_text("BOX.FRC");
        const std::size_t line = text.find('\n') + 1;
        std::string numbers;
        for (const int value : force_options(values).value) numbers += std::to_string(value) + ' ';
        write_file("BOX.FRC", text.substr(0, line) + numbers + text.substr(text.find('\n', line)));
    }

    static void run_gadro() { EXPECT_EQ(exit_code(programs + "/gadro </dev/null"), 0); }
    /// The program must end with exit code 1 unless it has completed.
    static void run_vizuv(const std::string& arguments = "/KORVA=0", const std::string& before = "") {
        const int code = exit_code(before + programs + "/vizuv </dev/null >/dev/null 2>&1 " + arguments);
        EXPECT_EQ(code, completed() ? 0 : 1);
    }
    static bool told(const std::string& message) { return file_text("vizuv.log").find(message) != std::string::npos; }
    static bool completed() { return file_text("vizuv.log").ends_with("\n  Completion of RIZEV module \n"); }
    static void solve(const std::string& arguments = "/KORVA=0") {
        run_gadro();
        run_vizuv(arguments);
        EXPECT_TRUE(completed()) << file_text("gadro.log") << file_text("vizuv.log");
    }
    /// All files that a run of the example leaves besides its text files.
    static std::vector<std::string> numeric_files() {
        std::vector<std::string> names;
        for (const auto& entry : fs::directory_iterator(".")) {
            const std::string name = entry.path().filename(), extension = entry.path().extension();
            const bool other = extension == ".GDF" || extension == ".POT" || extension == ".FRC" ||
                               extension == ".p2f" || extension == ".out";
            if (name.starts_with("BOX") && !other) names.push_back(name);
        }
        std::ranges::sort(names);
        return names;
    }
};
