#include "engine/common/memory/heap.h"

#include <sanitizer/asan_interface.h>

#include <algorithm>
#include <cstdint>
#include <cstdio>
#include <cstdlib>

#include "engine/common/errors.h"
#include "engine/common/memory/heap_account.h"

namespace kx {
namespace {

constexpr size_t kMiB = 1 << 20;
constexpr size_t kSmallestLimit = kMiB;
// The part of the memory granted by the app that task stacks and queued messages take.
constexpr size_t kTaskReserve = 492580;

#define KX_TOUCHES_HEADS __attribute__((no_sanitize("address", "undefined")))

HeapAccount& account = g_HeapAccount;

// Precedes each block. A heap's blocks form a ring that includes the heap's own head. Under the address
// sanitizer heads are poisoned, so that an overflow into one is found; only functions marked KX_TOUCHES_HEADS
// may access them.
struct alignas(16) BlockHead {
    BlockHead* previous = this;
    BlockHead* next = this;
    size_t size = 0;  // of the block, without this
};

// The C library's allocator with accounting. Returns null when the limit or the system refuses.
class Heap {
public:
    void* allocate(size_t size, bool zeroed);
    void* resize(void* block, size_t size);
    void free(void* block);
    void releaseAll();

private:
    static BlockHead* headOf(void* block) { return static_cast<BlockHead*>(block) - 1; }
    void* insert(BlockHead* head, size_t size);
    size_t remove(BlockHead* head);
    BlockHead* first();

    BlockHead m_blocks;
};

constinit Heap engineHeap;
constinit Heap fontHeap;

// A small block is fatal to refuse, so objects may crowd it out only at the ceiling.
bool Fits(size_t size) {
    if (size >= kLargeRequest) return size <= EngineHeapFreeBytes();
    const size_t total = size + sizeof(BlockHead);
    const bool isAllowed = account.isCeilingLifted() || account.blocks + total <= account.blockLimit();
    return isAllowed && account.hasRoomFor(total);
}

KX_TOUCHES_HEADS void* Heap::insert(BlockHead* head, size_t size) {
    head->size = size;
    head->previous = &m_blocks;
    head->next = m_blocks.next;
    head->next->previous = m_blocks.next = head;
    account.blocks += size + sizeof(BlockHead);
    ASAN_POISON_MEMORY_REGION(head, sizeof(BlockHead));
    return head + 1;
}

KX_TOUCHES_HEADS size_t Heap::remove(BlockHead* head) {
    ASAN_UNPOISON_MEMORY_REGION(head, sizeof(BlockHead));
    head->previous->next = head->next;
    head->next->previous = head->previous;
    account.blocks -= head->size + sizeof(BlockHead);
    return head->size;
}

KX_TOUCHES_HEADS BlockHead* Heap::first() { return m_blocks.next == &m_blocks ? nullptr : m_blocks.next; }

void* Heap::allocate(size_t size, bool zeroed) {
    if (size == 0 || !Fits(size)) return nullptr;
    const size_t total = size + sizeof(BlockHead);
    void* memory = zeroed ? std::calloc(1, total) : std::malloc(total);
    return memory ? insert(static_cast<BlockHead*>(memory), size) : nullptr;
}

void* Heap::resize(void* block, size_t size) {
    if (!block) return allocate(size, false);
    if (size == 0) {
        free(block);
        return nullptr;
    }
    const size_t before = remove(headOf(block));
    // A smaller block always fits, whatever else has filled the memory.
    const bool fits = size <= before || Fits(size);
    void* memory = fits ? std::realloc(headOf(block), size + sizeof(BlockHead)) : nullptr;
    if (memory) return insert(static_cast<BlockHead*>(memory), size);
    insert(headOf(block), before);
    return nullptr;
}

void Heap::free(void* block) {
    if (!block) return;
    remove(headOf(block));
    std::free(headOf(block));
}

void Heap::releaseAll() {
    while (BlockHead* left = first()) {
#ifdef KX_SANITIZE
        std::fputs("The engine heap still held this block:\n", stderr);
        __asan_describe_address(left);
#endif
        free(left + 1);
    }
}

void* OrFatal(void* block, size_t size) {
    if (!block && size != 0 && size < kLargeRequest) VxTerminate();
    return block;
}

ViewMemory NoView() { return {}; }
ViewMemory (*viewMemorySource)() = NoView;

// For the view itself, beside a reserve.
size_t NeedOf(const ViewMemory& view, bool tenScreens) {
    const size_t screens = (tenScreens ? 10 : 1) * view.screenBytes;
    return tenScreens ? screens - std::min(screens, view.cachedTileBytes) : screens;
}

// The memory for drawing one more screen, in addition to its bitmap.
constexpr size_t kBesideScreen = kMiB / 2;

}  // namespace

void* EngineMalloc(size_t size) { return OrFatal(engineHeap.allocate(size, false), size); }
void* EngineCalloc(size_t count, size_t size) {
    if (size != 0 && count > SIZE_MAX / size) return nullptr;
    return OrFatal(engineHeap.allocate(count * size, true), count * size);
}
void* EngineRealloc(void* pointer, size_t size) { return OrFatal(engineHeap.resize(pointer, size), size); }
void EngineFree(void* pointer) { engineHeap.free(pointer); }
void ReleaseEngineHeapMemory() {
    engineHeap.releaseAll();
    account.restartObjects();
}

void* FontHeapMalloc(size_t size) { return fontHeap.allocate(size, false); }
void* FontHeapRealloc(void* pointer, size_t size) { return fontHeap.resize(pointer, size); }
void FontHeapFree(void* pointer) { fontHeap.free(pointer); }
void ReleaseHeapMemory() { fontHeap.releaseAll(); }

void SetEngineHeapLimit(size_t availableBytes) {
    account.setLimit(std::max(availableBytes - std::min(availableBytes, kTaskReserve), kSmallestLimit));
}
size_t EngineHeapLimit() { return account.limit; }
size_t EngineHeapFreeBytes() { return account.roomBelow(account.blockLimit() - sizeof(BlockHead)); }

void SetViewMemorySource(ViewMemory (*source)()) { viewMemorySource = source; }

bool EngineHeapIsLow(bool includeDocument) {
    const ViewMemory view = viewMemorySource();
    const size_t free = EngineHeapFreeBytes();
    const size_t reserve = std::clamp(account.limit / 4, kMiB, 2 * kMiB);
    return free < view.screenBytes + kBesideScreen || free < NeedOf(view, includeDocument) + reserve;
}

HeapStatus EngineHeapStatus() {
    const ViewMemory view = viewMemorySource();
    const size_t free = EngineHeapFreeBytes();
    const size_t largestReserve = view.isPdf ? 2 * (view.screenBytes + kMiB) : 2 * kMiB;
    const size_t reserve = std::min(std::max(account.limit / 4, kMiB), largestReserve);
    const size_t need = NeedOf(view, view.keepsTenScreens) + reserve;
    return {free < view.screenBytes + kBesideScreen || free < need, free, need, view.screenBytes};
}

}  // namespace kx
