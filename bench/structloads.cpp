// Pressures on the faces of a structural model. Aims: matching takes at most twice the time per face when faces and
// panels are ten times as many; writing the load file takes at most 1.5 times as long as the bare records.
#include <cstdio>
#include <filesystem>
#include <numbers>

#include "interfacefile/record_file.h"
#include "korva/store/options.h"
#include "korva/store/run_block.h"
#include "korva/structloads/face_pressures.h"
#include "timing.h"

using namespace korva;

namespace {

// Times two steps of putting panel pressures on the faces of a structural model: finding the panel
// for a face, and writing the load file. Both use half-cylinder hulls of any fineness, with panels
// made from a coarser set of the same faces. Matching is compared between two sizes, writing with
// the bare output of the records that an earlier load file held. The exit code is 0 when both
// ratios keep to their limits.
constexpr int waves = 5;

/// The faces of a round hull, 100 m long with a draught of 10 m.
std::vector<ShellFace> faces_of(int around, int along) {
    const auto point = [&](int i, int k) {
        // Half a turn from y = 10 at the waterline through the keel at z = -10 to y = -10.
        const real angle = std::numbers::pi_v<real> * real(i) / real(around);
        return Vec3{{100 * real(k) / real(along), 10 * std::cos(angle), -10 * std::sin(angle)}};
    };
    std::vector<ShellFace> faces;
    for (int i = 0; i < around; ++i)
        for (int k = 0; k < along; ++k) {
            ShellFace& face = faces.emplace_back();
            face.element = int(faces.size());
            face.code = 1;
            face.nodes = face.corners = 4;
            // Along the hull first, then round it: by the right-hand rule the normal points out of
            // the hull.
            face.corner = {point(i, k), point(i, k + 1), point(i + 1, k + 1), point(i + 1, k)};
            std::ranges::copy(face.corner, face.node.begin());
            // Needs the corners, so it comes last; `field_of` takes centre, normal and area from
            // the face afterwards.
            FACGEO(face);
        }
    return faces;
}

PressureField field_of(int around, int along) {
    PressureField field;
    for (const ShellFace& face : faces_of(around, along))
        field.panels.push_back({face.centre, face.normal, face.corner, face.area});
    field.images = {core::Mirror(core::hull_itself)};
    field.waves = waves;
    // One value for each panel and wave: 1200 panels and 5 waves make 6000.
    field.values.assign(field.panels.size() * waves, {0.3f, -0.4f});
    return field;
}

void prepare_store() {
    check(bool(records::unit(RUNCOM.print).open("/dev/null", records::Open::unknown)));
    // The matching distance and angle are the same 2 and 10 that `time_of_match` passes directly.
    const std::pair<Real, real> parameters[] = {
        {Real::density, 1025}, {Real::gravity, 9.81f}, {Real::match_distance, 2}, {Real::match_angle, 10}};
    for (const auto& [which, value] : parameters) check(INREAC(which, value).done());
    option_store.logicals[int(Option::formatted_load_files)] = true;
}

double time_of_match(const std::vector<ShellFace>& faces, PressureField field) {
    const double all = fastest(5, [&] {
        // Building the search is timed too, and its cost is shared out over the faces.
        field.search = PanelSearch(field.panels);
        // A face without a panel ends the benchmark, so the time covers successful matches alone.
        for (const ShellFace& face : faces)
            check(PANMAT(field.panels, field.search, {face.centre, face.normal}, {2, 10}).panel >= 0);
    });
    return all / double(faces.size());
}

double matching() {
    // 10,024 faces on 1200 panels here, 100,005 on 11,970 below. A ratio near 1 means that the
    // time for a face hardly depends on the size.
    const double few = time_of_match(faces_of(56, 179), field_of(20, 60));
    const double many = time_of_match(faces_of(177, 565), field_of(63, 190));
    std::printf("matching a face: %.2f us with 1,200 panels, %.2f us with 12,000, ratio %.2f\n", 1e6 * few, 1e6 * many,
                many / few);
    return many / few;
}

std::vector<interfacefile::InterfaceRecord> records_on_file() {
    std::vector<interfacefile::InterfaceRecord> all;
    records::File file;
    check(bool(file.open("L1.FEM", records::Open::read)));
    interfacefile::RecordFile in(file);
    // Reads until REDREC reports no further record.
    for (interfacefile::InterfaceRecord record; REDREC(in, record);) all.push_back(record);
    return all;
}

double writing() {
    const std::vector<ShellFace> faces = faces_of(56, 179);
    PressureTransfer transfer;
    transfer.axes.gravity = {{0, 0, -9.81f}};
    transfer.sea = field_of(20, 60);
    // Built from the panels, so it has to follow `field_of`.
    transfer.sea.search = PanelSearch(transfer.sea.panels);
    const LoadCases cases{.dynamic = 1, .waves = waves, .headings = 1};
    // Made once and kept over the runs, so that the timed ones profit from the matches of the
    // first.
    FacePressures pressures(transfer, cases);
    const auto write = [&] {
        std::filesystem::remove("L1.FEM");
        LoadFile file;
        check(file.create(1).done());
        pressures.begin(file, cases);
        pressures.rewind();
        for (const ShellFace& face : faces) pressures.BEUDYN(face, transfer.sea);
        check(bool(file.close()));
    };
    write();  // the faces find their panels
    const std::vector<interfacefile::InterfaceRecord> all = records_on_file();
    // Guards against timing an almost empty file: 10,024 faces and 5 waves require more than
    // 50,120 records.
    check(all.size() > faces.size() * waves);
    const double loads = fastest(5, write);
    // Creating and closing the file count here as well, as they do in the timed `write`.
    const double bare = fastest(5, [&] {
        records::File file;
        std::filesystem::remove("bare");
        check(bool(file.open("bare", records::Open::fresh)));
        interfacefile::RecordFile out(file);
        for (const interfacefile::InterfaceRecord& record : all) check(bool(WRTREC(out, record)));
        check(bool(file.close()));
    });
    std::printf("load file / its records alone: %.2f\n", loads / bare);
    return loads / bare;
}

}  // namespace

int main() {
    const auto folder = std::filesystem::temp_directory_path() / "bench_structloads";
    std::filesystem::create_directories(folder);
    std::filesystem::current_path(folder);
    prepare_store();
    // A single & runs both measurements and prints both results, even if the first misses its
    // limit.
    const bool good = (matching() <= 2) & (writing() <= 1.5);
    // Leaves the folder before it is removed.
    std::filesystem::current_path("/");
    std::filesystem::remove_all(folder);
    return good ? 0 : 1;
}
