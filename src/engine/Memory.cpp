#include "engine/Memory.h"

#include <malloc.h>
#include <sys/mman.h>
#include <unistd.h>

#include <cstdlib>
#include <memory>

void Memory::keepAtHand() {
    constexpr int kRoom = 512 << 20;      // addresses, not memory: only what is touched counts
    mallopt(M_TRIM_THRESHOLD, 2 * kRoom); // the software rasteriser frees its memory in every frame
    mallopt(M_MMAP_THRESHOLD, 32 << 20);  // pictures come from the heap too

    // The heap grows by all its room at once, which can then be marked.
    mallopt(M_MMAP_MAX, 0);
    void* const room = std::malloc(kRoom);
    mallopt(M_MMAP_MAX, 65536);
    const auto page = static_cast<std::size_t>(getpagesize());
    void* start = room;
    if (std::size_t size = kRoom; room && std::align(page, page, start, size)) madvise(start, size - size % page, MADV_HUGEPAGE);
    std::free(room);
}
