// The history of a document's edits.
//
// Each edit adds a record (undo_record.h) as a node of the history. The nodes of one user action form a step,
// and undo and redo always apply a whole step. The usual way to edit:
//
//   const UndoGroup step(document);                                   // model/observer.h
//   if (CUndoManager* history = GetHistory(document)) history->addRecord(type, record);
//
// All steps in the history can be applied to the document: when a record cannot be made or applied, the whole
// history is cleared, and the app is notified (api/state/notifications.h).
#pragma once

#include <cstddef>
#include <cstdint>
#include <deque>
#include <memory>
#include <optional>
#include <vector>

#include "engine/xwp/undo/page_snapshot.h"
#include "engine/xwp/undo/step_place.h"
#include "engine/xwp/undo/undo_record.h"

namespace kx {

struct CUndoNode {
    UndoType type{};
    bool continuesStep = false;  // belongs to the step of the node before it
    std::unique_ptr<CUndoRecord> record;
    bool isOfOwnPages = true;  // made on the document's own pages, not on the endless page
    // The edits that made it and that extended it last: see CUndoManager::lastNumber.
    uint64_t number = 0, lastNumber = 0;
    // Before the step, or after it when it is undone. Only in the first node of a group.
    PageSnapshot pages;
};

// The oldest node first.
using CUndoStack = std::deque<CUndoNode>;

class CUndoManager {
public:
    // The newest step is kept whole, however many nodes it has.
    static constexpr size_t kMostNodes = 300;
    static constexpr int kMostSteps = 30;

    explicit CUndoManager(const CWpDocument& document) : m_document(document) {}

    // False while a step is applied, and while WpSettings::undoSuppressed is set.
    bool isRecording() const;

    // Discards the redo list. Without a record the history is cleared.
    void addRecord(UndoType type, std::unique_ptr<CUndoRecord> record);
    // Adds a step that further edits of the same kind may reuse, as long as no other edit follows.
    void addProvisional(UndoType type, std::unique_ptr<CUndoRecord> record);
    bool isProvisional() const { return m_bProvisional; }
    // The newest record if it has this type and an edit may still extend it, else null.
    CUndoRecord* getOpenRecord(UndoType type) const;
    // To be called after extending that record: further records of the running group belong to its step.
    void joinLastStep();
    void dropLastRecord();
    // Further records of the running group belong to the newest step, if its newest record was made after the
    // edit with this number.
    void continueStepAfter(uint64_t number);
    // Records that a format was set which the text already had. There is nothing to undo, but when the app
    // discards a format preview, this must not revert the previous step.
    void noteIdleFormat() { m_bIdleFormat = true; }

    // While this is on, all records join one step. Returns whether it was on before.
    bool setGrouping(bool on);

    // For actions that the app keeps itself: undo and redo only notify it.
    void addExternalMarker();
    void removeExternalMarkers();

    // The app is told that nothing can be undone any more, unless it knows. If a step is being applied, it
    // fails.
    enum class Notice : uint8_t { none, toApp };
    void clear(Notice notice = Notice::toApp);
    void clearRedo() { m_RedoList.clear(); }

    bool canUndo() const { return !m_UndoList.empty() && !m_bLocked; }
    bool canRedo() const { return !m_RedoList.empty() && !m_bLocked; }
    // Whether the user would see it. A look that was only chosen for the next letters is no step of its own.
    bool hasStepToUndo() const { return hasStep(m_UndoList); }
    bool hasStepToRedo() const { return hasStep(m_RedoList); }
    bool isFormatChangeOnTop() const;

    // Apply one step that the user sees. False when there is none, or when any of its nodes fails: the caller must then clear
    // the history. The endless page has no headers, footnotes or floating frames, so for an edit that was
    // made on the document's own pages the view switches back to these.
    bool undo(CWpDocument& document);
    bool redo(CWpDocument& document);
    // Reverts the format changes of the last step without redo.
    bool discardFormatChange(CWpDocument& document);

    // ---- When memory runs out
    // Drops the step that is furthest from the document, of those to undo or to redo. Never the newest one.
    bool dropFurthestStep();
    // Edits are numbered in their order.
    uint64_t lastNumber() const { return m_nLastNumber; }
    // Reverts all edits after this number, without redo. False, and nothing is reverted, when there are none,
    // or when not all of them have records of their own here.
    bool takeBack(CWpDocument& document, uint64_t number);

    StepPlace m_Place;  // of the step that is applied

private:
    friend class CUndoNestedList;
    enum class Direction : uint8_t { undo, redo };

    void discardRedoList();
    void push(CUndoNode node);
    void dropOldestStep();
    void trimSteps();  // to the greatest numbers above
    int64_t countSteps() const;
    bool hasStep(const CUndoStack& list) const;
    // Moves the nodes of one step from one list to the other. Nothing when one fails, else whether it shows
    // something.
    std::optional<bool> moveStep(CWpDocument& document, Direction direction);
    bool apply(CWpDocument& document, CUndoNode& node, Direction direction);

    const CWpDocument& m_document;
    CUndoStack m_UndoList;
    CUndoStack m_RedoList;
    CUndoStack* m_pNested = nullptr;  // collects the records in place of the undo list
    uint64_t m_nLastNumber = 0;
    uint64_t m_nLostNumber = 0;  // of the newest edit whose record was dropped
    bool m_bLocked = false;      // a node is applied
    bool m_bClearPending = false;
    bool m_bProvisional = false;
    bool m_bIdleFormat = false;  // see noteIdleFormat; since the last record
    bool m_bGrouping = false;
    bool m_bGroupStart = false;  // the next record of the group starts a step
    PageSnapshot m_pages;        // before the group
};

// The document's history if edits are to be recorded now, else null.
CUndoManager* GetHistory(const CWpDocument& document);

// All records made while it lives become one node, so that a long action does not push older steps out of the
// history. An exception that ends its life clears the history.
class CUndoNestedList {
public:
    CUndoNestedList(CWpDocument& document, UndoType type);
    ~CUndoNestedList();
    CUndoNestedList(const CUndoNestedList&) = delete;
    CUndoNestedList& operator=(const CUndoNestedList&) = delete;

private:
    CUndoManager* m_history;
    UndoType m_type;
    CUndoStack m_nodes;
    int m_exceptions;
    bool m_bWasGrouping = false;
};

}  // namespace kx
