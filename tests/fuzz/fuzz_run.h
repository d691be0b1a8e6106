// One run of a fuzz target, under the limits of a small device. It may end as any operation of the engine
// may: for a damaged file or for want of memory. Every other exception is a finding.
#pragma once

#include <new>

#include "engine/common/errors.h"
#include "engine/common/memory/heap.h"
#include "engine/common/memory/heap_account.h"

namespace kx {

template <typename Use>
int FuzzRun(const Use& use, size_t heap = 256 << 20) {
    SetEngineHeapLimit(heap);
    g_HeapAccount.restartObjects();
    try {
        use();
    } catch (const EngineError&) {
    } catch (const std::bad_alloc&) {
    } catch (const TaskEnd&) {
    }
    return 0;
}

}  // namespace kx
