/*
 * Collects the first-order results of each period that a pair needs, writes them to one scratch
 * file and reads them back two periods at a time. PBCHCK comes first: it marks the periods, opens
 * the file and, at the higher level, prepares the influence of the free surface. ST1ORD then
 * completes and writes one period, and RD1ORD can read a pair once both of its periods are
 * written. The far waves stay in memory instead of going to the file. Writing, reading and
 * conjugating all go through one list of matrices, which fixes the layout of the file.
 */
#include "vizuv/secondorder/first_order_store.h"

#include "numerics/dense.h"

namespace vizuv {
namespace {

/// All that is kept, in the order of the file.
std::vector<Matrix<cplx>*> matrices(FirstOrderFields& fields) {
    // A matrix added to FirstOrderFields must be listed here too, or it is neither stored nor
    // conjugated. The pointers lead into `fields` and last no longer than it does.
    core::SurfaceFlow &total = fields.surface.total, &incident = fields.surface.incident;
    return {&fields.flow.pressure,   &fields.flow.velocity, &fields.motions, &fields.points.pressure,
            &fields.points.velocity, &total.value,          &total.x,        &total.y,
            &incident.value,         &incident.x,           &incident.y};
}

Status no_scratch_file(const core::ScratchFile& file) {
    return core::failure("Error in scratch file of the second order, UNIT=", file.unit());
}

/// Source strengths on the hull, those of its motions with them: a column for each heading of each symmetry part.
Matrix<cplx> total_sources(const Response& response) {
    // Starts from the diffraction sources, or from an empty sum without diffraction, and adds each
    // radiation solution times K and its motion. A solution goes only into the columns of the part
    // that holds its mode: with 3 headings, heading 2 of part 1 is column 5.
    const core::PotentialRun& model = response.model;
    const std::int64_t headings = response.motions.cols();
    Matrix<cplx> total(std::int64_t(model.panels.size()), headings * std::int64_t(model.plan.parts.size()));
    if (model.diffraction()) total = response.solutions.diffraction.source;
    if (!model.radiation()) return total;
    for (std::size_t p = 0; p < model.plan.parts.size(); ++p)
        for (const int mode : model.plan.parts[p].modes) {
            const int s = model.plan.solution[mode];
            for (std::int64_t h = 0; h < headings; ++h)
                numerics::CAXPY(response.wave.K * response.motions(s, h), response.solutions.radiation.source.col(s),
                                total.col(h + std::int64_t(p) * headings));
        }
    return total;
}

}  // namespace

FirstOrderStore::FirstOrderStore(const Run& run) : run_(run) {}

// At level 0 periods_ stays empty, so wants() is false for every period. At level 1 the file is
// open but influence_ stays unset, which makes ST1ORD leave out the free surface and the far
// waves.
Status FirstOrderStore::PBCHCK() {
    const int level = run_.control.options.second_order();
    if (level == 0) return {};
    periods_.resize(run_.model.waves.size());
    for (const WavePair& pair : run_.second_order.pairs)
        periods_[pair.first].wanted = periods_[pair.second].wanted = true;
    if (!file_.open()) return core::failure("Error in opening scratch file in PBCHCK  Unit=", file_.unit());
    if (level == 1) return {};
    influence_.emplace(run_.model.panels, run_.model.plan.images, run_.surface, run_.model.depth);
    return influence_->FSRNKI();
}

Status FirstOrderStore::ST1ORD(int period, const Response& response, const core::GreenDepth& depth, BodyFlow flow) {
    FirstOrderFields fields{.flow = std::move(flow), .motions = response.motions, .points = {}, .surface = {}};
    const Options& options = run_.control.options;
    if (options[Option::second_field_pressure] == 1 || options[Option::second_elevation] == 1) {
        // Fresh options, so that pressure and velocity are both computed whatever the run itself
        // asks for at its field points.
        Options by_sources;
        by_sources[Option::field_pressure] = by_sources[Option::field_velocity] = 2;
        const Status status = FLDPNT(response, depth, run_.control.field_points, by_sources, fields.points);
        if (!status.done()) return status;
    }
    if (influence_) {
        constexpr std::size_t terms = 62;  // the most that a far field takes
        // The near surface and the far field must come from the same strengths, motions included.
        const Matrix<cplx> sources = total_sources(response);
        fields.surface = FSPOT1(run_.model, run_.surface, *influence_, response.wave, depth, sources);
        periods_[period].far =
            FFCOEF({run_.model.panels, run_.model.plan}, response.wave, response.headings, sources, terms);
    }
    return write(period, fields);
}

Status FirstOrderStore::write(int period, FirstOrderFields& fields) {
    // Taken before the first matrix is written, as read() seeks to it. The shapes are replaced
    // with each period, which works because they are equal for all.
    periods_[period].position = file_.position();
    headings_ = fields.flow.headings;
    shapes_.clear();
    for (const Matrix<cplx>* values : matrices(fields)) {
        shapes_.push_back({values->rows(), values->cols()});
        if (!file_.write(values->view())) return no_scratch_file(file_);
    }
    return {};
}

Status FirstOrderStore::read(int period, FirstOrderFields& fields) {
    file_.seek(periods_[period].position);
    fields.flow.headings = headings_;
    const std::vector<Matrix<cplx>*> all = matrices(fields);
    for (std::size_t k = 0; k < all.size(); ++k) {
        // The file holds bare values, so size and order have to come from shapes_ and matrices().
        all[k]->resize(shapes_[k].rows, shapes_[k].cols);
        if (!file_.read(all[k]->view())) return no_scratch_file(file_);
    }
    return {};
}

Status FirstOrderStore::RD1ORD(const WavePair& pair, FirstOrderFields& first, FirstOrderFields& second) {
    Status status = read(pair.first, first);
    if (status.done()) status = read(pair.second, second);
    // The two periods are read into separate objects, so conjugating the second leaves the first
    // as it was even when a pair uses one period twice.
    if (pair.kind != PairKind::sum)
        for (Matrix<cplx>* values : matrices(second))
            for (cplx& value : values->values()) value = std::conj(value);
    return status;
}

}  // namespace vizuv
