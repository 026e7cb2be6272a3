// The box example in a directory of its own, with a log and a print file, for tests of single stages.
#pragma once

#include <gtest/gtest.h>

#include <filesystem>

#include "core/run_log.h"
#include "gadro/input.h"
#include "support/scratch_directory.h"

class Box : public testing::Test {
protected:
    ScratchDirectory directory;
    gadro::Run run;

    Box() { restore(); }
    ~Box() override { EXPECT_TRUE(records::close_all()); }

    /// The untouched example again, and an empty log.
    void restore() {
        for (const auto& entry : std::filesystem::directory_iterator(".")) std::filesystem::remove_all(entry.path());
        std::filesystem::copy(EXAMPLES "/box", ".", std::filesystem::copy_options::recursive);
        run = {};
        EXPECT_TRUE(records::close_all());
        core::OPNLOG(core::log_unit, "gadro.log", "GADRO ");
        EXPECT_TRUE(records::unit(core::screen_unit).open("GADRO.MLG", records::Open::unknown));
    }
    /// Replaces the first `old_text`.
    static void change(const std::string& file, const std::string& old_text, const std::string& new_text) {
        std::string text = file_text(file);
        const std::size_t at = text.find(old_text);
        ASSERT_NE(at, text.npos) << old_text;
        write_file(file, text.replace(at, old_text.size(), new_text));
    }
    bool read() { return gadro::GETIP1("01-JAN-2026", run).done(); }
    static std::string log() {
        EXPECT_TRUE(records::unit(core::log_unit).flush());
        return file_text("gadro.log");
    }
};
