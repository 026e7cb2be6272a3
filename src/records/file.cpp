// Files and their buffers. Each file has one buffer, either for what was read ahead or for what is not written yet. The
// first write after a read, a rewind or a step back cuts the file off at its position.
//
// Regular files are read and written at a position that is kept here. The one that the system keeps with a descriptor
// is shared by a process and its copies.
#include "records/file.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <limits>
#include <map>
#include <utility>

#include "records/buffer.h"
#include "records/text.h"

namespace records {
namespace {

constexpr std::size_t chunk = 256 * 1024;  // what is read or written at once
constexpr std::int64_t mark = 4;           // bytes of the length before and behind each record
constexpr IoStatus no_file{io::no_file_on_unit};

int open_status(int error) {
    switch (error) {
        case ENOENT:
        case ENOTDIR:
            return io::not_found;
        case EACCES:
        case EPERM:
            return io::no_permission;
        case EEXIST:
            return io::exists;
        case EMFILE:
        case ENFILE:
            return io::too_many_files;
        case EROFS:
            return io::read_only;
        case ENOSPC:
        case EDQUOT:
            return io::disk_full;
        default:
            return io::open_failed;
    }
}

int write_status(int error) { return error == ENOSPC || error == EDQUOT ? io::disk_full : io::write_failed; }

int open_scratch() {
    const char* folder = std::getenv("TMPDIR");
    std::string name = (folder && *folder ? std::string(folder) : std::string(".")) + "/scratchXXXXXX";
    const int fd = mkostemp(name.data(), O_CLOEXEC);
    if (fd >= 0) unlink(name.c_str());
    return fd;
}

}  // namespace

// An open file, which is either writing or reading. The buffer serves both: when writing, its
// `size` bytes belong at `base`; when reading, `base` is the place of its first byte and
// `next_byte` tells how far the caller has come. begin_write and begin_read switch between the two
// and have to come before the buffer is touched.
struct File::State final : Lines {
    int fd = -1;
    std::string path;  // empty for the standard streams and scratch files
    Form form = Form::text;
    dev_t device = 0;
    ino_t inode = 0;
    bool regular = false;   // else a terminal, a pipe or a device: no way back
    bool terminal = false;  // shows each line at once
    bool standard = false;  // input or output of the process: not ours to close
    bool read_only = false;

    bool writing = false;
    std::function<void(std::string_view)> taker;  // takes what is written, in place of the disk
    bool past_end = false;                        // a read has met the end: a step back stays in front of it
    IoStatus failure;                             // of the first failed write; nothing is written after it
    IoStatus misfit;                              // the first value that didn't fit its field
    Buffer buffer;  // writing: not yet on the file; reading: the part from `next_byte` on is not yet read
    std::size_t next_byte = 0;
    std::int64_t base = 0;  // where the buffer begins in the file

    State() = default;
    State(const State&) = delete;
    State& operator=(const State&) = delete;
    // Puts out what is still buffered when a file is given up without close; a failure is then
    // told to nobody. After finish the descriptor is -1 and nothing is left to do.
    ~State() {
        if (fd >= 0) finish();
    }

    /// False for a folder.
    bool adopt(int descriptor) {
        // Kept before the checks, so that the destructor closes the descriptor when this returns
        // false.
        fd = descriptor;
        struct stat about {};
        if (fstat(fd, &about) != 0 || S_ISDIR(about.st_mode)) return false;
        device = about.st_dev;
        inode = about.st_ino;
        // A standard stream redirected to a file is still handled like a pipe, at the position
        // that the system keeps, which other processes may share.
        regular = S_ISREG(about.st_mode) && !standard;
        terminal = isatty(fd) == 1;
        return true;
    }

    bool holds(const std::string& name) const {
        struct stat about {};
        // Device and inode tell the file, not its name: a link to it is recognized, and a new file
        // that has since taken the old name is not.
        return !path.empty() && stat(name.c_str(), &about) == 0 && about.st_dev == device && about.st_ino == inode;
    }

