// Records live on an MD-file of the data manager; which words of it belong to which keys is kept in memory, one slot
// for each combination of keys.
#include "korva/store/run_data.h"

#include <array>
#include <string_view>

#include "base/matrix.h"
#include "datamanager/storage/md_files.h"
#include "datamanager/storage/settings.h"
#include "frame/messages.h"
#include "interfacefile/start.h"
#include "korva/store/limits.h"
#include "korva/store/record_streams.h"
#include "korva/store/run_block.h"

namespace korva {

namespace {

// `types` is the highest type number. `most_keys` bounds what define() accepts; the table below
// needs four at most. `data_file` is the MD-file of all records, so it has to be among those that
// start_data_manager() opens.
constexpr int types = 126, most_keys = 5, data_file = 2;

// Where a record lies on the MD-file. Only the address tells whether there is one: an empty record
// has length 0 as well, but an address of its own.
struct Slot {
    int address;  ///< 0: no record
    int length;
};

// There are as many slots as the product of `maxima`, held in memory whether or not a record
// stands under them.
struct DataType {
    std::vector<int> maxima;  ///< of the keys; none while it is not defined
    Array<Slot> slots;        ///< the first key runs fastest
    int changes = 0;
};

// Place 0 gets no definition, so that a type's number is its index.
std::array<DataType, types + 1> store;  // numbered from 1

/// Operations beside those of Put and Get, by the numbers that reports give them.
constexpr int defining = 3, releasing = 4, asking_length = 6;

/// One call of the store, for its report: which operation on what, and how far the keys were good.
struct Call {
    int operation;
    // May be out of range until known() has looked at it; data() and place() index with it
    // unchecked.
    Record type;
    // A view of the caller's list, good only while that call lasts.
    std::span<const int> keys;
    // Built up from the keys by find(); in define() it is the product of the maxima instead.
    // Reports print it as the offset, so after a bad key it shows how far the sum had come.
    std::int64_t slot = 0;

