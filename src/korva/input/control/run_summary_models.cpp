// The run summary of matrices that the user gives, models and tolerances.
#include <algorithm>

#include "korva/input/control/control_records.h"
#include "korva/input/control/run_summary.h"
#include "korva/store/report.h"

namespace korva {

namespace {

/// How many matrices of a type hold for all waves, and how many for one.
struct MatrixCounts {
    // Reports the matrices, models and tolerances that the user has given, through three entry
    // functions: print_given_matrices, print_models and print_tolerances. The first counts control
    // records by type and words its lines by how many hold for all waves and how many for one. The
    // second goes through the models that are present and ends with a list of those that are
    // absent. Only print_models can count an error, for the symmetry code, and it still prints the
    // rest.
    int for_all, by_wave;
};

MatrixCounts count_matrices(Card card) {
    // Field 2 is 0 in a matrix that holds for all waves. Whatever is not counted here belongs to
    // one wave, so records with 0, 4 and 7 in field 2 give for_all = 1 and by_wave = 2.
    const auto for_all = std::ranges::count_if(controls(card), [](const ControlRecord& m) { return m.whole(2) == 0; });
    return {int(for_all), count(card) - int(for_all)};
}

void print_damping(const ControlData& d) {
    const MatrixCounts damping = count_matrices(Card::HYDDMP);
    const int critical = count(Card::HYDCRDM);
    const bool added = d.damping_mode == 0;  // else they take the place of the computed damping
    if (damping.for_all > 0)
        title(added ? "    AN ADDITIONAL FREQUENCY-INDEPENDENT DAMPING MATRIX IS GIVEN"
                    : "    A FREQUENCY-INDEPENDENT DAMPING MATRIX IS GIVEN");
    if (damping.by_wave > 0)
        title(added ? "    ADDITIONAL FREQUENCY-DEPENDENT DAMPING MATRICES ARE SPECIFIED"
                    : "    FREQUENCY-DEPENDENT DAMPING MATRICES ARE SPECIFIED");
    if (critical > 0) {
        title(added
                  ? "    ADDITIONAL DAMPING MATRICES ARE SPECIFIED BY THE FOLLOWING FRACTIONS OF THE CRITICAL DAMPING:"
                  : "    DAMPING MATRICES ARE SPECIFIED BY THE FOLLOWING FRACTIONS OF THE CRITICAL DAMPING:");
        for (int k = 1; k <= 6; ++k) {
            real fraction = 0;
            // Several HYDCRDM records add up, so 0.02 and 0.03 for the third motion are printed as
            // (3,3)= 0.05. The report numbers the motions from 1, while critical_fraction counts
            // from 0.
            for (const ControlRecord& given : controls(Card::HYDCRDM)) fraction += given(critical_fraction(k - 1));
            print_file().write("(12X,A,I1,A,I1,A,G10.3)", "(", k, ",", k, ")=", fraction);
        }
    }
    // Counts both kinds of damping record, because all of them act together when they replace the
    // computed damping. One HYDDMP and one HYDCRDM make 2 and get the wording for several
    // matrices.
    const int given = critical + count(Card::HYDDMP);
    if (!added && given == 1) title("    THIS DAMPING WILL OVERWRITE ANY OTHER DAMPING MATRIX CALCULATED BY KORVA.");
    if (!added && given > 1)
        title(
            "    THESE DAMPING MATRICES WILL BE ADDED TOGETHER AND WILL OVERWRITE ANY OTHER DAMPING MATRIX CALCULATED "
            "BY KORVA.");
}

}  // namespace

void print_given_matrices(const ControlData& d) {
    empty_lines(3);
    title("    THE ANALYSIS CONTROL DATA CONTAINS THE FOLLOWING USER SPECIFIED MATRICES:");
    title("    " + std::string(73, '-'));
    // Only springs and coupling damping count as additional matrices here. A W1MATRIX record of
    // another kind does not bring up the line below.
    const bool for_bodies = std::ranges::any_of(controls(Card::W1MATRIX), [](const ControlRecord& m) {
        return is_spring(m) || kind_of(m) == GivenMatrix::coupling_damping;
    });
    if (for_bodies) title("    ADDITIONAL RESTORING OR DAMPING MATRICES OF BODIES ARE GIVEN (W1MATRIX)");
    // The flag has to be part of the test, or a run with springs between bodies alone would be
    // told that no matrices are specified right after the line that mentions them.
    if (!for_bodies && count(Card::HYDDMP) + count(Card::HYDREST) + count(Card::HYDCRDM) == 0)
        return title("    NO ADDITIONAL MATRICES ARE SPECIFIED");
    const MatrixCounts restoring = count_matrices(Card::HYDREST);
    // The word FREQUENCY-INDEPENDENT is added only when matrices for single waves are given too
    // and the two have to be told apart.
    if (restoring.for_all > 0)
        title(restoring.by_wave < 1 ? "    AN ADDITIONAL RESTORING MATRIX IS GIVEN"
                                    : "    AN ADDITIONAL FREQUENCY-INDEPENDENT RESTORING MATRIX IS GIVEN");
    if (restoring.by_wave > 0) title("    ADDITIONAL FREQUENCY-DEPENDENT RESTORING MATRICES ARE SPECIFIED");
    print_damping(d);
}

// Models --------------------------------------------------------------------------------------------------------------

namespace {

/// Lines that stand below the text of a model's line.
void below(Lines lines) {
    // The 27 blanks put the text under that of top_number, which has 5 blanks, a label of 20
    // characters, a colon and a blank in front.
    for (std::string_view line : lines) print_file().write("(27X,A)", line);
}

void print_symmetry(int IS) {
    // There is no default, since print_models has already reported a code outside 1 to 4. Such a
    // code prints nothing here.
    switch (IS) {
        case 1:
            return below({"THE MODEL HAS NO PLANES OF SYMMETRY ", "(THE COMPLETE MODEL IS GIVEN AS INPUT)."});
        case 2:
            return below(
                {"THE MODEL HAS THE XZ-PLANE AS PLANE OF SYMMETRY ", "(ONE HALF OF THE MODEL IS GIVEN AS INPUT). "});
        case 3:
            return below({"THE MODEL HAS THE XZ- AND THE YZ-PLANE AS PLANES OF SYMMETRY ",
                          "(ONE QUARTER OF THE MODEL IS GIVEN AS INPUT)."});
        case 4:
            return below(
                {"THE MODEL HAS THE YZ-PLANE AS PLANE OF SYMMETRY ", "(ONE HALF OF THE MODEL IS GIVEN AS INPUT). "});
    }
}

void top_number(std::string_view text, int top) { print_file().write("(5X,A,I5)", text, top); }

void print_panel_model(const ControlData& d) {
    if (d.bodies == 1) {
        // A model read from a file is described by that file, so the super element number is given
        // only when neither kind of file is used.
        if (d.panel_input == PanelInput::panel_file)
            title("    THE PANEL MODEL IS READ FROM A HOLTA GDF FILE");
        else if (d.panel_input == PanelInput::with_extra_panels)
            title("    THE PANEL MODEL IS READ FROM A HOLTA GDF DIPOLE FILE");
        else
            top_number("THE PANEL MODEL     : TOP SUPER ELEMENT NUMBER IS   :", d.panel_top);
        // The symmetry text is for a single body. With several bodies, each has its own super
        // element number and its own line on mirroring instead.
        return print_symmetry(d.IS);
    }
    title("    THE PANEL MODEL     :TOP SUPER ELEMENT NUMBER IS:");
    for (const BodyControl& body : d.body) {
        print_file().write("(58X,I5)", body.panel_top);
        if (body.mirrored) title("    THE MODEL WILL BE MIRRORED ABOUT THE SPECIFIED SYMMETRY PLANES.");
    }
}

void print_free_surface_model() {
    // Needs at least one HYDENVID record, which print_models makes sure of before the call.
    const ControlRecord& surface = controls(Card::HYDENVID).front();
    // Field 3 tells how the surface is given: 1 means a super element with its number in field 4,
    // and 11 means HOLTA format. Other values print nothing.
    if (surface.whole(3) == 1) top_number("THE FREE SURFACE MODEL:  TOP SUPER ELEMENT NUMBER IS:", surface.whole(4));
    if (surface.whole(3) == 11) title("    THE FREE SURFACE MODEL:  REPRESENTED ON HOLTA FORMAT");
}

void print_morison_model(const ControlData& d) {
    top_number("THE MORISON MODEL   : TOP SUPER ELEMENT NUMBER IS   :", d.morison_top);
    // These elements come from korvaB2 records and are on top of those in the super element, so
    // the line is left out when there are none.
    if (const int elements = count(Card::korvaB2); elements > 0)
        below({"IN ADDITION" + number(elements, 5) + " MORISON ELEMENTS ARE DEFINED ON ",
               "THE KORVA DATA INTERFACE FILE FROM HALBIN."});
    // Everything below concerns the dual model. For IS = 1 no symmetry is assumed and only the
    // line on correspondence can follow.
    if (!d.dual) return;
    if (d.IS == 2) below({"THE MORISON PART OF THE DUAL MODEL IS ASSUMED TO BE SYMMETRIC ABOUT XZ-PLANE."});
    if (d.IS == 3)
        below({"THE MORISON PART OF THE DUAL MODEL IS ASSUMED TO BE SYMMETRIC ABOUT THE XZ- AND THE YZ-PLANE. "});
    if (d.IS == 4) below({"THE MORISON PART OF THE DUAL MODEL IS ASSUMED TO BE SYMMETRIC ABOUT YZ-PLANE."});
    if (d.panel_model)
        title("    DUAL MODEL          : CORRESPONDENCE BETWEEN THE MORISON- AND THE PANEL MODEL IS GIVEN.");
}

void print_mass_model(const ControlData& d) {
    switch (d.mass) {
        case MassCode::values:
        case MassCode::matrix:
            return title("    MASS DATA           : GLOBAL MASS MATRIX GIVEN AS DIRECT INPUT.");
        case MassCode::mass_model:
            title("    MASS DATA           : GLOBAL MASS MATRIX IS GENERATED FROM THE MASS MODEL.");
            return below({"TOP SUPER ELEMENT NUMBER IS   :" + number(d.mass_top, 5)});
        case MassCode::morison_model:
            // A distributed mass is mentioned only when IMOT is 1. Otherwise this mass code leaves
            // no line in the report.
            if (d.IMOT == 1)
                title("    MASS DATA           : DISTRIBUTED MASS FORMULATION GIVEN BY THE MORISON MODEL IS USED.");
            return;
        case MassCode::none:
            return;
    }
}

void print_what_is_missing(const ControlData& d) {
    // The flag says that the thing is absent, so callers pass the negated condition. The blank
    // lines are written only together with a text.
    const auto missing = [](bool is, std::string_view text) {
        if (!is) return;
        empty_lines(2);
        title(text);
    };
    missing(!d.panel_model, "    NO PANEL MODEL IS DEFINED.");
    missing(!d.morison_model, "    NO MORISON MODEL IS DEFINED.");
    // Lack of a dual part is worth telling only if both models exist. With one of them absent, a
    // line above has already said so.
    missing(d.panel_model && d.morison_model && !d.dual,
            "    NO DUAL PART OF THE STRUCTURE IS DEFINED. (NO CORRESPONDENCE BETWEEN MORISON- AND PANEL MODEL IS "
            "GIVEN).");
    missing(d.structure_top < 1, "    NO STRUCTURAL ANALYSIS MODEL IS DEFINED.");
    missing(d.mass_top < 1, "    NO MASS MODEL IS DEFINED.");
}

}  // namespace

void print_models(const ControlData& d, CheckCounts& counts) {
    new_page();
    empty_lines(5);
    title("    THE ANALYSIS CONTROL DATA CONTAINS THE FOLLOWING MODEL INFORMATION:");
    title("    " + std::string(67, '-'));
    // Tested even without a panel model. The error does not return, so the models are still
    // listed, only without a sentence on symmetry.
    if (d.IS < 1 || d.IS > 4) {
        empty_lines(2);
        input_error(counts,
                    {"FIELD 5 OF korvaA1:", "SYMMETRY PARAMETER IN ERROR", "('IS' IS LESS THAN 1 OR GREATER THAN 4)"});
    }
    if (d.panel_model) print_panel_model(d);
    // The count is needed besides the second order flag, because print_free_surface_model takes
    // the first record without looking.
    if (d.second_order && count(Card::HYDENVID) > 0) print_free_surface_model();
    if (d.morison_model) print_morison_model(d);
    print_mass_model(d);
    // Numbers below 1 mean that there is no such model. print_what_is_missing tests the opposite,
    // so a run gets exactly one of the two lines, and the two limits must stay alike.
    if (d.structure_top >= 1) {
        top_number("STRUCTURAL MODEL    : TOP SUPER ELEMENT NUMBER IS   :", d.structure_top);
        if (d.ISES == 2) below({"A LOADS INTERFACE FILE IS ALSO WRITTEN FOR THE MORISON MODEL."});
    }
    empty_lines(2);
    print_what_is_missing(d);
}

void print_tolerances(const ControlData& d) {
    // Writes the value first and its explanation below, one line for each entry of meaning, so a
    // long text must be split by the caller.
    const auto tolerance = [](std::string_view name, real value, Lines meaning) {
        print_file().write("(4X,A,F12.4)", name, value);
        empty_lines(1);
        for (std::string_view line : meaning) print_file().write("(4X,A)", line);
    };
    new_page();
    title("   TOLERANCES AND CRITICAL WAVELENGTH:");
    title("   " + std::string(35, '-'));
    tolerance("TOLWL =  ", d.TOLWL,
              {"THE TOLERANCE ON COMPUTED HEIGHT OF THE WATERLINE, IN PERCENT OF THE CHARACTERISTIC LENGTH (L)"});
    // The program stops on this tolerance only when IMOT is 1, and the same holds for TOLCG below.
    // In other runs the value is printed without the remark.
    if (d.IMOT == 1) title("   IF TOLWL IS EXCEEDED THE PROGRAM IS STOPPED");
    tolerance(
        "TOLCG =  ", d.TOLCG,
        {"THE TOLERANCE ON THE HORIZONTAL DISTANCE BETWEEN THE CENTERS OF GRAVITY AND BUOYANCY IN PERCENT OF THE ",
         "CHARACTERISTIC LENGTH (L)"});
    if (d.IMOT == 1) title("   IF TOLCG IS EXCEEDED THE PROGRAM IS STOPPED");
    // The last two tolerances serve to match shell and solid elements with panels, so they are
    // left out when no loads go to shells.
    if (!d.loads_on_shells()) return;
    tolerance(
        "DISTOL=  ", d.DISTOL,
        {"THE TOLERANCE ON POSITION OF SHELL/SOLID STRUCTURAL ELEMENT RELATIVE TO THE PANEL FROM WHICH IT RECEIVES",
         "PRESSURE (IN PERCENT OF THE PANEL AREA). IF THE 25 CLOSEST PANELS ARE NOT WITHIN THIS TOLERANCE THE "
         "ELEMENT ",
         "WILL GET ZERO PRESSURE."});
    tolerance("ANGTOL=  ", d.ANGTOL,
              {"THE TOLERANCE ON THE NORMAL VECTOR OF SHELL/SOLID STRUCTURAL ELEMENT RELATIVE TO THE NORMAL VECTOR OF "
               "THE ",
               "PANEL FROM WHICH IT RECEIVES PRESSURE (IN DEGREES). IF THE 25 CLOSEST PANELS ARE NOT WITHIN THIS "
               "TOLERANCE THE ",
               "ELEMENT WILL GET ZERO PRESSURE."});
}

}  // namespace korva
