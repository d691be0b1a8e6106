// The one account of the engine's memory: the blocks of its heaps (heap.h), and its objects, which is all
// that its own code gets from operator new. So strings, vectors and maps count without anybody doing
// anything.
//
// There are two bounds. The limit is what the app grants. Caches plan with it and fill it up, and a large
// block is refused at it, for its owner can do with less. Objects and small blocks have no such choice, and
// an edit or a save must not fail because the caches are full: they may go on to the ceiling, a quarter
// higher. There a large object throws std::bad_alloc, which fails the operation with kErrorOutOfMemory and
// which no handler for damaged input catches; a small one is fatal (VxTerminate). Both leave the engine able
// to open the next file.
//
// The linker sends the library's own calls of operator new and delete through here (exports.map,
// CMakeLists.txt), and they go on to the process's. The Java machine, other libraries and the sanitizers are
// not concerned. An object that changes hands with one of them is counted on one side only, so the count of
// objects begins anew with each document.
#pragma once

#include <cstddef>
#include <cstdint>

namespace kx {

struct HeapAccount {
    static constexpr size_t kUnlimited = SIZE_MAX;

    size_t limit = kUnlimited;
    size_t ceiling = kUnlimited;
    size_t blocks = 0;
    size_t objects = 0;
    bool wasFatal = false;  // since the count began: the clean-up gets a little more than the ceiling

    void setLimit(size_t bytes);
    void restartObjects();
    size_t roomBelow(size_t bound) const { return blocks + objects < bound ? bound - blocks - objects : 0; }
};
extern constinit HeapAccount g_HeapAccount;

// For C libraries that take their allocator from us, and keep memory that a file can make grow: counted as
// objects, and null at the ceiling.
void* CountedMalloc(size_t size);
void* CountedRealloc(void* pointer, size_t size);
void CountedFree(void* pointer);

}  // namespace kx
