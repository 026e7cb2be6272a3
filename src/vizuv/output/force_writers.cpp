// Results by mode: added mass and damping, exciting forces, motions.
#include "vizuv/output/table.h"
#include "vizuv/output/writers.h"

namespace vizuv {

namespace {

struct ModeTable {
    Option option;
    Numeric file;
    records::LayoutFor<> title;
    HeadingLine heading;
    records::LayoutFor<> columns;
    records::LayoutFor<int, real, int> row;
};

/// One value for each heading (column) and radiation solution (row).
void write_modes(Run& run, const core::Wave& wave, const Matrix<cplx>& values, const ModeTable& form) {
    Table table(run, form.option);
    table.write(form.title);
    for (std::size_t h = 0; h < run.headings.size(); ++h) {
        const real heading = run.headings[h].degrees;
        table.write(form.heading, " Wave Heading (deg) :  ", nearest(heading));
        table.write(form.columns);
        for (int solution : run.order) {
            const int mode = run.model.plan.mode[solution] + 1;
            const auto a = run.numeric.result(form.file, values(solution, std::int64_t(h)), wave.period, heading, mode);
            table.write(form.row, mode, a.modulus, a.degrees);
        }
        table.end_block();
    }
}

constexpr const char* force_columns = "('     I     Mod[Xh(I)]     Pha[Xh(I)]')";

}  // namespace

void OUTAMD(Run& run, const core::Wave& wave, const AddedMass& added) {
    const core::SymmetryPlan& plan = run.model.plan;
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
                const std::span<const real> shown(values.data(), damped ? 2 : 1);
                run.numeric.line(Numeric::added_mass, wave.period, i + 1, j + 1, shown);
                table.write("(2I6,1P,2E15.6)", i + 1, j + 1, shown);
            }
    table.end_block();
}

void OUTHSK(Run& run, const core::Wave& wave, const Matrix<cplx>& forces) {
    write_modes(run, wave, forces,
                {.option = Option::haskind_force,
                 .file = Numeric::haskind_force,
                 .title = "(//'    HASKIND EXCITING FORCES AND MOMENTS')",
                 .heading = "(A,I5/)",
                 .columns = force_columns,
                 .row = "(I6,1P,E15.6,I15)"});
}

void OUTDIF(Run& run, const core::Wave& wave, const Matrix<cplx>& forces) {
    write_modes(run, wave, forces,
                {.option = Option::diffraction_force,
                 .file = Numeric::diffraction_force,
                 .title = "(//'    DIFFRACTION EXCITING FORCES AND MOMENTS')",
                 .heading = "(A,I5/)",
                 .columns = force_columns,
                 .row = "(I6,1P,E15.6,I15)"});
}

void WRRAO4(Run& run, const core::Wave& wave, const Matrix<cplx>& motions) {
    write_modes(run, wave, motions,
                {.option = Option::motion,
                 .file = Numeric::motion,
                 .title = "(//'    RESPONSE AMPLITUDE OPERATORS'/)",
                 .heading = "(1X,A,I5/)",
                 .columns = "('     I    Mod[RAO(I)]    Pha[RAO(I)]'/)",
                 .row = "(I6,1P,E15.5,I15)"});
}

}  // namespace vizuv
