#include "engine/viewer/edit_xwp/edit_memory.h"

#include <algorithm>
#include <new>

#include "engine/api/state/globals.h"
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

// Between the limit and the ceiling, which caches cannot use, the document must find room to be painted and
// saved.
size_t RoomAfterEdits() { return std::max<size_t>(g_HeapAccount.headroom() / 4, 1); }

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
    document.m_Frames.releasePictureImages();
    while (document.m_Undo && document.m_Undo->dropFurthestStep()) {
    }
    heap.keepFree(heap.headroom());
    return heap.roomBelow(heap.ceiling) > room + kSmallEdit;
}

EditMemory::EditMemory(const EngineContext& context)
    : m_context(context), m_document(Globals().documentNumber) {
    const CWpDocument* document = GetEditedDocument(context);
    if (!document) return;
    m_lastRecord = document->m_Undo->lastNumber();
    m_wasModified = document->m_bModified;
}

EditMemory::~EditMemory() {
    // The app may have closed the document when it was told of the edit.
    if (m_document != Globals().documentNumber) return;
    if (GetEditedDocument(m_context)) g_HeapAccount.keepFree(RoomAfterEdits());
}

bool EditMemory::mustStop() {
    const HeapAccount& heap = g_HeapAccount;
    return m_isStopped = heap.used() > heap.ceiling && heap.used() - heap.ceiling > heap.limit / 2;
}

void EditMemory::settle() {
    CWpDocument* document = GetEditedDocument(m_context);
    if (!document) return;
    const HeapAccount& heap = g_HeapAccount;
    const size_t needed = RoomAfterEdits();
    if (!m_isStopped && (MakeRoom(*document, 2 * needed) || heap.roomBelow(heap.ceiling) >= needed)) return;
    if (heap.used() > m_usedBefore + kSmallEdit && takeBack()) throw std::bad_alloc();
}

bool EditMemory::takeBack() {
    CWpDocument* document = GetEditedDocument(m_context);
    const BoundsLifted lifted;  // half taken back, the text would be damaged
    // Text that only made an earlier step of the history longer cannot be taken back without that, and stays.
    if (!document || !takeBackEdits(*document, m_lastRecord)) return false;
    if (!m_wasModified) SetDocModified(*document, false);
    invalidateView(*document);
    return true;
}

}  // namespace kx
