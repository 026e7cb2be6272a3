// Each file has a list of its sectors, which tells the buffer of those in memory. The buffers stand in a queue for
// their next owner; one that is used meanwhile is sent to its end when its turn comes (CLOCK, second chance), so that a
// hit only sets a mark.
#include <algorithm>
#include <cstring>
#include <utility>

#include "datamanager/storage/layer.h"
#include "datamanager/storage/reports.h"

namespace datamanager {

bool BufferPool::start(std::int64_t bytes, int sector) {
    sector_ = sector;
    capacity_ = std::max<std::int64_t>(bytes / 4 / sector, 3);
    buffers_.assign(1, Buffer());
    used_.assign(1, 0);
    where_.fill({});
    extra_.clear();
    return memory_.try_resize(capacity_ * sector_);
}

std::int32_t* BufferPool::words(int b) {
    return b <= capacity_ ? memory_.data() + (b - 1) * sector_ : extra_[b - capacity_ - 1].data();
}

void BufferPool::move_to(int b, int behind) {
    if (b == behind) return;
    Buffer& buffer = buffers_[b];
    buffers_[buffer.older].newer = buffer.newer;
    buffers_[buffer.newer].older = buffer.older;
    buffer.older = behind;
    buffer.newer = buffers_[behind].newer;
    buffers_[buffer.newer].older = b;
    buffers_[behind].newer = b;
}

int BufferPool::find(int file, std::int64_t sector) {
    const std::vector<int>& where = where_[file];
    const int b = std::size_t(sector) < where.size() ? where[sector] : 0;
    used_[b] = 1;
    return b;
}

void BufferPool::release(int b) {
    Buffer& buffer = buffers_[b];
    if (buffer.file == 0) return;
    where_[buffer.file][buffer.sector] = 0;
    buffer.file = 0;
    buffer.changed = false;
    used_[b] = 0;
    move_to(b, 0);
}

Status BufferPool::write_back(int b) {
    Buffer& buffer = buffers_[b];
    MdFile& md = layer.md[buffer.file];
    const std::int64_t at = buffer.sector * sector_;
    layer.count(Transfer::write, sector_);
    const Status status = IOUT00(md.disk, at, {words(b), sector_});
    if (status.done())
        buffer.changed = false;
    else if (std::exchange(md.unwritten, status).done())
        print("(/,5X,'Error writing to file',I3,' at pointer',I20,' length',I10,' file size',F8.3,'GB')", buffer.file,
              at, sector_, double(at + sector_) * 4 / (1 << 30));
    return status;
}

int BufferPool::make_room() {
    // A buffer that was used since its last turn, or can't be written, goes to the end of the queue. After two rounds
    // there is none to be had.
    for (std::size_t n = 2 * buffers_.size(); n > 0; --n) {
        const int oldest = buffers_[0].newer;
        const Buffer& buffer = buffers_[oldest];
        const bool used = std::exchange(used_[oldest], 0) != 0;
        if (!used && buffer.changed && layer.md[buffer.file].unwritten.done()) {
            const Status written = write_back(oldest);
            if (failure_.done()) failure_ = written;
        }
        if (!used && !buffer.changed) {
            release(oldest);
            return oldest;
        }
        move_to(oldest, buffers_[0].older);
    }
    return 0;
}

int BufferPool::add_buffer() {
    const int b = int(buffers_.size());
    if (b > capacity_) extra_.emplace_back(sector_);
    Buffer fresh;
    fresh.older = fresh.newer = b;
    buffers_.push_back(fresh);
    used_.push_back(0);
    return b;
}

int BufferPool::take(int file, std::int64_t sector) {
    int b = std::int64_t(buffers_.size()) > capacity_ ? make_room() : 0;
    if (b == 0) b = add_buffer();
    std::vector<int>& where = where_[file];
    if (std::size_t(sector) >= where.size()) where.resize(std::size_t(sector) + 1);
    where[sector] = b;
    buffers_[b].file = file;
    buffers_[b].sector = sector;
    move_to(b, buffers_[0].older);
    return b;
}

/// Fills a buffer from the disk. What was never written counts as filled with IZERO; what the disk held once and has
/// lost is an error.
Status BufferPool::load(int b) {
    const Buffer& buffer = buffers_[b];
    DirectFile& disk = layer.md[buffer.file].disk;
    const std::int64_t begin = buffer.sector * sector_,
                       there = std::clamp<std::int64_t>(disk.length - begin, 0, sector_);
    std::fill(words(b) + there, words(b) + sector_, QDMPAR.LZERO ? QDMPAR.IZERO : 0);
    layer.count(there > 0 ? Transfer::read : Transfer::clear, sector_);
    if (there == 0) return {};
    std::int64_t got = 0;
    Status status = IINP00(disk, begin, {words(b), there}, got);
    if (status.done() && got < there) status = Status{-3};
    if (!status.done()) release(b);
    return status;
}

/// Long transfers of whole sectors pass by the pool.
bool BufferPool::is_direct(std::int64_t at, std::int64_t n) const {
    return n >= std::max<std::int64_t>(QDMPAR.DIRTRA, sector_) && round_up(at, sector_) + sector_ <= at + n;
}

Status BufferPool::read(int file, std::int64_t at, Words target) {
    char* to = static_cast<char*>(target.data);
    std::int64_t left = target.size;
    const bool direct = QDMPAR.DIRTRA >= 0 && is_direct(at, left);
    layer.count(Transfer::call, left);
    failure_ = {};
    while (left > 0) {
        const std::int64_t sector = sector_of(at), offset = at - sector * sector_;
        int b = find(file, sector);
        if (b == 0 && direct && offset == 0 && left >= sector_) {
            DirectFile& disk = layer.md[file].disk;
            std::int64_t run = 1;
            while ((run + 1) * sector_ <= left && find(file, sector + run) == 0) ++run;
            const std::int64_t n = std::min(run * sector_, (disk.length - at) / sector_ * sector_);
            if (n > 0) {
                std::int64_t got = 0;
                layer.count(Transfer::direct, n);
                if (Status s = IINP00(disk, at, {to, n}, got); !s.done()) return s;
                if (got < n) return Status{-3};
                at += n, to += 4 * n, left -= n;
                continue;
            }
        }
        if (b == 0) {
            b = take(file, sector);
            if (Status s = load(b); !s.done()) return s;
        }
        const std::int64_t n = std::min(sector_ - offset, left);
        std::memcpy(to, words(b) + offset, std::size_t(4 * n));
        layer.count(Transfer::copy, n);
        at += n, to += 4 * n, left -= n;
    }
    return failure_;
}

Status BufferPool::write(int file, std::int64_t at, ConstWords source) {
    MdFile& md = layer.md[file];
    if (!md.unwritten.done()) return md.unwritten;
    const char* from = static_cast<const char*>(source.data);
    std::int64_t left = source.size;
    const bool direct = is_direct(at, left);
    layer.count(Transfer::call, left);
    failure_ = {};
    while (left > 0) {
        const std::int64_t sector = sector_of(at), offset = at - sector * sector_;
        if (direct && offset == 0 && left >= sector_) {
            const std::int64_t sectors = left / sector_, n = sectors * sector_;
            layer.count(Transfer::direct, n);
            if (Status s = IOUT00(md.disk, at, {from, n}); !s.done()) return s;
            for (std::int64_t i = 0; i < sectors; ++i)
                if (const int b = find(file, sector + i)) release(b);
            at += n, from += 4 * n, left -= n;
            continue;
        }
        const std::int64_t n = std::min(sector_ - offset, left);
        int b = find(file, sector);
        if (b == 0) {
            b = take(file, sector);
            if (n < sector_)
                if (Status s = load(b); !s.done()) return s;
        }
        std::memcpy(words(b) + offset, from, std::size_t(4 * n));
        buffers_[b].changed = true;
        layer.count(Transfer::copy, n);
        at += n, from += 4 * n, left -= n;
    }
    return failure_;
}

Status BufferPool::flush(int file) {
    layer.md[file].unwritten = {};
    Status first;
    for (const int b : where_[file]) {
        if (b == 0 || !buffers_[b].changed) continue;
        const Status s = write_back(b);
        if (first.done()) first = s;
    }
    return first;
}

void BufferPool::drop(int file) {
    for (const int b : where_[file])
        if (b != 0) release(b);
    where_[file] = {};
}

}  // namespace datamanager
