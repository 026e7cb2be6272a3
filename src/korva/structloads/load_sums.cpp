/*
 * Prints the load sums for each load case: the static one, the waves, and the pairs of waves of
 * second order. LOASUM chooses where they go, the common print file or a Loadsum.lis of its own,
 * and calls the parts of SumReport in the order of the page, head first. WaveLine turns the
 * indices of a wave case into the physical values of its line, which the report of dynamic loads
 * uses too.
 */
#include "korva/structloads/load_sums.h"

#include <numbers>

#include "frame/files.h"
#include "frame/messages.h"
#include "korva/store/complex_vectors.h"
#include "korva/store/options.h"
#include "korva/store/pair_numbers.h"
#include "korva/store/report.h"
#include "korva/store/run_block.h"

namespace korva {

// The indices of the case count from 0 and go straight into the rows. Frequency is made from omega
// and period from frequency, so the class must declare them in that order, as members are
// initialized in the order of declaration. An omega of 0.5 gives 0.0796 Hz and a period of 12.57.
WaveLine::WaveLine(const WaveCase& at)
    : heading(ARRCOM(RealRow::headings_in_degrees)[at.heading]),
      length(ARRCOM(RealRow::wave_lengths)[at.wave]),
      omega(ARRCOM(RealRow::frequencies)[at.wave]),
      frequency(omega / (2 * std::numbers::pi_v<real>)),
      period(1 / frequency) {}

void WaveLine::explain(records::File& file) {
    for (const char* text : {"    HDG = HEADING ANGLE IN DEGREES", "    WL  = WAVELENGTH",
                             "    OMG = ANGULAR FREQUENCY", "    FRQ = FREQUENCY IN HERTZ", "    PER = WAVE PERIOD"})
        file.write("(A)", text);
}

namespace {

constexpr int own_unit = 20;

class SumReport {
public:
    SumReport(records::File& file, const LoadCases& cases) : file_(file), cases_(cases) {}

    void head() {
        // With shell files the page and its title are left out, and the explanation follows on
        // what has been printed before.
        if (!LOGCOM(Option::shell_load_files)) {
            file_.write("(A)", "1");
            lines({"", "", "    LOAD SUM FOR EACH LOAD CASE ON THE LOADS INTERFACE FILES"});
            file_.write("(A)", "    " + std::string(54, '-'));
            lines({"", "    (BEAM STRUCTURAL MODEL)"});
        }
        lines({"", "", "", "    EXPLANATION:", "    ------------", "", "    LC  = LOAD CASE NUMBER ", ""});
        WaveLine::explain(file_);
        lines({"", ""});
        if (!LOGCOM(Option::mooring_loads_on_file))
            lines({"    MORING FORCES ARE NOT WRITTEN TO THE LOAD INTERFACE FILE",
                   "    AND ARE NOT INCLUDED IN THE LOAD SUMS FOR THE STATIC OR DYNAMIC LOAD CASES", "", ""});
        lines({""});
        // LC ends in column 54, and so do the case numbers below: 50 characters of text and I4 in
        // still(), fields adding up to 54 in waves(). A change to one format needs the others
        // changed too.
        file_.write("(A)", std::string(52, ' ') +
                               "LC         FX          FY          FZ          MX          MY"
                               "          MZ");
    }

    void still(const Vec6& sum) {
        lines({"", "    STATIC:", "    -------"});
        std::string text =
            LOGCOM(Option::mooring_loads_on_file) ? "     WITH MOORING FORCES" : "     WITHOUT MOORING FORCES";
        text.resize(50, ' ');
        // Only the first occurrence of the superelement type is listed. With 3 occurrences, first
        // = 1 and the static kind at position 2, its number is 1 + 3 * 1 + 0 = 4.
        file_.write("(A,I4,A,1P,6E12.4)", text, cases_.number(cases_.still, 0), "  ST ", sum.values());
    }

