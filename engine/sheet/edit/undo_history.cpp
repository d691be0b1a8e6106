/*
 * Keeps all steps in one deque, in which m_nextIndex parts those that can be undone, before it,
 * from those that can be redone, from it on.
 */
#include "engine/sheet/edit/undo_history.h"

#include <algorithm>

namespace kx::sheet {

void xlsSUndoManager::setLimit(int32_t limit) {
    m_limit = std::clamp(limit, 0, kHighestLimit);
    trimToLimit();
}

void xlsSUndoManager::addEdit(std::unique_ptr<xlsSSUndoableEdit> edit) {
    dropRedo();
    m_edits.push_back(std::move(edit));
    m_nextIndex = size();
    trimToLimit();
}

bool xlsSUndoManager::dropFurthest() {
    if (m_nextIndex < size()) {
        m_edits.pop_back();
        return true;
    }
    if (size() < 2) return false;
    dropOldest();
    return true;
}

void xlsSUndoManager::dropRedoBehind(int32_t count) {
    while (size() > count) m_edits.pop_back();
}

void xlsSUndoManager::dropOldest() {
    m_lastDroppedId = m_edits.front()->id();
    m_edits.pop_front();
    --m_nextIndex;
}

size_t xlsSUndoManager::takenBytes() const {
    size_t bytes = 0;
    for (const auto& edit : m_edits) bytes += edit->takenBytes();
    return bytes;
}

void xlsSUndoManager::undoAndDropRedo() {
    undo();
    dropRedo();
}

void xlsSUndoManager::discardAll() {
    dropRedo();
    while (m_nextIndex > 0) dropOldest();
}

void xlsSUndoManager::trimToLimit() {
    if (size() <= m_limit) return;
    // The kept window lies around the present, with half of it, rounded up, for undo. With 10
    // steps, m_nextIndex 5 and a limit of 4, first is 3: steps 3 to 6 stay and m_nextIndex becomes
    // 2. The clamp shifts the window if one side has too few steps.
    const int32_t first = std::clamp(m_nextIndex - (m_limit + 1) / 2, 0, size() - m_limit);
    dropRedoBehind(first + m_limit);
    for (int32_t dropped = 0; dropped < first; ++dropped) dropOldest();
}

}  // namespace kx::sheet
