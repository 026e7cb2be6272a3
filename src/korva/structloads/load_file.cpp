/*
 * Writes the records of one load file at a time through the shared unit RUNCOM.interface, and
 * keeps a process-wide list of the files that have to go unless the step succeeds. create() or
 * append() opens the unit, add() passes records on until the first failure, and close() or
 * leave_open_ended() gives the unit back. Closing a file doesn't take it off the list: that needs
 * keep_load_files() once the whole step is done.
 */
#include "korva/structloads/load_file.h"

#include "frame/files.h"
#include "korva/store/options.h"
#include "korva/store/run_block.h"
#include "platform/files.h"

namespace korva {

namespace {

constexpr std::string_view extension = ".FEM";

/// The files of a step that isn't done. A fatal error or an interrupt ends the process in the middle of it: then they
/// go as well.
class UnfinishedFiles {
public:
    ~UnfinishedFiles() { remove(); }

    void add(const std::string& name) {
        names_.push_back(name);
        // The platform gets the whole list on every change; keep() withdraws it by handing over an
        // empty one.
        platform::remove_when_interrupted(names_);
    }
    void keep() {
        if (names_.empty()) return;
        names_.clear();
        platform::remove_when_interrupted({});
    }
    void remove() {
        for (const std::string& name : names_) (void)platform::remove_file(name);
        keep();
    }

private:
    std::vector<std::string> names_;
} unfinished;

records::Form form() { return LOGCOM(Option::formatted_load_files) ? records::Form::text : records::Form::records; }

}  // namespace

Status load_file_name(int superelement_type, std::string& name) {
    if (Status s = frame::INTNAM('L', superelement_type, name); !s.done()) return s;
    name = frame::FILNAM("", name, extension);
    return {};
}

void add_to_load_files(const std::string& name) { unfinished.add(name); }
void keep_load_files() { unfinished.keep(); }
void remove_load_files() { unfinished.remove(); }

LoadFile::~LoadFile() {
    // records_ still has a value only when the file wasn't closed: after a failed record or flush,
    // or when the caller returned early.
    if (records_) (void)records::unit(RUNCOM.interface).discard();
}

void LoadFile::begin() {
    records_.emplace(records::unit(RUNCOM.interface));
    status_ = {};
}

Status LoadFile::create(int superelement_type) {
    std::string name;
    if (!load_file_name(superelement_type, name).done()) return {-1};
    status_ = frame::OPNFIL(RUNCOM.interface, "", name, "", records::Open::fresh, form());
    if (!status_) return {-2};
    // Listed only after the open has succeeded, so a name that couldn't be opened is not removed
    // later. append() adds nothing to the list and relies on this entry.
    unfinished.add(name);
    begin();
    add("IDENT", {1, real(superelement_type), 0, 0});
    if (status_) status_ = interfacefile::DATREC(*records_, RUNCOM.identity);
    return status_ ? Status{} : Status{-3};
}

Status LoadFile::append(int superelement_type) {
    std::string name;
    if (!load_file_name(superelement_type, name).done()) return {-1};
    status_ = frame::OPNFIL(RUNCOM.interface, "", name, "", records::Open::append, form());
    if (!status_) return {-2};
    begin();
    return {};
}

void LoadFile::add(std::string_view name, std::initializer_list<real> values,
                   std::initializer_list<std::span<const real>> more) {
    if (!records_ || !status_) return;
    record_.name = name;
    record_.values.assign(values);
    for (const std::span<const real> part : more) record_.values.insert(record_.values.end(), part.begin(), part.end());
    status_ = WRTREC(*records_, record_);
}

IoStatus LoadFile::close() {
    add("IEND", {0, 0, 0, 0});
    return leave_open_ended();
}

IoStatus LoadFile::leave_open_ended() {
    if (!records_ || !status_) return status_;  // a file that has failed goes with this object
    status_ = records::unit(RUNCOM.interface).flush();
    if (!status_) return status_;
    // From here on the destructor leaves the unit alone, even if closing fails; the failure then
    // shows in the returned status only.
    status_ = frame::CLOSEF(RUNCOM.interface);
    records_.reset();
    return status_;
}

}  // namespace korva
