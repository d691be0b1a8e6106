#include "engine/xwp/draw/frame_text.h"

#include "engine/xwp/draw/line_painter.h"
#include "engine/xwp/draw/paragraph_boxes.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/line_metrics.h"

namespace kx {

namespace {

bool IsComposed(const CLine& line) {
    return line.m_bPositionsValid && std::ssize(line.m_Positions) > line.getCharCount();
}

// How far spacing, superscript and subscript, and the shadows of inline frames may extend beyond a line.
int32_t ReachOf(const CLine& line) {
    constexpr int32_t kOverhang = 1440;
    return WrapAdd(kOverhang, line.m_Holds.anchors ? line.m_nAscent : 0);
}

bool IsAbove(const CLine& line, const VxRect& visible) {
    return WrapAdd(line.m_nBaseline, line.m_nDescent) < WrapSub(visible.top, ReachOf(line));
}

// The last line above the painted area, else the first of all. A long page is searched from its nearer end.
CLine* FindLineBefore(const CFrame& frame, const VxRect& visible) {
    CLine* line = frame.getLastLine();
    if (line->isPlaced() && !line->m_bNeedsLayout && visible.top > line->m_nBaseline / 2) {
        while (line->getPrevInList() && !IsAbove(*line, visible)) line = line->getPrevInList();
        return line;
    }
    line = frame.getFirstLine();
    for (CLine* next; (next = line->getNextInList()) && next->isPlaced() && IsAbove(*next, visible);)
        line = next;
    return line;
}

// The first line that has no place or lies below the painted area; null for none.
CLine* FindLineBehind(CLine* line, const VxRect& visible) {
    while (line && line->isPlaced() && line->getTop() <= WrapAdd(visible.bottom, ReachOf(*line)))
        line = line->getNextInList();
    return line;
}

}  // namespace

void paintFrameText(const CWpDocument& document, const FrameDrawing& drawing, const CFrame& frame) {
    const CLine* first = frame.getFirstLine();
    if (!first || !first->isPlaced() || frame.getWidth() <= 0 || frame.getHeight() <= 0) return;
    TextCanvas canvas(document, drawing, frame);
    const VxRect& visible = canvas.getVisible();
    // A box may span the area from a line above it to one below.
    CLine* const from = FindLineBefore(frame, visible);
    const CLine* const end = FindLineBehind(from, visible);
    const CLine* const boxesEnd = end ? end->getNextInList() : nullptr;

    paintParagraphShading(canvas, from, boxesEnd);
    bool isInActiveField = false;
    for (CLine* line = from; line != end; line = line->getNextInList()) {
        if (frame.m_nType == FrameType::cell && line->getTop() > canvas.axes.depth) break;
        if (IsAbove(*line, visible) || !IsComposed(*line)) continue;
        LinePainter painter(canvas, *line);
        painter.paintLineBackgrounds();
        painter.paintLineText();
        painter.paintLineDecorations();
        if (drawing.aids.guides && (line->m_Holds.fields || isInActiveField))
            painter.paintFieldBoxes(isInActiveField);
        if (beginsEndnotes(*line)) paintEndnoteSeparator(canvas, *line);
        line->m_bMoved = false;
    }
    paintParagraphBorders(canvas, from, boxesEnd);
    paintNoteSeparator(canvas);
}

}  // namespace kx