    void finish() {
        flush();
        // Some file systems report a failed write as late as close, so its error counts for a file
        // that could be written.
        if (!standard && ::close(fd) != 0 && errno != EINTR && !read_only) fail(write_status(errno));
        fd = -1;
    }

    bool failed() const { return !failure; }
    // Both keep the first one.
    void fail(int status) {
        if (!failed()) failure.code = status;
    }
    void note_misfit(int status) {
        if (misfit) misfit.code = status;
    }

    /// The first thing that went wrong while writing; what is missing counts more than what looks wrong.
    const IoStatus& outcome() const { return failed() ? failure : misfit; }

    // With base 1000 this is 1050 after 50 buffered bytes when writing, and 1020 after 20 consumed
    // bytes when reading, whatever else has been read ahead.
    std::int64_t position() const { return base + std::int64_t(writing ? buffer.size : next_byte); }

    /// Goes on from there, reading.
    int seek(std::int64_t to) {
        // What is in the buffer is dropped, so text not yet written has to be flushed before.
        // Reads and writes of a regular file go by `base`; the lseek turns down a place that can't
        // be reached, as in a pipe.
        past_end = false;
        if (lseek(fd, to, SEEK_SET) < 0) return io::read_failed;
        base = to;
        buffer.size = next_byte = 0;
        return 0;
    }

    // --- writing

    /// Ends the file at `end` and goes there. A file that ends there already is left alone: one that was cut to nothing
    /// is brought to the disk when it is closed, which takes longer than writing it.
    bool cut(std::int64_t end) {
        struct stat about {};
        if (fstat(fd, &about) != 0 || (about.st_size != end && ftruncate(fd, end) != 0)) return false;
        return seek(end) == 0;
    }

    /// False when nothing more may be written.
    bool begin_write() {
        if (failed() || writing) return !failed();
        // Taken before the buffer is emptied: what was read ahead but not consumed lies behind
        // this place and is cut off with the rest of the file.
        const std::int64_t end = position();
        if (read_only)
            fail(io::read_only);
        else if (regular && !cut(end))
            fail(write_status(errno));
        if (failed()) return false;
        base = end;
        buffer.size = next_byte = 0;
        writing = true;
        past_end = false;
        // Text added behind a last line without a line end would run on in that line: a file
        // ending in "abc" gets a line end first. A file that ends in one, or is empty, stays as it
        // is.
        char last = '\n';
        if (form == Form::text && regular && end > 0 && pread(fd, &last, 1, end - 1) == 1 && last != '\n')
            buffer.add("\n");
        return true;
    }

    void flush() {
        if (!writing) return;
        if (taker)
            taker({buffer.data.get(), buffer.size});
        else
            write_through(buffer.data.get(), buffer.size);
        buffer.size = 0;
    }

    void write_through(const char* data, std::size_t size) {
        while (size > 0 && !failed()) {
            // `base` moves on by what the system took, so a short write resumes at the right place
            // and position() stays true once the buffer is emptied. After a failure the loop ends
            // and the rest is dropped.
            const ssize_t n = regular ? ::pwrite(fd, data, size, base) : ::write(fd, data, size);
            if (n < 0) {
                if (errno != EINTR) fail(write_status(errno));
                continue;
            }
            data += n;
            size -= std::size_t(n);
            base += n;
        }
    }

    void end_statement(int status = 0) {
        // Statements gather until 256 KiB are reached. A failing one is flushed before its status
        // is noted, because write_through writes nothing once a failure stands.
        if (buffer.size >= chunk || terminal || status != 0) flush();
        if (status != 0) fail(status);
    }

    void write_line(std::string_view layout, std::span<const OutItems> items) {
        const int status = write_fields(buffer, layout, items);
        // A value that didn't fit is noted, yet the line is written and writing goes on. Status 0
        // leaves the note as it is.
        note_misfit(status);
        buffer.add("\n");
        end_statement();
    }

