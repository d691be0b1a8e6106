// The undo and redo steps of a workbook. It must be destroyed before its workbook. Objects of a step may
// belong to a sheet that the step nearer to the present has taken out of the workbook, so those that are
// furthest from it always go first.
#pragma once

#include <deque>
#include <memory>

#include "engine/sheet/edit/undo_record.h"

namespace kx::sheet {

class xlsSUndoManager {
public:
    static constexpr int32_t kUsualLimit = 10;
    static constexpr int32_t kHighestLimit = 50;

    int32_t getLimit() const { return m_limit; }
    // 0 switches the history off. The steps that are kept are those nearest to the current state.
    void setLimit(int32_t limit);

    // Drops the steps that could be redone, and the oldest step when there are more than the limit.
    void addEdit(std::unique_ptr<xlsSSUndoableEdit> edit);
    void dropRedo() { dropRedoBehind(m_nextIndex); }
    // To free memory: drops a step that could be redone, or else the oldest. Returns false if only the last
    // one is left.
    bool dropFurthest();
    size_t takenBytes() const;
    void discardAll();

    // Null for nothing.
    xlsSSUndoableEdit* editToUndo() const {
        return m_nextIndex > 0 ? m_edits[m_nextIndex - 1].get() : nullptr;
    }
    xlsSSUndoableEdit* editToRedo() const {
        return m_nextIndex < size() ? m_edits[m_nextIndex].get() : nullptr;
    }
    void undo() { m_edits.at(--m_nextIndex)->undo(); }
    void undoAndDropRedo();
    void redo() { m_edits.at(m_nextIndex++)->redo(); }
    // The id of the step that was done last, also when the history no longer has it; 0 before any.
    uint64_t lastStepId() const {
        const xlsSSUndoableEdit* last = editToUndo();
        return last ? last->id() : m_lastDroppedId;
    }

private:
    int32_t size() const { return static_cast<int32_t>(m_edits.size()); }
    void trimToLimit();
    void dropRedoBehind(int32_t count);
    void dropOldest();

    std::deque<std::unique_ptr<xlsSSUndoableEdit>> m_edits;
    int32_t m_nextIndex = 0;
    int32_t m_limit = kUsualLimit;
    uint64_t m_lastDroppedId = 0;  // of the steps that cannot be undone any more
};

}  // namespace kx::sheet
