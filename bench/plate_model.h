// A finite-element model of any size for benchmarks: a flat plate of shells.
#pragma once

#include <cstdio>
#include <string>

#include "datamanager/storage/settings.h"
#include "interfacefile/start.h"
#include "records/file.h"
#include "timing.h"

/// A plate of side x side elements, marked all over.
inline std::string plate(int side) {
    std::string text;
    // Each card is 8 + 4 x 16 characters and a line break, 73 in all. `write_model` and the bare
    // parsing step through the text by this length, so it must not vary.
    const auto card = [&text](const char* name, double a, double b, double c, double d) {
        char line[80];
        text.append(line,
                    std::size_t(std::snprintf(line, sizeof line, "%-8s%16.8E%16.8E%16.8E%16.8E\n", name, a, b, c, d)));
    };
    const int row = side + 1;
    card("IDENT", 1, 1, 3, 0);
    for (int n = 1; n <= row * row; ++n) card("GNODE", 1000 + n, n, 6, 123456);
    // Nodes go row by row: with side 100, n = 205 is column 3 of row 2, both from 0.
    for (int n = 0; n < row * row; ++n) card("GCOORD", n + 1, 0.377 * (n % row), 0.123 * (n / row), -5);
    for (int e = 1; e <= side * side; ++e) {
        // The division comes first and drops the remainder, giving the element's row. With side
        // 100, element 102 starts at node 1 + 101 + 1 = 103.
        const int first = 1 + (e - 1) / side * row + (e - 1) % side;
        card("GELMNT1", 1000 + e, e, 24, 0);
        // The corners go round the element, not row by row.
        card("", first, first + 1, first + row + 1, first + row);
    }
    for (int e = 1; e <= side * side; ++e) {
        card("GELREF1", e, 1, 0, 0);
        card("", 0, 0, 0, 0);
        card("", 1, 0, 0, 0);
    }
    card("MISOSEL", 1, 2.1e11, 0.3, 7850);
    card("GELTH", 1, 0.012, 0, 0);
    for (int e = 1; e <= side * side; ++e) {
        card("BEUSLO", 1, 3, 0, 0);
        card("", e, 1, 0, 1);
        card("", -1, 0, 0, 0);
    }
    card("IEND", 0, 0, 0, 0);
    return text;
}

inline void start_toolkit() {
    datamanager::StorageStart storage;
    storage.cd_arrays = 100;
    storage.md_files.resize(12);
    check(records::unit(6).open("/dev/null", records::Open::unknown) && interfacefile::KIFTOL(6, storage).done());
}

/// Puts the model into T1.FEM.
inline void write_model(const std::string& text) {
    records::File file;
    // The file is opened as a new one, so that of the previous size has to go first.
    std::remove("T1.FEM");
    check(bool(file.open("T1.FEM", records::Open::fresh)));
    // Takes the 72 columns without their line break.
    for (std::size_t at = 0; at < text.size(); at += 73) file.write("(A)", text.substr(at, 72));
    check(bool(file.close()));
}
