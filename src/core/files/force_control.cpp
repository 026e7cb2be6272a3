/*
 * Writes a force control file from top to bottom, and a matrix with a title to a file of its own.
 * The form decides the middle part: above 1 come density, centres of gravity and three external
 * matrices, otherwise the gyration data of each body. What follows the bodies is written alike in
 * all forms.
 */
#include "core/files/force_control.h"

#include "core/files/work_files.h"

namespace core {

namespace {

/// Nine digits: stiff springs between bodies leave little of fewer.
void write_matrix(records::File& file, const Matrix<real>& matrix) {
    std::vector<real> row(std::size_t(matrix.cols()));
    for (std::int64_t i = 0; i < matrix.rows(); ++i) {
        for (std::int64_t j = 0; j < matrix.cols(); ++j) row[j] = matrix(i, j);
        file.write("(1P,6E16.8)", row);
    }
}

void write_gyration(records::File& file, const std::vector<ForceControl::Body>& bodies) {
    for (const ForceControl::Body& body : bodies) {
        file.write(body.gravity_centre[2]);
        for (int i = 0; i < 3; ++i) file.write(body.gyration(i, 0), body.gyration(i, 1), body.gyration(i, 2));
    }
}

void write_external(records::File& file, const ForceControl::External& external) {
    file.write(external.matrix ? 1 : 0);
    // A file name without a matrix is dropped: the 0 stands alone.
    if (!external.matrix) return;
    // With a name, the numbers don't go in here; the caller has to fill the named file through
    // write_matrix_file.
    if (external.file.empty())
        write_matrix(file, *external.matrix);
    else
        file.write("(A)", external.file);
}

}  // namespace

void write_force_control(records::File& file, const ForceControl& c) {
    file.write("(A)", c.title);
    if (c.form > 1) file.write(c.form);
    const std::span options(c.options.value);
    // Nine and seven make up the 16 options, none twice.
    file.write(options.first(9));
    file.write(options.last(7));
    if (c.form > 1) {
        file.write(c.density);
        for (const ForceControl::Body& body : c.bodies) file.write(body.gravity_centre);
        for (const ForceControl::External* external : {&c.mass, &c.damping, &c.stiffness})
            write_external(file, *external);
    } else {
        write_gyration(file, c.bodies);
    }
    write_list(file, c.headings);
    // The count is written even when it is 0.
    file.write(int(c.field_points.size()));
    for (const Vec3& point : c.field_points) file.write(point);
}

void write_matrix_file(records::File& file, const std::string& title, const Matrix<real>& matrix) {
    file.write("(A)", title);
    write_matrix(file, matrix);
}

}  // namespace core
