// Counts all memory of the engine: the blocks of its heaps (heap.h), and its objects, which are all
// allocations of its code with operator new, including those of strings, vectors and maps.
//
// There are two bounds. Large blocks are refused at the limit set by the app, because their owners can do
// with less; caches may use all of it. Objects and small blocks have no alternative, and an edit or a save
// must not fail because the caches are full: they may use memory up to the ceiling, which is a quarter
// higher. There a large object throws std::bad_alloc, which fails the operation with kErrorOutOfMemory and is
// not caught by handlers for damaged input; a small one is fatal (VxTerminate). In both cases the engine can
// open the next file.
//
// The linker redirects the library's calls of operator new and delete to this module (exports.map,
// CMakeLists.txt), which forwards them to those of the process. The Java VM, other libraries and the
// sanitizers are not affected. An object that is passed to or from one of them is counted on one side only,
// so the count of objects is reset with each document.
#pragma once

#include <cstddef>
#include <cstdint>
#include <utility>

namespace kx {

struct HeapAccount {
    static constexpr size_t kUnlimited = SIZE_MAX;

    size_t limit = kUnlimited;
    size_t ceiling = kUnlimited;
    size_t blocks = 0;
    size_t objects = 0;
    size_t raised = 0;      // by how much the ceiling is higher now
    int ceilingLifts = 0;   // see CeilingLifted
    int ceilingKeeps = 0;   // see CeilingKept
    int headroomUses = 0;   // see HeadroomUsed
    bool wasFatal = false;  // since the last reset: then the clean-up may use a little more than the ceiling

    void setLimit(size_t bytes);
    void restartObjects();
    size_t used() const { return blocks + objects; }
    size_t roomBelow(size_t bound) const { return used() < bound ? bound - used() : 0; }
    // For objects and small blocks.
    bool isCeilingLifted() const { return ceilingLifts > 0 && ceilingKeeps == 0; }
    bool hasRoomFor(size_t size) const {
        const size_t highest = isCeilingLifted() && limit < kUnlimited - ceiling ? ceiling + limit : ceiling;
        return size <= roomBelow(highest);
    }
    // What caches leave to objects.
    size_t headroom() const { return ceiling - raised > limit ? ceiling - raised - limit : 0; }
    // For large blocks.
    size_t blockLimit() const { return headroomUses > 0 ? ceiling : limit; }
    // Raises the ceiling until the next document, if less than this is free below it: a document that was
    // allowed to grow beyond it must still be shown and saved.
    void keepFree(size_t room);
};
extern constinit HeapAccount g_HeapAccount;

// Counts itself while it exists. Tasks may be switched meanwhile.
template <int HeapAccount::*kCounter>
class AccountScope {
public:
    AccountScope() { ++(g_HeapAccount.*kCounter); }
    ~AccountScope() { --(g_HeapAccount.*kCounter); }
    AccountScope(const AccountScope&) = delete;
    AccountScope& operator=(const AccountScope&) = delete;
};

// While one exists, objects and small blocks may take twice the memory: for changes that have no way back
// from their middle, such as the layout of a text. Large blocks are still refused at the limit.
using CeilingLifted = AccountScope<&HeapAccount::ceilingLifts>;

// For the reading of a file within such a change: it may need any amount of memory.
using CeilingKept = AccountScope<&HeapAccount::ceilingKeeps>;

// While one exists, large blocks too may take all memory below the ceiling: for saving, which has no other
// way when the document itself takes more than the limit.
using HeadroomUsed = AccountScope<&HeapAccount::headroomUses>;

// While one exists, neither bound holds: for the moment in which a document is half changed, and for taking
// back a change that has failed.
class BoundsLifted {
public:
    BoundsLifted()
        : m_limit(std::exchange(g_HeapAccount.limit, HeapAccount::kUnlimited)),
          m_ceiling(std::exchange(g_HeapAccount.ceiling, HeapAccount::kUnlimited)) {}
    ~BoundsLifted() {
        g_HeapAccount.limit = m_limit;
        g_HeapAccount.ceiling = m_ceiling;
    }
    BoundsLifted(const BoundsLifted&) = delete;
    BoundsLifted& operator=(const BoundsLifted&) = delete;

private:
    size_t m_limit;
    size_t m_ceiling;
};

// An allocator for C libraries whose memory use depends on the file. Counted as objects; returns null at the
// ceiling.
void* CountedMalloc(size_t size);
void* CountedRealloc(void* pointer, size_t size);
void CountedFree(void* pointer);

}  // namespace kx
