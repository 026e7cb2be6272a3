// Reads the force control file (FRC) and those that it names; core/files/force_control.h shows them.
#include <cmath>

#include "core/files/work_files.h"
#include "vizuv/input/input.h"

namespace vizuv {

namespace {

/// A file that is read here. It can complain about itself.
struct Source {
    // Borrowed, not owned: the file must outlive this Source, so callers that open a file here
    // declare the File first.
    records::File& in;
    std::string name{};  ///< empty for the control file

    Status unreadable() const {
        if (name.empty()) return core::failure("Unable to read data in .FRC file");
        return core::failure("Unable to read data in file     " + name);
    }
    Status open() const {
        if (in.open(name, records::Open::read)) return {};
        // The name is filled with blanks to 20 columns for the message; a longer one stays whole,
        // since the width is the larger of the two.
        std::string shown = name;
        shown.resize(std::max<std::size_t>(name.size(), 20), ' ');
        return core::failure(shown + " file cannot be opened");
    }
};

bool read_header(records::File& in, std::string& header) {
    if (!in.line(header)) return false;
    // Titles keep at most 72 characters; a longer header line is cut and the rest dropped.
    header.resize(std::min<std::size_t>(header.size(), 72));
    return true;
}

bool read_name(records::File& in, std::string& name) {
    if (!in.line(name)) return false;
    name = core::LJNAME(name);
    return true;
}

/// What follows the header line: the form, which a file of form 1 lacks, and the options.
bool read_options(records::File& in, int& form, Options& options) {
    // The first number tells the forms apart: in a file of form 1 it is already IOPTN(1), whose
    // legal values are 0 and 1, so anything above 1 must be a form number. A file that goes on
    // with 1 0 1 after its header is thus of form 1.
    if (!in.read(form)) return false;
    if (form <= 1) {  // this was the first option
        form = 1;
        // The number just read belongs to the options, so they are read again from their
        // beginning: back to the start of the file and past the header line. This needs the header
        // to be the first line of the file.
        if (!in.rewind() || !in.skip()) return false;
    }
    return bool(in.read(options.value));
}

/// n x n values, row by row.
bool read_matrix(records::File& in, MatrixView<real> matrix) {
    // Everything is read before the matrix is touched, so a file that ends too early leaves the
    // matrix as it was. For n = 2 the values 1 2 3 4 give matrix(0, 1) = 2 and matrix(1, 0) = 3.
    std::vector<real> values(std::size_t(matrix.rows * matrix.cols));
    if (!core::read_control(in, values)) return false;
    auto value = values.begin();
    for (std::int64_t i = 0; i < matrix.rows; ++i)
        for (std::int64_t j = 0; j < matrix.cols; ++j) matrix(i, j) = *value++;
    return true;
}

// Goes through the control file once, from top to bottom. Results go straight into the caller's
// control and motion, so after a failure these hold whatever was read up to that point.
class ControlReader {
public:
    ControlReader(records::File& file, const core::PotentialRun& model, Control& control, MotionMatrices& motion)
        : file_{file}, model_(model), control_(control), motion_(motion) {}

    // The order is that of the file, and each part begins where the one before it stopped. The
    // options must come first: the form decides how the bodies are read, and later parts check
    // their input against the options.
    Status read() {
        Status status = options();
        if (status.done()) status = bodies();
        if (status.done()) status = headings();
        if (status.done()) status = field_points();
        return status;
    }

private:
    Status options() {
        if (!read_header(file_.in, control_.title)) return file_.unreadable();
        records::unit(core::screen_unit).write("(1X,A)", control_.title);
        if (!read_options(file_.in, control_.form, control_.options)) return file_.unreadable();
        core::warn_of_rest(file_.in);
        // Form 1 has no density, and needs none: MASSRG takes the mass of a body from its
        // displaced volume.
        if (control_.form > 1 && !core::read_control(file_.in, control_.density)) return file_.unreadable();
        return {};
    }

    Status bodies() {
        const std::size_t count = model_.bodies.size();
        control_.bodies.assign(count, {});
        if (control_.form == 2) return all_matrices();
        // Higher forms carry no data of the bodies, so the reader goes on with the headings, and
        // the bodies keep their defaults.
        if (control_.form > 3) return {};
        for (std::size_t body = 0; body < count; ++body) {
            const Status status = control_.form == 1 ? gyration(file_, body) : body_file(body);
            if (!status.done()) return status;
        }
        return {};
    }

