// A run with hand-made results: one body of length 10 in waves of 6.3246 s and 12.6491 s.
#pragma once

#include <vector>

#include "support/run_store.h"

namespace korva {

struct ResultRun : RunStore {
    explicit ResultRun(std::vector<int> solved_places = {1, 2}, std::vector<real> headings = {30}) {
        // The second period is twice the first, and in deep water the length grows with its
        // square: 4 * 62.4 is 249.6.
        const std::vector<real> lengths{62.4f, 249.7f}, periods{6.3246f, 12.6491f}, amplitudes{1, 1};
        // The ASSERT macros of GoogleTest return from the function and cannot stand in a
        // constructor, so a refused value is reported and the storing goes on.
        EXPECT_TRUE(INARRC(RealRow::wave_lengths, lengths).done());
        EXPECT_TRUE(INARRC(RealRow::periods, periods).done());
        EXPECT_TRUE(INARRC(RealRow::amplitudes, amplitudes).done());
        EXPECT_TRUE(INARRC(RealRow::headings_in_degrees, headings).done());
        EXPECT_TRUE(INIARC(IntegerRow::solved_place, solved_places).done());
        // The first entry spells out std::pair because the type of the list is deduced from it.
        for (const auto& [what, value] : {std::pair{Integer::bodies, 1}, {Integer::waves, 2}, {Integer::panels, 0}})
            EXPECT_TRUE(ININTC(what, value).done());
        for (const auto& [what, value] : {std::pair{Real::length, 10.0f},
                                          {Real::gravity, 10.0f},
                                          {Real::density, 1000.0f},
                                          {Real::frequency_unit, 1.0f}})
            EXPECT_TRUE(INREAC(what, value).done());
        set(Option::complex_results);
    }
};

/// What has been printed from `text` on.
inline std::string from(const std::string& printed, std::string_view text) {
    // For a text that is missing, substr would throw; the answer "no ..." lets the comparison fail
    // and tell what was sought.
    const std::size_t at = printed.find(text);
    return at == printed.npos ? "no " + std::string(text) : printed.substr(at);
}

}  // namespace korva
