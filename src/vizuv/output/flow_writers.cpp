// Pressures and velocities, on the panels of the whole body and at the field points.
#include "vizuv/output/table.h"
#include "vizuv/output/writers.h"

namespace vizuv {

namespace {

/// Where a panel of the stored part stands in the quadrant `code`, with dimensions.
Vec3 centre(const Run& run, std::size_t panel, int code) {
    // Only the coordinates move to the image. The callers print the number of the stored panel, so
    // the same number comes back in each quadrant with another place beside it.
    return core::Mirror(code)(run.model.panels[panel].centre * run.length());
}

/// Without diffraction the results belong to no heading.
void tell_heading(const Run& run, Table& table, HeadingLine layout, const core::Heading& heading) {
    // I5 in the layouts needs a whole number, so the table shows a rounded heading; the numeric
    // files get the full value from the callers. The loops over headings run in either case, only
    // this line is left out.
    if (run.model.diffraction()) table.write(layout, " Wave Heading (deg) :  ", nearest(heading.degrees));
}

/// Writes a velocity on its three files; returns its components for the table.
template <class... Place>
std::array<numerics::Amplitude, 3> write_velocity(NumericFiles& numeric, const std::array<Numeric, 3>& files,
                                                  const Vec3c& v, const Place&... place) {
    // A braced list is evaluated from left to right, so the x, y and z files are written in that
    // order, each with the same `place` values in front of its number.
    return {numeric.result(files[0], v[0], place...), numeric.result(files[1], v[1], place...),
            numeric.result(files[2], v[2], place...)};
}

}  // namespace

// For each heading and quadrant the pressure comes first and, if `changes` is given, its changes
// with U, V and O follow in blocks of the same form. Each value goes to the numeric file and to
// the table in one step.
void OUTPRB(Run& run, const core::Wave& wave, const BodyFlow& flow, const PressureChanges* changes) {
    constexpr std::array change_files{Numeric::body_pressure_U, Numeric::body_pressure_V, Numeric::body_pressure_O};
    constexpr std::array<std::string_view, 3> names{"Pb1U", "Pb1V", "Pb1O"};
    Table table(run, Option::body_flow);
    table.write("(//' HYDRODYNAMIC PRESSURE AT CENTROIDS OF INPUT PANELS')");
    const std::vector<int>& codes = quadrants(run.model.plan);
    const std::vector<core::Heading> headings = result_columns(run.headings);
    for (std::size_t h = 0; h < headings.size(); ++h) {
        tell_heading(run, table, "(A,I5)", headings[h]);
        for (std::size_t q = 0; q < codes.size(); ++q) {
            const int quadrant = int(q) + 1;
            // With a single code no line is written, as the stored panels are then the whole body.
            // The numeric file still gets quadrant number 1.
            if (codes.size() == 4) table.write("(A,I1)", "  Hydrodynamic pressure in quadrant No. ", quadrant);
            if (codes.size() == 2) table.write("(A,I1)", "  Hydrodynamic pressure in half     No. ", quadrant);
            const auto write_block = [&](Numeric file, const Matrix<cplx>& pressure) {
                // The same column serves the pressure and its changes, so the four matrices must
                // share one layout of headings and quadrants.
                const std::span<const cplx> values = pressure.col(flow.column(int(h), int(q)));
                for (std::size_t i = 0; i < values.size(); ++i) {
                    // Lid panels are passed over but keep their number: if panel 3 is one, the
                    // lines run 1, 2, 4. A reader of the results therefore cannot take the line
                    // count as the panel number.
                    if (core::is_lid(run.model.surface_flags, i)) continue;
                    const int panel = int(i) + 1;
                    const auto a =
                        run.numeric.result(file, values[i], wave.period, headings[h].degrees, quadrant, panel);
                    table.write("(I5,1P,3E12.2,5X,E13.5,I13)", panel, centre(run, i, codes[q]), a.modulus, a.degrees);
                }
            };
            table.write("('  I       x           y           z            Mod[Pb(I)]   Pha[Pb(I)]')");
            write_block(Numeric::body_pressure, flow.pressure);
            // The null test stands in the loop condition, so without changes the body never runs
            // and the pointer is not followed.
            for (std::size_t v = 0; changes && v < 3; ++v) {
                table.write("(//'  I       x           y           z          Mod[',A,'(I)] Pha[',A,'(I)] ')", names[v],
                            names[v]);
                write_block(change_files[v], (*changes)[v]);
            }
        }
        table.end_block();
    }
}

// Velocities are written in the order of `OUTPRB`, by heading, quadrant and panel, with three
// numeric files in place of one and the three components side by side on a line of the table.
void WRVEL5(Run& run, const core::Wave& wave, const BodyFlow& flow) {
    constexpr std::array files{Numeric::body_vx, Numeric::body_vy, Numeric::body_vz};
    Table table(run, Option::body_flow);
    table.write("(//' VELOCITY VECTOR AT CENTROIDS OF INPUT PANELS'/)");
    const std::vector<int>& codes = quadrants(run.model.plan);
    const std::vector<core::Heading> headings = result_columns(run.headings);
    for (std::size_t h = 0; h < headings.size(); ++h) {
        tell_heading(run, table, "(1X,A,I5/)", headings[h]);
        for (std::size_t q = 0; q < codes.size(); ++q) {
            const int quadrant = int(q) + 1;
            if (codes.size() == 4) table.write("(/1X,A,I1)", "  Velocity vector in quadrant No. ", quadrant);
            if (codes.size() == 2) table.write("(/1X,A,I1)", "  Velocity vector in half No. ", quadrant);
            table.write("(//'   I      x         y         z     Mod[Vx(I)] Pha Mod[Vy(I)] Pha Mod[Vz(I)] Pha'/)");
            // This is where the velocity of this heading and quadrant begins in the matrix. It has
            // its own function because a vector takes up more columns than a pressure, so
            // `flow.column` would not fit here.
            const std::int64_t column = flow.velocity_column(int(h), int(q));
            for (std::size_t i = 0; i < run.model.panels.size(); ++i) {
                if (core::is_lid(run.model.surface_flags, i)) continue;
                const int panel = int(i) + 1;
                const auto [x, y, z] =
                    write_velocity(run.numeric, files, velocity_at(flow.velocity, std::int64_t(i), column), wave.period,
                                   headings[h].degrees, quadrant, panel);
                table.write("(I5,3E10.2,3(E10.3,I5))", panel, centre(run, i, codes[q]), x.modulus, x.degrees, y.modulus,
                            y.degrees, z.modulus, z.degrees);
            }
        }
        // Each heading ends its part of the listing here; the block as a whole is ended once,
        // after the last heading.
        table.end_block_of_listing();
    }
    table.end_block();
}

// Fills numeric files alone, no table. The potentials are solved for each symmetry part on the
// stored panels, and this puts together from them the values on the whole body: diffraction by
// heading, quadrant and panel, then radiation by mode, quadrant and panel.
void OUTPRP(Run& run, const core::Wave& wave, const core::PeriodSolutions& solutions) {
    const core::PotentialRun& model = run.model;
    const std::vector<int>& codes = quadrants(model.plan);
    const std::size_t panels = model.panels.size();
    // A lid panel is written with a zero here, not left out as in `OUTPRB`, so each quadrant has a
    // line for each stored panel. `place` holds what comes between the period and the panel
    // number.
    const auto write = [&](Numeric file, std::size_t panel, cplx value, auto... place) {
        run.numeric.result(file, core::is_lid(model.surface_flags, panel) ? cplx() : value, wave.period, place...,
                           int(panel) + 1);
    };
    if (model.idiff > 0) {
        const real factor = real(wall_factor(model));
        const std::vector<core::Heading> headings = result_columns(run.headings);
        for (std::size_t h = 0; h < headings.size(); ++h)
            for (std::size_t q = 0; q < codes.size(); ++q)
                for (std::size_t i = 0; i < panels; ++i) {
                    // The total in a quadrant is the sum over the symmetry parts, each with the
                    // sign that its type has in that image. The columns hold the headings of the
                    // first part, then those of the next: with 3 headings, h = 1 and k = 2 give
                    // column 1 + 2 * 3 = 7.
                    cplx sum = 0;
                    for (std::size_t k = 0; k < model.plan.parts.size(); ++k)
                        sum += core::image_sign(model.plan.parts[k].type, codes[q]) *
                               solutions.diffraction.potential(std::int64_t(i), std::int64_t(h + k * headings.size()));
                    write(Numeric::diffraction_pressure, i, factor * sum, headings[h].degrees, int(q) + 1);
                }
    }
    if (!model.radiation()) return;
    for (const core::SymmetryPart& part : model.plan.parts)
        for (int mode : part.modes) {
            // A mode belongs to one part, so one sign replaces the sum used for diffraction. The
            // column is that of the mode's solution, not the mode number, and `wall_factor` is not
            // applied.
            const auto potential = solutions.radiation.potential.col(model.plan.solution[mode]);
            for (std::size_t q = 0; q < codes.size(); ++q)
                for (std::size_t i = 0; i < panels; ++i)
                    write(Numeric::radiation_pressure, i, core::image_sign(part.type, codes[q]) * potential[i],
                          mode + 1, int(q) + 1);
        }
}

// Works like `OUTPRB` for points in the fluid, where no symmetry enters: the row is the point, the
// column the heading, and points are numbered from 1 in the order of `run.control.field_points`.
// If there are none, just the headings are printed.
void OUTPRF(Run& run, const core::Wave& wave, const FieldFlow& flow, const PressureChanges* changes) {
    constexpr std::array change_files{Numeric::pressure_with_current, Numeric::field_pressure_V,
                                      Numeric::field_pressure_O};
    constexpr std::array<std::string_view, 3> names{"Pf1U", "Pf1V", "Pf1O"};
    Table table(run, Option::field_pressure);
    table.write("(//' HYDRODYNAMIC PRESSURE IN FLUID DOMAIN')");
    const std::vector<Vec3>& points = run.control.field_points;
    const std::vector<core::Heading> headings = result_columns(run.headings);
    for (std::size_t h = 0; h < headings.size(); ++h) {
        tell_heading(run, table, "(A,I5)", headings[h]);
        // The pressure and its changes share this block; the caller writes the column titles
        // first, since these differ.
        const auto write_block = [&](Numeric file, const Matrix<cplx>& pressure) {
            for (std::size_t k = 0; k < points.size(); ++k) {
                const auto a = run.numeric.result(file, pressure(std::int64_t(k), std::int64_t(h)), wave.period,
                                                  headings[h].degrees, int(k) + 1);
                table.write("(1P,3E12.2,2X,E17.5,I16)", points[k], a.modulus, a.degrees);
            }
        };
        table.write("('      x           y           z         Mod[Pf(x,y,z)]  Pha[Pf(x,y,z)]')");
        write_block(Numeric::field_pressure, flow.pressure);
        for (std::size_t v = 0; changes && v < 3; ++v) {
            table.write("(//'      x           y           z      Mod[',A,'(x,y,z)]  Pha[',A,'(x,y,z)] ')", names[v],
                        names[v]);
            write_block(change_files[v], (*changes)[v]);
        }
        table.end_block();
    }
}

void OUTVLF(Run& run, const core::Wave& wave, const FieldFlow& flow) {
    constexpr std::array files{Numeric::field_vx, Numeric::field_vy, Numeric::field_vz};
    Table table(run, Option::field_velocity);
    table.write("(//' VELOCITY VECTOR IN FLUID DOMAIN')");
    const std::vector<Vec3>& points = run.control.field_points;
    const std::vector<core::Heading> headings = result_columns(run.headings);
    for (std::size_t h = 0; h < headings.size(); ++h) {
        tell_heading(run, table, "(A,I5)", headings[h]);
        table.write("('     x         y         z         Mod(Vx)  Pha    Mod(Vy)  Pha    Mod(Vz)  Pha')");
        for (std::size_t k = 0; k < points.size(); ++k) {
            // Each heading takes three columns of the velocity matrix, so heading h = 2 starts at
            // column 6. The row is the point.
            const auto [x, y, z] =
                write_velocity(run.numeric, files, velocity_at(flow.velocity, std::int64_t(k), 3 * std::int64_t(h)),
                               wave.period, headings[h].degrees, int(k) + 1);
            table.write("(1P,3E10.2,1X,3(E11.3,I5))", points[k], x.modulus, x.degrees, y.modulus, y.degrees, z.modulus,
                        z.degrees);
        }
        table.end_block();
    }
}

}  // namespace vizuv
