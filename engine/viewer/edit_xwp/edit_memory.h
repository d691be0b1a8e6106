// What happens when memory runs out while a text, a note or a presentation is edited.
//
// An edit has no way back from its middle: text that it is moving would be lost. So it may take more memory
// than allowed until it is done. Then caches and old steps of the history give way, and if that is not
// enough, a large edit is taken back: only the request fails, and nothing else is lost. A small one always
// stays.
#pragma once

#include <cstddef>
#include <cstdint>

#include "engine/common/memory/heap_account.h"

namespace kx {

class CWpDocument;
struct EngineContext;

class EditMemory {
public:
    explicit EditMemory(const EngineContext& context);
    // What stays may fill the memory, but leaves some to show and save the document.
    ~EditMemory();
    EditMemory(const EditMemory&) = delete;
    EditMemory& operator=(const EditMemory&) = delete;
    // For an edit that can grow without end, between two of its steps: whether it must stop there. Then it is
    // taken back.
    bool mustStop();
    // To be called when the edit is done. Throws std::bad_alloc if it was taken back.
    void settle();
    // For an edit that has failed: reverts what it had done by then, if the history has it.
    bool takeBack();

private:
    const EngineContext& m_context;
    const uint32_t m_document;  // its number
    CeilingLifted m_wholeEdit;
    size_t m_usedBefore = g_HeapAccount.used();
    uint64_t m_lastRecord = 0;
    bool m_wasModified = false;
    bool m_isStopped = false;
};

// For a save that has failed: gives it all memory that caches must leave free, at the cost of old steps of
// the history and of the photos in view, which are decoded again. Returns false if it had that already.
bool MakeRoomForSaving(CWpDocument& document);

}  // namespace kx
