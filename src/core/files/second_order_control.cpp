/*
 * Writes the choice of second-order potentials as records in a fixed order and reads them back:
 * title, bodies, the two choices, sum pairs, difference pairs. Nothing in the file marks where a
 * section begins, so writer and reader must agree on order and counts. Reading turns a choice of
 * pairs into an explicit list, copied or generated, and stops at the first failure; what was read
 * until then stays in the caller's object.
 */
#include "core/files/second_order_control.h"

#include <algorithm>

#include "core/run_log.h"

namespace core {

namespace {

using Pair = SecondOrderControl::Pair;

/// IXSUM and IXDIF: which pairs there are.
enum Choice { none = 0, listed = 1, all_of_them = 2 };

// The flag for all pairs wins over the list: entries in `pairs` are then ignored and not written.
int choice_of(const std::vector<Pair>& pairs, bool all) { return all ? all_of_them : pairs.empty() ? none : listed; }

// An empty list gets no line, not even a count of 0: its choice was written as 0, and the reader
// then looks for no count.
void write_pairs(records::File& file, const std::vector<SecondOrderControl::Pair>& pairs) {
    if (pairs.empty()) return;
    file.write(int(pairs.size()));
    for (const SecondOrderControl::Pair& pair : pairs) {
        file.write(pair.first, pair.second, int(pair.headings.size()));
        for (const std::array<int, 2>& headings : pair.headings) file.write(headings);
    }
}

/// What the file can choose from: the waves and headings of the potential file.
struct Numbered {
    int waves, headings;
};

bool within(int number, int count) { return number >= 1 && number <= count; }

Status read_body(records::File& file, int number, SecondOrderControl::Body& body) {
    if (!file.read(body.irad, body.idiff)) return failure("Unable to read IRAD2 and IDIF2 in .PT2");
    if (body.irad < -1 || body.irad > 1) return failure("Value of IRAD2 is illegal for body", number);
    if (body.idiff < -1 || body.idiff > 1) return failure("Value of IDIF2 is illegal for body", number);
    return file.read(body.modes) ? Status{} : failure("Unable to read IMODE2 in .PT2");
}

/// The messages about one kind of pairs.
struct Texts {
    const char *count, *headings;
};

Status read_pair(records::File& file, const Numbered& all, const char* headings_text, int number, Pair& pair) {
    int count = 0;
    if (!file.read(pair.first, pair.second, count) || count < 0)
        return failure("Unable to read IFREQ, JFREQ, and NBETA2 in .PT2");
    if (!within(pair.first, all.waves) || !within(pair.second, all.waves))
        return failure("Requested IPER or JPER is not provided in PER", number);
    // With 3 headings up to 9 pairs of them are accepted, enough for each ordered pair once;
    // duplicates are not looked for.
    if (count > std::int64_t(all.headings) * all.headings) return failure("Increase the parameter MXBTA2 to ", count);
    for (int n = 0; n < count; ++n) {
        std::array<int, 2>& heading = pair.headings.emplace_back();
        if (!file.read(heading)) return failure(headings_text);
        if (!within(heading[0], all.headings) || !within(heading[1], all.headings))
            return failure("Requested IBETA or JBETA is not provided in BETA", number);
    }
    return {};
}

/// `before` pairs stand in the list of the other kind. Each kind may have all pairs in both orders.
Status read_pairs(records::File& file, const Numbered& all, const Texts& texts, std::size_t before,
                  std::vector<Pair>& pairs) {
    int count = 0;
    if (!file.read(count) || count < 0) return failure(texts.count);
    // Sum and difference pairs share one limit: 3 waves allow 18, so 10 sums leave room for 8
    // differences. The check precedes the loop, so a count that is too large adds no entries.
    const std::int64_t total = std::int64_t(before) + count;
    if (total > 2 * std::int64_t(all.waves) * all.waves)
        return failure("Increase the parameter MXPER2 to ", int(total));
    // Numbers in the messages run on from the sums: after 4 sum pairs the first difference pair is
    // number 5.
    for (int n = 1; n <= count; ++n)
        if (const Status status = read_pair(file, all, texts.headings, int(before) + n, pairs.emplace_back());
            !status.done())
            return status;
    return {};
}

/// All pairs of waves, each with all pairs of headings.
Status make_pairs(const Numbered& all, std::vector<Pair>& pairs) {
    if (all.headings == 0) return failure("Increase the parameter MXBTA2 to ", 1);
    std::vector<std::array<int, 2>> headings;
    for (int second = 1; second <= all.headings; ++second)
        for (int first = 1; first <= all.headings; ++first) headings.push_back({first, second});
    // Starting at `first` takes two waves in one order only: 3 waves make 6 pairs, (1,1), (1,2),
    // (1,3), (2,2), (2,3), (3,3).
    for (int first = 1; first <= all.waves; ++first)
        for (int second = first; second <= all.waves; ++second) pairs.push_back({first, second, headings});
    return {};
}

}  // namespace

void write_second_order_control(records::File& file, const SecondOrderControl& c) {
    file.write("(A)", c.title);
    for (const SecondOrderControl::Body& body : c.bodies) {
        file.write(body.irad, body.idiff);
        file.write(body.modes);
    }
    file.write(choice_of(c.sum, c.all_sums), choice_of(c.difference, c.all_differences));
    if (!c.all_sums) write_pairs(file, c.sum);
    if (!c.all_differences) write_pairs(file, c.difference);
}

// `control.bodies` must have its length before the call, as it decides how many bodies are read.
// Pairs are appended, so both lists should come in empty; the flags for all pairs are left as they
// were.
Status read_second_order_control(records::File& file, int waves, int headings, SecondOrderControl& control) {
    if (!file.line(control.title)) return failure("Unable to read the header of .PT2 file");
    control.title.resize(std::min<std::size_t>(control.title.size(), 72));
    for (std::size_t b = 0; b < control.bodies.size(); ++b)
        if (const Status status = read_body(file, int(b) + 1, control.bodies[b]); !status.done()) return status;

    int sum = 0, difference = 0;
    if (!file.read(sum, difference)) return failure("Unable to read IXSUM or IXDIF in .PT2");
    const Numbered all{waves, headings};
    const auto take = [&](int choice, const Texts& texts, std::size_t before, std::vector<Pair>& pairs) -> Status {
        if (choice == listed) return read_pairs(file, all, texts, before, pairs);
        return choice == all_of_them ? make_pairs(all, pairs) : Status{};
    };
    const Texts of_sums{"Unable to read NSUMP in .PT2", "Unable to read IBETA and JBETA of sum-frequency in .PT2"},
        of_differences{"Unable to read NDIFP in .PT2", "Unable to read IBETA and JBETA of difference-freq. in .PT2"};
    Status status = take(sum, of_sums, 0, control.sum);
    // Must follow the sums: their pairs stand first in the file, and their number counts towards
    // the common limit.
    if (status.done()) status = take(difference, of_differences, control.sum.size(), control.difference);
    if (!status.done()) return status;
    const auto legal = [](int choice) { return choice >= none && choice <= all_of_them; };
    // Tested last: a choice such as 3 has read no list, and a failure in the lists is reported
    // ahead of it.
    return legal(sum) && legal(difference) ? Status{} : failure("Value of IXSUM or IXDIF is illegal");
}

}  // namespace core
