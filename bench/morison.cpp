// Loads of Morison members against a bare loop of one exp, one sine and one cosine for each part, wave and heading: all
// exciting forces (aim: 4), and a later pass of the drag linearisation (aim: 3).
#include <cmath>
#include <cstdio>

#include "frame/messages.h"
#include "korva/linearisation/drag_iteration.h"
#include "korva/morison/global_loads.h"
#include "korva/store/run_block.h"
#include "numerics/waves.h"
#include "records/file.h"
#include "timing.h"

using namespace korva;

namespace {

// Times the exciting forces on Morison members and a pass of the drag linearisation against a
// plain loop over as many parts, waves and headings. The store is opened first, then filled
// directly with the environment, the members, the seas and the motions that the two calculations
// work on. The constants here set both the stored counts and the turns of the plain loop: 1000
// parts x 12 headings x 60 waves = 720,000.
constexpr int members = 200, parts = 5, headings = 12, waves = 60;
constexpr real g = 9.81f, depth = 100;

void put_environment() {
    std::vector<real> directions, frequencies, numbers;
    for (int i = 0; i < headings; ++i) directions.push_back(0.5f * i);
    for (int i = 0; i < waves; ++i) {
        frequencies.push_back(0.3f + 0.03f * i);
        // The wave number is found with the same gravity and depth that are stored below, so that
        // the three agree.
        numbers.push_back(numerics::WAVNUM(frequencies.back(), g, depth, 0).k);
    }
    check(INARRC(RealRow::headings, directions).done() && INARRC(RealRow::frequencies, frequencies).done() &&
          INARRC(RealRow::wave_numbers, numbers).done() &&
          INIARC(IntegerRow::solved_place, std::vector<int>(waves, -1)).done());
    for (const auto& [place, value] :
         {std::pair{Real::length, 50.0f}, std::pair{Real::gravity, g}, std::pair{Real::density, 1025.0f},
          std::pair{Real::depth, depth}, std::pair{Real::displacement, 1.0e4f}, std::pair{Real::drag_amplitude, 1.0f}})
        check(INREAC(place, value).done());
    // These counts must match the lengths of the rows stored above and the number of member
    // records made later.
    for (const auto& [place, value] : {std::pair{Integer::waves, waves}, std::pair{Integer::headings, headings},
                                       std::pair{Integer::members, members}})
        check(ININTC(place, value).done());
    option_store.logicals[int(Option::morison_model)] = true;
    option_store.logicals[int(Option::linearise_drag)] = true;
}

/// Level tubes along y.
void put_members() {
    std::vector<real> summary(14), element(member::words), words(part::words);
    summary[2] = members;
    summary[3] = members * parts;
    check(PGHYD(Put::create, Record::morison_summary, {1}, summary).done());
    element[member::type] = real(int(MemberType::tube));
    element[member::parts] = parts;
    // Steps of 4 hit the diagonal of a 3 x 3 matrix, entries 0, 4 and 8, so the axes are the
    // identity.
    for (int i = 0; i < 3; ++i) element[member::axes + 4 * i] = 1;
    // The second component, along the tube, stays zero.
    for (int i : {0, 2}) words[part::drag + i] = words[part::added_mass + i] = 1;
    words[part::diameter] = words[part::volume] = 1;
    // The length equals the spacing of the part centres along y, so the five parts of a member
    // join end to end.
    words[part::length] = words[part::drag_area] = 2;
    for (int m = 0; m < members; ++m) {
        check(PGHYD(Put::create, Record::members, {m + 1}, element).done());
        for (int p = 0; p < parts; ++p) {
            // Parts are numbered through from 1 over all members: m = 3, p = 2 gives 18.
            words[part::running_number] = real(m * parts + p + 1);
            // Twenty members lie side by side on each of ten levels, from z = -1 down to -10: m =
            // 45 lies at x = 5, z = -3.
            words[part::centre] = real(m % 20);
            words[part::centre + 1] = real(2 * p);
            words[part::centre + 2] = real(-1 - m / 20);
            check(PGHYD(Put::create, Record::member_parts, {m + 1, p + 1}, words).done());
        }
    }
}

void put_seas_and_motions() {
    std::vector<real> words(sea::words);
    const real from_weight[] = {1, 3, 4, 8, 3.3f, 0.07f, 0.09f};
    std::ranges::copy(from_weight, words.begin() + sea::weight);
    Vec6c motion;
    for (cplx& x : motion.a) x = {0.2f, 0.1f};
    for (int heading = 1; heading <= headings; ++heading) {
        check(PGHYD(Put::create, Record::seas, {heading}, words).done());
        // One record for each pair of wave and heading, 720 in all, with the same motion in each.
        for (int wave = 1; wave <= waves; ++wave)
            check(PGHYD(Put::create, Record::motions, {wave, heading, 1}, reals(motion)).done());
    }
}

double bare() {
    double sum = 0;
    for (int part = 0; part < members * parts; ++part)
        for (int i = 0; i < headings * waves; ++i) {
            // The argument changes with part and turn, so the functions cannot be taken out of the
            // loops. It stays between 0 and about 8.2, where exp(-x) is far from underflow.
            const double x = 1.0e-3 * part + 1.0e-2 * i;
            sum += std::exp(-x) * (std::sin(x) + std::cos(x));
        }
    return sum;
}

}  // namespace

int main() {
    check(bool(records::unit(RUNCOM.print).open("/dev/null", records::Open::append)));
    frame::MESSAG(RUNCOM.print, 5, 3);
    check(!WDSINI().failed());
    put_environment();
    put_members();
    put_seas_and_motions();

    volatile double kept = 0;
    const double plain = fastest(9, [&] { kept = kept + bare(); });
    const double forces = fastest(9, [] { check(MORMFG().done()); });
    // The first pass runs untimed, so that the timed ones are later passes.
    check(MSLADM().done());
    const double pass = fastest(9, [] { check(MSLADM().done()); });
    std::printf("%d parts: bare loop %.1f ms, MORMFG %.1f ms, ratio %.2f, pass of MSLADM %.1f ms, ratio %.2f\n",
                members * parts, 1e3 * plain, 1e3 * forces, forces / plain, 1e3 * pass, pass / plain);
}
