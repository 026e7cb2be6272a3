/*
 * Spreads a complex result over the real columns of a table in one of two forms, which
 * result_phases chooses from a run option: four columns of amplitude when it gives no phases, else
 * one real value per phase. Rows and panel_pressure_table both ask result_phases, so values and
 * formats agree.
 */
#include "korva/results/complex_columns.h"

#include <complex>

#include "korva/store/angles.h"
#include "korva/store/options.h"
#include "korva/store/report.h"
#include "numerics/complex_amplitudes.h"

namespace korva {

std::span<const real> result_phases() {
    return LOGCOM(Option::complex_results) ? std::span<const real>{} : ARRCOM(RealRow::phase_angles);
}

void add_amplitude(cplx value, std::vector<real>& columns) {
    const real phase = numerics::PHSANG(value.imag(), value.real()) * printed_degrees;
    columns.insert(columns.end(), {value.real(), value.imag(), std::abs(value), phase});
}

void ComplexColumns::add(cplx value, std::vector<real>& columns) const {
    if (phases_.empty()) return add_amplitude(value, columns);
    // The row grows first, so that CXREAL writes straight into its new tail and the columns before
    // it stay.
    columns.resize(columns.size() + phases_.size());
    numerics::CXREAL(value, phases_, std::span(columns).last(phases_.size()));
}

Table panel_pressure_table() {
    const std::size_t steps = result_phases().size();
    if (steps == 0)
        return {.title = {},
                .columns = {"   PI   PANO SET IND   XC         YC         ZC          REAL PART   IMAG.PART    "
                            "ABS.VALUE   PHASE ANGLE(DEG)"},
                .lines = {{"(4X,I5,I7,2I4,1X,3(1PE11.3),1X,2(1PE12.4),1X,1PE12.4,0PF8.2)", 4, 7}}};
    Table table{.title = {},
                .columns = {"   PI   PANO SET IND   XC         YC         ZC          STEP-1      STEP-2  ..."},
                .lines = {{"(4X,I5,I7,2I4,1X,3(1PE11.3),1X,6(1PE12.4))", 4, 9}}};
    // The first line holds nine reals, three coordinates and six steps; a seventh step makes 10 >
    // 9 and needs this layout.
    if (steps + 3 > 9) table.lines.push_back({"(4X,55X,6(1PE12.4))", 0, 6});
    return table;
}

}  // namespace korva
