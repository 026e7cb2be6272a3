// ./run as a user calls it, with programs that are built already.
#include "support/example.h"

namespace fs = std::filesystem;

namespace {

// Each test gets a fresh fixture: SetUp lays out the script, its tools and one case by relative
// paths, then run() starts the script there and hands back its output for the checks.
class RunScript : public testing::Test {
protected:
    ScratchDirectory here;

    void SetUp() override {
        fs::copy(rooms + "/../run", "run");
        for (const char* folder : {"tools", "build"}) fs::create_directory(folder);
        fs::create_symlink("/bin/true", "tools/build");
        fs::create_directory_symlink(program_folder, "build/bin");
        fs::copy(examples + "/raft", "raft");
    }

    /// Runs the case of a folder, and gives what the terminal shows.
    static std::string run(const std::string& folder, int status = 0) {
        // A wrong status doesn't end the test here, so the text still gets back to the caller.
        // Each run overwrites the output of the one before.
        EXPECT_EQ(exit_code("./run " + folder + " >terminal 2>&1"), status);
        return file_text("terminal");
    }
};

}  // namespace

TEST_F(RunScript, LosesNothingThatStandsInTheResults) {
    fs::create_symlink("nowhere", "raft/lost");
    // The target counts from inside raft, so the link leads to results/raft, the very folder that
    // the run fills.
    fs::create_directory_symlink("../results/raft", "raft/old-results");
    run("raft");
    EXPECT_FALSE(fs::exists("results/raft/old-results"));
    write_file("results/raft/notes", "on the first run");
    run("results/raft/");
    EXPECT_TRUE(fs::exists("results/raft/KORVA1.LIS.bak"));  // it ran where it is
    EXPECT_EQ(file_text("results/raft/notes"), "on the first run");
    // flock holds the lock on the folder while the script runs, just as another run would. Only
    // standard output is caught, so the message has to come there.
    EXPECT_EQ(exit_code("flock results/raft ./run results/raft >terminal"), 1);
    EXPECT_TRUE(file_text("terminal").starts_with("A run is still going"));
    run("raft");
    EXPECT_FALSE(fs::exists("results/raft/notes"));
    // A run from the case itself starts a new results folder, and the former one lives on under a
    // numbered name.
    EXPECT_EQ(file_text("results/raft.~1~/notes"), "on the first run");
}

TEST_F(RunScript, RunsACaseWithoutKorva) {
    fs::copy(examples + "/box", "box");
    fs::rename("box/BOX.GDF", "hull");
    // Copied as it is to results/box, this link would lead to results/hull, which doesn't exist.
    fs::create_symlink("../hull", "box/BOX.GDF");  // cases may share one
    run("box");

    change("box/config.zeb", "ISOLVE", "NEWMDS=1\nISOLVE");
    const std::string asked = run("box", 1);
    EXPECT_TRUE(asked.starts_with("  BOX.mod is missing")) << asked;
    EXPECT_NE(asked.find("results/box/gadro.log\n"), std::string::npos) << asked;

    // This takes away the link alone. Writing through it would overwrite the real programs.
    fs::remove("build/bin");
    fs::create_directory("build/bin");
    for (const char* program : {"build/bin/gadro", "build/bin/vizuv"}) {
        // With the folder locked, flock -n fails at once and the ! turns that into status 0. With
        // the lock free, the program ends with 1.
        write_file(program, "#!/bin/sh\n! flock -n . true\n");  // fails when another run could begin here
        fs::permissions(program, fs::perms::owner_all);
    }
    run("box");
}

TEST_F(RunScript, TellsTheWarningsThatCount) {
    fs::copy(examples + "/hull-loads", "hull");
    EXPECT_EQ(run("hull").find("Line "), std::string::npos);
    // The new digits are as wide as the old ones, so the columns of the card stay in place.
    change("hull/T1.FEM", "GCOORD    1.00000000E+00 -1.00000000E+01 -1.00000000E+01 -1.00",
           "GCOORD    1.00000000E+00 -1.00000000E+01 -1.00000000E+01 -0.90");
    const std::string shells = run("hull");
    EXPECT_NE(shells.find(": A GRAND TOTAL OF 1 LEGAL ELEMENTS DID NOT MATCH"), std::string::npos) << shells;
    // First and last find agree only if the warning is told once.
    EXPECT_EQ(shells.find("LEGAL"), shells.rfind("LEGAL")) << shells;

    for (const std::string property : {"11.", "12.", "13.", "14."})
        change("raft/KORVA1.FEM", property + "              0.              0.",
               property + "              0.              3.");
    const std::string parts = run("raft");
    // Four cards have the same fault: 11 to 13 are told one by one, and 14 is only counted as "1
    // more".
    for (const char* property : {" 11 ", " 12 ", " 13 ", "\n1 more like the one in line"})
        EXPECT_NE(parts.find(property), std::string::npos) << parts;
    EXPECT_EQ(parts.find(" 14 "), std::string::npos) << parts;

    change("raft/KORVA1.FEM", "korvaA9", "korvaA0");  // the error alone wouldn't tell why
    const std::string missing = run("raft", 1);
    for (const char* text : {"RECORD korvaA9 IS MISSING", ": Records of type korvaA0 are not known here"})
        EXPECT_NE(missing.find(text), std::string::npos) << missing;
}