    void waves(const LoadSums& sums) {
        lines({"", "", "", "    DYNAMIC:", "    --------", "", "    HDG         WL      OMG     FRQ     PER", ""});
        // Runs by heading, then wave, then time step, though the load cases are numbered with the
        // time step fastest. So the LC column need not rise by one from line to line.
        cases_.each_wave([&](const WaveCase& at) {
            const WaveLine w(at);
            const Vec6c& sum = sums.at(at, at.step);
            file_.write("(3X,F7.2,F12.2,F7.3,1X,F7.3,1X,F7.3,4X,I5,A,1P,6E12.4)", w.heading, w.length, w.omega,
                        w.frequency, w.period, cases_.number(cases_.dynamic, 0, at), "  RE ", real_part(sum));
            // 56 blanks and three characters put the imaginary parts under the real ones, which
            // start behind column 59.
            file_.write("(56X,A,1P,6E12.4)", "IM ", imaginary_part(sum));
            lines({""});
        });
    }

    // Lists every ordered pair, so waves 1 and 2 appear again as 2 and 1: two headings and three
    // waves give 2 * 2 * 3 * 3 = 36 entries.
    void pairs(const std::vector<Vec6c>& sums) {
        lines({"", "", "", "    DYNAMIC 2ND ORDER SUM-FREQUENCY:", "    --------------------------------", "",
               "    HDG         WL      OMG     FRQ     PER    HDG2        WL2     OMG2    FRQ2    PER2   LLC"});
        // The order of the waves within the headings, whatever that of the sums.
        const int H = cases_.headings, W = cases_.waves;
        for (int h1 = 0; h1 < H; ++h1)
            for (int h2 = 0; h2 < H; ++h2)
                for (int w1 = 0; w1 < W; ++w1)
                    for (int w2 = 0; w2 < W; ++w2) {
                        const WaveLine a({.wave = w1, .heading = h1}), b({.wave = w2, .heading = h2});
                        // PAIRIX counts headings and waves from 1, the loops from 0. The pair
                        // number then leads both to the load case and, through place_of_pair, to
                        // the sum.
                        const int pair = PAIRIX(h1 + 1, h2 + 1, w1 + 1, w2 + 1, H, W);
                        file_.write("(3X,F7.2,F12.2,F7.3,1X,F7.3,1X,F7.3,1X,F7.2,F12.2,F7.3,1X,F7.3,1X,F7.3,4X,I5)",
                                    a.heading, a.length, a.omega, a.frequency, a.period, b.heading, b.length, b.omega,
                                    b.frequency, b.period, second_order_case(cases_, pair));
                        const Vec6c& sum = sums[place_of_pair(cases_, pair)];
                        file_.write("(56X,A,1P,6E12.4)", "RE ", real_part(sum));
                        lines({""});
                        file_.write("(56X,A,1P,6E12.4)", "IM ", imaginary_part(sum));
                        lines({""});
                    }
    }

private:
    records::File& file_;
    const LoadCases& cases_;

    void lines(std::initializer_list<const char*> texts) {
        for (const char* text : texts) file_.write("(A)", text);
    }
};

Status failed(IoStatus status) {
    return frame::refused({"ERROR IN SUBROUTINE LOASUM: LOADSUM.LIS CAN NOT BE WRITTEN, " + frame::IOSTXT(status)});
}

}  // namespace

// A position of 0 means that the kind has no load cases, so its part is skipped. The pairs need
// dynamic cases and sums of their own. Failures are reported for the separate file only; writing
// to the common print file returns success.
Status LOASUM(const LoadCases& cases, const MemberSums& sums) {
    const Trace trace("LOASUM");
    const bool own_file = LOGCOM(Option::member_loads_by_pair);
    if (own_file)
        if (IoStatus s = frame::OPNFIL(own_unit, "", "Loadsum", ".lis", records::Open::fresh); !s) return failed(s);
    SumReport report(own_file ? records::unit(own_unit) : print_file(), cases);
    report.head();
    if (cases.still > 0) report.still(sums.all.still);
    if (cases.dynamic > 0) report.waves(sums.all);
    if (cases.dynamic > 0 && !sums.pairs.empty()) report.pairs(sums.pairs);
    if (!own_file) return {};
    // Flushed before closing so that a write that failed on the way is noticed; the unit is then
    // discarded, which leaves it free.
    if (IoStatus s = records::unit(own_unit).flush(); !s) {
        (void)records::unit(own_unit).discard();
        return failed(s);
    }
    const IoStatus closed = frame::CLOSEF(own_unit);
    return closed ? Status{} : failed(closed);
}

}  // namespace korva
