// Numeric lines as they go between the programs: writing by layout against snprintf of the same line, and reading in
// free form against a bare from_chars loop over the same text.
#include <algorithm>
#include <charconv>
#include <cstdio>
#include <random>
#include <vector>

#include "records/file.h"
#include "timing.h"

namespace {

// Times writing and reading numeric lines through the file class against snprintf and from_chars
// on 200,000 random lines. The snprintf runs leave their text in memory, and the from_chars runs
// read it, so they must come in that order. The file class reads from a scratch file filled once,
// untimed. Reading adds the last number of each line to a sum and the bare scan subtracts it, so
// the exit code tells whether both saw the same values.
struct Line {
    float a, b;
    int i;
    float c[4];
};

}  // namespace

int main() {
    std::mt19937 random(1);
    std::uniform_real_distribution<float> exponent(-6, 6);
    // Sizes from 1e-6 to 1e6, of either sign.
    const auto value = [&] { return (random() % 2 ? 1.0f : -1.0f) * std::pow(10.0f, exponent(random)); };
    std::vector<Line> lines(200'000);
    for (int i = 0; Line & line : lines) line = {value(), value(), ++i, {value(), value(), value(), value()}};

    records::File file;
    const double write = median(9, [&] {
        // Opening and closing are part of the time, once for 200,000 lines.
        check(bool(file.open("/dev/null", records::Open::old)));
        for (const Line& line : lines) file.write("(2E14.6,I10,1P,4E14.6)", line.a, line.b, line.i, line.c);
        check(bool(file.close()));
    });
    // A line takes 95 characters with its line break, so 100 each is enough.
    std::vector<char> text(lines.size() * 100);
    // Without a scale factor E14.6 puts a zero before the point, so its six digits match %14.5E;
    // after 1P it matches %14.6E.
    const double print = median(9, [&] {
        char* to = text.data();
        for (const auto& [a, b, i, c] : lines)
            to += std::snprintf(to, 100, "%14.5E%14.5E%10d%14.6E%14.6E%14.6E%14.6E\n", a, b, i, c[0], c[1], c[2], c[3]);
    });

    check(bool(file.open("", records::Open::scratch)));
    for (const Line& line : lines) file.write("(2E14.6,I10,1P,4E14.6)", line.a, line.b, line.i, line.c);
    double sum = 0;
    const double read = median(9, [&] {
        check(bool(file.rewind()));
        Line line;
        for (std::size_t n = 0; n < lines.size(); ++n) {
            check(bool(file.read(line.a, line.b, line.i, line.c)));
            sum += line.c[3];
        }
    });
    const double scan = median(9, [&] {
        const char* at = text.data();
        const char* end = at + text.size();
        const auto take = [&](auto& number) {
            while (*at == ' ' || *at == '\n') ++at;
            // `at` moves past the number, ready for the next one. The line count ends the scan, as
            // the buffer is longer than the text.
            at = std::from_chars(at, end, number).ptr;
        };
        Line line;
        for (std::size_t n = 0; n < lines.size(); ++n) {
            take(line.a);
            take(line.b);
            take(line.i);
            for (float& c : line.c) take(c);
            sum -= line.c[3];
        }
    });

    std::printf("write / snprintf    %5.2f   (at most 1; %.0f ns a line)\n", write / print, 1e9 * write / lines.size());
    std::printf("read / from_chars   %5.2f   (at most 2; %.0f ns a line)\n", read / scan, 1e9 * read / lines.size());
    return std::abs(sum) < 1 ? 0 : 1;  // both have read the same
}
