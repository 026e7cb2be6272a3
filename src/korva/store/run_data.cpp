// Records live on an MD-file of the data manager; which words of it belong to which keys is kept in memory, one slot
// for each combination of keys.
#include "korva/store/run_data.h"

#include <array>
#include <string_view>

#include "base/matrix.h"
#include "datamanager/storage/md_files.h"
#include "datamanager/storage/settings.h"
#include "frame/runtime/messages.h"
#include "interfacefile/start.h"
#include "korva/store/record_streams.h"
#include "korva/store/run_block.h"

namespace korva {

namespace {

constexpr int types = 126, most_keys = 5, data_file = 2;

struct Slot {
    int address;  ///< 0: no record
    int length;
};

struct DataType {
    std::vector<int> maxima;  ///< of the keys; none while it is not defined
    Array<Slot> slots;        ///< the first key runs fastest
    int changes = 0;
};

std::array<DataType, types + 1> store;  // numbered from 1

/// One call of the store, for its report: which operation on what, and how far the keys were good.
struct Call {
    int operation;
    Record type;
    std::span<const int> keys;
    std::int64_t slot = 0;

    DataType& data() const { return store[int(type)]; }
    Slot& place() const { return data().slots[slot]; }
};

void say(std::string_view text, std::initializer_list<int> values = {}) {
    frame::MSGPUT(text);
    for (int value : values) frame::MSGIFL(value);
}

void line(std::string_view text, std::initializer_list<int> values) {
    say(text, values);
    frame::MSGUSE(0);
}

/// The report behind what has been said of a failure.
Status failed(const Call& call, int code) {
    say("CALL TO PGHYD WITH OPERATION CODE $$$$ ", {call.operation});
    say("FOR DATATYPE $$$$$$$", {int(call.type)});
    frame::MSGUSE(5);
    if (int(call.type) < 1 || int(call.type) > types) return {code};
    line("OFFSET IN POINTER ARRAY $$$$$$$$$$$$", {int(call.slot)});
    const std::vector<int>& maxima = call.data().maxima;
    for (std::size_t k = 0; k < call.keys.size() && k < most_keys; ++k)
        line("KEY $$ SPECIFIED = $$$$$$  MAX= $$$$$$", {int(k) + 1, call.keys[k], k < maxima.size() ? maxima[k] : 0});
    return {code};
}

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
    if (!known(call)) return unknown(call);
    const std::vector<int>& maxima = call.data().maxima;
    if (maxima.empty()) return failed(call, -3, "DATATYPE HAS NOT BEEN INITALIZED");
    if (call.keys.size() != maxima.size()) return wrong_keys(call, int(maxima.size()));
    for (std::size_t k = maxima.size(); k-- > 0;) {
        if (call.keys[k] < 1 || call.keys[k] > maxima[k]) return failed(call, -7, "ILLEGAL MAXIMUM KEY VALUE");
        call.slot = call.slot * maxima[k] + call.keys[k] - 1;
    }
    return {};
}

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

Status read(const Call& call, std::span<real> values) {
    int at = call.place().address;
    if (!values.empty() && !datamanager::MARD02(data_file, at, values).done()) return disk_failed(call);
    return {};
}

}  // namespace

