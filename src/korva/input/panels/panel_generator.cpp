// The corners of a panel run anticlockwise seen from the liquid, so that its normal points out of it. In a mirrored
// occurrence of a superelement they would run the other way, and are turned.
#include "korva/input/panels/panel_generator.h"

#include "frame/messages.h"
#include "interfacefile/element_faces.h"
#include "interfacefile/model.h"
#include "korva/input/check_report.h"
#include "korva/input/panels/panel_cuts.h"
#include "korva/store/body_axes.h"
#include "korva/store/limits.h"
#include "korva/store/model_databases.h"
#include "korva/store/options.h"
#include "korva/store/report.h"
#include "numerics/rotation.h"

namespace korva {

namespace {

// Holds for errors and for warnings separately. Those beyond it are still counted, but not
// printed.
constexpr int most_listed = 9;
// Used both for the cuts and for the planes of symmetry. With L = 100 it is 0.001.
constexpr real tolerance = 1e-5f;  // over L

/// A line of the list of comments. Numbers that are 0 stay blank.
struct Comment {
    // Only a reference: the source must live until the line is printed, so comments are made and
    // printed on the spot.
    const PanelSource& source;
    int panel = 0, type = 0;
    std::string_view mark = "";

    void print(std::string_view text) const {
        // Blanks of the same width keep the columns under the heading when a number is left out.
        const auto column = [](int value, int width) {
            return value == 0 ? std::string(width, ' ') : number(value, width);
        };
        print_file().write("(A5,A7,A10,A10,A8,A9,A)", mark, column(source.superelement, 7),
                           column(source.occurrence, 10), column(source.element, 10), column(panel, 8), column(type, 9),
                           text);
    }
};

/// What is left of a panel in the liquid.
struct WetPart {
    // The strongest cut so far, by the order of the values in Cut; a panel that no plane touches
    // stays `kept`.
    Cut cut = Cut::kept;
    std::vector<core::PanelVertices> panels;
};

/// Cuts every panel of a part by one plane more.
void cut_all(WetPart& part, CutPanel (*cut)(core::PanelVertices, real, real), real level) {
    std::vector<core::PanelVertices> left;
    // Starts from the lowest value, so that any piece can raise it. This relies on the numbers of
    // Cut rising from in_plane to split.
    Cut strongest = Cut::in_plane;
    for (const core::PanelVertices& panel : part.panels) {
        const CutPanel piece = cut(panel, level, tolerance);
        strongest = std::max(strongest, piece.cut);
        // A trimmed or whole piece has one panel, a split one has two; pieces that are gone or in
        // the plane leave none.
        if (piece.cut >= Cut::kept) left.push_back(piece.first);
        if (piece.cut == Cut::split) left.push_back(piece.second);
    }
    // While something is left, an earlier cut is remembered: trimmed at the surface and kept at
    // the bed stays trimmed. When nothing is left, the earlier cut no longer matters, and trimmed
    // followed by gone is gone.
    part.cut = strongest <= Cut::gone ? strongest : std::max(strongest, part.cut);
    part.panels = std::move(left);
}

WetPart wet_part(const core::PanelVertices& panel, const Liquid& liquid) {
    WetPart part{.panels = {panel}};
    if (liquid.level) cut_all(part, CUTPAN, *liquid.level);
    // The bed is skipped once nothing is left. An empty list would come out of cut_all as
    // in_plane, and a panel that is merely dry would be reported as an error at sea.
    if (liquid.bed && !part.panels.empty()) cut_all(part, SBDPAN, *liquid.bed);
    return part;
}

/// One walk through a model.
class Generator {
public:
    Generator(int body, const Liquid& liquid, std::vector<BasicPanel>& panels, ElementCounts& counts, Findings& found)
        : body_(body), liquid_(liquid), panels_(panels), counts_(counts), found_(found) {}

    void run() {
        // The load case is a setting of the model in hand and decides which faces are marked. It
        // is put back after the walk, so that the caller finds its own again.
        const int load_case = interfacefile::GEOLLC();
        interfacefile::GEOLLC(liquid_.load_case);
        for (int type = 1; type <= interfacefile::GEOCSE() && !full_; ++type) take_type(type);
        interfacefile::GEOLLC(load_case);
        // The counts of this walk are added only here, as the limits on printed lines and the
        // closing comments need them apart from those of other bodies.
        found_.model_errors += errors_;
        found_.warnings += warnings_;
        if (full_) {
            report_too_many_panels(found_);
            // Empties the whole list, with the panels of earlier bodies as well, and not just
            // those of this walk.
            panels_.clear();
        }
    }

private:
    int body_;
    const Liquid& liquid_;
    std::vector<BasicPanel>& panels_;
    ElementCounts& counts_;
    Findings& found_;
    int errors_ = 0, warnings_ = 0;
    bool full_ = false;  ///< no room for more panels

