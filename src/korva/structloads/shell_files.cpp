/*
 * Walks through every superelement type, its occurrences and their elements, and hands each marked
 * face to FacePressures, which deals with the load cases. Within an occurrence the tanks come
 * first and the sea last, each after its own load case has been selected in the interface file,
 * because the marks are read for the selected case. The first of two passes takes the same path
 * without opening files. Types whose file the beams have begun are continued in that file, or left
 * out if they stand in several places. Counts gathered on the way feed the warnings at the end.
 */
#include "korva/structloads/shell_files.h"

#include <algorithm>

#include "interfacefile/model.h"
#include "korva/store/options.h"
#include "korva/store/report.h"
#include "korva/store/tanks.h"
#include "korva/structloads/shell_report.h"
#include "korva/structloads/tank_loads.h"

namespace korva {

namespace {

// One object serves one pass, so its counts and areas start from zero and the second pass does not
// add to those of the first.
class ShellWriter {
public:
    ShellWriter(LoadPass pass, CombinedModel& beams, PressureTransfer& transfer, FacePressures& pressures)
        : writes_(pass != LoadPass::compute), beams_(beams), transfer_(transfer), pressures_(pressures) {}

    Status write_all() {
        if (Status s = check_symmetry(); !s.done()) return s;
        if (INTCOM(Integer::tank_loads) > 0) {
            // TNKDAT works with the liquids that TN2KVE fills, so it has to come second. Without
            // tank loads tanks_ stays empty, and write_occurrence goes straight to the sea.
            if (!TN2KVE(liquids_).done()) return shells_failed(-12, {});
            if (!TNKDAT(transfer_, cases_, liquids_, tanks_).done())
                return shells_failed(-12, {" No tanks (compartments) found", ""});
        }
        if (writes_) {
            print_file().write("(A)", "1");
            empty_lines(1);
            title("   MATCHING INFORMATION BETWEEN PANEL AND SHELL STRUCTURAL MODELS");
            title("   " + std::string(63, '-'));
            empty_lines(2);
        }
        // Goes back to the first of the matches kept from an earlier pass. The walk below must
        // therefore meet types, occurrences, liquids and faces in the same order in both passes.
        pressures_.rewind();
        for (int type = 1; type <= interfacefile::GEOCSE(); ++type)
            if (Status s = write_type(type); !s.done()) return s;
        if (writes_) print_totals();
        if (cases_.dynamic > 0 && LOGCOM(Option::gravity_in_accelerations)) print_shell_sums(cases_, pressures_.sums());
        return {};
    }

private:
    bool writes_;  ///< false in the first of two passes, which finds the sums alone
    CombinedModel& beams_;
    PressureTransfer& transfer_;
    FacePressures& pressures_;
    LoadCases cases_ = shell_load_cases();
    TankLiquids liquids_;
    std::vector<StructuralTank> tanks_;
    int unmatched_ = 0;    ///< elements, in all types
    int rounded_ = 0;      ///< elements that a surface cuts
    // Counts the whole area of a matched face, even if part of it is dry, and again for each
    // occurrence.
    real loaded_ = 0;      ///< area of the shells that take pressures of the sea from panels
    bool in_sea_ = false;  ///< whether there are marked ones
    // Set when a type is skipped; its marks are then never read, so in_sea_ says nothing about
    // them.
    bool left_out_ = false;
    std::vector<ShellFace> faces_;

    // A condition about the xz-plane needs an image with y reversed, and one about the yz-plane an
    // image with x reversed. This runs before anything is written, since the image with given
    // signs can only be looked up in a field that has it.
    Status check_symmetry() const {
        const PressureField& sea = transfer_.sea;
        const auto any = [&](auto mirrored) { return std::ranges::any_of(sea.images, mirrored); };
        const bool has_x = any([](const core::Mirror&m) { return m.x < 0; }),
                   has_y = any([](const core::Mirror&m) { return m.y < 0; });
        for (const SymmetryCondition& c : symmetry_conditions(cases_.symmetry_code))
            if ((c.xz != 0 && !has_y) || (c.yz != 0 && !has_x))
                return shells_failed(-13, {"        THE SYMMETRY CODE NEEDS A PANEL MODEL WITH THE SAME SYMMETRY"});
        return {};
    }

