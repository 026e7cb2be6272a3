// Record-oriented files: numbered units that hold text files, written by layout or in free form, and files of
// length-framed binary records.
//
//     print.write("(1X,I5,2F10.3,1P,3E14.5)", i, x, y, force);     text by layout
//     print.write(i, x);                                           text in free form: no layout comes first
//     in.read(nper, nbeta);   in.read("(A8,4E16.8)", name, four);   in.line(title);
//     p2f.write(nper, periods);   p2f.read(n, span);               on a file of records: one call, one record
//
// Numbers, complex numbers, Vec3 and its kin, matrices, vectors and spans are values; they count item by item.
//
// The compiler holds literal layouts against the types of the values; layouts made at run time go through
// write_layout(). A value that meets a field of another kind there leaves asterisks in it, and the rest goes on.
//
// Every write may be left untested, for close() returns the first failure. After an error of the disk later writes do
// nothing. write() returns by reference because such a status may be ignored.
#pragma once

#include <functional>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>

#include "base/status.h"
#include "records/items.h"
#include "records/layout_check.h"
#include "records/statuses.h"

namespace records {

/// The ways to open a file.
enum class Open {
    old,      ///< must exist; read and write
    fresh,    ///< "NEW": an empty file; the caller has put an older one of that name aside
    read,     ///< must exist; read only
    append,   ///< must exist; positioned behind its last record
    scratch,  ///< unnamed, gone when it is closed
    unknown,  ///< as old when it exists, else as fresh
};

enum class Form {
    text,
    records,  ///< "UNFORMATTED": length, data, length
};

/// A file, or the place of one. Text or records is settled when it is opened.
class File {
public:
    File();
    ~File();
    File(File&&) noexcept;
    File& operator=(File&&) noexcept;

    /// Opens `path`. The file that this object holds stays open, rewound, when it is the same one and `how` is
    /// old, read or unknown; in every other case it is closed first.
    IoStatus open(const std::string& path, Open how, Form form = Form::text);
    /// Closes the file and returns the first failure, else the first misfit, of all writes. Nothing open is no error.
    IoStatus close();
    /// Closes the file and removes it from the disk.
    IoStatus discard();
    bool is_open() const;
    const std::string& path() const;
    Form form() const;

    IoStatus rewind();
    IoStatus backspace();  ///< one record (or line) back
    IoStatus flush();

    /// By layout when the first argument is a literal that begins with "(", else in free form (a std::string is always
    /// a value); on a file of records all values are one record.
    template <class... T>
    const IoStatus& write(LayoutFor<T...> layout, const T&... values);
    template <class First, class... T>
    requires(!std::is_convertible_v<const First&, const char*>) const IoStatus& write(const First& first,
                                                                                      const T&... values);
    /// By a layout that is made, or chosen, at run time.
    template <class... T>
    const IoStatus& write_layout(std::string_view layout, const T&... values);

    /// By columns when the first argument is a layout text, else in free form. From a file of records, the next one,
    /// which may hold more than is asked for, never less; there a std::string takes as many characters as it holds
    /// already, and an empty one all that are left.
    template <class... T>
    IoStatus read(const char* layout, T&&... values);
    template <class First, class... T>
    requires(!std::is_convertible_v<const First&, const char*>) IoStatus read(First&& first, T&&... values);

    /// What the last read in free form has left of its line, good until the next call.
    std::string_view rest() const;

    /// The next line as it stands, without its end.
    IoStatus line(std::string& text);
    /// Passes over the next line or record.
    IoStatus skip();

    // For a copy of this process that works for it: after divert() all that the copy writes to a text file goes to
    // `taker`, in pieces; deliver() hands over the last one and tells what went wrong first. add() puts both on the
    // file itself.
    void divert(std::function<void(std::string_view piece)> taker);
    IoStatus deliver();
    void add(std::string_view text, IoStatus outcome = {});

    // What the templates stand on; also for lists of items that are built at run time.
    const IoStatus& write_lines(std::string_view layout, std::span<const OutItems> items);
    const IoStatus& write_items(std::span<const OutItems> items);  ///< free form, or one record
    IoStatus read_layout(std::string_view layout, std::span<const InItems> items);
    IoStatus read_items(std::span<const InItems> items);

private:
    struct State;
    std::unique_ptr<State> state_;  // none while nothing is open

    friend struct Units;
    friend bool is_open(const std::string& path);
};

/// The file object of a unit number. 5 is standard input and 6 standard output until a file is opened on them.
File& unit(int number);

/// Whether a file of this name is open on any unit.
bool is_open(const std::string& path);

/// Closes every unit, standard output included; a failure comes back before a misfit. For the end of the run.
IoStatus close_all();

IoStatus read_text_items(std::string_view text, std::span<const InItems> items);
IoStatus format_items(std::string& text, std::string_view layout, std::span<const OutItems> items);

/// Values in free form from a text in memory.
template <class... T>
IoStatus read_text(std::string_view text, T&&... values) {
    return read_text_items(text, std::initializer_list<InItems>{in_items(values)...});
}

/// What File::write_layout would put on the lines, as a text.
template <class... T>
IoStatus format_to(std::string& text, std::string_view layout, const T&... values) {
    return format_items(text, layout, std::initializer_list<OutItems>{out_items(values)...});
}

/// The same for a literal layout.
template <class... T>
std::string format(LayoutFor<T...> layout, const T&... values) {
    std::string text;
    (void)format_to(text, layout.text(), values...);  // a misfit shows in the text
    return text;
}

template <class... T>
const IoStatus& File::write(LayoutFor<T...> layout, const T&... values) {
    if (layout.is_layout()) return write_layout(layout.text(), values...);
    const OutItems items[] = {out_items(layout.text()), out_items(values)...};
    return write_items(items);
}

template <class... T>
const IoStatus& File::write_layout(std::string_view layout, const T&... values) {
    return write_lines(layout, std::initializer_list<OutItems>{out_items(values)...});
}

template <class First, class... T>
requires(!std::is_convertible_v<const First&, const char*>) const IoStatus& File::write(const First& first,
                                                                                        const T&... values) {
    const OutItems items[] = {out_items(first), out_items(values)...};
    return write_items(items);
}

template <class... T>
IoStatus File::read(const char* layout, T&&... values) {
    return read_layout(layout, std::initializer_list<InItems>{in_items(values)...});
}

template <class First, class... T>
requires(!std::is_convertible_v<const First&, const char*>) IoStatus File::read(First&& first, T&&... values) {
    const InItems items[] = {in_items(first), in_items(values)...};
    return read_items(items);
}

}  // namespace records