    void take_type(int type) {
        // A copy, against which comment_on_type sees what this type alone has changed.
        const ElementCounts before = counts_;
        const interfacefile::SuperelementType superelement = interfacefile::GEOSEL(type);
        PanelSource source{.superelement = superelement.number};
        // A missing file is told only in the walk for the sea; a walk for a tank passes over it in
        // silence.
        if (superelement.missing && liquid_.is_sea()) {
            ++warnings_;
            Comment{source, 0, 0, "  **"}.print("  WARNING: ITS FILE CAN'T BE READ, ITS PANELS ARE MISSING");
        }
        for (int occurrence = 1; occurrence <= superelement.occurrences && !full_; ++occurrence) {
            source.occurrence = occurrence;
            // Every occurrence counts anew: 3 occurrences of a type with 200 elements add 600.
            counts_.elements += superelement.elements;
            // Has to come before GEOTRA, which takes no argument and speaks of the occurrence
            // chosen here.
            interfacefile::GEOCUR(type, occurrence);
            const numerics::RotationAngles turned = numerics::ROTANG(interfacefile::GEOTRA(), 1, 0.001f, 0.01f);
            if (turned.status.failed()) {
                ++errors_;
                empty_lines(1);
                title("*** ERROR IN PANEL MODEL: ERROR RETURN FROM 'DECODT' FOR SUP. ELE. TYPE" +
                      number(source.superelement, 5) + " OCC. NO." + number(occurrence, 5) +
                      ", IERR=" + number(turned.status.code));
                // Without knowing whether the occurrence is mirrored, the direction of its normals
                // would be open, so all its elements are left out.
                continue;
            }
            for (int element = 1; element <= superelement.elements && !full_; ++element)
                take_element(element, turned.reflection, source);
        }
        comment_on_type(superelement.number, before);
    }

    void take_element(int number, bool mirrored, PanelSource source) {
        const int code = interfacefile::GEOBEU(number);
        // No face of the element is marked under this load case, so it is passed over uncounted.
        if (code == 0) return;
        const interfacefile::Element element = interfacefile::GEOELE(number);
        source.element = element.external_number;
        const int type = std::abs(element.type);
        interfacefile::MarkedFaces faces;
        if (interfacefile::LOACON(type, element.nodes, code, faces).failed()) {
            // An unknown type is no error: it is counted, and listed only with the dump option.
            ++counts_.unrecognised;
            if (LOGCOM(Option::dump)) Comment{source, 0, type}.print("  UNRECOGNICED ELEMENT TYPE");
            return;
        }
        // The element is marked, and yet no face came of it; the two contradict each other.
        if (faces.count == 0) error({source, 0, type, " ***"}, "  ERROR IN SIDE INFORMATION");
        for (const interfacefile::ElementFace& face : faces) take_face(face, mirrored, source, type);
    }

    void take_face(const interfacefile::ElementFace& face, bool mirrored, const PanelSource& source, int type) {
        core::PanelVertices panel;
        // A face with three corners has either no fourth node or the third once more. In both
        // cases the third is repeated in the panel, as the cuts expect.
        const bool triangle = face.corner[3] == 0 || face.corner[3] == face.corner[2];
        for (int i = 0; i < 4; ++i) {
            const int node = i == 3 && triangle ? face.corner[2] : face.corner[i];
            panel[i] = (1 / REACOM(Real::length)) * TRFBOD(body_, Model::panels, interfacefile::GEONOD(node).at);
        }
        // Turns the ring 0 1 2 3 into 1 0 3 2, which is the same ring run backwards. Swapping in
        // pairs keeps a triangle's repeated corner in the last two places; 3 2 1 0 would bring it
        // to the front.
        if (mirrored) panel = {panel[1], panel[0], panel[3], panel[2]};

        const WetPart wet = wet_part(panel, liquid_);
        // A horizontal face in the surface is an error at sea, but in a tank it is just dry and
        // counted in_level too. Either way wet.panels is empty and nothing is added.
        if (wet.cut == Cut::in_plane && liquid_.is_sea()) {
            ++counts_.erroneous;
            error({source, 0, type, " ***"},
                  "  ERROR: ELEMENT IS AT THE STILL WATER LINE OR AT THE SEA BED AND HORIZONTAL .");
        } else if (wet.cut <= Cut::gone) {
            ++counts_.dry;
            if (wet.cut == Cut::in_plane) ++counts_.in_level;
        }
        // The number, from 1, that the first piece will bear; it must be taken before the pieces
        // are added.
        const int first = int(panels_.size()) + 1;
        for (const core::PanelVertices& part : wet.panels) add({part, source, triangle ? 3 : 4});
        if (!full_) comment_on_cut(wet, source, first);
    }