    int write_record(std::span<const OutItems> items) {
        // The length stands in front of the data, so it is summed up first, and a record whose
        // length doesn't fit 32 bits is refused before a byte of it is added. Three values of 4
        // bytes give 12, and the record takes 4 + 12 + 4 = 20 bytes.
        std::int64_t length = 0;
        for (const OutItems& item : items) length += item.count * bytes_of(item.kind);
        if (length > std::numeric_limits<std::int32_t>::max()) return io::record_too_long;
        const auto framed = std::int32_t(length);
        const std::string_view frame(reinterpret_cast<const char*>(&framed), mark);
        buffer.add(frame);
        for (const OutItems& item : items) {
            const auto size = std::size_t(item.count * bytes_of(item.kind));
            const std::string_view data(static_cast<const char*>(item.data), size);
            if (size < chunk) {
                buffer.add(data);
            } else {
                flush();
                write_through(data.data(), size);
            }
        }
        buffer.add(frame);
        return 0;
    }

    // --- reading

    int begin_read() {
        // The flush has moved `base` behind the last byte written, so reading goes on from there.
        if (writing) {
            flush();
            writing = false;
            buffer.size = next_byte = 0;
        }
        if (standard && !read_only) return io::read_failed;
        // A file on which a write has failed is not read either: the caller gets that first
        // failure again.
        return failure.code;
    }

    /// Bytes in the buffer that are not read yet.
    std::size_t ahead() const { return buffer.size - next_byte; }

    /// Reads on behind what is in the buffer; `got` 0 at the end of the file.
    int fill(std::size_t& got) {
        // Moves the unread part to the front: with 100 bytes of which 80 are consumed, 20 move and
        // `base` grows by 80, which leaves position() unchanged. Pointers and views into the
        // buffer are stale after this call.
        if (next_byte > 0) {
            buffer.size -= next_byte;
            std::memmove(buffer.data.get(), buffer.data.get() + next_byte, buffer.size);
            base += std::int64_t(next_byte);
            next_byte = 0;
        }
        // Fills up to a chunk at first. A buffer that already holds a chunk or more asks for its
        // own size again, so that a very long line is read in doubling steps.
        char* to = buffer.room(buffer.size < chunk ? chunk - buffer.size : buffer.size);
        return read_through(to, buffer.capacity - buffer.size, got) ? (buffer.size += got, 0) : io::read_failed;
    }

    bool read_through(char* to, std::size_t size, std::size_t& got) {
        ssize_t n;
        // Reads behind the buffered bytes, at base + buffer.size. A signal that interrupts the
        // read leads to another try, not to an error.
        do n = regular ? ::pread(fd, to, size, base + std::int64_t(buffer.size)) : ::read(fd, to, size);
        while (n < 0 && errno == EINTR);
        got = n < 0 ? 0 : std::size_t(n);
        return n >= 0;
    }

    int next(std::string_view& line) override {
        // How much of the unread part is known to hold no line end, so that a long line isn't
        // searched again from its start after each fill. It counts from `next_byte`, and so stays
        // right when fill moves the bytes.
        std::size_t searched = 0;
        for (;;) {
            const char* first = buffer.data.get() + next_byte;
            const std::size_t size = ahead();
            const void* end = size > searched ? std::memchr(first + searched, '\n', size - searched) : nullptr;
            std::size_t got = 0;
            if (!end) {
                searched = size;
                if (const int status = fill(got)) return status;
                if (got > 0) continue;
                // A last line without a line end is still a line: "abc" is returned now, and the
                // call after it meets the end. `size` is from before the fill, which brought
                // nothing, but the bytes may have moved, so `first` is fetched again.
                past_end = size == 0;
                if (past_end) return io::end_of_file;
                first = buffer.data.get() + next_byte;
            }
            line = {first, end ? std::size_t(static_cast<const char*>(end) - first) : size};
            // Steps over the line end too, if there was one. The view points into the buffer and
            // holds until the next fill; a carriage return before the line end is not part of the
            // line.
            next_byte += line.size() + (end != nullptr);
            if (line.ends_with('\r')) line.remove_suffix(1);
            return 0;
        }
    }

