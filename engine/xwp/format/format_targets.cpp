/*
 * Resolves a format command to ranges of text and runs it on each of them. The walk starts with
 * the selected cells or frames, else with the range of the caret, and tables anchored in a visited
 * text add their cells to it. Frames are kept as ids and looked up just before use, because the
 * work on one range may lay out the others again. formatTargetRanges wraps the walk in undo
 * records, a common layout and the fitting of slide texts.
 */
#include "engine/xwp/format/format_targets.h"

#include <algorithm>

#include "engine/xwp/cells/table_selection.h"
#include "engine/xwp/edit/caret.h"
#include "engine/xwp/edit/fitted_texts.h"
#include "engine/xwp/edit/selecting.h"
#include "engine/xwp/edit/text_edit.h"
#include "engine/xwp/format/list_labels.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/observer.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/table/table_parts.h"
#include "engine/xwp/undo/undo_manager.h"

namespace kx {

static bool AreCellsSelected(const CWpDocument& document) {
    return document.m_TableSelection && document.m_TableSelection->hasCells();
}

bool areFramesSelected(const CWpDocument& document) {
    return AreCellsSelected(document) || !document.m_ObjectSelection.isEmpty();
}

// Nobody sees the gaps of a table, where a list would only lose numbers.
static void AddTextFrames(const CFrame& frame, std::vector<int32_t>& ids) {
    if (frame.m_pCell && isGap(*frame.m_pCell)) return;
    if (const CFrameList* members = frame.getChildren()) {
        for (const CFrame& member : *members) AddTextFrames(member, ids);
    } else if (CTable* table = frame.getTable()) {
        for (CTable* part = &GetFirstTablePart(*table); part; part = GetNextTablePart(*part)) {
            for (const CFrame* cell : part->getCellFrames()) AddTextFrames(*cell, ids);
        }
    } else if (frame.getTextBody()) {
        // A cell divided between two pages is listed once, under its first piece, since
        // getWholeText covers all pieces from there.
        const bool isLaterPiece = frame.m_pCell && frame.m_pCell->hasPrevPiece();
        const int32_t id = isLaterPiece ? FindFirstPiece(*frame.m_pCell)->getFrame()->getId() : frame.getId();
        if (std::ranges::count(ids, id) == 0) ids.push_back(id);
    }
}

std::vector<int32_t> getTargetFrameIds(const CWpDocument& document) {
    std::vector<int32_t> ids;
    if (AreCellsSelected(document)) {
        for (const auto& row : document.m_TableSelection->collectSelectedCells()) {
            for (const CFrame* cell : row) AddTextFrames(*cell, ids);
        }
    } else if (!document.m_ObjectSelection.isEmpty()) {
        for (const CFrame* frame : document.m_ObjectSelection) AddTextFrames(*frame, ids);
    } else if (const CFrame* frame = document.m_Caret->getFrame()) {
        AddTextFrames(*frame, ids);
    }
    return ids;
}

bool leavesOutLastParagraph(const CRange& range) {
    // A selection from paragraph one to the start of paragraph two has nothing of the second,
    // which keeps its format. If the range is the whole flow, nothing is left out.
    if (!isAtTextStart(range.end)) return false;
    const CRange flow = getFlowAt(range.start);
    return !flow.start.isSamePosition(range.start) || !flow.end.isSamePosition(range.end);
}

// A frame without lines gives a default range, so callers must test isValid as forEachTargetRange
// does.
CRange getWholeText(const CFrame& frame) {
    CLine* first = frame.m_pCell ? getCellFirstLine(*frame.m_pCell) : frame.getFirstLine();
    if (!first) return {};
    CLine* last = first->getLastLineOfFlow();
    return {{first, 0}, {last, last->getCharCount()}};
}

std::vector<int32_t> getCellIdsIn(const CWpDocument& document, const CRange& range) {
    std::vector<int32_t> ids;
    for (const auto& [line, from, to] : range.getLineParts()) {
        for (int32_t i = from; i < to; ++i) {
            const CFrame* frame = line->getChar(i)->getAnchoredFrame(&document);
            // AddTextFrames visits all parts of a table by itself, so anchors of later parts are
            // skipped.
            if (frame && frame->getTable() && !GetPrevTablePart(*frame->getTable()))
                AddTextFrames(*frame, ids);
        }
    }
    return ids;
}

bool forEachTargetRange(CWpDocument& document, const std::function<void(const CRange&)>& work) {
    std::vector<int32_t> ids;
    bool hasText = false;
    const auto visit = [&](const CRange& text) {
        if (!text.isValid()) return;
        // Must come before `work`, whose layout may change how the tables are divided.
        const std::vector<int32_t> cells = getCellIdsIn(document, text);
        ids.insert(ids.end(), cells.begin(), cells.end());
        work(text);
        hasText = true;
    };
    if (areFramesSelected(document))
        ids = getTargetFrameIds(document);
    else
        visit(document.m_Caret->getRange());
    // By index, because `visit` appends to `ids` and may move its storage. So nested tables are
    // reached as well: first the selection, then the cells of table A, then those of a table B
    // within A.
    for (size_t i = 0; i < ids.size(); ++i)
        if (const CFrame* frame = document.findFrameById(ids[i])) visit(getWholeText(*frame));
    return hasText;
}

bool formatTargetRanges(CWpDocument& document, UndoType type, const std::function<void(const CRange&)>& work,
                        bool choosesSizes) {
    const UndoGroup group(document);
    FittedTexts texts(document);
    // Noted ahead of the change and fitted after it, while the undo group is still open, so that
    // one step takes back both.
    if (document.m_bSlides && !choosesSizes)
        for (const int32_t id : getTargetFrameIds(document)) texts.note(document.findFrameById(id));
    bool hasText = false;
    // Text without tables needs neither a nested record nor a common layout of cells.
    if (!areFramesSelected(document) && getCellIdsIn(document, document.m_Caret->getRange()).empty()) {
        hasText = forEachTargetRange(document, work);
    } else {
        const CUndoNestedList step(document, type);
        layOutCellsTogether(document, [&] { hasText = forEachTargetRange(document, work); });
    }
    texts.fit();
    return hasText;
}

}  // namespace kx
