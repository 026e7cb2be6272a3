#include "core/files/second_order_control.h"

namespace core {

namespace {

void write_pairs(records::File& file, const std::vector<SecondOrderControl::Pair>& pairs) {
    if (pairs.empty()) return;
    file.write(int(pairs.size()));
    for (const SecondOrderControl::Pair& pair : pairs) {
        file.write(pair.first, pair.second, int(pair.headings.size()));
        for (const std::array<int, 2>& headings : pair.headings) file.write(headings);
    }
}

}  // namespace

void write_second_order_control(records::File& file, const SecondOrderControl& c) {
    file.write("(A)", c.title);
    for (const SecondOrderControl::Body& body : c.bodies) {
        file.write(body.irad, body.idiff);
        file.write(body.modes);
    }
    file.write(c.sum.empty() ? 0 : 1, c.difference.empty() ? 0 : 1);
    write_pairs(file, c.sum);
    write_pairs(file, c.difference);
}

}  // namespace core
