/*
 * Turns keys into moves of the caret, into selections, or into commands for cells and objects.
 * dispatchKey decides who gets a key; moveByKey and extendByKey translate it to its meaning in
 * horizontal text from left to right, let PlanMove compute a target without touching the caret,
 * and hand that target to CCaret. Moves by character and by word rest on stepCharacter, which does
 * not stop inside what is read as one character. Moves by line carry an x that is relative to the
 * current frame and has to be converted at each change of frame. Because placing the caret forgets
 * this x, it is stored after the move.
 */
#include "engine/xwp/edit/caret_keys.h"

#include <algorithm>
#include <cstdlib>

#include "engine/common/text/bidi_levels.h"
#include "engine/common/text/emoji.h"
#include "engine/common/text/utf8.h"
#include "engine/common/text/vowel_signs.h"
#include "engine/xwp/cells/table_selection.h"
#include "engine/xwp/compose/char_class.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/edit/ensure_visible.h"
#include "engine/xwp/edit/selecting.h"
#include "engine/xwp/edit/selection_geometry.h"
#include "engine/xwp/edit/text_splice.h"
#include "engine/xwp/edit/typing.h"
#include "engine/xwp/format/list_labels.h"
#include "engine/xwp/frame/anchor.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/frame_order.h"
#include "engine/xwp/frame/table_seams.h"
#include "engine/xwp/frame/text_direction.h"
#include "engine/xwp/model/char_edit.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/settings.h"
#include "engine/xwp/object/object_commands.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/table/table_parts.h"
#include "engine/xwp/view/cmd_engine.h"

