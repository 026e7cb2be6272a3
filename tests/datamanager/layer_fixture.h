// A started data manager in a directory of its own. Its lines go to a file that tests can look into.
#pragma once

#include <gtest/gtest.h>

#include <filesystem>
#include <string>

#include "datamanager/storage/md_files.h"
#include "datamanager/storage/settings.h"
#include "datamanager/storage/start.h"
#include "frame/messages.h"
#include "records/file.h"
#include "support/scratch_directory.h"

namespace datamanager {

class LayerTest : public testing::Test {
protected:
    static constexpr std::int64_t sector_bytes = 4096;

    void SetUp() override {
        restart_print();
        frame::MESSAG(6, 5, 2);
        QDMPAR = Settings();
        QDMPAR.IPSWCD = QDMPAR.IPSWMD = QDMPAR.IPSWAL = QDMPAR.IPSWSA = -1;
        start(0);
    }
    void TearDown() override {
        EXPECT_FALSE(MACL02(0).failed());
        EXPECT_TRUE(records::unit(6).close());
    }

    /// As the programs start it: 100 CD-arrays, 12 MD-files. 0 sectors: a pool of the usual size.
    void start(int sectors) {
        StorageStart how;
        how.cd_arrays = 100;
        how.md_files.resize(12);
        how.pool_bytes = sectors * sector_bytes;
        ASSERT_EQ(OPEN00(how).code, 0);
    }

    /// Opens an MD-file, and tells what became of the status text.
    static std::string open(int file, std::string status, std::string_view name = {}, int block = 1) {
        (void)MAOP02(file, status, name, block);
        return status;
    }

    static void restart_print() {
        ASSERT_TRUE(records::unit(6).close());
        std::filesystem::remove("print.txt");
        ASSERT_TRUE(records::unit(6).open("print.txt", records::Open::fresh));
    }
    static std::string printed() {
        EXPECT_TRUE(records::unit(6).flush());
        return file_text("print.txt");
    }

private:
    ScratchDirectory directory_;
};

}  // namespace datamanager
