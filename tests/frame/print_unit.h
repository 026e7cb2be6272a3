// A print file of a test's own, in place of standard output.
#pragma once

#include <string>

#include "frame/files.h"
#include "frame/process.h"
#include "support/scratch_directory.h"

class PrintUnit {
public:
    static constexpr int unit = 61;

    PrintUnit() {
        frame::STDUNI({5, unit});
        open();
    }
    ~PrintUnit() {
        (void)frame::CLOSEF(unit);
        frame::STDUNI({});
    }

    /// What was printed since the last call.
    std::string text() {
        (void)frame::CLOSEF(unit);
        const std::string printed = file_text("print");
        open();
        return printed;
    }

private:
    ScratchDirectory directory_;

    void open() { (void)frame::OPNFIL(unit, "", "print", "", records::Open::fresh); }
};
