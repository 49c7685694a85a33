#include "engine/Memory.h"

#include <malloc.h>
#include <sys/mman.h>
#include <sys/resource.h>
#include <unistd.h>

#include <cstdlib>
#include <memory>

namespace {

constexpr int kHeapRoom = 512 << 20; // addresses, not memory: only what is touched counts
bool keepsAtHand = false;

// The heap grows by all its room at once, which can then be marked.
void askForLargePages() {
    for (const auto addresses : {RLIMIT_AS, RLIMIT_DATA}) // where they are scarce, threads need them more
        if (rlimit limit{}; getrlimit(addresses, &limit) != 0 || limit.rlim_cur != RLIM_INFINITY) return;
    constexpr int kUsualMappings = 65536;
    mallopt(M_MMAP_MAX, 0);
    void* const room = std::malloc(kHeapRoom);
    mallopt(M_MMAP_MAX, kUsualMappings);
    const auto page = static_cast<std::size_t>(getpagesize());
    void* start = room;
    std::size_t size = kHeapRoom;
    if (room && std::align(page, page, start, size)) madvise(start, size - size % page, MADV_HUGEPAGE);
    std::free(room);
}

} // namespace

void Memory::keepAtHand() {
    keepsAtHand = true;
    mallopt(M_TRIM_THRESHOLD, 2 * kHeapRoom); // the software rasteriser frees its memory in every frame
    mallopt(M_MMAP_THRESHOLD, 32 << 20);      // pictures come from the heap too
    askForLargePages();
}

void Memory::giveBack() {
    malloc_trim(0);
    if (keepsAtHand) askForLargePages(); // the room has gone with the rest
}