    /// Brings the next `size` bytes into the buffer, or all that are left.
    int prepare(std::size_t size) {
        // Starts at 1 to let the loop begin; a fill that brings nothing ends it. Status 0
        // therefore doesn't promise `size` bytes, and callers check ahead().
        std::size_t got = 1;
        while (ahead() < size && got > 0)
            if (const int status = fill(got)) return status;
        return 0;
    }

    /// The length of the next record, once both marks agree on it.
    int record_length(std::int64_t& length) {
        std::int32_t head = 0, tail = 0;
        if (const int status = prepare(mark)) return status;
        if (ahead() < mark) {
            // No bytes at all are the regular end of the file; one to three are the rest of a
            // damaged mark.
            past_end = ahead() == 0;
            return past_end ? io::end_of_file : io::broken_record;
        }
        std::memcpy(&head, buffer.data.get() + next_byte, mark);
        if (head < 0) return io::broken_record;
        length = head;
        const auto whole = std::size_t(length + 2 * mark);
        // With length 12 the record takes 20 bytes, and the second mark stands 16 bytes behind the
        // first. A record of up to a chunk is brought in whole. For a larger one in a regular file
        // pread looks at the second mark alone, without moving the position; a pipe can't look
        // ahead, so there the whole record has to go into the buffer.
        if (whole <= chunk || !regular) {
            if (const int status = prepare(whole)) return status;
            if (ahead() < whole) return io::broken_record;
            std::memcpy(&tail, buffer.data.get() + next_byte + mark + length, mark);
        } else if (pread(fd, &tail, mark, position() + mark + length) != mark) {
            return io::broken_record;
        }
        return head == tail ? 0 : io::broken_record;
    }

    bool take(void* to, std::int64_t size) {
        auto* out = static_cast<char*>(to);
        // The buffered bytes go first; the rest is read straight into the caller's memory.
        const std::int64_t ready = std::min(size, std::int64_t(ahead()));
        if (ready > 0) std::memcpy(out, buffer.data.get() + next_byte, std::size_t(ready));
        next_byte += std::size_t(ready);
        // The buffer is used up here, so `next_byte` equals buffer.size, and moving `base` alone
        // keeps both position() and the place of the next read right.
        for (std::int64_t done = ready; done < size;) {
            std::size_t got = 0;
            if (!read_through(out + done, std::size_t(size - done), got) || got == 0) return false;
            done += std::int64_t(got);
            base += std::int64_t(got);
        }
        return true;
    }

    int read_record(std::span<const InItems> items) {
        std::int64_t length = 0;
        if (const int status = record_length(length)) return status;
        const std::int64_t start = position() + mark;
        // What the items leave of the record. Of 20 bytes, items of 12 leave 8, which are skipped;
        // items of 24 leave -4, and then no item is filled, the record is passed over and the
        // status is ended_early.
        std::int64_t surplus = length;
        for (const InItems& item : items)
            surplus -= item.kind == Kind::text ? std::int64_t(static_cast<std::string*>(item.data)->size())
                                               : item.count * bytes_of(item.kind);
        next_byte += mark;
        if (surplus >= 0) {
            for (const InItems& item : items) {
                void* to = item.data;
                std::int64_t size = item.count * bytes_of(item.kind);
                if (item.kind == Kind::text) {
                    auto& text = *static_cast<std::string*>(item.data);
                    // A text with a size takes that many bytes. The first empty one grows to take
                    // the whole surplus, and the exchange leaves 0 for other empty ones.
                    if (text.empty()) text.resize(std::size_t(std::exchange(surplus, 0)));
                    to = text.data();
                    size = std::int64_t(text.size());
                }
                if (!take(to, size)) return io::read_failed;
            }
        }
        // The unread data and the closing mark. With start 104, length 20 and 12 bytes taken the
        // position is 116, and 104 + 20 + 4 - 116 = 12 bytes remain: 8 of data and 4 of the mark.
        // If the buffer doesn't hold them all, seek jumps over them.
        const std::int64_t rest = start + length + mark - position();
        if (rest <= std::int64_t(ahead())) {
            next_byte += std::size_t(rest);
        } else if (const int status = seek(start + length + mark)) {
            return status;
        }
        return surplus < 0 ? io::ended_early : 0;
    }

