// Errors in the data of a model. All are counted; so that a fault in every card doesn't fill the report, only the first
// nine of a step are printed.
#pragma once

#include "korva/input/check_report.h"
#include "korva/input/steps.h"
#include "korva/store/report.h"

namespace korva {

class ErrorList {
public:
    explicit ErrorList(Findings& found) : found_(found) {}

    void error(Lines lines) {
        add(1);
        if (errors_ < 10) print(lines);
    }
    /// One that is printed in any case. It may stand for several.
    void summary(Lines lines, int errors = 1) {
        add(errors);
        print(lines);
    }
    /// One that is counted later, together with others.
    void note(Lines lines) const { print(lines); }
    void warning(Lines lines) {
        ++found_.warnings;
        print(lines);
    }
    int count() const { return errors_; }

private:
    Findings& found_;
    int errors_ = 0;

    void add(int errors) {
        errors_ += errors;
        found_.model_errors += errors;
    }
    static void print(Lines lines) {
        empty_lines(1);
        for (const std::string_view line : lines) title(line);
    }
};

}  // namespace korva
