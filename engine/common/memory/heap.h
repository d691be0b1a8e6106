// The engine's memory. Everything large (bitmaps, file images, caches) comes from here, so that the heap size
// which the app sets is a real limit; small internals may use the standard containers.
//
// A request below kLargeRequest that cannot be met is fatal: it throws TaskEnd (see errors.h). A larger one
// gives null, and the caller chooses something smaller.
//
// Blocks belong to the open document. When it is reset, its destructors free them, and a last sweep then
// takes what is left: nothing that outlives the document may be in this heap. Fonts do, and have their
// own.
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
// goes back to the heap that it came from. C libraries call these: a small request too gives null.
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
    // Empty when the heap refuses a large request: test it.
    static HeapBlock zeroed(size_t size) { return HeapBlock(EngineCalloc(1, size), size); }
    static HeapBlock uninitialised(size_t size) { return HeapBlock(EngineMalloc(size), size); }
    // Takes over a block that EngineMalloc gave.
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

// What both heaps may take together, from the memory that the app grants. Until it is set there is no limit.
void SetEngineHeapLimit(size_t availableBytes);
size_t EngineHeapLimit();
size_t EngineHeapFreeBytes();

// For caches and page loading: weighs the free memory against what the open view needs. EngineHeapIsLow is
// true when one more screen bitmap would be too much or, with `includeDocument`, the ten screens that a
// continuous layout keeps.
bool EngineHeapIsLow(bool includeDocument);
struct HeapStatus {
    bool isShort = false;
    size_t free = 0;
    size_t need = 0;
    size_t screenBytes = 0;
};
HeapStatus EngineHeapStatus();
inline bool EngineHeapIsShort() { return EngineHeapStatus().isShort; }

// What the open view needs, which only the viewer knows. Without a source there is no view.
struct ViewMemory {
    size_t screenBytes = 0;      // of one bitmap of the screen's size
    size_t cachedTileBytes = 0;  // of the page bitmaps that the view keeps by now
    bool keepsTenScreens = false;
    bool isPdf = false;
};
void SetViewMemorySource(ViewMemory (*source)());

// ---- For the engine's life cycle

// The final sweep of each heap. A sanitizer build reports every leaked block with its allocation stack.
void ReleaseEngineHeapMemory();
void ReleaseHeapMemory();

}  // namespace kx
