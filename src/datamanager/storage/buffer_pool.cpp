// A hash table finds a sector, a ring holds the order of use. Both are dense arrays beside the words, so that a hit
// touches little memory; the sector used last is found without either.
#include <algorithm>
#include <bit>
#include <cstring>
#include <utility>

#include "datamanager/storage/layer.h"
#include "datamanager/storage/reports.h"

namespace datamanager {

void BufferPool::start(std::int64_t bytes, int sector) {
    sector_ = sector;
    capacity_ = std::max<std::int64_t>(bytes / 4 / sector, 3);
    buffers_.assign(1, Buffer());
    buckets_.assign(std::bit_ceil(std::size_t(2 * capacity_)), 0);
    memory_.resize(capacity_ * sector_);
    extra_.clear();
    last_ = 0;
}

int& BufferPool::bucket(std::int64_t k) {
    const std::uint64_t mixed = std::uint64_t(k) * 0x9E3779B97F4A7C15u;
    return buckets_[(mixed >> 32) & (buckets_.size() - 1)];
}

void BufferPool::move_to(int b, int behind) {
    if (b == behind) return;
    Buffer& buffer = buffers_[std::size_t(b)];
    buffers_[std::size_t(buffer.older)].newer = buffer.newer;
    buffers_[std::size_t(buffer.newer)].older = buffer.older;
    buffer.older = behind;
    buffer.newer = buffers_[std::size_t(behind)].newer;
    buffers_[std::size_t(buffer.newer)].older = b;
    buffers_[std::size_t(behind)].newer = b;
}

int BufferPool::find(std::int64_t k) {
    if (buffers_[std::size_t(last_)].key == k) return last_;
    int b = bucket(k);
    while (b != 0 && buffers_[std::size_t(b)].key != k) b = buffers_[std::size_t(b)].next_in_bucket;
    if (b != 0) {
        move_to(b, buffers_[0].older);
        last_ = b;
    }
    return b;
}

void BufferPool::release(int b) {
    Buffer& buffer = buffers_[std::size_t(b)];
    if (buffer.key < 0) return;
    int* link = &bucket(buffer.key);
    while (*link != b) link = &buffers_[std::size_t(*link)].next_in_bucket;
    *link = buffer.next_in_bucket;
    buffer.key = -1;
    buffer.changed = false;
    move_to(b, 0);
}

Status BufferPool::write_back(Buffer& buffer) {
    const int file = int(buffer.key >> 32);
    MdFile& md = layer.md[std::size_t(file)];
    const std::int64_t at = (buffer.key & 0xFFFFFFFF) * sector_;
    layer.count(2, sector_);
    const Status status = IOUT00(md.disk, at, {buffer.words, sector_});
    if (status.done()) {
        buffer.changed = false;
    } else if (std::exchange(md.unwritten, status).done()) {
        print("(/,5X,'Error writing to file',I3,' at pointer',I20,' length',I10,' file size',F8.3,'GB')", file, at,
              sector_, double(at + sector_) * 4 / (1 << 30));
    }
    return status;
}

int BufferPool::take(std::int64_t k) {
    int b = 0;
    if (std::int64_t(buffers_.size()) > capacity_) {
        // Each buffer is looked at once: what can't be written goes to the end of the ring.
        for (std::size_t n = buffers_.size() - 1; n > 0 && b == 0; --n) {
            const int oldest = buffers_[0].newer;
            Buffer& buffer = buffers_[std::size_t(oldest)];
            if (buffer.changed && layer.md[std::size_t(buffer.key >> 32)].unwritten.done()) {
                const Status written = write_back(buffer);
                if (failure_.done()) failure_ = written;
            }
            if (buffer.changed)
                move_to(oldest, buffers_[0].older);
            else
                b = oldest;
        }
    }
    if (b == 0) {
        b = int(buffers_.size());
        Buffer fresh;
        fresh.older = fresh.newer = b;
        if (b <= capacity_) {
            fresh.words = memory_.data() + (b - 1) * sector_;
        } else {
            extra_.emplace_back(sector_);
            fresh.words = extra_.back().data();
        }
        buffers_.push_back(fresh);
    } else {
        release(b);
    }
    Buffer& buffer = buffers_[std::size_t(b)];
    buffer.key = k;
    buffer.next_in_bucket = std::exchange(bucket(k), b);
    move_to(b, buffers_[0].older);
    last_ = b;
    return b;
}

/// Fills a buffer with the sector from `begin` on. What was never written counts as filled with IZERO; what the disk
/// held once and has lost is an error.
Status BufferPool::load(int file, std::int64_t begin, int b) {
    DirectFile& disk = layer.md[std::size_t(file)].disk;
    std::int32_t* const words = buffers_[std::size_t(b)].words;
    const std::int64_t there = std::clamp<std::int64_t>(disk.length - begin, 0, sector_);
    std::fill(words + there, words + sector_, QDMPAR.LZERO ? QDMPAR.IZERO : 0);
    layer.count(there > 0 ? 3 : 4, sector_);
    if (there == 0) return {};
    std::int64_t got = 0;
    Status status = IINP00(disk, begin, {words, there}, got);
    if (status.done() && got < there) status = Status{-3};
    if (!status.done()) release(b);
    return status;
}

/// Long transfers of whole sectors pass by the pool.
bool BufferPool::is_direct(std::int64_t at, std::int64_t n) const {
    return n >= std::max<std::int64_t>(QDMPAR.DIRTRA, sector_) &&
           (at + sector_ - 1) / sector_ * sector_ + sector_ <= at + n;
}

Status BufferPool::read(int file, std::int64_t at, Words words) {
    char* to = static_cast<char*>(words.data);
    std::int64_t left = words.size;
    const bool direct = QDMPAR.DIRTRA >= 0 && is_direct(at, left);
    failure_ = {};
    while (left > 0) {
        const std::int64_t sector = std::uint32_t(at) / std::uint32_t(sector_), offset = at - sector * sector_;
        const std::int64_t k = key(file, sector);
        int b = find(k);
        if (b == 0 && direct && offset == 0 && left >= sector_) {
            DirectFile& disk = layer.md[std::size_t(file)].disk;
            std::int64_t run = 1;
            while ((run + 1) * sector_ <= left && find(k + run) == 0) ++run;
            const std::int64_t n = std::min(run * sector_, (disk.length - at) / sector_ * sector_);
            if (n > 0) {
                std::int64_t got = 0;
                layer.count(5, n);
                if (Status s = IINP00(disk, at, {to, n}, got); !s.done()) return s;
                if (got < n) return Status{-3};
                at += n, to += 4 * n, left -= n;
                continue;
            }
        }
        if (b == 0) {
            b = take(k);
            if (Status s = load(file, at - offset, b); !s.done()) return s;
        }
        const std::int64_t n = std::min(sector_ - offset, left);
        std::memcpy(to, buffers_[std::size_t(b)].words + offset, std::size_t(4 * n));
        layer.count(1, n);
        at += n, to += 4 * n, left -= n;
    }
    return failure_;
}

Status BufferPool::write(int file, std::int64_t at, ConstWords words) {
    MdFile& md = layer.md[std::size_t(file)];
    if (!md.unwritten.done()) return md.unwritten;
    const char* from = static_cast<const char*>(words.data);
    std::int64_t left = words.size;
    const bool direct = is_direct(at, left);
    failure_ = {};
    while (left > 0) {
        const std::int64_t sector = std::uint32_t(at) / std::uint32_t(sector_), offset = at - sector * sector_;
        const std::int64_t k = key(file, sector);
        if (direct && offset == 0 && left >= sector_) {
            const std::int64_t sectors = left / sector_, n = sectors * sector_;
            layer.count(5, n);
            if (Status s = IOUT00(md.disk, at, {from, n}); !s.done()) return s;
            for (std::int64_t i = 0; i < sectors; ++i)
                if (const int b = find(k + i)) release(b);
            at += n, from += 4 * n, left -= n;
            continue;
        }
        const std::int64_t n = std::min(sector_ - offset, left);
        int b = find(k);
        if (b == 0) {
            b = take(k);
            if (n < sector_)
                if (Status s = load(file, at - offset, b); !s.done()) return s;
        }
        Buffer& buffer = buffers_[std::size_t(b)];
        std::memcpy(buffer.words + offset, from, std::size_t(4 * n));
        buffer.changed = true;
        layer.count(1, n);
        at += n, from += 4 * n, left -= n;
    }
    return failure_;
}

Status BufferPool::flush(int file) {
    layer.md[std::size_t(file)].unwritten = {};
    std::vector<std::pair<std::int64_t, int>> changed;
    for (std::size_t b = 1; b < buffers_.size(); ++b)
        if (buffers_[b].changed && buffers_[b].key >> 32 == file) changed.emplace_back(buffers_[b].key, int(b));
    std::sort(changed.begin(), changed.end());
    Status first;
    for (const auto& [k, b] : changed) {
        const Status s = write_back(buffers_[std::size_t(b)]);
        if (first.done()) first = s;
    }
    return first;
}

void BufferPool::drop(int file) {
    for (std::size_t b = 1; b < buffers_.size(); ++b)
        if (buffers_[b].key >= 0 && buffers_[b].key >> 32 == file) release(int(b));
}

}  // namespace datamanager