    // --- stepping back

    int previous_line(std::int64_t& at) const {
        // Searches backwards in blocks for the line end before the last line. In "ab\ncd\n" with
        // `at` 6 the search covers the first 5 bytes, finds the line end at 2 and sets `at` to 3.
        // When there is none, the line starts the file.
        char text[4096];
        for (std::int64_t end = at - 1; end > 0;) {  // the character before `at` ends the line itself
            const std::int64_t size = std::min<std::int64_t>(end, sizeof text);
            if (pread(fd, text, std::size_t(size), end - size) != size) return io::backspace_failed;
            const std::size_t found = std::string_view(text, std::size_t(size)).rfind('\n');
            if (found != std::string_view::npos) {
                at = end - size + std::int64_t(found) + 1;
                return 0;
            }
            end -= size;
        }
        at = 0;
        return 0;
    }

    int previous_record(std::int64_t& at) const {
        std::int32_t tail = 0, head = 0;
        if (pread(fd, &tail, mark, at - mark) != mark) return io::backspace_failed;
        // The closing mark tells where the record starts: with `at` 40 and a length of 12 that is
        // 40 - 8 - 12 = 20. The mark found there has to agree, and `at` changes only if it does.
        const std::int64_t start = at - 2 * mark - tail;
        if (tail < 0 || start < 0 || pread(fd, &head, mark, start) != mark || head != tail) return io::broken_record;
        at = start;
        return 0;
    }
};

// These are defined here because destroying a State needs the whole type, which the header doesn't
// have.
File::File() = default;
File::~File() = default;
File::File(File&&) noexcept = default;
File& File::operator=(File&&) noexcept = default;

IoStatus File::open(const std::string& path, Open how, Form form) {
    const bool again = how == Open::old || how == Open::read || how == Open::unknown;
    // Opening the same file again goes back to its start and keeps the descriptor. Not so when it
    // is open for reading only and is now to be written: that needs a new descriptor.
    if (state_ && again && state_->holds(path) && (how == Open::read || !state_->read_only)) {
        const IoStatus status = rewind();
        state_->form = form;
        state_->read_only = how == Open::read;
        return status;
    }
    // Trouble with the file that was open here before, even a mere misfit, is returned in place of
    // opening the new one. That file is closed by then, so a second call goes ahead.
    if (const IoStatus status = close(); !status) return status;

    bool read_only = how == Open::read;
    int fd = -1;
    if (how == Open::scratch) {
        fd = open_scratch();
    } else {
        // A device is never in the way of a new file: it takes the output.
        std::error_code ignored;
        const bool fresh = how == Open::fresh && !std::filesystem::is_other(path, ignored);
        // O_EXCL makes a fresh file fail when the name is taken. Old and append create nothing, so
        // a missing file is an error for them.
        const int create = fresh ? O_CREAT | O_EXCL : how == Open::unknown ? O_CREAT : 0;
        fd = ::open(path.c_str(), (read_only ? O_RDONLY : O_RDWR) | create | O_CLOEXEC, 0666);
        // An old file that may only be read is still good for reading.
        if (fd < 0 && again && !read_only && (errno == EACCES || errno == EROFS || errno == EPERM)) {
            const int refused = errno;
            fd = ::open(path.c_str(), O_RDONLY | O_CLOEXEC);
            read_only = true;
            errno = refused;  // a new file that the folder refuses is not one that was not found
        }
    }
    if (fd < 0) return {open_status(errno)};

    auto state = std::make_unique<State>();
    if (!state->adopt(fd)) return {io::open_failed};
    // A scratch file has no name any more: holds() doesn't match it, and discard() has nothing to
    // delete.
    if (how != Open::scratch) state->path = path;
    state->form = form;
    state->read_only = read_only;
    // Starts at the end of the file, so the first write finds nothing to cut off.
    if (how == Open::append && state->regular) state->base = lseek(fd, 0, SEEK_END);
    state_ = std::move(state);
    return {};
}

IoStatus File::close() {
    if (!state_) return {};
    state_->finish();
    // Copied before the state, which holds it, is destroyed.
    const IoStatus status = state_->outcome();
    state_.reset();
    return status;
}

IoStatus File::discard() {
    // A copy, since path() refers to a member of the state that close destroys. Trouble from close
    // counts before a failed delete.
    const std::string name = path();
    const IoStatus status = close();
    if (!name.empty() && unlink(name.c_str()) != 0 && status) return {io::delete_failed};
    return status;
}

bool File::is_open() const { return state_ != nullptr; }

const std::string& File::path() const {
    static const std::string none;
    return state_ ? state_->path : none;
}

Form File::form() const { return state_ ? state_->form : Form::text; }

IoStatus File::rewind() {
    if (!state_) return no_file;
    if (state_->writing) {
        state_->flush();
        // A pipe or terminal can't go back: after writing this comes down to a flush, and when
        // reading it succeeds only if nothing has been consumed yet.
        if (!state_->regular) return state_->failure;
        state_->writing = false;
    }
    if (state_->failed()) return state_->failure;
    if (!state_->regular) return {state_->position() == 0 ? 0 : io::read_failed};
    return {state_->seek(0)};
}

IoStatus File::backspace() {
    if (!state_) return no_file;
    if (const int status = state_->begin_read()) return {status};
    // Meeting the end counts as a step of its own. After end_of_file the first call clears the
    // flag alone, which leaves the position behind the last record, and the second goes back over
    // that record.
    if (std::exchange(state_->past_end, false)) return {};
    if (!state_->regular) return {io::backspace_failed};
    std::int64_t at = state_->position();
    if (at == 0) return {};
    const int status = state_->form == Form::text ? state_->previous_line(at) : state_->previous_record(at);
    return {status != 0 ? status : state_->seek(at)};
}

IoStatus File::flush() {
    if (!state_) return no_file;
    state_->flush();
    // Tells of failed writes alone; misfits come with close or deliver. The bytes are with the
    // system then, not necessarily on the disk.
    return state_->failure;
}

void File::divert(std::function<void(std::string_view piece)> taker) {
    if (!state_) return;
    state_->taker = std::move(taker);
    // Set here directly, so begin_write finds writing under way and doesn't cut the file.
    state_->writing = true;
    state_->buffer.size = state_->next_byte = 0;  // what is there the first process writes itself
}

IoStatus File::deliver() {
    if (!state_) return {};
    state_->flush();
    return state_->outcome();
}

void File::add(std::string_view text, IoStatus outcome) {
    // Empty text with a good outcome changes nothing; without this check it would cut the file off
    // at the position.
    if (!state_ || (text.empty() && outcome) || !state_->begin_write()) return;
    state_->buffer.add(text);
    // A misfit is noted and lets later writes go on. Any other bad outcome still brings the text
    // out and then stops them.
    if (io::is_misfit(outcome)) {
        state_->note_misfit(outcome.code);
        outcome = {};
    }
    state_->end_statement(outcome.code);
}

// The result refers to a constant or to a member of the state, so it has to be copied if it is
// needed after the file is closed.
const IoStatus& File::write_lines(std::string_view layout, std::span<const OutItems> items) {
    if (!state_) return no_file;
    State& s = *state_;
    if (s.begin_write()) {
        if (s.form == Form::text)
            s.write_line(layout, items);
        else
            s.end_statement(io::mixed_access);
    }
    return s.outcome();
}

const IoStatus& File::write_items(std::span<const OutItems> items) {
    if (!state_) return no_file;
    State& s = *state_;
    if (s.begin_write()) {
        // A file of records gets the items as one framed record; a text file gets them as text
        // with a line end.
        if (s.form == Form::records) {
            s.end_statement(s.write_record(items));
        } else {
            write_free(s.buffer, items);
            s.buffer.add("\n");
            s.end_statement();
        }
    }
    return s.outcome();
}

IoStatus File::read_layout(std::string_view layout, std::span<const InItems> items) {
    if (!state_) return no_file;
    if (const int status = state_->begin_read()) return {status};
    return {state_->form == Form::text ? read_fields(*state_, layout, items) : io::mixed_access};
}

IoStatus File::read_items(std::span<const InItems> items) {
    if (!state_) return no_file;
    if (const int status = state_->begin_read()) return {status};
    return {state_->form == Form::text ? read_free(*state_, items) : state_->read_record(items)};
}

std::string_view File::rest() const { return state_ ? state_->remainder : std::string_view(); }

IoStatus File::line(std::string& text) {
    if (!state_) return no_file;
    if (const int status = state_->begin_read()) return {status};
    if (state_->form != Form::text) return {io::mixed_access};
    std::string_view line;
    const int status = state_->next(line);
    // Copied out, because the view goes stale with the next read. On a failure `text` keeps what
    // it had.
    if (status == 0) text = line;
    return {status};
}

// With no items a record is all surplus, so it is passed over once its marks have been checked.
IoStatus File::skip() { return read_items({}); }

namespace {

class LinesOfText final : public Lines {
public:
    explicit LinesOfText(std::string_view text) : rest_(text) {}