    DataType& data() const { return store[int(type)]; }
    // The slot of the keys only once find() has succeeded; until then it would be slot 0, whatever
    // they are.
    Slot& place() const { return data().slots[slot]; }
};

// The values fill the `$` fields of the text in their order.
void say(std::string_view text, std::initializer_list<int> values = {}) {
    frame::MSGPUT(text);
    for (int value : values) frame::MSGIFL(value);
}

/// The report behind what has been said of a failure.
Status failed(const Call& call, int code) {
    say("CALL TO PGHYD WITH OPERATION CODE $$$$ ", {call.operation});
    say("FOR DATATYPE $$$$$$$", {int(call.type)});
    frame::MSGUSE(5);
    // A type out of range has no entry in `store`, so its report ends before the maxima are looked
    // up.
    if (int(call.type) < 1 || int(call.type) > types) return {code};
    frame::issue({"OFFSET IN POINTER ARRAY $$$$$$$$$$$$"}, {int(call.slot)});
    const std::vector<int>& maxima = call.data().maxima;
    // A type that isn't defined has no maxima, and a call may bring more keys than its type has;
    // the report gives 0 as the maximum of such keys.
    for (std::size_t k = 0; k < call.keys.size() && k < most_keys; ++k)
        frame::issue({"KEY $$ SPECIFIED = $$$$$$  MAX= $$$$$$"},
                     {int(k) + 1, call.keys[k], k < maxima.size() ? maxima[k] : 0});
    return {code};
}

// The reason must be said first, because the other overload puts operation, type and keys behind
// it.
Status failed(const Call& call, int code, std::string_view reason, std::initializer_list<int> values = {}) {
    say(reason, values);
    return failed(call, code);
}

Status disk_failed(const Call& call) { return failed(call, -1, "ERROR RETURN FROM DORIAX QDM"); }

bool known(const Call& call) { return int(call.type) >= 1 && int(call.type) <= types; }

Status unknown(const Call& call) { return failed(call, -2, "DATATYPE IS NOT IN LEGAL RANGE 1 TO $$$$$$", {types}); }

Status wrong_keys(const Call& call, int defined) {
    say("ILLEGAL NUMBER OF KEYS");
    return failed(call, -4, "CALLED WITH $$$$$$ BUT DEFINED WITH $$$$$$ KEYS", {int(call.keys.size()), defined});
}

/// Finds the slot of the keys.
Status find(Call& call) {
    // The order of these checks matters: the type must be in range before its entry is read, and
    // the number of keys must agree before the loop takes a key for each maximum.
    if (!known(call)) return unknown(call);
    const std::vector<int>& maxima = call.data().maxima;
    if (maxima.empty()) return failed(call, -3, "DATATYPE HAS NOT BEEN INITALIZED");
    if (call.keys.size() != maxima.size()) return wrong_keys(call, int(maxima.size()));
    // Goes from the last key to the first, which makes the first run fastest. With maxima 10, 4, 2
    // the keys 3, 2, 1 give 0, then 0 * 4 + 1 = 1, then 1 * 10 + 2 = 12. Each key is checked
    // before it is used, so the result stays below the product of the maxima.
    for (std::size_t k = maxima.size(); k-- > 0;) {
        if (call.keys[k] < 1 || call.keys[k] > maxima[k]) return failed(call, -7, "ILLEGAL MAXIMUM KEY VALUE");
        call.slot = call.slot * maxima[k] + call.keys[k] - 1;
    }
    return {};
}

// Called only when the lengths differ. The code is -11 either way and the text tells which is
// longer: with 72 values stored, asking for 36 is too short, and asking for 80 can't be filled. A
// rewrite of another length gets the same texts.
Status wrong_length(const Call& call, int asked) {
    const int stored = call.place().length;
    if (stored > asked) {
        say("OUTPUT REAL ARRAY IS TOO SHORT TO RECEIVE RECORD");
        return failed(call, -11, "REQUESTED  = $$$$$$  STORED = $$$$$$", {asked, stored});
    }
    say("OUTPUT REAL ARRAY CAN NOT BE COMPLETELY FILLED");
    return failed(call, -11, "REQUESTED = $$$$$$  STORED = $$$$$$", {asked, stored});
}

Status nothing_stored(const Call& call) { return failed(call, -6, "TRYING TO READ NONEXISTING DATA"); }

/// Room for a record of `length`; an empty one takes a word all the same, which marks its slot as used.
std::int64_t room(int length) { return std::max(length, 1); }

// Expects a slot that holds a record and `values` of its length; the callers see to both. An empty
// record is done without touching the disk. The address is passed as a copy, so the slot keeps its
// own.
Status read(const Call& call, std::span<real> values) {
    int at = call.place().address;
    if (!values.empty() && !datamanager::MARD02(data_file, at, values).done()) return disk_failed(call);
    return {};
}

}  // namespace

// Works on a copy of the slot, which goes back into the store only after the values are written.
// If the disk fails on a new record, its keys therefore still count as having none.
Status PGHYD(Put how, Record type, Keys keys, std::span<const real> values) {
    Call call{int(how), type, keys};
    if (Status s = find(call); !s.done()) return s;
    Slot slot = call.place();
    if (slot.address != 0) {
        if (how == Put::create) return failed(call, -5, "TRYING TO OVERWRITE ALREADY GENERATED DATA");
        // A record keeps its length for as long as it exists; to store another length under the
        // same keys, release() it first.
        if (slot.length != int(values.size())) return wrong_length(call, int(values.size()));
    } else {
        slot.length = int(values.size());
        // Takes new space and receives its address in the slot.
        if (datamanager::IAMD03(data_file, room(slot.length), slot.address).failed()) return disk_failed(call);
    }
    int at = slot.address;
    if (!values.empty() && !datamanager::MAWT02(data_file, at, values).done()) return disk_failed(call);
    call.place() = slot;
    // Counts only writes that went through, so whoever compares changes() sees a rewrite with
    // equal values as a change too.
    ++call.data().changes;
    return {};
}

Status PGHYD(Get how, Record type, Keys keys, std::span<real> values) {
    Call call{int(how), type, keys};
    if (Status s = find(call); !s.done()) return s;
    if (call.place().address == 0) return nothing_stored(call);
    if (call.place().length != int(values.size())) return wrong_length(call, int(values.size()));
    return read(call, values);
}

// 0 may also mean an empty record or keys that find() has refused and reported, so it doesn't
// prove that a create would succeed.
int stored_length(Record type, Keys keys) {
    Call call{asking_length, type, keys};
    return find(call).done() ? call.place().length : 0;
}

// Reports under the same operation number as Get. `values` is resized only once the record is
// known to be there; before that a failure leaves it alone.
Status read_all(Record type, Keys keys, std::vector<real>& values) {
    Call call{int(Get::record), type, keys};
    if (Status s = find(call); !s.done()) return s;
    if (call.place().address == 0) return nothing_stored(call);
    values.resize(call.place().length);
    return read(call, values);
}

// Reads, adds and writes back all 36 values, so each call counts as one change. A stored record of
// another length is refused with -11 by the read, before anything is written.
Status add_to(Record type, Keys keys, const Mat6& matrix) {
    Mat6 total;
    if (stored_length(type, keys) > 0)
        if (Status s = PGHYD(Get::record, type, keys, total.values()); !s.done()) return s;
    total += matrix;
    return PGHYD(Put::rewrite, type, keys, total.values());
}

Status release(Record type, Keys keys) {
    Call call{releasing, type, keys};
    if (Status s = find(call); !s.done()) return s;
    const Slot slot = call.place();
    if (slot.address == 0) return nothing_stored(call);
    // The slot is emptied before the space is given back, so the keys can't lead to freed words
    // even if REMD03 fails. That is why address and length were copied first.
    call.place() = {};
    ++call.data().changes;
    // Must give back as many words as PGHYD took, hence room() here too: one word for an empty
    // record.
    return datamanager::REMD03(data_file, slot.address, room(slot.length)).failed() ? disk_failed(call) : Status{};
}

// The maxima are stored last, since they are what marks a type as defined; a refused definition
// leaves the type undefined.
Status define(Record type, Keys maxima) {
    Call call{defining, type, maxima};
    if (!known(call)) return unknown(call);
    DataType& data = call.data();
    if (!data.maxima.empty()) return failed(call, -8, "DATATYPE HAS ALREADY BEEN INITIALIZED");
    if (maxima.size() < 1 || maxima.size() > most_keys) return wrong_keys(call, most_keys);
    // The product starts at 1 and is formed in 64 bits: maxima 10, 4, 2 give 80 slots.
    call.slot = 1;
    for (int maximum : maxima) {
        if (maximum < 1) return failed(call, -7, "ILLEGAL MAXIMUM KEY VALUE");
        call.slot *= maximum;
    }
    data.slots.resize(call.slot);
    data.maxima = maxima;
    return {};
}

// Goes up with each successful Put, each release of a stored record and each start of the store,
// and is never set back. Compare it for equality with the count kept from earlier.
int changes(Record type) { return store[int(type)].changes; }

// Start ---------------------------------------------------------------------------------------------------------------

namespace {

// Short names for the table below. `member_parts` is the limit of numbers that run over all parts
// of all members, and `modes` allows six for each body.
constexpr int waves = most_waves, headings = most_headings, bodies = most_bodies, panels = most_panels,
              members = most_members, parts = most_parts, member_parts = members * parts, sections = most_sections,
              lines = most_mooring_lines, images = 4, modes = 6 * bodies;

// `Keys` only refers to its numbers and doesn't own them. Written in place in the table, they live
// as long as the table does.
struct Definition {
    Record type;
    Keys maxima;
};

// The order of the maxima is the order in which callers give the keys. A number without a line
// here, such as 21 or 36, stays undefined and is refused with -3; a number with two lines would
// make the start fail with -8. Types with {1} have a single record, which can still be long.
const Definition definitions[] = {
    {Record::morison_summary, {1}},
    {Record::members, {members}},
    {Record::member_parts, {members, parts}},
    {Record::member_nodes, {most_member_nodes}},
    {Record::panel_hydrostatics, {bodies}},
    {Record::panel_elements, {panels}},
    {Record::panel_symmetry, {1}},
    {Record::pressure_points, {1}},
    {Record::velocity_points, {1}},
    {Record::member_points, {1}},
    {Record::motions, {waves, headings, bodies}},
    {Record::total_added_mass, {waves, bodies, bodies}},
    {Record::total_damping, {waves, bodies, bodies}},
    {Record::total_force, {waves, headings, bodies}},
    {Record::total_restoring, {waves, bodies, bodies}},
    {Record::critical_damping, {waves, bodies, bodies}},
    {Record::added_mass, {waves, bodies, bodies}},
    {Record::damping, {waves, bodies, bodies}},
    {Record::unplaced_matrices, {waves}},
    {Record::haskind_forces, {waves, headings, bodies}},
    {Record::unplaced_force, {waves, headings}},
    {Record::pressure_forces, {waves, headings, bodies}},
    {Record::panel_pressures, {waves, headings, images, bodies}},
    {Record::point_pressures, {waves, headings}},
    {Record::point_velocities, {waves, headings}},
    {Record::member_pressures, {waves, headings}},
    {Record::member_velocities, {waves, headings}},
    {Record::mean_drift, {waves, headings, bodies}},
    {Record::morison_added_mass, {1}},
    {Record::dual_added_mass, {1}},
    {Record::morison_damping, {1}},
    {Record::morison_forces, {waves, headings}},
    {Record::dual_forces, {waves, headings}},
    {Record::damping_given, {bodies, waves}},
    {Record::generated_rows, {members}},
    {Record::member_properties, {most_properties}},
    {Record::current, {1, most_current_levels}},
    {Record::coupling_cards, {member_parts}},
    {Record::coupling, {member_parts}},
    {Record::panel_vertices, {1}},
    {Record::panel_lengths, {1}},
    {Record::panel_axes, {1}},
    {Record::panel_weights, {1}},
    {Record::panel_points, {1}},
    {Record::panel_sides, {1}},
    {Record::panel_moments, {1}},
    {Record::panel_normals, {1}},
    {Record::panel_levers, {1}},
    {Record::panel_centres, {1}},
    {Record::panel_corners, {2}},
    {Record::restoring_given, {bodies, waves}},
    {Record::panel_velocities, {waves, headings, images, bodies}},
    {Record::sections, {sections}},
    {Record::panel_section_loads, {waves, headings, sections, 2}},
    {Record::morison_section_loads, {waves, headings, sections, 2}},
    {Record::distributed_sum, {waves, headings}},
    {Record::member_loads, {waves, headings}},
    {Record::eigenvalues, {waves, headings}},
    {Record::eigenmodes, {waves, headings}},
    {Record::momentum_drift, {waves, headings}},
    {Record::body_mass, {bodies}},
    {Record::body_buoyancy, {bodies}},
    {Record::waterline_panels, {1}},
    {Record::waterline_sides, {1}},
    {Record::body_placements, {bodies}},
    {Record::model_placements, {bodies, 4}},
    {Record::mass_matrices, {bodies, bodies}},
    {Record::restoring, {bodies, bodies}},
    {Record::line_stiffness, {bodies, lines}},
    {Record::line_data, {bodies, lines}},
    {Record::body_origins, {1}},
    {Record::roll_damping_input, {3}},
    {Record::roll_damping, {waves, headings}},
    {Record::roll_corrections, {1}},
    {Record::sum_pairs, {waves, waves}},
    {Record::difference_pairs, {waves, waves}},
    {Record::free_surface, {1, 2}},
    {Record::seas, {headings}},
    {Record::relieved_motions, {waves, headings, bodies}},
    {Record::static_member_loads, {member_parts, 4}},
    {Record::static_morison_sections, {sections, 2}},
    {Record::static_panel_sections, {sections, 2}},
    {Record::leg_matrices, {bodies, lines, waves}},
    {Record::panel_selections, {bodies}},
    {Record::tank_input, {bodies}},
    {Record::drift_damping, {waves, headings}},
    {Record::diffraction_pressures, {waves, headings, images, bodies}},
    {Record::radiation_pressures, {waves, 6, images, bodies}},
    {Record::section_forces, {waves, headings, sections}},
    {Record::section_added_mass, {waves, bodies, bodies, sections}},
    {Record::section_damping, {waves, bodies, bodies, sections}},
    {Record::coupling_restoring, {bodies, bodies}},
    {Record::coupling_damping, {bodies, bodies}},
    // Nothing is stored under these now; their numbers and keys stay taken.
    {Record(7), {modes}},
    {Record(8), {waves, headings, images}},
    {Record(9), {waves, modes}},
    {Record(67), {images}},
    {Record(68), {waves, headings, bodies}},
    {Record(70), {images, panels}},
    {Record(71), {images, panels}},
    {Record(72), {images, panels}},
    {Record(73), {images, panels}},
    {Record(74), {images, panels}},
    {Record(75), {images, panels}},
    {Record(91), {waves, headings, images}},
    {Record(92), {waves, modes}},
    {Record(93), {waves, headings, images}},
    {Record(94), {waves, modes}},
    {Record(108), {waves, headings}},
};

Status define_all() {
    // The counts of changes go on, so that nothing made from the records of an earlier run is used again.
    for (DataType& data : store) data = {.maxima = {}, .slots = {}, .changes = data.changes + 1};
    // Works only on the emptied store: define() refuses a type that still has maxima from an
    // earlier start.
    for (const Definition& definition : definitions)
        if (Status s = define(definition.type, definition.maxima); s.failed()) return s;
    return {};
}

/// Starts the data manager with its twelve MD-files; the results files 7 and 8 are opened when they are needed.
Status start_data_manager() {
    datamanager::Settings& settings = datamanager::QDMPAR;
    settings.MAXSUB = 1024;
    settings.NWORK = 2400000;
    settings.NIWORK = 20000;
    settings.LENGT = 199991;
    datamanager::StorageStart start;
    start.cd_arrays = 100;
    // Room for all twelve files, though only ten are opened below.
    start.md_files.resize(RUNCOM.md_files.size());
    if (Status s = interfacefile::KIFTOL(RUNCOM.data_manager, start); !s.done()) {
        records::unit(RUNCOM.print).write("(A/A,I4)", " *** ERROR IN QDMOPN, ", " LEAVING KIFTOL WITH IERR =", s.code);
        return s;
    }
    // MD-file 2, which holds the records of the store, is opened as scratch like the others, so
    // they don't outlast the run. The status text is made anew for each file, so that nothing done
    // to it by one call reaches the next.
    for (int file : {1, 2, 3, 4, 5, 6, 9, 10, 11, 12}) {
        std::string status = "SCRATCH";
        if (Status s = datamanager::MAOP02(file, status); s.failed()) return s;
    }
    if (Status s = datamanager::MDPR00(1, 2); s.failed()) return s;
    SAVINI(1, {.MDKVEM = 10});
    return {};
}

}  // namespace

// The types are defined only if the data manager has started. Until this has succeeded, calls of
// the store find undefined types and end with -3.
Status WDSINI() {
    Status status = start_data_manager();
    if (!status.failed()) status = define_all();
    return status.failed() ? frame::called_from(" WDSINI", status) : status;
}

}  // namespace korva
