/*
 * Gives the writers of the result file one way to make a pointer table, to store a record and to
 * go through the load cases. Failures of the database are turned into the codes of result_failure,
 * so that a writer can pass them straight on.
 */
#include "korva/results/result_records.h"

#include "korva/store/options.h"
#include "korva/store/report.h"

namespace korva {

Status make_table(std::string_view group, datamanager::References sizes) {
    // The kind of a table follows from its number of references: bodies, sections and cases make
    // results_kind + 3.
    const Status s = datamanager::PTAB73(group, sizes, results_kind + sizes.count);
    if (!s.failed()) return {};
    print_file().write("(A,I6)", " *** ERROR FROM PTAB73, IERR=", s.code);
    empty_lines(1);
    return result_failure::store;
}

Status write_record(std::string_view group, std::initializer_list<int> numbers, std::span<const real> values) {
    // The length counts itself: 4 numbers and 12 values give 17.
    std::vector<real> record{real(1 + numbers.size() + values.size())};
    record.insert(record.end(), numbers.begin(), numbers.end());
    record.insert(record.end(), values.begin(), values.end());
    const Status s = datamanager::PRES73(group, record);
    // A record that is already there isn't a failure to the database, but the new values would be
    // lost, so it counts as one here.
    const bool dropped = s.code == datamanager::condition::already_stored;
    return s.failed() || dropped ? result_failure::write : Status{};
}

std::vector<ResultCase> all_cases() {
    std::vector<ResultCase> cases;
    // With 3 waves and 2 headings the cases are waves 1, 2, 3 of heading 1, then waves 1, 2, 3 of
    // heading 2.
    for (int heading = 1; heading <= int(ARRCOM(RealRow::headings).size()); ++heading)
        for (int wave = 1; wave <= int(ARRCOM(RealRow::frequencies).size()); ++wave) cases.push_back({wave, heading});
    return cases;
}

}  // namespace korva
