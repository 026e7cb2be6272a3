// Sections 4.7, 4.8 and 4.8b: what each cut carries, in still water and in each wave.
#include <array>
#include <string>
#include <vector>

#include "datamanager/results/results.h"
#include "frame/messages.h"
#include "korva/results/chapter.h"
#include "korva/results/complex_columns.h"
#include "korva/sections/sectional_loads.h"
#include "korva/store/options.h"
#include "korva/store/report.h"
#include "korva/store/run_data.h"

namespace korva {

namespace {

// Taken by int(model) - 1, so the order must be that of SectionModel, which counts from 1.
constexpr std::string_view names[] = {"PANEL MODEL", "MORISON MODEL", "COMPOSITE MODEL"};

void print_heading(std::string_view text) {
    const std::string dashes(text.size(), '-');
    frame::issue({" ", dashes, text, dashes, " "});
}

/// The cuts of a model. Their loads go by the place in this list, from 1.
Status read_numbers(std::span<const int> sections, std::vector<int>& numbers) {
    // Adds to the list in the order of the keys, and the caller passes it empty. So numbers[k - 1]
    // is the number that the user gave to the section whose loads have the key k.
    for (int key : sections) {
        std::array<real, section::words> record;
        if (Status s = PGHYD(Get::record, Record::sections, {key}, record); s.failed()) return s;
        numbers.push_back(datamanager::whole(record[section::number]));
    }
    return {};
}

void print_number(int number) {
    empty_lines(1);
    print_file().write("(A,I4)", "     SECTION NUMBER   ", number);
    print_file().write("(A)", "     ---------------------");
}

// Still water ---------------------------------------------------------------------------------------------------------

struct StillLoads {
    // The first holds the forces of moorings as well, as the heading of its column says.
    Vec6 buoyancy, gravity;
    Vec6 total() const { return buoyancy + gravity; }
};

Status read_still(Record type, int place, StillLoads& loads) {
    // The two shares are separate records under the same place; if the first fails, the second
    // isn't read.
    if (Status s = PGHYD(Get::record, type, {place, section_load::buoyancy}, loads.buoyancy.values()); s.failed())
        return s;
    return PGHYD(Get::record, type, {place, section_load::gravity}, loads.gravity.values());
}

// Serves for two kinds of columns: buoyancy against gravity in one model, or the totals of panels
// against those of members. The third column is the sum of the other two, and the heading that
// comes in `columns` has to fit what is passed.
void print_sum(int number, std::string_view columns, const Vec6& a, const Vec6& b) {
    print_number(number);
    empty_lines(1);
    print_file().write("(A)", columns);
    for (int d = 0; d < 6; ++d)
        print_file().write("(A,I1,A,2(1PE16.4),4X,1PE16.4)", "    -F", d + 1, "-  ", a[d], b[d], a[d] + b[d]);
}

Status print_still(SectionModel model, std::span<const int> numbers) {
    print_heading(model == SectionModel::composite
                      ? "STILLWATER SECTIONAL LOADS ON COMPOSITE MODEL:"
                      : "STILLWATER SECTIONAL LOADS ON THE " + std::string(names[int(model) - 1]) + ":");
    // k is the key of the loads, numbers[k - 1] only what is printed for the section.
    for (int k = 1; k <= int(numbers.size()); ++k) {
        StillLoads panels, members;
        // The composite model passes both tests and reads both records; the two others read their
        // own.
        if (model != SectionModel::morison)
            if (Status s = read_still(Record::static_panel_sections, k, panels); s.failed()) return s;
        if (model != SectionModel::panels)
            if (Status s = read_still(Record::static_morison_sections, k, members); s.failed()) return s;
        if (model == SectionModel::morison && LOGCOM(Option::dual_model)) {
            StillLoads hull;  // the weight that isn't in the members stands with the panels, and the liquid of tanks
            if (Status s = read_still(Record::static_panel_sections, k, hull); s.failed()) return s;
            // In a dual model the gravity loads of the hull are added to those of the members in
            // any case.
            members.gravity += hull.gravity;
            // The buoyancy of the hull is added only where hull_loads_sections() is false, the
            // same condition under which the wave loads take in its pressures.
            if (!hull_loads_sections()) members.buoyancy += hull.buoyancy;
        }
        if (model == SectionModel::composite) {
            // Here the columns are the models, so buoyancy and gravity are added up within each of
            // them first.
            print_sum(numbers[k - 1], "              PANEL MODEL        MORISON MODEL    TOTAL LOADS", panels.total(),
                      members.total());
        } else {
            const StillLoads& own = model == SectionModel::panels ? panels : members;
            print_sum(numbers[k - 1], "              BUOYANCY+MOORINGS  GRAVITY LOADS    TOTAL LOADS", own.buoyancy,
                      own.gravity);
        }
    }
    return {};
}

// Waves ---------------------------------------------------------------------------------------------------------------

struct WaveLoads {
    Vec6c pressure, total;
};

Status read_wave(SectionModel model, bool with_motions, const Page& page, int place, WaveLoads& loads) {
    // Reads one share of the load in this wave and heading and adds it to a sum. Pressure goes
    // into a sum of its own, because it may be printed beside the total.
    const auto add = [&](Record type, int which, Vec6c& sum) {
        Vec6c load;
        const Status status = PGHYD(Get::record, type, {page.wave, page.heading, place, which}, reals(load));
        sum += load;
        return status;
    };
    loads = {};
    // Sections of panels have pressures as a matter of course; for the other models they count if
    // hull_loads_sections() is false.
    if (model != SectionModel::morison || !hull_loads_sections())
        if (Status s = add(Record::panel_section_loads, section_load::pressure, loads.pressure); s.failed()) return s;
    // The total starts from the pressure, so this has to stand behind the pressure and in front of
    // the inertia and the members.
    loads.total = loads.pressure;
    // The inertia of members that carry the loads of panels stands with the panels.
    if (with_motions && (model != SectionModel::morison || LOGCOM(Option::dual_model)))
        if (Status s = add(Record::panel_section_loads, section_load::inertia, loads.total); s.failed()) return s;
    // Loads on members go into the total alone and are left out for the panel model.
    return model == SectionModel::panels ? Status{}
                                         : add(Record::morison_section_loads, section_load::all, loads.total);
}

void print_pressure_and_total(const WaveLoads& loads) {
    records::File& print = print_file();
    empty_lines(1);
    print.write("(A)", "              PRESSURE LOADS                      PRESSURE+INERTIA LOADS");
    print.write("(A,A)", "              REAL PART       IMAGINARY PART      REAL PART",
                "       IMAGINARY PART      ABSOLUTE VALUE  PHASE (DEGREES)");
    empty_lines(1);
    std::vector<real> columns;
    for (int d = 0; d < 6; ++d) {
        // Two columns of pressure come first; add_amplitude puts real part, imaginary part,
        // absolute value and phase of the total behind them. These six are what the format below
        // takes.
        columns = {loads.pressure[d].real(), loads.pressure[d].imag()};
        add_amplitude(loads.total[d], columns);
        print.write("(A,I1,A,2(1PE16.4),4X,2(1PE16.4),4X,1PE16.4,0PF12.2)", "    -F", d + 1, "-  ", columns);
    }
}

void print_total(const WaveLoads& loads) {
    records::File& print = print_file();
    empty_lines(1);
    print.write("(A,A)", "              REAL PART       IMAGINARY PART      ", "ABSOLUTE VALUE  PHASE (DEGREES)    ");
    empty_lines(1);
    std::vector<real> columns;
    for (int d = 0; d < 6; ++d) {
        // add_amplitude adds to the end, so without this a row would begin with the values of the
        // row before.
        columns.clear();
        add_amplitude(loads.total[d], columns);
        print.write("(A,I1,A,2(1PE16.4),4X,1PE16.4,0PF12.2)", "    -F", d + 1, "-  ", columns);
    }
}

Status print_sections(Page& page, SectionModel model, bool with_motions, std::span<const int> numbers) {
    // Without motions the total of the panels is their pressure, and a second set of columns would
    // repeat it.
    const bool two_columns = model == SectionModel::panels && with_motions;
    for (int k = 1; k <= int(numbers.size()); ++k) {
        if (page.lines > lines_per_page - 15) PRHEAD(page, page.theory);
        print_number(numbers[k - 1]);
        WaveLoads loads;
        if (Status s = read_wave(model, with_motions, page, k, loads); s.failed()) return s;
        (two_columns ? print_pressure_and_total : print_total)(loads);
        // Keeps the count for the test above in step with the table just printed; a table that
        // grows needs a larger number here.
        page.lines += two_columns ? 14 : 12;
    }
    return {};
}

Status print_waves(Page& page, SectionModel model, bool with_motions, std::span<const int> numbers) {
    print_heading("DYNAMIC SECTIONAL LOADS ON THE " + std::string(names[int(model) - 1]) + ":");
    // Without any wave that the panel model has solved, its sections have the loads of motions alone.
    const bool solved_only = model == SectionModel::panels && INTCOM(Integer::solved_periods) > 0;
    const bool dual = model == SectionModel::morison && LOGCOM(Option::dual_model);
    // The loads are printed wave by wave within each heading, with all sections of one case
    // together.
    return each_heading(page, solved_only ? Waves::solved : Waves::all, [&] {
        // In a dual model the theory changes from wave to wave: potential where the panel model
        // has solved the wave, Morison elsewhere. It has to be set before PRHEAD, which puts it in
        // the page header, and holds for the further pages of the same wave.
        if (dual) page.theory = has_panel_results(page.wave) ? DualTheory::potential : DualTheory::morison;
        PRHEAD(page, page.theory);
        return print_sections(page, model, with_motions, numbers);
    });
}

}  // namespace

Status PRSECT(Page& page, SectionModel model) {
    const Trace trace("PRSECT");
    const bool panels = model == SectionModel::panels;
    // The panel model asks whether motions are wanted, the other models whether they are solved
    // for.
    const bool with_motions = LOGCOM(panels ? Option::motions_wanted : Option::solve_motions);
    std::vector<int> numbers;
    // The composite model goes by the list of the members.
    Status status = read_numbers(IARCOM(panels ? IntegerRow::panel_sections : IntegerRow::morison_sections), numbers);
    // Each step runs only if the one before it is done. A positive status ends the printing as
    // well but isn't handed on as an error; a negative one goes back through called_from with the
    // name of this routine.
    if (status.done()) status = print_still(model, numbers);
    if (status.done()) status = print_waves(page, model, with_motions, numbers);
    return status.failed() ? frame::called_from("PRSECT", status) : Status{};
}

Status print_section_loads(Page& page, SectionModel model) {
    // Chosen by the model as the names are. The page has just one whole number for the section, so
    // 4.8 and 4.8b both go by 8.
    constexpr std::string_view number[] = {"4.7", "4.8", "4.8b"};
    begin_section(
        page, model == SectionModel::panels ? 7 : 8,
        std::string(number[int(model) - 1]) + " SECTIONAL LOADS ON THE " + std::string(names[int(model) - 1]));
    if (LOGCOM(Option::motions_wanted)) {
        title("    HYDROSTATIC CORRECTION (FLUCTUATING HYDROSTATIC PRESSURE) IS INCLUDED");
        title("    IN THE DYNAMIC LOADS.");
        // The two titles are added to the lines of the page, or the page breaks would come two
        // lines late.
        page.lines += 2;
    }
    return PRSECT(page, model);
}

}  // namespace korva
