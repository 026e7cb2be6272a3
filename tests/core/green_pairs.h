// A growing list of pairs for the wave Green function.
#pragma once

#include <vector>

#include "core/green/wave_green.h"

struct Pairs {
    std::vector<real> X, Y1, Y2;
    std::vector<std::uint8_t> code;

    void add(double x, double y1, double y2, std::uint8_t c) {
        X.push_back(real(x)), Y1.push_back(real(y1)), Y2.push_back(real(y2)), code.push_back(c);
    }
    std::size_t size() const { return X.size(); }
    core::GreenPairs list() const { return {X, Y1, Y2, code}; }
};
