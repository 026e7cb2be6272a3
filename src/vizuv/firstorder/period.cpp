/*
 * Sets the motions with which a period begins and prints its wave data to the listing and the
 * screen; the two functions share no state.
 */
#include "vizuv/firstorder/period.h"

#include <algorithm>
#include <string>

#include "core/run_log.h"

namespace vizuv {

Matrix<cplx> PERSET(const core::PotentialRun& model, const Options& options, int headings) {
    const bool at_rest = (options[Option::motion] == 0 && model.diffraction()) || !model.radiation();
    // At least one column, since radiation alone may come without headings and its unit motions
    // still need a place.
    Matrix<cplx> motions(model.plan.solutions(), std::max(headings, 1));
    std::ranges::fill(motions.values(), at_rest ? cplx(0) : cplx(1));
    return motions;
}

void PERHDR(const core::Wave& wave, records::File& listing) {
    for (records::File* out : {&listing, &records::unit(core::screen_unit)}) {
        out->write("(1X,A,/)", std::string(72, '*'));
        // Zero and infinite frequency are written in words, since the period or the wavenumber has
        // no finite value there.
        if (wave.frequency() == core::Frequency::normal)
            out->write("(A,1P,E13.6,8X,A,E13.6)", " Wave period (sec) = ", wave.period, "Wavenumber (kL) = ", wave.k0);
        else if (wave.frequency() == core::Frequency::infinite)
            out->write("(A,32X,A)", " Wave period = zero", " Wavenumber = infinite ");
        else
            out->write("(A,32X,A)", " Wave period = infinite", " Wavenumber = zero ");
        out->write("(1X,A)", std::string(72, '-'));
    }
}

}  // namespace vizuv
