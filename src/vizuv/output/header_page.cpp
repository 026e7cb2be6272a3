// The first page of the listing: what gadro has solved, what the bodies weigh, and which files belong to the run.
#include "base/modes.h"
#include "core/files/work_files.h"
#include "vizuv/output/table.h"
#include "vizuv/output/writers.h"

namespace vizuv {

namespace {

// Indexed by k in the order mass, damping, stiffness. tell_matrices and tell_files both rely on
// this order, so it must match the array of pointers there and run.control.matrix_files.
constexpr std::array matrix_titles{
    " Global body and external mass matrix:        ", " Global external damping matrix      :        ",
    " Global external stiffness matrix    :        "};

/// By 3 ISX + ISY + 4.
constexpr std::array symmetry_texts{"     Walls:  X=0,Y=0    ", "      Wall:      X=0    ", "Wall: X=0  Symmetry: Y=0",
                                    "      Wall:      Y=0    ", "    Symmetries: none    ", "     Symmetry:   Y=0    ",
                                    "Symmetry: X=0  Wall: Y=0", "     Symmetry:   X=0    ", "Symmetries:  X=0,Y=0    "};

/// The name that the first line of the echo gives to the geometry, " ... File:   BOX.GDF": the panels take it over.
std::string panel_file(const std::string& line) {
    const std::size_t colon = line.find(':');
    // The first colon ends the label, and all that follows it, later colons included, goes to
    // LJTABL. A line without a colon gives the fixed name.
    if (colon == line.npos) return "body.pnl";
    const std::string name = core::LJTABL(line.substr(colon + 1), ".pnl");
    // Without a slash rfind returns npos, and npos + 1 wraps round to 0, so the whole name is
    // kept.
    return name.substr(name.rfind('/') + 1);
}

Status copy_echo(Run& run) {
    std::vector<std::string> echo;
    if (const Status status = run.potentials.read_echo(echo); !status.done()) return status;
    for (const std::string& line : echo) run.listing.write("(A)", line);
    // NUMOPN builds the name of the panel file from run.names.panels, so this has to happen before
    // it runs. An empty echo leaves the name as it was, as there is no echo[0] to read.
    if (!echo.empty() && !run.settings.standard_names) run.names.panels = panel_file(echo[0]);
    return {};
}

void tell_settings(const Run& run, Table& page) {
    const core::PotentialRun& model = run.model;
    // Only for forms 2 and 3 is the density printed; for the others its text is empty and the line
    // holds the depth alone.
    const bool weighed = run.control.form == 2 || run.control.form == 3;
    // A depth of zero or less stands for infinite water. The model keeps lengths divided by the
    // length scale, so they are multiplied back for print: with a scale of 10 a depth of 5 appears
    // as 50.00000.
    const std::string depth = model.depth > 0
                                  ? records::format("(A,F15.5)", " Water depth: ", run.length() * model.depth)
                                  : " Water depth:        infinite";
    const std::string density = weighed ? records::format("(A,F15.5)", " Water density:", run.control.density) : "";
    page.write("(/A,F12.5,15X,A,F15.5)", " Gravity:", model.gravity, " Length scale:", run.length());
    // Both parts are already text, so one layout serves a finite or infinite depth with or without
    // a density.
    page.write("(A,6X,A)", depth, density);
    page.write("(A,I2,A,I2,A,I2)", " Panel quadrature indices:       IQUAD =", model.iquad, "   ILOG =", model.ilog,
               "   IDIAG =", model.idiag);
    page.write("(A,I6)", " Source formulation index:                   ISOR =", model.isor);
    page.write("(A,I6)", " Irregular frequency index:                   IRR =", model.irr);
    page.write("(A,I6)", " Diffraction/scattering formulation index: ISCATT =", model.iscatt);
    page.write("(A,I6)", " Number of blocks used in linear system:   ISOLVE =", model.solver.isolve());
    page.write("(A,I6)", " Wave drift damping index:                  IWADD =", model.iwadd);
    page.write("(/A)", " BODY PARAMETERS:");
}

/// A single body is counted whole, with what its planes of symmetry add.
void tell_panels(const core::PotentialRun& model, std::size_t b, Table& page) {
    const core::Body& body = model.bodies[b];
    const bool single = model.bodies.size() == 1;
    // With several bodies each is counted as it was given. A single body modelled by one of four
    // quadrants counts fourfold: 256 hull panels become 1024.
    const int copies = single ? int(quadrants(model.plan).size()) : 1;
    const int hull = copies * body.hull_panels, waterline = copies * int(body.waterline.size());
    // Both isx and isy must lie between -1 (wall) and 1 (symmetry), with 0 for neither, or the
    // index leaves the nine texts. For isx = 1 and isy = 0 it is 3 + 0 + 4 = 7, the text for
    // symmetry about X=0 alone.
    if (single)
        page.write("(A,I6,4X,A,I5,4X,A)", " Total panels:", hull, "Waterline panels:", waterline,
                   symmetry_texts[3 * model.isx + model.isy + 4]);
    else
        page.write("(A,I2,6X,A,I6,4X,A,I5)", " Body number: N=", int(b) + 1, " Total panels:", hull,
                   "Waterline panels:", waterline);
    // body.panels counts the hull and the free surface inside it, so the difference is what the
    // latter adds. With 300 panels, 256 of them on the hull, and four copies this gives 1200 -
    // 1024 = 176.
    if (model.irr >= 1 && model.irr <= 3)
        page.write("(A,A,I6)", single ? "" : "                 ", " Free surface panels:", copies * body.panels - hull);
}

void tell_hydrostatics(const Run& run, std::size_t b, Table& page) {
    using namespace modes;
    const core::Body& body = run.model.bodies[b];
    const real length = run.length();
    const std::int64_t first = run.model.first_mode(b);
    // The block on the diagonal that belongs to this body: rows and columns both start at its
    // first mode, so coupling with other bodies is not shown.
    const auto c = run.motion.restoring.view().block(first, first, 6, 6);
    const Vec3 place = length * body.position;
    page.write("(/A,F10.4,A,F10.4,A,F10.4,A,F6.1)", " XBODY =", place[0], " YBODY =", place[1], " ZBODY =", place[2],
               " PHIBODY =", body.rotation);
    // Volumes grow with the cube of the length scale, places with its first power: at a scale of 2
    // a stored volume of 1 is printed as 8.
    page.write("(A,3G13.6)", " Volumes (VOLX,VOLY,VOLZ):         ", length * length * length * body.volume);
    page.write("(A,3F13.6)", " Center of Buoyancy (Xb,Yb,Zb):", length * body.buoyancy);
    page.write("(A)", " Hydrostatic and gravitational restoring coefficients: ");
    // Unlike the lengths above, the coefficients are printed as they are stored, without the
    // length scale.
    page.write("(A,3G14.6)", " C(3,3),C(3,4),C(3,5):", c(heave, heave), c(heave, roll), c(heave, pitch));
    page.write("(A,3G14.6)", " C(4,4),C(4,5),C(4,6):              ", c(roll, roll), c(roll, pitch), c(roll, yaw));
    page.write("(A,2G14.6)", "        C(5,5),C(5,6):                            ", c(pitch, pitch), c(pitch, yaw));
}

/// The body's own block of the matrices that are given, as they are given.
void tell_matrices(const Run& run, std::size_t b, Table& page) {
    const ExternalMatrices& external = run.control.external;
    const std::int64_t first = run.model.first_mode(b);
    const std::array<const Matrix<real>*, 3> matrices{&external.mass, &external.damping, &external.stiffness};
    for (std::size_t k = 0; k < 3; ++k) {
        if (!run.control.bodies[b].given[k]) continue;
        page.write("(A)", matrix_titles[k]);
        // The matrices span the modes of all bodies, so rows and columns are both shifted by
        // first: with first = 6 the block covers 6 to 11 each way.
        for (std::int64_t i = first; i < first + 6; ++i) {
            Vec6 row;
            for (int j = 0; j < 6; ++j) row[j] = (*matrices[k])(i, first + j);
            page.write("(1X,1P,6E12.4)", row);
        }
        page.write("()");
    }
}

void tell_mass(const Run& run, std::size_t b, Table& page) {
    const BodyMass& mass = run.control.bodies[b];
    const char* centre = " Center of Gravity  (Xg,Yg,Zg):";
    if (mass.form == MassForm::gyration) {
        // Only the height is written for this form. The 26 blanks are the width of two F13.6
        // fields, which puts it in the column of Zg.
        page.write("(A,26X,F13.6)", centre, mass.gravity_centre[2]);
        // The 19 blanks are as wide as the label, so the second and third lines stand beneath the
        // first.
        page.write("(A,3F13.6/19X,3F13.6/19X,3F13.6/)", " Radii of gyration:", transpose(mass.gyration));
    }
    if (mass.form == MassForm::matrices) {
        page.write("(A,3F13.6/)", centre, mass.gravity_centre);
        // With form 2 and more than one body the matrices are left out here and only the centre of
        // gravity is written.
        const bool in_files = run.control.form == 2 && run.control.bodies.size() > 1;
        if (!in_files) tell_matrices(run, b, page);
    }
}

void tell_files(const Run& run, Table& page) {
    // A matrix without a file has an empty name and gets no line.
    for (std::size_t k = 0; k < 3; ++k)
        if (const MatrixFile& file = run.control.matrix_files[k]; !file.name.empty())
            page.write("(A,6X,A/1X,A)", matrix_titles[k], in_columns(file.name), file.title);
    const std::string rule(72, '-');
    page.write("(/1X,A)", rule);
    page.write("(28X,A)", "Output from  HOLTA");
    page.write("(1X,A)", rule);
    page.write("(A,11X,A,A,A)", " RIZEV run date and starting time:  ", run.started.date, "   --  ", run.started.time);
    page.write("(1X,A)", rule);
    page.write("(A,A,A,A)", " I/O Filenames:  ", in_columns(run.names.control), in_columns(run.names.potentials),
               in_columns(run.names.listing));
}

void tell_second_order(const Run& run, Table& page) {
    const int level = run.control.options.second_order();
    if (level == 0) return;
    // Level 1 names the file of pairs alone. Higher levels also name the free-surface file, and
    // the first name is then padded so that the second starts in its column.
    if (level == 1)
        page.write("(17X,A)", run.names.pairs);
    else
        page.write("(17X,A,A)", in_columns(run.names.pairs), run.names.surface);
    page.write("(A,A)", " FRC: ", run.control.title);
    page.write("(A,A)", " PT2: ", run.second_order.title);
    if (level > 1) page.write("(A,A/)", " FDF: ", run.surface.head.title);
}

}  // namespace

// Only reading the echo can end the page early; the listing then holds the banner and nothing of
// the page proper. The echo comes before the rest because it also settles the name of the panel
// file.
Status OUTHDR(Run& run) {
    core::CODBAN(run.listing, run.version, run.released);
    if (const Status status = copy_echo(run); !status.done()) return status;
    // This table goes to the listing and the screen, whatever the options say, whereas copy_echo
    // writes to the listing alone.
    Table page(run);
    tell_settings(run, page);
    for (std::size_t b = 0; b < run.model.bodies.size(); ++b) {
        tell_panels(run.model, b, page);
        tell_hydrostatics(run, b, page);
        tell_mass(run, b, page);
    }
    tell_files(run, page);
    tell_second_order(run, page);
    return {};
}

}  // namespace vizuv