    /// What found no pressure, and what is likely to be wrong.
    void print_totals() const {
        empty_lines(3);
        print_file().write("(A,I8,A)", "      *** A GRAND TOTAL OF ", unmatched_,
                           " LEGAL ELEMENTS DID NOT MATCH WITH ANY HYDRODYNAMIC PANELS!");
        print_file().write("(A)", "      NO PRESSURE HAVE BEEN TRANSFERRED TO THESE ELEMENTS.");
        if (rounded_ > 0) {
            title("*** WARNING: THE SURFACE OF A LIQUID CUTS " + std::to_string(rounded_) +
                  " ELEMENTS, AND EACH COUNTS AS WHOLLY WET OR DRY.");
            title("    LET EDGES RUN ALONG IT. FIELD 13 OF HYDLIF AT 1 MENDS THE FORCES, BUT NOT THE ROLL MOMENT.");
        }
        const bool members_have_it = LOGCOM(Option::dual_model) && LOGCOM(Option::beam_load_files);
        // Silent if a type was left out or the members carry the loads of the sea, as marks on
        // shells are then not to be expected everywhere.
        if (!in_sea_ && !left_out_ && !members_have_it)
            title("*** WARNING: NO ELEMENT OF THE STRUCTURAL MODEL IS MARKED AS BEING IN THE SEA.");
        constexpr real most = 0.8f;  // large shells at the surface may be missing, but not a part of the hull
        // With 700 of 1000 square metres loaded the share is below 0.8 and the message says 70
        // percent; the cast cuts off decimals. A hull area of zero can't get to the division,
        // because loaded_ is never below zero.
        if (in_sea_ && LOGCOM(Option::inertia_relief) && loaded_ < most * transfer_.sea.area && !members_have_it) {
            title("*** WARNING: SHELLS WITH PRESSURES OF THE SEA HAVE ONLY " +
                  std::to_string(int(100 * loaded_ / transfer_.sea.area)) +
                  " PERCENT OF THE HULL'S AREA, BUT ACCELERATIONS BALANCE THEM.");
            title("    MARK THE WHOLE HULL, WITH EDGES ALONG THE WATERLINE, OR SET FIELD 4 OF HYDLIF TO 0.");
        }
    }

    // Sets cases_ for this type before anything uses it: open, begin and the faces all go by the
    // load cases chosen here.
    Status write_type(int type) {
        const interfacefile::SuperelementType kind = interfacefile::GEOSEL(type);
        const bool after_beams = CMBMOD(beams_, ModelList::get, combined_name, {kind.number});
        // Returns before a file is opened or an element is looked at, so such a type adds nothing
        // to the sums or to the unmatched elements.
        if (after_beams && kind.occurrences > 1) {
            leave_out(kind);
            return {};
        }
        if (after_beams) {
            cases_ = beam_load_cases();  // loads of a wave belong into one load case
        } else {
            cases_ = shell_load_cases();
            // Zero means to go on after the load cases that the type already has: if its last is
            // 12, the first one here is 13. Any other number is taken for every type alike.
            const int given = INTCOM(Integer::first_load_case);
            cases_.first = given != 0 ? given : kind.last_load_case + 1;
        }
        // Has to follow the choice above, which replaces cases_ as a whole.
        cases_.occurrences = kind.occurrences;

        LoadFile file;
        if (writes_)
            if (Status s = open(type, kind, after_beams, file); !s.done()) return s;
        // In the first pass the file is passed on unopened; the faces are still worked through for
        // their sums.
        pressures_.begin(file, cases_);
        int unmatched = 0;
        for (int occurrence = 0; occurrence < kind.occurrences; ++occurrence) {
            // The interface file counts occurrences from 1, and the matches and messages here from
            // 0. GEOTRA later gives the transformation of the occurrence selected here.
            interfacefile::GEOCUR(type, occurrence + 1);
            pressures_.occurrence(occurrence);
            if (Status s = write_occurrence(kind, occurrence, unmatched); !s.done()) return s;
        }
        if (unmatched > 0 && writes_ && LOGCOM(Option::print_models)) {
            empty_lines(1);
            print_file().write("(A,I8,A,I8,A)", "     ** A TOTAL OF ", unmatched, " LEGAL ELEMENTS IN SUPERELEMENT NO.",
                               kind.number, " DID NOT MATCH!");
        }
        unmatched_ += unmatched;
        // Nothing was opened in the first pass, so there is nothing to close.
        if (!writes_) return {};
        return file.close() ? Status{} : file_failed(-8, "CLOSING", kind.number, file);
    }

