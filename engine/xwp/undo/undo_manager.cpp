/*
 * Keeps the history in two stacks of nodes, the last node of each being the next to apply. One or
 * more nodes make a step; all but its first in the undo list have continuesStep set. Recording
 * pushes nodes there, or into a nested list that later becomes a single node, and undo and redo
 * move whole steps across and restore the pages. While a record runs the history is locked:
 * GetHistory gives null, so the edits of the record are not recorded, and a call of clear is only
 * noted and makes the step fail.
 */
#include "engine/xwp/undo/undo_manager.h"

#include <algorithm>
#include <exception>
#include <iterator>
#include <ranges>
#include <utility>

#include "engine/api/state/globals.h"
#include "engine/common/task/task.h"
#include "engine/xwp/edit/text_edit.h"
#include "engine/xwp/host/long_page.h"
#include "engine/xwp/host/step_load.h"
#include "engine/xwp/model/counted_paragraph.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/settings.h"

namespace kx {

namespace {

PendingNotifications& Notifications() { return Globals().notifications; }

CUndoNode Pop(CUndoStack& stack) {
    CUndoNode node = std::move(stack.back());
    stack.pop_back();
    return node;
}

// Undo and redo go on past a step that has only nodes of this type, until one with another type is
// applied.
bool IsSeen(const CUndoNode& node) { return node.type != UndoType::typingAttr; }

void LeaveLongPage(CWpDocument& document) {
    const NoYield noYield;
    switchPageList(document, TextPages::own);
    finishLoading(document);
}

class CExternalUndoMarker final : public CUndoRecord {
public:
    // The assignment is also the result, so the step counts as applied.
    bool undo(CWpDocument&) override { return Notifications().externalUndo = true; }
    bool redo(CWpDocument&) override { return Notifications().externalRedo = true; }
};

class NestedRecord final : public CUndoRecord {
public:
    NestedRecord(UndoType type, CUndoStack nodes) : m_type(type), m_nodes(std::move(nodes)) {}
    bool undo(CWpDocument& document) override {
        return apply(document, m_nodes | std::views::reverse, &CUndoRecord::undo);
    }
    bool redo(CWpDocument& document) override { return apply(document, m_nodes, &CUndoRecord::redo); }

private:
    bool apply(CWpDocument& document, auto&& nodes, bool (CUndoRecord::*change)(CWpDocument&)) {
        constexpr UndoType kTextFormats[] = {UndoType::charFormat, UndoType::paraFormat, UndoType::numbering,
                                             UndoType::listLevel};
        bool isDone = true;
        const auto applyOne = [&](const CUndoNode& node) { return (node.record.get()->*change)(document); };
        if (m_type == UndoType::replaced) {
            // Text records reach this through CountedParagraph::of and make it forget its count
            // when a paragraph mark comes or goes.
            const CountedParagraph counted(document);
            // The last in the order of applying, so for undo it is the first recorded one. The
            // list must not be empty, which CUndoNestedList ensures.
            const auto last = std::prev(nodes.end());
            layOutTextTogether(document, [&] { isDone = std::all_of(nodes.begin(), last, applyOne); });
            return isDone && applyOne(*last);  // which shows what it has changed
        }
        const auto applyAll = [&] { isDone = std::ranges::all_of(nodes, applyOne); };
        // The other records show what they have changed, for which it must be laid out.
        std::ranges::count(kTextFormats, m_type) > 0 ? layOutCellsTogether(document, applyAll) : applyAll();
        return isDone;
    }

