#include "engine/xwp/draw/frame_text.h"

#include "engine/xwp/draw/line_painter.h"
#include "engine/xwp/draw/paragraph_boxes.h"
#include "engine/xwp/frame/frame.h"

namespace kx {

namespace {

bool IsComposed(const CLine& line) {
    return line.m_bPositionsValid && std::ssize(line.m_Positions) > line.getCharCount();
}

bool BeginsEndnotes(const CFrame& frame, const CLine& line) {
    if (frame.m_nType != FrameType::body || line.m_nNoteId != 1) return false;
    const CLine* before = line.getPrevLine();
    return before && before->m_nNoteId == 0;
}

}  // namespace

void paintFrameText(const CWpDocument& document, const FrameDrawing& drawing, const CFrame& frame) {
    // How far spacing, raised and lowered text, and the shadows of inline frames may reach beyond a line.
    constexpr int32_t kOverhang = 1440;
    CLine* first = frame.getFirstLine();
    if (!first || !first->isPlaced() || frame.getWidth() <= 0 || frame.getHeight() <= 0) return;

    TextCanvas canvas(document, drawing, frame);
    const VxRect& visible = canvas.getVisible();
    paintParagraphShading(canvas);
    bool isInActiveField = false;
    for (CLine* line = first; line && line->isPlaced(); line = line->getNextInList()) {
        const int32_t reach = WrapAdd(kOverhang, line->m_Holds.anchors ? line->m_nAscent : 0);
        if (line->getTop() > WrapAdd(visible.bottom, reach)) break;
        if (frame.m_nType == FrameType::cell && line->getTop() > canvas.axes.depth) break;
        const bool isAbove = WrapAdd(line->m_nBaseline, line->m_nDescent) < WrapSub(visible.top, reach);
        if (isAbove || !IsComposed(*line)) continue;

        LinePainter painter(canvas, *line);
        painter.paintLineBackgrounds();
        painter.paintLineText();
        painter.paintLineDecorations();
        if (drawing.aids.guides && (line->m_Holds.fields || isInActiveField))
            painter.paintFieldBoxes(isInActiveField);
        if (BeginsEndnotes(frame, *line)) paintEndnoteSeparator(canvas, *line);
        line->m_bMoved = false;
    }
    paintParagraphBorders(canvas);
    paintNoteSeparator(canvas);
}

}  // namespace kx
