// Wave-drift damping, and the changes of first-order results with heading, wave number and velocity.
#include "core/hull/symmetry.h"
#include "vizuv/output/table.h"
#include "vizuv/output/writers.h"

namespace vizuv {

// Writes four blocks, K, U, V and O, in one loop over a short list that gives each its numeric
// file, column headings, matrix and the rule for which columns go with a row. The modes come
// grouped by symmetry part, and an entry is written only where the column's mode lies in the part
// that goes with the row's, so the remaining pairs of modes get no line at all rather than a zero.
void write_changes(Run& run, const core::Wave& wave, const AddedMassChanges& changes) {
    const core::SymmetryPlan& plan = run.model.plan;
    const core::DriftPartners partners = core::WDDSYM(plan);
    // The list holds references into `changes` and pointers into `partners`, so both have to
    // outlive it. A null `partner` means that row and column come from the same part.
    const struct {
        Numeric file;
        records::LayoutFor<> columns;
        const Matrix<cplx>& values;
        const std::vector<int>* partner;
    } components[] = {
        {Numeric::added_mass_K, "('     I     J    Re(fK(I,J))    Im(fK(I,J))')", changes.K, nullptr},
        {Numeric::added_mass_U, "('     I     J   Re(f1U(I,J))   Im(f1U(I,J))')", changes.moving[0], &partners.x.part},
        {Numeric::added_mass_V, "('     I     J   Re(f1V(I,J))   Im(f1V(I,J))')", changes.moving[1], &partners.y.part},
        {Numeric::added_mass_O, "('     I     J   Re(f1O(I,J))   Im(f1O(I,J))')", changes.moving[2],
         &partners.xy.part}};
    Table table(run, Option::added_mass);
    for (const auto& component : components) {
        table.write(component.columns);
        for (std::size_t k = 0; k < plan.parts.size(); ++k)
            for (const int i : plan.parts[k].modes)
                for (const int j : plan.parts[component.partner ? std::size_t((*component.partner)[k]) : k].modes) {
                    // Modes count from 0 here and from 1 in the output, and `plan.solution` turns
                    // a mode into its row or column of the matrix. Modes 0 and 4 are thus written
                    // as 1 and 5, whatever rows their solutions have.
                    const cplx value = component.values(plan.solution[i], plan.solution[j]);
                    run.numeric.line(component.file, wave.period, i + 1, j + 1, value);
                    table.write("(2I6,1P,2E15.6)", i + 1, j + 1, value.real(), value.imag());
                }
        table.end_block();
    }
}

// Goes by heading, then by component, with a line for each solution in `run.order`. An option
// other than `haskind_force` and `motion` is taken as diffraction, so a further option needs its
// own branch here or its numbers land on the diffraction files.
void write_changes(Run& run, const core::Wave& wave, Option option, const DriftValues& values) {
    struct Component {
        Numeric file;
        const char* name;
        const Matrix<cplx>& values;
    };
    // The order is fixed, first the change with heading and then U, V and O, because `components`
    // takes the files by index. For motions the U file has the name `motion_with_current`.
    const auto files = [&]() -> std::array<Numeric, 4> {
        using enum Numeric;
        if (option == Option::haskind_force)
            return {haskind_force_B, haskind_force_U, haskind_force_V, haskind_force_O};
        if (option == Option::motion) return {motion_B, motion_with_current, motion_V, motion_O};
        return {diffraction_force_B, diffraction_force_U, diffraction_force_V, diffraction_force_O};
    }();
    const std::string symbol = option == Option::motion ? "RAO" : "Xh";
    const Component components[] = {{files[0], "B", values.heading},
                                    {files[1], "1U", values.moving[0]},
                                    {files[2], "1V", values.moving[1]},
                                    {files[3], "1O", values.moving[2]}};
    Table table(run, option);
    for (std::size_t h = 0; h < run.headings.size(); ++h) {
        const real heading = run.headings[h].degrees;
        for (const Component& component : components) {
            const std::string name = '[' + symbol + component.name + "(I)]";
            // A15 sets a text to the right in 15 places, like the numbers below it. The longest
            // title, such as Mod[RAO1U(I)], has 13 characters and so is not cut.
            table.write("(5X,'I',A15,A15)", "Mod" + name, "Pha" + name);
            for (const int solution : run.order) {
                const int mode = run.model.plan.mode[solution] + 1;
                // The one call puts the value on the numeric file and hands back modulus and phase
                // for the table, so the two outputs cannot differ in mode or heading.
                const auto a = run.numeric.result(component.file, component.values(solution, std::int64_t(h)),
                                                  wave.period, heading, mode);
                table.write("(I6,1P,E15.6,I15)", mode, a.modulus, a.degrees);
            }
            table.end_block();
        }
    }
}

void write_changes(Run& run, const core::Wave& wave, const BodyFlow& flow, const PressureChanges& changes) {
    constexpr std::array files{Numeric::body_pressure_U, Numeric::body_pressure_V, Numeric::body_pressure_O};
    constexpr std::array names{"Pb1U", "Pb1V", "Pb1O"};
    const std::vector<int>& codes = core::quadrants(run.model.plan);
    const std::vector<core::Heading> headings = result_columns(run.headings);
    Table table(run, Option::body_flow);
    for (std::size_t h = 0; h < headings.size(); ++h)
        for (std::size_t q = 0; q < codes.size(); ++q)
            for (std::size_t v = 0; v < 3; ++v) {
                table.write("(//'  I       x           y           z          Mod[',A,'(I)] Pha[',A,'(I)] ')",
                            std::string(names[v]), std::string(names[v]));
                // The column number comes from `flow` but is used on the matrices of changes, so
                // these must have their columns laid out as `flow` has them. The length of the
                // column sets the number of lines and must not exceed the number of panels, whose
                // centres are read with the same index.
                const std::span<const cplx> pressure = changes[v].col(flow.column(int(h), int(q)));
                for (std::size_t i = 0; i < pressure.size(); ++i) {
                    const int panel = int(i) + 1;
                    const auto a =
                        run.numeric.result(files[v], pressure[i], wave.period, headings[h].degrees, int(q) + 1, panel);
                    const Vec3 centre = core::Mirror(codes[q])(run.model.panels[i].centre * run.length());
                    table.write("(I5,1P,3E12.2,5X,E13.5,I13)", panel, centre, a.modulus, a.degrees);
                }
            }
    table.end_block();
}

// Field points need neither quadrant nor reflection: point k is row k, heading h is column h, and
// the place is printed as it stands in `run.control`.
void write_changes(Run& run, const core::Wave& wave, const PressureChanges& changes) {
    constexpr std::array files{Numeric::pressure_with_current, Numeric::field_pressure_V, Numeric::field_pressure_O};
    constexpr std::array names{"Pf1U", "Pf1V", "Pf1O"};
    const std::vector<core::Heading> headings = result_columns(run.headings);
    Table table(run, Option::field_pressure);
    for (std::size_t h = 0; h < headings.size(); ++h)
        for (std::size_t v = 0; v < 3; ++v) {
            table.write("(//'      x           y           z      Mod[',A,'(x,y,z)]  Pha[',A,'(x,y,z)] ')",
                        std::string(names[v]), std::string(names[v]));
            for (std::size_t k = 0; k < run.control.field_points.size(); ++k) {
                const auto a = run.numeric.result(files[v], changes[v](std::int64_t(k), std::int64_t(h)), wave.period,
                                                  headings[h].degrees, int(k) + 1);
                table.write("(1P,3E12.2,2X,E17.5,I16)", run.control.field_points[k], a.modulus, a.degrees);
            }
        }
    table.end_block();
}

void write_damping(Run& run, const core::Wave& wave, const DriftDamping& drift) {
    constexpr std::array modes{1, 2, 6};
    const std::vector<core::Heading> headings = result_columns(run.headings);
    Table table(run, Option::momentum_drift);
    // `column` counts the pairs along with the loop, so the columns of `drift.damping` must stand
    // in the order in which `heading_pairs` yields them.
    for (std::int64_t column = 0;
         const HeadingPair& pair : heading_pairs(run.control.options[Option::momentum_drift], int(headings.size()))) {
        const real first = headings[pair.first].degrees, second = headings[pair.second].degrees;
        table.write("(/'    IJ    Mod[B(I,J)]  Pha[B(I,J)]')");
        for (int i = 0; i < 3; ++i)
            for (int j = 0; j < 3; ++j) {
                // The 3 by 3 matrix is stored as nine rows. For i = 2 and j = 1 the row is 3 * 2 +
                // 1 = 7, written under modes 6 and 2, which I5 and I1 print together as 62.
                const auto a = run.numeric.result(Numeric::drift_damping, drift.damping(3 * i + j, column), wave.period,
                                                  first, second, modes[i], modes[j]);
                table.write("(I5,I1,1P,E15.5,I13)", modes[i], modes[j], a.modulus, a.degrees);
            }
        // The energy flux belongs to one heading, so it is written where both headings of the pair
        // are the same, and its column is that of the heading. With the pairs (0,0), (0,1), (1,1)
        // the last one has damping column 2 but energy column 1.
        if (pair.first == pair.second) {
            std::array<real, 4> W;
            for (int i = 0; i < 4; ++i) W[i] = drift.energy(i, pair.first);
            run.numeric.line(Numeric::energy_flux, wave.period, first, W);
            table.write("(/'     Energy flux:  W0            W1U           W1V           W1O')");
            table.write("(6X,4(E15.5))", W);
        }
        table.end_block();
        ++column;
    }
}

}  // namespace vizuv
