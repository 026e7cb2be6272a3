// The panel file of a single body.
#include <algorithm>
#include <array>
#include <cmath>

#include "core/files/panel_file.h"
#include "frame/files.h"
#include "frame/messages.h"
#include "frame/texts.h"
#include "korva/input/check_report.h"
#include "korva/input/control/control_records.h"
#include "korva/input/panels/panel_model.h"
#include "korva/store/body_axes.h"
#include "korva/store/extra_panels.h"
#include "korva/store/limits.h"
#include "korva/store/negligible.h"
#include "korva/store/options.h"
#include "korva/store/report.h"
#include "korva/store/run_block.h"

namespace korva {

namespace {

// Ends the reading with -2, which GDFINF hands on as it is. Panel 0 stands for the lines before
// the first panel: title, scale, symmetry and counts.
Status unreadable(int panel) {
    frame::issue({"ERROR READING GDF FILE, PANEL $$$$$$"}, {panel});
    return {-2};
}

/// Whether the file was made for this input. Both were read by the same path from text to number.
Status check_head(const core::PanelFileHead& head, const PanelBody& body) {
    if (INTCOM(Integer::bodies) > 1)
        return frame::refused(
            {"KORVA is restricted to read GDF files for single", "body analysis only. The run is terminated "});
    // The generator of the hull is told the symmetry by the input alone, so a file drawn for
    // another symmetry would give half a hull or a doubled one.
    if (head.isx != body.isx || head.isy != body.isy)
        return frame::refused({"The symmetry options on the GDF file is not    ",
                               "compatible with the symmetry options specified ", "in the KORVA input"});
    // The test is a negated <= so that a NaN is refused too; written with > it would let one pass.
    if (!(std::abs(head.length - REACOM(Real::length)) <= negligible))
        return frame::refused(
            {"The characteristic length specified on the GDF", "file is not compatible with the characteristic",
             "length specified in the KORVA input", "Characteristic length from GDF is $$$$$$$.$$$"},
            {head.length});
    if (!(std::abs(head.gravity - REACOM(Real::gravity)) <= negligible))
        return frame::refused(
            {"The acceleration of gravity specified on the ", "GDF file is not compatible characteristic length",
             "specified in the KORVA input", "Acceleration of gravity from GDF is $$$$$$$.$$$"},
            {head.gravity});
    return {};
}

/// Reads panels `first` to `last`, counted from 1 as in the file.
Status read_panels(core::PanelFileReader& file, int first, int last, std::vector<core::PanelVertices>& panels) {
    // The file gives lengths in the units of the input, while panels are held over L. With L = 100
    // a vertex at x = 25 becomes 0.25.
    const real per_length = 1 / REACOM(Real::length);
    // Appends to what the list holds already. When `last` is less than `first`, as for a file
    // without extra panels, nothing is read and the status is good.
    for (int panel = first; panel <= last; ++panel) {
        core::PanelVertices vertices;
        if (!file.panel(vertices)) return unreadable(panel);
        for (Vec3& vertex : vertices) vertex *= per_length;
        panels.push_back(vertices);
    }
    return {};
}

/// Where still water is in the axes of the body.
real still_water() { return -TRFGLB(1, {})[2] / REACOM(Real::length); }

/// `gadro` takes no panel that rises out of the water.
void check_level(std::span<const core::PanelVertices> panels, int first, Findings& found) {
    // The slack is over L: with L = 100 a vertex may stand 0.0001 above the surface before its
    // panel counts as rising out.
    const real surface = still_water() + 1e-6f;
    const auto rises = [surface](const core::PanelVertices& panel) {
        return std::ranges::any_of(panel, [surface](const Vec3& vertex) { return vertex[2] > surface; });
    };
    // Only the first such panel is named, and one error is counted however many there are.
    const auto dry = std::ranges::find_if(panels, rises);
    if (dry == panels.end()) return;
    model_error(found, {"*** ERROR IN PANEL MODEL: PANEL NO." + number(first + int(dry - panels.begin()), 6) +
                        " OF THE PANEL FILE RISES OUT OF THE WATER."});
}

/// `gadro` solves what hangs below the surface as a hull, which is wrong for a thin plate.
void warn_of_plates(Findings& found) {
    // The level is worked out once, when the lambda is made. Without extra panels all_of is true
    // and nothing is printed.
    const auto in_surface = [level = still_water()](const core::PanelVertices& panel) { return is_lid(panel, level); };
    if (!std::ranges::all_of(extra_panels, in_surface))
        print_warning(found, "ADDITIONAL PANELS BELOW THE STILL WATER LEVEL ARE TREATED AS PARTS OF THE HULL.");
}

/// Panels behind a plane of symmetry stand where the mirror images of others do. A corner may miss the plane by a
/// hundredth of the hull's width.
void warn_of_both_sides(std::span<const core::PanelVertices> panels, const PanelBody& body, Findings& found) {
    const auto on_both_sides = [panels](int axis) {
        // Both start from 0, the plane itself, so a hull that lies wholly on one side gives 0 for
        // the smaller overhang and never warns.
        real least = 0, largest = 0;
        for (const core::PanelVertices& panel : panels)
            for (const Vec3& vertex : panel) {
                least = std::min(least, vertex[axis]);
                largest = std::max(largest, vertex[axis]);
            }
        // The smaller overhang is held against the whole width. From -0.5 to 10 the limit is
        // 0.105, and 0.5 exceeds it; from -0.05 to 10 the limit is 0.1005, and 0.05 passes as a
        // missed corner.
        return std::min(-least, largest) > 0.01f * (largest - least);
    };
    if ((body.isx == core::MirrorPlane::symmetry && on_both_sides(0)) ||
        (body.isy == core::MirrorPlane::symmetry && on_both_sides(1)))
        print_warning(found, "THE PANEL FILE HAS PANELS ON BOTH SIDES OF A PLANE OF SYMMETRY. THEY COUNT TWICE.");
}

}  // namespace

Status GDFINF(PanelModel& model, PanelBody& body, Findings& found) {
    const Trace trace("GDFINF");
    // The number of the body is fixed at 1, as check_head refuses a run with several.
    const std::string name = RUNCOM.model_file(Model::panels, 1) + ".GDF";
    core::PanelFileReader file;
    if (const IoStatus opened = file.open(name); !opened) {
        frame::MSGPUT("ERROR OPENING GDF FILE");
        frame::MSGTXT(1, name);
        frame::MSGOPR(opened);
        frame::MSGUSE(-1);
        return {-1};
    }
    frame::issue({"The following panel file on GDF format is read:", " " + name, " "});

    core::PanelFileHead head;
    int all = 0, hull = 0, extra = 0;
    // The chain stops at the first part that can't be read, and the values are used only when all
    // three were.
    if (!file.title(head.title) || !file.scale(head.length, head.gravity) || !file.symmetry(head.isx, head.isy))
        return unreadable(0);
    // Comes before the counts and panels, so that a file that doesn't fit is refused without
    // reading them.
    if (Status s = check_head(head, body); !s.done()) return s;
    const bool counts_extra = PanelInput{INTCOM(Integer::panel_input)} == PanelInput::with_extra_panels;
    // Without extra panels the file gives a single count and `extra` stays 0, which makes the
    // second call of read_panels below an empty one.
    if (!(counts_extra ? file.counts(all, hull, extra) : file.count(hull))) return unreadable(0);
    if (hull < 0 || extra < 0) return unreadable(0);
    // The status is good although an error is counted: no panel has been added, and `generate`
    // stops at the empty list. Testing before the reading keeps a huge count from filling memory.
    if (hull > most_panels || extra > most_panels) {
        report_too_many_panels(found);
        return {};
    }

    std::vector<core::PanelVertices> panels;
    // The panels go to a list of their own first, because lids among them have to be parted from
    // the hull.
    if (Status s = read_panels(file, 1, hull, panels); !s.done()) return s;
    check_level(panels, 1, found);
    warn_of_both_sides(panels, body, found);
    // The list belongs to the store and outlives this call, so what an earlier reading left has to
    // go before lids and extra panels are added.
    extra_panels.clear();
    for (const core::PanelVertices& vertices : panels) {
        // A lid in the hull's part of the file joins the extra panels and is not counted in the
        // body. A file of nothing but lids therefore ends with a count of 0, which `generate`
        // reports.
        if (is_lid(vertices, still_water()))
            extra_panels.push_back(vertices);
        else
            model.panels.push_back({vertices, {}, 4});
    }
    if (Status s = read_panels(file, hull + 1, hull + extra, extra_panels); !s.done()) return s;
    check_level(extra_panels, hull + 1, found);
    warn_of_plates(found);
    // The size of the whole list is the body's count only because there is a single body, whose
    // first panel is at 0.
    body.count = int(model.panels.size());
    return {};
}

}  // namespace korva
