#include "vizuv/secondorder/pair_loop.h"

#include "core/hull/symmetry.h"
#include "vizuv/drift/quadratic_force.h"
#include "vizuv/output/table.h"
#include "vizuv/output/writers.h"

namespace vizuv {

namespace {

class PairLoop {
public:
    PairLoop(Run& run, FirstOrderStore& store)
        : run_(run),
          store_(store),
          plan_(core::SYMSET(run.model.isx, run.model.isy, run.second_order.mode_code,
                             run.second_order.solved_diffraction == 1)),
          hulls_(WLPREP(run.model, run.control.bodies)) {}

    Status compute(const WavePair& pair) {
        HDPAIR(run_, pair);
        if (const Status status = store_.RD1ORD(pair, first_, second_); !status.done()) return status;
        const Matrix<cplx> quadratic = quadratic_forces(pair);
        if (options_[Option::quadratic_force] == 1) OUTQF2(run_, pair, plan_, quadratic);
        return {};
    }

private:
    /// A row for each mode that is asked for.
    Matrix<cplx> quadratic_forces(const WavePair& pair) const {
        const std::vector<core::Wave>& waves = model_.waves;
        const DriftForces all = F2QUAD(model_, hulls_,
                                       {{waves[pair.first].K, first_.flow, first_.motions},
                                        {waves[pair.second].K, second_.flow, second_.motions},
                                        pair.kind},
                                       pair.headings);
        Matrix<cplx> forces(plan_.solutions(), all.force.cols());
        for (std::int64_t n = 0; n < forces.cols(); ++n)
            for (int s = 0; s < plan_.solutions(); ++s) forces(s, n) = all.force(plan_.mode[s], n);
        return forces;
    }

    Run& run_;
    const core::PotentialRun& model_ = run_.model;
    const Options& options_ = run_.control.options;
    FirstOrderStore& store_;
    const core::SymmetryPlan plan_;  ///< of the modes that the second order is wanted for
    const std::vector<HullGeometry> hulls_;
    FirstOrderFields first_, second_;  ///< of the present pair
};

}  // namespace

void HDPAIR(Run& run, const WavePair& pair) {
    const std::vector<core::Wave>& waves = run.model.waves;
    Table page(run);
    page.write("(1X,A,/)", std::string(72, '*'));
    if (pair.kind == PairKind::mean)
        page.write("(A,27X,A)", " 2nd-order period = infinite", " Wavenumber = zero ");
    else
        page.write("(A,1P,E13.6,3X,A,E13.6)", " 2nd-order period (sec) = ", pair.wave.period,
                   "Wavenumber (kL) = ", pair.wave.k0);
    page.write("(/1X,A,2I5,10X,A,1P,2E13.6)", "Period indices:  ", pair.first + 1, pair.second + 1,
               "Periods: ", waves[pair.first].period, waves[pair.second].period);
    page.write("(1X,A)", std::string(72, '-'));
}

Status compute_pairs(Run& run, FirstOrderStore& store) {
    if (run.control.options.second_order() == 0) return {};
    PairLoop loop(run, store);
    for (const WavePair& pair : run.second_order.pairs)
        if (const Status status = loop.compute(pair); !status.done()) return status;
    return {};
}

}  // namespace vizuv
