/*
 * Checks that GMX9K4 opens the model file for a given body and kind, and that it refuses a file
 * that is not there and a body beyond the last.
 */
#include "korva/store/model_databases.h"

#include <filesystem>

#include "interfacefile/model.h"
#include "support/places.h"
#include "support/run_store.h"

namespace korva {
namespace {

TEST(ModelDatabases, OpenTheModelOfABodyAndKind) {
    RunStore run;
    std::filesystem::create_directory("hull");
    std::filesystem::copy(rooms + "/interfacefile/files/T1.FEM", "hull");
    ASSERT_TRUE(ININTC(Integer::mass_model, 1).done());
    // This text stands in front of the file name T1.FEM, so it needs its slash to name a folder.
    RUNCOM.model_file(Model::mass, 15) = "hull/";
    ASSERT_TRUE(GMX9K4(15, Model::mass).done()) << run.printed();
    EXPECT_EQ(interfacefile::GEOCSE(), 1);

    EXPECT_EQ(GMX9K4(1, Model::mass).code, -1);  // no file of that name here
    // Body 15 is the last one that has a place.
    EXPECT_EQ(GMX9K4(16, Model::mass).code, -1);
    const std::string printed = run.printed();
    EXPECT_NE(printed.find("ERROR FROM OPENING KIZ MODEL DATABASES"), printed.npos);
    EXPECT_NE(printed.find("GMX9K4: IBODY larger than MXBODY"), printed.npos);
}

}  // namespace
}  // namespace korva
