#include "datamanager/results/chunks.h"

#include <array>

#include "datamanager/results/groups.h"
#include "datamanager/storage/md_files.h"
#include "datamanager/storage/settings.h"

namespace datamanager {

namespace {

struct Chunk {
    int next = 0, left = 0;
};

int chunk_file = 0;              ///< the file that the chunks are on
std::array<Chunk, 50> chunks{};  ///< references further apart than this share one

Status give_back(int file, Chunk& chunk) {
    const Chunk rest = chunk;
    chunk = {};
    return rest.left > 0 ? REMS03(file, rest.next, rest.left) : Status{};
}

}  // namespace

Status CHNK73(int file, int first_reference, int nw, int& address) {
    const int size = QDMPAR.NWR;
    if (chunk_file == 0) chunk_file = file;
    if (file != chunk_file || nw >= size) return IAMS03(file, nw, address);
    Chunk& chunk = chunks[std::size_t(first_reference) % chunks.size()];
    if (chunk.left < nw) {
        if (Status s = give_back(file, chunk); s.failed()) return s;
        if (Status s = IAMS03(file, size, chunk.next); s.failed()) return s;
        chunk.left = size;
        // It ends with a sector, so that the next one lies in a single sector.
        const int beyond = (chunk.next - 1) % size;
        if (size - beyond >= nw && beyond > 0) {
            if (Status s = REMS03(file, chunk.next + size - beyond, beyond); s.failed()) return s;
            chunk.left -= beyond;
        }
    }
    address = chunk.next;
    chunk.next += nw;
    chunk.left -= nw;
    return {};
}

Status release_chunks(int file) {
    if (file != chunk_file) return {};
    Status first;
    for (Chunk& chunk : chunks) {
        const Status s = give_back(file, chunk);
        if (!first.failed()) first = s;
    }
    chunk_file = 0;
    return first;
}

}  // namespace datamanager