    // Reads the height of the centre of gravity and the radii of gyration, from the control file
    // itself (form 1) or from the file of one body (form 3), and hands them to MASSRG.
    Status gyration(const Source& from, std::size_t body) {
        BodyMass& mass = control_.bodies[body];
        mass.form = MassForm::gyration;
        // The centre of buoyancy is in units of the first body's length and the file's height is
        // not, so x and y are made dimensional to match: 0.1 at a length of 50 becomes 5.
        for (int i = 0; i < 2; ++i) mass.gravity_centre[i] = model_.bodies[body].buoyancy[i] * model_.bodies[0].length;
        if (!core::read_control(from.in, mass.gravity_centre[2])) return from.unreadable();
        Mat3 by_rows;
        if (!core::read_control(from.in, by_rows)) return from.unreadable();
        // The file gives the radii row by row; the transpose puts them where gyration(i, j) means
        // row i, column j.
        mass.gyration = transpose(by_rows);
        MASSRG(model_, body, mass, motion_);
        return {};
    }

    /// Form 2: matrices over the modes of all bodies.
    Status all_matrices() {
        std::vector<BodyMass>& bodies = control_.bodies;
        std::vector<real> centres(3 * bodies.size());
        if (!core::read_control(file_.in, centres)) return file_.unreadable();
        // Three coordinates for each body in turn: the second body takes values 3, 4 and 5,
        // counted from 0.
        for (std::size_t b = 0; b < bodies.size(); ++b)
            bodies[b].gravity_centre = {{centres[3 * b], centres[3 * b + 1], centres[3 * b + 2]}};

        std::array<bool, 3> given{};
        // With one body the matrices stand in the control file; with several, it names a file for
        // each matrix that is given.
        const Status status = matrices(file_, 0, model_.modes(), given, bodies.size() > 1);
        if (!status.done()) return status;
        for (BodyMass& body : bodies) body.form = MassForm::matrices, body.given = given;
        // Scaled in one call over all bodies, since the matrices may hold terms that couple one
        // body with another.
        return scale(0, bodies.size() - 1);
    }

    /// Mass, damping and stiffness over `count` modes from `first` on.
    Status matrices(const Source& from, int first, int count, std::array<bool, 3>& given, bool in_files) {
        // The order in which the file gives them; the same index k also serves the flags in given
        // and the names in matrix_files.
        Matrix<real>* const all[] = {&control_.external.mass, &control_.external.damping, &control_.external.stiffness};
        for (std::size_t k = 0; k < 3; ++k) {
            int flag = 0;
            if (!core::read_control(from.in, flag)) return from.unreadable();
            if (flag != 0 && flag != 1) {
                core::ERRMSG(from.name.empty() ? " Illegal values of IMASS, IDAMP or ISTIF "
                                               : " Illegal values of IMASS, IDAMP, or ISTIF ");
                return core::failure("Unable to read data in .FRC file");
            }
            given[k] = flag == 1;
            if (!given[k]) continue;
            // A view into the full matrix, so what is read lands in control_.external at once. For
            // a second body after one of six modes, first is 6 and the block begins at row and
            // column 6.
            const MatrixView<real> matrix = all[k]->view().block(first, first, count, count);
            if (in_files) {
                const Status status = matrix_file(control_.matrix_files[k], matrix);
                if (!status.done()) return status;
            } else if (!read_matrix(from.in, matrix)) {
                return from.unreadable();
            }
        }
        return {};
    }

    // The name comes from the control file, the header line and the values from the file so named;
    // a failure is reported against whichever of the two could not be read.
    Status matrix_file(MatrixFile& file, MatrixView<real> matrix) {
        if (!read_name(file_.in, file.name)) return file_.unreadable();
        records::File in;
        const Source from{in, file.name};
        const Status opened = from.open();
        if (!opened.done()) return opened;
        return read_header(in, file.title) && read_matrix(in, matrix) ? Status{} : from.unreadable();
    }