    int next(std::string_view& line) override {
        if (rest_.empty()) return io::end_of_file;
        // Without a line end find gives npos and the line is all that is left; the min below keeps
        // the step inside the text. "a\nb" and "a\nb\n" both give two lines, and an empty text
        // gives none.
        line = rest_.substr(0, rest_.find('\n'));
        rest_.remove_prefix(std::min(line.size() + 1, rest_.size()));
        return 0;
    }

private:
    std::string_view rest_;
};

}  // namespace

IoStatus read_text_items(std::string_view text, std::span<const InItems> items) {
    LinesOfText lines(text);
    return {read_free(lines, items)};
}

IoStatus format_items(std::string& text, std::string_view layout, std::span<const OutItems> items) {
    // Kept from call to call, one for each thread, so that its memory is reused. Resetting the
    // size drops the last result and keeps the capacity.
    static thread_local Buffer lines;
    lines.size = 0;
    const int status = write_fields(lines, layout, items);
    text.assign(lines.data.get(), lines.size);
    return {status};
}

/// The files by unit number.
struct Units {
    // A map leaves its elements in place when others are added, so a reference from unit() stays
    // good while more units come into use.
    std::map<int, File> files;

    Units() {
        connect(5, STDIN_FILENO);
        connect(6, STDOUT_FILENO);
    }

