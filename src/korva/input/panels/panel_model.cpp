// PANINF: from the models of the bodies to their basic panels. Their geometry and what is stored of them stand in
// panel_records.cpp.
#include "korva/input/panels/panel_model.h"

#include "core/hull/panel_list.h"
#include "frame/messages.h"
#include "korva/input/check_report.h"
#include "korva/input/control/control_records.h"
#include "korva/input/panels/panel_generator.h"
#include "korva/store/body_axes.h"
#include "korva/store/limits.h"
#include "korva/store/options.h"
#include "korva/store/report.h"
#include "korva/store/run_data.h"

namespace korva {

// Copies in the order of the list, so that place i here is panel body.first + i there; `reflect`
// relies on it.
std::vector<core::PanelVertices> PanelModel::vertices_of(const PanelBody& body) const {
    std::vector<core::PanelVertices> vertices;
    for (int i = body.first; i < body.first + body.count; ++i) vertices.push_back(panels[i].vertices);
    return vertices;
}

// Counts and prints only. Emptying the list is left to the callers; GDFINF has added nothing yet
// when it calls this.
void report_too_many_panels(Findings& found) {
    model_error(found, {"*** ERROR IN PANEL MODEL: MAXIMUM NUMBER OF BASIC PANELS EXCEEDED. MAXIMUM IS" +
                            number(most_panels, 6),
                        "    NO PANEL MODEL IS GENERATED."});
}

namespace {

/// No face of the model is marked as wet, or none lies in the water.
void report_no_panels(int body, Findings& found) {
    model_error(found, {"*** ERROR IN PANEL MODEL: NO PANEL ELEMENT IS FOUND FOR BODY NO." + number(body)});
}

/// With several bodies each one is given whole: the mirror images of its panels become panels of their own.
Status reflect(PanelModel& model, PanelBody& body, int number_of_body, Findings& found) {
    std::vector<core::PanelVertices> vertices = model.vertices_of(body);
    const std::size_t given = vertices.size();
    // The images are appended after the given panels, one whole set after another.
    core::REFPAN(vertices, 0, body.isx, body.isy);
    // Tested before anything is added to the model. The list is cleared for all bodies, which
    // tells `generate` to stop.
    if (body.first + vertices.size() > most_panels) {
        report_too_many_panels(found);
        model.panels.clear();
        return {};
    }
    for (std::size_t i = given; i < vertices.size(); ++i) {
        // The remainder finds the panel that an image came from: with 100 given, image 250 belongs
        // to panel 50 of the body. The reference is taken anew each time, since push_back may move
        // the list.
        const BasicPanel& original = model.panels[body.first + i % given];
        model.panels.push_back({vertices[i], original.source, original.corners});
    }
    body.count = int(vertices.size());

    std::array<real, placement::words> record;
    const Keys keys{number_of_body, int(Model::panels)};
    // The record is read first because only its two words of symmetry change; the others must go
    // back as they were.
    if (Status s = PGHYD(Get::record, Record::model_placements, keys, record); !s.done()) return s;
    record[placement::symmetry_x] = real(body.isx);
    record[placement::symmetry_y] = real(body.isy);
    return PGHYD(Put::rewrite, Record::model_placements, keys, record);
}

Status read_symmetry(PanelBody& body, int number_of_body) {
    std::array<real, placement::words> record;
    if (Status s = PGHYD(Get::record, Record::model_placements, {number_of_body, int(Model::panels)}, record);
        !s.done())
        return s;
    // The store holds reals; these are whole numbers and are turned back into the values of
    // core::MirrorPlane.
    body.isx = int(record[placement::symmetry_x]);
    body.isy = int(record[placement::symmetry_y]);
    return {};
}

/// Fills the model; without panels in it there is none, and an error has been counted.
Status generate(PanelModel& model, Findings& found) {
    const int bodies = INTCOM(Integer::bodies);
    const PanelInput source{INTCOM(Integer::panel_input)};
    const bool from_file = source == PanelInput::panel_file || source == PanelInput::with_extra_panels;
    for (int b = 1; b <= bodies; ++b) {
        PanelBody body;
        // Set before the panels are made, as panels_from_elements takes its count from it.
        body.first = int(model.panels.size());
        if (Status s = read_symmetry(body, b); !s.done()) return s;
        const int errors = found.model_errors;
        if (Status s = from_file ? GDFINF(model, body, found) : panels_from_elements(model, body, b, found); !s.done())
            return s;
        // A body without panels is reported only if it brought no other error, so that one cause
        // isn't told twice.
        if (found.model_errors == errors && body.count == 0) report_no_panels(b, found);
        // The limit was passed, or the first body gave nothing. A later body without panels leaves
        // the list filled, and the loop goes on to find further errors.
        if (model.panels.empty()) return {};
        if (bodies > 1)
            if (Status s = reflect(model, body, b, found); !s.done()) return s;
        if (model.panels.empty()) return {};
        // Comes after `reflect`, so that the stored count includes the mirror images.
        model.bodies.push_back(body);
    }
    return {};
}

}  // namespace

Status PANINF(Findings& found) {
    const Trace trace("PANINF");
    PanelModel model;
    Status status = generate(model, found);
    // 1 tells that there is no model although no step broke off. TRFHRU is then skipped, as
    // nothing has been stored for it.
    if (status.done()) status = model.panels.empty() ? Status{1} : HYDGEO(model, found);
    if (status.done()) status = TRFHRU();
    return status.failed() ? frame::called_from(" PANINF", status) : status;
}

}  // namespace korva
