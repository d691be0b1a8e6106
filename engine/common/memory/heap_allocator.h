// Standard containers on the engine heap, for data that may become large. If a large allocation fails, the
// container throws EngineError(kErrorOutOfMemory) and is unchanged.
#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

#include "engine/common/errors.h"
#include "engine/common/memory/heap.h"

namespace kx {

template <typename T>
struct HeapAllocator {
    using value_type = T;

    HeapAllocator() = default;
    template <typename U>
    HeapAllocator(const HeapAllocator<U>&) {}

    T* allocate(size_t count) {
        void* memory = count > SIZE_MAX / sizeof(T) ? nullptr : EngineMalloc(count * sizeof(T));
        if (!memory) throw EngineError(kErrorOutOfMemory, "no room for an array");
        return static_cast<T*>(memory);
    }
    void deallocate(T* memory, size_t) { EngineFree(memory); }

    friend bool operator==(const HeapAllocator&, const HeapAllocator&) { return true; }
};

template <typename T>
using HeapVector = std::vector<T, HeapAllocator<T>>;

}  // namespace kx
