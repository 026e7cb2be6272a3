// The records of sections: where they cut, what they carry, and the causes of that.
#include <algorithm>
#include <cmath>

#include "korva/results/result_records.h"
#include "korva/sections/sectional_loads.h"
#include "korva/store/body_axes.h"
#include "korva/store/options.h"
#include "korva/store/run_data.h"
#include "korva/store/scaling.h"
#include "numerics/rigid_body.h"

namespace korva {

namespace {

using SectionData = std::array<real, section::words>;

/// Writes a section in the axes of the input, where its normal is one of them.
Status write_section(int body, int place, const SectionData& data) {
    // The point is a place and goes through TRFIN1; the normal is a direction and is merely
    // turned.
    const Vec3 point = TRFIN1(vector_at(data, section::point));
    const Vec3 given = turn_to_input(Model::panels, vector_at(data, section::normal));
    Vec3 cut, normal;
    for (int i = 0; i < 3; ++i) {
        // Turning leaves rounding errors, so components are compared as whole numbers. A normal of
        // (0, -0.9998, 0) gives -1 for the second axis: the cut takes the second coordinate of the
        // point, and the normal gets exactly -1 there.
        const int direction = int(std::lround(given[i]));
        if (std::abs(direction) != 1) continue;
        cut[i] = point[i];
        normal[i] = real(direction);
    }
    // Two words and three vectors make 11 values; with body, place and the length itself the
    // record has 14 words.
    std::vector<real> values{1, data[section::number]};
    for (const Vec3& v : {cut, normal, point}) values.insert(values.end(), v.a.begin(), v.a.end());
    return write_record("WSECTION", {body, place}, values);
}

/// The load in a section: panels and members, each as far as the run has them.
Status section_load(const ResultCase& at, int place, Vec6c& load) {
    const bool panels = LOGCOM(Option::panel_sections), members = LOGCOM(Option::morison_sections),
               dual = LOGCOM(Option::dual_model);
    const bool motions = LOGCOM(Option::solve_motions) || LOGCOM(Option::prescribed_motions);
    // What makes up the load, and when. Pressures on panels count if the panels have sections
    // outside a dual model, or if hull_loads_sections() is false. Inertia needs motions, and in a
    // dual model it is read from the panel records for sections of members too. Loads on members
    // come as one share.
    const struct {
        bool wanted;
        Record type;
        int part;
    } parts[] = {{(panels && !dual) || !hull_loads_sections(), Record::panel_section_loads, section_load::pressure},
                 {motions && (panels || (members && dual)), Record::panel_section_loads, section_load::inertia},
                 {members, Record::morison_section_loads, section_load::all}};
    // The shares are added to it, so what the caller had in it must go first.
    load = {};
    for (const auto& part : parts) {
        if (!part.wanted) continue;
        Vec6c share;
        // A share that is wanted has to be there: a record that can't be found is a failure, not a
        // load of zero.
        if (!PGHYD(Get::record, part.type, {at.wave, at.heading, place, part.part}, reals(share)).done())
            return result_failure::store;
        load += share;
    }
    return {};
}

int bodies() { return INTCOM(Integer::bodies); }

// Copies the row, so that the list can be chosen and replaced by its caller.
std::vector<int> listed(IntegerRow row) {
    const std::span<const int> sections = IARCOM(row);
    return {sections.begin(), sections.end()};
}

// Loads are referred to by body, place of the section and number of the case. Two bodies, 3
// sections and 10 cases give a table of the sizes 2, 3, 10.
Status make_load_table(std::string_view group, int sections) {
    return make_table(group, {bodies(), sections, int(all_cases().size())});
}

/// The keys of the loads hold no body: each one has them all.
Status write_section_loads(int sections) {
    if (Status s = make_load_table("W1SFORCE", sections); !s.done()) return s;
    const Factors factors = RWDIMF(Units::store, Units::dimensional, Quantity::force);
    for (const ResultCase& at : all_cases())
        for (int place = 1; place <= sections; ++place) {
            Vec6c load;
            if (Status s = section_load(at, place, load); !s.done()) return s;
            load = scaled(load, factors);
            // The scaled load is the same for all bodies; only the first reference of the record
            // changes.
            for (int body = 1; body <= bodies(); ++body)
                if (Status s = write_record("W1SFORCE", {body, place, at.number(), 1}, reals(load)); !s.done())
                    return s;
        }
    return {};
}

}  // namespace

Status write_sections() {
    std::vector<int> sections;
    // If both models have sections, the list of the panels replaces that of the members. The loads
    // of both are then read by place in this one list.
    if (LOGCOM(Option::morison_sections)) sections = listed(IntegerRow::morison_sections);
    if (LOGCOM(Option::panel_sections)) sections = listed(IntegerRow::panel_sections);
    // A run without sections is complete without these groups, not even their tables are made.
    if (sections.empty()) return {};
    const int count = int(sections.size());
    if (Status s = make_table("WSECTION", {bodies(), count}); !s.done()) return s;
    // The store has a section under its key, the result file under its place in the list. With the
    // keys 4 and 7, place 2 reads section 7 and is written as 2.
    for (int place = 1; place <= count; ++place) {
        SectionData data;
        if (!PGHYD(Get::record, Record::sections, {sections[place - 1]}, data).done()) return result_failure::store;
        for (int body = 1; body <= bodies(); ++body)
            if (Status s = write_section(body, place, data); !s.done()) return s;
    }
    return write_section_loads(count);
}

// Loads split by their cause ------------------------------------------------------------------------------------------

namespace {

Status write_section_forces(int sections) {
    if (Status s = make_load_table("W1SEXFRC", sections); !s.done()) return s;
    const Factors factors = RWDIMF(Units::store, Units::dimensional, Quantity::force);
    for (const ResultCase& at : all_cases()) {
        // Waves that the panel model hasn't solved have no split forces. The table still has room
        // for them, so the numbers of the other cases stay those of W1SFORCE.
        if (!has_panel_results(at.wave)) continue;
        for (int place = 1; place <= sections; ++place) {
            Vec6c force;
            if (!PGHYD(Get::record, Record::section_forces, {at.wave, at.heading, place}, reals(force)).done())
                return result_failure::store;
            force = scaled(force, factors);
            for (int body = 1; body <= bodies(); ++body)
                if (Status s = write_record("W1SEXFRC", {body, place, at.number(), 1}, reals(force)); !s.done())
                    return s;
        }
    }
    return {};
}

/// The mass on one side of a section, as added mass: motions about the origin of the body, forces about the section.
Status mass_beside(int place, Mat6& matrix) {
    SectionData data;
    if (!PGHYD(Get::record, Record::sections, {place}, data).done()) return result_failure::store;
    std::copy_n(&data[section::mass], 36, matrix.a.begin());
    // The matrix is still in the units of the store here, so the point is divided by the length to
    // suit it. The caller scales the result afterwards.
    const Vec3 at = (1 / REACOM(Real::length)) * vector_at(data, section::point);
    // The last three components are zero, as the axes are shifted and not turned.
    const Vec6 position{{at[0], at[1], at[2], 0, 0, 0}};
    matrix = numerics::BODTR6(position, matrix);
    return {};
}

/// Writes matrix after matrix; they are numbered as they come.
class SectionMatrices {
public:
    /// Those of a section, for a pair of bodies.
    Status write(int column, int row, int place) {
        // put() takes the references from here, so this has to be set before the first matrix goes
        // out.
        section_ = {column, row, place};
        Mat6 matrix;
        if (Status s = mass_beside(place, matrix); !s.done()) return s;
        const Factors masses = RWDIMF(Units::store, Units::dimensional, Quantity::added_mass),
                      dampings = RWDIMF(Units::store, Units::dimensional, Quantity::damping);
        // The mass belongs to no wave and is written once per section, under wave 0.
        if (Status s = put(0, MatrixKind::mass, scaled(matrix, masses)); !s.done()) return s;
        for (int wave = 1; wave <= int(ARRCOM(RealRow::frequencies).size()); ++wave) {
            if (!has_panel_results(wave)) continue;
            const Keys keys{wave, column, row, place};
            // The one matrix is used again for each record: it must be written before the next
            // read overwrites it.
            if (!PGHYD(Get::record, Record::section_added_mass, keys, matrix.values()).done())
                return result_failure::store;
            if (Status s = put(wave, MatrixKind::added_mass, scaled(matrix, masses)); !s.done()) return s;
            if (!PGHYD(Get::record, Record::section_damping, keys, matrix.values()).done())
                return result_failure::store;
            if (Status s = put(wave, MatrixKind::potential_damping, scaled(matrix, dampings)); !s.done()) return s;
        }
        return {};
    }

private:
    // Runs on from section to section, so one object has to write them all. With 3 solved waves a
    // section has 1 + 2 * 3 = 7 matrices: the first gets the numbers 1 to 7, the second 8 to 14.
    int number_ = 0;
    std::array<int, 3> section_{};  ///< column, row, place

    Status put(int wave, MatrixKind kind, const Mat6& matrix) {
        const auto& [column, row, place] = section_;
        // Six numbers, 36 values and the length make 43 words.
        return write_record("W1SMATRX", {++number_, column, row, place, wave, int(kind)}, matrix.values());
    }
};

}  // namespace

Status write_section_parts() {
    const int sections = int(IARCOM(IntegerRow::panel_sections).size());
    // The split needs sections of the panel model; those of members don't count here.
    if (!LOGCOM(Option::section_matrices) || sections == 0) return {};
    if (Status s = write_section_forces(sections); !s.done()) return s;
    SectionMatrices matrices;
    // The place changes fastest, then the row, then the column; the running numbers of the
    // matrices follow this order.
    for (int i = 1; i <= bodies(); ++i)
        for (int j = 1; j <= bodies(); ++j)
            for (int place = 1; place <= sections; ++place)
                if (Status s = matrices.write(i, j, place); !s.done()) return s;
    return {};
}

}  // namespace korva
