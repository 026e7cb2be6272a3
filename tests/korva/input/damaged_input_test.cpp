#include <algorithm>
#include <sstream>

#include "korva/input/steps.h"
#include "support/example.h"
#include "support/run_store.h"

namespace korva {
namespace {

std::vector<std::string> lines_of(const std::string& text) {
    std::vector<std::string> lines;
    std::istringstream in(text);
    for (std::string line; std::getline(in, line);) lines.push_back(line);
    return lines;
}

std::string joined(const std::vector<std::string>& lines) {
    std::string text;
    for (const std::string& line : lines) text += line + "\n";
    return text;
}

constexpr const char* complaints[] = {"ERROR", "Error", "MUST", "MISSING", "compatible", "not available"};

// Whatever is wrong with a card: the input is taken, or refused with a message.
TEST(DamagedInput, IsTakenOrRefusedWithAMessage) {
    const std::vector<std::string> cards = lines_of(file_text(rooms + "/korva/files/box/KORVA1.FEM"));
    for (std::size_t i = 0; i < cards.size(); ++i)
        for (const char* damage : {"dropped", "cut", "-1.", "1E30", "NaN"}) {
            std::vector<std::string> damaged = cards;
            if (std::string_view(damage) == "dropped")
                damaged.erase(damaged.begin() + i);
            else if (std::string_view(damage) == "cut")
                damaged[i].resize(damaged[i].size() / 2);
            else if (damaged[i].size() >= 24)
                damaged[i].replace(8, 16, records::format("(A16)", damage));

            RunStore run;
            take_box();
            write_file("KORVA1.FEM", joined(damaged));
            ASSERT_TRUE(records::unit(RUNCOM.input).open("KORVA1.FEM", records::Open::read));
            const Status status = DATGEN();
            ASSERT_TRUE(records::unit(RUNCOM.input).close());
            const std::string printed = run.printed();
            const bool told =
                std::ranges::any_of(complaints, [&](const char* text) { return printed.find(text) != printed.npos; });
            EXPECT_TRUE(status.done() || told) << damage << ": " << cards[i] << "\n" << printed;
        }
}

}  // namespace
}  // namespace korva
