// Results by mode: added mass and damping, exciting forces, motions. With wave-drift damping each block has behind it
// how its values change.
#include "core/hull/symmetry.h"
#include "vizuv/output/table.h"
#include "vizuv/output/writers.h"

namespace vizuv {

namespace {

/// The title of a column of 15 characters, above its numbers.
std::string column_title(const std::string& text) { return std::string(15 - text.size(), ' ') + text; }

// What sets the three results by mode apart, so that `write_modes` can serve them with one loop:
// the option, the numeric files and the layouts. The types in each layout name the arguments it
// takes, so they must agree with the `table.write` calls in `write_modes`.
struct ModeTable {
    Option option;
    // Stands in the titles between the bracket and the mark of the change, as Xh in Mod[Xh1U(I)].
    // `column_title` needs a text of at most 15 characters, as its count of blanks is unsigned;
    // RAO with 1U makes 13, so a symbol may have two more at most.
    const char* symbol;
    Numeric file;
    std::array<Numeric, 4> changes;  ///< with the heading, and with the velocities U, V and O
    records::LayoutFor<> title;
    HeadingLine heading;
    records::LayoutFor<std::string, std::string> columns;
    records::LayoutFor<int, real, int> row;
};

/// One value for each heading (column) and radiation solution (row).
void write_modes(Run& run, const core::Wave& wave, const Matrix<cplx>& values, const DriftValues* changes,
                 const ModeTable& form) {
    // One table holds the values and their changes. The title is written once, ahead of the loop,
    // and the heading line once for each heading, ahead of its one or five blocks.
    Table table(run, form.option);
    table.write(form.title);
    for (std::size_t h = 0; h < run.headings.size(); ++h) {
        const real heading = run.headings[h].degrees;
        const auto write_block = [&](Numeric file, const char* change, const Matrix<cplx>& of) {
            const std::string name = std::string("[") + form.symbol + change + "(I)]";
            table.write(form.columns, column_title("Mod" + name), column_title("Pha" + name));
            for (const int solution : run.order) {
                // The loop runs over solutions, which are the rows of the matrix, in the order
                // chosen for the run; the plan gives the mode for each, counted from 0, so 1 is
                // added for the output.
                const int mode = run.model.plan.mode[solution] + 1;
                const auto a = run.numeric.result(file, of(solution, std::int64_t(h)), wave.period, heading, mode);
                table.write(form.row, mode, a.modulus, a.degrees);
            }
            table.end_block();
        };
        table.write(form.heading, " Wave Heading (deg) :  ", nearest(heading));
        write_block(form.file, "", values);
        if (!changes) continue;
        // The marks B, 1U, 1V and 1O go with the order of `form.changes`; a form that lists its
        // files in another order would send the numbers to the wrong ones.
        write_block(form.changes[0], "B", changes->turned);
        write_block(form.changes[1], "1U", changes->moving[0]);
        write_block(form.changes[2], "1V", changes->moving[1]);
        write_block(form.changes[3], "1O", changes->moving[2]);
    }
}

// Takes the table of `OUTAMD` so that the changes follow the coefficients in it. `part_beside`
// tells for a row's part which part supplies the columns.
void write_changes(Run& run, const core::Wave& wave, const AddedMassChanges& changes, Table& table) {
    const core::SymmetryPlan& plan = run.model.plan;
    const auto partner = core::WDDSYM(plan).parts();
    const auto write_block = [&](Numeric file, const char* name, const Matrix<cplx>& values, auto part_beside) {
        const std::string ending = std::string(name) + "(I,J))";
        table.write("('     I     J',2A)", column_title("Re(" + ending), column_title("Im(" + ending));
        // Pairs of modes from other parts are not written. If `partner[0][0]` is 1, the rows of
        // part 0 stand in the f1U block beside the modes of part 1, while in the fK block they
        // stand beside those of part 0.
        for (std::size_t k = 0; k < plan.parts.size(); ++k)
            for (const int i : plan.parts[k].modes)
                for (const int j : plan.parts[part_beside(k)].modes) {
                    const cplx value = values(plan.solution[i], plan.solution[j]);
                    run.numeric.line(file, wave.period, i + 1, j + 1, value);
                    table.write("(2I6,1P,2E15.6)", i + 1, j + 1, value.real(), value.imag());
                }
        table.end_block();
    };
    write_block(Numeric::added_mass_K, "fK", changes.K, [](std::size_t k) { return k; });
    constexpr std::array files{Numeric::added_mass_U, Numeric::added_mass_V, Numeric::added_mass_O};
    constexpr std::array names{"f1U", "f1V", "f1O"};
    for (std::size_t v = 0; v < 3; ++v)
        write_block(files[v], names[v], changes.moving[v], [&](std::size_t k) { return std::size_t(partner[v][k]); });
}

}  // namespace

// Lists pairs of modes from the same symmetry part, and the changes behind them when there are
// any. Pairs from different parts have no line.
void OUTAMD(Run& run, const core::Wave& wave, const AddedMass& added, const AddedMassChanges* changes) {
    const core::SymmetryPlan& plan = run.model.plan;
    // At a limit of the period the damping is left out. The title, the numeric line and the table
    // line all depend on this one flag and so stay in step.
    const bool damped = !at_limit(wave);
    Table table(run, Option::added_mass);
    if (damped)
        table.write("(//'    ADDED-MASS AND DAMPING COEFFICIENTS'/'     I     J         A(I,J)         B(I,J)')");
    else
        table.write("(//'    ADDED-MASS COEFFICIENTS'/'     I     J         A(I,J)')");
    for (const core::SymmetryPart& part : plan.parts)
        for (int i : part.modes)
            for (int j : part.modes) {
                const int row = plan.solution[i], column = plan.solution[j];
                std::array<real, 2> values{added.mass(row, column), added.damping(row, column)};
                // The span cuts the line to one value at the limit, and the layout for two then
                // simply ends early. It points into `values`, which has to live until both lines
                // are written.
                const std::span<const real> shown(values.data(), damped ? 2 : 1);
                run.numeric.line(Numeric::added_mass, wave.period, i + 1, j + 1, shown);
                table.write("(2I6,1P,2E15.6)", i + 1, j + 1, shown);
            }
    table.end_block();
    if (changes) write_changes(run, wave, *changes, table);
}

// Shares the symbol Xh and the layouts with `OUTDIF`; the option, the files and the title tell the
// two ways to the exciting force apart.
void OUTHSK(Run& run, const core::Wave& wave, const Matrix<cplx>& forces, const DriftValues* changes) {
    write_modes(run, wave, forces, changes,
                {.option = Option::haskind_force,
                 .symbol = "Xh",
                 .file = Numeric::haskind_force,
                 .changes = {Numeric::haskind_force_B, Numeric::haskind_force_U, Numeric::haskind_force_V,
                             Numeric::haskind_force_O},
                 .title = "(//'    HASKIND EXCITING FORCES AND MOMENTS')",
                 .heading = "(A,I5/)",
                 .columns = "(5X,'I',2A)",
                 .row = "(I6,1P,E15.6,I15)"});
}

// `forces` must have a row for each radiation solution and a column for each of `run.headings`, as
// `write_modes` reads it by these two numbers.
void OUTDIF(Run& run, const core::Wave& wave, const Matrix<cplx>& forces, const DriftValues* changes) {
    write_modes(run, wave, forces, changes,
                {.option = Option::diffraction_force,
                 .symbol = "Xh",
                 .file = Numeric::diffraction_force,
                 .changes = {Numeric::diffraction_force_B, Numeric::diffraction_force_U, Numeric::diffraction_force_V,
                             Numeric::diffraction_force_O},
                 .title = "(//'    DIFFRACTION EXCITING FORCES AND MOMENTS')",
                 .heading = "(A,I5/)",
                 .columns = "(5X,'I',2A)",
                 .row = "(I6,1P,E15.6,I15)"});
}

// Motions have their own layouts: one decimal fewer in the modulus, and a blank line after the
// title and the column titles.
void WRRAO4(Run& run, const core::Wave& wave, const Matrix<cplx>& motions, const DriftValues* changes) {
    write_modes(run, wave, motions, changes,
                {.option = Option::motion,
                 .symbol = "RAO",
                 .file = Numeric::motion,
                 .changes = {Numeric::motion_B, Numeric::motion_with_current, Numeric::motion_V, Numeric::motion_O},
                 .title = "(//'    RESPONSE AMPLITUDE OPERATORS'/)",
                 .heading = "(1X,A,I5/)",
                 .columns = "(5X,'I',2A/)",
                 .row = "(I6,1P,E15.5,I15)"});
}

}  // namespace vizuv
