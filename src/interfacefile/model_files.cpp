/*
 * Reads the files of a model into its database and finds out how the superelements stand in each
 * other. KIFHIR loads the top file; when the records there tell the hierarchy it returns 1, and
 * KIFKIZ is to read the other files, else it builds the tree itself, file by file. Each loaded
 * file gets the next selection number and an outline beside it. The functions share
 * model_database, and the data manager must be connected to that database before they load
 * anything.
 */
#include "interfacefile/model_files.h"

#include "datamanager/results/results.h"
#include "frame/files.h"
#include "frame/messages.h"
#include "frame/texts.h"
#include "interfacefile/each_record.h"
#include "interfacefile/record_copy.h"
#include "interfacefile/start.h"

namespace interfacefile {

using datamanager::whole;
using frame::JUSINT;
using frame::MSGPUT;
using frame::MSGUSE;

// Selection n has its outline at outlines[n - 1], so the two must grow in step. A type that stands
// in `selections` with 0 is one whose file could not be loaded.
ModelDatabase model_database;

namespace {

/// A matrix that stands in a record column by column: three rotation columns and the shift.
Placement placement_at(const real* matrix, int rows) {
    // `rows` is the distance between columns: with 4 the shift stands at 12 to 14 and the fourth
    // row is passed over, with 3 it stands at 9 to 11. The callers check the length.
    Placement placement;
    for (int i = 0; i < 3; ++i) {
        for (int j = 0; j < 3; ++j) placement.turn(i, j) = matrix[j * rows + i];
        placement.shift[i] = matrix[3 * rows + i];
    }
    return placement;
}

Status failure(std::string_view text, int number) {
    MSGPUT(text);
    frame::MSGINT(1, number);
    MSGUSE(-1);
    return Status{-1};
}

Status cannot_read(IoStatus status, std::string_view path) {
    frame::MSGOPR(status);
    MSGPUT("Cannot read");
    frame::MSGTXT(1, path);
    MSGUSE(2);
    return Status{-1};
}

/// What the records in hand tell of the superelement's place in a model. Status -1: one of them is too short.
Status read_outline(SuperelementOutline& outline) {
    Status status = each_record("IDENT", [&outline](const std::vector<real>& w) {
        // The first record that is long enough counts. Without one the outline stays unidentified,
        // and CREHIR refuses it.
        if (outline.identified || w.size() < 3) return;
        outline.identified = true;
        outline.level = whole(w[1]);
        outline.type = whole(w[2]);
    });
    if (status.failed()) return status;
    bool complete = true;
    status = each_record("GELMNT2", [&](const std::vector<real>& w) {
        // After one short record nothing more is added, and -1 follows at the end. The 17 values
        // are 5 and a matrix of 3 by 4.
        complete &= w.size() >= 17;
        if (complete) outline.parts.push_back({whole(w[1]), whole(w[3]), placement_at(&w[5], 3)});
    });
    for (const char* group : {"GELMNT1", "BNMASS"}) {
        int records = 0;
        datamanager::References highest;
        if (Status s = datamanager::GNRC73(group, records, highest); s.failed()) return s;
        outline.elements += records;
    }
    return complete ? status : Status{-1};
}

/// Copies an open file to a new selection of the database.
Status load(records::File& file, int option, int& selection) {
    RecordFile in(file);
    if (Status s = MRES73(option, &in); s.failed()) return s;
    std::vector<SuperelementOutline>& outlines = model_database.outlines;
    // The number is used up only by push_back, so after a failure the next load takes it again,
    // and `selection` keeps what the caller put in.
    const int next = int(outlines.size()) + 1;
    if (Status s = datamanager::PSEL73(next); s.failed()) return s;
    SuperelementOutline outline;
    if (Status s = read_outline(outline); s.failed()) return s;
    outlines.push_back(std::move(outline));
    selection = next;
    return {};
}

/// The file of an occurrence, in any form.
IoStatus open(const ModelSource& source, int ref, int type, records::File& file, std::string& path) {
    if (source.form == ModelForm::FEM) return KIFFEM(source.directory, type < 1 ? "" : "T", type, file, path);
    std::string name;
    if (KIFRNM(ref, type, name).failed()) name.clear();
    path = frame::FILNAM(source.directory, name, KIFEXT(source.form == ModelForm::KIF ? "KIF" : "KIU"));
    return file.open(path, records::Open::read, form_of(path));
}

/// A type need not have a load file.
Status read_loads(const ModelSource& source, int type, int selection) {
    if (!source.with_loads || source.form != ModelForm::FEM) return {};
    const Status status = KIFLFL(source.directory, type, selection);
    // KIFLFL returns 1 for a load file that cannot be opened, which counts as success here.
    return status.failed() ? status : Status{};
}

/// Takes over a hierarchy that the records in hand tell. Status -1: one of them is too short.
Status read_hierarchy(Hierarchy& hierarchy) {
    // HSUPTRAN is read first, as the HIERARCH records look up their placements by number. One that
    // is not found leaves from_parent empty, and KIFRST fails for it.
    std::map<int, Placement> placements;
    bool complete = true;
    Status status = each_record("HSUPTRAN", [&](const std::vector<real>& w) {
        complete &= w.size() >= 18;
        if (complete) placements[whole(w[1])] = placement_at(&w[2], 4);
    });
    if (status.failed()) return status;
    status = each_record("HIERARCH", [&](const std::vector<real>& w) {
        // A record with 2 parts needs 10 values, the references standing at 8 and 9. One with
        // fewer than 8 values is taken to have no parts, so that w[7] is not touched, and fails
        // the next test.
        const std::size_t parts = w.size() < 8 ? 0 : std::size_t(std::max(whole(w[7]), 0));
        complete &= w.size() >= 8 + parts;
        if (!complete) return;
        const int ref = whole(w[1]);
        Superelement& s = hierarchy.all[ref];
        s.type = whole(w[2]);
        s.index = whole(w[3]);
        s.level = whole(w[4]);
        s.parent = whole(w[6]);
        for (std::size_t i = 0; i < parts; ++i) s.parts.push_back(whole(w[8 + i]));
        if (const auto found = placements.find(whole(w[5])); found != placements.end()) s.from_parent = found->second;
        int& last = hierarchy.last_index[s.type];
        last = std::max(last, s.index);
    });
    return complete ? status : Status{-1};
}

}  // namespace

Status KIFHIR(const ModelSource& source, int superelement) {
    ModelDatabase& model = model_database;
    std::map<int, Superelement>& all = model.hierarchy.all;
    if (KIFREH(source, superelement).failed()) return failure("ERROR FROM TRANSFERRING SUPERELEMENT", superelement);
    if (!all.empty()) return Status{1};
    if (CREHIR(model.hierarchy, top_reference, top_reference, model.outlines[0], 1).failed())
        return frame::refused({"ERROR CREATING TOP LEVEL HIERARCH CARD"});
    // What is entered here goes behind the others, and its parts are met in turn.
    for (const auto& [parent, above] : all) {
        // Entering into a map leaves its iterators and references good, so `above` may be used on
        // while parts are added.
        for (std::size_t i = 0; i < above.parts.size(); ++i) {
            const int ref = above.parts[i];
            if (ref == 0) continue;
            // Asked for anew each time, because KIFRET may add to the vector of outlines and so
            // move them; a reference held across that call would dangle.
            const auto outline = [&model](int of) -> const SuperelementOutline& { return model.outlines[of - 1]; };
            const int type = outline(above.selection).parts[i].type;
            int selection = 0;
            if (KIFRET(source, ref, type, selection).failed()) return failure("ERROR FROM READING SUPERELEMENT", type);
            if (CREHIR(model.hierarchy, parent, ref, outline(selection), selection).failed() ||
                CREHSU(model.hierarchy, ref, outline(above.selection), int(i) + 1, type).failed() ||
                KIFRST(model.hierarchy, ref).failed())
                return failure("ERROR FROM TRANSFERRING SUPERELEMENT", superelement);
        }
    }
    std::vector<int> list;
    if (KIFGLS(model.hierarchy, top_reference, Levels::all, list).failed()) return Status{-1};
    // Indices follow the depth-first list, not the references: with 2 and 3 in the top and 4 in 2,
    // the order is 1, 2, 4, 3.
    for (const int ref : list) KIFIND(model.hierarchy, ref);
    return {};
}

Status KIFREH(const ModelSource& source, int superelement) {
    records::File file;
    std::string path;
    if (IoStatus s = open(source, top_reference, superelement, file, path); !s) return cannot_read(s, path);
    ModelDatabase& model = model_database;
    int selection = 0;
    if (load(file, 0, selection).failed() || read_hierarchy(model.hierarchy).failed()) return Status{-1};
    // Remembered, so that in FEM form a part of the same type gets this selection and CREHIR can
    // tell that it stands in itself.
    model.selections[superelement > 0 ? superelement : model.outlines[0].type] = selection;
    if (const auto found = model.hierarchy.all.find(top_reference); found != model.hierarchy.all.end())
        found->second.selection = selection;
    return read_loads(source, superelement, selection);
}

Status KIFRET(const ModelSource& source, int ref, int type, int& selection) {
    const bool shared = source.form == ModelForm::FEM;
    std::map<int, int>& selections = model_database.selections;
    // In FEM form the occurrences of a type share one file; in the other forms the name depends on
    // the reference, so nothing is looked up. A failure is remembered too, as 0, and the file is
    // not tried again.
    if (const auto known = selections.find(type); shared && known != selections.end()) {
        selection = known->second;
        return Status{selection > 0 ? 0 : -1};
    }
    selection = 0;
    records::File file;
    std::string path;
    const IoStatus opened = open(source, ref, type, file, path);
    Status status = opened ? load(file, 1, selection) : cannot_read(opened, path);
    if (shared) selections[type] = selection;
    if (!status.failed()) status = read_loads(source, type, selection);
    return status.failed() ? Status{-1} : Status{};
}

Status KIFLFL(std::string_view directory, int type, int selection) {
    records::File file;
    std::string path;
    if (IoStatus opened = KIFFEM(directory, "L", type, file, path); !opened) {
        (void)cannot_read(opened, path);
        return Status{1};
    }
    RecordFile in(file);
    // The order counts: the loads join the records of this selection, which is then stored under
    // the same number.
    const bool done = !datamanager::CSEL73(selection).failed() && !MRES73(11, &in).failed() &&
                      !datamanager::PSEL73(selection).failed();
    return Status{done ? 0 : -1};
}

Status KIFKIZ(const ModelSource& source, const std::vector<int>& list) {
    Hierarchy& hierarchy = model_database.hierarchy;
    for (const int ref : list) {
        Superelement& s = hierarchy.all.at(ref);
        // An unreadable file does not stop the model: the superelement stays in the hierarchy with
        // selection 0. KIFHIR has to be stricter, since it learns the parts from the files
        // themselves.
        if (KIFRET(source, ref, s.type, s.selection).failed()) s.selection = 0;
        if (KIFRST(hierarchy, ref).failed()) return Status{-3};
    }
    return {};
}

IoStatus KIFFEM(std::string_view directory, std::string_view name, int number, records::File& file, std::string& path) {
    // Set before the file is opened, so that the caller can name it in a message when that fails.
    path = frame::FILNAM(directory, std::string(name) + (number < 1 ? "" : JUSINT(number)), KIFEXT("FEM"));
    return file.open(path, records::Open::read, form_of(path));
}

Status KIFRNM(int ref, int type, std::string& name) {
    if (ref < 1) return Status{-2};
    if (type < 1) return Status{-3};
    // Type 12 gives R12 at the top and R12H5 for reference 5.
    name = "R" + JUSINT(type) + (ref == top_reference ? "" : "H" + JUSINT(ref));
    return {};
}

}  // namespace interfacefile
