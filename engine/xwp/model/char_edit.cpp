/*
 * Changes the cells of a line and settles which of two places comes first. An insert changes the
 * character array, lets CharsChanged mark the line and rebind its anchors, and then reports to the
 * observer. A recorded deletion is offered to the observer while the cells are still in the line.
 * The order functions all rest on ComparePositions, which looks at the line, then the frame, then
 * the page.
 */
#include "engine/xwp/model/char_edit.h"

#include <algorithm>
#include <utility>

#include "engine/xwp/frame/anchor.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/observer.h"

namespace kx {

void CharsChanged(CWpDocument& document, CLine& line) {
    line.m_bNeedsLayout = true;
    line.m_bPositionsValid = false;
    rebindAnchors(document, line);
}

// ---- Edits

bool insertCharAt(CWpDocument& document, CLine& line, int32_t index, const CTextChar& cell, Undo undo) {
    // An index that the array refuses ends the call before the line is marked or the observer
    // hears of it.
    if (!line.m_Chars.insertAt(index, cell)) return false;
    CharsChanged(document, line);
    if (undo == Undo::recorded) document.observer().onInserted(line, index, 1);
    return true;
}

bool insertCharsAt(CWpDocument& document, CLine& line, int32_t index, const CTextCharArray& cells,
                   Undo undo) {
    if (cells.isEmpty() || !line.m_Chars.insertAllAt(index, cells)) return false;
    CharsChanged(document, line);
    SetDocModified(document);
    if (undo == Undo::recorded) {
        document.observer().onInserted(line, index, cells.getCount());
    } else {
        document.observer().onUnrecordedEdit();
    }
    return true;
}

bool deleteChars(CWpDocument& document, CLine& line, int32_t index, int32_t count, Undo undo) {
    if (index < 0 || index >= line.getCharCount() || count <= 0) return false;
    // In a line of 10 cells, deleting 5 from index 8 becomes deleting 2.
    count = std::min(count, line.getCharCount() - index);
    for (int32_t i = index; i < index + count; ++i) {
        CFrame* frame = line.getChar(i)->getAnchoredFrame(&document);
        // Must happen before the cells go, because the frames are found through them. A frame that
        // is anchored to another line by now keeps that anchor.
        if (frame && frame->m_pAnchorLine == &line) frame->m_pAnchorLine = nullptr;
    }
    // When takeDeleted returns true, the observer has taken over the removal, and removeRange is
    // skipped so that the cells behind are not deleted too.
    const bool recorded = undo == Undo::recorded && document.observer().takeDeleted(line, index, count);
    if (!recorded) line.m_Chars.removeRange(index, count);
    CharsChanged(document, line);
    return true;
}

// ---- Order

namespace {

bool ComesAfter(const CLine& line, const CLine& other) {
    const CLine* at = &other;
    while (at && at != &line) at = at->getNextInList();
    return at && &line != &other;
}

// Both in one frame. In most cases their places tell the order. A picture in a line of exact height may have
// its baseline below that of later lines.
bool IsLineBefore(const CLine& a, const CLine& b) {
    if (a.isPlaced() != b.isPlaced()) return a.isPlaced();
    // Baseline and top must both agree. When they contradict each other or one is equal, the order
    // in the list decides.
    if (a.m_nBaseline < b.m_nBaseline && a.getTop() < b.getTop()) return true;
    if (a.m_nBaseline > b.m_nBaseline && a.getTop() > b.getTop()) return false;
    return !ComesAfter(a, b);
}

// Negative when a comes first, 0 when the order is unknown.
int CompareFrames(const CFrame& a, const CFrame& b) {
    if (!a.m_pPage || !b.m_pPage) return 0;
    if (a.m_pPage != b.m_pPage) return a.m_pPage->m_nPageNumber - b.m_pPage->m_nPageNumber;
    if (!a.getOwnerList() || a.getOwnerList() != b.getOwnerList()) return 0;
    const CFrame* at = &b;
    while (at && at != &a) at = at->getNextInList();
    // Meeting a on the way on from b means that b comes first. The caller has already dealt with
    // both being the same frame, which would give 1 here.
    return at ? 1 : -1;
}

int ComparePositions(const CLocation& a, const CLocation& b) {
    const CFrame* frameA = a.line ? a.line->getFrame() : nullptr;
    const CFrame* frameB = b.line ? b.line->getFrame() : nullptr;
    if (!frameA || !frameB) return 0;
    if (a.line == b.line) return a.getLogicalIndex() - b.getLogicalIndex();
    if (frameA != frameB) return CompareFrames(*frameA, *frameB);
    return IsLineBefore(*a.line, *b.line) ? -1 : 1;
}

}  // namespace

// Equal places count as before as well, so OrderPositions and OrderLines leave them unswapped.
bool IsPositionBefore(const CLocation& a, const CLocation& b) { return ComparePositions(a, b) <= 0; }

bool OrderPositions(CLocation& a, CLocation& b) {
    if (IsPositionBefore(a, b)) return false;
    std::swap(a, b);
    return true;
}

bool OrderLines(CLine*& a, CLine*& b) {
    if (IsPositionBefore({a, 0}, {b, 0})) return false;
    std::swap(a, b);
    return true;
}

CTextChar* StepToNextChar(CLocation& location, bool advance) {
    if (!location.line) return nullptr;
    CLocation next(location.line, location.index + 1);
    // From index 4 of a line with 5 cells this goes to index 0 of the next line. The caller's
    // location stays as it was when no cell is found there.
    if (next.index >= location.line->getCharCount()) next.set(location.line->getNextLine(), 0);
    CTextChar* cell = next.getChar();
    if (cell && advance) location = next;
    return cell;
}

// ---- Notes

bool noteMarkRaised(const CWpDocument& document, const CTextChar& cell) {
    // References are raised whatever the settings say; only the two number kinds ask the document.
    if (cell.getKind() != CharKind::note) return false;
    switch (cell.getSubKind()) {
        case kFootnoteRef:
        case kEndnoteRef:
            return true;
        case kFootnoteNumber:
            return document.m_FootnoteSettings.raised;
        case kEndnoteNumber:
            return document.m_EndnoteSettings.raised;
        default:
            return false;
    }
}

}  // namespace kx
