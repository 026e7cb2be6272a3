// Numbers of the load cases on the load file of a superelement type, and the table that tells them to the user.
//
// A file holds up to four kinds of load cases. Each kind has a position; kinds of the same position share their load
// cases. The static ones come first, one for each occurrence. Then the dynamic ones: the occurrence runs fastest, then
// time step, symmetry condition, wave and heading.
#pragma once

#include <string>
#include <utility>
#include <vector>

namespace korva {

/// What the load-file step is at.
enum class LoadPass {
    only,     ///< the one pass there is
    compute,  ///< the first of two: sums alone, which inertia relief corrects the motions by
    write,    ///< the second
};

/// Integer::load_case_code: which load cases the files have.
enum class LoadCaseCode { dynamic_only = 1, all = 2, static_only = 3 };
LoadCaseCode load_case_code();

/// One code from the two symmetry codes of the input.
int LOADCD(int symmetry_x, int symmetry_y);

/// How loads behave about the planes of symmetry of a structure that is modelled in part: 1 symmetric, -1
/// antisymmetric, 0 the plane isn't used.
struct SymmetryCondition {
    int xz = 0, yz = 0;
    std::string label() const;  ///< "SX AY"
};
/// The conditions of a code from 0 to 11, each with load cases of its own.
const std::vector<SymmetryCondition>& symmetry_conditions(int code);

/// A dynamic load case; all count from 0.
struct WaveCase {
    int wave = 0, heading = 0, condition = 0, step = 0;
};

struct LoadCases {
    int still = 0, gravity = 0, dynamic = 0, acceleration = 0;  ///< positions of the kinds; 0: there are none
    int waves = 0, headings = 0;
    int steps = 0;          ///< 0: complex amplitudes
    int symmetry_code = 0;  ///< LOADCD
    int occurrences = 1;    ///< of the superelement type
    int first = 1;          ///< number of the first load case

    int steps_or_one() const { return steps > 0 ? steps : 1; }
    int number(int position, int occurrence) const { return first + occurrences * (position - 1) + occurrence; }
    int number(int position, int occurrence, const WaveCase& at) const;

    /// Calls `use` for each heading, wave and time step, in this order.
    template <class Use>
    void each_wave(Use use) const {
        for (WaveCase at; at.heading < headings; ++at.heading)
            for (at.wave = 0; at.wave < waves; ++at.wave)
                for (at.step = 0; at.step < steps_or_one(); ++at.step) use(std::as_const(at));
    }
};

/// The load cases of the run on the files of beams and of shells, but for the superelement type. Both belong to one
/// structure, where a wave has one number.
LoadCases beam_load_cases();
LoadCases shell_load_cases();

/// Prints the table of all load cases.
void LCTABL(const LoadCases& cases);

}  // namespace korva
