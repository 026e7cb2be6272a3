// The box example in a directory of its own, with a log and a print file, for tests of single stages.
#pragma once

#include <gtest/gtest.h>

#include "core/run_log.h"
#include "gadro/input.h"
#include "support/example.h"
#include "support/solver_input.h"

class Box : public testing::Test {
protected:
    ScratchDirectory directory;
    gadro::Run run;

    Box() { restore(); }
    ~Box() override { EXPECT_TRUE(records::close_all()); }

    /// The untouched example again, and an empty log.
    void restore() {
        take_example("box");
        run = {};
        EXPECT_TRUE(records::close_all());
        core::OPNLOG(core::log_unit, "gadro.log", "GADRO ");
        EXPECT_TRUE(records::unit(core::screen_unit).open("GADRO.MLG", records::Open::unknown));
    }
    bool read() { return gadro::GETIP1(run).done(); }
    static std::string log() {
        EXPECT_TRUE(records::unit(core::log_unit).flush());
        return file_text("gadro.log");
    }
};
