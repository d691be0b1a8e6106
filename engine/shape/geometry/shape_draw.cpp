/*
 * Draws a shape on a painter's bitmap, one outline path after another: a path is recorded in
 * device coordinates, filled unless it is marked none, covered by the frame picture if there is
 * one, then stroked. DrawShape sends text effects to their own renderer and the other types to
 * ShapePainter, whose m_tools holds the pen. Lighter and darker faces get a brush of their own,
 * while plain ones are filled with whatever brush is selected.
 */
#include "engine/shape/geometry/shape_draw.h"

#include "engine/common/numbers.h"
#include "engine/image/bitmap/rgb.h"
#include "engine/image/codec/picture_paint.h"
#include "engine/paint/tool_selection.h"
#include "engine/shape/geometry/shade.h"
#include "engine/shape/geometry/shape_item.h"
#include "engine/shape/geometry/shape_path.h"
#include "engine/shape/geometry/shape_tools.h"
#include "engine/shape/geometry/text_effect.h"

namespace kx {

namespace {

// ---- Lighter and darker faces

int32_t PercentOf(PathFill fill) {
    switch (fill) {
        case PathFill::lightenLess:
            return 107;
        case PathFill::lighten:
            return 113;
        case PathFill::darkenLess:
            return 80;
        case PathFill::darken:
            return 60;
        default:
            return 100;
    }
}

bool IsDarker(PathFill fill) { return fill == PathFill::darkenLess || fill == PathFill::darken; }

// Black cannot be darker: there it is the lighter faces that differ.
uint32_t shadeByValue(uint32_t color, PathFill fill) {
    if (RgbOf(color) != 0) return scaleValueUp(color, PercentOf(fill));
    switch (fill) {
        case PathFill::lightenLess:
            // White loses 80 percent here and 60 percent in the next case, so black becomes a grey
            // of about 20 percent for `lightenLess` and about 40 percent for `lighten`.
            return kWhite - scaleValueUp(kWhite, 80);
        case PathFill::lighten:
            return kWhite - scaleValueUp(kWhite, 60);
        default:
            return color;
    }
}

struct Shade {
    uint32_t color;
    uint8_t opacity;
};
Shade shadeByOpacity(uint32_t color, PathFill fill) {
    return {IsDarker(fill) ? RgbOf(~color) : color, static_cast<uint8_t>(PercentOf(fill))};
}

// A face shows the whole fill, lighter or darker.
RasterBrush BrushOfFace(ShapeFill fill, PathFill face) {
    // The fill came by value, so the colours change only in this copy and the next face starts
    // from the unshaded ones.
    fill.color = shadeByValue(fill.color, face);
    if (fill.type != ShapeFill::Type::gradient && fill.type != ShapeFill::Type::pattern)
        return RasterBrush(fill.color);
    if (fill.backColor != kNoColor) fill.backColor = shadeByValue(fill.backColor, face);
    for (ColorStop& stop : fill.stops) stop.color = shadeByValue(stop.color, face);
    RasterBrush brush = fill.plainBrush();
    brush.setRotationFlag(fill.turns);
    return brush;
}

// ---- The parts of a shape

class ShapePainter {
public:
    ShapePainter(RasterPainter& painter, const ShapeItem& shape, const ShapePlace& place,
                 const ShapePictures& pictures)
        : m_painter(painter),
          m_shape(shape),
          m_place(place),
          m_tools(painter, shape, place, pictures, ShapePass::shape) {}

