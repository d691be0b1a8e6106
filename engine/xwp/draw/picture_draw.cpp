/*
 * Paints picture frames from a bitmap that each frame keeps at about the size it is shown.
 * renderDisplayBitmap makes that bitmap when painting needs it, prepareDisplayBitmap ahead of
 * time; both first limit the size, and record in m_DisplayedAt and m_LaidOutFor what the bitmap
 * was made for. Painting then chooses between filling a shape with the picture, stretching it over
 * the frame with shadow and border, a substitute for a missing one, and a mere outline. When
 * memory runs out an icon is drawn, and the frame's guides and content still follow.
 */
#include <algorithm>
#include <cmath>

#include "engine/common/errors.h"
#include "engine/common/memory/heap.h"
#include "engine/common/platform_java.h"
#include "engine/common/scoped_value.h"
#include "engine/common/screen.h"
#include "engine/common/task/task.h"
#include "engine/common/task/work_budget.h"
#include "engine/common/text/utf8.h"
#include "engine/image/bitmap/picture_source.h"
#include "engine/image/bitmap/scale_image.h"
#include "engine/image/bitmap/stretch_draw.h"
#include "engine/image/codec/image_load.h"
#include "engine/image/codec/picture_paint.h"
#include "engine/paint/raster_painter.h"
#include "engine/shape/geometry/shape_draw.h"
#include "engine/shape/geometry/shape_item.h"
#include "engine/shape/geometry/shape_shadow.h"
#include "engine/xwp/compose/picture_words.h"
#include "engine/xwp/draw/frame_draw.h"
#include "engine/xwp/draw/icons.h"
#include "engine/xwp/draw/text_in_rect.h"
#include "engine/xwp/drawing/picture_frame.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/frame/frame_drawing.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"

