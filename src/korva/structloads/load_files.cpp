/*
 * Puts load files of earlier runs aside, looks into the structure before the waves are computed,
 * and later writes the new files. LFX9K4 runs one LoadFileStep, once or, with inertia relief,
 * twice; the beams come first and tell the shells through structure_in_hand_ which model is
 * loaded. The sums of the first pass go to balance_loads and SUMMAC. The model in hand is state
 * shared by these functions: GMX9K4 changes it, and check_structure needs the one that
 * put_load_files_aside has left.
 */
#include "korva/structloads/load_files.h"

#include <algorithm>
#include <filesystem>
#include <optional>
#include <vector>

#include "frame/files.h"
#include "frame/messages.h"
#include "interfacefile/model.h"
#include "korva/store/body_axes.h"
#include "korva/store/model_databases.h"
#include "korva/store/options.h"
#include "korva/store/report.h"
#include "korva/structloads/analysis_control.h"
#include "korva/structloads/beam_files.h"
#include "korva/structloads/load_balance.h"
#include "korva/structloads/load_report.h"
#include "korva/structloads/shell_files.h"
#include "korva/structloads/tank_loads.h"

namespace korva {

namespace {

bool beams_wanted() { return LOGCOM(Option::beam_load_files) && LOGCOM(Option::members_from_model); }
bool shells_wanted() { return LOGCOM(Option::shell_load_files); }

/// In how many places the model in hand has the superelement type of the members.
int places_of_members() {
    for (int type = 1; type <= interfacefile::GEOCSE(); ++type)
        if (const interfacefile::SuperelementType kind = interfacefile::GEOSEL(type);
            kind.number == INTCOM(Integer::morison_model))
            return kind.occurrences;
    // The structure doesn't hold the type of the members at all; write_beams then loads the
    // Morison model by itself.
    return 0;
}

void heading(const char* text) {
    empty_lines(2);
    title(text);
    // Each text starts with three blanks, which the underline repeats: 44 characters give 3 blanks
    // and 41 dashes. The size is unsigned, so a text of fewer than three characters would ask for
    // a huge string.
    title("   " + std::string(std::string_view(text).size() - 3, '-'));
    empty_lines(1);
}

class LoadFileStep {
public:
    // Beams must come before shells, since write_shells relies on what write_beams has left in
    // structure_in_hand_ and combined_. Without beams the flag stays false and the shells load the
    // structure themselves.
    Status run(LoadPass pass) {
        if (beams_wanted())
            if (Status s = write_beams(pass); !s.done()) return s;
        return shells_wanted() ? write_shells(pass) : Status{};
    }
    const WrittenLoads& loads() const { return loads_; }

private:
    WrittenLoads loads_;
    PressureTransfer transfer_;
    std::optional<FacePressures> pressures_;
    CombinedModel combined_;
    bool structure_in_hand_ = false;  ///< since the beams have been written

    Status write_beams(LoadPass pass) {
        heading("   INTERFACE FILES FOR STRUCTURAL BEAM MODEL");
        if (Status s = GMX9K4(1, Model::structure); !s.done()) return s;
        if (!shells_wanted()) return LFBEAM(pass, loads_.members);
        (void)CMBMOD(combined_, ModelList::put, combined_name, {INTCOM(Integer::morison_model)});
        // Has to be counted while the structure is in hand, before the Morison model may replace
        // it below.
        const int places = places_of_members();
        // In one place beams and shells share a load file. In several its load cases would not be those of the beams.
        structure_in_hand_ = places == 1;
        // With 1 place the structure stays loaded for the shells. With 0 or 3 places the Morison
        // model takes its place, and write_shells has to load the structure again.
        if (!structure_in_hand_)
            if (Status s = GMX9K4(1, Model::morison); !s.done()) return s;
        if (Status s = LFBEAM(pass, loads_.members, structure_in_hand_); !s.done()) return s;
        // Not in the computing pass, so that with inertia relief the note is printed once.
        if (places == 0 && pass != LoadPass::compute) {
            const std::string model = std::to_string(INTCOM(Integer::morison_model));
            empty_lines(1);
            title("   LOADS ON MEMBERS STAND IN L" + model + ".FEM ALONE: THE STRUCTURE DOES NOT HOLD MODEL " + model +
                  ".");
        }
        return {};
    }

