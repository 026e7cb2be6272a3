#include "korva/subprograms/save_file_head.h"

#include <algorithm>
#include <cmath>

#include "frame/messages.h"
#include "interfacefile/record_file.h"
#include "korva/store/body_axes.h"
#include "korva/store/options.h"
#include "korva/store/report.h"
#include "korva/store/run_block.h"
#include "korva/subprograms/hull_files.h"
#include "korva/subprograms/hull_panels.h"
#include "korva/subprograms/saved_solutions.h"
#include "korva/subprograms/solved_problems.h"

namespace korva {

namespace {

/// Identifies korva as the program that the file belongs to.
constexpr real program_number = 1;

constexpr std::size_t body_words = 31;

// What must agree for the solutions to hold ---------------------------------------------------------------------------

/// A word of GPBODCAR, counted from 0.
struct Mark {
    const char* name;
    std::size_t word;
    real value, tolerance;
    /// Added on the file. Older files have zeros in the words of these marks: there any value will do.
    real offset = 0;

    bool agrees_with(real on_file) const {
        return (offset != 0 && on_file == 0) || std::abs(value + offset - on_file) <= tolerance;
    }
};

real displaced_volume() {
    const std::span<const real> volumes = ARRCOM(RealRow::displacements);
    return volumes.empty() ? 0 : volumes[0] * std::pow(REACOM(Real::length), 3.0f);
}

/// Where the corners of all panels are, over L, also of those beside the hull. Each counts by its place in the list:
/// hulls that move apart, or change places, keep their plain means.
struct Shape {
    Vec3d mean{}, mean_square{};  ///< in the axes of the sea
    Vec3d in_body{};              ///< mean in the axes of the bodies, about which the modes turn

    Shape() {
        const real length = REACOM(Real::length);
        const std::vector<core::PanelVertices> beside = panels_beside_hull();
        double place = 0, sum = 0;
        for (int body = 1; body <= INTCOM(Integer::bodies); ++body) {
            std::vector<core::PanelVertices> panels;
            if (!read_body_panels(body, panels).done()) continue;  // WW2GDF fails then
            panels.insert(panels.end(), beside.begin(), beside.end());
            for (const core::PanelVertices& panel : panels)
                for (const Vec3& corner : panel) {
                    const Vec3 in_sea = TRFGLB(body, length * corner);
                    sum += ++place;
                    for (int axis = 0; axis < 3; ++axis) {
                        const double x = in_sea[axis] / length;
                        mean[axis] += place * x;
                        mean_square[axis] += place * x * x;
                        in_body[axis] += place * corner[axis];
                    }
                }
        }
        if (sum > 0)
            for (Vec3d* value : {&mean, &mean_square, &in_body}) *value *= 1 / sum;
    }
};

std::vector<Mark> marks_of_run() {
    constexpr real close = 1e-3f;
    const real length = REACOM(Real::length), gravity = REACOM(Real::gravity), density = REACOM(Real::density),
               volume = displaced_volume();
    std::vector<Mark> marks{{"GRAV", 1, gravity, close * gravity},
                            {"RHO", 2, density, close * density},
                            {"CLENG", 9, length, close * length},
                            {"VOL", 17, volume, close * std::abs(volume)},
                            {"ZWP", 30, 0, close * std::max<real>(length, 0)}};

    constexpr real offset = 1000, more_than_rounding = 2e-4f;
    const auto add = [&](const char* name, std::size_t word, double value) {
        marks.push_back({name, word, real(value), more_than_rounding, offset});
    };
    const real depth = solved_depth();
    add("DEPTH", 3, depth > 0 ? depth / length : depth);
    add("SYMM", 4, LOGCOM(Option::symmetric_x) + 2 * LOGCOM(Option::symmetric_y));
    const Shape shape;
    add("XMEAN", 10, shape.mean[0]);
    add("YMEAN", 11, shape.mean[1]);
    add("ZMEAN", 12, shape.mean[2]);
    add("X**2", 22, shape.mean_square[0]);
    add("Y**2", 23, shape.mean_square[1]);
    add("Z**2", 24, shape.mean_square[2]);
    add("XBODY", 25, shape.in_body[0]);
    add("YBODY", 26, shape.in_body[1]);
    add("ZBODY", 28, shape.in_body[2]);
    return marks;
}

/// GPBODCAR: the marks, and the mass of the body.
std::vector<real> body_record() {
    const Vec3 gravity = AR3COM(Vector::gravity), buoyancy = AR3COM(Vector::buoyancy);
    std::vector<real> words(body_words);
    words[0] = real(words.size());
    words[5] = words[6] = 1;
    words[7] = program_number;
    words[13] = REACOM(Real::mass);
    std::ranges::copy(gravity.a, words.begin() + 14);
    std::ranges::copy(buoyancy.a, words.begin() + 18);
    words[21] = REACOM(Real::waterplane);
    words[27] = 1;
    for (const Mark& mark : marks_of_run()) words[mark.word] = mark.value + mark.offset;
    return words;
}

}  // namespace

IoStatus write_save_file_head(records::File& file) {
    interfacefile::RecordFile out(file);
    const interfacefile::InterfaceRecord head[] = {
        {"IDENT", {1, 1, program_number, 0}, {}},
        {"TEXT",
         {1, 0, 4, 72},
         {"KORVA SAVE/RESTART FILE FOR RUN :", RUNCOM.title[0], RUNCOM.title[1], RUNCOM.title[2]}}};
    IoStatus status;
    for (const interfacefile::InterfaceRecord& record : head)
        if (status) status = WRTREC(out, record);
    if (status) status = DATREC(out, RUNCOM.identity);
    if (status) status = WRTREC(out, {"GPBODCAR", body_record(), {}});
    if (status) status = WRTREC(out, {"IEND", {0, 0, 0, 0}, {}});
    return status;
}

Status check_saved_body(const std::vector<real>& words) {
    if (words.size() < body_words || words[0] != body_words) return save_file_mismatch();
    bool same = true;
    for (const Mark& mark : marks_of_run()) {
        if (mark.agrees_with(words[mark.word])) continue;
        // Two hulls may differ by less than two digits show.
        const char* line = mark.offset > 0 ? "PARAMETER : $$$$$ = $$$$$$$G$$$$$ ( ON FILE : $$$$$$$$G$$$$$ )"
                                           : "PARAMETER : $$$$$ = $$$$$$$$$$G$$ ( ON FILE : $$$$$$$$$$$G$$ )";
        frame::issue({line}, {mark.name, mark.value, words[mark.word] - mark.offset}, 2);
        same = false;
    }
    return same ? Status{} : save_file_mismatch();
}

Status save_file_mismatch() {
    return frame::refused({"MISMATCH BETWEEN DATA ON RESTART FILE AND PRESENT RUN",
                           "DELETE " + std::string(save_file) + ", OR GIVE 200 IN FIELD 2 OF korvaA1."},
                          {}, 2);
}

}  // namespace korva