    /// Loads of the members stand in its file, in load cases for one occurrence.
    void leave_out(const interfacefile::SuperelementType& kind) {
        left_out_ = true;
        if (!writes_) return;
        print_file().write("(1X,A,I5,A,I4,A)", "*** WARNING: SUPERELEMENT TYPE", kind.number,
                           " OF THE MORISON MODEL STANDS IN", kind.occurrences, " PLACES OF THE STRUCTURE.");
        title("    ITS LOAD FILE HAS THE LOADS ON THE MORISON ELEMENTS ALONE, NONE ON SHELLS AND SOLIDS.");
    }

    // The tables are printed before the file is opened, so they stand above a message about a
    // failure. Codes -1 and -2 have messages of their own; any other failure is reported as one of
    // writing the head.
    Status open(int type, const interfacefile::SuperelementType& kind, bool after_beams, LoadFile& file) const {
        if (type > 1) print_file().write("(A)", "1");
        print_file().write("(A,I6)", "    SUPELELEMENT  TYPE  NUMBER    :", kind.number);
        empty_lines(1);
        print_file().write("(A,I6)", "    NUMBER OF ACTUAL OCCURENCES   :", kind.occurrences);
        empty_lines(1);
        LCTABL(cases_);
        const Status opened = after_beams ? file.append(kind.number) : file.create(kind.number);
        if (opened.code == -1) return shells_failed(-3, {"        ERROR RETURN FROM FILNUM, IER = -1"});
        if (opened.code == -2) return file_failed(-4, "OPENING", kind.number, file);
        if (!opened.done()) return head_failed(file);
        // A file that the beams have begun gets no acceleration records from here.
        if (!after_beams && (cases_.gravity > 0 || cases_.acceleration > 0))
            write_accelerations(file, cases_, type, transfer_.axes, transfer_.accelerated);
        return {};
    }

    Status write_occurrence(const interfacefile::SuperelementType& kind, int occurrence, int& unmatched) {
        const bool tell = LOGCOM(Option::print_models) && writes_;
        if (tell) {
            empty_lines(1);
            print_file().write("(A,I4,A,I6,A)", "    SUPERELEMENT INDEX NUMBER", occurrence + 1,
                               " OF SUPERELEMENT TYPE NUMBER", kind.number, ":");
        }
        // Splits the transformation into angles and a reflection. The reflection matters beyond
        // the printout: it tells FACGEO which way round the corners run.
        const numerics::RotationAngles turned = numerics::ROTANG(interfacefile::GEOTRA(), 1, 0.001f, 0.01f);
        if (!turned.status.done()) return place_failed(kind.number, occurrence, turned);
        int missing = 0;
        for (const StructuralTank& tank : tanks_) missing += write_tank(kind, tank, occurrence, turned.reflection);
        // write_tank has selected load cases of tanks, so that of the sea must be set again before
        // its marks are read.
        interfacefile::GEOLLC(interfacefile::sea_load_case);
        if (tell) print_place(turned);
        missing += write_faces(kind, turned.reflection, transfer_.sea, REACOM(Real::density));
        if (missing > 0 && tell) {
            empty_lines(1);
            print_file().write("(A,I8,A,I8)", "     ** A TOTAL OF ", missing, " LEGAL ELEMENTS IN ACTUAL OCCURENCE NO.",
                               occurrence + 1);
            print_file().write("(A,I8,A)", "       OF SUPERELEMENT TYPE", kind.number, " DID NOT MATCH!");
        }
        unmatched += missing;
        return {};
    }

