/*
 * Turns a bad index in CBufferArray or PointerSlots into a DamagedData exception.
 */
#include "engine/common/memory/shared_buffer.h"

#include <string>

namespace kx {

void ThrowBadIndex(int index, int count) {
    throw DamagedData("index " + std::to_string(index) + " in an array of " + std::to_string(count));
}

}  // namespace kx
