/*
 * Turns points of the view into places in the text, and builds caret placement, word and paragraph
 * selection, and dragging on that. A point is converted to page coordinates, the frame meant there
 * is searched for in several passes, and the place is then located within that frame. The drag
 * functions keep one end of the selection as the anchor, move the other to the place found, and
 * scroll before they look for it. finishSelectionDrag puts the result in order once the drag is
 * over.
 */
#include "engine/xwp/edit/text_pointer.h"

#include <algorithm>
#include <cstdlib>

#include "engine/api/state/globals.h"
#include "engine/common/finger_reach.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/edit/caret.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/edit/page_text.h"
#include "engine/xwp/edit/prompts.h"
#include "engine/xwp/edit/selecting.h"
#include "engine/xwp/edit/selection_geometry.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/header_copies.h"
#include "engine/xwp/frame/note_object_types.h"
#include "engine/xwp/layout/reflow.h"
#include "engine/xwp/model/char_edit.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/object/line_touch.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/table/table_parts.h"
#include "engine/xwp/view/cmd_engine.h"
#include "engine/xwp/view/invalidate.h"

namespace kx {

namespace {

// The text frame of this one, or of one within it, at the point.
CFrame* TextFrameIn(CFrame& frame, VxPoint point) {
    if (const CFrameList* members = frame.getChildren()) {
        // From last to first, because later members lie above earlier ones.
        for (CFrame* member = members->getLast(); member; member = member->getPrevInList()) {
            if (CFrame* found = TextFrameIn(*member, point)) return found;
        }
    } else if (const CTable* table = frame.getTable()) {
        for (CFrame* cell : table->getCellFrames()) {
            // A cell without lines is passed over, since no place could be found in it.
            if (cell->m_rcFrame.containsPoint(point) && cell->getFirstLine()) return cell;
        }
    } else if (takesCaret(frame) && frame.hitTest(point.x, point.y, 0)) {
        return &frame;
    }
    return nullptr;
}

// There is no place for text beside a table, nor between the parts of a divided one and on the headings that
// it repeats: there the nearest cell is meant. Null elsewhere.
CFrame* CellBeside(const CWpDocument& document, const CLine& line, VxPoint point) {
    CFrame* nearest = nullptr;
    for (const CTextChar& cell : line.m_Chars) {
        const CFrame* frame = cell.getAnchoredFrame(&document);
        const CTable* part = frame && frame->isInline() ? frame->getTable() : nullptr;
        if (!part) continue;
        // The bottom edge is outside: in a part from 100 to 300, y = 300 is below and y = 299 is
        // beside it.
        const bool isAbove = point.y < frame->m_rcFrame.top, isBelow = point.y >= frame->m_rcFrame.bottom;
        // Above the first part and below the last one the point may mean ordinary text, so the
        // table does not claim it. Between two parts it does.
        if ((isAbove && !GetPrevTablePart(*part)) || (isBelow && !GetNextTablePart(*part))) continue;
        for (CFrame* each : part->getCellFrames()) {
            const bool isNearer =
                !nearest || DistanceTo(each->m_rcFrame, point) < DistanceTo(nearest->m_rcFrame, point);
            // Of cells at the same distance the first one stays.
            if (each->getFirstLine() && isNearer) nearest = each;
        }
    }
    return nearest;
}

// Beside the lines of these there is no other text.
bool HasMargins(const CFrame& frame) {
    return frame.m_nType == FrameType::header || frame.m_nType == FrameType::footer ||
           frame.m_nType == FrameType::noteArea;
}

VxPoint IntoWidthOf(const CFrame& frame, VxPoint point) {
    const VxRect& area = frame.m_rcFrame;
    // The right edge is outside of the frame, hence the - 1. Without std::max an empty area, such
    // as 50 to 50, would give clamp an upper bound of 49 below the lower one of 50, which is
    // undefined.
    return {std::clamp(point.x, area.left, std::max(area.left, area.right - 1)), point.y};
}

constexpr int32_t kFinger = 10;  // pixels that it may be off

bool IsOnText(const CWpDocument& document, const CRange& text, VxPoint point, int32_t aboveOrBelow = 0) {
    // Each rectangle of the text is tested by itself, so the blank rest of a short line does not
    // count. The tolerance sideways is fixed; the one above and below is the caller's choice.
    return std::ranges::any_of(getTextRects(document, text), [&](VxRect rect) {
        rect.inflate(FingerReach(kFinger), FingerReach(aboveOrBelow));
        return rect.containsPoint(point);
    });
}

int DepthInText(const CFrame* frame) {
    // A limit for frames that are anchored in their own text, where the loop would not end.
    constexpr int kDeepest = 64;
    int depth = 0;
    for (; frame && depth < kDeepest; ++depth) {
        // A cell has its place in the text through the table's frame. A frame without an anchor
        // line has depth 1, and a box or cell in its text has 2.
        if (frame->m_pCell) frame = frame->m_pCell->getTableFrame();
        frame = frame && frame->m_pAnchorLine ? frame->m_pAnchorLine->getFrame() : nullptr;
    }
    return depth;
}

template <typename Unit>
bool selectAtPoint(CWpDocument& document, VxPoint point, Unit unit) {
    // The caret is set first, and the unit is taken from where it then is, since placeAtPoint may
    // step back over the start of a field.
    if (!placeAtPoint(document, point)) return false;
    // What typing will replace is what is highlighted.
    const CRange touched = unit(document.m_Caret->getLocation()), prompt = findPromptAt(touched);
    const CRange text = prompt.getState() == CRange::State::filled ? prompt : touched;
    // Far from the text the selection is left out, but the result is still true, because the caret
    // has moved.
    if (IsOnText(document, text, point, kFinger)) document.m_Caret->select(text);
    document.m_Caret->show();
    return true;
}

}  // namespace

bool takesCaret(const CFrame& frame) {
    if (!frame.getFirstLine() || IsChosenInApp(frame.m_nNoteObjType) || isLineOrStroke(frame)) return false;
    // Text effects without a text path still take the caret; both conditions must hold to refuse
    // it.
    const CPresetShape* shape = frame.m_pShapeAttr.get();
    return !shape || !shape->isTextEffect() || !shape->m_TextPath;
}

bool isWithinReach(const CFrame& frame, VxPoint point) {
    // Without a column there is no body to protect. Otherwise header content is reached above and
    // below the body's text area, whatever the point's horizontal position.
    const CFrame* column = frame.m_pPage->m_pColumns->getFirst();
    if (!column || !isInHeader(frame)) return true;
    const VxRect body = frame.m_pPage->getTextArea(*column, false);
    return point.y < body.top || point.y >= body.bottom;
}

CFrame* findTextFrameAtPoint(CWpDocument& document, CPage& page, VxPoint point) {
    CFrame* found = nullptr;
    // The passes go from the specific to the general: the document's frames, the page's own
    // frames, headers, footers and notes beside their lines, and at last the nearest line. Each
    // later pass runs only if nothing was found before.
    for (CFrame& frame : page.getDocFrameList(document)) {
        if (frame.m_pPage != &page || !isFramePlaced(frame) || (frame.m_bBehindText && page.getFirstLine()) ||
            !isWithinReach(frame, point))
            continue;
        CFrame* text = TextFrameIn(frame, point);
        // A floating frame replaces what was found before it in the list. An inline one does so
        // only if its text is nested deeper: a cell at depth 3 replaces a text box at depth 2, but
        // not another cell at depth 3.
        if (text && (!found || !frame.isInline() || DepthInText(text) > DepthInText(found))) found = text;
    }
    for (CFrame* frame = page.m_pPageFrames->getLast(); frame && !found; frame = frame->getPrevInList()) {
        found = TextFrameIn(*frame, point);
    }
    for (CFrame* frame = page.m_pPageFrames->getLast(); frame && !found; frame = frame->getPrevInList()) {
        if (HasMargins(*frame)) found = TextFrameIn(*frame, IntoWidthOf(*frame, point));
    }
    // The nearest line may hold a table beside the point. Its cell is preferred, as the line
    // itself has no room for text there.
    if (CLocation place; !found && locateTextOnPage(page, point, place)) {
        found = CellBeside(document, *place.line, point);
        if (!found) found = place.line->getFrame();
    }
    return found;
}

CLocation locateTextInView(CWpDocument& document, VxPoint point) {
    const CCmdEngine& view = *document.m_CmdEngine;
    CPage* page = view.pageAtScreenPoint(point);
    if (!page) return {};
    // From here on the point is in the page's coordinates, which the search and the location both
    // expect.
    point = view.screenToPagePoint(page, point);
    CFrame* frame = findTextFrameAtPoint(document, *page, point);
    CLocation place;
    // Whatever a failed search has left in `place` is dropped, so callers can rely on isValid.
    return frame && locateTextAtPoint(*frame, point, place) ? place : CLocation();
}

bool placeAtPoint(CWpDocument& document, VxPoint point) {
    if (!IsEditable(document)) return false;
    CLocation place = locateTextInView(document, point);
    if (!place.isValid()) {
        // Earlier versions left pages of notes without text.
        keepPagesWritable(document);
        place = locateTextInView(document, point);
    }
    if (!place.isValid()) return false;
    // Directly behind the start of a field, the place moves before that mark, so the caret is not
    // put between the mark and the field's content.
    const CTextChar* before = place.line->getChar(place.index - 1);
    if (before && (GetFieldSubKind(*before) & kFieldStart)) --place.index;
    editTextAt(document, place);
    return true;
}

bool selectWordAtPoint(CWpDocument& document, VxPoint point) {
    return selectAtPoint(document, point, getWordAt);
}

bool selectParagraphAtPoint(CWpDocument& document, VxPoint point) {
    return selectAtPoint(document, point, getParagraphAt);
}

bool isOnWord(CWpDocument& document, VxPoint point) {
    const CLocation place = locateTextInView(document, point);
    // Only asks, without moving the caret. Unlike selectWordAtPoint, it passes no tolerance above
    // and below the word.
    return place.isValid() && IsOnText(document, getWordAt(place), point);
}

bool isOnSelectedText(const CWpDocument& document, VxPoint point) {
    return document.m_Caret->hasSelection() && IsOnText(document, document.m_Caret->getRange(), point);
}

// ---- Dragging one end of the selection

std::optional<SelectionHandle> getSelectionHandleAt(CWpDocument& document, VxPoint point) {
    // The app draws the start's handle above its line, and the end's below.
    const int32_t halfWidth = FingerReach(30), height = FingerReach(70);
    if (!document.m_Caret->hasSelection()) return {};
    // The rectangle and the handle positions are read from the shared report, which must match the
    // current selection first.
    updateSelectionReport(*document.m_Caret);
    const SelectionReport& report = Globals().notifications.selection;
    const VxRect& ends = report.rectangle;
    const VxPoint screen = document.m_CmdEngine->m_szView;
    // It is shown beside a line that is seen, and within the view.
    const auto isOnHandle = [&](const VxRect& line, int32_t top) {
        if (line.bottom <= 0 || line.top >= screen.y || line.left < 0 || line.left > screen.x) return false;
        // A handle that would leave the view is moved back into it. With a view 800 high and a
        // handle of 70, a line that ends at 780 has its handle at 730.
        top = std::clamp(top, 0, std::max(screen.y - height, 0));
        return VxRect(line.left - halfWidth, top, line.left + halfWidth, top + height).containsPoint(point);
    };
    // Both rectangles have no width: they stand for the left edge of the first line and the right
    // edge of the last, reaching from top to bottom of that line.
    const VxRect start(ends.left, ends.top, ends.left, report.handles[0].y);
    const VxRect end(ends.right, report.handles[1].y, ends.right, ends.bottom);
    // Where the two areas overlap, as on a short selection, the end wins.
    if (isOnHandle(end, end.bottom)) return SelectionHandle::end;
    if (isOnHandle(start, start.top - height)) return SelectionHandle::start;
    return {};
}

void grabSelectionHandle(CWpDocument& document, SelectionHandle handle) {
    const CRange range = document.m_Caret->getRange();
    // The second place of a selection is the one that moves, so the range is reversed to drag its
    // start.
    document.m_Caret->select(handle == SelectionHandle::end ? range : CRange(range.end, range.start));
}

void dragSelectionEnd(CWpDocument& document, VxPoint finger, VxPoint reach) {
    CCaret& caret = *document.m_Caret;
    if (!caret.isInText()) return;
    // Scrolling comes first, so that the text now under the finger is found. It goes by the finger
    // itself, before `reach` is added.
    autoScrollAtEdge(document, finger);
    // When the ends have met there is no selection, and the caret stands where the anchor was.
    const CLocation anchor = caret.hasSelection() ? caret.getSelectionAnchor() : caret.getLocation();
    const CLocation wanted = locateTextInView(document, finger += reach);
    if (wanted.isValid()) caret.select(anchor, limitSelectionEnd(anchor, wanted));
}

void dragFromPressedWord(CWpDocument& document, VxPoint finger) {
    const std::optional<PressedWord>& word = document.m_Editor->m_PressedWord;
    // Without a pressed word, or when its places have become invalid, the drag is an ordinary one.
    if (!word || !word->start.isValid() || !word->end.isValid()) return dragSelectionEnd(document, finger);
    autoScrollAtEdge(document, finger);
    const CLocation wanted = locateTextInView(document, finger);
    if (!wanted.isValid()) return;
    CCaret& caret = *document.m_Caret;
    const CLocation start = word->start, end = word->end;
    // The anchor changes sides so that the whole word stays selected. For a word from 5 to 9, a
    // finger at 3 selects from 9 back to 3, one at 12 selects 5 to 12, and one at 7 selects just 5
    // to 9.
    if (const CLocation before = limitSelectionEnd(end, wanted); IsPositionBefore(before, start))
        return caret.select(end, before);
    const CLocation behind = limitSelectionEnd(start, wanted);
    caret.select(start, IsPositionBefore(end, behind) ? behind : end);
}

void finishSelectionDrag(CWpDocument& document) {
    // A drag past the anchor leaves the ends reversed. They are ordered before the marks are
    // considered, and the caret is shown last, with the final selection.
    document.m_Caret->normalizeSelection();
    adjustSelectionForMarks(*document.m_Caret);
    document.m_Caret->show();
}

bool autoScrollAtEdge(CWpDocument& document, VxPoint point) {
    constexpr int32_t kEdge = 12;
    constexpr int32_t kStep = 20;
    CCmdEngine& view = *document.m_CmdEngine;
    const auto step = [](int32_t at, int32_t size) {
        // In a view 400 wide, x up to 12 scrolls by -20 and x from 388 by 20; both axes may scroll
        // at once.
        return at <= kEdge ? -kStep : at >= size - kEdge ? kStep : 0;
    };
    const VxPoint before = view.getScrollPixels();
    const VxPoint scroll = view.clampScroll(
        {before.x + step(point.x, view.m_szView.x), before.y + step(point.y, view.m_szView.y)});
    // At the end of the scroll range clamping undoes the step, and nothing is redrawn.
    if (scroll == before) return false;
    view.setScrollPixels(scroll.x, scroll.y);
    invalidateView(document);
    return true;
}

}  // namespace kx
