// Matrices that the user gives: for a body, or as damping and restoring of the whole run. Several of a kind add up;
// only a mass may come once.
#include "frame/messages.h"
#include "korva/input/control/transfer.h"

namespace korva {

namespace {

/// What W1MATRIX gives between two bodies. Springs of a single body join its other given restoring, with which its
/// stability and critical damping are found.
Status transfer_body_matrices(GivenMatrices& restoring) {
    for (const ControlRecord& record : controls(Card::W1MATRIX)) {
        const Mat6 m = record.matrix(matrix_field::first_entry);
        const Keys bodies{record.whole(matrix_field::moving_body), record.whole(matrix_field::feeling_body)};
        const GivenMatrix kind = kind_of(record);
        Status status;
        if (kind == GivenMatrix::mass) {
            status = PGHYD(Put::create, Record::mass_matrices, bodies, m.values());
        } else if (kind == GivenMatrix::coupling_damping) {
            status = add_to(Record::coupling_damping, bodies, m);
        } else if (is_spring(record) && INTCOM(Integer::bodies) == 1) {
            status = INMATC(Matrix66::restoring_given, MATCOM(Matrix66::restoring_given) + m);
            restoring.for_all = true;
        } else if (is_spring(record)) {
            status = add_to(Record::coupling_restoring, bodies, m);
        }
        if (!status.done()) return status;
    }
    return {};
}

}  // namespace

Status TRFUMX(Card card, Matrix66 place, Record type, GivenMatrices& given) {
    given = {};
    const int waves = int(given_waves().size());
    for (const ControlRecord& record : controls(card)) {
        const int number = record.whole(2), wave = place_of_wave(number);
        if (waves > 0 && number > waves)  // in still water those of a wave are left out
            return record_missing(count(Card::korvaA5) > 0 ? Card::korvaA5 : Card::HYDWAVE, number);
        const Mat6 m = record.matrix(5);
        Status status;
        if (number == 0) {
            given.for_all = true;
            status = INMATC(place, MATCOM(place) + m);
        } else if (wave > 0) {
            ++given.by_wave;
            status = add_to(type, {1, wave}, m);
        }
        if (!status.done()) return frame::called_from("TRFUMX", status);
    }
    return {};
}

Status transfer_matrices() {
    GivenMatrices critical, damping, restoring;
    if (Status s = TRFUMX(Card::HYDCRDM, Matrix66::critical_damping, Record::damping_given, critical); !s.done())
        return s;
    if (Status s = TRFUMX(Card::HYDDMP, Matrix66::damping_given, Record::damping_given, damping); !s.done()) return s;
    if (Status s = TRFUMX(Card::HYDREST, Matrix66::restoring_given, Record::restoring_given, restoring); !s.done())
        return s;
    if (Status s = transfer_body_matrices(restoring); !s.done()) return s;
    // Given damping is added to what is computed, or replaces it.
    if (Status s =
            set_all({{Real::damping_factor, 1 - read_directives().damping_mode}, {Real::restoring_factor, 1.0f}});
        !s.done())
        return s;
    return set_all({{Integer::critical_damping, count(Card::HYDCRDM)},
                    {Integer::damping_given, damping.for_all},
                    {Integer::damping_given_by_wave, damping.by_wave},
                    {Integer::restoring_given, restoring.for_all},
                    {Integer::restoring_given_by_wave, restoring.by_wave}});
}

}  // namespace korva
