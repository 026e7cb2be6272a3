// The numeric files of a run: results that are no numbers end it, and what it has written so far goes.
#include "vizuv/output/numeric_files.h"

#include <gtest/gtest.h>

#include <cmath>

#include "core/run_log.h"
#include "support/scratch_directory.h"

namespace {

using namespace vizuv;

TEST(NumericFiles, ResultsThatAreNoNumbersEndTheRun) {
    const ScratchDirectory here;
    core::OPNLOG(core::log_unit, "vizuv.log", "RIZEV");
    {
        NumericFiles files;
        ASSERT_TRUE(files.open(Numeric::motion, "x.4").done());
        files.result(Numeric::motion, {1, 2}, 7.f, 0.f, 1);
        EXPECT_TRUE(files.check().done());
        files.result(Numeric::motion, {1, std::nanf("")}, 7.f, 0.f, 2);
        EXPECT_TRUE(files.check().failed());
    }
    EXPECT_FALSE(std::filesystem::exists("x.4"));
    EXPECT_NE(file_text("vizuv.log").find("Results are not numbers, numeric output file UNIT=24"), std::string::npos);
    EXPECT_TRUE(records::unit(core::log_unit).close());
}

}  // namespace
