// One table of slots for the process. Clock times are kept in whole seconds, so short steps show in the CPU times only.
#include "frame/timers.h"

#include <algorithm>
#include <array>
#include <ctime>
#include <string>

#include "frame/dates.h"
#include "frame/texts.h"
#include "platform/system.h"
#include "records/file.h"

namespace frame {

namespace {

constexpr double never = 9.0e9;  // the shortest run of a slot that was not measured yet

/// What a slot knows of one kind of time, in seconds.
struct Measure {
    double sum = 0, longest = 0, shortest = never;
    double begin = 0;  ///< of the run that goes on

    void add(double now) {
        const double took = now - begin;
        sum += took;
        longest = std::max(longest, took);
        shortest = std::min(shortest, took);
    }
};

struct Slot {
    std::string name;
    int runs = 0;
    bool running = false;
    Measure cpu, io, clock;
};

struct Timers {
    int unit = 0;  ///< below 1: the timers are off
    int reports = 0;
    int option = 0;
    int errors = 0;
    std::array<Slot, timer_slots> slots;

    bool only_counts(int slot) const { return option != 0 && slot < -option; }
};
Timers timers;

double TIMCPU() { return double(std::clock() / (CLOCKS_PER_SEC / 100)) * 0.01; }
double TIMIOT() { return 0.0; }  // the system's time for input and output stands in the CPU time
double clock_time() { return platform::ElapsedCentis() * 0.01; }

void TIMERR(int slot, std::string_view name, std::string_view message) {
    if (timers.unit < 1) return;
    if (++timers.errors <= timers.reports)
        records::unit(timers.unit).write("(1X,I3,1X,A6,1X,'********',2X,A)", slot, name, message);
}

/// What is wrong with a call for a slot before its state is looked at; empty when nothing is.
std::string_view misuse(int slot, std::string_view name, bool may_be_new) {
    if (slot < 1 || slot > timer_slots) return "ILLEGAL INDEX";
    const Slot& known = timers.slots[slot - 1];
    if (known.name != name && !(may_be_new && known.runs == 0)) return "MIXING SUBROUTINES";
    return {};
}

void print_line(records::File& out, int number, const Slot& slot) {
    const auto columns = [&](const Measure& time) -> std::array<double, 4> {
        return {time.sum, time.longest, slot.runs ? time.sum / slot.runs : 0.0,
                time.shortest > 1.0e9 ? 0.0 : time.shortest};
    };
    out.write("(1X,I3,1X,A6,1X,I8,3(F10.3,3F9.3))", number, slot.name, slot.runs, columns(slot.cpu), columns(slot.io),
              columns(slot.clock));
}

}  // namespace

void TIMINI(int unit, int reports, int option) {
    if (option > 1) return TIMERR(option, "", "ILLEGAL IOPT");
    timers = Timers{unit, reports, option, 0, {}};
}

void TIMBGN(int slot, std::string_view name) {
    if (timers.unit < 1) return;
    if (const auto wrong = misuse(slot, name, true); !wrong.empty()) return TIMERR(slot, name, wrong);
    Slot& own = timers.slots[slot - 1];
    if (own.running) return TIMERR(slot, name, "TIMBGN NOT FOLLOWED BY TIMEND");
    own.name = name;
    own.running = true;
    ++own.runs;
    if (timers.only_counts(slot)) return;
    own.clock.begin = clock_time();
    own.io.begin = TIMIOT();
    own.cpu.begin = TIMCPU();
}

void TIMEND(int slot, std::string_view name) {
    if (timers.unit < 1) return;
    if (const auto wrong = misuse(slot, name, false); !wrong.empty()) return TIMERR(slot, name, wrong);
    Slot& own = timers.slots[slot - 1];
    if (!own.running) return TIMERR(slot, name, "TIMEND NOT PRECEDED BY TIMBGN");
    own.running = false;
    if (timers.only_counts(slot)) return;
    own.cpu.add(TIMCPU());
    own.io.add(TIMIOT());
    own.clock.add(clock_time());
}

void TIMPRT(int first, int last) {
    if (timers.unit < 1) return;
    if (first < 1 || first > timer_slots) {
        TIMERR(first, "", "ILLEGAL ISX");
        first = 1;
    }
    if (last < first || last > timer_slots) {
        TIMERR(last, "", "ILLEGAL IEX");
        last = timer_slots;
    }
    records::File& out = records::unit(timers.unit);
    if (timers.errors > 0) out.write("(12X,'********',I6,'  TIMING ERRORS')", timers.errors);
    out.write("(//,1X,'DATE: ',A11,'    TIME: ',A8,/)", TODAY(), platform::NOWTIM());
    out.write("(1X,19X,A,A,A)", "           C P U  -  T I M E         ", "             I O - T I M E           ",
              "         C L O C K  -  T I M E       ");
    const std::string_view titles = "   ACCUM.    MAX    AVERAGE    MIN   ",
                           rules = "  -------- -------- -------- --------";
    out.write("(1X,A,3A)", " IX RUTNAM ACCESSES", titles, titles, titles);
    out.write("(1X,A,3A)", "--- ------ --------", rules, rules, rules);
    long long runs = 0;
    for (int slot = first; slot <= last; ++slot) {
        print_line(out, slot, timers.slots[slot - 1]);
        runs += timers.slots[slot - 1].runs;
    }
    out.write("(12X,I8,' ACCESSES IN THIS GROUP')", runs);
}

}  // namespace frame
