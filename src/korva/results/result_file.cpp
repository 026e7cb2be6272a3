/*
 * Brings the results database into its final state and then copies it into a file whose name is G1
 * and an extension for the form. The file is opened first, the groups are rewritten next and the
 * copy comes last; a failure on the way ends the work, and the destructor of ResultFile removes
 * what was begun. Which database is read and which is written is state kept by datamanager, so the
 * order of the selecting calls matters. The kind of failure decides what is printed at the end.
 */
#include "korva/results/result_file.h"

#include <filesystem>

#include "datamanager/storage/md_files.h"
#include "frame/files.h"
#include "frame/messages.h"
#include "interfacefile/record_copy.h"
#include "interfacefile/start.h"
#include "korva/results/result_records.h"
#include "korva/store/options.h"
#include "korva/store/report.h"
#include "korva/store/run_block.h"
#include "korva/store/scaling.h"
#include "korva/subprograms/numeric_results.h"
#include "platform/files.h"

namespace korva {

namespace {

// SWX9K4 casts the stored integer without a check. A number that isn't listed, such as 3, gets as
// far as ResultFile, where no extension is found for it, and open() fails.
enum class ResultForm { none = 0, cards = 4, unformatted = 5, direct = 6 };

/// The file that the database is copied into. It goes unless it was completed.
class ResultFile {
public:
    explicit ResultFile(ResultForm form) : form_(form) {
        switch (form) {
            case ResultForm::cards:
                extension_ = interfacefile::KIFEXT("KIF");
                break;
            case ResultForm::unformatted:
                extension_ = interfacefile::KIFEXT("KIU");
                break;
            case ResultForm::direct:
                extension_ = interfacefile::KIFEXT("KIZ");
                break;
            default:
                return;
        }
        is_known_ = true;
    }
    ~ResultFile() {
        // False when open() failed and after complete() succeeded; in both cases there is nothing
        // to remove.
        if (!begun_) return;
        (void)close();
        // A destructor has nobody to tell, so trouble with the removal is dropped.
        std::error_code ignored;
        std::filesystem::remove(name(), ignored);
        platform::remove_when_interrupted({});
    }
    // A copy would have a destructor of its own, which would close and remove the same file a
    // second time.
    ResultFile(const ResultFile&) = delete;
    ResultFile& operator=(const ResultFile&) = delete;

    std::string name() const { return "G1" + extension_; }
    IoStatus status() const { return status_; }

    Status open() {
        if (!is_known_) return result_failure::open;
        if (form_ == ResultForm::direct) {
            begun_ = datamanager::OPEN73(direct_file, {}, "G1", extension_, "NEW") != "ERROR";
        } else {
            const records::Form form = form_ == ResultForm::cards ? records::Form::text : records::Form::records;
            status_ = frame::OPNFIL(RUNCOM.interface, {}, "G1", extension_, records::Open::fresh, form);
            begun_ = bool(status_);
        }
        if (!begun_) return result_failure::open;
        // Only after the opening has succeeded, so that an interrupt doesn't remove a file that
        // this run never opened. The empty list in complete() and in the destructor takes the name
        // off again.
        platform::remove_when_interrupted({name()});
        return {};
    }

    /// Copies the whole database.
    Status complete() {
        // When copying fails, close() isn't tried here: begun_ is still true, and the destructor
        // closes and removes the file.
        if (copy().failed() || close().failed()) return result_failure::close;
        begun_ = false;
        platform::remove_when_interrupted({});
        return {};
    }

private:
    static constexpr int direct_file = 7;  ///< an MD-file that nobody else needs

    ResultForm form_;
    std::string extension_;
    IoStatus status_;
    bool is_known_ = false, begun_ = false;

    Status copy() const {
        if (form_ == ResultForm::direct) {
            // Reads from the results database and writes to the new one, so that MRES73 copies
            // from file to file.
            if (Status s = datamanager::SRES73(results_file, direct_file); s.failed()) return s;
            if (Status s = interfacefile::MRES73(0); s.failed()) return s;
            return datamanager::PSEL73(results_selection);
        }
        // These forms have no database as output, hence the 0. The records go through `out` to the
        // unit that open() has connected.
        if (Status s = datamanager::SRES73(results_file, 0); s.failed()) return s;
        interfacefile::RecordFile out(records::unit(RUNCOM.interface));
        return interfacefile::MRES73(0, nullptr, &out);
    }