namespace kx {

namespace {

PixelSize PixelSizeOf(const VxRect& box) {
    return {WrapSub(box.right, box.left), WrapSub(box.bottom, box.top)};
}

// As sharp as a screen that is filled with it, where the memory has room for several such pictures.
PixelSize LimitDisplaySize(PixelSize size) {
    constexpr int32_t kLeast = 1500;
    constexpr double kShareOfMemory = 1. / 16;
    const double pixels = static_cast<double>(EngineHeapLimit()) * kShareOfMemory / sizeof(uint16_t);
    const int32_t ofScreen = std::max(GetScreenWidth(), GetScreenHeight());
    // The longer side may have the pixels of the screen's longer side, but no more than a square
    // picture in a sixteenth of the heap at two bytes a pixel, and at least 1500. A heap of 256 MB
    // gives 2896, so a screen of 2400 decides.
    const int32_t longest = std::max(std::min(ofScreen, ToInt(std::sqrt(pixels))), kLeast);
    // Including `longest` here leaves smaller sizes as they are. With a limit of 2400, 4800 by
    // 1200 becomes 2400 by 600, while 800 by 600 stays.
    const int32_t longer = std::max({size.width, size.height, longest});
    return {std::max(MulDivRound(size.width, longest, longer), 1),
            std::max(MulDivRound(size.height, longest, longer), 1)};
}

constexpr int32_t kSlack = 8;  // pixels by which one may be stretched before it is made anew

// False, and nothing is changed, when memory was too short to scale it.
bool Take(const ScaledImage& scaled, EngineBitmap& display) {
    if (!scaled) return false;
    display.setPixels(scaled.pixels);
    display.setMask(scaled.mask);
    return true;
}

// As many pixels as are shown, so that painting only copies them. What is seen in part is not enlarged.
void KeepDisplay(const EngineBitmap& shown, PixelSize size, EngineBitmap& display) {
    // Counted in 64 bits, since the product of two large sides can exceed 32.
    const bool isLarger = int64_t{shown.width()} * shown.height() > int64_t{size.width} * size.height;
    const bool isSeenWhole = size.width <= GetScreenWidth() && size.height <= GetScreenHeight();
    // A picture with fewer pixels than its place is enlarged only if it fits the screen and memory
    // isn't short. If that fails, the code below keeps it at its own size.
    if (!isLarger && isSeenWhole && shown.getSize() != size && !EngineHeapIsShort() &&
        Take(ScaleToNew(*shown.pixels(), size, shown.mask().get()), display))
        return;
    // The size that is offered may be smaller than the one asked for. If it equals the source, a
    // plain copy will do.
    FillWithinMemory(isLarger ? size : shown.getSize(), [&](PixelSize fitted) {
        if (fitted == shown.getSize()) return WasFilled(display.assignPixels(shown), display);
        const ScaledImage scaled =
            ScaleImageFiltered(*shown.pixels(), fitted, shown.mask().get(), ScalingPauses::betweenRows);
        return Take(scaled, display) ? Filled::yes : Filled::noMemory;
    });
}

// The backgrounds of note pages are files of the app. No other picture is read from a path: a document could
// name any file of the device, and take it along.
void LoadPageBackground(CPictureFrame& frame) {
    CWpDocument* document = frame.getOwnerDocument();
    if (!document || frame.getPictureData() || frame.m_bPictureMissing) return;
    const CPage& page = *frame.m_pPage;
    // Only the background frame of its own page qualifies, and the path is built from an index,
    // not from a name in the document.
    if (page.m_pBackground.get() != &frame || page.m_nBackgroundIndex < 0) return;
    frame.setPictureFromFile(Utf8ToRefString(GetBackgroundImagePath(page.m_nBackgroundIndex)),
                             *document->m_ImagePool);
}

void DrawIcon(const FrameDrawing& drawing, const VxRect& place) {
    const ClipScope inside(drawing, place);
    if (inside.isOpen()) DrawMissingPicture(drawing.painter, place.center());
}

// An icon, or the words that the document has for the picture.
void DrawSubstitute(const FrameDrawing& drawing, const CPictureFrame& frame, const VxRect& place) {
    const CWpDocument* document = frame.getOwnerDocument();
    const CTextChar* anchor =
        frame.m_pAnchorLine ? frame.m_pAnchorLine->getChar(frame.m_nAnchorIndex) : nullptr;
    // The words take their look from the character that anchors the picture, so without an anchor,
    // as without words or on slides, only the icon is left.
    if (!document || document->m_bSlides || !anchor || frame.m_strTag.isEmpty())
        return DrawIcon(drawing, place);
    const ClipScope inside(drawing, place);
    if (!inside.isOpen()) return;
    const CCharAttr& look = document->getCharAttr(*anchor);
    VxRect room = frame.m_rcFrame;
    for (const PictureWordsLine& line :
         dividePictureWords(*document, look, frame.m_strTag.view(), frame.getWidth())) {
        // The room shrinks from the top until nothing is left. In a frame 1000 high with a pitch
        // of 300, lines begin at 0, 300, 600 and 900, and the clip cuts the fourth.
        if (room.top >= room.bottom) return;
        DrawTextInRect(*document, drawing, line.text, &look, drawing.view.toView(room), {});
        room.top += getPictureWordsPitch(look);
    }
}

// A chart, whose source has no bytes, draws the fill of its frame itself, as translucent as that is.
bool IsFilledChart(CPictureFrame& frame) {
    const CDrawObject* object = frame.getDrawObject();
    const bool hasFill = object && (object->m_Fill.isVisible() || object->m_Fill.opacity != UINT8_MAX);
    if (!hasFill || !frame.getPictureSource()) return false;
    CPictureData& picture = *frame.getPictureData();
    // Neither pixels nor encoded bytes means that the source draws itself.
    return !picture.bitmap.hasPixels() && !picture.getEncodedData();
}

void DrawStretched(const FrameDrawing& drawing, CPictureFrame& frame, const VxRect& place) {
    RasterPainter& painter = drawing.painter;
    const CDrawObject* object = frame.getDrawObject();
    // The turn and the opacity hold until this function returns, so they cover vectors, bitmap and
    // icon alike.
    const TurnedPainter turned(painter, frame.getRotation(), frame.isFlippedHorizontal(),
                               frame.isFlippedVertical());
    // A filled chart applies its opacity itself; applied twice, 128 would leave a quarter instead
    // of a half.
    const ScopedValue opacity(painter.state.opacity,
                              object && !IsFilledChart(frame) ? object->m_Fill.opacity : uint8_t{255});
    CPictureData& picture = *frame.getPictureData();
    const bool isMetafile = IsMetafile(FoldImageType(picture.getFormat()));
    // A metafile is tried as vectors first; if that isn't possible it goes on as a bitmap like the
    // others.
    if (isMetafile && DrawAsVectors(painter, picture.bitmap, place, frame.getShownAttr())) return;
    if (EngineBitmap* display = frame.renderDisplayBitmap(PixelSizeOf(place))) {
        DrawPagePicture(painter, *display, place, {});
    } else {
        DrawIcon(drawing, place);
    }
}

// The drawing object of a picture frame has no fill and therefore draws no shadow.
void DrawPictureShadow(const FrameDrawing& drawing, CPictureFrame& frame, const VxRect& place) {
    const CDrawObject* object = frame.getDrawObject();
    // A visible fill leaves the shadow to the drawing object, except for a filled chart, which
    // paints that fill itself.
    if (!object || !object->hasShadow() || (object->m_Fill.isVisible() && !IsFilledChart(frame))) return;
    ShapeItem item(kPictureFrameType);
    item.setBox(frame.m_rcFrame);
    item.rotation = frame.getRotation();
    item.flipHorizontal = frame.isFlippedHorizontal();
    item.flipVertical = frame.isFlippedVertical();
    item.line = object->m_Stroke;
    item.shadow = object->m_Shadow->toShapeShadow();
    // The same size is asked for as in DrawStretched, so the kept bitmap can serve both.
    DrawShapeShadow(drawing.painter, item, {place, drawing.view.dpiX, drawing.view.zoom},
                    {.frame = frame.renderDisplayBitmap(PixelSizeOf(place))});
}

void DrawInShape(const FrameDrawing& drawing, CPictureFrame& frame, const VxRect& place) {
    // Works on a copy, so that the changes below don't reach the document.
    CPresetShape shape = frame.m_pShapeAttr ? *frame.m_pShapeAttr : CPresetShape(CPresetShape::kRectangle);
    if (!frame.m_pShapeAttr) {
        if (const CDrawObject* object = frame.getDrawObject()) shape.copyAttributes(*object);
        shape.m_Stroke.color = kNoColor;  // its border comes later
    } else if (shape.m_Fill.isVisible() && shape.m_Fill.kind != FillKind::picture) {
        CPresetShape behind = shape;  // seen where the picture is clear, and beside it
        behind.m_Stroke.color = kNoColor;
        behind.draw(drawing, frame.m_rcFrame, false);
        // The shape behind has already cast the shadow; a second one would lie over its fill.
        shape.m_Shadow.reset();
    }
    // Tiles are cut from the unscaled picture, so the image attributes have to go along with it.
    if (frame.m_Tiles)
        return shape.drawFilled(drawing, frame.m_rcFrame, frame.getPictureData()->bitmap,
                                {frame.getShownAttr(), frame.m_Tiles});
    // A decoded picture received its image attributes when it was scaled, so none are passed
    // again.
    if (EngineBitmap* picture = frame.renderDisplayBitmap(PixelSizeOf(place)))
        return shape.drawFilled(drawing, frame.m_rcFrame, *picture, {});
    shape.draw(drawing, frame.m_rcFrame, false);
}

// A picture that fills a turned shape, but does not turn with it.
bool StaysUpright(const CPictureFrame& frame) {
    const CPresetShape* shape = frame.m_pShapeAttr.get();
    return shape && shape->m_Fill.kind == FillKind::picture && !shape->m_Fill.turns &&
           frame.getRotation() != 0;
}

void DrawPicture(const FrameDrawing& drawing, CPictureFrame& frame) {
    const VxRect place = drawing.view.toView(frame.m_rcFrame);
    CPresetShape* shape = frame.m_pShapeAttr.get();
    const bool hasPicture = frame.getPictureData() && !frame.m_bPictureMissing;
    // A picture that is tiled, cut by an outline or upright in a turned shape can't simply be
    // stretched over the frame's rectangle.
    if (hasPicture && drawing.showsPictures && (frame.m_Tiles || isCutToShape(frame) || StaysUpright(frame)))
        return DrawInShape(drawing, frame, place);

    if (CDrawObject* object = frame.getDrawObject())
        object->draw(drawing, frame.m_rcFrame, hasPicture && IsFilledChart(frame));
    // This comes before the test for hidden pictures, so a missing one shows its substitute even
    // then.
    if (frame.m_bPictureMissing) {
        DrawSubstitute(drawing, frame, place);
    } else if (!drawing.showsPictures) {
        drawSelectionOutline(drawing, frame);
    } else if (hasPicture) {
        DrawPictureShadow(drawing, frame, place);
        // A turned picture reaches beyond its upright rectangle, so that rectangle can't tell
        // whether it needs repainting.
        if (frame.getRotation() != 0 || drawing.isRectInRepaintArea(place))
            DrawStretched(drawing, frame, place);
        // Comes after the picture, so that what the shape draws lies on top.
        if (shape) shape->draw(drawing, frame.m_rcFrame, true);
    }
}

}  // namespace

bool isCutToShape(const CPictureFrame& frame) {
    const CPresetShape* shape = frame.m_pShapeAttr.get();
    if (!shape) return false;
    // These kinds fill the whole rectangle of the frame, so nothing has to be cut away.
    switch (shape->m_nKind) {
        case CPresetShape::kPlainBox:
        case CPresetShape::kRectangle:
        case CPresetShape::kPictureFrame:
        case CPresetShape::kTextBox:
            return false;
        default:
            return true;
    }
}

bool CPictureFrame::isDisplayedAt(PixelSize size) const {
    // A larger bitmap serves as well, and one up to 8 pixels too small is stretched: made for 400
    // by 300, it serves 408 by 308 but not 409 by 308.
    const bool isLargeEnough = m_DisplayedAt.width > 0 && size.width <= m_DisplayedAt.width + kSlack &&
                               size.height <= m_DisplayedAt.height + kSlack;
    if (!isLargeEnough || !m_LaidOutFor) return isLargeEnough;
    // The fine lines and letters of a chart would suffer if it was made smaller.
    return *m_LaidOutFor == VxPoint(getWidth(), getHeight()) && m_DisplayedAt.width <= size.width + kSlack &&
           m_DisplayedAt.height <= size.height + kSlack;
}

// m_DisplayedAt holds limited sizes, so the request is limited before they are compared.
bool CPictureFrame::isPreparedFor(PixelSize size) const { return isDisplayedAt(LimitDisplaySize(size)); }

// The frame owns the result, which holds until its bitmap is next made anew. Null means that there
// is nothing to show.
EngineBitmap* CPictureFrame::renderDisplayBitmap(PixelSize size) {
    CPictureData* picture = getPictureData();
    if (!picture || size.width < 1 || size.height < 1) return nullptr;
    size = LimitDisplaySize(size);
    // A recorded size without pixels stands for an earlier failure, which isn't tried again at
    // each painting. While scaling is rough, any bitmap at hand will do.
    if (isDisplayedAt(size) || (RoughScaling::isOn() && m_Display.hasPixels()))
        return m_Display.hasPixels() ? &m_Display : nullptr;

    // From here the frame's bitmap is cleared and not yet replaced, so no other task may run in
    // between.
    const NoYield noYield;
    // What is kept must be sharp, even if the caller had turned rough scaling on.
    const RoughScaling sharp(false);
    m_Display.clear();
    // Recorded before the work, so that a picture that can't be decoded counts as tried. Only low
    // memory takes this back.
    m_DisplayedAt = size;
    m_LaidOutFor.reset();
    EngineBitmap decoded, shown;
    const auto findNothing = [&]() -> EngineBitmap* {
        if (EngineHeapIsLow()) m_DisplayedAt = {};  // there may be room the next time
        return nullptr;
    };
    if (const ImageSource encoded = picture->getEncodedSource()) {
        decoded.setSourceRecord(encoded);
        if (!preparePictureBitmap(decoded, size, getShownAttr(), shown)) return findNothing();
    } else if (picture->bitmap.hasPixels()) {
        if (!preparePictureBitmap(picture->bitmap, size, getShownAttr(), shown)) return findNothing();
    } else {
        // Setting this marks the bitmap as a chart's, for which isDisplayedAt applies its stricter
        // rules.
        m_LaidOutFor = VxPoint(getWidth(), getHeight());
        const auto drawAt = [&](PixelSize smaller) {
            const DecodeOptions options{.width = smaller.width, .height = smaller.height};
            return WasFilled(m_pPictureSource->drawForFrame(*m_LaidOutFor, options, shown), shown);
        };
        if (!m_pPictureSource || !FillWithinMemory(size, drawAt)) return findNothing();
    }
    KeepDisplay(shown, size, m_Display);
    return m_Display.hasPixels() ? &m_Display : nullptr;
}

// Works on local bitmaps and finds the frame by its id, because scaling pauses and the document
// may change meanwhile. False means that nothing was prepared.
bool CPictureFrame::prepareDisplayBitmap(CWpDocument& document, int32_t frameId, PixelSize size) {
    CPictureFrame* frame = AsPictureFrame(document.findFrameById(frameId));
    CPictureData* picture = frame && size.width > 0 && size.height > 0 ? frame->getPictureData() : nullptr;
    size = LimitDisplaySize(size);
    const bool isDecoded = frame && frame->isDisplayedAt(size);
    // Nothing is to be done without encoded bytes, for metafiles, or if the bitmap fits and is at
    // most 8 pixels wider than needed.
    if (!picture || (isDecoded && frame->m_Display.width() <= size.width + kSlack) ||
        !picture->getEncodedData() || IsMetafile(FoldImageType(picture->getFormat())))
        return false;

    // These values are taken before the work and compared after it, to tell whether the frame
    // still shows the same picture.
    const ImageSource source = picture->getEncodedSource();
    const PooledImage image = frame->m_pImage;
    const PictureSource* const origin = frame->m_pPictureSource;
    const ImageAttributes look = frame->getShownAttr();
    const PixelSize before = frame->m_DisplayedAt;
    EngineBitmap decoded, shown, display;
    if (isDecoded) {
        // It was larger before a pinch. Scaled once, it need not be with each letter beside it.
        const EngineBitmap& larger = frame->m_Display;
        if (!Take(ScaleToNew(*larger.pixels(), size, larger.mask().get()), display)) return false;
    } else {
        decoded.setSourceRecord(source);
        if (preparePictureBitmap(decoded, size, look, shown)) KeepDisplay(shown, size, display);
    }

    if (!display.hasPixels() && EngineHeapIsLow()) return false;  // there may be room when it is painted
    // The earlier pointer may be stale by now, so the frame is looked up again.
    frame = AsPictureFrame(document.findFrameById(frameId));
    const bool isSame = frame && frame->m_pImage == image && frame->m_pPictureSource == origin &&
                        frame->getShownAttr() == look && frame->m_DisplayedAt == before;
    // The result is dropped, but the answer is true, since time has passed and the document may
    // have changed.
    if (!isSame) return true;
    // With memory to spare this may be empty; stored with its size, it tells renderDisplayBitmap
    // that the picture can't be shown.
    frame->m_Display = std::move(display);
    frame->m_DisplayedAt = size;
    frame->m_LaidOutFor.reset();
    return true;
}

void CPictureFrame::draw(const FrameDrawing& drawing) {
    if (!isFrameInView(drawing, *this)) return;
    LoadPageBackground(*this);
    try {
        DrawPicture(drawing, *this);
    } catch (const EngineError& error) {
        // Only a lack of memory is handled here; other errors go on to the caller.
        if (error.code() != kErrorOutOfMemory) throw;
        NoteCaughtError("a picture too large for the memory");
        WorkBudget::noteGap();
        DrawIcon(drawing, drawing.view.toView(m_rcFrame));
    }
    drawFrameGuides(drawing, *this);
    drawFrameContent(drawing, *this);
}

}  // namespace kx
