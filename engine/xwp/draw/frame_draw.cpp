/*
 * Draws a frame in layers: its shape, the guides of the editor, then its content and last the
 * marker of a link. CFrame::draw first asks isFrameInView and stops there for a frame that need
 * not be painted. drawFrameContent then chooses between the members of a group, a table, a drawing
 * object and text. Members and substitute pictures draw themselves in turn, so a depth counter
 * shared by these calls ends runaway nesting. renderToImage sends a single frame down the same
 * path into a bitmap of its own, with the view scrolled to the frame.
 */
#include "engine/xwp/draw/frame_draw.h"

#include "engine/common/scoped_value.h"
#include "engine/common/task/work_budget.h"
#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/paint/tool_selection.h"
#include "engine/xwp/draw/frame_text.h"
#include "engine/xwp/draw/icons.h"
#include "engine/xwp/draw/prompts.h"
#include "engine/xwp/drawing/picture_frame.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/frame/frame_drawing.h"
#include "engine/xwp/frame/rotation.h"
#include "engine/xwp/layout/reflow.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/observer.h"
#include "engine/xwp/model/settings.h"
#include "engine/xwp/model/slide_source.h"
#include "engine/xwp/tableflow/table_draw.h"

namespace kx {

namespace {

// The members of a group, and frames that are being dragged, may be on no page.
const CWpDocument* DocumentOf(const FrameDrawing& drawing, const CFrame& frame) {
    return drawing.page ? drawing.page->getDocument() : frame.getOwnerDocument();
}

void DrawOutline(const FrameDrawing& drawing, const CFrame& frame, int32_t width, uint32_t color) {
    // The turn and flips belong to the painter while `turned` lives, so the rectangle below is
    // that of the upright frame.
    const TurnedPainter turned(drawing.painter, frame.getRotation(), frame.isFlippedHorizontal(),
                               frame.isFlippedVertical());
    RasterPen pen(kPenSolid, width, color);
    const PenSelection selection(drawing.painter, pen);
    const VxRect box = drawing.view.toView(frame.m_rcFrame);
    drawing.painter.frameRect(box.left, box.top, box.right, box.bottom);
}

bool IsBoxWithoutLine(const CFrame& frame) {
    // A frame without shape attributes counts as a box without a line. A shape of another kind
    // than these two does not count, even if its stroke is invisible.
    const CPresetShape* shape = frame.m_pShapeAttr.get();
    return !shape ||
           ((shape->m_nKind == CPresetShape::kRectangle || shape->m_nKind == CPresetShape::kTextBox) &&
            !shape->m_Stroke.isVisible());
}

// An empty placeholder of a slide, which is only shown in the editor.
bool IsUnusedPlaceholder(const CFrame& frame) {
    // A negative type means that the frame is no placeholder at all.
    if (frame.m_nPlaceholderType < 0) return false;
    if (frame.m_nType == FrameType::textBox) return !frame.m_bPictureFrame && frame.isPlainTextEmpty();
    return frame.m_bPictureFrame && static_cast<const CPictureFrame&>(frame).m_bPictureMissing;
}

// While nobody writes there.
CFrame* PictureOfText(const CWpDocument& document, const CFrame& frame) {
    if (frame.m_nType != FrameType::textBox || document.observer().caretFrame() == &frame) return nullptr;
    SlideSource* slides = GetSlideSource(document);
    return slides ? slides->pictureOfText(frame) : nullptr;
}

// In a damaged file a table or text box may be anchored in its own text.
class NestingGuard {
public:
    // The count is shared by all guards, so it tells how many calls are nested at the moment. A
    // guard counts even when it is too deep and takes itself back at the end of its scope, so an
    // early return leaves the count right.
    NestingGuard() { ++s_depth; }
    ~NestingGuard() { --s_depth; }
    // With a limit of 48 the 48th nested call still draws, and the 49th draws nothing.
    bool isTooDeep() const { return s_depth > kDeepest; }

private:
    static constexpr int kDeepest = 48;
    static inline int s_depth = 0;
};

}  // namespace

bool isFrameInView(const FrameDrawing& drawing, const CFrame& frame) {
    // The budget is asked last, so hidden or unplaced frames cost nothing. When it is used up,
    // frames count as out of view and drawing comes to an end.
    if (!frame.m_bVisible || !isFramePlaced(frame) || !WorkBudget::spend(1)) return false;
    if (drawing.buildStep && drawing.page &&
        !drawing.page->isShownAtBuildStep(*drawing.buildStep, frame.m_nOrderId))
        return false;
    // Without guides an empty placeholder is left out altogether, shape included.
    if (!drawing.aids.guides && IsUnusedPlaceholder(frame)) return false;
    if (frame.m_nType == FrameType::body) return true;  // visibility is checked for each line
    VxRect pixels = drawing.view.toView(getTurnedBounds(frame, BoundsMode::redraw));
    if (frame.m_nType == FrameType::cell || frame.getTable()) {
        // A table within a cell may be wider than that.
        const VxRect area = drawing.getPaintArea();
        // Only the vertical extent decides for cells and tables. The sides are set to those of the
        // painted area, so that the test below cannot fail on them.
        pixels.left = area.left;
        pixels.right = area.right;
    }
    return drawing.isRectInRepaintArea(pixels);
}

void drawFrameGuides(const FrameDrawing& drawing, const CFrame& frame) {
    constexpr uint32_t kBlue = 0xC7801B;
    const CWpDocument* document = DocumentOf(drawing, frame);
    if (!document || !drawing.aids.guides || frame.m_bNoOutline || GetWpSettings().hideTextBoxBoundary)
        return;
    const bool isBox = frame.m_nType == FrameType::textBox || frame.m_nType == FrameType::rectangle;
    // Master pages are told apart by the list that owns the page. Text boxes there get no guide.
    const bool isOnMaster = frame.m_pPage && frame.m_pPage->m_pOwnerList == &document->m_MasterPages;
    if (!isBox || isOnMaster || !IsBoxWithoutLine(frame)) return;
    const bool waitsForText = frame.m_nPlaceholderType >= 0 && frame.isPlainTextEmpty();
    // The outline appears for an empty placeholder and for the box with the caret. A box with a
    // visible line of its own has been sorted out above, since it needs no guide.
    if (waitsForText || document->observer().caretFrame() == &frame) DrawOutline(drawing, frame, 1, kBlue);
}

void drawFrameContent(const FrameDrawing& drawing, CFrame& frame) {
    const NestingGuard nesting;
    if (nesting.isTooDeep()) return;
    const CWpDocument* document = DocumentOf(drawing, frame);
    // The first match wins: a frame with members draws these and never gets to a table, object or
    // text.
    if (CFrameList* members = frame.getChildren()) {
        members->drawAll(drawing);
    } else if (const CTable* table = frame.getTable()) {
        drawTable(drawing, *table, drawing.getPaintArea(), drawing.aids.guides);
    } else if (IsDrawingFrame(frame.m_nType)) {
        // The shape of a picture is drawn together with the picture.
        if (CDrawObject* object = frame.getDrawObject(); object && object != frame.m_pShapeAttr.get())
            object->draw(drawing, frame.m_rcFrame, frame.m_bPictureFrame);
    } else if (document && IsTextFrame(frame.m_nType) && frame.m_bDrawText) {
        // A prompt or a picture takes the place of the text. Both returns also leave out the link
        // marker below.
        if (drawPrompt(*document, drawing, frame)) return;
        if (CFrame* picture = PictureOfText(*document, frame)) return picture->draw(drawing);
        paintFrameText(*document, drawing, frame);
    }
    if (drawing.aids.guides && frame.getHyperlinkId() != 0) {
        const VxRect box = drawing.view.toView(frame.m_rcFrame);
        // The marker has a fixed size in pixels and lies inside the top right corner: with the
        // right side at 300 and a size of 12 it starts at 288.
        DrawLinkMarker(drawing.painter, {WrapSub(box.right, kLinkMarkerSize), box.top});
    }
}

void CFrame::draw(const FrameDrawing& drawing) {
    if (!isFrameInView(drawing, *this)) return;
    // The shape must come first, as its fill would cover the guides and the content.
    if (m_pShapeAttr) m_pShapeAttr->draw(drawing, m_rcFrame, false);
    drawFrameGuides(drawing, *this);
    drawFrameContent(drawing, *this);
}

void drawSelectionOutline(const FrameDrawing& drawing, const CFrame& frame) {
    constexpr uint32_t kGrey = 0xC8C8C8;
    DrawOutline(drawing, frame, 2, kGrey);
}

VxRect getExtentAlone(const CFrame& frame) {
    VxRect extent;
    // An empty paragraph is higher than a thin box.
    if (frame.getFirstLine() && frame.isPlainTextEmpty())
        frame.getBoundingRect(extent, BoundsMode::drawn);
    else
        frame.getBoundsWithText(extent, BoundsMode::drawn);
    return extent;
}

bool renderToImage(CFrame& frame, const CDrawParams& view, EngineBitmap& bitmap) {
    // Pixels that still have this colour after drawing become transparent, so it has to be one
    // that content hardly uses.
    constexpr uint32_t kUncovered = 0xFFF7F7;
    const VxRect bounds = getExtentAlone(frame);
    CDrawParams alone{view.dpiX, view.dpiY, view.zoom};
    // The size in pixels must be taken before the scroll position is set below, since it is also
    // the source of that position.
    const VxRect pixels = alone.toView(bounds);
    RasterPainter painter;
    if (pixels.isDegenerate() || !bitmap.create(pixels.width(), pixels.height()) ||
        !painter.attachBitmap(&bitmap))
        return false;
    bitmap.fill(kUncovered);
    // This moves the top left corner of the extent to pixel (0, 0) of the bitmap. With bounds that
    // begin at pixel (140, 90), the scroll position becomes (140, 90).
    alone.scroll = pixels.topLeft();

    int32_t noAngle = 0;
    CDrawObject* object = frame.getDrawObject();
    // The bounds are those of the upright frame, so the rotation is set to 0 for the time of
    // drawing. `noAngle` only gives the scoped value something to change when there is no drawing
    // object. Both values return to what they were at the end of the function, on which the caller
    // relies, because the frame itself is changed here.
    const ScopedValue upright(object ? object->m_nRotation : noAngle, 0);
    const ScopedValue text(frame.m_bDrawText, true);
    frame.draw({.painter = painter, .view = alone, .page = frame.m_pPage});
    bitmap.setTransparentColorMask(kUncovered, 0);
    return true;
}

}  // namespace kx
