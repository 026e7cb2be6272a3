/*
 * Fetches vectors, nodal eccentricities and integration counts for the element routines, and words
 * their refusals. Failures come back as status -1, which refuse_element also returns, so that a
 * caller can issue its warning and leave in one return statement. read_eccentricities gets its
 * vectors through read_vector; neither of them words a message.
 */
#include "korva/femass/element_input.h"

#include <algorithm>
#include <vector>

#include "datamanager/results/results.h"
#include "frame/messages.h"
#include "interfacefile/properties.h"
#include "interfacefile/record_lookups.h"

namespace korva {

Status refuse_element(std::string_view text, std::string_view more) {
    frame::MSGPUT(text);
    frame::MSGTXT(1, more);
    frame::MSGUSE(2);
    return Status{-1};
}

Status read_vector(std::string_view record, int number, Vec3d& v) {
    static std::vector<real> words;
    // The vector is the third to fifth word, so a shorter record counts as missing, and v then
    // keeps its old value.
    if (!datamanager::GRES73(record, {number}, words).done() || words.size() < 5) return Status{-1};
    v = {{words[2], words[3], words[4]}};
    return {};
}

Status read_eccentricities(int element, std::span<Vec3d> eccentricities) {
    std::fill(eccentricities.begin(), eccentricities.end(), Vec3d{});
    static std::vector<int> numbers;  // none, one for all nodes, or one for each
    if (interfacefile::KIFGF1("ECCNO", element, numbers).failed()) return Status{-1};
    if (numbers.empty()) return {};
    for (std::size_t k = 0; k < eccentricities.size(); ++k) {
        // A single number serves all nodes, as min(k, 0) is 0. Should three numbers come for four
        // nodes, the last node takes the third again. Number 0 means no eccentricity and leaves
        // the zero from the fill.
        const int number = numbers[std::min(k, numbers.size() - 1)];
        if (number != 0 && read_vector("GECCEN", number, eccentricities[k]).failed()) return Status{-1};
    }
    return {};
}

Status read_integration(int element, std::array<int, 3>& counts) {
    const interfacefile::MaterialIntegration told = interfacefile::GEOINT(element);
    if (told.number == 0) return {};
    if (told.type == 1) {
        std::copy_n(told.points, 3, counts.begin());
        return {};
    }
    frame::MSGPUT("Illegal integration type specified on GELINT");
    frame::MSGTXT(1, "card in interface file. The INTYPE value is:");
    frame::MSGINT(1, told.type);
    frame::MSGTXT(1, "and must be 1.");
    frame::MSGUSE(2);
    return Status{-1};
}

}  // namespace korva
