/*
 * Paints the text of a frame, limited to the lines that can touch the painted area. paintFrameText
 * looks for the first and last of them and hands them to PaintLines, which paints paragraph
 * shading, then the backgrounds, text and decorations of each line, and the borders at the end. A
 * frame with several text columns goes through PaintColumns instead, which divides the lines and
 * paints each column with the same PaintLines in a shifted view. While the caret is in such a
 * frame, it is painted as one column. Layout must come before: the searches stop at a line without
 * a place, and lines without valid positions are skipped.
 */
#include "engine/xwp/draw/frame_text.h"

#include <algorithm>
#include <span>
#include <vector>

#include "engine/common/task/work_budget.h"
#include "engine/xwp/draw/line_painter.h"
#include "engine/xwp/draw/paragraph_boxes.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/line_metrics.h"
#include "engine/xwp/frame/rotation.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/observer.h"

namespace kx {

namespace {

bool IsComposed(const CLine& line) {
    // There must be one position more than characters, because the last one is the end of the last
    // character: five characters need six positions.
    return line.m_bPositionsValid && std::ssize(line.m_Positions) > line.getCharCount();
}

// How far spacing, superscript and subscript, inline frames and their shadows may extend beyond a line.
int32_t ReachOf(const CWpDocument& document, const CLine& line) {
    constexpr int32_t kOverhang = 1440;
    if (!line.m_Holds.anchors) return kOverhang;
    int32_t reach = line.m_nAscent;
    for (const CTextChar& cell : line.m_Chars) {
        const CFrame* frame = cell.getAnchoredFrame(&document);
        if (!frame || !frame->isInline()) continue;
        VxRect bounds;
        frame->getBoundsWithText(bounds, BoundsMode::drawn);
        // Width counts as well as height. An inline frame 3000 wide and 500 high in a line with a
        // lower ascent gives a reach of 1440 + 3000 = 4440.
        reach = std::max({reach, bounds.height(), bounds.width()});
    }
    return WrapAdd(kOverhang, reach);
}

bool IsAbove(const CWpDocument& document, const CLine& line, const VxRect& visible) {
    // For example, a line that ends at 1200 with a reach of 1440 is above an area that begins at
    // 2700, since 1200 < 1260, but not above one that begins at 2600.
    return WrapAdd(line.m_nBaseline, line.m_nDescent) < WrapSub(visible.top, ReachOf(document, line));
}

// The last line above the painted area, else the first of all. A long page is searched from its nearer end.
CLine* FindLineBefore(const CWpDocument& document, const CFrame& frame, const VxRect& visible) {
    CLine* line = frame.getLastLine();
    // The search runs backwards when the area begins beyond half of the text: with the last
    // baseline at 10000, from a top of 5001 on. The last line must be placed and laid out for
    // this, or its baseline would say nothing.
    if (line->isPlaced() && !line->m_bNeedsLayout && visible.top > line->m_nBaseline / 2) {
        while (line->getPrevInList() && !IsAbove(document, *line, visible)) line = line->getPrevInList();
        return line;
    }
    line = frame.getFirstLine();
    // It looks one line ahead, so `line` stays on the last one that is above. A next line without
    // a place ends the search too.
    for (CLine* next;
         (next = line->getNextInList()) && next->isPlaced() && IsAbove(document, *next, visible);)
        line = next;
    return line;
}

// The first line that has no place or lies below the painted area; null for none.
CLine* FindLineBehind(const CWpDocument& document, CLine* line, const VxRect& visible) {
    // The reach is that of the line itself, so a line with a tall inline frame is still painted
    // when it begins further below the area than plain text may.
    while (line && line->isPlaced() && line->getTop() <= WrapAdd(visible.bottom, ReachOf(document, *line)))
        line = line->getNextInList();
    return line;
}

// While a slide is built up, the paragraphs that are still to come leave their places free.
class ParagraphsOfBuild {
public:
    ParagraphsOfBuild(const TextCanvas& canvas, const CLine* from) : m_canvas(canvas) {
        if (!canvas.drawing.buildStep) return;
        // Counts the paragraphs that begin at or before `from`, from -1 on, so that the first has
        // number 0. If `from` begins the third, the count is 2 and the next line takes it back to
        // 1, as shows() adds that start again. If `from` is in the middle of the third, it stays
        // 2.
        for (const CLine* line = from; line; line = line->getPrevInList()) m_paragraph += line->m_bParaStart;
        if (from && from->m_bParaStart) --m_paragraph;  // shows() comes to it
    }