    // The status is kept in the member because report() prints its text later.
    Status close() {
        if (form_ == ResultForm::direct) return datamanager::MACL02(direct_file);
        status_ = frame::CLOSEF(RUNCOM.interface);
        return status_ ? Status{} : result_failure::close;
    }
};

/// What the child programs' results leave behind: it doesn't go to the file, or is written anew.
constexpr std::string_view replaced_groups[] = {"W2PANSUM", "W2PANDIF", "W1MATRIX", "W1PANPRE", "W1DPANPR",
                                                "W1RPANPR", "WSECTION", "W1SFORCE", "W1SEXFRC", "WGRESPON"};

// Stops at the first group that fails; those before it are gone by then.
Status delete_groups(std::span<const std::string_view> groups) {
    for (std::string_view group : groups)
        if (datamanager::DTAB73(group).failed()) return result_failure::store;
    return {};
}

/// Forces, motions and drift about the result reference point.
Status replace_responses() {
    // With members alone, WBODRF has to come before the responses are written.
    const bool members_alone = LOGCOM(Option::morison_model) && !LOGCOM(Option::panel_model);
    if (members_alone && WBODRF(INTCOM(Integer::bodies), 0).failed()) return result_failure::write;
    if (Status s = write_responses(); !s.done()) return s;
    // write_responses() is needed even without a reference point, since it also adds cases that
    // are missing. Drift and second-order forces would only be written again with the same values,
    // so they are left alone.
    if (!LOGCOM(Option::reference_point)) return {};
    if (Status s = write_drift(); !s.done()) return s;
    return move_second_order_forces();
}

// Deletion comes first, because later steps write some of these groups anew: WPANPR, for one,
// makes W1PANPRE again.
Status complete_database() {
    if (Status s = delete_groups(replaced_groups); !s.done()) return s;
    if (Status s = write_bodies(); !s.done()) return s;
    if (Status s = write_sections(); !s.done()) return s;
    if (Status s = replace_responses(); !s.done()) return s;
    if (LOGCOM(Option::member_forces_on_file))
        if (Status s = MOORAO(1); !s.done()) return s;
    if (Status s = WPANPR(); !s.done()) return s;
    if (Status s = write_matrices(); !s.done()) return s;
    if (Status s = write_section_parts(); !s.done()) return s;
    return datamanager::PSEL73(results_selection).failed() ? result_failure::close : Status{};
}

void announce(const ResultFile& file) {
    empty_lines(1);
    print_file().write("(A)", "    WRITING GLOBAL KIF TYPE RESPONSE FILE ");
    print_file().write("(2A)", "    FILE NAME                   :", file.name());
    if (has_current() && LOGCOM(Option::solve_motions) && !LOGCOM(Option::morison_model))
        print_file().write("(A)", "    MOTIONS ON THE FILE HAVE THE SHARE OF THE CURRENT.");
    if (LOGCOM(Option::reference_point))
        print_lines(
            {"    ABOUT THE ORIGIN, NOT THE RESULT-REFERENCE POINT, ARE W1MATRIX 22 AND 32, W2MOTSUM, W2MOTDIF AND "
             "W2WDDMAT."});
    empty_lines(1);
}

Status write_file(ResultFile& file) {
    // Input and output are both the results database, since complete_database() reads groups from
    // it and writes them back into it.
    if (datamanager::SRES73(results_file, results_file).failed()) return result_failure::store;
    if (Status s = file.open(); !s.done()) return s;
    // A new direct-access file has become the output.
    if (datamanager::SRES73(results_file, results_file).failed()) return result_failure::store;
    if (datamanager::CSEL73(results_selection).failed()) return result_failure::store;
    announce(file);
    // The copy is taken from the database, so all groups must be in place before complete() runs.
    if (Status s = complete_database(); !s.done()) return s;
    return file.complete();
}

void report(const ResultFile& file, Status failure) {
    // Trouble with the database isn't trouble with this file, so nothing is printed here; SWX9K4
    // still returns the failure.
    if (failure == result_failure::store) return;
    // A failure that is neither of opening nor of writing is reported as one of closing.
    const char* doing = failure == result_failure::open    ? "OPENING"
                        : failure == result_failure::write ? "WRITING TO"
                                                           : "CLOSING";
    print_file().write("(3A)", " *** ERROR ", doing, " GLOBAL RESPONSE INTERFACE FILE");
    print_file().write("(5X,A)", file.name());
    print_file().write("(5X,A)", frame::IOSTXT(file.status()));
    empty_lines(1);
}

}  // namespace

Status SWX9K4() {
    const ResultForm form{INTCOM(Integer::result_form)};
    if (form == ResultForm::none) return {};
    // Ahead of write_file(), whose steps ask RWDIMF for their factors.
    RWDIMI(run_scales());
    // Lives until the function returns, so report() can still ask for name and status; only then
    // is an unfinished file removed.
    ResultFile file(form);
    const Status s = write_file(file);
    if (s.done()) return {};
    report(file, s);
    return frame::called_from("SWX9K4", s);
}

}  // namespace korva