    /// Writes the pressures of a liquid with panels on all faces that are marked for the current load case. Gives the
    /// number of elements without a match.
    int write_faces(const interfacefile::SuperelementType& kind, bool mirrored, PressureField& field, real density) {
        // Counts elements, not faces: a solid with two faces that lack a panel adds one. Without
        // dynamic load cases no panels are sought, and the count stays zero.
        int missing = 0;
        each_element(kind, mirrored, [&](int external) {
            // Stands inside the callback so that it is set only when an element really has marked
            // faces. The field must be passed by reference, because is_sea compares addresses and
            // would not know a copy.
            in_sea_ |= transfer_.is_sea(field);
            if (cases_.still > 0)
                for (const ShellFace& face : faces_) pressures_.BEUSTA(face, field.level, density);
            bool matched = true, rounded = false;
            if (cases_.dynamic > 0)
                for (const ShellFace& face : faces_) {
                    const FaceMatch& match = pressures_.BEUDYN(face, field);
                    // Dry faces are not listed, as they need no panel.
                    if (writes_ && match.wetted > 0) print_match(field, external, match.found);
                    if (match.found.panel >= 0 && transfer_.is_sea(field)) loaded_ += face.area;
                    matched &= !match.missing();
                    rounded |= match.rounded;
                }
            missing += !matched;
            rounded_ += rounded;
        });
        return missing;
    }

    template <class Use>
    void each_element(const interfacefile::SuperelementType& kind, bool mirrored, Use use) {
        for (int element = 1; element <= kind.elements; ++element) {
            // Refills faces_ for each element, and the callbacks read it from there; they must not
            // keep references to its faces. An element whose type can't take pressure is skipped,
            // and one without marks is passed over silently.
            if (!marked_faces(element, mirrored, faces_).done()) {
                const interfacefile::Element e = interfacefile::GEOELE(element);
                if (LOGCOM(Option::print_distributions) && writes_)
                    print_file().write("(A,I14,A,I3,A)", "      ***", e.external_number,
                                       "          NO PRESSURE TRANSFER TO ELEMENT TYPE ", e.type, ".");
                continue;
            }
            if (!faces_.empty()) use(interfacefile::GEOELE(element).external_number);
        }
    }

    int write_tank(const interfacefile::SuperelementType& kind, const StructuralTank& tank, int occurrence,
                   bool mirrored) {
        const std::size_t place = std::size_t(tank_of(tank.load_case));
        const bool with_panels = !tanks.empty();
        // A tank that is switched off ends here, before a missing density could raise a warning.
        if (with_panels && place < tanks.size() && tanks[place].empty) return 0;
        interfacefile::GEOLLC(tank.load_case);
        const real density = liquids_.density_of(tank.load_case);
        if (density <= 0) {
            // Once for each superelement type, however many occurrences it has, and not in both
            // passes.
            if (occurrence == 0 && writes_) warn_of_density(tank.load_case);
            return 0;
        }
        if (with_panels) return write_faces(kind, mirrored, transfer_.tanks[place], density);
        // Without panels the pressure comes from the data of the structural tank itself. There is
        // nothing to match, so no element can be missing.
        each_element(kind, mirrored, [&](int) {
            for (const ShellFace& face : faces_) BEUTNK(pressures_, face, tank, density, transfer_);
        });
        return 0;
    }
};

}  // namespace

Status LFVOLU(LoadPass pass, CombinedModel& beams, PressureTransfer& transfer, FacePressures& pressures) {
    const Trace trace("LFVOLU");
    return ShellWriter(pass, beams, transfer, pressures).write_all();
}

}  // namespace korva