    void draw(EngineBitmap* framePicture) {
        for (const OutlinePath& path : m_shape.geometry.outline().paths) {
            build(path);
            fill(path);
            if (framePicture) {
                drawPictureFrame(*framePicture);
                // Drawing the picture may leave another path in the painter, so the outline is
                // recorded again before it is stroked.
                build(path);
            }
            // When strokeParallels returns true it has already drawn the line, and stroking the
            // path as well would draw it twice.
            if (!strokeParallels()) m_tools.strokePath(path);
        }
    }

private:
    void build(const OutlinePath& path) {
        m_painter.abortPath();
        buildShapePath(m_painter, path, toDevicePoints(m_shape, path, m_place.box));
    }
    void fill(const OutlinePath& path);
    // Rectangles, ellipses and lines can be drawn as several parallel ones; false for all other outlines.
    bool strokeParallels();
    void drawPictureFrame(EngineBitmap& picture) {
        const ShapePicture& look = m_shape.framePicture;
        if (!look.tiles) {
            DrawPagePicture(m_painter, picture, m_place.box, look.attributes);
            return;
        }
        RasterBrush tiles;
        setTextureBrush(tiles, look, &picture, m_place);
        fillWith(tiles);
    }
    // The recorded path.
    void fillWith(RasterBrush& brush) {
        const BrushSelection selection(m_painter, brush);
        m_painter.fillPath();
    }

    RasterPainter& m_painter;
    const ShapeItem& m_shape;
    const ShapePlace& m_place;
    ShapeTools m_tools;
};

void ShapePainter::fill(const OutlinePath& path) {
    const ShapeFill& look = m_shape.fill;
    if (path.fill == PathFill::none) return;
    // Without a fill colour or a fill type there is nothing to shade, so such a path takes the
    // ordinary route with the brush that is already selected.
    const bool isShaded =
        path.fill != PathFill::plain && look.color != kNoColor && look.type != ShapeFill::Type::none;
    if (!isShaded) {
        m_painter.fillPath();
        return;
    }
    if (!look.shadesByOpacity) {
        RasterBrush brush = BrushOfFace(look, path.fill);
        return fillWith(brush);
    }
    const Shade shade = shadeByOpacity(look.color, path.fill);
    RasterBrush brush(shade.color);
    // The opacity is changed only for this face and then set to that of the fill, so that the
    // following paths don't inherit the shade's.
    m_painter.state.opacity = shade.opacity;
    fillWith(brush);
    m_painter.state.opacity = look.opacity;
}

bool ShapePainter::strokeParallels() {
    constexpr int32_t kRectangle = 1, kEllipse = 3, kLine = 20, kStraightConnector = 32;
    // A custom shape may carry one of these type numbers with a different outline, so only presets
    // are drawn from the box alone.
    if (m_tools.pen.kind == LineKind::single || !m_shape.geometry.isPreset()) return false;
    const VxRect& box = m_place.box;
    switch (m_shape.geometry.type()) {
        case kRectangle:
            m_painter.frameRect(box.left, box.top, box.right, box.bottom);
            return true;
        case kEllipse:
            m_painter.frameEllipse(box.left, box.top, box.right, box.bottom);
            return true;
        case kLine:
        case kStraightConnector:
            m_painter.drawLine(box.left, box.top, box.right, box.bottom);
            return true;
        default:
            return false;
    }
}

}  // namespace

ShapePlace ShapePlace::onPage(const VxRect& twips, int32_t dpi, int32_t zoom, VxPoint offset) {
    // Each side is converted by itself, so two boxes that share a side in twips also share it in
    // pixels; 1440 twips at 96 dpi and 100 percent become 96 pixels. The offset is added after
    // that, in pixels.
    VxRect box(TwipsToPixels(twips.left, dpi, zoom), TwipsToPixels(twips.top, dpi, zoom),
               TwipsToPixels(twips.right, dpi, zoom), TwipsToPixels(twips.bottom, dpi, zoom));
    box.offset(offset.x, offset.y);
    return {box, dpi, zoom};
}

void DrawShape(RasterPainter& painter, const ShapeItem& shape, const ShapePlace& place,
               const ShapePictures& pictures) {
    if (!painter.bitmap()) return;
    if (IsTextEffectShapeType(shape.geometry.type())) {
        renderTextEffect(painter, shape, place, pictures, ShapePass::shape);
        return;
    }
    // The frame picture is passed on for picture frames only; for other types it is ignored even
    // if the caller supplied one.
    ShapePainter(painter, shape, place, pictures)
        .draw(shape.geometry.type() == kPictureFrameType ? pictures.frame : nullptr);
}

}  // namespace kx
