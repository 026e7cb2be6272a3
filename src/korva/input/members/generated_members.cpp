// Morison elements of korvaB2 cards. Their nodes are those of the finite-element model.
#include <algorithm>

#include "datamanager/results/results.h"
#include "frame/messages.h"
#include "korva/input/control/control_records.h"
#include "korva/input/error_list.h"
#include "korva/input/members/morison_input.h"
#include "korva/store/limits.h"
#include "korva/store/options.h"

namespace korva {

using datamanager::whole;

// The card interleaves its two ends: words 4 and 5 are the first node and node step of end 0,
// words 6 and 7 those of end 1.
GeneratedRow::GeneratedRow(std::span<const real> card)
    : type(MemberType{whole(card[0])}),
      first(whole(card[1])),
      step(whole(card[2])),
      last(whole(card[3])),
      node{whole(card[4]), whole(card[6])},
      node_step{whole(card[5]), whole(card[7])},
      property(whole(card[8])) {
    // A step below 1, such as a blank field read as 0, turns the row into the one element `first`,
    // whatever the card gives as last number. It also leaves step at least 1, which count() needs
    // because it divides by it.
    if (step >= 1) return;
    step = 1;  // a single element
    last = first;
    node_step = {1, 1};
}

// Numbers run from first to at most last. With first 10, step 5 and last 22 this is (22 - 10 + 5)
// / 5 = 3, for elements 10, 15 and 20. A last number below the first gives 0.
int GeneratedRow::count() const {
    const long long elements = (static_cast<long long>(last) - first + step) / step;
    // The upper bound keeps the result within int, and one more than the limit is still enough to
    // make ELMB2C run into it.
    return int(std::clamp<long long>(elements, 0, most_members + 1));
}

// Elements count from 0 here, so the first one gets the node of the card itself. With node 101 and
// node step 10, element 2 has node 121. The sum is formed in long long and then clamped, so large
// steps can't overflow.
int GeneratedRow::node_of(int element, int end) const {
    const long long number = node[end] + static_cast<long long>(element) * node_step[end];
    return int(std::clamp<long long>(number, -datamanager::max_whole, datamanager::max_whole));
}

std::vector<GeneratedRow> given_members() {
    std::vector<GeneratedRow> rows;
    for (const ControlRecord& card : controls(Card::korvaB2)) rows.emplace_back(card.from(1, GeneratedRow::fields));
    return rows;
}

// Rows are appended in record order. On a failed read the rows before it stay in the vector, so
// the caller has to look at the status first.
Status read_generated_rows(std::vector<GeneratedRow>& rows) {
    for (int row = 1; row <= INTCOM(Integer::generated_rows); ++row) {
        std::array<real, GeneratedRow::fields> card{};
        if (Status s = PGHYD(Get::record, Record::generated_rows, {row}, card); !s.done()) return s;
        rows.emplace_back(card);
    }
    return {};
}

// Returns the position counted from 1, so that 0 can mean that no node matches. Superelement,
// occurrence and number must all agree, and the first match wins.
int GINTMN(const MorisonInput& model, int superelement, int occurrence, int number) {
    const auto found = std::ranges::find_if(model.nodes, [&](const MemberNode& node) {
        return node.superelement == superelement && node.occurrence == occurrence && node.number == number;
    });
    return found == model.nodes.end() ? 0 : int(found - model.nodes.begin()) + 1;
}

namespace {

constexpr std::string_view descriptions[] = {"3-DIMENSIONAL MORISON ELEMENTS.",
                                             "2-DIMENSIONAL MORISON ELEMENTS.",
                                             "DRY MORISON ELEMENTS.",
                                             "MASS ELEMENTS.",
                                             "MOORING ELEMENTS.",
                                             "PRESSURE AREA ELEMENTS.",
                                             "TLP-MOORING ELEMENTS."};

// One error stands for the whole row, however many elements it would have made.
void refuse_row(const GeneratedRow& row, ErrorList& errors) {
    const bool one = row.first == row.last;
    errors.error({"*** ERROR IN MORISON MODEL: ELEMENT" + std::string(one ? "" : "S") + " NO." + number(row.first, 5) +
                  (one ? "" : " TO" + number(row.last, 5)) + " HAS NO SECTION NUMBER."});
}

// Makes element i of a row, counted from 0. Missing nodes are told as errors, but the member is
// returned with its full number of nodes.
MemberInput generated(const MorisonInput& model, const GeneratedRow& row, int i, ErrorList& errors) {
    MemberInput member{.superelement = model.superelement,
                       .occurrence = model.superelement > 0 ? 1 : 0,
                       .number = row.first + i * row.step,
                       .type = row.type,
                       .property = row.property};
    for (int end = 0; end < nodes_of(row.type); ++end) {
        const int node = row.node_of(i, end), key = GINTMN(model, member.superelement, member.occurrence, node);
        // A missing node is replaced by key 1, since users of the key subtract 1 to index the
        // nodes. When the model has no nodes at all, even key 1 is out of range.
        member.nodes.push_back(std::max(key, 1));
        if (key > 0) continue;
        errors.error({"*** ERROR IN MORISON MODEL: NODE NO." + number(node, 5) + " OF ELEMENT NO." +
                          number(member.number, 5) + ", SUPERELEMENT NO." + number(member.superelement, 5) +
                          ", OCC. NO." + number(member.occurrence, 5),
                      "          IS NOT DEFINED."});
    }
    return member;
}

/// Tells what the cards have added to the model.
void report(std::span<const MemberInput> added, ErrorList& errors) {
    std::array<int, std::size(descriptions)> counts{};
    for (const MemberInput& member : added)
        if (const int type = int(member.type); type >= 1 && type <= int(counts.size())) ++counts[type - 1];
    empty_lines(3);
    title("    IN ADDITION THE FOLLOWING ELEMENT TYPES ARE IDENTIFIED:");
    empty_lines(1);
    for (std::size_t i = 0; i < counts.size(); ++i) {
        if (counts[i] == 0) continue;
        empty_lines(1);
        title("     " + number(counts[i]) + " - " + std::string(descriptions[i]));
    }
    if (LOGCOM(Option::beam_load_files) && counts[int(MemberType::tube) - 1] + counts[int(MemberType::dry) - 1] > 0)
        errors.summary({"*** ERROR IN MORISON MODEL:", "    ADDITIONAL 2-D AND DRY  MORISON ELEMENTS CAN NOT BE ",
                        "    DEFINED WHEN LOADTRANSFER TO A BEAM MODEL IS SPECIFIED."});
}

}  // namespace

Status ELMB2C(MorisonInput& model, Findings& found) {
    const Trace trace("ELMB2C");
    std::vector<GeneratedRow> rows;
    if (Status s = read_generated_rows(rows); !s.done()) return frame::called_from("ELMB2C", s);
    ErrorList errors(found);
    // Marks where the new members start, as they are appended behind those already in the model
    // and only the new ones are reported.
    const std::size_t before = model.members.size();
    for (const GeneratedRow& row : rows) {
        if (row.property < 1) {
            refuse_row(row, errors);
            continue;
        }
        for (int i = 0; i < row.count(); ++i) {
            // Tested before each single addition, so the count can't step past the limit unseen.
            // The members added up to here stay in the model, and the status is still good: the
            // error stands in the list only.
            if (model.members.size() == most_members) {
                errors.summary({"*** ERROR IN MORISON MODEL: MAXIMUM NUMBER OF ELEMENTS EXCEEDED. MAXIMUM IS" +
                                    number(most_members, 6),
                                "    NO MORISON MODEL IS GENERATED."});
                return {};
            }
            model.members.push_back(generated(model, row, i, errors));
        }
    }
    if (LOGCOM(Option::members_from_model) && model.members.size() > before)
        report(std::span(model.members).subspan(before), errors);
    return {};
}

}  // namespace korva