    /// Form 3: the control file of one body. Its options and density don't count.
    Status body_file(std::size_t body) {
        BodyMass& mass = control_.bodies[body];
        // The name is read even when the file is not needed, so that the next read finds the right
        // line.
        if (!read_name(file_.in, mass.file)) return file_.unreadable();
        if (control_.options[Option::motion] == 0 && control_.options[Option::second_motion] == 0)
            return {};  // only motions need it

        records::File in;
        const Source from{in, mass.file};
        const Status opened = from.open();
        if (!opened.done()) return opened;
        int form = 0;
        Options ignored;
        if (!read_header(in, mass.title) || !read_options(in, form, ignored)) return from.unreadable();
        if (form == 1) return gyration(from, body);
        // Read to get past it; scale uses the density of the main control file for every body.
        real density = 0;
        if (!core::read_control(in, density) || !core::read_control(in, mass.gravity_centre)) return from.unreadable();
        mass.form = MassForm::matrices;
        const Status status = matrices(from, model_.first_mode(body), model_.bodies[body].modes(), mass.given, false);
        return status.done() ? scale(body, body) : status;
    }

    Status scale(std::size_t first, std::size_t last) {
        // SCLEXT divides by the density. Written as a negation, the test refuses NaN as well as
        // zero and negative values.
        if (!(control_.density > 0)) return core::failure("Illegal water density in .FRC file");
        SCLEXT(model_, control_, first, last, motion_);
        return {};
    }

    Status headings() {
        int count = 0;
        if (!core::read_control(file_.in, count)) return file_.unreadable();
        if (count <= 0) return {};
        if (control_.options[Option::motion] == 2)
            return core::failure(" NBETAH > 0 is inconsistent with IOPTN(4) = 2");
        Array<real> degrees;
        // The count comes from the file and may be too large for memory; that becomes a message in
        // the run log.
        if (!degrees.try_resize(count)) return no_memory();
        if (!core::read_control(file_.in, degrees)) return file_.unreadable();
        for (real heading : degrees) control_.headings.emplace_back(heading);
        return {};
    }

    Status field_points() {
        int count = 0;
        if (!core::read_control(file_.in, count)) return file_.unreadable();
        Array<Vec3> points;
        // A negative count is taken as no points.
        if (!points.try_resize(std::max(count, 0))) return no_memory();
        for (Vec3& point : points)
            if (!core::read_control(file_.in, point)) return file_.unreadable();
        control_.field_points.assign(points.begin(), points.end());
        // Surface points are kept as indices into field_points. A point counts when it lies within
        // 1e-6 lengths of z = 0: at a length of 100, z = -0.00005 gives 5e-7 and counts, z =
        // -0.001 gives 1e-5 and does not.
        for (int i = 0; i < count; ++i)
            if (std::abs(points[i][2] / model_.bodies[0].length) <= 1e-6f) control_.surface_points.push_back(i);
        if (control_.options[Option::second_elevation] == 1 && control_.surface_points.empty())
            return core::failure(" IOPTN(15)=1 and number of points on the free-surface=0");
        return {};
    }

    static Status no_memory() { return core::failure("Insufficient memory to allocate arrays in RDFRC"); }

    Source file_;
    const core::PotentialRun& model_;
    Control& control_;
    MotionMatrices& motion_;
};

}  // namespace

Options wanted_results(records::File& file) {
    int form = 0;
    Options options;
    const bool complete = file.skip() && read_options(file, form, options);
    // The rewind stands first so that it happens even when the options could not be read; RDFRC
    // needs the file at its beginning.
    return file.rewind() && complete ? options : Options{};
}

Status RDFRC(records::File& file, const core::PotentialRun& model, Control& control, MotionMatrices& motion) {
    control = {};
    const int modes = model.modes();
    // The matrices need their full size before reading starts, since the reader fills them through
    // blocks of single bodies.
    for (ExternalMatrices* set : {&control.external, &motion.external})
        for (Matrix<real>* matrix : {&set->mass, &set->damping, &set->stiffness})
            if (!matrix->try_resize(modes, modes)) return core::failure("Unable to allocate arrays for getif2");
    // MASSRG and SCLEXT add the part of the weight to what stands here, so the hydrostatic
    // restoring must be in place before the reader runs.
    motion.restoring = model.restoring;
    return ControlReader(file, model, control, motion).read();
}

}  // namespace vizuv
