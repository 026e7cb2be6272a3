// An empty run of korva in a directory of its own: run data store, option store and data manager started, the print
// file in "print".
#pragma once

#include <gtest/gtest.h>

#include "datamanager/storage/md_files.h"
#include "datamanager/storage/settings.h"
#include "frame/messages.h"
#include "korva/store/linearisation.h"
#include "korva/store/options.h"
#include "korva/store/run_block.h"
#include "korva/store/run_data.h"
#include "korva/store/tanks.h"
#include "records/file.h"
#include "support/scratch_directory.h"

namespace korva {

class RunStore {
public:
    /// The driver starts the store itself; for its tests `started` is false.
    explicit RunStore(bool started = true) {
        option_store = {};
        RUNCOM = {};
        tanks.clear();
        linearised_drag = {};
        RDQCOM = {};
        datamanager::QDMPAR.IERR = 0;
        open(records::Open::fresh);
        frame::MESSAG(RUNCOM.print, 5, 3);
        if (started) {
            EXPECT_FALSE(WDSINI().failed());
        }
    }
    ~RunStore() {
        EXPECT_FALSE(datamanager::MACL02(0).failed());
        EXPECT_TRUE(records::unit(RUNCOM.print).close());
    }

    /// All that has been printed so far.
    std::string printed() {
        EXPECT_TRUE(records::unit(RUNCOM.print).close());
        open(records::Open::append);
        return file_text("print");
    }

private:
    ScratchDirectory directory_;

    void open(records::Open how) { EXPECT_TRUE(records::unit(RUNCOM.print).open("print", how)); }
};

/// Sets a logical option, as only the input step does in a run.
inline void set(Option option, bool on = true) { option_store.logicals[int(option)] = on; }

}  // namespace korva
