/*
 * Gives access to one finite-element model at a time, held in `model` and in the shared
 * model_database. GEOKIZ builds the database, GEOSET groups the level 1 occurrences into types and
 * reads their records, and GEOCUR picks the occurrence on which the functions for elements, nodes
 * and transformations then work. Geometry comes from records in memory, whereas GEOBEU reads the
 * selection that is current in the data manager, so changing that selection affects it alone of
 * the element functions.
 */
#include "interfacefile/model.h"

#include <algorithm>
#include <set>
#include <string>
#include <vector>

#include "datamanager/results/results.h"
#include "datamanager/storage/md_files.h"
#include "frame/files.h"
#include "frame/messages.h"
#include "frame/process.h"
#include "frame/texts.h"
#include "interfacefile/element_types.h"
#include "interfacefile/model_files.h"
#include "interfacefile/record_copy.h"
#include "interfacefile/start.h"
#include "interfacefile/type_records.h"

namespace interfacefile {

using datamanager::whole;
using frame::MSGPUT;
using frame::MSGTXT;
using frame::MSGUSE;
namespace condition = datamanager::condition;

namespace {

/// A superelement type of level 1, with the places where it stands.
struct ModelType {
    int number = 0;
    int selection = 0;             ///< of the database; 0: its file could not be read
    std::vector<int> occurrences;  ///< hierarchy references
    TypeRecords records;
};

/// The model that GEOSET prepared.
struct Model {
    std::vector<ModelType> types;
    // Points into `types`, or for a while to a local of marked_above_level_1. Filling `types` anew
    // must reset it.
    const ModelType* current = nullptr;
    Placement to_global;  ///< from the coordinates of the current superelement
};
Model model;
int load_case = sea_load_case;

[[noreturn]] void stop(std::string_view routine, std::string_view text, int number) {
    MSGPUT(text);
    frame::MSGINT(1, number);
    frame::MSGSYS(routine);
}

/// Makes the records of a selection those that the data manager reads, whatever file it read before; 0: none.
Status select(int selection) {
    // CSEL73 takes no file number, so the input file has to be the model database before it is
    // called.
    if (datamanager::input_file() != model_database.file)
        if (Status s = datamanager::SRES73(model_database.file, 0); s.failed()) return s;
    return selection > 0 ? datamanager::CSEL73(selection) : datamanager::RSEL73(datamanager::input_file());
}

/// Finds the types of level 1 below a superelement and reads their records.
void GEOSRF(int top) {
    model = {};
    const Hierarchy& hierarchy = model_database.hierarchy;
    std::vector<int> list;
    if (GESLST(hierarchy, top, list).failed()) frame::MSGSYS("GEOSRF");
    for (const int ref : list) {
        const Superelement& s = hierarchy.all.at(ref);
        // The number alone will not do: where occurrences do not share files, one type number can
        // come with several selections. New types go to the end, which gives the numbering from 1
        // that GEOSEL and GEOCUR use.
        auto type = std::find_if(model.types.begin(), model.types.end(),
                                 [&s](const ModelType& t) { return t.number == s.type && t.selection == s.selection; });
        if (type == model.types.end()) type = model.types.insert(type, {s.type, s.selection, {}, {}});
        type->occurrences.push_back(ref);
    }
    for (ModelType& type : model.types) {
        const bool selected = select(type.selection).done();
        if (!selected || type.records.read().failed()) stop("GEOSRF", "Cannot read superelement of type", type.number);
    }
}

/// Prints the texts of the DATE records of all types.
void GEODAT(std::string_view title, int top) {
    records::File& out = frame::print_file();
    const Hierarchy& hierarchy = model_database.hierarchy;
    std::vector<int> list;
    Status status = KIFGLS(hierarchy, top, Levels::all, list);
    std::set<int> printed;
    for (std::size_t i = 0; i < list.size() && !status.failed(); ++i) {
        const Superelement& s = hierarchy.all.at(list[i]);
        // Occurrences that share a selection have its dates printed once. Those without a file
        // have none to print.
        if (s.selection == 0 || !printed.insert(s.selection).second) continue;
        int dates = 0;
        datamanager::References highest;
        status = select(s.selection);
        if (!status.failed()) status = datamanager::GNRC73("DATE", dates, highest);
        for (int date = 1; date <= dates && !status.failed(); ++date) {
            datamanager::TextRecord text;
            status = datamanager::GTXT73("DATE", {date}, text);
            if (date == 1) out.write("(/,1X,A,/)", frame::FILNAM(title, "T" + frame::JUSINT(s.type), KIFEXT("FEM")));
            for (const std::string& line : text.lines) out.write("(1X,A)", line);
            out.write("(A)", "");
        }
    }
    if (!status.failed()) return;
    MSGPUT("Cannot write DATE information");
    frame::MSGSYS("GEODAT");
}

const ModelType& current_type(std::string_view routine) {
    if (model.current) return *model.current;
    MSGPUT("No superelement has been selected. Please");
    MSGTXT(1, "call GEOCUR first.");
    frame::MSGSYS(routine);
}

/// Whether its file was read, too. One that is alone counts as level 1.
bool is_above_level_1(const Superelement& s) {
    // GESLST lists a superelement that is alone as level 1, so accepting it here would count it
    // twice.
    return model_database.hierarchy.all.size() > 1 && s.level > 1 && s.selection > 0;
}

[[noreturn]] void no_occurrence(int type, int occurrence) {
    MSGPUT("Cannot select superelement with index");
    frame::MSGINT(1, type);
    MSGTXT(1, "and occurrence");
    frame::MSGINT(1, occurrence);
    frame::MSGSYS("GEOCUR");
}

const TypeRecords::Node& node_of(int number) {
    const TypeRecords::Node* node = current_type("GEONOD").records.nodes.find(number);
    // A node that is known but not placed is refused like a missing one.
    if (!node || !node->placed) stop("GEONOD", "Cannot access information for node with internal number", number);
    return *node;
}

}  // namespace

const TypeRecords& current_records() {
    // Unlike current_type this does not end the run: without a current superelement the caller
    // gets empty records, static so that the reference stays good.
    static const TypeRecords none;
    return model.current ? model.current->records : none;
}

// Set-up

Status GEOKIZ(std::string_view directory, int superelement, int database) {
    // The model in hand goes first, as it rests on the database that is closed next. CLOS73 takes
    // no file number, so SRES73 has to turn to the old file before it.
    model = {};
    if (datamanager::is_open(model_database.file)) {
        (void)datamanager::SRES73(model_database.file, model_database.file);
        (void)datamanager::CLOS73();
    }
    model_database = {};
    if (datamanager::OPEN73(database, "", "R" + frame::JUSINT(superelement), KIFEXT("KIZ"), "SCRATCH") == "ERROR")
        return frame::refused({"ERROR FROM OPENING SCRATCH KIZ FILE"});
    model_database.file = database;
    if (superelement < 0) return {};
    if (Status s = datamanager::SRES73(database, database); s.failed()) return s;

    const ModelSource source{std::string(directory)};
    const Status built = KIFHIR(source, superelement);
    if (built.failed()) return frame::refused({"GEOKIZ: Error from KIFHIR, IERR = $$$$"}, {built.code});
    // Code 1 means that the top file told the hierarchy and the other files are still to be read.
    // Otherwise KIFHIR has read them on its way through the tree.
    if (built.code != 1) return {};
    std::vector<int> list;
    if (Status s = KIFGLS(model_database.hierarchy, top_reference, Levels::all, list); s.failed())
        return frame::refused({"GEOKIZ: Error from KIFGLS, IERR = $$$$"}, {s.code});
    // The top stands first in the list, and its records are loaded already. The list is not empty,
    // since code 1 is given only for a hierarchy with entries.
    list.erase(list.begin());
    if (Status s = KIFKIZ(source, list); s.failed())
        return frame::refused({"GEOKIZ: Error from KIFKIZ, IERR = $$$$"}, {s.code});
    return {};
}

Status GEOSET(std::string_view title, int input, int output) {
    if (Status s = datamanager::SRES73(input, output); s.failed())
        return frame::refused({"GEOSET: Error from SRES73, IERR = $$$$"}, {s.code});
    // GEOSRF turns to the model database by itself. It and GEODAT leave the selection that they
    // read last, so GEOCUR must follow before surface loads are looked up.
    GEOSRF(top_reference);
    // Dates are printed only while the sea load case is chosen; a GEOLLC call with another case
    // before GEOSET suppresses them.
    if (load_case == sea_load_case) GEODAT(title, top_reference);
    return {};
}

Status GEOMST(std::string_view directory, int number, int database) {
    const std::string path = frame::FILNAM(directory, "M" + frame::JUSINT(number), ".KIF");
    records::File file;
    if (IoStatus s = file.open(path, records::Open::read); !s) {
        MSGPUT("GEOMST: The matrix file cannot be opened, IERR=$$$$");
        frame::MSGIFL(s.code);
        MSGPUT("        The matrix file name:");
        MSGTXT(1, path);
        MSGUSE(-1);
        return Status{-1};
    }
    // The database is connected for output while the file is copied in. Afterwards it becomes the
    // input as well, so that the texts can be read back from it.
    if (datamanager::SRES73(0, database).failed())
        return frame::refused({"GEOMST: Error from connecting matrix file to KIZ_db"});
    if (datamanager::PTAB73("AMDFREQ", {10}, 1).failed())
        return frame::refused({"GEOMST: Error from opening Matrix file"});
    RecordFile in(file);
    if (Status s = MRES73(10, &in); s.failed())
        return frame::refused({"GEOMST: Error from MRES73, IERR = $$$$"}, {s.code});
    if (datamanager::SRES73(database, database).failed())
        return frame::refused({"GEOMST: Error from connecting matrix file to KIZ_db"});

    datamanager::TextRecord date, text;
    if (datamanager::GTXT73("DATE", {1}, date).failed() || datamanager::GTXT73("TEXT", {1}, text).failed())
        return frame::refused({"GEOMST: Error from opening Matrix file"});
    // Line by line: there may be more than a message can hold.
    frame::issue({" ", path, " "});
    for (const std::string& line : date.lines) frame::issue({line});
    frame::issue({" "});
    for (const std::string& line : text.lines) frame::issue({line});
    return {};
}

// Superelements

int GEOCSE() { return int(model.types.size()); }

SuperelementType GEOSEL(int type) {
    // Zero occurrences stand for a type that does not exist, and GEOCUR builds on this.
    if (type < 1 || type > GEOCSE()) return {};
    const ModelType& t = model.types[type - 1];
    return {t.number,
            int(t.occurrences.size()),
            t.records.elements.count(),
            t.records.nodes.count(),
            t.records.last_load_case,
            t.selection == 0};
}

int elements_above_level_1() {
    int count = 0;
    // Counted per occurrence: a level 2 type with 5 elements that stands twice adds 10.
    for (const auto& [ref, s] : model_database.hierarchy.all)
        if (is_above_level_1(s)) count += model_database.outlines[s.selection - 1].elements;
    return count;
}

std::vector<Vec3> marked_above_level_1() {
    std::vector<Vec3> middles;
    for (const auto& [ref, s] : model_database.hierarchy.all) {
        // from_top leads from global coordinates into the superelement, so its inverse is the way
        // back.
        const auto to_global = inverse(s.from_top);
        ModelType type;
        if (!is_above_level_1(s) || !to_global || !select(s.selection).done() || type.records.read().failed()) continue;
        // GEOBEU, GEOELE and GEONOD work on the current superelement, so this one takes that role
        // during the loop. The pointer must be cleared before `type` goes out of scope.
        model.current = &type;
        model.to_global = *to_global;
        for (int e = 1; e <= type.records.elements.count(); ++e) {
            // This also skips the general matrix element, which has no nodes to divide by: GEOBEU
            // gives 0 for its family.
            if (GEOBEU(e) == 0) continue;
            const std::span<const int> nodes = GEOELE(e).nodes;
            Vec3 sum;
            for (const int node : nodes) sum += GEONOD(node).at;
            middles.push_back(1 / real(nodes.size()) * sum);
        }
        model.current = nullptr;
    }
    return middles;
}

void GEOCUR(int type, int occurrence) {
    // GEOSEL gives 0 occurrences for an unknown type, so this test covers both numbers before
    // either is used as an index.
    if (occurrence < 1 || occurrence > GEOSEL(type).occurrences) no_occurrence(type, occurrence);
    const ModelType& chosen = model.types[type - 1];
    const int ref = chosen.occurrences[occurrence - 1];
    const auto to_global = inverse(model_database.hierarchy.all.at(ref).from_top);
    if (!to_global) MSGPUT("Transformation from global to local coordinates cannot be inverted.");
    if (!to_global || !select(chosen.selection).done()) no_occurrence(type, occurrence);
    model.current = &chosen;
    model.to_global = *to_global;
}

Mat3 GEOTRA() {
    (void)current_type("GEOTRA");
    // The transpose stands for the inverse, which holds for turns and mirrorings but not for
    // scaled matrices.
    return as<real>(transpose(model.to_global.turn));
}

// The local origin goes to turn * 0 + shift. No current superelement is asked for; right after
// GEOSET the result is zero.
Vec3 GEOTRV() { return as<real>(model.to_global.shift); }

// Elements and nodes

Element GEOELE(int element) {
    const TypeRecords& all = current_type("GEOELE").records;
    const TypeRecords::Element* found = all.elements.find(element);
    int count = 0;
    if (found && ELTNOD(found->type, count).failed()) {
        MSGPUT("Illegal element type:");
        frame::MSGINT(1, found->type);
        MSGTXT(1, "stored with element with internal number");
        frame::MSGINT(1, element);
        frame::MSGSYS("GEOELE");
    }
    // The general matrix element reports -1 nodes, which becomes an empty span.
    count = std::max(count, 0);
    // A record with more nodes than its type needs is accepted and the surplus left out; one with
    // fewer ends the run.
    if (!found || found->node_count < count)
        stop("GEOELE", "Cannot access information for element with internal number", element);
    // The span points into the records of the type, so it is good until GEOSET or GEOKIZ replaces
    // the model.
    return {found->external_number, found->type,
            std::span(all.element_nodes).subspan(found->nodes, std::size_t(count))};
}

Node GEONOD(int number) {
    const TypeRecords::Node& node = node_of(number);
    return {node.external_number, as<real>(model.to_global(as<double>(node.at)))};
}

Node GEONDL(int number) {
    const TypeRecords::Node& node = node_of(number);
    return {node.external_number, node.at};
}

int GEOLLC() { return load_case; }
void GEOLLC(int chosen) { load_case = chosen; }

int GEOBEU(int element) {
    constexpr int marks = 3;  // the load type whose records mark faces
    const TypeRecords::Element* found = current_type("GEOBEU").records.elements.find(element);
    ElementFamily family = ElementFamily::none;
    // A missing element gives 0 here, whereas GEOELE ends the run.
    if (!found || ELTFAM(found->type, family).failed()) return 0;
    const bool solid = family == ElementFamily::solid;
    if (!solid && family != ElementFamily::shell && family != ElementFamily::sandwich &&
        family != ElementFamily::composite)
        return 0;
    static std::vector<real> words;
    real faces = 0;
    Status status = datamanager::GRES73("BEUSLO", {load_case, element}, words);
    while (datamanager::is_whole_record(status)) {
        // A marking record is used up to words[9], hence the 10 values. For other load types the 3
        // that include the type are enough.
        if (words.size() < 3 || (whole(words[2]) == marks && words.size() < 10)) {
            status = Status{-1};  // cut short: the face must not vanish
            break;
        }
        if (whole(words[2]) == marks) {
            // A shell is settled by its first marking record: 1 times -1 gives -1, the sign
            // telling the side. A solid adds up its records, so that 1 and 100 make 101, and a
            // zero in words[9] leaves that face out.
            if (!solid) return whole(words[8] * words[9]);
            if (words[9] != 0) faces += words[8];
        }
        if (status.code != condition::more_follow) break;
        status = datamanager::GREC73("BEUSLO", words);
    }
    // Reached with a failed status also when a later record of several could not be read, so a
    // partial sum is not returned.
    if (status.failed()) stop("GEOBEU", "Cannot access surface load of element with internal number", element);
    return whole(faces);
}

}  // namespace interfacefile
