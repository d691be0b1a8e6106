#include "engine/common/heap.h"

#include <cstdlib>

namespace kx {

void* EngineMalloc(size_t size) { return size == 0 ? nullptr : std::malloc(size); }
void* EngineCalloc(size_t count, size_t size) {
    return count == 0 || size == 0 ? nullptr : std::calloc(count, size);
}
void* EngineRealloc(void* pointer, size_t size) {
    if (size != 0) return std::realloc(pointer, size);
    std::free(pointer);
    return nullptr;
}
void EngineFree(void* pointer) { std::free(pointer); }

}  // namespace kx