    // To be asked for each line in turn.
    bool shows(const CLine& line) {
        const FrameDrawing& drawing = m_canvas.drawing;
        if (!drawing.buildStep || !drawing.page) return true;
        // Each call moves the count on, so a line that is asked for twice or left out would shift
        // the numbers of the paragraphs after it.
        m_paragraph += line.m_bParaStart;
        return drawing.page->isShownAtBuildStep(*drawing.buildStep, m_canvas.frame.m_nOrderId, m_paragraph);
    }

private:
    const TextCanvas& m_canvas;
    int32_t m_paragraph = -1;
};

void PaintLines(TextCanvas& canvas, CLine* from, const CLine* end, const CLine* boxesEnd) {
    const CFrame& frame = canvas.frame;
    const VxRect& visible = canvas.getVisible();
    // Shading lies under the text of all lines, so it is painted for the whole range before the
    // first line. The borders follow after the last.
    paintParagraphShading(canvas, from, boxesEnd);
    ParagraphsOfBuild build(canvas, from);
    for (CLine* line = from; line != end && WorkBudget::spend(1); line = line->getNextInList()) {
        // What begins below the end of a cell is not painted. The lines follow each other
        // downwards, so the rest can be dropped as well.
        if (frame.m_nType == FrameType::cell && line->getTop() > canvas.axes.depth) break;
        // This must come before the other tests, since the paragraphs of skipped lines have to be
        // counted too.
        if (!build.shows(*line)) continue;
        if (IsAbove(canvas.document, *line, visible) || !IsComposed(*line)) continue;
        LinePainter painter(canvas, *line);
        painter.paintLineBackgrounds();
        painter.paintLineText();
        painter.paintLineDecorations();
        if (canvas.drawing.aids.guides && line->m_Holds.fields) painter.paintFieldBoxes();
        if (beginsEndnotes(*line)) paintEndnoteSeparator(canvas, *line);
    }
    paintParagraphBorders(canvas, from, boxesEnd);
}

int32_t HeightOf(const CLine& first, const CLine& last) {
    return WrapSub(WrapAdd(last.m_nBaseline, last.m_nDescent), first.getTop());
}

// The first line of each column. If the text is too long, all columns extend beyond the frame.
std::vector<CLine*> DivideIntoColumns(const CFrame& frame, int32_t depth) {
    const int32_t count = frame.m_pShapeAttr->m_nTextColumns;
    // No division into `count` columns can do with a limit below this average, so the search need
    // not begin lower. The caller makes sure that there are shape attributes and more than one
    // column.
    const int32_t least = HeightOf(*frame.getFirstLine(), *frame.getLastLine()) / count;
    // The limit grows by a twentieth and one, for example from 1500 to 1576, until the columns
    // suffice. The one keeps it growing from small values, and 64 bits let it exceed every height,
    // so the loop ends.
    for (int64_t limit = std::max({depth, least, 1});; limit += limit / 20 + 1) {
        std::vector<CLine*> starts{frame.getFirstLine()};
        // A column takes at least one line, even one that is higher than the limit. Without the
        // first test such a line would begin a column again and again.
        for (CLine* line = starts[0]; line && line->isPlaced(); line = line->getNextInList())
            if (line != starts.back() && HeightOf(*starts.back(), *line) > limit) starts.push_back(line);
        if (std::ssize(starts) <= count) return starts;
    }
}

// Where all columns start.
int32_t TopOfColumns(const CFrame& frame, const FrameAxes& axes, std::span<CLine* const> starts) {
    int32_t height = 0;
    for (size_t i = 0; i < starts.size(); ++i) {
        const CLine* last = i + 1 < starts.size() ? starts[i + 1]->getPrevInList() : frame.getLastLine();
        height = std::max(height, HeightOf(*starts[i], *last));
    }
    // The highest column decides, so that all begin at the same height. With a depth of 5000,
    // insets of 100 and a height of 4000, 800 are spare: the columns begin at 100, 500 or 900. For
    // text that is too long this is negative, and it may begin above the frame.
    const int32_t spare = axes.depth - axes.insetBefore - axes.insetAfter - height;
    return axes.insetBefore + (frame.m_nTextAnchor == TextAnchor::top      ? 0
                               : frame.m_nTextAnchor == TextAnchor::middle ? spare / 2
                                                                           : spare);
}

void PaintColumns(const CWpDocument& document, const FrameDrawing& drawing, const CFrame& frame) {
    const FrameAxes axes(frame);
    const std::vector<CLine*> starts =
        DivideIntoColumns(frame, axes.depth - axes.insetBefore - axes.insetAfter);
    const int32_t top = TopOfColumns(frame, axes, starts);
    const int32_t step = axes.length - axes.insetStart - axes.insetEnd + frame.m_pShapeAttr->m_nColumnGap;
    const bool isRightToLeft = document.m_ParaAttrPool.get(starts[0]->m_nParaAttr).rightToLeft;
    const int32_t angle = TextCanvas(document, drawing, frame).getFrameAngle();
    for (size_t i = 0; i < starts.size(); ++i) {
        const auto place = static_cast<int32_t>(i);
        // The first paragraph sets the direction for all columns. From right to left, the first of
        // three columns is two steps along and the last is at 0.
        const VxPoint shift(step * (isRightToLeft ? frame.m_pShapeAttr->m_nTextColumns - 1 - place : place),
                            WrapSub(top, starts[i]->getTop()));
        FrameDrawing moved = drawing;
        // The difference of the two view points is the shift in pixels, whatever the scroll
        // position was. A column that belongs 300 pixels further right has its scroll position
        // reduced by 300. The shift is turned with the frame, so that columns stay side by side in
        // rotated text.
        moved.view.scroll += drawing.view.toView(VxPoint());
        moved.view.scroll -= drawing.view.toView(RotatePoint(angle, {}, shift));
        TextCanvas canvas(document, moved, frame);
        const CLine* end = i + 1 < starts.size() ? starts[i + 1] : nullptr;
        // Boxes end with the column here, as the next line stands in another one.
        PaintLines(canvas, starts[i], end, end);
    }
}

}  // namespace

void paintFrameText(const CWpDocument& document, const FrameDrawing& drawing, const CFrame& frame) {
    const CLine* first = frame.getFirstLine();
    if (!first || !first->isPlaced()) return;
    const bool hasRoom = frame.getWidth() > 0 && frame.getHeight() > 0;
    // A frame without width or height shows text only if that may overflow.
    if (!hasRoom && !frame.m_Fit.mayOverflow) return;
    if (frame.m_pShapeAttr && frame.m_pShapeAttr->m_nTextColumns > 1 &&
        document.observer().caretFrame() != &frame)
        return PaintColumns(document, drawing, frame);
    TextCanvas canvas(document, drawing, frame);
    const VxRect& visible = canvas.getVisible();
    // A box may span the area from a line above it to one below.
    CLine* const from = FindLineBefore(document, frame, visible);
    const CLine* const end = FindLineBehind(document, from, visible);
    // The boxes get one line more than the text, so that a box that goes on below the painted area
    // is not closed at its edge.
    PaintLines(canvas, from, end, end ? end->getNextInList() : nullptr);
    paintNoteSeparator(canvas);
}

}  // namespace kx
