// The engine's heap. All large allocations (bitmaps, file images, caches) must use it, so that the limit set
// by the app is effective; small data may use the standard containers.
//
// If an allocation below kLargeRequest fails, that is fatal: it throws TaskEnd (see errors.h). A larger one
// returns null, and the caller must do with less.
//
// Blocks belong to the open document. When it is reset, destructors free them, and a final sweep frees the
// rest: data that outlives the document must not be in this heap. Fonts have a heap of their own for this
// reason.
#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>

namespace kx {

constexpr size_t kLargeRequest = 10240;

void* EngineMalloc(size_t size);
void* EngineCalloc(size_t count, size_t size);
void* EngineRealloc(void* pointer, size_t size);
void EngineFree(void* pointer);

// The heap of the font engine, which lives as long as the engine does. Both heaps share the limit. A block
// must be freed in the heap that it was allocated from. These functions are for C libraries, so they return
// null even for small requests.
void* FontHeapMalloc(size_t size);
void* FontHeapRealloc(void* pointer, size_t size);
void FontHeapFree(void* pointer);

struct EngineFreeDeleter {
    void operator()(void* pointer) const { EngineFree(pointer); }
};

// An owned block of the engine heap with its size.
class HeapBlock {
public:
    HeapBlock() = default;
    // Returns an empty block if a large allocation fails, so callers must check it.
    static HeapBlock zeroed(size_t size) { return HeapBlock(EngineCalloc(1, size), size); }
    static HeapBlock uninitialised(size_t size) { return HeapBlock(EngineMalloc(size), size); }
    // Takes ownership of a block allocated with EngineMalloc.
    static HeapBlock adopt(void* pointer, size_t size) { return HeapBlock(pointer, size); }

    explicit operator bool() const { return m_data != nullptr; }
    uint8_t* data() const { return m_data.get(); }
    size_t size() const { return m_data ? m_size : 0; }
    std::span<uint8_t> span() const { return {data(), size()}; }
    uint8_t* release() { return m_data.release(); }

private:
    HeapBlock(void* pointer, size_t size) : m_data(static_cast<uint8_t*>(pointer)), m_size(size) {}

    std::unique_ptr<uint8_t, EngineFreeDeleter> m_data;
    size_t m_size = 0;
};

// ---- The limit

// Sets the limit for both heaps together, computed from the memory that is available to the app. Without it
// there is no limit.
void SetEngineHeapLimit(size_t availableBytes);
size_t EngineHeapLimit();
size_t EngineHeapFreeBytes();

// For caches and page loading: compare the free memory with the needs of the open view. EngineHeapIsLow is
// true if there is no room for another screen bitmap or, with `includeDocument`, for the ten screens that a
// continuous layout keeps.
bool EngineHeapIsLow(bool includeDocument = false);
struct HeapStatus {
    bool isShort = false;
    size_t free = 0;
    size_t need = 0;
    size_t screenBytes = 0;
};
HeapStatus EngineHeapStatus();
inline bool EngineHeapIsShort() { return EngineHeapStatus().isShort; }

// The memory needs of the open view, provided by the viewer. Without a source there is no view.
struct ViewMemory {
    size_t screenBytes = 0;      // of one bitmap of the screen's size
    size_t cachedTileBytes = 0;  // of the page bitmaps that the view currently keeps
    bool keepsTenScreens = false;
    bool isPdf = false;
};
void SetViewMemorySource(ViewMemory (*source)());

// ---- For the engine's life cycle

// The final sweep of each heap. A sanitizer build reports every leaked block with its allocation stack.
void ReleaseEngineHeapMemory();
void ReleaseHeapMemory();

}  // namespace kx