    Status write_shells(LoadPass pass) {
        if (Status s = TRFKVE(pass, transfer_); !s.done()) return s;
        heading("   INTERFACE FILES FOR STRUCTURAL SHELL MODEL");
        if (!structure_in_hand_) {
            if (Status s = GMX9K4(1, Model::structure); !s.done()) return s;
        } else if (INTCOM(Integer::structural_model) == INTCOM(Integer::morison_model)) {
            empty_lines(1);
            title("   SINGLE SUPERELEMENT COMPOSITE MODEL IS ADOPTED,");
            title("   SHELL MODEL IS TAKING THE SAME INTERFACE FILE AS FOR THE MORISON BEAM MODEL.");
            empty_lines(1);
        }
        // Built in the first pass only, after TRFKVE has worked on transfer_; a writing pass goes
        // on with the same object.
        if (!pressures_) pressures_.emplace(transfer_, shell_load_cases());
        if (Status s = LFVOLU(pass, combined_, transfer_, *pressures_); !s.done()) return s;
        loads_.shells = pressures_->sums();
        if (LOGCOM(Option::dynamic_loads)) loads_.panels = SUMPAN(transfer_);
        return {};
    }
};

// With relief the order is fixed: the computing pass gives the sums, balance_loads works on them,
// and only then are the files written. One step object serves both passes, so what the first has
// gathered is there for the second. The report is printed once, from the first pass.
Status write_load_files() {
    LoadFileStep step;
    const bool relief = LOGCOM(Option::inertia_relief);
    if (Status s = step.run(relief ? LoadPass::compute : LoadPass::only); !s.done()) return s;
    std::vector<LoadBalance> balances;
    if (Status s = balance_loads(step.loads(), balances); !s.done()) return s;
    SUMMAC(balances);
    if (relief)
        if (Status s = step.run(LoadPass::write); !s.done()) return s;
    return LOGCOM(Option::combine_load_cases) ? VUBINP(shells_wanted() ? shell_load_cases() : beam_load_cases())
                                              : Status{};
}

/// L12.FEM, or S12.FEM that combines its load cases.
bool is_load_file(std::string_view name) {
    constexpr std::string_view extension = ".FEM";
    if (!name.ends_with(extension) || !(name.starts_with('L') || name.starts_with('S'))) return false;
    const std::size_t end = name.size() - extension.size();
    // In L12.FEM the extension starts at 3, and the search from index 1 has to stop exactly there.
    // L1A.FEM stops at 2 and is refused; L.FEM has no digit, so its end is 1.
    return end > 1 && name.find_first_not_of("0123456789", 1) == end;
}

/// For an input or a model that doesn't tell the types. Files of other inputs go as well, so their user has to know.
void put_all_aside() {
    // Names are collected before a file is touched, because renaming entries while the directory
    // is being read can change what the iterator delivers.
    std::vector<std::string> names;
    std::error_code error;
    for (const auto& entry : std::filesystem::directory_iterator(".", error))
        if (std::string name = entry.path().filename(); entry.is_regular_file(error) && is_load_file(name))
            names.push_back(std::move(name));
    std::ranges::sort(names);
    // Keeps just the names that put_aside reports as done, so the message doesn't list a file that
    // stayed where it was.
    std::erase_if(names, [](const std::string& name) { return !put_aside(name); });
    if (names.empty()) return;
    frame::MSGPUT("OLD LOAD FILES ARE KEPT WITH .bak BEHIND THEIR NAMES:");
    for (const std::string& name : names) frame::MSGTXT(1, name);
    frame::MSGUSE(0);
}

/// Asks for the nodes of all wet shells of the model in hand.
void ask_for_nodes() {
    for (int type = 1; type <= interfacefile::GEOCSE(); ++type) {
        interfacefile::GEOCUR(type, 1);
        for (int element = 1; element <= interfacefile::GEOSEL(type).elements; ++element)
            if (interfacefile::GEOBEU(element) != 0)
                for (const int node : interfacefile::GEOELE(element).nodes) (void)interfacefile::GEONOD(node);
    }
}

Status put_types_aside(Model model) {
    const Integer top = model == Model::morison ? Integer::morison_model : Integer::structural_model;
    if (INTCOM(top) == 0) {  // it was forgotten, and the run will fail
        put_all_aside();
        return {};
    }
    if (Status s = GMX9K4(1, model); !s.done()) {
        (void)frame::called_from("GMX9K4", s);  // ends the error, of which old files are no part
        put_all_aside();
        return s;
    }
    Status status;
    // A type that can't be read doesn't stop the loop: its own old file and those of the types
    // behind it are still put aside. Each such type gets its message, and the last one gives the
    // status.
    for (int type = 1; type <= interfacefile::GEOCSE(); ++type) {
        const interfacefile::SuperelementType kind = interfacefile::GEOSEL(type);
        std::string name;
        if (load_file_name(kind.number, name).done()) put_aside(name);
        if (kind.missing)
            status = frame::refused({"NO LOAD FILES: SUPERELEMENT TYPE $$$$ CANNOT BE READ."}, {kind.number});
    }
    return status;
}

}  // namespace

Status LFX9K4() {
    const Trace trace("LFX9K4");
    const Status status = write_load_files();
    // The files are kept only when all of the step has succeeded, the combination of load cases
    // included. Any failure removes the beam files too, even if they were complete.
    if (status.done()) {
        keep_load_files();
        return status;
    }
    remove_load_files();
    return frame::called_from("LFX9K4", status);
}

Status put_load_files_aside() {
    if (!option_store.filled) put_all_aside();
    if (!LOGCOM(Option::beam_load_files) && !shells_wanted()) return {};
    std::string name;
    // The S file bears the number of the structural model and is handled here because
    // put_types_aside looks for L names only.
    if (frame::INTNAM('S', INTCOM(Integer::structural_model), name).done()) put_aside(frame::FILNAM("", name, ".FEM"));
    const bool beside_shells = LOGCOM(Option::beam_load_files) && shells_wanted() &&
                               INTCOM(Integer::morison_model) != INTCOM(Integer::structural_model);
    // The Morison model goes first so that the structure is the last one loaded and stays in hand
    // for check_structure. The structure is gone through even if the beams failed, but their
    // failure is the one returned.
    const Status beams = beside_shells ? put_types_aside(Model::morison) : Status{};
    const Status structure = put_types_aside(Model::structure);
    return beams.done() ? structure : beams;
}

Status check_structure() {
    if (!shells_wanted() || INTCOM(Integer::structural_model) == 0) return {};
    ask_for_nodes();
    // Wet means below the water plane by more than the tolerance, in global axes: with 0.01, a
    // point at z = -0.02 counts and one at -0.005 doesn't.
    const auto is_wet = [](const Vec3& at) {
        return TRFGLB(1, TRFBOD(1, axes_of(Model::structure), at))[2] < -REACOM(Real::tolerance);
    };
    if (const auto unseen = std::ranges::count_if(interfacefile::marked_above_level_1(), is_wet); unseen > 0)
        frame::warn({"BEUSLO MARKS $$$$$ WET ELEMENTS IN SUPERELEMENTS ABOVE LEVEL 1.",
                     "THEY GET NO LOAD. MOVE THEM TO ONE OF LEVEL 1."},
                    {int(unseen)});
    std::vector<StructuralTank> found;
    if (INTCOM(Integer::tank_loads) <= 0 || TNKFND({}, found).done()) return {};
    return frame::refused({"NO LOAD FILES: HYDLIF WANTS TANKS, BUT NO SHELL IS MARKED."});
}

}  // namespace korva
