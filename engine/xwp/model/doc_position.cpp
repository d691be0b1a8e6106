/*
 * Turns a place in the text into a paragraph ordinal and a character offset, and finds the place
 * again from those. Writing goes through SetFrame and getParaPosition, reading through FindStart
 * and locateParaPosition. Both directions must start at the same line and use the same NextLine
 * function, so set() belongs with locate() and setInBody() with locateInReadingOrder(). For body
 * text in flow order, a CountedParagraph shortens the walk and is told of each paragraph reached.
 */
#include "engine/xwp/model/doc_position.h"

#include <algorithm>

#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/frame_order.h"
#include "engine/xwp/frame/header_copies.h"
#include "engine/xwp/frame/table_seams.h"
#include "engine/xwp/model/counted_paragraph.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/table/table.h"

namespace kx {

namespace {

using NextLine = CLine* (*)(CWpDocument&, CLine&);

// Wraps getNextLine as a NextLine, and CountedIn compares against its address to recognise flow
// order.
CLine* NextInFlow(CWpDocument&, CLine& line) { return line.getNextLine(); }

CLine* getFirstTextLine(CWpDocument& document) {
    CLocation start;
    return start.jumpDocStart(document) ? start.line : nullptr;
}

// Goes back as long as the note id stays the same, because one area can hold the lines of several
// notes.
CLine* getFirstLineOfNote(CLine& line) {
    CLine* first = &line;
    for (CLine* previous = first; previous && previous->m_nNoteId == line.m_nNoteId;) {
        first = previous;
        previous = previous->getPrevLine();
    }
    return first;
}

// Where counting starts for a text of this kind.
CLine* StartOf(CWpDocument& document, const CFrame& frame, CLine& line) {
    if (frame.m_nType == FrameType::body) return getFirstTextLine(document);
    // An edit may have left the first piece of a divided cell without lines.
    const bool goesBack = frame.m_nType == FrameType::noteArea || !frame.getFirstLine();
    return goesBack ? getFirstLineOfNote(line) : frame.getFirstLine();
}

// Text in a table's cell is counted from the start of the text that holds the table.
CLine* StartInBody(CWpDocument& document, const CFrame& frame, CLine& line) {
    if (frame.m_nType != FrameType::cell) return StartOf(document, frame, line);
    CFrame* table = frame.m_pCell ? frame.m_pCell->getTableFrame() : nullptr;
    CLocation anchor;
    // Without a table frame or an anchor this is null, which makes getParaPosition fail.
    return table && anchor.moveToFrameOf(*table) ? anchor.line->getFirstLineOfFlow() : nullptr;
}

// The pieces of a divided cell come and go with the layout, all but the first.
const CFrame& GetLastingFrame(const CFrame& frame) {
    const CFrame* lasting = &frame;
    while (lasting->m_nType == FrameType::cell) {
        const CFrame* previous = lasting->getPrevLinkedFrame();
        if (!previous) break;
        lasting = previous;
    }
    return *lasting;
}

// Ordinals in reading order may differ from those in flow order, so the two must not share one
// remembered count.
CountedParagraph* CountedIn(const CWpDocument& document, FrameType type, NextLine next) {
    return type == FrameType::body && next == NextInFlow ? CountedParagraph::of(document) : nullptr;
}

// Counts paragraphs and characters from a line up to a place.
bool getParaPosition(CWpDocument& document, CLine* from, CLine* to, int32_t index, NextLine next,
                     CDocPosition& position) {
    // position.frameType must be set before this call, since CountedIn depends on it.
    position.paraOrdinal = position.charOffset = 0;
    CountedParagraph* const counted = CountedIn(document, position.frameType, next);
    CLine* paragraph = from;
    CLine* line = from;
    if (counted) {
        CLine* const first = to->getParaFirstLine();
        if (const std::optional<int32_t> ordinal = counted->ordinalOf(*first)) {
            position.paraOrdinal = *ordinal;
            // With the ordinal known, the walk starts at the paragraph's first line instead of at
            // the start of the text.
            paragraph = line = first;
        }
    }
    while (line && line != to) {
        const bool endsParagraph = line->m_bParaEnd;
        line = next(document, *line);
        if (!endsParagraph) continue;
        ++position.paraOrdinal;
        paragraph = line;
    }
    // The walk ran out of lines without meeting the target, so the target does not belong to this
    // text.
    if (!line) return false;
    if (counted) counted->note(*paragraph, position.paraOrdinal);
    // Adds up the lines of the paragraph before the target. With 40 lasting cells in the first
    // line, a place 5 lasting cells into the second gets offset 45.
    for (; paragraph != line; paragraph = next(document, *paragraph)) {
        position.charOffset += countLastingCells(*paragraph, 0, paragraph->getCharCount());
    }
    position.charOffset += countLastingCells(*line, 0, index);
    return true;
}

bool IsFurniture(FrameType type) { return type == FrameType::header || type == FrameType::footer; }

void SetFrame(CDocPosition& position, const CFrame& frame, const CLine& line, int32_t pageless) {
    // Clears what an earlier use left behind. The pageless value stands in as page number for a
    // frame that is on no page.
    position = {};
    position.frameType = frame.m_nType;
    position.pageNumber = frame.m_pPage ? frame.m_pPage->m_nPageNumber : pageless;
    // The layout replaces the pages' copies of a section's header, which all name their original. A header of
    // a page's own gets the id of the one before it.
    position.frameId = !IsFurniture(frame.m_nType) ? getLastingId(frame)
                       : frame.m_nLinkId > 0       ? frame.m_nLinkId
                                                   : frame.getId();
    position.noteId = line.m_nNoteId;
}

CLine* FindNote(CWpDocument& document, int32_t noteId) {
    for (const auto& page : document.getActivePages()) {
        const CFrame* area = page->getNoteAreaFrame();
        if (!area) continue;
        CLine* line = area->getFirstLine();
        while (line && line->m_nNoteId != noteId) line = line->getNextLine();
        // Only the first note area found is entered. Later areas are reached through getNextLine,
        // so the search relies on their lines following in that chain.
        return line;
    }
    return nullptr;
}

// The copy on the position's page, else on the first that has one.
const CFrame* FindFurniture(CWpDocument& document, const CDocPosition& position) {
    const CFrame* found = nullptr;
    for (const auto& page : document.getActivePages()) {
        const CFrame* copy =
            position.frameType == FrameType::header ? page->getHeaderFrame() : page->getFooterFrame();
        // The first copy with this link id is kept until one on the wanted page replaces it.
        if (copy && copy->m_nLinkId == position.frameId &&
            (!found || page->m_nPageNumber == position.pageNumber))
            found = copy;
    }
    // A header or footer stored under its own id has no matching link id and is found by this
    // lookup.
    return found ? found : document.findFrameById(position.frameId);
}

CLine* FindStart(CWpDocument& document, const CDocPosition& position) {
    if (position.frameType == FrameType::body) return getFirstTextLine(document);
    if (position.frameType == FrameType::noteArea) return FindNote(document, position.noteId);
    const CFrame* frame = IsFurniture(position.frameType)
                              ? FindFurniture(document, position)
                              : findLastingFrame(document, position.frameId, position.pageNumber);
    // The text of a divided cell may begin in a later piece.
    while (frame && !frame->getFirstLine()) frame = frame->getNextLinkedFrame();
    return frame ? frame->getFirstLine() : nullptr;
}

bool locateParaPosition(CWpDocument& document, const CDocPosition& position, CLocation& location,
                        bool lenient, NextLine next) {
    CountedParagraph* const counted = CountedIn(document, position.frameType, next);
    CLine* const near = counted ? counted->find(position.paraOrdinal) : nullptr;
    // A paragraph from find() is already the wanted one, so the loop below has nothing left to
    // count.
    CLine* line = near ? near : FindStart(document, position);
    if (!location.set(line, 0)) return false;

    for (int32_t left = near ? 0 : position.paraOrdinal; left > 0; line = next(document, *line)) {
        // Paragraph ends are counted, not lines: ordinal 2 is reached on the line after the second
        // end.
        if (line->m_bParaEnd) --left;
        if (next(document, *line)) continue;
        // The text has too few paragraphs. A lenient search settles for the end of the last line,
        // a strict one fails.
        return lenient && location.set(line, line->getCharCount());
    }
    // The line is the first of its paragraph here, as note() requires.
    if (counted) counted->note(*line, position.paraOrdinal);
    for (int32_t left = position.charOffset;;) {
        const int32_t count = countLastingCells(*line, 0, line->getCharCount());
        // An offset equal to the line's count stops here: with 40 cells in the first line, 40 is
        // resolved from that line, while 45 leaves 5 for the next.
        if (left <= count) return location.set(line, 0) && advanceByLastingCells(location, left);
        left -= count;
        CLine* following = next(document, *line);
        // A lenient search stays in its paragraph and falls back to the last cell of its last
        // line, or to 0 in an empty one. A strict search counts on into the following lines and
        // fails only when there are none.
        if (!following || (lenient && line->m_bParaEnd)) {
            return lenient && location.set(line, std::max(line->getCharCount() - 1, 0));
        }
        line = following;
    }
}

}  // namespace

// The frame is replaced by the first piece of a divided cell, so the position does not depend on
// how the layout divides it. When counting fails, the object has already been overwritten.
bool CDocPosition::set(CWpDocument* document, const CFrame* frame, CLine* line, int32_t index) {
    if (!document || !frame || !line) return false;
    const CFrame& holder = GetLastingFrame(*frame);
    SetFrame(*this, holder, *line, 1);
    return getParaPosition(*document, StartOf(*document, holder, *line), line, index, NextInFlow, *this);
}

bool CDocPosition::setInBody(CWpDocument* document, const CFrame* frame, CLine* line, int32_t index) {
    if (!document || !frame || !line) return false;
    SetFrame(*this, *frame, *line, 0);
    // Makes FindStart begin at the document's first text line, although frameId and pageNumber
    // still tell of the given frame.
    frameType = FrameType::body;
    return getParaPosition(*document, StartInBody(*document, *frame, *line), line, index,
                           getNextLineInReadingOrder, *this);
}

bool CDocPosition::locate(CWpDocument& document, CLocation& location, bool lenient) const {
    return locateParaPosition(document, *this, location, lenient, NextInFlow);
}

bool CDocPosition::locateInReadingOrder(CWpDocument& document, CLocation& location, bool lenient) const {
    return locateParaPosition(document, *this, location, lenient, getNextLineInReadingOrder);
}

// Evens out the offsets in a copy, so that == decides on everything else.
bool CDocPosition::isSameParagraph(const CDocPosition& other) const {
    CDocPosition there = other;
    there.charOffset = charOffset;
    return *this == there;
}

// With n = 3 and the other at offset 10, offset 10 is same, 11 and 12 are within, 13 is behind and
// 7 is before. Anything else is none, as is a different paragraph.
CDocPosition::Relation CDocPosition::relationTo(const CDocPosition& other, int32_t n) const {
    // An edit that continues a very long one starts a record of its own.
    static constexpr int32_t kLongestEdit = 29999;
    if (n > kLongestEdit || !isSameParagraph(other)) return Relation::none;
    int32_t distance = charOffset - other.charOffset;
    if (distance == 0) return Relation::same;
    if (distance == n) return Relation::behind;
    if (distance > 0 && distance < n) return Relation::within;
    return distance == -n ? Relation::before : Relation::none;
}

}  // namespace kx
