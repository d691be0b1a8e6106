/*
 * Widens a place in the text to the unit around it and keeps a selection within one text. Walks
 * along the text go cell by cell through SkipWhile, whose condition decides where they stop.
 * Between texts the way leads outwards: from a line to its table or frame, and on to the anchor of
 * that in the surrounding text. The functions for units return new ranges and leave the caret
 * alone, while selectFlow, selectLinkRun and adjustSelectionForMarks pass such a range on to the
 * caret. Nothing here changes the text itself.
 */
#include "engine/xwp/edit/selecting.h"

#include <algorithm>
#include <optional>
#include <set>
#include <string_view>

#include "engine/common/text/utf8.h"
#include "engine/common/text/words.h"
#include "engine/xwp/edit/caret.h"
#include "engine/xwp/edit/selection_geometry.h"
#include "engine/xwp/edit/text_splice.h"
#include "engine/xwp/format/list_labels.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/table_seams.h"
#include "engine/xwp/model/char_edit.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/text/seen_characters.h"
#include "engine/xwp/text/tracked_text.h"

namespace kx {

namespace {

// In a damaged file two frames may be anchored in each other.
constexpr int kDeepestNesting = 64;

bool Step(CLocation& place, Side side) {
    return (side == Side::before ? place.moveBack() : place.moveForward()) != Moved::no;
}

// Moves over the cells on one side as long as they are accepted.
template <typename Accept>
CLocation SkipWhile(CLocation place, Side side, Accept accept) {
    // A cell is tested before the step over it, so the result stands directly beside the first
    // cell refused, or where no cell or step is left. The condition runs once for each cell in
    // walking order, which getTextBeside uses to collect text.
    for (const CTextChar* cell; (cell = place.getCharAround(side)) && accept(*cell) && Step(place, side);)
        continue;
    return place;
}

// Both walks start from the same place, so the range is empty if neither neighbour is accepted.
template <typename Accept>
CRange RunAround(const CLocation& place, Accept accept) {
    return {SkipWhile(place, Side::before, accept), SkipWhile(place, Side::after, accept)};
}

// Gives all linked pieces of a cell one identity, so that IsSameText can compare pointers. A frame
// of another type is returned as it is.
const CFrame* FirstPieceOf(const CFrame* frame) {
    while (frame->m_nType == FrameType::cell && frame->getPrevLinkedFrame())
        frame = frame->getPrevLinkedFrame();
    return frame;
}

// The frame with this line, or the table with its cell.
const CFrame* ObjectWithText(const CLine& line) {
    const CFrame* frame = line.getFrame();
    return frame && frame->m_pCell ? frame->m_pCell->getTableFrame() : frame;
}

// The anchor of the table or frame with this line. Invalid for text without an anchor.
CLocation AnchorOfText(const CLine& line) {
    const CFrame* object = ObjectWithText(line);
    return object ? CLocation(object->m_pAnchorLine, object->m_nAnchorIndex) : CLocation();
}

// Also true for the same cell. The list is followed to its end, so the caller checks first that
// both are in one row.
bool IsLaterInRow(const CTableCell& cell, const CTableCell& first) {
    const CTableCell* next = &first;
    while (next && next != &cell) next = next->getNextInList();
    return next != nullptr;
}

// A note's text begins behind its number and the blank there.
CLocation BehindOwnNumber(CLine& first) {
    CLocation start(&first, 0);
    const CTextChar* mark = first.m_nNoteId != 0 ? first.getFirstChar() : nullptr;
    if (!mark || mark->getKind() != CharKind::note) return start;
    // The index passes the number even if nothing follows it. The blank adds one more: a note with
    // number, blank and text begins at 2, one without the blank at 1.
    if (const CTextChar* next = first.getChar(++start.index); next && IsPlainTextCharacter(*next))
        start.index += next->code == u' ';
    return start;
}

// Whether the reader sees a place of another text before this one: higher up, earlier in the same row of a
// table, or in the line that holds this one's table, before that.
bool IsSeenBefore(const CLocation& other, const CLocation& place) {
    CLocation outer = AnchorOfText(*place.line);
    for (int depth = 0; outer.isValid() && depth < kDeepestNesting; ++depth) {
        // An object anchored at index 4 occupies that cell, so place 4 is still in front of it and
        // place 5 is behind it. Hence equality counts as before.
        if (outer.line == other.line) return other.index <= outer.index;
        outer = AnchorOfText(*outer.line);
    }
    const CTableCell *cell = place.line->getFrame()->m_pCell, *otherCell = other.line->getFrame()->m_pCell;
    if (cell && otherCell && cell->getRow() == otherCell->getRow()) return IsLaterInRow(*cell, *otherCell);
    // Pairs compare the page first and the baseline second: 900 on page 2 comes before 100 on page
    // 3. A line without a page counts as page 0. Lines at the same height are not before each
    // other.
    const auto heightOf = [](const CLine& line) {
        return std::pair(line.getPage() ? line.getPage()->m_nPageNumber : 0,
                         WrapAdd(line.getFrame()->m_rcFrame.top, line.m_nBaseline));
    };
    return heightOf(*other.line) < heightOf(*place.line);
}

// The place in the columns of its page that is nearest to one in a header, a note or a floating frame. The
// anchor of such a frame may be far from it.
CLocation NearestInColumns(const CLocation& place) {
    // A place in the columns has nothing nearer to offer. The invalid result ends the loop in
    // limitSelectionEnd, which then falls back to an end of the anchor's text.
    if (place.line->getFrame()->m_nType == FrameType::body) return {};
    // With a font size of 0 the box has no height, so its centre lies on the baseline, or at the
    // top of the line in front of a table.
    const std::optional<PageRect> seen = getCaretBox(place, 0);
    CLocation nearest;
    return seen && locateTextOnPage(*seen->page, seen->rect.center(), nearest) ? nearest : CLocation();
}

}  // namespace

// ---- Units

bool IsClauseSign(const CTextChar& cell) { return IsPlainTextCharacter(cell) && IsClauseSign(cell.code); }

// Works in two stages: the run between word breaks and labels is copied to a string, then
// FindWordAt picks the word within it. That matters for text without spaces, where one run holds
// many words.
CRange getWordAt(const CLocation& place) {
    const CRange run =
        RunAround(place, [](const CTextChar& cell) { return !cell.isWordBreak() && !IsListLabelChar(cell); });
    std::u16string text;
    // Has one entry for each unit of `text`, so an offset in the string leads back to a line and
    // an index even if the run crosses line ends.
    std::vector<CLocation> places;
    for (const auto& [line, from, to] : run.getLineParts()) {
        for (int32_t index = from; index < to; ++index) {
            text += static_cast<char16_t>(line->getChar(index)->code);
            places.emplace_back(line, index);
        }
    }
    if (text.empty()) return run;
    // The extra entry keeps places[word.from] valid if the word begins at the very end of the run.
    places.push_back(run.end);
    const TextSpan word = FindWordAt(text, CRange(run.start, place).countCells());
    return {places[word.from], word.to == text.size() ? run.end : places[word.to]};
}

CRange getParagraphAt(const CLocation& place) {
    CRange paragraph(place);
    if (paragraph.expandToParagraphs()) skipBulletForward(paragraph.start);
    return paragraph;
}

// Walks back as long as the note id stays the same, because the chain of lines can go on into
// another note. The walk forward has no other stop than EndsText, which must be true at the latest
// for the last line.
CRange getFlowAt(const CLocation& place) {
    if (!place.isValid()) return {};
    CLine* first = place.line;
    CLine* last = place.line;
    while (first->getPrevLine() && first->getPrevLine()->m_nNoteId == first->m_nNoteId)
        first = first->getPrevLine();
    while (!EndsText(*last)) last = last->getNextLine();
    return {BehindOwnNumber(*first), ToEditablePlace({last, last->getCharCount()})};
}

CRange getFieldAt(const CLocation& place) {
    const CTextChar* cell = place.getCharAround(Side::after);
    const uint8_t subKind = cell ? GetFieldSubKind(*cell) : 0;
    CRange field(place);
    // In front of the start mark the place is still outside the field, and the search would find
    // an outer field or none. One step forward brings it inside.
    if (subKind & kFieldStart) field.start.moveForward();
    field.end = field.start;
    return subKind != 0 && field.selectEnclosingField(true) ? field : CRange(place);
}

// Of a field, only the start and end marks count. An anchor whose frame is not found is treated as
// visible, so keys stop at it.
bool isInvisible(const CWpDocument& document, const CTextChar& cell) {
    const CharKind kind = cell.getKind();
    const CFrame* frame = kind == CharKind::anchor ? cell.getAnchoredFrame(&document) : nullptr;
    return kind == CharKind::bookmark || (GetFieldSubKind(cell) & (kFieldStart | kFieldEnd)) ||
           (frame && !frame->isInline());
}

CLocation skipInvisible(const CLocation& place, Side side) {
    const CWpDocument* document = place.getDocument();  // none before the line is laid out
    if (!document) return place;
    return SkipWhile(place, side, [&](const CTextChar& cell) { return isInvisible(*document, cell); });
}

// First widens the range over all invisible cells on both sides, then narrows it again to the
// marks of fields that begin and end within the result. With the text of a whole link selected,
// both its marks are added; with only its first word, the start mark stays outside, as the end
// mark is not reached.
CRange withEmptiedFields(const CRange& range) {
    const CRange wide(skipInvisible(range.start, Side::before), skipInvisible(range.end, Side::after));
    if (wide.start.isSamePosition(range.start) && wide.end.isSamePosition(range.end)) return range;
    const auto idsOfMarks = [](const CRange& within, FieldSubKind part) {
        std::set<int32_t> ids;
        for (const CTextChar& cell : copyCells(within).cells)
            if (GetFieldSubKind(cell) & part) ids.insert(cell.code);
        return ids;
    };
    // Each set covers the range and one side of it, since one mark may already lie in the range
    // and only its partner outside. Marks belong together by the id in their code.
    const std::set<int32_t> begun = idsOfMarks({wide.start, range.end}, kFieldStart),
                            ended = idsOfMarks({range.start, wide.end}, kFieldEnd);
    const auto isEmptied = [&](const CTextChar* cell) {
        return GetFieldSubKind(*cell) != 0 && begun.contains(cell->code) && ended.contains(cell->code);
    };
    CRange whole = wide;
    // Stops at the outermost mark of an emptied field. Other invisible cells between that mark and
    // the range are kept, as a range cannot have gaps.
    while (!whole.start.isSamePosition(range.start) && !isEmptied(whole.start.getCharAround(Side::after)))
        whole.start.moveForward();
    while (!whole.end.isSamePosition(range.end) && !isEmptied(whole.end.getCharAround(Side::before)))
        whole.end.moveBack();
    return whole;
}

// The columns of all pages hold one text, and so do the note areas, where the note id tells the
// notes apart. Elsewhere the frame decides, so two cells of one table are different texts. A line
// without a frame matches nothing.
bool IsSameText(const CLine& a, const CLine& b) {
    const CFrame* frameA = a.getFrame();
    const CFrame* frameB = b.getFrame();
    if (!frameA || !frameB || frameA->m_nType != frameB->m_nType || a.m_nNoteId != b.m_nNoteId) return false;
    if (frameA->m_nType == FrameType::body || frameA->m_nType == FrameType::noteArea) return true;
    return FirstPieceOf(frameA) == FirstPieceOf(frameB);
}

// Climbs from the wanted place outwards until it is in the anchor's text. The anchor's line must
// have a frame. The depth limit ends the climb if frames are anchored in each other.
CLocation limitSelectionEnd(const CLocation& anchor, CLocation wanted) {
    const bool isInColumns = anchor.line->getFrame()->m_nType == FrameType::body;
    CLocation end = wanted;
    bool isAtObject = false;
    for (int depth = 0; end.isValid() && !IsSameText(*anchor.line, *end.line) && depth < kDeepestNesting;
         ++depth) {
        const CFrame* object = ObjectWithText(*end.line);
        // From the columns, what floats is left for the nearest column text, because its anchor
        // may be far away. An inline object, or anything seen from a text outside the columns, is
        // left through its anchor.
        isAtObject = !isInColumns || (object && object->isInline());
        end = isAtObject ? AnchorOfText(*end.line) : NearestInColumns(end);
    }
    if (!end.isValid() || !IsSameText(*anchor.line, *end.line)) {
        // No way led into the anchor's text, so the selection extends to the start or the end of
        // it, depending on which side the wanted place is seen.
        const CRange flow = getFlowAt(anchor);
        return IsSeenBefore(wanted, anchor) ? flow.start : flow.end;
    }
    if (IsPositionBefore(anchor, end)) {
        // The anchor place is in front of the object. A selection that runs forward needs one more
        // cell to include it: for a table at index 4 the end becomes 5. Running backward, the
        // place in front includes it already.
        if (isAtObject) ++end.index;
        advanceByLastingCells(end, 0);
    }
    while (isBetweenTableParts(end) && Step(end, Side::before)) continue;
    return end;
}

// ---- The selection

void selectFlow(CCaret& caret) {
    if (caret.isInText()) caret.selectWholeText(getFlowAt(caret.getLocation()));
}

// From the middle of paragraph 1 to the middle of paragraph 3, the floats of 1 and 3 are listed
// but not those of 2. If the selection begins at the very start of paragraph 1, only those of 3
// are. The last paragraph always counts as partly selected, and so does a single one.
std::vector<CLocation> findFloatsBeside(const CCaret& caret) {
    std::vector<CLocation> anchors;
    if (!caret.hasSelection() || caret.hasWholeText()) return anchors;
    const CWpDocument& document = caret.getDocument();
    const CRange range = caret.getRange();
    const CLine *first = range.start.line->getParaFirstLine(), *last = range.end.line->getParaFirstLine();
    const bool hasWholeFirst = isAtTextStart(range.start) && first != last;
    for (const auto& [line, from, to] : range.getLineParts()) {
        for (int32_t i = from; i < to; ++i) {
            const CFrame* frame = line->getChar(i)->getAnchoredFrame(&document);
            if (!frame || frame->isInline()) continue;
            const CLine* paragraph = line->getParaFirstLine();
            if (paragraph == last || (paragraph == first && !hasWholeFirst)) anchors.emplace_back(line, i);
        }
    }
    return anchors;
}

bool selectLinkRun(CCaret& caret, bool anyLink) {
    const CCharAttr look = caret.m_TypingAttr;
    if (caret.getMode() != CaretMode::caret || !look.shaded) return false;
    // The background must match in either case. If the caret's `shaded` is 2, a neighbour with 3
    // on the same background is taken only with anyLink.
    caret.select(RunAround(caret.getLocation(), [&](const CTextChar& cell) {
        const CCharAttr& attr = caret.getDocument().getCharAttr(cell);
        return attr.backColor == look.backColor && (anyLink ? attr.shaded != 0 : attr.shaded == look.shaded);
    }));
    return caret.hasSelection();
}

void adjustSelectionForMarks(CCaret& caret) {
    if (!caret.hasSelection()) return;
    auto lockedFieldAround = [](const CLocation& place) {
        const CTextChar* cell = place.getCharAround(Side::after);
        const uint8_t subKind = cell ? GetFieldSubKind(*cell) : 0;
        // In front of a start mark the place is already outside the field, so it stays. Elsewhere
        // the whole field is found, and the selection takes its outer side, so the ends only move
        // outwards.
        return subKind & (kDeletableMark | kFieldStart) ? CRange(place) : getFieldAt(place);
    };
    const CRange range = caret.getRange();
    caret.select(lockedFieldAround(range.start).start, lockedFieldAround(range.end).end);
}

bool selectionHasInlineFrame(const CCaret& caret, bool anyFrame) {
    return std::ranges::any_of(copyCells(caret.getRange()).cells, [&](const CTextChar& cell) {
        const CFrame* frame = cell.getAnchoredFrame(&caret.getDocument());
        return frame && (anyFrame || frame->isInline());
    });
}

// ---- Text for the app

std::u16string getSelectedText(const CCaret& caret) {
    std::u16string text;
    SeenCharacters seen(&caret.getDocument());
    for (const CTextChar& cell : copyCells(caret.getRange()).cells) {
        if (!IsPlainTextCharacter(cell)) {
            // Objects before the first letter are passed, and the first one behind it ends the
            // text: picture, "ab", picture, "cd" gives "ab". Other marks do not end it.
            if (!text.empty() && cell.getKind() == CharKind::anchor) break;
        } else if (!IsListLabelChar(cell) && !IsPageBreakChar(cell) &&
                   IsReadText(caret.getDocument(), cell)) {
            text += seen.read(cell);
        }
    }
    return text;
}

std::u16string getSelectionTextForLink(const CCaret& caret) {
    constexpr size_t kLongest = 694;
    CRange range = caret.getRange();
    return range.trimToText() ? range.getText().substr(0, kLongest) : std::u16string();
}

std::u16string getTextBeside(const CCaret& caret, Side side, int32_t count, char16_t forObjects) {
    std::u16string text;
    const CWpDocument& document = caret.getDocument();
    SeenCharacters seen(&document);
    const auto isObject = [&](const CTextChar& cell) {
        return !IsPlainTextCharacter(cell) && !isInvisible(document, cell) && !IsDeleted(document, cell);
    };
    const CRange range = caret.getRange();
    // Walks for the sake of the condition's side effect; the place returned is not needed. Marks
    // and deleted text are passed without using up `count`. Backwards, the letters arrive nearest
    // first.
    SkipWhile(side == Side::before ? range.start : range.end, side, [&](const CTextChar& cell) {
        if (std::ssize(text) >= count) return false;
        if (IsReadText(document, cell) && !IsListLabelChar(cell))
            text += seen.read(cell);
        else if (forObjects && isObject(cell))
            text += forObjects;
        return true;
    });
    // The unit added last is the outermost one. If the count ran out between the halves of a
    // surrogate pair, that is a low half before the caret or a high half after it, and it is
    // dropped. This has to happen before the text is reversed.
    const auto isHalf = side == Side::before ? IsLowSurrogate : IsHighSurrogate;
    if (!text.empty() && isHalf(text.back())) text.pop_back();
    if (side == Side::before) std::ranges::reverse(text);
    return text;
}

bool isAtSentenceStart(const CCaret& caret) {
    if (caret.getMode() != CaretMode::caret) return false;
    if (isAtTextStart(caret.getLocation())) return true;
    // Behind "Yes. " the two units are ". ", which matches; directly behind "Yes." they are "s.",
    // which does not.
    const std::u16string before = getTextBeside(caret, Side::before, 2);
    return before == u". " || before == u"! " || before == u"? ";
}

}  // namespace kx
