// The input stage on the box example and on what may be wrong with it.
#include "gadro/input.h"

#include <gtest/gtest.h>

#include <cmath>
#include <filesystem>

#include "core/run_log.h"
#include "support/scratch_directory.h"

namespace {

namespace fs = std::filesystem;

/// The files of the box in a directory of their own, with a log and a print file.
class Input : public testing::Test {
protected:
    ScratchDirectory directory;
    gadro::Run run;

    Input() {
        fs::copy(EXAMPLES "/box", ".", fs::copy_options::recursive);
        start();
    }
    ~Input() override { EXPECT_TRUE(records::close_all()); }

    void start() {
        run = {};
        core::OPNLOG(core::log_unit, "gadro.log", "GADRO ");
        EXPECT_TRUE(records::unit(core::screen_unit).open("GADRO.MLG", records::Open::unknown));
    }
    void change(const std::string& file, const std::string& old_text, const std::string& new_text) {
        std::string text = file_text(file);
        const std::size_t at = text.find(old_text);
        ASSERT_NE(at, text.npos) << old_text;
        write_file(file, text.replace(at, old_text.size(), new_text));
    }
    bool read() { return gadro::GETIP1("01-JAN-2026", run).done(); }
    std::string log() {
        EXPECT_TRUE(records::unit(core::log_unit).flush());
        return file_text("gadro.log");
    }
};

TEST_F(Input, ReadsTheBox) {
    ASSERT_TRUE(read()) << log();
    EXPECT_EQ(run.potentials, "BOX.p2f");
    const core::PotentialRun& model = run.model;
    EXPECT_EQ(run.vertices.size(), 3u);
    EXPECT_EQ(model.bodies[0].waterline, (std::vector<core::WaterlineSide>{{0, 2}, {1, 2}}));
    EXPECT_EQ(model.waves.size(), 2u);
    EXPECT_NEAR(model.waves[0].K, 1.0064196, 1e-6);
    EXPECT_LT(model.depth, 0);
    EXPECT_NEAR(model.headings[0].cosine, 0.8660254, 1e-6);
    EXPECT_EQ(run.mode_code, std::vector<int>(6, 1));
    EXPECT_EQ(model.solver.method, 1);
    EXPECT_EQ(model.solver.rows, 100);
}

}  // namespace
