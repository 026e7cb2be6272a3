// Whole cases, to run and to change in a test's own directory.
#pragma once

#include <gtest/gtest.h>

#include <filesystem>

#include "support/places.h"
#include "support/scratch_directory.h"

/// Leaves nothing in the working directory but the files of an example.
inline void take_example(const std::string& name) {
    for (const auto& entry : std::filesystem::directory_iterator(".")) std::filesystem::remove_all(entry.path());
    std::filesystem::copy(examples + "/" + name, ".", std::filesystem::copy_options::recursive);
}

/// Adds the box that all tests of korva share: 20 x 20 m, draught 10 m, a quarter of it in BOX.GDF.
inline void take_box() { std::filesystem::copy(rooms + "/korva/files/box", "."); }

/// Replaces the first `old_text` of a file.
inline void change(const std::string& file, const std::string& old_text, const std::string& new_text) {
    std::string text = file_text(file);
    const std::size_t at = text.find(old_text);
    ASSERT_NE(at, text.npos) << old_text;
    write_file(file, text.replace(at, old_text.size(), new_text));
}
