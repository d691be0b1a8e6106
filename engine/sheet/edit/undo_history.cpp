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
    m_lastDroppedId = m_edits.front()->id();
    m_edits.pop_front();
    --m_nextIndex;
    return true;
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

void xlsSUndoManager::forEachKeptCell(const std::function<void(xlsCell&)>& visit) {
    for (const auto& edit : m_edits) edit->forEachKeptCell(visit);
}

void xlsSUndoManager::forEachKeptNameText(const std::function<void(RefString&)>& visit) {
    for (const auto& edit : m_edits) edit->forEachKeptNameText(visit);
}

void xlsSUndoManager::forEachKeptLink(const std::function<void(xlsHyperlink&)>& visit) {
    for (const auto& edit : m_edits) edit->forEachKeptLink(visit);
}

void xlsSUndoManager::discardAll() {
    m_lastDroppedId = lastStepId();
    m_edits.clear();
    m_nextIndex = 0;
}

void xlsSUndoManager::trimToLimit() {
    if (size() <= m_limit) return;
    const int32_t first = std::clamp(m_nextIndex - (m_limit + 1) / 2, 0, size() - m_limit);
    if (first > 0) m_lastDroppedId = m_edits[first - 1]->id();
    m_edits.resize(first + m_limit);
    m_edits.erase(m_edits.begin(), m_edits.begin() + first);
    m_nextIndex -= first;
}

void xlsSUndoManager::removeSheetEdits(const xlsSheet& sheet) {
    for (int32_t i = size() - 1; i >= 0; --i) {
        if (m_edits[i]->forgetSheet(sheet)) continue;
        m_edits.erase(m_edits.begin() + i);
        if (i < m_nextIndex) --m_nextIndex;
    }
}

}  // namespace kx::sheet
