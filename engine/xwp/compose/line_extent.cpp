/*
 * Computes where a line may start, how wide it may be, and between which depths the lines of a
 * frame may lie. FrameAxes turns the frame's rectangle and insets into lengths along and across
 * the lines, and the other functions add indents, list labels, paragraph spacing and overlaps with
 * header, footnotes or footer to these. Nothing is stored in the document here. A line's top is
 * derived from the baseline and descent of the line before it in the list, so lines must be placed
 * in order. Sums across the lines are largely made in 64 bits and bounded afterwards.
 */
#include "engine/xwp/compose/line_extent.h"

#include <algorithm>
#include <cstdlib>

#include "engine/xwp/compose/bounded.h"
#include "engine/xwp/compose/char_class.h"
#include "engine/xwp/compose/char_metrics.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/frame/anchored_objects.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/line_metrics.h"
#include "engine/xwp/frame/paragraph_gap.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/text/numbering.h"

namespace kx {

// ---- Axes

static VxRect BoundedRect(const VxRect& rect) {
    return {Bounded(rect.left), BoundedDepth(rect.top), Bounded(rect.right), BoundedDepth(rect.bottom)};
}

// Half of the border between two cells is in each of them. In word processors it takes no room beside the
// text, whose width they have computed for its longest word. On slides it takes none at all.
static FrameInsets InsetsOf(const CFrame& frame) {
    FrameInsets insets = frame.m_rcTextInset;
    if (frame.m_nType != FrameType::cell || !frame.m_pCell) return insets;
    const CWpDocument* document = frame.getOwnerDocument();
    if (document && document->m_bSlideText) return insets;
    const CCellBorders& borders = frame.m_pCell->m_Borders;
    insets.top = Bounded(insets.top) + Bounded(borders.top.width) / 2;
    insets.bottom = Bounded(insets.bottom) + Bounded(borders.bottom.width) / 2;
    // Top and bottom already have their halves here: with this flag, a border of 30 at each side
    // moves the text down by 15 but does not narrow it.
    if (document && document->m_bCompatLayout) return insets;
    insets.left = Bounded(insets.left) + Bounded(borders.left.width) / 2;
    insets.right = Bounded(insets.right) + Bounded(borders.right.width) / 2;
    return insets;
}

FrameAxes::FrameAxes(const CFrame& frame)
    : m_frame(BoundedRect(frame.m_rcFrame)),
      m_vertical(frame.m_bVerticalText),
      m_fromLeft(LinesRunFromLeft(frame.m_nTextDirection)),
      m_upwards(frame.m_nTextDirection == kBottomToTop) {
    const FrameInsets insets = InsetsOf(frame);
    const int32_t width = std::abs(m_frame.right - m_frame.left);
    const int32_t height = BoundedDepth(std::abs(m_frame.bottom - m_frame.top));
    length = Bounded(m_vertical ? height : width);
    depth = m_vertical ? width : height;
    insetStart = Bounded(m_vertical ? insets.top : insets.left);
    insetEnd = Bounded(m_vertical ? insets.bottom : insets.right);
    // The first line lies at the top in horizontal text. In vertical text it lies at the left or
    // right edge, depending on the side from which the lines follow each other.
    insetBefore = Bounded(!m_vertical ? insets.top : m_fromLeft ? insets.left : insets.right);
    insetAfter = Bounded(!m_vertical ? insets.bottom : m_fromLeft ? insets.right : insets.left);
    if (const CPresetShape* shape = frame.m_pShapeAttr.get(); shape && shape->m_nTextColumns > 1) {
        // Lines are as long as one column, and the rest of the shape is counted as end inset. With
        // a length of 10000, insets of 100, 3 columns and gaps of 300, a column is (10000 - 200 -
        // 600) / 3 = 3066, so insetEnd becomes 6834.
        const int32_t gaps = shape->m_nColumnGap * (shape->m_nTextColumns - 1);
        const int32_t column = (length - insetStart - insetEnd - gaps) / shape->m_nTextColumns;
        insetEnd = length - insetStart - std::max(column, 1);
    }
}

VxRect FrameAxes::toLines(const VxRect& onPage) const {
    VxRect rect = BoundedRect(onPage);
    if (!m_vertical) return rect.offsetBy(-m_frame.left, -m_frame.top);
    // In vertical text, y on the page runs along the lines and x across them. In a frame from
    // (1000, 500) to (3000, 4500) whose lines follow from the right, the point (2800, 700) is 200
    // along and 200 across; if the text runs upwards, it is 3800 along. Mirrored axes swap the
    // edges, hence the normalizing.
    auto along = [&](int32_t y) { return m_upwards ? m_frame.bottom - y : y - m_frame.top; };
    auto across = [&](int32_t x) { return m_fromLeft ? x - m_frame.left : m_frame.right - x; };
    rect = {along(rect.top), across(rect.left), along(rect.bottom), across(rect.right)};
    rect.normalize();
    return rect;
}

VxRect FrameAxes::toPage(const VxRect& inLines) const {
    VxRect rect = BoundedRect(inLines);
    if (!m_vertical) return rect.offsetBy(m_frame.left, m_frame.top);
    // The inverse of toLines: what is across the lines becomes x again, and what is along them
    // becomes y.
    auto y = [&](int32_t along) { return m_upwards ? m_frame.bottom - along : m_frame.top + along; };
    auto x = [&](int32_t across) { return m_fromLeft ? m_frame.left + across : m_frame.right - across; };
    rect = {x(rect.top), y(rect.left), x(rect.bottom), y(rect.right)};
    rect.normalize();
    return rect;
}

// ---- Along the line

// All parts of a table are indented like the first.
static bool TakesFirstIndent(const CWpDocument& document, const CLine& line) {
    if (line.m_bParaStart) return true;
    const CFrame* frame = line.getFirstChar() ? line.getFirstChar()->getAnchoredFrame(&document) : nullptr;
    return frame && frame->isInline() && frame->getTable();
}

// How far before its place the label of a list item begins.
static int32_t LabelOutdent(const CWpDocument& document, const CLine& line) {
    // Ids count from 1, and 0 means no list. Only centred and right-aligned labels reach back
    // before their place: a label 300 wide by 150 or 300.
    if (!line.m_bParaStart || line.m_nBulletId == 0 || !document.m_Numbering) return 0;
    const CNumberingDef* list = document.m_Numbering->getAt(line.m_nBulletId - 1);
    const CNumberingLevel* level = list ? list->getLevel(line.m_nLevel) : nullptr;
    const auto first = std::ranges::find_if(line.m_Chars, IsListLabelChar);
    const bool isCentered = level && level->align == ParaAlign::center;
    if (!level || (!isCentered && level->align != ParaAlign::right) || first == line.m_Chars.end()) return 0;
    std::u16string label;
    auto cell = first;
    // Tabs and spaces in the label are left out of the measured text. The walk stops at the first
    // character that does not belong to the label, or at an empty line.
    for (const CLine* at = &line; cell != at->m_Chars.end() && IsListLabelChar(*cell);) {
        if (cell->code != '\t' && cell->code != ' ') label += static_cast<char16_t>(cell->code);
        if (++cell != at->m_Chars.end() || !at->getNextLine()) continue;
        at = at->getNextLine();  // in a narrow column, a label takes several lines
        cell = at->m_Chars.begin();
    }
    const int32_t width = CharMetrics(document).measureWideText(document.getCharAttr(*first), label);
    return isCentered ? width / 2 : width;
}

LineExtent getLineIndentAndWidth(const CWpDocument& document, const CFrame& frame, const CLine& line) {
    const CParaAttr& attr = document.m_ParaAttrPool.get(line.m_nParaAttr);
    const FrameAxes axes(frame);
    // Tables hang out of the text by their cells' margins, but not those in the middle.
    const bool isCentredTable = line.m_Holds.table && attr.align == ParaAlign::center;
    int32_t start =
        axes.insetStart + Bounded(isCentredTable ? std::max(attr.leftIndent, 0) : attr.leftIndent);
    int32_t end = axes.length - axes.insetEnd - Bounded(attr.rightIndent);

    int32_t indent = Bounded(attr.firstIndent);
    // A negative first indent is a hanging one, and the left indent is then that of the first
    // line. With a left indent of 360 and a first indent of -360, the first line starts at 360 and
    // the others at 720. With +360 the first starts at 720 and the others at 360.
    if (indent != 0) indent = std::max(TakesFirstIndent(document, line) ? indent : -indent, 0);
    if (document.m_bSlideText && line.m_nBulletId != 0 && attr.firstIndent > 0) indent = 0;
    // May make the indent negative, which moves the start outwards. In right-to-left paragraphs
    // the end is moved instead, as their lines begin there.
    indent -= LabelOutdent(document, line);
    (attr.rightToLeft ? end : start) += attr.rightToLeft ? -indent : indent;

    if (start < 0 && document.m_nTypeCode == DocumentType::pptx) start = axes.insetStart;
    if (document.m_bContinuousView && frame.m_nType == FrameType::body) {
        // The indents may be meant for a wider page.
        constexpr int32_t kNarrowestText = 1440;
        // In a frame 2000 long without insets, indents of 1500 and 1200 would leave nothing. The
        // end moves from 800 to 1440 and the start from 1500 to 0.
        end = std::max(end, std::min(axes.length, kNarrowestText));
        start = std::clamp(start, 0, std::max(end - kNarrowestText, 0));
    }
    start = std::min(start, axes.length);
    // Indents that leave no room still give a width of 1, never zero or less.
    return {start, std::max(end - start, 1)};
}

int32_t getRoomForObjects(const CWpDocument& document, const CLine& line, int32_t columnWidth) {
    const CParaAttr& around = document.m_ParaAttrPool.get(line.m_nParaAttr);
    // Counts the hanging part for the first line as well, so the result does not depend on the
    // line. A column of 9000 with a left indent of 360 and a first indent of -360 leaves 8280.
    // There is no lower limit: large indents can make it negative.
    const int32_t label = line.m_nBulletId != 0 ? std::max(-around.firstIndent, 0) : 0;
    return columnWidth - around.leftIndent - label - around.rightIndent;
}

// ---- Across it

// Whether the paragraph begins a page or column only because that before is full.
static bool RunsOnFrom(const CWpDocument& document, const CLine* previous, const CLine& line) {
    return previous && !line.m_pSection && !previous->endsWithBreak() &&
           !document.m_ParaAttrPool.get(line.m_nParaAttr).pageBreakBefore;
}

static int32_t TopOfFirstLine(const CWpDocument& document, const CFrame& frame, const CLine& line) {
    // The inset and the header's overlap are not added up: the larger one counts, so 100 and 250
    // give 250.
    const int32_t top = BoundedDepth(int64_t{std::max(FrameAxes(frame).insetBefore, getTopOverlap(frame))} +
                                     getRoomAbove(document, line) + getRiseOverTop(document, line));
    const int32_t spaceBefore = line.m_bParaStart ? getSpaceAbove(document, line) : 0;
    if (document.m_bSlideText || spaceBefore == 0) return top;
    // With this flag, a paragraph that merely runs on from the column before loses its space
    // above. The first one of the text, or one after a break, keeps it.
    return document.m_bCompatLayout && RunsOnFrom(document, line.getPrevLine(), line)
               ? top
               : BoundedDepth(int64_t{top} + spaceBefore);
}

int32_t computeLineTop(const CWpDocument& document, const CFrame& frame, const CLine& line) {
    const CLine* previous = line.getPrevInList();
    if (!previous) return std::max(TopOfFirstLine(document, frame, line), 0);

    // The line before must have its baseline and descent by now, or this top is meaningless.
    int64_t top = int64_t{previous->m_nBaseline} + previous->m_nDescent +
                  getSpacingBelow(document, *previous) + getRoomAbove(document, line);
    if (document.m_bContinuousView && previous->endsWithBreak()) {
        top += int64_t{getObjectsBottom(document, *previous)} + getObjectRise(document, line);
    }
    // Space between paragraphs is added only where one ended, and not for a line that takes no
    // room.
    if (previous->m_bParaEnd && !takesNoRoom(document, line)) top += getAddedSpace(document, line);
    return std::max(BoundedDepth(top), 0);
}

int32_t computeBottomLimit(const CFrame& frame) {
    const FrameAxes axes(frame);
    return std::max(axes.depth - axes.insetAfter - getBottomOverlap(frame), 0);
}

static const CPage* PageOfColumn(const CFrame& frame) {
    // Overlaps are measured in the page's y, which is across the lines only in horizontal text.
    // Other frames than such body columns therefore have none.
    return frame.m_nType == FrameType::body && !frame.m_bVerticalText ? frame.m_pPage : nullptr;
}

int32_t getTopOverlap(const CFrame& column) {
    const CFrame* header = PageOfColumn(column) ? column.m_pPage->getHeaderFrame() : nullptr;
    // A header that ends at 1700 over a column that starts at 1440 overlaps it by 260; one that
    // ends above the column gives 0.
    return header ? std::max(Bounded(int64_t{header->m_rcFrame.bottom} - column.m_rcFrame.top), 0) : 0;
}

int32_t getBottomOverlap(const CFrame& column) {
    const CPage* page = PageOfColumn(column);
    if (!page) return 0;
    const CFrame* below = page->findNoteAreaById(column.m_nLinkId);
    // A note area without lines does not count, and the footer limits the column instead.
    if (!below || !below->getFirstLine()) below = page->getFooterFrame();
    return below ? std::max(Bounded(int64_t{column.m_rcFrame.bottom} - below->getWrapRect().top), 0) : 0;
}

static const CLine* LastPlacedLine(const CFrame& frame) {
    const CLine* line = frame.getLastLine();
    while (line && !line->isPlaced()) line = line->getPrevInList();
    return line;
}

int32_t getTextHeight(const CWpDocument& document, const CFrame& frame) {
    const CLine *first = frame.getFirstLine(), *last = LastPlacedLine(frame);
    // A placed last line proves that there is a first one, but not that it is placed as well.
    if (!last || !first->isPlaced()) return 0;
    int64_t top = first->getTop();
    // The space above the first paragraph belongs to the height of text anchored at the top. With
    // the first line at 240, a space of 200 and the last bottom at 1000, the height is 960; with
    // another anchor it is 760.
    if (first->m_bParaStart && frame.m_nTextAnchor == TextAnchor::top) {
        top -= int64_t{getSpaceAbove(document, *first)} + getRoomAbove(document, *first);
    }
    return BoundedDepth(getLineBottom(frame, *last) - std::max<int64_t>(top, 0));
}

int32_t getContentBottom(const CFrame& frame) {
    const CLine* last = LastPlacedLine(frame);
    const FrameAxes axes(frame);
    // The result may exceed the frame's depth, since the lines are not checked against it here.
    return last ? BoundedDepth(int64_t{getLineBottom(frame, *last)} + axes.insetAfter) : axes.depth;
}

}  // namespace kx