    UndoType m_type;
    CUndoStack m_nodes;
};

}  // namespace

// ---- Recording

bool CUndoManager::isRecording() const { return !m_bLocked && !GetWpSettings().undoSuppressed; }

void CUndoManager::discardRedoList() {
    if (!m_RedoList.empty()) Notifications().redoCleared = true;
    m_RedoList.clear();
}

int64_t CUndoManager::countSteps() const {
    return std::ranges::count(m_UndoList, false, &CUndoNode::continuesStep);
}

// Half a step could not be undone correctly. There must be a newer one.
void CUndoManager::dropOldestStep() {
    do {
        if (m_UndoList.front().type == UndoType::external) Notifications().externalUndoDeleted = true;
        // Remembers the newest number that was dropped, so that takeBack refuses to return to a
        // state before it.
        m_nLostNumber = std::max(m_nLostNumber, m_UndoList.front().lastNumber);
        m_UndoList.pop_front();
    } while (m_UndoList.front().continuesStep);
}

void CUndoManager::push(CUndoNode node) {
    node.isOfOwnPages = !m_document.m_bContinuousView;
    node.number = node.lastNumber = ++m_nLastNumber;
    // Only the node that begins a step carries the pages, as they were when the grouping began.
    if (m_bGrouping && !node.continuesStep) node.pages = m_pages;
    m_bIdleFormat = false;
    m_UndoList.push_back(std::move(node));
    trimSteps();
}

void CUndoManager::trimSteps() {
    // The newest step stays even if it alone has more than kMostNodes nodes. The size is read anew
    // in each round, as a dropped step may have had several nodes.
    for (auto steps = countSteps(); steps > 1 && (steps > kMostSteps || m_UndoList.size() > kMostNodes);
         --steps) {
        dropOldestStep();
    }
}

void CUndoManager::addRecord(UndoType type, std::unique_ptr<CUndoRecord> record) {
    // A change that cannot be undone makes the positions in older records unreliable, so the whole
    // history goes.
    if (!record) return clear();
    // The redo list is left alone here; it is discarded when the nested list is added as one
    // record.
    if (m_pNested) return m_pNested->push_back({type, true, std::move(record)});
    discardRedoList();
    m_bProvisional = false;
    // Three records of one group get false, true and true, and so form one step. Outside of a
    // group each record begins its own.
    const bool continuesStep = m_bGrouping && !m_bGroupStart;
    m_bGroupStart = false;
    push({type, continuesStep, std::move(record)});
}

void CUndoManager::addProvisional(UndoType type, std::unique_ptr<CUndoRecord> record) {
    if (!record) return clear();
    discardRedoList();
    push({type, false, std::move(record)});
    m_bProvisional = true;
}

CUndoRecord* CUndoManager::getOpenRecord(UndoType type) const {
    // After an undo no record is open: extending one would bypass addRecord, which discards the
    // redo list, and the steps there would no longer fit.
    if (m_pNested || m_UndoList.empty() || !m_RedoList.empty()) return nullptr;
    return m_UndoList.back().type == type ? m_UndoList.back().record.get() : nullptr;
}

void CUndoManager::joinLastStep() {
    m_bGroupStart = false;
    // The node keeps its first number and gets a newer last one, which lets takeBack see that it
    // was extended later.
    m_UndoList.back().lastNumber = ++m_nLastNumber;
}

void CUndoManager::dropLastRecord() {
    if (m_UndoList.empty()) return;
    CUndoNode last = Pop(m_UndoList);
    // If the dropped record began its step, the next one begins it in its place and gets the same
    // pages.
    m_bGroupStart = !last.continuesStep;
    if (m_bGroupStart) m_pages = std::move(last.pages);
    m_bProvisional = false;
}

void CUndoManager::continueStepAfter(uint64_t number) {
    if (!m_UndoList.empty() && m_UndoList.back().number > number) m_bGroupStart = false;
}

bool CUndoManager::setGrouping(bool on) {
    // Only the outermost call begins a step and takes the pages. The old state is returned, so an
    // inner scope can set it back without ending the outer group.
    if (!m_bGrouping) m_bGroupStart = on;
    if (!m_bGrouping && on && isRecording()) m_pages = takePageSnapshot(m_document);
    return std::exchange(m_bGrouping, on);
}

void CUndoManager::addExternalMarker() {
    addRecord(UndoType::external, std::make_unique<CExternalUndoMarker>());
}

void CUndoManager::removeExternalMarkers() {
    for (CUndoStack* list : {&m_UndoList, &m_RedoList}) {
        std::erase_if(*list, [](const CUndoNode& node) { return node.type == UndoType::external; });
    }
}

void CUndoManager::clear(Notice notice) {
    // The record that is running belongs to a node still in the list, so clearing now would
    // destroy it in the middle of its work.
    if (m_bLocked) {
        m_bClearPending = true;
        return;
    }
    if (notice == Notice::toApp && !m_UndoList.empty()) Notifications().undoReset = true;
    m_UndoList.clear();
    m_RedoList.clear();
    if (m_pNested) m_pNested->clear();
    m_bProvisional = m_bIdleFormat = false;
    m_bGroupStart = true;
    // Higher than all numbers given out so far, so takeBack refuses each of them from now on.
    m_nLostNumber = ++m_nLastNumber;
}

// ---- Applying

bool CUndoManager::isFormatChangeOnTop() const {
    constexpr UndoType kFormats[] = {UndoType::cellFormat,    UndoType::charFormat,     UndoType::paraFormat,
                                     UndoType::framesChanged, UndoType::frameAlignment, UndoType::typingAttr};
    return m_bIdleFormat || (canUndo() && std::ranges::count(kFormats, m_UndoList.back().type) > 0);
}

bool CUndoManager::apply(CWpDocument& document, CUndoNode& node, Direction direction) {
    m_bProvisional = m_bIdleFormat = false;
    m_bLocked = true;
    bool applied = false;
    try {
        if (document.m_bContinuousView && node.isOfOwnPages) LeaveLongPage(document);
        applied = direction == Direction::undo ? node.record->undo(document) : node.record->redo(document);
    } catch (...) {
        // The lock must be off before clear is called, or that would only note the request.
        m_bLocked = m_bClearPending = false;
        clear();
        throw;
    }
    m_bLocked = false;
    // The exchange comes first, so that the request is reset even when the record has failed.
    if (std::exchange(m_bClearPending, false) || !applied) return false;
    SetDocModified(document);
    return true;
}

bool CUndoManager::hasStep(const CUndoStack& list) const {
    return !m_bLocked && std::ranges::any_of(list, IsSeen);
}

std::optional<bool> CUndoManager::moveStep(CWpDocument& document, Direction direction) {
    const bool isUndo = direction == Direction::undo;
    CUndoStack &from = isUndo ? m_UndoList : m_RedoList, &to = isUndo ? m_RedoList : m_UndoList;
    // In the undo list a step holds the pages from before it, in the redo list those from after
    // it. The present pages are taken before anything changes and traded for the ones to restore.
    PageSnapshot pages = takePageSnapshot(document);
    // For redo the first node of the step is on top now; for undo it is reached last, so the trade
    // waits until after the loop.
    if (!isUndo) std::swap(pages, from.back().pages);
    bool isSeen = false;
    do {
        if (!apply(document, from.back(), direction)) return {};
        isSeen |= IsSeen(from.back());
        // Undo looks at the node just moved, which tells whether the one below belongs to its
        // step; redo looks at the next node, which tells whether it continues this one.
        to.push_back(Pop(from));
    } while (!from.empty() && (isUndo ? to : from).back().continuesStep);
    if (isUndo) std::swap(pages, to.back().pages);
    restorePages(document, pages);
    m_bGroupStart = true;
    return isSeen;
}

bool CUndoManager::undo(CWpDocument& document) {
    if (!canUndo()) return false;
    // An empty result, for a failure, does not equal false, so it ends the loop as well.
    std::optional<bool> isSeen = false;
    while (isSeen == false && canUndo()) isSeen = moveStep(document, Direction::undo);
    return isSeen.has_value();
}

bool CUndoManager::redo(CWpDocument& document) {
    if (!canRedo()) return false;
    std::optional<bool> isSeen = false;
    while (isSeen == false && canRedo()) isSeen = moveStep(document, Direction::redo);
    return isSeen.has_value();
}

bool CUndoManager::discardFormatChange(CWpDocument& document) {
    if (std::exchange(m_bIdleFormat, false)) return true;
    if (!isFormatChangeOnTop()) return false;
    CUndoNode node;
    // The nodes are dropped and not moved to the redo list. It stops at the beginning of the step,
    // or earlier at a node that is no change of format.
    do {
        if (!apply(document, m_UndoList.back(), Direction::undo)) return false;
        node = Pop(m_UndoList);
    } while (node.continuesStep && isFormatChangeOnTop());
    restorePages(document, node.pages);
    return true;
}

// ---- When memory runs out

bool CUndoManager::dropFurthestStep() {
    if (m_bLocked || m_pNested) return false;
    if (!m_RedoList.empty()) {
        // The first node of the step is the last one here, unless that was a marker which the app has
        // removed.
        for (bool isLast = false; !isLast && !m_RedoList.empty(); m_RedoList.pop_front())
            isLast = !m_RedoList.front().continuesStep;
        if (m_RedoList.empty()) Notifications().redoCleared = true;
        return true;
    }
    if (countSteps() < 2) return false;
    dropOldestStep();
    return true;
}

bool CUndoManager::takeBack(CWpDocument& document, uint64_t number) {
    const auto isLater = [&](const CUndoNode& node) { return node.lastNumber > number; };
    const auto first = std::ranges::find_if(m_UndoList, isLater);
    // Nodes are undone whole, so the first later one must also have begun later. For number 10, a
    // node numbered 11 to 14 can go, but one numbered 8 to 12 holds changes from both sides and is
    // refused.
    if (first == m_UndoList.end() || first->number <= number || m_nLostNumber > number || m_bLocked)
        return false;
    while (!m_UndoList.empty() && isLater(m_UndoList.back())) {
        // Some nodes may already be gone by now, so the rest of the history cannot be kept.
        if (!apply(document, m_UndoList.back(), Direction::undo)) return clear(), false;
        const CUndoNode node = Pop(m_UndoList);
        if (!node.continuesStep) restorePages(document, node.pages);
        m_bGroupStart = !node.continuesStep;
    }
    return true;
}

// ---- Scopes

CUndoManager* GetHistory(const CWpDocument& document) {
    return document.m_Undo && document.m_Undo->isRecording() ? document.m_Undo.get() : nullptr;
}

CUndoNestedList::CUndoNestedList(CWpDocument& document, UndoType type)
    : m_history(GetHistory(document)), m_type(type), m_exceptions(std::uncaught_exceptions()) {
    // Inside another nested list this one does nothing, and the records go to the outer list.
    if (m_history && m_history->m_pNested) m_history = nullptr;
    if (!m_history) return;
    m_bWasGrouping = m_history->setGrouping(true);
    m_history->m_pNested = &m_nodes;
}

CUndoNestedList::~CUndoNestedList() {
    if (!m_history) return;
    // Must come before addRecord, which would otherwise put the new record into the list it is
    // made from.
    m_history->m_pNested = nullptr;
    // Compared with the count at the start, so that a scope opened while another exception is
    // already unwinding can still end normally.
    if (std::uncaught_exceptions() > m_exceptions) {
        m_history->clear();
    } else if (!m_nodes.empty()) {
        m_history->addRecord(m_type, std::make_unique<NestedRecord>(m_type, std::move(m_nodes)));
    }
    m_history->setGrouping(m_bWasGrouping);
}

}  // namespace kx
