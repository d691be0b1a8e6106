/*
 * Moves a location through the text character by character, into and out of the frames anchored
 * there, and scans for characters and field marks. The low-level steps cross line seams and may
 * change the location they are given even when they find nothing, so the public moves run them on
 * a copy and assign it on success. A move through objects first steps in the text, then tries to
 * enter the object it passed. At an end of the text it tries a neighbouring text frame or the
 * anchor of the frame it leaves.
 */
#include <algorithm>

#include "engine/common/text/characters.h"
#include "engine/common/text/composed_letters.h"
#include "engine/common/text/search_form.h"
#include "engine/xwp/frame/anchor_search.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/frame_order.h"
#include "engine/xwp/model/char_attr.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/location.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/table/table_parts.h"

namespace kx {

namespace {

// ---- One cell at a time, over the seams of lines and over empty lines

// The cell after a place, which moves on to the cell's line. Null at the end of the text.
CTextChar* CellAfter(CLocation& at) {
    // A loop, since the next line may be empty too. With lines of 3, 0 and 4 characters, index 3
    // of the first becomes index 0 of the third. On null the location may have moved to a later
    // empty line.
    while (at.index >= at.line->getCharCount()) {
        CLine* next = at.line->getNextLine();
        if (!next) return nullptr;
        at.set(next, 0);
    }
    return at.line->getChar(at.index);
}

CTextChar* CellBefore(CLocation& at) {
    while (at.index <= 0) {
        CLine* previous = at.line->getPrevLine();
        if (!previous) return nullptr;
        at.set(previous, previous->getCharCount());
    }
    return at.line->getChar(at.index - 1);
}

CTextChar* CellBeside(CLocation& at, Side side) {
    return side == Side::after ? CellAfter(at) : CellBefore(at);
}
// Checks no bounds. Call it once CellBeside has returned a cell, which puts the location on that
// cell's line.
void Step(CLocation& at, Side side) { at.index += side == Side::after ? 1 : -1; }

// ---- Objects in the text

// The first or last text frame of an object, where the caret enters it.
CFrame* GetEntrance(CFrame* object, Side side) {
    if (!object) return nullptr;
    // Going forward a table is entered at its first part alone, going back at its last. At the
    // anchor of another part the result is null and the move stays in the text.
    if (CTable* table = object->getTable()) {
        // All parts are read together.
        if (side == Side::after ? GetPrevTablePart(*table) : GetNextTablePart(*table)) return nullptr;
        const CTableCell* cell = getCellAtEdge(*table, side);
        object = cell ? getTextFrameOf(*cell, side) : nullptr;
    }
    return object && object->getFirstLine() ? object : nullptr;
}

CFrame* GetEntrance(const CLine& line, int32_t index, Side side) {
    const CTextChar* cell = line.getChar(index);
    return cell ? GetEntrance(cell->getAnchoredFrame(line.getDocument()), side) : nullptr;
}

// What a move to another line means when that is in another frame.
Moved MovedToFrame(const CLine& from, const CLine& to, Moved moved) {
    // The given result stands within one frame, and also for a move into a body frame from any
    // other.
    const CFrame* frame = to.getFrame();
    if (!frame || frame == from.getFrame() || frame->m_nType == FrameType::body) return moved;
    return to.getPage() == from.getPage() ? Moved::toObject : Moved::toPage;
}

// ---- One character within the text of linked frames

Moved StepBack(CLocation& at) {
    if (at.index > 0) return --at.index, Moved::inLine;
    // The end of the previous line and the start of this one are one place, so the step must also
    // pass a character: behind a line of 5 characters it goes to index 4.
    if (!CellBefore(at)) return Moved::no;
    --at.index;
    return at.line->m_bParaEnd ? Moved::toParagraph : Moved::toLine;
}

// There is no place of its own behind a paragraph mark: the next paragraph starts there.
int32_t PastParagraphMark(const CLocation& at) {
    // With 6 characters, the last a paragraph mark, index 5 becomes 6, the end of the line. Every
    // other index is kept.
    int32_t count = at.line->getCharCount();
    return at.index == count - 1 && at.line->m_bParaEnd ? count : at.index;
}

// In a paragraph's last line of 6 characters, index 4 leads to 5, before the mark, and 5 to the
// start of the next paragraph. In a line that wraps, 5 leads to 6, its end, and 6 to index 1 of
// the next line.
Moved StepForward(CLocation& at) {
    int32_t index = PastParagraphMark(at);
    if (index < at.line->getCharCount()) return at.index = index + 1, Moved::inLine;
    const bool leavesParagraph = at.line->m_bParaEnd;
    at.index = index;
    if (!CellAfter(at)) return Moved::no;
    if (leavesParagraph || at.line->m_bParaStart) return Moved::toParagraph;
    // The start of this line is the place from which the step began.
    Moved moved = StepForward(at);
    return moved == Moved::inLine ? Moved::toLine : moved;
}

// ---- Beyond the ends of a text: to the next object, or to the anchor of this one

// The frame with the anchor that a move out of this one reaches.
CFrame& GetExit(CFrame& frame, Side side) {
    // A table in several parts is left as a whole: forward by the anchor of its last part, back by
    // that of its first.
    if (!frame.m_pCell) return frame;
    CTable& table = *frame.m_pCell->getTable();
    return (side == Side::after ? GetLastTablePart(table) : GetFirstTablePart(table)).getFrame();
}

// Behind an object that is anchored in the text comes the rest of that text, not the next object.
bool IsAnchoredInText(const CFrame& frame) {
    const CWpDocument* document = frame.getOwnerDocument();
    return frame.m_pAnchorLine && document && frame.getOwnerList() == &document->m_Frames;
}

// Tries the previous text frame, then the anchor, then the end of the body text. The place at an
// anchor is before its character, so the next move back does not enter the same object.
Moved LeaveBack(CLocation& at) {
    CFrame* frame = at.line->getFrame();
    if (!frame || frame->m_nType == FrameType::body) return Moved::no;
    if (CFrame* previous = IsAnchoredInText(*frame) ? nullptr : getPrevTextFrame(*frame)) {
        return at.moveToFrameEnd(previous) ? Moved::toObject : Moved::no;
    }
    if (at.moveToFrameOf(GetExit(*frame, Side::before))) return Moved::toObject;
    CWpDocument* document = frame->getOwnerDocument();
    return document && at.jumpDocEnd(*document) ? Moved::toObject : Moved::no;
}

Moved LeaveForward(CLocation& at) {
    // A body frame is not refused here as in LeaveBack, since getNextTextFrame may lead on from
    // it. With no next frame, moveToFrameOf turns the body down and the move fails.
    CFrame* frame = at.line->getFrame();
    if (!frame) return Moved::no;
    if (CFrame* next = IsAnchoredInText(*frame) ? nullptr : getNextTextFrame(*frame)) {
        return at.moveToFrameStart(next) ? Moved::toObject : Moved::no;
    }
    if (!at.moveToFrameOf(GetExit(*frame, Side::after))) return Moved::no;
    // The location is before the anchor character. Without this step the next move forward could
    // enter the same object again.
    StepForward(at);
    return Moved::toObject;
}

}  // namespace

CTextChar* CLocation::getCharAround(Side side) const {
    CLocation at = *this;
    return isValid() ? CellBeside(at, side) : nullptr;
}

Moved CLocation::moveBack(Through through) {
    if (!isValid()) return Moved::no;
    CLocation to = *this;
    Moved moved = StepBack(to);
    if (moved == Moved::no) {
        if (through == Through::objects) moved = LeaveBack(to);
    } else if (through == Through::objects) {
        // After a step back the character passed is the one at to.index; in moveForward it is the
        // one before the location.
        CFrame* object = GetEntrance(*to.line, to.index, Side::before);
        moved = object && to.moveToFrameEnd(object) ? Moved::toObject : MovedToFrame(*line, *to.line, moved);
    }
    if (moved != Moved::no) assign(to);
    return moved;
}

Moved CLocation::moveForward(Through through) {
    if (!isValid()) return Moved::no;
    CLocation to = *this;
    Moved moved = StepForward(to);
    if (moved == Moved::no) {
        if (through == Through::objects) moved = LeaveForward(to);
    } else if (through == Through::objects) {
        CFrame* object = GetEntrance(*to.line, to.index - 1, Side::after);
        moved =
            object && to.moveToFrameStart(object) ? Moved::toObject : MovedToFrame(*line, *to.line, moved);
    }
    if (moved != Moved::no) assign(to);
    return moved;
}

// ---- To the ends of things

bool CLocation::moveToParaStart() {
    CLine* start = line;
    while (start && !start->m_bParaStart) start = start->getPrevLine();
    return start && set(start, 0);
}

bool CLocation::moveToParaEnd() {
    CLine* end = isValid() ? line : nullptr;
    while (end && !end->m_bParaEnd) end = end->getNextLine();
    return end && set(end, std::max(end->getCharCount() - 1, 0));
}

void CLocation::moveToLineEnd() {
    if (!line) return;
    // A line of 10 characters gives 10 while another line follows, and 9 when none does.
    int32_t count = line->getCharCount();
    set(line, line->getNextLine() ? count : std::max(count - 1, 0));
}

bool CLocation::moveToFrameStart(CFrame* frame) {
    if (!frame && line) frame = line->getFrame();
    CLine* first = frame ? frame->getFirstLine() : nullptr;
    return first && set(first, 0);
}

bool CLocation::moveToFrameEnd(CFrame* frame) {
    if (!frame && line) frame = line->getFrame();
    CLine* last = frame ? frame->getLastLine() : nullptr;
    if (!last) return false;
    set(last, 0);
    moveToLineEnd();
    return true;
}

bool CLocation::moveToFrameOf(CFrame& frame) {
    if (frame.m_nType == FrameType::cell) {
        CFrame* table = frame.m_pCell ? frame.m_pCell->getTableFrame() : nullptr;
        return table && moveToFrameOf(*table);
    }
    CWpDocument* document = frame.getOwnerDocument();
    if (frame.m_nType == FrameType::body || !document) return false;
    // The remembered anchor place is a shortcut that counts only if the character there still
    // anchors this frame. Otherwise the document is searched by the frame's id.
    const CTextChar* anchor =
        frame.m_pAnchorLine ? frame.m_pAnchorLine->getChar(frame.m_nAnchorIndex) : nullptr;
    if (anchor && anchor->getAnchoredFrame(document) == &frame) {
        return set(frame.m_pAnchorLine, frame.m_nAnchorIndex);
    }
    return findAnchorAnywhere(*document, frame.getId(), *this);
}

bool CLocation::jumpDocStart(CWpDocument& document) {
    for (const auto& page : document.getActivePages()) {
        if (CLine* first = page->getFirstLine()) return set(first, 0);
    }
    CFrame* frame = getFirstTextFrame(document);
    return frame && moveToFrameStart(frame);
}

bool CLocation::jumpDocEnd(CWpDocument& document) {
    CPageList& pages = document.getActivePages();
    for (int32_t number = pages.getCount(); number > 0; --number) {
        CLine* last = pages.getPage(number)->getLastLine();
        if (last) return set(last, std::max(last->getCharCount() - (last->m_bParaEnd ? 1 : 0), 0));
    }
    return false;
}

// ---- To something

static bool SkipSameAttr(CLocation& location, const CTextChar& model, Side side) {
    if (!location.isValid()) return false;
    // `at` may cross to another line just to look at a character. The location follows only after
    // a character that matches, so without one it stays on its own line. The result is true even
    // if nothing was skipped.
    CLocation at = location;
    while (const CTextChar* cell = CellBeside(at, side)) {
        if (!cell->isLike(model) || IsLineEndChar(*cell)) break;
        Step(at, side);
        location.assign(at);
    }
    return true;
}

bool CLocation::skipSameAttrBack(const CTextChar& model) { return SkipSameAttr(*this, model, Side::before); }
bool CLocation::skipSameAttrForward(const CTextChar& model) {
    return SkipSameAttr(*this, model, Side::after);
}

static bool Matches(const CTextChar& cell, const CharPattern& wanted) {
    CharKind kind = cell.getKind();
    uint8_t subKind = cell.getSubKind();
    bool sameKind = !wanted.kind || kind == *wanted.kind;
    bool sameSubKind = wanted.subKind && subKind == *wanted.subKind;
    // A sub-kind need only share a bit: a wanted 3 accepts 1, 2 and 3, but not 4.
    bool sharesFlag = wanted.subKind && (subKind & *wanted.subKind);
    bool sameCode = wanted.code && cell.code == *wanted.code;
    // Not the plain negation of the test below: a field mark that shares no bit with the wanted
    // sub-kind matches here even if its kind is the wanted one.
    if (wanted.invert) {
        if (sameCode) return false;
        bool otherField = kind == CharKind::field && wanted.subKind && !sharesFlag;
        return otherField || ((!wanted.kind || !sameKind) && !sameSubKind);
    }
    if (wanted.code && !sameCode) return false;
    // A code alone matches plain text only, since other characters use their code differently: in
    // a field mark it is the id, and id 65 is not an A.
    if (!wanted.kind && !wanted.subKind) return !wanted.code || IsPlainTextCharacter(cell);
    return sameKind && (!wanted.subKind || sameSubKind || sharesFlag);
}

bool CLocation::findForward(const CharPattern& pattern) {
    if (!isValid()) return false;
    // The character right after the location is tested first, so a repeated search has to step
    // past the last match.
    for (CLocation at = *this; const CTextChar* cell = CellAfter(at); Step(at, Side::after)) {
        if (!Matches(*cell, pattern)) continue;
        assign(at);
        return true;
    }
    return false;
}

static bool MatchesCode(const CTextChar& cell, int32_t code, bool ignoreCase) {
    const auto form = [&](int32_t unit) { return ToSearchForm(static_cast<char16_t>(unit), !ignoreCase); };
    const bool isSame = cell.code == code || form(cell.code) == form(code);
    return isSame && IsPlainTextCharacter(cell);
}

// Testing starts one character further on, so repeated calls advance: in "abcb" from index 1,
// looking for b, the character at 2 is tried and the one at 3 found. The character at the location
// itself is examined only for an object to enter.
Moved CLocation::stepToChar(int32_t code, bool ignoreCase) {
    if (!isValid()) return Moved::no;
    auto enter = [&](int32_t at) {
        CFrame* object = GetEntrance(*line, at, Side::after);
        if (!object) return Moved::no;
        const CPage* page = line->getPage();
        moveToFrameStart(object);
        return line->getPage() == page ? Moved::toObject : Moved::toPage;
    };

    for (int32_t i = PastParagraphMark(*this); i < line->getCharCount(); ++i) {
        if (Moved moved = enter(i); moved != Moved::no) return moved;
        // The first character of the next line is not tested; the code below stops before it and
        // leaves that to the caller.
        if (i + 1 == line->getCharCount()) break;
        const bool found = MatchesCode(*line->getChar(i + 1), code, ignoreCase);
        const bool hasParts = IsLetterPart(line->m_Chars.getCodeAfter(i + 1));
        if (!found && !hasParts) continue;
        index = i + 1;
        return found ? Moved::found : Moved::inLine;
    }

    auto isEmptyParagraph = [](const CLine& at) {
        return at.getCharCount() == 1 && at.getFirstChar()->code == kParagraphMark;
    };
    // Empty paragraphs are passed over, but not the last line of the text, so `next` is null only
    // if no line follows at all.
    CLine* next = line->getNextLine();
    while (next && isEmptyParagraph(*next) && next->getNextLine()) next = next->getNextLine();
    if (!next) {
        CLocation to = *this;
        Moved moved = LeaveForward(to);
        if (moved != Moved::no) assign(to);
        return moved;
    }
    const CLine* from = line;
    assign({next, 0});
    return MovedToFrame(*from, *next, next->m_bParaStart ? Moved::toParagraph : Moved::toLine);
}

// ---- Fields

// Over a field from one end to before the mark at the other.
static bool SkipField(CLocation& location, Side side, bool stepOver) {
    if (!location.isValid()) return false;
    uint8_t opens = side == Side::after ? kFieldStart : kFieldEnd;
    uint8_t closes = side == Side::after ? kFieldEnd : kFieldStart;
    CLocation at = location;
    const CTextChar* cell = CellBeside(at, side);
    if (!cell || GetFieldSubKind(*cell) == 0) return false;
    // With start A, start B, end B, end A, the scan begins behind start A, reaches depth 1 at
    // start B and 0 again at end B, and stops at end A. A character that is both kinds of mark
    // leaves the depth as it was.
    int depth = 0;
    for (Step(at, side); (cell = CellBeside(at, side)); Step(at, side)) {
        uint8_t mark = GetFieldSubKind(*cell);
        if (mark & opens) ++depth;
        if (!(mark & closes) || depth-- > 0) continue;
        if (stepOver) Step(at, side);
        location.assign(at);
        return true;
    }
    return false;
}

bool CLocation::skipFieldForward(bool stepOver) { return SkipField(*this, Side::after, stepOver); }

bool CLocation::skipFieldBackward(bool stepOver) {
    const CTextChar* before = getCharAround(Side::before);
    const CTextChar* after = getCharAround(Side::after);
    bool betweenFields = before && after && (GetFieldSubKind(*before) & kFieldEnd) && GetFieldSubKind(*after);
    return !betweenFields && SkipField(*this, Side::before, stepOver);
}

int32_t CLocation::getFieldNeighbourCode(Side side) const {
    if (!isValid()) return 0;
    const CTextChar* neighbour = getCharAround(side);
    if (!neighbour || GetFieldSubKind(*neighbour) == 0) return -1;
    CLocation at = *this;
    // A skip brings `at` next to the mark at the field's other end, whose code is returned.
    // Backward the skip also fails between two fields; then `at` has not moved and the mark
    // directly before it is read.
    bool skipped = side == Side::after ? at.skipFieldForward(false) : at.skipFieldBackward(false);
    if (!skipped && side == Side::after) return -1;
    const CTextChar* mark = at.getCharAround(side);
    return mark ? mark->code : 0;
}

static CTextChar* FindMemoStart(CLocation& location, Side side) {
    CWpDocument* document = location.getDocument();
    if (!document) return nullptr;
    // In a damaged file a frame may be anchored in its own text. Each is entered once and left once.
    size_t framesLeft = 2 * getAllTextFrames(*document).size() + 1;
    CLocation at = location;
    for (;;) {
        CTextChar* cell = CellBeside(at, side);
        const Moved moved =
            side == Side::after ? at.moveForward(Through::objects) : at.moveBack(Through::objects);
        // With 3 text frames, 7 moves between frames are allowed and the eighth ends the search.
        if (moved == Moved::no || (moved >= Moved::toObject && framesLeft-- == 0)) return nullptr;
        const bool isStart = cell && IsMemoMark(*cell) && (cell->getSubKind() & kFieldStart);
        if (!isStart || cell->code == document->m_nActiveMemo) continue;
        location.assign(at);
        return cell;
    }
}

CTextChar* CLocation::findFieldStartBack() { return FindMemoStart(*this, Side::before); }
CTextChar* CLocation::findFieldStartForward() { return FindMemoStart(*this, Side::after); }

}  // namespace kx
