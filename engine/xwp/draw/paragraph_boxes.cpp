/*
 * Shades runs of adjacent lines as filled boxes, strokes borders around them, and draws the
 * separators of notes, headers and footers, in coordinates along and across the frame's lines.
 * Both paragraph painters walk the line list and stop at the first line that has no valid place.
 * They join the boxes that getParagraphBox gives for single lines; that method looks at a line's
 * neighbours to decide whether the space towards a border belongs to it. Shading begins at the
 * line it is given, while a border is traced back to the real start of its group.
 */
#include "engine/xwp/draw/paragraph_boxes.h"

#include <algorithm>

#include "engine/xwp/draw/text_canvas.h"
#include "engine/xwp/drawing/fill.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/drawing/stroke.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/paragraph_gap.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/text/lookups.h"

namespace kx {

namespace {

constexpr uint8_t kAllSides = kBorderTop | kBorderBottom | kBorderLeft | kBorderRight;

const CParaAttr& AttrOf(const TextCanvas& canvas, const CLine& line) {
    return canvas.document.m_ParaAttrPool.get(line.m_nParaAttr);
}

// A line that waits for its layout has no dependable coordinates, so the painters end their walk
// there instead of skipping it.
bool HasBox(const CLine& line) { return line.isPlaced() && !line.m_bNeedsLayout; }

// Only the two end lines are measured; those between them count as lying within the union.
VxRect BoxAround(const TextCanvas& canvas, const CLine& first, const CLine& last) {
    VxRect box = getParagraphBox(canvas, first);
    box.unite(getParagraphBox(canvas, last));
    return box;
}

// A border is drawn from its real corners, or its dashes would shift when the view scrolls.
CLine& findBorderGroupStart(const TextCanvas& canvas, CLine& line) {
    const ParaBorder& border = AttrOf(canvas, line).border();
    CLine* first = &line;
    // Groups are compared by the value of their borders, so neighbouring paragraphs with different
    // attribute indices can still share one box.
    while (first->getPrevInList() && AttrOf(canvas, *first->getPrevInList()).border() == border)
        first = first->getPrevInList();
    return *first;
}

CStrokeAttr StrokeOf(const CBorderLine& line) {
    CStrokeAttr stroke;
    stroke.style = line.dashStyle;
    stroke.kind = std::max<uint8_t>(line.compoundKind, 1);
    stroke.width = line.width;
    stroke.color = line.color;
    // PaintBorder relies on this cap when it shortens lines that end without a corner.
    stroke.cap = LineCap::square;
    return stroke;
}

void PaintBorderShadow(TextCanvas& canvas, const ParaBorder& border, const VxRect& box) {
    // A shadow is at least two pixels deep, so that it doesn't vanish when the view is small.
    const int32_t depth = std::max<int32_t>(border.borderShadow, canvas.toTwips(2));
    // Both strips are shifted by the depth, which makes the shadow fall to the lower right. A box
    // of 100 by 50 at the origin with depth 4 gets a right strip from (100, 4) to (104, 54) and a
    // bottom strip from (4, 50) to (104, 54).
    canvas.fill(VxRect(box.right, box.top, WrapAdd(box.right, depth), box.bottom).offsetBy(0, depth),
                border.shadowColor);
    canvas.fill(VxRect(box.left, box.bottom, box.right, WrapAdd(box.bottom, depth)).offsetBy(depth, 0),
                border.shadowColor);
}

void PaintBorder(TextCanvas& canvas, const CLine& first, const CLine& last) {
    const VxRect box = BoxAround(canvas, first, last);
    const ParaBorder& border = AttrOf(canvas, last);
    const uint8_t sides = border.borderSides;
    // Only a box closed on four sides casts a shadow. It comes before the strokes, so that the
    // border lies over it.
    if ((sides & kAllSides) == kAllSides && (sides & kBorderShadow) && border.borderShadow != 0)
        PaintBorderShadow(canvas, border, box);
    const CStrokeAttr stroke = StrokeOf(border.line()), between = StrokeOf(border.lineBetweenParagraphs());
    // Strokes go on by half their width at each end: this closes corners, but must not lengthen lone lines.
    VxRect ends = box;
    const int32_t half = stroke.width / 2;
    // Each missing side pulls the ends in by half the width. With a top border alone, 20 wide, the
    // line runs from left + 10 to right - 10, and its caps bring it back to exactly the width of
    // the box.
    ends.inflateSides(sides & kBorderLeft ? 0 : -half, sides & kBorderTop ? 0 : -half,
                      sides & kBorderRight ? 0 : -half, sides & kBorderBottom ? 0 : -half);
    if (sides & kBorderTop) canvas.stroke(stroke, {ends.left, box.top}, {ends.right, box.top});
    if (sides & kBorderBottom) canvas.stroke(stroke, {ends.left, box.bottom}, {ends.right, box.bottom});
    if (sides & kBorderLeft) canvas.stroke(stroke, {box.left, ends.top}, {box.left, ends.bottom});
    if (sides & kBorderRight) canvas.stroke(stroke, {box.right, ends.top}, {box.right, ends.bottom});
    // The last line is left out, because what lies below it is the bottom border.
    for (const CLine* line = &first; line != &last; line = line->getNextInList()) {
        // At the end of a paragraph the border between paragraphs wins over the one between lines,
        // and brings its own style.
        const bool isBetweenParagraphs = (sides & kBorderBetweenParagraphs) && line->m_bParaEnd;
        if (!(sides & kBorderBetween) && !isBetweenParagraphs) continue;
        // This bottom already includes the space to the border, because AreApart holds under the
        // same flags.
        const int32_t across = getParagraphBox(canvas, *line).bottom;
        canvas.stroke(isBetweenParagraphs ? between : stroke, {box.left, across}, {box.right, across});
    }
}

void PaintSeparator(const TextCanvas& canvas, int32_t across, int32_t length) {
    // The line is cut at the end of the axis: from an inset of 100, a length of 3000 on an axis of
    // 2500 ends at 2500.
    const int32_t start = canvas.axes.insetStart;
    canvas.stroke(CStrokeAttr(), {start, across},
                  {std::min(WrapAdd(start, length), canvas.axes.length), across});
}

}  // namespace

// Whether there is a border between a line and its neighbour, or the end of their box.
static bool AreApart(const TextCanvas& canvas, const CLine& line, const CLine* neighbour,
                     bool endsParagraph) {
    const CParaAttr& attr = AttrOf(canvas, line);
    // For the previous neighbour, endsParagraph carries the flag for the paragraph's start. Lines
    // of one group are still apart when every line is bordered, or where two paragraphs meet and a
    // border divides them.
    return !neighbour || AttrOf(canvas, *neighbour).border() != attr.border() ||
           (attr.borderSides & kBorderBetween) ||
           (endsParagraph && (attr.borderSides & kBorderBetweenParagraphs));
}

VxRect getParagraphBox(const TextCanvas& canvas, const CLine& line) {
    const CParaAttr& attr = AttrOf(canvas, line);
    const FrameAxes& axes = canvas.axes;
    int32_t bottom =
        WrapAdd(WrapAdd(line.m_nBaseline, line.m_nDescent), attr.getLineSpacingExtra(canvas.document, line));
    // The last box of a frame that is higher than its text reaches down to the frame's edge.
    const CPresetShape* shape = canvas.frame.m_pShapeAttr.get();
    // The space below is taken off here because inflateSides adds it again, a line without a
    // successor being last. With a depth of 1000 and a space of 40 the bottom is first 960, then
    // 1000.
    if (shape && shape->m_nLeastHeight > 0 && !line.getNextInList())
        bottom = std::max(bottom, WrapSub(axes.depth, attr.borderSpaceBottom));
    VxRect box(WrapAdd(axes.insetStart, attr.leftIndent), line.getTop(),
               WrapSub(axes.length, WrapAdd(axes.insetEnd, attr.rightIndent)), bottom);
    const bool isFirst = AreApart(canvas, line, line.getPrevInList(), line.m_bParaStart),
               isLast = AreApart(canvas, line, line.getNextInList(), line.m_bParaEnd);
    // Side spaces apply to each line, but those above and below only at a border, or the box would
    // reach into neighbours of the same group.
    box.inflateSides(attr.borderSpaceLeft, isFirst ? attr.borderSpaceTop : 0, attr.borderSpaceRight,
                     isLast ? attr.borderSpaceBottom : 0);
    // Wide indents can put the left edge beyond the right one.
    box.normalize();
    return box;
}

void paintParagraphShading(TextCanvas& canvas, CLine* from, const CLine* end) {
    const auto isInReach = [end](const CLine* line) { return line && line != end && HasBox(*line); };
    for (const CLine* last = from; isInReach(last); last = last->getNextInList()) {
        const CLine* first = last;
        const ParaShading& shading = AttrOf(canvas, *first).shading();
        if (shading.shadeColor == ParaShading::kNone) continue;
        VxRect box = getParagraphBox(canvas, *first);
        // The inner loop moves `last` to the end of the run, so the outer step goes on with the
        // first line of the next one.
        while (isInReach(last->getNextInList()) &&
               AttrOf(canvas, *last->getNextInList()).shading() == shading) {
            last = last->getNextInList();
            box.unite(getParagraphBox(canvas, *last));
        }
        CFillAttr fill;
        fill.setColor(shading.shadeColor);
        fill.setBackColor(shading.shadeBackColor);
        // With the default pattern or 0 the fill keeps its plain colour.
        if (shading.shadePattern != ParaShading().shadePattern && shading.shadePattern != 0)
            fill.setPattern(shading.shadePattern);
        canvas.fill(box, fill);
    }
}

void paintParagraphBorders(TextCanvas& canvas, CLine* from, const CLine* end) {
    const CLine* last = nullptr;  // of the box that the line is in, which may reach beyond the end
    for (CLine* line = from; line && line != end && HasBox(*line); line = line->getNextInList()) {
        // The whole group is painted at its first line in reach; `last` then keeps the following
        // lines from painting it again.
        if (!last && AttrOf(canvas, *line).borderSides != 0) {
            last = ExtendBorderGroup(canvas.document, *line);
            PaintBorder(canvas, findBorderGroupStart(canvas, *line), *last);
        }
        // Tested after painting, so that a group of a single line closes at once and the next line
        // can open another.
        if (line == last) last = nullptr;
    }
}

void paintNoteSeparator(const TextCanvas& canvas) {
    const CFrame& frame = canvas.frame;
    const CPage* page = frame.m_pPage;
    if (!page) return;
    if (frame.m_nType == FrameType::noteArea) {
        const CNoteSettings& notes = canvas.document.m_FootnoteSettings;
        // A negative position lies above the area, in the gap before its first line.
        if (notes.hasSeparator) PaintSeparator(canvas, -notes.gapBelow, notes.separatorLength);
    } else if (&frame == page->getHeaderFrame() && page->m_HeaderSettings.m_bSeparator) {
        const CHeaderFooterSettings& header = page->m_HeaderSettings;
        // A header has its separator below its depth, a footer above its start: with a gap of 100,
        // a header 500 deep has it at 600, a footer at -100.
        PaintSeparator(canvas, WrapAdd(canvas.axes.depth, header.m_nSeparatorGap), header.m_nSeparatorLength);
    } else if (&frame == page->getFooterFrame() && page->m_FooterSettings.m_bSeparator) {
        const CHeaderFooterSettings& footer = page->m_FooterSettings;
        PaintSeparator(canvas, -footer.m_nSeparatorGap, footer.m_nSeparatorLength);
    }
}

void paintEndnoteSeparator(const TextCanvas& canvas, const CLine& first) {
    const CNoteSettings& notes = canvas.document.m_EndnoteSettings;
    // The gap is counted from above the line's own spacing: a top of 2000, spacing of 200 and gap
    // of 100 put the separator at 1700.
    const int32_t below = WrapAdd(getSpaceAbove(canvas.document, first), notes.gapBelow);
    if (notes.hasSeparator) PaintSeparator(canvas, WrapSub(first.getTop(), below), notes.separatorLength);
}

}  // namespace kx
