/*
 * Draws the basic items, polygons and shapes of a page, converting their page coordinates to
 * pixels through the canvas. Styles are looked up by index in the document, and an item whose
 * style does not exist is not drawn. Polygon items can also change a stack of clip regions in the
 * canvas, and its top limits the items drawn after them, so items have to be drawn in their stored
 * order. Pens, brushes, opacity and clip are selected by scoped objects, which put the painter's
 * state back on each way out.
 */
#include "engine/viewer/draw/item_paint.h"

#include <algorithm>
#include <utility>

#include "engine/common/numbers.h"
#include "engine/common/scoped_value.h"
#include "engine/paint/brush_pen.h"
#include "engine/paint/tool_selection.h"
#include "engine/shape/effect3d/shape_solid.h"
#include "engine/shape/geometry/shape_item.h"
#include "engine/shape/geometry/shape_shadow.h"
#include "engine/viewer/memo/memo_items.h"
#include "engine/viewer/memo/memo_object.h"
#include "engine/viewer/memo/memo_shape.h"
#include "engine/viewer/view/zoom.h"

namespace kx {

namespace {

constexpr uint32_t kNoColor = 0xFFFFFFFF;

// Null for an index beyond the table, which each caller must check.
const MemoLineStyle* StyleOf(const PageCanvas& canvas, uint16_t index) {
    const auto& styles = canvas.view.document->m_LineStyles;
    return index < styles.size() ? &styles[index] : nullptr;
}

// Selects the pen and the brush of a style in a painter, until it is destroyed.
class StyleSelection {
public:
    StyleSelection(PageCanvas& canvas, const MemoLineStyle& style, uint8_t opacity)
        : m_opacity(canvas.painter.state.opacity, opacity),
          m_penSelection(canvas.painter, m_pen),
          m_brushSelection(canvas.painter, m_brush) {
        // A line needs both a colour and a pen style. Without either the pen is set to draw none,
        // so that a fill can still be painted without an outline.
        const bool hasLine = style.m_nLineColor != kNoColor && style.m_nPenStyle != -1;
        m_pen.setAll(hasLine ? style.m_nPenStyle : int32_t{kPenNone}, canvas.lengthOf(style.m_nWidth),
                     style.m_nLineColor);
        m_pen.setLineKind(static_cast<LineKind>(style.m_nCompound));
        m_pen.opacity = opacity;
        if (style.m_nFillColor == kNoColor)
            m_brush.setNone();
        else
            m_brush.setColor(style.m_nFillColor);
    }

private:
    ScopedValue<uint8_t> m_opacity;
    // The tools are declared before their selections. Members are destroyed in reverse order, so
    // the painter gets its former tools back while these still exist.
    RasterPen m_pen;
    RasterBrush m_brush;
    PenSelection m_penSelection;
    BrushSelection m_brushSelection;
};

// The same for the clip region that polygons have set.
class ClipSelection {
public:
    explicit ClipSelection(PageCanvas& canvas) : m_painter(canvas.painter), m_isOn(canvas.clip()) {
        if (m_isOn) m_before = m_painter.selectClipRegion(canvas.clip());
    }
    ~ClipSelection() {
        if (m_isOn) m_painter.selectClipRegion(m_before);
    }
    ClipSelection(const ClipSelection&) = delete;
    ClipSelection& operator=(const ClipSelection&) = delete;

private:
    RasterPainter& m_painter;
    // Kept apart from m_before, which may be null although a region was selected here, namely when
    // there was none before.
    bool m_isOn;
    ClipRegion* m_before = nullptr;
};

// ---- Polygons

std::vector<VxPoint> PixelsOfPoints(const PageCanvas& canvas, const MemoPolyline& item) {
    std::vector<VxPoint> pixels;
    pixels.reserve(item.m_Points.size());
    for (const VxPoint& point : item.m_Points) pixels.push_back(canvas.pixelOf(point));
    return pixels;
}

void FillPolygons(PageCanvas& canvas, const MemoPolyline& item) {
    const MemoLineStyle* style = StyleOf(canvas, item.m_nStyle);
    if (!style) return;
    const StyleSelection tools(canvas, *style, item.m_nOpacity);
    const ScopedValue rule(canvas.painter.state.fillRule,
                           item.m_nFillRule ? FillRule::winding : FillRule::evenOdd);
    const std::vector<VxPoint> points = PixelsOfPoints(canvas, item);
    std::span<const VxPoint> rest = points;
    for (const int32_t count : item.m_Counts) {
        // The counts come from the item and may not fit its points. A negative one is taken as 0,
        // and one that is too large gets what is left: with 5 points, the counts 3 and 4 draw 3
        // and then 2.
        const size_t size = std::min(static_cast<size_t>(std::max(count, 0)), rest.size());
        canvas.painter.drawPolygon(rest.first(size));
        rest = rest.subspan(size);
    }
}

void AddPolygonsToClip(PageCanvas& canvas, const MemoPolyline& item) {
    if (!StyleOf(canvas, item.m_nStyle)) return;
    // Polygons may be added without a push before them; they then go into an entry made here,
    // which applies until it is popped.
    if (canvas.clips.empty()) canvas.clips.emplace_back();
    std::optional<ClipRegion>& clip = canvas.clips.back();
    // An entry stays empty, meaning no clip, until the first polygons are added. Later ones
    // intersect with what is there, so the region can only shrink.
    if (!clip) clip.emplace(canvas.painter.width(), canvas.painter.height());
    clip->addPolyPolygon(PixelsOfPoints(canvas, item), item.m_Counts, CombineMode::intersect);
}

void PushClip(PageCanvas& canvas) {
    // Pushes a copy of the top, so what is added next narrows the copy alone and the pop brings
    // back the clip as it was. Without an entry the copy is an empty one, meaning no clip.
    canvas.clips.push_back(canvas.clips.empty() ? std::nullopt : canvas.clips.back());
}

void PopClip(PageCanvas& canvas) {
    // A pop without a matching push is ignored.
    if (!canvas.clips.empty()) canvas.clips.pop_back();
}

// ---- Shapes

// A shape that covers the page covers it to the last pixel, however its size is rounded.
VxRect BoxOf(const PageCanvas& canvas, const MemoShape& shape, const MemoPage& page) {
    const MemoRect& rect = canvas.rectOf(shape);
    // Only the size is compared, not the position. The right and bottom edges then come from the
    // page's own size at this zoom, so they agree with it where rounding the rectangle might
    // differ by a pixel. A background is treated so at any size.
    const bool coversPage = rect.width == page.m_Header.m_nExtentX && rect.height == page.m_Header.m_nExtentY;
    if (!coversPage && shape.m_nShapeType != MemoShape::kBackground) return canvas.pixelsOf(rect);
    const VxPoint corner = canvas.pixelOf({rect.x, rect.y});
    const PageView& view = canvas.view;
    return {corner.x, corner.y, corner.x + PageWidthAtZoom(view, view.zoom),
            corner.y + PageHeightAtZoom(view, view.zoom)};
}

// A shape without width or height still has an outline.
bool IsDrawable(const PageCanvas& canvas, const ShapeItem& item, const VxRect& box) {
    // The allowance is twice the line width and at least 2 pixels, so a box of width 0 passes with
    // 0 + 2 > 0. A box of width -5 with a thin line fails. Both directions have to pass.
    const int32_t line = std::max(2 * canvas.lengthOf(item.line.width), 2);
    return box.right - box.left + line > 0 && box.bottom - box.top + line > 0;
}

const MemoShapePicture* FindPicture(const MemoShape& shape, bool isFill) {
    // A shape can have one picture for its fill and another for its frame; the first attribute of
    // the wanted kind counts.
    for (const MemoAttribute& attribute : shape.m_Attributes) {
        const auto* picture = std::get_if<MemoShapePicture>(&attribute);
        if (picture && picture->isFill == isFill) return picture;
    }
    return nullptr;
}

EngineBitmap* BitmapOf(const MemoShapePicture* picture, const MemoPage& page) {
    return picture ? page.getPicture(static_cast<int16_t>(picture->picture)) : nullptr;
}

}  // namespace

void DrawBasicItem(PageCanvas& canvas, const MemoStyledBox& item) {
    const MemoLineStyle* style = StyleOf(canvas, item.m_nStyle);
    if (!style) return;
    const ClipSelection clip(canvas);
    const StyleSelection tools(canvas, *style, item.m_nOpacity);
    const MemoRect& rect = canvas.rectOf(item);
    if (item.m_nShape == MemoStyledBox::kLine) {
        const VxPoint from = canvas.pixelOf({rect.x, rect.y});
        // For a line the fields width and height hold the second end point, not a size, so they
        // are converted as a position.
        const VxPoint to = canvas.pixelOf({rect.width, rect.height});
        canvas.painter.drawLine(from.x, from.y, to.x, to.y);
        return;
    }
    const VxRect box = canvas.pixelsOf(rect);
    // Whatever is neither a line nor a rectangle is drawn as an ellipse.
    if (item.m_nShape == MemoStyledBox::kRectangle)
        canvas.painter.drawRect(box.left, box.top, box.right, box.bottom);
    else
        canvas.painter.drawEllipse(box.left, box.top, box.right, box.bottom);
}

void DrawPolygonItem(PageCanvas& canvas, const MemoPolyline& item) {
    switch (item.m_nOperation) {
        case MemoPolyline::kDraw: {
            // Only drawing selects the clip. The other operations change the stack that owns the
            // region, so none may be selected here while they run.
            const ClipSelection clip(canvas);
            FillPolygons(canvas, item);
            break;
        }
        case MemoPolyline::kAddToClip:
            AddPolygonsToClip(canvas, item);
            break;
        case MemoPolyline::kPushClip:
            PushClip(canvas);
            break;
        case MemoPolyline::kPopClip:
            PopClip(canvas);
            break;
        default:
            break;
    }
}

void DrawShapeItem(PageCanvas& canvas, MemoShape& shape, const MemoPage& page) {
    const ClipSelection clip(canvas);
    const ShapeItem* item = shape.getGeometry(canvas.isLaidOutAnew());
    // Without a geometry there is nothing to draw, and the shape is skipped.
    if (!item) return;
    const ShapePictures pictures{.fill = BitmapOf(FindPicture(shape, true), page),
                                 .frame = BitmapOf(FindPicture(shape, false), page)};
    const ShapePlace place{BoxOf(canvas, shape, page), canvas.view.dpi, canvas.view.zoom};
    if (!IsDrawable(canvas, *item, place.box)) return;
    const SceneView scene{{}, place.dpi, place.zoom, place.box.topLeft()};
    // A solid that has been drawn replaces the flat shape together with its shadow. If it reports
    // false, the flat drawing below is used instead.
    if (shape.m_pSolid && DrawShapeSolid(canvas.painter, *item, *shape.m_pSolid, scene)) return;
    // The shadow goes first, so that the shape covers it.
    DrawShapeShadow(canvas.painter, *item, place, pictures);
    DrawShape(canvas.painter, *item, place, pictures);
}

void DrawShapeItems(PageCanvas& canvas, const MemoShapeGroup& group, const MemoPage& page) {
    // The children are drawn in their stored order, so later ones lie on top.
    for (const auto& shape : group.m_Children) DrawShapeItem(canvas, *shape, page);
}

}  // namespace kx
