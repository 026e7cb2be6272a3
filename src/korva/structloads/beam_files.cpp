/*
 * Makes the load files of the superelement types for a run with members, and the sums of the
 * member loads. LFBEAM has BeamFiles read the body motions once, then handles the types in turn:
 * create the file, write gravity and accelerations, add the member loads where the type is the
 * Morison model, close. The compute pass creates no file but still works out the member loads, as
 * the sums come from them. A failure ends the run through the types with a code.
 */
#include "korva/structloads/beam_files.h"

#include "frame/files.h"
#include "interfacefile/model.h"
#include "korva/store/options.h"
#include "korva/store/report.h"
#include "korva/store/run_block.h"
#include "korva/structloads/accelerations.h"
#include "korva/structloads/member_load_records.h"

namespace korva {

namespace {

/// Prints what went wrong with a file, and gives the code back.
Status failed(int code, const LoadFile* file = nullptr) {
    // Codes -2 and -7 belong to opening and closing; other codes given with a file also print how
    // many lines it had reached.
    empty_lines(1);
    title("*** ERROR IN SUBROUTINE LFBEAM:");
    empty_lines(1);
    records::File& print = print_file();
    print.write("(A,I5)", "    IERR =", code);
    if (!file) return {code};
    const int unit = RUNCOM.interface, ios = file->status().code;
    if (code == -2)
        print.write("(A,I5,A,I5)", "    ERROR RETURN FROM OPENFM:  IFEMO=", unit, " IOS=", ios);
    else if (code == -7)
        print.write("(A,I5,A,I5)", "    ERROR RETURN FROM CLOSFM:  IFEMO=", unit, " IOS=", ios);
    else
        print.write("(A,I5,A,I5,A,I5)", "    ERROR RETURN FROM WRTXFM:  IFEMO=", unit,
                    " LINE NUMBER :", int(file->lines()), " IOS=", ios);
    return {code};
}

// Time steps have a single form of member loads, and the options for pairs and second order are
// asked only without them. Nodal loads follow in both cases.
void write_member_loads(MemberLoadRecords& members, LoadFile& file, bool steps) {
    if (steps) {
        members.BEAMLD(file);
    } else {
        LOGCOM(Option::member_loads_by_pair) ? members.BENOL1(file) : members.BEAMLO(file);
        if (LOGCOM(Option::second_order_member_loads)) members.BENOL2(file);
    }
    members.NODELO(file);
}

class BeamFiles {
public:
    BeamFiles(LoadPass pass, bool shells_follow) : pass_(pass), shells_follow_(shells_follow) {}

    // Has to run before the first write, which takes its accelerations from the motions read here.
    // Without an acceleration case they stay empty and aren't used.
    Status prepare() {
        if (cases_.acceleration <= 0) return {};
        const Record motions = pass_ == LoadPass::write ? Record::relieved_motions : Record::motions;
        return read_body_motions(motions, axes_, motions_);
    }

    Status write(int type, MemberSums& sums) {
        const interfacefile::SuperelementType kind = interfacefile::GEOSEL(type);
        const bool with_members = kind.number == INTCOM(Integer::morison_model);
        // When shells follow, a type without members gets no file here.
        if (shells_follow_ && !with_members) return {};
        // The load cases are shared by all types, so the number of occurrences must be set anew
        // before anything is written for this one.
        cases_.occurrences = kind.occurrences;
        LoadFile file;
        if (pass_ != LoadPass::compute) {
            print_head(kind);
            if (Status s = file.create(kind.number); !s.done())
                return s.code == -1 ? failed(-1) : failed(s.code, &file);
            write_accelerations(file, cases_, type, axes_, motions_);
            if (!file.status()) return failed(-3, &file);
        }
        if (with_members)
            if (Status s = write_members(file, sums); !s.done()) return s;
        if (pass_ == LoadPass::compute) return {};
        // With shells to follow the file isn't ended, so that more records can go behind these.
        const IoStatus closed = shells_follow_ ? file.leave_open_ended() : file.close();
        return closed ? Status{} : failed(-7, &file);
    }

    const LoadCases& cases() const { return cases_; }

private:
    LoadPass pass_;
    bool shells_follow_;
    // Must stay ahead of `axes_`, as must `shells_follow_`: members are initialised in the order
    // of declaration, and `axes_` is made from both.
    InputAxes members_ = InputAxes::of_members();
    /// Of the model in hand: members beside the shells are a model of their own.
    InputAxes axes_ = LOGCOM(Option::shell_load_files) && !shells_follow_ ? members_ : InputAxes::of_run();
    LoadCases cases_ = beam_load_cases();
    BodyMotions motions_;

    void print_head(const interfacefile::SuperelementType& kind) const {
        empty_lines(3);
        print_file().write("(A,I6)", "    SUPERELEMENT TYPE NUMBER    :", kind.number);
        empty_lines(2);
        print_file().write("(A,I6)", "    NUMBER OF ACTUAL OCCURENCES :", kind.occurrences);
        empty_lines(1);
        LCTABL(cases_);
    }

    Status write_members(LoadFile& file, MemberSums& sums) const {
        // Members go by their own axes even where the accelerations on the same file go by those
        // of the run.
        MemberLoadRecords members(cases_, members_);
        if (!members.read().done()) return failed(-4);
        write_member_loads(members, file, cases_.steps > 0);
        if (!file.status()) return failed(-4, &file);
        if (LOGCOM(Option::added_mass_on_file) && pass_ != LoadPass::compute) {
            members.BEMASS(file);
            members.NOMASS(file);
            if (!file.status()) return failed(-6, &file);
        }
        // Handed over only after every step has succeeded; on a failure the caller keeps the sums
        // that LFBEAM set up.
        sums = std::move(members.sums);
        return {};
    }
};

}  // namespace

Status LFBEAM(LoadPass pass, MemberSums& sums, bool shells_follow) {
    const Trace trace("LFBEAM");
    BeamFiles files(pass, shells_follow);
    // Gives the caller sums that fit the load cases even if no type turns out to have members.
    sums = MemberSums(files.cases());
    if (!files.prepare().done()) return failed(-1);
    bool has_members = false;
    for (int type = 1; type <= interfacefile::GEOCSE(); ++type) {
        if (Status s = files.write(type, sums); !s.done()) return s;
        // Looked up here as well because a good status from write doesn't tell whether the type
        // had members.
        has_members |= interfacefile::GEOSEL(type).number == INTCOM(Integer::morison_model);
    }
    if (!has_members) warn_of_missing_members();
    // The sums are passed on only for a run without time steps whose accelerations include
    // gravity, and not in the compute pass.
    if (LOGCOM(Option::gravity_in_accelerations) && files.cases().steps == 0 && pass != LoadPass::compute)
        return LOASUM(beam_load_cases(), sums);  // not those of the last type
    return {};
}

}  // namespace korva
