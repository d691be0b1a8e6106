#include "engine/viewer/edit_xwp/edit_memory.h"

#include <algorithm>
#include <new>

#include "engine/viewer/text_document/document_host.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/undo/undo_manager.h"
#include "engine/xwp/view/cmd_engine.h"
#include "engine/xwp/view/invalidate.h"

namespace kx {

namespace {

constexpr size_t kSmallEdit = 64 << 10;

CWpDocument* GetEditedDocument(const EngineContext& context) {
    CWpDocument* document = GetTextDocument(context);
    return document && document->m_Undo ? document : nullptr;
}

// Frees what the document can do without, until there is room for this much. Returns false if there is not.
bool MakeRoom(CWpDocument& document, size_t wanted) {
    const auto isDone = [&] { return g_HeapAccount.roomBelow(g_HeapAccount.ceiling) >= wanted; };
    if (isDone()) return true;
    if (document.m_CmdEngine) document.m_CmdEngine->purgeFarPageCaches(CCmdEngine::Purge::always);
    while (!isDone() && document.m_Undo && document.m_Undo->dropFurthestStep()) {
    }
    return isDone();
}

}  // namespace

bool MakeRoomForSaving(CWpDocument& document) {
    HeapAccount& heap = g_HeapAccount;
    const size_t room = heap.roomBelow(heap.ceiling);
    while (document.m_Undo && document.m_Undo->dropFurthestStep()) {
    }
    heap.keepFree(heap.headroom());
    return heap.roomBelow(heap.ceiling) > room + kSmallEdit;
}

EditMemory::EditMemory(const EngineContext& context) : m_context(context) {
    if (const CWpDocument* document = GetEditedDocument(context))
        m_lastRecord = document->m_Undo->lastNumber();
}

void EditMemory::settle() {
    CWpDocument* document = GetEditedDocument(m_context);
    // Between the limit and the ceiling, which caches cannot use, the document must find room to be painted
    // and saved.
    HeapAccount& heap = g_HeapAccount;
    const size_t needed = std::max<size_t>(heap.headroom() / 4, 1);
    if (!document || MakeRoom(*document, 2 * needed) || heap.roomBelow(heap.ceiling) >= needed) return;
    // Text that only made the last step of the history longer cannot be taken back without that.
    const bool isStep = document->m_Undo->lastNumber() > m_lastRecord;
    const bool isLarge = heap.used() > m_usedBefore + kSmallEdit;
    const bool isTakenBack = isStep && isLarge && takeBackEdits(*document, m_lastRecord);
    heap.keepFree(needed);
    if (!isTakenBack) return;
    invalidateView(*document);
    throw std::bad_alloc();
}

}  // namespace kx
