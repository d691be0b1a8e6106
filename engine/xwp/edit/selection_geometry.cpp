/*
 * Converts places in the text to positions and points back to places. A hit test goes from the
 * nearest column to the line at that height and then to the nearest index; a caret goes the other
 * way, from its x in the line to a box on the page and to pixels in the view. Text space, page
 * twips and view pixels are kept apart, and turned or vertical frames are handled where one passes
 * into another. Both ways share the same rule for x in lines of mixed direction, so a click and
 * the caret agree. Lines must be placed by the layout first; others give no box and no hit.
 */
#include "engine/xwp/edit/selection_geometry.h"

#include <algorithm>
#include <cstdlib>
#include <limits>

#include "engine/api/state/globals.h"
#include "engine/common/text/bidi_levels.h"
#include "engine/xwp/edit/caret.h"
#include "engine/xwp/edit/caret_keys.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/edit/selecting.h"
#include "engine/xwp/format/list_labels.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/frame_turns.h"
#include "engine/xwp/frame/line_metrics.h"
#include "engine/xwp/frame/rotation.h"
#include "engine/xwp/frame/text_direction.h"
#include "engine/xwp/layout/caret_geometry.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/view/cmd_engine.h"

namespace kx {

namespace {

// In text space x runs along a line and y from line to line, whatever the frame's direction.
VxPoint PageToText(const CFrame& frame, VxPoint point) {
    // For a box from (100, 200) to (500, 800) with text running down and lines from the right, the
    // page point (450, 260) becomes (60, 50): 60 down from the top and 50 in from the right edge.
    const VxRect& box = frame.m_rcFrame;
    if (!frame.m_bVerticalText) return frame.pointToFrame(point);
    return {
        frame.m_nTextDirection == kBottomToTop ? WrapSub(box.bottom, point.y) : WrapSub(point.y, box.top),
        LinesRunFromLeft(frame.m_nTextDirection) ? WrapSub(point.x, box.left) : WrapSub(box.right, point.x)};
}

// The exact reverse of PageToText: (60, 50) in that box becomes (450, 260) again. A change to one
// of them needs the same change in the other.
VxPoint TextToPage(const CFrame& frame, VxPoint point) {
    const VxRect& box = frame.m_rcFrame;
    if (!frame.m_bVerticalText) return frame.pointToPage(point);
    return {
        LinesRunFromLeft(frame.m_nTextDirection) ? WrapAdd(box.left, point.y) : WrapSub(box.right, point.y),
        frame.m_nTextDirection == kBottomToTop ? WrapSub(box.bottom, point.x) : WrapAdd(box.top, point.x)};
}

// The stored positions must have at least one entry more than the line has characters. Otherwise
// the callers fall back to getCharX.
bool HasMixedPositions(const CLine& line) {
    return line.m_Holds.rightToLeft && line.m_bPositionsValid &&
           static_cast<int32_t>(line.m_Positions.size()) > line.getCharCount();
}

// Whether a character at the end of a line takes the direction of the paragraph.
bool IsTrailing(const CTextChar& cell) {
    if (IsPlainTextCharacter(cell)) return cell.code == ' ' || IsLineEndChar(cell);
    return cell.getKind() == CharKind::bookmark || (GetFieldSubKind(cell) & kFieldEnd);
}

// Whether each character runs to the left, by the rules by which the line was composed.
std::vector<bool> DirectionsIn(const CLine& line) {
    const CWpDocument& document = *line.getDocument();
    const bool isRightToLeft = document.m_ParaAttrPool.get(line.m_nParaAttr).rightToLeft;
    std::vector<BidiCharacter> text(line.getCharCount());
    std::ranges::transform(line.m_Chars, text.begin(), [&](const CTextChar& cell) {
        // Cells that are no plain text still get an entry, so that levels and cells share their
        // indexes.
        if (!IsPlainTextCharacter(cell)) return BidiCharacter();
        BidiCharacter character(cell.code);
        character.prefersRight = document.getCharAttr(cell).rightToLeft;
        return character;
    });
    const std::vector<uint8_t> levels = ResolveBidiLevels(std::move(text), isRightToLeft);
    std::vector<bool> runsLeft(levels.size());
    bool isTrailing = true;
    // Goes from the end back, because whether a blank trails depends on what follows it. Trailing
    // cells take the paragraph's direction whatever their level. A tab starts such a tail anew, so
    // the blanks in front of it follow the paragraph as well.
    for (int32_t i = line.getCharCount() - 1; i >= 0; --i) {
        const CTextChar& cell = *line.getChar(i);
        const bool isTab = IsPlainTextCharacter(cell) && cell.code == '\t';
        isTrailing = isTab || (isTrailing && IsTrailing(cell));
        runsLeft[i] = isTrailing ? isRightToLeft : levels[i] % 2 == 1;
    }
    return runsLeft;
}

// The stored position is the left edge of a character. Its right edge is the start of the next one on its
// right.
int32_t RightEdge(const CLine& line, int32_t index) {
    // Positions are not in ascending order in such a line, so all are searched for the next
    // greater one. With 0, 300, 900 and 500, the character at 300 ends at 500. Equal positions are
    // ignored, and where none is greater the width is zero.
    const int32_t left = line.m_Positions[index];
    int32_t right = std::numeric_limits<int32_t>::max();
    for (int32_t x : line.m_Positions) {
        if (x > left) right = std::min(right, x);
    }
    return right == std::numeric_limits<int32_t>::max() ? left : right;
}

// Behind the spaces at which a line is wrapped, the next line begins.
int32_t LastIndexIn(const CLine& line) {
    int32_t end = line.getCharCount();
    if (end > 0 && IsLineEndChar(*line.getChar(end - 1))) return end - 1;
    if (line.m_bParaEnd) return end;
    const auto isSpace = [](const CTextChar& cell) { return IsPlainTextCharacter(cell) && cell.code == ' '; };
    while (end > 0 && isSpace(*line.getChar(end - 1))) --end;
    // A wrapped line "ab" with two blanks ends at 2. A line of nothing but blanks would shrink to
    // 0, so there the full count is used.
    return end > 0 ? end : line.getCharCount();
}

// Null where no table begins.
const CFrame* TableAt(const CLocation& place) {
    // The line's flag is tested first, which spares the search for a frame in lines without
    // tables. A floating table gives null, since it does not fill the line.
    const CTextChar* cell = place.line->m_Holds.table ? place.getChar() : nullptr;
    const CFrame* frame = cell ? cell->getAnchoredFrame(place.getDocument()) : nullptr;
    return frame && frame->isInline() && frame->getTable() ? frame : nullptr;
}

// The caret belongs to the character before it and stands where that one ends: at its left edge if
// it runs left, otherwise at its right edge. At index 0 there is none, so it stands where the
// first character starts. The line must not be empty.
int32_t CaretXBeside(const CLine& line, const std::vector<bool>& runsLeft, int32_t index) {
    if (index == 0) return runsLeft[0] ? RightEdge(line, 0) : line.m_Positions[0];
    return runsLeft[index - 1] ? line.m_Positions[index - 1] : RightEdge(line, index - 1);
}

}  // namespace

// Computed in 64 bits, as the difference of two 32-bit coordinates may not fit in 32. For a square
// from 100 to 200 both ways, the point (230, 90) is 30 + 10 = 40 away.
int64_t DistanceTo(const VxRect& rect, VxPoint point) {
    const auto along = [](int64_t at, int64_t from, int64_t to) {
        return std::max({from - at, at - to, int64_t{0}});
    };
    return along(point.x, rect.left, rect.right) + along(point.y, rect.top, rect.bottom);
}

// ---- In the frame

int32_t getCaretX(const CLocation& place) {
    const CLine& line = *place.line;
    const CWpDocument* document = line.getDocument();
    if (!document) return 0;
    if (!HasMixedPositions(line) || line.m_Chars.isEmpty()) return getCharX(*document, line, place.index);
    return CaretXBeside(line, DirectionsIn(line), place.index);
}

int32_t indexAtX(CLine& line, int32_t x) {
    const int32_t end = LastIndexIn(line);
    CLocation first(&line, 0);
    skipBulletForward(first);
    // The search begins behind the list label. If skipping the label leads out of this line, only
    // the line's end remains.
    int32_t best = first.line == &line ? std::min(first.index, end) : end;
    // Resolved once for the line. Calling getCaretX for each index would resolve the directions
    // again every time.
    const std::vector<bool> runsLeft = HasMixedPositions(line) ? DirectionsIn(line) : std::vector<bool>();
    auto distance = [&](int32_t index) {
        const int32_t at = runsLeft.empty() ? getCaretX({&line, index}) : CaretXBeside(line, runsLeft, index);
        return std::abs(int64_t{at} - x);
    };
    int64_t nearest = distance(best);
    for (int32_t index = best + 1; index <= end; ++index) {
        // With mixed directions the distance can grow and shrink again, so the loop runs to the
        // end instead of stopping at the first increase. Of equally near indexes the first is
        // kept.
        if (isInsideCharacter({&line, index}) || distance(index) >= nearest) continue;
        best = index;
        nearest = distance(index);
    }
    // Behind the last letter is behind a link or formula that ends there, too.
    const auto marks = std::ranges::subrange(line.m_Chars.begin() + best, line.m_Chars.begin() + end);
    // The test for best > 0 keeps the place in front of the marks when nothing precedes them.
    const bool isBehindText = best > 0 && std::ranges::all_of(marks, [&](const CTextChar& cell) {
                                  return isInvisible(*line.getDocument(), cell);
                              });
    return isBehindText ? end : best;
}

// A table fills its line: what is above it comes before it, and what is below it behind it.
static int32_t IndexAtPoint(CLine& line, VxPoint inText, VxPoint onPage) {
    // The table's box is in page coordinates, so its centre is compared with the page point and
    // not with the one in text space. With the table at index 0, a point in its upper half gives 0
    // and one in its lower half gives 1.
    for (int32_t index = 0; line.m_Holds.table && index < line.getCharCount(); ++index) {
        if (const CFrame* table = TableAt({&line, index}))
            return onPage.y < table->m_rcFrame.center().y ? index : index + 1;
    }
    return indexAtX(line, inText.x);
}

bool locateTextAtPoint(CFrame& frame, VxPoint point, CLocation& location) {
    // The frame's box is stored unturned. Turning the point back around the centre lets everything
    // below work with that box.
    if (const int32_t angle = getSeenAngle(frame))
        point = RotatePoint(-angle, frame.m_rcFrame.center(), point);
    const VxPoint at = PageToText(frame, point);
    CLine* found = nullptr;
    // Each line is noted before its bottom is tested, so a point below the text finds the last
    // placed line and a point above it the first. The walk ends at the first line that is not
    // placed.
    for (CLine* line = frame.getFirstLine(); line && line->isPlaced(); line = line->getNextInList()) {
        found = line;
        if (getLineBottom(frame, *line) > at.y) break;
    }
    return found && location.set(found, IndexAtPoint(*found, at, point));
}

bool locateTextOnPage(CPage& page, VxPoint point, CLocation& location) {
    CFrame* nearest = nullptr;
    for (CFrame& column : *page.m_pColumns) {
        // A column without lines offers no place, so a farther one with text is preferred. Of
        // equally near columns the first stays.
        if (!column.getFirstLine()) continue;
        if (!nearest || DistanceTo(column.m_rcFrame, point) < DistanceTo(nearest->m_rcFrame, point)) {
            nearest = &column;
        }
    }
    return nearest && locateTextAtPoint(*nearest, point, location);
}

// ---- On the page

std::optional<PageRect> getCaretBox(const CLocation& place, int32_t fontSize) {
    const CFrame* frame = place.isValid() ? place.line->getFrame() : nullptr;
    if (!frame || !frame->m_pPage || !place.line->isPlaced()) return {};
    const CLine& line = *place.line;
    const CWpDocument& document = *line.getDocument();
    const int32_t x = getCaretX(place);
    const int32_t baseline =
        WrapAdd(line.m_nBaseline, document.m_bSlideText ? 0 : getTextDrop(document, line));
    const bool isAboveTable = TableAt(place);
    // With baseline 1000, ascent 240, descent 60 and size 200, the box reaches from 800 to 1050.
    // In front of a table the line's ascent can be far larger than the font, so the caret hangs
    // from the line's top: with baseline 5000 and ascent 3000, from 2000 to 2200.
    const int32_t top = WrapSub(baseline, isAboveTable ? line.m_nAscent : std::min(line.m_nAscent, fontSize));
    const int32_t bottom =
        isAboveTable ? WrapAdd(top, fontSize) : WrapAdd(baseline, std::min(line.m_nDescent, fontSize / 4));
    const VxPoint from = TextToPage(*frame, {x, top});
    const VxPoint to = TextToPage(*frame, {x, bottom});
    VxRect box{from.x, from.y, to.x, to.y};
    // In vertical text the converted corners can come out in reverse order.
    box.normalize();
    return PageRect{frame->m_pPage, box};
}

// ---- In the view

VxRect CaretRectAt(const CCaret& caret, const CLocation& place) {
    constexpr int32_t kThickness = 2;
    const CCmdEngine* view = caret.getDocument().m_CmdEngine.get();
    const std::optional<PageRect> box = getCaretBox(place, caret.m_TypingAttr.size);
    if (!view || !box) return {0, 0, 0, 0};
    // The thickness is added after the conversion to pixels, so it does not change with the zoom.
    // In vertical text the caret lies flat, across the line.
    VxRect rect = view->docToScreenRect(box->page, box->rect);
    if (place.line->getFrame()->m_bVerticalText)
        return {rect.left - 2, rect.top, rect.right + 1, rect.top + kThickness};
    return {rect.left, rect.top - 2, rect.left + kThickness, rect.bottom + 1};
}

VxRect getCaretRect(const CCaret& caret) {
    return caret.isInText() ? CaretRectAt(caret, caret.getLocation()) : VxRect{0, 0, 0, 0};
}

std::vector<VxRect> getSelectionRects(const CCaret& caret) {
    return caret.hasSelection() ? getTextRects(caret.getDocument(), caret.getRange()) : std::vector<VxRect>();
}

std::vector<VxRect> getTextRects(const CWpDocument& document, const CRange& text) {
    const CCmdEngine* view = document.m_CmdEngine.get();
    std::vector<VxRect> rects;
    if (!view) return rects;
    std::vector<VxRect> runs, pieces;
    for (const auto& [line, from, to] : text.getLineParts()) {
        const CPage* page = line->getPage();
        if (!page || !view->isPageVisible(page->m_nPageNumber) || from == to) continue;
        // Both lists are reused for each line. Left uncleared, the rectangles of earlier lines
        // would be added again, converted with the wrong page.
        runs.clear();
        pieces.clear();
        if (line->m_Holds.rightToLeft) {
            addSelectionRects(document, *line, from, to, runs);
        } else if (const auto run = getCharRangeRect(document, *line, from, to, view->getZoom())) {
            runs.push_back(*run);
        }
        for (const VxRect& run : runs) storeHighlightPieces(document, *line, run, pieces);
        for (const VxRect& piece : pieces) {
            const VxRect rect = view->docToScreenRect(page, piece);
            // Only the height is tested: what lies above or below the view is dropped, but not
            // what lies beside it.
            if (rect.bottom >= 0 && rect.top <= view->m_szView.y) rects.push_back(rect);
        }
    }
    return rects;
}

// A rectangle without width at one end of the selection, as high as the line.
static VxRect EndOfSelection(const CWpDocument& document, const CLocation& place) {
    // Stands for an end that cannot be seen, so that the report still has a position for its
    // handle. The caller makes sure that there is a view.
    constexpr VxRect kOffScreen{-100, -100, -100, -100};
    const CCmdEngine& view = *document.m_CmdEngine;
    const CPage* page = place.line->getPage();
    std::optional<VxRect> band = getCharRangeRect(document, *place.line, place.index, place.index);
    if (!page || !band || !view.isPageVisible(page->m_nPageNumber)) return kOffScreen;
    const CFrame& frame = *place.line->getFrame();
    // Puts the end where the caret would stand, which matters in lines of mixed direction.
    if (!frame.m_bVerticalText) band->left = band->right = WrapAdd(frame.m_rcFrame.left, getCaretX(place));
    return view.docToScreenRect(page, *band);
}

int32_t updateSelectionReport(const CCaret& caret) {
    constexpr int32_t kText = 3;
    constexpr int32_t kActive = 2;
    const CWpDocument& document = caret.getDocument();
    if (!document.m_CmdEngine || !caret.hasSelection()) return 0;
    const CRange range = caret.getRange();
    const VxRect start = EndOfSelection(document, range.start);
    const VxRect end = EndOfSelection(document, range.end);

    SelectionReport& report = Globals().notifications.selection;
    report.kind = kText;
    // Made of the start's upper left and the end's lower right corner, without sorting. A
    // selection from x 300 in one line to x 80 in a later one gives a left of 300 and a right of
    // 80.
    report.rectangle = {start.left, start.top, end.right, end.bottom};
    report.handleCount = kActive;
    report.handles[0] = {start.left, start.bottom, kText};
    report.handles[1] = {end.right, end.top, kText};
    return report.rectangleCount = static_cast<int32_t>(getSelectionRects(caret).size());
}

CaretState getCaretState(const CCaret& caret) {
    const CWpDocument& document = caret.getDocument();
    const bool editsText =
        document.m_Editor->m_nEditSubState == EditSubState::text && caret.m_nKeyMode <= CaretKeyMode::extend;
    if (!editsText) {
        const CFrame* object = document.m_ObjectSelection.getFirstFrame();
        if (!object) return CaretState::none;
        return object->isInline() ? CaretState::hidden : CaretState::object;
    }
    if (!caret.isInText()) return CaretState::none;
    const CTableCell* cell = caret.getFrame()->m_pCell;
    // A cell's own line may be placed while the line that holds the table is not, and then the
    // caret has to stay hidden too.
    const CLine* anchor = cell && cell->getTableFrame() ? cell->getTableFrame()->m_pAnchorLine : nullptr;
    if (!caret.getLine()->isPlaced() || (anchor && !anchor->isPlaced())) return CaretState::hidden;
    return caret.getMode() == CaretMode::caret ? CaretState::caret : CaretState::selection;
}

}  // namespace kx
