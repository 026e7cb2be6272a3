#include "vizuv/secondorder/first_order_store.h"

#include "core/run_log.h"

namespace vizuv {
namespace {

/// All that is kept, in the order of the file.
std::vector<Matrix<cplx>*> matrices(FirstOrderFields& fields) {
    return {&fields.flow.pressure, &fields.flow.velocity, &fields.motions, &fields.points.pressure,
            &fields.points.velocity};
}

Status no_scratch_file(const core::ScratchFile& file) {
    return core::failure("Error in scratch file of the second order, UNIT=", file.unit());
}

}  // namespace

Status FirstOrderStore::PBCHCK(const std::vector<WavePair>& pairs, std::size_t periods) {
    periods_.assign(periods, {});
    for (const WavePair& pair : pairs)
        for (const int period : {pair.first, pair.second}) periods_[std::size_t(period)].wanted = true;
    return file_.open() ? Status{} : core::failure("Error in opening scratch file in PBCHCK  Unit=", file_.unit());
}

Status FirstOrderStore::ST1ORD(int period, FirstOrderFields& fields) {
    if (!wants(period)) return {};
    periods_[std::size_t(period)].position = file_.position();
    headings_ = fields.flow.headings;
    shapes_.clear();
    for (const Matrix<cplx>* values : matrices(fields)) {
        shapes_.push_back({values->rows(), values->cols()});
        if (!file_.write(values->view())) return no_scratch_file(file_);
    }
    return {};
}

Status FirstOrderStore::read(int period, FirstOrderFields& fields) {
    file_.seek(periods_[std::size_t(period)].position);
    fields.flow.headings = headings_;
    const std::vector<Matrix<cplx>*> all = matrices(fields);
    for (std::size_t k = 0; k < all.size(); ++k) {
        all[k]->resize(shapes_[k].rows, shapes_[k].cols);
        if (!file_.read(all[k]->view())) return no_scratch_file(file_);
    }
    return {};
}

Status FirstOrderStore::RD1ORD(const WavePair& pair, FirstOrderFields& first, FirstOrderFields& second) {
    Status status = read(pair.first, first);
    if (status.done()) status = read(pair.second, second);
    if (pair.kind != PairKind::sum)
        for (Matrix<cplx>* values : matrices(second))
            for (cplx& value : values->values()) value = std::conj(value);
    return status;
}

}  // namespace vizuv
