/*
 * Tells from a cell's attributes whether it is deleted, hidden or read, and finds the file's
 * change marks that are open at a place. findChangesAround walks from the start of the paragraph
 * and hands the cells in order to followChange, which adds a start mark to the list and removes it
 * at its end mark.
 */
#include "engine/xwp/text/tracked_text.h"

#include <utility>

#include "engine/xwp/model/document.h"
#include "engine/xwp/model/document_filter.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/text/bookmark.h"

namespace kx {

bool IsDeleted(const CWpDocument& document, const CTextChar& cell) {
    return document.getCharAttr(cell).tracked == TrackedChange::deleted;
}

bool IsHiddenText(const CWpDocument& document, const CTextChar& cell) {
    return document.getCharAttr(cell).hidden && IsPlainTextCharacter(cell) && !IsLineEndChar(cell);
}

bool IsReadText(const CWpDocument& document, const CTextChar& cell) {
    return IsPlainTextCharacter(cell) && !IsDeleted(document, cell) && !IsHiddenText(document, cell);
}

bool isTrackedChange(const CWpDocument& document, const CTextChar& mark) {
    const MarkedText meaning = meaningOf(document, mark);
    return meaning == MarkedText::insertion || meaning == MarkedText::deletion;
}

void followChange(const CWpDocument& document, const CTextChar& cell, std::vector<CTextChar>& open) {
    if (!isTrackedChange(document, cell)) return;
    if (cell.getSubKind() & kBookmarkStart)
        open.push_back(cell);
    else
        std::erase_if(open, [&](const CTextChar& start) { return start.code == cell.code; });
}

std::vector<CTextChar> findChangesAround(const CWpDocument& document, const CLocation& place) {
    std::vector<CTextChar> open;
    if (!document.m_pDocFilter) return open;
    for (const CLine* line = place.line->getParaFirstLine(); line; line = line->getNextLine()) {
        // Stops before the cell at the place, so a change that begins right there does not count
        // as around it.
        const int32_t end = line == place.line ? place.index : line->getCharCount();
        for (int32_t i = 0; i < end; ++i) followChange(document, *line->getChar(i), open);
        if (line == place.line) break;
    }
    return open;
}

CTextChar withoutChange(CWpDocument& document, CTextChar cell) {
    CCharAttr look = document.getCharAttr(cell);
    // Clears the mark and tests its old value in one step; a cell without a change keeps its index
    // and the pool is not searched.
    if (std::exchange(look.tracked, TrackedChange::none) != TrackedChange::none)
        cell.attrIndex = document.m_CharAttrPool.findOrAdd(look);
    return cell;
}

}  // namespace kx
