// Section 2.11: the panels, corner by corner.
#include <array>

#include "korva/input/echo/echo.h"
#include "korva/store/body_axes.h"
#include "korva/store/options.h"
#include "korva/store/report.h"
#include "korva/store/run_data.h"

namespace korva {

namespace {

// Prints the panel table of section 2.11, five lines a panel, with page breaks. PanelArrays first
// loads five stored arrays, and print_panels then walks the bodies in order with one panel index
// that runs on through them. For a panel, print_panel adds the element record, gives lengths their
// size and turns points into the input axes. The line counter starts above the limit, so the first
// panel opens a page; later a page holds 11 panels, since the counter stands at 60 before the
// twelfth.
constexpr int most_lines = 55, lines_of_panel = 5;

/// The arrays of all panels, as the panel model stores them.
struct PanelArrays {
    std::vector<real> vertices, centres, normals, moments, lengths;

    // The accessors index without checks, so a read that fails must end the section before they
    // are called.
    Status read() {
        for (const auto& [type, values] :
             {std::pair{Record::panel_vertices, &vertices}, std::pair{Record::panel_centres, &centres},
              std::pair{Record::panel_normals, &normals}, std::pair{Record::panel_moments, &moments},
              std::pair{Record::panel_lengths, &lengths}})
            if (Status s = read_all(type, {1}, *values); !s.done()) return s;
        return {};
    }
    Vec3 vertex(int panel, int corner) const {
        // A panel takes 12 reals: four x, then four y, then four z. Corner 1 of panel 2 starts at
        // 25, so its coordinates stand at 25, 29 and 33.
        const real* v = &vertices[12 * std::size_t(panel) + std::size_t(corner)];
        return {{v[0], v[4], v[8]}};
    }
    Vec3 centre(int panel) const {
        const real* c = &centres[3 * std::size_t(panel)];
        return {{c[0], c[1], c[2]}};
    }
    /// Of the body that the panel belongs to, from 0.
    Vec3 normal(int panel, int body) const {
        // The row length follows from the arrays themselves, as the number of panels is the
        // centres over three. A row has six reals a body, of which the first three are the normal.
        const std::size_t row = normals.size() / (centres.size() / 3);
        const real* n = &normals[row * std::size_t(panel) + 6 * std::size_t(body)];
        return {{n[0], n[1], n[2]}};
    }
    real area(int panel) const { return moments[moments.size() / (centres.size() / 3) * std::size_t(panel)]; }
    real diagonal(int panel) const { return lengths[2 * std::size_t(panel) + 1]; }
};

void print_explanation() {
    print_file().write("(/,4X,A,/,4X,A)", "EXPLANATION:", "------------");
    explain("PI", "PANEL INDEX");
    explain("PANO", "EXTERNAL PANEL NUMBER AS READ FROM INPUT INTERFACE FILES");
    explain("SET", "SUPER ELEMENT TYPE NUMBER");
    explain("IND", "SUPERELEMENT TYPE OCCURANCE NUMBER");
    explain("IVER", "VERTEX NUMBER");
    explain("X,Y,Z", "COORDINATES OF VERTECES              [L]");
    explain("NX,NY,NZ", "NORMAL VECTOR OF THE PANELS (OUT OF THE FLUID)");
    explain("XC,YC,ZC", "CENTROIDAL COORDINATES OF THE PANELS [L]");
    explain("AREA", "AREA OF THE PANELS                   [L**2]");
    explain("DIAG", "DIMENSION OF THE PANELS              [L]");
}

void page_heading() {
    print_file().write(
        "(/,A)",
        "   PI   PANO IVER X          Y          Z          NX      NY      NZ      XC         YC         ZC  "
        "      AREA      DIAG");
    print_file().write("(A,/,A,/)", "        SET ", "        IND ");
}

Status print_panel(const PanelArrays& panels, int body, int panel) {
    std::array<real, panel_element::words> element;
    if (Status s = PGHYD(Get::record, Record::panel_elements, {panel + 1}, element); !s.done()) return s;
    const auto whole = [&element](int word) { return int(element[word]); };
    const real length = REACOM(Real::length);
    const auto in_input_axes = [&](const Vec3& p) { return TRFINC(body, Model::panels, p); };
    // The centre passes through TRFGBO before it is turned to the input axes, and the corners do
    // not. Keep the two conversions apart.
    const Vec3 centre = in_input_axes(TRFGBO(body, length * panels.centre(panel)));
    // A normal is a direction: it is turned, but neither shifted nor multiplied by the length.
    const Vec3 normal = turn_to_input(Model::panels, panels.normal(panel, body - 1), body);
    records::File& print = print_file();
    // 1P shifts the decimal point of the area. Without 0P after it the scale would stay on, and
    // DIAG would print ten times too large.
    print.write("(I5,I7,I2,3F11.3,1X,3F8.4,3F11.3,1P,E10.3,0P,F10.3)", panel + 1, whole(panel_element::number), 1,
                in_input_axes(length * panels.vertex(panel, 0)), normal, centre, length * length * panels.area(panel),
                length * panels.diagonal(panel));
    print.write("(5X,I7,I2,3F11.3)", whole(panel_element::superelement), 2,
                in_input_axes(length * panels.vertex(panel, 1)));
    print.write("(5X,I7,I2,3F11.3)", whole(panel_element::occurrence), 3,
                in_input_axes(length * panels.vertex(panel, 2)));
    // The width 14 is 5+7+2 of the lines above, so the corner number stays in its column. The
    // slash adds the blank line that makes five.
    print.write("(I14,3F11.3,/)", 4, in_input_axes(length * panels.vertex(panel, 3)));
    return {};
}

}  // namespace

Status print_panels(Findings&) {
    if (!LOGCOM(Option::panels_given) || !LOGCOM(Option::print_models)) return {};
    PanelArrays panels;
    if (Status s = panels.read(); !s.done()) return s;
    new_page();
    title("2.11 PANEL DATA FOR BASIC PART", '-');
    const std::span<const int> tops = IARCOM(IntegerRow::panel_models), counts = IARCOM(IntegerRow::body_panels);
    if (tops.size() == 1) {
        print_file().write("(A,I5)", "    TOP LEVEL SUPER ELEMENT FOR THE PANEL MODEL=", tops[0]);
    } else if (!tops.empty()) {
        print_file().write("(A,I5)", "    TOP LEVEL SUPER ELEMENTS FOR THE PANEL MODELS ARE:", tops[0]);
        // The label above is 54 characters long, so the further numbers line up under the first.
        for (int top : tops.subspan(1)) print_file().write("(54X,I5)", top);
    }
    print_explanation();
    int panel = 0, lines = most_lines + 1;
    for (int body = 1; body <= int(counts.size()); ++body)
        for (int i = 0; i < counts[body - 1]; ++i, ++panel, lines += lines_of_panel) {
            if (lines > most_lines) {
                new_page();
                page_heading();
                lines = lines_of_panel;
            }
            if (Status s = print_panel(panels, body, panel); !s.done()) return s;
        }
    return {};
}

}  // namespace korva