    void connect(int number, int descriptor) {
        auto state = std::make_unique<File::State>();
        state->standard = true;
        state->read_only = descriptor == STDIN_FILENO;
        // Unit 5 or 6 then stays a file that is not open, and using it gives no_file_on_unit.
        if (!state->adopt(descriptor)) return;  // was closed when the program started
        files[number].state_ = std::move(state);
    }

    static Units& all() {
        // Made at the first use, which connects the standard streams. Files still open at the
        // regular end of the program are flushed by their destructors, without a word about
        // failures; close_all reports them.
        static Units units;
        return units;
    }
};

// A number not used before gets a file that is not open.
File& unit(int number) { return Units::all().files[number]; }

bool is_open(const std::string& path) {
    for (const auto& [number, file] : Units::all().files)
        if (file.state_ && file.state_->holds(path)) return true;
    return false;
}

IoStatus close_all() {
    IoStatus first;
    for (auto& [number, file] : Units::all().files) {
        const IoStatus status = file.close();
        // All files are closed whatever happens to one of them. The first real failure is kept,
        // while a misfit gives way to later trouble: a misfit on unit 7 and a full disk on unit 9
        // give the full disk.
        if (first || (io::is_misfit(first) && !status)) first = status;
    }
    return first;
}

}  // namespace records