Status PGHYD(Put how, Record type, Keys keys, std::span<const real> values) {
    Call call{int(how), type, keys};
    if (Status s = find(call); !s.done()) return s;
    Slot slot = call.place();
    if (slot.address != 0) {
        if (how == Put::create) return failed(call, -5, "TRYING TO OVERWRITE ALREADY GENERATED DATA");
        if (slot.length != int(values.size())) return wrong_length(call, int(values.size()));
    } else {
        slot.length = int(values.size());
        if (datamanager::IAMD03(data_file, room(slot.length), slot.address).failed()) return disk_failed(call);
    }
    int at = slot.address;
    if (!values.empty() && !datamanager::MAWT02(data_file, at, values).done()) return disk_failed(call);
    call.place() = slot;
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

int stored_length(Record type, Keys keys) {
    Call call{6, type, keys};
    return find(call).done() ? call.place().length : 0;
}

Status read_all(Record type, Keys keys, std::vector<real>& values) {
    Call call{int(Get::record), type, keys};
    if (Status s = find(call); !s.done()) return s;
    if (call.place().address == 0) return nothing_stored(call);
    values.resize(call.place().length);
    return read(call, values);
}

Status release(Record type, Keys keys) {
    Call call{4, type, keys};
    if (Status s = find(call); !s.done()) return s;
    const Slot slot = call.place();
    if (slot.address == 0) return nothing_stored(call);
    call.place() = {};
    ++call.data().changes;
    return datamanager::REMD03(data_file, slot.address, room(slot.length)).failed() ? disk_failed(call) : Status{};
}

Status define(Record type, Keys maxima) {
    Call call{3, type, maxima};
    if (!known(call)) return unknown(call);
    DataType& data = call.data();
    if (!data.maxima.empty()) return failed(call, -8, "DATATYPE HAS ALREADY BEEN INITIALIZED");
    if (maxima.size() < 1 || maxima.size() > most_keys) return wrong_keys(call, most_keys);
    call.slot = 1;
    for (int maximum : maxima) {
        if (maximum < 1) return failed(call, -7, "ILLEGAL MAXIMUM KEY VALUE");
        call.slot *= maximum;
    }
    data.slots.resize(call.slot);
    data.maxima = maxima;
    return {};
}

int changes(Record type) { return store[int(type)].changes; }

// Start ---------------------------------------------------------------------------------------------------------------

namespace {

// The limits of the program, as its report tells them.
constexpr int waves = 60, headings = 36, bodies = 15, panels = 15000, members = 5000, parts = 5, member_parts = 25000,
              sections = 25, lines = 1000, images = 4, levels = 30;

struct Definition {
    int type;
    Keys maxima;
};

Status define_all() {
    const int modes = 6 * bodies;
    const Definition definitions[] = {
        {1, {1}},
        {2, {members}},
        {3, {members, parts}},
        {4, {members}},
        {43, {members}},
        {42, {members}},
        {44, {1, levels}},
        {5, {bodies}},
        {6, {panels}},
        {116, {bodies}},
        {47, {1}},
        {78, {1}},
        {79, {1}},
        {117, {bodies}},
        {48, {1}},
        {49, {1}},
        {50, {1}},
        {51, {1}},
        {52, {1}},
        {53, {1}},
        {54, {1}},
        {55, {1}},
        {56, {1}},
        {57, {2}},
        {98, {1}},
        {45, {member_parts}},
        {46, {member_parts}},
        {10, {1}},
        {7, {modes}},
        {8, {waves, headings, images}},
        {91, {waves, headings, images}},
        {93, {waves, headings, images}},
        {9, {waves, modes}},
        {92, {waves, modes}},
        {94, {waves, modes}},
        {11, {1}},
        {12, {1}},
        {28, {waves, headings}},
        {29, {waves, headings}},
        {59, {waves, headings, images, bodies}},
        {13, {1}},
        {30, {waves, headings}},
        {31, {waves, headings}},
        {14, {waves, headings, bodies}},
        {111, {waves, headings, bodies}},
        {65, {waves, headings}},
        {66, {waves, headings}},
        {15, {waves, bodies, bodies}},
        {16, {waves, bodies, bodies}},
        {18, {waves, bodies, bodies}},
        {33, {1}},
        {34, {1}},
        {35, {1}},
        {37, {waves, headings}},
        {108, {waves, headings}},
        {109, {headings}},
        {38, {waves, headings}},
        {40, {bodies, waves}},
        {19, {waves, bodies, bodies}},
        {58, {bodies, waves}},
        {125, {bodies, bodies}},
        {126, {bodies, bodies}},
        {20, {waves, bodies, bodies}},
        {22, {waves, bodies, bodies}},
        {24, {waves, headings, bodies}},
        {26, {waves, headings, bodies}},
        {17, {waves, headings, bodies}},
        {63, {waves, headings}},
        {27, {waves, headings, images, bodies}},
        {64, {waves, headings}},
        {69, {waves, headings}},
        {32, {waves, headings, bodies}},
        {118, {waves, headings}},
        {68, {waves, headings, bodies}},
        {60, {sections}},
        {61, {waves, headings, sections, 2}},
        {62, {waves, headings, sections, 2}},
        {67, {images}},
        {70, {images, panels}},
        {71, {images, panels}},
        {72, {images, panels}},
        {73, {images, panels}},
        {74, {images, panels}},
        {75, {images, panels}},
        {76, {bodies}},
        {77, {bodies}},
        {88, {bodies}},
        {89, {bodies, 4}},
        {90, {bodies, bodies}},
        {95, {bodies, bodies}},
        {96, {bodies, lines}},
        {115, {bodies, lines, waves}},
        {97, {bodies, lines}},
        {100, {3}},
        {102, {1}},
        {101, {waves, headings}},
        {105, {waves, waves}},
        {106, {waves, waves}},
        {107, {1, 2}},
        {112, {member_parts, 4}},
        {113, {sections, 2}},
        {114, {sections, 2}},
        {120, {waves, headings, images, bodies}},
        {121, {waves, 6, images, bodies}},
        {122, {waves, headings, sections}},
        {123, {waves, bodies, bodies, sections}},
        {124, {waves, bodies, bodies, sections}},
    };
    // Who keeps something made from the records of an earlier run must see that they are gone.
    for (DataType& data : store) data = {.maxima = {}, .slots = {}, .changes = data.changes + 1};
    for (const Definition& definition : definitions)
        if (Status s = define(Record(definition.type), definition.maxima); s.failed()) return s;
    return {};
}

/// Starts the data manager with its twelve MD-files; the results files 7 and 8 are opened by who needs them.
Status start_data_manager() {
    datamanager::Settings& settings = datamanager::QDMPAR;
    settings.MAXSUB = 1024;
    settings.NWORK = 2400000;
    settings.NIWORK = 20000;
    settings.LENGT = 199991;
    datamanager::StorageStart start;
    start.cd_arrays = 100;
    start.md_files.resize(RUNCOM.md_files.size());
    if (Status s = interfacefile::KIFTOL(RUNCOM.data_manager, start); !s.done()) {
        records::unit(RUNCOM.print).write("(A/A,I4)", " *** ERROR IN QDMOPN, ", " LEAVING KIFTOL WITH IERR =", s.code);
        return s;
    }
    for (int file : {1, 2, 3, 4, 5, 6, 9, 10, 11, 12}) {
        std::string status = "SCRATCH";
        if (Status s = datamanager::MAOP02(file, status); s.failed()) return s;
    }
    if (Status s = datamanager::MDPR00(1, 2); s.failed()) return s;
    SAVINI(1, {.MDKVEM = 10});
    return {};
}

}  // namespace

Status WDSINI() {
    Status status = start_data_manager();
    if (!status.failed()) status = define_all();
    return status.failed() ? frame::called_from(" WDSINI", status) : status;
}

}  // namespace korva