    void add(const BasicPanel& panel) {
        // The list may hold exactly most_panels; only a panel beyond that sets full_, which ends
        // the loops over types, occurrences and elements.
        if (panels_.size() == most_panels) full_ = true;
        if (full_) return;
        panels_.push_back(panel);
        for (int i = 0; i < 4; ++i) {
            const Vec3& vertex = panel.vertices[i];
            const bool behind_y = liquid_.isy == core::MirrorPlane::symmetry && vertex[1] < -tolerance,
                       behind_x = liquid_.isx == core::MirrorPlane::symmetry && vertex[0] < -tolerance;
            // A vertex behind a plane brings a warning only: the panel stays in the list as it is.
            if (!behind_y && !behind_x) continue;
            if (++warnings_ <= most_listed)
                Comment{panel.source, int(panels_.size()), 0, "  **"}.print("  WARNING: NODE" + number(i + 1, 2) +
                                                                            " IS ON NEGATIVE SIDE OF SYMMETRY PLANE");
        }
    }

    void error(const Comment& comment, std::string_view text) {
        if (++errors_ <= most_listed) comment.print(text);
    }

    void comment_on_cut(const WetPart& wet, const PanelSource& source, int first) {
        if (wet.cut < Cut::trimmed) return;
        const bool split = wet.panels.size() > 1;
        // Counts panels here, not faces: one face cut in two adds 2. A face split by one plane
        // that loses a piece to the other has a single panel left and counts as modified.
        if (split)
            counts_.split += int(wet.panels.size());
        else
            ++counts_.modified;
        if (!LOGCOM(Option::print_models)) return;
        Comment{source, first}.print("  ORIGINAL ELEMENT IS MODIFIED");
        // Its zeros leave the columns of the element blank, so that the further pieces read as a
        // continuation of the line above.
        const PanelSource same;
        for (std::size_t i = 1; i < wet.panels.size(); ++i) Comment{same, first + int(i)}.print("  AND SPLIT");
    }

    void comment_on_type(int superelement, const ElementCounts& before) {
        const PanelSource source{.superelement = superelement};
        // These counts run over the whole walk, while `uncut` looks at this type alone.
        const bool sound = errors_ == 0 && warnings_ == 0;
        const bool uncut = counts_.modified == before.modified && counts_.split == before.split &&
                           counts_.erroneous == before.erroneous;
        if (LOGCOM(Option::splash_zone) && sound)
            Comment{source}.print("  NO ERRORS OR WARNINGS DETECTED");
        else if (LOGCOM(Option::print_models) && sound && uncut &&
                 (!LOGCOM(Option::dump) || counts_.unrecognised == before.unrecognised))
            Comment{source}.print("  NO COMMENTS");
    }
};

}  // namespace

void print_comment_heading(std::string_view text) {
    print_file().write("(5X,A)", text);
    // The columns end at 12, 22, 32, 40 and 49, which are the sums of the widths in
    // Comment::print. Change them together.
    print_lines({"      SUPER-    SUPER-  EXTERNAL   PANEL  ELEMENT  COMMENT -",
                 "     ELEMENT   ELEMENT   ELEMENT   INDEX     TYPE",
                 "      NUMBER     INDEX    NUMBER           NUMBER"});
}

void panels_on_marked_faces(int body, const Liquid& liquid, std::vector<BasicPanel>& panels, ElementCounts& counts,
                            Findings& found) {
    // The generator lives for this call alone, so each body or tank has its own nine lines of
    // errors and of warnings.
    Generator(body, liquid, panels, counts, found).run();
}

Status panels_from_elements(PanelModel& model, PanelBody& body, int number_of_body, Findings& found) {
    title("    THE FOLLOWING INPUT INTERFACE FILES FOR THE PANEL MODEL OF BODY" + number(number_of_body, 3) +
          " ARE READ:");
    // Brings the body's model in hand, on which GEOCSE and the walk below then work.
    if (Status s = GMX9K4(number_of_body, Model::panels); !s.done()) return s;
    print_comment_heading("COMMENTS ON DATA READ FROM THESE INPUT INTERFACE FILES ARE LISTED BELOW:");

    // Still water is at z = 0 in global axes. With the body's origin at z = -5 and L = 100 the
    // level is 0.05 in its own axes.
    const real L = REACOM(Real::length), level = -TRFGLB(number_of_body, {})[2] / L;
    Liquid sea{.level = level, .bed = {}, .isx = body.isx, .isy = body.isy};
    // Without this option there is no bed and nothing is cut there. With a level of 0.05, a depth
    // of 200 and L = 100 it lies at -1.95.
    if (LOGCOM(Option::sea_bed)) sea.bed = level - REACOM(Real::depth) / L;
    body.superelements = interfacefile::GEOCSE();
    panels_on_marked_faces(number_of_body, sea, model.panels, body.elements, found);
    // The list holds the earlier bodies too: with 700 panels in all and `first` at 400, this body
    // has 300.
    body.count = int(model.panels.size()) - body.first;
    return {};
}

}  // namespace korva