namespace kx {

// ---- By characters

static bool StepCell(CLocation& place, Side side) {
    // Works on a copy, so a failed step leaves the place alone. The text of another note counts as
    // the end of this one, even where its lines follow directly.
    CLocation to = place;
    if ((side == Side::before ? to.moveBack() : to.moveForward()) == Moved::no) return false;
    if (to.line->m_nNoteId != place.line->m_nNoteId) return false;
    place = to;
    return true;
}

// Whole, where it is a surrogate pair; 0 for what is no text.
static char32_t CharacterBeside(CLocation place, Side side) {
    // Each call reads one unit and steps over it. Going back, the low half of a pair comes first
    // and the next call fetches the high half; going forward it is the other way round.
    const auto take = [&]() -> char32_t {
        const CTextChar* cell = place.getCharAround(side);
        return cell && IsPlainTextCharacter(*cell) && StepCell(place, side) ? cell->code : 0;
    };
    const char32_t unit = take();
    if (side == Side::after) return IsHighSurrogate(unit) ? JoinSurrogates(unit, take()) : unit;
    return IsLowSurrogate(unit) ? JoinSurrogates(take(), unit) : unit;
}

// A flag is two letters, each of them a surrogate pair, hence two steps for one letter. An odd
// number of letters before the place means the middle of a flag: among two flags in a row, 3
// letters before it is inside the second, 2 is between them.
static bool IsWithinFlag(CLocation place) {
    int letters = 0;
    while (IsFlagLetter(CharacterBeside(place, Side::before))) {
        StepCell(place, Side::before);
        StepCell(place, Side::before);
        ++letters;
    }
    return letters % 2 == 1;
}

static bool IsWithinEmoji(const CLocation& place) {
    const char32_t next = CharacterBeside(place, Side::after);
    return IsFlagLetter(next) ? IsWithinFlag(place)
                              : ContinuesEmoji(CharacterBeside(place, Side::before), next);
}

bool isBeforeAccent(const CLocation& place) {
    constexpr int32_t kFirstSymbol = 0x2000;  // with marks of their own, see IsWithinEmoji
    const CTextChar* letter = place.getCharAround(Side::before);
    const CTextChar* accent = place.getCharAround(Side::after);
    // Behind white space a mark has no letter to belong to, so the caret may stop before it. With
    // "e" and the combining acute U+0301 there is no stop between the two.
    return letter && !letter->isWordBreak(Separators::whitespace) && accent &&
           IsPlainTextCharacter(*accent) && accent->code < kFirstSymbol &&
           (IsAttachedMark(accent->code) || IsIndianSign(accent->code));
}

bool isInsideCharacter(const CLocation& place) {
    const CTextChar* cell = place.getCharAround(Side::after);
    const bool isHalf = cell && IsPlainTextCharacter(*cell) && IsLowSurrogate(cell->code);
    return isHalf || isBeforeAccent(place) || IsWithinEmoji(place) || isBetweenTableParts(place);
}

bool stepCharacter(CLocation& place, Side side) {
    CLocation to = place;
    // Goes on until something visible was passed and the place is not inside a character. Over a
    // surrogate pair the first step lands between the halves, so a second one follows. Reaching
    // the end of the text earlier is a failure and leaves the caller's place unchanged.
    for (bool hasPassed = false; !hasPassed || isInsideCharacter(to);) {
        const CTextChar* cell = to.getCharAround(side);
        if (!cell || !StepCell(to, side)) return false;
        // Marks and list labels are crossed but do not count, otherwise a key press would seem to
        // do nothing.
        hasPassed = hasPassed || (!isInvisible(*place.getDocument(), *cell) && !IsListLabelChar(*cell));
    }
    skipBulletForward(to);
    // Skipping a label can lead back to where the step began, which has to be reported as no move.
    if (to.isSamePosition(place)) return false;
    place = to;
    return true;
}

namespace {

Side Opposite(Side side) { return side == Side::before ? Side::after : Side::before; }

// ---- Into tables and text boxes, and out of them

CLocation EdgeOf(const CFrame& frame, Side side) {
    const CRange text =
        getFlowAt({frame.m_pCell ? getCellFirstLine(*frame.m_pCell) : frame.getFirstLine(), 0});
    return side == Side::before ? text.start : text.end;
}

// The place at which a move in this direction enters an anchored object. Invalid for an object without text.
CLocation EnterObject(const CWpDocument& document, const CTextChar* anchor, Side side) {
    const CFrame* frame = anchor ? anchor->getAnchoredFrame(&document) : nullptr;
    // Only inline objects are part of the way through the text; others are passed like a
    // character.
    if (!frame || !frame->isInline()) return {};
    if (CTable* table = frame->getTable()) {
        const CTableCell* cell = getCellAtEdge(*table, side);
        frame = cell ? cell->getFrame() : nullptr;
    }
    // A move forward enters at the start of the text, a move back at its end.
    return frame ? EdgeOf(*frame, Opposite(side)) : CLocation();
}

// The place beside the anchor of the object with a frame's text. Invalid if it has no anchor.
CLocation LeaveObject(const CFrame& frame, Side side) {
    const CFrame* object = frame.m_pCell ? frame.m_pCell->getTableFrame() : &frame;
    if (!object || !object->isInline() || !object->m_pAnchorLine) return {};
    // With the anchor at index 4, leaving backward gives 4 and leaving forward 5. Between the
    // parts of a divided table the caret may not stand, so it goes on in the same direction.
    CLocation place(object->m_pAnchorLine, object->m_nAnchorIndex + (side == Side::after ? 1 : 0));
    while (isBetweenTableParts(place) && StepCell(place, side)) continue;
    return place;
}

// To the cell beside this one, or out of the table. What is before a table is the end of the text above,
// unless there is none.
CLocation LeaveCell(CTableCell& cell, Side side) {
    if (const CTableCell* next = getCellBeside(cell, side)) return EdgeOf(*next->getFrame(), Opposite(side));
    CLocation outside = LeaveObject(*cell.getFrame(), side);
    // Here the table begins its paragraph, and nothing stands between it and the text above. The
    // step takes the caret to the end of that text; at the start of all text it fails and the
    // place before the table remains.
    if (side == Side::before && outside.isValid() && outside.line->m_bParaStart && isAtTextStart(outside))
        stepCharacter(outside, side);
    return outside;
}

CLocation StepThroughObjects(const CWpDocument& document, CLocation place, Side side) {
    // An object beside the place has to be tried first, because stepCharacter would pass its
    // anchor as one character. Only when no character is left does the move leave the cell or box.
    // At the end of the body text the result is invalid.
    if (const CLocation inside = EnterObject(document, place.getCharAround(side), side); inside.isValid()) {
        return inside;
    }
    if (stepCharacter(place, side)) return place;
    const CFrame& frame = *place.line->getFrame();
    return frame.m_pCell ? LeaveCell(*frame.m_pCell, side) : LeaveObject(frame, side);
}

// ---- By lines. `x` is relative to the frame of the place, and is converted when the frame changes.

CLine* NeighbourLine(const CLine& line, Side side) {
    CLine* next = side == Side::before ? line.getPrevLine() : line.getNextLine();
    // Notes can follow each other within one frame. Outside the body a line with another note id
    // therefore ends the text.
    const bool isOtherNote =
        next && line.getFrame()->m_nType != FrameType::body && next->m_nNoteId != line.m_nNoteId;
    return isOtherNote ? nullptr : next;
}

void ChangeFrame(int32_t& x, const CFrame& from, const CFrame& to) {
    // The position on the page stays the same. An x of 500 in a frame with its left edge at 1000
    // becomes 300 in one that starts at 1200.
    x = WrapAdd(x, WrapSub(from.m_rcFrame.left, to.m_rcFrame.left));
}

// When the line has a table, the line in it that a move in this direction reaches; else the line itself.
CLine& EnterTableAt(const CWpDocument& document, CLine& line, int32_t& x, Side side) {
    if (!line.m_Holds.table) return line;
    for (const CTextChar& anchor : line.m_Chars) {
        const CFrame* frame = anchor.getAnchoredFrame(&document);
        const CTable* table = frame && frame->isInline() ? frame->getTable() : nullptr;
        // Going down enters the first row, going up the last.
        const CTableRow* row = !table ? nullptr : side == Side::after ? table->getFirst() : table->getLast();
        if (!row || row->isEmpty()) continue;
        const int32_t pageX = WrapAdd(x, line.getFrame()->m_rcFrame.left);
        // Takes the first cell whose right edge lies beyond the x on the page, or the last cell if
        // the row ends before it.
        const CTableCell* cell = row->getFirst();
        while (cell->getRight() <= pageX && cell->getNextInList()) cell = cell->getNextInList();
        CLine* inner = side == Side::after ? getCellFirstLine(*cell) : getCellLastLine(*cell);
        if (!inner) continue;
        ChangeFrame(x, *line.getFrame(), *inner->getFrame());
        // The line reached may itself hold a table, so the search goes on inside with the
        // converted x.
        return EnterTableAt(document, *inner, x, side);
    }
    return line;
}

// The line beyond the edge of a cell or text box.
CLine* LineBeyondFrame(const CFrame& frame, int32_t& x, Side side) {
    if (const CTableCell* cell = frame.m_pCell) {
        // Where a page break cuts the row, a cell with less text than the others continues without any.
        while (const CTableCell* piece = side == Side::before ? cell->getPrevPiece() : cell->getNextPiece())
            cell = piece;
        const CTableRow& row = *cell->getRow();
        const CTableCell* next = side == Side::before
                                     ? FindCellAboveAcross(GetPrevRowAcrossParts(row), *cell)
                                     : FindCellBelowAcross(GetNextRowAcrossParts(row), *cell);
        // No cell above or below, or one without a line, means that the move leaves the table.
        if (CLine* line = !next                  ? nullptr
                          : side == Side::before ? getCellLastLine(*next)
                                                 : getCellFirstLine(*next)) {
            ChangeFrame(x, frame, *line->getFrame());
            return line;
        }
    }
    const CLocation outside = LeaveObject(frame, side);
    if (!outside.isValid()) return nullptr;
    const CFrame& holder = *outside.line->getFrame();
    // The x is converted before it is known whether a line follows, so it may have changed even
    // when the result is null. Callers that go on using it must pass a copy.
    ChangeFrame(x, frame, holder);
    CLine* line = NeighbourLine(*outside.line, side);
    // At the edge of the text around the object too, the search continues one level further out,
    // as for a table within a cell.
    return line ? line : LineBeyondFrame(holder, x, side);
}

CLocation MoveByLine(const CWpDocument& document, const CLocation& place, int32_t& x, Side side,
                     bool withObjects) {
    CLine* line = NeighbourLine(*place.line, side);
    if (!line && withObjects) {
        // A copy, because a failed search can leave an x for some outer frame.
        int32_t beyond = x;
        line = LineBeyondFrame(*place.line->getFrame(), beyond, side);
        if (line) x = beyond;
    }
    // An extended selection stays where it is at the edge of its text. A plain move goes on to the
    // start of the first line or the end of the last one.
    if (!line && !withObjects) return place;
    if (!line) return ToEditablePlace({place.line, side == Side::before ? 0 : place.line->getCharCount()});
    if (withObjects) line = &EnterTableAt(document, *line, x, side);
    return {line, indexAtX(*line, x)};
}

// ---- By larger units

// To the start of a word.
CLocation MoveByWord(CLocation place, Side side) {
    auto isAtWordStart = [&] {
        const CTextChar* before = place.getCharAround(Side::before);
        const CTextChar* after = place.getCharAround(Side::after);
        if (!before || !after || IsLineEndChar(*before)) return true;
        // In "ab cd" a move forward from the start passes "b" and the space and stops before "c".
        // Before white space it stops only at the end of a line, and only going forward; going
        // back, that place is no word start.
        return after->isWordBreak(Separators::whitespace) ? side == Side::after && IsLineEndChar(*after)
                                                          : before->isWordBreak(Separators::whitespace);
    };
    while (stepCharacter(place, side) && !isAtWordStart()) continue;
    return place;
}

CLocation MoveByParagraph(const CLocation& place, Side side) {
    if (side == Side::after) {
        CLine& last = *place.line->getParaLastLine();
        return ToEditablePlace({&last, last.getCharCount()});
    }
    CLine* first = place.line->getParaFirstLine();
    // From within a paragraph the first press goes to its own start, and only from there does the
    // next one reach the paragraph above. NeighbourLine keeps the move within the same note.
    if (isAtTextStart(place) && NeighbourLine(*first, side)) first = first->getPrevLine()->getParaFirstLine();
    return {first, 0};
}

CLocation LineEdge(CLine& line, Side side) {
    const CTextChar* last = line.getLastChar();
    // The end is in front of the character that ends the line: of 10 characters with such a one
    // last, index 9. An empty line gives 0.
    return {&line, side == Side::before ? 0 : line.getCharCount() - (last && IsLineEndChar(*last) ? 1 : 0)};
}

CLocation DocumentEdge(CWpDocument& document, const CLocation& place, Side side) {
    CLocation edge;
    // If the document gives no such place, the edge of the text at hand is used instead.
    if (side == Side::before ? edge.jumpDocStart(document) : edge.jumpDocEnd(document)) return edge;
    return EdgeOf(*place.line->getFrame(), side);
}

// To the start or end of the text on this page, and from there to that of the next one.
CLocation MoveByFrame(const CLocation& place, Side side) {
    const auto moveToEdge = [side](CLocation& at) {
        side == Side::after ? at.moveToFrameEnd() : at.moveToFrameStart();
    };
    CLocation edge = place;
    moveToEdge(edge);
    // Already at the edge, one step over it leads into the neighbouring frame, and then to the
    // edge of that one. If the step fails, the caret stays.
    if (edge.isSamePosition(place) && stepCharacter(edge, side)) moveToEdge(edge);
    return edge;
}

// The first place of a line for text: behind the number of a note.
CLocation StartOfLine(CLine& line) {
    // If the text of the flow starts on this line, its start is taken, else index 0.
    const CLocation start(&line, 0), text = getFlowAt(start).start;
    return text.line == &line ? text : start;
}

// The line to which a page key goes where no page follows. Endnotes stand behind the text.
CLine& LineAtEnd(CWpDocument& document, const CLocation& place, Side side) {
    CLine* line = DocumentEdge(document, place, side).line;
    // Goes back from the end over notes other than the one the caret is in, so that a page key in
    // the body does not end up in an endnote.
    const auto isOtherNote = [&] { return line->m_nNoteId != 0 && line->m_nNoteId != place.line->m_nNoteId; };
    while (isOtherNote() && line->getPrevLine()) line = line->getPrevLine();
    return *line;
}

// To the first line of the next or previous page; on the endless page by the height of the view.
CLocation MoveByPage(CWpDocument& document, const CLocation& place, Side side) {
    if (document.m_bContinuousView && document.m_CmdEngine) {
        const int32_t height = document.m_CmdEngine->screenToLengthY(document.m_CmdEngine->m_szView.y);
        CLine* line = place.line;
        while (CLine* next = NeighbourLine(*line, side)) {
            // Computed in 64 bits, because the difference of two baselines can exceed 32. With a
            // baseline of 1000 and a height of 6000, a line at 7000 is still reached and one below
            // it is not.
            const bool isBeyond = std::abs(int64_t{next->m_nBaseline} - place.line->m_nBaseline) > height;
            // At least one line is passed where there is one, even if it is higher than the view;
            // otherwise the key would get stuck there. After that, a line without a position ends
            // the walk.
            if (line != place.line && (isBeyond || !next->isPlaced())) break;
            line = next;
        }
        return StartOfLine(*line);
    }
    const CPage* own = place.line->getPage();
    // Without a page of its own the place asks for number 0. If no page or no line is found,
    // LineAtEnd decides.
    const int32_t number = own ? own->m_nPageNumber + (side == Side::before ? -1 : 1) : 0;
    const CPage* page = document.getActivePages().getPage(number);
    return StartOfLine(page && page->getFirstLine() ? *page->getFirstLine()
                                                    : LineAtEnd(document, place, side));
}

// ---- Keys

bool IsSideways(Key key) { return key == Key::left || key == Key::right; }

// The corresponding key for horizontal text.
Key UprightKey(const CFrame& frame, Key key) {
    // In vertical text the keys across the lines change the line, and those along them move by
    // characters. With columns from right to left and text running down, Left becomes Down and
    // Down becomes Right.
    const bool linesGoRight = LinesRunFromLeft(frame.m_nTextDirection);
    const bool textGoesUp = frame.m_nTextDirection == kBottomToTop;
    switch (key) {
        case Key::left:
            return linesGoRight ? Key::up : Key::down;
        case Key::right:
            return linesGoRight ? Key::down : Key::up;
        case Key::up:
            return textGoesUp ? Key::right : Key::left;
        case Key::down:
            return textGoesUp ? Key::left : Key::right;
        default:
            return key;
    }
}

// Whether a paragraph is read from right to left: by its format, or because all its letters are.
bool IsReadToLeft(CLine& line) {
    if (line.getDocument()->m_ParaAttrPool.get(line.m_nParaAttr).rightToLeft) return true;
    bool hasLetters = false;
    const CLine* const end = line.getParaLastLine()->getNextLine();
    for (const CLine* part = line.getParaFirstLine(); part != end; part = part->getNextLine()) {
        for (const CTextChar& cell : part->m_Chars) {
            const BidiType type = IsPlainTextCharacter(cell) ? BidiTypeOf(cell.code) : BidiType::neutral;
            // One letter read from left to right decides against it, wherever it stands in the
            // paragraph. Text without letters, such as digits alone, is not read to the left
            // either.
            if (type == BidiType::left) return false;
            hasLetters = hasLetters || type == BidiType::right;
        }
    }
    return hasLetters;
}

// The corresponding key for horizontal text from left to right.
Key KeyInText(const CLocation& place, Key key) {
    const CFrame& frame = *place.line->getFrame();
    // Vertical text returns here, so the swap for text read to the left is not applied on top.
    if (frame.m_bVerticalText) return UprightKey(frame, key);
    if (!IsSideways(key) || !IsReadToLeft(*place.line)) return key;
    return key == Key::left ? Key::right : Key::left;
}

Side SideOf(Key key) {
    // Every key not listed counts as going forward, so ask only for navigation keys or where that
    // is right.
    const bool goesBack = key == Key::left || key == Key::up || key == Key::home || key == Key::pageUp;
    return goesBack ? Side::before : Side::after;
}

// Relies on the order of the Key values: the navigation keys must stay together, with pageUp first
// and down last.
bool IsNavigation(Key key) { return Key::pageUp <= key && key <= Key::down; }

struct Move {
    CLocation target;  // invalid: no move
    int32_t keptX = -1;
};

// Computes only; the caller moves the caret and stores keptX. The keys left for the default case
// are the page keys.
Move PlanMove(const CCaret& caret, CLocation from, Key key, KeyModifiers modifiers) {
    CWpDocument& document = caret.getDocument();
    const Side side = SideOf(key);
    switch (key) {
        case Key::left:
        case Key::right:
            if (modifiers.control) return {MoveByWord(from, side)};
            if (!modifiers.extend) return {StepThroughObjects(document, from, side)};
            // While extending, the move passes an object as one character and does not go inside.
            // If the step fails, the target is the old place, which is valid.
            stepCharacter(from, side);
            return {from};
        case Key::up:
        case Key::down: {
            if (modifiers.control) return {MoveByParagraph(from, side)};
            // The x of the first Up or Down is kept over shorter lines. From 3000 through a line
            // that ends at 1200, the next long line is entered at 3000 again.
            int32_t x = caret.m_nKeptX >= 0 ? caret.m_nKeptX : getCaretX(from);
            const CLocation target = MoveByLine(document, from, x, side, !modifiers.extend);
            // A negative x, possible after a change of frame, would be read as none.
            return {target, std::max(x, 0)};
        }
        case Key::home:
        case Key::end:
            if (!modifiers.control) return {LineEdge(*from.line, side)};
            // A selection cannot go beyond the text it is in, so while extending the edge is that
            // of the frame's text.
            return {modifiers.extend ? EdgeOf(*from.line->getFrame(), side)
                                     : DocumentEdge(document, from, side)};
        default:
            return {modifiers.extend ? MoveByFrame(from, side) : MoveByPage(document, from, side)};
    }
}

// Out of a cell a key goes where it points, whatever it does within the text.
CLocation LeaveCellByKey(const CFrame& frame, Key pressed) {
    const Side side = SideOf(pressed);
    // In a table from right to left the next cell stands on the left, so the side is turned round.
    if (IsSideways(pressed))
        return LeaveCell(*frame.m_pCell, frame.m_pCell->getTable()->m_bRightToLeft ? Opposite(side) : side);
    // The x of the caret in its line need not fit the pressed key here, so the line beyond is
    // entered at the middle of the cell.
    int32_t x = frame.getWidth() / 2;
    CLine* line = LineBeyondFrame(frame, x, side);
    return line ? CLocation(line, indexAtX(*line, x)) : CLocation();
}

Reveal RevealOf(Key key) {
    if (IsSideways(key)) return Reveal::nearest;
    return SideOf(key) == Side::before ? Reveal::atTop : Reveal::atBottom;
}

// Tab moves to the start of the next cell of a table, with Shift to the end of the previous one. Elsewhere it
// is typed.
void typeKeyWithTable(CWpDocument& document, Side side) {
    const CFrame* frame = document.m_Caret->getFrame();
    if (!frame || !frame->m_pCell) {
        typeChar(document, '\t');
    } else if (const CTableCell* cell = getCellBeside(*frame->m_pCell, side)) {
        editTextAt(document, EdgeOf(*cell->getFrame(), Opposite(side)));
    }
}

}  // namespace

void moveByKey(CCaret& caret, Key key, bool control) {
    if (!caret.isInText() || !IsNavigation(key)) return;
    const Key pressed = key;
    const CFrame& frame = *caret.getFrame();
    key = KeyInText(caret.getLocation(), key);
    const CRange range = caret.getRange();
    // A selection is left from the end that the key points to, whichever end the caret is at.
    const CLocation from = SideOf(key) == Side::before ? range.start : range.end;
    // Left or Right on a selection only drops it and takes no further step. With Control the word
    // move starts from that end.
    const bool onlyCollapses = caret.hasSelection() && !control && IsSideways(key);
    Move move = onlyCollapses ? Move{from} : PlanMove(caret, from, key, {.control = control});
    // Within text the translated key counts, but between cells the one pressed. In a paragraph
    // read to the left, Left moves on in the text and at its end would reach the next cell, on the
    // right in a table from left to right. The target is then replaced by the cell to the left.
    const bool goesAcross = frame.m_pCell && (IsSideways(pressed) || key != pressed);
    // Entering a table or box anchored inside this cell is not leaving it, so the planned target
    // stays.
    if (goesAcross && move.target.isValid() && !IsSameText(*from.line, *move.target.line) &&
        !isAnchoredWithin(*move.target.line->getFrame(), frame))
        move = {LeaveCellByKey(frame, pressed)};
    // Without a target the caret goes to the starting end, which still ends a selection.
    caret.moveToLocation(move.target.isValid() ? move.target : from);
    caret.m_nKeptX = move.keptX;
    revealCaret(caret.getDocument(), RevealOf(key));
}

void extendByKey(CCaret& caret, Key key, bool control) {
    if (!caret.isInText() || !IsNavigation(key)) return;
    key = KeyInText(caret.getLocation(), key);
    // Copied before the move. Without a selection the caret's present place becomes the anchor,
    // and the following presses keep it.
    const CLocation anchor =
        caret.getMode() == CaretMode::selection ? caret.getSelectionAnchor() : caret.getLocation();
    const Move move = PlanMove(caret, caret.getLocation(), key, {.extend = true, .control = control});
    if (!move.target.isValid()) return;
    caret.select(anchor, limitSelectionEnd(anchor, move.target));
    // Has to follow select, which moves the caret and so forgets the kept x.
    caret.m_nKeptX = move.keptX;
    revealCaret(caret.getDocument(), RevealOf(key));
}

void dispatchKey(CWpDocument& document, Key key, KeyModifiers modifiers) {
    CCaret& caret = *document.m_Caret;
    CTableSelection* cells = document.m_TableSelection.get();
    if (key == Key::del) {
        deleteCommand(document);
    } else if (key == Key::insert) {
        // Switches a default shared by all documents, not a state of this one.
        GetWpDefaults().overwriteMode = !GetWpDefaults().overwriteMode;
    } else if (cells && cells->handleKey(key, caret.m_nKeyMode, modifiers.extend)) {
        return;
    } else if (key == Key::tab) {
        typeKeyWithTable(document, modifiers.extend ? Side::before : Side::after);
    } else if (!document.m_ObjectSelection.isEmpty()) {
        nudgeSelectedFrames(document, key);
    } else if (modifiers.extend || caret.m_nKeyMode == CaretKeyMode::extend) {
        // The extend mode works as if Shift were held.
        extendByKey(caret, key, modifiers.control);
    } else {
        moveByKey(caret, key, modifiers.control);
    }
}

void setKeyMode(CCaret& caret, CaretKeyMode mode, CellOperation operation) {
    CTableSelection* cells = caret.getDocument().m_TableSelection.get();
    switch (mode) {
        case CaretKeyMode::plain:
        case CaretKeyMode::extend:
            // With cells selected the caret is left out. Otherwise activate turns a text selection
            // into a caret at its moving end.
            if (!cells || !cells->hasCells()) caret.activate();
            break;
        case CaretKeyMode::leaveCells:
            if (!cells || !cells->getCurrentCell()) return;
            cells->leaveCellSelection();
            break;
        case CaretKeyMode::cellOperation:
            if (cells) cells->selectByOperation(operation);
            // An operation acts once and is not kept as a mode, hence the return.
            return;
        case CaretKeyMode::table:
            if (cells && !cells->hasCells()) return;
            break;
    }
    // Comes after activate, which itself sets the mode to plain and would undo extend.
    caret.m_nKeyMode = mode;
}

}  // namespace kx
